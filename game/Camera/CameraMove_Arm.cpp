// Where something solid is in the way, the eye of the follow camera goes on an arm. It steps aside until it has room, and
// goes on looking where it is wanted to; where it would lose him from the picture it comes nearer instead.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Rendering/Viewport_K.h"

#include <algorithm>
#include <array>

namespace {

constexpr float Margin       = 0.5f;   ///< sizes, between the eye and a wall: the picture's corners need it
constexpr float MarginBehind = 0.25f;  ///< sizes, when the wall is behind the eye
constexpr float LeastBehind  = 0.12f;  ///< likewise, of an eye that looks over his head
constexpr float SideLeap     = 0.5f;   ///< radians, by which the eye's other side must be nearer

}  // namespace

/// By the player's hand, or by what he asked for.
bool CameraMove_G::IsSteered(const CameraTargetFrame& frame) const
{
    return frame.Stick.IsActive() || std::abs(YawSpeed) + std::abs(PitchSpeed) > 0.05f || RecentreTime > 0
        || (SwingEnable && !frame.LookDir.IsEqual({}));
}

void CameraMove_G::UpdateArm(const FollowStep& step)
{
    constexpr float patience  = 0.3f;   // seconds without seeing him
    constexpr float squeezed  = 0.6f;   // of the wanted distance
    constexpr float fromAbove = 0.25f;  // radians

    const CameraTargetFrame& frame = step.Frame;
    if (step.Reset || !frame.IsOnFoot()) {
        OnArm      = false;
        ArmAside   = 0;
        ArmLift    = 0;
        HiddenTime = 0;
        return;
    }
    const bool isSteered = IsSteered(frame);
    if (OnArm) {
        const Vec3f free      = step.Centre + Offset;
        const bool  comesDown = std::atan2(Offset.y, Offset.GetNormXZ()) > RestPitch + fromAbove && !ProbeSightFromCentre(step, Offset);
        if (isSteered || comesDown || ArmLength < 0.98f * Offset.GetNorm() || std::abs(ArmAside) > 0.02f || ArmLift > 0
            || TestSegment(step.Zone, ResolvedEye, free) || ProbeEyeSphere(step, Offset))
            return;
        OnArm       = false;
        ResolvedEye = free;
        return;
    }

    const bool isInSight = frame.JumpHeight < 0 || !ProbeSightFromCentre(step, Offset);  // below 0: water soon throws him up again
    HiddenTime           = isInSight ? 0 : IsAboveHisEdge(step) ? patience : HiddenTime + step.Dt;
    const bool isTouched =
        EyePushed || PushNormal.GetNorm() > 0 || Block.Raise > 0 || Block.Lower > 0 || Block.YawMinus > 0 || Block.YawPlus > 0;
    const bool isSqueezed = EyePushed && Offset.GetNormXZ() < squeezed * frame.GetDistance();
    if (!(isSteered && isTouched) && !isSqueezed && K_MaxFloat(HiddenTime, PerchedTime) < patience && !Cut)
        return;
    OnArm        = true;
    Cut          = false;  // here it needn't leap to where there is room
    ArmLength    = Offset.GetNorm();
    ArmAside     = 0;
    ArmView      = 0;
    ArmSlides    = 1;
    ArmShows     = 0;
    ArmLift      = 0;
    HiddenTime   = 0;
    OccludedTime = 0;
    SidePush     = 0;
    Block        = {};
    PushNormal   = {};
    PushDir      = {};
    HoldDistance = true;
}

/// The floor that he has dropped from is right below the eye, and would fill the picture.
bool CameraMove_G::IsAboveHisEdge(const FollowStep& step) const
{
    constexpr float room = 2, level = 0.7f;  // sizes, and the height of a normal

    const float    size = step.Frame.Size;
    CollisionHit_K hit;
    return TestSegment(step.Zone, { step.Centre + Offset, room * size, -K_UpAxis }, hit) && hit.Normal.y > level
        && hit.Point.y > step.Frame.Position.y + size;
}

float CameraMove_G::MeasureRoom(const FollowStep& step, const Vec3f& root, const Vec3f& way, float marginBehind)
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

