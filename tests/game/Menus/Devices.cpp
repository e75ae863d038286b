// Every dialog, with each of pad, keyboard and mouse alone.

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Pieces/Rides.h"
#include "Progress/GameMgr_G.h"
#include "Services/SoundManager_K.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

using testing::HasSubstr;

namespace {

/// Something behind every button of the title.
struct Fair : Course {
    Fair()
    {
        PutLawn(*this);
        PutGlide(*this, { 3, 0, -1 }, { { 3, 0, 0 }, { 3, 0, 3 } }, { .Price = 10 });
        // The first four lines each put something behind a button of the title, and the last one
        // pays for what the tests buy in the shop.
        for (const char* const line : { "AddChampionShip SLIDECHAMPIONSHIP 0 0 0 COURSE_GLISSADE1", "AddMultiGame PLUMS 0 0 0 %",
                                        "AddLevelMenu Fair % P_PAKO", "AddMpegMenu Intro", "BeRich" })
            Declare(line);
    }
};

struct Turn {
    const char* Button;
    const char* LeadsTo;  ///< a dialog's name; empty: back into the game
};

class EveryDialog : public testing::TestWithParam<Device> {
protected:
    // Presses each button with the device under test and waits for the dialog it leads to before
    // the next one. For keyboard and mouse the pad is pulled first, so that it can't have answered
    // in their place.
    static void Walk(Pilot& pilot, const std::vector<Turn>& turns)
    {
        if (GetParam() != Device::Pad)
            pilot.GetPad().Pull();
        for (const auto& [button, dialog] : turns) {
            Choose(pilot, button, GetParam());
            pilot.Until(
                std::string("see the dialog ") + dialog, [name = dialog] { return GetDialogName() == name; }, 30);
            pilot.Wait(0.1f);
        }
        // The pad comes back only in the game, where the tests steer with it. While a dialog is
        // open it stays out, and what follows, such as a Shift in the options, is still done by
        // the one device.
        if (GetParam() != Device::Pad && !GetDialog())
            pilot.GetPad().Plug();
    }
};

// Goes by position, so the names must stand in the order of the devices in the instantiation
// below: index 2 is the mouse. A fourth device needs a fourth name.
std::string NameDevice(const testing::TestParamInfo<Device>& device)
{
    return std::array{ "Pad", "Keyboard", "Mouse" }[device.index];
}

}  // namespace

