/*
 * Plays the kitchen's mini-games and the control panel by reading the state of the running game. A
 * mission is begun by walking into its ring; then the hands are asked before each frame, find out
 * which game runs and press what it wants, until the mission is won or gone. Taps wait for a
 * reaction time that builds up over the frames, so the hands have to be kept from frame to frame.
 * Keyboard keys are sent as changes, pad keys are set afresh in each frame.
 */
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
#include "game/Pilot/Keyboard.h"

namespace {

SDL_Scancode GetScancode(Key key)
{
    switch (key) {
    case Key::Left: return SDL_SCANCODE_LEFT;
    case Key::Right: return SDL_SCANCODE_RIGHT;
    case Key::Up: return SDL_SCANCODE_UP;
    case Key::Down: return SDL_SCANCODE_DOWN;
    case Key::Jump: return SDL_SCANCODE_SPACE;
    case Key::Fight: return SDL_SCANCODE_LCTRL;
    default: return SDL_SCANCODE_UNKNOWN;
    }
}

template <class Game>
const Game* FindRunning()
{
    return MissionManager_G::Get().FindRunning<Game>();
}

/// Below its marker.
Vec3f FindRing(const Pilot& pilot, const std::string& mission)
{
    // Without a volume or its marker, the place that the pilot knows by the mission's name has to
    // do.
    const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&GetRecord(mission));
    return volume && volume->GetSons().Marker ? volume->GetSons().Marker->GetWorldPosition() : pilot.Locate(mission);
}

}  // namespace

Key GetGameKey(int button)
{
    // Button has to be 0 to 3; it isn't checked.
    constexpr Key keys[] = { Key::Right, Key::Down, Key::Up, Key::Left };
    return keys[button];
}

void SkilledHands::Step(Pilot& pilot)
{
    const float takenBefore = TimeTaken;

    pilot.GetPad().Rest();
    // Last frame's key is taken out, and whichever branch runs may put one in again. Comparing the
    // two below gives the events: the same key twice sends nothing, Up and then Right sends Up's
    // release before Right's press.
    const std::optional<Key> heldBefore = std::exchange(OnKeyboard, {});
    // Dialogs come before the games, since a game may be there underneath. An empty route only
    // puts notices away, with the pad.
    if (GetDialog() && Used == Device::Keyboard)
        Tap(pilot, Key::Jump);
    else if (GetDialog() || !pilot.HasHero())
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
        SetLevers(pilot, *panel);

    if (heldBefore != OnKeyboard) {
        if (heldBefore)
            HoldKey(GetScancode(*heldBefore), false);
        if (OnKeyboard)
            HoldKey(GetScancode(*OnKeyboard), true);
    }
    // No tap was asked for in this frame, so a reach that had begun is void and the next one takes
    // its full time.
    if (TimeTaken == takenBefore)
        Reaching = 0;
}

bool SkilledHands::Tap(Pilot& pilot, Key key)
{
    // Counts up in each frame in which a tap is due. With steps of 0.03 and a reaction of 0.2 the
    // seventh call presses, at 0.21, and the next tap starts from 0.
    TimeTaken += pilot.GetStep();
    Reaching += pilot.GetStep();
    if (Reaching < Reaction)
        return false;
    Reaching = 0;
    Hold(pilot, key);
    return true;
}

void SkilledHands::Hold(Pilot& pilot, Key key)
{
    if (Used == Device::Pad)
        return pilot.Hold(key);
    // There is room for one key: if a frame asks for several, the last one counts.
    OnKeyboard = key;
}

void SkilledHands::ReleaseKeyboard()
{
    if (const std::optional<Key> key = std::exchange(OnKeyboard, {}))
        HoldKey(GetScancode(*key), false);
}

void SkilledHands::Stir(Pilot& pilot, const PotGame& soup)
{
    // The target station is an index into the prompts, so they mustn't be empty.
    if (soup.IsWaitingForButton() && !soup.GetPrompts().empty())
        Tap(pilot, GetGameKey(soup.GetPrompts()[soup.GetTargetStation()].Button));
}

