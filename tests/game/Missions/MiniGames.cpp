// The oil press and the kitchen's games: alone, disturbed, and as parts of the kitchen's missions.

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Base/Random_K.h"
#include "Craft/Repertoire.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MiniGames/Mission_ControlPanel.h"
#include "Missions/MiniGames/Mission_CookingCake.h"
#include "Missions/MiniGames/Mission_CookingPlate.h"
#include "Missions/MiniGames/Mission_CookingSoup.h"
#include "Missions/MiniGames/Mission_CuttingPotatoes.h"
#include "Missions/MiniGames/PotGame.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_CookingMorventi.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Guards.h"
#include "Pieces/KitchenGames.h"
#include "Pieces/KitchenMissions.h"
#include "Pieces/MiniGameKit.h"
#include "Pieces/OilPress.h"
#include "Progress/GameMgr_G.h"
#include "Vocabulary/Messages.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Kitchen.h"
#include "game/Pilot/Mishaps.h"
#include "game/Pilot/Wishes.h"
#include "game/Playing.h"

#include <set>

namespace {

// Most tests of a single game put its table here, two units along z. The members not named keep
// the defaults of Station.
const Station Ahead{ .Table = { 0, 0, 2 } };
// The default of AtTheTable too. Tests that depend on the frame rate, or want a plain Setup, hand
// in their own.
const Setup   Slowly{ .FramesPerSecond = 30 };

// The lawn is laid in the constructor, so whatever derives from Kitchen, as Inn does below, can
// put its things down in its own constructor on ground that is already there.
struct Kitchen : Course {
    Kitchen() { PutLawn(*this); }
};

// One row of the table of games. Put does double duty: it builds the game, and tests compare it
// (game.Put == PutCakeGame) to tell apart games whose Type is the same.
struct Game {
    const char* Name;
    const char* Type;
    Spot (*Put)(Spot in, const Station& station, const Terms& terms);
    int Waits;  ///< for a pause, a gesture, a flight or the hands that change their task, until it is won. Each ends with a frame.

    // "CUTTINGPOTATOES" becomes "MISSION_CUTTINGPOTATOES1". Soup and Punch share one such name,
    // and so do Cake and Cubs, so neither pair can stand in one room and still be told apart by
    // mission name.
    std::string GetMission() const { return std::string("MISSION_") + Type + "1"; }
};

// GoogleTest finds this by argument-dependent lookup when it prints a parameter, so it has to stay
// in the namespace of Game. Without it a failure would show the bytes of the struct.
void PrintTo(const Game& game, std::ostream* stream)
{
    *stream << game.Name;
}

// PutOilPress wants a table and a heading instead of a Station. This adapter gives it the
// signature of Game::Put; the other members of the station have no effect on the press.
Spot PutPress(Spot in, const Station& station, const Terms& terms)
{
    return PutOilPress(in, station.Table, station.Heading, terms);
}

/// The cook throws by herself what her cubs throw in the sample.
Spot PutSoupGame(Spot in, const Station& station, const Terms& terms)
{
    // The text must match what PutPunchGame writes, semicolon included. If it weren't found, find
    // would return npos and erase would throw std::out_of_range, so a change of spelling there
    // shows up here at once.
    constexpr std::string_view byCubs = "TIVELLE_MODE;";

    const Spot   game = PutPunchGame(in, station, terms);
    // A reference, so that the key is struck from the mission already put in the course and not
    // from a copy.
    std::string& keys = game->UserDefine;
    keys.erase(keys.find(byCubs), byCubs.size());
    return game;
}

// These rows serve as parameters of the suites and are also named directly by single tests. Soup
// and Punch are the same mission with and without the cubs' key; Cake and Cubs likewise share a
// mission name and differ in how they are put.
const Game Press{ "Press", "CONTROLPANEL", PutPress }, Soup{ "Soup", "COOKINGSOUP", PutSoupGame },
    Punch{ "Punch", "COOKINGSOUP", PutPunchGame }, Choice{ "Choice", "COOKINGSOUPYESNO", PutSoupChoice },
    Potatoes{ "Potatoes", "CUTTINGPOTATOES", PutPotatoGame }, Plates{ "Plates", "COOKINGPLATE", PutPlateGame },
    Cake{ "Cake", "COOKINGCAKE", PutCakeGame }, Cubs{ "Cubs", "COOKINGCAKE", PutCubsCake };

/// One game on a lawn, begun.
struct AtTheTable {
    // The comma expression puts the game into Room before Pilot is built from that room; a game
    // added after that would come too late for the pilot. When the constructor is done, the mini
    // game has begun and a test can start playing right away.
    explicit AtTheTable(const Game& game, const Terms& terms = {}, const Setup& setup = Slowly)
        : Mission(game.GetMission()), Player((game.Put(Room, Ahead, terms), Room), setup)
    {
        BeginMiniGame(Player, Mission);
    }

    // Gives the running mission as its concrete class. The pointer from FindMission is
    // dereferenced unchecked, so call it only while the mission runs; a wrong Class makes the
    // reference cast throw std::bad_cast and so fails the test.
    template <class Class>
    const Class& Get() const
    {
        return dynamic_cast<const Class&>(*FindMission(Mission));
    }

    // The order of these three matters: members are initialised as declared, and Player's
    // initialiser needs a finished Room to put the game into.
    Kitchen     Room;
    std::string Mission;
    Pilot       Player;
};

// Plays well until the condition holds, for 90 seconds at the most. Each call starts with fresh
// hands, so nothing they remember carries over from one call to the next. The pad is let go at the
// end, lest a button still held spoil the press that a test makes next.
void PlayUntil(Pilot& pilot, const Pilot::Condition& isEnough)
{
    SkilledHands hands;
    pilot.Until("play on", isEnough, 90, [&] { hands.Step(pilot); });
    pilot.GetPad().Rest();
}

// Measures in the pilot's time and not in frames, so it lasts equally long at each frame rate,
// give or take a frame. It runs through PlayUntil and therefore has to stay below that function's
// 90 seconds.
void PlayFor(Pilot& pilot, float seconds)
{
    const float end = pilot.GetTime() + seconds;
    PlayUntil(pilot, [&] { return pilot.GetTime() >= end; });
}

/// Deadly on his way in or out; at a station nothing is felt.
void RainBlows(Pilot& pilot)
{
    // The blows fall at every step for one second. The limit of two seconds given to Until leaves
    // room for the condition to end it first.
    const float end = pilot.GetTime() + 1;
    pilot.Until(
        "sit out the blows", [&] { return pilot.GetTime() > end; }, 2, [&] { DealDeadlyBlow(pilot); });
}

bool IsEnding(const std::string& mission)
{
    const MissionTemplate_G* const game = FindMission(mission);
    return game && (game->IsMiniGame() || MissionManager_G::Get().TimersFrozen);
}

// Leaves the topmost mission through the pause menu and checks on the way that the menu tells the
// rules of a mini game. It returns void because ASSERT_FALSE needs that; a failed assertion leaves
// only this function, and the calling test goes on.
void GiveUp(Pilot& pilot)
{
    InsistOnPause(pilot);
    if (const auto* const game = dynamic_cast<const MiniGame*>(MissionManager_G::Get().GetTopMission())) {
        // Only the stretch before the first |, [ or ! is looked for in the dialog, so what follows
        // may be shown differently there. If none of these occurs, find_first_of gives npos and
        // substr takes the entire text.
        const std::string_view rules = GetWords(game->GetVolume()->GetSettings().ObjectiveText);
        ASSERT_FALSE(rules.empty());
        EXPECT_THAT(ReadDialog(), testing::HasSubstr(std::string(rules.substr(0, rules.find_first_of("|[!")))));
    }
    AnswerDialog(pilot, TextId::Pause, TextId::LeaveGame);
    if (GetDialogName() == "QUESTION")  // between two dishes
        Choose(pilot, "Yes");
    WaitForControl(pilot);
}

// No HUD counts as no open gauge. A game that brings a new gauge has to be added to this list, or
// the tests that look for leftovers on the screen won't notice it.
bool IsAnyGaugeOpen()
{
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud
        && (hud->Soup.IsOpen() || hud->SoupChoice.IsOpen() || hud->Potatoes.IsOpen() || hud->Plates.IsOpen() || hud->CakeTrack.IsOpen()
            || hud->CakeGauge.IsOpen() || hud->MiniGameGauge.IsOpen());
}

// Compares hashed names, since that is what GetObjectName yields; the character is given by its
// plain name, such as "P_PAKO".
bool IsPlayedBy(const char* character)
{
    return GetObjectName(GetHeroNode()) == K_NameCrc(character);
}

// GoogleTest builds the test's name from this and accepts only letters, digits and underscores,
// without duplicates. Game::Name must keep to that.
std::string NameOf(const testing::TestParamInfo<Game>& game)
{
    return game.param.Name;
}

// Two empty fixtures instead of one, because the suites run over different lists: all eight games
// here, and only four of them in EachTimedGame.
struct EachMiniGame : testing::TestWithParam<Game> {};
struct EachTimedGame : testing::TestWithParam<Game> {};

}  // namespace

// ---- All of them -----------------------------------------------------------------------------------------------------

