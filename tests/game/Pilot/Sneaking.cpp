/*
 * Brings the hero past guards who can catch him. SneakTo holds the others together: it steers at
 * the goal frame by frame, and once IsCaught says yes it leaves him to ShakeFree and then sets out
 * again. WaitUntilUnwatched stands apart and only picks the moment to go.
 */
#include "game/Pilot/Sneaking.h"

#include "Creatures/Sight.h"
#include "Scene/Node_K.h"

bool IsCaught(const Pilot& pilot)
{
    return pilot.GetState() == State::SeenByHuman || pilot.GetState() == State::CaughtByHuman;
}

void ShakeFree(Pilot& pilot)
{
    constexpr float swingsPerSecond = 8;

    // The time in eighths of a second, cut to a whole number, chooses the side: at 0.10 s it is 0
    // and the stick goes left, at 0.13 s it is 1 and it goes right.
    const auto swing = [&] { pilot.GetPad().SetStick(static_cast<int>(pilot.GetTime() * swingsPerSecond) % 2 ? 1 : -1, 0); };
    pilot.Steer({});
    pilot.WaitFor(State::CaughtByHuman, 5);
    pilot.Until(
        "shake himself free", [&] { return !IsCaught(pilot); }, 5, swing);
    pilot.Steer({});
    pilot.Until("find his feet", [&] { return pilot.GetState() == State::Wait && pilot.IsOnGround(); });
}

void WaitUntilUnwatched(Pilot& pilot, const std::string& guard, const Goal& goal)
{
    constexpr float anyRange = 100, aside = 0.4f;  // a cosine

    const auto looksAway = [&] {
        const Node_K* const       node = pilot.Find(guard);
        const std::optional<Gaze> gaze = node ? FindGaze(*node) : std::nullopt;
        const Vec3f               here = pilot.GetPosition(), there = pilot.Locate(goal);
        // Both ends of the way and its middle must be out of sight. A guard who isn't found, or
        // has no gaze, doesn't count as looking away.
        return gaze && std::ranges::all_of(std::array{ here, (here + there) / 2, there }, [&](const Vec3f& point) {
                   return GuardViewCosine(point, node->GetWorldPosition(), gaze->Direction, anyRange) < aside;
               });
    };
    pilot.Steer({});
    pilot.Until(
        "see " + guard + " look his way", [&] { return !looksAway(); }, 30);
    pilot.Until("see " + guard + " look away", looksAway, 30);
}

void SneakTo(Pilot& pilot, const Goal& goal, float within)
{
    constexpr int mostCatches = 3;

    // The count includes mostCatches, so he has four tries, and is shaken free after the last too.
    for (int catches = 0; catches <= mostCatches; ++catches) {
        pilot.Until(
            "sneak on", [&] { return IsCaught(pilot) || pilot.GetDistanceTo(goal) < 2 * within; }, 30, [&] { pilot.SteerTo(goal); });
        if (!IsCaught(pilot))
            return pilot.WalkTo(goal, within);
        ShakeFree(pilot);
    }
    pilot.GiveUp("get past the guards");
}
