#include "game/Pilot/Kitchen.h"

#include "Interface/Words.h"
#include "Missions/MiniGames/Mission_ControlPanel.h"
#include "Missions/MiniGames/Mission_CookingCake.h"
#include "Missions/MiniGames/Mission_CookingPlate.h"
#include "Missions/MiniGames/Mission_CookingSoup.h"
#include "Missions/MiniGames/Mission_CookingSoupYesNo.h"
#include "Missions/MiniGames/Mission_CuttingPotatoes.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"

#include <bit>

namespace {

constexpr float Beat = 0.2f;  // seconds

template <class Game>
const Game* FindRunning()
{
    return MissionManager_G::Get().FindRunning<Game>();
}

/// Below its marker.
Vec3f FindRing(const Pilot& pilot, const std::string& mission)
{
    const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&GetRecord(mission));
    return volume && volume->GetSons().Marker ? volume->GetSons().Marker->GetWorldPosition() : pilot.Locate(mission);
}

}  // namespace

Key GetGameKey(int button)
{
    constexpr Key keys[] = { Key::Left, Key::Right, Key::Up, Key::Down };
    return keys[button];
}

void SkilledHands::Step(Pilot& pilot)
{
    const int beat = static_cast<int>(pilot.GetTime() / Beat);
    IsOnBeat       = std::exchange(LastBeat, beat) != beat;

    pilot.GetPad().Rest();
    if (GetDialog() || !pilot.HasHero())
        Route({}).Step(pilot);
    else if (const auto* const soup = FindRunning<Mission_CookingSoup>())
        Stir(pilot, *soup);
    else if (const auto* const choice = FindRunning<Mission_CookingSoupYesNo>())
        Stir(pilot, *choice);
    else if (const auto* const potatoes = FindRunning<Mission_CuttingPotatoes>())
        Peel(pilot, *potatoes);
    else if (const auto* const plates = FindRunning<Mission_CookingPlate>())
        Serve(pilot, *plates);
    else if (const auto* const cake = FindRunning<Mission_CookingCake>())
        Decorate(pilot, *cake);
    else if (const auto* const panel = FindRunning<Mission_ControlPanel>())
        TryLevers(pilot, *panel);
}

bool SkilledHands::Tap(Pilot& pilot, Key key)
{
    pilot.GetPad().Hold(key, IsOnBeat);
    return IsOnBeat;
}

void SkilledHands::Stir(Pilot& pilot, const PotGame& soup)
{
    if (soup.IsWaitingForButton() && !soup.GetPrompts().empty())
        Tap(pilot, GetGameKey(soup.GetPrompts()[soup.GetTargetStation()].Button));
}

void SkilledHands::Peel(Pilot& pilot, const Mission_CuttingPotatoes& potatoes)
{
    constexpr float turnsASecond = 3;

    const float angle = 2 * K_Pi * turnsASecond * pilot.GetTime();
    if (potatoes.IsPressing())
        Tap(pilot, GetGameKey(0));
    else
        pilot.GetPad().SetStick(std::sin(angle), std::cos(angle));
}

void SkilledHands::Serve(Pilot& pilot, const Mission_CookingPlate& plates)
{
    if (plates.IsPresenting())
        Tap(pilot, GetGameKey(plates.GetPresented() == plates.GetNeeded() ? 0 : 3));
}

void SkilledHands::Decorate(Pilot& pilot, const Mission_CookingCake& cake)
{
    constexpr float early = 0.06f;  // seconds

    for (const Mission_CookingCake::Note& note : cake.GetNotesBetween(cake.GetElapsed(), cake.GetElapsed() + early))
        pilot.Hold(GetGameKey(note.Button));
}

/// Goes through all settings of levers with two positions, changing one lever at a time.
void SkilledHands::TryLevers(Pilot& pilot, const Mission_ControlPanel& panel)
{
    if (panel.IsShuffling() || pilot.GetState() != State::ControlPanelWait)
        return;
    const int lever = std::min(std::countr_zero(Tries), panel.GetSwitchCount() - 1);
    if (lever / 2 != panel.GetStand())
        pilot.Hold(lever / 2 < panel.GetStand() ? Key::Left : Key::Right);
    else
        Tries += Tap(pilot, lever % 2 == 0 ? Key::A : Key::X);
}

void BeginMiniGame(Pilot& pilot, const std::string& mission)
{
    const auto isAsked = [] { return GetDialog() && GetDialog()->GetButtons().size() > 1; };

    if (!GetRecord(mission).IsStarted())
        Follow(pilot, { FindRing(pilot, mission) }, [&] { return GetRecord(mission).IsStarted() || isAsked(); });
    pilot.Until("start " + mission, [&] { return FindMission(mission) || isAsked(); });
    if (!FindMission(mission)) {
        WaitForDialog(pilot, GetDialogName());
        Choose(pilot, std::string(GetWords(TextId::Yes)));
        pilot.Until("start " + mission, [&] { return FindMission(mission); });
    }
    pilot.Wait(1.2f);
    pilot.TakePicture(mission + "_begins");
    pilot.Until(
        "see " + mission + " run", [&] { return !GetDialog() && FindMission(mission) && FindMission(mission)->GetElapsed() > 0.1f; }, 10,
        [&] { Route({}).Step(pilot); });
    pilot.GetPad().Rest();
}

void WinMiniGame(Pilot& pilot, const std::string& mission)
{
    constexpr float patience = 150;

    const int    successes = CountPrinted("Mission Success");
    SkilledHands hands;
    pilot.Until(
        "win " + mission, [&] { return !FindMission(mission) || FindMission(mission)->IsWon(); }, patience, [&] { hands.Step(pilot); });
    pilot.GetPad().Rest();
    if (!GetRecord(mission).IsWon() && CountPrinted("Mission Success") == successes)
        pilot.GiveUp(mission + " has ended without a win");
}

void PlayMiniGame(Pilot& pilot, const std::string& mission)
{
    BeginMiniGame(pilot, mission);
    WinMiniGame(pilot, mission);
    WaitForControl(pilot);
}
