#include "Camera/Follow/FollowedHero.h"

#include "Animation/Skel_K.h"
#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Camera/CameraShot.h"
#include "Camera/Follow/EyeOrbit.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/Fade.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionTemplate_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_Switch.h"
#include "Missions/Mission_TimeCount.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"

#include <algorithm>

namespace {

constexpr float SmallSize = 0.2f;
constexpr float TallSize  = 1.8f;

// Sizes a second, at which the eye is pulled to where a state wants it.
constexpr float GentlePull = 10;
constexpr float FirmPull   = 20;
constexpr float PullAtOnce = 80;  // for who has asked

// Units a second, between which the view opens.
constexpr float DashWidensFrom = 0.5f, DashWidensTo = 1;
constexpr float GlideWidensFrom = 2, GlideWidensTo = 4;

constexpr float InFightWithin = 1, ChargedAtWithin = 3, ThrownAtWithin = ChargedAtWithin;

bool IsMissionRunning(MissionType type)
{
    return MissionManager_G::Get().IsMissionTypeRunning(type);
}

void TuneForTall(CameraTargetFrame& frame)
{
    frame.PitchAngle         = -0.25f;
    frame.DistanceFactor     = 0.75f;
    frame.RadiusFactor       = 0.2f;
    frame.CentreHeightFactor = 0;
    frame.LiftUp             = 0.8f;
    frame.LiftForward        = 0.2f;
    frame.OrbitSpeed /= 2.5f;
    frame.HalfSize          = frame.Size * 0.8f;
    frame.FloorHeightFactor = 1;
}

void ReadState(CameraTargetFrame& frame, const CreaturesMove_G& mover)
{
    const State state = mover.GetState();

    frame.OnWall      = mover.IsWallClimbing();
    frame.OnRaft      = mover.IsOnRaft();
    frame.OnBall      = mover.IsOnBall();
    frame.OnBumpers   = mover.IsOnBumper();
    frame.IsThrown    = mover.GetThrowTarget().has_value();
    frame.OnBeam      = mover.IsOnBeam();
    frame.RopeTurn    = mover.IsTurningOnRope();
    frame.OnRope      = (mover.IsHangingOnRope() || frame.RopeTurn) && !frame.OnBeam;
    frame.OnPole      = mover.IsOnPole();
    frame.OnPointJump = mover.IsOnJumpPoint();
    frame.Gliding     = mover.IsGliding();
    frame.Grabbing    = state == State::Grab || state == State::Climb || state == State::WallClimbGetUp;
    frame.Dashing     = mover.IsDashing();
    frame.Landing     = mover.IsLandingOnHangPoint();

    frame.InFight          = Enemies_G::IsAnyAttacking(frame.Position, InFightWithin);
    frame.InPlatformVolume = mover.InPlatformCameraVolume;
    frame.InBehindVolume   = mover.InBehindCameraVolume;
}

/// Speed opens the view, by a weight from 0 to 1.
void WidenForSpeed(CameraTargetFrame& frame, float weight)
{
    frame.FovDeg      = std::lerp(frame.FovDeg, CameraTargetFrame::WideFov, weight);
    frame.SpeedEffect = std::lerp(frame.SpeedEffect, 1.0f, weight);
}

void TuneDamping(CameraTargetFrame& frame)
{
    constexpr float usualRise = 5, quickRise = 20;  // sizes a second
    constexpr float whileClimbing = 1.2f;

    frame.PivotRiseSpeed = frame.Size * (frame.OnRope || frame.OnBeam || frame.OnBumpers ? quickRise : usualRise);
    frame.UseHeadBone    = frame.Grabbing;
    if (frame.Grabbing || frame.OnWall)
        frame.EyeDamping = whileClimbing;
}

void LookFrom(CameraTargetFrame& frame, const Vec3f& direction, float speed)
{
    frame.LookDir      = Unit(direction);
    frame.LookDirSpeed = frame.Size * speed;
}

/// ... and nothing else turns the eye.
void LookOnlyFrom(CameraTargetFrame& frame, const Vec3f& direction, float speed)
{
    LookFrom(frame, direction, speed);
    frame.SwingFactor   = 0;
    frame.SideFactor    = 0;
    frame.LookDirFactor = 1;
}

void LookAlongBeam(CameraTargetFrame& frame)
{
    constexpr float plunging = 0.87f, steep = 0.5f;  // sines of its slope

    const Vec3f& ahead  = frame.Forward;
    const auto   halfUp = [](const Vec3f& v) { return Unit(v) + FlatDirection(v); };
    Vec3f        from   = -Flat(ahead);
    if (ahead.y < -plunging) {
        frame.LiftForward = 2;
        from              = halfUp({ ahead.x, -ahead.y, ahead.z });
    } else if (ahead.y < -steep) {
        from = -Vec3f{ ahead.x, 2 * ahead.y, ahead.z };
    } else if (ahead.y > steep) {
        from = halfUp(-ahead);
    }
    LookOnlyFrom(frame, from, FirmPull);
}

/// From its present height.
Vec3f LookAlong(const FollowStep& step, const Vec3f& ahead)
{
    return K_UpAxis * step.Orbit.ToEye.y - ahead * step.Orbit.ToEye.GetNormXZ();
}

/// He can't steer, and wants to see where he will land: soon, for it may be behind his back.
void LookAlongThrow(CameraTargetFrame& frame, const Vec3f& way)
{
    constexpr float quickPull = 35, nearlyThere = 2;  // sizes a second, and sizes: above the place itself the way would turn round

    if (way.GetNorm() > nearlyThere * frame.Size)
        LookOnlyFrom(frame, -way, quickPull);
}

/// Where a ride, or a slide, leads so much farther on. Who is far beside a slide has taken another way.
std::optional<Vec3f> FindCourse(const Vec3f& place, float farther)
{
    constexpr float beside = 1;

    for (const MissionType type : { MissionType::Raft, MissionType::Dream, MissionType::Glissade }) {
        const MissionTemplate_G* const    ride   = MissionManager_G::Get().FindRunning(type);
        const MissionVolumeAgent_G* const volume = ride ? ride->GetVolume() : nullptr;
        if (!volume || !volume->GetSons().Path.IsUsable())
            continue;
        const MissionPath& path = volume->GetSons().Path;
        const float        here = path.FindNearest(place);
        if (type == MissionType::Glissade && farther > 0 && Flat(path.GetPointAt(here) - place).GetNorm() > beside)
            return {};
        return FlatDirection(path.GetDirectionAt(K_MinFloat(here + farther / path.GetLength(), MissionPath::LastTurn)));
    }
    return {};
}

/// Whichever way the water or his paddle turns the raft, or he lies before something on a slide, he sees what comes: the view strays only
/// so far from the course, and turns into each bend before he is there.
void LookDownCourse(FollowStep& step)
{
    constexpr float soon         = 0.5f;  // seconds
    constexpr float pullIntoBend = 40;    // sizes a second

    const bool  slides   = step.Frame.Gliding;
    const bool  isChased = IsMissionRunning(MissionType::Raft);  // there the key ahead isn't to lead him round the bends by itself
    const float within = isChased ? 0.25f : 0.1f, ahead = isChased ? 1 : 1.6f;  // radians; units, on the water

    const std::optional<Vec3f> course = FindCourse(step.Frame.Position, slides ? soon * step.Frame.Velocity.GetNorm() : ahead);
    const float                astray = course ? YawBetween(*course, -step.Orbit.ToEye) : 0;
    if (std::abs(astray) <= within)
        return;
    const float pull = slides ? pullIntoBend : FirmPull * (1 + 3 * (std::abs(astray) - within));
    LookFrom(step.Frame, LookAlong(step, TurnedAboutUp(*course, std::copysign(within, astray))), pull);
    if (!slides)
        step.Frame.SwingFactor = 0;  // also while he paddles back
}

std::optional<Vec3f> GetSmellDirection(const CameraTargetFrame& frame)
{
    const Player_G* const player = frame.GetPlayer();
    return player ? player->GetSmellDirection() : std::nullopt;
}

/// Later rules win. On a beam he sees what lies ahead, unless he has been shown where a scent leads.
void ChooseLookDir(CameraTargetFrame& frame, bool followsScent)
{
    if (!frame.Agent)
        return;
    if (frame.OnPole || frame.OnWall) {
        constexpr float unknown = 100000;
        const Vec3f&    normal  = frame.Agent->GetCreatureMover()->WallNormal;  // or the bar's axis
        const Vec3f     aside   = normal.GetNorm() < unknown ? FlatDirection(normal) : K_ForwardAxis;
        frame.LiftForward       = 1;
        LookOnlyFrom(frame, frame.OnPole ? aside / 6 - frame.Forward : aside - frame.Forward / 2, GentlePull);  // he flies on from a bar
    }
    if (const std::optional<Vec3f> smell = GetSmellDirection(frame)) {
        Vec3f from = Unit(-Flat(*smell));
        from.y     = K_MaxFloat(from.ProjectOnPlane(frame.Agent->GetCreatureMover()->GroundNormal).y, 0);  // over the slope behind him
        LookFrom(frame, from, PullAtOnce);
    }
    if (const std::optional<Vec3f> target = frame.Agent->GetCreatureMover()->GetThrowTarget())
        LookAlongThrow(frame, Flat(*target - frame.Position));
    if (frame.OnBeam && !followsScent)
        LookAlongBeam(frame);
    if (frame.OnRope)
        LookOnlyFrom(frame, -frame.Forward, FirmPull);
}

bool GivesLootBack(const Creatures_G& creature)
{
    return creature.GetCreatureMover() && creature.GetCreatureMover()->IsInStates(State::HideDeathAnim, State::HideDeath);
}

bool Trades(const Creatures_G& creature)
{
    return GivesLootBack(creature) || (creature.GetCreatureMover() && creature.GetCreatureMover()->GetState() == State::HideAttack);
}

/// Like a ram, who is after him between two charges as well.
bool Charges(const Creatures_G& creature)
{
    return creature.IsEnemy() && static_cast<const Enemies_G&>(creature).ChargeAttack
        && static_cast<const Enemies_G&>(creature).IsAttacking();
}

/// It bellows before its first charge, and paws the ground before each.
bool IsWarningCharger(const Creatures_G& creature)
{
    const CreaturesMove_G* const foe   = creature.GetCreatureMover();
    const Enemies_G* const       enemy = foe ? foe->GetEnemy() : nullptr;
    return enemy && enemy->ChargeAttack && enemy->RaisesAlarm;
}

/// While it paws the ground there is time to turn to it.
bool GivesWarning(const Creatures_G& creature)
{
    constexpr float paws = 0.9f;  // seconds

    const CreaturesMove_G* const foe = creature.GetCreatureMover();
    return IsWarningCharger(creature) && foe->GetState() == State::AttackCharge && foe->GetStateTime() < paws;
}

/// How far away a creature may be that he fights, to be shown. 0: he doesn't. Who was on his way so many seconds ago, and has only just
/// stopped, asks to see no more than whom he strikes.
float GetFightRange(const Creatures_G& creature, const CameraTargetFrame& frame, float sentAgo)
{
    constexpr float within = 1.2f, struckWithin = 0.5f;
    constexpr float resting = 3, awaitsCharge = 1, stillStrikes = 1, listens = 0.3f;  // seconds

    const CreaturesMove_G* const foe = creature.IsEnemy() ? creature.GetCreatureMover() : nullptr;
    if (!foe)
        return 0;
    const float sinceBlow = frame.Agent ? frame.Agent->GetCreatureMover()->GetTimeSinceState(State::Punch) : -1;  // below 0: none yet
    const bool  strikes   = sinceBlow >= 0 && sinceBlow < stillStrikes;
    const bool  rests     = sentAgo > resting;
    if (IsWarningCharger(creature) && Charges(creature) && foe->GetState() != State::AttackCharge)
        return 0;  // until then he finds the place to await it
    if (sentAgo > listens && (GivesWarning(creature) || GivesLootBack(creature)))
        return ChargedAtWithin;
    if (sentAgo > awaitsCharge && Charges(creature))
        return foe->AnimId == Anim::Charge ? 0 : ChargedAtWithin;
    if ((rests || strikes) && foe->IsInStates(State::Dazed, State::ImpactEjectEnemies))
        return within;
    const auto& enemy = static_cast<const Enemies_G&>(creature);
    if (rests && (Trades(creature) || enemy.IsAttacking()))
        return enemy.ThrowTime ? ThrownAtWithin : within;
    return strikes && (foe->CanBeStruck() || foe->GetState() == State::ImpactEnemies) ? struckWithin : 0;
}

/// Radians between his way from the eye and the one on to a foe right before him. With less, his back would hide it. 0: it is far enough.
float MeasureYawPastHim(const CameraTargetFrame& frame, const Vec3f& toFoe, float near)
{
    constexpr float width = 0.6f;  // sizes: half of each, side by side

    const float aside = width * frame.Size, distance = frame.GetDistance(), away = toFoe.GetNorm();
    if (away <= 0 || away > near)
        return 0;
    return std::atan(aside / distance) + std::asin(K_MinFloat(aside * distance / (away * std::hypot(aside, distance)), 1));
}

/// From him, level, to the nearest enemy that is meant.
template <class Question>
std::optional<Vec3f> FindNearest(const CameraTargetFrame& frame, const Question& isMeant)
{
    Vec3f nearest = K_ForwardAxis * ChargedAtWithin;
    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        if (!creature->IsEnemy() || !creature->GetCreatureMover())
            continue;
        const Vec3f way = Flat(creature->GetCreatureMover()->GetPosition() - frame.Position);
        if (way.GetNorm() < nearest.GetNorm() && isMeant(static_cast<const Enemies_G&>(*creature), way))
            nearest = way;
    }
    return nearest.GetNorm() < ChargedAtWithin ? std::optional(nearest) : std::nullopt;
}

