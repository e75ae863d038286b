/*
 * Watches, skips and interrupts whole cut-scenes and checks the world they leave: where the hero
 * stands and looks, what has moved or gone, and whether the game is back in the player's hands.
 * Several tests share the ERRAND scene, whose end is known, so a skipped run can be held against a
 * watched one. Others start scenes from triggers, exits, deaths or the console, or let two of them
 * overlap. Each test builds its course first, then the Pilot that runs it.
 */
#include "game/Camera/Watching.h"
#include "Animation/PlayAnim_K.h"
#include "Creatures/Player_G.h"
#include "Games/Game_K.h"
#include "Levels/Yard/PondScene.h"
#include "Levels/Yard/Yard.h"
#include "Levels/Yard/YardPlan.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Guidance.h"
#include "Pieces/Hazards.h"
#include "Pieces/Missions.h"
#include "Pieces/Springs.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Rendering/Renderer_K.h"
#include "game/CutScenes/Scenes.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Menus.h"

namespace {

// The latest moment at which a test breaks into the scene.
constexpr float ErrandTime = 6;  // seconds
// Where the walk and the lifted crate have to end, however the scene was left.
constexpr Vec3f Stop{ 0.8f, 0, 1 }, Shelf{ -1, 0.5f, 1.5f };

/// "ERRAND": the hero walks and turns, a ball comes and goes, a crate is lifted and a post vanishes.
void PutErrandScene(Course& course)
{
    PutLawn(course);
    const Spot box = course.Build(Shape().Use("PLANKS").Box({}, { 0.2f, 0.2f, 0.2f }), { -1, 0, 1 }).Named("CRATE");
    course.Build(Shape().Use("PLANKS").Cylinder(0.03f, 0.03f, 0.4f), { 0, 0, 2 }).Named("POST");
    course.AddProp("BALL", Shape().Use("METAL").Ball({ 0, 0.1f, 0 }, { 0.1f, 0.1f, 0.1f }));

    Scene       scene(course, "ERRAND");
    // Three ways into the cast: by the spot just built, by the name of something standing in the
    // course, and by bringing in a prop that is not there yet.
    const Actor hero = scene.CastHero(), crate = scene.Cast(box), post = scene.Cast("POST"), ball = scene.Bring("BALL", { 1, 0, 2 });
    scene.Shot({ { 0, 0.6f, -1.2f }, { 0, 0.1f, 1 } }, { { 0.5f, 0.5f, -0.4f }, { 0.3f, 0.1f, 1 } }, 4);
    scene.Place(hero, {}).Walk(hero, Stop).Move(ball, { 0.2f, 0, 1.2f }, 1.5f, 0.4f).Say(1502, 3);
    // Post and ball are hidden between FadeOut and FadeIn, so nobody sees them vanish.
    scene.Face(hero, { 5, 0, 1 }).Move(crate, Shelf, 1).Wait(1).FadeOut().Hide(post).Hide(ball).Wait(0.3f).FadeIn().Wait(1.2f).Finish();
}

}  // namespace

TEST(CutScene, HurriesFromItsBandsToItsBeginning)
{
    Course course;
    PutErrandScene(course);
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Command("StartStrip");
    pilot.Command("StackPlayRtc COURSE ERRAND");
    int shown = 0;
    // Counts the frames that are not marked as hurried while the scene is still coming. Two are
    // allowed, and once it plays, the mark must be gone within a frame.
    pilot.Until(
        "see it", [] { return ScriptMgr().IsCutSceneRunning; }, 5, [&] { shown += !gData.MainRdr->Flags.Has(RenderFlag::Hurried); });
    EXPECT_LE(shown, 2) << "where pictures are slow he doesn't stand there for seconds";
    pilot.RunFrame();
    EXPECT_FALSE(gData.MainRdr->Flags.Has(RenderFlag::Hurried));
}

