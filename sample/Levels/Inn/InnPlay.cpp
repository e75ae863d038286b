// What there is to do at the inn: cooking, running from the gander, and lighting the beacon.

#include "Levels/Inn/InnParts.h"

#include "Cast/Gander/Gander.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Inn/Furniture.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Story.h"
#include "Pieces/Carriables.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Ground.h"
#include "Pieces/Guards.h"
#include "Pieces/Guidance.h"
#include "Pieces/Hazards.h"
#include "Pieces/KitchenGames.h"
#include "Pieces/KitchenMissions.h"
#include "Pieces/Mice.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rides.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Vocabulary/Messages.h"
#include "Writer/Zone.h"

#include <functional>

using namespace Inn;

namespace {

enum Text {
    CookAnswers = 1577,

    Lessons = 2300,
    Orders,
    Feast,
    Gander,
    LightBeacon,
    UpTheChute,
    AboutTaproom,
    AboutBackDoor,
    ToYard,
    RushIsBack = 2314,
    TooHigh,
    Saved,
    BlownOut = 2318,
    AboutKitchen,
    GanderDives,
    BeatenOut,
    OnceMore,
    GustAhead,
    SwungTooSoon,
    GanderTurnsBack,
    GanderIsBehind,
    Unbeaten,
    Struck,
    StillAbout,
    PlumThief,
    Wake
};

const Rules SavesAmongDishes{ Rule::SavesByItself, Saved };
/// Once the hero is where he goes on: there the saved game begins.
const Rules SaveAfterwards{ Rule::AskForSaveAfter, SavesAmongDishes };

/// All around the tower, without the second lap.
std::vector<Vec3f> GetLap()
{
    return { Flight[1].begin(), Flight[1].begin() + SecondLap + 1 };
}

/// From the flight to the foot of the ramp: else who runs there would be led over the ramp, which is as near.
std::vector<std::vector<Vec3f>> GetSpokes()
{
    constexpr float clear = RampRadius + 0.35f;

    std::vector<std::vector<Vec3f>> spokes;
    for (const Vec3f& corner : GetLap())
        spokes.push_back({ corner, Tower + Vec3f(corner - Tower).Normalize() * clear });
    return spokes;
}

void PutWaysInAndOut(Level& inn)
{
    inn.StartAt(FrontDoor + Vec3f{ 0.9f, 0, 0 }, QuarterTurn);
    inn.StartAt(Landing, QuarterTurn - 0.17f, "CELLAR");  // whoever only runs on is led up the ramp by its rail
    // He stands beside the rope, and sees the kitchen's door.
    inn.StartAt(Bell - K_ForwardAxis * 0.13f, QuarterTurn, "BELL");
    inn.StartAt(BeforeHatch, QuarterTurn, "HATCH");
    inn.StartAt(BeforeKitchen, QuarterTurn, "KITCHEN");
    inn.StartAt(Range, 0, "RANGE");
    inn.StartAt(BetweenOrders, 0, "ORDERS");
    inn.StartAt(TowerFoot + Vec3f{ 0.35f, 0, 0 }, K_Pi, "STAIRS");  // with the burning rush beside him, not behind his head
    inn.StartAt(ByTheTaproom, QuarterTurn, "TAPROOM");
    PutExit(inn, FrontDoor, QuarterTurn, "YARD", "KN").Define("WITHMENU");
    PutHint(inn, { Passage.Min.x + 0.12f, 0, FrontHatch.Min.z - 0.11f }, QuarterTurn, { "HOUSE", ToYard });  // clear of the knot-hole

    PutSavePoint(inn, { -4.1f, CellarFloor, -3.3f });
    PutHint(inn, { -4.6f, CellarFloor, -3.55f }, K_Pi, { "LANTERN", AboutSaving });
    PutHint(inn, ChuteFoot + Vec3f{ -1.15f, 0, 0.65f }, QuarterTurn / 2, { "LEAP", UpTheChute });
    PutCheckpoint(inn, { ChuteHead.x, 0, 0.35f });
    PutSavePoint(inn, CourtLantern);
    PutDeathStage(inn);

    constexpr float behindBench = LongTable.z + 1.1f;
    const Vec3f     onChute     = Vec3f::Lerp(ChuteFoot, ChuteHead, 0.4f);

    std::vector<std::vector<Vec3f>> ways = GetSpokes();
    ways.insert(ways.end(), { { Landing,
                                ChuteFoot + Vec3f{ -0.6f, 0, 0.2f },
                                onChute,
                                ChuteHead,
                                { ChuteHead.x, 0, FrontDoor.z } },  // over the boards beside it
                              { onChute, ChuteFoot, ChuteFoot - Vec3f{ 0, 0, 0.5f }, ChuteFoot + Vec3f{ 0.6f, 0, -0.3f } },
                              { FrontDoor, ByTheTaproom, Flight[0].front() },
                              { { KnotHole.x, 0, FrontDoor.z }, KnotHole, KitchenDoor, { KitchenDoor.x, 0, FrontDoor.z } },
                              { { 0.35f, 0, Flight[0][0].z },  // round the drovers
                                { 0.35f, 0, behindBench },
                                { 3.5f, 0, behindBench },
                                { 3.5f, 0, Flight[0][0].z } },
                              Flight[0],
                              GetLap(),
                              { Flight[1].back(), TowerFoot, RushPlace },
                              GetWayUp(),
                              { { PotatoTable.x, 0, Range.z }, Range, { CakeTable.x, 0, Range.z } } });
    // Over the bin beside the ramp: who has climbed it isn't sent down again.
    const Vec3f bin = ChuteHead + Vec3f{ 0.6f, -0.3f, -0.5f }, landing = ChuteHead + Vec3f{ 0.55f, CellarChests[0].y, 0.3f };
    AddWays(inn, ways, {}, { { bin, landing, ChuteHead + Vec3f{ 0.2f, 0, 0.35f } } });
}

/// Then the table of the soup is that of the punch, and later that of the potatoes is for the plates.
const std::string DuringOrders = Story::Orders.IsRunning(), DuringFeast = Story::Feast.IsRunning();

// ---- The kitchen -----------------------------------------------------------------------------------------------------

/// Of games that take a good player a quarter of a minute.
const Rules     PaceOfPotatoes{ Rule::MostTime, 21 }, PaceOfPlates{ Rule::Pranks, { Rule::MostTime, 28 }, { Rule::TurnTime, 1.6f, 0.9f } };
constexpr float TimeForPlates = 14;

/// From one dish to the next the cook stays in the kitchen. A game that is loaded between them begins before its wall.
Rules GoOnWith(const Quest& next, const std::string& arrival)
{
    return { SavesAmongDishes, { Rule::LevelIfWon, "KN P_MORVEN", arrival }, { Rule::FollowerIfWon, next.GetLine() } };
}

/// A badger's, striped; it looks along z.
Shape MakeSnout()
{
    constexpr Vec3f white{ 0.95f, 0.93f, 0.88f }, soot{ 0.06f, 0.05f, 0.05f };

    Shape snout;
    snout.Use("PAINT").Tint(white, 1).Ball({}, { 0.046f, 0.05f, 0.12f }, 16);
    for (const float side : { -1.0f, 1.0f })
        snout.Tint(soot, 1).Ball({ side * 0.027f, 0.012f, -0.01f }, { 0.022f, 0.03f, 0.09f }, 12);
    return Unsolid(snout.Tint(soot, 1).Ball({ 0, 0.014f, 0.116f }, { 0.02f, 0.016f, 0.015f }, 12));
}

/// The cook looks who has rung, as far as she gets.
void SniffThroughHole(Scene& scene, float time)
{
    constexpr float comes = 0.2f, sniff = 0.16f, height = 0.32f, deep = 0.25f, lift = 0.015f;

    const Vec3f inside{ KnotHole.x, height, Passage.Max.z + deep }, there{ KnotHole.x, height, Passage.Max.z };
    scene.GetBundle().AddProp("SNOUT", MakeSnout(), { .CastsShadow = false });
    const Actor snout = scene.Bring("SNOUT", inside, K_Pi);
    scene.Move(snout, there, comes).Wait(comes);
    scene.Sound(Synth()
                    .Whoosh(0.1f, 1500, 2600, 0.3f)
                    .At(2 * sniff)
                    .Whoosh(0.1f, 1500, 2600, 0.3f)
                    .At(4 * sniff)
                    .Whoosh(0.25f, 1500, 2900, 0.35f)
                    .Once());
    float left = time - 2 * comes;
    for (bool up = true; left > sniff; left -= sniff, up = !up)
        scene.Move(snout, there + K_UpAxis * (up ? lift : 0), sniff).Wait(sniff);
    scene.Move(snout, inside, comes).Wait(comes + left);
}

/// The bell is rung by who runs under it, and opens the soup, which is watched through a knot-hole. It is in the shop, too; these potatoes
/// and plates are only there.
void PutLessons(Level& inn)
{
    const Spot soup = PutSoupChoice(inn, { .Table = SoupTable, .Ring = KnotHole, .Arrival = "HATCH", .ClearedWhile = DuringOrders },
                                    { .Task    = Story::Soup,
                                      .Defines = Rules{ Rule::InSmell,
                                                        GoOnWith(Story::Orders, "ORDERS"),
                                                        { Rule::StartScene, "KNOTHOLE" },
                                                        { Rule::SceneBeforeClose, "HUNGRY" },
                                                        { Rule::Goal, 7 },
                                                        { Rule::Quickening, 4 },
                                                        Rule::Pranks,
                                                        { Rule::MostTime, 26 },  // the first of them all: he has yet to learn its buttons
                                                        { Rule::TimeToBeat, 9.5f } },
                                      .Time    = 20,
                                      .Price   = 0,
                                      .IsPart  = true });
    PutPotatoGame(inn, { .Table = PotatoTable, .Arrival = "BELL", .ClearedWhile = DuringFeast },
                  { .Task    = Story::Potatoes,
                    .Defines = Rules{ Rule::InSmell, PaceOfPotatoes, { Rule::TimeToBeat, 9 } },
                    .Price   = 0,
                    .IsPart  = true });
    PutPlateGame(inn, { .Table = PlateTable, .Heading = K_Pi, .Arrival = "BELL" },
                 { .Task    = Story::Dishes,
                   .Defines = Rules{ Rule::InSmell, PaceOfPlates, { Rule::TimeToBeat, 12.5f } },
                   .Time    = TimeForPlates,
                   .Price   = 0,
                   .IsPart  = true });
    PutKitchenLessons(
        inn, Bell, Bell, { soup },
        { .Task = Story::Lessons, .Defines = Rules{ Rule::OnlyInStoryMode, { Rule::OpeningWords, Lessons } }, .Text = Lessons })
        .Define("CONDITION_OBJECT;HIDE_" + Story::Soup.IsWon());

    // He would be past the light in the knot-hole before he sees it. Wherever he is, he is in the picture, too.
    constexpr Vec3f eye{ -5.6f, 0.55f, 0.3f }, aim{ -4.6f, 0.22f, 1.35f }, nearer{ -5.65f, 0.42f, 0.75f }, hole{ -4.85f, 0.2f, 1.8f };
    constexpr float until = 0.45f, says = 2.2f;
    Scene           rings(inn, "BELLRINGS");
    rings.Face(rings.Cast("P_PAKO"), KnotHole);
    rings.Shot({ eye, aim }, { nearer, hole }, until + says).Wait(until).SayOver(CookAnswers, says);
    SniffThroughHole(rings, says);
    rings.Finish();
    ShowWhile(PutEvent(inn, Bell, { 2.4f, 1, 2 }, 0)  // who leaps under it lands there
                  .Define("INGAME_TEXT_NO_DORVAUX;INACTIVEWHILEJUMPING;PLAYRTC BELLRINGS;" + Story::Lessons.OnlyMeanwhile()),
              "M_OPEN " + soup->OwnName);
}

const Rules InTheFeast{ Rule::InTrial, { Rule::OnlyWhile, Story::Feast.GetNode() } };

/// The hero gives way to the cook, who walks from table to table. Unless she wins, he comes back to where he began.
Terms ForTheCook(const Quest& task, int text, const std::string& from, const Rules& rules)
{
    return { .Task    = task,
             .Defines = Rules{ Rule::OnlyInStoryMode,
                               Rule::InSmell,
                               { Rule::ChangeCharacter, "P_MORVEN" },
                               { Rule::OriginLevel, "KN P_PAKO", from },
                               { Rule::ObjectiveText, text },
                               { Rule::OpeningWords, text },
                               { Rule::KeysText, MissionText::CookKeys },
                               rules },
             .Text    = -1 };
}

/// Answers the plates of the feast, which are declared among the orders: saved games know missions by their order.
Spot PutOrders(Level& inn)
{
    inn.PutVolume("PlatformCameraAgent_G", { Kitchen.GetCentre().x, 0, Kitchen.GetCentre().z }, Kitchen.Max - Kitchen.Min);
    const Spot rush = PutKitchenRush(inn, Hatch, { "ICON_POTATOES", "ICON_PUNCH" },
                                     ForTheCook(Story::Orders, Orders, "HATCH",
                                                { GoOnWith(Story::Feast, "RANGE"),
                                                  { Rule::ObjectivePicture, "ICON_CLOCK" },
                                                  { Rule::Goal, 2 },
                                                  { Rule::Patience, -12 } }));  // it is a few steps from mark to mark
    PutStartPoint(rush, BetweenOrders - Hatch, BetweenOrders + K_ForwardAxis - Hatch);
    const Spot plates =
        PutPlateGame(inn, { .Table = PotatoTable, .Player = "P_MORVEN", .Arrival = "RANGE", .Furnished = false, .LaidWhile = DuringFeast },
                     { .Number = 2, .Defines = Rules{ PaceOfPlates, InTheFeast, { Rule::TimeToBeat, 12 } }, .IsPart = true });

    // Their marks lie farther apart than the tables, clear of her skirt.
    constexpr Vec3f mark{ 0.2f, 0, -0.7f };
    Station         station{ .Table = PotatoTable - Hatch, .Player = "P_MORVEN", .Arrival = "ORDERS", .Furnished = false };
    station.Ring = station.Table + mark;
    const Rules inTheRush{ Rule::OnlyWhile, Story::Orders.GetNode() };
    PutPotatoGame(rush, station,
                  { .Number = 2, .Defines = Rules{ inTheRush, PaceOfPotatoes, { Rule::TimeToBeat, 11.2f } }, .IsPart = true });
    station.Table     = SoupTable - Hatch;
    station.Ring      = station.Table + Vec3f{ -mark.x, 0, mark.z };
    station.LaidWhile = DuringOrders;
    PutPunchGame(rush, station,
                 { .Defines = Rules{ inTheRush,
                                     Rule::Pranks,
                                     { Rule::Goal, 6 },
                                     { Rule::Quickening, 4 },
                                     { Rule::TurnTime, 3, 1.2f },
                                     { Rule::TimeToBeat, 8 } },
                   .IsPart  = true });
    return plates;
}

void PutFeast(Level& inn, Spot plates)
{
    constexpr float time = 44;  // the cake takes half a minute, and what is done brings time for the rest

    const Spot cake = PutCakeGame(
        inn, { .Table = CakeTable, .Player = "P_MORVEN", .Arrival = "RANGE" },
        { .Defines = Rules{ Rule::Forgiving, InTheFeast, { Rule::LoseScene, "BURNT" }, { Rule::TimeToBeat, 23 } }, .IsPart = true });
    const Spot trial = PutKitchenTrial(inn, KitchenDoor, { plates, cake },
                                       ForTheCook(Story::Feast, Feast, "KITCHEN",
                                                  { SaveAfterwards,
                                                    { Rule::MostTime, time },
                                                    { Rule::LevelIfWon, "KN P_PAKO TAPROOM" },
                                                    { Rule::ObjectivePicture, "ICON_CAKE" },
                                                    Rule::Forgiving,
                                                    { Rule::WinScene, "FEAST" } }));
    PutStartPoint(trial, Range - KitchenDoor, SoupTable - KitchenDoor);
    for (const Spot& dish : { plates, cake })
        HideWhile(PutScent(inn, { dish->Position.x, 0, dish->Position.z }, DuringFeast), "M_WON " + dish->OwnName);

    PutCubsCake(inn, { .Table = CubsTable, .Heading = K_Pi, .Arrival = "BELL" },
                { .Task    = Story::CubsCake,
                  .Defines = Rules{ Rule::Forgiving, { Rule::MostTime, 60 }, { Rule::TimeToBeat, 23 } },
                  .Time    = 30,
                  .Price   = 0,
                  .IsPart  = true });
}

/// Back from the kitchen he is told where to go next.
void PutReminders(Level& inn)
{
    const struct {
        Vec3f Place;
        Quest From, Until;
        int   Words;
    } steps[] = {
        { BeforeHatch, Story::Soup, Story::Orders, Story::GetBriefing(Story::Orders) },
        { BeforeHatch, Story::Orders, Story::Feast, Story::GetBriefing(Story::Feast) },
        { BeforeKitchen, Story::Orders, Story::Feast, Story::GetBriefing(Story::Feast) },
        { ByTheTaproom, Story::Feast, Story::Gander, Story::GetBriefing(Story::Gander) },
    };
    for (const auto& [place, from, until, words] : steps)
        PutReminder(inn, place, { 0.5f, 0.6f, 0.5f }, words, from, until);
}

/// For who runs against them.
void PutShutDoors(Level& inn)
{
    const Vec3f kitchen{ KitchenDoor.x, 0, Passage.Max.z }, back{ BackDoor.Min.x, 0, (BackDoor.Min.z + BackDoor.Max.z) / 2 };

    HideWhile(PutEvent(inn, kitchen, { 0.9f, 0.6f, 1 }, AboutKitchen).Define(ToldOnSign), Story::Feast.IsOpen());
    const Spot aboutBack = PutEvent(inn, back, { 0.6f, 0.6f, 1.2f }, AboutBackDoor).Define(ToldOnSign);
    HideWhile(HideWhile(aboutBack, Story::Gander.IsRunning()), Story::Gander.IsWon());
}

/// Gold sparks around the bell, and rings on the floor below it.
std::vector<Spot> PutGlint(Level& inn, const Vec3f& bell, const std::string& condition)
{
    constexpr Vec3f gold{ 1, 0.8f, 0.25f };

    const Spray sparks{ .Color    = gold,  // no stars: those are to be collected
                        .Count    = 16,
                        .Size     = 0.1f,
                        .Growth   = 0.2f,
                        .Speed    = 0.12f,
                        .Spread   = K_Pi,
                        .Lifetime = 0.9f };
    const Spray rings{ .Looks = Spray::Look::Ring, .Color = gold, .Count = 1, .Size = 0.12f, .Growth = 4, .Speed = 0, .Lifetime = 1.2f };
    OfferEffect(inn, "FX_BELL_SPARKS", { sparks.Steady(inn) });
    OfferEffect(inn, "FX_BELL_RINGS", { rings.Steady(inn) });
    return { ShowWhile(inn.Put("FX_BELL_SPARKS", bell + K_UpAxis * 0.3f), condition),
             ShowWhile(inn.Put("FX_BELL_RINGS", bell + K_UpAxis * 0.015f), condition) };
}

/// Else his nose would lead to the drovers, who smell stronger than any mission.
void PutScents(Level& inn)
{
    std::vector<Spot> signs = PutGlint(inn, Bell, Story::Lessons.IsOpen());
    signs.push_back(PutScent(inn, Bell, Story::Lessons.IsOpen()));
    for (const Spot& bell : signs)
        HideWhile(HideWhile(bell, Story::Soup.IsOpen()), Story::Soup.IsWon());
    for (const auto& [place, task] :
         { std::pair{ KnotHole, Story::Soup }, std::pair{ Hatch, Story::Orders }, std::pair{ KitchenDoor, Story::Feast } })
        HideWhile(HideWhile(PutScent(inn, place, task.IsOpen()), task.IsRunning()), task.IsWon());
}

// ---- The way to the beacon -------------------------------------------------------------------------------------------

/// Whoever flees sees where the way turns before he is there: in each of these rooms the view turns to a point far ahead.
void PutViewsOfFlight(Level& inn)
{
    const struct {
        std::vector<Vec2f> Corners;
        Vec2f              Ahead;
    } bends[] = {
        { { { 6.2f, 1.9f }, { 8.8f, 1.9f }, { 8.8f, -0.6f }, { 6.2f, -0.6f } }, { 60, 1.2f } },
        { { { 8.8f, 1.9f }, { 9.8f, 1.9f }, { 9.8f, -0.6f }, { 8.8f, -0.6f } }, { 20, 9 } },  // over the bench, into the bend
        { { { 10.8f, 4.3f }, { 13.4f, 3.6f }, { 13.4f, 1.6f }, { 9.8f, 1.6f } }, { 14.5f, 9.5f } },
        { { { 10.8f, 7 }, { 13.4f, 7 }, { 13.4f, 3.6f }, { 10.8f, 4.3f } }, { 11.2f, 10.5f } },
        { { { 10.8f, 7.6f }, { 13.4f, 9.8f }, { 13.4f, 7 }, { 10.8f, 7 } }, { 9.5f, 10.5f } },
        { { { 10.6f, 10 }, { 13.4f, 10 }, { 13.4f, 9.8f }, { 10.8f, 7.6f }, { 10.6f, 7.6f } }, { 8, 9 } },
        { { { 8.6f, 10 }, { 10.6f, 10 }, { 10.6f, 7.6f }, { 8.6f, 7.6f } }, { 5, 7 } },
        { { { 7.9f, 10 }, { 8.6f, 10 }, { 8.6f, 7.6f }, { 7.9f, 7.6f } }, { 7.2f, 6.4f } },
        { { { 6.2f, 8.6f }, { 7.9f, 8.6f }, { 7.9f, 4.5f }, { 6.2f, 4.5f } }, { 6.9f, 2 } },
        { { { 6.2f, 4.5f }, { 8.3f, 4.5f }, { 8.3f, 1.9f }, { 6.2f, 1.9f } }, { 10.5f, 1 } },
    };
    constexpr float wall = 1, beyond = -5, size = 0.1f;

    writer::CameraZone views;
    for (const auto& [corners, ahead] : bends) {
        writer::Zone::Room room, mark;
        for (const auto& [x, z] : corners)
            room.Corners.push_back({ x, wall, z });
        mark.Corners   = { { ahead.x, beyond, ahead.y }, { ahead.x, beyond, ahead.y + size }, { ahead.x + size, beyond, ahead.y } };
        const int view = static_cast<int>(views.Views.size());
        views.Map.Rooms.push_back(room);
        views.Map.Rooms.push_back(mark);
        views.Views.push_back({ .Room = 2 * view + 1, .Far = 100, .Flags = CameraZone_K::Radial });
        views.ViewsOfRooms.insert(views.ViewsOfRooms.end(), { { view }, { view } });
    }
    writer::AddCameraZone(inn.File, inn.World.CameraZones.emplace_back("FLIGHT_VIEWS"), views);
}

/// Whoever runs on past his nest, which the door hides, hears him snore, and is told.
void LetGanderSnore(Level& inn)
{
    constexpr Vec3f past{ 1.9f, 0, 1.2f }, across{ 2.4f, 0.6f, 2.2f };
    constexpr float breath = 1.6f, flies = 0.45f;

    writer::AddSound(inn.File, "GANDER_SNORES", Synth().Tone(0.8f, 70, 95, 0.6f, 1).At(0.9f).Whoosh(0.7f, 1100, 500, 0.4f).Once());
    const Vec3f inNest = GanderBed + K_UpAxis * 0.1f;
    const Spot  feather =
        inn.Build(Unsolid(Shape().Use("PAINT").Tint({ 0.95f, 0.95f, 0.92f }, 1).Ball({}, { 0.012f, 0.003f, 0.035f }, 8)), inNest);
    const std::string snores =
        feather.Animate({ .Duration  = breath,
                          .Position  = { { 0, inNest }, { 0.9f, inNest }, { 1.1f, inNest + K_UpAxis * flies }, { breath, inNest } },
                          .Messages  = { SoundKey(0, "GANDER_SNORES") },
                          .AutoStart = false,
                          .PlaysOnce = true });
    const Spot call =
        ShowWhile(PutEvent(inn, past, across, GanderIsBehind, { snores }).Define(ToldOnce + ";TEXT_AT_ONCE"), Story::Feast.IsWon());
    HideWhile(HideWhile(call, Story::Gander.IsRunning()), Story::Gander.IsWon());
}

void PutFlight(Level& inn)
{
    constexpr float       unclimbable = 1.2f, overHim = 0.5f, atNest = NestRadius + 0.2f;  // whoever stops so near wakes him
    constexpr MissionRule OnceHeStops("INACTIVEWHILERUNNING"), NamesButton("NAMESBUTTON");

    const Vec3f door{ BackDoor.Min.x + Grid / 2, 0, (BackDoor.Min.z + BackDoor.Max.z) / 2 };
    const Spot  shut = inn.Build(MakeDoor(BackDoor.Max.z - BackDoor.Min.z, BackDoor.Max.y), door, QuarterTurn);
    for (const std::string& open : std::vector<std::string>{ Story::Gander.IsRunning(), Story::Gander.IsWon(), "R_RUNNING GANDER1" })
        HideWhile(shut, open);
    for (const std::vector<Vec2f>& side : FlightSides) {
        std::vector<Vec3f> fender;
        for (const auto& [x, z] : side)
            fender.push_back({ x, 0, z });
        ShowWhile(PutFender(inn, fender, unclimbable), Story::Gander.IsRunning());
    }
    PutViewsOfFlight(inn);
    LetGanderSnore(inn);
    PutEvent(inn, Flight[1][FlightTurn + 8], { 1.6f, 1, 0.8f }, OnceMore)
        .Define(ToldOnce + ";TEXT_AT_ONCE;" + Story::Gander.OnlyMeanwhile());
    PutHint(inn, { 5.75f, 0, 0.4f }, QuarterTurn, { "GANDER", AboutBackDoor });
    PutHint(inn, { -0.2f, 0, 0.17f }, K_Pi, { "GANDER", AboutTaproom });  // the door post stays out of the picture

    const Spot flight = PutChase(inn, ChaseRing, GetFlightStages(),
                                 { .Task    = Story::Gander,
                                   .Defines = Rules{ Rule::InSmell,
                                                     OnceHeStops,
                                                     { NamesButton, Wake },
                                                     SaveAfterwards,
                                                     Rule::ReplayEndsInMenu,
                                                     { Rule::TimeToBeat, 25 },
                                                     { Rule::StartScene, "ROUSED" },
                                                     { Rule::ChangeCharacter, "P_PAKO_C" },
                                                     { Rule::OriginLevel, "KN P_PAKO TAPROOM" },
                                                     { Rule::LevelIfWon, "KN P_PAKO STAIRS" },
                                                     { Rule::SceneBeforeClose, "STUCK" } },
                                   .Text    = Gander,
                                   .AlsoAt  = MakeRoundBoxes(atNest, GanderBed - ChaseRing) },
                                 Hurdles);
    flight.Mark("ACTIONHELPER", GanderBed + K_UpAxis * overHim - ChaseRing);
}

/// The view behind him leads him up the ramp; and where that ends, on in a half circle, so that he sees the lamp as soon as he is up.
void PutViewOfTower(Level& inn)
{
    // Nearer to the rail than to the tower, which would fill a third of the picture.
    constexpr float way = 0.37f * TowerRadius + 0.63f * RampRadius, turnsIn = 0.93f, aside = 0.95f, below = 0.02f;
    constexpr float lamp = 0.42f;  // with its roof, and a little room

    const auto wind = [&](const Vec3f& round, float distance, const Vec3f& size, const std::string& body = {}) {
        HideWhile(inn.PutVolume("BehindCameraAgent_G", round, size).Define("WINDS " + std::to_string(distance) + body),
                  Story::Gander.IsRunning());  // who flees past the ramp looks along his way
    };
    wind(Tower, way, { 2 * RampRadius, TowerHeight + 0.5f, 2 * RampRadius }, ";BODY " + std::to_string(lamp));
    Vec3f edge = OnRamp(turnsIn, way);
    edge.y     = Lamp.y;
    wind(Vec3f::Lerp(Lamp, edge, 0.5f) - K_UpAxis * below, way / 2, { 2 * aside, 0.5f, 2 * aside });
}

constexpr Vec3f Unseen{ 0, -15, 0 };  // also from the tower's top

/// Out of the world, except from one time to another.
writer::AnimFrame ComesAndGoes(const Vec3f& place, float from, float to)
{
    constexpr float whole = 3.6f, moment = 0.01f;

    return { .Duration = whole,
             // Two keys before each leap and two behind it: its curve would swing far over one.
             .Position  = { { 0, Unseen },
                            { from - 2 * moment, Unseen },
                            { from - moment, Unseen },
                            { from, place },
                            { from + moment, place },
                            { to - moment, place },
                            { to, place },
                            { to + moment, Unseen },
                            { to + 2 * moment, Unseen },
                            { whole, Unseen } },
             .AutoStart = false,
             .PlaysOnce = true };
}

/// Begins each time that fire is brought there.
Spot PutAlarm(Spot errand, const Vec3f& place, const std::vector<std::string>& begins)
{
    return errand.PutVolume({ .Boxes = { { {}, {} } }, .Anims = begins }, place - Below).Named("ALARM");
}

/// In chalk across the ramp, where one waits for its end, and what it has left lying beyond.
Shape MakeMarkOfGust(float gust)
{
    constexpr float waits = 0.075f, stroke = 0.006f, apart = 0.011f, littered = 0.05f;  // shares of the ramp
    constexpr float above = 0.007f, leaf = 0.03f;
    constexpr int   leaves = 60;

    Shape mark;
    mark.Use("GLOW").Tint({ 0.5f, 0.5f, 0.46f }, 1);
    for (const float line : { gust - waits, gust - waits + apart })
        mark.Sheet(1, 8, { 1, 1 }, [&](float u, float v) {
            return OnRamp(line + stroke * (1 - u), std::lerp(TowerRadius + 0.05f, RampRadius - 0.05f, v)) + K_UpAxis * above;
        });
    mark.Use("PAINT");
    for (int fallen = 0; fallen < leaves; ++fallen) {
        const auto  roll  = [&](int which) { return Random(fallen, which, 83); };
        const Vec3f place = OnRamp(gust + littered * (2 * roll(0) - 1), std::lerp(TowerRadius + 0.04f, RampRadius - 0.04f, roll(1)));
        const Vec3f tip = Around(2 * K_Pi * roll(2), leaf, 0), side = K_UpAxis.Cross(tip) * 0.4f, lifted = K_UpAxis * above;
        mark.Tint(Mix({ 0.75f, 0.8f, 0.3f }, { 0.85f, 0.45f, 0.15f }, roll(3)), 1);
        mark.Quad(place - tip + lifted, place + side + lifted * 2, place + tip + lifted, place - side + lifted * 2);
        mark.Quad(place - tip + lifted, place - side + lifted * 2, place + tip + lifted, place + side + lifted * 2);
    }
    return Unsolid(mark);
}

/// Leaves fly before it across the ramp, and for longer than one takes to get there: only who waits for its end is safe.
void PutGusts(Level& inn, Spot errand)
{
    constexpr float start = 0.05f, warns = 0.95f, blows = 1.1f, along = 0.4f, high = 0.5f, outside = RampRadius + 0.35f;
    constexpr float before = 0.088f;  // a share of the ramp, before the white lines: there it burns again

    constexpr Spray leaves{ .Looks    = Spray::Look::Leaf,
                            .Color    = { 0.75f, 0.85f, 0.5f },
                            .Count    = 90,
                            .Size     = 0.065f,
                            .Speed    = 2.2f,
                            .Spread   = 0.15f,
                            .Lifetime = 0.55f,
                            .Radius   = 0.2f };
    constexpr Spray streaks{ .Looks    = Spray::Look::Puff,
                             .Color    = { 0.8f, 0.9f, 1 },
                             .Count    = 90,
                             .Size     = 0.05f,
                             .Growth   = 2,
                             .Speed    = 2.6f,
                             .Spread   = 0.05f,
                             .Lifetime = 0.36f,  // it ends before the wall, which would cut it off
                             .Opacity  = 0.25f,
                             .Radius   = 0.13f };
    OfferEffect(inn, "FX_GUST", { streaks.Steady(inn), leaves.Steady(inn) });
    writer::AddSound(inn.File, "GUST_BLOWS", Synth().Whoosh(warns + blows, 350, 900, 0.5f).Once());
    for (int number = 0; const float share : RampGusts) {
        const float heading = RampStart + share * RampTurn;
        const Spot  wind = ShowWhile(inn.Put("FX_GUST", Unseen), Story::Beacon.IsRunning()).Named("GUST_LEAVES" + std::to_string(number++));
        wind->Rotation   = Quat::SetAxisAngle(heading, K_UpAxis) * Quat::SetAxisAngle(-QuarterTurn, { 1, 0, 0 });  // towards the tower
        writer::AnimFrame comes = ComesAndGoes(OnRamp(share, outside) + K_UpAxis * (high / 3), start, start + warns + blows);
        comes.Messages          = { SoundKey(start, "GUST_BLOWS") };

        const Spot gust = errand.PutVolume("NodeVolumeAgent_G", Unseen, { along, high, RampRadius - TowerRadius }, heading);
        gust.Named("GUST").Define("TEXT " + std::to_string(BlownOut));
        ShowWhile(inn.Build(MakeMarkOfGust(share)), Story::Beacon.IsRunning());
        PutAlarm(errand, OnRamp(share - before),
                 { wind.Animate(comes), gust.Animate(ComesAndGoes(OnRamp(share) - Below, start + warns, start + warns + blows)) })
            .Define("TEXT " + std::to_string(GustAhead) + " 0");
    }
}

struct Leg {
    float Time, Share, Radius, Above;  ///< from there on round the tower, as the ramp goes
};

struct Dive {
    std::span<const Leg> Legs;
    float                HangsFrom = 0, HangsTo = 0;  ///< seconds, in which he looks at where he will dive
    float                Share = 0, Radius = 0;       ///< of that place
    float                Begins = 1;                  ///< seconds: then one is told, and no sooner
};

/// Out of the sky before who carries the fire up, to hang in the air there, down onto the ramp and along it at him, and up and away. It
/// begins where he sees him.
constexpr Leg DownTheRampLegs[] = {
    { 0, 0.12f, 4.4f, 0.9f },     { 0.45f, 0.16f, 3.4f, 0.5f }, { 0.8f, 0.22f, 2.7f, 0.3f },
    { 1.3f, 0.3f, 2.35f, 0.25f }, { 1.5f, 0.3f, 1.7f, 0.25f },  { 1.65f, 0.3f, 1.4f, 0 },
    { 3.8f, -0.15f, 1.4f, 0 },    { 4.2f, -0.25f, 2.6f, 0.5f }, { 4.7f, -0.4f, 4, 4 },
};
/// Higher up he rises from the dark below the rail, and comes quicker, and weaving, from rail to wall.
constexpr Leg WeavingLegs[] = {
    { 0, 0.1f, 3.4f, -1.3f },    { 0.45f, 0.14f, 2.9f, -0.5f }, { 0.8f, 0.2f, 2.6f, 0.35f },  { 1.3f, 0.3f, 2.35f, 0.25f },
    { 1.5f, 0.3f, 1.7f, 0.25f }, { 1.65f, 0.3f, 1.6f, 0 },      { 2, 0.24f, 1.15f, 0.1f },    { 2.35f, 0.17f, 1.6f, 0 },
    { 2.7f, 0.07f, 1.25f, 0 },   { 3.3f, -0.15f, 1.4f, 0 },     { 3.8f, -0.25f, 2.6f, 0.5f }, { 4.4f, -0.4f, 4, 4 },
};
/// He hangs before who is about to light the lamp, dives at him, and beats his wings right before him until one of them has the better of
/// it.
constexpr Leg AtTheLampLegs[] = {
    { 0, 0.3f, 3.6f, 1 },      { 0.7f, 0, 1.7f, 0.5f },   { 1, 0, 1.6f, 0.45f },    { 1.7f, 0, 0.55f, 0.12f },
    { 2.3f, 0, 0.42f, 0.08f }, { 2.5f, 0, 0.15f, 0.08f }, { 2.8f, 0, 0.15f, 0.1f }, { 3.6f, 1, 3, 4 },
};
/// The last time he only makes believe at first: he starts at him, pulls up, and comes from the other side, and quicker.
constexpr Leg AtTheLampAgainLegs[] = {
    { 0, 0.5f, 3.6f, 1 },          { 0.6f, 0.4f, 1.7f, 0.5f },     { 0.7f, 0.4f, 1.65f, 0.45f }, { 1, 0.4f, 1.3f, 0.15f },
    { 1.25f, 0.1f, 1.6f, 0.75f },  { 1.6f, -0.4f, 1.6f, 0.45f },   { 1.7f, -0.4f, 1.6f, 0.45f }, { 2.3f, -0.4f, 0.55f, 0.12f },
    { 2.7f, -0.4f, 0.42f, 0.08f }, { 2.85f, -0.4f, 0.15f, 0.08f }, { 3.1f, -0.4f, 0.15f, 0.1f }, { 3.9f, 1, 3, 4 },
};

constexpr Dive DownTheRamp{ DownTheRampLegs, 0.7f, 1.3f, 0.1f, (TowerRadius + RampRadius) / 2 };
constexpr Dive Weaving{ WeavingLegs, 0.7f, 1.3f, 0.1f, (TowerRadius + RampRadius) / 2 };
constexpr Dive AtTheLamp{ AtTheLampLegs, 0.5f, 2.9f, 0, 0, 0.9f }, AtTheLampAgain{ AtTheLampAgainLegs, 0.5f, 3.2f, 0, 0, 0.1f };

using Round = std::function<Vec3f(float share, float radius)>;

/// Up the ramp from where he sees who carries the fire.
Round RoundTower(float sees, const Vec3f& origin = {})
{
    return [=](float share, float radius) { return OnRamp(sees + share, radius) - origin; };
}

/// Whom he dives at.
Vec3f RoundHero(float share, float radius)
{
    return Vec3f{ std::sin(share), 0, std::cos(share) } * radius;
}

writer::AnimFrame MakeDive(const Dive& dive, const Round& round, const std::vector<std::string>& stops)
{
    constexpr float step = 0.1f, moment = 0.01f;

    const std::span<const Leg> legs  = dive.Legs;
    const float                whole = legs.back().Time;
    const auto                 at    = [&](float time) {
        size_t next = 1;
        while (next + 1 < legs.size() && legs[next].Time < time)
            ++next;
        const auto& [from, share, radius, above] = legs[next - 1];
        const auto& to                           = legs[next];
        const float part                         = K_Clamp((time - from) / (to.Time - from), 0, 1);
        return round(std::lerp(share, to.Share, part), std::lerp(radius, to.Radius, part)) + K_UpAxis * std::lerp(above, to.Above, part);
    };
    writer::AnimFrame way{ .Duration = whole, .AutoStart = false, .PlaysOnce = true };
    for (const std::string& earlier : stops)
        way.Links.push_back({ moment, earlier, writer::AnimFrame::Link::Stop });
    way.Position = { { 0, Unseen }, { moment, Unseen } };
    for (float time = 2 * moment; time < whole - step; time += step) {
        const Vec3f ahead = time > dive.HangsFrom && time < dive.HangsTo ? round(dive.Share, dive.Radius) : at(time + step);
        way.Position.push_back({ time, at(time) });
        way.Rotation.push_back({ time, Quat::SetAxisAngle(HeadingOf(ahead - at(time)), K_UpAxis) });
    }
    way.Position.insert(way.Position.end(), { { whole - moment, Unseen }, { whole, Unseen } });
    return way;
}

/// Answers what lets an effect burst there.
std::string PutBurst(Spot in, const std::string& effect, const Vec3f& place, const std::vector<writer::Message>& sounds = {})
{
    constexpr float moment = 0.01f, bursts = 0.2f;

    return in.Put(effect, Unseen)
        .Animate({ .Duration  = 2 * bursts,
                   .Position  = { { 0, Unseen },
                                  { moment, Unseen },
                                  { 2 * moment, place },
                                  { 3 * moment, place },
                                  { bursts, place },
                                  { bursts + moment, place },
                                  { bursts + 2 * moment, Unseen },
                                  { 2 * bursts, Unseen } },
                   .Messages  = sounds,
                   .AutoStart = false,
                   .PlaysOnce = true });
}

/// With a cry, at the moment to strike him.
std::string PutGleam(Spot gander)
{
    constexpr Vec3f head{ 0, 0.35f, 0 };

    constexpr Spray gleam{ .Color    = { 1, 0.95f, 0.7f },
                           .Count    = 30,
                           .Size     = 0.34f,
                           .Growth   = 0.2f,
                           .Speed    = 0.02f,
                           .Spread   = K_Pi,
                           .Lifetime = 0.3f,
                           .Opacity  = 0.6f };
    constexpr Spray rays{ .Color = { 1, 0.85f, 0.4f }, .Count = 90, .Size = 0.05f, .Speed = 1.6f, .Spread = K_Pi, .Lifetime = 0.35f };
    OfferEffect(gander.GetLevel(), "FX_GLEAM", { gleam.Steady(gander.GetLevel()), rays.Steady(gander.GetLevel()) });
    return PutBurst(gander, "FX_GLEAM", head, { SoundKey(0.01f, "GANDER_CRIES") });
}

/// Struck, he whirls away over the rail, with sparks and feathers. Else he has the flame, and hops over who carried it.
std::vector<std::string> AnimateMeeting(Level& inn, Spot gander)
{
    constexpr int   quarters = 6;
    constexpr float turn = 0.15f, moment = 0.01f, stays = 3;  // away, until his dive would be over
    constexpr Vec3f breast{ 0, 0.25f, -0.2f }, gone{ 0, -60, 0 };

    constexpr Spray sparks{ .Color = { 1, 0.7f, 0.3f }, .Count = 90, .Size = 0.03f, .Speed = 1.2f, .Spread = K_Pi, .Lifetime = 0.6f };
    constexpr Spray down{ .Looks    = Spray::Look::Leaf,
                          .Color    = { 0.97f, 0.96f, 0.92f },
                          .Count    = 90,
                          .Size     = 0.045f,
                          .Speed    = 1.1f,
                          .Spread   = K_Pi,
                          .Lifetime = 1,
                          .Gravity  = 0.4f };
    OfferEffect(inn, "FX_SINGED", { sparks.Steady(inn), down.Steady(inn) });
    const std::string burst = PutBurst(gander, "FX_SINGED", breast);

    writer::AnimFrame whirls{ .Duration  = stays,
                              .Position  = { { 0, {} },
                                             { 0.15f, { 0.1f, 0.3f, -1 } },
                                             { 0.5f, { 0.8f, 0.7f, -2.8f } },
                                             { 0.9f, { 2.4f, 0.6f, -4 } },
                                             { 0.95f, { 2.5f, 0.6f, -4.1f } },
                                             { 0.96f, gone },
                                             { 0.97f, gone },
                                             { stays - 2 * moment, gone },
                                             { stays - moment, {} },
                                             { stays, {} } },
                              .Messages  = { SoundKey(moment, "GANDER_STRUCK") },
                              .Links     = { { moment, burst } },
                              .AutoStart = false,
                              .PlaysOnce = true };
    for (int quarter = 0; quarter <= quarters; ++quarter) {
        const auto count = static_cast<float>(quarter);
        whirls.Rotation.push_back({ turn * count, Quat::SetAxisAngle(QuarterTurn * count, K_UpAxis) });
    }
    whirls.Rotation.push_back({ stays, {} });
    return { gander.Animate(whirls),
             gander.Animate({ .Duration  = 0.8f,
                              .Position  = { { 0, {} }, { 0.12f, { 0, 0.35f, 0 } }, { 0.4f, { 0, 0.35f, 0 } }, { 0.8f, {} } },
                              .Messages  = { SoundKey(moment, "GANDER_HONKS") },
                              .AutoStart = false,
                              .PlaysOnce = true }) };
}

/// Round the tower, against whoever climbs it, until he dives for the first time. Answers what takes him away.
std::string PutCirclingGander(Level& inn)
{
    constexpr float lap = 6.5f, beat = 0.55f, sways = 0.12f, moment = 0.01f;
    constexpr int   beats = 6;
    constexpr Vec3f low{ 0, 1.5f, 2.9f }, away = low + Vec3f{ 0, 5.2f, 2 }, gone{ 0, -60, 0 };  // the last one is out of hearing

    const Spot        wheel = inn.Mark("GANDERS_ROUND", Tower);
    writer::AnimFrame turns{ .Duration = lap };
    for (int quarter = 0; quarter <= 4; ++quarter) {
        const auto count = static_cast<float>(quarter);
        turns.Rotation.push_back({ lap * count / 4, Quat::SetAxisAngle(-QuarterTurn * count, K_UpAxis) });
    }
    wheel.Animate(turns);

    const Spot way = wheel.Mark("GANDERS_FLIGHT", low), gander = way.Put("CHASING_GANDER", {}, -QuarterTurn).Named("CIRCLING_GANDER");
    HideWhile(ShowWhile(gander, Story::Beacon.IsRunning()), "R_RUNNING BEACON");
    writer::AnimFrame flaps{ .Duration = beat * beats, .Messages = { SoundKey(moment, "GANDER_HONKS") } };
    for (int stroke = 0; stroke <= beats; ++stroke) {
        const float time = beat * static_cast<float>(stroke);
        flaps.Position.push_back({ time, K_UpAxis * (stroke % 2 ? sways : 0) });
        if (stroke > 0 && stroke < beats)
            flaps.Messages.push_back(SoundKey(time, "GANDER_BEATS"));
    }
    gander.Animate(flaps);

    constexpr float rises = 0.35f;
    return way.Animate({ .Duration   = rises + 3 * moment,
                         .Position   = { { 0, low },
                                         { moment, low },
                                         { rises, away },
                                         { rises + moment, away },
                                         { rises + 2 * moment, gone },
                                         { rises + 3 * moment, gone } },
                         .AutoStart  = false,
                         .PlaysOnce  = true,
                         .NeverAgain = true });
}

/// Charred and smoking, it lies where the rush has gone out. Until then it is out of sight.
void PutSpentRush(Level& inn, Spot errand)
{
    constexpr float half = 0.065f, thick = 0.005f, thicker = 0.009f;
    constexpr Vec3f stalk{ 0.5f, 0.42f, 0.26f }, soot{ 0.07f, 0.055f, 0.05f }, ember{ 1, 0.35f, 0.08f };
    constexpr Vec3f foot{ -half, thick, 0 }, burnt{ 0.01f, thick, 0 }, bend{ 0.045f, thicker, 0.008f }, tip{ half, 0.018f, 0.022f };
    constexpr Spray smoke{ .Looks    = Spray::Look::Puff,
                           .Color    = { 0.6f, 0.6f, 0.65f },
                           .Count    = 9,  // a wisp: what burns again, close by, is to be seen first
                           .Size     = 0.025f,
                           .Growth   = 4,
                           .Speed    = 0.15f,
                           .Spread   = 0.12f,
                           .Lifetime = 1.1f,
                           .Opacity  = 0.4f };

    OfferEffect(inn, "FX_SPENT", { smoke.Steady(inn) });
    Shape rush;
    rush.Use("PAINT").Tint(stalk, 1).Beam(foot, burnt, thick).Tint(soot, 1).Beam(burnt, bend, thicker).Beam(bend, tip, thick);
    const Spot spent = errand.Build(Unsolid(rush.Use("GLOW").Tint(ember, 1).Ball(tip, { 0.007f, 0.007f, 0.007f }, 8)), Unseen);
    HideWhile(spent.Named("SPENT"), "R_RUNNING BEACON");
    HideWhile(spent.Put("FX_SPENT", tip), "R_RUNNING BEACON");
}

/// About the flame in his paws.
void PutRushFlames(Level& inn, Spot errand)
{
    constexpr float tip = 0.15f;
    // They live so short that they don't trail over his head.
    constexpr Spray tongues{ .Color    = { 1, 0.42f, 0.1f },
                             .Count    = 30,
                             .Size     = 0.045f,
                             .Growth   = 0.2f,
                             .Speed    = 0.5f,
                             .Spread   = 0.15f,
                             .Lifetime = 0.12f,
                             .Radius   = 0.008f };
    constexpr Spray sparks{ .Color = { 1, 0.7f, 0.3f }, .Count = 6, .Size = 0.01f, .Speed = 0.6f, .Spread = 0.4f, .Lifetime = 0.3f };
    OfferEffect(inn, "FX_RUSH_FLAMES", { tongues.Steady(inn), sparks.Steady(inn) });
    HideWhile(errand.Put("FX_RUSH_FLAMES", Unseen).Named("FLAMES").Define("TIP " + std::to_string(tip)), "R_RUNNING BEACON");
}

struct Diver {
    Spot Way, Wings;  ///< the second one is what touches the hero
};

Diver PutDiver(Spot in, Spot errand, const std::string& name)
{
    const Spot way = in.Mark(name + "S_WAY", Unseen), gander = way.Put("CHASING_GANDER", {}).Named(name);
    gander.Put("FX_PLUCKED", { 0, 0.3f, -0.3f });
    HideWhile(HideWhile(gander, Story::Beacon.IsOver()), "R_RUNNING BEACON");

    std::vector<std::string> anims = AnimateMeeting(in.GetLevel(), gander);
    anims.push_back(PutGleam(gander));
    const Spot wings = errand.PutVolume({ .Boxes = { { {}, {} } }, .Anims = anims }, Unseen);
    wings.Named("GUST").Define("TEXT " + std::to_string(BeatenOut) + ";TEXTMISSED " + std::to_string(SwungTooSoon) + ";TEXTUNBEATEN "
                               + std::to_string(Unbeaten) + ";TEXTSTRUCK " + std::to_string(Struck));
    return { way, wings };
}

void PutFreedGander(Level& inn, Spot errand)
{
    constexpr float moment = 0.01f;

    writer::AddSound(inn.File, "GANDER_HONKS", MakeHonk());
    writer::AddSound(inn.File, "GANDER_CRIES", Synth().Tone(0.28f, 620, 980, 0.8f, 1).Hiss(0.1f, 2500, 1200, 0.3f).Once());
    writer::AddSound(inn.File, "GANDER_BEATS", MakeWingbeat());
    writer::AddSound(inn.File, "GANDER_STRUCK",
                     Synth().Tone(0.2f, 160, 70, 0.9f).Hiss(0.15f, 1800, 500, 0.5f).At(0.08f).Tone(0.5f, 900, 300, 0.5f, 1).Once());

    const std::string leaves = PutCirclingGander(inn);
    const auto        dive   = [&](const Diver& diver, const Dive& kind, const Round& round, const std::vector<std::string>& stops) {
        writer::AnimFrame way = MakeDive(kind, round, stops);
        way.Links.push_back({ moment, leaves });
        for (float time = 0.1f; time < way.Duration; time += 0.35f)
            way.Messages.push_back(SoundKey(time, "GANDER_BEATS"));
        for (const float time : { 0.05f, 0.8f, 1.3f })
            way.Messages.push_back(SoundKey(time, "GANDER_HONKS"));
        std::ranges::sort(way.Messages, {}, &writer::Message::Time);
        return diver.Way.Animate(way);
    };
    const std::string        warning = ";TEXT " + std::to_string(GanderDives) + " ";
    const Diver              diver   = PutDiver(inn, errand, "FREED_GANDER");
    std::vector<std::string> dives, strikes;  // he may come once more while he is still on his way back
    for (const float sees : RampDives) {
        const Dive& kind = sees < RampGusts[0] ? DownTheRamp : Weaving;
        dives.push_back(dive(diver, kind, RoundTower(sees), dives));
        strikes.push_back(diver.Wings.Animate(MakeDive(kind, RoundTower(sees, Below), strikes)));
        PutAlarm(errand, OnRamp(sees), { dives.back(), strikes.back() }).Define("PEACE 2.5" + warning + std::to_string(kind.Begins));
    }
    const Spot bouts = errand.Mark("BOUTS", {}).Define("TEXT " + std::to_string(StillAbout));
    for (int bout = 0; bout < Bouts; ++bout) {
        const Dive& kind = bout + 1 < Bouts ? AtTheLamp : AtTheLampAgain;
        const Diver last = PutDiver(bouts, bouts, "LAST_GANDER" + std::to_string(bout));  // the one before may still be whirling away
        PutAlarm(errand, Lamp, { dive(last, kind, RoundHero, {}), last.Wings.Animate(MakeDive(kind, RoundHero, {})) })
            .Define("BOUT;PEACE 1.2;TEXT " + std::to_string(bout + 1 < Bouts ? GanderDives : GanderTurnsBack) + " "
                    + std::to_string(kind.Begins));
    }
}

void PutLastErrand(Level& inn)
{
    PutViewOfTower(inn);
    const Spot errand = PutErrand(inn, Below, Errand::UseNamed, Lamp,
                                  { .Task    = Story::Beacon,
                                    .Defines = Rules{ Rule::OnlyInStoryMode,
                                                      Rule::AutoStartIfNotWon,
                                                      Rule::IntroducedOnce,
                                                      { Rule::SceneBeforeClose, "BEACON" },
                                                      Rule::AskForSaveAfter,
                                                      { Rule::LevelIfWon, "YARD P_PAKO KN" },  // from there ways lead to all that is left
                                                      Rule::GameWon,
                                                      Rule::HidesCarried,
                                                      { Rule::ReturnsAfterFall, RushIsBack } },
                                    .Text    = LightBeacon },
                                  "IT_RUSH")
                            .Mission;
    PutGusts(inn, errand);
    PutSpentRush(inn, errand);
    PutRushFlames(inn, errand);
    PutFreedGander(inn, errand);
    for (size_t lamp = 0; const std::string& lighting : PutRampLamps(inn)) {
        const Vec3f place = ++lamp < std::size(RampLamps) ? OnRamp(RampLamps[lamp - 1]) : GetWayUp().back();
        errand.PutVolume({ .Boxes = { { {}, {} } }, .Anims = { lighting } }, place - Below).Named("LAMP");  // nobody enters it
    }
    const Spot rush = PutCarriable(inn, Carriable::Rush, RushPlace);
    HideWhile(HideWhile(rush, Story::Gander.IsRunning()), Story::Beacon.IsWon());  // it lies in the way; and is used up
    PutFire(inn, Bonfire);
}

/// Whoever leaps over the rails goes back to where he was on the ramp, if the drop would hurt him: the net hangs as high as
/// harmless drops begin, and higher than anybody jumps from below, in the court and on the ramp's lower turn.
void PutNetAroundTower(Spot in)
{
    constexpr float firstHigh = 0.35f, last = 1.05f, apart = 0.1f;  // shares of the ramp

    constexpr float edge = TowerRadius + 0.15f, beyondRamp = RampRadius + 0.15f, outer = 3.6f, thick = 0.3f;
    constexpr float overCourt = 1.5f, overRamp = 1.75f;
    constexpr int   sides = 16, lowTurn = 6;

    writer::CollisionVolume net{ .EnterMessage = MsgDispose, .Id = "FallVolumeAgent_G" };
    const auto              hang = [&](float heading, float width, float height, float from, float to) {
        const Quat turn = Quat::SetAxisAngle(heading, K_UpAxis);
        net.Boxes.push_back({ turn.RotateVec3({ 0, height + thick / 2, (from + to) / 2 }),
                              { to * std::tan(width / 2), thick / 2, (to - from) / 2 },
                              turn });
    };
    for (int side = 0; side < sides; ++side)
        hang(2 * K_Pi * static_cast<float>(side) / sides, 2 * K_Pi / sides, overCourt, beyondRamp, outer);
    for (int piece = 0; piece < lowTurn; ++piece)  // from the ramp's end on, past its foot
        hang(RampStart - 0.7f + 0.4f * static_cast<float>(piece), 0.4f, overRamp, edge, beyondRamp);
    in.PutVolume(net, Tower).Named("NET").Define("RTC FALL;ONLYWARNS " + std::to_string(TooHigh));

    // Unseen checkpoints; the flight has its own. Whoever is down in the court, wherever, comes back beside the rush.
    const auto putBackAt = [&](const Vec3f& place, float heading, const writer::CollisionVolume::Box& around) {
        HideWhile(in.PutVolume({ .Boxes = { around }, .Id = "CheckpointVolAgent_G" }, place, heading).Named("CHECKPOINT"),
                  Story::Gander.IsRunning());
    };
    constexpr float low = 0.1f, high = 0.3f;
    const Vec3f     court = Court.GetCentre() - TowerFoot, size = Court.Max - Court.Min;
    putBackAt(TowerFoot, K_Pi, { { -court.x, low, -court.z }, { size.x / 2, low, size.z / 2 } });
    for (float share = firstHigh; share < last; share += apart)
        putBackAt(OnRamp(share), RampStart + share * RampTurn + QuarterTurn,
                  { K_UpAxis * high, { (RampRadius - TowerRadius) / 2, high, apart * RampTurn * RampRadius / 2 } });
}

void PutStarsAndCheese(Level& inn)
{
    const Places stars = {
        // The cellar: in the beck, and up the casks.
        { -5.6f, CellarFloor, -3.3f },
        { -5.6f, CellarFloor, -0.7f },
        CellarCasks + Vec3f{ -0.7f, 0.46f, 0.3f },
        CellarCasks + Vec3f{ -0.3f, 0.68f, 0.35f },
        { -5.2f, 0.24f, 0.37f },
        // The taproom: on the furniture, and by the fire.
        LongTable + Vec3f{ -0.7f, TableHeight, -0.15f },
        LongTable + Vec3f{ 1, TableHeight, -0.15f },
        { -0.55f, 0.53f, 3.55f },
        { 3.45f, 0.46f, 0.4f },
        { Hearth.x, 0, 3.5f },
        // Along the flight, clear of where he begins again; and around the court.
        FlightStars[0],
        FlightStars[1],
        FlightStars[2],
        CourtCasks + Vec3f{ -0.3f, 0.68f, 0.35f },
        { 6.6f, 0.24f, 3.2f },
        OnRamp(0.3f),
        OnRamp(0.7f),
    };
    const Spot hunt = PutStarHunt(inn, stars);
    for (const Stash& stash : Stashes)
        PutStash(hunt, stash);
    PutLife(inn, { 2.3f, 0.24f, 0.37f });
    PutFullLife(inn, { -3.75f, 0, 0.3f });
}

/// Out of the great cheese, and round whoever stands in the cellar. Who is quick, or cuts it off, has its plum.
void PutPlumThief(Level& inn)
{
    constexpr float snatched = 0.25f, atDoor = 0;
    constexpr Vec3f hall{ -4.1f, CellarFloor, -2.1f }, size{ 0.8f, 1, 2.9f };

    std::vector<Vec3f> way;
    for (const auto& [x, z] : { Vec2f{ GreatCheese.x, GreatCheese.z - GreatCheeseDepth },
                                { -4, -0.85f },
                                { -4.45f, -1.25f },
                                { -5.05f, -1.7f },
                                { -5.05f, -2.6f },
                                { -4.75f, -3.05f },
                                { -4.4f, -3.1f },
                                { -3.75f, -2.95f },
                                { -3.7f, -3.3f },
                                { -3.75f, Cellar.Min.z } })
        way.push_back({ x, CellarFloor, z });
    PutGoldenPlum(PutMouse(inn, hall, size, way, 4, atDoor), {}).Define("FARCOLLECT " + std::to_string(snatched));
    PutEvent(inn, hall, size, PlumThief).Define(ToldOnce);
}

}  // namespace

void PutInnPlay(Level& inn)
{
    PutWaysInAndOut(inn);
    PutLessons(inn);
    PutFeast(inn, PutOrders(inn));
    PutReminders(inn);
    PutShutDoors(inn);
    PutScents(inn);
    PutFlight(inn);
    PutLastErrand(inn);
    PutNetAroundTower(inn);
    PutStarsAndCheese(inn);
    for (const Spot& standing : { PutDrover(inn, { 4, 0, 2.9f }, 2.2f, 0), PutDrover(inn, { 4.75f, 0, 2.3f }, -1.2f, 1) })
        for (const std::string& fed : AfterTheFeast)
            HideWhile(standing, fed);  // gone to bed
    PutPlumThief(inn);
}