/// While he sniffs, his back doesn't hide who attacks him.
void ShowFoeBesideScent(CameraTargetFrame& frame)
{
    constexpr float near = 2;

    const std::optional<Vec3f> foe = FindNearest(frame, [](const Enemies_G& enemy, const Vec3f&) { return enemy.IsAttacking(); });
    if (!foe || !GetSmellDirection(frame))
        return;
    const float apart = YawBetween(-frame.LookDir, *foe), past = MeasureYawPastHim(frame, *foe, near);
    if (std::abs(apart) < past)
        frame.LookDir = TurnedAboutUp(frame.LookDir, apart - std::copysign(past, apart));
}

/// Whom he has passed, and runs back to. But whoever is charged keeps his view.
std::optional<Vec3f> FindFoeBehindEye(const FollowStep& step)
{
    constexpr float towards = 0.8f, back = -0.3f;  // cosines

    const Vec3f run = Unit(Flat(step.Frame.Velocity)), view = FlatDirection(step.Shot.Target - step.Shot.Eye);
    if (step.Frame.Velocity.GetNorm() < step.Frame.Size || run.DotProduct(view) > back)
        return {};
    return FindNearest(step.Frame, [&](const Enemies_G& enemy, const Vec3f& way) {
        return enemy.GetCreatureMover()->CanBeStruck() && !Charges(enemy) && Unit(way).DotProduct(run) > towards;
    });
}

