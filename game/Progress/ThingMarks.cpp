#include "Progress/ThingMarks.h"

#include <cmath>
#include <string>

Name_K GetPlaceKey(const Vec3f& place)
{
    // The last digits of a float may differ from machine to machine: no place that a person would choose lies where it rounds.
    constexpr float step = 0.01f, shift = 0.37f;
    constexpr float farthest = 1e6f;

    std::string cell;
    for (const float coordinate : { place.x, place.y, place.z })
        cell += std::to_string(static_cast<int>(std::floor(K_Clamp(coordinate / step, -farthest, farthest) + shift))) + " ";
    return std::max(K_NameCrc(cell), Name_K{ 1 });
}

void ThingMarks::Add(Name_K thing, uint32_t times)
{
    if (thing == 0 || times == 0)
        return;
    const auto known = std::ranges::find(Marks, thing, &Mark::Thing);
    Mark&      mark  = known != Marks.end() ? *known : Marks.emplace_back(Mark{ thing });
    mark.Times       = std::min(mark.Times + times, MostTimes);
}

uint32_t ThingMarks::Count(Name_K thing) const
{
    const auto known = std::ranges::find(Marks, thing, &Mark::Thing);
    return known != Marks.end() ? known->Times : 0;
}
