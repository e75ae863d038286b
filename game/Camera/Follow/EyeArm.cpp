#include "Camera/Follow/EyeArm.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Camera/Follow/EyeFeelers.h"
#include "Camera/Follow/EyeOrbit.h"
#include "Collision/CollisionHit_K.h"
#include "Rendering/Viewport_K.h"

#include <algorithm>
#include <array>

namespace {

constexpr float Margin       = 0.5f;   ///< sizes, between the eye and a wall: the picture's corners need it
constexpr float MarginBehind = 0.25f;  ///< sizes, when the wall is behind the eye
constexpr float SideLeap     = 0.5f;   ///< radians, by which the eye's other side must be nearer

/// The floor that he has dropped from is right below the eye, and would fill the picture.
bool IsAboveHisEdge(const FollowStep& step)
{
    constexpr float room = 2, level = 0.7f;  // sizes, and the height of a normal

    const float    size = step.Frame.Size;
    CollisionHit_K hit;
    return TestSegment(step.Zone, { step.Centre + step.Orbit.ToEye, room * size, -K_UpAxis }, hit) && hit.Normal.y > level
        && hit.Point.y > step.Frame.Position.y + size;
}

/// How far along a way the eye may be. The margin, in sizes, is for a wall right behind it.
float MeasureReach(const FollowStep& step, const Vec3f& root, const Vec3f& way, float marginBehind)
{
    constexpr float flattest = 0.2f;  // cosine

    const float    length    = way.GetNorm();
    const Vec3f    direction = Unit(way);
    CollisionHit_K hit;
    if (!TestSegment(step.Zone, { root, length + Margin * step.Frame.Size / flattest, direction }, hit))
        return length;
    const float facing = std::abs(direction.DotProduct(hit.Normal.ToVec3()));
    const float margin = std::lerp(Margin, marginBehind, facing) * step.Frame.Size;
    return K_Clamp(hit.Distance - margin / K_MaxFloat(facing, flattest), 0, length);
}

float FindRoomAside(const FollowStep& step, const Vec3f& root, const Vec3f& way, float side, float wanted)
{
    constexpr float between = 0.2f, exact = 0.02f;   // radians
    constexpr float head = 0.85f, halfWidth = 0.3f;  // sizes: a wall's end mustn't hide half of him

    const Vec3f ears    = step.Frame.Position + K_UpAxis * (head * step.Frame.Size);
    const auto  hasRoom = [&](float turn) {
        const Vec3f there = TurnedAboutUp(way, side * turn), aside = SideOf(there) * (halfWidth * step.Frame.Size);
        const float room = MeasureReach(step, root, there, MarginBehind);
        const Vec3f eye  = root + Unit(there) * room;
        return room >= wanted && !TestSegment(step.Zone, ears, eye)
            && std::ranges::none_of(std::array{ ears - aside, ears + aside }, [&](const Vec3f& part) {
                   CollisionHit_K hit;
                   return step.HitsWall(SegmentBetween(part, eye), hit);
               });
    };
    float turn = 0;
    while (turn < K_Pi && !hasRoom(turn))
        turn += between;
    for (float part = between / 2; turn > 0 && part > exact; part /= 2)
        turn += hasRoom(turn - part) ? -part : 0;
    return turn;
}

}  // namespace

void EyeArm::UpdateArm(const FollowStep& step, EyeFeelers& feelers)
{
    constexpr float patience  = 0.3f;   // seconds without seeing him
    constexpr float squeezed  = 0.6f;   // of the wanted distance
    constexpr float fromAbove = 0.25f;  // radians

    const CameraTargetFrame& frame = step.Frame;
    if (step.Reset || !frame.IsOnFoot() || frame.Gliding) {
        IsOn       = false;
        Aside      = 0;
        HiddenTime = 0;
        return;
    }
    const bool isSteered = step.Orbit.IsSteered(frame);
    if (IsOn) {
        const Vec3f free      = step.Centre + step.Orbit.ToEye;
        const bool  comesDown = std::atan2(step.Orbit.ToEye.y, step.Orbit.ToEye.GetNormXZ()) > step.Orbit.RestPitch + fromAbove
                            && !step.ProbeSightFromCentre(step.Orbit.ToEye);
        if (isSteered || comesDown || Length < 0.98f * step.Orbit.ToEye.GetNorm() || std::abs(Aside) > 0.02f
            || TestSegment(step.Zone, feelers.ResolvedEye, free) || step.ProbeEyeSphere(step.Orbit.ToEye))
            return;
        IsOn = false;
        return feelers.PutEye(free);
    }

    const bool isInSight = frame.JumpHeight < 0 || !step.ProbeSightFromCentre(step.Orbit.ToEye);  // below 0: water soon throws him up again
    HiddenTime           = isInSight ? 0 : IsAboveHisEdge(step) ? patience : HiddenTime + step.Dt;
    const bool isTouched = feelers.EyePushed || feelers.PushNormal.GetNorm() > 0 || feelers.Block.IsAny();
    const bool isSqueezed = feelers.EyePushed && step.Orbit.ToEye.GetNormXZ() < squeezed * frame.GetDistance();
    if (!(isSteered && isTouched) && !isSqueezed && K_MaxFloat(HiddenTime, step.Orbit.PerchedTime) < patience && !feelers.Cut)
        return;
    IsOn = true;
    feelers.Forget();  // here it needn't leap to where there is room
    Length     = step.Orbit.ToEye.GetNorm();
    Aside      = 0;
    View       = 0;
    Turned     = step.Orbit.ToEye;
    Slides     = 1;
    Shows      = 0;
    HiddenTime = 0;
}

