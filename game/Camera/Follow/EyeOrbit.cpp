#include "Camera/Follow/EyeOrbit.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Camera/CameraShot.h"
#include "Camera/Follow/Composition.h"
#include "Camera/Follow/EyeArm.h"
#include "Camera/Follow/EyeFeelers.h"
#include "Camera/Follow/FollowedHero.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Kernel/Globals_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/SeadZone_K.h"
#include "Services/InputPlatForm_K.h"
#include "Volumes/ZoneVolumeAgent_G.h"

#include <algorithm>
#include <array>

namespace {

constexpr float Noticeable       = 0.01f;  ///< a speed or a weight below it counts as none
constexpr float StickHold        = 1;      ///< seconds after the player turned the camera
constexpr float RecentreDuration = 3;

constexpr size_t FanSize = 17;

/// Him, and places before him on both sides: a post that hides one of them from the eye would bar the picture. The last is at
/// his feet, on the eye's side: what hides it would fill the picture's lower part.
std::array<Vec3f, FanSize + 1> FanOut(const Vec3f& middle, const Vec3f& toEye)
{
    constexpr float apart = 0.13f, share = 0.85f;  // radians; of the way to him
    constexpr float before = 0.4f, lower = 0.07f;  // of the way to the eye

    std::array<Vec3f, FanSize + 1> points{ middle };
    points[FanSize] = middle + Flat(toEye) * before - K_UpAxis * lower;
    for (size_t i = 1; i < FanSize; ++i) {
        const float angle = apart * static_cast<float>((i + 1) / 2);
        points[i]         = middle + toEye - TurnedAboutUp(toEye * share, i % 2 ? angle : -angle);
    }
    return points;
}

/// Radians by which something beside him is too near to him in the picture, or to its edge, when the eye looks at him that way. What is
/// nearer to the eye than he is would fill the picture.
float MeasureCrowding(const Vec3f& toHim, const Vec3f& beside)
{
    constexpr float clear = 0.4f, most = 0.55f;  // radians

    const float aside  = std::abs(YawBetween(toHim, toHim + beside));
    const float nearer = K_MaxFloat(-FlatDirection(toHim).DotProduct(beside), 0) / toHim.GetNormXZ();
    return K_MaxFloat(K_MaxFloat(clear - aside, aside - most), 0) + nearer;
}

/// 0 to 1: how near a wall is that one looks at past him.
float MeasureWallAhead(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float near = 3, far = 9;  // sizes

    const float    size = step.Frame.Size;
    CollisionHit_K hit;
    const bool     isWall = !step.Frame.Tall && step.HitsWall({ step.Frame.GetBasePoint(), far * size, -FlatDirection(toEye) }, hit);
    return isWall ? K_Clamp((far - hit.Distance / size) / (far - near), 0, 1) : 0;
}

bool IsIn(const CameraTargetFrame& frame, State state)
{
    return frame.Agent && frame.Agent->GetCreatureMover()->GetState() == state;
}

/// Perhaps from stone to stone, or at a foe: the view stays, so that he goes on where he means to. But several players hop about all the
/// time.
bool Leaps(const CameraTargetFrame& frame)
{
    return (frame.JumpHeight > CameraTargetFrame::Airborne || IsIn(frame, State::Punch)) && frame.IsOnFoot() && !frame.InBehindVolume
        && !FollowStep::IsMatch();
}

/// So many sizes before him a wall bars the view ahead. In a match it comes round fast, and would show nothing but that.
float GetRoomAhead()
{
    constexpr float usual = 3, inMatch = 7;
    return FollowStep::IsMatch() ? inMatch : usual;
}

/// Where he looks, also up a step. Before a wall or a rail it leads along that, to the side where his trail goes on; and round the bend of
/// a way that winds. But it never shows his face: in a nook it leads nowhere.
Vec3f FindViewAhead(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float before = 1, overHead = 1.25f;  // sizes
    constexpr float turn = K_Pi / 12, mostBend = 0.6f;
    constexpr int   mostTurns = 7, farther = 3;  // the second: so much for the side on which his trail goes on
    constexpr float floor = 0.7f;                // height of a normal: a way that rises bars none

    const float              room   = GetRoomAhead();
    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              ground = frame.Agent ? frame.Agent->GetCreatureMover()->GroundNormal : K_UpAxis;
    const auto               hits   = [&](const Vec3f& from, const Vec3f& way, uint32_t bars, CollisionHit_K& hit) {
        return step.Zone.GetWorld().QueryRayInZone(step.Zone, SegmentBetween(from, from + way), hit, { bars, HitKind::Scenery }, {});
    };
    const auto isOpen = [&](const Vec3f& way) {
        // A rail stops no eye; and a wall may be behind some small thing that doesn't, either.
        return std::ranges::none_of(std::array{ SurfaceFlag::Solid, SurfaceFlag::StopsCamera }, [&](uint32_t bars) {
            const Vec3f    from = frame.GetBasePoint(), over = K_UpAxis * (overHead * frame.Size), along = Unit(way.ProjectOnPlane(ground));
            const Vec3f    whole = along * (room * frame.Size);
            CollisionHit_K hit, above, top;
            if (!hits(from, whole, bars, hit) || hit.Normal.y > floor)
                return false;
            if (hits(from + over, whole, bars, above) && above.Normal.y < floor)
                return true;
            const Vec3f behind = from + along * (hit.Distance + frame.HalfSize);
            return hit.Distance < before * frame.Size && !hits(behind + over, -over, SurfaceFlag::Solid, top);  // he can't climb it
        });
    };
    const Player_G* const      player   = frame.GetPlayer();
    const std::optional<Vec3f> next     = player ? ScriptMgr().Smells->FindNextBend(player->GetPlayerIndex()) : std::nullopt;
    const Vec3f                ahead    = FlatDirection(frame.Forward);
    const float                onward   = YawBetween(ahead, next ? *next - frame.Position : -toEye) < 0 ? -turn : turn;
    const auto                 findOpen = [&](float side) {
        int turns = 0;
        while (turns <= mostTurns && !isOpen(TurnedAboutUp(ahead, side * static_cast<float>(turns))))
            ++turns;
        return turns;
    };
    const int there = findOpen(onward), elsewhere = findOpen(-onward);
    if (std::min(there, elsewhere) > mostTurns)
        return ahead;
    const bool  goesOn = there <= mostTurns && there <= elsewhere + (next ? farther : 0);
    const Vec3f way    = TurnedAboutUp(ahead, goesOn ? onward * static_cast<float>(there) : -onward * static_cast<float>(elsewhere));
    return TurnedAboutUp(
        way, K_Clamp(BehindCameraAgent_G::MeasureBend(frame.Agent, frame.Position, way, toEye.GetNormXZ()), -mostBend, mostBend));
}

/// The nearest direction to that of a place in which nothing stops him before he is there, or far on. A post doesn't: he sees that, and
/// steps aside. Nor does what he has to jump on or over, to a higher one.
Vec3f FindWayPast(const FollowStep& step, const Vec3f& place)
{
    constexpr float room = 7, apart = 0.6f;  // sizes
    constexpr int   toEachSide = 3, broad = 3;
    constexpr float slope     = 0.7f;  // height of a normal: he runs up there
    constexpr float turn      = K_Pi / 18;
    constexpr int   mostTurns = 6;

    const float rise = K_MaxFloat(place.y - step.Frame.Position.y, 0);
    const Vec3f way = Flat(place - step.Frame.Position), ahead = Unit(way), base = step.Frame.GetBasePoint() + K_UpAxis * rise;
    const float length = K_MinFloat(way.GetNorm(), room * step.Frame.Size);
    const auto  isOpen = [&](const Vec3f& there) {
        int neighbours = 0;
        for (int i = -toEachSide; i <= toEachSide && neighbours < broad; ++i) {
            const Vec3f    from = base + SideOf(there) * (static_cast<float>(i) * apart * step.Frame.Size);
            CollisionHit_K hit;
            const bool     isBarred = TestSegment(step.Zone, SegmentBetween(from, from + there * length), hit) && hit.Normal.y < slope;
            neighbours              = isBarred ? neighbours + 1 : 0;
        }
        return neighbours < broad;
    };
    for (int times = 0; times <= mostTurns; ++times)
        for (const float side : { turn, -turn })
            if (const Vec3f there = TurnedAboutUp(ahead, side * static_cast<float>(times)); isOpen(there))
                return there;
    return ahead;
}

/// For so much of the eye's distance. With a wall at his back it would have to look down on him.
bool HasRoomBehind(const FollowStep& step, const Vec3f& ahead, float share)
{
    return !step.ProbeSightFromCentre(ahead * (-share * step.Frame.GetDistance()));
}

/// The nearest direction in which the eye has room.
Vec3f FindRoomBehind(const FollowStep& step, const Vec3f& ahead)
{
    constexpr float enough    = 0.85f;
    constexpr float turn      = K_Pi / 12;
    constexpr int   mostTurns = 5;  // he still sees what he asked for

    for (int times = 0; times <= mostTurns; ++times)
        for (const float side : { turn, -turn })
            if (const Vec3f way = TurnedAboutUp(ahead, side * static_cast<float>(times)); HasRoomBehind(step, way, enough))
                return way;
    return ahead;
}

/// Of several players who run for the same things, the one who asks sees where his arrow leads: often that is behind him.
Vec3f FindViewAsked(const FollowStep& step, const Vec3f& toEye)
{
    const Player_G* const      player = FollowStep::IsMatch() ? step.Frame.GetPlayer() : nullptr;
    const std::optional<Vec3f> next   = player ? ScriptMgr().Smells->FindNextBend(player->GetPlayerIndex()) : std::nullopt;
    return FindRoomBehind(step, next ? FindWayPast(step, *next) : FindViewAhead(step, toEye));
}

/// On the eye's way round him, so far to the left.
bool IsWayRoundBarred(const FollowStep& step, const Vec3f& toEye, float turn)
{
    constexpr float between = 0.3f;  // radians

    for (float part = between; part < std::abs(turn); part += between)
        if (step.ProbeSightFromCentre(TurnedAboutUp(toEye, std::copysign(part, turn))))
            return true;
    return false;
}

/// From the eye's place round him to a direction of it: 1 or -1, to the left or to the right. The nearer way, unless only that is barred.
float FindFreeSide(const FollowStep& step, const Vec3f& toEye, const Vec3f& goal)
{
    const float whole = YawBetween(toEye, goal), other = whole - std::copysign(2 * K_Pi, whole);
    return std::copysign(1.0f, IsWayRoundBarred(step, toEye, whole) && !IsWayRoundBarred(step, toEye, other) ? other : whole);
}

/// A cone stands over the character, and the eye is moved out of it along the axis: the nearer, the higher it must be.
Vec3f KeepAbovePlane(const CameraTargetFrame& frame, const Vec3f& toEye, const Vec3f& axis)
{
    constexpr float leastCosine = 0.707f;

    const Vec3f tip    = K_UpAxis * (frame.FloorHeightFactor * frame.GetDistance());
    const Vec3f normal = Unit(FlatDirection(toEye) + K_UpAxis);
    const float height = normal.DotProduct(toEye - tip);
    return height < 0 ? toEye - axis * (height / K_MaxFloat(normal.DotProduct(axis), leastCosine)) : toEye;
}

Vec3f KeepAboveArc(const CameraTargetFrame& frame, const Vec3f& toEye)
{
    return KeepAbovePlane(frame, toEye, -Unit(toEye.Cross(toEye.Cross(K_UpAxis))));
}

}  // namespace