TEST_P(EachMiniGame, IsWonOnceAndGivesTheHeroBack)
{
    // The last pair of braces is a plain Setup. Leaving it out would bring in Slowly instead.
    AtTheTable table(GetParam(), {}, {});
    Pilot&     pilot = table.Player;
    PlayFor(pilot, 4.6f);
    pilot.TakePicture(std::string(GetParam().Name) + "_early");
    // The press is played for 5.6 seconds before WinMiniGame takes over, the others for 9.1. Both
    // pictures have to be taken while the game is still on.
    PlayFor(pilot, GetParam().Put == PutPress ? 1 : 4.5f);
    pilot.TakePicture(std::string(GetParam().Name) + "_later");

    WinMiniGame(pilot, table.Mission);

    EXPECT_TRUE(HasControl(pilot));
    pilot.TakePicture(std::string(GetParam().Name) + "_after");
    EXPECT_TRUE(IsPlayedBy("P_PAKO"));
    EXPECT_TRUE(GetRecord(table.Mission).IsWon());
    EXPECT_FALSE(MissionManager_G::Get().TimersFrozen);
    // Exactly one line, not at least one: a game that ended twice would give two.
    EXPECT_EQ(CountPrinted("Mission Success"), 1);
    EXPECT_EQ(CountPrinted("Mission Failure"), 0);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_P(EachMiniGame, LetsHerGoWhoHasNowhereElseToGo)
{
    // The key stands alone here, without the course, character and place that follow it in
    // AsTheDame. The hero must be let go all the same.
    AtTheTable table(GetParam(), { .Defines = "ORIGINLEVEL" });

    WinMiniGame(table.Player, table.Mission);

    EXPECT_TRUE(HasControl(table.Player));
}

TEST_P(EachMiniGame, IsHeard)
{
    AtTheTable table(GetParam());
    // The node is looked up anew in each frame and may be missing, which counts as silence. One of
    // the four sounds is enough, since the games don't share the same ones. The wait itself is the
    // test: it has no other expectation.
    const auto isHeard = [&] {
        const Node_K* const source = table.Player.Find("SOUND_SOUP");
        return source
            && std::ranges::any_of(std::array{ Sound::GameRight, Sound::CookCut, Sound::GameWrong, Sound::GameTurn },
                                   [&](Name_K sound) { return static_cast<Agent_K*>(source->AgentHdl.Get())->IsSoundPlaying(sound); });
    };
    PlayUntil(table.Player, isHeard);
}

TEST_P(EachMiniGame, IsWonAtTheKeyboard)
{
    AtTheTable   table(GetParam());
    SkilledHands hands(SkilledHands::Device::Keyboard);
    // The pad is pulled out once the game has begun, so from here on each answer has to come from
    // the keyboard, and the game has to cope with the change halfway.
    table.Player.GetPad().Pull();

    WinMiniGame(table.Player, table.Mission, hands);

    EXPECT_EQ(CountPrinted("Mission Failure"), 0);
}

TEST_P(EachMiniGame, ShowsNoneOfItsGaugesAfterTheLastWords)
{
    AtTheTable table(GetParam());
    // Remembers that a dialog has been seen. From then on, each frame without a dialog must also
    // be without a gauge; frames before the first dialog prove nothing and are let pass.
    bool       areTold = false;
    PlayUntil(table.Player, [&] {
        areTold |= GetDialog() != nullptr;
        EXPECT_FALSE(areTold && !GetDialog() && IsAnyGaugeOpen());
        return GetRecord(table.Mission).IsWon();
    });
}

TEST(MiniGames, NameTheKeysThatHeSteersWith)
{
    AtTheTable table(Plates);
    // The names of the buttons lie one after the other in the text table, so button 0 to 3 can be
    // added to the first one's id.
    const auto name = [](int button) { return NameButtons(GetWords(TextId::FirstButtonGlyph + button)); };

    PressKey(table.Player, SDL_SCANCODE_RIGHT);
    // What the arrow is called is read instead of spelled out, and compared again at the end. That
    // proves that the names go back when he goes back to the arrows, whatever the glyph may be.
    const std::string arrow = name(0);
    PressKey(table.Player, SDL_SCANCODE_D);
    // Buttons 0 to 3 are right, down, up and left, hence D, S, W, A. The last key used decides
    // which set of names is shown, for all four and not only for the one pressed.
    EXPECT_EQ(name(0) + name(1) + name(2) + name(3), "DSWA");
    EXPECT_THAT(NameButtons(GetWords(MiniGameText::Plates)), testing::HasSubstr("Onto the plate D|"));
    PressKey(table.Player, SDL_SCANCODE_RIGHT);
    EXPECT_EQ(name(0), arrow);
    EXPECT_THAT(NameButtons(GetWords(MiniGameText::Plates)), testing::HasSubstr("Onto the plate " + arrow + "|"));
}

// Wins the same game at 60 frames a second and then at three other rates, and compares the times.
// A timer that counted frames instead of seconds would be off by a factor of two at 30.
TEST_P(EachMiniGame, TakesAsLongAtAnyFrameRate)
{
    constexpr float atItsEnd = 0.3f;  // seconds, for the hand that puts the last words away

    const auto timeAt = [](float rate) {
        AtTheTable   table(GetParam(), {}, { .FramesPerSecond = rate });
        SkilledHands hands;
        // The seed has to be set just before the mission is started again. The run begun by
        // AtTheTable has already drawn random numbers, and how many may depend on the frame rate.
        K_InitRandomSeed(1);  // the cake's music and the press's first pattern are the same at every rate
        MissionManager_G::Get().StartMissionCommand(&GetRecord(table.Mission), true);

        const float start = table.Player.GetTime();
        WinMiniGame(table.Player, table.Mission, hands);
        // What the hands themselves took is subtracted, so that only the time of the game is
        // compared and not that of the simulated player.
        return table.Player.GetTime() - start - hands.GetTimeTaken();
    };
    const float usual = timeAt(60);
    for (const float rate : { 30.0f, 144.0f, 240.0f })
        EXPECT_NEAR(timeAt(rate), usual, atItsEnd) << rate << " frames a second";
}

TEST_P(EachMiniGame, StandsStillInAPause)
{
    AtTheTable table(GetParam());
    PlayFor(table.Player, 2);

    InsistOnPause(table.Player);
    // Compared for equality further down, although it is a float: a clock that stands still
    // doesn't change by even the smallest amount, and any tolerance would hide a slow leak.
    const float elapsed = FindMission(table.Mission)->GetElapsed();
    table.Player.Wait(3);
    EXPECT_EQ(FindMission(table.Mission)->GetElapsed(), elapsed);

    AnswerDialog(table.Player, TextId::Pause, TextId::Resume);
    WinMiniGame(table.Player, table.Mission);
}

// Breaks into each game at a random moment with a pause, with blows or by quitting. Afterwards the
// hero must be himself, have control and be able to win a game that is still there.
TEST_P(EachMiniGame, GivesTheGameBackWhateverComesBetween)
{
    const std::string mission = GetParam().GetMission();
    for (int seed = 0; seed < GetWishedRounds(); ++seed) {
        // The seed comes from the game's name and the round, so a failure can be repeated, yet
        // each game gets moments of its own. All three disturbances draw from the same dice, so
        // changing their order changes the moments.
        std::mt19937 dice(K_NameCrc(GetParam().Name) + static_cast<uint32_t>(seed));
        for (const auto disturb : { Pause, RainBlows, QuitAndComeBack }) {
            Kitchen room;
            GetParam().Put(room, Ahead, {});
            Pilot pilot(room, Slowly);
            // Stops as soon as the mission counts as started, without waiting for the game proper,
            // so that the disturbance can also fall into its opening.
            Follow(pilot, { Ahead.Table }, [&] { return GetRecord(mission).IsStarted(); });

            // Its first and its last second are full of fades, text boxes and changes of character.
            const int   stage = static_cast<int>(dice() % 3);
            // Stage 1 spreads the moment over 8 seconds of play, the other two over 1.5, so the
            // short and crowded stretches are hit more densely. The drawn values go into the
            // trace, without which a failure couldn't be placed.
            const float delay = std::uniform_real_distribution(0.0f, stage == 1 ? 8.0f : 1.5f)(dice);
            SCOPED_TRACE("seed " + std::to_string(seed) + ", " + std::to_string(delay) + " s into stage " + std::to_string(stage));
            if (stage == 2)
                PlayUntil(pilot, [&] { return GetRecord(mission).IsWon() || IsEnding(mission); });
            PlayFor(pilot, delay);

            disturb(pilot);

            WaitForControl(pilot);
            // After some disturbances the mission is gone, and then there is nothing to win. The
            // checks that follow hold in either case.
            if (FindMission(mission))
                WinMiniGame(pilot, mission);
            ASSERT_TRUE(HasControl(pilot));
            EXPECT_TRUE(IsPlayedBy("P_PAKO"));
            EXPECT_FALSE(MissionManager_G::Get().TimersFrozen);
            // At most one, and not exactly one: a game that was left may end without either line,
            // but no game may announce its end twice.
            EXPECT_LE(CountPrinted("Mission Success") + CountPrinted("Mission Failure"), 1);
        }
    }
}

// The first argument, a prefix, is left empty on purpose, so the tests are called
// EachMiniGame.IsHeard/Press and so on.
INSTANTIATE_TEST_SUITE_P(, EachMiniGame, testing::Values(Press, Soup, Punch, Choice, Potatoes, Plates, Cake, Cubs), NameOf);

// Does nothing until the game is lost, accepts the offer to try again, and wins. One line of
// failure and one of success show that the second try is counted apart from the first.
TEST_P(EachTimedGame, IsLostByWhoDoesNothingAndWonAtTheNextTry)
{
    // Seconds to wait for the dialog at the most. The cake is lost only when its music is over,
    // hence so long a limit; it also runs at 20 frames a second instead of 30, which makes the
    // wait a third cheaper.
    constexpr float wholeMusic = 1100;

    AtTheTable table(GetParam(), { .Time = 50 }, { .FramesPerSecond = GetParam().Put == PutCakeGame ? 20.0f : 30.0f });
    AnswerDialog(table.Player, TextId::MissionFailed, TextId::TryAgain, wholeMusic);
    // Right after the answer the mission may still be the lost one. Playing on before it has been
    // reset would mean playing a game that is already over.
    table.Player.Until("begin again", [&] { return !FindMission(table.Mission)->IsLost(); });
    WinMiniGame(table.Player, table.Mission);

    EXPECT_TRUE(HasControl(table.Player));
    EXPECT_EQ(CountPrinted("Mission Failure"), 1);
    EXPECT_EQ(CountPrinted("Mission Success"), 1);
}

INSTANTIATE_TEST_SUITE_P(, EachTimedGame, testing::Values(Soup, Potatoes, Plates, Cake), NameOf);

// A time limit that works out at zero means that there is none: the game mustn't be lost at once,
// and its time gauge stays empty.
TEST(MiniGames, ATimeOfNothingIsNoLimit)
{
    constexpr float belowAnyLeniency = -100;

    for (const Game& game : { Potatoes, Plates }) {
        AtTheTable table(game, { .Time = belowAnyLeniency });
        // Makes sure that the case meant is really reached. If the allowance came out above zero,
        // ten seconds with an empty gauge would prove something else.
        ASSERT_EQ(FindMission(table.Mission)->GetTimeAllowance(), 0);
        table.Player.Wait(10);
        EXPECT_EQ(InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value, 0) << game.Name;

        WinMiniGame(table.Player, table.Mission);

        EXPECT_EQ(CountPrinted("Mission Failure"), 0) << game.Name;
    }
}

// Puts missions in a row without the things they need and walks through them all. Each must
// complain once and leave the hero alone.
TEST(MiniGames, DoNotStartWithoutTheirThings)
{
    using enum MissionType;
    constexpr std::pair<MissionType, const char*> cases[] = {
        { ControlPanel, "switches" }, { CookingSoup, "station" }, { CookingSoupYesNo, "station" },
        { CookingPlate, "plates" },   { CookingCake, "cake" },
    };
    Kitchen room;
    // The rings lie at z = 1, 2, 3, 4 and 5, and the walk to z = 6 below leads through each. A
    // longer list of cases needs a longer walk.
    for (float z = 1; const auto& [type, lack] : cases)
        PutMission(room, { 0, 0, z++ }, { type, "CHANGEPERSO P_SOUP01" }, {});
    Pilot pilot(room, Slowly);

    pilot.WalkTo({ 0, 0, 6 });

    // The second word of each pair is how the complaint ends, so the line looked for is the type's
    // name followed by, for instance, "_1 has no plates". A count of 1 also rules out a mission
    // that complains in each frame.
    for (const auto& [type, lack] : cases)
        EXPECT_EQ(CountPrinted(std::string(GetMissionTypeEntry(type).Name) + "_1 has no " + lack), 1) << lack;
    EXPECT_TRUE(HasControl(pilot));
    // Each mission asked for another character with CHANGEPERSO. That he is still Pako shows that
    // the change isn't made before the mission knows it can start.
    EXPECT_TRUE(IsPlayedBy("P_PAKO"));
}

TEST(MiniGames, ArePlayedWithoutWhatOnlyAdornsThem)
{
    // Names of nodes that a game may do without. Adding one here claims that each of the games
    // below can be won without it.
    constexpr std::string_view spare[] = {
        "CAMERA_POS",  "CAMERA_TARGET",      "CAMERA_POS1",         "SOUND_NODE",         "START", "POS3", "DEF_POTA",
        "DEF_ANIMALS", "DEFINITION_BOUTONS", "DEFINITION_ANIMNODE", "DEFINITION_DUMMYPOS"
    };

    for (const Game& game : { Press, Soup, Choice, Potatoes, Plates, Cubs }) {
        SCOPED_TRACE(game.Name);
        Kitchen    room;
        const Spot mission = game.Put(room, Ahead, {});
        // The nodes are renamed, not removed, so the course keeps its shape and only the search by
        // name fails. Only direct sons of the mission are reached.
        for (writer::Node& son : mission->Sons) {
            if (std::ranges::count(spare, son.OwnName) > 0)
                son.OwnName = "MISLAID";
        }
        Pilot pilot(room, Slowly);

        PlayMiniGame(pilot, game.GetMission());

        EXPECT_TRUE(HasControl(pilot));
    }
}

TEST(MiniGames, ThingsBeyondTheirNumberAreLeftOutWithALine)
{
    Kitchen room;
    // The last argument makes a panel with 10 things under DEFINITION_SWITCH, two more than the 8
    // that are allowed.
    PutOilPress(room, Ahead.Table, 0, {}, 5);
    Pilot pilot(room, Slowly);

    BeginMiniGame(pilot, Press.GetMission());

    // ElementsAre wants this one line and no other, so the surplus is reported once and not for
    // each thing left out.
    EXPECT_THAT(pilot.GetErrors(), testing::ElementsAre(testing::HasSubstr("has 10 things in DEFINITION_SWITCH: only 8 count")));
    EXPECT_EQ(MissionManager_G::Get().FindRunning<Mission_ControlPanel>()->GetSwitchCount(), 8);
}

// ---- The rules of each -----------------------------------------------------------------------------------------------

TEST(MiniGames, SoupMakesDoWithTheIngredientsThatAreThere)
{
    for (const char* const count : { "200", "2" }) {
        Kitchen    room;
        const Spot soup  = PutSoupGame(room, Ahead, {});
        // The count goes in front, and its semicolon keeps it apart from the keys that the game
        // already has. Both a very high and a very low number must leave a soup that can be won.
        soup->UserDefine = std::string("NB_COMPONENT ") + count + ";" + soup->UserDefine;
        Pilot pilot(room, Slowly);

        PlayMiniGame(pilot, Soup.GetMission());

        EXPECT_TRUE(GetRecord(Soup.GetMission()).IsWon()) << count;
    }
}

TEST(MiniGames, SoupIsWonInItsLastTurn)
{
    AtTheTable table(Soup);
    // 7.5 seconds without a press. The hands start only then, and a single slip in counting the
    // turns would print a failure.
    table.Player.Wait(3 * 2.5f);  // three turns go by

    WinMiniGame(table.Player, table.Mission);

    EXPECT_EQ(CountPrinted("Mission Failure"), 0);
}

TEST(MiniGames, SoupShowsWhatItWantsOnlyOnceItCounts)
{
    for (const Game& game : { Soup, Choice }) {
        SCOPED_TRACE(game.Name);
        AtTheTable   table(game);
        const auto&  soup    = table.Get<PotGame>();
        auto&        hud     = *InGamePlayer_G::OfFirstPlayer();
        // The two pages are different classes, so one operand is cast to their common base; only
        // then does the conditional yield one reference that fits both.
        PotGamePage& page    = game.Put == PutSoupGame ? static_cast<PotGamePage&>(hud.Soup) : hud.SoupChoice;
        bool         isDrawn = false;
        PlayUntil(table.Player, [&] {
            // Set once a draw has been seen, and demanded by the end of the loop. Without it the
            // check could pass without ever having met a frame in which lots are drawn.
            isDrawn |= soup.IsDrawingLots();
            EXPECT_EQ(page.FindItem(PotGamePage::Wanted)->Hidden, soup.IsDrawingLots());
            return isDrawn && soup.GetScore() == 2 && soup.IsWaitingForButton();
        });
    }
}

TEST(MiniGames, TheTimeOfTheSoupStandsStillWhileTheCookThrows)
{
    AtTheTable   table(Choice, { .Time = 20 });
    const auto&  soup    = table.Get<PotGame>();
    // A reference into the HUD, so each look at it gives the value of the current frame.
    const float& used    = InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value;
    float        last    = 0;
    bool         wasBusy = false;
    PlayUntil(table.Player, [&] {
        const bool isBusy = !soup.IsWaitingForButton();
        // std::exchange hands back the state of the frame before. The gauge is compared only if
        // that frame was busy and this one is too; in the first busy frame it may still have
        // moved.
        if (std::exchange(wasBusy, isBusy) && isBusy) {
            EXPECT_EQ(used, last);
        }
        last = used;
        return soup.GetScore() == 2;
    });
    // If the gauge had stayed at zero throughout, the comparisons above would all have held
    // without proving anything.
    EXPECT_GT(last, 0);
}

// Plays until the words of the prank appear on the screen, then wins with the same hands. It fails
// if no prank comes within 60 seconds, or if the prank makes the dish impossible.
TEST(MiniGames, TheCubsPlayAPrankInTheSecondHalfAndTheDishIsMadeAllTheSame)
{
    constexpr float thoughtful = 1.2f;

    const std::pair<const Game*, const char*> pranks[] = { { &Choice, "mixed up" },
                                                           { &Punch, "hide their fruit" },
                                                           { &Plates, "nibbled" } };
    for (const auto& [game, words] : pranks) {
        SCOPED_TRACE(game->Name);
        // With a goal of four the second half comes soon. The turns last 3 seconds here, which
        // suits the thoughtful hands.
        AtTheTable   table(*game, { .Defines = "GOAL 4;PRANKS;TURN_TIME 3" });
        SkilledHands hands(SkilledHands::Device::Pad, thoughtful);
        table.Player.Until(
            "be fooled", [&] { return ScriptMgr().Hud->GetInGameText().find(words) != std::string::npos; }, 60,
            [&] { hands.Step(table.Player); });
        WinMiniGame(table.Player, table.Mission, hands);
    }
}

TEST(MiniGames, SoupGrowsQuickerWithEachPoint)
{
    constexpr int goal = 4;

    for (const float rate : { 30.0f, 144.0f }) {
        AtTheTable  table(Choice, { .Defines = "GOAL 4;QUICKENING 4" }, { .FramesPerSecond = rate });
        const auto& soup       = table.Get<PotGame>();
        // Time is booked under the score of the moment. Entry 0 also holds what passes before the
        // first question, which is why the comparison below is between entries 1 and 2.
        float       busy[goal] = {};  // seconds from an answer to the next question
        PlayUntil(table.Player, [&] {
            // The first condition also keeps the index inside the array: at a score of 4 there is
            // no entry left, and the loop ends in that same frame.
            if (soup.GetScore() < goal && !soup.IsWaitingForButton())
                busy[soup.GetScore()] += table.Player.GetStep();
            return soup.GetScore() == goal;
        });
        // The wait after the second point must be at least a tenth shorter than that after the
        // first. A plain "less than" could be satisfied by one frame more or less.
        EXPECT_LT(busy[2], 0.9f * busy[1]) << rate;
    }
}

TEST(MiniGames, SoupNeverWantsTheSameTwiceRunning)
{
    for (const Game& game : { Soup, Choice }) {
        SCOPED_TRACE(game.Name);
        AtTheTable  table(game);
        const auto& soup = table.Get<PotGame>();
        Handle_K    last;
        int         turns = 0;
        // The initialised capture makes isAsked last from call to call, and mutable lets the
        // lambda change it.
        PlayUntil(table.Player, [&, isAsked = false]() mutable {
            // Lets only the frame through in which a question begins: waiting now, and not waiting
            // in the frame before. Otherwise one question would be compared with itself in each of
            // its frames.
            if (std::exchange(isAsked, soup.IsWaitingForButton()) || !isAsked)
                return false;
            // The old icon is taken out while the new one is put in its place. In the first turn
            // the old one is an empty handle, so that turn passes as long as an icon is wanted at
            // all.
            EXPECT_FALSE(std::exchange(last, soup.GetWantedIcon()) == soup.GetWantedIcon());
            return ++turns == 9;
        });
    }
}

// Nothing is pressed here, so the first turn runs out. Its mark glows for a while and must be out
// when the next question comes, or it would look like an answer to that one.
TEST(MiniGames, TheButtonOfALostTurnIsGoneWhenTheNextOneBegins)
{
    AtTheTable  table(Soup);
    const auto& soup = table.Get<PotGame>();

    table.Player.Until("lose a turn", [&] { return soup.GetLastAnswer().Glow > 0; });
    table.Player.Until("be asked again", [&] { return soup.IsWaitingForButton(); });

    EXPECT_EQ(soup.GetLastAnswer().Glow, 0);
}

TEST(MiniGames, WhatWasPressedWronglyIsStillThereToBeSeen)
{
    AtTheTable  table(Soup);
    const auto& soup = table.Get<PotGame>();
    PlayUntil(table.Player, [&] { return soup.IsWaitingForButton() && soup.GetScore() > 0; });

    // Returns a copy, so that the list taken before the press can be compared with what the
    // prompts say later.
    const auto listButtons = [&] {
        std::vector<int> buttons;
        for (const PotGame::Prompt& prompt : soup.GetPrompts())
            buttons.push_back(prompt.Button);
        return buttons;
    };
    const std::vector<int> before = listButtons();
    table.Player.GetPad().Rest();
    // One frame with the pad at rest, so that the game sees the buttons released and takes what
    // follows for a new press.
    table.Player.RunFrame();
    // Flipping the lowest bit turns button 0 into 1 and 2 into 3, and the other way round, so the
    // button pressed is a wrong one whatever is asked.
    table.Player.Press(GetGameKey(before[static_cast<size_t>(soup.GetTargetStation())] ^ 1));
    // Looks at each frame for 0.3 seconds, about nine at this rate, because a prompt that changed
    // for a single frame would already confuse the player.
    for (float time = 0; time < 0.3f; time += table.Player.GetStep()) {
        EXPECT_EQ(listButtons(), before);
        table.Player.RunFrame();
    }
    table.Player.Until(
        "be asked for something else", [&] { return soup.IsWaitingForButton(); }, 2);
}

TEST(MiniGames, AWrongButtonSpoilsTheRightOne)
{
    AtTheTable  table(Choice);
    const auto& soup = table.Get<PotGame>();
    PlayUntil(table.Player, [&] { return soup.GetScore() == 1 && soup.IsWaitingForButton(); });

    for (int presses = 0; presses < 2; ++presses) {
        // Asked anew in each round, since the first slip leads to another question. The second
        // round only works if the game waits for a button again by then, after the 1.5 seconds
        // below.
        const int right = soup.GetPrompts()[soup.GetTargetStation()].Button;
        table.Player.Hold(GetGameKey(right));
        // The right button is held down already when the wrong one comes, so both arrive together
        // and the wrong one must win. Flipping the second bit pairs 0 with 2 and 1 with 3.
        table.Player.Press(GetGameKey(right ^ 2));
        table.Player.GetPad().Rest();
        EXPECT_EQ(table.Player.GetMover().StaticActionAnim, Anim::Refuse0) << "the cook says so";
        table.Player.Wait(1);
        EXPECT_GT(soup.GetLastAnswer().Glow, 0.2f) << "and it is marked for as long as one looks";
        table.Player.Wait(0.5f);
        // The score starts at 1. After the first slip it is still 1, after the second it is 0.
        EXPECT_EQ(soup.GetScore(), presses == 0 ? 1 : 0) << "only the first slip is free";
    }
}

TEST(MiniGames, NothingRunsOutWhileHeReadsHowItGoesAndHisFirstPressBegins)
{
    constexpr float longerThanATurn = 3.5f;

    Kitchen room;
    PutPunchGame(room, Ahead, {});
    Pilot pilot(room, Slowly);
    // Follows the path only until the mission exists. The pointer returned by the lambda serves as
    // the condition: null means not yet.
    Follow(pilot, { Ahead.Table }, [] { return FindMission(Punch.GetMission()); });
    pilot.Until("be asked", [] { return MissionManager_G::Get().FindRunning<Mission_CookingSoup>()->IsWaitingForButton(); });
    // Taken only after the wait above, when the mission is sure to be running.
    const auto& punch = *MissionManager_G::Get().FindRunning<Mission_CookingSoup>();
    pilot.Wait(longerThanATurn);
    // 1 is the full time to decide. After 3.5 seconds, longer than a turn, neither this nor the
    // game's clock has moved.
    EXPECT_EQ(punch.GetTimeToDecide(), 1);
    EXPECT_EQ(punch.GetElapsed(), 0);

    // The first press sets the clock going, and it isn't wasted on that: it has to be the right
    // button, and it must also count as the first point.
    pilot.Press(GetGameKey(punch.GetPrompts()[punch.GetTargetStation()].Button));
    EXPECT_GT(punch.GetElapsed(), 0);
    pilot.Until(
        "see it in the pot", [&] { return punch.GetScore() == 1; }, 3);
}

TEST(MiniGames, APotatoTakesThreeStrokesOfEachKind)
{
    AtTheTable  table(Potatoes);
    const auto& potatoes = table.Get<Mission_CuttingPotatoes>();
    PlayUntil(table.Player, [&] { return potatoes.IsPressing(); });

    // Goes on with the peeling strokes longer than needed, with a press of button 0 in between
    // each time. Those that come while she still peels must not count as chops.
    for (int i = 0; i < 4; ++i) {  // as the stick does that goes on turning
        table.Player.Press(GetGameKey(1));
        table.Player.Press(GetGameKey(0));
    }
    table.Player.Wait(0.35f);
    // Counting starts at 1 because the last press of the loop above already fell on a peeled
    // potato. Two more in the loop below make 3. MostPotatoes is only there to end the loop if no
    // press has an effect.
    int presses = 1;  // the last one
    for (; potatoes.IsPressing() && presses < Mission_CuttingPotatoes::MostPotatoes; ++presses)
        table.Player.Press(GetGameKey(0));

    EXPECT_EQ(presses, 3);
    EXPECT_EQ(potatoes.GetPotatoesDone(), 1);
    // The heap shrinks by the one potato that is done, and the next one still lies there.
    for (const auto& [potato, isTaken] : { std::pair{ "POTATO0", true }, { "POTATO1", false } })
        EXPECT_EQ(table.Player.Find(potato)->Flags.Has(NodeFlag::OutOfWorld), isTaken) << potato << " of the heap";
}

TEST(MiniGames, TheLastPotatoIsAGiantAndTakesMoreStrokes)
{
    AtTheTable  table(Potatoes);
    const auto& potatoes   = table.Get<Mission_CuttingPotatoes>();
    // Lets the hands peel until a potato is ready to be chopped, then taps by itself and returns
    // how many taps it took. The number done is noted first, as its change is what ends the
    // counting.
    const auto  chopPotato = [&] {
        const int done = potatoes.GetPotatoesDone();
        PlayUntil(table.Player, [&] { return potatoes.IsPressing(); });
        table.Player.Wait(0.4f);
        int taps = 0;
        for (; potatoes.GetPotatoesDone() == done && taps < Mission_CuttingPotatoes::MostPotatoes; ++taps)
            table.Player.Press(GetGameKey(0));
        return taps;
    };
    // All potatoes but the last take 3 taps. The loop stops one short, so the call after it gets
    // the giant, which takes 5.
    while (potatoes.GetPotatoesDone() < potatoes.GetPotatoCount() - 1)
        EXPECT_EQ(chopPotato(), 3);
    table.Player.Wait(1);
    table.Player.TakePicture("last_potato");
    EXPECT_EQ(chopPotato(), 5);
}

TEST(MiniGames, NoMoreThanTwoWrongFoodsComeInARow)
{
    // Turns of a tenth of a second let many foods go by in a short time, without a single press.
    AtTheTable    table(Plates, { .Defines = "MOSTWRONG 2;TURN_TIME 0.1" });  // she puts each away by herself
    const auto&   plates = table.Get<Mission_CookingPlate>();
    std::set<int> wrong;
    int           before = -1, inARow = 0, rightOnes = 0;
    table.Player.Until(
        "see her find it ten times", [&] { return rightOnes == 10; }, 60,
        [&] {
            // Evaluated once per food: as long as the same one is shown, the exchange returns it
            // again and the frame is skipped. The start value of -1 is no food, so the first one
            // counts as well.
            const int food = plates.GetPresented();
            if (food == std::exchange(before, food))
                return;
            const bool isRight = food == plates.GetNeeded();
            rightOnes += isRight;
            // The right food sets the row back to nothing. Wrong, wrong, right, wrong gives 1, 2,
            // 0, 1.
            inARow = isRight ? 0 : inARow + 1;
            EXPECT_LE(inARow, 2);
            // Each wrong food has to come once before one may come again. insert reports false for
            // a food already in the set; once five are in it, the check no longer applies.
            EXPECT_TRUE(isRight || wrong.size() == 5 || wrong.insert(food).second) << food << " comes again";
        });
}

TEST(MiniGames, EachQuickTapChopsAlsoRightAfterTheLastPeel)
{
    AtTheTable  table(Potatoes);
    const auto& potatoes = table.Get<Mission_CuttingPotatoes>();
    PlayUntil(table.Player, [&] { return potatoes.IsPressing(); });

    // One more peeling stroke after the last that was needed. It must not swallow the taps that
    // follow without a pause.
    table.Player.Press(GetGameKey(1));  // he still turns
    for (int tap = 0; tap < 3; ++tap)
        table.Player.Press(GetGameKey(0));
    // Gives the game one more frame to take in the third tap before it is counted.
    table.Player.RunFrame();
    EXPECT_EQ(potatoes.GetPotatoesDone(), 1);
}

TEST(MiniGames, OnlyAStickThatGoesRoundPeels)
{
    // Each call has a watch of its own, so half a circle from one string can't be completed by the
    // next.
    const auto countCircles = [](std::string_view ways) {
        Mission_CuttingPotatoes::CircleWatch watch;
        // Turns a sign into a direction: v and ^ are +1 and -1 on the first axis, > and < on the
        // second. A blank gives 0 and 0, a stick let go.
        return std::ranges::count_if(ways,
                                     [&](char way) { return watch.Follow((way == 'v') - (way == '^'), (way == '>') - (way == '<')); });
    };
    // Four directions aren't a circle yet; the fifth, back at the first one, closes it. Holding a
    // direction or letting go in between does no harm, either sense of turning counts, and going
    // to and fro doesn't.
    EXPECT_EQ(countCircles("^>v<"), 0);
    EXPECT_EQ(countCircles("^^ >v <^"), 1);
    EXPECT_EQ(countCircles("^<v>^"), 1);
    EXPECT_EQ(countCircles("<><><><><>"), 0);
}

TEST(MiniGames, WhoLetsAThingGoByLosesNothing)
{
    AtTheTable   table(Plates, { .Defines = "TURN_TIME 1" });
    const auto&  plates   = table.Get<Mission_CookingPlate>();
    const float& progress = InGamePlayer_G::OfFirstPlayer()->Plates.Value;
    // One food is put on the plate first. At zero progress a loss couldn't be seen.
    PlayUntil(table.Player, [&] { return progress > 0; });

    const float   before = progress;
    std::set<int> seen;
    // No button is touched while four different things are shown; each frame only notes what she
    // holds. The set ignores repeats, so it may take more than four turns.
    table.Player.Until(
        "see more things", [&] { return seen.size() == 4; }, 20, [&] { seen.insert(plates.GetPresented()); });

    EXPECT_EQ(progress, before);
}

TEST(MiniGames, NobodyWinsWhoPressesWithoutLooking)
{
    // Ways to play blindly: a list of keys pressed in turn, or the stick going round. With Circles
    // set the list may be empty, as it isn't read then.
    struct Hands {
        std::vector<Key> InTurn;
        bool             Circles = false;
    };
    const std::vector<Hands> blind = { { { Key::Right } },
                                       { { Key::Left } },
                                       { { Key::Right, Key::Left } },
                                       { { Key::Right, Key::Down, Key::Left, Key::Up } },
                                       { {}, true } };
    // A key every 0.2 seconds, and three turns of the stick per second.
    constexpr float          beat = 0.2f, turns = 3;

    // The goals and times are chosen so that each game comes to an end within the 90 seconds
    // granted below. The cake is tried in its forgiving form, in which hammering has the best
    // chance.
    const std::pair<const Game*, Terms> games[] = { { &Choice, { .Time = 5 } },
                                                    { &Punch, { .Defines = "GOAL 8;TURN_TIME 3 2" } },
                                                    { &Potatoes, { .Time = 5 } },
                                                    { &Plates, { .Defines = "TURN_TIME 2.8 1.5", .Time = 14 } },
                                                    { &Cubs, { .Defines = "FORGIVING", .Time = 30 } } };
    for (const auto& [game, terms] : games)
        for (const Hands& hands : blind) {
            SCOPED_TRACE(game->Name);
            AtTheTable table(*game, terms);
            Pilot&     pilot = table.Player;
            pilot.Until(
                "lose " + std::string(game->Name),
                [&] { return GetDialog() || CountPrinted("Mission Failure") + CountPrinted("Mission Success") > 0; }, 90,
                [&] {
                    const float time = pilot.GetTime(), angle = 2 * K_Pi * turns * time;
                    // The pad is let go in each frame and a key is held only in the first half of
                    // a beat, so each beat brings a new press. With four keys, 0.5 seconds is beat
                    // 2, which is Left. Circles is asked first, which keeps the modulo away from
                    // an empty list.
                    pilot.GetPad().Rest();
                    if (hands.Circles)
                        pilot.GetPad().SetStick(std::sin(angle), std::cos(angle));
                    else if (std::fmod(time, beat) < beat / 2)
                        pilot.Hold(hands.InTurn[static_cast<size_t>(time / beat) % hands.InTurn.size()]);
                });
            EXPECT_EQ(CountPrinted("Mission Success"), 0)
                << (hands.Circles ? "turning" : "hammering on so many keys: ") << hands.InTurn.size();
        }
}

TEST(MiniGames, WhatWasNeededIsStillTakenALittleLate)
{
    constexpr float late = 0.4f, tooLate = 0.9f;  // seconds after she has put away what was needed

    AtTheTable   table(Plates, { .Defines = "TURN_TIME 1.2" });
    Pilot&       pilot    = table.Player;
    const auto&  plates   = table.Get<Mission_CookingPlate>();
    const float& progress = InGamePlayer_G::OfFirstPlayer()->Plates.Value;
    const auto   isNeeded = [&] { return plates.GetPresented() == plates.GetNeeded(); };
    // Gets the first food onto the plate, so that the comparisons below start from a game well
    // under way.
    PlayUntil(pilot, [&] { return progress > 0; });

    for (const float delay : { late, tooLate }) {
        const float before = progress;
        pilot.Until(
            "see what is needed", [&] { return isNeeded() && plates.GetTimeToDecide() > 0; }, 30);
        // Waiting for the opposite finds the very frame in which she puts the needed thing away.
        // The delays are counted from there.
        pilot.Until("let it go by", std::not_fn(isNeeded));
        pilot.Wait(delay);
        pilot.Press(GetGameKey(0));
        pilot.Wait(0.1f);
        // Checked only for the shorter delay. After the longer one she may happen to hold the
        // needed thing or not.
        EXPECT_TRUE(isNeeded() || delay != late) << "she takes it up again";
        pilot.Wait(0.7f);
        // Holds in both directions: after 0.4 seconds the press must bring progress, after 0.9 it
        // must not.
        EXPECT_EQ(progress > before, delay == late);
    }
}

TEST(MiniGames, ARightPressCountsAsSoonAsAThingIsTakenUp)
{
    AtTheTable   table(Plates, { .Defines = "TURN_TIME 2" });
    Pilot&       pilot    = table.Player;
    const auto&  plates   = table.Get<Mission_CookingPlate>();
    const float& progress = InGamePlayer_G::OfFirstPlayer()->Plates.Value;
    for (int thing = 0; thing < 2; ++thing) {
        const float before = progress;
        // Unlike the tests that wait for GetTimeToDecide, this one goes by IsPresenting alone, so
        // the press falls at the earliest moment, when the thing has only just been taken up.
        pilot.Until(
            "see what is needed", [&] { return plates.IsPresenting() && plates.GetPresented() == plates.GetNeeded(); }, 30);
        pilot.Press(GetGameKey(0));
        pilot.Wait(0.1f);
        EXPECT_GT(progress, before);
    }
}

TEST(MiniGames, WhoRefusesALittleLateCanTakeWhatHasComeSince)
{
    AtTheTable   table(Plates, { .Defines = "TURN_TIME 1.2" });
    Pilot&       pilot    = table.Player;
    const auto&  plates   = table.Get<Mission_CookingPlate>();
    const float& progress = InGamePlayer_G::OfFirstPlayer()->Plates.Value;
    const auto   isNeeded = [&] { return plates.GetPresented() == plates.GetNeeded(); };

    // Waits for a thing that isn't needed, then for the moment when the needed one follows. A
    // refusal pressed right then was meant for the first thing.
    pilot.Until(
        "see something else", [&] { return !isNeeded() && plates.GetTimeToDecide() > 0; }, 30);
    pilot.Until("see what is needed in its place", isNeeded, 30);
    pilot.Press(GetGameKey(3));
    // Red and green about equal make a neutral colour. The refusal is neither a success nor a
    // mistake, so the needed thing can still be taken with button 0 further down.
    EXPECT_LT(std::abs(plates.RejectFlash.x - plates.RejectFlash.y), 0.1f) << "it counts for nothing: neither green nor red";
    pilot.Wait(0.2f);
    EXPECT_EQ(progress, 0);
    pilot.Press(GetGameKey(0));
    pilot.Wait(0.1f);
    EXPECT_GT(progress, 0);
}

TEST(MiniGames, WhoTakesWhatWasntWantedBeforeEitherHasntLooked)
{
    AtTheTable  table(Plates, { .Defines = "TURN_TIME 1.2" });
    Pilot&      pilot  = table.Player;
    const auto& plates = table.Get<Mission_CookingPlate>();
    const auto  isIdle = [&] { return plates.GetPresented() != plates.GetNeeded() && plates.GetTimeToDecide() > 0; };

    int before = -1;
    // Wants two different unneeded things with nothing needed between them. The thing before the
    // current one then wasn't needed either, so a press can't be a late answer to it and has to be
    // a mistake.
    pilot.Until(
        "see two such things, one after the other", [&] { return isIdle() && before >= 0 && plates.GetPresented() != before; }, 60,
        [&] {
            // The needed thing breaks the row, and the search starts over. Otherwise the first
            // unneeded thing of a row is kept and the condition above waits for a different one.
            if (plates.GetPresented() == plates.GetNeeded())
                before = -1;
            else if (before < 0 && isIdle())
                before = plates.GetPresented();
        });
    pilot.Press(GetGameKey(0));
    // The refusing animations are numbered like the foods, so the sum tells not only that she
    // refuses, but that she refuses the thing now shown.
    EXPECT_EQ(pilot.GetMover().StaticActionAnim, Anim::Refuse0 + plates.GetPresented());
}

TEST(MiniGames, EachHitIsSeenOnTheCake)
{
    AtTheTable table(Cake);
    // Looks at the parts of the cake's skeleton: a dab appears with a hit, and when the row is
    // complete HIDE_OK_0 takes the place of its dabs.
    const auto isThere = [&](const char* part) {
        return !PlayAnim_K::FindSkeleton(*table.Player.Find("CAKE"))->IsPartHidden(K_NameCrc(part));
    };
    EXPECT_FALSE(isThere("HIDE_DAB_0_0"));
    PlayUntil(table.Player, [&] { return isThere("HIDE_DAB_0_0"); });
    EXPECT_FALSE(isThere("HIDE_DAB_0_1") || isThere("HIDE_OK_0"));
    PlayUntil(table.Player, [&] { return isThere("HIDE_OK_0"); });
    EXPECT_FALSE(isThere("HIDE_DAB_0_0"));
}

TEST(MiniGames, WhoIsNotHeardAtThePlatesSeesIt)
{
    AtTheTable  table(Plates);
    Pilot&      pilot  = table.Player;
    const auto& plates = table.Get<Mission_CookingPlate>();
    // Exactly one plate of those needed. It also has to be true after the press, which shows that
    // a press into the gap between two plates changes nothing.
    const auto  isFull = [&] { return InGamePlayer_G::OfFirstPlayer()->Plates.Value == 1.0f / Mission_CookingPlate::PlatesToWin; };

    PlayUntil(pilot, isFull);
    pilot.Wait(0.4f);  // the next plate isn't there yet
    pilot.Press(GetGameKey(0));
    EXPECT_TRUE(isFull());
    // The fourth component must be well above zero, or the flash couldn't be seen; the first two
    // are about equal, which keeps it neutral.
    EXPECT_GT(plates.AcceptFlash.w, 0.5f);
    EXPECT_LT(std::abs(plates.AcceptFlash.x - plates.AcceptFlash.y), 0.1f) << "neither green nor red";
}

TEST(MiniGames, TheCookSaysWhoWasMasterlyAndPraisesEachDishOfWhoTookLong)
{
    // A time of 60 seconds to beat is within reach of these hands, one second is not, so the same
    // potatoes earn different words. The punch has words of its own.
    const struct {
        const Game& What;
        const char *ToBeat, *Words;
    } cases[] = { { Potatoes, "TOBEAT 60", "Masterly!" }, { Potatoes, "TOBEAT 1", "All chopped!" }, { Punch, "TOBEAT 1", "The punch is" } };
    for (const auto& [game, toBeat, words] : cases) {
        AtTheTable table(game, { .Defines = toBeat });
        PlayUntil(table.Player, [&] { return ScriptMgr().Hud->GetInGameText().find(words) != std::string::npos; });
    }
}

TEST(MiniGames, AnyPressGoesOnWhileTheCookCheers)
{
    constexpr float enough = 0.7f, atOnce = 0.8f;  // seconds

    for (const auto& [game, key] : { std::pair{ Potatoes, Key::A }, { Punch, Key::Down }, { Plates, Key::Pause }, { Cake, Key::B } }) {
        SCOPED_TRACE(game.Name);
        AtTheTable table(game);
        Pilot&     pilot = table.Player;
        // Waits for both the state and the animation, as StaticAction also serves for other
        // gestures of the cook.
        PlayUntil(pilot, [&] { return pilot.GetState() == State::StaticAction && pilot.GetMover().StaticActionAnim == Anim::Won; });
        pilot.Wait(enough);
        // Proves that the cheering is still going on. Without it the game might have been won by
        // itself, and the press would have shown nothing.
        ASSERT_FALSE(GetRecord(table.Mission).IsWon());
        pilot.TakePicture(std::string("Cheer_") + game.Name);
        // A different key for each game, Pause among them, stands for "any". The win must then
        // follow within 0.8 seconds.
        pilot.Press(key);
        pilot.Until(
            "go on", [&] { return GetRecord(table.Mission).IsWon(); }, atOnce);
        WaitForControl(pilot);
        EXPECT_FALSE(GetDialog());
    }
}

TEST(MiniGames, SheHoldsWhatTheRingRunsForAndNothingElse)
{
    // At 20 frames a second one frame is 50 ms long, so a food that changed a frame too early or
    // too late would be seen more easily than at 60.
    for (const float rate : { 60.0f, 20.0f }) {
        AtTheTable   table(Plates, { .Defines = "TURN_TIME 1.2" }, { .FramesPerSecond = rate });
        const auto&  plates = table.Get<Mission_CookingPlate>();
        const float& value  = InGamePlayer_G::OfFirstPlayer()->Plates.Value;
        PlayUntil(table.Player, [&] {
            const Skel_K& cook = *PlayAnim_K::FindSkeleton(*GetHeroNode());
            for (int food = 0; food < Mission_CookingPlate::IngredientCount; ++food) {
                const bool isHeld = !cook.IsPartHidden(K_NameCrc("FOOD" + std::to_string(food))), isShown = food == plates.GetPresented();
                // Two rules: a food that isn't the one presented must be hidden, and the presented
                // one may be missing from her hand only as long as the time to decide is zero,
                // that is, before the ring runs.
                EXPECT_TRUE(isShown || !isHeld) << rate << " frames: the last one, " << food;
                EXPECT_TRUE(isHeld || !isShown || plates.GetTimeToDecide() == 0) << rate << " frames: not yet " << food;
            }
            // The second condition stops at the first failure, which would otherwise be repeated
            // for each frame and food.
            return value > 0.5f || testing::Test::HasFailure();
        });
    }
}

TEST(MiniGames, EachPlateIsAnotherOne)
{
    AtTheTable        table(Plates);
    std::set<Node_K*> seen;
    float             farthest = 0;
    const Node_K&     pile     = *table.Player.Find("DEF_PLATE");
    const float&      value    = InGamePlayer_G::OfFirstPlayer()->Plates.Value;
    PlayUntil(table.Player, [&] {
        int onTheTable = 0;
        // Walks the plates of the pile in each frame. Those in the world are collected by address,
        // so the size of the set tells how many different plates were used, however long each of
        // them stood there.
        for (Node_K* plate = pile.FirstSon; plate; plate = plate->NextBrother)
            if (!plate->Flags.Has(NodeFlag::OutOfWorld)) {
                seen.insert(plate);
                ++onTheTable;
                // Keeps the greatest distance from the pile seen in any frame, since a plate is
                // back out of the world once it has been pushed away.
                farthest = std::max(farthest, Vec3f::Distance(plate->GetWorldPosition(), pile.GetWorldPosition()));
            }
        EXPECT_EQ(onTheTable, 1) << "each face has one nose";
        return value >= 1 || testing::Test::HasFailure();
    });
    EXPECT_EQ(seen.size(), Mission_CookingPlate::PlatesToWin);
    EXPECT_GT(farthest, 0.3f) << "the full ones are pushed away";

    WinMiniGame(table.Player, table.Mission);
    WaitForControl(table.Player);
    for (const Node_K* plate = pile.FirstSon; plate; plate = plate->NextBrother)
        EXPECT_TRUE(plate->Flags.Has(NodeFlag::OutOfWorld)) << "none flies on";
}

TEST(MiniGames, EachMistakeButTheFirstEmptiesThePlate)
{
    AtTheTable  table(Plates);
    Pilot&      pilot  = table.Player;
    const auto& plates = table.Get<Mission_CookingPlate>();
    // The food that an empty plate begins with. -1 means that no empty plate has been seen yet.
    int         first  = -1;
    K_InitRandomSeed(8);  // all mistakes can be made before the fourth plate

    // Three mistakes: a wrong food taken, which is forgiven, another one taken, and then a needed
    // one refused.
    for (const auto& [takesWrong, isFirst] : { std::pair{ true, true }, { true, false }, { false, false } }) {
        PlayUntil(pilot, [&] {
            const float filled = InGamePlayer_G::OfFirstPlayer()->Plates.Value * Mission_CookingPlate::PlatesToWin;
            // The gauge counts plates, and its fraction is the filling of the current one: 1.5 is
            // one full plate and a half, 2.0 is two full ones and an empty third. Only a whole
            // number means empty.
            if (filled == std::floor(filled))  // this plate is empty
                first = plates.GetNeeded();
            // The plate must already hold something, so that what is needed differs from the first
            // food; otherwise emptying it would change nothing that can be seen. The thing held up
            // must also fit the mistake about to be made.
            return plates.GetNeeded() != first && plates.IsPresenting() && (plates.GetPresented() != plates.GetNeeded()) == takesWrong;
        });
        pilot.Wait(4);  // she holds it up for as long as it takes
        const int needed = plates.GetNeeded();
        pilot.Press(GetGameKey(takesWrong ? 0 : 3));
        // After the forgiven mistake the same food is needed as before. After the others she is
        // back at the plate's first one.
        EXPECT_EQ(plates.GetNeeded(), isFirst ? needed : first) << "only the first one is forgiven";
        EXPECT_EQ(pilot.GetMover().StaticActionAnim, Anim::Refuse0 + plates.GetPresented()) << "the cook says so";
        pilot.Wait(1.5f);  // until she holds up something else
    }
}

TEST(MiniGames, AnimalsCanDoTheCooksWork)
{
    // The least an animal needs to play: one bone, one sphere, a ball to be seen and the
    // animations that the games call for.
    Figure animal;
    animal.Skeleton.Bones   = { { "SOL", "", {} } };
    animal.Skeleton.Spheres = { { "ALL", "SOL", { 0, 0, 0, 0.2f }, 0 } };
    animal.AddRigid(Shape().Use("STONE").Ball({}, { 0.1f, 0.1f, 0.1f }), "SOL");
    animal.Animations[Anim::Default] = animal.Animations[Anim::Wait] = {};
    // Relies on the animation numbers from Present0 to Refuse9 following one another, with those
    // of Accept0 to Accept9 in between. Only what comes before Accept0 loops.
    for (uint32_t number = Anim::Present0; number <= Anim::Refuse9; ++number) {
        animal.Animations[number] = { .Duration = 0.4f, .Loops = number < Anim::Accept0 };
        // Accepting is the only gesture with a key, halfway through its 0.4 seconds. It sends the
        // message that marks the moment of the touch.
        if (number >= Anim::Accept0 && number <= Anim::Accept9)
            AddKey(animal.Animations[number], { 0.2f, MsgActionTouches }, "SOL");
    }

    for (const Game& game : { Soup, Plates }) {
        Kitchen room;
        room.AddFigure("ANIMAL", animal);
        const Spot mission = game.Put(room, Ahead, { .Defines = "TIVELLE_MODE;ANIMAL_MODE;DEF_ANIMAL1 A1;DEF_ANIMAL2 A2;DEF_ANIMAL3 A3" });
        // For the plates the animals hang under the mission itself, for the soup under a mark of
        // their own above the table, so both ways of placing them are tried.
        const Spot herd    = game.Put == PutPlateGame ? mission : room.Mark("HERD", Ahead.Table + K_UpAxis);
        std::vector<Spot> animals;
        for (const char* const name : { "A1", "A2", "A3", "A4" })
            animals.push_back(herd.Put("ANIMAL", { 0, 0.1f, 0 }).Named(name));
        PutLinks(mission, "DEF_ANIMALS", animals);
        const Spot rails = mission.Mark("DEF_SPLINE", {});
        rails.PutSpline({ { 0, 0.5f, -1.2f }, { 1, 0.5f, -1 } });
        rails.PutSpline({ {}, { 0.1f, 0, 0 } });
        Pilot pilot(room, Slowly);
        BeginMiniGame(pilot, game.GetMission());
        const Vec3f eye = pilot.GetEye();
        // Clears what the pilot has recorded, so that WasIn below speaks only of the time in which
        // the animals are at work and not of how the game was begun.
        pilot.Forget();

        bool        hasEyeMoved = false;
        const float end         = pilot.GetTime() + 8;
        PlayUntil(pilot, [&] {
            hasEyeMoved |= Vec3f::Distance(pilot.GetEye(), eye) > 0.5f;
            return pilot.GetTime() > end;
        });
        pilot.TakePicture(std::string("Animals_") + game.Name);

        if (const auto* const plates = MissionManager_G::Get().FindRunning<Mission_CookingPlate>()) {
            EXPECT_TRUE(plates->GetNeededIcon().IsValid());
        }
        // The hero makes none of the cook's gestures while the animals do the work. The eye is
        // expected to move only in the game of plates.
        EXPECT_FALSE(pilot.WasIn(State::StaticAction)) << game.Name;
        EXPECT_EQ(hasEyeMoved, game.Put == PutPlateGame) << game.Name;
        WinMiniGame(pilot, game.GetMission());
    }
}

TEST(MiniGames, TheCubsHaveTheirFruitBetweenTheirPaws)
{
    constexpr float atOnce = 0.1f;

    AtTheTable  table(Punch, { .Defines = "QUICKENING 4" });
    const auto& punch = table.Get<PotGame>();
    // Late enough that the number of fruits has changed on the way and must still match the number
    // of cubs.
    PlayUntil(table.Player, [&] { return punch.GetCompletion() > 0.7f; });  // some have thrown, too
    table.Player.Until("be asked", [&] { return punch.IsWaitingForButton(); });
    table.Player.Wait(atOnce);

    // Tries the numbers from 0 to 99 and skips gaps as well as nodes out of the world, so the
    // numbering may have holes.
    const auto find = [&](const std::string& kind) {
        constexpr int        highestNumber = 99;
        std::vector<Node_K*> nodes;
        for (int number = 0; number <= highestNumber; ++number)
            if (Node_K* const node = table.Player.Find(kind + std::to_string(number)); node && !node->Flags.Has(NodeFlag::OutOfWorld))
                nodes.push_back(node);
        return nodes;
    };
    const std::vector<Node_K*> cubs = find("COURSE_CUB"), fruits = find("FRUIT");
    // An ASSERT, because with a fruit missing the distances below would only repeat the same
    // failure for each paw.
    ASSERT_EQ(fruits.size(), cubs.size());
    for (const Node_K* const cub : cubs)
        for (const char* const paw : { "LEFTHAND", "RIGHTHAND" }) {
            // The bone's matrix is relative to the cub, so the wrist has to go through the cub's
            // own matrix before it can be compared with a fruit.
            const Mat4x4& hand  = PlayAnim_K::FindSkeleton(*cub)->FindBone(K_NameCrc(paw))->GetWorldMatrix();  // in the cub's space
            const Vec3f   wrist = cub->GetWorldMatrix().TransformPoint(hand.GetTranslation());
            // Looks for the nearest fruit, whichever cub it belongs to; the numbers of cubs and
            // fruits needn't agree. Starting at 1 is enough, as anything from 0.11 on fails.
            float         reach = 1;
            for (const Node_K* const fruit : fruits)
                reach = std::min(reach, Vec3f::Distance(wrist, fruit->BSphere.ToVec3()));
            EXPECT_LT(reach, 0.11f) << paw;
        }
}

TEST(MiniGames, ThePunchHasTheColourOfTheLastJuiceUntilItIsMade)
{
    AtTheTable  table(Punch);
    const auto& punch  = table.Get<PotGame>();
    const auto  isSeen = [](const Node_K* juice) { return !juice->Flags.Has(NodeFlag::OutOfWorld); };
    // Counts the juices now in the world: none before the first point, exactly one after each, so
    // the new colour replaces the old one, and none again once the game has been left.
    const auto  count  = [&] {
        int seen = 0;
        for (const Node_K* juice = table.Player.Find("DEF_JUICE")->FirstSon; juice; juice = juice->NextBrother)
            seen += isSeen(juice);
        return seen;
    };
    EXPECT_EQ(count(), 0);
    for (const int score : { 1, 2 }) {
        PlayUntil(table.Player, [&] { return punch.GetScore() == score; });
        EXPECT_EQ(count(), 1);
    }
    WinMiniGame(table.Player, table.Mission);
    WaitForControl(table.Player);
    EXPECT_EQ(count(), 0);
}

TEST(MiniGames, LaterPhrasesMendTheCake)
{
    AtTheTable  table(Cake);
    Pilot&      pilot = table.Player;
    const auto& cake  = table.Get<Mission_CookingCake>();
    const auto  shows = [&](const char* part) { return !PlayAnim_K::FindSkeleton(*pilot.Find("CAKE"))->IsPartHidden(K_NameCrc(part)); };

    // Until 2.7 seconds only the first of the two notes in the row has come by. The hands then
    // rest for 3 seconds and miss the second.
    PlayUntil(pilot, [&] { return cake.GetElapsed() > 2.7f; });  // one note of two
    pilot.Wait(3);
    EXPECT_TRUE(shows("HIDE_KO_0"));
    EXPECT_FALSE(shows("HIDE_OK_0"));
    // Half of one row out of six, about 0.083.
    EXPECT_NEAR(cake.GetCompletion(), 0.5f / 6, 0.001f);

    // The hands play on until the cake is finished. The spoilt first row must have been made good
    // by then, without the game being started again.
    PlayUntil(pilot, [&] { return cake.IsDecorated(); });
    EXPECT_FALSE(shows("HIDE_KO_0"));
    EXPECT_TRUE(shows("HIDE_OK_0"));
}

TEST(MiniGames, OnlyARowWithoutASlipIsPraisedOnAForgivingCake)
{
    AtTheTable  table(Cake, { .Defines = "FORGIVING" });
    const auto& cake       = table.Get<Mission_CookingCake>();
    // The sound is what tells that a row is done. It has to come even though one of its two notes
    // was missed.
    const auto  isHalfIced = [&] {
        return static_cast<Agent_K*>(table.Player.Find("SOUND_SOUP")->AgentHdl.Get())->IsSoundPlaying(Sound::CookServe);
    };
    PlayUntil(table.Player, [&] { return cake.GetElapsed() > 2.7f; });  // one note of two
    table.Player.GetPad().Rest();
    table.Player.Until("hear that it is half iced", isHalfIced, 3);
    // On the forgiving cake the row counts in full, 1/6 or about 0.167, where the ordinary one
    // gives half of that for the same play.
    EXPECT_NEAR(cake.GetCompletion(), 1.0f / 6, 0.001f) << "though it counts";
}

TEST(MiniGames, AForgivingCakeIsDoneByWhoHitsTwoNotesOfEachRowAndThoseLate)
{
    constexpr float late = 0.12f, patience = 80;

    AtTheTable  table(Cake, { .Defines = "FORGIVING" });
    const auto& cake = table.Get<Mission_CookingCake>();
    int         row = -1, hits = 0;
    float       last = 0;
    table.Player.Until(
        "finish the cake", [&] { return cake.IsDecorated(); }, patience,
        [&] {
            table.Player.GetPad().Rest();
            // Lists the notes that are at least 0.12 seconds old, so each is noticed, and
            // answered, that much too late.
            const auto past = cake.GetNotesBetween(0, cake.GetElapsed() - late);
            // Goes on only if the newest of these notes has changed since the last frame, so each
            // is answered once. As the pad is let go at the start of every step, the press lasts a
            // single frame.
            if (past.empty() || past.back().Time == std::exchange(last, past.back().Time))
                return;
            // Counts the notes within a row. A new phrase number starts again at 1, and from the
            // third note on nothing is pressed.
            hits = past.back().Phrase == std::exchange(row, past.back().Phrase) ? hits + 1 : 1;
            if (hits <= 2)
                table.Player.Hold(GetGameKey(past.back().Button));
        });
    table.Player.GetPad().Rest();
}

TEST(MiniGames, TheHeroHopsAlongALongPanelAndNeverOffItsEnds)
{
    Kitchen room;
    PutOilPress(room, Ahead.Table, 0, { .Defines = "ASKBEFORELAUNCH 1351" }, 2);
    Pilot pilot(room, Slowly);
    BeginMiniGame(pilot, Press.GetMission());

    // Right leads to smaller x here. Two seconds of holding the key are more than the way to the
    // end takes, so he has to stop at 0.15 on either side of the middle instead of walking off.
    for (const auto& [key, x] : { std::pair(Key::Right, -0.15f), std::pair(Key::Left, 0.15f) }) {
        pilot.Press(key, 2);
        EXPECT_NEAR(pilot.GetPosition().x, x, 0.005f);
    }
    // Leaves at the end of the panel and begins anew, which shows that the shifted position
    // doesn't get in the way of the next start.
    GiveUp(pilot);
    EXPECT_TRUE(HasControl(pilot));

    BeginMiniGame(pilot, Press.GetMission());
    WinMiniGame(pilot, Press.GetMission());
    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::ControlPanelStrafRight, State::ControlPanelWait, State::ControlPanelStrafLeft));
    EXPECT_TRUE(HasControl(pilot));
}

