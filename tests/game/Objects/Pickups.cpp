/*
 * Plays short courses built in code and checks what pickups, breakable objects and a bursting
 * spawner do around a hero who is steered like a player. A test lays out its Course before it
 * starts the Pilot, because the Pilot plays the course it is given; it then walks, punches, jumps
 * or sends console commands. Results are read from the nodes (present or not, colour, position)
 * and from the running game behind ScriptMgr(), which holds points, life and the marks of broken
 * things. Waits matter as much as positions, since flights, fades and messages need game time to
 * happen.
 */
#include "Pieces/Pickups.h"

#include "Craft/Scene.h"
#include "Craft/Synth.h"

#include "Agents/ParticlesAgent_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_BREAKBASE_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_COLLECT_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Enemies.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Scene/ObjectDatas_K.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Gives the place of the first running particle effect whose name has the same checksum as the
// given one. The list holds agents of many kinds, and dynamic_cast yields null both for another
// kind and for a null pointer, so one test skips them all.
Vec3f FindBurst(const char* effect)
{
    for (const HandleTo<Agent_K> handle : ScriptMgr().GetFirstGame()->GetAgents())
        if (const auto* const burst = dynamic_cast<const ParticlesAgent_K*>(handle.Get());
            burst && burst->GetEffectName() == K_NameCrc(effect))
            return burst->GetNode()->GetWorldPosition();
    // An infinite x makes the distance to it infinite, so a caller's "less than" check fails when
    // no such effect runs. A zero vector could pass for a hero near the origin.
    return { HUGE_VALF, 0, 0 };
}

}  // namespace

// Star and apple lie equally far to his right and left, 0.3 from the line he walks. That the star
// goes while the apple stays therefore shows attraction and not mere reach.
TEST(Pickups, AStarComesToHimAndFruitWaitsToBeTouched)
{
    Course course;
    PutLawn(course);
    PutStar(course, { 0.3f, 0, 1 });
    PutFruit(course, { -0.3f, 0, 1 });
    PutFruit(course, { -0.15f, 0, 1.5f }, Fruit::Plum);
    PutLife(course, { 0.15f, 0, 1.5f });
    PutFullLife(course, { 0.45f, 0, 1.5f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.WalkTo({ 0, 0, 0.6f });
    pilot.TakePicture("pickups");

    pilot.WalkTo({ 0, 0, 1 });
    pilot.Until(
        "get the star", [&] { return !IsThere(pilot, "IT_STAR"); }, 1);
    pilot.Wait(0.1f);
    // The burst marks where the star was taken. Its home is 0.3 aside from him, so a star that
    // vanished at home would miss the limit of 0.22.
    EXPECT_LT((FindBurst("FX_IT_STAR") - pilot.GetPosition()).GetNormXZ(), 0.22f) << "it has come to him";
    pilot.TakePicture("taken");
    EXPECT_TRUE(IsThere(pilot, "IT_APPLE"));
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, 1u);

    pilot.WalkTo("IT_APPLE");
    EXPECT_FALSE(IsThere(pilot, "IT_APPLE"));
    // Still 1 after the fruit: the star counts as a point, the apple does not.
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, 1u);

    // Regenerating brings fruit back but leaves a collected star collected.
    IT_COLLECT_G::RegenerateAll();
    EXPECT_TRUE(IsThere(pilot, "IT_APPLE"));
    EXPECT_FALSE(IsThere(pilot, "IT_STAR"));
}