void EyeOrbit::Begin(const CameraTargetFrame& frame, const Vec3f& direction)
{
    ToEye       = InitialOffset(frame, direction);
    SwingFactor = LookDirWeight = 1;
    SwingEnable = WhiskersPushAside = true;
}

Vec3f EyeOrbit::Turn(const FollowStep& step)
{
    Vec3f toEye = ApplyStickOrbit(step, ToEye);
    toEye       = ApplyLookDirPull(step, toEye);
    toEye       = ApplySwing(step, toEye);
    toEye       = LevelOut(step, toEye);
    return BehindCameraAgent_G::GoRoundBody(step.Frame.Agent, step.Centre, KeepDistance(step, toEye));
}

void EyeOrbit::Keep(const CameraTargetFrame& frame, const Vec3f& toEye)
{
    constexpr float tooFar = 1.25f, lost = 2;  // wanted distances

    const float length = toEye.GetNorm(), wanted = frame.GetDistance();
    TooFar = length > tooFar * wanted;
    ToEye  = length > lost * wanted ? toEye * (wanted / length) : toEye;
}

Vec3f EyeOrbit::InitialOffset(const CameraTargetFrame& frame, const Vec3f& direction)
{
    return TurnAbout(-SideOf(direction), frame.PitchAngle).RotateVec3(Unit(direction) * frame.GetDistance());
}

