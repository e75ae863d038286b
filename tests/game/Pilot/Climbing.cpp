/*
 * Moves the hero over ropes, poles, walls, ledges, springs and slides by steering until his
 * movement state shows that a stage is over, then starting the next. The stages depend on their
 * order, since a button pressed in the wrong state does something else or nothing. Each function
 * starts from wherever the hero is, and the stick or pad is let go before it returns. GetLeftovers
 * stands apart: it presses nothing and only reads what earlier moves have left set on the hero.
 */
#include "game/Pilot/Climbing.h"

#include "Movement/CreaturesMove_G.h"
#include "Scene/Node_K.h"

namespace {

// Poles and walls count by state alone, so a hero who is already getting up over the top of a wall
// is no longer held by it.
bool IsHeld(const CreaturesMove_G& hero)
{
    return hero.IsHangingOnRope() || hero.IsOnJumpPoint() || hero.GetState() == State::PoleLoop || hero.GetState() == State::WallClimbWait
        || hero.GetState() == State::WallClimbMove;
}

void SteerOver(Pilot& pilot, const Goal& goal)
{
    constexpr float easeFrom = 0.12f;
    // Full stick until 0.12 from the goal, then weaker, so that he does not fly past it: 0.03 away
    // gives 0.25.
    pilot.SteerTo(goal, std::min(pilot.GetDistanceTo(goal) / easeFrom, 1.0f));
}

/// A pole wants a fresh press. On the ground that would be a punch.
void Snatch(Pilot& pilot)
{
    constexpr float beat = 0.1f, pressed = 0.06f;  // of three frames at 30 a second, one must see the button up
    // The time within the beat decides: at 1.23 s the remainder is 0.03 and the button is down, at
    // 1.28 s it is 0.08 and the button is up.
    pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), beat) < pressed);
}

void RunUpToWall(Pilot& pilot, const Goal& goal)
{
    pilot.Until(
        "come to the wall", [&] { return pilot.GetMover().HasFlag(MoverFlag::TouchedWall); }, 10, [&] { pilot.SteerTo(goal, 0.6f); });
}

}  // namespace

void JumpOnto(Pilot& pilot, const Goal& goal)
{
    constexpr float clearOfStart = 0.24f;  // nearer, he would catch what he has just left

    const CreaturesMove_G& hero     = pilot.GetMover();
    const Vec3f            start    = pilot.GetPosition();
    // From the ground this is 0, so snatching starts with the first movement; from a hold it waits
    // until he is 0.24 away.
    const float            keepAway = IsHeld(hero) ? clearOfStart : 0;
    pilot.Hold(Key::Jump);
    pilot.Until(
        "take off", [&] { return hero.IsJumping(); }, 1, [&] { pilot.SteerTo(goal); });
    // Also ends when the jump is over without a catch. The wait for IsHeld further down is what
    // tells a hold from a miss.
    pilot.Until(
        "catch hold", [&] { return !hero.IsJumping() || hero.IsOnPole(); }, 2,
        [&] {
            SteerOver(pilot, goal);
            if (Vec3f::Distance(pilot.GetPosition(), start) > keepAway)
                Snatch(pilot);
        });
    pilot.GetPad().Rest();
    pilot.Until(
        "hold on", [&] { return IsHeld(hero); }, 2);
    pilot.RunFrame();
}

void BalanceTo(Pilot& pilot, const Goal& goal, float within)
{
    constexpr float correction = 0.5f, straight = 0.12f;

    const CreaturesMove_G& hero = pilot.GetMover();
    // Losing the rope object means that he has stepped off, which ends the walk just as reaching
    // the goal does.
    pilot.Until(
        "balance to the goal", [&] { return pilot.GetDistanceTo(goal) < within || !hero.GetRopeObject(); }, 30,
        [&] {
            const Vec3f way  = pilot.Locate(goal) - pilot.GetPosition();
            // Taking out the upward part and the part along his facing leaves only the sideways
            // tilt. Up to 0.12 it is ignored; beyond that the stick gets a push of 0.5 against it,
            // however large it is. Facing +z with a lean of 0.3 towards +x, he steers (-0.5, 0,
            // 1), which normalizes to about (-0.45, 0, 0.89).
            const Vec3f lean = hero.AlignAxis.ProjectOnPlane(K_UpAxis).ProjectOnPlane(hero.GetForwardXZ());
            const Vec3f on   = way.DotProduct(hero.GetForwardXZ()) > 0 ? hero.GetForwardXZ() : -hero.GetForwardXZ();
            pilot.Steer(lean.GetNorm() > straight ? (on - lean * (correction / lean.GetNorm())).Normalize() : on);
        });
    pilot.Steer({});
    // Passes at once while he is still on the rope; it only waits for the ground when he has
    // stepped off.
    pilot.Until(
        "stand", [&] { return hero.GetRopeObject() || pilot.IsOnGround(); }, 3);
}

