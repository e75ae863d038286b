#pragma once

#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

/// A library of materials and material animations.
class MaterialObj_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;

    // The first entry of that name.
    Handle_K FindMaterial(Name_K name) const;
    bool     RemoveEntry(Name_K name);

    Handle_K GetFirstEntry() const;  ///< null when there is none

private:
    int FindIndex(Name_K name) const;

    LinkArray<ResourceObject_K> Entries;  ///< null where the material isn't loaded
};