// ---- The player turns it -------------------------------------------------------------------------------------------

Vec3f EyeOrbit::ApplyStickOrbit(const FollowStep& step, Vec3f toEye)
{
    constexpr float steepest = 0.9f;  // sine

    if (step.Reset) {
        TooFar     = false;
        YawSpeed   = 0;
        PitchSpeed = 0;
        SwingWaits = 0;
        HandWaits  = 0;
    } else {
        ReadStick(step);
    }
    AddMouseAndSensitivity(step);

    const CameraTargetFrame& frame   = step.Frame;
    const Vec3f              outward = Unit(toEye);
    const float              way     = toEye.GetNorm() / frame.GetDistance() * (frame.OrbitSpeed * frame.Size * step.Dt);
    Vec3f                    move    = SideOf(outward) * -(std::cos(outward.y) * YawSpeed * way);
    if ((PitchSpeed > 0 && outward.y > -steepest) || (PitchSpeed < 0 && outward.y < steepest))
        move += Unit(outward.Cross(SideOf(outward))) * (PitchSpeed * way);
    toEye += move.ClipAgainstPlane(step.Feelers.PushNormal).ProjectOnPlane(toEye);

    UpdateStickHold(step);
    return KeepAboveArc(frame, toEye);
}

bool EyeOrbit::IsTurnedByHand() const
{
    return std::abs(YawSpeed) > Noticeable;
}

