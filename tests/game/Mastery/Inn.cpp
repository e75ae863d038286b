/*
 * Builds two tasks of the inn level: a flight along corners and a climb with a load. Both begin by
 * marking the earlier missions as won, up to their own, and skipping to the place where it starts.
 * The flight is a small class that remembers its stage, its next corner and its last position from
 * step to step; the same class serves the careful and the daring player. The climb works out its
 * place anew at each step and remembers only when a hint came up.
 */
#include "game/Mastery/Tasks.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Levels/Inn/InnPlan.h"
#include "Missions/MissionTemplate_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Missions.h"
#include "game/Playthrough/Errands.h"
#include "game/Playthrough/Walkthrough.h"

using namespace Inn;

namespace {

constexpr char Chase[] = "MISSION_CHASE2", Beacon[] = "MISSION_SWITCH1";

/// As if the story had just come so far.
void WinAllBefore(Pilot& pilot, const char* mission, const Vec3f& place)
{
    WaitForControl(pilot, 40);
    // In the order of the story, as the loop stops at the mission asked for and leaves it unwon.
    // For Chase the three cooking missions are won, for Beacon also Chase. A name that isn't in
    // the list would win all five.
    for (const char* step : { "MISSION_COOKINGSOUPYESNO1", "MISSION_COOKINGMORVENTI1", "MISSION_MORVENTIMAKING1", Chase, Beacon }) {
        // The view makes this a comparison of the text, not of two pointers.
        if (step == std::string_view(mission))
            break;
        GetRecord(step).SetWon(true);
    }
    // Both checks come after the records are set, or they would run on the old state.
    pilot.Command("CheckUnlock");
    pilot.Command("CheckAutoStart");
    SkipTo(pilot, place);
}

/// Corner after corner. Where he is put back, he goes on from there.
class Fleeing {
public:
    explicit Fleeing(bool dares) : Dares(dares) {}

    void operator()(Pilot& pilot)
    {
        const MissionTemplate_G* const chase = FindMission(Chase);
        Vec3f                          end;
        if (!pilot.HasHero() || !chase || !chase->GetSmellTarget(end))
            return pilot.GetPad().Rest();
        // The stage whose last corner lies nearest to where the chase now leads. There must be at
        // least one stage, and each needs two corners or more, since the leg from the first to the
        // second is read below.
        const std::vector<Vec3f>& stage =
            *std::ranges::min_element(Stages, {}, [&](const std::vector<Vec3f>& one) { return Vec3f::Distance(one.back(), end); });
        // At still holds the position of the step before. More than 0.6 in a single step is no
        // running: he was put back, and starts at the first leg again. The exchange stands on the
        // left so that Last is renewed at each step.
        if (std::exchange(Last, &stage) != &stage || pilot.GetDistanceTo(At) > leap)
            Next = 1;
        // Here At becomes the present position, and the old one is compared with it. With a step
        // of 0.02, less than 0.01 covered counts as held up.
        const bool  isHeldUp = Vec3f::Distance(std::exchange(At, pilot.GetPosition()), pilot.GetPosition()) < slow * pilot.GetStep();
        const Vec3f way      = FlatDirection(stage[Next] - stage[Next - 1]);
        // Measured along the leg: the corner is done when he is 0.3 short of it, or 0.7 if he
        // dares and no treacle lies near. The last corner is never passed, so Next stays a valid
        // index.
        if (Next + 1 < stage.size()
            && (At - stage[Next]).DotProduct(way) > (Dares && !IsBesideTreacle(stage[Next]) ? -cutsMore : -cutsCorners))
            ++Next;
        // At the last corner he aims 0.4 past it, so that he doesn't slow down or stop short of
        // the end.
        FleeTowards(pilot, stage[Next] + way * (Next + 1 < stage.size() ? 0 : beyond));
        if (Dares) {
            pilot.Hold(Key::Dash);
            pilot.GetPad().Hold(Key::Jump, (IsBeforeBench(pilot) || IsChargedByGander(pilot)) && pilot.IsOnGround());
        }
        // At the end of a bench.
        if (isHeldUp && pilot.IsOnGround())
            pilot.GetPad().Hold(Key::Jump, std::fmod(pilot.GetTime(), beat) < beat / 2);
        // Who sees that he doesn't dash has pressed something else.
        if (pilot.GetState() != State::Dash && std::fmod(pilot.GetTime(), notices) < beat)
            pilot.GetPad().Release(Key::Dash);
    }

private:
    static bool IsBesideTreacle(const Vec3f& corner)
    {
        return std::ranges::any_of(Hurdles, [&](const Hurdle& hurdle) {
            return hurdle.Is == Hurdle::Kind::Treacle && Vec3f::Distance(hurdle.Place, corner) < hurdle.Left + hurdle.Right;
        });
    }

