/*
 * Checks the path search and the graph it runs on: nearest places, blocking, flags from the
 * ground, loading and copying. Many tests use a chessboard whose vertex numbers tell their places,
 * so paths can be worked out by hand; the cheapest way is compared with a plain relaxation
 * instead. A path runs from the goal back to the start. The loader gets hand-packed bytes: whole,
 * cut short and with bad values.
 */
#include "Scene/Navigation/AStar_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Scene/Navigation/Graph_K.h"
#include "TestScene.h"

#include <gtest/gtest.h>

#include <random>

namespace {

/// A chessboard of places, one unit apart; vertex x * side + z.
GraphLevel_K MakeBoard(int side)
{
    GraphLevel_K level;
    for (int x = 0; x < side; ++x)
        for (int z = 0; z < side; ++z)
            level.AddVertex({ static_cast<float>(x), 0, static_cast<float>(z) });
    // Joins a vertex to the next z, unless it is the last of its row, and to the next x. With a
    // side of 3, vertex 4 is joined to 5 and 7, but 5 to 8 alone. The edges must be passable both
    // ways, since searches also run from high to low numbers.
    for (int i = 0; i < side * side; ++i) {
        if (i % side + 1 < side)
            level.AddEdge(i, i + 1, true);
        if (i + side < side * side)
            level.AddEdge(i, i + side, true);
    }
    return level;
}

std::vector<int> PathOf(const AStar_K& search)
{
    return { search.GetPath().begin(), search.GetPath().end() };
}

// Appends the raw bytes of the values in order, with no padding between them. The type of an
// argument decides its size in the data: 0u takes four bytes, uint8_t{ 1 } takes one.
template <class... Values>
void Put(std::vector<std::byte>& data, Values... values)
{
    (data.insert(data.end(), reinterpret_cast<const std::byte*>(&values), reinterpret_cast<const std::byte*>(&values + 1)), ...);
}

}  // namespace

TEST(AStar_K, FindsTheCheapestWay)
{
    GraphLevel_K level = MakeBoard(10);
    // The fixed seed gives the same costs and searches on every run.
    std::mt19937 random(5);
    for (int i = 0; i < level.GetEdgeCount(); ++i) {
        const GraphLevel_K::Edge edge = level.GetEdge(i);
        // Each direction gets its own cost, so a path followed the wrong way round would show.
        // Whole numbers from 1 to 9 keep the float sums exact, and the ASSERT_EQ on the cost
        // relies on that.
        level.SetCost(edge.A, edge.B, CostSet::Other, static_cast<float>(1 + random() % 9));
        level.SetCost(edge.B, edge.A, CostSet::Other, static_cast<float>(1 + random() % 9));
    }

    AStar_K search;
    for (int i = 0; i < 200; ++i) {
        const int     from = static_cast<int>(random() % 100), to = static_cast<int>(random() % 100);
        const CostSet set = i % 2 ? CostSet::Other : CostSet::Ordinary;

        // The plain way to know: relax until nothing changes.
        std::vector<float> distances(100, 1e10f);
        distances[from] = 0;
        for (bool changed = true; changed;) {
            changed = false;
            for (int v = 0; v < 100; ++v)
                for (const GraphLevel_K::Neighbour& n : level.GetVertex(v).Neighbours) {
                    const float distance = distances[v] + n.Costs[static_cast<int>(set)];
                    changed |= distance < distances[n.Vertex];
                    distances[n.Vertex] = std::min(distances[n.Vertex], distance);
                }
        }

        ASSERT_TRUE(search.Search(level, from, to, 0, set));
        const std::vector<int> path = PathOf(search);
        ASSERT_EQ(path.front(), to);
        ASSERT_EQ(path.back(), from);
        float cost = 0;
        // The path starts at the goal, so a step leads from path[step] to path[step - 1]. When
        // start and goal are the same, the path names that vertex twice, and there is no edge to
        // look up.
        for (size_t step = 1; step < path.size() && from != to; ++step) {
            ASSERT_GE(level.FindEdge(path[step], path[step - 1]), 0);
            cost += level.GetCost(path[step], path[step - 1], set);
        }
        ASSERT_EQ(cost, distances[to]);
    }
}

TEST(AStar_K, StraysWithinItsBudget)
{
    GraphLevel_K level = MakeBoard(10);
    AStar_K      search;
    // 99 is (9, 9) and 55 is (5, 5), which takes 8 steps and so 9 places.
    search.Search(level, 99, 55);
    EXPECT_EQ(search.GetPath().GetCount(), 9);
    ASSERT_TRUE(search.Search(level, 99, 55, 50));
    // 13 places are 12 steps, half as many again as the 8 of the shortest way.
    EXPECT_EQ(search.GetPath().GetCount(), 13);
    std::vector<int> path = PathOf(search);
    EXPECT_EQ(path.back(), 99);
    // After sorting, a place that was visited twice would stand beside itself. The detour may not
    // cross its own track.
    std::sort(path.begin(), path.end());
    EXPECT_EQ(std::adjacent_find(path.begin(), path.end()), path.end());
}