bool EyeOrbit::IsSteered(const CameraTargetFrame& frame) const
{
    return frame.Stick.IsActive() || std::abs(YawSpeed) + std::abs(PitchSpeed) > 0.05f || RecentreTime > 0
        || (SwingEnable && !frame.LookDir.IsEqual({}));
}

void EyeOrbit::ReadStick(const FollowStep& step)
{
    constexpr float endsRecentring = 0.05f;  // squared

    float x = step.Frame.Stick.X, y = step.Frame.Stick.Y;
    if (x * x + y * y > endsRecentring)
        RecentreTime = 0;
    const EyeFeelers::Blocks& barred = step.Feelers.Block;
    if ((y < 0 && barred.Raise > 0) || (y > 0 && barred.Lower > 0))
        y = 0;
    if ((x < 0 && barred.YawMinus > 0) || (x > 0 && barred.YawPlus > 0))
        x = 0;

    YawSpeed   = TooFar ? 0 : DampFloat(YawSpeed, x, step.Frame.OrbitDamping, step.Dt);
    PitchSpeed = TooFar ? 0 : DampFloat(PitchSpeed, y, step.Frame.OrbitDamping, step.Dt);
}

void EyeOrbit::AddMouseAndSensitivity(const FollowStep& step)
{
    constexpr float endsNoSooner = 0.4f;  // seconds after its button: the hand may still be moving then
    constexpr float atRest       = 1.5f;  // radians a second: nor does a hand that only lies on it stop the turn halfway
    constexpr float fastest      = 2;
    constexpr float leastGain = 0.05f, gainPerStep = 0.0625f, gainsInASecond = 60;

    const Vec2f mouse = GetMouseTurn(step.Frame.Agent);
    if (std::abs(mouse.x) > atRest * step.Dt && RecentreTime < RecentreDuration - endsNoSooner)
        RecentreTime = 0;
    // The damping takes a share of the speed in each frame: so much of it turns the eye by a radian until it is gone.
    const CameraTargetFrame& frame     = step.Frame;
    const float              share     = DampFloat(0, 1, frame.OrbitDamping, step.Dt);
    const float              perRadian = share * K_InverseOrZero(step.Dt) * frame.DistanceFactor / frame.OrbitSpeed;
    YawSpeed += mouse.x * perRadian;
    PitchSpeed += mouse.y * perRadian;

    // The speeds keep what they gain, so the gain counts for a sixtieth of a second: with many short frames it would
    // outrun the damping, and the camera would never stop.
    const float gain =
        std::pow(static_cast<float>(ScriptMgr().GameMgr->CameraSensitivity) * gainPerStep + leastGain, step.Dt * gainsInASecond);
    YawSpeed   = K_Clamp(YawSpeed * gain, -fastest, fastest);
    PitchSpeed = K_Clamp(PitchSpeed * gain, -fastest, fastest);
}

void EyeOrbit::UpdateStickHold(const FollowStep& step)
{
    const bool isTurned = std::abs(YawSpeed) > Noticeable || std::abs(PitchSpeed) > Noticeable;
    if (isTurned) {
        WhiskersPushAside = false;
        SwingWaits = HandWaits = StickHold;
    }
    if (!step.Frame.InBehindVolume && step.Frame.JumpHeight > CameraTargetFrame::Airborne)
        SwingWaits = step.Dt;  // until he lands, and no frame longer
    else if (step.Frame.IsThrown && !isTurned)
        SwingWaits = 0;  // the flight is short, and he wants to see where it ends

    SwingEnable          = SwingWaits <= 0;
    WhiskersHaveStrength = HandWaits <= 0;
    if (SwingEnable)
        WhiskersPushAside = true;
    SwingWaits = K_MaxFloat(SwingWaits - step.Dt, 0);
    HandWaits  = K_MaxFloat(HandWaits - step.Dt, 0);
}

// ---- The character turns it ----------------------------------------------------------------------------------------

