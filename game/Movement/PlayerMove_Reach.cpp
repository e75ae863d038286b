// What he could get hold of: for the catches out of a jump, and for the signs that name the button.

#include "Movement/PlayerMove_G.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/Grip.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Bumper.h"
#include "Objects/IT_Carrying.h"
#include "Objects/PointJump_G.h"
#include "Objects/Ropes_G.h"
#include "Objects/SceneSearch.h"
#include "Scene/Node_K.h"
#include "Vocabulary/InputActions.h"
#include "Vocabulary/Texts.h"
#include "Volumes/VolumeDelayedStart_G.h"

#include <algorithm>

namespace {

constexpr float StickAtRest = 0.1f;
constexpr float Safely      = 0.9f;  ///< of the reach: nobody steers quite straight
constexpr float Underfoot   = 0.1f;  ///< he stands on what is so near

constexpr size_t StepsToPress = 4;  ///< of a flight that is predicted: a fifth of a second

constexpr float TakesOffRoughly    = 0.92f;  ///< towards it: a cosine
constexpr float LeavesPerchRoughly = 0.8f;   ///< likewise, where a miss is a fall

/// Whoever comes down on it out of a jump is thrown, whatever he presses.
bool ThrowsByItself(const Node_K& node)
{
    const auto* const bumper = dynamic_cast<const IT_Bumper*>(node.AgentHdl.Get());
    return bumper && (bumper->IsImmediate() || bumper->GetMode() == BumperMode::Catapult);
}

/// Near enough, somewhere on a flight, to be caught.
bool ComesNear(std::span<const Vec3f> flight, const Vec3f& target, const Grip& grip, float height)
{
    return std::ranges::any_of(flight, [&](const Vec3f& position) {
        return Vec3f::Distance(position, target) < Safely * grip.Reach && target.y - position.y <= grip.MostAbove * height;
    });
}

/// Somebody sits on that perch.
bool IsTaken(const Node_K& perch, const Vec3f& place, float height)
{
    constexpr float clear = 0.01f;

    return IsSceneryBetween(perch.GetWorld(), place + K_UpAxis * height, place + K_UpAxis * clear);
}

}  // namespace

/// The jump that runs: as he is steered, and straight down, where he comes when he lets go of the stick.
PlayerMove_G::Flight PlayerMove_G::PredictFlight(const Vec3f& stick) const
{
    constexpr float timeStep = 0.051f;

    Flight flight;
    PredictJumpArc(std::span(flight).first<FlightSteps>(), stick, 0, timeStep);
    PredictJumpArc(std::span(flight).last<FlightSteps>(), {}, 0, timeStep);
    return flight;
}

/// A jump that begins now, and goes no farther than that way. Down to a lower place it goes on falling.
PlayerMove_G::Flight PlayerMove_G::PredictJumpAlong(const Vec3f& way, Tuning length, Tuning height) const
{
    const Vec3f direction = FlatDirection(way);
    const float end       = (1 + std::sqrt(1 + DivideOr(K_MaxFloat(-way.y, 0), GetParam(height), 0))) / 2;  // in lengths

    Flight flight;
    for (size_t i = 0; i < flight.size(); ++i) {
        const float share = end * static_cast<float>(i) / static_cast<float>(flight.size() - 1);
        flight[i]         = GetPosition() + direction * K_MinFloat(share * GetParam(length), way.GetNormXZ())
                  + K_UpAxis * (4 * share * (1 - share) * GetParam(height));
    }
    return flight;
}

