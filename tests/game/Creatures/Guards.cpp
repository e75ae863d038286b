#include "Pieces/Guards.h"

#include "Animation/PlayAnim_K.h"
#include "Creatures/DorvauxMove.h"
#include "Creatures/GangAgent_G.h"
#include "Creatures/GuardAgent_G.h"
#include "Creatures/GuardMove_G.h"
#include "Creatures/Player_G.h"
#include "Creatures/WanderingPath_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Movement/PlayerMove_G.h"
#include "Pieces/Carriables.h"
#include "Progress/GameMgr_G.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Sneaking.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

/// The hero begins outside the ward, and the guards stand beyond its middle.
class Guards : public testing::Test {
protected:
    static constexpr Ward  Floor{ { -2, -0.1f, 0.7f }, { 2, 1.5f, 4 } };
    static constexpr Vec3f Post{ 0, 0, 3 }, InTheOpen{ 0, 0, 1.6f };

    Guards() { PutLawn(Barn); }

    /// One who has no head to turn, and so looks at the start for ever.
    Spot PutScarecrow(const Vec3f& place, float heading, const std::string& defines)
    {
        if (Barn.IsFirst("E_MALTSTER"))
            Barn.AddProp("E_MALTSTER", Shape().Use("PAINT").Cylinder(0.05f, 0.05f, 1));
        return Barn.Put("E_MALTSTER", place + K_UpAxis * 0.05f, heading).Define(defines);
    }

    Course Barn;
};

PlayerMove_G& HeroOf(const Pilot& pilot)
{
    return *pilot.GetMover().AsPlayerMove();
}

bool Plays(const AnimatedAgent_K& agent, Anim::Id anim)
{
    return agent.GetPlayAnim()->GetLayer(0).Anim == agent.GetAnim(anim);
}

/// The states of a guard that is a creature, as far as the pilot looks.
struct Observer {
    void Await(State state)
    {
        Watching.Until(
            "see " + Kind + " in " + std::string(GetStateInfo(state).Name), [&] { return !States.empty() && States.back() == state; }, 20,
            [&] { Look(); });
    }
    void Look()
    {
        const auto* const guard = Watching.Find(Kind) ? dynamic_cast<Creatures_G*>(Watching.Find(Kind)->AgentHdl.Get()) : nullptr;
        if (guard && (States.empty() || States.back() != guard->GetCreatureMover()->GetState()))
            States.push_back(guard->GetCreatureMover()->GetState());
    }

    Pilot&             Watching;
    std::string        Kind;
    std::vector<State> States{};
};

}  // namespace

TEST_F(Guards, TheMaltsterCatchesHimAndHeShakesFree)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    auto& maltster = GetAgent<GuardAgent_G>(pilot, "E_MALTSTER");
    pilot.WalkTo(InTheOpen);
    pilot.TakePicture("maltster-works");

    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0.6f; }, 15);
    EXPECT_TRUE(Plays(maltster, Anim::GuardReact0));
    pilot.TakePicture("maltster-sees");
    pilot.WaitFor(State::SeenByHuman);
    pilot.Wait(0.45f);
    pilot.TakePicture("maltster-grabs");
    pilot.Wait(0.6f);
    pilot.TakePicture("maltster-cowering");
    pilot.WaitFor(State::CaughtByHuman);
    pilot.Wait(0.5f);
    pilot.TakePicture("maltster-holds");
    EXPECT_GT(pilot.GetPosition().y, 0.6f);

    ShakeFree(pilot);
    EXPECT_GT(HeroOf(pilot).HumanImmunityTime, 0);
    pilot.WalkTo({ 0, 0, 0 });
    pilot.Until("see him back at work", [&] { return Plays(maltster, Anim::Default); });

    EXPECT_EQ(pilot.GetLifeLost(), 0);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 1.5f);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_F(Guards, HePassesWhileTheMaltsterLooksAway)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    pilot.WalkTo({ -0.8f, 0, 0.4f });

    WaitUntilUnwatched(pilot, "E_MALTSTER", { -0.8f, 0, 4.4f });
    SneakTo(pilot, { -0.8f, 0, 4.4f });

    EXPECT_FALSE(pilot.WasIn(State::SeenByHuman));
}