Vec3f EyeOrbit::ApplyLookDirPull(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float fadesIn = 1.1f;

    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              wanted = frame.LookDir * toEye.GetNorm();
    Vec3f                    pull   = (wanted - toEye).ProjectOnPlane(toEye);
    pull.ClampNormMax(frame.Size);
    if (wanted.DotProduct(toEye) < 0) {
        // To the far side it goes around him, not over him.
        const Vec3f around = SideOf(wanted) * frame.Size;
        pull               = (around.DotProduct(toEye) > 0 ? pull + around : pull - around).ProjectOnPlane(toEye);
        pull.ClampNormMin(frame.Size);
    }

    const float weight  = SwingEnable ? frame.LookDirFactor : 0;
    LookDirWeight       = weight > LookDirWeight ? DampFloat(LookDirWeight, weight, fadesIn, step.Dt) : weight;
    const bool isPulled = frame.LookDir.GetNorm() * LookDirWeight > Noticeable;
    // What he has been shown stays in sight until he goes, or asks for the view ahead, also beside a wall that would push the eye aside.
    const bool isSent = frame.Stick.Recentre || RecentreTime > 0;
    WasShown          = !step.Reset && (isPulled || (WasShown && !isSent && frame.Velocity.GetNorm() < frame.Size));
    ShowsWay          = WasShown && (isPulled || (ShowsWay && HandWaits <= 0));
    LooksAhead        = !step.Reset && (isSent || (LooksAhead && frame.Velocity.GetNorm() < frame.Size && HandWaits <= 0));
    if (isPulled || WasShown || LooksAhead)
        WhiskersPushAside = false;
    return toEye + pull * K_MinFloat(frame.LookDirSpeed * step.Dt * LookDirWeight, 1);
}

/// His motion drags the eye around him, as if it hung on a rod, until it is behind him.
Vec3f EyeOrbit::ApplySwing(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float tiltSpeed = 2, slow = 0.1f, damping = 1.05f;
    constexpr float aside = 0.2f, beforeWall = 0.3f;  // of the drag that he has when he runs away from the eye
    constexpr float inMatch   = 0.5f;                 // likewise, of several players: their hands are busy
    constexpr float cornering = 1.1f;

    const CameraTargetFrame& frame      = step.Frame;
    const bool               isOnGround = frame.JumpHeight < CameraTargetFrame::Airborne;
    const Quat               tilt       = TurnAbout(-SideOf(toEye), frame.PitchAngle);

    SwingFactor = DampFloat(SwingFactor, SwingEnable ? frame.SwingFactor : 0, damping, step.Dt);
    if (step.Reset)
        RecentreTime = 0;
    if (step.Reset || frame.PitchAngle == 0)
        PitchSwingOn = true;
    else if (!SwingEnable && isOnGround)
        PitchSwingOn = false;  // the player chose a pitch of his own

    const float                bend   = FollowBend(step, toEye);
    const std::optional<Vec3f> sent   = Recentre(step, toEye, tilt);
    const Vec3f                push   = Flat(sent.value_or(TurnedAboutUp(GetOwnMotion(step, toEye), bend)));
    const float                toward = push.DotProduct(toEye);
    // Who holds a key to the side, or towards the camera, runs nearly straight on: there the eye only drifts, and it follows gently
    // who holds two keys. But before a wall he runs round a corner, and wants to see what is there.
    const float away    = K_MaxFloat(-Unit(Flat(sent.value_or(frame.Velocity))).DotProduct(FlatDirection(toEye)), 0);
    Cornered            = step.Reset ? 0 : DampFloat(Cornered, MeasureWallAhead(step, toEye), cornering, step.Dt);
    const bool  isMatch = FollowStep::IsMatch();
    const float gently  = frame.InBehindVolume || isMatch ? 1 : away;
    const float least   = IsIn(frame, State::Fly) ? 1 : isMatch ? inMatch : std::lerp(aside, beforeWall, Cornered);  // he can't stop there
    const float share   = sent ? 1 : Leaps(frame) ? 0 : std::lerp(least, 1.0f, away * away * gently);
    Vec3f       drag    = push * (step.Dt * SwingFactor * share);
    if (toward < 0 && frame.PitchAngle != 0 && PitchSwingOn && isOnGround && drag.GetNorm() < slow)
        drag -= FlatDirection(toEye) * (tiltSpeed * step.Dt * SwingFactor);
    return toEye - (toward > 0 ? Flat(drag.ProjectOnPlane(toEye)) : tilt.RotateVec3(drag).ProjectOnPlane(toEye));
}

/// Who runs ahead against a wall or a fence, and slides along it, goes on looking where he wants to go; but if it is long, along it.
Vec3f EyeOrbit::GetOwnMotion(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float ahead = 0.9f, aside = 0.995f;     // cosines
    constexpr float patience = 0.4f, turning = 0.4f;  // seconds

    const CameraTargetFrame& frame        = step.Frame;
    const Vec3f              run          = frame.Velocity;
    const bool               mayBeCarried = !frame.IsOnFoot() || frame.Gliding || frame.OnRaft || frame.OnBall || frame.InBehindVolume;
    const Vec3f              wish         = mayBeCarried ? Vec3f{} : frame.GetWish();
    const bool               isAhead      = wish.DotProduct(FlatDirection(toEye)) < -ahead;
    const bool               slides       = isAhead && run.GetNorm() > frame.Size && wish.DotProduct(Unit(run)) < aside;
    Slides                                = step.Reset ? 0 : K_Clamp(Slides + (slides ? step.Dt : -step.Dt), 0, patience + turning);
    const Vec3f wanted                    = isAhead ? wish * K_MaxFloat(wish.DotProduct(run), 0) : run;
    return Vec3f::Lerp(wanted, run, K_Clamp((Slides - patience) / turning, 0, 1));
}