/// From him, level, to the next flag of a race.
std::optional<Vec3f> FindNextFlag(const CameraTargetFrame& frame)
{
    const auto* const race = MissionManager_G::Get().FindRunning<Mission_TimeCount>();
    Vec3f             flag;
    return race && race->GetSmellTarget(flag) ? std::optional(Flat(flag - frame.Position)) : std::nullopt;
}

/// Who comes at him in a bout, or is lured by him, and then what he has fought for, is seen beside him.
void ShowWhatHeAwaits(FollowStep& step)
{
    constexpr float aside = 0.3f;  // radians
    constexpr float pull  = 30;    // sizes a second

    const auto* const   errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    const Node_K* const next   = errand ? errand->FindWhatHeAwaits() : nullptr;
    if (!next)
        return;
    const Vec3f way = FlatDirection(next->GetWorldPosition() - step.Frame.Position);
    const float off = YawBetween(way, -step.Orbit.ToEye);
    if (std::abs(off) > aside)
        LookFrom(step.Frame, LookAlong(step, TurnedAboutUp(way, std::copysign(aside, off))), pull);
}

/// From him, level, to who is after what he brings, as a gander is after fire.
std::optional<Vec3f> FindWhoDives(const CameraTargetFrame& frame)
{
    const auto* const   errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    const Node_K* const foe    = errand ? errand->FindFoe() : nullptr;
    return foe ? std::optional(Flat(foe->GetWorldPosition() - frame.Position)) : std::nullopt;
}

