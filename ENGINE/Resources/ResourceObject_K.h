#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/BaseObject_K.h"

/// An object that a bigfile can hold, with the resources it is linked to.
class ResourceObject_K : public BaseObject_K {
public:
    void LoadLinks(ReadCursor_K& cursor) override;
    void PostLoad1() override { ResolveLinks(); }
    bool MarkUsed() override;

    /// The linked resources in element order; a link to something unknown is the null handle.
    DynArray_K<Handle_K> Links;

protected:
    void LoadLinkList(ReadCursor_K& cursor);
    void ResolveLinks();

private:
    DynArray_K<Name_K> LinkIds;  ///< what the file names, until the links are resolved
};
