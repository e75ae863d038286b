// Each type of mission from its start to its end, undisturbed and disturbed.

#include "game/Playing.h"
#include "Flow/Calm.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Pieces/DeathStage.h"
#include "Pieces/KitchenMissions.h"
#include "Pieces/Rides.h"
#include "Vocabulary/Texts.h"
#include "game/Missions/Staging.h"
#include "game/Pilot/Mishaps.h"
#include "game/Pilot/Wishes.h"

namespace {

// Plays a mission of each scenario through once undisturbed, noting how long it takes and when the
// console's queue changes, then plays it again for each mishap, which strikes at a drawn moment. A
// scenario supplies the layout of its level and the goals to walk; the player owns the level, the
// pilot and the records that tell how far the mission has come. Each game has to be begun anew
// before it is played, since times and printed lines are counted from there. Afterwards the wins
// are counted and the hero must be free to move.
constexpr Vec3f Bell{ -1, 0, 2 }, StageEnd{ 0, 0, 4 }, Escape{ 0, 0, 7 };

struct Scenario {
    // Also the name of the test and the seed of its random moments, so a variation such as
    // InAnotherLevel needs its own name and states its mission in Type.
    const char* Name;
    void (*Put)(Course& course, const Terms& terms);
    // Walked only once the mission has started; the way to the ring before that is not part of it.
    std::vector<Goal> Way;
    int               Successes        = 1;        ///< with those of its parts
    // Builds the name of the record to watch: SWITCH gives MISSION_SWITCH1.
    const char*       Type             = Name;     ///< of its mission
    const char*       LastPart         = nullptr;  ///< of one that has no result of its own
    // Fills the level named OTHER, for scenarios whose defines lead there.
    void (*PutElsewhere)(Level& level) = nullptr;
};

// googletest finds this by argument-dependent lookup when it prints a parameter; without it, a
// failure would show the raw bytes of the struct.
void PrintTo(const Scenario& scenario, std::ostream* stream)
{
    *stream << scenario.Name;
}

/// Two errands as parts of another mission.
std::vector<Spot> PutParts(Spot in, const Vec3f& origin = {})
{
    // The goals are given relative to the spot that holds the parts: inside errands standing at
    // Ring, the first goal becomes First - Ring. Directly in the course the origin is zero and
    // they stay as they are.
    return { PutErrand(in, First - origin, Errand::Reach, Second - origin, { .Number = 1, .IsPart = true }).Mission,
             PutErrand(in, Third - origin, Errand::Reach, Last - origin, { .Number = 2, .IsPart = true }).Mission };
}

void PutErrandWith(Course& course, Terms terms, const std::string& defines)
{
    // The terms are a copy, so the addition stays with this errand. Whatever cut-scene defines
    // came with them are kept in front.
    terms.Defines += ";" + defines;
    PutErrand(course, Ring, Errand::Reach, Second, terms);
}

/// It stands in for the first errand of the course, and leads back there.
void PutErrandOfTheCourse(Level& other)
{
    // The mission named here as origin is the record that a scenario of type SWITCH is watched by.
    const char* const defines = "ORIGINMISSION COURSE MISSION_SWITCH1;AUTOSTART;DONTINCREASENBTIMEPLAYED;ORIGINLEVEL COURSE P_PAKO";
    PutErrand(other, Ring, Errand::Reach, Second, { .Defines = defines, .IsPart = true });
}

// clang-format off
const Scenario Scenarios[] = {
    { "COLLECT", [](Course& course, const Terms& terms) { PutStarHunt(course, { First, Second, Third }, terms); },
      { First, Second, Third } },
    { "COLONY", [](Course& course, const Terms& terms) { PutColony(course, Bell, { First, Second, Third }, terms); },
      { First, Second, Third } },
    { "TUTORIAL", [](Course& course, const Terms& terms) { PutHarvest(course, Ring, Find::Apple, { First, Second, Third }, Last, terms); },
      { First, Second, Third, Last } },
    { "COLLECTTRIGGER", [](Course& course, const Terms& terms) { PutSweep(course, Ring, Find::Pane, { First, Second, Third }, terms); },
      { First, Second, Third } },
    { "GOTO", [](Course& course, const Terms& terms) {
          // The places of the tour lie 0.22 along x from the goals he walks to, and are listed in
          // the reverse order of his way.
          constexpr Vec3f aside{ 0.22f, 0, 0 };
          PutCairnTour(course, Ring, { Third + aside, First - aside }, terms); },
      { First, Third } },
    { "TIMECOUNT", [](Course& course, const Terms& terms) { PutLap(course, Ring, { Second, Last }, terms); },
      { Second, Last } },
    { "SWITCH", [](Course& course, const Terms& terms) { PutErrand(course, Ring, Errand::Reach, Second, terms); },
      { First, Second } },
    { "CONTAINER", [](Course& course, const Terms& terms) { PutParts(PutErrands(course, Ring, terms), Ring); },
      { Second, Last }, 3 },
    { "GLISSADE", [](Course& course, const Terms& terms) { PutGlide(course, Ring, { First, Third, Last }, terms); },
      { Third, Last } },
    { "RAFT", [](Course& course, const Terms& terms) { PutRaftRide(course, Ring, { First, Third, Last }, terms); },
      { Third, Last } },
    { "DREAM", [](Course& course, const Terms& terms) { PutDream(course, { First, Third, Last }, terms); },
      { Third, Last } },
    { "CHASE", [](Course& course, const Terms& terms) { PutChase(course, Ring, { { First, StageEnd }, { StageEnd, Escape } }, terms); },
      { Escape } },
    { "COOKINGMORVENTI", [](Course& course, const Terms& terms) {
          PutParts(PutKitchenRush(course, Ring, { "ICON_SOUP", "ICON_CAKE" }, terms), Ring); },
      { First, Second, Third, Last }, 6 },
    { "MORVENTIMAKING", [](Course& course, const Terms& terms) { PutKitchenTrial(course, Ring, PutParts(course), terms); },
      { First, Second, Third, Last }, 3 },
    { "PREMORVENTIMAKING", [](Course& course, const Terms& terms) { PutKitchenLessons(course, Ring, Bell, PutParts(course), terms); },
      { Bell, First, Second, Bell, Third, Last }, 2, "PREMORVENTIMAKING", "MISSION_SWITCH2" },
    { "CHECK", [](Course& course, const Terms& terms) { PutCheck(course, Ring, { 1, 1, 0.3f }, 1, terms.Defines); },
      { First }, 0 },
    { "AsAnotherCharacter", [](Course& course, const Terms& terms) {
          PutErrandWith(course, terms, "CHANGEPERSO P_VESK_M;ORIGINLEVEL COURSE P_PAKO"); },
      { First, Second }, 1, "SWITCH" },
    { "InAnotherLevel", [](Course& course, const Terms& terms) { PutErrandWith(course, terms, "CHANGELEVEL OTHER"); },
      { First, Second }, 1, "SWITCH", nullptr, PutErrandOfTheCourse },
    { "WithAPartInAnotherLevel", [](Course& course, const Terms& terms) {
          // The errands must exist first, because the parts are put into them. Their spots come
          // back, so that only the first part is sent to the other level.
          const std::vector<Spot> parts = PutParts(PutErrands(course, Ring, terms), Ring);
          parts[0].Define("CHANGELEVEL OTHER"); },
      { Second, Last }, 3, "CONTAINER", nullptr, PutErrandOfTheCourse },
    { "WithADishInAnotherLevel", [](Course& course, const Terms& terms) {
          const std::vector<Spot> dishes = PutParts(course);
          // Here the dishes come before the trial, which takes them as an argument, so the define
          // is added in between.
          dishes[0].Define("CHANGELEVEL OTHER");
          PutKitchenTrial(course, Ring, dishes, terms); },
      { First, Second, Third, Last }, 3, "MORVENTIMAKING", nullptr, PutErrandOfTheCourse },
};
// clang-format on

/// A scenario in its level, played again and again.
class MissionPlayer {
public:
    /// Told: with a cut-scene at its start, one before its result and one after.
    MissionPlayer(const Scenario& scenario, bool isTold) : Plan(scenario)
    {
        PutLawn(Ground, 12);
        PutDeathStage(Ground);
        // The scenes are there in both cases; only the defines below decide whether the mission
        // plays them.
        for (const char* scene : { "OPENING", "CHEER", "FAREWELL" })
            AddShortScene(Ground, scene);
        Plan.Put(Ground, { .Defines = isTold ? "RTCSTART OPENING;RTCBEFORECLOSE CHEER;RTCAFTERCLOSE FAREWELL" : "" });

        // The pilot is made only once the ground is filled, hence the optional. The records and
        // the other level come after it.
        Hands.emplace(Ground);
        Record = &GetRecord(std::string("MISSION_") + Plan.Type + "1");
        // A mission without a result of its own is over when its last part is won, so that record
        // is watched for the end.
        Ending = Plan.LastPart ? &GetRecord(Plan.LastPart) : Record;
        if (Plan.PutElsewhere)
            AddLevel(*Hands, "OTHER", Plan.PutElsewhere);
    }