void SwingTo(Pilot& pilot, const Goal& goal)
{
    const CreaturesMove_G& hero      = pilot.GetMover();
    const auto             facesGoal = [&] { return (pilot.Locate(goal) - pilot.GetPosition()).DotProduct(hero.GetForwardXZ()) > 0; };
    // Both must hold before the jump: he has to be settled in the pole's loop, and the goal has to
    // lie in the half in front of him, because he leaves the pole the way he faces.
    pilot.Until(
        "turn on the pole", [&] { return hero.GetState() == State::PoleLoop && facesGoal(); }, 4, [&] { pilot.SteerTo(goal); });
    pilot.Steer({});
    pilot.Press(Key::Jump);
    pilot.WaitFor(State::PoleJump, 2);

    const Vec3f     start = pilot.GetPosition();
    constexpr float clear = 0.3f, aboutToLand = 0.15f;
    // PoleGrab counts as still under way, so this ends once he has settled on the next pole or
    // come out of the jump some other way.
    pilot.Until(
        "come off the pole", [&] { return hero.GetState() != State::PoleJump && hero.GetState() != State::PoleGrab; }, 4,
        [&] {
            // The distance is compared squared, 0.09 for 0.3. Snatching waits until the old pole
            // is out of reach, and is not started near the ground, where the press would be a
            // punch.
            if (Vec3f::GetDist2XZ(pilot.GetPosition(), start) > clear * clear && hero.GroundHeight > aboutToLand)
                Snatch(pilot);
        });
    pilot.GetPad().Rest();
}

std::string GetLeftovers(const Pilot& pilot)
{
    const CreaturesMove_G& hero = pilot.GetMover();

    // Each condition is true when something is left over, so flags that a free hero has set are
    // negated. A changed gravity counts only while GravityRestore is off and the down vector is
    // off the vertical: a y of -0.95 is reported, -1 is not.
    const std::pair<bool, const char*> signs[] = {
        { hero.GetRopeObject(), "a rope" },
        { bool(hero.Perch.Point), "a perch" },
        { hero.GetCarried(), "a load" },
        { hero.SuspendedNode.IsValid(), "something to pass through" },
        { hero.AlignAlways || hero.AlignOnGround || hero.Rope.KeepsNormal, "a tilt" },
        { !hero.GravityRestore && hero.DownVector.y > -0.99f, "a gravity of his own" },
        { hero.GetBlockCosine() != CreaturesMove_G::UsualBlockCosine, "a slider's walls" },
        { !hero.HasFlag(MoverFlag::SweepsWorld) || !hero.HasFlag(MoverFlag::SweepsLodShapes), "a way through walls" },
        { !hero.GetNode()->Flags.Has(NodeFlag::InQueries), "a body that nothing meets" },
    };
    std::string leftovers;
    for (const auto& [isThere, what] : signs)
        if (isThere)
            leftovers += (leftovers.empty() ? "" : ", ") + std::string(what);
    return leftovers;
}

void ClimbLedgeTo(Pilot& pilot, const Goal& goal)
{
    RunUpToWall(pilot, goal);
    // The first press leaves the ground, the second is the jump in the air.
    pilot.Press(Key::Jump, 0.1f);
    pilot.Press(Key::Jump);
    // Lets him land on top without grabbing the edge. The goal has to be at the height of the
    // ledge, as he may be at most 0.05 below it.
    const auto isUp = [&] { return pilot.IsOnGround() && pilot.GetPosition().y > pilot.Locate(goal).y - 0.05f; };
    pilot.Until(
        "catch the ledge", [&] { return pilot.GetState() == State::Grab || isUp(); }, 2, [&] { pilot.SteerTo(goal, 0.6f); });
    pilot.Steer({});
    pilot.WaitFor(State::Wait, 3);
}

void ClimbWallTo(Pilot& pilot, const Goal& goal)
{
    RunUpToWall(pilot, goal);
    pilot.Steer({});
    // Held until he clings to the wall, since the state may come some frames after the press.
    pilot.Hold(Key::Context);
    pilot.WaitFor(State::WallClimbWait, 2);
    pilot.Release(Key::Context);
    // Straight up on the stick: from here on the goal plays no part, it only gave the direction of
    // the run.
    pilot.GetPad().SetStick(0, 1);
    pilot.WaitFor(State::WallClimbGetUp, 20);
    pilot.Steer({});
    pilot.WaitFor(State::Wait, 2);
}

void SpringTo(Pilot& pilot, const Goal& spring, const Goal& goal)
{
    constexpr float fullyLoaded = 0.75f;  // seconds

    const CreaturesMove_G& hero = pilot.GetMover();
    pilot.Hold(Key::Jump);
    pilot.Until(
        "take off", [&] { return hero.IsJumping(); }, 1, [&] { SteerOver(pilot, spring); });
    // Jump is still down from the take off; both buttons stay down until the spring is loaded, and
    // letting go is what releases it.
    pilot.Hold(Key::Context);
    pilot.Until(
        "get onto the spring", [&] { return hero.IsOnBumper(); }, 2, [&] { SteerOver(pilot, spring); });
    pilot.Steer({});
    pilot.Until("load it", [&] { return hero.GetState() != State::BumpersLink || hero.GetStateTime() > fullyLoaded; });
    pilot.GetPad().Rest();
    // Rising and off the ground are both asked for, or the wait for the ground below could pass
    // before he has left the spring.
    pilot.Until(
        "be thrown", [&] { return hero.GetState() == State::BumpersJump && hero.Heading.y > 0 && !pilot.IsOnGround(); }, 2);
    pilot.Until(
        "come down", [&] { return pilot.IsOnGround(); }, 10, [&] { SteerOver(pilot, goal); });
    pilot.Steer({});
}

void GlideTo(Pilot& pilot, const Goal& goal, float within)
{
    const auto steer = [&] { pilot.SteerTo(goal); };
    pilot.Until(
        "get onto the slide", [&] { return pilot.GetMover().IsGliding(); }, 10, steer);
    // The slide may end short of the goal, and that counts as done too.
    pilot.Until(
        "glide to the goal", [&] { return pilot.GetDistanceTo(goal) < within || !pilot.GetMover().IsGliding(); }, 60, steer);
    pilot.Steer({});
}
