/*
 * Sends the hero into nettles, fire, water, pits and long falls, and checks which states he passes
 * through, what it costs him and where he ends up. Each test builds a course, starts a Pilot on
 * it, and steers with RunInto or Until until a certain state begins; the pilot's record of states
 * and lost hearts is then compared with what is expected. Difficulty, hearts and tries live in the
 * global ScriptMgr(), which the tests touch only once a Pilot exists. Keys and stick stay as they
 * were last set, so a test that wants him left alone has to let go of them.
 */
#include "Agents/ParticlesAgent_K.h"
#include "Animation/Skel_K.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Springs.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Vocabulary/Names.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

constexpr Vec3f Ahead{ 0, 0, 1 };

/// A lawn that ends one and a half units ahead of the hero.
void PutBank(Course& course)
{
    // The top lies at 0, where he starts, and the block reaches down to -0.8, below the bed of the
    // pond at -0.7. Its front face at z = 1.5 is thus the whole bank, with no gap under it.
    PutBlock(course, { -3, -0.8f, -3 }, { 3, 0, 1.5f }, "GRASS");
}

void PutPond(Course& course)
{
    PutBank(course);
    // The surface is at -0.1, a little below the lawn, so that he has to come up a step to get
    // out.
    PutDeepWater(course, { -3, -0.7f, 1.5f }, { 3, -0.1f, 15 });
}

// The word goes to the pit and decides the cause of death that DeathInAPit looks for.
void PutChasm(Course& course, const std::string& death = "FALL")
{
    PutBank(course);
    PutPit(course, { 0, -3, 3 }, { 8, 2, 8 }, death);
}

void SetDifficulty(Difficulty difficulty, int life)
{
    ScriptMgr().GameMgr->Options.Mode = difficulty;
    // Both are set, so that he begins with full hearts. Calling this again in the middle of a test
    // heals him.
    ScriptMgr().Life.MaxLife = ScriptMgr().Life.Life = life;
}

Vec3f GetFlames(const Pilot& pilot)
{
    // Only for a moment in which he burns: the entry is used without asking whether there is one.
    return ScriptMgr().Particles->FindEntry({ .Effect = Fx::Burn, .Node = pilot.GetMover().GetNode() })->GetNode()->GetWorldPosition();
}

Vec3f GetTailTip(const Pilot& pilot)
{
    Mat4x4 tip;
    EXPECT_TRUE(pilot.GetMover().GetSkeleton()->GetBoneWorldMatrix(Bone::TailTip, &tip));
    // The bone's matrix is taken as relative to his node, whatever its name says, so the node's
    // own matrix has to bring the point into the world.
    return pilot.GetMover().GetNode()->GetWorldMatrix().TransformPoint(tip.GetTranslation());
}

}  // namespace

TEST(Hurt, NettlesThrowHimBackAndTakeMoreOnHarderDifficulties)
{
    Course course;
    PutLawn(course);
    PutNettles(course, { 0, 0, 1 });
    Pilot pilot(course);

    for (const auto& [difficulty, loss] : { std::pair{ Difficulty::Easy, 1 }, { Difficulty::Hard, 2 }, { Difficulty::Nightmare, 5 } }) {
        // The hero is the same in all three rounds. With 8 hearts anew each time, even the loss of
        // 5 does not kill him.
        SetDifficulty(difficulty, 8);
        // After a round he blinks for a while and has a time of grace. The next sting is tried
        // only when the blinking is over.
        pilot.Until("see him stop blinking", [&] { return !pilot.GetMover().Blinking && !ScriptMgr().IsGameplayBlocked(); });
        // Clears the pilot's record, so that the loss checked below is that of this round alone.
        pilot.Forget();
        RunInto(pilot, Ahead, State::Impact);
        // Read as the impact begins, so the way back is measured from where he was stung and not
        // from where he set out.
        const float stungAt = pilot.GetPosition().z;
        pilot.Wait(0.15f);
        pilot.TakePicture("stung");
        pilot.Wait(0.4f);
        pilot.TakePicture("seated");
        pilot.WaitFor(State::Wait);

        EXPECT_EQ(pilot.GetLifeLost(), loss);
        EXPECT_LT(pilot.GetPosition().z, stungAt - 0.25f);
        EXPECT_GT(pilot.GetMover().AsPlayerMove()->EnemyGraceTime, 5);
    }
}

