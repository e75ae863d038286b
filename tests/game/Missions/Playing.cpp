// Each type of mission from its start to its end, undisturbed and disturbed.

#include "game/Playing.h"
#include "Pieces/KitchenMissions.h"
#include "Pieces/Rides.h"
#include "game/Pilot/Mishaps.h"

namespace {

constexpr Vec3f Ring{ 0, 0, 1 }, First{ 0, 0, 2.2f }, Second{ 1, 0, 2.8f }, Third{ 1, 0, 4 }, Last{ 0, 0, 5 };

struct Scenario {
    const char* Type;
    void (*Put)(Course& course);
    std::vector<Goal> Way;
    int               Successes = 1;  ///< with those of its parts

    std::string GetMission() const { return std::string("MISSION_") + Type + "1"; }
};

void PrintTo(const Scenario& scenario, std::ostream* stream)
{
    *stream << scenario.Type;
}

void PutTwoErrands(Course& course)
{
    const Spot both = PutErrands(course, Ring);
    PutErrand(both, { 3, 0, 0 }, Errand::Reach, Second - Ring, { .Number = 1, .IsPart = true });
    PutErrand(both, { 4, 0, 0 }, Errand::Reach, Last - Ring, { .Number = 2, .IsPart = true });
}

void PutTrial(Course& course)
{
    const Spot soup = PutErrand(course, First, Errand::Reach, Second, { .Number = 1, .IsPart = true }).Mission;
    const Spot cake = PutErrand(course, Third, Errand::Reach, Last, { .Number = 2, .IsPart = true }).Mission;
    PutKitchenTrial(course, Ring, { soup, cake });
}

const Scenario Scenarios[] = {
    { "COLLECT",
      [](Course& course) {
          PutStarHunt(course, { First, Second, Third });
      },
      { First, Second, Third } },
    { "COLONY",
      [](Course& course) {
          PutColony(course, { -1, 0, 2 }, { First, Second, Third });
      },
      { First, Second, Third } },
    { "TUTORIAL",
      [](Course& course) {
          PutHarvest(course, Ring, Find::Apple, { First, Second, Third }, Last);
      },
      { First, Second, Third, Last } },
    { "COLLECTTRIGGER",
      [](Course& course) {
          PutSweep(course, Ring, Find::Pane, { First, Second, Third });
      },
      { First, Second, Third } },
    { "GOTO",
      [](Course& course) {
          PutCairnTour(course, Ring, { Third + Vec3f{ 0.22f, 0, 0 }, First + Vec3f{ -0.22f, 0, 0 } });
      },
      { First, Third } },
    { "TIMECOUNT",
      [](Course& course) {
          PutLap(course, Ring, { Second, Last });
      },
      { Second, Last } },
    { "SWITCH", [](Course& course) { PutErrand(course, Ring, Errand::Reach, Second); }, { Second } },
    { "CONTAINER", PutTwoErrands, { Second, Last }, 3 },
    { "GLISSADE",
      [](Course& course) {
          PutGlide(course, Ring, { First, Third, Last });
      },
      { Third, Last } },
    { "RAFT",
      [](Course& course) {
          PutRaftRide(course, Ring, { First, Third, Last });
      },
      { Third, Last } },
    { "DREAM",
      [](Course& course) {
          PutDream(course, { First, Third, Last });
      },
      { Third, Last } },
    { "CHASE",
      [](Course& course) {
          PutChase(course, Ring, { { First, { 0, 0, 4 } }, { { 0, 0, 4 }, { 0, 0, 7 } } });
      },
      { { 0, 0, 7 } } },
    { "MORVENTIMAKING", PutTrial, { First, Second, Third, Last }, 3 },
};

struct EachMission : testing::TestWithParam<Scenario> {
    EachMission()
    {
        PutLawn(Ground, 12);
        GetParam().Put(Ground);
    }

    /// From the level's start on, for so long.
    void PlayAWhile(Pilot& pilot, float seconds) const
    {
        std::vector<Goal> way = GetParam().Way;
        way.insert(way.begin(), Ring);
        Route       route(way);
        const float end       = pilot.GetTime() + seconds;
        const auto  hasResult = [&] { return GetRecord(Mission).IsWon() && GetDialog(); };
        pilot.Until(
            "play a while", [&] { return pilot.GetTime() > end || hasResult(); }, seconds + 1,
            [&] {
                if (GetRecord(Mission).IsStarted() && Vec3f::Distance(pilot.GetPosition(), Ring) > 1 && way.size() > GetParam().Way.size())
                    route = Route(way = GetParam().Way);  // it has put him elsewhere
                route.Step(pilot);
            });
        pilot.GetPad().Rest();
    }

    Course            Ground;
    const std::string Mission = GetParam().GetMission();
};

}  // namespace

TEST_P(EachMission, IsStartedAndWonOnce)
{
    Pilot pilot(Ground);
    pilot.Wait(0.5f);
    pilot.TakePicture(Mission + "_before");
    BeginMission(pilot, Mission);
    pilot.TakePicture(Mission + "_running");
    EXPECT_FALSE(GetRecord(Mission).IsWon());

    WinMission(pilot, Mission, GetParam().Way);
    pilot.Wait(1);
    pilot.TakePicture(Mission + "_won");

    EXPECT_TRUE(HasControl(pilot));
    EXPECT_TRUE(GetRecord(Mission).IsWon());
    EXPECT_EQ(GetRecord(Mission).PlayCount, 1);
    EXPECT_EQ(CountPrinted("Mission Success"), GetParam().Successes);
    EXPECT_EQ(CountPrinted("Mission Failure"), 0);
}

TEST_P(EachMission, GivesTheGameBackWhateverComesBetween)
{
    for (int seed = 0; seed < CountMishapRounds(); ++seed) {
        std::mt19937 dice(K_NameCrc(Mission) + static_cast<uint32_t>(seed));
        Course       course;
        PutLawn(course, 12);
        GetParam().Put(course);
        Pilot pilot(course);
        for (const auto disturb : { Pause, StrikeDead, QuitAndComeBack, StrikeDead, QuitAndComeBack }) {
            const float moment = std::uniform_real_distribution(0.0f, 5.0f)(dice);
            SCOPED_TRACE("seed " + std::to_string(seed) + ", after " + std::to_string(moment) + " s");
            PlayAWhile(pilot, moment);
            disturb(pilot);
            ASSERT_TRUE(HasControl(pilot));
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, EachMission, testing::ValuesIn(Scenarios), [](const auto& scenario) { return scenario.param.Type; });
