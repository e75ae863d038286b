// The signs that name a button beside things: whoever follows them gets hold of it.

#include "Interface/ActionHelper_G.h"

#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Springs.h"
#include "Vocabulary/InputActions.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

/// What lies at the origin, and how it shows that he has it.
struct Thing {
    const char* Name;
    // Plain function pointers, so the lambdas in the table can't capture anything: all that they
    // need comes in through the argument.
    void (*Put)(Course& course);
    bool (*IsHeld)(const CreaturesMove_G& hero);
    float Nearest = 0.3f, Farthest = 0.5f;  ///< a sign is there at least between them
};

// Found by the test library through the type of its argument. The name becomes part of the test's
// name, so it has to be unique in the table and made of letters, digits or underscores only.
void PrintTo(const Thing& thing, std::ostream* stream)
{
    *stream << thing.Name;
}

// clang-format off
const Thing Things[] = {
    { "Rope",     [](Course& course) { PutRope(course, { -0.2f, 0, 0 }, { 0.2f, 0, 0 }); }, [](const CreaturesMove_G& hero) { return hero.GetRopeObject() != nullptr; } },
    { "Post",     [](Course& course) { PutPerchPost(course, {}, 0.3f); },                   [](const CreaturesMove_G& hero) { return bool(hero.Perch.Point); } },
    { "Pole",     [](Course& course) { PutPole(course, { 0, 0.45f, 0 }, 0.45f); },          [](const CreaturesMove_G& hero) { return hero.GetRopeObject() != nullptr; }, 0.2f, 0.4f },
    { "Spring",   [](Course& course) { PutToadstool(course, {}, Toadstool::Blue); },        [](const CreaturesMove_G& hero) { return hero.IsOnBumper(); } },
    { "Catapult", [](Course& course) { PutCatapult(course, {}, { 0, 0, 4 }); },             [](const CreaturesMove_G& hero) { return hero.IsOnBumper(); } },
    { "Ivy",      [](Course& course) { PutIvyWall(course, {}, { 1, 1, 0.5f }); },           [](const CreaturesMove_G& hero) { return hero.GetState() == State::WallClimbWait; }, 0.2f, 0.2f },
    { "Ball",     [](Course& course) { PutFleeceBall(course, {}); },                        [](const CreaturesMove_G& hero) { return hero.IsOnBall(); } },
    { "Sack",     [](Course& course) { PutCarriable(course, Carriable::Sack, {}); },        [](const CreaturesMove_G& hero) { return hero.GetCarried() != nullptr; }, 0.2f, 0.2f },
};
// clang-format on

/// The button on the sign that is shown now.
std::optional<InputAction> ReadSign(const Pilot& pilot)
{
    // There may be no sign at all, which gives an empty answer. Otherwise only the first reader of
    // the sign is asked.
    const ActionHint* const sign = ScriptMgr().ActionHints->GetShownHint();
    return sign ? std::optional(sign->Readers[0].Button) : std::nullopt;
}

class Signs : public testing::TestWithParam<Thing> {};
// Makes one test for each entry of the table, such as Of/Signs.TellTheTruthFromEveryDistance/Rope.
INSTANTIATE_TEST_SUITE_P(Of, Signs, testing::ValuesIn(Things), testing::PrintToStringParamName());

}  // namespace

