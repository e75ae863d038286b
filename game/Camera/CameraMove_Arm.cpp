// Where walls are in the way, the eye of the follow camera goes on an arm: it looks from the direction that is wanted, and
// comes a little nearer. Where that isn't enough it goes on behind the wall, which is left out of the picture near him.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Scene/Node_K.h"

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
    constexpr float nearest    = 0.8f;  // of the wanted distance, with a wall behind the eye
    constexpr float stretching = 1.15f;

    // The arm begins above his head, however low the ceiling is.
    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              base   = frame.GetBasePoint();
    const float              rise   = step.Centre.y - base.y;
    const float              margin = Margin * frame.Size;
    CollisionHit_K           hit;
    const bool               isLow = TestSegment(step.Zone, { base, rise + margin, K_UpAxis }, hit);
    ArmRoot                        = base + K_UpAxis * (isLow ? K_MaxFloat(hit.Distance - margin, 0) : rise);

    Vec3f way = step.Centre + Offset - ArmRoot;
    if (isLow)
        way.y = K_MinFloat(way.y, 0);  // it looks along below the ceiling
    const float length = way.GetNorm();
    float       room   = length;
    if (TestSegment(step.Zone, { ArmRoot, length + margin, Unit(way) }, hit)) {
        const float least = IsWall(hit.Normal.ToVec3()) ? nearest * frame.GetDistance() : 0;
        room              = K_Clamp(hit.Distance - margin, K_MinFloat(least, length), length);
    }
    ArmLength          = K_MinFloat(DampFloat(ArmLength, length, stretching, step.Dt), room);
    return ResolvedEye = ArmRoot + Unit(way) * ArmLength;
}

/// Of those that he stands before, the eye is behind it, or soon will be; else it is what hides him.
std::optional<CameraMove_G::WallAhead> CameraMove_G::FindWall(const FollowStep& step, const Vec3f& eye) const
{
    constexpr float straight = 0.98f;  // cosine: edges of what stands out of a wall don't count

    const float margin = Margin * step.Frame.Size;
    const Vec3f base   = step.Frame.GetBasePoint();

    std::optional<WallAhead> deepest;
    ContactList_K            contacts;
    if (FindSurfaces(step.Zone, base, step.Frame.GetDistance(), contacts)) {
        for (const Contact_K& contact : contacts) {
            const float before = contact.Normal.DotProduct(eye - contact.Point);
            if (Opens(contact.Node, contact.Normal, step.Frame) && Unit(base - contact.Point).DotProduct(contact.Normal) > straight
                && before < margin && (!deepest || before < deepest->Before))
                deepest = { contact.Point, contact.Normal, before };
        }
    }
    CollisionHit_K hit;
    for (const Vec3f& from : { ArmRoot, base })
        if (!deepest && TestSegment(step.Zone, SegmentBetween(from, eye), hit) && Opens(hit.Node, hit.Normal.ToVec3(), step.Frame))
            deepest = { hit.Point.ToVec3(), hit.Normal.ToVec3(), hit.Normal.ToVec3().DotProduct(eye - hit.Point.ToVec3()) };
    return deepest;
}

/// In a corner there are two. A wall opens before the eye goes through it.
Camera_K::OpenWalls CameraMove_G::FindOpenWalls(const FollowStep& step) const
{
    constexpr float relief = 0.15f;  // sizes: what stands out of a wall goes with it

    const float         margin = Margin * step.Frame.Size;
    Camera_K::OpenWalls open{ .Ground = step.Frame.Position.y - step.Frame.GroundHeight };
    Vec3f               eye = Eye;
    for (Vec4f& plane : open.Planes) {
        const std::optional<WallAhead> wall = FindWall(step, eye);
        if (!wall)
            break;
        plane      = Vec4f::FromVec3(wall->Normal);
        plane.w    = -wall->Normal.DotProduct(wall->Point) - relief * step.Frame.Size;
        open.Share = K_MaxFloat(open.Share, K_Clamp(2 - 2 * wall->Before / margin, 0, 1));
        eye += wall->Normal * (margin - wall->Before);
    }
    return open;
}
