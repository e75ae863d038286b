#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"

class Node_K;
class Skel_K;

/// A force that points to an apex, for what lies in the cone before it.
struct ForceCone {
    Vec3f Apex;
    Vec3f Direction;          ///< unit
    float Strength      = 0;  ///< units per second squared
    float FullCosine    = 1;  ///< of the angle up to which it has its full strength
    float EdgeCosine    = 1;  ///< of the angle at which it ends
    float InnerDistance = 0;  ///< distance up to which it has its full strength
    float OuterDistance = 0;
};

/// Moves what hangs loose on a skeleton: ears, tails, hair. Runs after the animations have posed the bones.
class DynamicAnim_K : public Manipulator_K {
public:
    void Init() override
    {
        Manipulator_K::Init();
        SetGroup(UpdateGroup::DynamicAnim);
    }

    virtual void SetNode(Node_K* node)         = 0;
    virtual void SetSkeleton(Skel_K* skeleton) = 0;
    // Forces in the world, for one frame.
    virtual void AddForceCone(const ForceCone& cone)                 = 0;
    virtual void AddForceSphere(const Vec4f& sphere, float strength) = 0;
    virtual void SetGroundNormal(const Vec3f& normal)                = 0;
};
