// What each kind of player gets out of each task: the game asks something of who plays, and is kind to who tries.

#include "game/Mastery/Tasks.h"
#include "game/Playing.h"

namespace {

// The seeds run from 1 to this number. The bounds in the table are sums over all these tries, so
// they have to be set anew if it changes.
constexpr int ClumsyTries = 3;

/// Of those tries together: hearts, and how often he was put back.
struct Trouble {
    // Both ends are allowed. A Least of 1 asks that at least one thing goes wrong in the tries
    // together.
    int Least, Most;
};

// The rows below fill this by position, and the test takes it apart by position, so a new field or
// another order must be followed in both.
struct Row {
    Task (*What)();
    // A reference, so the list has to outlive the row. Those used are constants of this file,
    // defined above the table and thus built before it.
    const std::vector<BlindHands>& Blind;          ///< none of them ever wins
    float                          IdleIsSafeFor;  ///< seconds; then who does nothing loses something
    Trouble                        Clumsy;         ///< he wins each time
    float                          Good;           ///< seconds: he wins at once
};

// A mark, not a length of time: the test compares with it by equality and then asks nothing of the
// idle player's harm.
constexpr float ForEver = Outcome::NeverHarmed;

const std::vector<BlindHands> OnHisFeet = {
    { .Name = "forward", .Ahead = 1 },
    { .Name = "forward and strike", .Tapped = { Key::Context }, .Ahead = 1 },
    { .Name = "forward and jump", .Tapped = { Key::Jump }, .Ahead = 1 },
    { .Name = "forward and dash", .Held = { Key::Dash }, .Ahead = 1 },
};

/// Whoever strikes beats the thief off, and no more is asked of him in the first yard.
const std::vector<BlindHands> WithTheWick = {
    { .Name = "forward", .Ahead = 1 },
    { .Name = "forward and jump", .Tapped = { Key::Jump }, .Ahead = 1 },
    { .Name = "forward and dash", .Held = { Key::Dash }, .Ahead = 1 },
};

/// Who hops all the way down bumps his head.
const std::vector<BlindHands> DownASlide = {
    { .Name = "forward", .Ahead = 1 },
    { .Name = "forward and jump", .Tapped = { Key::Jump }, .Ahead = 1 },
    { .Name = "forward and slow jumps", .Tapped = { Key::Jump }, .Ahead = 1, .Beat = 0.5f },
    { .Name = "forward and dash", .Held = { Key::Dash }, .Ahead = 1 },
};

const std::vector<BlindHands> Afloat = {
    { .Name = "forward", .Ahead = 1 },
    { .Name = "forward and paddle", .Tapped = { Key::Context }, .Ahead = 1 },
    { .Name = "paddle", .Tapped = { Key::Context } },
};

/// Of the kitchen's games.
const std::vector<BlindHands> AtHerTable = {
    { .Name = "one key", .Tapped = { Key::Right } },
    { .Name = "one key, slowly", .Tapped = { Key::Right }, .Beat = 1 },
    { .Name = "two keys in turn", .InTurn = { Key::Right, Key::Left } },
    { .Name = "four keys in turn", .InTurn = { Key::Right, Key::Down, Key::Left, Key::Up } },
    { .Name = "turning the stick", .Circles = true },
    { .Name = "turning, and one key", .Tapped = { Key::Right }, .Circles = true },
};

// Here Jump and Fight are the levers, so walking ahead has no place in the list.
const std::vector<BlindHands> AtTheLevers = {
    { .Name = "one lever", .Tapped = { Key::Jump } },
    { .Name = "both levers at once", .Tapped = { Key::Jump, Key::Fight } },
    { .Name = "both levers in turn", .InTurn = { Key::Jump, Key::Fight } },
    { .Name = "levers and steps in turn", .InTurn = { Key::Jump, Key::Fight, Key::Right, Key::Jump, Key::Fight, Key::Left } },
};

// As an example, Vermin: who stands idle is hurt before 5 seconds are over, three clumsy tries
// cost 1 to 8 hearts and setbacks together, and the good player needs less than 21 seconds.
const Row Table[] = {
    { LapOfTheYard, OnHisFeet, ForEver, { 0, 3 }, 20 },
    { WickHome, WithTheWick, ForEver, { 0, 3 }, 20 },
    { Vermin, OnHisFeet, 5, { 1, 8 }, 21 },
    { RamsPen, OnHisFeet, ForEver, { 0, 4 }, 27 },
    { OilPress, AtTheLevers, ForEver, { 0, 3 }, 12 },
    { Raft, OnHisFeet, 15, { 0, 4 }, 24 },
    { FirstSlide, DownASlide, ForEver, { 0, 6 }, 34 },
    { PeatSlide, DownASlide, 42, { 0, 8 }, 34 },
    { Dream, Afloat, ForEver, { 0, 3 }, 42 },
    { SoupBehindTheKnotHole, AtHerTable, 35, { 0, 3 }, 20 },
    { OrdersOfTheDrovers, AtHerTable, 40, { 0, 3 }, 36 },
    { Potatoes, AtHerTable, 27, { 0, 3 }, 17 },
    { Punch, AtHerTable, 55, { 0, 3 }, 16 },
    { FeastForTheDrovers, AtHerTable, 55, { 0, 3 }, 70 },
    { Plates, AtHerTable, 50, { 0, 3 }, 15 },
    { Cake, AtHerTable, 50, { 0, 3 }, 32 },
    { DishesOfTheShop, AtHerTable, 30, { 0, 3 }, 22 },
    { CubsCake, AtHerTable, ForEver, { 0, 3 }, 32 },
    { FlightFromTheGander, OnHisFeet, 4, { 1, 13 }, 28 },
    { TowerWithTheRush, OnHisFeet, ForEver, { 1, 8 }, 24 },
};

class Mastery : public testing::TestWithParam<Row> {};

// GoogleTest puts this into the name of the test, so the tasks' names must differ from each other
// and hold only letters and digits.
std::string GetName(const testing::TestParamInfo<Row>& row)
{
    return row.param.What().Name;
}

}  // namespace

