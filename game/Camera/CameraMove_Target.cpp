// Whom the camera follows, how it wants to see him in each of his states, and the point that it looks at.

#include "Camera/CameraMove_G.h"

#include "Animation/Skel_K.h"
#include "Camera/CameraMaths.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionTemplate_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/Smell_G.h"
#include "Rendering/Renderer_K.h"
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

// Units a second, between which the view opens.
constexpr float DashWidensFrom = 0.5f, DashWidensTo = 1;
constexpr float GlideWidensFrom = 2, GlideWidensTo = 4;

constexpr float InFightWithin = 1, ChargedAtWithin = 3;

bool IsMissionRunning(MissionType type)
{
    return MissionManager_G::Get().IsMissionTypeRunning(type);
}

bool AreBandsShown()
{
    const GlobalInGameDatas_G* const hud = ScriptMgr().Hud.Get();
    return hud && hud->GetBandState() != BandState::Off;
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

/// He can't steer, and wants to see where he will land: soon, for it may be behind his back.
void LookAlongThrow(CameraTargetFrame& frame, const Vec3f& way)
{
    constexpr float quickPull = 35, nearlyThere = 2;  // sizes a second, and sizes: above the place itself the way would turn round

    if (way.GetNorm() > nearlyThere * frame.Size)
        LookOnlyFrom(frame, -way, quickPull);
}

/// Where a ride leads from there.
std::optional<Vec3f> FindCourse(const Vec3f& place)
{
    for (const MissionType type : { MissionType::Raft, MissionType::Dream }) {
        const MissionTemplate_G* const    ride   = MissionManager_G::Get().FindRunning(type);
        const MissionVolumeAgent_G* const volume = ride ? ride->GetVolume() : nullptr;
        if (volume && volume->GetSons().Path.IsUsable())
            return FlatDirection(volume->GetSons().Path.GetDirectionAt(volume->GetSons().Path.FindNearest(place)));
    }
    return {};
}

const Player_G* GetPlayer(const CameraTargetFrame& frame)
{
    return frame.Agent && frame.Agent->IsPlayer() ? static_cast<const Player_G*>(frame.Agent) : nullptr;
}

std::optional<Vec3f> GetSmellDirection(const CameraTargetFrame& frame)
{
    const Player_G* const player = GetPlayer(frame);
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
        LookFrom(frame, from, FirmPull);
    }
    if (const std::optional<Vec3f> target = frame.Agent->GetCreatureMover()->GetThrowTarget())
        LookAlongThrow(frame, Flat(*target - frame.Position));
    if (frame.OnBeam && !followsScent)
        LookAlongBeam(frame);
    if (frame.OnRope)
        LookOnlyFrom(frame, -frame.Forward, FirmPull);
}

bool Trades(const Creatures_G& creature)
{
    return creature.GetCreatureMover() && creature.GetCreatureMover()->IsInStates(State::HideAttack, State::HideDeathAnim);
}

/// Like a ram, who is after him between two charges as well.
bool Charges(const Creatures_G& creature)
{
    return creature.IsEnemy() && static_cast<const Enemies_G&>(creature).ChargeAttack
        && static_cast<const Enemies_G&>(creature).IsAttacking();
}

/// How far away a creature may be that he fights, to be shown. 0: he doesn't. Who was on his way so many seconds ago, and has only just
/// stopped, asks to see no more than whom he strikes.
float GetFightRange(const Creatures_G& creature, const CameraTargetFrame& frame, float sentAgo)
{
    constexpr float within = 1.2f, struckWithin = 0.5f;
    constexpr float resting = 3, awaitsCharge = 1, stillStrikes = 1;  // seconds

    const CreaturesMove_G* const foe = creature.IsEnemy() ? creature.GetCreatureMover() : nullptr;
    if (!foe)
        return 0;
    const float sinceBlow = frame.Agent ? frame.Agent->GetCreatureMover()->GetTimeSinceState(State::Punch) : -1;  // below 0: none yet
    const bool  strikes   = sinceBlow >= 0 && sinceBlow < stillStrikes;
    const bool  rests     = sentAgo > resting;
    if (sentAgo > awaitsCharge && Charges(creature))
        return foe->AnimId == Anim::Charge ? 0 : ChargedAtWithin;
    if ((rests || strikes) && foe->IsInStates(State::Dazed, State::ImpactEjectEnemies))
        return within;
    if (rests && (Trades(creature) || static_cast<const Enemies_G&>(creature).IsAttacking()))
        return within;
    return strikes && (foe->CanBeStruck() || foe->GetState() == State::ImpactEnemies) ? struckWithin : 0;
}

