// Thrown by a spring or a catapult.
//
//   BumpersLink -> BumpersEject -> BumpersJump    he sinks in with it, rises with it, and flies
//   BumpersLink -> BumpersJump                    a bumper that throws at once
//   BumpersCancel                                 off a catapult again, when a script says so

#include "Movement/CreatureStates_G.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Bumper.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float SettleTime       = 0.1f;  ///< seconds in which he comes to its middle
// A button that is only tapped still throws him with a tenth of the full height and length. Zero
// would leave him on the spot.
constexpr float LeastCompression = 0.1f;
constexpr float ReleasePatience  = 0.5f;  ///< seconds after its launch should have ended: it may have no such animation

}  // namespace

/// A throw may have led him past what comes next: he doesn't stay with his back or his side to it. Who still holds a key runs on where it
/// led him, and sees that when he lets go.
void CreatureStates_G::TurnToWayOn()
{
    // A cosine of 0.6 is about 53 degrees: a bend within that angle to either side counts as
    // ahead, and he isn't turned.
    constexpr float ahead = 0.6f;  // cosine
    constexpr float soon  = 3;     // seconds

    // RunsOn remembers that he went on into Run, and exchange hands back what the call before
    // stored. Going into Run turns nothing. If he ran on and stops later, he is turned only while
    // the throw is recent: after 2 seconds he turns, after 4 he keeps his direction.
    const bool ranOn = std::exchange(Bumper.RunsOn, GetState() == State::Run);
    if (Bumper.RunsOn || (ranOn && GetTimeSinceState(State::BumpersJump) > soon))
        return;
    const std::optional<Vec3f> next = IsPlayer() ? ScriptMgr().Smells->FindNextBend(GetPlayerIndex()) : std::nullopt;
    if (!next || FlatDirection(*next - GetPosition()).DotProduct(GetForwardXZ()) > ahead)
        return;
    SetVelocity({});  // the view doesn't turn for who runs on
    FaceTowards(*next);
    ScriptMgr().Smells->Point(GetPlayerIndex());
}

// Only a landed creature has its contact looked at, so a bumper brushed in flight doesn't count.
// FindBumperUnder relies on the kind tested here when it casts the contact agent to IT_Bumper.
bool CreatureStates_G::StandsOnBumper() const
{
    const Agent_K* const agent = IsLanded() ? GetContactAgent() : nullptr;
    return agent && agent->Kind.Has(AgentKind::Bumper);
}

// A bumper is taken while another player sinks in or rises with it. Once that player is in
// BumpersJump his Bumper.Agent still points at it, but it is free for the next one.
bool CreatureStates_G::IsHeldByAnother(const IT_Bumper& bumper) const
{
    return std::ranges::any_of(Friends_G::GetPlayers(), [&](const Player_G* player) {
        const PlayerMove_G* const other = player->GetPlayerMover();
        return other && other != this && other->IsInStates(State::BumpersLink, State::BumpersEject) && other->Bumper.Agent.Get() == &bumper;
    });
}

// An immediate bumper takes him without a button. The others need Context and a mode other than
// Inactive. Down is read and not Pressed, so he may already hold the button as he lands.
IT_Bumper* CreatureStates_G::FindBumperUnder(const CreatureInput& input) const
{
    if (!IsPlayer() || !StandsOnBumper())
        return nullptr;
    auto* const bumper = static_cast<IT_Bumper*>(GetContactAgent());
    if (IsHeldByAnother(*bumper))
        return nullptr;
    const bool isAsked = bumper->GetMode() != BumperMode::Inactive && input[Button::Context].Down;
    return bumper->IsImmediate() || isAsked ? bumper : nullptr;
}

bool CreatureStates_G::LeaveIfOnBumper(const CreatureInput& input)
{
    IT_Bumper* const bumper = FindBumperUnder(input);
    // This must be stored before the state changes, because StateBumpersLink fetches it on entry
    // through StayWithBumper. When nothing is found the former bumper stays: StateBumpersJump asks
    // this while it still works with its own.
    if (bumper)
        Bumper.Agent = bumper;
    return LeaveIf(bumper, State::BumpersLink);
}

/// Null when the state has nothing more to do: it is left, or the bumper has gone.
IT_Bumper* CreatureStates_G::StayWithBumper()
{
    if (StateLeaving) {
        // Let go on each way out. BumpersEject and BumpersJump set it anew on entry.
        SuspendedNode = {};
        return nullptr;
    }
    IT_Bumper* const bumper = Bumper.Agent.Get();
    return LeaveIf(!bumper || !bumper->GetNode(), State::Wait) ? nullptr : bumper;
}