TEST_P(Mastery, IsAskedForAndRewarded)
{
    const auto& [what, blind, idleIsSafeFor, clumsy, good] = GetParam();

    const Task    task = what();
    // Doing nothing must not win, whatever the row says. How long it goes unharmed is checked only
    // where a limit is given.
    const Outcome idle = PlayBlindly(task, { .Name = "idle" });
    EXPECT_FALSE(idle.HasWon);
    EXPECT_TRUE(idleIsSafeFor == ForEver || idle.Unharmed < idleIsSafeFor) << idle.Unharmed;
    for (const BlindHands& hands : blind)
        EXPECT_FALSE(PlayBlindly(task, hands).HasWon) << hands.Name;

    // Summed over the tries, so a lucky one may make up for a bad one: 3, 0 and 1 give 4, which
    // fits a row of 1 to 8.
    int trouble = 0;
    for (int seed = 1; seed <= ClumsyTries; ++seed) {
        const Outcome outcome = PlayClumsily(task, seed);
        // An EXPECT lets the other seeds run on after a failure, and the message tells which one
        // it was.
        EXPECT_TRUE(outcome.HasWon) << "clumsy, with seed " << seed;
        trouble += outcome.Hearts + outcome.Setbacks;
    }
    EXPECT_GE(trouble, clumsy.Least);
    EXPECT_LE(trouble, clumsy.Most);

    // The good player has to win without being put back, and strictly below the row's time.
    const Outcome best = PlayWell(task);
    EXPECT_TRUE(best.HasWon);
    EXPECT_EQ(best.Setbacks, 0);
    EXPECT_LT(best.Seconds, good);
    // Vermin, RamsPen and OilPress, among others, have no daring way and are done here.
    if (!task.Dare)
        return;
    const Outcome master = PlayDaringly(task);
    EXPECT_TRUE(master.HasWon);
    // Measured against the good run just played, not against a number in the table.
    EXPECT_LT(master.Seconds, best.Seconds);
    // Where there is a time to beat, it must lie between the two players: with 30, clocks of 33
    // for the good one and 28 for the daring one pass. Without one, ToBeat isn't above 0 and this
    // is left out.
    if (best.ToBeat > 0) {
        EXPECT_LT(best.ToBeat, best.Clock);
        EXPECT_GT(master.ToBeat, master.Clock);
    }
}

// One test for each row, named like Tasks/Mastery.IsAskedForAndRewarded/Vermin, so a single task
// can be picked with a filter.
INSTANTIATE_TEST_SUITE_P(Tasks, Mastery, testing::ValuesIn(Table), GetName);