    Pilot&               GetPilot() { return *Hands; }
    const MissionRecord& GetMission() const { return *Record; }
    float                GetTime() const { return Hands->GetTime() - Begun; }
    // Counts from the marker that BeginNewGame prints, so wins of earlier games with the same
    // player do not add up.
    int                  Count(std::string_view line) const { return CountPrinted(line, NewGame); }

    void BeginNewGame()
    {
        WaitForControl(*Hands);
        ScriptMgr().ResetProgress();
        Hands->Command("PlayLevel COURSE P_PAKO");
        // A player alone is not enough: the console must also have let go of its hold for loading.
        Hands->Until("load the level", [] { return ScriptMgr().GetPlayer() && !gData.Cons->IsHeldBy(ConsoleHold::Load); });
        // Marker and clock are set after loading, so neither lines nor time from the load count
        // towards the game.
        Console_K::Print(NewGame);
        Begun   = Hands->GetTime();
        Way     = Route({});
        Arrived = 0;
    }

    void PlayUntil(float time)
    {
        Play([&] { return GetTime() >= time; });
    }

    /// ... and on, until all that follows the win is over. Answers the times at which the console's queue moved.
    std::vector<float> PlayToTheEnd()
    {
        std::vector<float> changes;
        // Compares the count of pending commands with that of the previous call, starting from 0.
        // Counts of 0, 2, 2, 1, 0 give three times: at the 2, at the 1 and at the last 0.
        Play([&, pending = 0]() mutable {
            if (std::exchange(pending, gData.Cons->GetPendingCommandCount()) != gData.Cons->GetPendingCommandCount())
                changes.push_back(GetTime());
            return Ending->IsWon() && CanHeActNow();
        });
        return changes;
    }

private:
    static constexpr char NewGame[] = "A new game";

