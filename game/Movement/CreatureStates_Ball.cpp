// Walking on a ball. The ball rolls by what the player wants, and carries him along; these states keep his feet busy.
//
//   a jump or a fall -> LandBall -> LandBallEnd -> BallWalking -> Jump

#include "Movement/CreatureStates_G.h"

#include "Flow/ScriptManager_G.h"
#include "Movement/Grip.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Objects/IT_BallWalk_G.h"

namespace {

/// In eighths of a turn from where he faces to where it rolls. None while it doesn't.
std::optional<int> GetBallWalkSector(const Vec3f& facing, const Vec3f& velocity)
{
    constexpr float leastSpeed = 0.1f, fullTurn = 6.28f, sectorsPerRadian = 1.2738853f;
    constexpr int   sectors = 8;

    // A ball that only falls or bounces passes the speed test but has no horizontal course, so the
    // yaw would mean nothing; hence the two flat checks.
    if (velocity.GetNorm() < leastSpeed || velocity.GetNormXZ() < K_Epsilon || facing.GetNormXZ() < K_Epsilon)
        return {};
    const float angle = -YawBetween(facing, velocity);
    // Adding a half before the cut centres each sector on its direction, and the remainder folds
    // the last half sector back onto 0. An angle of -0.8 becomes 5.48, scales to 6.98 and gives
    // sector 7; -0.1 becomes 6.18, scales to 7.87, rounds to 8 and so gives 0.
    return static_cast<int>((angle < 0 ? fullTurn + angle : angle) * sectorsPerRadian + 0.5f) % sectors;
}

void PlayBallWalkAnim(CreaturesMove_G& mover, IT_BallWalkMove_G& ball)
{
    constexpr float leastSpeed = 0.1f, slowestPace = 0.2f, blend = 0.2f;

    if (ball.GetRollSpeed() <= leastSpeed) {
        mover.PlayAnimIfNew(Anim::BallWait);
        return;
    }
    // Without a sector the animation that is playing goes on, and only its speed is adjusted
    // below.
    if (const std::optional<int> sector = GetBallWalkSector(mover.GetForward(), ball.GetVelocity()))
        mover.PlayAnimKeepTime(static_cast<Anim::Id>(Anim::BallWalk0 + *sector), blend);
    // The floor keeps the feet moving on a slow ball: rolling at 0.15 still plays at 0.2.
    mover.SetAnimSpeed(K_MaxFloat(ball.GetRollSpeed(), slowestPace));
}

}  // namespace

bool CreatureStates_G::FindBallToLand()
{
    constexpr float timeToGetAway = 1;

    PlayerMove_G* const player = AsPlayerMove();
    if (!player) {
        SuspendedNode = {};
        return false;
    }
    // For a second after walking on a ball none is caught, or a jump off it would land him
    // straight back on it. A negative time doesn't hold him up.
    if (const float since = GetTimeSinceState(State::BallWalking); since >= 0 && since < timeToGetAway)
        return false;
    // The first ball in the list that he can mount wins, not the nearest.
    for (const IT_BallWalk_G* const ball : IT_BallWalk_G::GetAll()) {
        if (ball->CanMount(Position, Grips[Reachable::Ball].Reach)) {
            player->BallHandle = ball->GetMover();
            return true;
        }
    }
    return false;
}

void CreatureStates_G::HoldOnToBall(const IT_BallWalkMove_G& ball)
{
    SuspendedNode = ball.GetNodeHandle();
    SetFlag(MoverFlag::StepsDown, false);
}

void CreatureStates_G::StandOnBall(const IT_BallWalkMove_G& ball)
{
    HoldOnToBall(ball);
    AlignAlways = true;
    CreatureNode->Flags.Clear(NodeFlag::InQueries);
}

/// Null when the state has nothing more to do: it is left, or the ball has gone.
IT_BallWalkMove_G* CreatureStates_G::StayOnBall()
{
    // Fetched before the leaving branch, which needs it to dismount.
    IT_BallWalkMove_G* const ball = GetRiddenBall();
    if (StateLeaving) {
        SuspendedNode = {};
        AlignAlways   = false;
        // He may leave before he has mounted, as from LandBall, so a ball with another rider is
        // left alone. Leaving LandBallEnd dismounts too, which is why BallWalking mounts again on
        // entry.
        if (ball && ball->GetRider() == this)
            ball->Dismount();
        return nullptr;
    }
    LeaveIf(!ball, State::Wait);
    return ball;
}

// ---- The states ----------------------------------------------------------------------------------------------------

void CreatureStates_G::StateLandBall(float, const CreatureInput&)
{
    const IT_BallWalkMove_G* const ball = StayOnBall();
    if (!ball)
        return;
    if (StateEntered) {
        PlaySound(Sound::Hop);
        ResetStateDefaults();
        PlayAnim(Anim::BallHop);
        StartRopeArc(ball->GetRiderPoint());
    }
    // The end of the arc is given anew each frame, because the ball can roll on while he is in the
    // air.
    StepRopeArc(ball->GetRiderPoint());
    HoldOnToBall(*ball);
    if (!LeaveIf(IsHurtByContact(), State::Impact))
        LeaveIf(IsApproachOver(), State::LandBallEnd);
}

void CreatureStates_G::StateLandBallEnd(float, const CreatureInput&)
{
    IT_BallWalkMove_G* const ball = StayOnBall();
    if (!ball)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        PlaySound(Sound::Land);
        AnimEnd = PlayAnimOnce(Anim::BallLand);
        ball->Mount(*this);
    }
    TeleportAndHold(ball->GetRiderPoint());
    StandOnBall(*ball);
    if (LeaveIf(IsHurtByContact(), State::Impact))
        return;
    SetHeading(GetForward());
    LeaveIf(StateTime > AnimEnd, State::BallWalking);
}

void CreatureStates_G::StateBallWalking(float, const CreatureInput& input)
{
    constexpr float firmStickSq = 0.5f;

    // Has to come before StayOnBall, which returns null on leaving and so ends the function.
    if (StateLeaving)
        SniffOnPerch(false);
    IT_BallWalkMove_G* const ball = StayOnBall();
    if (!ball)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        SniffsOnPerch = false;
        PlayAnim(Anim::BallWait);
        ball->Mount(*this);
    }
    // With several players neither a jump nor a hurt ends this state from here; it then lasts
    // until the ball is gone or something else changes the state.
    if (ScriptMgr().GetNbPlayers() <= 1 && (LeaveIf(WantsJump(input), State::Jump) || LeaveIf(IsHurtByContact(), State::Impact)))
        return;

    // Up points from the centre of the ball through his feet, so he leans with his place on it.
    SetUpAxis((ball->GetRiderPoint() - ball->GetCentre()).Normalize());
    StandOnBall(*ball);
    SniffOnPerch(StartsSmellSearch(input));
    if (input[Button::Dash].Pressed)
        ball->StartDash();
    // The limit is on the squared length: the stick steers from about 0.71 on, and below that he
    // keeps facing as he does.
    SetHeading(MoveVector.GetNorm2() > firmStickSq ? MoveVector : GetForward());
    PlayBallWalkAnim(*this, *ball);
}
