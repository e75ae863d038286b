#pragma once

#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"
#include "Scene/ZonePolygon_K.h"

class AnimFrame_K;
class Game_K;
class Node_K;

/// Node trees and animations that complete a world while it is played: a part of a level, or data for one. They come
/// in a bigfile of their own. Its record in the world's table tells whether it is there: see SubLevelRecord.
class SubWorld_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    bool MarkUsed() override;

    /// Hangs the trees into the game's world, with agents.
    void InsertInWorld(Game_K& game);
    /// First step of a removal that was announced: the trees leave the scene, and the game can let go of them.
    void PrepareRemoval(Game_K& game);
    /// The trees go, and the next handle check deletes them.
    void RemoveFromWorld(Game_K& game);

private:
    struct Item {
        LinkTo<Node_K>       Node;       ///< root of the tree
        LinkTo<Node_K>       Parent;     ///< the world's node under which it hangs
        LinkArray<Node_K, 4> RootNodes;  ///< belong below the root, wherever the game took them
        ZonePolygon_K        Outline;
        DynArray_K<Name_K>   Expected;  ///< what the tree was made of when it was loaded

        void CollectNames(DynArray_K<Name_K>& names) const;
        void ReportChanges(Name_K subWorld) const;
        void RestoreRootNodes() const;
    };

    DynArray_K<Item, 4>       Items;
    LinkArray<AnimFrame_K, 4> Anims;
};