    void Play(const Pilot::Condition& isEnough)
    {
        constexpr float patience = 90;
        Hands->Until("play on", isEnough, patience, [&] { Step(); });
        // Lets go of what the last step held, so that it does not run on into the mishap that
        // follows.
        Hands->GetPad().Rest();
    }

    /// Through the ring until it starts, then along its way, again and again; from the beginning when he was put elsewhere.
    void Step()
    {
        // Starting 0.6 before the ring makes him walk into it afresh, even if he already stands in
        // it.
        constexpr Vec3f beforeRing = Ring - K_ForwardAxis * 0.6f;
        constexpr float leap = 0.3f, patience = 1.5f;

        // Both returns for dialogs leave Place and WasStarted untouched, so a start or a move
        // during the dialog is still noticed by the first step after it.
        if (GetDialogName() == "YESNO")  // to begin?
            return Choose(*Hands, "Yes");
        if (GetDialog() && GetDialog()->GetButtons().size() > 1)
            return Hands->Press(Key::B);
        // While there is no hero the last place stands in, so his absence is no leap; his return
        // is measured against where he was last seen.
        const Vec3f place = Hands->HasHero() ? Hands->GetPosition() : Place;
        if (!Way.IsDone())
            Arrived = GetTime();
        // If his way ended at 4 s and nothing has started, he stands still until 5.5 s before he
        // tries the ring again.
        const bool isAsking = !WasStarted && GetTime() - Arrived < patience;  // some rings ask only who stops there
        // A win comes first and leaves him without a way, so he does not walk into the ring again.
        // Otherwise a new way is chosen when the old one is done, when the mission started or
        // stopped, or when he moved more than 0.3 between two steps. A mission lost halfway thus
        // sends him back to the ring.
        if (Ending->IsWon())
            Way = Route({});
        else if ((Way.IsDone() && !isAsking) || Record->IsStarted() != WasStarted || Vec3f::Distance(place, Place) > leap)
            Way = Route(Record->IsStarted() ? Plan.Way : std::vector<Goal>{ beforeRing, Ring });
        // Updated only after the comparisons above, which need the values of the previous step.
        Place      = place;
        WasStarted = Record->IsStarted();
        Way.Step(*Hands);
    }

    // Held by reference, so the scenario must outlive the player.
    const Scenario&      Plan;
    // Declared before the pilot, so that it is destroyed after him.
    Course               Ground;
    std::optional<Pilot> Hands;
    const MissionRecord *Record, *Ending;

