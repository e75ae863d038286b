/*
 * Plays what lies beside the story from end to end: the shop, the level menu, hunts for two on one
 * screen and cups played in turns. Many tests lay out a small course, start at the title, press
 * buttons by their text and compare dialogs, scores and the heroes' states. Those of a hunt go
 * through BeginHunt, which ends both players' time of grace, and TakePad chooses whose hero the
 * pilot moves and asks about. Those of a cup go through BeginCup and WaitForTheSlide, and often
 * through GiveTurnUp.
 */
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Kernel/Language_K.h"
#include "Menus/DialogLook.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_CollectTrigger.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rides.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/Renderer_K.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

#include <SDL.h>

using testing::AllOf;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Top and Bottom are the ends of the slide; Bottom is also where the tests steer to finish a turn.
constexpr Vec3f Apple{ 0, 0, 2 }, Top{ 3, 0, 0 }, Bottom{ 3, 0, 3 }, Plum{ -2, 0, 2 };

/// A mission that earns what the slide costs, and a game for two.
struct Fair : Course {
    Fair()
    {
        PutLawn(*this);
        PutSweep(*this, { 0, 0, 1 }, Find::Apple, { Apple });
        // The price equals what the sweep earns: the first test of the shop sees too few points,
        // then 10 after the mission is won, and 0 after the purchase.
        PutGlide(*this, { 3, 0, -1 }, { Top, Bottom }, { .After = "MISSION_COLLECTTRIGGER1", .Price = 10 });
        Declare("AddChampionShip SLIDECHAMPIONSHIP 0 0 0 COURSE_GLISSADE1");
        Declare("AddMultiGame PLUMS 0 0 0 %");
    }
};

/// At the title, with all that the shop sells.
/// Nothing, or what a hunt teaches everybody once, when there is nothing else to say.
auto IsALessonAtMost()
{
    return testing::AnyOf(std::string(), HasSubstr("shows your next plum"), HasSubstr("turns you to the plum"),
                          HasSubstr("shows the other player"), HasSubstr("a plum drops out"), HasSubstr("plum is up there"));
}

// Starts at the title with everything in the shop bought, for tests that need the slide but not
// the way to it. No hero is awaited, since they wait for a dialog first.
const Setup OwningAll{ .Play = "PlayLevel MENU02", .Lines = "BuyAll", .AwaitsHero = false };

/// From the title to the first card of the cup that is chosen there.
void BeginCup(Pilot& pilot)
{
    WaitForDialog(pilot, "MAIN");
    for (const char* const button : { "Multiplayer", "Championship", "Start" })
        Choose(pilot, button);
    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
}

/// In the pause.
void GiveTurnUp(Pilot& pilot)
{
    // Giving up is asked about once more, hence the second button.
    Choose(pilot, "Give up");
    Choose(pilot, "Yes");
}

void RunUntilDialog(Pilot& pilot, const Vec3f& goal, const std::string& dialog)
{
    // The end of a turn may take the hero away before its dialog shows, so either of the two ends
    // the steering; only then is the named dialog awaited.
    pilot.Until(
        "come to the end", [&] { return GetDialog() || !pilot.HasHero(); }, 15, [&] { pilot.SteerTo(goal); });
    WaitForDialog(pilot, dialog, 30);
}

void ReadRules(Pilot& pilot)
{
    WaitForDialog(pilot, "TUTORIAL", 30);
    Choose(pilot, "Continue");
}

void WaitForTheSlide(Pilot& pilot)
{
    // Waits until the mission exists and nothing blocks the game. That may hold for just one frame
    // before a countdown blocks it again, so a single wait would let the caller steer while his
    // hero is still held.
    pilot.Until(
        "be on the slide", [&] { return pilot.HasHero() && FindMission("MISSION_GLISSADE1") && !ScriptMgr().IsGameplayBlocked(); }, 20);
    pilot.RunFrame();  // in a cup, the countdown begins
    pilot.Until("start", [] { return !ScriptMgr().IsGameplayBlocked(); });
}

}  // namespace

TEST(Shop, PointsFromPlayBuyAGameThatStartsFromTheShopAndStaysBought)
{
    {
        // The first game ends with this block. The one below it starts anew and so shows what was
        // really kept.
        Fair  fair;
        Pilot pilot(fair, AtTheTitle);
        WaitForDialog(pilot, "MAIN");
        Choose(pilot, "Extras");
        pilot.TakePicture("extras");
        Choose(pilot, "Games");
        Choose(pilot, "The peat slide");
        EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("slide 10"), HasSubstr("too few points"), HasSubstr("until you quit")));
        // Moving to another button takes the refusal away again.
        Select(pilot, "Back");
        EXPECT_THAT(ReadDialog(), testing::Not(HasSubstr("too few points")));
        Choose(pilot, "Back");
        Choose(pilot, "Back");

        BeginNewGame(pilot);
        WaitForControl(pilot);
        BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
        WinMission(pilot, "MISSION_COLLECTTRIGGER1", { Apple });
        AnswerDialog(pilot, TextId::MissionWon, TextId::SaveAndContinue);
        WaitForControl(pilot);
        QuitToTitle(pilot);

        // Answering No must leave all 10 points where they are; the same button then asks again.
        for (const char* const button : { "Extras", "Games", "The peat slide", "No" })
            Choose(pilot, button);
        EXPECT_THAT(ReadDialog(), HasSubstr("Points: 10"));
        Choose(pilot, "The peat slide");
        Choose(pilot, "Yes");
        pilot.TakePicture("shop");
        EXPECT_THAT(ReadDialog(), HasSubstr("Points: 0"));
        // What is bought starts with the same button that sold it.
        Choose(pilot, "The peat slide");
        ReadRules(pilot);
        WaitForTheSlide(pilot);
        RunUntilDialog(pilot, Bottom, "MINIGAMESUCCESS");
        pilot.TakePicture("mini_game_success");
        EXPECT_THAT(ReadDialog(), ContainsRegex("1. Player 1 00:0[1-9]"));
        // The slide was won from the shop, which must not count for the story.
        EXPECT_FALSE(GetRecord("MISSION_GLISSADE1").IsWon(true)) << "the story knows nothing of it";

        Choose(pilot, "Try again");
        WaitForTheSlide(pilot);
        RunUntilDialog(pilot, Bottom, "MINIGAMESUCCESS");
        EXPECT_THAT(ReadDialog(), HasSubstr("2. Player 1"));
        Choose(pilot, "Quit");
        WaitForDialog(pilot, "SHOP");
        EXPECT_EQ(MissionManager_G::Get().GetPlayMode(), PlayMode::Story);
    }
    Fair  fair;
    Pilot pilot(fair, AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Extras");
    Choose(pilot, "Games");
    // Where the price of 10 stood, the entry now offers to play.
    EXPECT_THAT(ReadDialog(), HasSubstr("slide Play"));
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.Entries[0].GetRecord()->Best[1].Name, "Play");
}

// The course holds a save point and an exit to another level, and the hero runs over both while he
// plays a game from the shop. Neither may do anything, and quitting has to restore the life and
// the progress that the story had before.
TEST(Shop, AGameThatIsLeftInTheMiddleLeavesTheStoryAsItWas)
{
    constexpr Vec3f savePoint{ -2, 0, -1 }, beyondExit{ -2, 0, -2.5f };

    Fair fair;
    PutSavePoint(fair, savePoint);
    PutExit(fair, { -2, 0, -2 }, 0, "COURSE");
    Pilot pilot(fair, OwningAll);
    WaitForDialog(pilot, "MAIN");
    const LevelAdvancement_G& level = ScriptMgr().FindLevelByName("COURSE")->GetAdvancement();
    const int                 life  = ScriptMgr().Life.MaxLife;
    EXPECT_FALSE(level.Opened);

    for (const char* const button : { "Extras", "Games", "The peat slide" })
        Choose(pilot, button);
    ReadRules(pilot);
    WaitForTheSlide(pilot);
    // Keeps hold of this very hero: finding the same one after the exit shows that no level was
    // loaded anew.
    const HandleTo<Agent_K> hero = &pilot.GetHero();
    EXPECT_GT(ScriptMgr().Life.MaxLife, life);
    pilot.WalkTo(savePoint);
    pilot.RunThrough(beyondExit);
    pilot.GetPad().Rest();
    pilot.Wait(1);
    EXPECT_EQ(ReadDialog(), "") << "there is nothing to save";
    EXPECT_EQ(&pilot.GetHero(), hero.Get()) << "nor another level to go to";

    PauseGame(pilot);
    Choose(pilot, "Quit");
    WaitForDialog(pilot, "SHOP");
    // Reads the text of the selected button, which should be the game he started from and not the
    // first in the list.
    EXPECT_EQ(GetDialog()->GetButtons()[static_cast<size_t>(GetDialog()->GetSelected())].Text, "The peat slide") << "where he began it";
    EXPECT_EQ(ScriptMgr().Life.MaxLife, life);
    EXPECT_FALSE(level.Opened);
    Choose(pilot, "Back");
    Choose(pilot, "Back");
    EXPECT_EQ(GetDialogName(), "MAIN");
}

TEST(Shop, ABonusIsOnWhileItIsPaidFor)
{
    auto rich  = AtTheTitle;
    rich.Lines = "BeRich";
    Pilot pilot(rich);
    WaitForDialog(pilot, "MAIN");
    const GameMgr_G& game = *ScriptMgr().GameMgr;

    for (const char* const button : { "Extras", "Bonuses", "Never caught", "Yes" })
        Choose(pilot, button);
    pilot.TakePicture("bonuses");
    EXPECT_EQ(GetWords(TextId::BonusStealth + TextId::BonusEffects), "Watchmen look the other way") << "none of the sample's own texts";
    EXPECT_TRUE(game.Bonuses.HumanMode);
    EXPECT_FALSE(game.Bonuses.EnemyContact);
    EXPECT_LT(game.Shop.Points, 1'000'000u);

    // The same button that bought the bonus gives it back at the full price, so the points are
    // again the 1,000,000 that he had.
    Choose(pilot, "Never caught");
    EXPECT_FALSE(game.Bonuses.HumanMode);
    EXPECT_EQ(game.Shop.Points, 1'000'000u);
}

TEST(Shop, PointsGoWithTheProgressThatBroughtThem)
{
    PurchaseCatalogue shop;
    shop.Entries = { { .Id = 1, .Price = 10 } };
    shop.AddPoints(5);
    shop.CountAsSaved();
    // Each round repeats the same sum: 5 saved and 12 unsaved make 17, the purchase leaves 7, and
    // loading takes away the unsaved 12. That makes -5, which is shown as 0 and remembered as
    // owed. Giving the purchase back adds 10, and 5 are left, just as the round began.
    for (int round = 0; round < 3; ++round) {
        shop.AddPoints(12);  // by progress that is never saved
        EXPECT_EQ(shop.Points, 17u);
        // The purchase uses up points that were never saved; it stays owned after loading, but its
        // cost isn't forgiven.
        ASSERT_TRUE(shop.Buy(shop.Entries[0]));
        shop.Load(shop.SaveAlone());
        EXPECT_EQ(shop.Points, 0u) << "5 are owed for it";
        EXPECT_TRUE(shop.Entries[0].IsOwned());
        shop.GiveBack(shop.Entries[0]);
        EXPECT_EQ(shop.Points, 5u);
    }
}

// Plays the level once from the level menu and once in a new game, wins its mission each time and
// quits without saving. The level menu must then show neither the win nor its points.
TEST(LevelMenu, KnowsNothingOfWhatWasQuitWithoutSaving)
{
    Fair fair;
    fair.Declare("AddLevelMenu Fair % P_PAKO");
    Pilot      pilot(fair, AtTheTitle);
    const auto playFair = [&] {
        Choose(pilot, "Levels");
        Choose(pilot, "Fair");
        pilot.WaitForHero();
        WaitForControl(pilot);
    };
    WaitForDialog(pilot, "MAIN");
    for (const bool isSaved : { false, true }) {
        SCOPED_TRACE(isSaved);
        isSaved ? BeginNewGame(pilot) : playFair();
        BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
        WinMission(pilot, "MISSION_COLLECTTRIGGER1", { Apple });
        AnswerDialog(pilot, TextId::MissionWon, TextId::Continue);
        WaitForControl(pilot);
        PauseGame(pilot);
        Choose(pilot, "Options");
        Choose(pilot, "Back");  // that saves the options, and nothing else
        Choose(pilot, "Quit");
        // The question comes up because the win hasn't been saved; going through the options must
        // not have counted as saving it.
        ASSERT_EQ(GetDialogName(), "QUESTION");
        Choose(pilot, "Yes");
        WaitForDialog(pilot, "MAIN");
        EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, 0u);

        playFair();
        EXPECT_FALSE(GetRecord("MISSION_COLLECTTRIGGER1").IsWon());
        QuitToTitle(pilot);
    }
}