/// From him, level, to the nearest thing right beside him that is found only once, when he has just stopped. None that is behind the eye.
std::optional<Vec3f> FindTreasureBeside(const FollowStep& step)
{
    constexpr float near = 4, level = 2;  // sizes
    constexpr float looksRound = 1;       // seconds
    constexpr float behind     = -0.6f;   // cosine

    const CameraTargetFrame& frame = step.Frame;
    if (step.Hero.SinceSteered <= 0 || step.Hero.SinceSteered > looksRound || FollowStep::IsMatch())
        return {};
    const Vec3f ahead   = FlatDirection(step.Shot.Target - step.Shot.Eye);
    Vec3f       nearest = K_ForwardAxis * (near * frame.Size);
    for (const IT_COLLECT_G* const thing : IT_COLLECT_G::GetAll()) {
        const Vec3f way = thing->GetHomePosition() - frame.Position;
        if (thing->NeedsSave() && !thing->IsCollected() && std::abs(way.y) < level * frame.Size && Flat(way).GetNorm() < nearest.GetNorm()
            && Unit(Flat(way)).DotProduct(ahead) > behind)
            nearest = Flat(way);
    }
    return nearest.GetNorm() < near * frame.Size ? std::optional(nearest) : std::nullopt;
}

/// From him, level, to where his way leads on. Only where the view leads him, as up a ramp, and he runs.
std::optional<Vec3f> FindWayThatLeads(const FollowStep& step)
{
    const Player_G* const player = step.Frame.InBehindVolume && step.Hero.SinceSteered <= 0 ? step.Frame.GetPlayer() : nullptr;
    const auto            next   = player ? ScriptMgr().Smells->FindNextBend(player->GetPlayerIndex()) : std::nullopt;
    return next ? std::optional(Flat(*next - step.Frame.Position)) : std::nullopt;
}

/// A direction to something beside his way: farther from that the view would lead him against a wall.
Vec3f StayByWay(const FollowStep& step, const Vec3f& goal)
{
    constexpr float aside = 0.5f;  // radians

    const std::optional<Vec3f> way = FindWayThatLeads(step);
    const float                off = way ? YawBetween(*way, goal) : 0;
    return std::abs(off) > aside ? TurnedAboutUp(Unit(*way), std::copysign(aside, off)) : goal;
}

/// Who has looked round there, and holds the key ahead against a wall, is led on.
void LeadOffWall(FollowStep& step)
{
    constexpr float ahead = 0.8f, aside = 0.6f;  // a cosine, and radians

    CameraTargetFrame& frame = step.Frame;
    const Vec3f        wish = frame.GetWish(), view = -step.Orbit.ToEye;
    CollisionHit_K     wall;
    if (frame.Velocity.GetNorm() > frame.Size || wish.DotProduct(FlatDirection(view)) < ahead || step.Orbit.IsTurnedByHand()
        || !step.HitsWall({ frame.GetBasePoint(), frame.Size, wish }, wall))
        return;
    const std::optional<Vec3f> way = FindWayThatLeads(step);
    if (way && std::abs(YawBetween(*way, view)) > aside)
        LookFrom(frame, LookAlong(step, Unit(*way)), FirmPull);
}

/// Whoever runs after a thief, back to an enemy or to a flag keeps that in the picture, and so does whoever is dived at, or stops beside a
/// treasure. But an eye that is on its way behind him goes on: it may come round his other side.
void KeepGoalInPicture(FollowStep& step)
{
    constexpr float inwards = 0.75f;  // of the way to the picture's edge
    constexpr float pull    = 30;     // sizes a second

    CameraTargetFrame&   frame = step.Frame;
    std::optional<Vec3f> goal  = FindNearest(frame, [](const Enemies_G& enemy, const Vec3f&) { return enemy.HasLoot(); });
    if (!goal)
        goal = FindWhoDives(frame);
    if (!goal && step.Hero.SinceSteered <= 0)
        goal = FindNextFlag(frame);
    if (!goal && step.Hero.SinceSteered <= 0)
        goal = FindFoeBehindEye(step);
    frame.HasGoal = goal.has_value();
    if (!goal)
        goal = FindTreasureBeside(step);
    const Vec3f ahead = FlatDirection(step.Shot.Target - step.Shot.Eye);
    if (goal && !step.Orbit.IsSentBehindHim()
        && std::abs(YawBetween(ahead, frame.Position + *goal - step.Shot.Eye)) > inwards * step.GetPictureEdge())
        LookFrom(frame, LookAlong(step, StayByWay(step, Unit(*goal))), pull);
}

