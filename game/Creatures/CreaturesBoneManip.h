#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"

class BoneNode_K;
class Creatures_G;

/// Lets a creature's mover turn a few bones on top of their animation: the head that looks, the body that leans.
/// It takes each turn back before the next frame's animation, so that turns never add up.
class CreaturesBoneManip : public Manipulator_K {
public:
    void Init() override;
    void Update(float dt) override;

    /// Only these bones can be turned. Nothing happens for one that the skeleton lacks.
    void AddBone(int bone);
    /// For this frame. The weight says how much of the rotation counts, from 0 to 1.
    void SetBoneRotation(int bone, const Quat& rotation, float weight);

    HandleTo<Creatures_G> Owner;

private:
    struct TurnedBone {
        int  Index      = -1;
        bool Overridden = false;
        Quat Saved;  ///< its own rotation, as the animation left it
    };

    BoneNode_K* GetBoneNode(int bone) const;

    DynArray_K<TurnedBone, 1> Bones;
};