/// The one of least effort among the perches, and the catapults' bowls, that a jump from here reaches; one without an effort doesn't count.
std::optional<Vec3f> PlayerMove_G::FindWayToPerch(const std::function<std::optional<float>(const Vec3f& way)>& getEffort) const
{
    std::optional<Vec3f> next;
    float                least    = 0;
    const auto           consider = [&](const Vec3f& place, Reachable thing) {
        const Vec3f                way    = place - GetPosition();
        const std::optional<float> effort = way.GetNorm() > Underfoot ? getEffort(way) : std::nullopt;
        if (!effort || (next && *effort >= least) || !ComesNear(PredictJumpTo(place), place, Grips[thing], GetHeight()))
            return;
        next  = way;
        least = *effort;
    };
    if (const PointJump_G* const perches = ScriptMgr().JumpPoints.Get())
        for (const JumpPoint& perch : perches->GetPoints())
            if (perch && !perch.Node->Flags.Has(NodeFlag::OutOfWorld))
                consider(PointJump_G::GetPointPosition(perch), Reachable::Perch);
    for (const IT_Bumper* const bumper : IT_Bumper::GetAll()) {
        Vec3f seat;
        Quat  rotation;
        if (bumper->GetMode() == BumperMode::Catapult && bumper->GetNode() && !bumper->GetNode()->Flags.Has(NodeFlag::OutOfWorld)
            && bumper->GetPlatformTransform(seat, rotation))
            consider(seat, Reachable::Bumper);
    }
    return next;
}

/// The nearer one only of two that lie much the same way.
std::optional<Vec3f> PlayerMove_G::FindWayToPerchAhead(const Vec3f& ahead) const
{
    constexpr float farness = 0.1f;

    return FindWayToPerch([&](const Vec3f& way) -> std::optional<float> {
        const float along = FlatDirection(way).DotProduct(ahead);
        return along > 0 ? std::optional(farness * way.GetNorm() - along) : std::nullopt;
    });
}

/// Upwards, wherever that is; else to one ahead that is no lower. Ahead is away from where he took off: he himself may have turned round
/// in the air.
Vec3f PlayerMove_G::GetWayOnFromPerch() const
{
    constexpr float level = 0.05f, beyondAll = 1000;

    const Vec3f came = GetPosition() - PerchedFrom, ahead = came.GetNormXZ() > Underfoot ? FlatDirection(came) : GetForwardXZ();
    const auto  getEffort = [&](const Vec3f& way) -> std::optional<float> {
        const float along = FlatDirection(way).DotProduct(ahead), effort = way.GetNorm() * (2 - along);
        if ((way + came).GetNorm() <= Underfoot || way.y < -level)
            return {};  // back, or down again
        if (way.y > level)
            return effort;
        return along > 0 ? std::optional(beyondAll + effort) : std::nullopt;
    };
    return FindWayToPerch(getEffort).value_or(ahead);
}

/// The sign stands at the pole that he comes to when he lets go of this one, or else at this one.
bool PlayerMove_G::LeadsOnFromPole(const Node_K& node) const
{
    const Rope_G* const held  = GetRopeObject();
    Ropes_G* const      ropes = ScriptMgr().Ropes.Get();
    if (GetState() != State::PoleLoop || !held || !ropes)
        return false;
    Flight hands = PredictJumpAlong(GetForwardXZ() * GetParam(Tuning::PoleJumpLength), Tuning::PoleJumpLength, Tuning::PoleJumpHeight);
    for (Vec3f& position : hands)
        position += K_UpAxis * GetParam(Tuning::PoleGripDrop);
    Vec3f               place;
    const Rope_G* const next =
        ropes->FindRopeNearPoints(hands, { RopeKind::Pole, Safely * Grips[Reachable::Pole].Reach, held->Node.Get() }, place);
    return &node == (next ? next : held)->Node.Get();
}

/// He has just let go of it, or has it behind him, and the catches leave it alone.
bool PlayerMove_G::IsToPass(Reachable thing, const Node_K& node, const Vec3f& place)
{
    if (thing == Reachable::Rope)
        return GetRopeToPass() == &node;
    if (thing == Reachable::Pole)
        return IsLeavingBehind(*this, node.GetWorldPosition());
    const JumpPoint perch = thing == Reachable::Perch ? GetPerchToPass() : JumpPoint();
    return perch.Node.Get() == &node && PointJump_G::GetPointPosition(perch).IsEqual(place);
}

/// Without the stick a jump from a perch leads to the one ahead, or into the spoon.
bool PlayerMove_G::LeadsElsewhereFromPerch(Reachable thing, const Vec3f& place) const
{
    if (!IsOnJumpPoint() || !IsStickAtRest() || (thing != Reachable::Perch && thing != Reachable::Bumper))
        return false;
    const std::optional<Vec3f> next = FindWayToPerchAhead(GetForwardXZ());
    return next && Flat(GetPosition() + *next - place).GetNorm() > Underfoot;
}

