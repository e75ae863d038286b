// The class of each type of mission.

#include "Missions/MissionManager_G.h"

#include "Missions/MiniGames/Mission_ControlPanel.h"
#include "Missions/MiniGames/Mission_CookingCake.h"
#include "Missions/MiniGames/Mission_CookingPlate.h"
#include "Missions/MiniGames/Mission_CookingSoup.h"
#include "Missions/MiniGames/Mission_CookingSoupYesNo.h"
#include "Missions/MiniGames/Mission_CuttingPotatoes.h"
#include "Missions/Mission_Chase.h"
#include "Missions/Mission_Check.h"
#include "Missions/Mission_Collect.h"
#include "Missions/Mission_CollectTrigger.h"
#include "Missions/Mission_Colony.h"
#include "Missions/Mission_Container.h"
#include "Missions/Mission_CookingMorventi.h"
#include "Missions/Mission_Dream.h"
#include "Missions/Mission_Glissade.h"
#include "Missions/Mission_Global.h"
#include "Missions/Mission_Goto.h"
#include "Missions/Mission_MiniGame.h"
#include "Missions/Mission_MorventiMaking.h"
#include "Missions/Mission_PreMorventiMaking.h"
#include "Missions/Mission_Raft.h"
#include "Missions/Mission_Switch.h"
#include "Missions/Mission_TimeCount.h"
#include "Missions/Mission_Tutorial.h"
#include "Missions/UnavailableMissions.h"

namespace {

using Maker = std::unique_ptr<MissionTemplate_G> (*)();

/// Each class stands at the number of its type.
template <class... Missions>
constexpr std::array<Maker, static_cast<size_t>(MissionType::Count)> ListMakers()
{
    // Starts with null everywhere, and the fold below then puts one maker at each class's OwnType.
    // A type that no listed class claims keeps its null, so a new one needs its class in the list
    // before CreateMission is asked for it.
    std::array<Maker, static_cast<size_t>(MissionType::Count)> makers{};
    ((makers[static_cast<size_t>(Missions::OwnType)] = []() -> std::unique_ptr<MissionTemplate_G> { return std::make_unique<Missions>(); }),
     ...);
    return makers;
}

// The order of the classes here is free, as OwnType decides the place. The table is built at
// compile time.
constexpr auto Makers =
    ListMakers<Mission_Global, Mission_Tutorial, Mission_MiniGame, Mission_Check, Mission_Colony, Mission_Collect, Mission_CollectTrigger,
               Mission_Goto, Mission_Chase, Mission_TimeCount, Mission_Switch, Mission_Container, Mission_Raft, Mission_Dream,
               Mission_Glissade, Mission_Multi_Race, Mission_Multi_Collect, Mission_Multi_Ball, Mission_Multi_Rope, Mission_Wii_Fish,
               Mission_Wii_Wash, Mission_Wii_Crepe, Mission_Heist, Mission_CookingCake, Mission_CookingSoup, Mission_CookingSoupYesNo,
               Mission_PushLift, Mission_PushButton, Mission_Semaphore, Mission_ShootTarget, Mission_ControlPanel, Mission_WireConnect,
               Mission_CuttingPotatoes, Mission_CookingMorventi, Mission_MorventiMaking, Mission_PreMorventiMaking, Mission_CookingPlate>();

}  // namespace

std::unique_ptr<MissionTemplate_G> MissionManager_G::CreateMission(MissionType type)
{
    // A negative number would become a huge one here, so the single test below catches both ends
    // of the range.
    const auto index = static_cast<size_t>(type);
    if (index >= Makers.size())
        return nullptr;

    std::unique_ptr<MissionTemplate_G> mission = Makers[index]();
    // Set after construction, so a constructor can't rely on this value. What depends on the type
    // belongs in OnCreated, which is called once it is known. The caller owns the mission, which
    // has neither volume nor record from here.
    mission->Type                              = type;
    mission->OnCreated();
    return mission;
}
