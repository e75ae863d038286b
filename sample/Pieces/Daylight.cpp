/*
 * Turns a Daylight into sun, haze and sky. LightLevel sets them for the whole level and leaves out
 * the sky indoors; PutDaylight then adds that sky, and puts haze and sun under names of their own
 * at a spot for what lies outdoors. Both turn the sun's way round for AddSky, which wants the
 * direction towards it.
 */
#include "Pieces/Daylight.h"

#include "Writer/Effects.h"
#include "Writer/Light.h"

namespace {

void AddHaze(Level& level, const std::string& name, const Daylight& light)
{
    writer::AddFog(level.File, name, { .Color = light.Haze, .Position = { 0, -1, 0 }, .Height = light.HazeDepth });
}

}  // namespace

void LightLevel(Level& level, const Daylight& light)
{
    const Vec3f way = Vec3f(light.SunWay).Normalize();
    level.SetSun(way, light.Sun, light.Ambient);
    AddHaze(level, level.Haze = level.MakeName("HAZE"), light);
    if (!light.IsIndoors)
        AddSky(level, -way, light.Heaven);
}

Spot PutDaylight(Level& level, const Daylight& light)
{
    const Vec3f       way = Vec3f(light.SunWay).Normalize();
    const std::string air = level.MakeName("HAZE"), sun = level.MakeName("SUN");
    AddSky(level, -way, light.Heaven);
    AddHaze(level, air, light);
    writer::AddLight(level.File, sun, { Quat::FromTo(K_ForwardAxis, way), light.Sun, 1, light.Ambient });
    return level.Put(air, {}).Put(sun, {});
}

void AddSky(Level& level, const Vec3f& towardsSun, const Sky& sky)
{
    writer::Warp box;
    for (int face = 0; face < 6; ++face)
        box.Faces[static_cast<size_t>(face)] = level.AddSprite(level.MakeName("SKY"), PaintSky(face, towardsSun, sky));
    // A level holds one sky by name, so a later call takes the place of an earlier one.
    writer::AddWarp(level.File, level.World.Warp = level.MakeName("SKY"), box);
}
