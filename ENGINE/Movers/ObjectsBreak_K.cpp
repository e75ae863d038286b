/*
 * Breaks a target into pieces that are bones of its own skeleton, and lets them fly, spin, shrink
 * and vanish. SetTarget hides the pieces, makes one item for each and stores the bones'
 * transforms; Break swaps the whole parts for the pieces and launches them. UpdateItem then works
 * out spin and scale, and MoveTo writes them to the bone. A piece ends by fading out or by
 * stopping at a hit, both through RemoveItem, which puts its bone back. One index serves for the
 * item, its entry in Pieces and its bone, counted from FirstHideBone.
 */
#include "Movers/ObjectsBreak_K.h"

#include "Agents/Agent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/BodySweep.h"
#include "Scene/Object_K.h"

#include <algorithm>

namespace {

constexpr float SpinSpeed    = 1.7453293f;  // radians a second
constexpr float LeastScale   = 0.001f;
constexpr float Gravity      = -9.81f;
constexpr float BurstSpeed   = 2;  // metres a second, away from the middle
constexpr float RiseSpeed    = 3;
constexpr float FadeStart    = 0.5f;  // seconds
constexpr float FadeDuration = 0.7f;

std::string PieceName(int piece)
{
    // Piece 0 gives HIDE_0, 7 gives HIDE_07 and 12 gives HIDE_12. RemoveItem finds the part by the
    // hash of this name, so the spelling has to match the skeleton's.
    return piece == 0 ? "HIDE_" : (piece < 10 ? "HIDE_0" : "HIDE_") + std::to_string(piece);
}

}  // namespace

void ObjectsBreak_K::Init()
{
    ObjectsBounce_K::Init();
    // Break copies these flags into each item, so they hold for the pieces and not for the
    // target's own mover.
    Body.Flags.Set({ MoverFlag::Spins, MoverFlag::Fades, MoverFlag::ProbesFloor });
}

Node_K* ObjectsBreak_K::GetTargetNode() const
{
    return Target ? Target->GetNode() : nullptr;
}

Skel_K* ObjectsBreak_K::GetSkeleton() const
{
    const Node_K* const node = GetTargetNode();
    return node ? PlayAnim_K::FindSkeleton(*node) : nullptr;
}

BoneNode_K* ObjectsBreak_K::GetBone(int item) const
{
    const Skel_K* const skeleton = GetSkeleton();
    return skeleton ? skeleton->GetBone(AnimationManager_K::FirstHideBone + item) : nullptr;
}

void ObjectsBreak_K::ShowWhole(bool whole)
{
    Skel_K* const skeleton = GetSkeleton();
    if (!skeleton)
        return;
    // The HIDE_ parts are the pieces and the SHOW_ parts the unbroken object, so one set is hidden
    // whenever the other is shown.
    whole ? skeleton->HideParts("HIDE_", true) : skeleton->ShowParts("HIDE_", true);
    whole ? skeleton->ShowParts("SHOW_", true) : skeleton->HideParts("SHOW_", true);
}

void ObjectsBreak_K::SetTarget(HandleTo<ObjectMove_K> target)
{
    Target                 = target;
    Skel_K* const skeleton = GetSkeleton();
    // The number of parts hidden is taken as the number of pieces. Without a skeleton it is 0, and
    // Break then launches nothing.
    SetCapacity(skeleton ? skeleton->HideParts("HIDE_", true) : 0);
    for (int i = 0; i < Items.GetCount(); ++i)
        StorePieceTransform(i);
}

void ObjectsBreak_K::SetCapacity(int count)
{
    ObjectsBounce_K::SetCapacity(count);
    // Pieces is indexed with the item's number, so it has to change size together with Items.
    Pieces.SetSize(count);
}

void ObjectsBreak_K::StorePieceTransform(int item)
{
    if (const BoneNode_K* bone = GetBone(item)) {
        Pieces[item].Whole      = *bone;
        Pieces[item].WholeFlags = bone->Flags;
    }
}

void ObjectsBreak_K::RestorePieceTransform(int item)
{
    if (BoneNode_K* bone = GetBone(item)) {
        // The cast limits the copy to the bone's transform; the flags are put back on their own
        // and the rest of the bone stays as it is.
        static_cast<NodeTRS&>(*bone) = Pieces[item].Whole;
        bone->Flags                  = Pieces[item].WholeFlags;
    }
}