/// An eye that he drags along a bend looks out of it, and he runs where it looks. So it is dragged as far on as the way turns.
float EyeOrbit::FollowBend(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float most = 1.2f, damping = 1.2f;

    const Vec3f& run = step.Frame.Velocity;
    const float  bend =
        run.GetNorm() < step.Frame.Size
             ? 0
             : K_Clamp(BehindCameraAgent_G::MeasureBend(step.Frame.Agent, step.Frame.Position, run, toEye.GetNormXZ()), -most, most);
    return Bend = step.Reset ? 0 : DampFloat(Bend, bend, damping, step.Dt);
}

/// Who runs at the eye sees nothing of where he goes. Who only steps back, or takes something, has stopped before that counts; and nobody
/// is to lose sight of what holds the view, nor, thrown up by a spring, of where he will come down.
bool EyeOrbit::RunsBlindly(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float straight = 0.4f;  // cosine, between his way and that to the eye
    constexpr float soon     = 0.4f;  // seconds

    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              wish  = frame.GetWish();
    const bool isAtEye  = frame.IsOnFoot() && !frame.Gliding && !frame.OnBumpers && wish.DotProduct(FlatDirection(toEye)) > straight;
    const bool isTaking = frame.Agent && frame.Agent->GetCreatureMover()->IsInStates(State::CarryStart, State::CarryEndDrop);
    RunsAtEye           = isAtEye && !isTaking && !step.Reset ? RunsAtEye + (Leaps(frame) ? 0 : step.Dt) : 0;
    return RunsAtEye > soon && !frame.HasGoal && frame.SwingFactor > 0 && RecentreTime <= 0 && HandWaits <= 0;
}

/// How fast it comes round, in units a second. Whom it comes behind unasked it leaves time to see where he is: it begins softly, and turns
/// calmly while he runs.
float EyeOrbit::GetRecentrePace(const FollowStep& step, const Vec3f& toEye) const
{
    constexpr float pace = 10, quick = 16;  // sizes a second; the second for who is in a match, and asks
    constexpr float calm         = 1.9f;    // radians a second
    constexpr float stopped      = 2;       // sizes a second: by a wall behind the eye
    constexpr float gettingQuick = 0.4f;    // seconds

    const CameraTargetFrame& frame   = step.Frame;
    const bool               isMatch = FollowStep::IsMatch();
    const float              fastest = (isMatch && IsAsked ? quick : pace) * frame.Size;
    if (IsAsked)
        return fastest;
    const float begins = K_MinFloat((RecentreDuration - RecentreTime + step.Dt) / gettingQuick, 1);
    const bool  isCalm = !isMatch && frame.Velocity.GetNorm() > stopped * frame.Size;
    return begins * (isCalm ? calm * toEye.GetNormXZ() : fastest);
}

/// Of several players who run for the same things, all are turned to the next one at first, when they run ahead after the last is taken:
/// at once, or as soon as nobody whom they are after is before them, and no wall at their back.
void EyeOrbit::FollowArrow(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float another = 0.5f;  // units
    constexpr float patient = 3;     // seconds
    constexpr float ahead   = 0.4f;  // cosine
    constexpr float some    = 0.5f;  // of the eye's distance

    const Player_G* const            player = FollowStep::IsMatch() ? step.Frame.GetPlayer() : nullptr;
    const MultiGameToBePlayed* const match  = player ? MultiGameToBePlayed::GetMatch() : nullptr;
    const std::optional<Vec3f>       find   = match ? Smell_G::FindTarget(player->GetPlayerIndex()) : std::nullopt;
    const std::optional<Vec3f>       before = std::exchange(Find, find);
    const Vec3f                      wish   = step.Frame.GetWish();
    const bool                       isLed  = ShowsFind && player && player->GetPlayerMover()->IsLedToFind();
    const bool isHis = HandWaits > 0 || (!isLed && wish.DotProduct(FlatDirection(toEye)) > -ahead) || (player && IsAfterRival(*player));
    const bool isNew = find && before && Vec3f::Distance(*before, *find) > another;
    FindWaits        = !find || step.Reset || !match->IsShownFinds(player->GetPlayerIndex()) ? 0 : isNew ? patient : FindWaits - step.Dt;
    if (FindWaits > 0 && !isHis && RecentreTime <= 0)
        if (const Vec3f view = FindViewAsked(step, toEye); HasRoomBehind(step, view, some)) {
            FindWaits    = 0;
            ShowsFind    = true;
            IsAsked      = false;
            RecentreTime = RecentreDuration;
            RecentreSide = FindFreeSide(step, toEye, -view);
        }
    ShowsFind = ShowsFind && RecentreTime > 0;
    if (!ShowsFind)
        return;
    RecentreFwd = FindViewAsked(step, toEye);  // he may run meanwhile
    if (isHis || !HasRoomBehind(step, RecentreFwd, some))
        RecentreTime = 0;
}

