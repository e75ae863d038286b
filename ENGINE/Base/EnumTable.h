#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <initializer_list>

/// A table with one row for each value of an enumeration that counts from 0 and ends with Count. Each row begins with its
/// value, in their order: a gap, a swap or a row too few doesn't compile.
///
///     constexpr EnumTable<Fruit, const char*> Names{
///         { Fruit::Apple, "APPLE" },
///         { Fruit::Plum, "PLUM" },
///     };
///     Print(Names[Fruit::Plum]);
template <class E, class T>
class EnumTable {
public:
    struct Row {
        E Key;
        T Value;
    };

    static constexpr size_t Size = static_cast<size_t>(E::Count);

    consteval EnumTable(std::initializer_list<Row> rows)
    {
        if (rows.size() != Size)
            HasNotOneRowForEachValue();
        for (const Row& row : rows) {
            if (row.Key != static_cast<E>(&row - rows.begin()))
                HasRowOutOfOrder();
        }
        std::ranges::copy(rows, Rows.begin());
    }

    constexpr const T& operator[](E key) const { return Rows[static_cast<size_t>(key)].Value; }

    constexpr auto begin() const { return Rows.begin(); }
    constexpr auto end() const { return Rows.end(); }

private:
    // Nowhere defined: the compiler names the one that it would have to call.
    static void HasNotOneRowForEachValue();
    static void HasRowOutOfOrder();

    std::array<Row, Size> Rows{};
};