/// Radians between his way from the eye and the one on to a foe right before him. With less, his back would hide it. 0: it is far enough.
float MeasureYawPastHim(const CameraTargetFrame& frame, const Vec3f& toFoe)
{
    constexpr float near = 0.7f, width = 0.6f;  // the second in sizes: half of each, side by side

    const float aside = width * frame.Size, distance = frame.GetDistance(), away = toFoe.GetNorm();
    if (away <= 0 || away > near)
        return 0;
    return std::atan(aside / distance) + std::asin(K_MinFloat(aside * distance / (away * std::hypot(aside, distance)), 1));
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

bool CameraTargetFrame::IsSmall(const Node_K& thing) const
{
    const float small = Tall ? 0 : 6;  // sizes; the cook works behind tables, which stay whole
    return thing.BSphere.w < small * Size;
}

CameraSubject CameraMove_G::GetFollowed() const
{
    if (Shot.Mode == CameraOrder::FollowNode) {
        const Agent_K* const agent = Shot.Command.LookNode ? Shot.Command.LookNode->AgentHdl.Get() : nullptr;
        if (!agent || !agent->AgentFlags.Has(AgentFlag::HasMover))
            return {};
        ObjectMove_K* const mover = static_cast<const MovingAgent_K*>(agent)->GetMover().Get();
        return { mover, mover ? mover->GetNode() : nullptr, nullptr };
    }

    Node_K* const  node       = Follow ? Follow->GetNode() : nullptr;
    Agent_K* const agent      = node ? node->AgentHdl.Get() : nullptr;
    const bool     isCreature = agent && agent->Kind.Has(AgentKind::Creature);
    return { Follow.Get(), node, isCreature ? static_cast<Creatures_G*>(agent) : nullptr };
}

bool CameraMove_G::BuildTargetFrame(SeadZone_K& zone, CameraTargetFrame& frame, float dt, bool reset)
{
    constexpr float minPitchDamping = 1.1f;

    frame.Position = frame.Mover->GetPosition();
    frame.Forward  = frame.Mover->GetRotation().RotateVec3(K_ForwardAxis);
    if (IsMissionRunning(MissionType::Chase)) {
        frame.Size = SmallSize;
        return false;
    }

    if (frame.Agent) {
        MeasureCharacter(frame, dt, reset);
        if (frame.Tall)
            TuneForTall(frame);
        if (frame.Agent->IsFishing())
            return false;
        ReadState(frame, *frame.Agent->GetCreatureMover());
        TuneForState(frame, reset);
        if (!AreBandsShown())
            frame.Stick = Shot.PadLook;
        MeasureJump(zone, frame);
    }
    TuneDamping(frame);
    ShowsScent = GetSmellDirection(frame) || (ShowsScent && !reset && !frame.Stick.Recentre && frame.Velocity.GetNorm() < frame.Size);
    ChooseLookDir(frame, ShowsScent);
    if (frame.OnPointJump && !ShowsScent)
        LookOnFromPerch(frame, reset);
    else
        PerchView = OnPerch::Turns;
    if (frame.LookDir.IsEqual({}) && frame.OnRaft)
        LookDownCourse(frame);
    if (frame.LookDir.IsEqual({}) && frame.IsOnFoot())
        ShowWhomHeFights(frame);
    LookOnFromLanding(frame, dt, reset);
    MinPitch = reset ? GetLowestPitch(frame) : DampFloat(MinPitch, GetLowestPitch(frame), minPitchDamping, dt);
    return true;
}

/// Once he has been shown where it leads on, the player may look round.
void CameraMove_G::LookOnFromPerch(CameraTargetFrame& frame, bool reset)
{
    constexpr float there = 0.97f;  // cosine
    constexpr float aside = 0.3f;   // of the way: else he would hide the next one

    const Player_G* const player  = GetPlayer(frame);
    const Vec3f           leadsOn = Flat(player ? player->GetPlayerMover()->GetWayOnFromPerch() : frame.Forward);
    const Vec3f           way     = leadsOn + K_UpAxis.Cross(leadsOn) * aside;
    if (reset || frame.Stick.Recentre)
        PerchView = OnPerch::Turns;
    if (PerchView == OnPerch::Turns && FlatDirection(way).DotProduct(FlatDirection(-Offset)) > there)
        PerchView = OnPerch::ShowsWay;
    if (PerchView == OnPerch::ShowsWay && IsTurnedByHand())
        PerchView = OnPerch::IsHis;
    if (PerchView != OnPerch::IsHis)
        LookFrom(frame, -way, FirmPull);
}

/// Whom he strikes, or who attacks him when he has stood for a while, may be out of the picture, or stand before the eye: the view turns
/// until it shows where the nearest of them is. One behind his back is seen past it, and over his head, unless the player looks from below.
/// Who is on his way, or has just stopped, keeps his view. Several players have arrows for that, and a rival to keep in sight.
void CameraMove_G::ShowWhomHeFights(CameraTargetFrame& frame) const
{
    constexpr float inwards   = 0.75f;                                       // of the way to the picture's edge
    constexpr float beforeEye = -0.5f, behindHead = 0.9f;                    // cosines
    constexpr float hidesWithin = 0.8f, overHead = 0.4f, fromBelow = -0.1f;  // the last two: radians

    if (gData.MainRdr->GetSplitCount() > 1 || SentAgo <= 0)
        return;
    Vec3f nearest  = K_ForwardAxis * ChargedAtWithin;
    bool  isTraded = false;
    for (const Creatures_G* const creature : Creatures_G::GetCreatures())
        if (const float range = GetFightRange(*creature, frame, SentAgo); range > 0) {
            const Vec3f way = Flat(creature->GetCreatureMover()->GetPosition() - frame.Position);
            if (way.GetNorm() >= K_MinFloat(range, nearest.GetNorm()))
                continue;
            nearest  = way;
            isTraded = Trades(*creature);
        }
    if (nearest.GetNorm() >= ChargedAtWithin || (!isTraded && frame.Velocity.DotProduct(nearest) < 0))
        return;

    const Vec3f ahead = FlatDirection(Shot.Target - Shot.Eye),
                from  = Shot.Eye + ahead * frame.Size;  // what is nearer may be below the picture
    const float along = ahead.DotProduct(Unit(nearest));
    if (along < beforeEye || std::abs(YawBetween(ahead, frame.Position + nearest - from)) > inwards * GetPictureEdge())
        return (isTraded ? LookOnlyFrom : LookFrom)(frame, K_UpAxis * Offset.y - Unit(nearest) * Offset.GetNormXZ(), FirmPull);

    const float pitch = std::atan2(Offset.y, Offset.GetNormXZ()), height = RestPitch > fromBelow ? K_MaxFloat(pitch, overHead) : pitch;
    const auto  lookAlong = [&](const Vec3f& way, float speed) {
        LookFrom(frame, K_UpAxis * std::sin(height) - FlatDirection(way) * std::cos(height), speed);
    };
    const float apart = YawBetween(-Offset, nearest), past = MeasureYawPastHim(frame, nearest);
    if (std::abs(apart) < past)
        lookAlong(TurnedAboutUp(nearest, -std::copysign(past, apart)), FirmPull);
    else if (along > behindHead && nearest.GetNorm() < hidesWithin && pitch < height)
        lookAlong(-Offset, GentlePull);
}

/// A spring may throw him to where he faces a wall: the view comes round to where his way leads on, unless he goes or looks there himself.
void CameraMove_G::LookOnFromLanding(CameraTargetFrame& frame, float dt, bool reset)
{
    constexpr float looksRound = 0.3f, longest = 2;  // seconds
    constexpr float goesOn = 2;                      // sizes

    if (frame.Agent && frame.Agent->GetCreatureMover()->GetThrowTarget()) {
        Landing = ThrownTo{ .Place = frame.Position };
        return;
    }
    if (!Landing || !frame.LookDir.IsEqual({}) || !frame.IsOnFoot() || frame.JumpHeight > 0)
        return;
    if (Landing->Since == 0)
        Landing->Place = frame.Position;
    Landing->Since += SentAgo > 0 ? dt : 0;
    const Player_G* const player  = GetPlayer(frame);
    const bool            hasLeft = Vec3f::Distance(Landing->Place, frame.Position) > goesOn * frame.Size;
    if (reset || !player || hasLeft || Landing->Since > longest || IsTurnedByHand() || gData.MainRdr->GetSplitCount() > 1)
        return Landing.reset();
    if (Landing->Since > looksRound && !Landing->Next)
        Landing->Next = ScriptMgr().Smells->FindNextBend(player->GetPlayerIndex()).value_or(frame.Position + Shot.Target - Shot.Eye);
    if (Landing->Next && SentAgo > 0)
        LookFrom(frame, K_UpAxis * Offset.y - FlatDirection(*Landing->Next - Landing->Place) * Offset.GetNormXZ(), FirmPull);
}

/// Whichever way the water or his paddle turns the raft, he sees what comes: the view strays only so far from the course.
void CameraMove_G::LookDownCourse(CameraTargetFrame& frame) const
{
    constexpr float most = 0.25f;  // radians

    const std::optional<Vec3f> course = FindCourse(frame.Position);
    const float                astray = course ? YawBetween(*course, -Offset) : 0;
    if (std::abs(astray) > most)
        LookFrom(frame, K_UpAxis * Offset.y - TurnedAboutUp(*course, std::copysign(most, astray)) * Offset.GetNormXZ(), FirmPull);
}

void CameraMove_G::MeasureCharacter(CameraTargetFrame& frame, float dt, bool reset)
{
    constexpr float teleportSpeed = 30;

    frame.Tall     = frame.Agent->IsHumanCook();
    frame.Size     = frame.Tall ? TallSize : SmallSize;
    frame.HalfSize = frame.Size / 2;
    if (reset) {
        LastFollowedPos = frame.Position;
        JumpRefY        = frame.Position.y;
        SentAgo         = LongAgo;
    }
    SentAgo         = frame.Agent->GetCreatureMover()->RawStick.IsEqual({}) ? SentAgo + dt : 0;
    frame.Velocity  = (frame.Position - LastFollowedPos) * K_InverseOrZero(dt);
    LastFollowedPos = frame.Position;
    if (frame.Velocity.GetNorm() > teleportSpeed) {
        frame.Velocity = {};
        Cut            = true;
    }
}

bool CameraMove_G::HasLowPicture() const
{
    return GetViewport()->IsLow();
}

/// Later rules win.
void CameraMove_G::TuneForState(CameraTargetFrame& frame, bool reset) const
{
    const bool isLow = !frame.Tall && HasLowPicture();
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
        const float speed = SpeedTowardView(frame, reset, DashWidensFrom, DashWidensTo);
        WidenForSpeed(frame, speed);
        if (!isLow) {                     // there he would hide what he runs to
            frame.PitchAngle     = 0.1f;  // more would be a nod: it is soon over
            frame.DistanceFactor = std::lerp(frame.DistanceFactor, 2.0f, speed);
        }
    }
    if (frame.Gliding) {
        frame.RadiusFactor   = 0.5f;
        frame.PitchAngle     = -0.1f;
        frame.DistanceFactor = 2;
        WidenForSpeed(frame, SpeedTowardView(frame, reset, GlideWidensFrom, GlideWidensTo));
    }
    if (frame.InFight && RestPitch == 0)  // else a foe hides behind his ears
        frame.PitchAngle = -0.2f;
    if (std::ranges::any_of(Creatures_G::GetCreatures(), [&](const Creatures_G* creature) {
            return Charges(*creature) && Vec3f::Distance(creature->GetNode()->GetWorldPosition(), frame.Position) < ChargedAtWithin;
        }))
        frame.SwingFactor = 0;  // "aside" stays where it is, and whoever charges in the picture
    if (frame.InPlatformVolume) {
        frame.PitchAngle = -0.35f;
        if (frame.Tall) {  // else her back would hide what she walks to
            frame.DistanceFactor = 0.9f;
            frame.OrbitSpeed *= 1.6f;
        }
    }
    if (IsMissionRunning(MissionType::Dream))
        frame.PitchAngle = -0.2f;
    if (frame.OnRope || frame.OnBeam || frame.OnPointJump)
        frame.PitchAngle = -0.4f;
    if (frame.OnPole)
        frame.DistanceFactor = 3.5f;
}