Vec3f CameraMove_G::StretchArm(const FollowStep& step)
{
    constexpr float stretching = 1.15f;
    constexpr float lowering   = 0.4f;  // sizes, of an eye that is right before him

    // The arm begins above his head, however low the ceiling is, and never below his feet: he may have jumped onto something.
    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              base  = frame.GetBasePoint();
    LiftArm(step);
    const float    lower  = GetArmBend(frame) * lowering * (1 - ArmLift) * frame.Size;
    const float    rise   = K_MaxFloat(step.Centre.y - lower - base.y, -frame.Size / 2);
    const float    margin = Margin * frame.Size;
    CollisionHit_K hit;
    const bool     isLow  = TestSegment(step.Zone, { base, rise + margin, K_UpAxis }, hit);
    Vec3f          root   = base + K_UpAxis * (isLow ? K_MaxFloat(hit.Distance - margin, 0) : rise);
    const float    behind = std::lerp(MarginBehind, LeastBehind, ArmLift);
    for (int round = 0; round < 3; ++round) {
        root += Flat(GetPushOut(step.Zone, root, margin)).ProjectOnPlane(FlatDirection(Offset));
        root += Flat(GetPushOut(step.Zone, root, behind * frame.Size));
    }

    Vec3f way = step.Centre + Offset - root;
    if (isLow)
        way.y = K_MinFloat(way.y, 0);  // it looks along below the ceiling
    way                = StepAside(step, root, way, isLow);
    const float room   = MeasureRoom(step, root, way, behind);
    ArmLength          = K_MinFloat(DampFloat(ArmLength, room, stretching, step.Dt), room);
    EyePushed          = false;
    return ResolvedEye = root + Unit(way) * ArmLength;
}

/// Whom it shows a way, with his back to a wall, it looks over his head, and sees no more of him than his snout. It stays there until he
/// goes, unless a low picture would lose him.
void CameraMove_G::LiftArm(const FollowStep& step)
{
    constexpr float pace  = 3;                    // a second
    constexpr float ample = 0.5f, little = 0.3f;  // of the wanted distance
    constexpr float nearlyThere = 0.95f;          // cosine

    const CameraTargetFrame& frame   = step.Frame;
    const bool               isShown = !frame.LookDir.IsEqual({});
    float                    wanted  = ShowsWay && (isShown || !HasLowPicture()) ? ArmLift : 0;
    if (ShowsWay && isShown) {
        const Vec3f head = frame.Position + K_UpAxis * frame.Size, way = frame.LookDir * frame.GetDistance();
        float       room = 0;
        for (const float share : { -1.0f, -0.5f, 0.0f, 0.5f, 1.0f })
            room = K_MaxFloat(room, MeasureRoom(step, head, TurnedAboutUp(way, share * GetPictureEdge()), MarginBehind));
        wanted = K_MaxFloat(wanted, K_Clamp((ample - room / frame.GetDistance()) / (ample - little), 0, 1));
    }
    const bool arrived = !isShown || FlatDirection(frame.LookDir).DotProduct(FlatDirection(Offset)) > nearlyThere;
    ArmLift += K_Clamp(wanted - ArmLift, -pace * step.Dt, pace * step.Dt);
    ArmShows = K_Clamp(ArmShows + (ShowsWay && arrived ? pace : -pace) * step.Dt, 0, 1);
}

float CameraMove_G::GetArmBend(const CameraTargetFrame& frame) const
{
    return OnArm ? K_Clamp(1 - ArmLength / frame.GetDistance(), 0, 1) : 0;
}

/// Along what is behind it, so far that it has room, and shows him beside its middle. Below a bench it can't go over his head: to his
/// other side it cuts, unless he has asked to see what is ahead.
Vec3f CameraMove_G::StepAside(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow)
{
    constexpr float fastest = 10;  // radians a second

    const auto [left, right] = FindRoom(step, root, way, isLow);
    const float goal         = ChooseSide(left, right);
    if (!isLow || WasSent)
        return StepWithinPicture(step, way, goal);
    if (std::abs(goal - ArmAside) > SideLeap && goal * ArmAside <= 0) {
        ArmCuts   = true;
        ArmLength = way.GetNorm();
        ArmAside  = goal;
    }
    ArmAside += K_Clamp(goal - ArmAside, -fastest * step.Dt, fastest * step.Dt);
    const float view = ArmAside - GetPictureEdge() * std::tanh(ArmAside / GetPictureEdge());
    ArmView          = ArmCuts ? view : ArmView + K_Clamp(view - ArmView, -fastest * step.Dt, fastest * step.Dt);
    return TurnedAboutUp(way, ArmAside);
}