/// Without it nothing collides with the pieces, but they are still seen.
void ObjectsBreak_K::SetSolid(Node_K& node, bool solid)
{
    const bool isInWorld = !node.Flags.Has(NodeFlag::OutOfWorld);
    // The flag changes while the node is out of the world, and a node that wasn't in it isn't put
    // in.
    node.RemoveFromWorld(false);
    node.Flags.Put(NodeFlag::NeverCollides, !solid);
    if (isInWorld)
        node.InsertInWorld(false);
}

void ObjectsBreak_K::Reset()
{
    ObjectsBounce_K::Reset();
    if (Target)
        Target->Reset();
    ShowWhole(true);
    Skel_K* const skeleton = GetSkeleton();
    Node_K* const node     = GetTargetNode();
    if (!skeleton || !node)
        return;
    SetSolid(*node, true);
    skeleton->UpdateBoneMatrices();
    node->Object->UpdateBounds(node->ObjectDatas);
}

void ObjectsBreak_K::Break()
{
    Node_K* const node = GetTargetNode();
    if (!node)
        return;
    SetSolid(*node, false);
    node->Flags.Clear(NodeFlag::LitByGround);
    MovingBody& target = Target->GetBody();
    // Clears bits 10 to 29 of the target's mover flags and keeps the others.
    target.Flags       = FlagSet<MoverFlag>::FromWord(target.Flags.ToWord() & ~0x3FFFFC00ull);
    ShowWhole(false);
    // One clock for all pieces: their fades are measured from here.
    TimeSinceBreak = 0;

    const Vec3f middle = node->BSphere.ToVec3();
    for (int i = 0; i < Items.GetCount(); ++i) {
        ObjectsMoveItem& item = *Items[i];
        // Wipes what an earlier break left in the item before the new flight is filled in.
        item                  = {};
        item.IsLive           = true;
        item.Flags            = Body.Flags;
        item.Node             = node;
        item.Part             = AnimationManager_K::FirstHideBone + i;
        item.FadeStart        = FadeStart;
        item.FadeDuration     = FadeDuration;
        Vec3f away            = GetPosition(i) - middle;
        away.Normalize();
        // A piece level with the middle on its x side starts at (2, 3, 0): 2 outwards and 3
        // upwards.
        item.Velocity     = away * BurstSpeed + K_UpAxis * RiseSpeed;
        item.Acceleration = { 0, Gravity, 0 };
        Pieces[i].Spin    = GetRotation(i);
        // StartScale stays fixed as the base of the fade, while Scale is worked out from it anew
        // each step.
        Pieces[i].Scale = Pieces[i].StartScale = GetBone(i) ? GetBone(i)->GetWorldScale() : 1;
        if (Agent_K* owner = GetOwner())
            owner->OnItemAdded(i);
    }
}

void ObjectsBreak_K::Update(float dt)
{
    // Advanced before the base update, so that the fades there go by the time at the end of this
    // step.
    TimeSinceBreak += dt;
    ObjectsBounce_K::Update(dt);
    // Comes after the base update, so the matrices take in where the pieces have moved.
    if (Skel_K* skeleton = GetSkeleton())
        skeleton->UpdateBoneMatrices();
}

void ObjectsBreak_K::RemoveItem(int item)
{
    // Makes a second removal harmless, as when a hit has already removed the piece and
    // RespondToHit asks again.
    if (!IsLive(item))
        return;
    if (Agent_K* owner = GetOwner())
        owner->OnItemRemoved(item);
    // Hidden before its bone goes back, or the piece would show up again in its unbroken place.
    if (Skel_K* skeleton = GetSkeleton())
        skeleton->HidePart(K_NameCrc(PieceName(item)), true);
    RestorePieceTransform(item);
    *Items[item] = {};
}

