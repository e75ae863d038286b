/*
 * Builds the barn level's tasks, each a Task value that says how to reach the starting position
 * and how a skilled player goes on from there. Begin skips to a place with the earlier missions
 * listed, then waits for the task's own mission or begins its mini game, so the skill has a
 * mission to play. Learn hands out a new skill at each call, and a skill is called step after step
 * with the pilot.
 */
#include "game/Mastery/Tasks.h"

#include "Creatures/EnemyDummyGen.h"
#include "Levels/Barn/BarnPlan.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Kitchen.h"
#include "game/Pilot/Missions.h"
#include "game/Playthrough/Errands.h"
#include "game/Playthrough/Walkthrough.h"

using namespace barn;

namespace {

constexpr char Barn[] = "PlayLevel MB P_PAKO";

/// One after the other, but first who comes at him; and in a curve at who spits. He lets go while it reels.
Task::Skill StrikeVermin()
{
    constexpr float near = 0.9f, aside = 0.8f;

    // The flag lives in the closure and so outlasts a step. Both loops below pass the same one to
    // GoFor.
    return [isPressed = false](Pilot& pilot) mutable {
        if (!pilot.HasHero())
            return pilot.GetPad().Rest();
        // The order of the list decides here, not the distance: a BALE_FROG at 0.8 is taken before
        // a TOAD at 0.3.
        for (const char* vermin : { "BALE_FROG", "FROG", "BEETLE", "TOAD" })
            if (const CreaturesMove_G* const foe = FindCreature(pilot, vermin);
                foe && !GetSpawnPoint(pilot, vermin).IsBeaten() && pilot.GetDistanceTo(foe->GetPosition()) < near)
                return GoFor(pilot, vermin, isPressed);
        const CreaturesMove_G* const toad = FindCreature(pilot, "TOAD");
        // Reached only if nothing unbeaten is within 0.9, so a toad close by is struck and not
        // circled.
        if (toad && toad->GetState() == State::AttackThrow && !GetSpawnPoint(pilot, "TOAD").IsBeaten()) {
            const Vec3f way = FlatDirection(toad->GetPosition() - pilot.GetPosition());
            // With way of length 1, the 0.8 across it turns him about 39 degrees off the straight
            // line, and Normalize brings the length back from 1.28 to 1.
            return pilot.Steer((way + way.Cross(K_UpAxis) * aside).Normalize());
        }
        // Now without a limit of distance, in another order, and asking for IsFinished instead of
        // IsBeaten.
        for (const char* vermin : { "BEETLE", "FROG", "TOAD", "BALE_FROG" })
            if (FindCreature(pilot, vermin) && !GetSpawnPoint(pilot, vermin).IsFinished())
                return GoFor(pilot, vermin, isPressed);
        pilot.GetPad().Rest();
    };
}

}  // namespace

Task Vermin()
{
    return { .Name    = "Vermin",
             .Mission = "MISSION_SWITCH1",
             .Play    = Barn,
             .Begin =
                 [](Pilot& pilot) {
                     SkipTo(pilot, ThreshingFloor + Vec3f{ 0, 0, 0.6f }, { "MISSION_TUTORIAL5" });
                     AwaitMission(pilot, "MISSION_SWITCH1");
                 },
             .Learn = StrikeVermin };
}

Task RamsPen()
{
    return { .Name    = "RamsPen",
             .Mission = "MISSION_SWITCH2",
             .Play    = Barn,
             .Begin =
                 [](Pilot& pilot) {
                     SkipTo(pilot, ThreshingFloor, { "MISSION_TUTORIAL5", "MISSION_SWITCH1" });
                     AwaitMission(pilot, "MISSION_SWITCH2");
                 },
             .Learn = [] { return LureTup; } };
}

Task OilPress()
{
    // Static, so that the lambda in Begin can use it without a capture.
    static constexpr char press[] = "MISSION_CONTROLPANEL1";

    // Copies of the skill share one SkilledHands through the pointer, while each call of Learn
    // makes new ones.
    return { .Name    = "OilPress",
             .Mission = press,
             .Play    = Barn,
             .Begin =
                 [](Pilot& pilot) {
                     SkipTo(pilot, Press - Vec3f{ 0.6f, 0, 0 },
                            { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2", "MISSION_SWITCH3" });
                     BeginMiniGame(pilot, press);
                 },
             .Learn = [] { return [hands = std::make_shared<SkilledHands>()](Pilot& pilot) { hands->Step(pilot); }; } };
}
