#include "Pieces/Daylight.h"

#include "Writer/Effects.h"
#include "Writer/Light.h"

void LightLevel(Level& level, const Daylight& light)
{
    const Vec3f way = Vec3f(light.SunWay).Normalize();
    level.SetSun(way, light.Sun, light.Ambient);
    writer::AddFog(level.File, level.Haze = level.MakeName("HAZE"),
                   { .Color = light.Haze, .Position = { 0, -1, 0 }, .Height = light.HazeDepth });
    if (!light.IsIndoors)
        AddSky(level, -way, light.Heaven);
}

void AddSky(Level& level, const Vec3f& towardsSun, const Sky& sky)
{
    writer::Warp box;
    for (int face = 0; face < 6; ++face)
        box.Faces[static_cast<size_t>(face)] = level.AddSprite(level.MakeName("SKY"), PaintSky(face, towardsSun, sky));
    writer::AddWarp(level.File, level.World.Warp = level.MakeName("SKY"), box);
}
