#include "Levels/Inn/Inn.h"

#include "Levels/Inn/InnParts.h"
#include "Levels/Inn/InnPlan.h"
#include "Pieces/Daylight.h"
#include "Pieces/Waypoints.h"
#include "Writer/Light.h"

namespace {

/// Firelight, which comes from all sides at once; and the sky of a clear night.
constexpr Daylight Evening{
    .SunWay    = { -0.3f, -0.88f, -0.36f },
    .Sun       = { 0.22f, 0.18f, 0.13f },
    .Ambient   = { 0.58f, 0.52f, 0.47f },
    .IsIndoors = true,
    .Haze      = { 0.13f, 0.15f, 0.28f },
    .HazeDepth = 45,
};
constexpr Sky Night{ .Horizon = { 0.2f, 0.22f, 0.4f },
                     .Zenith  = { 0.02f, 0.03f, 0.13f },
                     .Clouds  = { 0.14f, 0.16f, 0.3f },
                     .Glow    = { 0.5f, 0.55f, 0.7f },
                     .Ground  = Evening.Haze };

/// The spot of all that the moon lights.
Spot PutMoonlight(Level& inn)
{
    constexpr float low = 0.36f;  // it hangs so that it is seen over the road, in scenes too

    const Vec3f way = Vec3f(MoonWay).Normalize();
    AddSky(inn, Vec3f{ -way.x, -low * way.y, -way.z }.Normalize(), Night);
    constexpr Vec3f moon{ 0.26f, 0.30f, 0.40f }, sky{ 0.36f, 0.37f, 0.48f };
    constexpr float candles = 2;  // times as bright, where they shine
    writer::AddLight(inn.File, "INN_MOON", { Quat::FromTo(K_ForwardAxis, way), moon, 1, sky });
    writer::AddLight(inn.File, "INN_CANDLES", { Quat::FromTo(K_ForwardAxis, way), moon * candles, 1, sky * candles });
    return inn.Put("INN_MOON", {});
}

/// Firelight on whoever is there: he stands out from stones that lie in the shade, and from the night.
void LightVisitors(Spot in)
{
    constexpr Vec3f indoors{ 1.2f, 1.07f, 0.9f }, outdoors{ 1.32f, 1.14f, 0.94f };
    constexpr float below = 1, above = 5;

    const auto light = [&](const Vec3f& min, const Vec3f& max, const Vec3f& color) {
        PutLightVolume(in, { (min.x + max.x) / 2, min.y, (min.z + max.z) / 2 }, max - min, color);
    };
    light({ Inn::Kitchen.Min.x, Inn::CellarFloor - below, Inn::Cellar.Min.z }, { Inn::Taproom.Max.x, above, Inn::Kitchen.Max.z }, indoors);
    light(Inn::Court.Min - K_UpAxis * below, { Inn::Court.Max.x, above, Inn::Court.Max.z }, outdoors);
}

}  // namespace

bool WriteInn(const std::string& folder)
{
    Level inn("KN");
    AddInnMaterials(inn);
    LightLevel(inn, Evening);
    BuildRooms(inn);
    FurnishRooms(inn);
    SeatDrovers(inn);
    LightVisitors(inn);

    const Spot outdoors = PutMoonlight(inn);
    BuildHouse(outdoors);
    BuildFrontLane(outdoors);
    BuildCourt(outdoors);
    BuildMoor(outdoors);
    PutBeaconFire(outdoors);

    AddInnScenes(inn);
    PutInnPlay(inn);
    for (const std::string tune : { "INN", "INN", "FEAST" })  // usually, when sneaking, and for the feast
        inn.Declare("AddMUSIC % " + tune);
    return inn.Save(folder) && WriteInnMusic(folder);
}