TEST(CutScene, LetsWhoeverClosesTheCardBehindItRunAtOnce)
{
    // The level opens with a card, so the pilot may not wait for the hero to be free first.
    Pilot pilot({ .Play = "PlayLevel YARD P_PAKO", .FramesPerSecond = 30, .AwaitsHero = false });
    pilot.Until("read the first card", &IsDialogListening, 60);
    pilot.Wait(0.5f);
    const Vec3f from = pilot.GetPosition();
    // The stick is pushed while the card is still open. He must be on his way 0.2 seconds after it
    // closes, without a new push.
    pilot.GetPad().SetStick(0, 1);
    pilot.Press(Key::A);
    pilot.Until("close it", [] { return !GetDialog(); });
    pilot.Wait(0.2f);
    EXPECT_GT(Vec3f::Distance(pilot.GetPosition(), from), 0.05f);
}

TEST(CutScene, LeavesTheSameWorldWheneverItIsSkipped)
{
    // A fixed seed gives the same moments in each run, and the trace names the one that failed.
    std::mt19937 dice(14);
    for (int round = 0; round < 6; ++round) {
        // The first round watches to the end and the other five skip somewhere between 0 and 6
        // seconds. The checks below are the same for both.
        const float moment = round == 0 ? ErrandTime : std::uniform_real_distribution(0.0f, ErrandTime)(dice);
        SCOPED_TRACE(moment);
        Course course;
        PutErrandScene(course);
        Pilot pilot(course);
        StartScene(pilot, "ERRAND");

        if (round == 0) {
            pilot.Wait(1);
            pilot.TakePicture("errand_walks");
            pilot.Wait(2.8f);
            pilot.TakePicture("errand_arrived");
            // Looked at before the scene is over, so it is the walk that brought him there and not
            // the placing at the end. That is why the limit is wider than the 0.02 below.
            EXPECT_LT(pilot.GetDistanceTo(Stop), 0.1f) << "on his own feet";
            WatchScene(pilot, 2.5f);
        } else {
            pilot.Wait(moment);
            SkipScene(pilot);
        }
        pilot.Wait(0.5f);

        EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), Stop), 0.02f);
        // From Stop at x = 0.8 he was told to face x = 5 at the same z, so his forward direction
        // is almost purely x.
        EXPECT_GT(pilot.GetMover().GetForward().x, 0.98f);
        EXPECT_LT(Vec3f::Distance(pilot.Locate("CRATE"), Shelf), 0.01f);
        EXPECT_FALSE(IsThere(pilot, "POST"));
        EXPECT_EQ(ScriptMgr().GetFirstGame()->GetRtcAgent(0), nullptr) << "it is unloaded";
        ExpectGameIsBack(pilot);
        EXPECT_THAT(pilot.GetErrors(), IsEmpty());
    }
}

TEST(CutScene, WhoHasWalkedIsSeenInWhatHePlaysNext)
{
    constexpr float walks = 2, plays = 1;

    Course course;
    PutLawn(course);
    Scene       scene(course, "CHEERS");
    const Actor hero = scene.CastHero();
    scene.Place(hero, {}).Walk(hero, Stop, 1).Wait(walks).Play(hero, "P_PAKO_ANIM" + std::to_string(Anim::Won)).Wait(plays).Finish();
    Pilot pilot(course);
    StartScene(pilot, "CHEERS");
    // Two seconds of walking and half of the one-second animation: 2.5 lies in the middle of what
    // he plays.
    pilot.Wait(walks + plays / 2);
    EXPECT_EQ(pilot.GetHero().GetPlayAnim()->GetLayer(0).Anim, pilot.GetHero().GetAnim(Anim::Won));
}