void SkilledHands::Peel(Pilot& pilot, const Mission_CuttingPotatoes& potatoes)
{
    constexpr float turnsASecond = 3;
    constexpr Key   circle[]     = { Key::Up, Key::Right, Key::Down, Key::Left };

    // Starts from the top again after each press. At 0.1 seconds it has made 0.3 turns: the
    // keyboard is at 1.2 of its four arrows, which is Right, and the stick points right and a
    // little down.
    Circling          = potatoes.IsPressing() ? 0 : Circling + pilot.GetStep();
    const float turns = turnsASecond * Circling;
    if (potatoes.IsPressing())
        Tap(pilot, GetGameKey(0));
    else if (Used == Device::Keyboard)
        Hold(pilot, circle[static_cast<size_t>(turns * std::size(circle)) % std::size(circle)]);
    else
        pilot.GetPad().SetStick(std::sin(2 * K_Pi * turns), std::cos(2 * K_Pi * turns));
}

void SkilledHands::Serve(Pilot& pilot, const Mission_CookingPlate& plates)
{
    // Right takes the plate that is needed, Left any other.
    if (plates.IsPresenting())
        Tap(pilot, GetGameKey(plates.GetPresented() == plates.GetNeeded() ? 0 : 3));
}

void SkilledHands::Decorate(Pilot& pilot, const Mission_CookingCake& cake)
{
    constexpr float early = 0.06f;  // seconds

    // Held without a reaction time: a note due at 5.0 is pressed from about 4.94 on, and adds
    // nothing to TimeTaken.
    for (const Mission_CookingCake::Note& note : cake.GetNotesBetween(cake.GetElapsed(), cake.GetElapsed() + early))
        Hold(pilot, GetGameKey(note.Button));
}

void SkilledHands::SetLevers(Pilot& pilot, const Mission_ControlPanel& panel)
{
    if (panel.IsShuffling() || pilot.GetState() != State::ControlPanelWait)
        return;
    // The switch count itself means that none is wrong. Each stand has two levers: 5 is at stand 2
    // and goes by Jump, 4 is there too and goes by Fight. He has to stand there before he can tap.
    const int lever = panel.FindWrongSwitch();
    if (lever == panel.GetSwitchCount())
        return;
    if (lever / 2 != panel.GetStand())
        Hold(pilot, lever / 2 < panel.GetStand() ? Key::Left : Key::Right);
    else
        Tap(pilot, lever % 2 == 0 ? Key::Fight : Key::Jump);
}

void BeginMiniGame(Pilot& pilot, const std::string& mission)
{
    const auto isAsked = [] { return GetDialog() && GetDialog()->GetButtons().size() > 1; };

    // The walk ends at a start or at a question, whichever comes first. A mission that has started
    // already needs no walk.
    if (!GetRecord(mission).IsStarted())
        Follow(pilot, { FindRing(pilot, mission) }, [&] { return GetRecord(mission).IsStarted() || isAsked(); });
    pilot.Until("start " + mission, [&] { return FindMission(mission) || isAsked(); });
    if (!FindMission(mission)) {
        // Waits for the very dialog that is open, until it listens.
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

void WinMiniGame(Pilot& pilot, const std::string& mission, SkilledHands& hands)
{
    constexpr float patience = 150;

    // Counted beforehand, because the mission may be gone by the time anyone asks it. Then either
    // its record or one more line in the console has to tell of the win.
    const int successes = CountPrinted("Mission Success");
    pilot.Until(
        "win " + mission, [&] { return !FindMission(mission) || FindMission(mission)->IsWon(); }, patience, [&] { hands.Step(pilot); });
    pilot.GetPad().Rest();
    if (!GetRecord(mission).IsWon() && CountPrinted("Mission Success") == successes)
        pilot.GiveUp(mission + " has ended without a win");
}

void WinMiniGame(Pilot& pilot, const std::string& mission)
{
    SkilledHands hands;
    WinMiniGame(pilot, mission, hands);
}

void PlayMiniGame(Pilot& pilot, const std::string& mission)
{
    BeginMiniGame(pilot, mission);
    WinMiniGame(pilot, mission);
    WaitForControl(pilot);
}