TEST_F(Guards, AWallAndAPailHideHim)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    PutBlock(Barn, { 0.4f, 0, 1.6f }, { 1.4f, 0.6f, 1.7f });
    PutCarriable(Barn, Carriable::Pail, { 0, 0, 0.4f });
    Pilot      pilot(Barn);
    const auto sitOutGaze = [&] {
        const auto staysUnseen = [&] { ASSERT_EQ(HeroOf(pilot).SightLevel, 0); };
        pilot.Until(
            "be looked at", [&] { return HeroOf(pilot).HasDangerWatchers(); }, 15, staysUnseen);
        pilot.TakePicture("maltster-looks-past");
        pilot.Until(
            "be overlooked", [&] { return !HeroOf(pilot).HasDangerWatchers(); }, 15, staysUnseen);
    };

    pilot.WalkTo({ 0.9f, 0, 0.4f });
    pilot.WalkTo({ 0.9f, 0, 1.45f });
    sitOutGaze();

    pilot.WalkTo({ 0.9f, 0, 0.4f });
    PickUp(pilot, "IT_PAIL");
    WaitUntilUnwatched(pilot, "E_MALTSTER", { -0.3f, 0, 1.5f });
    pilot.WalkTo({ -0.3f, 0, 1.5f });
    pilot.WaitFor(State::CarryHide);
    sitOutGaze();
}

TEST_F(Guards, OneWithoutEyesWatchesAsItsTextSays)
{
    constexpr struct {
        const char* Defines;
        float       Distance, Aside;
        bool        Sees, Catches;
    } cases[] = {
        { "", 1.9f, 0, true, true },           { "", 2.1f, 0, false, false },          { "", 1.5f, 0.5f, false, false },
        { "SEE_DIST 4", 3.5f, 0, true, true }, { "DONT_CATCH", 1.5f, 0, true, false }, { "KILLS 9", 5, 2, false, true },
    };
    for (int i = 0; const auto& each : cases) {
        const float bearing = static_cast<float>(i);
        const Vec3f place   = Quat::SetAxisAngle(bearing, K_UpAxis).RotateVec3(K_ForwardAxis) * each.Distance;
        PutScarecrow(place, bearing + K_Pi + each.Aside, each.Defines + std::string(";GUARDVALUEMIN 99;GUARDVALUEMAX 99"))
            .Named("Guard" + std::to_string(i++));
    }
    Pilot      pilot(Barn);
    const auto tell = [&](int guard, int message) {
        pilot.GetHero().SendMessage(message, GetAgent<GuardAgent_G>(pilot, "Guard" + std::to_string(guard)));
        pilot.Wait(0.3f);
    };
    for (int i = 0; i < std::ssize(cases); ++i)
        tell(i, MsgSuspendGuard);
    pilot.Wait(3);  // they found no player at their first look

    for (int i = 0; const auto& each : cases) {
        EXPECT_FALSE(HeroOf(pilot).HasDangerWatchers() || HeroOf(pilot).HasSightWatchers());
        tell(i, MsgResumeGuard);
        EXPECT_EQ(HeroOf(pilot).HasDangerWatchers(), each.Sees) << i;
        EXPECT_EQ(HeroOf(pilot).HasSightWatchers(), each.Catches) << i;
        tell(i++, MsgSuspendGuard);
    }
}

TEST_F(Guards, OneSwingTooFewCostsEnergyAndAtLastHisLife)
{
    PutScarecrow({ 0, 0, 1 }, K_Pi, "");
    Pilot pilot(Barn);
    pilot.WaitFor(State::CaughtByHuman);
    EXPECT_LT(pilot.GetDistanceTo("E_MALTSTER"), 1.1f);  // it has no hand

    for (int swing = 0; swing < static_cast<int>(HeroOf(pilot).GetParam(Tuning::EscapeSwings)); ++swing) {
        pilot.GetPad().SetStick(swing % 2 == 0 ? 1 : -1, 0);
        pilot.Wait(0.2f);
    }
    EXPECT_EQ(pilot.GetState(), State::CaughtByHuman);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
    pilot.Wait(HeroOf(pilot).GetParam(Tuning::CatchTime));
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    ScriptMgr().GameMgr->Options.Mode = Difficulty::Nightmare;
    pilot.WaitFor(State::Checkpoint, 30);
    EXPECT_EQ(HeroOf(pilot).DeathCause, Death::Human);
}