std::optional<InputAction> PlayerMove_G::FindButtonFor(Reachable thing, const Node_K& node, const Vec3f& place)
{
    if (thing == Reachable::Load) {
        const bool               mayBend = HasStateFlags(StateFlag::FollowsSlope) || GetState() == State::NearFall;
        const IT_Carrying* const load    = mayBend && !GetCarried() ? FindThingToTake() : nullptr;
        return load && load->GetNode().Get() == &node ? std::optional(InputAction::Context) : std::nullopt;
    }
    if (thing == Reachable::Event) {
        const auto* const event = dynamic_cast<const VolumeDelayedStart_G*>(node.AgentHdl.Get());
        return event && event->AwaitsButtonOf(*this) ? std::optional(InputAction::Context) : std::nullopt;
    }
    if (thing == Reachable::Bumper && IsLanded() && !IsOnBumper() && Contact == node.GetHandle())
        return ThrowsByItself(node) ? InputAction::Jump : InputAction::Context;  // he stands on it
    if (thing == Reachable::Wall) {
        const bool     isFree = (HasStateFlags(StateFlag::FollowsSlope) || IsJumping()) && !GetCarried();
        CollisionHit_K wall;
        return isFree && FindWallInReach(wall) ? std::optional(InputAction::Context) : std::nullopt;
    }

    if (thing == Reachable::Pole && IsOnPole() && !IsJumping())
        return LeadsOnFromPole(node) ? std::optional(InputAction::Jump) : std::nullopt;
    if (Perch.Point.Node.Get() == &node)  // he can't run off it: who tries is told what leads on
        return IsOnJumpPoint() && MoveVector.GetNormXZ() > StickAtRest ? std::optional(InputAction::Jump) : std::nullopt;

    constexpr float          aStride  = 0.2f;
    const Creatures_G* const creature = GetCreature();
    const Grip&              grip     = Grips[thing];
    const bool               flies    = IsJumping() && !IsLanded();
    const bool               stands   = !IsJumping() && (IsLanded() || IsHangingOnRope() || IsOnJumpPoint());
    const bool               mayCatch = flies ? grip.ByButton && !ThrowsByItself(node) && !IsToPass(thing, node, place) : stands;
    if (!creature || !creature->CanCatchRopesAndPoints() || HasStateFlags(StateFlag::CatchesNothing) || !mayCatch)
        return {};
    if (stands && (SteersElsewhere(place - GetPosition(), TakesOffRoughly) || LeadsElsewhereFromPerch(thing, place)))
        return {};  // a jump wouldn't lead him there
    if (stands && thing == Reachable::Pole && IsDashing() && Flat(place - GetPosition()).GetNorm() < aStride)
        return {};  // before his hands are up he is past it
    if (const Rope_G* const beam = thing == Reachable::Rope ? FindBeamUnderfoot() : nullptr; beam && beam->Node.Get() == &node)
        return {};  // he is there
    if (const Rope_G* const held = GetRopeObject(); thing == Reachable::Bumper && held && held->IsBeam())
        return {};  // he balances past it
    if (thing == Reachable::Perch && IsTaken(node, place, GetHeight()))
        return {};

    // A pole is caught with the hands.
    const Vec3f  target = thing == Reachable::Pole ? place - K_UpAxis * GetParam(Tuning::PoleGripDrop) : place;
    const Vec3f& stick  = GetState() == State::PoleJump ? Jump.Dir : MoveVector;  // off a pole he flies straight on
    const Flight flight = flies ? PredictFlight(stick) : PredictJumpTo(target);
    // In the air he needs time to read it, and to press: what he is just passing is told no more.
    const std::span still = std::span(flight).subspan(flies ? StepsToPress : 0, flies ? FlightSteps - StepsToPress : flight.size());
    return ComesNear(still, target, grip, GetHeight()) ? std::optional(flies ? InputAction::Context : InputAction::Jump) : std::nullopt;
}

/// A lever, a sign or a save stone whose label names the action button takes its press: nothing else comes of it.
bool PlayerMove_G::GivePressToLabel()
{
    const ActionHelper_G* const labels = ScriptMgr().ActionHints.Get();
    const ActionHint* const     label  = labels ? labels->GetNearHint(GetPlayerIndex()) : nullptr;
    if (!label || label->Gives != Reachable::Event)
        return false;
    static_cast<VolumeDelayedStart_G*>(label->Owner->AgentHdl.Get())->OnButton(Creature);
    return true;
}