TEST(Hurt, AVolumeWithAPlaceThrowsHimThere)
{
    Course course;
    PutLawn(course);
    // The place lies well to the side. A mere throw straight back would leave him near x = 0, far
    // more than 0.2 away from it.
    PutNettles(course, { 0, 0, 1 }).Define("NRJLOST 2").Mark("SAFE", { 0.8f, 0, -0.3f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    RunInto(pilot, Ahead, State::Impact);
    pilot.WaitFor(State::Wait);

    EXPECT_LT(pilot.GetDistanceTo("SAFE"), 0.2f);
    EXPECT_EQ(pilot.GetLifeLost(), 2);
}

TEST(Hurt, FireMakesHimRunUntilItIsOut)
{
    Course course;
    PutLawn(course);
    PutFire(course, { 0, 0, 1 });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.Wait(1);
    pilot.TakePicture("fire");

    RunInto(pilot, Ahead, State::Impact);
    pilot.WaitFor(State::FireRun);
    // The clock starts with the run and not with the first contact, because BurnTime is compared
    // with the run alone.
    const float start = pilot.GetTime();
    const Vec3f from  = pilot.GetPosition();
    pilot.Wait(0.6f);
    pilot.TakePicture("burning");
    // The flames have to follow the tip of his tail while he moves, not just his node.
    EXPECT_LT(Vec3f::Distance(GetFlames(pilot), GetTailTip(pilot)), 0.06f);
    pilot.WaitFor(State::Wait);

    EXPECT_NEAR(pilot.GetTime() - start, pilot.GetMover().GetParam(Tuning::BurnTime), 0.1f);
    EXPECT_GT(pilot.GetDistanceTo(from), 1.5f) << "he runs without the stick";
    EXPECT_EQ(pilot.GetLifeLost(), 1);
}

TEST(Hurt, AWallEndsTheBurningRun)
{
    // Answers whether he both ran burning and bumped. The wall stands behind his start, turned by
    // an eighth of a circle, so that he meets it at a slant.
    const auto bumpsInto = [](float wall) {
        Course course;
        PutLawn(course);
        PutFire(course, { 0, 0, 1 });
        PutBlock(course.Mark("ASLANT", { 0, 0, wall }, K_Pi / 4), { -3, 0, -0.3f }, { 3, 1, 0 });
        Pilot pilot(course);
        WaitForPlay(pilot);
        RunInto(pilot, Ahead, State::Impact);
        pilot.WaitFor(State::Wait);
        return pilot.WasIn(State::FireRun) && pilot.WasIn(State::DashBump);
    };

    // A wall that he meets at the very start of a step only turns him aside.
    constexpr float halfStep = 1.0f / 120;
    // The two walls are 1/120 apart, so that he cannot meet both at the very start of a step. One
    // bump is enough, and the second course is built only if the first brings none.
    EXPECT_TRUE(bumpsInto(-0.6f + halfStep) || bumpsInto(-0.6f));
}

// A height to fall from and the hearts it costs at normal difficulty.
struct Drop {
    float Height;
    int   Loss;
};
class HardLanding : public testing::TestWithParam<Drop> {};

TEST_P(HardLanding, CostsByItsHeight)
{
    Course course;
    // The lawn is lowered and the top of the block stays at 0, so he starts at the same place for
    // every height. For 2.1 the block reaches from -2.1 up to 0.
    PutLawn(course, 8, { 0, -GetParam().Height, 0 });
    PutBlock(course, { -1, -GetParam().Height, -1 }, { 1, 0, 0.5f });
    Pilot pilot(course);
    SetDifficulty(Difficulty::Normal, 8);
    WaitForPlay(pilot);

    RunInto(pilot, Ahead, State::Fall);
    pilot.Until("land", [&] { return pilot.GetState() != State::Fall; });
    pilot.Wait(0.35f);
    pilot.TakePicture("landed");
    pilot.WaitFor(State::Wait);

    EXPECT_EQ(pilot.GetLifeLost(), GetParam().Loss);
    // A fall that costs nothing must not show the hard landing either, and one that costs
    // something must.
    EXPECT_EQ(pilot.WasIn(State::ImpactFall), GetParam().Loss > 0);
}
INSTANTIATE_TEST_SUITE_P(Hurt, HardLanding, testing::Values(Drop{ 1.6f, 0 }, Drop{ 2.1f, 2 }, Drop{ 3.1f, 4 }));

TEST(Hurt, HeLeapsOutOfDeepWaterAndReachesTheBankWhereverHeSteers)
{
    // Back to the bank, no stick at all, further out, and sideways. None of them may keep him from
    // getting ashore.
    for (const Vec3f& hand : { -Ahead, Vec3f{}, Ahead, Vec3f{ 1, 0, 0 } }) {
        Course course;
        PutPond(course);
        Pilot pilot(course);
        WaitForPlay(pilot);

        RunInto(pilot, Ahead, State::ImpactWater);
        pilot.Wait(0.1f);
        pilot.TakePicture("splash");
        pilot.Until(
            "reach the bank", [&] { return pilot.GetState() != State::ImpactWater; }, 3, [&] { pilot.Steer(hand); });
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.03f);
        // Walking off shows that he obeys the pad again.
        pilot.WalkTo({ 0, 0, 1 });
        EXPECT_EQ(pilot.GetLifeLost(), 1);
    }
}

TEST(Hurt, TheKeyThatLedHimIntoTheWaterDoesNotLeadHimInAgain)
{
    Course course;
    PutPond(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    const float end = pilot.GetTime() + 10;
    // The condition only looks at the clock, so this is a wait of ten seconds with the stick held
    // forward. The limit of 11 just has to be longer.
    pilot.Until(
        "stand at the brink", [&] { return pilot.GetTime() > end; }, 11, [&] { pilot.Steer(Ahead); });
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    // He stands teetering at the edge instead of going in a second time.
    EXPECT_TRUE(pilot.WasIn(State::NearFall));

    // Once the stick has been let go, pushing it again is a new wish, and then the water may have
    // him.
    pilot.GetPad().Rest();
    pilot.Wait(0.2f);
    RunInto(pilot, Ahead, State::ImpactWater);
}

TEST(Hurt, OutOfTheWaterHeComesWellInlandAndLooksThere)
{
    // The brink has to match the edge of the lawn in PutBank. With the room taken off, he must end
    // before z = 1.15.
    constexpr float brink = 1.5f, room = 0.35f;

    Course course;
    PutPond(course);
    Pilot pilot(course);
    WaitForPlay(pilot);
    // He goes in at a slant, so that coming back the way he went would not be the same as coming
    // straight inland.
    RunInto(pilot, FlatDirection({ 0.7f, 0, 1 }), State::ImpactWater);
    pilot.GetPad().Rest();
    pilot.WaitFor(State::Wait, 3);
    EXPECT_LT(pilot.GetPosition().z, brink - room);
    // The water lies towards positive z, so a negative value means that he looks away from it.
    EXPECT_LT(pilot.GetMover().GetForward().z, 0);
}

TEST(Hurt, FromFarOutHeLeapsAshoreForOneHeart)
{
    Course course;
    PutPond(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Press(Key::Jump, 0.2f);
    // He is moved while in the air and comes down 3 units beyond the brink, much further than a
    // jump from the bank would take him.
    pilot.GetMover().SetPosition(Ahead * 4.5f);
    pilot.WaitFor(State::ImpactWater);
    pilot.Until("reach the bank", [&] { return pilot.IsOnGround() && pilot.GetPosition().y > -0.03f; });
    EXPECT_EQ(pilot.GetLifeLost(), 1);
}

TEST(Hurt, OnHisWayOutOfTheWaterNoLilyPadThrowsHim)
{
    // Distances of 0.3, 0.6 and 0.9 from the brink at 1.5.
    for (const float pad : { 1.8f, 2.1f, 2.4f }) {
        SCOPED_TRACE(pad);
        Course course;
        PutPond(course);
        PutLilyPad(course, { 0, -0.1f, pad });
        Pilot pilot(course);
        WaitForPlay(pilot);
        pilot.Press(Key::Jump, 0.2f);
        // He drops in 0.4 beyond the pad, so it lies between him and the bank.
        pilot.GetMover().SetPosition({ 0, 0.2f, pad + 0.4f });
        pilot.WaitFor(State::ImpactWater);
        pilot.WaitFor(State::Wait);
        // This is the state in which a spring has hold of him.
        EXPECT_FALSE(pilot.WasIn(State::BumpersLink));
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.03f);
    }
}

TEST(Hurt, ABankThatHangsOverTheWaterHoldsNobodyBelowIt)
{
    // Under the slab put up below, which juts out 0.4 beyond the brink, and 0.05 under the surface
    // of the water.
    constexpr Vec3f below{ 0, -0.15f, 1.8f };

    for (const Vec3f& hand : { -Ahead, Vec3f{}, Ahead }) {
        Course course;
        PutPond(course);
        PutBlock(course, { -3, 0, 0.8f }, { 3, 0.2f, 1.9f });
        Pilot pilot(course);
        WaitForPlay(pilot);
        pilot.GetMover().SetPosition(below);
        pilot.WaitFor(State::ImpactWater);
        // The top of the slab will do as well as the lawn: all that is asked is firm ground no
        // lower than the bank.
        pilot.Until(
            "get out", [&] { return pilot.IsOnGround() && pilot.GetState() != State::ImpactWater && pilot.GetPosition().y > -0.03f; }, 8,
            [&] { pilot.Steer(hand); });
    }
}

TEST(Hurt, WhoIsOutOfTheWaterWithinOneFrameLandsOnTheBank)
{
    constexpr Vec3f aboveTheBank{ 0, 0.1f, 1 };

    Course course;
    PutPond(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    RunInto(pilot, Ahead, State::ImpactWater);
    pilot.GetPad().Rest();
    // Makes sure that he is really in the water. Otherwise the move below would be nothing but a
    // hop on land.
    ASSERT_GT(pilot.GetMover().GetImmersion(), 0);
    pilot.GetMover().SetPosition(aboveTheBank);  // as when a frame takes long
    pilot.WaitFor(State::Wait, 2);
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.03f);
}

TEST(Hurt, WhoIsFlungOutOfDeepWaterGathersNothing)
{
    // Just past the brink and above it, where his way out of the water leads.
    constexpr Vec3f aboveTheEdge{ 0, 0.2f, 1.55f };

    Course course;
    PutPond(course);
    PutFruit(course, aboveTheEdge);
    Pilot pilot(course);
    WaitForPlay(pilot);

    RunInto(pilot, Ahead, State::ImpactWater);
    pilot.Until("be ashore", [&] { return pilot.GetState() == State::Wait; });
    EXPECT_TRUE(IsThere(pilot, "IT_APPLE"));

    pilot.Hold(Key::Jump);
    // The counterpart: the same fruit is within his reach when he jumps for it. Without this, a
    // fruit that nobody can get would pass the check above.
    pilot.Until(
        "get it with a leap of his own", [&] { return !IsThere(pilot, "IT_APPLE"); }, 2, [&] { pilot.SteerTo(aboveTheEdge); });
}

TEST(Hurt, BetweenAPlankAndTheBankHeDoesNotSinkAgainAndAgain)
{
    // The plank begins 0.16 beyond the brink and is 0.1 thick. He is first set 0.02 from the side
    // that faces the gap.
    constexpr float plank = 1.66f, edge = 0.02f;

    Course course;
    PutPond(course);
    PutBlock(course, { -1, -0.7f, plank }, { 1, 0, plank + 0.1f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    // Half a second on the plank makes this narrow strip, and not the lawn, the last ground he
    // stood on before the water.
    pilot.GetMover().TeleportOriented({ 0, 0, plank + edge }, Quat());
    pilot.Wait(0.5f);
    pilot.GetMover().SetPosition({ 0, 0.1f, plank + 0.3f });
    pilot.WaitFor(State::ImpactWater);
    pilot.Until(
        "stand still on firm ground", [&] { return pilot.GetState() == State::Wait && pilot.GetPosition().y > -0.03f; }, 4);
    // One more second, in which he could slip into the gap again and lose a second heart.
    pilot.Wait(1);
    EXPECT_GT(pilot.GetPosition().y, -0.03f);
    EXPECT_EQ(pilot.GetLifeLost(), 1);
}

TEST(Hurt, WhoStrugglesInDeepWaterHasTimeToGetOut)
{
    Course course;
    PutPond(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    RunInto(pilot, Ahead, State::ImpactWater);
    // For 2.3 seconds he pushes away from the bank, and the heart lost on going in must still be
    // the only one.
    const float end = pilot.GetTime() + 2.3f;
    pilot.Until(
        "sink again", [&] { return pilot.GetTime() > end; }, 3, [&] { pilot.Steer(Ahead); });
    EXPECT_EQ(pilot.GetLifeLost(), 1);
}

TEST(Hurt, FoundInHidingHeLiesStillForTwoSeconds)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);

    pilot.RunThrough({ 0, 0, 0.5f });
    const Vec3f foundAt = pilot.GetPosition();
    pilot.GetMover().MoveFlags.Set(MoveFlag::KnockedDown);  // nothing in a level does this
    pilot.WaitFor(State::ImpactHide, 0.1f);
    const float start = pilot.GetTime();
    // The stick is pushed all the while, so the two seconds below also show that he cannot cut
    // them short.
    pilot.Until(
        "get up", [&] { return pilot.GetState() != State::ImpactHide; }, 3, [&] { pilot.Steer(Ahead); });

    EXPECT_NEAR(pilot.GetTime() - start, 2, 0.05f);
    EXPECT_LT(pilot.GetDistanceTo(foundAt), 0.05f);
}

TEST(Hurt, TheStatesOfABeatenEnemyAreNotForTheHero)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);

    // Each of these states is forced upon him and has to give way to waiting within a tenth of a
    // second.
    for (const State state : { State::ImpactEnemies, State::ImpactEjectEnemies, State::Dazed, State::DeathEnemies }) {
        pilot.GetMover().SetState(state);
        pilot.Wait(0.1f);
        EXPECT_EQ(pilot.GetState(), State::Wait) << GetStateInfo(state).Name;
    }
    pilot.WalkTo({ 0, 0, 0.5f });
}

TEST(Death, WhoStaysInTheWaterDrownsAndComesBackWhole)
{
    Course course;
    PutPond(course);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const int tries = ScriptMgr().Life.Tries;

    pilot.Until(
        "drown", [&] { return pilot.GetState() == State::Drown; }, 20,
        [&] { pilot.Steer(pilot.GetState() == State::ImpactWater ? Vec3f{} : Ahead); });  // he runs in anew each time
    // Let go before he is back, or he would run straight into the pond again.
    pilot.Steer({});
    pilot.WaitForHero();

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::ImpactWater, State::Drown, State::Checkpoint, State::Wait));
    EXPECT_EQ(ScriptMgr().Life.Life, ScriptMgr().Life.MaxLife);
    // Drowning costs one try, while the hearts are filled up again.
    EXPECT_EQ(ScriptMgr().Life.Tries, tries - 1);
    EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.05f);
    EXPECT_FALSE(Fade::IsRunning());
}