TEST(AStar_K, GoesAroundWhatIsBlocked)
{
    GraphLevel_K level = MakeBoard(3);
    AStar_K      search;
    EXPECT_TRUE(search.Search(level, 3, 5));
    EXPECT_EQ(PathOf(search), (std::vector{ 5, 4, 3 }));

    // 4 is the centre, so the way leads round by 0, 1, 2 or by 6, 7, 8: five places with the two
    // ends.
    level.SetFlags(4, VertexFlag::Blocked, false);
    EXPECT_TRUE(search.Search(level, 3, 5));
    EXPECT_EQ(search.GetPath().GetCount(), 5);

    level.SetFlags(1, VertexFlag::Blocked, false);
    level.SetFlags(7, VertexFlag::Blocked, false);
    // With 1, 4 and 7 closed nothing joins the two sides. The failed search still leaves a path,
    // made of the goal and the start.
    EXPECT_FALSE(search.Search(level, 3, 5));
    EXPECT_EQ(PathOf(search), (std::vector{ 5, 3 }));
    EXPECT_TRUE(search.Search(level, 3, 3));
    EXPECT_EQ(PathOf(search), (std::vector{ 3, 3 }));

    // Takes back the flags that were set with false above.
    level.RestoreFlags();
    EXPECT_TRUE(search.Search(level, 3, 5));
    EXPECT_EQ(PathOf(search), (std::vector{ 5, 4, 3 }));
}

TEST(GraphLevel_K, FindsTheNearestOpenVertex)
{
    GraphLevel_K level = MakeBoard(10);
    EXPECT_EQ(GraphLevel_K().FindNearestVertex({}), -1);
    // The first pass searches without a grid, the second with one. Both have to agree, also for a
    // point far outside the board.
    for (int pass = 0; pass < 2; ++pass) {
        EXPECT_EQ(level.FindNearestVertex({ 4.2f, 1, 6.9f }), 47);
        EXPECT_EQ(level.FindNearestVertex({ -50, 0, 3.1f }), 3);
        level.BuildGrid(5);
    }
    level.SetFlags(47, VertexFlag::Blocked, false);
    // (4, 7) is closed now. (5, 7) is off by 0.8 and 0.1, which is nearer than (4, 6) with 0.2 and
    // 0.9.
    EXPECT_EQ(level.FindNearestVertex({ 4.2f, 1, 6.9f }), 57);
    // Refused because 0 and 1 are joined already.
    EXPECT_FALSE(level.AddEdge(1, 0, false));
    EXPECT_TRUE(level.IsWithinSteps(0, 22, 4));
    EXPECT_FALSE(level.IsWithinSteps(0, 22, 3));
}

TEST(Graph_K, BlocksWhatStandsInAVolume)
{
    TestScene scene;
    Graph_K&  graph    = *scene.New<Graph_K>("Graph_K").Get();
    *graph.GetLevel(0) = MakeBoard(3);
    graph.GetLevel(0)->SetFlags(5, VertexFlag::NeverBlocked, true);

    // The sphere of 0.6 reaches 4 and 5, both 0.5 from its centre, while 3 is 1.5 away. 5 is
    // spared by its own flag.
    graph.SetFlagsInVolume(ColBox_K::FromSphere({ 1, 0, 1.5f, 0.6f }), {}, VertexFlag::Blocked, {});
    EXPECT_TRUE(graph.GetLevel(0)->GetVertex(4).Flags.Has(VertexFlag::Blocked));
    EXPECT_FALSE(graph.GetLevel(0)->GetVertex(5).Flags.Has(VertexFlag::Blocked));
    EXPECT_FALSE(graph.GetLevel(0)->GetVertex(3).Flags.Has(VertexFlag::Blocked));
    graph.RestoreAllFlags();
    EXPECT_FALSE(graph.GetLevel(0)->GetVertex(4).Flags.Has(VertexFlag::Blocked));
}

TEST(Graph_K, AsksTheGameWhatTheGroundMeans)
{
    struct Game : ABC_ScriptManager {
        // Closes whatever ground it is asked about, so a place that stays open had no ground found
        // below it.
        uint32_t GetGroundNavFlags(uint32_t, uint32_t) override { return static_cast<uint32_t>(VertexFlag::Blocked); }
    };
    TestScene scene;
    Game      game;
    gData.ScriptMgr = &game;
    scene.AddBall({ 0, -1.5f, 0 });  // below the first place alone
    scene.World->Update(0);
    Graph_K& graph     = *scene.New<Graph_K>("Graph_K").Get();
    *graph.GetLevel(0) = MakeBoard(3);

    graph.ComputeSurfaceFlags(*scene.World);
    for (int i = 0; i < 9; ++i)
        EXPECT_EQ(graph.GetLevel(0)->GetVertex(i).Flags.Has(VertexFlag::Blocked), i == 0) << i;
    graph.RestoreAllFlags();
    // Unlike blocking by a volume, what the ground says survives the restoring of flags.
    EXPECT_TRUE(graph.GetLevel(0)->GetVertex(0).Flags.Has(VertexFlag::Blocked)) << "it stays so";
    // The game is a local of this test, so the global pointer to it may not outlast it.
    gData.ScriptMgr = nullptr;
}

