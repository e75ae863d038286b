/*
 * Finds the ground below the hero with rays and draws a soft disc on it while he is far enough
 * above it. FindGround supplies the point, normal and distance, or nothing if there is no ground
 * or he is under water. DrawLandingSpot turns the distance into darkness and builds the disc from
 * rings of vertices.
 */
#include "Objects/LandingSpot.h"

#include "Collision/CollisionHit_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"

#include <array>
#include <cmath>
#include <optional>
#include <utility>

namespace {

constexpr float Radius = 0.075f, Darkness = 0.5f;
constexpr float RadiusOnWater = 0.11f, DarknessOnWater = 0.85f;  // among its waves, and he sees that he would get wet
constexpr float Raised = 0.01f, Nearer = 0.985f;                 // above the ground and towards the eye, so that bumps don't show through

/// None for who has plunged into water: the spot would lie on its bed.
std::optional<CollisionHit_K> FindGround(Node_K& hero, float height)
{
    constexpr float reach = 15, deep = 0.4f;

    CollisionHit_K hit;
    const Vec3f    start = hero.GetWorldPosition() + K_UpAxis * height;
    // A short ray from 0.4 above the start down to it: water found there means that its surface is
    // above him.
    if (hero.GetWorld()->QueryRay({ start + K_UpAxis * deep, deep, -K_UpAxis }, hit, { SurfaceFlag::Water, HitKind::Solids }, {}))
        return std::nullopt;
    hit.Clear();
    // The ray starts within the hero, who would otherwise be able to stop it himself. Showing him
    // again has to follow on every path.
    hero.HideFromQueries();
    const bool found =
        hero.GetWorld()->QueryRay({ start, reach, -K_UpAxis }, hit, { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Solids }, {});
    hero.ShowToQueries();
    return found ? std::optional(hit) : std::nullopt;
}

}  // namespace

void DrawLandingSpot(Node_K& hero, const DrawContext_K& context)
{
    constexpr float feet = 0.05f, low = 0.04f, high = 0.15f;  // above the ground: from here to there it grows dark
    constexpr int   corners = 16;

    const std::optional<CollisionHit_K> ground = FindGround(hero, feet);
    // The ray started above his origin by feet, which is taken off again. No ground gives 0 and so
    // leaves below, which is why ground can be read after that.
    const float                         height = ground ? ground->Distance - feet : 0;
    if (height <= low)
        return;
    const bool  isWet  = ground->Flags & SurfaceFlag::Water;
    const float radius = isWet ? RadiusOnWater : Radius;
    // At a height of 0.095 the fade is 0.055 / 0.11 = 0.5, so alpha is 0.25 on land and 0.425 on
    // water.
    const float alpha  = (isWet ? DarknessOnWater : Darkness) * K_Clamp((height - low) / (high - low), 0, 1);
    const Vec3f centre = ground->Point.ToVec3() + K_UpAxis * Raised;
    // Lays the disc along the slope instead of level.
    const Quat  tilt   = Quat::FromTo(K_UpAxis, ground->Normal.ToVec3());
    const auto  corner = [&](int i, float share, float darkness) {
        const float angle = 2 * K_Pi * static_cast<float>(i) / corners;
        const Vec3f point = centre + tilt.RotateVec3(Vec3f{ std::cos(angle), 0, std::sin(angle) } * (share * radius));
        return Vertex3D{ context.ViewMatrix.TransformPoint(point) * Nearer, 0, { 0, 0, 0, darkness * alpha }, {} };
    };
    gData.MainRdr->SetDefaultMaterial();
    // Pairs of radius share and darkness share: full in the centre, nothing at the rim.
    constexpr std::array<std::pair<float, float>, 4> rings{ { { 0, 1 }, { 0.5f, 0.8f }, { 0.8f, 0.3f }, { 1, 0 } } };
    std::array<Vertex3D, 2 * (corners + 1)>          strip;
    for (size_t ring = 0; ring + 1 < rings.size(); ++ring) {
        // Corner 16 falls on corner 0 again and closes the ring, which makes 34 vertices a strip.
        for (int i = 0; i <= corners; ++i) {
            strip[2 * i]     = corner(i, rings[ring].first, rings[ring].second);
            strip[2 * i + 1] = corner(i, rings[ring + 1].first, rings[ring + 1].second);
        }
        gData.MainRdr->DrawStrip3D(strip);
    }
}
