#pragma once

#include "Cast/Badgers/Badger.h"

// Dame Morven, who keeps the inn, and her cubs. At work she stands behind a table.

/// DATAS\P_MORVEN, who walks, and a file for each of her trades: P_SOUP01, P_M_POTA, P_PLAT01, P_M_CAKE.
bool WriteCooks(const std::string& folder);

/// Half her size. It stands about, reaches for a cake in two ways, or holds something out (Anim::Wait) and throws it.
Figure MakeCub(const Vec3f& shirt);
/// One that looks on, laughs at each slip (Anim::Refuse0), and leaps into what is done (Anim::Won): so far, in its own space.
/// Without a leap it only laughs.
Figure MakeCubThatLooksOn(const Vec3f& shirt, const std::optional<Vec3f>& leap);
/// One that has hidden in a cake, so far below its foot. It peeps out to laugh (Anim::Refuse0), and bursts out of what is done (Anim::Won).
Figure MakeCubInCake(const Vec3f& shirt);

inline constexpr float CubInCake = 0.62f;

inline constexpr float TableTop = 0.6f;
/// From her to the middle of the table.
inline constexpr float TableDistance = 0.5f;