TEST(MiniGames, ThePressWantsMoreThanItsLeversThrownInTurn)
{
    Kitchen room;
    PutOilPress(room, Ahead.Table);
    Pilot pilot(room, Slowly);
    BeginMiniGame(pilot, Press.GetMission());

    // Throws both levers by turns a hundred times without looking. The mission must still be
    // running after that, and must still be winnable.
    for (int i = 0; i < 100; ++i)
        pilot.Press(i % 2 == 0 ? Key::Jump : Key::Fight);
    EXPECT_NE(FindMission(Press.GetMission()), nullptr);

    WinMiniGame(pilot, Press.GetMission());
}

TEST(MiniGames, ThePressAsksForSomethingElseWhoIsSlowAndThenWaitsLonger)
{
    Kitchen room;
    PutOilPress(room, Ahead.Table);
    Pilot pilot(room, Slowly);
    BeginMiniGame(pilot, Press.GetMission());
    const auto& press = *MissionManager_G::Get().FindRunning<Mission_ControlPanel>();
    // Runs without a press until the press has begun to change its setting, or has finished doing
    // so.
    const auto  await = [&](bool isShuffling) {
        pilot.Until(
             "see it change", [&] { return press.IsShuffling() == isShuffling; }, 15);
    };
    float before = 0;
    for (int times = 0; times < 3; ++times) {
        const float asked = pilot.GetTime();
        await(true);
        // Each wait has to be more than a second longer than the one before it, starting from more
        // than one second for the first.
        EXPECT_GT(pilot.GetTime() - asked, before + 1);
        before = pilot.GetTime() - asked;
        // The next measurement must begin with the new setting in place, so the shuffling itself
        // isn't counted as waiting time.
        await(false);
    }
    WinMiniGame(pilot, Press.GetMission());
}

