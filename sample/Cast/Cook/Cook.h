#pragma once

#include "Cast/Badgers/Badger.h"

// Dame Morven, who keeps the inn, and her cubs. At work she stands behind a table.

/// DATAS\P_MORVEN, who walks, and a file for each of her trades: P_SOUP01, P_M_POTA, P_PLAT01, P_M_CAKE.
bool WriteCooks(const std::string& folder);

/// Half her size. It stands about, reaches for a cake in two ways, or holds something out (Anim::Wait) and throws it.
Figure MakeCub(const Vec3f& shirt);
/// One that looks on, laughs at each slip (Anim::Refuse0), and leaps into what is done (Anim::Won): so far, in its own space.
Figure MakeCubThatLooksOn(const Vec3f& shirt, const Vec3f& leap);

inline constexpr float TableTop = 0.6f;
/// From her to the middle of the table.
inline constexpr float TableDistance = 0.5f;