TEST(LevelMenu, TwoCharactersGetAViewEach)
{
    Fair fair;
    auto setup  = AtTheTitle;
    setup.Lines = "AddLevelMenu Two COURSE P_PAKO P_VESK_M";
    Pilot pilot(fair, setup);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Levels");
    Choose(pilot, "Two");
    pilot.WaitForHero();
    pilot.Wait(1);
    // The line of the menu names two characters, and one viewport for each of them follows from
    // that.
    EXPECT_EQ(ScriptMgr().GetFirstGame()->GetViewportCount(), 2);
}

TEST(Multiplayer, TwoPlayersGetAViewEach)
{
    Fair  fair;
    Pilot pilot(fair, AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Multiplayer");
    Choose(pilot, "Play together");
    pilot.TakePicture("together");
    EXPECT_THAT(ReadDialog(), HasSubstr("Plum hunt: who has twelve plums first?"));
    Choose(pilot, "Start");
    pilot.WaitForHero();
    pilot.Wait(0.5f);
    EXPECT_EQ(gData.MainRdr->GetSplitCount(), 2);

    // The first hero's place is noted before the pad changes hands, to show that the second
    // player's steps leave him where he was.
    const Vec3f first = pilot.GetPosition();
    pilot.TakePad(1);
    pilot.WalkTo(Plum);
    pilot.TakePicture("two_views");
    pilot.TakePad(0);
    EXPECT_LT(pilot.GetDistanceTo(first), 0.1f);

    PauseGame(pilot);
    Choose(pilot, "Quit");
    LoseUnsaved(pilot);
    WaitForDialog(pilot, "MULTIGAME");
    EXPECT_EQ(gData.MainRdr->GetSplitCount(), 1);
    // The dialog comes back with the button that starts a round already selected, so a bare press
    // is enough.
    pilot.Press(Key::A);  // another round is one button away
    pilot.WaitForHero();
}

namespace {

/// A hunt in which the hero has a puffball before him.
struct PuffballHunt : Course {
    static constexpr Vec3f Finds[] = { { 3, 0, 3 }, { -3, 0, 3 }, { -3, 0, -1 } };

    PuffballHunt()
    {
        PutLawn(*this);
        PutMatch(*this, {}, { std::begin(Finds), std::end(Finds) });
        // Lies straight ahead of where the hero begins, so that he picks it up facing the second
        // player's place in TakeFindWith.
        PutCarriable(*this, Carriable::Puffball, { 0, 0, 1 }).Define("TT 0");
        Declare("AddMultiGame PLUMS 0 0 0 %");
    }
};

/// From the title to the text that it begins with.
void StartHunt(Pilot& pilot)
{
    WaitForDialog(pilot, "MAIN");
    for (const char* const button : { "Multiplayer", "Play together", "Start" })
        Choose(pilot, button);
    WaitForDialog(pilot, "TEXTBOX", 30);
}

/// Both may run, and strike each other.
void BeginHunt(Pilot& pilot)
{
    StartHunt(pilot);
    Choose(pilot, "Continue");
    WaitForControl(pilot);
    // The time of grace is given in this frame; setting it to 0 any earlier would be undone.
    // NobodyIsStruckRightAtTheStartOfAHunt goes without this function because it needs that time.
    pilot.RunFrame();
    for (const int player : { 0, 1 })
        ScriptMgr().GetPlayer(player)->GetPlayerMover()->EnemyGraceTime = 0;
}

/// The second player has one, and the first one's throw costs it.
void TakeFindWith(Pilot& pilot, const char* thing)
{
    // The second player stands on a find until his score is 1, and is then set down straight ahead
    // of the thrower. The pad goes back to the first, who picks the thing up and throws it, and
    // within the limit the score has to be 0 again.
    constexpr Vec3f other{ 0, 0, 2 };

    // A reference into the running match, so the conditions below see each change without asking
    // again.
    const std::vector<int>& scores = MultiGameToBePlayed::GetMatch()->Scores;
    pilot.TakePad(1);
    pilot.GetMover().TeleportAndHold(PuffballHunt::Finds[0]);
    pilot.Until("take one", [&] { return scores[1] == 1; });
    pilot.GetMover().TeleportAndHold(other);

    pilot.TakePad(0);
    PickUp(pilot, thing);
    pilot.Press(Key::Context);
    pilot.Until(
        "hit him", [&] { return scores[1] == 0; }, 2);
}

}  // namespace

TEST(Multiplayer, AHuntTellsEachPlayerHisKeysAndTheTaskAndCanEndInADraw)
{
    constexpr Vec3f left{ -1.5f, 0, 1 }, right{ 1.5f, 0, 1 }, cheese{ -1.5f, 0, 2 };

    Course course;
    PutLawn(course);
    PutMatch(course, {}, { left, right });
    PutLife(course, cheese);
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    auto setup        = AtTheTitle;
    setup.PictureSize = "1280x720";  // the views stand side by side
    Pilot pilot(course, setup);
    StartHunt(pilot);
    // One key of each player's, so that both sheets change from the pad to the keyboard.
    PressKey(pilot, SDL_SCANCODE_R);
    PressKey(pilot, SDL_SCANCODE_KP_1);
    pilot.TakePicture("keys");
    EXPECT_THAT(ReadDialog(),
                AllOf(StartsWith("\nTwelve plums win!"), HasSubstr("W²A²S²D\nLook around J²L"), HasSubstr("Turn to the plum R\n")))
        << "what one needs to begin";
    EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("Player 2: Numpad"), HasSubstr("9\nTurn to the plum 5\nJump 0\nDash Enter\n")))
        << "the number pad is named once";
    // The left arrow tells the game that the second player has no number pad; his sheet changes to
    // Enter and the right Shift, and offers the way back.
    PressKey(pilot, SDL_SCANCODE_LEFT);
    pilot.TakePicture("keys-without-number-pad");
    EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("W²A²S²D\n"), HasSubstr("Jump Enter\nDash Right²Shift\n"), HasSubstr("Numpad? Press")));
    Choose(pilot, "Continue");
    WaitForControl(pilot);
    // In this frame the time of grace begins. It must protect without the glitter, which is kept
    // for those who were hit.
    pilot.RunFrame();
    EXPECT_GT(pilot.GetMover().AsPlayerMove()->EnemyGraceTime, 0);
    EXPECT_FALSE(ScriptMgr().Particles->IsPlaying({ .Effect = Fx::Spared, .Node = pilot.GetHero().GetNode() }))
        << "only who was hit glitters";

    PressKey(pilot, SDL_SCANCODE_ESCAPE);
    WaitForDialog(pilot, "PAUSEMAIN");
    pilot.TakePicture("keys-in-pause");
    EXPECT_THAT(ReadDialog(),
                AllOf(HasSubstr("Look around J²L  Mouse\nTurn to the plum R\nJump Space\n"), HasSubstr("Hold to stop and sniff")))
        << "the first player's hands leave room for the other's";
    // The first button's box is grown by the padding of the panel, and no sheet of keys may reach
    // into it.
    const Rect2D panel = GetDialog()->GetButtons().front().Box.Grown(DialogLook::Padding, VirtualScreen.Height);
    for (const KeySheet_G& sheet : GetDialog()->GetKeySheets())
        EXPECT_FALSE(panel.Overlaps(sheet.Box));
    Choose(pilot, "Resume");
    WaitForControl(pilot);

    const Vec3f start = pilot.GetPosition();
    // The up arrow must not move the first hero, while W held for the same 0.3 s must. The two
    // checks belong together: the first alone would also pass if no key worked.
    PressKey(pilot, SDL_SCANCODE_UP, 0.3f);
    EXPECT_LT(pilot.GetDistanceTo(start), 0.01f) << "the arrows are the second player's";
    PressKey(pilot, SDL_SCANCODE_W, 0.3f);
    EXPECT_GT(pilot.GetDistanceTo(start), 0.1f);

    pilot.Press(Key::Back);
    WaitForDialog(pilot, "INFOS");
    pilot.TakePicture("task");
    EXPECT_THAT(ReadDialog(), HasSubstr("Twelve plums win!"));
    pilot.Press(Key::A);
    WaitForControl(pilot);

    pilot.WalkTo(left);
    // Two finds were laid out and the left one is taken, so only the right one may still lie
    // there. The cheese would make it two.
    EXPECT_EQ(std::ranges::count_if(IT_COLLECT_G::GetAll(), [](const IT_COLLECT_G* item) { return !item->IsCollected(); }), 1)
        << "cheese lies there only for who has hearts";
    pilot.TakePad(1);
    pilot.TakePicture("one-leads");
    // The second player takes the other find, which makes it 1 : 1 with nothing left.
    pilot.Until(
        "end the hunt", [] { return GetDialog(); }, 15, [&] { pilot.SteerTo(right); });
    WaitForDialog(pilot, "MINIGAMESUCCESS");
    pilot.TakePicture("draw");
    EXPECT_THAT(ReadDialog(), StartsWith("It's a draw!\n"));
}

// Three finds lie there. After the second player has two, the one that is left can't bring the
// other level, so the round is over without it.
TEST(Multiplayer, AHuntEndsWithItsWinnersCheerAsSoonAsNobodyCanCatchUp)
{
    constexpr Vec3f first{ 0.8f, 0, 1 }, second{ 1.5f, 0, 1 }, third{ -3, 0, 3 };

    Course course;
    PutLawn(course);
    PutMatch(course, {}, { first, second, third });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);

    pilot.TakePad(1);
    pilot.RunThrough(first);
    // A dialog ends the wait as well, so that the check below can tell a result that came too
    // early from a cheer that didn't come.
    pilot.Until(
        "cheer", [&] { return pilot.GetState() == State::StaticAction || GetDialog(); }, 5, [&] { pilot.SteerTo(second); });
    pilot.Steer({});
    EXPECT_FALSE(GetDialog());
    pilot.Wait(0.1f);
    EXPECT_TRUE(pilot.GetHero().IsSoundPlaying(Sound::GameWon));
    pilot.Wait(0.4f);
    pilot.TakePicture("winner-cheers");
    pilot.Until("see the result", GetDialog, 5);
    EXPECT_EQ(ScriptMgr().Hud->GetFadeCover(), 1) << "nobody sees the place without them";
    const auto eye = [] { return gData.MainRdr->GetViewport(0).GetCamera()->GetPosition(); };
    // Both players press on for more than 5 s after the result is there. It must neither be
    // dismissed nor turn from the heroes.
    for (int press = 0; press < 8; ++press) {
        for (const int player : { 0, 1 }) {
            pilot.TakePad(player);
            pilot.Press(Key::A);
            pilot.Press(Key::RightStick);
        }
        pilot.Wait(0.7f);
        ASSERT_TRUE(GetDialog()) << "who still jumps leaves it to all to see who has won";
        for (const int player : { 0, 1 }) {
            const CreaturesMove_G& hero = *ScriptMgr().GetPlayer(player)->GetCreatureMover();
            // A product above 0.7 means that the hero faces the first view's camera to within
            // about 45°.
            EXPECT_GT(hero.GetForwardXZ().DotProduct(FlatDirection(eye() - hero.GetPosition())), 0.7f) << "nor does the view turn away";
        }
    }
    WaitForDialog(pilot, "MINIGAMESUCCESS");
    EXPECT_THAT(ReadDialog(), AllOf(StartsWith("Winner: Player 2\n"), HasSubstr("Player 2 2\nPlums left 1\n")));

    pilot.TakePad(0);
    Choose(pilot, "Quit");
    LoseUnsaved(pilot);
    WaitForDialog(pilot, "MULTIGAME");
    Choose(pilot, "Start");
    WaitForDialog(pilot, "TEXTBOX", 30);
    Choose(pilot, "Continue");
    WaitForControl(pilot);
    pilot.TakePad(1);
    // The second round is won the same way, by standing on two of the three, so that the tally has
    // two rounds to count.
    for (const Vec3f& find : { first, second }) {
        pilot.GetMover().TeleportAndHold(find);
        pilot.Wait(0.1f);
    }
    WaitForDialog(pilot, "MINIGAMESUCCESS");
    EXPECT_THAT(ReadDialog(), HasSubstr("Rounds won 0 : 2")) << "of the whole evening";
}