/// The direction is the player's: nothing else may turn it. The eye goes aside only as far as he stays in the picture, and comes nearer
/// instead; where a wall is right behind him, it passes over his head.
Vec3f CameraMove_G::StepWithinPicture(const FollowStep& step, const Vec3f& way, float goal)
{
    constexpr float fastest = 10, straightening = 0.4f;  // radians a second; and of the speed at which he turns it
    constexpr float inwards = 0.7f, mostOff = 0.3f;      // of the way to the edge, and radians: for whom it shows a way
    constexpr float nearMiddle = 0.3f;                   // of the way to the edge: for everybody else

    const float turn = RecentreTime > 0 ? fastest * step.Dt
                                        : straightening * std::abs(YawSpeed) * step.Frame.OrbitSpeed / step.Frame.DistanceFactor * step.Dt;
    const float edge = ShowsWay ? GetPictureEdge() - inwards * std::abs(ArmView) : nearMiddle * GetPictureEdge();
    if (ShowsWay) {
        const float off = std::copysign(K_Clamp(std::abs(goal) - inwards * GetPictureEdge(), 0, mostOff * ArmShows * (1 - ArmLift)), goal);
        ArmView += K_Clamp(off - ArmView, -step.Dt, step.Dt);
    } else {
        ArmView -= K_Clamp(ArmView, -turn, turn);
    }
    ArmAside += K_Clamp(K_Clamp(goal, ArmView - edge, ArmView + edge) - ArmAside, -fastest * step.Dt, fastest * step.Dt);
    return TurnedAboutUp(way, ArmAside);
}

/// The nearer one, but it doesn't change for little. In a corner, where it would only see the other wall, none: it stays above him.
float CameraMove_G::ChooseSide(float left, float right) const
{
    constexpr float farthest = 2.2f;  // radians

    const float kept = K_MinFloat(SideLeap, std::abs(ArmAside) / 2);
    const float side = left - std::copysign(kept, ArmAside) < right ? left : -right;
    return std::abs(side) < farthest + (ArmAside != 0 ? SideLeap : 0) ? side : 0;
}