TEST(Pickups, AStarOnATableComesOnlyToWhoIsUpThereWithIt)
{
    constexpr float height = 0.25f, edge = 1;

    Course course;
    PutLawn(course);
    course.Build(Shape().Use("PAINT").Box({ -0.5f, height - 0.05f, edge }, { 0.5f, height, edge + 1 }), {});
    PutStar(course, { 0, height, edge + 0.1f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.WalkTo({ 0, 0, edge - 0.15f });
    pilot.Wait(0.5f);
    EXPECT_TRUE(IsThere(pilot, "IT_STAR"));

    // Put there directly and held, so that no walk or climb onto the table can affect the result.
    pilot.GetMover().TeleportAndHold({ 0, height, edge + 0.35f });
    pilot.Until(
        "get the star", [&] { return !IsThere(pilot, "IT_STAR"); }, 1);
}

TEST(Pickups, CanBeSwitchedOffByTheirNodes)
{
    Course course;
    PutLawn(course);
    PutFruit(course, { 0, 0, 1 });
    Pilot         pilot(course);
    const Node_K* apple = pilot.Find("IT_APPLE");
    EXPECT_EQ(IT_COLLECT_G::IndexOfNode(apple), 0);
    // A node that is no pickup, here null, has the index -1, which keeps it apart from the valid
    // index 0.
    EXPECT_EQ(IT_COLLECT_G::IndexOfNode(nullptr), -1);

    // A null node has to be accepted without touching the apple, whose colour and presence are
    // checked right after.
    IT_COLLECT_G::SetEnabledByNode(nullptr, false);
    // Off comes first because the second pass takes the apple, after which nothing would be left
    // to switch.
    for (const bool enabled : { false, true }) {
        IT_COLLECT_G::SetEnabledByNode(apple, enabled);
        // A disabled pickup is still drawn, but at an opacity of 0.2, so IsThere stays true for
        // it.
        EXPECT_EQ(apple->ObjectDatas->Color.w, enabled ? 1 : 0.2f);
        // He leaves before he returns, so that each pass tests a fresh touch; after the first pass
        // he already stands on the apple.
        pilot.WalkTo({ 0, 0, 0 });
        pilot.WalkTo({ 0, 0, 1 });
        EXPECT_EQ(IsThere(pilot, "IT_APPLE"), !enabled);
    }
}

// Two apples of one kind lie in a row, and only the first may open a dialog. The explanation
// belongs to the kind and not to the single object, so the second is taken in silence.
TEST(Pickups, TheFirstOfItsKindIsExplainedAndNoOther)
{
    Course course;
    PutLawn(course);
    AddPickup(course, "IT_APPLE", Shape().Use("PAINT").Ball({}, { 0.03f, 0.03f, 0.03f }), { 1, 0, 0 }, Synth().Tone(0.1f, 400, 500).Once(),
              "TT 1250");
    for (const float z : { 0.8f, 1.6f })
        course.Put("IT_APPLE", { 0, 0.1f, z }).Named(z < 1 ? "FIRST" : "SECOND");
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Until(
        "be told", [] { return GetDialog() != nullptr; }, 5, [&] { pilot.SteerTo("FIRST"); });
    // The dialog holds up play, so the walk to the second apple has to wait until he can be
    // steered again.
    WaitForControl(pilot);
    pilot.WalkTo("SECOND");
    EXPECT_FALSE(IsThere(pilot, "SECOND"));
    // A dialog that opened a little late would slip past an immediate check.
    pilot.Wait(1);
    EXPECT_EQ(GetDialog(), nullptr);
}

// Attraction is started by hand, so the star flies without his coming near. In 0.15 s it must get
// from z 1.5 to below 1.3, which proves that it really had left home before it is let go.
TEST(Pickups, OneThatIsLetGoIsBackHomeAtOnce)
{
    Course course;
    PutLawn(course);
    PutStar(course, { 0, 0, 1.5f });
    Pilot pilot(course);
    auto& star = GetAgent<IT_COLLECT_G>(pilot, "IT_STAR");

    star.AttractTo(&pilot.GetHero());
    pilot.Wait(0.15f);
    EXPECT_LT(pilot.Locate("IT_STAR").z, 1.3f);
    IT_COLLECT_G::DropAttractedBy(&pilot.GetHero());

    // No frame runs between the drop and this check, so the return has to happen inside
    // DropAttractedBy itself.
    EXPECT_NEAR(pilot.Locate("IT_STAR").z, 1.5f, 0.001f);
}

// He starts with nothing to mend, so the pickup refuses him: it blinks, shows a text and stays.
// The steps then pin down when the text may come again and that the refusal ends as soon as life
// is missing.
TEST(Pickups, CheeseBlinksAndStaysUntilLifeIsMissing)
{
    Course course;
    PutLawn(course);
    PutLife(course, { 0, 0, 0.6f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.WalkTo("IT_LIFE");
    pilot.Until(
        "see it blink", [&] { return pilot.Find("IT_LIFE")->ObjectDatas->Color.w < 0.3f; }, 1);
    // An assertion that ends the test, since everything below needs the cheese to be still there.
    ASSERT_TRUE(IsThere(pilot, "IT_LIFE"));
    const auto isTold = [] { return ScriptMgr().Hud->GetInGameText().starts_with("Cheese mends"); };
    EXPECT_TRUE(isTold());

    pilot.WalkTo({ 0, 0, -0.3f });
    // Waits for the text to go away, as otherwise the next check would see the old one and pass
    // without a new message.
    pilot.Until("have read it", std::not_fn(isTold));
    pilot.WalkTo("IT_LIFE");
    pilot.Until("be told again, where he stops", isTold, 0.3f);
    pilot.Until("have read that, too", std::not_fn(isTold));
    // Standing on the cheese must not repeat the text by itself; after this half second only the
    // key press brings it back.
    pilot.Wait(0.5f);
    EXPECT_FALSE(isTold());
    pilot.Press(Key::Context);
    EXPECT_TRUE(isTold()) << "who tries to take it is told each time";

    // He still stands at the cheese and needs no new step or key: with life at 1 it is taken
    // within 0.1 s, and 1 + 1 gives the 2 checked below.
    ScriptMgr().Life.Life = 1;
    pilot.Wait(0.1f);
    EXPECT_FALSE(IsThere(pilot, "IT_LIFE"));
    EXPECT_EQ(ScriptMgr().Life.Life, 2);
}

// An angle of 1 after half a second means a turning speed of 2 per second for the near star. The
// far one, 4 away, has to keep its rotation, yet its opacity must still reach 1: fading in may not
// depend on turning.
TEST(Pickups, TheyTurnOnlyNearTheCamera)
{
    Course course;
    PutLawn(course);
    PutStar(course, { 0, 0, 1 }).Named("NEAR");
    PutStar(course, { 0, 0, 4 }).Named("FAR");
    Pilot      pilot(course);
    const Quat near = pilot.Find("NEAR")->WorldRot, far = pilot.Find("FAR")->WorldRot;

    pilot.Wait(0.5f);

    EXPECT_NEAR(pilot.Find("NEAR")->WorldRot.AngleTo(near), 1, 0.05f);
    EXPECT_NEAR(pilot.Find("FAR")->WorldRot.AngleTo(far), 0, 0.01f);
    EXPECT_EQ(pilot.Find("FAR")->ObjectDatas->Color.w, 1) << "it has faded in all the same";
}

// A pickup between the scene's camera and its subject fades out for the scene and returns
// afterwards, while the subject itself stays opaque.
TEST(Pickups, NoneHidesWhatASceneShows)
{
    constexpr Vec3f near{ 0, 0, 1 }, far{ 0, 0, 2.5f };

    Course course;
    PutLawn(course);
    PutLife(course, near).Named("NEAR");
    PutLife(course, far).Named("FAR");
    // The shot starts at { 0, 0.2, 0.6 } and aims at the far piece, so the near one at z 1 stands
    // in the way, 0.4 ahead.
    Scene(course, "GREETING").Shot({ near + Vec3f{ 0, 0.2f, -0.4f }, far }).Wait(2).Finish();
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Command("StackPlayRtc COURSE GREETING");
    WaitForScene(pilot, "GREETING");
    pilot.Wait(0.5f);
    EXPECT_LT(pilot.Find("NEAR")->ObjectDatas->Color.w, 0.1f);
    EXPECT_EQ(pilot.Find("FAR")->ObjectDatas->Color.w, 1);
    WatchScene(pilot);
    WaitForControl(pilot);
    pilot.Wait(0.5f);
    EXPECT_EQ(pilot.Find("NEAR")->ObjectDatas->Color.w, 1);
}

// The star is placed relative to the crate and stays hidden until the crate breaks. Then it has to
// rise, come down and only after that be collected, while the pot 0.45 to the side survives the
// same punch.
TEST(Breakables, APunchBreaksACrateAndItsStarJumpsOut)
{
    Course course;
    PutLawn(course);
    PutStar(PutCrate(course, { 0, 0, 0.8f }), { 0, 0, -0.2f });
    PutPot(course, { 0.45f, 0, 0.8f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.TakePicture("crate");
    EXPECT_FALSE(IsThere(pilot, "IT_STAR"));

    pilot.WalkTo("IT_CRATE", 0.25f);
    pilot.Press(Key::Context);
    pilot.Until(
        "break it", [&] { return !IsThere(pilot, "IT_CRATE"); }, 0.5f);
    // Flight times are counted from here. The two waits add up to 0.2 s, when the star must be
    // above 0.25, and it may not be taken before 0.65 s.
    const float brokenAt = pilot.GetTime();
    pilot.Wait(0.05f);
    pilot.TakePicture("punch");
    pilot.Wait(0.15f);
    pilot.TakePicture("splinters");
    EXPECT_GT(pilot.Locate("IT_STAR").y, 0.25f);
    pilot.Until(
        "get the star", [&] { return !IsThere(pilot, "IT_STAR"); }, 2);

    EXPECT_GT(pilot.GetTime() - brokenAt, 0.65f) << "not before it has come down";
    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::Punch, State::Wait));
    EXPECT_TRUE(IsThere(pilot, "IT_POT"));
}

// The pot moves on a circle of radius 0.16 from straight ahead (0 degrees) to his side (90
// degrees). At 30 degrees it stands at x 0.08, z 0.139. Every angle gets its own course, so no
// earlier punch has an effect on the next.
TEST(Breakables, APunchHitsAPotThatHeTouchesBeforeHimAndBesideHim)
{
    constexpr float touching = 0.16f;

    for (const int degrees : { 0, 30, 45, 60, 90 }) {
        const float angle = K_DegToRad(static_cast<float>(degrees));
        Course      course;
        PutLawn(course);
        PutPot(course, { touching * std::sin(angle), 0, touching * std::cos(angle) });
        Pilot pilot(course);
        WaitForPlay(pilot);
        pilot.Press(Key::Context);
        pilot.Wait(0.5f);
        EXPECT_FALSE(IsThere(pilot, "IT_POT")) << degrees;
    }
}

// The crate is the control: he lands on it first and has to end up standing on its top at about
// 0.2. The same kind of landing then breaks the pot.
TEST(Breakables, ALandingBreaksAPotAndNoCrate)
{
    Course course;
    PutLawn(course);
    PutCrate(course, { 0, 0, 0.4f });
    PutPot(course, { 0, 0, 0.85f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.JumpTo("IT_CRATE");
    pilot.Wait(0.5f);
    EXPECT_NEAR(pilot.GetPosition().y, 0.2f, 0.03f);
    pilot.JumpTo("IT_POT");
    pilot.Wait(0.5f);

    EXPECT_TRUE(IsThere(pilot, "IT_CRATE"));
    EXPECT_FALSE(IsThere(pilot, "IT_POT"));
}

// He punches the crate from three sides while its content is always set 0.6 towards the start.
// From the first side that spot, z 0.9, lies about 0.33 behind him at z 1.23, so the landing place
// has to be corrected for the test to pass.
TEST(Pickups, WhatJumpsOutOfACrateNeverFliesPastHim)
{
    for (const Vec3f& from : { Vec3f{ 0, 0, -1 }, { 0, 0, 1 }, { 1, 0, 0 } }) {
        Course course;
        PutLawn(course);
        PutFullLife(PutCrate(course, { 0, 0, 1.5f }), { 0, 0, -0.6f });
        Pilot pilot(course);
        WaitForPlay(pilot);
        // The angle turns him towards the crate, against the direction in which he was moved away:
        // for { 1, 0, 0 } it is minus a quarter turn, for { 0, 0, -1 } it is zero.
        pilot.GetMover().TeleportOriented(Vec3f{ 0, 0, 1.5f } + from * 0.27f, Quat::SetAxisAngle(std::atan2(-from.x, -from.z), K_UpAxis));
        pilot.Wait(0.3f);
        pilot.Press(Key::Context);
        pilot.Until(
            "break it", [&] { return !IsThere(pilot, "IT_CRATE"); }, 0.5f);
        pilot.Wait(1.5f);
        const Vec3f way = IT_COLLECT_G::GetAll()[0].GetHomePosition() - pilot.GetPosition();
        // The dot product measures how far the landing place is ahead of him along his view; 0.02
        // is tolerance for one that lands at his feet.
        EXPECT_GT(way.DotProduct(-from), -0.02f) << "it is behind him";
        EXPECT_LT(way.GetNormXZ(), 1);
    }
}

// One case for the reach test: the define text on the crate, the layout before the hero, and
// whether a single punch should break it.
struct Blow {
    const char* Defines;
    float       Distance;  ///< from the hero to the crate
    bool        HasWall;
    bool        Breaks;
};
class BreakableReach : public testing::TestWithParam<Blow> {};

// Success is read from the level's list of broken things and not from the node, so the test also
// covers that a break is recorded. With one crate on the course the list holds one mark or none.
TEST_P(BreakableReach, FollowsItsDefines)
{
    const Blow& blow = GetParam();
    Course      course;
    PutLawn(course);
    PutCrate(course, { 0, 0, blow.Distance }).Define(blow.Defines);
    // A thin wall at z 0.1 to 0.12, wider than his reach to either side, stands between him and
    // the crate at 0.25.
    if (blow.HasWall)
        PutBlock(course, { -1, 0, 0.1f }, { 1, 0.5f, 0.12f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Press(Key::Context);
    pilot.Wait(0.5f);

    EXPECT_EQ(ScriptMgr().GetCurrentLevelData()->Broken.Marks.size() == 1, blow.Breaks) << blow.Defines;
}
// At 0.47 a plain crate is out of reach and a factor of 2 brings it in, with the key in lower
// case. Keys without values and unknown ones are tolerated. A wall stops the blow only with
// TESTCOL, which still breaks without a wall, and NEEDACTIVATION refuses even a close blow.
INSTANTIATE_TEST_SUITE_P(Breakables, BreakableReach,
                         testing::Values(Blow{ "", 0.47f, false, false }, Blow{ "coefrayon 2", 0.47f, false, true },
                                         Blow{ "COEFRAYON;WHAT 1 2 3 4 5 6;TT", 0.25f, true, true }, Blow{ "TESTCOL", 0.25f, true, false },
                                         Blow{ "TESTCOL", 0.25f, false, true }, Blow{ "NEEDACTIVATION", 0.25f, false, false }));

// The exit leads back into the same course, so all pieces are created anew and only the saved
// marks can keep some of them away.
TEST(Breakables, WhatWasTakenAndBrokenStaysSoWhenHeComesBack)
{
    Course course;
    PutLawn(course);
    PutStar(course, { 0, 0, 0.6f }).Named("TAKEN");
    PutStar(course, { 3, 0, 0 }).Named("LEFT");
    // Its define keeps it out of the saved marks, so it has to be there again although it lies on
    // his way to the crate.
    PutStar(course, { 0, 0, 1 }).Named("UNSAVED").Define("DONTNEEDSAVE");
    const Spot crate = PutCrate(course, { 0, 0, 1.8f }).Named("BROKEN");
    PutStar(crate, { 0, 0, -0.2f }).Named("TAKEN_FROM_IT");
    PutStar(crate, { 1, 0, 0.5f }).Named("LEFT_OF_IT");
    PutFruit(crate, { 1, 0, 1 });
    PutCrate(course, { 3, 0, 1 }).Named("WHOLE");
    PutExit(course, { -1.5f, 0, 1.5f }, K_Pi / 2, "COURSE");
    Pilot pilot(course);
    WaitForPlay(pilot);

    // Disabling removes the star without marking it as taken, which is why it is expected back
    // after the reload.
    GetAgent<IT_COLLECT_G>(pilot, "LEFT").Disable();  // the others keep their marks
    Punch(pilot, "BROKEN");
    // Leaves time for the star from the crate to land and reach him; leaving earlier would lose
    // it.
    pilot.Wait(1.2f);
    TakeExit(pilot, "COURSE");

    for (const char* name : { "TAKEN", "BROKEN", "TAKEN_FROM_IT" })
        EXPECT_FALSE(IsThere(pilot, name)) << name;
    for (const char* name : { "LEFT", "UNSAVED", "LEFT_OF_IT", "IT_APPLE", "WHOLE" })
        EXPECT_TRUE(IsThere(pilot, name)) << name;
    // TAKEN and TAKEN_FROM_IT make the 2. UNSAVED adds nothing.
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, 2u);
}

// The panel does not vanish when struck, so its state has to be judged by the fruit: the first
// punch frees it, a second must not free it again. The loop runs twice to show that a reset
// restores the first punch.
TEST(Breakables, OneThatStaysStandingBreaksOnlyOnceUntilAReset)
{
    Course course;
    PutLawn(course);
    course.AddProp("IT_PANEL", Shape().Use("PLANKS").Box({ -0.2f, 0, -0.02f }, { 0.2f, 0.3f, 0.02f }),
                   { .Spheres = { { "ACTION", { 0, 0.15f, 0, 0.2f } } }, .Defines = "PUNCH" });
    PutFruit(course.Put("IT_PANEL", { 0, 0, 0.5f }), { 0.6f, 0, -0.3f });
    // Gives the prop the behaviour of a breakable, which a plain prop does not have.
    Pilot pilot(course, { .Lines = "CloneClass IT_PANEL IT_Break" });
    WaitForPlay(pilot);

    for (const bool wasReset : { false, true }) {
        pilot.WalkTo({ 0, 0, -0.2f });
        Punch(pilot, Vec3f{ 0, 0, 0.45f });
        pilot.Wait(1);
        EXPECT_TRUE(IsThere(pilot, "IT_APPLE")) << wasReset;
        pilot.WalkTo("IT_APPLE");
        pilot.Wait(0.2f);
        // If the fruit were still lying there, the check after the second punch would say nothing
        // about it, so the test stops here.
        ASSERT_FALSE(IsThere(pilot, "IT_APPLE"));
        pilot.WalkTo({ 0, 0, -0.2f });
        Punch(pilot, Vec3f{ 0, 0, 0.45f });
        pilot.Wait(1);
        EXPECT_FALSE(IsThere(pilot, "IT_APPLE")) << "it is taken";
        pilot.Command("ResetGame 1");
        WaitForPlay(pilot);
        EXPECT_FALSE(IsThere(pilot, "IT_APPLE")) << "it is behind the panel again";
    }
}

// Hidden things sit inside each other here: a crate in a crate, fruit in a closed crate, a reward
// in a frog. Breaking the outer crate frees only the inner one, and neither regenerating all
// pickups nor a reset may bring out what its holder still keeps.
TEST(Breakables, KeepWhatTheyHoldUntilTheyBreakThemselves)
{
    Course course;
    PutLawn(course);
    const Spot outer = PutCrate(course, { 0, 0, 0.7f }).Named("OUTER");
    PutFruit(PutCrate(outer, { 0.6f, 0, 0 }).Named("INNER"), {});
    PutFruit(PutCrate(course, { 2, 0, 2 }).Named("CLOSED"), {}, Fruit::Plum);
    PutFruit(PutFrog(course, { -2, 0, 3 }).Define("DONOTHING"), {}, Fruit::Plum).Named("REWARD");
    PutCrate(course, { -2, 0, 0 }).Named("ASLEEP").Define("NEEDACTIVATION");
    Pilot pilot(course);
    WaitForPlay(pilot);

    Punch(pilot, "OUTER");
    pilot.Wait(0.5f);
    EXPECT_TRUE(IsThere(pilot, "INNER"));
    EXPECT_FALSE(IsThere(pilot, "IT_APPLE"));

    const auto expectHidden = [&] {
        for (const char* const name : { "IT_APPLE", "IT_PLUM", "REWARD", "ASLEEP" })
            EXPECT_FALSE(IsThere(pilot, name)) << name;
    };
    IT_COLLECT_G::RegenerateAll();
    expectHidden();
    pilot.Command("ResetGame 1");
    WaitForPlay(pilot);
    expectHidden();

    // A changing brightness shows that the restored crate is alive again, and not merely visible.
    const auto  getBrightness = [&] { return pilot.Find("OUTER")->ObjectDatas->Color.x; };
    const float before        = getBrightness();
    pilot.Wait(0.3f);
    EXPECT_NE(getBrightness(), before) << "it glows again";
}

// Twenty looks at 0.2 s apart cover 4 s. Neighbouring values may differ by 0.1 at most, which
// rules out flashing, but the whole range has to exceed 0.1, which rules out no glow at all. The
// far crate must keep exactly its resting value.
TEST(Breakables, GlowSoftlyAndOnlyNearBy)
{
    Course course;
    PutLawn(course);
    PutCrate(course, { 0, 0, 0.5f }).Named("NEAR");
    PutCrate(course, { 0, 0, 3 }).Named("FAR");
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Wait(1);

    const auto  getBrightness = [&](const char* name) { return pilot.Find(name)->ObjectDatas->Color.x; };
    const float rest          = getBrightness("FAR");
    float       before = getBrightness("NEAR"), brightest = before, darkest = before;
    for (int glance = 0; glance < 20; ++glance) {
        pilot.Wait(0.2f);
        const float now = getBrightness("NEAR");
        EXPECT_NEAR(now, before, 0.1f);
        EXPECT_EQ(getBrightness("FAR"), rest);
        before    = now;
        brightest = std::max(brightest, now);
        darkest   = std::min(darkest, now);
    }
    EXPECT_GT(brightest, darkest + 0.1f);
}

// The crate hangs on a mark that is moved from z 3 to 0.8 after the start. A blow that used the
// place known at loading would miss it.
TEST(Breakables, AreStruckWhereTheyAreNow)
{
    Course course;
    PutLawn(course);
    PutCrate(course.Mark("CART", { 0, 0, 3 }), {});
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Find("CART")->SetWorldPosition({ 0, 0, 0.8f });
    pilot.Find("CART")->UpdateTransform();
    Punch(pilot, "IT_CRATE");
    EXPECT_FALSE(IsThere(pilot, "IT_CRATE"));
}

// One pilot plays both heroes in turn by changing pads. The first is parked at x 3 before the
// second begins, so that he cannot take the stars or touch the second pot himself.
TEST(TwoPlayers, EachGetsStarsBreaksPotsAndDribbles)
{
    Course course;
    PutLawn(course);
    course.StartAt({});
    for (const float z : { 1.0f, -1.0f })
        PutStar(course, { 0, 0, z }).Named(z > 0 ? "FIRST_STAR" : "SECOND_STAR");
    PutPot(course, { 3, 0, 0 }).Named("FIRST_POT");
    PutPot(course, { -3, 0, 0 }).Named("SECOND_POT");
    PutFootball(course, { -3, 0, -2.5f });
    Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    WaitForPlay(pilot);
    pilot.Command("SwitchGameToMUlti COURSE 2");

    pilot.WalkTo({ 3, 0, -0.4f });
    pilot.TakePad(1);
    // Stops 0.25 beside the star, so it has to be drawn to whichever hero is being steered.
    const auto takeStar = [&](const char* star, float aside) {
        pilot.WalkTo(pilot.Locate(star) + Vec3f{ aside, 0, 0 });
        pilot.Until(
            "get the star", [&] { return !IsThere(pilot, star); }, 2);
    };
    takeStar("SECOND_STAR", -0.25f);
    pilot.WalkTo({ -3, 0, -0.4f });
    pilot.JumpTo("SECOND_POT");
    pilot.Wait(0.3f);
    EXPECT_FALSE(IsThere(pilot, "SECOND_POT"));
    EXPECT_TRUE(IsThere(pilot, "FIRST_POT"));

    pilot.WalkTo({ -3, 0, -2 });
    // The ball starts at z -2.5 and must pass -3, so he has to push it half a unit while following
    // it at reduced speed.
    pilot.Until(
        "dribble", [&] { return pilot.Locate("IT_FOOTBALL").z < -3; }, 5, [&] { pilot.SteerTo("IT_FOOTBALL", 0.8f); });

    // Released before the pads are changed, as otherwise the second hero would keep running with
    // the last stick position.
    pilot.GetPad().Rest();
    pilot.TakePad(0);
    pilot.JumpTo("FIRST_POT");
    pilot.Wait(0.3f);
    EXPECT_FALSE(IsThere(pilot, "FIRST_POT"));
    takeStar("FIRST_STAR", 0.25f);
}

// The star starts 2 units behind him and so outside the view; being unseen must not stop its
// flight.
TEST(Pickups, AStarOnItsWayCatchesUpWithHimFromBehindTheEye)
{
    Course course;
    PutLawn(course);
    PutStar(course, { 0, 0, -2 });
    Pilot pilot(course);
    WaitForPlay(pilot);

    GetAgent<IT_COLLECT_G>(pilot, "IT_STAR").AttractTo(&pilot.GetHero());
    pilot.Until(
        "get the star", [&] { return !IsThere(pilot, "IT_STAR"); }, 3);
}

// The reset comes in mid-flight. The two seconds after it would let an attraction that had
// outlived the reset carry the star away from home.
TEST(Pickups, AStarOnItsWayIsBackHomeAfterAReset)
{
    Course course;
    PutLawn(course);
    PutStar(course, { 0, 0, 2 });
    Pilot pilot(course);
    WaitForPlay(pilot);

    GetAgent<IT_COLLECT_G>(pilot, "IT_STAR").AttractTo(&pilot.GetHero());
    pilot.Wait(0.15f);
    pilot.Command("ResetGame 1");
    WaitForPlay(pilot);
    pilot.Wait(2);
    EXPECT_TRUE(IsThere(pilot, "IT_STAR"));
    EXPECT_NEAR(pilot.Locate("IT_STAR").z, 2, 0.001f);
}

// The vat counts down its three objects, one per 0.5 s as its define says, and leaves its staves
// behind. The agent is kept by reference, because it goes on working after its own node has
// disappeared.
TEST(Spawner, BurstsOnceLeavesItsStavesAndIsWholeAfterAReset)
{
    Course course;
    PutLawn(course);
    PutBurstingVat(course, { 0, 0, 1.3f }).Define("OBJECT IT_PLUM;NUMBER 3;DELAY 0.5");
    Pilot pilot(course);
    auto& vat = GetAgent<IT_BREAKBASE_G>(pilot, "IT_VAT");
    WaitForPlay(pilot);
    pilot.TakePicture("vat");

    pilot.WalkTo({ 0, 0, 0.75f });
    pilot.Until(
        "see it burst", [&] { return !IsThere(pilot, "IT_VAT"); }, 2);
    // Looks in the middle of each interval, at about 0.25, 0.75 and 1.25 s, where 2, 1 and 0 are
    // left. A frame more or less then cannot change the count.
    for (const int ticksLeft : { 2, 1, 0 }) {
        pilot.Wait(0.25f);
        pilot.TakePicture("burst" + std::to_string(ticksLeft));
        EXPECT_EQ(vat.GetTicksLeft(), ticksLeft);
        pilot.Wait(0.25f);
    }
    const Node_K* const staves = vat.GetNode()->FirstSon;
    ASSERT_TRUE(staves);
    EXPECT_FALSE(staves->Flags.Has(NodeFlag::OutOfWorld));
    EXPECT_LT(Vec3f::Distance(staves->GetWorldPosition(), { 0, 0, 1.3f }), 0.001f);

    // Called directly, so the vat's own reset is tested without restarting the game: the vat
    // returns and its staves leave the world.
    vat.Reset();
    EXPECT_TRUE(IsThere(pilot, "IT_VAT"));
    EXPECT_TRUE(staves->Flags.Has(NodeFlag::OutOfWorld));
}