std::optional<Vec3f> EyeOrbit::Recentre(const FollowStep& step, const Vec3f& toEye, const Quat& tilt)
{
    constexpr float tolerance = 0.05f;                            // sizes
    constexpr float turning = 1, settling = 0.25f, steep = 0.4f;  // radians a second, seconds, and a sine
    constexpr float sameWay    = 0.5f;                            // cosine
    constexpr float running    = 2;                               // sizes a second
    const float     nearEnough = tolerance * step.Frame.Size;

    std::ranges::for_each(step.Entered, &Node_K::ShowToQueries);
    FollowArrow(step, toEye);
    const bool isAsked = step.Frame.Stick.Recentre, runsBlindly = !isAsked && RunsBlindly(step, toEye);
    if (isAsked || runsBlindly) {
        ShowsFind    = false;
        RecentreTime = RecentreDuration;
        IsAsked      = isAsked;
        FacesAnew    = isAsked ? settling : 0;
        RestPitch = PitchSpeed = 0;
        IsLevelled             = true;
    }
    // Who asks while he turns means where he will look then.
    if (std::abs(YawBetween(std::exchange(Faced, step.Frame.Forward), step.Frame.Forward)) > turning * step.Dt && FacesAnew > 0)
        FacesAnew = settling;
    if (isAsked || runsBlindly || FacesAnew > 0) {
        RecentreFwd  = runsBlindly ? FindViewAhead(step, toEye) : FindViewAsked(step, toEye);
        RecentreSide = FindFreeSide(step, toEye, -RecentreFwd);
    }
    std::ranges::for_each(step.Entered, &Node_K::HideFromQueries);
    FacesAnew -= step.Dt;
    if (step.Hero.ShowsScent || (step.Frame.OnPointJump && !step.Frame.LookDir.IsEqual({})))
        RecentreTime = 0;  // it is pulled there
    // Who hasn't asked for it and steers anew goes by what he sees. Who lets go keeps his view, unless that looks down on him, or the way
    // is narrow: halfway round it would face a wall.
    const Vec3f wish          = step.Frame.GetWish();
    const Vec3f before        = std::exchange(Wish, wish);
    const bool  isSentUnasked = !IsAsked && !ShowsFind;
    if (isSentUnasked && before.DotProduct(wish) < sameWay && !wish.IsEqual({}))
        RecentreTime = 0;
    if (isSentUnasked && step.Hero.SinceSteered > 0 && !step.Frame.InBehindVolume && Unit(step.Shot.Target - step.Shot.Eye).y > -steep)
        RecentreTime = 0;
    const Vec3f run = FlatDirection(step.Frame.Velocity), base = step.Frame.GetBasePoint();
    const bool  facesWall = FollowStep::IsMatch() && TestSegment(step.Zone, base, base + run * (GetRoomAhead() * step.Frame.Size));
    if (isSentUnasked && !facesWall && step.Frame.Velocity.GetNorm() > running * step.Frame.Size)
        RecentreFwd = run;  // what was beside him when it began is past
    if (RecentreTime <= 0)
        return {};

    const float speed = GetRecentrePace(step, toEye);
    Vec3f       push  = RecentreFwd * speed;
    if (push.DotProduct(toEye) > 0)
        push = SideOf(toEye) * (RecentreSide * speed);  // he looks towards the eye, which goes round him
    SwingFactor = 1;
    RecentreTime -= step.Dt;
    if (FacesAnew <= 0 && (tilt.Conjugate().RotateVec3(Unit(toEye)) + RecentreFwd).GetNorm() < nearEnough)
        RecentreTime = 0;
    return push;
}