/// 0 to 1: how fast he runs away from the camera, between two speeds.
float SpeedTowardView(const FollowStep& step, float low, float high)
{
    const Vec3f& velocity = step.Frame.Velocity;
    const float  speed    = velocity.GetNorm();
    if (step.Reset || speed <= low)
        return 0;
    const float away = Unit(velocity).DotProduct(Unit(step.Shot.Target - step.Shot.Eye));
    return K_MinFloat((speed - low) / (high - low), 1) * K_MaxFloat(away, 0);
}

/// By a bog.
bool IsSwallowed(const CameraTargetFrame& frame)
{
    return frame.GetPlayer() && frame.Agent->GetCreatureMover()->MoveFlags.Has(MoveFlag::IgnoresScenery);
}

/// Later rules win.
void TuneForState(FollowStep& step)
{
    constexpr float leftBehind = 1.5f, catchesUp = 0.6f;  // sizes, and seconds: by a dash that begins
    constexpr float stillFights = 2;                      // seconds

    CameraTargetFrame& frame = step.Frame;
    const bool         isLow = !frame.Tall && step.HasLowPicture();
    if (isLow) {
        frame.DistanceFactor     = 3.2f;  // or his head hides what lies ahead
        frame.PitchAngle         = -0.1f;
        frame.CentreHeightFactor = 0.8f;                        // or one sees no more of a corner than its walls
        frame.FovDeg             = CameraTargetFrame::WideFov;  // or what hangs above him is cut off
    }
    if (frame.OnRaft || frame.OnBall) {  // he wants to see what lies before it
        frame.DistanceFactor = 3;
        frame.PitchAngle     = -0.2f;
    }
    if (frame.OnWall) {
        frame.DistanceFactor = 2;
        frame.FovDeg         = CameraTargetFrame::WideFov;
    }
    if (frame.Dashing) {
        const float speed = SpeedTowardView(step, DashWidensFrom, DashWidensTo);
        WidenForSpeed(frame, speed);
        if (!isLow) {                     // there he would hide what he runs to
            frame.PitchAngle     = 0.1f;  // more would be a nod: it is soon over
            frame.DistanceFactor = std::lerp(frame.DistanceFactor, 2.0f, speed);
        }
        // He leaps ahead, and the eye comes after him.
        frame.DistanceFactor += leftBehind * speed * K_MaxFloat(1 - frame.Agent->GetCreatureMover()->GetStateTime() / catchesUp, 0);
    }
    if (frame.Gliding) {
        frame.RadiusFactor   = 0.5f;
        frame.PitchAngle     = -0.1f;
        frame.DistanceFactor = 2;
        WidenForSpeed(frame, SpeedTowardView(step, GlideWidensFrom, GlideWidensTo));
    }
    if (frame.InFight && step.Orbit.RestPitch == 0)  // else a foe hides behind his ears
        frame.PitchAngle = isLow ? -0.2f : -0.3f;
    const bool isCharged = std::ranges::any_of(Creatures_G::GetCreatures(), [&](const Creatures_G* creature) {
        return Charges(*creature) && Vec3f::Distance(creature->GetNode()->GetWorldPosition(), frame.Position) < ChargedAtWithin;
    });
    if (isCharged)
        frame.SwingFactor = 0;  // "aside" stays where it is, and whoever charges in the picture
    else if (step.Hero.SinceFight < stillFights && !isLow)
        frame.DistanceFactor = 3.7f;  // who leaps at him from aside is in the picture, too
    if (frame.InPlatformVolume) {
        frame.PitchAngle = -0.35f;
        if (frame.Tall) {  // else her back would hide what she walks to
            frame.DistanceFactor = 0.9f;
            frame.OrbitSpeed *= 1.6f;
        }
    }
    if (IsMissionRunning(MissionType::Dream))
        frame.PitchAngle = -0.02f;  // he is to see what leaps above him
    if (frame.OnRope || frame.OnBeam || frame.OnPointJump)
        frame.PitchAngle = -0.4f;
    if (frame.OnPole)
        frame.DistanceFactor = 3.5f;
    if (IsSwallowed(frame))
        frame.PitchAngle = -0.95f;  // over the rim of the bog
}

float GetLowestPitch(const CameraTargetFrame& frame)
{
    constexpr float usual = -0.75f;  // radians
    return frame.OnRope || frame.RopeTurn ? std::abs(std::atan2(frame.LookDir.y, frame.LookDir.GetNormXZ())) : usual;
}

}  // namespace

Vec3f CameraTargetFrame::GetAnchorPosition() const
{
    const Skel_K* const     skeleton = Agent ? Agent->GetSkeleton() : nullptr;
    const BoneNode_K* const bone     = skeleton ? skeleton->GetBone(UseHeadBone ? Bone::Hips : Bone::Ground) : nullptr;
    return bone ? Node->GetWorldMatrix().TransformPoint(bone->GetWorldMatrix().GetTranslation()) : Position;
}