TEST(MiniGames, ThePressIsContentWithFourSettings)
{
    Kitchen room;
    PutOilPress(room, Ahead.Table);
    Pilot pilot(room, Slowly);
    BeginMiniGame(pilot, Press.GetMission());
    // The lid stands for the dark: as long as it is in the world, the press is unlit.
    const auto isDark = [&] { return !pilot.Find("PRESS_LID")->Flags.Has(NodeFlag::OutOfWorld); };
    EXPECT_TRUE(isDark());

    // The setting at the start counts, though no change led to it. Three changes then make four.
    int  settings   = 1;
    bool wasChanged = false;
    PlayUntil(pilot, [&] {
        const auto* const press     = MissionManager_G::Get().FindRunning<Mission_ControlPanel>();
        const bool        isChanged = press && press->IsShuffling();
        // Adds one only in the frame in which a change begins. When the mission is over, press is
        // null and counts as no change.
        settings += isChanged && !wasChanged;
        wasChanged = isChanged;
        return GetRecord(Press.GetMission()).IsWon();
    });
    EXPECT_EQ(settings, 4);
    EXPECT_FALSE(isDark()) << "lamps light up one after the other";
}

TEST(MiniGames, CaughtAtThePressHeGoesOnWithItDeadOrAlive)
{
    for (const bool struggles : { true, false }) {
        SCOPED_TRACE(struggles ? "shakes free" : "dies");
        Kitchen room;
        PutOilPress(room, Ahead.Table);
        PutMaltster(room, { 1.2f, 0, 2.2f }, -K_Pi / 2, { { -1, -0.1f, 2.3f }, { 2, 1.5f, 3 } });
        Pilot pilot(room, Slowly);
        BeginMiniGame(pilot, Press.GetMission());
        // Taken before the guard comes, to check afterwards that both the hero and the camera are
        // back where they were.
        const Vec3f stand = pilot.GetPosition(), eye = pilot.GetEye();
        // With so little life left, being held is deadly unless he shakes himself free, which
        // gives the two cases of this test.
        ScriptMgr().Life.Life = 1;

        pilot.WaitFor(State::CaughtByHuman, 30);
        // Swings the stick from side to side about four times a second (25 / 2 pi); in the other
        // case it stays in the middle.
        const auto swing = [&] { pilot.GetPad().SetStick(struggles ? std::sin(25 * pilot.GetTime()) : 0, 0); };
        pilot.Until(
            "be back at the press", [&] { return pilot.GetState() == State::ControlPanelWait; }, 40, swing);

        // Two truth values that must differ: he has been through a checkpoint exactly when he
        // didn't struggle.
        EXPECT_NE(pilot.WasIn(State::Checkpoint), struggles);
        ScriptMgr().GameMgr->Bonuses.HumanMode = true;  // once is enough
        pilot.GetPad().Rest();
        pilot.Wait(0.5f);
        EXPECT_LT(pilot.GetDistanceTo(stand), 0.01f);
        EXPECT_LT(Vec3f::Distance(pilot.GetEye(), eye), 0.01f);
        WinMiniGame(pilot, Press.GetMission());
        EXPECT_TRUE(HasControl(pilot));
    }
}