bool PlayerMove_G::IsStickAtRest() const
{
    return RawStick.GetNormXZ() <= StickAtRest;
}

/// Right before a thing a small miss is a wide angle: it counts as seen from a few steps back. Without the stick he means what he looks
/// at; from a perch nothing leads back then.
bool PlayerMove_G::SteersElsewhere(const Vec3f& way, float roughly) const
{
    constexpr float stepsBack = 0.4f, behind = 0.4f, aside = 0.3f;  // the last two are cosines

    if (IsStickAtRest()) {
        const Vec3f looks = GetForwardXZ();
        if (Perch.Point || Perch.Left)
            return FlatDirection(way).DotProduct(looks) < -behind;
        const Vec3f fromHeels = Flat(way) + looks * Underfoot;
        return fromHeels.DotProduct(looks) < aside * fromHeels.GetNorm();
    }
    const Vec3f ahead = FlatDirection(RawStick), fromBack = Flat(way) + ahead * stepsBack;
    return way.DotProduct(ahead) < 0 || fromBack.DotProduct(ahead) < roughly * fromBack.GetNorm();
}

void PlayerMove_G::ReadSign(float dt)
{
    constexpr float left = 1.5f;  // so far away he has been put elsewhere

    const ActionHelper_G* const signs = ScriptMgr().ActionHints.Get();
    const ActionHint* const     sign  = signs ? signs->GetShownHint(GetPlayerIndex()) : nullptr;
    if (sign && sign->Readers[static_cast<size_t>(GetPlayerIndex())].Button == InputAction::Jump)
        Told = { sign->GetPlace(), PadInput.Move, 0 };
    else
        Told.Since += dt;
    if (Vec3f::Distance(Told.Target, GetPosition()) > left)
        Told.Since = Told.Lately;
}

/// While the view still turns to where the row of perches leads, the key ahead means there, and every other one what it says.
bool PlayerMove_G::FollowsViewToPerch() const
{
    constexpr float turning = 1.2f, roughly = 0.45f;  // seconds, radians

    const float since = GetTimeSinceState(State::LandPointJumpJump);
    return since >= 0 && since < turning && (IsStickAtRest() || K_AngleBetween(PadInput.Stick, K_ForwardAxis) < roughly);
}

void PlayerMove_G::AimJumpAtSign()
{
    constexpr float level   = 0.05f;
    constexpr float sameWay = 0.7f;  // cosine

    JumpAtSign.reset();
    if (const std::optional<Vec3f> off = std::exchange(PushedOff, {})) {
        JumpAtSign = { GetPosition() + *off, *off };
        return;
    }
    const bool  isSigned = IsToldToJump();
    const Vec3f ahead    = IsStickAtRest() ? GetForwardXZ() : FlatDirection(RawStick);
    const Vec3f wish     = PadInput.Move;  // though something on his way may lead him round it
    const bool  goesOn   = wish.IsEqual({}) || FlatDirection(wish).DotProduct(FlatDirection(Told.Wish)) > sameWay;
    if (isSigned && goesOn && !Perch.Left) {
        JumpAtSign = { Told.Target, wish.IsEqual({}) ? Told.Target - GetPosition() : wish };
        return;
    }

    Vec3f way = isSigned ? Told.Target - GetPosition() : K_ZeroVector;
    if (isSigned || Perch.Left)  // on to the next, though its sign may not show yet, or another one's does
        if (const std::optional<Vec3f> next = FindWayToPerchAhead(ahead);
            next
            && (way.GetNorm() <= Underfoot
                || (Perch.Left && FlatDirection(*next).DotProduct(ahead) > FlatDirection(way).DotProduct(ahead))))
            way = *next;
    if (way.GetNorm() > Underfoot && !SteersElsewhere(way, Perch.Left ? LeavesPerchRoughly : TakesOffRoughly))
        JumpAtSign = { GetPosition() + way, way };
    else if (Perch.Left && FollowsViewToPerch())
        if (const std::optional<Vec3f> on = FindWayToPerchAhead(FlatDirection(GetWayOnFromPerch()));
            on && on->y > -level)  // never down again
            JumpAtSign = { GetPosition() + *on, *on };
    if (const Vec3f perch = PointJump_G::GetPointPosition(Perch.Left);
        !JumpAtSign && Perch.Left && IsStickAtRest() && Vec3f::Distance(perch, GetPosition()) <= Underfoot)
        JumpAtSign = { perch, {} };  // a hop on the spot
}

