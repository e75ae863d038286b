#pragma once

#include "Craft/Level.h"
#include "Craft/Pictures.h"

/// The light and the air of a level. What isn't told is that of a fair morning.
struct Daylight {
    Vec3f SunWay{ 0.45f, -0.75f, 0.55f };  ///< where its rays go, and shadows fall
    Vec3f Sun{ 0.70f, 0.64f, 0.52f };
    Vec3f Ambient{ 0.47f, 0.49f, 0.55f };
    Sky   Heaven{};
    bool  IsIndoors = false;  ///< then there is no sky
    Vec3f Haze{ 0.74f, 0.80f, 0.84f };
    float HazeDepth = 90;  ///< the less, the thicker
};

void LightLevel(Level& level, const Daylight& light = {});
/// For a level that is lit as indoors, and has a way out: its sky, and the spot of all that is outdoors.
Spot PutDaylight(Level& level, const Daylight& light = {});
/// The same without air and light.
void AddSky(Level& level, const Vec3f& towardsSun, const Sky& sky);