float CameraMove_G::SpeedTowardView(const CameraTargetFrame& frame, bool reset, float low, float high) const
{
    const float speed = frame.Velocity.GetNorm();
    if (reset || speed <= low)
        return 0;
    const float away = Unit(frame.Velocity).DotProduct(Unit(Shot.Target - Shot.Eye));
    return K_MinFloat((speed - low) / (high - low), 1) * K_MaxFloat(away, 0);
}

void CameraMove_G::MeasureJump(SeadZone_K& zone, CameraTargetFrame& frame)
{
    constexpr float         reach = 50, standing = 0.001f;
    constexpr float         highestJump = 2.3f, highestLanding = 1.5f;  // sizes: from there on it rises with him
    constexpr float         plunge  = 1.5f;                             // sizes above water: so far it stays up, and watches him
    constexpr float         deepest = 3;                                // sizes: a fall may take him there within a frame
    constexpr CollisionMask water{ SurfaceFlag::Water, HitKind::Patch };

    CollisionHit_K hit, surface;
    const Segment  down{ frame.GetBasePoint(), reach, -K_UpAxis },
        fromAbove{ down.Origin + K_UpAxis * (deepest * frame.Size), reach, -K_UpAxis };
    frame.Mover->HideFromQueries();
    if (zone.GetWorld().QueryRayInZone(zone, down, hit, { SurfaceFlag::Solid, HitKind::Solids }, {}))
        frame.GroundHeight = hit.Distance - frame.Size / 2;
    const bool isOverWater = !frame.Gliding && zone.GetWorld().QueryRayInZone(zone, fromAbove, surface, water, {})
                          && surface.Point.y > frame.Position.y - frame.GroundHeight;
    frame.Mover->ShowToQueries();

    const bool isHeld = frame.Grabbing || frame.OnPointJump || frame.OnBumpers || frame.OnWall || frame.OnPole || frame.OnBeam
                     || frame.OnRope || frame.OnRaft || frame.OnBall;
    if (isHeld || frame.GroundHeight < standing) {
        JumpRefY = frame.Position.y;
        return;
    }
    JumpRefY           = K_MaxFloat(JumpRefY, frame.Position.y - frame.GroundHeight);
    const float lowest = isOverWater ? K_MinFloat(frame.Position.y - surface.Point.y, 0) - plunge * frame.Size : 0;
    frame.JumpHeight   = K_Clamp(frame.Position.y - JumpRefY, lowest, frame.Size * (frame.Landing ? highestLanding : highestJump));
}

Vec3f CameraMove_G::UpdatePivotLift(const CameraTargetFrame& frame, float dt, bool reset)
{
    const Vec3f lift = (frame.OnWall ? K_UpAxis : K_UpAxis * frame.LiftUp + frame.Forward * frame.LiftForward) * frame.Size;
    return PivotLift = reset ? lift : DampVec3(PivotLift, lift, frame.LiftDamping, dt);
}

Vec3f CameraMove_G::UpdatePivot(const CameraTargetFrame& frame, float dt, bool reset)
{
    const float mostAbove = frame.Size, mostBelow = 3 * frame.Size;

    Vec3f pivot = frame.GetAnchorPosition() + UpdatePivotLift(frame, dt, reset);
    pivot.y -= frame.JumpHeight;
    if (reset)
        PivotHeightAcc = pivot.y;
    else
        pivot.y = DampFloatSpeedCapped(Pivot.y, pivot.y, frame.PivotHeightDamping, dt, &PivotHeightAcc, frame.PivotRiseSpeed, mostAbove,
                                       mostBelow);
    return Pivot = pivot;
}