TEST(Death, APitSendsHimToTheLastCheckpoint)
{
    Course course;
    PutChasm(course);
    PutCheckpoint(course, { 0.2f, 0, 0.7f }, 0.3f);
    Pilot pilot(course);
    // The pit takes 2 of the 3 hearts, so he lives and is only taken back. DeathInAPit gives him
    // 2, and the same pit kills him.
    SetDifficulty(Difficulty::Normal, 3);
    WaitForPlay(pilot);
    // The height of the pennant before he has touched the checkpoint, to tell afterwards that it
    // has been raised.
    const float lowered = pilot.Locate("PENNANT").y;

    RunInto(pilot, Ahead, State::TeleportFall);
    pilot.WaitForHero();
    pilot.TakePicture("checkpoint");

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::Fall, State::TeleportFall, State::Checkpoint, State::Wait));
    EXPECT_LT(pilot.GetDistanceTo("CHECKPOINT"), 0.02f);
    // The checkpoint is turned by 0.3, and he has to look the same way: sin 0.3 is about 0.296.
    EXPECT_NEAR(pilot.GetMover().GetForward().x, std::sin(0.3f), 0.05f);
    EXPECT_EQ(pilot.GetLifeLost(), 2) << "as much as the difficulty's number";
    EXPECT_GT(pilot.Locate("PENNANT").y, lowered + 0.3f);
}