TEST(MiniGames, AnAnimationIsChosenByProgress)
{
    Kitchen room;
    Pilot   pilot(room, Slowly);

    // 0 gives the first animation and 0.6 one in between; 2.0 lies beyond the end and must give
    // the last one, not one past it.
    for (const auto& [progress, anim] :
         { std::pair(0.0f, Anim::PanelWait), { 0.6f, Anim::PanelRightBack }, { 2.0f, Anim::PanelLeftFlip } }) {
        pilot.GetMover().PlayAnimByProgress(Anim::PanelWait, Anim::PanelLeftFlip, progress);
        EXPECT_EQ(pilot.GetMover().AnimId, anim);
    }
}

TEST(MiniGames, StationsHoldTheHeroWithoutTheirMission)
{
    Kitchen     room;
    Pilot       pilot(room, Slowly);
    const Vec3f place                 = pilot.GetPosition();
    // StaticAction plays whatever is set here, so it needs a proper animation before that state is
    // entered.
    pilot.GetMover().StaticActionAnim = Anim::Punch;
    // The stick stays pushed forward throughout. A state that failed to hold the hero would let
    // him walk away and show in the distance.
    pilot.GetPad().SetStick(0, 1);

    using enum State;
    // The state set, and the one he must be in a second later. Some go on by themselves to a state
    // of waiting, others stay as they are without a mission to move them on.
    constexpr std::pair<State, State> cases[] = {
        { SemaphoreInit, SemaphoreCore },
        { ShootTargetInit, ShootTargetInit },
        { PushLiftEnd, PushLiftCurrent },
        { ControlPanelStrafLeft, ControlPanelStrafLeft },
        { ControlPanelActionRight, ControlPanelActionRight },
        { StaticAction, StaticWait },
    };
    for (const auto& [first, last] : cases) {
        pilot.GetMover().SetState(first);
        pilot.Wait(1);
        EXPECT_EQ(pilot.GetState(), last);
        EXPECT_LT(pilot.GetDistanceTo(place), 0.01f);
    }
}

