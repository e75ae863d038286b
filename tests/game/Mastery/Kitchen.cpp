/*
 * Builds the tasks that are played at the kitchen's tables, with SkilledHands doing the work in
 * each. A task is reached in one of three ways: by walking there with the earlier missions won or
 * opened, as a replay like those of the shop, or through a larger task whose Begin is played
 * before the single dish is begun. The skill steps the hands each time, and between mini games
 * walks to the dish that has its mark up. What sets the careful player apart from the daring one
 * is the time given for looking.
 */
#include "game/Mastery/Tasks.h"

#include "Flow/Calm.h"
#include "Levels/Inn/InnPlan.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Scene/Node_K.h"
#include "game/Pilot/Kitchen.h"
#include "game/Playthrough/Errands.h"

using namespace Inn;

namespace {

constexpr char Orders[] = "MISSION_COOKINGMORVENTI1", Feast[] = "MISSION_MORVENTIMAKING1", Soup[] = "MISSION_COOKINGSOUPYESNO1";

/// Where a mark shows that something is to be made.
std::optional<Vec3f> FindMark()
{
    // If several marks are up, the first in this order is taken.
    for (const char* dish : { "MISSION_CUTTINGPOTATOES2", "MISSION_COOKINGSOUP1", "MISSION_COOKINGPLATE2", "MISSION_COOKINGCAKE1" }) {
        const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&GetRecord(dish));
        const Node_K* const               marker = volume ? volume->GetSons().Marker.Get() : nullptr;
        // A dish without a volume or marker is passed over, and so is a marker that is out of the
        // world.
        if (marker && !marker->Flags.Has(NodeFlag::OutOfWorld))
            return marker->GetWorldPosition();
    }
    return {};
}

/// At the tables, and from one to the next.
Task::Skill CookWith(const std::shared_ptr<SkilledHands>& hands)
{
    return [hands](Pilot& pilot) {
        hands->Step(pilot);
        // The cast gives null for another kind of mission and also when there is none, so he walks
        // in both cases. With no mark up he is steered to where he already stands.
        if (CanHeActNow() && !dynamic_cast<const MiniGame*>(MissionManager_G::Get().GetTopMission()))
            pilot.SteerTo(FindMark().value_or(pilot.GetPosition()));
    };
}

Task::Skill Cook()
{
    // New hands for each skill, so nothing is carried over from one run to the next.
    return CookWith(std::make_shared<SkilledHands>());
}

/// Of people, who must find the right thing among several first: her times are to be beaten by them.
Task::Skill CookLooking(float seconds)
{
    return CookWith(std::make_shared<SkilledHands>(SkilledHands::Device::Pad, seconds));
}

Task::Skill CookThoughtfully()
{
    // Twice the looking time of CookQuickly, which leaves the daring run room to be faster.
    return CookLooking(0.8f);
}

Task::Skill CookQuickly()
{
    return CookLooking(0.4f);
}

void WalkInto(Pilot& pilot, const char* mission, const Vec3f& before, const std::vector<const char*>& won)
{
    SkipTo(pilot, before, won);
    BeginMission(pilot, mission);
}

/// One of the shop, as it is begun there.
Task FromTheShop(const std::string& name, const std::string& mission)
{
    // Begin copies both strings, because it is called after the references given here may be gone.
    return { .Name    = name,
             .Mission = mission,
             .Play    = "PlayLevel KN P_PAKO",
             .Begin =
                 [=](Pilot& pilot) {
                     WaitForControl(pilot, 40);
                     // The replay is set up before the volume is started by its number. Only when
                     // the record says it has started is the mini game begun.
                     MissionManager_G::Get().BeginReplay(PlayMode::Extra, GetRecord(mission));
                     pilot.Command("StartMissionVolume " + std::to_string(GetRecord(mission).Reference));
                     pilot.Until("begin", [&] { return GetRecord(mission).IsStarted(); });
                     BeginMiniGame(pilot, mission);
                 },
             .Learn = CookThoughtfully,
             .Dare  = CookQuickly };
}

}  // namespace

Task SoupBehindTheKnotHole()
{
    return { .Name    = "SoupBehindTheKnotHole",
             .Mission = Soup,
             .Play    = "PlayLevel KN P_PAKO",
             .Begin =
                 [](Pilot& pilot) {
                     WaitForControl(pilot, 40);
                     // Nothing is won before this one, so its record is opened by hand before he
                     // is taken there.
                     GetRecord(Soup).SetOpen(true);
                     SkipTo(pilot, { KnotHole.x, 0, FrontDoor.z });
                     BeginMiniGame(pilot, Soup);
                 },
             .Learn = CookThoughtfully,
             .Dare  = CookQuickly };
}

Task OrdersOfTheDrovers()
{
    return { .Name    = "OrdersOfTheDrovers",
             .Mission = Orders,
             .Play    = "PlayLevel KN P_PAKO",
             .Begin   = [](Pilot& pilot) { WalkInto(pilot, Orders, BeforeHatch, { Soup }); },
             .Learn = [] { return Cook(); } };
}

Task FeastForTheDrovers()
{
    // Orders must be won as well as Soup here, one more than for OrdersOfTheDrovers.
    return { .Name    = "FeastForTheDrovers",
             .Mission = Feast,
             .Play    = "PlayLevel KN P_PAKO",
             .Begin =
                 [](Pilot& pilot) {
                     WalkInto(pilot, Feast, BeforeKitchen, { Soup, Orders });
                 },
             .Learn = [] { return Cook(); },
             .Patience = 90 };
}

namespace {

/// As soon as the larger task has led there.
Task AtTheTable(const std::string& name, const std::string& dish, Task (*within)())
{
    // What isn't replaced below stays as in the larger task: Plates, for one, keeps the level and
    // the Patience of 90 from FeastForTheDrovers.
    Task task    = within();
    task.Name    = name;
    task.Mission = dish;
    // The larger task is built again inside, since the Begin of this copy is the very thing being
    // replaced. Its name and dish are captured by value.
    task.Begin   = [=](Pilot& pilot) {
        within().Begin(pilot);
        BeginMiniGame(pilot, dish);
    };
    task.Learn = Cook;
    return task;
}

}  // namespace

Task Potatoes()
{
    return AtTheTable("Potatoes", "MISSION_CUTTINGPOTATOES2", OrdersOfTheDrovers);
}

Task Punch()
{
    return AtTheTable("Punch", "MISSION_COOKINGSOUP1", OrdersOfTheDrovers);
}

Task Plates()
{
    return AtTheTable("Plates", "MISSION_COOKINGPLATE2", FeastForTheDrovers);
}

Task Cake()
{
    return AtTheTable("Cake", "MISSION_COOKINGCAKE1", FeastForTheDrovers);
}

Task DishesOfTheShop()
{
    return FromTheShop("DishesOfTheShop", "MISSION_COOKINGPLATE1");
}

Task CubsCake()
{
    Task cake = FromTheShop("CubsCake", "MISSION_COOKINGCAKE2");
    // With an empty Dare the test ends after the good player, and no faster run is asked for.
    cake.Dare = {};  // the music sets the time
    return cake;
}