void CreatureStates_G::TrackBumperAnchor(bool takeSpeed)
{
    // The anchor starts as his own position and is then filled from the platform. The rotation is
    // fetched but not used: he follows the platform's place, not its tilt. Bumper.Agent must be
    // set, which callers make sure of through StayWithBumper.
    Vec3f anchor = GetPosition();
    Quat  rotation;
    Bumper.Agent->GetPlatformTransform(anchor, rotation);
    StartApproach(anchor, takeSpeed);
}

void CreatureStates_G::StateBumpersLink(float dt, const CreatureInput& input)
{
    IT_Bumper* const bumper = StayWithBumper();
    if (!bumper)
        return;
    if (StateEntered) {
        DownVector = -K_UpAxis;
        // This mode skips the sinking in and BumpersEject, so the launch that BumpersEject would
        // play has to be started here. The return keeps the rest of the entry, with its approach
        // and loading animation, from running.
        if (bumper->GetMode() == BumperMode::ImmediateNoLink) {
            bumper->PlayLaunch();
            return ChangeState(State::BumpersJump);
        }
        SuspendedNode = bumper->GetNode();
        TrackBumperAnchor(true);
        LeaveGround();
        PlayAnim(bumper->IsImmediate() ? Anim::BumperFlight : Anim::BumperLoad);
        bumper->PlayStart();
    }
    // The platform moves while it is pressed in, so its anchor is fetched again every frame. The
    // entry has set it once already, which gives this step a goal in the first frame.
    StepApproach(SettleTime);
    TrackBumperAnchor();

    const float loadTime = bumper->GetStartLength();
    const bool  isHeld   = bumper->GetMode() == BumperMode::Compression;
    // With a start length of 2 seconds, half a second of holding gives 0.25, and from 2 seconds on
    // it stays 1. A length of zero gives 1 at once and is never divided by.
    if (isHeld)
        Bumper.Compression = StateTime < loadTime ? StateTime / loadTime : 1;
    // In Compression mode letting go of the button sets him off, however briefly he held it. In
    // the other modes it is the end of the loading time.
    if (!LeaveIf(isHeld ? !input[Button::Context].Down : loadTime < StateTime, State::BumpersEject))
        LeaveIfCaughtByChaser();
}

void CreatureStates_G::StateBumpersEject(float dt, const CreatureInput& input)
{
    IT_Bumper* const bumper = StayWithBumper();
    if (!bumper)
        return;
    if (StateEntered) {
        SuspendedNode = bumper->GetNode();
        LeaveGround();
        SetVelocity({});
        PlayAnim(Anim::BumperEject);
        bumper->PlayLaunch();
    }
    // Here the anchor is fetched before the step, so he rises towards where the platform is in
    // this frame and not where it was in the last.
    TrackBumperAnchor();
    StepApproach(SettleTime);
    // The mark in the launch animation sets him free. Without one he would hang there for good, so
    // time is the second way out: a launch of 1 second lets him go after 1.5 at the latest.
    if (!LeaveIf(bumper->IsLaunchPastMark() || StateTime > bumper->GetLaunchLength() + ReleasePatience, State::BumpersJump))
        LeaveIfCaughtByChaser();
}

std::optional<Vec3f> CreatureStates_G::GetThrowTarget() const
{
    // The state has to be asked as well: leaving the jump doesn't clear Bumper.Agent, and an old
    // catapult would otherwise go on naming a target.
    const IT_Bumper* const bumper = IsInStates(State::BumpersLink, State::BumpersJump) ? Bumper.Agent.Get() : nullptr;
    return bumper && bumper->GetMode() == BumperMode::Catapult ? std::optional(bumper->GetDestinationPos()) : std::nullopt;
}

void CreatureStates_G::LaunchFromBumper(const IT_Bumper& bumper)
{
    if (bumper.GetMode() == BumperMode::Catapult) {
        if (IsPlayer())
            TriggerIngameDialog(TalkEvent::CatapultUse);
        const IT_Bumper::Throw& ejection = bumper.GetEjection();
        return LaunchJumpTo(bumper.GetDestinationPos(), ejection.Height, ejection.SpeedFactor * GetBaseSpeed());
    }
    // A compression of 0.25 gives a quarter of the height and length but half the speed. The root
    // fits free flight, where height grows with the square of the speed.
    const float strength = bumper.IsImmediate() ? 1 : K_MaxFloat(Bumper.Compression, LeastCompression);
    LaunchJump(GetParam(Tuning::BumperJumpHeight) * strength, GetParam(Tuning::BumperJumpLength) * strength,
               GetParam(Tuning::BumperJumpSpeed) * std::sqrt(strength) * GetBaseSpeed());
}