const Player_G* CameraTargetFrame::GetPlayer() const
{
    return Agent && Agent->IsPlayer() ? static_cast<const Player_G*>(Agent) : nullptr;
}

Vec3f CameraTargetFrame::GetWish() const
{
    return Agent ? Unit(Flat(Agent->GetCreatureMover()->RawStick)) : Vec3f{};
}

bool CameraTargetFrame::IsSmall(const Node_K& thing) const
{
    const float small = Tall ? 0 : 6;  // sizes; the cook works behind tables, which stay whole
    return thing.BSphere.w < small * Size;
}

bool FollowedHero::BuildTargetFrame(FollowStep& step)
{
    constexpr float minPitchDamping = 1.1f;

    CameraTargetFrame& frame = step.Frame;
    frame.Position           = frame.Mover->GetPosition();
    frame.Forward            = frame.Mover->GetRotation().RotateVec3(K_ForwardAxis);
    if (IsMissionRunning(MissionType::Chase)) {
        constexpr float half = 0.6f;  // he still sees what lies in his way
        frame.Size           = SmallSize;
        if (frame.Agent && frame.Agent->GetCreatureMover()->IsDashing())
            WidenForSpeed(frame, half);
        return false;
    }

    if (frame.Agent) {
        MeasureCharacter(step);
        if (frame.Tall)
            TuneForTall(frame);
        if (frame.Agent->IsFishing())
            return false;
        ReadState(frame, *frame.Agent->GetCreatureMover());
        SinceFight = frame.InFight ? 0 : step.Reset ? LongAgo : SinceFight + step.Dt;
        TuneForState(step);
        if (!Fade::AreBandsOpen())
            frame.Stick = step.Shot.PadLook;
        MeasureJump(step);
    }
    TuneDamping(frame);
    ShowsScent = GetSmellDirection(frame) || (ShowsScent && !step.Reset && !frame.Stick.Recentre && frame.Velocity.GetNorm() < frame.Size);
    ChooseLookDir(frame, ShowsScent);
    ShowFoeBesideScent(frame);
    if (frame.OnPointJump && !ShowsScent)
        LookOnFromPerch(step);
    else
        PerchView = OnPerch::Turns;
    if (frame.LookDir.IsEqual({}) && (frame.OnRaft || frame.Gliding))
        LookDownCourse(step);
    if (frame.LookDir.IsEqual({}) && frame.IsOnFoot())
        ShowWhatHeAwaits(step);
    if (frame.LookDir.IsEqual({}) && frame.IsOnFoot())
        ShowWhomHeFights(step);
    if (frame.LookDir.IsEqual({}) && frame.IsOnFoot())
        KeepGoalInPicture(step);
    if (frame.LookDir.IsEqual({}) && frame.IsOnFoot())
        LeadOffWall(step);
    LookOnFromLanding(step);
    MinPitch = step.Reset ? GetLowestPitch(frame) : DampFloat(MinPitch, GetLowestPitch(frame), minPitchDamping, step.Dt);
    return true;
}

/// Once he has been shown where it leads on, the player may look round; and whoever turns on it, and asks, sees where he looks. Of several
/// players, who asks sees where his arrow leads.
void FollowedHero::LookOnFromPerch(FollowStep& step)
{
    constexpr float there = 0.97f, roughly = 0.7f;  // cosines
    constexpr float aside = 0.3f;                   // of the way: else he would hide the next one

    CameraTargetFrame&    frame     = step.Frame;
    const Player_G* const player    = frame.GetPlayer();
    const Vec3f           leadsOn   = Flat(player ? player->GetPlayerMover()->GetWayOnFromPerch() : frame.Forward);
    const Vec3f           way       = leadsOn + K_UpAxis.Cross(leadsOn) * aside;
    const bool            isMatch   = FollowStep::IsMatch();
    const bool            hasTurned = FlatDirection(leadsOn).DotProduct(FlatDirection(frame.Forward)) < roughly;
    if (step.Reset || frame.Stick.Recentre)
        PerchView = (hasTurned || isMatch) && !step.Reset ? OnPerch::IsHis : OnPerch::Turns;
    if (PerchView == OnPerch::Turns && FlatDirection(way).DotProduct(FlatDirection(-step.Orbit.ToEye)) > there)
        PerchView = OnPerch::ShowsWay;
    if (PerchView == OnPerch::ShowsWay && step.Orbit.IsTurnedByHand())
        PerchView = OnPerch::IsHis;
    if (PerchView != OnPerch::IsHis)
        LookFrom(frame, -way, FirmPull);
}

