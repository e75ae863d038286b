// Where walls are in the way, the eye of the follow camera goes on an arm: it looks from the direction that is wanted, and
// comes a little nearer. Where that isn't enough it goes on behind the wall, which is left out of the picture near him.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

constexpr float Margin = 0.5f;  ///< sizes, between the eye and a wall: the picture's corners need it

/// States with a view of their own, or with nothing solid near.
bool MayUseArm(const CameraTargetFrame& frame)
{
    return !frame.Tall && !frame.OnRope && !frame.OnBeam && !frame.OnPole && !frame.OnWall;
}

/// Signs and the like are seen through as they are, without all that stands beside them.
bool Opens(const Node_K* node, const Vec3f& normal, const CameraTargetFrame& frame)
{
    constexpr float small = 1.5f;  // sizes

    return IsWall(normal) && node && node->BSphere.w > small * frame.Size;
}

}  // namespace

void CameraMove_G::UpdateArm(const FollowStep& step)
{
    constexpr float patience = 0.3f;  // seconds without seeing him
    constexpr float squeezed = 0.8f;  // of the wanted distance

    const CameraTargetFrame& frame = step.Frame;
    if (step.Reset || !MayUseArm(frame)) {
        OnArm      = false;
        HiddenTime = 0;
        return;
    }
    const bool isSteered = frame.Stick.IsActive() || std::abs(YawSpeed) + std::abs(PitchSpeed) > 0.05f || RecentreTime > 0
                        || (SwingEnable && !frame.LookDir.IsEqual({}));
    if (OnArm) {
        const Vec3f free = step.Centre + Offset;
        if (isSteered || ArmLength < 0.98f * Offset.GetNorm() || ProbeSightFromCentre(step, Offset)
            || TestSegment(step.Zone, ResolvedEye, free) || ProbeEyeSphere(step, Offset))
            return;
        OnArm       = false;
        ResolvedEye = free;
        return;
    }

    HiddenTime = ProbeSightFromCentre(step, Offset) ? HiddenTime + step.Dt : 0;
    const bool isTouched =
        EyePushed || PushNormal.GetNorm() > 0 || Block.Raise > 0 || Block.Lower > 0 || Block.YawMinus > 0 || Block.YawPlus > 0;
    const bool isSqueezed = EyePushed && Offset.GetNormXZ() < squeezed * frame.GetDistance();
    if (!(isSteered && isTouched) && !isSqueezed && HiddenTime < patience && !Cut)
        return;
    OnArm        = true;
    ArmLength    = Offset.GetNorm();
    HiddenTime   = 0;
    HoldDistance = true;

    // Nothing pushes the eye on an arm, and it needn't leap to where there is room.
    Cut          = false;
    EyePushed    = false;
    Block        = {};
    PushNormal   = {};
    PushDir      = {};
    OccludedTime = 0;
    SidePush     = 0;
}

Vec3f CameraMove_G::StretchArm(const FollowStep& step)
{
    constexpr float nearest    = 0.6f;  // of the wanted distance, with something upright in the way
    constexpr float stretching = 1.15f;

    // The arm begins above his head, however low the ceiling is.
    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              base   = frame.GetBasePoint();
    const float              rise   = step.Centre.y - base.y;
    const float              margin = Margin * frame.Size;
    CollisionHit_K           hit;
    const bool               isLow = TestSegment(step.Zone, { base, rise + margin, K_UpAxis }, hit);
    ArmRoot                        = base + K_UpAxis * (isLow ? K_MaxFloat(hit.Distance - margin, 0) : rise);

    Vec3f way = PassWalls(step, step.Centre + Offset) - ArmRoot;
    if (isLow)
        way.y = K_MinFloat(way.y, 0);  // it looks along below the ceiling
    const float length = way.GetNorm();
    float       room   = length;
    if (TestSegment(step.Zone, { ArmRoot, length + margin, Unit(way) }, hit)) {
        const bool isWall = IsWall(hit.Normal.ToVec3());
        if (!isWall || !IsBehindWall(ArmRoot + way))
            room = K_Clamp(hit.Distance - margin, K_MinFloat(isWall ? nearest * frame.GetDistance() : 0, length), length);
    }
    ArmLength          = K_MinFloat(DampFloat(ArmLength, length, stretching, step.Dt), room);
    return ResolvedEye = ArmRoot + Unit(way) * ArmLength;
}

/// With a wall that he stands before behind it, the eye goes on through the wall, of which nothing is in the picture then.
/// A wall that would be seen at the side keeps it out: the eye slides along. In a corner there are two.
Vec3f CameraMove_G::PassWalls(const FollowStep& step, Vec3f eye)
{
    constexpr float straight = 0.98f;                   // cosine: edges of what stands out of a wall don't count
    constexpr float inwards = 0.74f, outwards = 0.64f;  // cosines, at which the eye goes through

    const float   margin = Margin * step.Frame.Size;
    const Vec3f   base   = step.Frame.GetBasePoint();
    Vec3f         before = eye;  // where it would be if it never went through
    ContactList_K contacts;
    FindSurfaces(step.Zone, base, step.Frame.GetDistance(), contacts);
    for (Vec4f& wall : ArmWalls) {
        wall                     = {};
        const Contact_K* deepest = nullptr;
        float            least   = margin - K_Epsilon;
        for (const Contact_K& contact : contacts) {
            const float distance = contact.Normal.DotProduct(before - contact.Point);
            if (distance < least && Opens(contact.Node, contact.Normal, step.Frame)
                && Unit(base - contact.Point).DotProduct(contact.Normal) > straight) {
                deepest = &contact;
                least   = distance;
            }
        }
        if (!deepest)
            continue;
        const Vec3f& normal = deepest->Normal;
        wall                = { normal.x, normal.y, normal.z, -normal.DotProduct(deepest->Point) };
        before += normal * (margin - least);
        const bool isBehind = normal.DotProduct(ResolvedEye - deepest->Point) < 0;
        if (-normal.DotProduct(FlatDirection(Offset)) < (isBehind ? outwards : inwards))
            eye += normal * (margin - least);
    }
    return eye;
}

bool CameraMove_G::IsBehindWall(const Vec3f& point) const
{
    return std::ranges::any_of(ArmWalls, [&](const Vec4f& wall) { return wall.ToVec3().DotProduct(point) + wall.w < 0; });
}

/// A wall opens just before the eye goes through it.
Camera_K::OpenWalls CameraMove_G::GetOpenWalls(const CameraTargetFrame& frame) const
{
    constexpr float relief = 0.15f, near = 0.25f;  // sizes: what stands out of a wall goes with it

    Camera_K::OpenWalls open{ .Planes = ArmWalls, .Ground = frame.Position.y - frame.GroundHeight };
    for (Vec4f& wall : open.Planes) {
        if (wall.ToVec3().IsEqual({}))
            continue;
        const float before = wall.ToVec3().DotProduct(Eye) + wall.w;
        open.Share         = K_MaxFloat(open.Share, K_Clamp(1 - before / (near * frame.Size), 0, 1));
        wall.w -= relief * frame.Size;
    }
    return open;
}