// The word written on the pit and the cause of death that has to come of it.
struct Fate {
    const char* Word;
    Death       Cause;
};
class DeathInAPit : public testing::TestWithParam<Fate> {};

TEST_P(DeathInAPit, WaitsForItsCutSceneOnAStage)
{
    Course course;
    PutChasm(course, GetParam().Word);
    course.Mark("RTC_DEATH", { 0, 0, -2 }).Mark("PERSO_POS", {});
    Pilot pilot(course);
    ScriptMgr().Debug.CheatNoRtc = true;
    SetDifficulty(Difficulty::Normal, 2);
    WaitForPlay(pilot);

    RunInto(pilot, Ahead, State::TeleportFall);
    pilot.WaitForHero();

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::TeleportFall, State::DeathBlur, State::DeathEnd, State::Checkpoint, State::Wait));
    EXPECT_EQ(pilot.GetMover().DeathCause, GetParam().Cause);
    EXPECT_EQ(ScriptMgr().Life.Life, 2);
    WaitForPlay(pilot);
}
// The two words differ only in their case and give different causes, so the spelling counts.
INSTANTIATE_TEST_SUITE_P(Death, DeathInAPit, testing::Values(Fate{ "DROWN", Death::Drowned }, Fate{ "drown", Death::TooLong }));

