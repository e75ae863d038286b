/*
 * Rides rafts and balls with the same pad as on foot. Getting on or off by a jump towards
 * something goes through JumpUntil, which steers until the wanted state comes; the paddling and
 * rolling functions steer anew before each frame. They let go of the stick and both buttons once
 * they have arrived.
 */
#include "game/Pilot/Riding.h"

#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"

namespace {

constexpr float Patience = 60;

/// Down and up again, four times a second.
void Stroke(Pilot& pilot)
{
    // The button changes each eighth of a second: at 0.3 s the count is 2 and it is down, at 0.4 s
    // it is 3 and it is up.
    static_cast<int>(pilot.GetTime() * 8) % 2 == 0 ? pilot.Hold(Key::Context) : pilot.Release(Key::Context);
}

void LetGo(Pilot& pilot)
{
    pilot.Steer({});
    pilot.Release(Key::Context);
    pilot.Release(Key::Jump);
}

void JumpUntil(Pilot& pilot, const Goal& goal, State state, const std::string& what)
{
    pilot.SteerTo(goal);
    pilot.Press(Key::Jump);
    pilot.Until(
        what, [&] { return pilot.GetState() == state; }, 5,
        [&] {
            // Right above the goal the stick is let go, as the direction to it would flip from
            // frame to frame.
            pilot.SteerTo(goal, pilot.GetDistanceTo(goal) > 0.05f ? 1 : 0);
            pilot.GetPad().Hold(Key::Jump, pilot.GetState() == State::NearFall);  // once more, from the brink
        });
    LetGo(pilot);
}

}  // namespace

void BoardRaft(Pilot& pilot, const Goal& raft)
{
    JumpUntil(pilot, raft, State::Raft, "board the raft");
    pilot.Wait(0.3f);
}

void PaddleTo(Pilot& pilot, const Goal& goal, bool hard, float within)
{
    pilot.Until(
        "paddle there", [&] { return pilot.GetDistanceTo(goal) < within; }, Patience,
        [&] {
            pilot.SteerTo(goal);
            if (hard)
                Stroke(pilot);
        });
    LetGo(pilot);
}

void PaddleAlong(Pilot& pilot, const std::vector<Vec3f>& way, const Pilot::Condition& isEnough, bool hard)
{
    constexpr float lookAhead = 1;

    size_t next = 0;
    pilot.Until("paddle down the beck", isEnough, 2 * Patience, [&] {
        // Moves on by one place at most per frame, once he is within 1 of it, so he turns before
        // he reaches it. The last place stays the goal until the condition holds. The way must
        // hold at least one place.
        next += next + 1 < way.size() && pilot.GetDistanceTo(way[next]) < lookAhead;
        pilot.SteerTo(way[next]);
        if (hard)
            Stroke(pilot);
    });
    LetGo(pilot);
}

void LeaveRaftFor(Pilot& pilot, const Goal& goal)
{
    JumpUntil(pilot, goal, State::Wait, "jump ashore");
}

void MountBall(Pilot& pilot, const Goal& ball)
{
    constexpr float runUp = 0.45f;

    // Leaves the stick pushed, so the jump starts at a run from 0.45 away.
    pilot.RunThrough(ball, runUp);
    JumpUntil(pilot, ball, State::BallWalking, "get onto the ball");
}

void RollTo(Pilot& pilot, const Goal& goal, float within)
{
    // He leans against what the ball does by itself.
    constexpr float foresight = 0.8f;

    Vec3f last = pilot.GetPosition();
    pilot.Until(
        "roll there", [&] { return pilot.GetDistanceTo(goal) < within; }, Patience,
        [&] {
            // Speed is taken from how far he came in the last frame. The first time both positions
            // are the same, and it is 0.
            const Vec3f velocity = (pilot.GetPosition() - std::exchange(last, pilot.GetPosition())) / pilot.GetStep();
            const Vec3f way      = FlatDirection(pilot.Locate(goal) - pilot.GetPosition());
            // Only the part of the speed across the way is countered: a sideways drift of 0.5
            // makes him lean 0.4 to the other side for each 1 of the way ahead.
            pilot.Steer(FlatDirection(way - velocity.ProjectOnPlane(way) * foresight));
        });
    LetGo(pilot);
}

void LeaveBall(Pilot& pilot, const Vec3f& direction)
{
    pilot.Press(Key::Jump);
    // Coming down on the ball again doesn't count as landed.
    pilot.Until(
        "land", [&] { return pilot.IsOnGround() && !pilot.GetMover().IsOnBall(); }, 5, [&] { pilot.Steer(direction); });
    LetGo(pilot);
    pilot.WaitFor(State::Wait);
}