// ---- As parts of the kitchen's missions --------------------------------------------------------------------------------

namespace {

// Shared by the rush and the trial. The tests below see the change to the dame at the start and
// the return to Pako at the end; BELL is one of the start places that Inn sets up.
const std::string AsTheDame = "ASKFORSAVEAFTER;FAILUREAFTERCONTINUE;CHANGEPERSO P_MORVEN;ORIGINLEVEL COURSE P_PAKO BELL";

/// A kitchen with the places at which Pako and the dame come back.
struct Inn : Kitchen {
    Inn()
    {
        // The names must match those used elsewhere: BELL in AsTheDame and in the lessons, RANGE
        // as the arrival in TableAt.
        StartAt({ 0, 0, -1 }, 0, "BELL");
        StartAt(Range, 0, "RANGE");
    }
    // A table under a parent is placed relative to it, so the parent's position is given as from.
    // With x = -1 and Ring it comes to (-1, 0, 3), which is (-1, 0, 4) in the world.
    static Station TableAt(float x, const Vec3f& from = {})
    {
        return { .Table = Vec3f{ x, 0, 4 } - from, .Player = "P_MORVEN", .Arrival = "RANGE" };
    }

    static constexpr Vec3f Ring{ 0, 0, 1 }, Range{ 0, 0, 2 };
};

void PutTrial(Inn& inn, float time)
{
    // Both dishes name the trial's mission in their keys, so that they belong to it. A change of
    // the mission's name has to be made here too.
    const Terms dish{ .Defines = "MODE_MORVENTIMAKING;ONLYSTART MISSION_MORVENTIMAKING1", .IsPart = true };
    // Unlike in the rush, the dishes are put into the inn itself and only handed to the trial, so
    // TableAt needs no offset.
    const Spot  trial =
        PutKitchenTrial(inn, Inn::Ring, { PutSoupGame(inn, Inn::TableAt(-1), dish), PutCakeGame(inn, Inn::TableAt(1), dish) },
                        { .Defines = AsTheDame, .Time = time });
    // Relative to the trial, which stands at Ring: the difference of (0, 0, 1) lands at Range.
    PutStartPoint(trial, Inn::Range - Inn::Ring, { 0, 0, 3 });
}

}  // namespace