TEST_P(Signs, TellTheTruthFromEveryDistance)
{
    constexpr float start = 3, step = 0.1f, outOfReach = 1;

    Course course;
    PutLawn(course);
    course.StartAt({ 0, 0, -start });
    GetParam().Put(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    for (float distance = 0.2f; distance < 1.5f; distance += step) {
        SCOPED_TRACE(distance);
        // Whatever the last round has left him doing ends here. Without this he might still be
        // hanging or falling when he is put in front of the thing.
        pilot.GetMover().ForceState(State::Wait);
        pilot.GetMover().TeleportOrientedAndHold({ 0, 0, -distance }, {});
        pilot.Wait(0.4f);
        const std::optional<InputAction> button = ReadSign(pilot);
        // Half a step of slack takes up the rounding of the summed distances. A rope needs its
        // sign at 0.3, 0.4 and 0.5; nearer or farther it may have one or not, but beyond 1 it must
        // not.
        EXPECT_TRUE(button || distance < GetParam().Nearest - step / 2 || distance > GetParam().Farthest + step / 2);
        EXPECT_FALSE(button && distance > outOfReach);
        if (!button)
            continue;
        pilot.TakePicture(std::string("sign-") + GetParam().Name);

        // Presses what the sign says and nothing else, so a sign with the wrong button fails here.
        pilot.Hold(*button == InputAction::Jump ? Key::Jump : Key::Context);
        pilot.Until(
            "do as it says", [&] { return GetParam().IsHeld(pilot.GetMover()); }, 2,
            [&] {
                // The comparison serves as the strength of the stick: full until he is within 0.05
                // of the middle, then none, so that he doesn't run past it.
                pilot.SteerTo({ 0, 0, 0 }, pilot.GetDistanceTo({ 0, 0, 0 }) > 0.05f);
                // The sign may change on the way. If it asks for the other button, he follows that
                // as well.
                if (ReadSign(pilot) == InputAction::Context)
                    pilot.Hold(Key::Context);
            });
        pilot.GetPad().Rest();
        // One more frame lets the hints take notice that he has hold of the thing, before the sign
        // is looked for again.
        pilot.RunFrame();
        EXPECT_FALSE(ReadSign(pilot)) << "he has it";
        // Lets go and moves him away before the wait, so that he is out of the way of what comes
        // back and the next distance finds the thing as the first did.
        pilot.GetMover().LetGo(false, true);
        pilot.GetMover().ForceState(State::Wait);
        pilot.GetMover().TeleportAndHold({ 0, 0, -start });
        pilot.Wait(4);  // for what must come back
    }
}

TEST(Sign, LeadsFromOnePoleToTheNextAndOff)
{
    constexpr float apart = 0.7f, height = 0.45f;

    // A slow and a fast frame rate, as the jump may not depend on how long a frame is.
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        PutPole(course, { 0, height, 0.4f }, height).Named("First");
        PutPole(course, { 0, height, 0.4f + apart }, height).Named("Second");
        Pilot pilot(course, { .FramesPerSecond = rate });
        WaitForPlay(pilot);
        JumpOnto(pilot, "First");
        // In the first round he hangs on the first pole and the sign stands at the second, where
        // the jump takes him. In the second round there is no pole left to go to, so the sign
        // stands at his own and the jump takes him off it.
        for (const char* shownAt : { "Second", "Second" }) {  // there, and then at the one that he hangs on
            pilot.Wait(0.3f);
            ASSERT_EQ(ReadSign(pilot), InputAction::Jump);
            EXPECT_LT(Vec3f::Distance(ScriptMgr().ActionHints->GetShownHint()->GetPlace(), pilot.Locate(shownAt)), 0.05f);
            pilot.TakePicture("sign-on-pole");
            pilot.Press(Key::Jump);
            pilot.WaitFor(State::PoleJump, 2);
            // Either end will do, a pole or the ground. Nothing is pressed meanwhile, so the one
            // jump has to carry him all the way.
            pilot.Until(
                "come there without another button", [&] { return pilot.GetState() == State::PoleLoop || pilot.IsOnGround(); }, 4);
        }
        // The second pole stands at 0.4 + 0.7 = 1.1. Ending beyond 1.2 shows that he has left it
        // forwards and not slid down or gone back.
        EXPECT_GT(pilot.GetPosition().z, 0.5f + apart);
    }
}