bool ObjectsBreak_K::UpdateItem(int index, float dt)
{
    const ObjectsMoveItem& item  = *Items[index];
    Piece&                 piece = Pieces[index];
    if (item.Flags.Has(MoverFlag::Spins)) {
        Vec3f way = item.Velocity;
        // The axis is at right angles to the way, so a piece tumbles along its flight: falling
        // along (0, -1, 0) it turns about (1, 0, 0). Without speed it keeps its rotation.
        if (way.SafeNormalize())
            piece.Spin = (Quat::SetAxisAngle(dt * SpinSpeed, { -way.y, way.x, 0 }) * piece.Spin).Normalize();
    }
    const float faded = TimeSinceBreak - item.FadeStart;
    if (item.Flags.Has(MoverFlag::Fades) && item.FadeDuration > 0 && faded > 0) {
        // At 0.85 seconds, 0.35 of the 0.7 have passed and the piece has half its size; at about
        // 1.2 it falls below LeastScale and goes. False then tells the caller that the item is no
        // more.
        piece.Scale = piece.StartScale * (1 - std::min(faded / item.FadeDuration, 1.0f));
        if (piece.Scale < LeastScale) {
            RemoveItem(index);
            return false;
        }
    }
    return true;
}

bool ObjectsBreak_K::RespondToHit(const CollisionHit_K& hit, BodySweep& sweep, float dt, int item)
{
    const bool stops = ObjectsBounce_K::RespondToHit(hit, sweep, dt, item);
    // Pieces don't lie about: where the base would let an item rest, it is removed.
    if (stops)
        RemoveItem(item);
    return stops;
}

// ---- Places ------------------------------------------------------------------------------------------------

Vec3f ObjectsBreak_K::GetPosition(int item) const
{
    const BoneNode_K* const bone = GetBone(item);
    const Node_K* const     node = GetTargetNode();
    // The bone's world matrix is relative to the node, so the node's matrix has to follow; the
    // setters below use its inverse to go back.
    return bone && node ? node->GetWorldMatrix().TransformPoint(bone->GetWorldMatrix().GetTranslation()) : Vec3f();
}

Quat ObjectsBreak_K::GetRotation(int item) const
{
    const BoneNode_K* const bone = GetBone(item);
    return bone ? bone->WorldRotation : Quat();
}

void ObjectsBreak_K::SetPosition(const Vec3f& position, int item)
{
    // A bone is found only through the target's node, so the node needs no test of its own here or
    // in the setters below.
    if (BoneNode_K* bone = GetBone(item))
        bone->SetWorldPosition(GetTargetNode()->GetInvWorldMatrix().TransformPoint(position));
}

void ObjectsBreak_K::SetPositionRotation(const Vec3f& position, const Quat& rotation, int item)
{
    if (BoneNode_K* bone = GetBone(item))
        bone->SetWorldTransform(GetTargetNode()->GetInvWorldMatrix().TransformPoint(position), rotation);
}

void ObjectsBreak_K::SetPositionScale(const Vec3f& position, float scale, int item)
{
    if (BoneNode_K* bone = GetBone(item))
        bone->SetWorldPositionScale(GetTargetNode()->GetInvWorldMatrix().TransformPoint(position), scale);
}

void ObjectsBreak_K::SetTransform(const Vec3f& position, const Quat& rotation, float scale, int item)
{
    if (BoneNode_K* bone = GetBone(item))
        bone->SetWorldTransformScale(GetTargetNode()->GetInvWorldMatrix().TransformPoint(position), rotation, scale);
}

void ObjectsBreak_K::SetScale(float scale, int item)
{
    if (BoneNode_K* bone = GetBone(item))
        bone->SetWorldScale(scale);
}

void ObjectsBreak_K::MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    const bool   spins = HasFlag(MoverFlag::Spins, item);
    const bool   fades = HasFlag(MoverFlag::Fades, item);
    const Piece& piece = Pieces[item];
    // Spin and scale go to the bone in the same call as the place, and a piece without one of the
    // flags keeps what its bone has.
    if (spins && fades)
        SetTransform(to, piece.Spin, piece.Scale, item);
    else if (spins)
        SetPositionRotation(to, piece.Spin, item);
    else if (fades)
        SetPositionScale(to, piece.Scale, item);
    else
        SetPosition(to, item);
    // The pieces fly out of the bounds of the unbroken node, so these have to be found anew after
    // each move.
    if (Node_K* node = GetTargetNode())
        node->Invalidate(NodeFlag::NewBounds);
}
