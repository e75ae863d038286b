/*
 * Checks that a table keyed by an enum compiles only with one row per value, in order. The concept
 * turns a failed compilation into false, so wrong tables can be tested too.
 */
#include "Base/EnumTable.h"

#include <gtest/gtest.h>

namespace {

// Count isn't a row; its value, 3, is their number.
enum class Fruit { Apple, Plum, Pear, Count };
using Prices = EnumTable<Fruit, int>;

/// Whether a table of these fruits, in this order, compiles.
template <Fruit... Fruits>
concept MakesTable = requires
{
    std::bool_constant<(Prices{ { Fruits, 1 }... }, true)>();
};

}  // namespace

TEST(EnumTable, HasOneRowForEachValueInTheirOrder)
{
    using enum Fruit;
    EXPECT_TRUE((MakesTable<Apple, Plum, Pear>));
    EXPECT_FALSE((MakesTable<Apple, Plum>));
    EXPECT_FALSE((MakesTable<Apple, Pear>));
    EXPECT_FALSE((MakesTable<Apple, Pear, Plum>));
    EXPECT_FALSE((MakesTable<Apple, Plum, Plum>));
    EXPECT_FALSE((MakesTable<Apple, Plum, Pear, Pear>));

    constexpr Prices prices{ { Apple, 3 }, { Plum, 5 }, { Pear, 7 } };
    EXPECT_EQ(prices[Plum], 5);
}
