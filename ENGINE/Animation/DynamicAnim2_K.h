#pragma once

#include "Animation/BoneNode_K.h"
#include "Animation/DynamicAnim_K.h"
#include "Base/DynArray_K.h"
#include "Scene/Node_K.h"

#include <array>

class UserDefine_K;

/// Lets bones swing: each one pulls a point behind it, where its first son would be, and then turns towards it.
///
/// The points spring back to where the animation wants them, lag behind the character's movement, fall, sway in the
/// wind and are pushed aside. Settings stand in the text that is attached to a bone.
class DynamicAnim2_K final : public DynamicAnim_K {
public:
    static bool HasDynamicBones(const Skel_K& skeleton);

    void SetNode(Node_K* node) override { Node = HandleTo<Node_K>(node); }
    void SetSkeleton(Skel_K* skeleton) override;
    void AddForceCone(const ForceCone& cone) override;
    void AddForceSphere(const Vec4f& sphere, float strength) override;
    void SetGroundNormal(const Vec3f& normal) override { GroundNormal = normal; }

    /// All points back to where the animation puts them.
    void Reset() override;
    void Update(float dt) override;

private:
    /// Settings of a bone, and their defaults.
    struct Settings {
        float Tension   = 0.1f;  ///< how hard the point is drawn to its place of rest
        float MoveShare = 1;     ///< how much of the character's movement is felt
        float Viscosity = 0.5f;
        Vec3f AxisShares{ 1, 1, 1 };  ///< how much of the turn about each axis of the parent is seen
        float Wind          = 0;
        float Outside       = 1;  ///< weight of cones and spheres
        float GroundOffset  = 0;
        bool  StopsAtGround = false;
        bool  KeepsUpright  = false;  ///< doesn't swing: stands in the object as it was made, however its parent turns

        static Settings Read(const UserDefine_K* text);
    };
    struct DynamicBone {
        BoneNode_K* Bone = nullptr;
        Settings    Set;
        Quat        BindRotation;
        Vec3f       RestOffset;    ///< from the bone to its point, in the bone's space
        Vec3f       RestInParent;  ///< direction of the same in the parent's space, as the bone was made
        float       RestLength = 0;
        Vec3f       Tip;          ///< the point, in the space of the simulation
        Vec3f       AnimatedTip;  ///< where the animation puts it
        Vec3f       Velocity;
        Quat        Rotation;  ///< of the bone, that it got last
        bool        IsActive = false;
    };

    void  TrackOwner(const Node_K& node, float dt);
    void  Simulate(DynamicBone& record, float step);
    void  TurnToTip(DynamicBone& record, const Vec3f& place);
    Vec3f GetForce(const DynamicBone& record, const Vec3f& rest) const;
    Vec3f GetOutsideForce(const Vec3f& point) const;

    HandleTo<Node_K> Node;
    HandleTo<Skel_K> Skeleton;
    int              BlockNumber = 0;  ///< of the skeleton's bones, when they were taken

    DynArray_K<DynamicBone> Bones;             ///< parents before their sons
    float                   MostStep = 0.05f;  ///< seconds
    float                   Clock    = 0;
    Vec3f                   GroundNormal;          ///< zero: no ground
    bool                    IsTracked    = false;  ///< the owner's place is known
    bool                    WaitsToReset = false;

    // The owner in this frame. The simulation moves only with a share of the owner's movement: there it is felt.
    Vec3f  Place, Velocity;
    Quat   Turn;
    Mat4x4 World;
    Mat4x4 Frame;  ///< from the object's space to that of the simulation
    float  MoveShare = 0.25f;
    Vec3f  Wind;

    template <class T>
    struct FewForces {
        std::array<T, 4> Forces{};
        size_t           Count = 0;
        void             Add(const T& force)
        {
            if (Count < Forces.size())
                Forces[Count++] = force;
        }
        const T* begin() const { return Forces.data(); }
        const T* end() const { return Forces.data() + Count; }
    };
    struct ForceSphere {
        Vec4f Sphere;
        float Strength;
    };
    FewForces<ForceCone>   Cones;
    FewForces<ForceSphere> Spheres;
};
