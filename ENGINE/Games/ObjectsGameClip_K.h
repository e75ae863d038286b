#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Games/ObjectGame_K.h"
#include "Scene/Cameras/ViewVolume.h"

class Node_K;
class ObjectsGame_K;

/// Lets a game's agents run while one of its viewports can see them, or while they are near enough; the others sleep.
class ObjectsGameClip_K final : public ObjectGame_K {
public:
    void Init() override;
    void Update(float dt) override;

    HandleTo<ObjectsGame_K> Movers;

private:
    struct View {
        const ViewVolume* Volume;
        const Mat4x4*     ToView;
        float             InvDTang;
    };

    /// What the viewports see of a node.
    struct Sight {
        bool  InView       = false;
        float NearestSq    = 0;  ///< squared distance from the nearest camera that sees it
        float AnyNearestSq = 0;  ///< squared distance from the nearest camera of all
        float Fade         = 0;  ///< 0: too far away to be drawn
    };

    void  GatherViews();
    Sight LookAt(const Node_K& node) const;

    DynArray_K<View, 4> Views;
};
