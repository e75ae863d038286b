// What takes hold of him whatever state he is in: bumpers, ropes, beams, jump points; and how he gets free when he is
// stuck in a fall.

#include "Movement/PlayerMove_G.h"

#include "Base/Sixtieths_K.h"
#include "Collision/CollisionHit_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/Grip.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Bumper.h"
#include "Objects/PointJump_G.h"
#include "Objects/Ropes_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Messages.h"
#include "Volumes/ImpactVolumeAgent_G.h"

namespace {

void PressFloorObject(CreaturesMove_G& mover)
{
    const Node_K* const floor = mover.GetSupport();
    if (Agent_K* agent = floor ? floor->AgentHdl.Get() : nullptr; agent && agent->Kind.Has(AgentKind::TimedPlatform))
        mover.GetCreature()->SendMessage(MsgPlayerEnters, *agent);
}

/// What he has just let go of is caught again only from above: else nobody who holds the button would get away from it.
bool ComesDownOn(const CreaturesMove_G& mover, const Vec3f& place, float regrabDelay)
{
    constexpr float aside = 0.1f;
    return regrabDelay <= 0 && mover.Velocity.y < 0 && mover.Position.y > place.y && (mover.Position - place).GetNormXZ() < aside;
}

bool IsThornyAhead(const Vec3f& from, const Vec3f& way)
{
    constexpr float stride = 0.05f, berth = 0.9f;

    for (float away = 0; away < berth; away += stride)
        for (const ImpactVolumeAgent_G* const thorns : ImpactVolumeAgent_G::GetAll())
            if (thorns->ContainsPoint(from + way * away))
                return true;
    return false;
}

}  // namespace

void PlayerMove_G::PlayerStep(float dt, const CreatureInput& input)
{
    if (IsMarkingGround(GroundInfo))
        FootprintTime = 0;
    else if (FootprintTime >= 0)
        FootprintTime += dt;
    FreeIfStuck(dt);
    MarkFirmGround();
    WaterGrace = K_MaxFloat(WaterGrace - dt, 0);
    PressFloorObject(*this);
    HearSniffWish(dt, input);
    ExplainLoad(input);

    const bool hasFreeHands = !HasStateFlags(StateFlag::CatchesNothing) && !(GetState() == State::Punch && GetLoad());
    if (Creature->CanUseBumpers() && hasFreeHands && !IsOnBumper() && GetState() != State::ImpactWater) {
        Bumper.Agent = FindBumperUnder(input);
        if (!Bumper.Agent)
            Bumper.Agent = FindBumperInReach(input[Button::Context].IsMeant());
        if (Bumper.Agent)
            ForceState(State::BumpersLink);
    }

    for (float* delay : { &Rope.RegrabDelay, &Perch.RegrabDelay })
        if (*delay > 0)
            *delay -= dt;
    if (IsLanded() && HasTakenOff()) {
        Rope.Left  = {};
        Perch.Left = {};
    }
    if (input[Button::Context].IsMeant() && Creature->CanCatchRopesAndPoints() && hasFreeHands) {
        if (IsJumping() || GetState() == State::ImpactWater)
            CatchAlongJump();
        else if (Velocity.y < 0)
            CatchRopeInFall();
    }
    StepOntoBeam();
    StepOntoPerch();
    if (GetPlayerIndex() == 1)
        MakeRoomOnRope(dt);
}

void PlayerMove_G::MarkFirmGround()
{
    if (!IsLanded() || StandsOnBumper() || GetGroundBehaviour() == GroundBehaviour::DeepWater || GetState() == State::ImpactWater)
        return;  // in the last, what he touches below a bank is no place to stand on
    FirmGround  = Position;
    LeapPlace   = Nowhere;
    LeapsInVain = 0;
    IsLedAshore = false;
}

