// Whoever follows his nose, or the big dot of the radar, comes nearer with every step, wherever he stands; and the dot stays
// where it is while he runs on.

#include "Collision/CollisionHit_K.h"
#include "Collision/Primitives.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Levels/Barn/BarnPlan.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Levels/Yard/YardPlan.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/SceneSearch.h"
#include "Scene/Navigation/Graph_K.h"
#include "Scene/World_K.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"

#include <map>
#include <queue>

namespace {

// Heights above the ground at which StepTo looks for walls; HasRoom uses the lower one alone.
constexpr Vec3f Knee{ 0, 0.08f, 0 }, Nose{ 0, 0.17f, 0 };

/// Nobody walks up there.
bool IsOnSlide(const Vec3f& place)
{
    // Looks at z alone, so it holds for the whole breadth of the level at any height.
    return IsIn("SW") && place.z > sheepwash::SlideFrom && place.z < sheepwash::SlideTo;
}

/// All ground that he can walk to from a place, square by square, and how far it is from another one.
class Ground {
public:
    // Floods the ground from the start, which becomes square 0 at grid point 0, 0. Keeps a
    // reference to the world, so a Ground must not outlive the level it was made in.
    Ground(World_K& world, const Vec3f& start) : World(world)
    {
        Squares.push_back({ start });
        Numbers[{ 0, 0 }] = 0;
        // Goes by index because Explore appends to Squares while the loop runs, which may move
        // them in memory. It ends once no square leads to a new one.
        for (size_t i = 0; i < Squares.size(); ++i)
            for (int x = -1; x <= 1; ++x)
                for (int z = -1; z <= 1; ++z)
                    if (x != 0 || z != 0)
                        Explore(i, x, z);
    }

    struct Square {
        Vec3f               Place;
        int                 X = 0, Z = 0;
        // The squares from which one can step to this one, not those it leads to. MeasureTo starts
        // at the goal and goes backwards along them, so a ledge he can only come down counts in
        // the right direction.
        std::vector<size_t> Neighbours{};
        float               Way = Unreached;  ///< to the goal
    };
    static constexpr float Mesh = 0.25f, Unreached = 1e9f;

    const std::vector<Square>& GetSquares() const { return Squares; }

    // Dijkstra's search from the goal outwards. It sets Way anew for each square, so it can be
    // called again for another goal, and it has to run before GetWay tells anything but Unreached.
    void MeasureTo(const Vec3f& goal)
    {
        constexpr float beside = 0.5f, jump = 1;
        using Open = std::pair<float, size_t>;
        std::priority_queue<Open, std::vector<Open>, std::greater<>> open;
        for (size_t i = 0; i < Squares.size(); ++i) {
            const float away = (Squares[i].Place - goal).GetNormXZ();
            // All squares close around the goal are starting points, as the goal itself seldom
            // lies on the grid. One that is 0.3 away begins with 0.3, and one 0.25 further out
            // then gets 0.55.
            Squares[i].Way   = away < beside && std::abs(Squares[i].Place.y - goal.y) < jump ? away : Unreached;
            if (Squares[i].Way < Unreached)
                open.push({ Squares[i].Way, i });
        }
        while (!open.empty()) {
            // A square may be in the queue more than once. The shortest entry comes out first, and
            // what is left of the others finds no shorter way and changes nothing.
            const auto [way, i] = open.top();
            open.pop();
            for (const size_t next : Squares[i].Neighbours)
                if (const float longer = way + Vec3f::Distance(Squares[i].Place, Squares[next].Place); longer < Squares[next].Way) {
                    Squares[next].Way = longer;
                    open.push({ longer, next });
                }
        }
    }

    // Takes the best of the squares within 0.5 of the place and adds the distance to it: a square
    // with way 2 that is 0.2 off gives 2.2. It is Unreached when no square is near or none of them
    // leads to the goal.
    float GetWay(const Vec3f& place) const
    {
        float best = Unreached;
        for (const Square& square : Squares)
            if (const float away = Vec3f::Distance(square.Place, place); away < 2 * Mesh)
                best = std::min(best, square.Way + away);
        return best;
    }