TEST_P(EveryDialog, OfTheTitleAnswers)
{
    Fair  fair;
    Pilot pilot(fair, AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    const GameMgr_G& game = *ScriptMgr().GameMgr;

    Walk(pilot, { { "Levels", "LEVELS" }, { "Back", "MAIN" }, { "Options", "OPTIONS" } });
    Shift(pilot, "Effects", -1, GetParam());
    Shift(pilot, "Voices", 2, GetParam());
    // One step down and two steps up end at 11 and 14, which fits a start at 12 for both.
    EXPECT_EQ(std::pair(game.Options.EffectsVolume, game.Options.DialogueVolume), std::pair(11, 14));

    Walk(pilot, { { "Back", "MAIN" }, { "Extras", "EXTRAS" }, { "Movies", "MOVIES" } });
    pilot.TakePicture("movies");
    Walk(pilot, { { "Back", "EXTRAS" },
                  { "Bonuses", "SHOP" },
                  { "Fancy", "QUESTION" },
                  { "Yes", "SHOP" },
                  { "Back", "EXTRAS" },
                  { "Back", "MAIN" } });
    EXPECT_TRUE(game.Bonuses.OtherPunch);

    Walk(pilot, { { "Multiplayer", "MULTI" } });
    pilot.TakePicture("multiplayer");
    // The letters are buttons, too, and leave the profile open; J and O make the name that both
    // kinds of game then show for the second player.
    Walk(pilot,
         { { "Play together", "MULTIGAME" }, { "Player 2", "PROFILE" }, { "J", "PROFILE" }, { "O", "PROFILE" }, { "Done", "MULTIGAME" } });
    EXPECT_THAT(ReadDialog(), HasSubstr("Player 2 Jo"));
    Walk(pilot, { { "Back", "MULTI" }, { "Championship", "CHAMPIONSHIP" } });
    EXPECT_THAT(ReadDialog(), HasSubstr("Player 2 Jo"));

    Walk(pilot, { { "Back", "MULTI" }, { "Back", "MAIN" }, { "New game", "SLOTS" }, { "2", "PROFILE" }, { "Done", "" } });
    pilot.WaitForHero();
    PauseGame(pilot);
    // The same slot that the new game has just taken is deleted, and its line has to read as empty
    // afterwards.
    Walk(pilot, { { "Quit", "MAIN" }, { "Load game", "SLOTS" }, { "Delete", "SLOTS" }, { "2", "QUESTION" }, { "Yes", "SLOTS" } });
    EXPECT_THAT(ReadDialog(), HasSubstr("2.  Empty"));
}

TEST_P(EveryDialog, OfAChampionshipAnswers)
{
    Fair  fair;
    Pilot pilot(fair, AtTheTitle);
    WaitForDialog(pilot, "MAIN");

    // The cup consists of the slide alone, which costs 10, so it has to be bought before the cup
    // can start.
    Walk(pilot, { { "Extras", "EXTRAS" },
                  { "Games", "SHOP" },
                  { "The peat", "QUESTION" },
                  { "Yes", "SHOP" },
                  { "Back", "EXTRAS" },
                  { "Back", "MAIN" } });
    Walk(pilot, { { "Multiplayer", "MULTI" }, { "Championship", "CHAMPIONSHIP" }, { "Start", "STARTCHAMPIONSHIP" } });
    // Two players take one turn each: after the first comes the next player's card, after the
    // second the result.
    for (const char* const afterTheTurn : { "STARTCHAMPIONSHIP", "ENDCHAMPIONSHIP" }) {
        Walk(pilot, { { "Continue", "" } });
        // Stops as well when the hero is gone, as he may be taken away before the card appears.
        pilot.Until(
            "slide down", [&] { return GetDialog() || !pilot.HasHero(); }, 20,
            [&] {
                pilot.SteerTo({ 3, 0, 3 });
            });
        WaitForDialog(pilot, afterTheTurn, 30);
    }
    Walk(pilot, { { "Quit", "CHAMPIONSHIP" } });
}

TEST_P(EveryDialog, OfALevelAnswers)
{
    Fair  fair;
    Pilot pilot(fair);

    // Each command opens a dialog over the running level, and the turns beside it close it again,
    // which the next round needs to get control back. The one that quits to the title has to stay
    // last, since no level is left after it.
    const std::pair<const char*, std::vector<Turn>> asked[] = {
        { "AddTextInfos -1 7100", { { "", "" } } },
        { "AskMenuSave 0", { { "Continue", "" } } },
        { "AskFailureMenu 0", { { "Leave it", "" } } },
        { "AskMenuSave 0 MENU_SPLASHSCREEN", { { "Continue", "" } } },
        { "AskMenuSave 0 MENU_SAVE", { { "Yes", "SLOTS" }, { "4", "" } } },
        { "AskMenuSave 1025 MENU_MINIGAMESUCCESS", { { "Quit", "MAIN" } } },
    };
    for (const auto& [line, turns] : asked) {
        SCOPED_TRACE(line);
        WaitForControl(pilot);
        pilot.Command(line);
        pilot.Wait(0.1f);
        Walk(pilot, turns);
    }
}

INSTANTIATE_TEST_SUITE_P(With, EveryDialog, testing::Values(Device::Pad, Device::Keyboard, Device::Mouse), NameDevice);

TEST(Dialogs, EachMoveHasItsSound)
{
    Course lawn;
    PutLawn(lawn);
    Pilot pilot(lawn, AtTheTitle);
    WaitForDialog(pilot, "MAIN");

    // Silences everything first, so that a sound heard after the press can only come from it. The
    // key is down for a single step, which leaves no time for a second move.
    const auto makes = [&](HudSound sound, Key key) {
        gData.SoundMgr->StopAll();
        pilot.Press(key, pilot.GetStep());
        return gData.SoundMgr->IsPlaying(ScriptMgr().Hud->Sounds.Get(sound), nullptr);
    };
    EXPECT_TRUE(makes(HudSound::Move, Key::Down));
    Select(pilot, "Options");
    EXPECT_TRUE(makes(HudSound::Choose, Key::A));
    // Right shifts the first entry of the options that the press before has opened, and B then
    // leaves them; the order of these lines is the way through the menu.
    EXPECT_TRUE(makes(HudSound::Shift, Key::Right));
    EXPECT_TRUE(makes(HudSound::Back, Key::B));
    Choose(pilot, "Extras");
    Choose(pilot, "Bonuses");
    // This course has no line that brings points, so the purchase must be refused.
    EXPECT_TRUE(makes(HudSound::Refuse, Key::A)) << "no points";
}