/// Well inland, or at least a step, or he would run in again at once. Where there is none, as on a stone, the middle of what is firm around
/// him. From a plank or a raft beside the bank it could lie between the two, where he would sink again: then he is led to the nearest place
/// that is firm all around.
void PlayerMove_G::MarkWayAshore()
{
    constexpr float reach = 0.12f, farthest = 8 * reach, step = 0.2f, wellInland = 0.45f;
    constexpr int   ways    = 8;
    constexpr float gotAway = 0.25f, steepest = 0.6f;

    LeapsBack = Vec3f::Distance(Position, LeapPlace) < gotAway && !FirmGround.IsEqual(Nowhere);
    LeapsInVain += LeapsBack;
    LeapPlace   = Position;
    LedIntoHarm = PadInput.Stick;

    const auto placeAround = [](const Vec3f& place, int i, float away) {
        const float angle = 2 * K_Pi * static_cast<float>(i) / ways;
        return place + Vec3f{ std::sin(angle), 0, std::cos(angle) } * away;
    };

    const auto isFirmAround = [&](const Vec3f& place, float room) {
        const std::optional<Vec3f> middle = FindFirmGround(place);
        for (int i = 0; middle && i < ways; ++i)
            if (const auto ground = FindFirmGround(placeAround(place, i, room));
                !ground || std::abs(ground->y - middle->y) > steepest * room)
                return false;  // or it is the other side of a gap
        return middle.has_value();
    };
    for (const float room : { wellInland, step, reach })
        for (float away = 0; away < wellInland + reach; away += reach) {
            Vec3f sum;
            float count = 0;
            for (int i = 0; i < ways; ++i)
                if (const Vec3f place = placeAround(FirmGround, i, away); isFirmAround(place, room)) {
                    sum += place;
                    ++count;
                }
            if (count > 0 && isFirmAround(sum / count, reach)) {
                FirmGround = sum / count;
                return;
            }
        }

    Vec3f inland;
    float found = 0;
    for (int i = 0; i <= ways; ++i)
        if (const Vec3f place = placeAround(FirmGround, i, i < ways ? reach : 0); FindFirmGround(place)) {
            inland += place;
            ++found;
        }
    if (found > 0 && FindFirmGround(inland / found)) {
        FirmGround = inland / found;
        return;
    }
    for (float away = reach; away <= farthest; away += reach)
        for (int i = 0; i < ways; ++i) {
            const Vec3f place = placeAround(FirmGround, i, away);
            if (isFirmAround(place, reach)) {
                FirmGround = place;
                return;
            }
        }
    FirmGround = Nowhere;
}

/// From far out he needs several leaps. The keys don't count: he still holds the one that led him in.
std::optional<Vec3f> PlayerMove_G::FindWayAshore() const
{
    constexpr float haste = 1.5f, usualWay = 0.6f, slowsDown = 0.15f, farthestLeap = 1.5f;

    Vec3f way = Flat(FirmGround - Position);
    if (LeapsBack)
        return -FlatDirection(way);
    if (FirmGround.IsEqual(Nowhere))
        return std::nullopt;
    way.ClampNormMax(farthestLeap);
    return way * (haste / K_Clamp(way.GetNorm(), slowsDown, usualWay));
}

/// One slip is one fall, and one sting: the key that led him in, and is still down, takes him no farther than to the brink, or to where he
/// sees what else there is before the thorns. Any other leads him on, and so does a leap.
void PlayerMove_G::StopAtHarm(CreatureInput& input)
{
    constexpr float sameWay = 0.45f;                                   // radians
    constexpr float stride = 0.04f, brink = 0.08f, slowsDown = 0.24f;  // from there on
    constexpr float knee = 0.1f, deep = 0.8f;

    if (LedIntoHarm.IsEqual({}))
        return;
    if (input.Stick.IsEqual({}) || K_AngleBetween(input.Stick, LedIntoHarm) > sameWay || input[Button::Jump].Down
        || input[Button::Dash].Down) {
        LedIntoHarm = {};
        return;
    }
    const auto isInWater = [&](float away) {
        CollisionHit_K below;
        const Vec3f    place = GetPosition() + FlatDirection(input.Move) * away + K_UpAxis * knee;
        return QueryRay({ place, deep, -K_UpAxis }, below, { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Solids })
            && BehaviourOf(below.Flags) == GroundBehaviour::DeepWater;
    };
    float room = stride;
    while (room < slowsDown && !isInWater(room))
        room += stride;
    const bool hasThornsAhead = IsThornyAhead(GetPosition() + K_UpAxis * knee, FlatDirection(input.Move));
    if (hasThornsAhead)
        room = 0;
    if (room >= slowsDown || !HasStateFlags(StateFlag::FollowsSlope))
        return;
    const float most = room > brink ? room / slowsDown : 0;
    input.Move.ClampNormMax(most);
    input.Stick.ClampNormMax(most);
    if (most == 0 && !hasThornsAhead && IsInStates(State::Walk, State::RunEnd))
        ForceState(State::NearFall);
}

bool PlayerMove_G::PaysForWater()
{
    constexpr float grace = 2.5f;

    if (IsLedAshore || WaterGrace > 0 || Glitters)
        return false;
    WaterGrace = grace;
    return true;
}