TEST_F(Guards, HeIsFreeWhenHisCatcherGoes)
{
    PutScarecrow({ 0, 0, 1 }, K_Pi, "");
    Pilot pilot(Barn);
    pilot.WaitFor(State::CaughtByHuman);

    pilot.GetHero().GetGame()->RemoveAgent(pilot.Find("E_MALTSTER")->AgentHdl);
    pilot.Command("CheckHandles");
    pilot.Wait(0.5f);

    EXPECT_FALSE(IsCaught(pilot));
    pilot.WalkTo({ 1, 0, 0 });
}

TEST_F(Guards, TheWatchGoesOnAfterAResetAndEndsWithTheLevel)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    pilot.GetHero().GetGame()->Reset();
    pilot.WaitForHero();
    pilot.WalkTo(InTheOpen);
    pilot.WaitFor(State::CaughtByHuman, 20);

    pilot.Command("PlayLevel COURSE");
    pilot.WaitForHero();
    pilot.WalkTo({ 0.5f, 0, 0 });

    EXPECT_EQ(GuardAgent_G::GetAll().GetCount(), 1);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 1.5f);
}

TEST_F(Guards, TheWatchmanTurnsToHimGivesUpAndCatchesHimNextTime)
{
    PutWatchman(Barn, { { 1.5f, 0, 2.2f }, { -1.5f, 0, 2.2f } }, Floor);
    Pilot    pilot(Barn);
    Observer watchman{ pilot, "E_WATCHMAN" };
    watchman.Await(State::StaticAction);
    watchman.Await(State::UTurnByCommand);
    pilot.Wait(2.5f);
    pilot.TakePicture("watchman-patrols");

    pilot.WalkTo({ 0.8f, 0, 0.5f });
    pilot.WalkTo({ 1.2f, 0, 1.0f });
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0; }, 30,
        [&] {
            pilot.SteerTo({ 0.6f, 0, 1.7f }, pilot.GetDistanceTo({ 0.6f, 0, 1.7f }) > 0.1f);
        });
    watchman.Await(State::SurprisedByAnimal);
    pilot.Steer({ 0, 0, -1 });
    watchman.Await(State::SurprisedByAnimalEnd);
    pilot.Steer({});
    EXPECT_THAT(watchman.States, testing::Contains(State::SurprisedByAnimalTurn));

    SneakTo(pilot, { 0, 0, 1.7f });
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0.7f; }, 30);
    pilot.TakePicture("watchman-sees");
    watchman.Await(State::SurprisedByAnimalCaught);
    pilot.WaitFor(State::CaughtByHuman);
    pilot.Wait(0.4f);
    pilot.TakePicture("watchman-holds");
    ShakeFree(pilot);
    EXPECT_FALSE(pilot.WasIn(State::ReleasedByDog));
    watchman.Await(State::SurprisedByAnimalCaughtEnd);
    watchman.Await(State::Run);
}

TEST_F(Guards, TheCollieFlingsHimAway)
{
    PutCollie(Barn, { { 0, 0, 3.5f }, { 0, 0, 2 } }, Floor);
    Pilot pilot(Barn);
    pilot.WalkTo({ 0, 0, 1 });
    pilot.TakePicture("collie-patrols");
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0.5f; }, 30);
    pilot.TakePicture("collie-sees");
    pilot.WaitFor(State::CaughtByHuman);
    pilot.Wait(0.4f);
    pilot.TakePicture("collie-holds");

    ShakeFree(pilot);

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::SeenByHuman, State::CaughtByHuman, State::ReleasedByDog, State::Wait));
    EXPECT_GT(pilot.GetDistanceTo("E_COLLIE"), 1.2f);
}

TEST_F(Guards, TheThrowerHitsOnlyWhoStaysInHisSight)
{
    PutClodThrower(Barn, Post, K_Pi, Floor);
    Pilot    pilot(Barn);
    Observer thrower{ pilot, "E_THROWER" };
    pilot.SteerTo({ 0, 0, 1 });
    thrower.Await(State::SurpriseThrowingGuard);
    pilot.Steer({});
    thrower.Await(State::PrepareThrowingGuard);
    pilot.Wait(0.4f);
    pilot.TakePicture("thrower-winds-up");
    thrower.Await(State::ShootThrowingGuard);
    pilot.Wait(0.4f);
    pilot.TakePicture("thrower-throws");
    thrower.Await(State::TauntThrowingGuard);
    pilot.Wait(0.5f);
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    pilot.WalkTo({ 0, 0, 0 });
    pilot.Until("be forgotten", [&] { return !HeroOf(pilot).IsBeingWatched(); });
    thrower.Await(State::Wait);

    // A clod can't be outrun, but the wind-up can.
    pilot.SteerTo({ 0, 0, 1 });
    thrower.Await(State::SurpriseThrowingGuard);
    pilot.Steer({});
    thrower.Await(State::PrepareThrowingGuard);
    pilot.WalkTo({ 0, 0, 0 });
    thrower.Await(State::Wait);
    pilot.Wait(1);
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    EXPECT_FALSE(pilot.WasIn(State::SeenByHuman));
}

