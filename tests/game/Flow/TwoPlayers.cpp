// On a split screen, what happens to one player is his alone.

#include "Craft/Scene.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/Fade.h"
#include "Interface/InGamePlayer_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Hazards.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

TEST(SplitGame, OnesMishapLeavesTheOtherHisGame)
{
    Course course;
    PutBlock(course, { -3, -0.8f, -3 }, { 3, 0, 1 }, "GRASS");
    PutPit(course, { 0, -3, 3 }, { 8, 2, 8 });
    PutCarriable(course, Carriable::Sack, { -1, 0, -1 });
    Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    WaitForPlay(pilot);
    pilot.Command("SwitchGameToMUlti COURSE 2");
    PickUp(pilot, "IT_SACK");

    pilot.TakePad(1);
    RunInto(pilot, { 0, 0, 1 }, State::TeleportFall);
    // The pilot speaks for whoever's pad he holds, so the second player's mover and view are
    // fetched before going back to pad 0.
    const CreaturesMove_G& faller = pilot.GetMover();
    const InGamePlayer_G&  view   = *pilot.GetHero().GetHud();
    pilot.TakePad(0);
    const Vec3f start   = pilot.GetPosition();
    bool        wasDark = false;
    pilot.Until(
        "see him come back", [&] { return faller.GetState() == State::Wait && !view.IsFadeRunning(); }, 5,
        [&] {
            // The exchange lets the picture be taken only the first time the view is fully dark.
            if (view.GetFadeCover() >= 1 && !std::exchange(wasDark, true))
                pilot.TakePicture("one-has-fallen");
            // Checked throughout the wait: the fall may darken its own player's view, but not
            // start the shared fade or block play, so the first player can keep walking.
            EXPECT_FALSE(Fade::IsRunning() || ScriptMgr().IsGameplayBlocked());
            pilot.Steer({ 1, 0, 0 });
        });
    // Without this, the wait could have ended before any darkness came.
    EXPECT_TRUE(wasDark);
    EXPECT_GT(pilot.GetDistanceTo(start), 0.5f);
    EXPECT_TRUE(pilot.GetMover().GetLoad());
}

TEST(SplitGame, ABallIsOfferedAgainOnceItsRiderHasLeftIt)
{
    constexpr Vec3f place{ 0, 0, 1.5f };

    Course course;
    PutLawn(course);
    PutFleeceBall(course, place);
    Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    WaitForPlay(pilot);
    pilot.Command("SwitchGameToMUlti COURSE 2");
    MountBall(pilot);

    pilot.TakePad(1);
    // Puts the second player 0.4 short of the ball's place, at z = 1.1, near enough for a hint if
    // the ball were free.
    pilot.GetMover().TeleportAndHold(place - Vec3f{ 0, 0, 0.4f });
    pilot.Wait(0.4f);
    EXPECT_FALSE(ScriptMgr().ActionHints->GetShownHint(1));

    pilot.TakePad(0);
    // Forcing the fall takes the rider off his ball. The second player hasn't moved, so the hint
    // he now gets comes from the ball being free.
    pilot.GetMover().ForceState(State::TeleportFall);
    pilot.Wait(0.5f);
    EXPECT_TRUE(ScriptMgr().ActionHints->GetShownHint(1));
}

TEST(SplitGame, ASceneIsSeenByWhoHasJustFallen)
{
    Course course;
    PutLawn(course);
    Scene scene(course, "GREETING");
    scene.Shot({ { 0, 0.6f, -1 }, {} }, { { 0, 0.6f, -1 }, {} }, 2).Wait(2).Finish();
    Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    WaitForPlay(pilot);
    pilot.Command("SwitchGameToMUlti COURSE 2");

    const InGamePlayer_G& view = *pilot.GetHero().GetHud();
    pilot.GetMover().ForceState(State::TeleportFall);
    // The view must be fully dark before the scene is asked for, or there would be no fade for it
    // to clear.
    pilot.Until("see nothing", [&] { return view.GetFadeCover() >= 1; });
    pilot.Command("StackPlayRtc COURSE GREETING");
    WaitForScene(pilot, "GREETING");
    pilot.Wait(0.5f);
    EXPECT_FALSE(view.IsFadeRunning());
    WatchScene(pilot);
    WaitForControl(pilot);
    // The fall's fade must not come back once the scene is over.
    EXPECT_FALSE(view.IsFadeRunning());
}