/// Who is falling and yet gets nowhere flails, and then jumps free. What holds him takes his speed in every frame: the
/// shorter it is, the slower he falls.
void PlayerMove_G::FreeIfStuck(float dt)
{
    const float     fallingSpeed = 0.5f * K_MinFloat(K_Sixtieths(dt), 1);  // body heights a second
    constexpr float progressSq   = 0.05f;                                  // body heights, squared
    constexpr float flailTime    = 0.2f;
    constexpr float freeTime     = 0.5f;

    const float height = GetHeight();
    const bool  hangs  = IsHangingOnRope() || IsOnPole() || IsWallClimbing() || IsInStates(State::FlyLand, State::Fly);
    if (Velocity.y >= -fallingSpeed * height || hangs || Vec3f::DistanceSq(FallMark.Position, Position) > progressSq * height * height) {
        StopFallOverlay();
        FallMark = { Position };
        return;
    }

    FallMark.Time += dt;
    if (IsLanded() || HasStateFlags(StateFlag::NeverStuck))
        return;
    if (FallMark.Time > flailTime)
        StartFallOverlay();
    if (FallMark.Time > freeTime) {
        ForceState(State::DegagJump);
        FallMark.Time     = 0;
        FallMark.Position = Position;
    }
}

void PlayerMove_G::StartFallOverlay()
{
    if (!std::exchange(FallMark.Flails, true))
        PlayOverlayAnim(Anim::Teeter);
}

void PlayerMove_G::StopFallOverlay()
{
    if (std::exchange(FallMark.Flails, false))
        StopOverlayAnim();
}

// ---- Ropes and jump points -----------------------------------------------------------------------------------------

/// The rope that he can't catch now; null when he may catch any.
const Node_K* PlayerMove_G::GetRopeToPass() const
{
    Ropes_G* const      ropes = ScriptMgr().Ropes.Get();
    const Rope_G* const left  = ropes && Rope.Left ? ropes->FindRope(Rope.Left) : nullptr;
    RopePoint           below;
    return left && !(left->ProjectPoint(Position, below) && ComesDownOn(*this, below.Position, Rope.RegrabDelay)) ? Rope.Left.Get()
                                                                                                                  : nullptr;
}

/// The perch that he can't catch now; empty when he may catch any.
JumpPoint PlayerMove_G::GetPerchToPass() const
{
    return ComesDownOn(*this, PointJump_G::GetPointPosition(Perch.Left), Perch.RegrabDelay) ? JumpPoint() : Perch.Left;
}

void PlayerMove_G::CatchAlongJump()
{
    const Flight flight = PredictFlight(MoveVector);
    if (!Rope.Node)
        CatchRopeAlong(flight);
    if (!Perch.Point)
        CatchPerchAlong(flight);
}

void PlayerMove_G::CatchPerchAlong(std::span<const Vec3f> flight)
{
    const PointJump_G* const points = ScriptMgr().JumpPoints.Get();
    if (!points)
        return;
    const float     reach = Grips[Reachable::Perch].Reach;
    const JumpPoint point = points->FindJump(Position, flight, reach, GetPerchToPass());
    if (!point || (JumpAtSign && Vec3f::Distance(PointJump_G::GetPointPosition(point), JumpAtSign->Target) > reach))
        return;  // he would fly over the one that he jumps at
    HopOntoPerch(point, Perch.Left ? PointJump_G::GetPointPosition(Perch.Left) : FirmGround);
}

/// Who comes to rest on one, or is thrown onto it, is on it, too, though he hasn't reached for it.
void PlayerMove_G::StepOntoPerch()
{
    constexpr float underfoot = 0.08f, thrownNear = 0.14f;

    const PointJump_G* const points   = ScriptMgr().JumpPoints.Get();
    const bool               isThrown = GetState() == State::Impact && Velocity.y < 0;
    const bool               rests    = GetState() == State::Wait && RawStick.IsEqual({});
    if (!points || !(isThrown || rests) || GetCarried() || !Creature->CanCatchRopesAndPoints())
        return;
    if (const JumpPoint point = points->FindJump(Position, { &Position, 1 }, isThrown ? thrownNear : underfoot)) {
        HopOntoPerch(point, Position - GetForwardXZ());
        SetState(State::LandPointJumpJumpEnd);  // he is there: a card that stops the game would leave him above it
    }
}

void PlayerMove_G::HopOntoPerch(const JumpPoint& point, const Vec3f& from)
{
    if (point != Perch.Left)  // a hop on the spot leads on as before
        PerchedFrom = from;
    ForceState(State::LandPointJumpJump);
    Perch.Point = point;
}