TEST(CutScene, ThatShowsTheWayLeavesHimLookingThere)
{
    constexpr Vec3f goal{ -3, 0, -2 };

    // Nine seconds outlast the scene, so it ends by itself; after 2 and 0.1 seconds it is skipped.
    for (const float watched : { 9.0f, 2.0f, 0.1f }) {
        SCOPED_TRACE(watched);
        Course course;
        PutLawn(course);
        AddGlimpse(course, "GLIMPSE", { { 0, 0.6f, 0 }, goal }, { { -2, 0.4f, -1.3f }, goal }, 1502);
        Pilot pilot(course);
        StartScene(pilot, "GLIMPSE");
        // The end time is fixed once, when the condition is made, and not anew on each call.
        pilot.Until("watch", [&, end = pilot.GetTime() + watched] { return !GetScene() || pilot.GetTime() > end; });
        if (GetScene())
            SkipScene(pilot);

        pilot.Wait(0.5f);
        // He himself must face the goal within about 11 degrees, the camera within about 26.
        EXPECT_GT(pilot.GetMover().GetForward().DotProduct(Unit(goal - pilot.GetPosition())), 0.98f);
        EXPECT_GT(LooksAlong(pilot, goal - pilot.GetPosition()), 0.9f);
    }
}

TEST(CutScene, ThatOnlyShowsSomethingLeavesHisViewAsItWas)
{
    constexpr Vec3f thing{ -2, 0, -1 };

    for (const float watched : { 9.0f, 1.2f }) {
        SCOPED_TRACE(watched);
        Course course;
        PutLawn(course);
        AddGlance(course, "GLANCE", { { 0, 0.6f, 0 }, thing }, 2);
        Pilot pilot(course);
        // Turns the camera away from where it began, so that a scene which merely resets the view
        // cannot pass for one that restores it.
        pilot.GetPad().SetCameraStick(1, 0);
        pilot.Wait(0.6f);
        pilot.GetPad().SetCameraStick(0, 0);
        pilot.Wait(0.5f);
        const Vec3f before = FlatDirection(LensOf(pilot).GetDirection());
        // Stops here if the camera has hardly turned, since the comparison at the end would then
        // prove nothing.
        ASSERT_LT(before.z, 0.8f);

        StartScene(pilot, "GLANCE");
        pilot.Until("watch", [&, end = pilot.GetTime() + watched] { return !GetScene() || pilot.GetTime() > end; });
        if (GetScene())
            SkipScene(pilot);
        pilot.Wait(0.5f);
        EXPECT_GT(LooksAlong(pilot, before), 0.99f);
    }
}