void CreatureStates_G::StateBumpersJump(float dt, const CreatureInput& input)
{
    // Cleared at both ends. A flag left from an earlier fall would drop SuspendedNode further down
    // in the very frame in which he is launched.
    if (StateLeaving || StateEntered)
        Descending = false;
    if (StateLeaving) {
        SniffOnPerch(false);
        // This has to come before StayWithBumper, which returns null in the leaving pass. Who
        // leaves in mid-air, caught or at a pole, isn't turned.
        if (const IT_Bumper* const left = Bumper.Agent.Get(); left && left->GetMode() == BumperMode::Catapult && IsLanded())
            TurnToWayOn();
    }
    const IT_Bumper* const bumper = StayWithBumper();
    if (!bumper)
        return;
    if (StateEntered) {
        LeaveGround();
        SetVelocity({});
        PlayAnim(Anim::BumperFlight);
        SuspendedNode = bumper->GetNode();
        JumpApexY     = Position.y;
        LaunchFromBumper(*bumper);
    }
    if (bumper->IsImmediate())  // it throws him up again and again
        SniffOnPerch(StartsSmellSearch(input));
    FollowApex();
    if (HasTakenOff())
        NoticeDescent();
    if (Descending)
        SuspendedNode = {};
    if (LeaveIf(TryGrabPole(input), State::PoleGrab))
        return;
    // Flights with a fixed goal, begun by LaunchJumpTo, pass true here and in StateBumpersCancel;
    // the free ones from LaunchJump pass false.
    StepJump(dt, bumper->GetMode() == BumperMode::Catapult);
    // A catapult has its landing place, and a ledge on the way would cut that flight short. Only a
    // player on a free throw may catch hold of one.
    if (PlayerMove_G* const player = AnimId == Anim::BumperFlight && bumper->GetMode() != BumperMode::Catapult ? AsPlayerMove() : nullptr)
        if (LeaveIf(player->ReachLedgeInThrow(), State::Climb))
            return;

    // The animation tells flight from landing: BumperFlight until he touches down, BumperLand
    // after it. Only then can he go on to a bumper, a jump or a run. The touch counts only after
    // HasTakenOff, since he starts out standing on the bumper.
    if (AnimId != Anim::BumperFlight) {
        if (LeaveIfOnBumper(input) || LeaveIf(WantsJump(input), State::Jump) || LeaveIf(MoveVector.GetNorm() > 0, State::Run))
            return;
        SetVelocity({});
        if (LeaveIf(HasAnimPlayedOut(Anim::BumperLand), State::Wait))
            return;
    } else if (HasTakenOff() && IsLanded()) {
        if (LeaveIf(bumper->IsImmediate() && IsHardLanding(), State::ImpactFall))
            return;
        PlayLandingSounds();
        PlayAnim(Anim::BumperLand);
    }
    LeaveIfCaughtByChaser();
}

void CreatureStates_G::StateBumpersCancel(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        Descending = false;
        return;
    }
    if (StateEntered) {
        IT_Bumper* const bumper = Bumper.Agent.Get();
        // Without a bumper, or without a target for the way off, there is no flight to begin, and
        // he just stands.
        if (LeaveIf(!bumper || !bumper->GetCancel().Target, State::Wait))
            return;
        Descending = false;
        LeaveGround();
        SetVelocity({});
        bumper->QueueIdle();
        PlayAnim(Anim::BumperCancel);
        const IT_Bumper::Throw& cancel = bumper->GetCancel();
        // The target's position is read once, at the launch. If it moves later, the flight doesn't
        // follow.
        LaunchJumpTo(cancel.Target->GetWorldPosition(), cancel.Height, cancel.SpeedFactor * GetBaseSpeed());
    }
    StepJump(dt, true);

    if (AnimId != Anim::BumperCancel) {
        if (LeaveIfOnBumper(input))
            return;
        SetVelocity({});
        if (LeaveIf(HasAnimPlayedOut(Anim::BumperCancelLand), State::Wait))
            return;
    } else if (HasTakenOff() && IsLanded()) {
        PlayAnim(Anim::BumperCancelLand);
    }
    if (HasTakenOff())
        NoticeDescent();
    LeaveIfCaughtByChaser();
}