TEST(Sign, LeadsWhoOnlyPressesItsButtonOntoWhatItStandsAtAlsoWhileHeSteersRoughlyThere)
{
    // No stick at all, straight ahead, and about 24 degrees to the side: the jump has to correct
    // what he steers roughly.
    constexpr Vec3f sticks[] = { {}, { 0, 0, 1 }, { 0.4f, 0, 0.9f } };

    for (const Thing& thing : Things)
        for (const Vec3f& stick : sticks) {
            SCOPED_TRACE(thing.Name + std::string(" ") + std::to_string(stick.x) + " " + std::to_string(stick.z));
            // Each pair of thing and stick gets a level of its own, so nothing has to be put back
            // in between.
            Course course;
            PutLawn(course);
            thing.Put(course);
            course.StartAt({ 0, 0, -0.4f });
            Pilot pilot(course);
            WaitForPlay(pilot);
            pilot.Wait(0.4f);
            if (ReadSign(pilot) != InputAction::Jump)
                continue;  // it is nothing to be jumped onto
            pilot.Steer(stick);
            // The stick stays where it is during the jump and after it. Within a second after the
            // press he has to have hold of the thing.
            pilot.Press(Key::Jump, 0.2f);
            pilot.Until(
                "get hold of it", [&] { return thing.IsHeld(pilot.GetMover()); }, 1);
        }
}

/// Wherever on his way he presses the button: he either reads it and gets there, or he has missed the thing and no longer reads it.
TEST(Sign, LeadsWhoRunsAndLooksNotQuiteAtTheThing)
{
    constexpr float start = -1.5f, step = 0.15f;

    for (const Thing& thing : Things)
        for (const float aside : { 0.1f, 0.25f }) {
            Course course;
            PutLawn(course);
            thing.Put(course);
            course.StartAt({ aside, 0, start });
            Pilot pilot(course);
            WaitForPlay(pilot);
            int jumps = 0;
            // The places where he presses run from 0.6 before the thing to about 0.15 behind it.
            // He starts at -1.5 each time, so he is already running when he gets there.
            for (float z = -0.6f; z < 0.2f; z += step) {
                SCOPED_TRACE(thing.Name + std::string(" aside ") + std::to_string(aside) + " at " + std::to_string(z));
                pilot.GetMover().ForceState(State::Wait);
                pilot.GetMover().TeleportOrientedAndHold({ aside, 0, start }, {});
                pilot.Wait(0.2f);
                // The time is limited because the thing itself may stop him before he reaches the
                // place; he then presses from where he stands.
                for (float time = 0; time < 2 && pilot.GetPosition().z < z; time += pilot.GetStep()) {
                    pilot.Steer({ 0, 0, 1 });
                    pilot.RunFrame();
                }
                // No sign means that he has missed the thing or can't jump to it from here, which
                // is allowed. Only a sign that shows and doesn't lead there is wrong.
                if (ReadSign(pilot) != InputAction::Jump)
                    continue;
                pilot.Press(Key::Jump, 0.1f);
                pilot.Until(
                    "get hold of it", [&] { return thing.IsHeld(pilot.GetMover()); }, 1,
                    [&] {
                        // Keeps running straight ahead, past the side of the thing, so the jump
                        // alone has to bring him over to it.
                        pilot.Steer({ 0, 0, 1 });
                    });
                ++jumps;
                pilot.GetPad().Rest();
                pilot.RunFrame();
                pilot.GetMover().LetGo(false, true);
                pilot.GetMover().ForceState(State::Wait);
                // Twice as far back as he starts, and with time for the thing to recover, before
                // the next place is tried.
                pilot.GetMover().TeleportAndHold({ aside, 0, 2 * start });
                pilot.Wait(4);  // for what must come back
            }
            // Keeps the test from passing with nothing tried. At least one jump is demanded,
            // except of the things whose sign reaches only to 0.2 and on the wider track of 0.25.
            // A rope passed at 0.1 has to give one.
            EXPECT_TRUE(jumps > 0 || thing.Farthest < 0.3f || aside > 0.2f) << thing.Name;
        }
}