Vec3f EyeOrbit::GoWhereHeIsSeenWhole(const CameraSubject& subject, const Vec3f& from, const std::optional<Vec3f>& work)
{
    constexpr int   toEachSide = 12;
    constexpr float chest = 0.12f, elsewhere = 0.01f;
    constexpr float aslant  = -0.3f;  // cosine
    constexpr float crowded = 0.25f;  // radians

    std::array<float, 2 * toEachSide> turns;  // the nearest first
    for (int i = 0; i < 2 * toEachSide; ++i)
        turns[static_cast<size_t>(i)] = static_cast<float>(i % 2 ? -(i + 1) / 2 : i / 2) * K_Pi / toEachSide;

    const Vec3f middle = subject.Mover->GetPosition() + K_UpAxis * chest, way = from - middle;
    // He looks at the eye: with the sun behind him his face would be black.
    const auto* const sun = static_cast<const LightData_K*>(subject.Node->GetWorld()->GetRoot()->FindFirstLight());
    if (sun)
        std::ranges::stable_partition(
            turns, [&](float turn) { return FlatDirection(TurnedAboutUp(way, turn)).DotProduct(FlatDirection(sun->Direction)) < aslant; });
    const auto getCrowding = [&](float turn) { return work ? MeasureCrowding(-TurnedAboutUp(way, turn), *work - middle) : 0; };
    std::ranges::stable_sort(turns, {}, getCrowding);
    const auto           others = std::ranges::find_if(turns, [&](float turn) { return getCrowding(turn) > crowded; });
    std::optional<Vec3f> eye;
    for (const std::span<const float> sides : { std::span(turns.begin(), others), std::span(others, turns.end()) })
        for (const size_t seen : { FanSize + 1, FanSize, size_t{ 1 } })  // as much as can be
            for (size_t i = 0; i < sides.size() && !eye; ++i) {
                const auto points = FanOut(middle, TurnedAboutUp(way, sides[i]));
                eye               = FindClearView(*subject.Mover, std::span(points).first(seen), middle, way, { &sides[i], 1 });
            }
    RecentreTime = eye && Vec3f::Distance(*eye, from) > elsewhere ? RecentreDuration : 0;
    IsAsked      = true;
    FacesAnew    = 0;
    if (RecentreTime > 0) {
        RecentreFwd  = FlatDirection(middle - *eye);
        RecentreSide = std::copysign(1.0f, YawBetween(way, *eye - middle));
    }
    return eye.value_or(from);
}

/// What he did may have tilted the view, or something was in the way. The eye returns to where the player left it: up at
/// once, and down when it has room there, and he has seen what he was shown. Who runs on wants to see the way, and not for long
/// his feet or the sky.
Vec3f EyeOrbit::LevelOut(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float damping = 1.1f, fastest = 1, room = 0.3f;  // radians, the last two
    constexpr float steep = 0.25f, easing = 0.5f;              // radians, the second in a second
    constexpr float fromAbove = 0.5f;                          // radians

    const CameraTargetFrame& frame   = step.Frame;
    const float              pitch   = std::atan2(toEye.y, toEye.GetNormXZ());
    const float              perched = std::exchange(PerchedTime, 0);
    if (step.Reset || std::abs(PitchSpeed) > Noticeable) {
        RestPitch  = step.Reset ? 0 : pitch;
        IsLevelled = false;
        return toEye;
    }
    if (frame.PitchAngle != 0 || !frame.LookDir.IsEqual({}) || frame.JumpHeight > CameraTargetFrame::Airborne)
        return toEye;

    if (SwingEnable && frame.Velocity.GetNorm() > frame.Size)
        RestPitch -= K_Clamp(RestPitch - K_Clamp(RestPitch, -steep, steep), -easing * step.Dt, easing * step.Dt);

    const auto lifted = [&](float angle) { return TurnAbout(SideOf(toEye), angle).RotateVec3(toEye); };
    if (pitch > RestPitch && !step.Arm.IsOn && !IsLevelled) {
        const Vec3f lower = lifted(-room);
        if (WasShown)
            return toEye;
        if (step.ProbeSightFromCentre(lower) || step.ProbeEyeSphere(lower)) {
            PerchedTime = pitch > RestPitch + fromAbove ? perched + step.Dt : 0;
            return toEye;
        }
    }
    return lifted(DampFloatCapped(pitch, RestPitch, damping, step.Dt, fastest) - pitch);
}

// ---- Limits --------------------------------------------------------------------------------------------------------

/// An eye that walls have pushed in stays there until he moves or the player turns it.
Vec3f EyeOrbit::KeepDistance(const FollowStep& step, Vec3f toEye)
{
    constexpr float damping = 1.15f;

    if (step.Arm.IsOn)
        GoesBackOut = true;
    else if (step.Reset || step.Feelers.Touched)
        GoesBackOut = false;

    const float length = toEye.GetNorm(), wanted = step.Frame.GetDistance();
    if (length > 0 && (GoesBackOut || length > wanted))
        toEye += (toEye * (DampFloat(length, wanted, damping, step.Dt) / length - 1)).ClipAgainstPlane(step.Feelers.PushNormal);

    if (step.Frame.Velocity.GetNorm() > step.Frame.Size || std::abs(YawSpeed) + std::abs(PitchSpeed) > Noticeable)
        GoesBackOut = true;
    return toEye;
}

Vec3f EyeOrbit::KeepMinimumLift(const CameraTargetFrame& frame, Vec3f toEye)
{
    const Vec3f axis = frame.Tall ? K_UpAxis : FlatDirection(toEye);
    toEye            = KeepAbovePlane(frame, toEye, axis);
    return toEye + axis * K_MaxFloat(frame.GetMinDistance() - toEye.DotProduct(axis), 0);
}