/// Whom he strikes, or who attacks him when he has stood for a while, may be out of the picture, or stand before the eye: the view turns
/// until it shows where the nearest of them is. One behind his back is seen past it, and over his head, unless the player looks from below.
/// Who is on his way, or has just stopped, keeps his view. Several players have arrows for that, and a rival to keep in sight. Whoever is
/// charged must step aside at once, by keys that mean what they meant: for that the view turns but a little, or not at all.
void FollowedHero::ShowWhomHeFights(FollowStep& step)
{
    constexpr float inwards   = 0.75f;                     // of the way to the picture's edge
    constexpr float beforeEye = -0.5f, behindHead = 0.9f;  // cosines
    constexpr float near        = 0.7f;
    constexpr float hidden      = 0.4f;  // of the eye's distance: what is nearer to it may be below the picture
    constexpr float hidesWithin = 0.8f, overHead = 0.4f, fromBelow = -0.1f;  // the last two: radians
    constexpr float mostForCharge = 0.6f;                                    // radians

    if (step.Reset)
        return;  // the eye isn't there yet
    CameraTargetFrame& frame = step.Frame;
    const Vec3f        view  = std::exchange(OwnView, FlatDirection(-step.Orbit.ToEye));
    if (FollowStep::IsMatch() || SinceSteered <= 0)
        return;
    Vec3f nearest  = K_ForwardAxis * ChargedAtWithin;
    bool  isTraded = false, charges = false;
    for (const Creatures_G* const creature : Creatures_G::GetCreatures())
        if (const float range = GetFightRange(*creature, frame, SinceSteered); range > 0) {
            const Vec3f way = Flat(creature->GetCreatureMover()->GetPosition() - frame.Position);
            if (way.GetNorm() >= K_MinFloat(range, nearest.GetNorm()))
                continue;
            nearest  = way;
            isTraded = Trades(*creature);
            charges  = Charges(*creature) && !GivesWarning(*creature);
        }
    if (nearest.GetNorm() >= ChargedAtWithin || (!isTraded && frame.Velocity.DotProduct(nearest) < 0))
        return;
    if (charges && !step.Orbit.IsTurnedByHand() && !step.Orbit.IsSentBehindHim() && !view.IsEqual({})) {
        OwnView = view;
        if (std::abs(YawBetween(view, nearest)) > inwards * step.GetPictureEdge() + mostForCharge)
            return;
    }

    const Vec3f ahead = FlatDirection(step.Shot.Target - step.Shot.Eye), from = step.Shot.Eye + ahead * (hidden * frame.GetDistance());
    const float along = ahead.DotProduct(Unit(nearest));
    if (along < beforeEye || std::abs(YawBetween(ahead, frame.Position + nearest - from)) > inwards * step.GetPictureEdge())
        return (isTraded ? LookOnlyFrom : LookFrom)(frame, LookAlong(step, Unit(nearest)), FirmPull);

    const Vec3f& toEye   = step.Orbit.ToEye;
    const float  pitch   = std::atan2(toEye.y, toEye.GetNormXZ()),
                height   = step.Orbit.RestPitch > fromBelow ? K_MaxFloat(pitch, overHead) : pitch;
    const auto lookAlong = [&](const Vec3f& way, float speed) {
        LookFrom(frame, K_UpAxis * std::sin(height) - FlatDirection(way) * std::cos(height), speed);
    };
    const float apart = YawBetween(-toEye, nearest), past = MeasureYawPastHim(frame, nearest, near);
    if (std::abs(apart) < past)
        lookAlong(TurnedAboutUp(nearest, -std::copysign(past, apart)), FirmPull);
    else if (along > behindHead && nearest.GetNorm() < hidesWithin && pitch < height)
        lookAlong(-toEye, GentlePull);
}

/// A spring may throw him to where he faces a wall: while he does nothing, the view comes round to where his way leads on. But it doesn't
/// turn back to where he came from.
void FollowedHero::LookOnFromLanding(FollowStep& step)
{
    constexpr float stillLands = 0.1f, looksRound = 0.3f, longest = 2;  // seconds
    constexpr float back = -0.5f, room = 5;                             // a cosine, and sizes

    CameraTargetFrame& frame = step.Frame;
    if (frame.IsThrown) {
        Landing = ThrownTo{};
        return;
    }
    if (!Landing || frame.OnBumpers || (Landing->Since == 0 && frame.JumpHeight > 0))
        return;
    Landing->Since += step.Dt;
    const Player_G* const player    = frame.GetPlayer();
    const float           sinceBlow = player ? player->GetCreatureMover()->GetTimeSinceState(State::Punch) : -1;  // below 0: none yet
    const bool            acts      = SinceSteered <= 0 || frame.JumpHeight > 0 || (sinceBlow >= 0 && sinceBlow < Landing->Since);
    if (step.Reset || !player || (acts && Landing->Since > stillLands) || Landing->Since > longest || step.Orbit.IsTurnedByHand()
        || FollowStep::IsMatch())
        return Landing.reset();
    if (Landing->Since <= looksRound || !frame.LookDir.IsEqual({}) || !frame.IsOnFoot())
        return;
    const Vec3f view = FlatDirection(step.Shot.Target - step.Shot.Eye);
    if (!Landing->Ahead) {
        CollisionHit_K             wall;
        const bool                 isBarred = step.HitsWall({ frame.GetBasePoint(), room * frame.Size, view }, wall);
        const std::optional<Vec3f> next     = isBarred ? ScriptMgr().Smells->FindNextBend(player->GetPlayerIndex()) : std::nullopt;
        if (!next)
            return Landing.reset();
        Landing->Ahead = FlatDirection(*next - frame.Position);
    }
    if (Landing->Ahead->DotProduct(view) < back)
        return Landing.reset();
    LookFrom(frame, LookAlong(step, *Landing->Ahead), FirmPull);
}