Vec3f EyeArm::KeepView(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float pace = 3;  // radians a second

    if (step.Orbit.ShowsWay || step.Frame.Velocity.GetNorm() < step.Frame.Size)
        return toEye;
    const float part = K_Clamp(View, -pace * step.Dt, pace * step.Dt);
    View -= part;
    Aside -= part;
    return TurnedAboutUp(toEye, part);
}

ShotGoal EyeArm::StretchArm(const FollowStep& step)
{
    constexpr float stretching = 1.15f;
    constexpr float lowering   = 0.4f;  // sizes, of an eye that is right before him

    // The arm begins above his head, however low the ceiling is, and never below his middle: at his feet it might be in what he has jumped
    // onto.
    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              base  = frame.GetBasePoint();
    ShowWay(step);
    const float    lower  = GetBend(frame) * lowering * frame.Size;
    const float    rise   = K_MaxFloat(step.Centre.y - lower - base.y, 0);
    const float    margin = Margin * frame.Size;
    CollisionHit_K hit;
    const bool     isLow = TestSegment(step.Zone, { base, rise + margin, K_UpAxis }, hit);
    Vec3f          root  = base + K_UpAxis * (isLow ? K_MaxFloat(hit.Distance - margin, 0) : rise);
    for (int round = 0; round < 3; ++round) {
        root += Flat(GetPushOut(step.Zone, root, margin)).ProjectOnPlane(FlatDirection(step.Orbit.ToEye));
        root += Flat(GetPushOut(step.Zone, root, MarginBehind * frame.Size));
    }

    Vec3f way = step.Centre + step.Orbit.ToEye - root;
    if (isLow)
        way.y = K_MinFloat(way.y, 0);  // it looks along below the ceiling
    ShotGoal goal;
    way              = StepAside(step, root, way, isLow, goal.Cuts);
    const float room = MeasureReach(step, root, way, MarginBehind);
    Length           = K_MinFloat(DampFloat(Length, room, stretching, step.Dt), room);
    goal.Eye         = root + Unit(way) * Length;
    return goal;
}

/// Once it looks there, and as long as he is to see that.
void EyeArm::ShowWay(const FollowStep& step)
{
    constexpr float pace        = 3;      // a second
    constexpr float nearlyThere = 0.95f;  // cosine

    const Vec3f& way     = step.Frame.LookDir;
    const bool   arrived = way.IsEqual({}) || FlatDirection(way).DotProduct(FlatDirection(step.Orbit.ToEye)) > nearlyThere;
    Shows                = K_Clamp(Shows + (step.Orbit.ShowsWay && arrived ? pace : -pace) * step.Dt, 0, 1);
}

float EyeArm::GetBend(const CameraTargetFrame& frame) const
{
    return IsOn ? K_Clamp(1 - Length / frame.GetDistance(), 0, 1) : 0;
}

/// Along what is behind it, so far that it has room, and shows him beside its middle. Below a bench it can't go over his head: to his
/// other side it cuts, unless he has asked to see what is ahead.
Vec3f EyeArm::StepAside(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow, bool& cuts)
{
    constexpr float fastest = 10;  // radians a second

    const Sides sides  = FindRoom(step, root, way, isLow);
    const float goal   = ChooseSide(sides.Left, sides.Right);
    const float turned = YawBetween(std::exchange(Turned, step.Orbit.ToEye), step.Orbit.ToEye);
    if (!isLow || step.Orbit.LooksAhead)
        return StepWithinPicture(step, way, goal, sides, turned);
    if (std::abs(goal - Aside) > SideLeap && goal * Aside <= 0) {
        cuts   = true;
        Length = way.GetNorm();
        Aside  = goal;
    }
    Aside += K_Clamp(goal - Aside, -fastest * step.Dt, fastest * step.Dt);
    const float view = Aside - step.GetPictureEdge() * std::tanh(Aside / step.GetPictureEdge());
    View             = cuts ? view : View + K_Clamp(view - View, -fastest * step.Dt, fastest * step.Dt);
    return TurnedAboutUp(way, Aside);
}