TEST(Death, WhoIsStruckDownLiesUntilThePictureIsDarkAndStandsWhenItComesBack)
{
    // The plus turns the lambda into a plain function pointer, so that both hazards have the type
    // of the loop variable.
    for (Spot (*const putHazard)(Spot, const Vec3f&) : { PutFire, +[](Spot in, const Vec3f&place) { return PutNettles(in, place); } }) {
        Course course;
        PutLawn(course);
        putHazard(course, Ahead);
        course.Mark("RTC_DEATH", { 0, 0, -2 }).Mark("PERSO_POS", {});
        Pilot pilot(course);
        ScriptMgr().Debug.CheatNoRtc = true;
        // With a single heart the first touch is deadly, and he goes to DeathBlur instead of being
        // thrown back.
        SetDifficulty(Difficulty::Normal, 1);
        WaitForPlay(pilot);

        RunInto(pilot, Ahead, State::DeathBlur);
        // The check runs along while the picture darkens: he must not be seen getting up before it
        // is black.
        pilot.Until(
            "see nothing any more", [&] { return Fade::IsDark(*pilot.GetMover().GetCreature()); }, 2,
            [&] { ASSERT_EQ(pilot.GetMover().AnimId, Anim::HardLandingDead); });
        // By the first moment of light he has to stand at the start already, so the change must
        // happen in the dark.
        pilot.Until("see him again", [&] { return !Fade::IsDark(*pilot.GetMover().GetCreature()); });
        EXPECT_EQ(pilot.GetMover().AnimId, Anim::Wait);
        EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.05f);
    }
}

TEST(Death, ForcedOutOfTheWayBackHeIsPutThereAllTheSame)
{
    Course course;
    PutChasm(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    RunInto(pilot, Ahead, State::TeleportFall);
    pilot.WaitFor(State::Checkpoint);
    // Torn out of the state that brings him back, before that has finished. He must be at the
    // start nevertheless.
    pilot.GetMover().ForceState(State::Wait);
    WaitForPlay(pilot);

    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), {}), 0.05f);
}