TEST(Graph_K, LoadsOnlyWhatIsWhole)
{
    TestScene  scene;
    // Packs one level with vertex 0 at the origin, vertex 1 at x = 5 and a grid cell that lists
    // vertex 1. The first argument is the index that vertex 0 leads to, the second the size of the
    // grid.
    const auto makeData = [](uint32_t neighbour, uint32_t cellsPerSide = 1) {
        std::vector<std::byte> data;
        Put(data, 0u, 1u, 7u, 2u, 0u, 1u, 0u, 0u);
        Put(data, 0u, uint8_t{ 1 }, 0u, neighbour, int16_t{ 0 }, 0u, 0.0f, 0.0f, 0.0f);
        Put(data, 1u, uint8_t{ 0 }, int16_t{ 1 }, 1u, 5.0f, 0.0f, 0.0f);
        Put(data, 0u, cellsPerSide, 0u, 0u);
        Put(data, 0u, 0u, 0u, 1u);  // edge
        Put(data, 0u, Vec3f{}, Vec3f{ 5, 0, 0 }, 0u);
        Put(data, uint8_t{ 1 }, uint8_t{ 1 }, 1u, 1u, 0u);  // cell with vertex 1
        Put(data, 0u);
        return data;
    };
    const std::vector<std::byte> good = makeData(1);
    // Tries each possible cut, also in the middle of a value: anything shorter than the whole has
    // to fail. A fresh graph is used each time, so nothing is left from an earlier load.
    for (size_t size = 0; size <= good.size(); ++size) {
        Graph_K&     graph = *scene.New<Graph_K>("Graph_K").Get();
        ReadCursor_K cursor({ good.data(), size });
        graph.Load(cursor);
        ASSERT_EQ(cursor.Failed(), size < good.size()) << size;
        if (size == good.size()) {
            GraphLevel_K& level = *graph.GetLevel(0);
            EXPECT_EQ(level.FindNearestVertex({ 1, 0, 0 }), 1);  // the only one of its cell, though blocked
            EXPECT_EQ(level.GetDistance(0, 1), GraphLevel_K::Unreached);
            level.ClearFlags(1, VertexFlag::Blocked, false);
            // Counts steps and not units, for the two places lie 5 apart.
            EXPECT_EQ(level.GetDistance(0, 1), 1);
        }
    }
    std::vector<std::byte> endlessGrid = makeData(1, 60'000);
    endlessGrid.resize(endlessGrid.size() + 100'000);  // rows without cells
    // The first leads to vertex 2 where there are just 0 and 1. The second claims 60,000 cells a
    // side, 3.6 billion in the square.
    for (const std::vector<std::byte>& bad : { makeData(2), endlessGrid }) {
        Graph_K&     graph = *scene.New<Graph_K>("Graph_K").Get();
        ReadCursor_K cursor(bad);
        graph.Load(cursor);
        EXPECT_TRUE(cursor.Failed());
    }
}

TEST(Graph_K, MayHaveAnEmptyLevel)
{
    TestScene                        scene;
    // Says that there is one level and leaves the remaining words 0, so the level has no vertices,
    // which is no error.
    std::array<uint32_t, 3 + 16 + 1> stored{ 0, 1 };
    ReadCursor_K                     cursor(std::as_bytes(std::span(stored)));
    scene.New<Graph_K>("Graph_K")->Load(cursor);
    EXPECT_FALSE(cursor.Failed());
}

TEST(Graph_K, TakesCopiesOfLevels)
{
    TestScene    scene;
    Graph_K&     graph = *scene.New<Graph_K>("Graph_K").Get();
    GraphLevel_K board = MakeBoard(3);
    const int    index = graph.AddLevel(board);
    EXPECT_EQ(index, graph.GetLevelCount() - 1);
    // Added after the copy was made, so the graph's level must still count 9.
    board.AddVertex({ 9, 0, 9 });
    ASSERT_TRUE(graph.GetLevel(index));
    EXPECT_EQ(graph.GetLevel(index)->GetVertexCount(), 9);
    EXPECT_EQ(graph.GetLevel(index)->FindNearestVertex({ 1.9f, 0, 0.2f }), 6);
}