    /// Where he is after these straight stretches; none when something is in the way.
    std::optional<Vec3f> Walk(Vec3f from, const std::vector<Vec3f>& stretches) const
    {
        constexpr float stride = 0.15f;

        for (const Vec3f& to : stretches) {
            // The height of the target is ignored; his own follows from the ground that StepTo
            // finds.
            const Vec3f way{ to.x - from.x, 0, to.z - from.z };
            // Rounded up, so that no step is longer than the stride: 0.4 makes 3 steps of 0.133. A
            // stretch of no length has no steps, and nothing is divided by 0.
            const float steps = std::ceil(way.GetNormXZ() / stride);
            for (float step = 0; step < steps; ++step) {
                const std::optional<Vec3f> next = StepTo(from, from.x + way.x / steps, from.z + way.z / steps);
                if (!next)
                    return {};
                from = *next;
            }
        }
        return from;
    }

private:
    std::optional<Vec3f> StepTo(const Vec3f& from, float x, float z) const
    {
        constexpr float step = 0.15f;
        Segment         down;
        // The ray runs from 0.15 above his present height to 0.15 below it, so a higher ledge or a
        // deeper drop ends the walk.
        down.Set({ x, from.y + step, z }, { x, from.y - step, z });
        CollisionHit_K hit;
        // Water is asked for along with solid ground so that it is hit first where it covers the
        // bottom, and then refused.
        if (!World.QueryRay(down, hit, { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Scenery }, {}) || hit.Flags & SurfaceFlag::Water
            || IsOnSlide({ x, 0, z }))
            return {};
        const Vec3f to(hit.Point.x, hit.Point.y, hit.Point.z);
        // Looks both there and back, so that a wall found from one side only is in the way as
        // well.
        const bool  isFree = std::ranges::none_of(std::array{ Knee, Nose }, [&](const Vec3f& height) {
            return IsSceneryBetween(&World, from + height, to + height) || IsSceneryBetween(&World, to + height, from + height);
        });
        return isFree ? std::optional(to) : std::nullopt;
    }

    void Explore(size_t from, int x, int z)
    {
        const int  toX = Squares[from].X + x, toZ = Squares[from].Z + z;
        // Reckoned from square 0 and the grid numbers, not from the last square, so that rounding
        // doesn't add up and a grid point has the same x and z from whichever side it is reached.
        const auto place = StepTo(Squares[from].Place, Squares[0].Place.x + Mesh * static_cast<float>(toX),
                                  Squares[0].Place.z + Mesh * static_cast<float>(toZ));
        if (!place)
            return;
        // The number is that of the square pushed next, so nothing may be added in between. For a
        // known grid point, insert leaves the old number, and the square keeps the height at which
        // it was first reached.
        const auto [known, isNew] = Numbers.insert({ { toX, toZ }, Squares.size() });
        if (isNew)
            Squares.push_back({ *place, toX, toZ });
        Squares[known->second].Neighbours.push_back(from);
    }

    World_K&                              World;
    std::vector<Square>                   Squares;
    std::map<std::pair<int, int>, size_t> Numbers;
};

bool HasRoom(World_K& world, const Vec3f& place)
{
    // Places closer than this to a wall at knee height are passed over in the test, since he
    // couldn't stand there.
    constexpr float room = 0.12f;
    return std::ranges::none_of(std::array{ Vec3f{ room, 0, 0 }, Vec3f{ -room, 0, 0 }, Vec3f{ 0, 0, room }, Vec3f{ 0, 0, -room } },
                                [&](const Vec3f& aside) { return IsSceneryBetween(&world, place + Knee, place + Knee + aside); });
}

struct Task {
    // Missions that SkipTo takes as won already, which decides what the nose leads to next.
    std::vector<const char*> Won{};
    std::optional<Vec3f>     From{};    ///< else from where the level begins
    std::optional<Vec3f>     Foot{};    ///< of perches that lead up to the goal, or a spoon that throws him there
    // When set, Foot counts only while this very place is the goal; without it, Foot stands in for
    // whatever goal the task has.
    std::optional<Vec3f>     Thrown{};  ///< that spoon leads only there
    const char*              Load{};    ///< he carries it
};

struct Chapter {
    const char*       Name;
    const char*       Play;
    std::vector<Task> Tasks;
};

// GoogleTest finds this by its argument's type and uses it to show the parameter.
void PrintTo(const Chapter& chapter, std::ostream* stream)
{
    *stream << chapter.Name;
}

// An empty task stands for the level as it begins, with nothing won, nothing carried and no detour
// by a foot.
const Chapter Chapters[] = {
    { "Yard",
      "YARD P_PAKO",
      { { .Foot = OnGround(PondSpoon.x, PondSpoon.y), .Thrown = GetApplePlaces()[2] },
        { .Won = { "MISSION_TUTORIAL1" }, .Foot = OnGround(FirstPost.x, FirstPost.y) },
        { { "MISSION_SWITCH1", "MISSION_SWITCH2", "MISSION_CONTAINER1" } } } },
    { "Barn",
      "MB P_PAKO",
      { {},
        { { "MISSION_TUTORIAL5" } },
        { { "MISSION_SWITCH1" } },
        { { "MISSION_SWITCH2" } },
        { .From = barn::Sacks[0] + Vec3f{ 0.3f, 0, 0 }, .Load = "Sack1" },
        { { "MISSION_SWITCH3", "MISSION_CONTROLPANEL1", "MISSION_SWITCH4" } } } },
    { "Moor",
      "SW P_PAKO",
      { {},
        { { "MISSION_GOTO1" } },
        { { "MISSION_GLISSADE1" }, sheepwash::Lantern },
        { { "MISSION_COLLECTTRIGGER1" }, sheepwash::Lantern } } },
    { "Inn",
      "KN P_PAKO",
      { {}, { { "MISSION_COOKINGSOUPYESNO1" } }, { { "MISSION_COOKINGMORVENTI1" } }, { { "MISSION_MORVENTIMAKING1" } } } },
};

}  // namespace