    static bool IsBeforeBench(const Pilot& pilot)
    {
        constexpr float takeOff = 0.75f;
        return std::ranges::any_of(Hurdles, [&](const Hurdle& hurdle) {
            return (hurdle.Is == Hurdle::Kind::Benches || hurdle.Is == Hurdle::Kind::Topples)
                && pilot.GetDistanceTo(hurdle.Place) < takeOff;
        });
    }

    // The first five are lengths, or for slow a speed; beat and notices are seconds. If he isn't
    // dashing, Dash is let go for the first 0.2 of each 0.7 seconds, so that it can be pressed
    // afresh.
    static constexpr float leap = 0.6f, cutsCorners = 0.3f, cutsMore = 0.7f, beyond = 0.4f, slow = 0.5f, beat = 0.2f, notices = 0.7f;

    std::vector<std::vector<Vec3f>> Stages = GetFlightStages();
    // Compared by address only, never read through.
    const std::vector<Vec3f>*       Last   = nullptr;
    // The corner he runs to. It is at least 1, because the leg begins at the corner before.
    size_t                          Next   = 1;
    Vec3f                           At;
    bool                            Dares;  ///< to dash all the way, also at the benches
};

/// Along the way, from wherever he is. At a sign he strikes once, and sees what comes of it before he does so again.
Task::Skill ClimbTower()
{
    // The time of the last step without a hint. It stands still while one is shown, so the
    // difference to now tells how long that has been.
    return [shown = 0.0f](Pilot& pilot) mutable {
        static constexpr float ahead = 0.3f, beat = 0.2f, sees = 0.9f;

        const std::vector<Vec3f> way  = GetWayUp();
        const Vec3f              at   = pilot.GetPosition();
        const auto               near = std::ranges::min_element(way, {}, [&](const Vec3f& corner) { return Vec3f::Distance(corner, at); });
        const bool               isUp = near + 1 == way.end();
        // Without the load he goes back for it, wherever he is. Within 0.3 he slows down and taps,
        // 0.1 seconds down and 0.1 up.
        if (!pilot.GetMover().GetLoad()) {
            const bool isThere = pilot.GetDistanceTo("IT_RUSH") < ahead;
            pilot.SteerTo("IT_RUSH", isThere ? 0.35f : 1);
            return pilot.GetPad().Hold(Key::Context, isThere && std::fmod(pilot.GetTime(), beat) < beat / 2);
        }
        isUp ? pilot.SteerTo(Lamp, 0.4f) : CarryRushUp(pilot);
        if (!ScriptMgr().ActionHints->GetShownHint())
            shown = pilot.GetTime();
        const float since = pilot.GetTime() - shown;
        // A hint seen for 0.1 seconds gets a press, at 0.5 none, at 1.0 the next. Without a hint
        // since is 0 and the key stays up.
        pilot.GetPad().Hold(Key::Context, since > 0 && std::fmod(since, sees) < beat);
    };
}

}  // namespace

Task FlightFromTheGander()
{
    return { .Name    = "FlightFromTheGander",
             .Mission = Chase,
             .Play    = "PlayLevel KN P_PAKO",
             .Begin =
                 [](Pilot& pilot) {
                     WinAllBefore(pilot, Chase, ChaseRing + K_SideAxis * 0.6f);
                     BeginMission(pilot, Chase);
                 },
             .Learn = [] { return Fleeing(false); },
             .Dare = [] { return Fleeing(true); } };
}

Task TowerWithTheRush()
{
    return { .Name    = "TowerWithTheRush",
             .Mission = Beacon,
             .Play    = "PlayLevel KN P_PAKO",
             .Begin =
                 [](Pilot& pilot) {
                     WinAllBefore(pilot, Beacon, TowerFoot);
                     AwaitMission(pilot, Beacon);
                     PickUp(pilot, "IT_RUSH");
                     // The way must have at least four corners, as those from the second to the
                     // fourth are walked here.
                     const std::vector<Vec3f> way = GetWayUp();
                     Follow(pilot, { way[1], way[2], way[3] });  // from there the view leads up
                 },
             .Learn = ClimbTower };
}