void PlayerMove_G::TakePerchAlone()
{
    constexpr float away = 0.35f;

    const Vec3f came = GetPosition() - PerchedFrom, ahead = came.GetNormXZ() > Underfoot ? FlatDirection(came) : GetForwardXZ();
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        PlayerMove_G* const other = player->GetPlayerMover();
        if (!other || other == this || other->Perch.Point != Perch.Point)
            continue;
        other->PushedOff = ahead * away;
        other->SetHeading(ahead);
        other->LeavePerchIf(true, State::Jump);
    }
}

void PlayerMove_G::FollowSign(float dt)
{
    constexpr float stillRoughly = 0.7f;  // the view turns while he flies, and the stick with it

    const bool isOnSpot = JumpAtSign && JumpAtSign->Way.IsEqual({});
    if (isOnSpot && !IsStickAtRest()) {  // he pushes a moment after the button: that leads on, too, or is in vain when it comes too late
        const SignedJump spot = *JumpAtSign;
        AimJumpAtSign();
        if (JumpAtSign && Velocity.y <= 0)
            JumpAtSign = spot;
    } else if (JumpAtSign && !isOnSpot && !StateEntered && !IsStickAtRest() && SteersElsewhere(JumpAtSign->Way, stillRoughly)
               && !FollowsViewToPerch()) {
        JumpAtSign.reset();
    }
    if (!JumpAtSign)
        return;
    const Vec3f way   = Flat(JumpAtSign->Target - GetPosition());
    const float speed = K_MinFloat(Jump.Curve.GetStartSpeed(), DivideOr(way.GetNormXZ(), dt, 0));
    SetVelocity(FlatDirection(way) * speed + K_UpAxis * Velocity.y);
    SetHeading(way);
}

/// Firm ground so far away which only a throw reaches.
std::optional<Vec3f> PlayerMove_G::FindHighFloor(const Vec3f& away)
{
    constexpr float lowest = 0.5f;  // of the throw: two jumps reach what is lower
    constexpr float level  = 0.8f;  // the cosine of its slope

    const Node_K* const thrower = Bumper.Agent ? Bumper.Agent->GetNode().Get() : nullptr;
    if (!thrower)
        return {};
    const Vec3f    hands  = GetPosition() + away + K_UpAxis * GetHeight();
    const float    height = hands.y - thrower->GetWorldPosition().y - lowest * GetParam(Tuning::BumperJumpHeight);
    CollisionHit_K floor;
    if (height <= 0 || !QueryRayWithFlags({ hands, height, -K_UpAxis }, floor) || floor.Normal.y < level)
        return {};
    return floor.Point.ToVec3();
}

/// Above a small top, whoever still holds the stick comes down on it, with room to let go.
void PlayerMove_G::StayAboveTop()
{
    constexpr float stride = 0.05f, timeStep = 0.02f, longest = 1, room = 0.3f;

    const std::optional<Vec3f> top = FindHighFloor({});
    if (!top)
        return;
    float time = timeStep;  // until he comes down
    while (time < longest && GetPosition().y + Velocity.y * time - Jump.Curve.GetDrop(time) > top->y)
        time += timeStep;
    const Vec3f way   = FlatDirection(Velocity);
    const float speed = Velocity.GetNormXZ(), lands = speed * time + room;
    float       end = 0;
    while (end < lands && FindHighFloor(way * (end + stride)))
        end += stride;
    if (end < lands)
        SetVelocity(way * K_Clamp((end - room) / time, 0, speed) + K_UpAxis * Velocity.y);
}

