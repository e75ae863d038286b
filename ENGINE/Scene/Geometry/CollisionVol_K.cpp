/*
 * Describes a trigger volume as boxes, each a unit cube placed by a matrix, and answers where they
 * lie in the world and what touches them. A box goes through its own matrix and then that of the
 * node carrying the volume; point tests take the inverse way. The linked animations are started,
 * ended and stopped as a group, and links without an animation are passed over.
 */
#include "Scene/Geometry/CollisionVol_K.h"

#include "Animation/AnimFrame_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/HitKind.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/SphereCasts.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Node_K.h"

void CollisionVol_K::Load(ReadCursor_K& cursor)
{
    Object_K::Load(cursor);
    Boxes.Load(cursor);
    EnterMessage = cursor.Read<int32_t>();
    LeaveMessage = cursor.Read<int32_t>();
    for (auto& link : VolumeLinks)
        link.Load(cursor);
    cursor.ReadInto(std::span(Params));
    Anims.Load(cursor);
    MaterialAnims.Load(cursor);
    AgentClass = cursor.Read<Name_K>();
    StartDelay = cursor.Read<float>();
}

void CollisionVol_K::PostLoad1()
{
    Object_K::PostLoad1();
    for (auto& link : VolumeLinks)
        link.Resolve(*this);
    Anims.Resolve(*this);
    MaterialAnims.Resolve(*this);
}

bool CollisionVol_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    Anims.MarkUsed();
    MaterialAnims.MarkUsed();
    return true;
}

ColBox_K CollisionVol_K::GetBox(const Node_K& node, int box) const
{
    if (box < 0 || box >= Boxes.GetCount())
        return {};
    ColBox_K cube;
    cube.HalfExtents = { 0.5f, 0.5f, 0.5f };
    // The box's matrix comes first and the node's second, the same order in which BoxPointToWorld
    // moves a point.
    return cube.TransformScaled(Boxes[box].ToVolume * node.GetWorldMatrix());
}

Vec3f CollisionVol_K::BoxPointToWorld(const Node_K& node, const Vec3f& point, int box) const
{
    const bool isThere = box >= 0 && box < Boxes.GetCount();
    // For a box that isn't there the point counts as given in the volume's space, so only the
    // node's matrix applies.
    return node.GetWorldMatrix().TransformPoint(isThere ? Boxes[box].ToVolume.TransformPoint(point) : point);
}

bool CollisionVol_K::ContainsPoint(Node_K& node, const Vec3f& point) const
{
    if (Boxes.IsEmpty())
        return false;
    // In the box's own space the limit is 0.5 whatever its size. In a box 4 wide, a point 1.5 from
    // the middle comes out at 0.375 and is inside; one at 2.5 comes out at 0.625 and isn't.
    const Vec3f inBox = Boxes[0].ToBox.TransformPoint(node.GetInvWorldMatrix().TransformPoint(point));
    return std::abs(inBox.x) <= 0.5f && std::abs(inBox.y) <= 0.5f && std::abs(inBox.z) <= 0.5f;
}

int CollisionVol_K::QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f& direction, float distance,
                                     std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude)
{
    if (!(include.Kinds & HitKind::VolumeBox) || hits.empty())
        return 0;
    for (int i = 0; i < Boxes.GetCount(); ++i) {
        ShapeHit_K touched;
        touched.Distance = 1e10f;
        if (!K_SphereBoxHit(sphere, GetBox(node, i), touched))
            continue;
        // The hit names the box and its owner only; what K_SphereBoxHit found in touched isn't
        // handed on.
        hits[0]        = {};
        hits[0].Found  = true;
        hits[0].Kind   = HitKind::VolumeBox;
        hits[0].Index  = i;
        hits[0].Node   = &node;
        hits[0].Object = this;
        return 1;
    }
    return 0;
}

void CollisionVol_K::StartAnims()
{
    for (const auto& anim : Anims)
        if (anim)
            anim->Start(StartDelay);
}

void CollisionVol_K::RewindAnims()
{
    for (const auto& anim : Anims)
        if (anim)
            anim->Rewind();
}

void CollisionVol_K::EndAnims()
{
    for (const auto& anim : Anims)
        if (anim)
            anim->SetTime(anim->Duration);
}

void CollisionVol_K::StopAnims()
{
    for (const auto& anim : Anims)
        if (anim)
            anim->Stop(0);
}

void CollisionVol_K::PlayMaterialAnims()
{
    for (const auto& anim : MaterialAnims)
        if (anim)
            anim->Play();
}

void CollisionVol_K::StopMaterialAnims()
{
    for (const auto& anim : MaterialAnims)
        if (anim)
            anim->Stop();
}