TEST(KitchenMissions, TheBellOpensOneLessonAfterTheOther)
{
    constexpr Vec3f bell{ 0, 0, 2 };

    Inn        inn;
    // Three tables side by side at x = -2, 0 and 2, turned by half their x, each with a ring of
    // its own in front and the bell as the place to come back to.
    const auto lesson = [](float x) {
        return Station{ .Table = { x, 0, 6 }, .Heading = x / 2, .Ring = Vec3f{ x, 0, 3 }, .Arrival = "BELL" };
    };
    const Terms part{ .IsPart = true };
    PutKitchenLessons(inn, Inn::Ring, bell,
                      { PutSoupChoice(inn, lesson(-2), part), PutPotatoGame(inn, lesson(0), part), PutPlateGame(inn, lesson(2), part) });
    Pilot pilot(inn, Slowly);
    BeginMission(pilot, "MISSION_PREMORVENTIMAKING1");

    for (const Game& game : { Choice, Potatoes, Plates }) {
        // The next lesson is still closed at this point, also after the one before it has been
        // won. Only the walk to the bell opens it.
        EXPECT_FALSE(GetRecord(game.GetMission()).IsOpen());
        Follow(pilot, { bell });
        BeginMiniGame(pilot, game.GetMission());
        PlayFor(pilot, 3);
        pilot.TakePicture(std::string("Lesson_") + game.Name);
        WinMiniGame(pilot, game.GetMission());
        WaitForControl(pilot);
        EXPECT_TRUE(IsPlayedBy("P_PAKO"));
        // Each lesson puts him back at the bell, which the next round of the loop relies on to get
        // there again.
        EXPECT_LT(pilot.GetDistanceTo("Plot1_BELL"), 0.1f);
    }
}

TEST(KitchenMissions, TheDameServesFiveOrders)
{
    Inn         inn;
    const Spot  rush = PutKitchenRush(inn, Inn::Ring, { "ICON_SOUP", "ICON_SOUP" }, { .Defines = AsTheDame });
    const Terms order{ .Defines = "ONLYSTART MISSION_COOKINGMORVENTI1", .IsPart = true };
    PutStartPoint(rush, Inn::Range - Inn::Ring, { 0, 0, 3 });
    PutSoupGame(rush, Inn::TableAt(-1, Inn::Ring), order);
    PutSoupChoice(rush, Inn::TableAt(1, Inn::Ring), order);
    Pilot pilot(inn, Slowly);
    BeginMission(pilot, "MISSION_COOKINGMORVENTI1");

    // Two pots take turns over five orders. The loop checks before each one that the dame, and not
    // Pako, is back between the dishes.
    for (const Game& game : { Soup, Choice, Soup, Choice, Soup }) {
        ASSERT_TRUE(IsPlayedBy("P_MORVEN"));
        pilot.Until("get an order", [&] { return GetRecord(game.GetMission()).IsOpen(); });
        pilot.TakePicture("Rush");
        PlayMiniGame(pilot, game.GetMission());
    }

    EXPECT_TRUE(HasControl(pilot));
    EXPECT_TRUE(GetRecord("MISSION_COOKINGMORVENTI1").IsWon());
    EXPECT_TRUE(IsPlayedBy("P_PAKO"));
}

TEST(KitchenMissions, ALostRushIsTriedAgainAndLeftPotByPot)
{
    Inn         inn;
    const Spot  rush = PutKitchenRush(inn, Inn::Ring, { "ICON_SOUP" }, { .Defines = AsTheDame });
    const Terms order{ .Defines = "ONLYSTART MISSION_COOKINGMORVENTI1", .IsPart = true };
    PutStartPoint(rush, Inn::Range - Inn::Ring, { 0, 0, 3 });
    PutSoupChoice(rush, Inn::TableAt(0, Inn::Ring), order);
    Pilot pilot(inn, Slowly);
    BeginMission(pilot, "MISSION_COOKINGMORVENTI1");
    // Serves nothing, so the rush's time runs out and the offer to try again comes up.
    AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain, 60);
    WaitForControl(pilot);
    ASSERT_TRUE(FindMission("MISSION_COOKINGMORVENTI1"));
    EXPECT_TRUE(IsPlayedBy("P_MORVEN"));

    PlayMiniGame(pilot, Choice.GetMission());
    pilot.Until("get the next order", [&] { return GetRecord(Choice.GetMission()).IsOpen(); });
    BeginMiniGame(pilot, Choice.GetMission());
    // Giving up here leaves only the pot: the rush goes on, with the dame and with what she has
    // served. The second GiveUp, now with no mini game on top, ends the rush as well.
    GiveUp(pilot);
    EXPECT_FALSE(FindMission(Choice.GetMission()));
    EXPECT_TRUE(IsPlayedBy("P_MORVEN"));
    ASSERT_TRUE(FindMission("MISSION_COOKINGMORVENTI1"));
    EXPECT_EQ(MissionManager_G::Get().FindRunning<Mission_CookingMorventi>()->GetServed(), 1) << "what was served stays so";

    GiveUp(pilot);
    EXPECT_FALSE(FindMission("MISSION_COOKINGMORVENTI1"));
    EXPECT_TRUE(IsPlayedBy("P_PAKO"));
}

