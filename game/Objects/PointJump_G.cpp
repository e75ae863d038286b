/*
 * Keeps a list of jump points in step with the nodes that enter and leave the scene, and searches
 * it for the nearest. A point is a node, or a bone of one, and its place is worked out anew at
 * each query, so it follows a moving prop. Each new point is also announced to the action hints,
 * if there are any.
 */
#include "Objects/PointJump_G.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movers/ObjectMove_K.h"
#include "Objects/SceneSearch.h"
#include "Scene/Object_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Anims.h"

namespace {

constexpr char PointName[] = "POINT_JUMP";
constexpr int  MostBones   = 10;

// Only points on a bone have a prop to animate. An animation that is already on layer 0 isn't
// started again, so repeated calls don't hold it at its beginning.
void PlayOwnerAnim(const JumpPoint& point, Anim::Id anim)
{
    if (!point || point.Bone == JumpPoint::NoBone)
        return;
    auto* const owner = dynamic_cast<AnimatedAgent_K*>(point.Node->AgentHdl.Get());
    if (owner && owner->GetPlayAnim() && owner->GetPlayAnim()->GetLayer(0).Anim != owner->GetAnim(anim))
        owner->PlayAnim(anim);
}

}  // namespace

void PointJump_G::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root)) {
        // A node that already has a point is skipped, so adding a tree again makes no duplicates.
        // The test runs once per node, before its bones, which lets one node have several points.
        if (node->GetNameId() != K_NameCrc(PointName) || std::ranges::count(Points, HandleTo<Node_K>(node), &JumpPoint::Node) > 0)
            continue;
        if (!node->Object || node->Object->Type != GeometryType::Lod) {
            AddPoint(*node, JumpPoint::NoBone);
            continue;
        }
        for (int i = 0; i < MostBones; ++i) {
            const int bone = gData.AnimationMgr->GetBoneNameIndex(K_NameCrc(PointName + std::to_string(i)));
            // Bones that the prop lacks are passed over, so the numbers may have gaps.
            if (ObjectMove_K::GetBoneOf(*node, bone))
                AddPoint(*node, bone);
        }
    }
}

void PointJump_G::AddPoint(Node_K& node, int bone)
{
    Points.Add({ &node, bone, GetAgentDefine(&node, "TESTCOLLISIONS").has_value() });
    if (ActionHelper_G* const hints = ScriptMgr().ActionHints.Get())
        hints->AddHint({ .Owner = &node, .Bone = bone, .Gives = Reachable::Perch });
}

void PointJump_G::OnNodesRemoved(Node_K& root)
{
    // Runs from the end, so that a removal doesn't disturb the indices still to be visited. Points
    // whose node has already gone are dropped too.
    for (int i = Points.GetCount() - 1; i >= 0; --i) {
        if (!Points[i] || IsInTree(Points[i].Node.Get(), root))
            Points.Remove(i);
    }
}

JumpPoint PointJump_G::FindJump(const Vec3f& from, std::span<const Vec3f> positions, float distance, const JumpPoint& passes,
                                Vec3f* nodePosition) const
{
    JumpPoint nearest;
    // Distances are compared squared: a limit of 3 starts at 9, and a point exactly that far away
    // is not taken.
    float     least = distance * distance;
    for (const JumpPoint& point : Points) {
        if (!point || point == passes || point.Node->Flags.Has(NodeFlag::OutOfWorld))
            continue;
        const Vec3f place = GetPointPosition(point);
        // The line of sight is tested only for points whose node has the define.
        if (point.TestCollisions && IsSceneryBetween(point.Node->GetWorld(), from, place))
            continue;
        for (const Vec3f& position : positions) {
            if (const float distance2 = Vec3f::DistanceSq(place, position); distance2 < least) {
                least   = distance2;
                nearest = point;
            }
        }
    }
    // This is the origin of the node, which for a point on a bone differs from the point's own
    // place. It isn't written when nothing is found.
    if (nearest && nodePosition)
        *nodePosition = nearest.Node->GetWorldPosition();
    return nearest;
}

Vec3f PointJump_G::GetPointPosition(const JumpPoint& point)
{
    if (!point)
        return {};
    const std::optional<Mat4x4> bone = ObjectMove_K::GetBoneOf(*point.Node.Get(), point.Bone);
    // The bone's translation is relative to the node; without a bone, the node's own origin is the
    // point.
    return point.Node->GetWorldMatrix().TransformPoint(bone ? bone->GetTranslation() : K_ZeroVector);
}

void PointJump_G::PlayOwnerAnim57(const JumpPoint& point)
{
    PlayOwnerAnim(point, Anim::Impact);
}

void PointJump_G::PlayOwnerAnim1(const JumpPoint& point)
{
    PlayOwnerAnim(point, Anim::Wait);
}