/// From every side, at every pace, with the keys held on, and however late he presses while he can read it.
TEST(Sign, LeadsWhoeverPressesItsButtonWhileItSaysJump)
{
    constexpr float start = 0.9f, soon = 1.2f, tap = 0.1f;
    constexpr int   sides = 5;

    for (const float rate : { 20.0f, 60.0f })
        for (const Thing& thing : Things) {
            Course course;
            PutLawn(course);
            thing.Put(course);
            Pilot pilot(course, { .FramesPerSecond = rate });
            WaitForPlay(pilot);
            // Steers frame by frame until the time is up or the condition holds. The condition is
            // asked before each frame, so if it holds already no frame is run at all.
            const auto run = [&](const Vec3f& way, float seconds, const Pilot::Condition& done) {
                for (const float end = pilot.GetTime() + seconds; pilot.GetTime() < end && !done(); pilot.RunFrame())
                    pilot.Steer(way);
            };
            // Five sides, two slants, three ways of moving and two delays make 60 tries for each
            // thing at each rate, all in the same level.
            for (int side = 0; side < sides; ++side)
                for (const float slant : { 0.25f, -0.5f })
                    for (const auto& [pace, dashes] : { std::pair{ 0.5f, false }, { 1.0f, false }, { 1.0f, true } })
                        for (const float late : { 0.0f, 0.25f }) {
                            // The direction from the thing to his starting point: the sides lie 72
                            // degrees apart around it.
                            const Vec3f out = TurnedAboutUp(K_ForwardAxis, 2 * K_Pi * static_cast<float>(side) / sides);
                            // Heads back to the thing, but turned off by 0.25 or 0.5 radians to
                            // one side or the other, so he would pass it if nothing led him. The
                            // length of the vector is the pace.
                            const Vec3f way = TurnedAboutUp(-out, slant) * pace;
                            pilot.GetPad().Rest();
                            // Has to come before he is moved. He may still hold the thing from the
                            // last try, and then the check at the end would be met without a jump.
                            pilot.GetMover().LetGo(false, true);
                            pilot.GetMover().ForceState(State::Wait);
                            // Looks along his way and not at the thing, as somebody would who runs
                            // past it.
                            pilot.GetMover().TeleportOriented(out * start, Quat::FromTo(K_ForwardAxis, FlatDirection(way)));
                            pilot.Wait(0.2f);
                            // Sets the key in both cases, down or up, so that a dash from the
                            // round before doesn't go on.
                            pilot.GetPad().Hold(Key::Dash, dashes);
                            run(way, 2, [&] { return ReadSign(pilot) == InputAction::Jump; });
                            // Goes on for a quarter of a second after the sign has appeared, or
                            // not at all. The condition is never met, so the whole delay is used.
                            run(way, late, [] { return false; });
                            // The sign may never have come, or may have gone during the delay.
                            // What is promised holds only for a press while it can be read.
                            if (ReadSign(pilot) != InputAction::Jump)
                                continue;
                            const Vec3f from = pilot.GetPosition();
                            const auto  has  = [&] { return thing.IsHeld(pilot.GetMover()); };
                            // Holds the button for 0.1 s at most and then leaves 1.2 s to arrive.
                            // He keeps to his slanted way all the while.
                            pilot.Hold(Key::Jump);
                            run(way, tap, has);
                            pilot.Release(Key::Jump);
                            run(way, soon, has);
                            EXPECT_TRUE(has()) << thing.Name << " at " << rate << " from " << from.x << ", " << from.z << ", towards "
                                               << way.x << ", " << way.z << (dashes ? ", dashing" : "");
                        }
        }
}

TEST(Sign, LeadsNobodyToASpoonThatHeHasHisBackTo)
{
    constexpr float away = 0.55f;

    Course course;
    PutLawn(course);
    PutCatapult(course, {}, { 0, 0, 4 });
    // Stands 0.55 beside the spoon and is turned away from it.
    course.StartAt({ away, 0, 0 }, K_Pi / 2);
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Wait(0.4f);
    EXPECT_FALSE(ReadSign(pilot));
    // Presses the jump although no sign asks for it: he may jump, but nothing may draw him back to
    // the spoon. He is never linked to it, and x stays above 0.55 - 0.1 = 0.45.
    pilot.Press(Key::Jump, 0.2f);
    pilot.Wait(1.5f);
    EXPECT_FALSE(pilot.WasIn(State::BumpersLink));
    EXPECT_GT(pilot.GetPosition().x, away - 0.1f);
}