TEST(KitchenMissions, TheTrialCanBeLeftAndBegunAgain)
{
    Inn inn;
    PutTrial(inn, 200);
    Pilot pilot(inn, Slowly);
    for (int round = 0; round < 2; ++round) {
        BeginMission(pilot, "MISSION_MORVENTIMAKING1");
        // Matters in the second round: the clock has to start from the beginning and not from
        // where the first round was left.
        EXPECT_LT(FindMission("MISSION_MORVENTIMAKING1")->GetElapsed(), 3);
        GiveUp(pilot);
        EXPECT_FALSE(FindMission("MISSION_MORVENTIMAKING1"));
        EXPECT_TRUE(IsPlayedBy("P_PAKO"));
    }
}

TEST(KitchenMissions, TheTrialIsWonDishByDishWhileItsClockRuns)
{
    Inn inn;
    PutTrial(inn, 200);
    Pilot pilot(inn, Slowly);
    BeginMission(pilot, "MISSION_MORVENTIMAKING1");

    for (const Game& game : { Soup, Cake }) {
        const float before = FindMission("MISSION_MORVENTIMAKING1")->GetElapsed();
        pilot.Wait(1);
        // The clock runs on while she merely stands among the tables, by about as much as has been
        // waited.
        EXPECT_GT(FindMission("MISSION_MORVENTIMAKING1")->GetElapsed(), before + 0.9f);
        pilot.TakePicture("Trial");
        BeginMiniGame(pilot, game.GetMission());
        PlayFor(pilot, 8);
        pilot.TakePicture(std::string("Trial_") + game.Name);
        WinMiniGame(pilot, game.GetMission());
        if (game.Put == PutCakeGame)
            break;  // nothing is left to see among the tables
        pilot.Until("be back among the tables", [] { return IsPlayedBy("P_MORVEN"); });
        // The gauge has to show the trial's time as soon as she is back, before the next frames of
        // play would refresh it.
        EXPECT_GT(InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value, 0) << "though nothing has moved yet";
        WaitForControl(pilot);
    }
    pilot.Until("win the trial", [] { return GetRecord("MISSION_MORVENTIMAKING1").IsWon(); });
    WaitForControl(pilot);

    EXPECT_TRUE(HasControl(pilot));
    EXPECT_TRUE(IsPlayedBy("P_PAKO"));
}

TEST(KitchenMissions, WhatIsOnTheTrackWhenTheTrialsTimeIsUpStillCounts)
{
    Inn inn;
    PutTrial(inn, 10);
    Pilot pilot(inn, Slowly);
    BeginMission(pilot, "MISSION_MORVENTIMAKING1");
    BeginMiniGame(pilot, Cake.GetMission());
    const auto& cake = dynamic_cast<const Mission_CookingCake&>(*FindMission(Cake.GetMission()));
    // Nothing is played, so the trial's time runs out while the cake's notes are still going by.
    // The assertion after it makes sure that no row has counted yet.
    pilot.Until(
        "let the time run out", [] { return InGamePlayer_G::OfFirstPlayer()->MiniGameGauge.Value >= 1; }, 90);
    ASSERT_EQ(cake.GetCompletion(), 0);

    // What is hit after the end of the time still adds to the cake. The trial is lost nonetheless,
    // as the wait below demands.
    PlayUntil(pilot, [&] { return cake.GetCompletion() > 0; });
    pilot.Until(
        "lose all the same", [] { return !FindMission("MISSION_MORVENTIMAKING1"); }, 30, [&] { Route({}).Step(pilot); });
}

TEST(KitchenMissions, TheTrialEndsWhereverItsTimeRunsOut)
{
    // The last case has no game: she stands between the tables when the time is up. The cast is
    // needed because a bare nullptr has another type, and the list couldn't deduce one.
    for (const Game* const game : { &Soup, &Cake, static_cast<const Game*>(nullptr) }) {
        SCOPED_TRACE(game ? game->Name : "between the tables");
        Inn inn;
        PutTrial(inn, 10);
        Pilot pilot(inn, Slowly);
        BeginMission(pilot, "MISSION_MORVENTIMAKING1");
        if (game)
            BeginMiniGame(pilot, game->GetMission());

        bool isTold = false;
        pilot.Until(
            "lose", [] { return !FindMission("MISSION_MORVENTIMAKING1"); }, 90,
            [&] {
                // The same rule as for the single games: once words have been shown, no gauge may
                // be left on the screen after they are gone.
                isTold |= GetDialog() != nullptr;
                EXPECT_FALSE(isTold && !GetDialog() && IsAnyGaugeOpen());
                Route({}).Step(pilot);
            });

        EXPECT_TRUE(HasControl(pilot));
        EXPECT_TRUE(IsPlayedBy("P_PAKO"));
        EXPECT_EQ(CountPrinted("Mission Success"), 0);
    }
}

// ---- Outside the story -------------------------------------------------------------------------------------------------

namespace {

// Unlike Game, a ware carries its mission's full name, for the number needn't be 1: the cubs' cake
// is MISSION_COOKINGCAKE2 here. Title is the label of the button chosen in the shop, so it must
// match the menu's text.
struct Ware {
    const char* Name;
    const char* Mission;
    const char* Title;
};

void PrintTo(const Ware& ware, std::ostream* stream)
{
    *stream << ware.Name;
}

/// Of the sample's inn, in the order of the kitchen cup.
constexpr Ware Wares[] = { { "Choice", "MISSION_COOKINGSOUPYESNO1", "Seasoning the soup" },
                           { "Potatoes", "MISSION_CUTTINGPOTATOES1", "Cutting potatoes" },
                           { "Plates", "MISSION_COOKINGPLATE1", "Dishing up" },
                           { "Cubs", "MISSION_COOKINGCAKE2", "Icing the cake" } };

constexpr float LoadingTime = 120;  // seconds, at the most

// AwaitsHero is off because play begins in the menus, where there is no hero to wait for. Tests
// with this setup therefore wait for the MAIN dialog first.
const Setup OwningAll{ .Play = AtTheTitle.Play, .Lines = "BuyAll", .FramesPerSecond = 20, .AwaitsHero = false };

// Goes back and forth once before beginning: B leads from the rules to the pause menu, B there
// leads back to the rules, and only A starts the game.
void PutRulesAway(Pilot& pilot, const Ware& ware)
{
    WaitForDialog(pilot, "TUTORIAL", LoadingTime);
    pilot.Wait(0.3f);
    pilot.TakePicture(std::string("Rules_") + ware.Name);
    EXPECT_GT(ReadDialog().size(), 80u);
    pilot.Press(Key::B);
    WaitForDialog(pilot, "PAUSEMAIN");  // who wants a rest doesn't want to begin
    pilot.Press(Key::B);
    WaitForDialog(pilot, "TUTORIAL");
    pilot.Press(Key::A);
}

struct EachWare : testing::TestWithParam<Ware> {};

}  // namespace

TEST_P(EachWare, StartsFromTheShopAndKeepsTheBestTimes)
{
    constexpr float played = 4;  // seconds

    const Ware& ware = GetParam();
    Pilot       pilot(OwningAll);
    WaitForDialog(pilot, "MAIN", LoadingTime);
    for (const char* const button : { "Extras", "Games", ware.Title })
        Choose(pilot, button);
    PutRulesAway(pilot, ware);

    // The loop runs once for each try; results is the number of times that must be in the list by
    // then. "Try again" leads into the second round, "Quit" out of it.
    for (const size_t results : { 1, 2 }) {
        // After "Try again" the mission found may still be the one just won, so its existence
        // alone isn't enough.
        pilot.Until("begin", [&] { return FindMission(ware.Mission) && !FindMission(ware.Mission)->IsWon(); });
        PlayFor(pilot, played);
        pilot.TakePicture(std::string("Shop_") + ware.Name);
        EXPECT_EQ(InGamePlayer_G::OfFirstPlayer()->Stopwatch.Text, FormatTime(FindMission(ware.Mission)->GetElapsed(), true));
        WinMiniGame(pilot, ware.Mission);
        WaitForDialog(pilot, "MINIGAMESUCCESS");
        pilot.TakePicture(std::string("Shop_won_") + ware.Name);
        // Each try lasts longer than the 4 seconds played before WinMiniGame, so a time above that
        // is one of this test's own. Entries at or below it aren't counted.
        EXPECT_EQ(std::ranges::count_if(GetRecord(ware.Mission).Best, [](const MissionResult& best) { return best.Time > played; }),
                  results);
        EXPECT_FALSE(GetRecord(ware.Mission).IsWon(true));
        Choose(pilot, results == 1 ? "Try again" : "Quit");
    }
    WaitForDialog(pilot, "SHOP", LoadingTime);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(, EachWare, testing::ValuesIn(Wares), [](const auto& ware) { return ware.param.Name; });

TEST(KitchenCup, IsWonByWhoDawdlesLess)
{
    Pilot pilot(OwningAll);
    WaitForDialog(pilot, "MAIN", LoadingTime);
    for (const char* const button : { "Multiplayer", "Championship", "Start" })
        Choose(pilot, button);

    bool isFirst = true;  // who plays second begins the next game
    for (const Ware& ware : Wares) {
        for (int turn = 0; turn < 2; ++turn) {
            // Flips only at the second turn. The order is therefore player 1, player 2 in the
            // first game, then 2, 1 in the second, then 1, 2 again.
            isFirst ^= turn > 0;
            WaitForDialog(pilot, "STARTCHAMPIONSHIP", LoadingTime);
            pilot.TakePicture("Cup_begins");
            EXPECT_THAT(ReadDialog(), testing::HasSubstr(isFirst ? "Player 1" : "Player 2"));
            EXPECT_EQ(pilot.GetMover().GetSkeleton()->IsPartHidden(K_NameCrc("SLICE0")),
                      ware.Mission == std::string("MISSION_CUTTINGPOTATOES1"))
                << "no potato is cut before she begins";
            Choose(pilot, "Continue");
            // Player 1 idles for 5 seconds in each game and player 2 not at all, so player 2 must
            // win the cup.
            pilot.Wait(isFirst ? 5 : 0);
            WinMiniGame(pilot, ware.Mission);
        }
        // Comes after both have played, once for each game, the last one included.
        WaitForDialog(pilot, "NEXTPLAYER");
        pilot.Wait(0.4f);
        pilot.TakePicture("Cup_next");
        Choose(pilot, "Continue");
    }

    WaitForDialog(pilot, "ENDCHAMPIONSHIP");
    pilot.TakePicture("Cup_won");
    EXPECT_THAT(ReadDialog(), testing::HasSubstr("Winner: Player 2"));
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(MiniGames, OneOfTheShopThatIsLostBeginsAgain)
{
    constexpr float wholeMusic = 1100;

    for (const Game& game : { Potatoes, Plates, Cake }) {
        SCOPED_TRACE(game.Name);
        Kitchen room;
        // A price puts the game among the wares, and as it is the only one in this room, pressing
        // A below picks it.
        game.Put(room, Ahead, { .Time = 50, .Price = 1 });
        Pilot pilot(room, OwningAll);
        WaitForDialog(pilot, "MAIN", LoadingTime);
        Choose(pilot, "Extras");
        Choose(pilot, "Games");
        pilot.Press(Key::A);
        WaitForDialog(pilot, "TUTORIAL", LoadingTime);
        Choose(pilot, "Continue");

        if (game.Put == PutCakeGame) {  // its music begins anew, unasked
            const MissionTemplate_G& cake = *FindMission(game.GetMission());
            // Two seconds get the clock past the first one. Without them the condition below would
            // hold at once, before the music had ended.
            pilot.Wait(2);
            // The clock falling below one second is the sign of a new beginning, since no dialog
            // announces it for the cake.
            pilot.Until(
                "hear the music end", [&] { return cake.GetElapsed() < 1; }, wholeMusic);
        } else {
            AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain, wholeMusic);
            pilot.Until("begin again", [&] { return !FindMission(game.GetMission())->IsLost(); });
        }

        WinMiniGame(pilot, game.GetMission());
        WaitForDialog(pilot, "MINIGAMESUCCESS");
    }
}