TEST(CutScene, ThatBeginsWhileHeFliesLetsHimComeDownWhereHeWasThrown)
{
    constexpr Vec3f spoon{ 0, 0, 0.6f }, goal{ 0, 0, 6 };

    Course course;
    PutLawn(course);
    PutCatapult(course, spoon, goal, 1.8f);
    AddGlimpse(course, "GLIMPSE", { { 0, 0.6f, 0 }, goal }, { { 0, 0.6f, 1 }, goal }, 1502);
    // Stands across the flight: he leaves at z = 0.6, crosses z = 2 and is to land at z = 6. With
    // a height of 4 the box catches him in the air.
    PutCheck(course, { 0, 0, 2 }, { 1, 4, 0.6f }, 1, "RTCSTART GLIMPSE");
    Pilot pilot(course);

    SpringTo(pilot, spoon, goal);
    EXPECT_TRUE(GetScene());
    WatchScene(pilot);
    // Neither the scene nor its end may cut the flight short or count the landing as a fall.
    EXPECT_LT(pilot.GetDistanceTo(goal), 0.3f);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(CutScene, OutlastsPauseQuitAndAnyButtonAtAnyMoment)
{
    for (unsigned seed = 0; seed < 6; ++seed) {
        SCOPED_TRACE(seed);
        // The same dice choose the moment and the buttons, so a seed repeats a failing run
        // exactly.
        std::mt19937 dice(seed);
        Course       course;
        PutErrandScene(course);
        Pilot pilot(course);
        WaitForPlay(pilot);
        pilot.Command("StackPlayRtc COURSE ERRAND");
        pilot.Wait(std::uniform_real_distribution(0.0f, ErrandTime)(dice));

        if (seed % 2 == 0) {
            pilot.Press(Key::Pause);
            // Pause may not open a dialog over a running scene. If the scene was already over, a
            // dialog is allowed, hence the two conditions together.
            EXPECT_FALSE(GetScene() && GetDialog());
            pilot.Fumble(1, dice);
            WatchScene(pilot);
            ExpectGameIsBack(pilot);
        } else {
            // Leaving for the menu must end the scene with its bands, whatever moment it had
            // reached.
            gData.Cons->InterpretLine("BackToMenu");
            pilot.Until(
                "see the title", [] { return GetDialog() && !GetHud().IsFadeRunning(); }, 20);
            EXPECT_FALSE(ScriptMgr().IsCutSceneRunning);
            EXPECT_EQ(GetHud().GetBandState(), BandState::Off);
        }
    }
}

/// The exit darkens the picture, and the scene comes before the line that brings it back.
TEST(CutScene, IsSeenBehindAnExitWhateverIsPressedOnTheWay)
{
    // Has the x of Stop, where the skipped scene leaves him, so he only has to run straight back.
    constexpr Vec3f exit{ Stop.x, 0, -1 };

    for (int round = 0; round < 8; ++round) {
        SCOPED_TRACE(round);
        Course course;
        PutErrandScene(course);
        PutExit(course, exit, 0, "COURSE");
        // AUTOSTART needs nobody to step into the box, which lies out of the way. The exit leads
        // to the same course again, so the scene must also start the second time.
        PutCheck(course, Below, { 0.1f, 0.1f, 0.1f }, 1, "AUTOSTART;STARTEVENIFWON;RTCSTART ERRAND");
        // Even rounds run with 15 frames a second and odd ones with 60, as the order of events can
        // depend on the length of a frame.
        Pilot pilot(course, { .FramesPerSecond = round % 2 ? 60.0f : 15.0f });
        WaitForScene(pilot, "ERRAND");
        SkipScene(pilot);
        WaitForControl(pilot);

        pilot.Until(
            "take the exit", [] { return GetHud().IsFadeRunning(); }, 10, [&] { pilot.SteerTo(exit); });
        pilot.Steer({});
        // Shifts the key press by 0.15 seconds a round, from 0.15 to 1.05, across the change of
        // courses. Round 0 presses nothing, for comparison.
        pilot.Wait(0.15f * static_cast<float>(round));
        if (round > 0)
            PressKey(pilot, SDL_SCANCODE_ESCAPE, 0.1f);
        WaitForScene(pilot, "ERRAND");
        pilot.Wait(0.8f);
        EXPECT_TRUE(GetScene());
        // The exit's darkness must have lifted while the scene is still running.
        EXPECT_EQ(GetHud().GetFadeCover(), 0);
        SkipScene(pilot);
        ExpectGameIsBack(pilot);
    }
}

TEST(CutScene, OneThatIsMissingIsPassedOver)
{
    // The first name is not declared at all, and the second is declared but has no scene in the
    // files. Both must be reported by name and leave him free to move.
    for (const char* name : { "UNDECLARED", "UNWRITTEN" }) {
        SCOPED_TRACE(name);
        Course course;
        PutLawn(course);
        course.Declare("AddRTC % UNWRITTEN INGAME NONE");
        PutCheck(course, { 0, 0, 1 }, { 1, 1, 0.4f }, 1, std::string("RTCSTART ") + name);
        Pilot pilot(course);
        WaitForPlay(pilot);

        pilot.Steer({ 0, 0, 1 });
        pilot.Wait(2);
        pilot.GetPad().Rest();

        EXPECT_TRUE(pilot.HasPrinted(name));
        ExpectGameIsBack(pilot);
    }
}

TEST(CutScene, TellsItsEndOnceToWhoAsksForIt)
{
    Course course;
    PutLawn(course);
    for (const char* name : { "FIRST", "SECOND" })
        Scene(course, name).Wait(0.5f).Finish();
    Pilot              pilot(course);
    const LevelData_G& level = *ScriptMgr().CurrentLevel.Get();
    EXPECT_EQ(level.FindRunningCutScene(), -1);

    // The second scene is chosen so that its index is not simply that of the first entry.
    StartScene(pilot, "SECOND");
    EXPECT_EQ(level.FindRunningCutScene(), level.FindCutScene(K_NameCrc("SECOND")));
    Player_G& hero = pilot.GetHero();
    // The same listener is entered twice on purpose. The first message is taken out by the wait
    // below, and a second one would still be found after it.
    GetScene()->AddEndListener(&hero);
    GetScene()->AddEndListener(&hero);
    pilot.Until("hear of its end", [&] { return hero.RemoveMessage(MsgCutSceneOver); });
    EXPECT_FALSE(hero.RemoveMessage(MsgCutSceneOver));
}

TEST(CutScene, OneThatIsLoadedAheadRunsBesideTheGameAndCanBeKept)
{
    Course course;
    PutLawn(course);
    const Spot kite = course.Mark("KITE", {});
    for (const char* name : { "FIRST", "SECOND" }) {
        Scene scene(course, name, Scene::Mode::PlayedThrough);
        scene.Move(scene.Cast(kite), { 0, 3, 0 }, 3).Wait(3).Finish();
    }
    Pilot pilot(course);
    WaitForPlay(pilot);
    const Game_K& game = *ScriptMgr().GetFirstGame();

    for (const char* line : { "INITPreLoadingRTC", "PreLoadingRTC FIRST COURSE", "PreLoadingRTC SECOND COURSE" })
        gData.Cons->Execute(line);
    pilot.Command("SHUTPreLoadingRTC");
    ASSERT_TRUE(game.GetRtcAgent(0) && game.GetRtcAgent(1));
    // Kept, SECOND stays loaded after it has ended, which lets the loop below play it twice.
    pilot.Command("KeepPreLoadedRunningRTC SECOND COURSE");

    for (int time = 0; time < 2; ++time) {
        pilot.Command("StartPreLoadedRTC SECOND COURSE");
        WaitForScene(pilot, "SECOND");
        pilot.WalkTo({ 0, 0, time == 0 ? 0.6f : 0 });
        EXPECT_TRUE(GetScene());
        // The first run leaves the kite at a height of 3. Below 2.5 during the second run shows
        // that the scene really starts from the beginning.
        EXPECT_LT(pilot.Locate("KITE").y, 2.5f);
        WatchScene(pilot, 3);
        pilot.Wait(0.2f);
        EXPECT_NEAR(pilot.Locate("KITE").y, 3, 0.01f);
    }

    pilot.Command("SHutPreLoadedRTC SECOND COURSE");
    pilot.Wait(0.2f);
    // The scenes lie in the order of loading, FIRST in 0 and SECOND in 1. Shutting one must leave
    // the other alone.
    EXPECT_TRUE(game.GetRtcAgent(0));
    EXPECT_FALSE(game.GetRtcAgent(1));
}

TEST(CutScene, OneThatEndsBesideAWatchedOneLeavesTheGameToIt)
{
    Course course;
    PutErrandScene(course);
    Scene flight(course, "FLIGHT", Scene::Mode::PlayedThrough);
    // Lasts 1.5 seconds and ends while ERRAND is on its way, so its clearing up falls together
    // with the other's start.
    flight.Move(flight.Cast(course.Mark("KITE", {})), { 0, 3, 0 }, 1.5f).Wait(1.5f).Finish();
    Pilot pilot(course);
    StartScene(pilot, "FLIGHT");

    pilot.Command("StackPlayRtc COURSE ERRAND");
    WaitForScene(pilot, "ERRAND");  // is the first that plays once the other has ended

    // The ending scene may not switch off what now belongs to ERRAND: the running mark, the
    // subtitle and the hero's walk.
    EXPECT_TRUE(ScriptMgr().IsCutSceneRunning);
    EXPECT_TRUE(GetHud().CutScene.Subtitle.Shown);
    pilot.Wait(2.5f);
    EXPECT_LT(pilot.GetDistanceTo(Stop), 0.1f) << "he has walked on";
    WatchScene(pilot);
    ExpectGameIsBack(pilot);
}

TEST(CutScene, ThePondOpensAMission)
{
    Course course;
    BuildYardScenery(course);
    AddPondScene(course);
    PutCheck(course, { 0, -0.2f, 0 }, { 1, 1, 1 }, 1, "AUTOSTART;RTCSTART POND");
    // The scene starts by itself with the course, so the pilot may not first wait for a free hero.
    Pilot pilot(course, { .AwaitsHero = false });

    WaitForScene(pilot, "POND");
    for (const char* shot : { "pond_1", "pond_2", "pond_3", "pond_4" }) {
        // Four steps of 2.85 seconds reach 11.4 seconds into the scene, with a subtitle due at
        // each stop.
        pilot.Wait(2.85f);
        pilot.TakePicture(shot);
        EXPECT_TRUE(GetHud().CutScene.Subtitle.Shown);
    }
    WatchScene(pilot, 3);

    EXPECT_LT(pilot.GetDistanceTo(OnGround(PondSeat.x, PondSeat.y)), 0.02f);
    ExpectGameIsBack(pilot);
    pilot.TakePicture("pond_after");
}

TEST(CutScene, EachDeathIsShownOnTheStageAndLeadsBackToTheCheckpoint)
{
    constexpr std::pair<const char*, const char*> deaths[] = {
        { "DROWN", "DTH_DROW" }, { "HUMAN", "DTH_HUMA" }, { "DOG", "DTH_DOG" },
        { "FALL", "DTH_FALL" },  { "LONG", "DTH_LONG" },  { "HEALTH", "DTH_HEAL" },
    };
    // The flag is turned before it is used: the first death is skipped, the second watched, and so
    // on in turn. Both ways must lead back.
    for (bool skips = false; const auto& [word, scene] : deaths) {
        SCOPED_TRACE(scene);
        Course course;
        PutBlock(course, { -3, -0.8f, -3 }, { 3, 0, 1 }, "GRASS");
        PutPit(course, { 0, -3, 3 }, { 8, 2, 8 }, word);
        PutDeathStage(course);
        Pilot pilot(course);
        // With a single life left, the fall into the pit is his last.
        ScriptMgr().Life.Life = 1;
        WaitForPlay(pilot);

        RunInto(pilot, { 0, 0, 1 }, State::TeleportFall);
        WaitForScene(pilot, scene);
        pilot.Wait(1.6f);
        pilot.TakePicture(scene);
        EXPECT_FALSE(GetHud().IsFadeRunning());
        EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), pilot.Locate("PERSO_POS")), 0.02f);
        // The tail must lie on top of the stage and not sink into it, so each bone has to be a
        // little above the spot where he was put.
        for (const char* bone : { "TAIL2", "TAIL3", "TAIL4" }) {
            const int index = ScriptMgr().FindBoneIndex(K_NameCrc(bone), *pilot.GetHero().GetSkeleton());
            EXPECT_GT(pilot.GetMover().GetBoneWorldPosition(index).y, pilot.Locate("PERSO_POS").y + 0.005f) << bone;
        }
        (skips = !skips) ? SkipScene(pilot) : WatchScene(pilot, 2);
        pilot.WaitForHero();

        // Back at the origin, where he began, with his life filled up again.
        EXPECT_LT(pilot.GetPosition().GetNorm(), 0.05f);
        EXPECT_EQ(ScriptMgr().Life.Life, ScriptMgr().Life.MaxLife);
        ExpectGameIsBack(pilot);
        EXPECT_THAT(pilot.GetErrors(), IsEmpty());
    }
}
