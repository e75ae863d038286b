#pragma once

#include "Base/Maths_K.h"
#include "Base/Name_K.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

/// The key of a place in a level, never 0.
Name_K GetPlaceKey(const Vec3f& place);

/// What a saved game knows a thing of a level by: the place where the level has put it. So it stays the same thing whatever else
/// is added to the level, and whichever of its parts are there. Those of its kind that are there already keep their own keys.
template <class Things, class Key>
Name_K MakeSaveKey(const Vec3f& place, const Things& others, Key key)
{
    Name_K own = GetPlaceKey(place);
    while (std::ranges::find(others, own, key) != others.end())
        ++own;
    return own;
}

/// The things of one kind that were taken, broken or defeated in a level, and how often, by their save keys.
class ThingMarks {
public:
    static constexpr uint32_t MostTimes = 254;  ///< one more would read as all of an endless spawn point's

    void     Add(Name_K thing, uint32_t times = 1);  ///< nothing for 0: a thing that isn't the level's own
    uint32_t Count(Name_K thing) const;
    bool     Has(Name_K thing) const { return Count(thing) > 0; }

    struct Mark {
        Name_K   Thing = 0;
        uint32_t Times = 0;
    };
    std::vector<Mark> Marks;
};

/// How older saves tell it: bit or byte i is that of the i-th thing of its kind, in the order in which the level places them.
struct MarksByOrder {
    static constexpr size_t BitsPerWord = 32;

    std::array<uint32_t, 16> Collected{}, Broken{};  ///< thing i has bit i % 32 of word i / 32
    std::array<uint8_t, 100> Kills{};
};

/// A class of things that the hero can pick up, and whether he has been told about them. Saved.
struct ClassMark {
    Name_K Class = 0;
    bool   Shown = false;
};