/// Most of the wanted distance. Who turns the view to where it would have to go far for that wants to see what is ahead: the eye
/// slides along the wall then, as long as there is some room behind him, and is near when that is straight behind him.
CameraMove_G::Sides CameraMove_G::FindRoom(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow)
{
    constexpr float enough = 0.7f;                          // of the wanted distance
    constexpr float tight = 0.65f, wide = 1;                // sizes
    constexpr float near = 0.4f, far = 0.8f, more = 0.15f;  // radians
    constexpr float pace = 3;                               // a second

    ArmSlides = K_Clamp(ArmSlides + (isLow ? -pace : pace) * step.Dt, 0, 1);

    const float    length = way.GetNorm(), most = K_MinFloat(length, enough * step.Frame.GetDistance());
    const Sides    sides{ FindRoomAside(step, root, way, 1, most), FindRoomAside(step, root, way, -1, most) };
    const float    slides = ArmSlides * K_Clamp((K_MinFloat(sides.Left, sides.Right) - near) / (far - near), 0, 1);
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

float CameraMove_G::FindRoomAside(const FollowStep& step, const Vec3f& root, const Vec3f& way, float side, float wanted)
{
    constexpr float between = 0.2f, exact = 0.02f;   // radians
    constexpr float head = 0.85f, halfWidth = 0.3f;  // sizes: a wall's end mustn't hide half of him

    const Vec3f ears    = step.Frame.Position + K_UpAxis * (head * step.Frame.Size);
    const auto  hasRoom = [&](float turn) {
        const Vec3f there = TurnedAboutUp(way, side * turn), aside = SideOf(there) * (halfWidth * step.Frame.Size);
        const float room = MeasureRoom(step, root, there, MarginBehind);
        const Vec3f eye  = root + Unit(there) * room;
        return room >= wanted && !TestSegment(step.Zone, ears, eye)
            && std::ranges::none_of(std::array{ ears - aside, ears + aside }, [&](const Vec3f& part) {
                   CollisionHit_K hit;
                   return TestSegment(step.Zone, SegmentBetween(part, eye), hit) && (!hit.Node || !step.Frame.IsSmall(*hit.Node));
               });
    };
    float turn = 0;
    while (turn < K_Pi && !hasRoom(turn))
        turn += between;
    for (float part = between / 2; turn > 0 && part > exact; part /= 2)
        turn += hasRoom(turn - part) ? -part : 0;
    return turn;
}

/// Radians from its middle, up to which he is seen whole.
float CameraMove_G::GetPictureEdge() const
{
    constexpr float share = 0.8f;
    return share * std::atan(K_MaxFloat(GetViewport()->HRatio, K_Epsilon));
}

Vec3f CameraMove_G::GetArmTarget(const FollowStep& step, const Vec3f& pivot, const Vec3f& eye) const
{
    constexpr float share = 0.7f;
    if (!OnArm)
        return pivot;
    const Vec3f way   = pivot - eye;
    const float ahead = way.GetNormXZ() + share * GetArmBend(step.Frame) * step.Frame.GetDistance();
    return eye - TurnedAboutUp(FlatDirection(Offset), ArmView) * ahead + K_UpAxis * way.y;
}

/// A wall that ends between the eye and him, like a door post, would fill a third of the picture: so far to the right the view must go to
/// have it beside itself. None: there is none, or it goes on too far.
std::optional<float> CameraMove_G::LookPastEdge(const FollowStep& step, const Vec3f& target, const Vec3f& eye) const
{
    constexpr std::array parts{ 0.35f, 0.55f, 0.75f };              // of the way to the picture's edge
    constexpr float      before  = 0.9f;                            // of the way to him
    constexpr float      nearest = 0.08f, most = 0.4f, by = 0.06f;  // like parts: he leaves the middle that far
    constexpr float      smallest = 3.5f;                           // sizes: posts and the like fade

    const Vec3f ahead = FlatDirection(target - eye), side = SideOf(ahead);
    const float depth = (step.Frame.GetBasePoint() - eye).DotProduct(ahead), half = depth * GetViewport()->HRatio;
    const auto  isFilled = [&](const Vec3f& from, float sign) {
        return std::ranges::any_of(parts, [&](float part) {
            const Vec3f    way = (ahead * depth + side * (sign * part * half)) * before;
            CollisionHit_K hit;
            return TestSegment(step.Zone, SegmentBetween(from, from + way), hit)
                && (!hit.Node || hit.Node->BSphere.w > smallest * step.Frame.Size);
        });
    };
    const bool right = isFilled(eye, 1), left = isFilled(eye, -1);
    if (half <= 0 || right == left)
        return {};
    const float away = right ? -half : half;
    const Vec3f his  = step.Frame.GetBasePoint();
    if (TestSegment(step.Zone, his, his - side * away))
        return {};
    for (float share = nearest; share < most; share += by)
        if (const Vec3f from = eye + side * (share * away); !isFilled(from, 1) && !isFilled(from, -1))
            return share * away;
    return {};
}

/// The view goes, as it is, so far off a wall right beside him that it won't fill half of the picture; and between two no farther than to
/// their middle. He stays well within it.
Vec3f CameraMove_G::StandOffWalls(const FollowStep& step, const Vec3f& target, const Vec3f& eye)
{
    constexpr float ample = 4, enough = 1.5f;          // sizes
    constexpr float resting = 0.17f, running = 0.25f;  // of the way to the picture's edge
    constexpr float fast   = 2;                        // sizes a second
    constexpr float high   = 2;                        // likewise: what is lower fills little
    constexpr float little = 0.1f, pastHim = 0.6f;     // sizes: where a scent leads lies beside him, and not behind his head
    constexpr float damping = 1.08f;

    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              base = frame.GetBasePoint(), side = SideOf(target - eye);
    CollisionHit_K           hit;
    const auto               feel = [&](const Vec3f& from, const Vec3f& way) {
        const bool isWall = TestSegment(step.Zone, { from, ample * frame.Size, way }, hit) && (!hit.Node || !frame.IsSmall(*hit.Node));
        return isWall ? hit.Distance : ample * frame.Size;
    };
    float wanted = 0, nearness = 0;
    if (frame.IsOnFoot()) {
        constexpr std::array shares{ 0.0f, 0.5f, 1.0f };  // of the line of sight
        for (const float share : shares) {
            const Vec3f from  = Vec3f::Lerp(eye, base, share);
            const float right = feel(from, side), left = feel(from, -side), middle = std::abs(right - left) / 2;
            const auto  lacks = [&](float room) { return K_MaxFloat(enough * frame.Size - room, 0); };
            wanted += K_Clamp(lacks(left) - lacks(right), -middle, middle) / shares.size();
        }
        const Vec3f above   = base + K_UpAxis * (high * frame.Size);
        nearness            = K_MaxFloat(1 - K_MinFloat(feel(above, side), feel(above, -side)) / (enough * frame.Size), 0);
        const float off     = (base - eye).DotProduct(side);
        const float inwards = std::lerp(resting, running, K_MinFloat(frame.Velocity.GetNormXZ() / (fast * frame.Size), 1));
        const float most    = inwards * GetViewport()->HRatio * (base - eye).DotProduct(FlatDirection(target - eye));
        wanted              = K_Clamp(wanted, K_MinFloat(off - most, 0), K_MaxFloat(off + most, 0));
        wanted              = LookPastEdge(step, target, eye).value_or(wanted);
        if (const float side = std::abs(wanted) > little * frame.Size ? wanted : StandOff; ShowsScent)
            wanted = std::copysign(K_MaxFloat(std::abs(wanted), pastHim * frame.Size), side);
    }
    StandOff   = step.Reset ? wanted : DampFloat(StandOff, wanted, damping, step.Dt);
    BesideWall = step.Reset ? nearness : DampFloat(BesideWall, nearness, damping, step.Dt);

    const float margin = Margin * frame.Size;
    if (TestSegment(step.Zone, { eye, std::abs(StandOff) + margin, StandOff < 0 ? -side : side }, hit))
        StandOff = std::copysign(K_MaxFloat(hit.Distance - margin, 0), StandOff);
    return side * StandOff;
}