TEST(Sign, LeadsWhoStandsRightBelowTheRopeUpOntoIt)
{
    for (const float aside : { 0.0f, 0.07f }) {
        Course course;
        PutLawn(course);
        // The rope runs forward from 0 to 1.5, so at 0.1 he is below its beginning, either exactly
        // or 0.07 to the side.
        PutRope(course, { 0, 0, 0 }, { 0, 0, 1.5f });
        course.StartAt({ aside, 0, 0.1f });
        Pilot pilot(course);
        WaitForPlay(pilot);
        pilot.Wait(0.4f);
        ASSERT_EQ(ReadSign(pilot), InputAction::Jump);
        // The stick is left alone, so the jump has to bring him onto the rope without being told
        // where to go.
        pilot.Press(Key::Jump);
        pilot.Until(
            "get hold of it", [&] { return pilot.GetMover().GetRopeObject() != nullptr; }, 1);
    }
}

TEST(Sign, AsksForNoButtonAboveWhatThrowsByItself)
{
    Course course;
    PutLawn(course);
    PutToadstool(course, {});
    course.StartAt({ 0, 0, -0.6f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Wait(0.3f);
    EXPECT_EQ(ReadSign(pilot), InputAction::Jump);

    pilot.JumpTo({ 0, 0, 0 });
    // The list of his states keeps every throw, so two of them show that he has come down on it
    // and been thrown again without a button.
    pilot.Until(
        "be thrown twice", [&] { return std::ranges::count(pilot.GetStates(), State::BumpersJump) == 2; }, 5,
        [&] {
            // Full strength beyond 0.25 and less the nearer he is, such as 0.5 at a distance of
            // 0.125. So he stays above the middle and doesn't swing across it.
            pilot.SteerTo({ 0, 0, 0 }, std::min(4 * pilot.GetDistanceTo({ 0, 0, 0 }), 1.0f));
            // Looked at in every frame until the second throw: in the air the sign may ask for a
            // jump or for nothing, but not for the other button.
            EXPECT_TRUE(pilot.IsOnGround() || ReadSign(pilot) != InputAction::Context);
        });
}

TEST(Sign, StandsOnlyAtTheNearestThingThatHeCanSee)
{
    Course course;
    PutLawn(course);
    // From the origin this post is about 0.42 away and the next one 0.5, so both are near enough
    // and the distance has to decide.
    PutPerchPost(course, { 0.3f, 0, 0.3f }, 0.3f).Named("Nearer");
    PutPerchPost(course, { -0.4f, 0, 0.3f }, 0.3f).Named("Farther");
    PutPerchPost(course, { 0, 0, -1.5f }, 0.3f).Named("Hidden");
    // Half a metre high and right before the hidden post, which reaches only 0.3.
    PutBlock(course, { -1, 0, -1.3f }, { 1, 0.5f, -1.2f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Wait(0.3f);

    const ActionHint* const sign = ScriptMgr().ActionHints->GetShownHint();
    ASSERT_TRUE(sign);
    // The owner of the sign lies at the top of the post, 0.3 above the place where that was put.
    EXPECT_LT(Vec3f::Distance(sign->Owner->GetWorldPosition(), pilot.Locate("Nearer") + Vec3f{ 0, 0.3f, 0 }), 0.05f);
    pilot.Command("ResetGame 1");
    pilot.Wait(1);
    EXPECT_TRUE(ScriptMgr().ActionHints->GetShownHint()) << "after a reset, too";

    // The hidden post is now only 0.45 away, with the wall between. The other two are more than a
    // metre behind him, so no sign may be left.
    pilot.WalkTo({ 0, 0, -1.05f });
    pilot.Wait(0.3f);
    EXPECT_FALSE(ScriptMgr().ActionHints->GetShownHint());
}

TEST(Sign, DoesNotOfferABeamToWhoStandsOnItsWood)
{
    const auto isShown = [] { return ScriptMgr().ActionHints->GetShownHint() != nullptr; };

    Course course;
    PutLawn(course);
    PutBeam(course, { 0, 0.13f, 0.4f }, { 0, 0.13f, 2.4f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Wait(0.3f);
    EXPECT_TRUE(isShown());

    pilot.GetMover().TeleportAndHold({ 0, 0.13f, 0.9f });
    pilot.Wait(0.5f);
    // Makes sure that he really stands. If he had fallen off or hung on, the missing sign would
    // prove nothing.
    ASSERT_EQ(pilot.GetState(), State::Wait);
    EXPECT_FALSE(isShown());
}

TEST(Sign, HangsOnAThingWithBonesWhereverThatStands)
{
    constexpr Vec3f place{ 0, 0, 3 };

    Course course;
    PutLawn(course);
    PutCatapult(course, place, place + Vec3f{ 0, 0, 4 });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Wait(0.3f);
    // He is still far from the catapult. A sign here would be hanging somewhere else than on the
    // thing it belongs to.
    EXPECT_FALSE(ScriptMgr().ActionHints->GetShownHint());

    pilot.WalkTo(place - Vec3f{ 0, 0, 0.4f });
    pilot.Wait(0.3f);
    EXPECT_EQ(ReadSign(pilot), InputAction::Jump);
    // Puts him onto it a little beside the middle, without a jump, so he isn't held by it and the
    // sign is still of use to him.
    pilot.GetMover().TeleportAndHold(place + Vec3f{ 0.05f, 0.12f, 0.05f });
    pilot.Wait(0.5f);
    EXPECT_EQ(ReadSign(pilot), InputAction::Jump) << "also who has only walked onto it";
}

TEST(Sign, StandsAtTheNextThingAndNotAtTheLastOne)
{
    constexpr const char* names[] = { "First", "Second", "Third" };

    Course course;
    PutLawn(course);
    // The posts go up like stairs: at 0, 0.4 and 0.8 to the side, and 0.3, 0.44 and 0.58 high.
    for (int post = 0; const char* const name : names) {
        const float step = static_cast<float>(post++);
        PutPerchPost(course, { 0.4f * step, 0, 0.5f + 0.4f * step }, 0.3f + 0.14f * step).Named(name);
    }
    Pilot pilot(course);
    WaitForPlay(pilot);
    for (const char* const name : { names[0], names[1] })
        JumpOnto(pilot, name);
    pilot.Wait(0.5f);

    const ActionHint* const sign = ScriptMgr().ActionHints->GetShownHint();
    ASSERT_TRUE(sign);
    // He stands on the second and came from the first. Both are near, yet the sign has to be at
    // the one that he hasn't been on.
    EXPECT_LT(Vec3f::GetDist2XZ(sign->Owner->GetWorldPosition(), pilot.Locate("Third")), 0.01f);
}

TEST(Sign, TellsWhoTriesToRunOffAPostThatHeHasToJump)
{
    Course course;
    PutLawn(course);
    PutPerchPost(course, { 0, 0, 0.5f }, 0.3f).Named("Own");
    PutPerchPost(course, { 0, 0, 0.9f }, 0.3f).Named("Next");
    Pilot pilot(course);
    WaitForPlay(pilot);
    JumpOnto(pilot, "Own");
    // To the side there is nothing to jump to, so the sign stays at his own post; straight ahead
    // it goes to the next one. Both times it asks for a jump.
    for (const auto& [stick, post] : { std::pair(Vec3f{ 1, 0, 0 }, "Own"), std::pair(Vec3f{ 0, 0, 1 }, "Next") }) {
        SCOPED_TRACE(post);
        pilot.Steer(stick);
        pilot.Wait(0.6f);
        // He keeps pushing against the edge for thirty frames, and the sign may neither vanish nor
        // change its place in a single one of them.
        for (int frame = 0; frame < 30; ++frame) {
            pilot.RunFrame();
            const ActionHint* const sign = ScriptMgr().ActionHints->GetShownHint();
            ASSERT_TRUE(sign);
            ASSERT_LT(Vec3f::GetDist2XZ(sign->Owner->GetWorldPosition(), pilot.Locate(post)), 0.01f);
            ASSERT_EQ(ReadSign(pilot), InputAction::Jump);
        }
    }
}

TEST(Sign, CoversNothingUnderWhoHasLeftAPerchBefore)
{
    Course course;
    PutLawn(course);
    PutPerchPost(course, { 0, 0, 0.5f }, 0.3f).Named("First");
    PutPerchPost(course, { 0, 0, 0.9f }, 0.3f).Named("Last");
    Pilot pilot(course);
    WaitForPlay(pilot);
    for (const auto& [post, stick] : { std::pair{ "First", Vec3f{ 1, 0, 0 } }, { "Last", K_ForwardAxis } }) {
        SCOPED_TRACE(post);
        // The second round jumps over from the first post, and with that he has left a perch once.
        JumpOnto(pilot, post);
        pilot.Steer(stick);
        pilot.Wait(0.6f);
        const ActionHint* const sign = ScriptMgr().ActionHints->GetShownHint();
        ASSERT_TRUE(sign);
        // The sign is there in both rounds, but only in the first is it still worth telling. The
        // name is made a string so that the letters are compared and not the pointers.
        EXPECT_EQ(sign->IsWorthTelling(0), post == std::string("First"));
        // Lets the stick go, or it would disturb the next jump.
        pilot.Steer({});
    }
}

TEST(Sign, AsksForNoButtonAtWhatHeHasJustLeft)
{
    constexpr Vec3f aside{ 0, 0, 1 };

    // Takes the rope, the post and the pole by their place in the table, so a new entry before
    // them changes what is tested here.
    for (const Thing& thing : { Things[0], Things[1], Things[2] }) {
        SCOPED_TRACE(thing.Name);
        Course course;
        PutLawn(course);
        thing.Put(course);
        course.StartAt({ 0, 0, -0.4f });
        Pilot pilot(course);
        WaitForPlay(pilot);
        JumpOnto(pilot, Vec3f{});
        pilot.Wait(0.5f);
        ASSERT_TRUE(thing.IsHeld(pilot.GetMover()));

        pilot.Steer(aside);
        pilot.Press(Key::Jump, 0.2f);
        pilot.Until("land", [&] {
            // Checked in each frame from the take-off to the landing, as a sign that shows only
            // for a moment would already be wrong.
            EXPECT_NE(ReadSign(pilot), InputAction::Context) << pilot.GetPosition().z;
            return pilot.IsOnGround();
        });
        // He has come down beyond the thing, so he has really left it and not dropped at its foot.
        EXPECT_GT(pilot.GetPosition().z, 0.2f);
    }
}

TEST(Sign, IsShownToEachPlayerInHisViewForWhatHeCanReach)
{
    constexpr Vec3f places[] = { { 1, 0, 0 }, { -1, 0, 0 } }, beside{ 0, 0, 0.3f };

    Course course;
    PutLawn(course);
    for (const Vec3f& place : places)
        PutPerchPost(course, place + beside, 0.3f);
    Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    WaitForPlay(pilot);
    pilot.Command("SwitchGameToMUlti COURSE 2");

    const ActionHelper_G& signs   = *ScriptMgr().ActionHints.Get();
    const auto            readsAt = [&](int player, const Vec3f& place) {
        const ActionHint* const sign = signs.GetShownHint(player);
        return sign && Vec3f::GetDist2XZ(sign->Owner->GetWorldPosition(), place + beside) < 0.01f;
    };
    // From here on the pilot's pad and mover are those of the player taken last. After the loop
    // that is the second one, and it is he who is moved below.
    for (const int player : { 0, 1 }) {
        pilot.TakePad(player);
        pilot.GetMover().TeleportOrientedAndHold(places[player], {});
    }
    pilot.Wait(0.4f);
    pilot.TakePicture("signs-of-two");
    EXPECT_TRUE(readsAt(0, places[0]));
    EXPECT_TRUE(readsAt(1, places[1]));

    // Puts the second player behind the first one's post, on the other side from him: the post is
    // at 0.3 and he stands at 0.6. From there he jumps onto it.
    pilot.GetMover().TeleportOrientedAndHold(places[0] + beside * 2, {});
    JumpOnto(pilot, places[0] + beside);
    pilot.Wait(0.3f);
    EXPECT_FALSE(signs.GetShownHint(1)) << "he is on it";
    // The hint itself has to stay. It is hidden only from the one who is up there, so each
    // player's view is decided on its own.
    EXPECT_TRUE(readsAt(0, places[0])) << "the other may still come";
}
