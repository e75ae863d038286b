#pragma once

#include "Writer/Animation.h"

#include <algorithm>

namespace writer {

/// Change over the segment before and behind each key, so that the curve has no corner there.
template <class T>
struct Tangents {
    Tangents(const Curve<T>& curve, size_t i)
    {
        const Key<T>& here   = curve[i];
        const Key<T>& before = curve[i == 0 ? 0 : i - 1];
        const Key<T>& after  = curve[std::min(i + 1, curve.size() - 1)];
        const float   span   = after.Time - before.Time;
        const T       slope  = span > 0 ? (after.Value - before.Value) * (1 / span) : T{};
        In                   = slope * (here.Time - before.Time);
        Out                  = slope * (after.Time - here.Time);
    }
    T In{}, Out{};
};

}  // namespace writer