void FollowedHero::MeasureCharacter(FollowStep& step)
{
    constexpr float teleportSpeed = 30;

    CameraTargetFrame& frame = step.Frame;
    frame.Tall               = frame.Agent->IsHumanCook();
    frame.Size               = frame.Tall ? TallSize : SmallSize;
    frame.HalfSize           = frame.Size / 2;
    if (step.Reset) {
        OwnView         = {};
        LastFollowedPos = frame.Position;
        JumpRefY        = frame.Position.y;
        SinceSteered    = LongAgo;
    }
    SinceSteered    = frame.Agent->GetCreatureMover()->RawStick.IsEqual({}) ? SinceSteered + step.Dt : 0;
    frame.Velocity  = (frame.Position - LastFollowedPos) * K_InverseOrZero(step.Dt);
    LastFollowedPos = frame.Position;
    if (frame.Velocity.GetNorm() > teleportSpeed) {
        frame.Velocity        = {};
        frame.WasPutElsewhere = true;
    }
}

void FollowedHero::MeasureJump(FollowStep& step)
{
    constexpr float         reach = 50, standing = 0.001f;
    constexpr float         highestJump = 2.3f, highestLanding = 1.5f;  // sizes: from there on it rises with him
    constexpr float         plunge  = 1.5f;                             // sizes above water: so far it stays up, and watches him
    constexpr float         deepest = 3;                                // sizes: a fall may take him there within a frame
    constexpr CollisionMask water{ SurfaceFlag::Water, HitKind::Patch };

    CameraTargetFrame& frame = step.Frame;
    SeadZone_K&        zone  = step.Zone;
    CollisionHit_K     hit, surface;
    const Segment      down{ frame.GetBasePoint(), reach, -K_UpAxis },
        fromAbove{ down.Origin + K_UpAxis * (deepest * frame.Size), reach, -K_UpAxis };
    const Unseen he(*frame.Mover);
    if (zone.GetWorld().QueryRayInZone(zone, down, hit, { SurfaceFlag::Solid, HitKind::Solids }, {}))
        frame.GroundHeight = hit.Distance - frame.Size / 2;
    const bool isOverWater = !frame.Gliding && zone.GetWorld().QueryRayInZone(zone, fromAbove, surface, water, {})
                          && surface.Point.y > frame.Position.y - frame.GroundHeight;
    if (frame.OnBumpers && !frame.IsThrown)
        frame.FallHeight = K_MaxFloat(isOverWater ? frame.Position.y - surface.Point.y : frame.GroundHeight, 0);

    if (IsSwallowed(frame)) {  // it stays where it was, and watches him
        frame.JumpHeight = K_MinFloat(frame.Position.y - JumpRefY, 0);
        return;
    }
    const bool isHeld = frame.Grabbing || frame.OnPointJump || frame.OnBumpers || frame.OnWall || frame.OnPole || frame.OnBeam
                     || frame.OnRope || frame.OnRaft || frame.OnBall
                     || (frame.Agent && frame.Agent->GetCreatureMover()->GetState() == State::Fly);
    if (isHeld || frame.GroundHeight < standing) {
        JumpRefY = frame.Position.y;
        return;
    }
    if (step.Reset)  // let go in the air: the eye waits for him where he lands
        JumpRefY = frame.Position.y - frame.GroundHeight;
    JumpRefY           = K_MaxFloat(JumpRefY, frame.Position.y - frame.GroundHeight);
    const float lowest = isOverWater ? K_MinFloat(frame.Position.y - surface.Point.y, 0) - plunge * frame.Size : 0;
    frame.JumpHeight   = K_Clamp(frame.Position.y - JumpRefY, lowest, frame.Size * (frame.Landing ? highestLanding : highestJump));
}

Vec3f FollowedHero::UpdatePivotLift(const FollowStep& step)
{
    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              lift  = (frame.OnWall ? K_UpAxis : K_UpAxis * frame.LiftUp + frame.Forward * frame.LiftForward) * frame.Size;
    return PivotLift               = step.Reset ? lift : DampVec3(PivotLift, lift, frame.LiftDamping, step.Dt);
}

Vec3f FollowedHero::UpdatePivot(const FollowStep& step)
{
    const CameraTargetFrame& frame     = step.Frame;
    const float              mostAbove = frame.Size, mostBelow = 3 * frame.Size;

    Vec3f pivot = frame.GetAnchorPosition() + UpdatePivotLift(step);
    pivot.y -= frame.JumpHeight;
    if (step.Reset)
        PivotHeightAcc = pivot.y;
    else
        pivot.y = DampFloatSpeedCapped(Pivot.y, pivot.y, frame.PivotHeightDamping, step.Dt, &PivotHeightAcc, frame.PivotRiseSpeed,
                                       mostAbove, mostBelow);
    return Pivot = pivot;
}

Vec3f FollowedHero::ClampPitch(const Vec3f& offset) const
{
    constexpr float maxPitch = 0.95f;

    const float pitch = std::atan2(offset.y, offset.GetNormXZ());
    if (pitch >= MinPitch && pitch <= maxPitch)
        return offset;
    const float allowed = pitch > maxPitch ? maxPitch : MinPitch;
    return (FlatDirection(offset) * std::cos(allowed) + K_UpAxis * std::sin(allowed)) * offset.GetNorm();
}