/// The direction is the player's: nothing else may turn it. The eye goes aside only as far as he stays in the picture, and comes nearer
/// instead; where a wall is right behind him, it passes over his head.
Vec3f EyeArm::StepWithinPicture(const FollowStep& step, const Vec3f& way, float goal, const Sides& sides, float turned)
{
    constexpr float fastest = 10;                    // radians a second
    constexpr float inwards = 0.7f, mostOff = 0.3f;  // of the way to the edge, and radians: for whom it shows a way
    constexpr float nearMiddle = 0.3f;               // of the way to the edge: for everybody else

    const float edge = step.Orbit.ShowsWay ? step.GetPictureEdge() - inwards * std::abs(View) : nearMiddle * step.GetPictureEdge();
    if (step.Orbit.ShowsWay) {
        const float off = std::copysign(K_Clamp(std::abs(goal) - inwards * step.GetPictureEdge(), 0, mostOff * Shows), goal);
        View += K_Clamp(off - View, -step.Dt, step.Dt);
    } else if (step.Orbit.IsSentBehindHim()) {
        View -= K_Clamp(View, -fastest * step.Dt, fastest * step.Dt);
    } else {
        TurnOffWall(sides, turned);
    }
    Aside += K_Clamp(K_Clamp(goal, View - edge, View + edge) - Aside, -fastest * step.Dt, fastest * step.Dt);
    return TurnedAboutUp(way, Aside);
}

/// Straight away from a wall at his back the eye would have to look down on him. Whoever turns the view there sees it turn slowly, while he
/// is beside its middle, and then quickly past that.
void EyeArm::TurnOffWall(const Sides& sides, float turned)
{
    constexpr float slowed = 0.6f, quickened = 0.8f;  // of the speed at which he turns it

    const float nearer = K_MinFloat(sides.Left, sides.Right), middle = (sides.Left + sides.Right) / 2;
    const float off    = K_MinFloat(slowed * nearer, quickened * (middle - nearer));
    const float wanted = (sides.Left < sides.Right ? off : -off) - View;
    const float back = -slowed * turned, on = quickened * turned;
    View += K_Clamp(wanted, K_MinFloat(back, on), K_MaxFloat(back, on));
}

/// The nearer one, but it doesn't change for little. In a corner, where it would only see the other wall, none: it stays above him.
float EyeArm::ChooseSide(float left, float right) const
{
    constexpr float farthest = 2.2f;  // radians

    const float kept = K_MinFloat(SideLeap, std::abs(Aside) / 2);
    const float side = left - std::copysign(kept, Aside) < right ? left : -right;
    return std::abs(side) < farthest + (Aside != 0 ? SideLeap : 0) ? side : 0;
}

/// Most of the wanted distance. Who turns the view to where it would have to go far for that wants to see what is ahead: the eye
/// slides along the wall then, as long as there is some room behind him, and is near when that is straight behind him.
EyeArm::Sides EyeArm::FindRoom(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow)
{
    constexpr float enough = 0.7f;                          // of the wanted distance
    constexpr float tight = 0.65f, wide = 1;                // sizes
    constexpr float near = 0.4f, far = 0.8f, more = 0.15f;  // radians
    constexpr float pace = 3;                               // a second

    Slides = K_Clamp(Slides + (isLow || step.Orbit.ShowsWay ? -pace : pace) * step.Dt, 0, 1);

    const float    length = way.GetNorm(), most = K_MinFloat(length, enough * step.Frame.GetDistance());
    const Sides    sides{ FindRoomAside(step, root, way, 1, most), FindRoomAside(step, root, way, -1, most) };
    const float    slides = Slides * K_Clamp((K_MinFloat(sides.Left, sides.Right) - near) / (far - near), 0, 1);
    CollisionHit_K hit;
    if (slides == 0 || !TestSegment(step.Zone, { root, 2 * length, Unit(way) }, hit))
        return { sides.Left + K_MinFloat(sides.Left, more), sides.Right + K_MinFloat(sides.Right, more) };
    const float facing = std::abs(Unit(way).DotProduct(hit.Normal.ToVec3()));
    const float behind = K_MinFloat(hit.Distance * facing - MarginBehind * step.Frame.Size, length * facing);
    const float along  = length * std::sqrt(K_MaxFloat(1 - facing * facing, 0));
    const float share  = slides * K_Clamp((behind / step.Frame.Size - tight) / (wide - tight), 0, 1);
    const float wanted = K_MinFloat(most, std::lerp(most, 0.94f * std::hypot(behind, along), share));
    return { FindRoomAside(step, root, way, 1, wanted), FindRoomAside(step, root, way, -1, wanted) };
}

Vec3f EyeArm::GetArmTarget(const FollowStep& step, const Vec3f& pivot, const Vec3f& eye) const
{
    constexpr float share = 0.7f;
    if (!IsOn)
        return pivot;
    const Vec3f way   = pivot - eye;
    const float ahead = way.GetNormXZ() + share * GetBend(step.Frame) * step.Frame.GetDistance();
    return eye - TurnedAboutUp(FlatDirection(step.Orbit.ToEye), View) * ahead + K_UpAxis * way.y;
}