using NoseIn = testing::TestWithParam<Chapter>;
// The name becomes the end of the test's name, so it has to be unique here and made of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(Playthrough, NoseIn, testing::ValuesIn(Chapters), [](const auto& info) { return info.param.Name; });

TEST_P(NoseIn, LeadsNearerFromAnywhere)
{
    constexpr int   triesForTask = 600;
    constexpr float inCorners    = 0.15f;  // from among casks and crates, and from the terrace, it leads over the edge
    constexpr float head = 0.2f, stretch = 0.6f, least = 0.3f, atGoal = 0.9f;

    const Chapter& chapter = GetParam();
    Pilot          pilot({ .Play = std::string("PlayLevel ") + chapter.Play, .AwaitsHero = false });
    WaitForControl(pilot, 60);
    const Vec3f  start = pilot.GetPosition();
    // With a fixed seed each run tries the same places, so a miss can be found again.
    std::mt19937 dice(1);
    int          tries = 0;
    for (const Task& task : chapter.Tasks) {
        SkipTo(pilot, task.From.value_or(start), task.Won);
        if (task.Load)
            PickUp(pilot, task.Load);
        World_K&             world = *pilot.GetHero().GetNode()->GetWorld();
        // Made anew for each task and only after skipping and picking up, because the ground is
        // flooded from where he stands then.
        Ground               ground(world, pilot.GetPosition());
        std::optional<Vec3f> measured;
        int                  triesNow = 0, misses = 0;
        std::string          where;
        for (int i = 0; i < triesForTask; ++i) {
            const Vec3f place = ground.GetSquares()[dice() % ground.GetSquares().size()].Place;
            // Set straight on the node, as no frame runs in this loop. The transform has to be
            // updated before the nose and the radar are asked.
            pilot.GetHero().GetNode()->SetWorldPosition(place);
            pilot.GetHero().GetNode()->UpdateTransform();
            const std::optional<Vec3f> goal = Smell_G::FindTarget(), bend = ScriptMgr().Smells->FindNextBend();
            ASSERT_TRUE(goal && bend);
            // Measuring visits the whole ground, so it is done again only when the goal has
            // changed, as it may from place to place.
            if (!measured || !goal->IsEqual(*measured)) {
                measured           = goal;
                // In the Yard's first task the way is measured to the spoon while the apple it
                // throws him to is the goal; for another apple it is measured to the apple itself.
                const bool isAbove = task.Foot && (!task.Thrown || (*task.Thrown - *goal).GetNormXZ() < K_Epsilon);
                ground.MeasureTo(isAbove ? *task.Foot : *goal);
            }
            const float way = ground.GetWay(place);
            if (way >= Ground::Unreached || way < atGoal || !HasRoom(world, place))
                continue;  // he has to jump for it, is there, or can't stand here

            SmellTrail trail;
            trail.BuildPath(world, place + K_UpAxis * head, *goal);
            // Never less than the stretch, so the shares given to GetPoint stay within 0 and 1. A
            // trail of 2.4 is asked at 0.125 and 0.25, and one shorter than 0.6 at its middle and
            // its end.
            const float length = std::max(trail.GetLength(), stretch);
            const Vec3f toBend = *bend - place;
            // Good means that he can walk there and has come nearer by a share of the distance:
            // 0.7 of it when he could walk straight to the goal, else 0.3. With 5 to go and an end
            // 0.6 away, less than 4.82 must be left, or less than 4.58 on open ground.
            const auto  isGood = [&](const Vec3f& halfWay, const Vec3f& end) {
                const std::optional<Vec3f> there = ground.Walk(place, { halfWay, end });
                return there
                    && ground.GetWay(*there)
                           < way - std::max((end - place).GetNormXZ(), least) * (ground.Walk(place, { *goal }) ? 0.7f : 0.3f);
            };
            // Goes towards the dot for 0.6 at most and not past it: a dot 3 away is followed for a
            // fifth of the way, one 0.4 away up to the dot itself.
            const Vec3f byDot = place + toBend * std::min(stretch / std::max(toBend.GetNormXZ(), K_Epsilon), 1.0f);
            const bool  isNoseRight =
                trail.GetLength() > 0 && isGood(trail.GetPoint(stretch / 2 / length), trail.GetPoint(stretch / length));
            const bool isDotRight = isGood(Vec3f::Lerp(place, byDot, 0.5f), byDot);
            ++triesNow;
            if (!isNoseRight || !isDotRight) {
                ++misses;
                where += "\n" + std::string(isNoseRight ? "" : "nose ") + (isDotRight ? "" : "radar ")
                       + testing::PrintToString(std::array{ place.x, place.y, place.z });
            }
        }
        // Up to 15 in 100 may go wrong: of 200 places that counted, 30 may miss.
        EXPECT_LE(static_cast<float>(misses), inCorners * static_cast<float>(triesNow))
            << "of " << triesNow << ", on the way to " << measured->x << ", " << measured->z << ", from" << where;
        tries += triesNow;
    }
    // Places may be passed over above, so this makes sure that more than 300 were really tried,
    // over all tasks of the chapter.
    EXPECT_GT(tries, triesForTask / 2);
}

