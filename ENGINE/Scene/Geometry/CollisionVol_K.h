#pragma once

#include "Scene/Object_K.h"

#include <array>

class AnimFrame_K;
class MaterialAnim_K;

/// The shape of a trigger volume: boxes that movers can be in. The volume agent of its node reads the rest of it:
/// what it is linked to, and which animations run when it is triggered.
class CollisionVol_K final : public Object_K {
public:
    CollisionVol_K() : Object_K(GeometryType::CollisionVol) {}

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;

    /// A unit cube around its own centre (coordinates -0.5 to 0.5), placed in the volume's space.
    struct Box {
        Mat4x4 ToVolume;
        Mat4x4 ToBox;
    };
    void AddBox(const Mat4x4& toVolume) { Boxes.Add({ toVolume, toVolume.InvertAffine() }); }
    int  GetBoxCount() const { return Boxes.GetCount(); }

    // Boxes of the volume that a node carries, in the world.
    ColBox_K GetBox(const Node_K& node, int box) const;
    Vec3f    BoxPointToWorld(const Node_K& node, const Vec3f& point, int box) const;
    bool     ContainsPoint(Node_K& node, const Vec3f& point) const;  ///< in the first box

    /// Answers only those who ask for volumes, with the first box that the sphere touches where it is.
    int QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f& direction, float distance,
                         std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude) override;

    void StartAnims();
    void RewindAnims();
    void EndAnims();  ///< at once, after everything that they do on the way
    void StopAnims();
    void PlayMaterialAnims();
    void StopMaterialAnims();

    static constexpr int                       MaxLinks = 12;
    std::array<LinkTo<BaseObject_K>, MaxLinks> VolumeLinks;
    std::array<float, MaxLinks>                Params{};
    LinkArray<AnimFrame_K>                     Anims;
    LinkArray<MaterialAnim_K>                  MaterialAnims;
    int                                        EnterMessage = 0;  ///< for who enters; 0: the usual one
    int                                        LeaveMessage = 0;
    Name_K                                     AgentClass   = 0;  ///< 0: VolumeAgent_K
    float                                      StartDelay   = 0;  ///< seconds before the animations start

private:
    DynArray_K<Box> Boxes;
};