TEST(Multiplayer, WhoQuitsWhileAHuntIsCountedInLeavesTheCountdownBehind)
{
    PuffballHunt hunt;
    Pilot        pilot(hunt, AtTheTitle);
    StartHunt(pilot);
    Choose(pilot, "Continue");
    // One frame is enough to be in the middle of the countdown. Closing the window then asks
    // first, and after the No the round is left in the ordinary way; the countdown must be gone
    // with it.
    pilot.RunFrame();
    EXPECT_TRUE(ScriptMgr().Hud->Signal.IsRunning());
    CloseWindow();
    WaitForDialog(pilot, "QUESTION");
    Choose(pilot, "No");
    Choose(pilot, "Quit");
    LoseUnsaved(pilot);
    pilot.Until(
        "be back", [] { return GetDialog() && GetDialog()->GetName() == "MULTIGAME"; }, 5);
    EXPECT_FALSE(ScriptMgr().Hud->Signal.IsRunning());
}

TEST(Multiplayer, AHuntBeginsForBothAtOnceAndWhoIsHurtDropsAFind)
{
    constexpr Vec3f first{ 1, 0, 1.5f }, second{ 3, 0, 3 }, third{ -3, 0, 3 }, nettles{ 1, 0, 2.2f };

    Course course;
    PutLawn(course);
    PutNettles(course, nettles);
    PutMatch(course, {}, { first, second, third });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    StartHunt(pilot);
    Choose(pilot, "Continue");
    Language_K::AddText(TextId::StungInMatch, "Nettles! Be first where the purple arrow points.");
    // Plays the same round twice with the same pair, so that the second one can show what carries
    // over: two rounds on the tally, and no rules to read at its start.
    for (const int won : { 1, 2 }) {
        SCOPED_TRACE(won);
        pilot.TakePad(1);
        const Vec3f start = pilot.GetPosition();
        // Steers for 2.5 s while the signal still holds the game. He may not move by even 0.01,
        // though the first find lies before him.
        for (float time = 0; time < 2.5f; time += pilot.GetStep()) {
            pilot.SteerTo(first);
            pilot.RunFrame();
        }
        pilot.TakePicture("countdown");
        EXPECT_LT(pilot.GetDistanceTo(start), 0.01f);
        pilot.RunThrough(first);

        const std::vector<int>& scores = MultiGameToBePlayed::GetMatch()->Scores;
        EXPECT_THAT(scores, ElementsAre(0, 1));
        // The nettles take the one find he has, so his score falls back to 0.
        pilot.Until(
            "be hurt", [&] { return scores[1] == 0; }, 5, [&] { pilot.SteerTo(nettles); });
        pilot.Steer({});
        pilot.Wait(0.4f);
        pilot.TakePicture("dropped");
        EXPECT_NE(GetHeroOf(pilot.GetHero()), pilot.GetHero().GetPlayerMover()) << "enemies leave him alone now";
        // What he lost lies on the course again, so with nothing taken by the other all of them
        // are to be had.
        for (const IT_COLLECT_G* const find : IT_COLLECT_G::GetAll())
            EXPECT_FALSE(find->IsCollected());
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), HasSubstr("purple arrow"));
        // Picks out the find that the hurt player may not take yet; it is the one he has just
        // dropped.
        const auto find =
            std::ranges::find_if(IT_COLLECT_G::GetAll(), [&](const IT_COLLECT_G* each) { return each->IsBarredTo(pilot.GetHero()); });
        ASSERT_NE(find, IT_COLLECT_G::GetAll().end());
        const Vec3f dropped = (*find)->GetHomePosition();
        EXPECT_GT(Vec3f::Distance(*Smell_G::FindTarget(1), dropped), 0.5f) << "nobody is led to what he can't take";
        pilot.Until(
            "have it again", [&] { return scores[1] == 1; }, 6,
            [&] {
                pilot.SteerTo(dropped);
                // Asked in each frame: as long as his time of grace runs he can't have the find
                // back, even when he stands on it.
                EXPECT_TRUE(scores[1] == 0 || pilot.GetHero().GetPlayerMover()->EnemyGraceTime <= 0) << "it is for the other at first";
            });
        pilot.Steer({});
        pilot.Wait(0.5f);
        EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), IsALessonAtMost()) << "nothing is left to run for";

        for (const Vec3f& find : { first, second }) {
            pilot.GetMover().TeleportAndHold(find);
            pilot.Wait(0.1f);
        }
        WaitForDialog(pilot, "MINIGAMESUCCESS");
        EXPECT_EQ(gData.MainRdr->GetSplitCount(), 1) << "they have met";
        pilot.Until(
            "cheer once more", [&] { return pilot.GetState() == State::StaticAction; }, 2);
        pilot.Wait(0.4f);
        pilot.TakePicture("rounds");
        // The tally appears only from the second round on, so its presence must agree with the
        // number of the round.
        EXPECT_EQ(ReadDialog().find("Rounds won 0 : 2") != std::string::npos, won == 2);
        pilot.TakePad(0);
        Choose(pilot, "Play again");
        pilot.Until(
            "be counted in", [] { return ScriptMgr().Hud->Signal.IsHoldingGame(); }, 30,
            [] { EXPECT_FALSE(GetDialogName() == "TEXTBOX") << "all know the rules"; });
    }
}

TEST(Multiplayer, InAHuntNoseAndArrowLeadEachToWhatLiesNearestToHim)
{
    constexpr Vec3f near{ 0, 0, 1.5f }, far{ 0, 0, -2 };

    Course course;
    PutLawn(course);
    PutMatch(course, {}, { near, far });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    pilot.TakePad(1);
    // The second hero stands 0.8 beyond the near find. The first is further from it than that but
    // is still led there, because it is the nearest one to him.
    pilot.GetMover().TeleportAndHold(near + K_ForwardAxis * 0.8f);
    pilot.Wait(0.1f);
    for (const int player : { 0, 1 })
        EXPECT_LT((*Smell_G::FindTarget(player) - near).GetNormXZ(), 0.1f) << "also while the other one is nearer";

    // Now each is nearest to a different find, and the two noses must part.
    pilot.GetMover().TeleportAndHold(far + K_ForwardAxis * 0.8f);
    pilot.Wait(0.1f);
    EXPECT_LT((*Smell_G::FindTarget(1) - far).GetNormXZ(), 0.1f);
    EXPECT_LT((*Smell_G::FindTarget(0) - near).GetNormXZ(), 0.1f);
}

TEST(Multiplayer, WhoAwaitsTheSignalCanPause)
{
    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    StartHunt(pilot);
    Choose(pilot, "Continue");
    pilot.Until("count", [] { return ScriptMgr().Hud->Signal.IsHoldingGame(); });
    // Pauses twice, since coming back from the first pause must leave the countdown in a state in
    // which the next one works as well.
    for (int i = 0; i < 2; ++i) {
        PressKey(pilot, SDL_SCANCODE_ESCAPE);
        WaitForDialog(pilot, "PAUSEMAIN");
        PressKey(pilot, SDL_SCANCODE_ESCAPE);
        pilot.Wait(0.2f);
        EXPECT_FALSE(GetDialog());
        EXPECT_TRUE(ScriptMgr().Hud->Signal.IsHoldingGame());
    }
}

TEST(Multiplayer, InAHuntAnEnemyGoesForWhoLeadsAndForNobodyOutOfItsSight)
{
    constexpr float near = 1.5f, far = 1.9f, outOfSight = 2.2f;
    constexpr struct {
        float First, Second;  ///< how far away they are; the second player leads
        // The frog sees 2 far. In the first case the leader at 1.9 is in sight and is chosen,
        // though the other at 1.5 is nearer. In the second the leader at 2.2 is out of sight, and
        // the frog then goes for nobody rather than for the other at 1.5.
        int   Hero;
    } cases[] = { { near, far, 1 }, { near, outOfSight, -1 } };

    std::vector<Vec3f> places;
    // A ring of twelve finds 4 away from the middle, so that nobody takes one by being placed near
    // the frog.
    for (int i = 0; i < 12; ++i)
        places.push_back(Around(K_Pi * static_cast<float>(i) / 6, 4));
    Course course;
    PutLawn(course);
    PutMatch(course, {}, places);
    PutFrog(course, {}).Define("FORCED;DONOTHING;SEE_DIST 2");
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    const CreaturesMove_G& frog             = AwaitCreature(pilot, "FROG");
    // The second player has to lead, for only then do the cases tell the leader from the nearer
    // hero.
    MultiGameToBePlayed::GetMatch()->Scores = { 1, 2 };
    for (const auto& [first, second, hero] : cases) {
        for (const int player : { 0, 1 }) {
            pilot.TakePad(player);
            // They stand on opposite sides of the frog, so that neither hides the other.
            pilot.GetMover().Teleport(frog.GetPosition() + (player == 0 ? K_ForwardAxis * first : -K_ForwardAxis * second));
        }
        const Player_G* const expected = hero < 0 ? nullptr : ScriptMgr().GetPlayer(hero);
        EXPECT_EQ(frog.GetHero(), expected ? expected->GetPlayerMover() : nullptr) << first << ", " << second;
    }
}

namespace {

struct RamHunt : Course {
    explicit RamHunt(const Vec3f& ram, const std::string& temper = "")
    {
        PutLawn(*this);
        // All of them lie 4 or more from the middle, where the tests place their heroes, and there
        // are enough of them that the scores set by hand don't end the round.
        PutMatch(*this, {}, { { 3, 0, 3 }, { -3, 0, 3 }, { 3, 0, -3 }, { -3, 0, -3 }, { -4, 0, 0 }, { 4, 0, 0 }, { 0, 0, -4 } });
        PutTup(*this, ram, 0, 0.3f).Define("FORCED;" + temper);
        Declare("AddMultiGame PLUMS 0 0 0 %");
    }
};

}  // namespace