TEST_P(NoseIn, LeadsThroughNoWallToWhatIsLeftToFindAfterTheStory)
{
    constexpr Vec3f knee{ 0, 0.05f, 0 }, over{ 0, 0.5f, 0 };  // above what he can jump on
    constexpr float detour = 1.5f, beside = 0.5f;
    constexpr int   fewStarts = 200;

    Pilot pilot({ .Play = std::string("PlayLevel ") + GetParam().Play, .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    // Wins everything but the collecting, so that only finds are left. The unlocks are brought up
    // to date once all records are set.
    for (const MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll())
        if (MissionRecord* const record = volume->GetRecord(); record && record->Type != MissionType::Collect)
            record->SetWon(true);
    ScriptMgr().UpdateUnlocks();
    WaitForControl(pilot);

    World_K&            world = *pilot.GetHero().GetNode()->GetWorld();
    const GraphLevel_K& graph = *world.Graphs[0]->GetLevel(0);
    Ground              ground(world, pilot.GetPosition());
    const auto          listPoints = [&](int vertex, const Vec3f& goal) {
        return SmellWays(world, graph.GetVertex(vertex).Position + knee).ListPoints(goal);
    };
    std::vector<int> starts;  // but for rooms whose doors never open
    // Takes evenly spread vertices: of 1000 it takes every sixth, 167 in all, and with fewer than
    // 200 it takes each one.
    for (int vertex = 0; vertex < graph.GetVertexCount(); vertex += 1 + graph.GetVertexCount() / fewStarts)
        if (!listPoints(vertex, pilot.GetPosition()).empty())
            starts.push_back(vertex);
    for (const IT_COLLECT_G* const find : IT_COLLECT_G::GetAll()) {
        if (!find->NeedsSave())
            continue;
        const Vec3f& goal = find->GetHomePosition();
        ground.MeasureTo(goal);
        for (const int start : starts) {
            const std::vector<Vec3f> way = listPoints(start, goal);
            // The line below reads the last point but one, so there have to be two.
            ASSERT_GE(way.size(), 2);
            const Vec3f& last     = way[way.size() - 2];
            // He may walk a little round from the last bend: with the goal 2 away, anything under
            // 3.5 will do.
            const bool   isOnFoot = ground.GetWay(last) < detour * Vec3f::Distance(last, goal) + beside;
            // Otherwise he has to jump, so the line between the two must be free half a unit up.
            // The bend is lifted to the goal's height first if it lies lower, or the edge he jumps
            // onto would be in the way.
            ASSERT_TRUE(isOnFoot || !IsSceneryBetween(&world, Vec3f{ last.x, std::max(goal.y, last.y), last.z } + over, goal + over))
                << "from " << last.x << ", " << last.z << " to " << goal.x << ", " << goal.z;
        }
    }
}

namespace {

struct Stretch {
    Vec3f From, To;
};

/// Straight on. The big dot must stay where it is, seen from him.
void RunPastDot(Pilot& pilot, const Stretch& run)
{
    // The turn allowed from one look to the next, not over the whole run.
    constexpr float mostTurn = 60 * K_Pi / 180, near = 0.8f, there = 0.3f;

    const auto findDot = [] { return ScriptMgr().Smells->FindNextBend().value_or(Vec3f()); };
    pilot.GetMover().TeleportAndHold(run.From);
    pilot.Wait(0.3f);
    Vec3f       way  = FlatDirection(findDot() - pilot.GetPosition());
    float       turn = 0;
    std::string seen;
    // Also ends close to the goal, where the direction to it swings round quickly even though the
    // dot keeps still.
    const auto  isThere = [&] { return pilot.GetDistanceTo(run.To) < there || pilot.GetDistanceTo(*Smell_G::FindTarget()) < near; };
    pilot.Until("run there", isThere, 10, [&] {
        pilot.SteerTo(run.To);
        // The dot is found first; then way takes the new direction and before gets the old one.
        const Vec3f dot = findDot(), before = std::exchange(way, FlatDirection(dot - pilot.GetPosition()));
        // Rounding can bring the product a little over 1, where acos gives no number; hence the
        // clamp. Only the largest turn is kept: after 20, 5 and 70 degrees it is 70, and the run
        // fails.
        turn = std::max(turn, std::acos(K_Clamp(way.DotProduct(before), -1, 1)));
        seen += " " + testing::PrintToString(std::array{ dot.x, dot.z });
    });
    // Lets go of the stick, which would otherwise still be held when the next run begins.
    pilot.Steer({});
    EXPECT_LT(turn, mostTurn) << "from " << run.From.x << ", " << run.From.z << " to " << run.To.x << ", " << run.To.z << " it shows"
                              << seen;
}

}  // namespace

TEST(Radar, ShowsTheSameWayToWhoRunsStraightOn)
{
    const Vec3f basket = OnGround(AppleBasket.x, AppleBasket.y), beforeFlag = OnGround(WickGoal.x - 0.4f, WickGoal.y - 0.75f),
                beforePond = OnGround(-1, -0.6f), behindPond = OnGround(-4.3f, -1), barnGate = OnGround(4, BarnLane);
    const Vec3f onTerrace{ 2.4f, TerraceHeight, 2.9f }, onSteps{ HouseDoor.x, TerraceHeight, 2.6f };

    Pilot      pilot({ .Play = "PlayLevel YARD P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    // True when the dot lies on the goal itself, with no bend before it.
    const auto showsGoal = [] { return ScriptMgr().Smells->FindNextBend()->IsEqual(*Smell_G::FindTarget()); };
    WaitForControl(pilot, 60);
    // Puts him on one target after another until the nose leads to the basket. The distance is
    // squared, so 0.01 means within 0.1.
    pilot.Until(
        "have all apples", [&] { return Vec3f::GetDist2XZ(*Smell_G::FindTarget(), basket) < 0.01f; }, 30,
        [&] { pilot.GetMover().SetPosition(*Smell_G::FindTarget()); });
    for (const Stretch& run :
         { Stretch{ OnGround(0, -3), basket }, { barnGate, basket }, { behindPond, beforePond }, { beforePond, basket } })
        RunPastDot(pilot, run);
    RunPastDot(pilot, { onTerrace, onSteps });
    pilot.GetMover().TeleportAndHold(onTerrace);
    pilot.Wait(0.3f);
    EXPECT_TRUE(showsGoal()) << "the basket lies in sight below";

    // The second half has another goal, with these missions won. The stoat is beaten before he
    // takes the wick, and the same ground is then run over with it.
    SkipTo(pilot, OnGround(WickPlace.x + 0.4f, WickPlace.y - 0.3f), { "MISSION_TUTORIAL1", "MISSION_SWITCH1" });
    Beat(pilot, "STOAT");
    PickUp(pilot, "IT_WICK");
    for (const Stretch& run : { Stretch{ behindPond, beforePond }, { beforePond, beforeFlag }, { onTerrace, onSteps } })
        RunPastDot(pilot, run);
    pilot.GetMover().TeleportAndHold(beforePond);
    pilot.Wait(0.3f);
    EXPECT_TRUE(showsGoal()) << "nothing but the wick is in his way";
}

TEST(Radar, ShowsTheWayUpToAnotherFloorAndWhatLiesInSightBelow)
{
    constexpr float floor = 0.8f;
    constexpr Vec3f byDoor{ barn::DoorX, 0, barn::LaneZ }, laneEnd{ 11, 0, barn::LaneZ }, byHurdles{ 2.6f, 0, 5.4f };

    Pilot      pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    const auto findDot = [] { return ScriptMgr().Smells->FindNextBend().value_or(Vec3f()); };
    // Waits for control as well, since arriving at a place may set something off.
    const auto standOn = [&](const Vec3f& place) {
        pilot.GetMover().TeleportAndHold(place);
        pilot.Wait(0.5f);
        WaitForControl(pilot);
    };
    WaitForControl(pilot, 60);
    AwaitMission(pilot, "MISSION_TUTORIAL5");
    for (const Stretch& run :
         { Stretch{ byDoor, { 4, 0, barn::LaneZ } }, { laneEnd, { 7.5f, 0, barn::LaneZ } }, { byHurdles, { 4, 0, 5.4f } } }) {
        RunPastDot(pilot, run);
        // The goal lies a floor higher, yet the dot itself has to stay below that height: both
        // must hold at once.
        EXPECT_GT(ScriptMgr().Smells->GetRise(), floor);
        EXPECT_LT(findDot().y, floor) << "where he gets up, not what lies above";
    }
    // Stops one short of the last step, as each is checked against the one after it.
    for (int step = 1; step < barn::StairSteps; ++step) {
        standOn(barn::StairStep(step));
        EXPECT_LT(Vec3f::Distance(findDot(), barn::StairStep(step + 1)), 0.4f) << "up from step " << step;
    }

    // Once he has stood at all three, the dot is expected to lead down into the hay, which the
    // next loop checks from the loft.
    for (const int flower : { 0, 1, 2 })
        standOn(barn::Sneezeworts[flower]);
    for (const Vec3f& top : { barn::PlankEnd, barn::PlankEnd + Vec3f{ 0, 0, 0.8f }, { 9, barn::LoftHeight, 6.1f } }) {
        standOn(top);
        // Both sides are squared: the dot has to lie within the hay's circle as seen from above.
        EXPECT_LT(Vec3f::GetDist2XZ(findDot(), barn::Hay), barn::HayRadius * barn::HayRadius)
            << "from " << top.x << ", " << top.z << " to " << findDot().x << ", " << findDot().z;
        // Negative as the goal is below him now, by more than 0.4.
        EXPECT_LT(ScriptMgr().Smells->GetRise(), -floor / 2);
        RunPastDot(pilot, { top, barn::Hay });
    }
}

TEST(Radar, ShowsWhatLiesOnTheTerraceToWhoCanJumpUpToIt)
{
    const std::vector<Vec3f> apples = GetApplePlaces();

    Pilot pilot({ .Play = "PlayLevel YARD P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    // Standing on the first two takes them out of the choice, so that the one on the terrace can
    // become the nearest.
    for (size_t i = 0; i < 2; ++i) {  // the other two lie nearer to who walks
        pilot.GetMover().TeleportAndHold(apples[i]);
        pilot.Wait(0.5f);
    }
    pilot.GetMover().TeleportAndHold(OnGround(0, -3));
    pilot.Wait(1);  // a toadstool has thrown him
    for (const float x : { -0.8f, -1.0f, -1.25f }) {
        pilot.GetMover().TeleportAndHold({ x, 0, StepsEdge - 0.28f });
        pilot.Wait(0.5f);
        // The dot must lie on the last apple itself, within 0.1, and not on a bend of a way round
        // by foot.
        EXPECT_LT(Vec3f::GetDist2XZ(ScriptMgr().Smells->FindNextBend().value_or(Vec3f()), apples.back()), 0.01f) << x;
    }
}

TEST(Nose, LeadsDownFromTheLoftAndOutBehindTheBales)
{
    constexpr float drop = 7, floorEnds = 9;
    constexpr Vec3f nose{ 0, 0.2f, 0 };

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    SkipTo(pilot, barn::OilTap, { "MISSION_TUTORIAL5", "MISSION_SWITCH1", "MISSION_SWITCH2", "MISSION_SWITCH3", "MISSION_CONTROLPANEL1" });
    // Begins the level again after the missions have been skipped, so that it is set up for what
    // comes after them.
    pilot.Command("PlayLevel MB P_PAKO");
    pilot.Wait(1);
    AwaitMission(pilot, "MISSION_SWITCH4");  // with the badgers

    World_K& world = *pilot.GetHero().GetNode()->GetWorld();
    // Less than 7 from each of these places along the beam, so a longer way round through the loft
    // would fail.
    for (const float x : { 8.0f, 9.5f, barn::Press.x })
        EXPECT_LT(SmellWays(world, Vec3f{ x, barn::LoftHeight, barn::BeamZ } + nose).Measure(barn::OilTap), drop) << "from " << x;
    for (const Vec3f& from : { barn::OilTap, { 10, 0, 5.2f }, { 9.8f, 0, 3.4f } }) {
        const std::vector<Vec3f> way = SmellWays(world, from + nose).ListPoints(barn::Doorstep);
        // Each point has to be either past x 9 or on the lane's side of the bales; one with
        // neither would lead through where they lie.
        EXPECT_THAT(way,
                    testing::Each(testing::Truly([](const Vec3f& point) { return point.x > floorEnds || point.z < barn::LaneBalesZ; })));
    }
}

TEST(Nose, LeadsWhoStandsBetweenTheCellarsRampAndItsCasksRoundToTheRampsFoot)
{
    constexpr Vec3f nose{ 0, 0.2f, 0 };
    constexpr float onFloor = 0.2f;

    Pilot pilot({ .Play = "PlayLevel KN P_PAKO CELLAR", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    World_K& world = *pilot.GetHero().GetNode()->GetWorld();
    for (const Vec2f& from : { Vec2f{ -3.88f, -0.7f }, { -3.85f, -1.2f } }) {
        SCOPED_TRACE(testing::Message() << from.x << " " << from.y);
        const std::vector<Vec3f> way = SmellWays(world, Vec3f{ from.x, Inn::CellarFloor, from.y } + nose).ListPoints(Inn::ByTheTaproom);
        // More than two points means that there is a bend between start and goal, so way[1] is
        // that first bend.
        ASSERT_GT(way.size(), 2u);
        // It has to lie within 0.2 of the cellar's floor, at the foot of the ramp and not
        // somewhere up its side.
        EXPECT_LT(way[1].y, Inn::CellarFloor + onFloor);
    }
}

TEST(Nose, LeadsWhoHasRunPastTheCellarsRampStraightUpIt)
{
    // The ramp's edge: half its width to the side of the middle of its foot.
    constexpr float nose = 0.2f, besideRamp = Inn::ChuteFoot.x - Inn::ChuteWidth / 2;

    Pilot pilot({ .Play = "PlayLevel KN P_PAKO CELLAR", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    World_K& world = *pilot.GetHero().GetNode()->GetWorld();
    for (const Vec2f& from : { Vec2f{ -2.1f, -3 }, { -2.1f, -3.2f }, { -2.5f, -3.2f } }) {
        SCOPED_TRACE(testing::Message() << from.x << " " << from.y);
        const std::vector<Vec3f> way = SmellWays(world, { from.x, Inn::CellarFloor + nose, from.y }).ListPoints(Inn::ByTheTaproom);
        // No point may lie beyond that edge, or he would be sent back round the ramp that he
        // stands beside.
        EXPECT_THAT(way, testing::Each(testing::Truly([](const Vec3f& point) { return point.x > besideRamp; })));
    }
}

TEST(Nose, TurnsTheViewForGoodAndNeverOverHisHeadBesideARock)
{
    // The y of a direction of length 1 is the sine of its slope, so 0.65 allows about 40 degrees
    // down.
    constexpr float steepest = 0.65f;  // the sine of its look down

    Pilot pilot({ .Play = "PlayLevel SW P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    for (const Vec2f& place : { Vec2f{ 3.3f, -3.83f }, { 3.6f, -3.83f }, { 3.85f, -3.83f }, { 4, -4.9f } }) {
        SCOPED_TRACE(place.x);
        pilot.Wait(1);  // until the last trail has faded
        pilot.GetMover().TeleportOriented({ place.x, sheepwash::Tops, place.y }, {});
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.5f);
        pilot.Press(Key::Search, 0.1f);
        ASSERT_TRUE(pilot.GetHero().GetSmellDirection());
        // Kept as it was right after the sniff, to compare the view with it at the end.
        const Vec3f way = FlatDirection(*pilot.GetHero().GetSmellDirection());
        pilot.Wait(0.4f);  // it may have been above him
        // Looks at every frame, as the camera might pass over his head for a moment and be right
        // again at the end.
        for (const float end = pilot.GetTime() + 2.5f; pilot.GetTime() < end;) {
            pilot.RunFrame();
            ASSERT_GT(LensOf(pilot).GetDirection().y, -steepest);
        }
        EXPECT_GT(LooksAlong(pilot, way), 0.94f);
    }
}

TEST(Nose, LooksAlongTheTrailAndNotDownOnHimWhereverHeHasHisBackToAWall)
{
    constexpr float turned = 1.5f, watched = 1;  // seconds
    // About 53 degrees. Unlike the test before, this one compares the angle itself, hence the asin
    // below.
    constexpr float steepest = 0.93f;            // radians: he is in the picture, too
    constexpr float near = 1, far = 2;           // ahead of him

    struct Place {
        const char* Name;
        float       X, Z;
    };
    constexpr Place places[]{ { "between the tor and the toadstool's rock", 2.93f, -5.4f },
                              { "between the tors", 3.39f, -3.84f },
                              { "in the corner behind the nettles", -8.06f, -3.62f },
                              { "behind its wall", -8.01f, -4.77f } };

    Pilot pilot({ .Play = "PlayLevel SW P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 60);
    for (const auto& [name, x, z] : places) {
        // Four quarter turns, so that the camera also begins where the wall leaves it no room.
        for (const float view : { 0.0f, K_Pi / 2, K_Pi, 3 * K_Pi / 2 }) {
            SCOPED_TRACE(std::string(name) + ", first seen along " + std::to_string(view));
            pilot.GetMover().TeleportOriented({ x, sheepwash::Tops, z }, {});
            pilot.GetHero().ResetCamera();
            // Comes after the reset, which would otherwise choose the view by itself.
            CameraOf(pilot).BeginFrom({ std::sin(view), 0, std::cos(view) });
            pilot.Wait(0.5f);
            pilot.Press(Key::Search, 0.1f);
            const std::optional<Vec3f>& trail = pilot.GetHero().GetSmellDirection();  // none: he sees along it already
            // Worked out at once, before any more frames run, because trail only refers to what
            // the hero holds.
            const Vec3f                 way   = FlatDirection(trail ? *trail : LensOf(pilot).GetDirection());
            pilot.Wait(turned);
            for (const float end = pilot.GetTime() + watched; pilot.GetTime() < end;) {
                pilot.RunFrame();
                const Vec3f feet = pilot.GetPosition();
                ASSERT_GT(std::asin(LensOf(pilot).GetDirection().y), -steepest);
                // Both points lie at the height of his feet, so the ground ahead has to be in the
                // picture for as long as it is watched.
                ASSERT_TRUE(IsOnScreen(pilot, feet + way * near) && IsOnScreen(pilot, feet + way * far));
            }
        }
    }
}

namespace {

struct WalledCorners {
    const char*        Name;
    const char*        Level;
    // Each is tried with eight headings.
    std::vector<Vec3f> Places;
};

void PrintTo(const WalledCorners& corners, std::ostream* stream)
{
    *stream << corners.Name;
}

const WalledCorners AllCorners[] = {
    { "Yard", "YARD", { { 4.94f, 0, -2.83f }, { 4.67f, 0.03f, -4.67f }, { 4.67f, 0, 1.93f }, { -4.67f, 0, 4.67f } } },
    { "Barn", "MB", { { 1.79f, 0, -0.45f }, { 0.33f, 0, 0.33f } } },
    { "Moor", "SW", { { 4.88f, sheepwash::Tops, -10.38f }, { -7.88f, sheepwash::Tops, -5.02f }, { -7.98f, sheepwash::Tops, -1.92f } } },
    { "Inn", "KN", { { -5.8f, 0, 1.81f }, { -5.8f, 0, 0.39f }, { -0.47f, 0, 2.76f }, { -5.61f, -0.7f, -0.57f } } },
};

}  // namespace

using NoseInCorners = testing::TestWithParam<WalledCorners>;
INSTANTIATE_TEST_SUITE_P(Playthrough, NoseInCorners, testing::ValuesIn(AllCorners), [](const auto& info) { return info.param.Name; });

TEST_P(NoseInCorners, ShowsAllOfWhoSniffsAndNeverLarge)
{
    constexpr float soon = 0.7f, watched = 2.3f;  // seconds
    constexpr float largest = 1 / 3.0f;           // of the picture's height
    // Offsets to the side and upwards from his feet: the lowest and the highest point, and one on
    // either side at half height.
    constexpr Vec2f parts[]{ { 0, 0.01f }, { 0, 0.24f }, { -0.05f, 0.12f }, { 0.05f, 0.12f } };

    Pilot pilot({ .Play            = std::string("PlayLevel ") + GetParam().Level + " P_PAKO",
                  .Lines           = "CheatNoRtc ON",
                  .FramesPerSecond = 30,
                  .AwaitsHero      = false });
    WaitForControl(pilot, 60);
    // He stays about 4 seconds for each heading, so over half a minute in one place, where nothing
    // may end the test early.
    pilot.Command("PlayerInvincible");
    for (const Vec3f& place : GetParam().Places) {
        for (int heading = 0; heading < 8; ++heading) {
            SCOPED_TRACE(testing::Message() << place.x << ", " << place.z << ", heading " << heading);
            // Turns by 45 degrees each time: heading 3 looks along 135.
            pilot.GetMover().TeleportOriented(place, TurnAbout(K_UpAxis, static_cast<float>(heading) * K_Pi / 4));
            pilot.GetHero().ResetCamera();
            pilot.Wait(1);
            pilot.Press(Key::Search, 0.1f);
            // The press has taken 0.1 already, so the watching begins 0.7 seconds after the key
            // went down.
            pilot.Wait(soon - 0.1f);
            for (const float end = pilot.GetTime() + watched; pilot.GetTime() < end; pilot.RunFrame()) {
                // Taken from the line between eye and hero, not from his heading, so that the side
                // points are at his left and right in the picture whichever way he faces. It is
                // found anew each frame since the camera moves.
                const Vec3f side = SideOf(pilot.GetPosition() - pilot.GetEye());
                // Begin the wrong way round, so that the first point sets both.
                float       top = 1, bottom = 0;
                for (const Vec2f& part : parts) {
                    Vec2f       seen;
                    float       depth;
                    const Vec3f point = pilot.GetPosition() + side * part.x + K_UpAxis * part.y;
                    // Has to hold before the projected height is used; a point outside the picture
                    // would spoil the measure.
                    ASSERT_TRUE(IsOnScreen(pilot, point)) << part.x << ", " << part.y;
                    CameraOf(pilot).GetViewport()->ProjectPoint(point, seen, depth);
                    top    = std::min(top, seen.y);
                    bottom = std::max(bottom, seen.y);
                }
                // From 0.4 to 0.7 of the picture's height he takes up 0.3, which will do; from 0.3
                // to 0.7 he would be too large.
                ASSERT_LT(bottom - top, largest);
            }
        }
    }
}