void PlayerMove_G::CatchRopeAlong(std::span<const Vec3f> flight)
{
    Ropes_G* const ropes = ScriptMgr().Ropes.Get();
    if (!ropes)
        return;
    const Grip&      grip = Grips[Reachable::Rope];
    const RopeSearch search{ RopeKind::Walk, grip.Reach, GetRopeToPass() };
    Vec3f            place;
    const Rope_G*    rope = ropes->FindRopeNearPoints(flight, search, place);
    if (!rope) {
        place = Position;
        rope  = ropes->FindRopeNear(place, search);
    }
    if (!rope || place.y - Position.y > grip.MostAbove * GetHeight())
        return;
    SetRopeObject(rope);
    if (RopePoint point; rope->ProjectPoint(place, point))
        TakeRope(*rope, point.Parameter, rope->IsBeam() ? State::LandBeamRunJump : State::LandRopeJump);
}

void PlayerMove_G::CatchRopeInFall()
{
    constexpr float reach    = 0.15f;
    constexpr float overhead = 0.25f;  // body heights

    Ropes_G* const      ropes = ScriptMgr().Ropes.Get();
    const Rope_G* const rope  = ropes ? ropes->FindRopeNear(Position, { RopeKind::Walk, reach, GetRopeToPass() }) : nullptr;
    if (!rope)
        return;
    SetRopeObject(rope);
    RopePoint point;
    if (!rope->ProjectPoint(Position, point))
        return;
    const bool hangs = point.Position.y - Position.y > overhead * GetHeight();
    TakeRope(*rope, point.Parameter, rope->IsBeam() ? State::LandBeamRun : hangs ? State::AggripRope : State::LandRope);
}

/// He stands on its wood like on other ground, and doesn't balance; or so far beside it.
const Rope_G* PlayerMove_G::FindBeamUnderfoot(float aside) const
{
    constexpr float reach = 0.07f;

    Ropes_G* const      ropes = IsLanded() ? ScriptMgr().Ropes.Get() : nullptr;
    const Rope_G* const beam  = ropes ? ropes->FindRopeNear(Position, { RopeKind::Walk, reach + aside }) : nullptr;
    RopePoint           point;
    return beam && beam->IsBeam() && beam->ProjectPoint(Position, point) && std::abs(point.Position.y - Position.y) < reach ? beam
                                                                                                                            : nullptr;
}

/// Who runs along its wood, or on right beside its end, is led on: it is too narrow to steer on. Who crosses it, or is about to leave it,
/// isn't.
void PlayerMove_G::StepOntoBeam()
{
    constexpr float roughly = 0.8f, leastWay = 0.25f;  // the first a cosine
    constexpr float aside = 0.15f;

    const float steered = MoveVector.GetNormXZ();
    if (!HasStateFlags(StateFlag::FollowsSlope) || GetCarried() || steered < roughly || !Creature->CanCatchRopesAndPoints())
        return;
    const Rope_G* const beam = FindBeamUnderfoot(aside);
    RopePoint           point;
    if (!beam || !beam->ProjectPoint(Position, point))
        return;
    const float along = MoveVector.DotProduct(point.Direction);
    const float ahead = (along > 0 ? 1 - point.Parameter : point.Parameter) * beam->Length;
    if (std::abs(along) < roughly * steered || ahead < leastWay)
        return;
    TakeRope(*beam, point.Parameter, State::LandBeamRun);
}

void PlayerMove_G::TakeRope(const Rope_G& rope, float parameter, State state)
{
    constexpr float beamWeight = 1.1f;

    ForceState(state);
    SetRopeObject(&rope);
    Rope.T      = parameter;
    Rope.Weight = GetHeight() * (rope.IsBeam() ? beamWeight : 1);
}

/// The second player and the first drift apart when they meet on one rope.
void PlayerMove_G::MakeRoomOnRope(float dt)
{
    constexpr float roomPerHeight = 0.9f;
    constexpr float damping       = 3;

    const Rope_G* const    rope   = GetRopeObject();
    const Player_G* const  player = rope ? Friends_G::GetPlayer(0) : nullptr;
    CreaturesMove_G* const first  = player ? player->GetCreatureMover() : nullptr;
    if (!first || first == this || first->GetRopeObject() != rope)
        return;
    const float room = roomPerHeight * first->GetHeight();
    if (std::abs(Rope.T - first->Rope.T) * rope->Length >= room || Vec3f::Distance(Position, first->GetPosition()) >= room)
        return;

    const float gap   = K_MinFloat(DivideOr(room, rope->Length, 0), 1);
    const float lower = K_Clamp((Rope.T + first->Rope.T - gap) / 2, 0, 1 - gap);
    const bool  leads = Rope.T > first->Rope.T;
    first->Rope.T     = DampFloat(first->Rope.T, leads ? lower : lower + gap, damping, dt);
    Rope.T            = DampFloat(Rope.T, leads ? lower + gap : lower, damping, dt);
}
