/*
 * Lifts, carries, sets down and floats with loads by working the pilot's stick and buttons, and
 * reads the hero's movement state to tell when a step is done. PickUp comes before CarryTo, which
 * waits for a standing state with a load and then ends through PutDown.
 */
#include "game/Pilot/Carrying.h"

#include "Movement/CreaturesMove_G.h"
#include "game/Pilot/Menus.h"

namespace {

constexpr float ArmsLength = 0.24f, TossLength = 0.2f;

bool StandsWithLoad(const Pilot& pilot)
{
    return pilot.GetState() == State::CarryWait || pilot.GetState() == State::CarryHide;
}

}  // namespace

void PickUp(Pilot& pilot, const Goal& thing)
{
    pilot.WalkTo(thing, ArmsLength);
    pilot.Press(Key::Context);
    constexpr float toldBy = 0.1f;  // what it is good for
    // Presses A only on checks where a dialog listens. The lift counts as done once IsHeld is
    // false as well, so a message that still holds the game keeps this going.
    const auto      readOn = [&] { IsDialogListening() ? pilot.Press(Key::A) : void(); };
    pilot.Until(
        "lift it", [&] { return StandsWithLoad(pilot) && pilot.GetMover().GetStateTime() > toldBy && !gData.Cons->IsHeld(); }, 5, readOn);
}

void PutDown(Pilot& pilot)
{
    pilot.Steer({});
    pilot.Press(Key::Fight);
    pilot.WaitFor(State::Wait, 4);
}

void CarryTo(Pilot& pilot, const Goal& place)
{
    pilot.WalkTo(place, TossLength);
    pilot.Until("stand", [&] { return StandsWithLoad(pilot); });
    PutDown(pilot);
}

void FlyTo(Pilot& pilot, const Goal& goal)
{
    // Full stick down to half a unit from the goal, then in proportion: 0.2 away gives 0.4.
    const auto steer = [&] { pilot.SteerTo(goal, std::min(2 * pilot.GetDistanceTo(goal), 1.0f)); };
    pilot.Until(
        "take off", [&] { return pilot.GetState() == State::Fly; }, 10, [&] { pilot.SteerTo(goal); });
    pilot.Until(
        "come down", [&] { return pilot.GetState() != State::Fly; }, 40, steer);
    pilot.Steer({});
    pilot.WaitFor(State::Wait);
}