TEST_F(Guards, DroversIdleUntilTheyAreRoused)
{
    for (int i = 0; i < 3; ++i)
        PutDrover(Barn, { static_cast<float>(i - 1), 0, 2 }, K_Pi, i);
    Pilot      pilot(Barn);
    auto&      drover = GetAgent<GangAgent_G>(pilot, "E_DROVER1");
    const auto idles  = [&] { return Plays(drover, Anim::GangIdle0) || Plays(drover, Anim::GangIdle1) || Plays(drover, Anim::GangIdle2); };
    pilot.Until(
        "see him drink", [&] { return Plays(drover, Anim::GangIdle1); }, 90);
    pilot.Wait(1.5f);
    pilot.TakePicture("drovers-idle");

    for (GangAgent_G* each : GangAgent_G::GetAll())
        each->SendMessage(MsgMissionStarts, *each);
    pilot.Wait(0.5f);
    pilot.TakePicture("drovers-roused");
    EXPECT_TRUE(Plays(drover, Anim::GangAgitated0) || Plays(drover, Anim::GangAgitated1));
    pilot.Until("see him calm down", idles, 3);

    pilot.GetHero().GetGame()->Reset();
    pilot.Wait(0.5f);
    EXPECT_TRUE(idles());
}

TEST_F(Guards, SplinesTellWhereToWander)
{
    const std::vector<Vec3f> way = { { 0, 0, 2 }, { 1, 0, 2 } };
    Barn.PutSpline(way).Named("LANE").Define("WAIT 9;WANDERING;START;ANIM 1;END;wait 2;SPLINE PATH 0.5;SPLINE LANE;SPLINE NOWHERE");
    Barn.PutSpline(way).Named("PATH").Define("START;WAIT 1");
    Pilot            pilot(Barn);
    WanderingPath_G& paths = *ScriptMgr().WanderingPaths.Get();

    ASSERT_EQ(paths.GetSteps().size(), 1u);
    const WanderingStep& lane = paths.GetSteps()[0];
    EXPECT_EQ(std::tuple(lane.Start.Action, lane.Start.Wait, lane.End.Action, lane.End.Wait), std::tuple(1, 0.0f, -1, 2.0f));
    ASSERT_EQ(lane.End.Next.size(), 3u);
    EXPECT_EQ(lane.End.Next[0].Spline.Get(), pilot.Find("PATH"));
    EXPECT_EQ(lane.End.Next[1].Weight, 0.25f);
    EXPECT_TRUE(pilot.HasPrinted("Spline Wandering : Wait sans START ni END"));
    EXPECT_TRUE(pilot.HasPrinted("no node is named NOWHERE"));

    paths.ScanNodes(*pilot.Find("LANE"), true);
    EXPECT_THAT(paths.GetSteps(), IsEmpty());
}

TEST_F(Guards, TheCompanionComesOutOfTheCameraAndFadesAway)
{
    Pilot pilot(Barn);
    WaitForPlay(pilot);
    DorvauxMove& wisp   = *ScriptMgr().GetDorvauxMove();
    const auto   isSeen = [&] { return !wisp.GetNode()->Flags.Has(NodeFlag::OutOfWorld); };
    EXPECT_FALSE(isSeen());

    wisp.ShowFor(2);
    pilot.RunFrame();
    EXPECT_LT(Vec3f::Distance(wisp.GetPosition(), pilot.GetEye()), 0.05f);
    pilot.Wait(1.1f);
    pilot.TakePicture("wisp");
    pilot.Wait(0.7f);
    EXPECT_NEAR(pilot.GetDistanceTo(wisp.GetPosition()), 0.15f, 0.03f);
    pilot.Wait(0.9f);
    EXPECT_TRUE(isSeen());
    pilot.Wait(0.5f);
    EXPECT_FALSE(isSeen());
}
