#pragma once

#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"
#include "Scene/Object_K.h"

class Node_K;

/// A library of game objects: nodes that agents are cloned from.
class GameObj_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;

    // The first entry of that name. With a type, the node must carry such an object.
    HandleTo<Node_K> FindNode(Name_K name, GeometryType type = GeometryType::None) const;
    bool             RemoveEntry(Name_K name, GeometryType type = GeometryType::None);

private:
    int FindIndex(Name_K name, GeometryType type) const;

    LinkArray<Node_K> Entries;  ///< null where the node isn't loaded
};