TEST(Multiplayer, InAHuntWaterCostsNothingWhoGlitters)
{
    Course course;
    PutBlock(course, { -5, -0.4f, -5 }, { 5, 0, 1.5f }, "GRASS");
    PutDeepWater(course, { -5, -0.3f, 1.5f }, { 5, -0.06f, 4 });
    PutMatch(course, {}, { { 3, 0, -3 }, { -3, 0, -3 }, { -4, 0, 0 }, { 4, 0, 0 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    const int& score = MultiGameToBePlayed::GetMatch()->Scores[0];
    // He is set down on the nearest find because he needs one that the water could cost him.
    pilot.GetMover().TeleportAndHold(*Smell_G::FindTarget());
    pilot.Wait(0.2f);
    // The spared fall comes first, since it leaves him his find for the other one: the score stays
    // 1 with 5 s of grace left and falls to 0 without any.
    for (const float safe : { 5.0f, 0.0f }) {
        pilot.GetMover().TeleportAndHold({});
        // Waits out the grace that an earlier fall has given him, so that only the value set below
        // decides.
        pilot.Wait(3);  // he has paid for the last time
        pilot.GetHero().GetPlayerMover()->EnemyGraceTime = safe;
        pilot.Wait(0.1f);
        pilot.GetMover().TeleportAndHold({ 0, 0.1f, 2.5f });
        pilot.WaitFor(State::ImpactWater, 3);
        pilot.Wait(0.3f);
        EXPECT_EQ(score, safe > 0 ? 1 : 0);
    }
}

TEST(Multiplayer, InAHuntWhoIsChargedAtIsToldOnceToStepAside)
{
    RamHunt course({ 0, 0, 1.3f });
    Pilot   pilot(course, AtTheTitle);
    BeginHunt(pilot);
    Language_K::AddText(TextId::DodgeHorns, "Step aside!");
    // The second player leads and so becomes the ram's target, while the first is set aside at a
    // distance of 2.
    MultiGameToBePlayed::GetMatch()->Scores = { 1, 2 };
    pilot.GetMover().TeleportAndHold({ 0, 0, -2 });
    pilot.TakePad(1);
    pilot.GetMover().TeleportAndHold({});
    // The first charge brings the advice and the second brings nothing, which is why the same
    // steps run twice with different texts.
    for (const char* const text : { "Step aside!", "" }) {
        AwaitState(pilot, "TUP", State::AttackCharge);
        pilot.Wait(0.1f);
        EXPECT_EQ(ScriptMgr().Hud->GetInGameTextOf(1), text);
        EXPECT_THAT(ScriptMgr().Hud->GetInGameTextOf(0), IsALessonAtMost());
        pilot.Until(
            "have a rest", [&] { return FindCreature(pilot, "TUP")->GetState() != State::AttackCharge; }, 5);
        // Both leftovers of the first charge are cleared: the text, so that the second reading
        // can't find the old one, and the peace, so that the ram may charge again.
        ScriptMgr().Hud->CloseInGameText();
        ScriptMgr().GetPlayer(1)->GetPlayerMover()->PeaceTime = 0;
    }
}

TEST(Multiplayer, InAHuntTheRamStrikesWhoRunsStraightOnAndMissesWhoTurnsBack)
{
    RamHunt course({ 0, 0, 1 }, "SPEED 1.1;SEE_DIST 20;CHASE 1");
    Pilot   pilot(course, AtTheTitle);
    BeginHunt(pilot);
    MultiGameToBePlayed::GetMatch()->Scores = { 1, 3 };
    pilot.TakePad(1);
    // Turning back comes first because it costs him nothing; a blow would leave him with fewer
    // finds and a time of grace.
    for (const bool turnsBack : { true, false }) {
        const CreaturesMove_G& ram = AwaitCreature(pilot, "TUP");
        pilot.Until(
            "be charged at", [&] { return ram.GetState() == State::AttackCharge; }, 15,
            [&] {
                constexpr Vec3f beside{ -0.8f, 0, 0.4f };
                // Set down beside the ram in each frame, with his face towards it, until it
                // charges. The turn from the forward axis to -beside is what makes him look at it.
                pilot.GetMover().TeleportOrientedAndHold(ram.GetPosition() + beside, Quat::FromTo(K_ForwardAxis, FlatDirection(-beside)));
                pilot.GetHero().ResetCamera();  // he charges only who sees him
            });
        pilot.Wait(0.3f);
        // Clears the states he has been in, so that the question at the end covers this charge
        // alone.
        pilot.Forget();
        // Both cases run to one side at first; he who turns back reverses after the ram has been
        // charging for 1 s.
        pilot.Until(
            "see him stop", [&] { return ram.GetState() != State::AttackCharge; }, 3,
            [&] { pilot.Steer(turnsBack && ram.GetStateTime() > 1 ? -K_SideAxis : K_SideAxis); });
        pilot.Steer({});
        pilot.Wait(0.1f);
        EXPECT_EQ(pilot.WasIn(State::Impact), !turnsBack);
    }
}

TEST(Multiplayer, InAHuntTheRamSparesWhoIsBehindAndOnlyStandsInItsWay)
{
    RamHunt course({ 0, 0, 1.3f });
    Pilot   pilot(course, AtTheTitle);
    BeginHunt(pilot);
    // The first player is behind with 1 against 3, so the ram's charge is meant for the second.
    MultiGameToBePlayed::GetMatch()->Scores = { 1, 3 };
    pilot.TakePad(1);
    pilot.GetMover().TeleportAndHold({});
    AwaitState(pilot, "TUP", State::AttackCharge);
    pilot.TakePad(0);
    // Steps into the line between the ram at 1.3 and its target in the middle, after the charge
    // has begun. His one find has to survive that.
    pilot.GetMover().TeleportAndHold({ 0, 0, 0.5f });
    pilot.Until(
        "see him stop", [&] { return FindCreature(pilot, "TUP")->GetState() != State::AttackCharge; }, 5);
    pilot.Wait(0.2f);
    EXPECT_EQ(MultiGameToBePlayed::GetMatch()->Scores[0], 1);
}

TEST(Multiplayer, InAHuntTheTrailToWhatTheOtherHasTakenIsGone)
{
    constexpr Vec3f near{ 0, 0, 2 }, far{ 0, 0, -3 };

    Course course;
    PutLawn(course);
    PutMatch(course, {}, { near, far, { 4, 0, 0 } });
    // The trail needs ground to run on: here a single way over the whole lawn, level at height 0.
    AddWays(course, {}, { { { -5, -5 }, { 5, 5 }, [](float x, float z) { return std::optional(Vec3f{ x, 0, z }); } } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    pilot.Press(Key::Search);
    pilot.WaitFor(State::Wait, 3);
    // His sniffing must have coloured a trail first, or its absence at the end would prove
    // nothing.
    EXPECT_GT(ScriptMgr().Smells->GetTint(0), 0);
    pilot.TakePad(1);
    pilot.GetMover().TeleportAndHold(near);
    pilot.Until("take it", [] { return MultiGameToBePlayed::GetMatch()->Scores[1] == 1; });
    pilot.Wait(0.1f);
    EXPECT_EQ(ScriptMgr().Smells->GetTint(0), 0);
}

TEST(Multiplayer, InAHuntEachReadsWhatConcernsHimWhateverTheOtherReads)
{
    constexpr float seconds = 3;

    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    BeginHunt(pilot);
    Language_K::AddText(TextId::PlumDropped, "One!");
    Language_K::AddText(TextId::DodgeHorns, "Step aside!");
    GlobalInGameDatas_G& hud = *ScriptMgr().Hud.Get();
    hud.ShowNotice(TextId::PlumDropped, seconds, 0);
    pilot.Wait(0.5f);
    hud.ShowNotice(TextId::DodgeHorns, seconds, 1);
    pilot.Wait(0.5f);
    EXPECT_EQ(hud.GetInGameTextOf(0), "One!");
    EXPECT_EQ(hud.GetInGameTextOf(1), "Step aside!");
    // The first notice began 0.5 s before the second. After 0.5 + 0.5 + 2.3 = 3.3 s its 3 s are
    // over, while the other one lasts until 3.5 s.
    pilot.Wait(seconds - 0.7f);
    EXPECT_THAT(hud.GetInGameTextOf(0), IsALessonAtMost());
    EXPECT_EQ(hud.GetInGameTextOf(1), "Step aside!");
}

TEST(Multiplayer, InAHuntAPuffballIsThrownAtTheOtherAndBurstsWhereItLands)
{
    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    BeginHunt(pilot);
    TakeFindWith(pilot, "IT_PUFFBALL");
    pilot.TakePicture("where-it-flies");
    pilot.Wait(0.5f);
    // The pad is the thrower's again after TakeFindWith, so this asks about him and not about who
    // was hit.
    EXPECT_FALSE(pilot.WasIn(State::Impact)) << "who throws it is out of its reach";
}

TEST(Multiplayer, InAHuntASackIsThrownAtTheOtherTooAndPutDownWithItsOwnKey)
{
    constexpr float beside = 0.3f;

    PuffballHunt course;
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.5f });
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    TakeFindWith(pilot, "IT_SACK");
    // Gives the thrown sack time to come to rest before he goes to pick it up again.
    pilot.Wait(1);

    PickUp(pilot, "IT_SACK");
    // Context would throw it; this key puts it down, and it has to end within 0.3 of his feet.
    pilot.Press(Key::Fight);
    pilot.WaitFor(State::CarryEnd, 1);
    pilot.Wait(1);
    EXPECT_LT(pilot.GetDistanceTo("IT_SACK"), beside);
}

TEST(Multiplayer, InAHuntAPuffballAlsoCostsAFindLate)
{
    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    BeginHunt(pilot);
    // Lets the longest fight pass by 1 s and expects the throw to cost a find as it does at the
    // start.
    pilot.Wait(MultiGameToBePlayed::LongestFight + 1);
    TakeFindWith(pilot, "IT_PUFFBALL");
}

TEST(Multiplayer, InAHuntWhoRunsOnBelowHisOwnPuffballIsSpared)
{
    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    BeginHunt(pilot);
    PickUp(pilot, "IT_PUFFBALL");
    pilot.Press(Key::Context);
    // The course has just one thing to carry, so the first in the list is the one he has thrown.
    const IT_Carrying& thrown = **IT_Carrying::GetAll().begin();
    // Steers for the puffball's own place all the time it flies, which keeps him right below it
    // when it bursts.
    pilot.Until(
        "see it burst", [&] { return thrown.IsDisposed(); }, 5, [&] { pilot.SteerTo(thrown.GetNode()->GetWorldPosition()); });
    pilot.Wait(0.3f);
    EXPECT_FALSE(pilot.WasIn(State::Impact));
}

TEST(Multiplayer, InAHuntWhoIsFarAheadAndStruckByTheOtherDropsTwoFindsAndIsThenSpared)
{
    constexpr Vec3f first{ 3, 0, 3 }, second{ -3, 0, 3 }, overhead{ 0.8f, 0.6f, 2 }, fourth{ -3, 0, -3 }, other{ 0, 0, 2 };

    Course course;
    PutLawn(course);
    PutMatch(course, {}, { first, second, overhead, fourth, { -4, 0, 0 }, { 4, 0, 0 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    const std::vector<int>& scores = MultiGameToBePlayed::GetMatch()->Scores;
    Language_K::AddText(TextId::PlumDropped, "One!");
    Language_K::AddText(TextId::PlumsDropped, "Two!");
    // In the first round he has 2, loses one and keeps 1. Two more then make 3, which is a match
    // point, and the next blow costs two of them, so he ends at 1 again.
    for (const bool isFarAhead : { false, true }) {
        pilot.TakePad(1);
        // He has to take a step before he can gather again after a blow, which the first round has
        // given him.
        pilot.Steer(K_ForwardAxis);  // who was struck gathers from his first step on
        pilot.Wait(0.1f);
        pilot.Steer({});
        for (const Vec3f& find : isFarAhead ? std::array{ overhead, fourth } : std::array{ first, second }) {
            pilot.GetMover().TeleportAndHold(find);
            pilot.Wait(0.2f);
        }
        ASSERT_EQ(scores[1], isFarAhead ? 3 : 2);
        ASSERT_EQ(MultiGameToBePlayed::GetMatch()->IsMatchPoint(isFarAhead ? 3 : 4), isFarAhead);
        pilot.GetMover().TeleportAndHold(other);

        pilot.TakePad(0);
        // The striker stands 0.35 away but turned by a quarter, so the other one is at his side
        // and not before him.
        pilot.GetMover().TeleportOriented(other - K_ForwardAxis * 0.35f, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
        pilot.Wait(0.2f);
        pilot.Press(Key::Context);
        pilot.Until(
            "strike him who stands beside him", [&] { return scores[1] == 1; }, 1);
        EXPECT_EQ(ScriptMgr().Hud->GetInGameTextOf(1), isFarAhead ? "Two!" : "One!");
        const auto& hunt = dynamic_cast<const Mission_CollectTrigger&>(*MissionManager_G::Get().FindCountedMission());
        EXPECT_EQ(hunt.GetLastLoss().Count, isFarAhead ? 2 : 1) << "who has struck sees it, too";
        EXPECT_THAT(ScriptMgr().Hud->GetInGameTextOf(0), HasSubstr("for you"));
        // After the first blow he waits until the grace is over, or the second would do nothing.
        // After that one he doesn't wait, because the three further strikes below must find him
        // spared.
        pilot.Wait(isFarAhead ? 0 : 9);  // until he is spared no longer
    }
    pilot.TakePicture("struck");
    // One of the finds hung 0.6 above the ground; any that lies there again must be below 0.2.
    for (const IT_COLLECT_G* const find : IT_COLLECT_G::GetAll())
        EXPECT_TRUE(find->IsCollected() || find->GetHomePosition().y < 0.2f) << "it dropped to the ground, where both see it";
    for (int i = 0; i < 3; ++i) {
        pilot.Press(Key::Context);
        pilot.Wait(0.3f);
    }
    // The score stays at 1 after three more strikes, which shows the grace, and the striker never
    // felt one of them.
    EXPECT_EQ(scores[1], 1);
    EXPECT_FALSE(pilot.WasIn(State::Impact)) << "nobody strikes himself";
}

TEST(Multiplayer, InAHuntAFindThatIsStruckOutOfSomebodyLandsNearBeforeTheEyesOfBoth)
{
    constexpr Vec3f first{ 3, 0, 3 }, behindWall{ 0.8f, 0, 1 }, struck{ 0, 0, 0.4f };
    constexpr float near = 1.5f, wall = 0.55f;

    Course course;
    PutLawn(course);
    // A wall stands beside the place of the blow. A find that landed behind it would be near, but
    // out of sight for both.
    PutBlock(course, { wall, 0, -2 }, { wall + 0.1f, 1, 2 });
    PutMatch(course, {}, { first, behindWall, { -4, 0, -4 }, { 4, 0, -4 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    const std::vector<int>& scores = MultiGameToBePlayed::GetMatch()->Scores;
    pilot.TakePad(1);
    pilot.GetMover().TeleportAndHold(first);
    pilot.Until("take one", [&] { return scores[1] == 1; });
    pilot.GetMover().TeleportAndHold(struck);
    pilot.TakePad(0);
    pilot.GetMover().TeleportOriented({}, {});
    pilot.Wait(0.2f);
    pilot.Press(Key::Context);
    pilot.Until("strike him", [&] { return scores[1] == 0; });
    pilot.Wait(1);
    pilot.TakePicture("plum-between-both");

    const auto isNear = [&](const IT_COLLECT_G* find) {
        return !find->IsCollected() && Vec3f::Distance(find->GetHomePosition(), struck) < near;
    };
    // The find behind the wall lies only 1 from the place of the blow and so passes isNear; the
    // comparison with the wall's x keeps it from being taken for the dropped one.
    const auto& finds = IT_COLLECT_G::GetAll();
    const auto  dropped =
        std::ranges::find_if(finds, [&](const IT_COLLECT_G* find) { return isNear(find) && find->GetHomePosition().x < wall; });
    ASSERT_NE(dropped, finds.end());
    for (const int player : { 0, 1 }) {
        pilot.TakePad(player);
        const Vec3f place = (*dropped)->GetHomePosition();
        // Neither may have it at his feet, and for both it has to be in view: each gets a fair
        // start.
        EXPECT_GT(pilot.GetDistanceTo(place), 0.45f) << "they race for it";
        EXPECT_TRUE(IsBallInView(LensOf(pilot), place, 0)) << "player " << player << " at " << place.x << ", " << place.z;
    }
}

TEST(Multiplayer, NobodyIsStruckRightAtTheStartOfAHunt)
{
    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    StartHunt(pilot);
    Choose(pilot, "Continue");
    // They are placed 0.4 apart while the countdown still holds them, so that the first strike
    // falls in the first moments of the hunt.
    pilot.TakePad(1);
    pilot.GetMover().TeleportAndHold({ 0, 0, -0.6f });
    pilot.TakePad(0);
    pilot.GetMover().TeleportOriented({ 0, 0, -1 }, {});
    WaitForControl(pilot);
    // The same strike is made twice: the grace at the start swallows the first, and after 2.5 s
    // the second lands.
    for (const bool isHit : { false, true }) {
        pilot.Press(Key::Context);
        pilot.TakePad(1);
        pilot.Wait(0.5f);
        EXPECT_EQ(pilot.WasIn(State::Impact), isHit);
        pilot.Wait(2);
        pilot.TakePad(0);
    }
}

TEST(Multiplayer, InAHuntAStrikeHitsWhoJumpsBesideHimOrWhomHeRunsPastAndNobodyWhomHeLeavesBehind)
{
    constexpr struct {
        // Each case steers the striker for a moment and then strikes. The other is 0.45 ahead of
        // him, except in the last case, where the striker is turned round and leaves him behind.
        const char* What;
        Vec3f       Steering;
        bool        Jumps, IsHit;
    } cases[] = {
        { "jumps", {}, true, true },
        { "runs past", K_SideAxis, false, true },
        { "turns to him", K_ForwardAxis, false, true },
        { "has passed him", -K_ForwardAxis, false, false },
    };
    constexpr Vec3f other{ 0, 0, 0.45f };

    Course course;
    PutLawn(course);
    PutMatch(course, {}, { { 3, 0, 3 }, { -3, 0, 3 }, { 3, 0, -3 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    for (const auto& [what, steering, jumps, isHit] : cases) {
        SCOPED_TRACE(what);
        pilot.TakePad(1);
        pilot.GetMover().AsPlayerMove()->EnemyGraceTime = 0;
        pilot.GetMover().TeleportOriented(other, {});
        pilot.TakePad(0);
        // Only the last case steers backwards, and there he is turned by π; in the others he faces
        // the other hero.
        pilot.GetMover().TeleportOriented({}, Quat::SetAxisAngle(steering.z < 0 ? K_Pi : 0, K_UpAxis));
        pilot.Wait(0.2f);
        pilot.Steer(steering);
        // The pad changes hands between the two so that the jump and the run are already under way
        // when the blow falls. The states are forgotten just before it, as the earlier cases have
        // left some.
        pilot.TakePad(1);
        pilot.Forget();
        pilot.GetPad().Hold(Key::Jump, jumps);
        pilot.RunFrame();
        pilot.TakePad(0);
        pilot.Press(Key::Context);
        pilot.Steer({});
        pilot.TakePad(1);
        pilot.Release(Key::Jump);
        const Vec3f next   = *Smell_G::FindTarget(1);
        const float before = pilot.GetDistanceTo(next);
        pilot.Wait(0.5f);
        ASSERT_EQ(pilot.WasIn(State::Impact), isHit);
        // He may come nearer to his next find by 0.1 at the most; a blow that pushed him towards
        // it would be a gift.
        EXPECT_GT(pilot.GetDistanceTo(next), before - 0.1f) << "no blow throws him towards what he hunts";
        // Asks about the hero whose pad is held, who is the struck one from here on.
        const auto glitters = [&] { return ScriptMgr().Particles->IsPlaying({ .Effect = Fx::Spared, .Node = pilot.GetHero().GetNode() }); };
        EXPECT_EQ(glitters(), isHit) << "all see that he is spared, from the hit on";
        // Who wasn't hit has nothing to get up from and no grace to lose, so the rest is skipped
        // for him.
        if (!isHit)
            continue;
        pilot.Until(
            "get up", [&] { return pilot.GetState() == State::Wait; }, 3);
        EXPECT_TRUE(glitters());
        // Ending the grace by hand must end the glitter, too, within 0.1 s: the two always go
        // together here.
        pilot.GetMover().AsPlayerMove()->EnemyGraceTime = 0;
        pilot.Wait(0.1f);
        EXPECT_FALSE(glitters());
    }
}

TEST(Multiplayer, InAHuntAFlailHitsTheOtherAroundWhoSwingsItAndItsLessonIsALineOfHis)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Flail, { 0, 0, 1 });
    PutMatch(course, {}, { { 3, 0, 3 }, { -3, 0, 3 }, { 3, 0, -3 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    PickUp(pilot, "IT_FLAIL");
    EXPECT_NE(ScriptMgr().Hud->GetInGameTextOf(0), "");
    // The lesson about the flail belongs to who has picked it up; the other may read a general
    // hint at the most.
    EXPECT_THAT(ScriptMgr().Hud->GetInGameTextOf(1), IsALessonAtMost());

    for (const float distance : { 0.25f, 0.6f })
        for (const float bearing : { 0.0f, K_Pi / 4, K_Pi, -K_Pi / 2 }) {
            SCOPED_TRACE(std::to_string(distance) + " away at " + std::to_string(bearing));
            const Vec3f place = pilot.GetPosition();
            // The bearing is counted from where the striker faces: 0 is ahead of him, π behind and
            // -π/2 at one side. With two distances that makes eight places, and a swing has to
            // reach each of them.
            const Vec3f other = place + Quat::SetAxisAngle(bearing, K_UpAxis).RotateVec3(pilot.GetMover().GetForwardXZ()) * distance;
            pilot.TakePad(1);
            pilot.GetMover().AsPlayerMove()->EnemyGraceTime = 0;
            pilot.GetMover().TeleportAndHold(other);
            pilot.TakePad(0);
            pilot.Press(Key::Context);
            pilot.TakePad(1);
            pilot.Forget();
            pilot.Wait(0.5f);
            EXPECT_TRUE(pilot.WasIn(State::Impact));
            // Waits until he stands again, so that he isn't still lying there when the next place
            // is tried.
            pilot.WaitFor(State::Wait, 4);
            pilot.TakePad(0);
        }
}

TEST(Multiplayer, InAHuntAStrikeGoesOverALowStoneAndUpStepsButNotThroughATerracesEdge)
{
    constexpr float height = 0.32f, low = 0.08f, step = 0.08f;
    constexpr struct {
        // The first two pairs stand on either side of a terrace's edge, 0.32 high, and the blow
        // must fail from above as well as from below. The others have only a stone of 0.08 between
        // them, or stand two steps of 0.08 apart, and it must land.
        Vec3f Striker, Struck;
        bool  IsHit;
    } pairs[] = { { { 0, height, 1.1f }, { 0, 0, 0.85f }, false },
                  { { 0, 0, 0.85f }, { 0, height, 1.1f }, false },
                  { { 0, 0, -1.2f }, { 0, 0, -0.8f }, true },
                  { { 2, step, -0.9f }, { 2, 3 * step, -0.65f }, true } };

    Course course;
    PutLawn(course);
    PutBlock(course, { -1, 0, 1 }, { 1, height, 2 });
    PutBlock(course, { -1, 0, -1.03f }, { 1, low, -0.97f });
    // Four steps, each 0.12 deep and 0.08 higher than the last. The striker at z = -0.9 stands on
    // the first, 0.08 high, and the other at -0.65 on the third, 0.24 high, as the last pair says.
    for (const float number : { 0.0f, 1.0f, 2.0f, 3.0f })
        PutBlock(course, { 1.5f, 0, -1 + 0.12f * number }, { 2.5f, step * (number + 1), -0.88f + 0.12f * number });
    PutMatch(course, {}, { { 3, 0, 3 }, { -3, 0, 3 }, { 3, 0, -3 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    for (const auto& [striker, struck, isHit] : pairs) {
        SCOPED_TRACE(striker.z);
        pilot.TakePad(1);
        pilot.GetMover().AsPlayerMove()->EnemyGraceTime = 0;
        pilot.GetMover().TeleportAndHold(struck);
        pilot.TakePad(0);
        // He is turned towards the other: by π if that one has the smaller z, else not at all.
        pilot.GetMover().TeleportOriented(striker, Quat::SetAxisAngle(struck.z > striker.z ? 0 : K_Pi, K_UpAxis));
        pilot.Wait(0.2f);
        pilot.Press(Key::Context);
        pilot.TakePad(1);
        pilot.Forget();
        pilot.Wait(0.5f);
        EXPECT_EQ(pilot.WasIn(State::Impact), isHit);
    }
}

TEST(Multiplayer, InAHuntWhoRunsPastAFindHasIt)
{
    constexpr Vec3f find{ 0.5f, 0, 1 };

    Course course;
    PutLawn(course);
    PutMatch(course, {}, { find, { 3, 0, 3 }, { -3, 0, 3 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    pilot.GetMover().TeleportOriented({ 0, 0, -1 }, {});
    // His line passes the find at a distance of 0.5 and never aims at it; that has to be near
    // enough.
    pilot.RunThrough({ 0, 0, 2 });
    EXPECT_EQ(MultiGameToBePlayed::GetMatch()->Scores[0], 1);
}

TEST(Multiplayer, InAHuntWhoClimbsToALoftFindsOneThereAndNobodyIsLedUp)
{
    constexpr int   count  = 40;
    constexpr float height = 1.2f, hover = 0.12f;
    constexpr Vec3f loft{ 5, height + hover, 0 };

    std::vector<Vec3f> places;
    // Forty places in a ring 2 from the middle, all at ground level, so that any find with a
    // height above the loft's floor can only be the one up there.
    for (int i = 0; i < count; ++i)
        places.push_back(Around(2 * K_Pi * static_cast<float>(i) / count, 2));
    Course course;
    PutLawn(course);
    PutBlock(course, { 3.5f, 0, -1.5f }, { 6.5f, height, 1.5f });
    const Spot hunt = PutMatch(course, {}, places);
    // The mark is given relative to the hunt's own position, hence the difference.
    hunt.Mark("LOFT", loft - hunt->Position);
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(course, AtTheTitle);
    BeginHunt(pilot);
    pilot.TakePad(0);
    pilot.GetMover().TeleportOriented({ 4, height, -1 }, {});
    pilot.Wait(1.5f);
    pilot.SteerTo(loft);
    // The nose turns to the loft only for who is up there already; the player below must go on
    // being led to the ground.
    pilot.Until(
        "be led to it", [&] { return Vec3f::Distance(*Smell_G::FindTarget(0), loft) < 0.2f; }, 1);
    EXPECT_LT(Smell_G::FindTarget(1)->y, height);
    pilot.Until(
        "have it", [] { return MultiGameToBePlayed::GetMatch()->Scores[0] == 1; }, 3, [&] { pilot.SteerTo(loft); });
    // There is no second find on the loft, so the next one has to be below its floor again.
    EXPECT_LT(Smell_G::FindTarget(0)->y, height) << "down again";
}

TEST(Multiplayer, InAHuntWhoOnlyHoldsHisKeyAheadRunsFromOneFindToTheNext)
{
    constexpr Vec3f first{ 0, 0, 1 }, away{ 0, 0, -9 };

    // Three places for the next find, ahead to one side, level at the other side, and behind him,
    // so that he must be turned by different amounts.
    for (const Vec3f& next : { Vec3f{ 2.5f, 0, 2.5f }, { -2.5f, 0, 1 }, { 1.5f, 0, -1.5f } }) {
        SCOPED_TRACE(testing::Message() << next.x << ", " << next.z);
        Course course;
        PutLawn(course);
        PutMatch(course, {}, { first, next, away });
        course.Declare("AddMultiGame PLUMS 0 0 0 %");
        Pilot pilot(course, AtTheTitle);
        BeginHunt(pilot);
        pilot.TakePad(1);
        // Sends the other hero far off, so that he takes nothing and no find is gone before the
        // first one comes to it.
        pilot.GetMover().TeleportAndHold(away + K_SideAxis * 2);
        pilot.TakePad(0);
        pilot.GetMover().TeleportOriented({ 0, 0, -1 }, {});
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.5f);
        // The stick is pushed straight ahead once and never touched again. Only a change of what
        // counts as ahead can bring him to the second find.
        pilot.GetPad().SetStick(0, 1);
        pilot.Until(
            "have both", [] { return MultiGameToBePlayed::GetMatch()->Scores[0] == 2; }, 6);
    }
}

TEST(Multiplayer, InAHuntAPuffballComesDownWhereTheOtherRuns)
{
    constexpr Vec3f aside{ 0.9f, 0, 1.3f };

    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    BeginHunt(pilot);
    PickUp(pilot, "IT_PUFFBALL");
    pilot.TakePad(1);
    pilot.GetMover().TeleportOriented(pilot.Locate("IT_PUFFBALL") + aside, {});
    // Lets him run for 0.2 s before the throw, so that there is a movement to aim by.
    for (float time = 0; time < 0.2f; time += pilot.GetStep()) {
        pilot.Steer(K_ForwardAxis);
        pilot.RunFrame();
    }
    pilot.TakePad(0);
    pilot.Hold(Key::Context);
    pilot.TakePad(1);
    // He keeps running at the same pace, so a throw at where he was would come down behind him.
    pilot.Until(
        "be hit", [&] { return pilot.GetState() == State::Impact; }, 1, [&] { pilot.Steer(K_ForwardAxis); });
}

TEST(Multiplayer, InAHuntAPuffballFliesOnlyAtWhoIsAhead)
{
    PuffballHunt course;
    Pilot        pilot(course, AtTheTitle);
    BeginHunt(pilot);
    PickUp(pilot, "IT_PUFFBALL");
    const Vec3f from = pilot.GetPosition(), ahead = pilot.GetMover().GetForwardXZ();
    pilot.TakePad(1);
    // The other one is 0.5 ahead but 1.2 to the side, which is about 67° off the thrower's line.
    pilot.GetMover().TeleportOriented(from + ahead * 0.5f + ahead.Cross(K_UpAxis) * 1.2f, {});
    pilot.TakePad(0);
    pilot.Press(Key::Context);
    const IT_Carrying& thrown = **IT_Carrying::GetAll().begin();
    Vec3f              end;
    // Notes the place in each frame, because the last one before it bursts is where it came down.
    pilot.Until(
        "see it burst", [&] { return thrown.IsDisposed(); }, 5, [&] { end = thrown.GetNode()->GetWorldPosition(); });
    // A product above 0.95 allows some 18° to either side: it flew straight on and not at the
    // other.
    EXPECT_GT(FlatDirection(end - from).DotProduct(ahead), 0.95f);
}

TEST(Multiplayer, AHuntHidesItsFindsElsewhereEachTimeOneAfterTheOtherWithAGoldenOneAmongThemAndOneMoreEndsADraw)
{
    constexpr int    count  = 20;
    constexpr size_t inRain = 7;

    std::vector<Vec3f> places;
    // Forty places 9° apart, twice as many as a round needs, so that the next round can do without
    // those of the first.
    for (int i = 0; i < 2 * count; ++i)
        places.push_back(Around(K_Pi * static_cast<float>(i) / count, 2));
    Course course;
    PutLawn(course);
    PutMatch(course, {}, places);
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    auto setup = AtTheTitle;
    setup.Seed = 2;  // in the second round the golden one comes after the rain
    Pilot pilot(course, setup);
    BeginHunt(pilot);

    // Gives the places that are occupied at the moment, as indices: each lying find is matched to
    // the place nearest to it on the ground.
    const auto listFinds = [&] {
        std::vector<size_t> taken;
        for (const IT_COLLECT_G* const find : IT_COLLECT_G::GetAll())
            if (!find->IsCollected())
                taken.push_back(std::ranges::min_element(
                                    places, {}, [&](const Vec3f& place) { return Vec3f::GetDist2XZ(place, find->GetHomePosition()); })
                                - places.begin());
        std::ranges::sort(taken);
        return taken;
    };
    // Fetches the other hero to the middle first, so that only the named player can take it, and
    // waits until the sum of the points has grown.
    const auto take = [&](int player, size_t place) {
        const int points = MultiGameToBePlayed::GetMatch()->CountPoints();
        pilot.TakePad(1 - player);
        pilot.GetMover().TeleportAndHold({});  // from where he reaches none
        pilot.TakePad(player);
        pilot.GetMover().TeleportAndHold(places[place]);
        pilot.Until(
            "have it", [&] { return MultiGameToBePlayed::GetMatch()->CountPoints() > points; }, 3);  // the last one of a rain falls for two
        pilot.RunFrame();
    };
    const auto expectTold = [](const char* text) {
        for (const int player : { 0, 1 })
            EXPECT_EQ(ScriptMgr().Hud->GetInGameTextOf(player), text);
    };
    Language_K::AddText(TextId::PrizePlum, "Golden!");
    Language_K::AddText(TextId::PlumRain, "Rain!");
    Language_K::AddText(TextId::LastPlum, "One last plum!");
    // Refers to the scores themselves, so the test can write a situation into them and read what
    // the next find does to it.
    std::vector<int>& scores = MultiGameToBePlayed::GetMatch()->Scores;
    pilot.TakePad(1);
    EXPECT_EQ(GetHeroOf(pilot.GetHero()), nullptr) << "nobody is set back to nothing right after the start";
    // With 1 : 2 the second player leads, and enemies choose him. With 0 : 0 they chose nobody,
    // and with 3 : 0 below they choose the other.
    scores = { 1, 2 };
    EXPECT_EQ(GetHeroOf(pilot.GetHero()), pilot.GetHero().GetPlayerMover());
    pilot.Hold(Key::Search);
    pilot.WaitFor(State::SmelloSearch, 1);
    EXPECT_NE(GetHeroOf(pilot.GetHero()), pilot.GetHero().GetPlayerMover()) << "nobody is hurt while he stands and sniffs";
    pilot.Release(Key::Search);
    scores = { 3, 0 };
    EXPECT_EQ(GetHeroOf(pilot.GetHero()), ScriptMgr().GetPlayer(0)->GetPlayerMover()) << "they leave alone who has nothing to lose";
    scores = { 0, 0 };

    std::vector<size_t> finds;
    int                 goldenAt = -1, rainedAt = -1;
    for (int taken = 0; taken <= count; ++taken) {
        const size_t lying = listFinds().size();
        if (rainedAt < 0 && lying == inRain) {
            expectTold("Rain!");
            rainedAt = taken;
        }
        // Before the rain a single find lies there. From then on one fewer remains with each that
        // is taken: if it rained at 9, then at 11 there are 7 - 2 = 5, down to 1, and after that
        // they come singly again.
        ASSERT_TRUE(lying == 1 || (rainedAt >= 0 && lying == inRain - static_cast<size_t>(taken - rainedAt)))
            << "all run for the same one, and when it is taken another one comes; but halfway several fall at once";
        if (goldenAt < 0 && ScriptMgr().Hud->GetInGameText() == "Golden!") {
            expectTold("Golden!");
            pilot.TakePicture("golden-plum");
            goldenAt                    = taken;
            // Takes a find that is already gone and lays it 0.8 before the hero, nearer than the
            // golden one. The noses must still point to the golden one, and afterwards the decoy
            // is collected for nobody.
            IT_COLLECT_G* const dropped = *std::ranges::find_if(IT_COLLECT_G::GetAll(), &IT_COLLECT_G::IsCollected);
            const Vec3f         golden  = places[listFinds().front()];
            dropped->SetHomePosition(pilot.GetPosition() + K_ForwardAxis * 0.8f);
            dropped->Reset();
            pilot.Wait(0.1f);
            for (const int player : { 0, 1 })
                EXPECT_LT((*Smell_G::FindTarget(player) - golden).GetNormXZ(), 0.1f) << "whatever lies nearer";
            dropped->Collect(nullptr, true);
        }
        const int points = MultiGameToBePlayed::GetMatch()->CountPoints();
        // Shares out the points evenly before each find, so that nobody is ahead when enemies are
        // asked about. An odd point then goes to the first player: 7 become 3 : 3 and then 4 : 3.
        scores           = { points / 2, points / 2 };
        EXPECT_FALSE(GetHeroOf(pilot.GetHero())) << "nobody leads";
        scores[0] += points % 2;
        finds.push_back(listFinds().front());
        // Sets 11 : 10 before the last find, so that the second player's point makes a draw and
        // one more has to decide it.
        if (taken == count)
            scores = { 11, 10 };
        take(1, finds.back());
    }
    EXPECT_GE(rainedAt, 9);
    EXPECT_GE(goldenAt, 5);
    EXPECT_LE(goldenAt, 17) << "not before most of a rain is taken";
    EXPECT_THAT(scores, ElementsAre(11, 11));
    ASSERT_EQ(listFinds().size(), 1u);
    expectTold("One last plum!");
    EXPECT_FALSE(GetDialog());
    take(1, listFinds().front());
    WaitForDialog(pilot, "MINIGAMESUCCESS");
    EXPECT_THAT(ReadDialog(),
                AllOf(StartsWith("Winner: Player 2\n"), HasSubstr("Player 1 11\nPlayer 2 12\n"), HasSubstr("Last golden plum Player 2\n")));

    Choose(pilot, "Play again");
    WaitForControl(pilot, 30);
    // None of the places of the first round may come first in the second.
    EXPECT_EQ(std::ranges::count(finds, listFinds().front()), 0) << "there are enough others";
    // The second player takes all of them until the golden one appears, and no lead of his may end
    // the round before it.
    while (ScriptMgr().Hud->GetInGameText() != "Golden!") {
        take(1, listFinds().front());
        ASSERT_FALSE(GetDialog()) << "no round ends without it: who is far behind has a last chance, too";
    }
    take(0, listFinds().front());
    // He had nothing so far, so this shows what the golden one is worth: 3 points.
    EXPECT_EQ(scores[0], 3);
    EXPECT_GE(listFinds().size(), 1u);

    // Shifts the points without changing their sum, so that the first leads clearly: 10 become 7 :
    // 3, and 11 become 7 : 4.
    const int points = MultiGameToBePlayed::GetMatch()->CountPoints(), behind = points - points / 2 - 2;
    scores = { points / 2 + 2, behind };
    take(1, listFinds().front());
    EXPECT_EQ(scores[1], behind + 1) << "no golden one comes right after another";
    take(0, listFinds().front());
    take(1, listFinds().front());
    // One plain find, and later a golden one of 3, make 4 in all. The leader's find in between
    // brings that golden one about.
    EXPECT_EQ(scores[1], behind + 4) << "whoever has had it and is far ahead has to win it anew";
    EXPECT_FALSE(GetDialog());
}

TEST(Championship, SomeGamesAreFreeFromTheStartAndOthersNameTheirPrices)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Multiplayer");
    Choose(pilot, "Championship");
    EXPECT_THAT(ReadDialog(),
                AllOf(HasSubstr("Kitchen cup"), HasSubstr("Seasoning the soup, Cutting potatoes, Dishing up, Icing the cake")));
    Shift(pilot, "Game", -1);
    EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("Grand cup"), HasSubstr(", The peat slide")));
    Shift(pilot, "Game", -1);
    pilot.TakePicture("prices");
    EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("Dream cup"), HasSubstr(": 40 points \n")));
    // Three steps back from the kitchen cup lead to the slide cup, the one that
    // WhoLeavesTheSlideIsSoonBackOnIt reaches with one step forward.
    Shift(pilot, "Game", -1);
    Choose(pilot, "Start");
    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);

    Choose(pilot, "Continue");
    pilot.Until("await the signal", [] { return ScriptMgr().Hud->Signal.IsHoldingGame(); });
    const MissionTemplate_G* const slide = MissionManager_G::Get().FindRunning(MissionType::Glissade);
    ASSERT_TRUE(slide);
    // The mission exists while the signal still holds the game, but no time may have been counted
    // for it.
    EXPECT_EQ(slide->GetElapsed(), 0) << "so does his clock";
}

TEST(Championship, NobodySeesTheHeroWhoMakesRoomForAnotherOne)
{
    Course course;
    PutLawn(course);
    PutGlide(course, { 3, 0, -1 }, { Top, Bottom }, { .Defines = "CHANGEPERSO P_VESK_M", .Price = 10 });
    course.Declare("AddChampionShip SLIDECHAMPIONSHIP 0 0 0 COURSE_GLISSADE1");
    Pilot pilot(course, OwningAll);
    WaitForDialog(pilot, "MAIN");
    for (const char* const button : { "Multiplayer", "Championship", "Start" })
        Choose(pilot, button);

    bool wasThere = false;
    pilot.Until(
        "read the rules", [] { return GetDialogName() == "STARTCHAMPIONSHIP"; }, 30,
        [&] {
            // Looks only at frames in which the first character stands there; in each of these the
            // screen must be covered completely.
            if (!pilot.HasHero() || pilot.GetHero().GetNode()->Object->GetNameId() != K_NameCrc("P_PAKO"))
                return;
            wasThere = true;
            ASSERT_EQ(ScriptMgr().Hud->GetFadeCover(), 1);
        });
    // Without this the test would also pass if the first character had never appeared and nothing
    // had been looked at.
    EXPECT_TRUE(wasThere);
}

TEST(Championship, IsPlayedInTurnsToItsTableAndItsWinner)
{
    Fair  fair;
    Pilot pilot(fair, OwningAll);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Multiplayer");
    Choose(pilot, "Championship");
    Shift(pilot, "Players", 1);
    pilot.TakePicture("championship");
    Choose(pilot, "Start");

    int turn = 0;
    // Each waits a different time before he slides, so the second is fastest, then the first, then
    // the third. The final table rests on this order.
    for (const float dawdling : { 1.0f, 0.0f, 2.0f }) {
        WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
        EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("Player " + std::to_string(++turn)), HasSubstr("Steer with"))) << "all that he needs";
        // A press on the keyboard makes the card show keys instead of the pad's buttons.
        PressKey(pilot, SDL_SCANCODE_KP_5);
        pilot.TakePicture("get_ready");
        EXPECT_EQ(ReadDialog().find("Numpad") != std::string::npos, turn == 2) << "his own keys";
        EXPECT_EQ(ReadDialog().find("No numpad? Press left arrow") != std::string::npos, turn == 2);
        // Only the second player's card offers to change his keys. Both directions are tried, and
        // he ends with the number pad, which he slides with below.
        if (turn == 2) {
            PressKey(pilot, SDL_SCANCODE_LEFT);
            EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("Enter"), HasSubstr("Numpad? Press its 4"), testing::Not(HasSubstr("No numpad"))))
                << "the offer is answered at once";
            PressKey(pilot, SDL_SCANCODE_KP_4);
            EXPECT_THAT(ReadDialog(), HasSubstr("Numpad"));
        }
        // From the second turn on, the card names the best so far. That is always the player just
        // before, since the second beats the first.
        EXPECT_EQ(ReadDialog().find("To beat: Player " + std::to_string(turn - 1)) != std::string::npos, turn > 1);
        PressKey(pilot, SDL_SCANCODE_ESCAPE);
        WaitForDialog(pilot, "QUESTION");
        Choose(pilot, "No");
        EXPECT_EQ(GetDialog()->GetSelected(), 0) << "he wants to go on";
        Choose(pilot, "Continue");
        WaitForTheSlide(pilot);
        // The characters alternate with the turns: the second player has one of his own, the first
        // and the third share the other.
        EXPECT_EQ(pilot.GetHero().GetNode()->Object->GetNameId(), K_NameCrc(turn == 2 ? "P_VESK_M" : "P_PAKO"));
        pilot.Wait(dawdling);
        const Vec3f start = pilot.GetPosition();
        // A key of the other set must leave him where he is; in the first turn his own key is then
        // shown to move him.
        PressKey(pilot, turn == 2 ? SDL_SCANCODE_A : SDL_SCANCODE_LEFT, 0.3f);
        EXPECT_NEAR(pilot.GetPosition().x, start.x, 0.01f) << "those are the other one's keys";
        if (turn == 1) {
            PressKey(pilot, SDL_SCANCODE_A, 0.3f);
            EXPECT_GT(std::abs(pilot.GetPosition().x - start.x), 0.1f) << "and those his own";
        }
        if (turn == 2) {
            // Slides with nothing but the number pad's 8 held down, and lets go of it when the
            // next card is there.
            HoldKey(SDL_SCANCODE_KP_8, true);
            WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
            HoldKey(SDL_SCANCODE_KP_8, false);
        } else {
            pilot.Until(
                "read his time", [] { return ScriptMgr().Hud->GetInGameText().starts_with("Your time: 00:"); }, 15,
                [&] { pilot.SteerTo(Bottom); });
            // A difference is shown only to the third, who is slower than the best; the first has
            // nobody to compare with and the second is ahead.
            EXPECT_EQ(ScriptMgr().Hud->GetInGameText().find(" (+") != std::string::npos, turn == 3) << "behind the second";
            RunUntilDialog(pilot, Bottom, turn == 3 ? "ENDCHAMPIONSHIP" : "STARTCHAMPIONSHIP");
        }
        EXPECT_TRUE(pilot.WasIn(State::StaticAction)) << "he cheers first, or hangs his head";
        pilot.Wait(0.3f);
        EXPECT_EQ(ReadDialog().find("Player " + std::to_string(turn) + ": A new best time") != std::string::npos, turn < 3)
            << "the first, and the second, who is faster";
    }
    pilot.TakePicture("winner");
    EXPECT_THAT(ReadDialog(), ContainsRegex("Winner: Player 2\n.*\nPlayer 2 .*\nPlayer 1 .*\nPlayer 3 "));
    EXPECT_EQ(pilot.GetHero().GetNode()->Object->GetNameId(), K_NameCrc("P_VESK_M"));
    EXPECT_TRUE(ScriptMgr().GetPlayer(1)) << "the other hero looks on";
    pilot.Until(
        "cheer", [&] { return pilot.GetState() == State::StaticAction; }, 2);

    // The next cup is opened by the second player, and the record of the last one stands on his
    // card.
    Choose(pilot, "Play again");
    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
    EXPECT_THAT(ReadDialog(), AllOf(StartsWith("Get ready, Player 2\n"), HasSubstr("Record: 00:"))) << "another one begins";
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    PauseGame(pilot);
    EXPECT_THAT(ReadDialog(), HasSubstr("Giving up counts 00:30"));
    Choose(pilot, "Give up");
    EXPECT_THAT(ReadDialog(), HasSubstr("Your turn then counts \n00:30"));
    Choose(pilot, "No");
    EXPECT_EQ(GetDialog()->GetSelected(), 0) << "he wants to go on";
    GiveTurnUp(pilot);
    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
    EXPECT_THAT(ReadDialog(), AllOf(StartsWith("Get ready, Player 3\n"), HasSubstr("\nPlayer 2 gave up (00:30)")))
        << "only that turn is over";

    // The third and then the first give up as well. With that all three have the same 30 s, and
    // there is nobody to name as winner.
    for (const char* const next : { "STARTCHAMPIONSHIP", "ENDCHAMPIONSHIP" }) {
        Choose(pilot, "Continue");
        WaitForTheSlide(pilot);
        PauseGame(pilot);
        GiveTurnUp(pilot);
        WaitForDialog(pilot, next, 30);
    }
    EXPECT_THAT(ReadDialog(), AllOf(StartsWith("Try again!\n"), HasSubstr("Player 1 00:30"), HasSubstr("Player 3 00:30")))
        << "nobody wins who gave up";
}

TEST(Championship, ChoosingWithTheArrowsChangesNobodysKeys)
{
    Fair  fair;
    Pilot pilot(fair, OwningAll);
    BeginCup(pilot);
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    PressKey(pilot, SDL_SCANCODE_LEFT);
    PauseGame(pilot);
    // The pause was called with the pad, so a key is needed to bring up the sheet for the
    // keyboard.
    PressKey(pilot, SDL_SCANCODE_R);  // in place of the pad that has paused
    pilot.TakePicture("first_players_keys");
    EXPECT_THAT(ReadDialog(), HasSubstr("Steer W²A²S²D\n")) << "once";
    GiveTurnUp(pilot);

    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
    // Up and down move the selection on the card and must not count as a choice of keys; only the
    // left arrow changes them, and the number pad's 4 changes them back.
    for (const SDL_Scancode key : { SDL_SCANCODE_DOWN, SDL_SCANCODE_UP })
        PressKey(pilot, key);
    EXPECT_THAT(ReadDialog(), HasSubstr("No numpad?")) << "he has only chosen a button";
    PressKey(pilot, SDL_SCANCODE_LEFT);
    EXPECT_THAT(ReadDialog(), HasSubstr("Numpad? Press its 4"));
    PressKey(pilot, SDL_SCANCODE_KP_4);
    EXPECT_THAT(ReadDialog(), HasSubstr("No numpad?"));
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    PressKey(pilot, SDL_SCANCODE_KP_4);
    PressKey(pilot, SDL_SCANCODE_P);  // anybody may
    WaitForDialog(pilot, "PAUSEMAIN");
    for (const SDL_Scancode key : { SDL_SCANCODE_DOWN, SDL_SCANCODE_UP, SDL_SCANCODE_KP_5 })
        PressKey(pilot, key);
    pilot.TakePicture("second_players_keys");
    EXPECT_THAT(ReadDialog(), HasSubstr("Jump Numpad²0\n"));
    Choose(pilot, "Give up");
    // The same arrows are tried in the pause and in its question. Afterwards the sheet must still
    // name the number pad.
    for (const SDL_Scancode key : { SDL_SCANCODE_DOWN, SDL_SCANCODE_UP })
        PressKey(pilot, key);
    Choose(pilot, "No");
    PressKey(pilot, SDL_SCANCODE_KP_5);
    EXPECT_THAT(ReadDialog(), HasSubstr("Jump Numpad²0\n"));
    Choose(pilot, "Resume");
    WaitForControl(pilot);
    // On the slide itself the same arrow means that he plays with it, and from then on his sheet
    // has to show those keys.
    PressKey(pilot, SDL_SCANCODE_LEFT);
    PauseGame(pilot);
    PressKey(pilot, SDL_SCANCODE_KP_5);
    EXPECT_THAT(ReadDialog(), HasSubstr("Right²Shift")) << "he plays with them";
}

TEST(Championship, WhoGivesUpWhileHeIsCountedInEndsTheCountdown)
{
    Fair  fair;
    Pilot pilot(fair, OwningAll);
    BeginCup(pilot);
    for (const char* const next : { "STARTCHAMPIONSHIP", "ENDCHAMPIONSHIP" }) {
        Choose(pilot, "Continue");
        // Both turns are given up while the signal still holds the game. It must be stopped with
        // the turn, or it would go on over the next card.
        pilot.Until(
            "await the signal", [] { return ScriptMgr().Hud->Signal.IsHoldingGame(); }, 30);
        PauseGame(pilot);
        GiveTurnUp(pilot);
        WaitForDialog(pilot, next, 30);
        EXPECT_FALSE(ScriptMgr().Hud->Signal.IsRunning());
    }
}

TEST(Championship, GivingUpCountsWhatItSaid)
{
    Fair  fair;
    Pilot pilot(fair, OwningAll);
    BeginCup(pilot);
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    PauseGame(pilot);
    EXPECT_THAT(ReadDialog(), HasSubstr("Giving up counts 00:30"));
    GiveTurnUp(pilot);
    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    PauseGame(pilot);
    EXPECT_THAT(ReadDialog(), HasSubstr("Giving up counts 00:30")) << "for each the same";
    Choose(pilot, "Resume");
    WaitForControl(pilot);
    // The second player slides down without dawdling, so his time stays below the 30 s that giving
    // up has cost the first.
    RunUntilDialog(pilot, Bottom, "ENDCHAMPIONSHIP");

    EXPECT_THAT(ReadDialog(),
                AllOf(StartsWith("Winner: Player 2\n"), HasSubstr("\nPlayer 1 00:30.00\n"), HasSubstr("\nPlayer 1 gave up (00:30)")));
}

TEST(Championship, ALostTryCostsLittleAndWhoComesToTheEndAlwaysDoesBetterThanWhoGivesUp)
{
    constexpr float tooLong = 31;

    Fair  fair;
    Pilot pilot(fair, OwningAll);
    BeginCup(pilot);
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    // By now he has been on his way for longer than giving up would cost. He arrives nevertheless,
    // and his time is held just below that: 00:29.9 and not 00:31, which is no best time to be
    // praised.
    pilot.Wait(tooLong);
    PauseGame(pilot);
    EXPECT_THAT(ReadDialog(), HasSubstr("Giving up counts 00:30")) << "as ever";
    Choose(pilot, "Resume");
    WaitForControl(pilot);
    RunUntilDialog(pilot, Bottom, "STARTCHAMPIONSHIP");
    EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("To beat: Player 1 00:29.9"), testing::Not(HasSubstr("new best time"))));

    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    // Each try lasts about 5 s, yet the next ones begin at 10 and 20 s. So his last try, which he
    // finishes quickly, ends with a time in the twenties and still beats 00:29.9.
    for (const char* const nextTry : { "A new try begins at 00:10", "A new try begins at 00:20" }) {
        pilot.Wait(5);
        pilot.Command("LoseCurrentMission");
        WaitForDialog(pilot, "MISSIONFAILED");
        EXPECT_THAT(ReadDialog(), HasSubstr(nextTry));
        Choose(pilot, "Try again");
        WaitForTheSlide(pilot);
    }
    RunUntilDialog(pilot, Bottom, "ENDCHAMPIONSHIP");
    EXPECT_THAT(ReadDialog(), ContainsRegex("Winner: Player 2\n.*\nPlayer 2 00:2"));
}

TEST(Championship, IsNotQuitByHandsThatAlreadyPlay)
{
    constexpr float longWait = 6;

    Fair  fair;
    Pilot pilot(fair, OwningAll);
    BeginCup(pilot);

    PressKey(pilot, SDL_SCANCODE_ESCAPE);
    // Hammers two keys for 6 s, as somebody would who is still playing. The question must not take
    // that for an answer.
    for (const float end = pilot.GetTime() + longWait; pilot.GetTime() < end;)
        for (const SDL_Scancode key : { SDL_SCANCODE_UP, SDL_SCANCODE_RETURN })
            PressKey(pilot, key);
    ASSERT_EQ(GetDialogName(), "QUESTION") << "it waits until they rest";
    Choose(pilot, "No");

    // A key that is only held, without being pressed again, doesn't keep the card closed: Return
    // still begins the turn.
    HoldKey(SDL_SCANCODE_UP, true);
    pilot.Wait(0.5f);
    PressKey(pilot, SDL_SCANCODE_RETURN);
    HoldKey(SDL_SCANCODE_UP, false);
    WaitForTheSlide(pilot);
}

TEST(Championship, WaitsForTheNextPlayerWhileTheOneBeforeHimStillJumps)
{
    constexpr float longWait = 6;

    Fair  fair;
    Pilot pilot(fair, OwningAll);
    BeginCup(pilot);
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    PauseGame(pilot);
    GiveTurnUp(pilot);

    float waited = 0;
    bool  isDown = false;
    pilot.Until(
        "see that his turn waits for him", [&] { return waited > longWait; }, 20,
        [&] {
            // Space changes between down and up in each frame, like the thumb of the player
            // before. The time counts only while the card is there and starts again from 0 when it
            // goes, so the card has to outlast 6 s of this without a gap.
            HoldKey(SDL_SCANCODE_SPACE, isDown = !isDown);
            waited = GetDialogName() == "STARTCHAMPIONSHIP" ? waited + pilot.GetStep() : 0;
        });
    // Even after a rest of 1 s the first player's keys can't answer the second one's card.
    for (const SDL_Scancode key : { SDL_SCANCODE_SPACE, SDL_SCANCODE_E }) {
        pilot.Wait(1);
        PressKey(pilot, key);
        EXPECT_EQ(GetDialogName(), "STARTCHAMPIONSHIP") << "nor do his keys count when he has rested";
    }
    pilot.Wait(1);
    // His own key is held while the other's is pressed; the card is gone after that, and since
    // Space alone did nothing above, it was his that counted.
    HoldKey(SDL_SCANCODE_KP_ENTER, true);
    PressKey(pilot, SDL_SCANCODE_SPACE);
    HoldKey(SDL_SCANCODE_KP_ENTER, false);
    EXPECT_FALSE(GetDialog()) << "his own key";
}

TEST(Multiplayer, EachKindOfGameBeginsWithWhatWasLastPlayed)
{
    Course course;
    PutLawn(course);
    PutGlide(course, { 3, 0, -1 }, { Top, Bottom }, { .Price = 10 });
    course.Declare("AddChampionShip SLIDECHAMPIONSHIP 0 0 0 COURSE_GLISSADE1");
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    course.Declare("AddMultiGame RACE 0 0 0 %");
    Pilot      pilot(course, OwningAll);
    const auto quit = [&](const char* to) {
        PauseGame(pilot);
        Choose(pilot, "Quit");
        LoseUnsaved(pilot);
        WaitForDialog(pilot, to);
    };
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Multiplayer");
    Choose(pilot, "Play together");
    // Chooses the second place, the race, which isn't what the menu begins with. Otherwise the
    // check at the end couldn't tell a choice that was kept from the first entry.
    Shift(pilot, "Place", 1);
    Choose(pilot, "Start");
    pilot.WaitForHero();
    quit("MULTIGAME");

    for (const char* const button : { "Back", "Championship", "Start" })
        Choose(pilot, button);
    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);
    EXPECT_FALSE(InGamePlayer_G::OfFirstPlayer()->Energy.IsToBeDrawn()) << "no heart counts in a race";
    quit("CHAMPIONSHIP");

    Choose(pilot, "Back");
    // Coming back from the cup, the menu has to stand on it, as the kind that was played last.
    EXPECT_EQ(GetDialog()->GetButtons()[static_cast<size_t>(GetDialog()->GetSelected())].Text, "Championship");
    for (const char* const button : { "Play together", "Start" })
        Choose(pilot, button);
    // The cup in between must not have changed what the other kind of game remembers.
    EXPECT_EQ(MultiGameToBePlayed::GetCurrent()->GetDefinition()->Id, K_NameCrc("RACE"));
}

TEST(Championship, NobodyWaitsForALevelThatIsThere)
{
    constexpr float       atOnce  = 1.5f;
    constexpr const char* games[] = { "Seasoning the soup", "Cutting potatoes", "Dishing up", "Icing the cake" };

    Pilot pilot(AtTheTitle);
    BeginCup(pilot);
    for (const char* const game : games) {
        for (const int turn : { 1, 2 }) {
            pilot.TakePicture("card_" + std::string(game, 3) + std::to_string(turn));
            EXPECT_THAT(ReadDialog(), HasSubstr(game));
            Choose(pilot, "Continue");
            pilot.Until(
                "await the signal", [] { return ScriptMgr().Hud->Signal.IsHoldingGame(); }, 1);
            // A reference, because the value is also written further down: the first disher leaves
            // one plate, and the second must still begin with 0.
            float& plates = InGamePlayer_G::OfFirstPlayer()->Plates.Value;
            EXPECT_EQ(plates, 0) << "nor does he see what another one has filled";
            pilot.Wait(0.5f);
            pilot.TakePicture("signal_" + std::string(game, 3) + std::to_string(turn));
            pilot.Until(
                "begin", [] { return !ScriptMgr().IsGameplayBlocked(); }, 5);
            pilot.Wait(2);
            pilot.TakePicture("turn_" + std::string(game, 3) + std::to_string(turn));
            EXPECT_GT(MissionManager_G::Get().GetTopMission()->GetElapsed(), 1) << "his clock runs";
            PauseGame(pilot);
            EXPECT_THAT(ReadDialog(), HasSubstr(game == games[3] ? "Giving up counts 01:00" : "Giving up counts 00:3"))
                << "the last is long";
            // Compares the pointers of one and the same array, so it is 1 in the third game and 0
            // in the others.
            plates = game == games[2];
            GiveTurnUp(pilot);
            // After the second turn another card comes first, and somebody has to press Continue
            // before the next game's card can show.
            if (turn == 2) {
                WaitForDialog(pilot, "NEXTPLAYER");
                Choose(pilot, "Continue");
            }
            // The last turn of the last game leads to the end of the cup, so no further card is
            // awaited there. All others must come within 1.5, as their level is already loaded.
            if (turn == 1 || game != *std::rbegin(games))
                WaitForDialog(pilot, "STARTCHAMPIONSHIP", atOnce);
        }
    }
    WaitForDialog(pilot, "ENDCHAMPIONSHIP", 30);
}

TEST(Championship, WhoLeavesTheSlideIsSoonBackOnIt)
{
    constexpr float slid = 2, aside = 2.5f, near = 3;

    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Multiplayer");
    Choose(pilot, "Championship");
    Shift(pilot, "Game", 1);
    EXPECT_THAT(ReadDialog(), HasSubstr("Slide cup"));
    Choose(pilot, "Start");
    WaitForDialog(pilot, "STARTCHAMPIONSHIP", 30);
    Choose(pilot, "Continue");
    WaitForTheSlide(pilot);

    PauseGame(pilot);
    EXPECT_THAT(ReadDialog(), HasSubstr("Giving up counts 01:00")) << "the clock doesn't stand still for who has been in some bogs";
    Choose(pilot, "Resume");
    WaitForControl(pilot);
    // Moves him a little down the slide, so that the place where he leaves it is not its beginning
    // and coming back there can be told from starting again.
    pilot.GetMover().TeleportOriented(pilot.GetPosition() + K_ForwardAxis * 1.7f, {});
    pilot.Wait(slid);
    const Vec3f left = pilot.GetPosition();
    // Puts him 2.5 beside the slide and 1 above where he was, so that he falls next to it.
    pilot.GetMover().TeleportOriented(left + Vec3f{ 0, 1, -aside }, {});
    pilot.Until(
        "come back", [&] { return pilot.WasIn(State::Checkpoint) && !ScriptMgr().IsGameplayBlocked(); }, 4);
    // He may lose at most 3 of his way by it.
    EXPECT_LT(pilot.GetDistanceTo(left), near);
}

TEST(Championship, DropsTheGamesThatAreTooMany)
{
    const Name_K           games[] = { K_NameCrc("A"), K_NameCrc("B"), K_NameCrc("C") };
    ChampionshipToBePlayed cup(2, 3, K_NameCrc("CUP"));
    for (const Name_K game : games)
        cup.AddGame(game);
    // The smaller number of games drops the ones that are too many, so the third game added
    // afterwards takes the second round, where the second one was before.
    cup.SetOptionValue(1);
    cup.AddGame(games[2]);
    EXPECT_EQ((std::array{ cup.GetRoundEntry(0), cup.GetRoundEntry(1) }), (std::array{ games[0], games[2] }));
    // Removing what is no longer there changes nothing; removing the first game lets the third
    // move up to round 0.
    cup.RemoveGame(games[1]);  // it went before
    cup.RemoveGame(games[0]);
    EXPECT_EQ(cup.GetRoundEntry(0), games[2]);
    cup.ClearGames();
    cup.AddGame(games[1]);
    EXPECT_EQ(cup.GetRoundEntry(0), games[1]);
}

TEST(Championship, OfEqualTimesTheLaterPlayerRanksFirstAndNoTimeLast)
{
    // The result lists players from best to worst: 3 has 3 s, then 2 and 0 share 7 s and the later
    // one goes first, and 1 with -1 has no time at all.
    EXPECT_THAT(ChampionshipToBePlayed::ComputeRanking(std::array{ 7.0f, -1.0f, 7.0f, 3.0f }), ElementsAre(3, 2, 0, 1));
}

TEST(Multiplayer, ComputerPlayersFillTheGameAndEqualScoresShareARank)
{
    auto withComputers  = AtTheTitle;
    withComputers.Lines = "AddMultiGame RACE 0 0 2 YARD";
    Pilot pilot(withComputers);
    WaitForDialog(pilot, "MAIN");

    // Two people have names here, and the line above allows two computer players, which makes the
    // four that get a score.
    MultiGameToBePlayed game(2, 0, K_NameCrc("RACE"));
    game.AddPlayerName("Somebody with a long name");
    game.AddPlayerName("Mo");
    game.AddComputerPlayers();
    game.Scores = { 5, 9, 9, 2 };

    // Names are cut to 15 letters, and "Somebody with a" is exactly that long.
    EXPECT_THAT(game.GetNames(), ElementsAre("Somebody with a", "Mo", "Vesk", "Brom"));
    // Both 9s have rank 0 and the 5 has rank 1, not 2: a shared rank leaves no gap.
    EXPECT_THAT(game.RankScores(), ElementsAre(1, 0, 0, 2));
    // Two share the lead, so there is no winner and the answer is -1. The rival of player 1 is
    // then player 2, who has as many points.
    EXPECT_EQ(game.FindWinner(), -1);
    EXPECT_EQ(game.FindRival(1), 2);
}
