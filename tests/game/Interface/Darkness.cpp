// The picture goes dark once for each thing that asks for it, and comes back once.

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Missions/MissionManager_G.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Hazards.h"
#include "Pieces/KitchenGames.h"
#include "Pieces/Rides.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "game/Missions/Staging.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Kitchen.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Mishaps.h"
#include "game/Pilot/Scenes.h"

namespace {

// Where the errands below send him when they change his place; the start point made there is
// called AWAY.
constexpr Vec3f Away{ -2, 0, 4 };

/// Notes when the picture goes, and when it is back.
class Spectator : public Pilot {
public:
    using Pilot::Pilot;

    // Begin and End are times of the pilot's clock; Darkest is the highest cover reached, where 1
    // hides the picture completely.
    struct Dip {
        float Begin, Darkest, End;
    };
    const std::vector<Dip>& GetDips() const { return Dips; }
    /// For how many frames there was a level to be seen without a hero.
    int  GetEmptyFrames() const { return EmptyFrames; }
    // Cover and Rises are kept: a fade that is under way goes on as the old one and is not noted
    // as a new dip.
    void Forget()
    {
        Dips.clear();
        EmptyFrames = 0;
    }

private:
    // Compares the cover with that of the frame before. A dip begins when the cover grows and was
    // not growing already; standing still does not end the growth, falling does. So 0, 0.5, 1, 1,
    // 0.5, 0 is one dip, while 0, 0.5, 1, 0.5, 1, 0 makes two, because the picture went dark again
    // before it was back.
    void AfterFrame() override
    {
        Pilot::AfterFrame();
        const float cover  = ScriptMgr().Hud->GetFadeCover();
        const float before = std::exchange(Cover, cover);
        // A frame is empty if nothing excuses the missing hero: the cover is not full, no loading
        // screen is up, no scene is playing, yet there is a game.
        EmptyFrames += cover < 1 && !ScriptMgr().LoadingScreen->IsActive() && ScriptMgr().GetFirstGame() && !GetScene() && !HasHero();
        if (cover > before && !std::exchange(Rises, true))
            Dips.push_back({ GetTime(), cover, GetTime() });
        Rises &= cover >= before;
        if (Dips.empty())
            return;
        Dips.back().Darkest = std::max(Dips.back().Darkest, cover);
        // Moves on as long as the frame before was covered, so the first clear frame is the end,
        // and later clear frames leave it alone.
        if (before > 0)
            Dips.back().End = GetTime();
    }