/// Firm ground which only a throw reaches, beyond an edge that way. He has room there, and nothing bars the way.
std::optional<Vec3f> PlayerMove_G::FindLedgeAhead(const Vec3f& way)
{
    constexpr float stride = 0.05f, farthest = 0.65f, inland = 0.08f;
    constexpr float uneven = 0.1f;

    const auto findFloor = [&](float away) { return FindHighFloor(way * away); };
    if (findFloor(0))
        return {};  // he is above it
    for (float away = stride; away < farthest; away += stride) {
        const std::optional<Vec3f> edge = findFloor(away);
        if (!edge)
            continue;
        const std::optional<Vec3f> place = findFloor(away + inland);
        CollisionHit_K             wall;
        const bool                 isBarred = QueryRayWithFlags({ GetPosition() + K_UpAxis * GetHeight(), away + inland, way }, wall);
        return place && std::abs(place->y - edge->y) < uneven && !isBarred && !FindWallAt(*place) ? place : std::nullopt;
    }
    return {};
}

bool PlayerMove_G::ReachLedgeInThrow()
{
    constexpr float roughly[] = { 0, 0.3f, -0.3f, 0.6f, -0.6f };  // radians to the left
    constexpr float fastest = 2.4f, timeStep = 0.02f, longest = 1, touches = 0.2f;

    if (MoveVector.GetNormXZ() <= StickAtRest)
        return false;
    StayAboveTop();
    std::optional<Vec3f> ledge;
    for (const float turn : roughly)
        if (ledge = FindLedgeAhead(Quat::SetAxisAngle(turn, K_UpAxis).RotateVec3(FlatDirection(MoveVector))); ledge)
            break;
    if (!ledge)
        return false;

    const Vec3f way = Flat(*ledge - GetPosition());
    if (Velocity.y < 0 && GetPosition().y < ledge->y && way.GetNorm() < touches) {
        TeleportAndHold(*ledge);
        FaceAlong(way);
        return true;
    }
    float time = timeStep;  // until his hands are below it
    while (time < longest && GetPosition().y + GetHeight() + Velocity.y * time - Jump.Curve.GetDrop(time) > ledge->y)
        time += timeStep;
    const float speed = K_Clamp(way.GetNorm() / time, Velocity.GetNormXZ(), fastest);
    SetVelocity(FlatDirection(way) * speed + K_UpAxis * Velocity.y);
    SetHeading(way);
    return false;
}

/// Whoever jumps onto one means to be thrown, from wherever he took off; and so does who is thrown there.
bool PlayerMove_G::ComesDownOnCatapult() const
{
    if (!(IsInStates(State::Jump, State::DoubleJump) || IsInStates(State::BumpersJump, State::BumpersJump)) || !IsLanded()
        || !HasTakenOff())
        return false;
    const auto* const bumper = dynamic_cast<const IT_Bumper*>(GetContactAgent());
    return bumper && bumper->GetMode() == BumperMode::Catapult;
}

/// With the button held, a jump ends on the one that it comes near. Whoever comes down beside one that throws by itself, or dashes to a
/// catapult in a race, means it anyway.
IT_Bumper* PlayerMove_G::FindBumperInReach(bool isMeant) const
{
    const bool races = MissionManager_G::Get().IsMissionTypeRunning(MissionType::TimeCount);
    if (!IsJumping() && !(races && IsDashing()))
        return nullptr;
    IT_Bumper* const bumper = IT_Bumper::FindNearest(GetPosition());
    if (!bumper || bumper->GetMode() == BumperMode::Inactive || IsHeldByAnother(*bumper))
        return nullptr;
    const bool comesDown = Velocity.y < 0 && ThrowsByItself(*bumper->GetNode().Get());
    if (IsJumping() ? !(isMeant || races || comesDown) : bumper->GetMode() != BumperMode::Catapult)
        return nullptr;
    Vec3f      seat = bumper->GetNode()->GetWorldPosition();
    Quat       rotation;
    const bool hasSeat = bumper->GetPlatformTransform(seat, rotation);
    if (comesDown && !isMeant && !races && !hasSeat)
        return nullptr;                                                             // nothing would draw him down to it
    const float reach = Grips[Reachable::Bumper].Reach * (IsJumping() ? 1 : 1.5f);  // he would run against its seat
    return Vec3f::Distance(seat, GetPosition()) < reach ? bumper : nullptr;
}