    Route Way{ {} };
    Vec3f Place;
    bool  WasStarted = false;
    float Begun      = 0;
    float Arrived    = 0;  ///< where his way ends
};

void SkipWhatComes(Pilot& pilot)
{
    // Pressed whether or not a scene or dialog is showing.
    constexpr int presses = 20;
    for (int i = 0; i < presses; ++i)
        pilot.Press(Key::A);
}

void ResetTheLevel(Pilot& pilot)
{
    WaitForControl(pilot);
    pilot.Command("ResetGame 1");
}

/// If there is something to lose.
void LoseAndTryAgain(Pilot& pilot)
{
    WaitForControl(pilot);
    // Asked only once he has control, as the wait may change which mission is on top. Without one
    // that is started, can be retried and is no collecting mission, nothing happens and the game
    // simply goes on.
    const MissionTemplate_G* const mission = MissionManager_G::Get().GetTopMission();
    if (!mission || !mission->IsStarted() || !mission->CanRetry() || mission->IsCollectMission())
        return;
    pilot.Command("LoseCurrentMission");
    AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain);
}

constexpr struct Mishap {
    const char* Name;
    void (*Happen)(Pilot& pilot);
    // Such a mishap can raise the count of successes: a CONTAINER with one part won before the
    // retry may print four instead of three. The exact count is therefore not required after it.
    bool BeginsAnew = false;  ///< what was won is to be won again
} Mishaps[] = { { "pause", Pause },         { "death", StrikeDead },           { "skip", SkipWhatComes }, { "quit", QuitAndComeBack, true },
                { "reset", ResetTheLevel }, { "retry", LoseAndTryAgain, true } };

void Disturb(const Scenario& scenario, bool isTold)
{
    MissionPlayer player(scenario, isTold);
    player.BeginNewGame();
    // This undisturbed game gives the measure for all the others: its length bounds the random
    // moments, and its queue changes are the hand-overs to aim at.
    const std::vector<float> changes  = player.PlayToTheEnd();
    const float              duration = player.GetTime();
    ASSERT_TRUE(HasControl(player.GetPilot()));
    // The comparison yields 0 or 1: a mission with successes is counted as played once, CHECK not
    // at all.
    EXPECT_EQ(player.GetMission().PlayCount, scenario.Successes > 0);
    EXPECT_EQ(player.Count("Mission Success"), scenario.Successes);
    EXPECT_EQ(player.Count("Mission Failure"), 0);

    // Seeded from the name and the kind of telling, so a failure comes back at the same moments in
    // the next run, while the two tests of a scenario draw differently.
    std::mt19937 dice(K_NameCrc(scenario.Name) + isTold);
    const auto   between = [&](float from, float to) { return std::uniform_real_distribution(from, to)(dice); };
    // With no rounds wished for, only the undisturbed game is tested.
    for (int round = 0; round < GetWishedRounds(); ++round) {
        for (const Mishap& mishap : Mishaps) {
            // Half of them fall where one step of the flow hands over to the next.
            const float handOver = changes[dice() % changes.size()];
            // A hand-over at 5.2 s gives a moment between 4.9 and 5.2 s. One at 0.1 s may give a
            // negative moment, which has already passed when the game begins.
            const float moment   = dice() % 2 == 0 ? between(0, duration) : between(handOver - 0.3f, handOver);
            SCOPED_TRACE(testing::Message() << "round " << round << ": " << mishap.Name << " after " << moment << " s");
            player.BeginNewGame();
            try {
                player.PlayUntil(moment);
                mishap.Happen(player.GetPilot());
                WaitForControl(player.GetPilot());
                player.PlayToTheEnd();
                EXPECT_TRUE(mishap.BeginsAnew || player.Count("Mission Success") == scenario.Successes);
                EXPECT_TRUE(HasControl(player.GetPilot()));
            } catch (const std::runtime_error& givenUp) {
                // Also leaves Disturb, so after a game that got stuck no further mishaps are
                // tried.
                FAIL() << givenUp.what();
            }
        }
    }
}

using EachMission = testing::TestWithParam<Scenario>;

}  // namespace

TEST_P(EachMission, IsWonOnceWhateverComesBetween)
{
    Disturb(GetParam(), false);
}

TEST_P(EachMission, IsWonOnceWhateverComesBetweenItsCutScenes)
{
    Disturb(GetParam(), true);
}

// The scenario's name becomes the last part of the test's name, so it must be unique and consist
// of letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, EachMission, testing::ValuesIn(Scenarios), [](const auto& scenario) { return scenario.param.Name; });