    std::vector<Dip> Dips;
    float            Cover       = 0;
    bool             Rises       = false;
    int              EmptyFrames = 0;
};

void PrintTo(const Spectator::Dip& dip, std::ostream* stream)
{
    *stream << dip.Begin << " to " << dip.End << " s (" << dip.Darkest << ")";
}

// Put builds the course before there is a pilot, Happen then brings the event about. Plain
// pointers are enough, as the lambdas in the table capture nothing.
struct Event {
    const char* Name;
    void (*Put)(Course& course);
    void (*Happen)(Pilot& pilot);
    size_t Dips    = 1;
    float  Longest = 1;  ///< seconds without a picture
};

void PrintTo(const Event& event, std::ostream* stream)
{
    *stream << event.Name;
}

// The scene and the second start point are there even if the defines do not use them, so that
// events built with this differ in nothing but their defines.
void PutErrandWith(Course& course, const std::string& defines)
{
    AddShortScene(course, "OPENING");
    PutErrand(course, Ring, Errand::Reach, Second, { .Defines = defines, .Text = -1 });
    course.StartAt(Away, 0, "AWAY");
}

void WinErrand(Pilot& pilot)
{
    WinMission(pilot, "MISSION_SWITCH1", { Ring, Second });
}

void PutKillingPit(Course& course)
{
    PutPit(course, Ring, { 0.5f, 0.5f, 0.5f }, "DROWN");
    PutDeathStage(course);
}

// Rows that leave out the last values expect one dip of less than a second. Two dips belong
// together with two reasons to go dark: a scene followed by another place gives 2, where each of
// them alone gives 1.
const Event Events[] = {
    { "AText", [](Course& course) { PutErrand(course, Ring, Errand::Reach, Second); },
      [](Pilot& pilot) { BeginMission(pilot, "MISSION_SWITCH1"); }, 0 },
    { "AMissionsResult", [](Course& course) { PutErrandWith(course, ""); }, WinErrand, 0 },
    { "AnotherPlace", [](Course& course) { PutErrandWith(course, "DUMMYEND Plot1_AWAY"); }, WinErrand },
    { "ASceneBefore", [](Course& course) { PutErrandWith(course, "RTCSTART OPENING"); }, WinErrand, 0 },
    { "ASceneAfter", [](Course& course) { PutErrandWith(course, "RTCBEFORECLOSE OPENING"); }, WinErrand },
    { "ASceneAndAnotherPlace", [](Course& course) { PutErrandWith(course, "RTCBEFORECLOSE OPENING;DUMMYEND Plot1_AWAY"); }, WinErrand, 2 },
    { "AnotherCharacter", [](Course& course) { PutErrandWith(course, "CHANGEPERSO P_VESK_M;ORIGINLEVEL COURSE P_PAKO AWAY"); }, WinErrand,
      2 },
    { "AKitchenGame",
      [](Course& course) {
          PutSoupChoice(course, { .Table = { 0, 0, 2 } }, {});
      },
      [](Pilot& pilot) { PlayMiniGame(pilot, "MISSION_COOKINGSOUPYESNO1"); }, 2, 0.8f },
    { "AStartPoint", [](Course& course) { PutErrandWith(course, "DESTINATIONLEVEL COURSE P_PAKO AWAY"); }, WinErrand },
    { "ALevelBehindItsLoadingPage", [](Course&) {}, [](Pilot& pilot) { pilot.Command("PlayLevel COURSE P_PAKO"); }, 0 },
    { "AFall",
      [](Course& course) {
          PutPit(course, Ring, { 0.5f, 0.5f, 0.5f }, "FALL");
      },
      [](Pilot& pilot) { Follow(pilot, { Ring }, [&] { return pilot.WasIn(State::TeleportFall); }); }, 1, 1.1f },
    { "ADeath", PutKillingPit,
      [](Pilot& pilot) {
          // With a single life left the pit ends in a death and not just in a return, which is why
          // a second dip is expected.
          ScriptMgr().Life.Life= 1;
          Follow(pilot, { Ring }, [&] { return pilot.WasIn(State::TeleportFall); });
      },
      2, 1.3f },
    { "AChase",
      [](Course& course) {
          PutChase(course, Ring, { { First, Last } });
          PutDeathStage(course);
      },
      [](Pilot& pilot) { BeginMission(pilot, "MISSION_CHASE1"); } },
    { "ACatchInAChase",
      [](Course& course) {
          PutChase(course, Ring, { { First, Last } });
      },
      [](Pilot& pilot) {
          BeginMission(pilot, "MISSION_CHASE1");
          // Starting the chase is not enough here: he stands until he is caught, which may take a
          // while.
          pilot.WaitFor(State::TeleportFall, 30);
      },
      2, 1.1f },
};

using EachDarkness = testing::TestWithParam<Event>;

}  // namespace

// The fade that opens the level is over once he has control, and is forgotten before the event, so
// just the event's own dips are counted. Happen may return in the middle of things; the second
// wait, of up to 40 s, sees them through to the end.
TEST_P(EachDarkness, ComesOnceAndGoes)
{
    const Event& event = GetParam();
    Course       course;
    PutLawn(course);
    event.Put(course);
    Spectator pilot(course);
    WaitForControl(pilot);
    pilot.Forget();

    event.Happen(pilot);
    WaitForControl(pilot, 40);

    EXPECT_EQ(pilot.GetEmptyFrames(), 0);
    EXPECT_THAT(pilot.GetDips(), testing::SizeIs(event.Dips));
    for (const Spectator::Dip& dip : pilot.GetDips())
        EXPECT_LT(dip.End - dip.Begin, event.Longest);
}

// The names from the table become part of the test names, so they have to be unique and free of
// spaces and signs.
INSTANTIATE_TEST_SUITE_P(, EachDarkness, testing::ValuesIn(Events), [](const auto& event) { return event.param.Name; });

// A change of place is due after the scene, and a question comes up in the middle of it. Answering
// that must not let the darkness of the change begin early.
TEST(Darkness, OfWhatFollowsASceneWaitsForItsEnd)
{
    Course course;
    PutLawn(course);
    PutErrandWith(course, "RTCBEFORECLOSE OPENING;DONTASKFORSAVE;DUMMYEND Plot1_AWAY");
    Pilot pilot(course);
    WinErrand(pilot);
    WaitForScene(pilot, "OPENING");

    ScriptMgr().GameMgr->Shop.AddPoints(1);  // else there is nothing to ask about
    CloseWindow();
    WaitForDialog(pilot, "QUESTION", 1);
    Choose(pilot, "No");
    Choose(pilot, "Resume");
    pilot.Wait(0.5f);
    // Has to hold first: after the scene, a clear picture would prove nothing.
    ASSERT_TRUE(GetScene());
    EXPECT_EQ(ScriptMgr().Hud->GetFadeCover(), 0);
}
