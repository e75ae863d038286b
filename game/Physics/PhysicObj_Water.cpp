// A body floats as the box around it would: water lifts and brakes each of the eight corners.

#include "Physics/PhysicObj_G.h"

#include "Flow/ScriptManager_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/Geometry/Surface_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

#include <algorithm>

namespace {

constexpr float RippleHeight = 0.0025f, SwellHeight = 0.005f;
constexpr float RippleRate = 5, SwellRate = 2.5f;  ///< radians a metre, and a second

float GetWaveHeight(const Vec3f& point, float time)
{
    return RippleHeight * WaterWave(point, RippleRate, RippleRate, time) + SwellHeight * WaterWave(point, SwellRate, SwellRate, time);
}

/// Water runs as fast as its picture does.
Vec3f GetFlow(const CollisionHit_K& hit)
{
    constexpr uint32_t flowingWater = SurfaceFlag::Water | SurfaceFlag::Flows;

    const auto* const surface = dynamic_cast<const Surface_K*>(hit.Object);
    Vec3f             flow;
    // Both flags must be set, not just one of them. Water that fails a test here counts as still.
    if ((hit.Flags & flowingWater) != flowingWater || !surface || !hit.Node || !surface->GetUVFlowDirection(hit.Index, &flow))
        return {};
    // The direction comes in the node's space and is turned into the world's, without the node's
    // position.
    return hit.Node->GetWorldMatrix().TransformVector(flow);
}

}  // namespace

// ---- The surface ---------------------------------------------------------------------------------------------------

PhysicObj_G::WaterSurface PhysicObj_G::QueryWater(const Vec3f& point) const
{
    // The ray starts above the point, so that a point under water still finds the surface over it.
    constexpr float above = 5, depth = 50;

    CollisionHit_K hit;
    if (!QueryRay({ point + K_UpAxis * above, depth, -K_UpAxis }, hit, { SurfaceFlag::Water, HitKind::Patch }))
        return {};
    return { hit.Point.ToVec3(), hit.Normal.ToVec3(), GetFlow(hit) };
}

/// Straight above or below the point, with its waves.
PhysicObj_G::WaterSurface PhysicObj_G::GetWaterAt(const Vec3f& point) const
{
    WaterSurface water{ .Point = { 0, Status.FloorLevel, 0 }, .Flow = {} };
    // Without detection the water is a level plane at FloorLevel. With it, the corners share the
    // one surface found at the body's position, unless the body probes at each corner.
    if (Settings.DetectsWater)
        water = Habits.ProbesEachCorner ? QueryWater(point) : Status.Water;

    // Follows the plane of the water to the spot straight above or below the point. With an
    // upright normal, water at 3 and the point at 1, below is 2 and the height 3. A nearly
    // vertical plane has no such spot, and NoWater avoids the division.
    const float below  = water.Normal.DotProduct(water.Point - point);
    const float height = std::abs(water.Normal.y) > K_Epsilon ? point.y + below / water.Normal.y : NoWater;
    water.Point        = { point.x, height + GetWaveHeight(point, World->GetTime()), point.z };
    return water;
}

// ---- Forces --------------------------------------------------------------------------------------------------------

void PhysicObj_G::ApplyWaterIfSubmerged()
{
    constexpr float slopeAllowance = 1;

    // A cheap test that spares bodies well above the water the eight corners. Detected water gets
    // a metre more, as its surface needn't lie at FloorLevel.
    if (Motion.Position.y < Status.FloorLevel + Radius + (Settings.DetectsWater ? slopeAllowance : 0))
        ApplyWaterForces();
    else
        Status.InWater = false;
}

void PhysicObj_G::ApplyWaterForces()
{
    // Cleared first, then set again by ApplyWaterAtPoint, so one wet corner is enough.
    Status.InWater = false;
    if (Status.FloorLevel < NoWater)
        return;
    // This must come before the corners, since GetWaterAt reads the stored surface.
    if (Settings.DetectsWater)
        Status.Water = QueryWater(Motion.Position);

    OrientedBox  bounds;
    const Mat4x4 axes = Motion.Orientation.ToMat4x4();
    bounds.Set(axes.GetRow(0), axes.GetRow(1), axes.GetRow(2), Motion.ToWorld(BoundsCentre), (BoundsMax - BoundsMin) / 2);
    const std::array<Vec3f, 8> corners = bounds.GetCorners();
    // The highest corner has a column of height zero and is skipped. In a level box the four upper
    // corners drop out, and the four lower ones bear a quarter each.
    const float                top     = std::ranges::max(corners, {}, &Vec3f::y).y;
    for (const Vec3f& corner : corners)
        ApplyWaterAtPoint(corner, top - corner.y);

    // Pulls the body back sideways, by one metre a second squared for each metre it has strayed;
    // its height is left to the water.
    if (Settings.IsAnchored)
        AddForce(Vec3f{ Status.AnchorPosition.x - Motion.Position.x, 0, Status.AnchorPosition.z - Motion.Position.z } * Mass);
}

/// A corner bears a quarter of the body, as a column of that height above it.
void PhysicObj_G::ApplyWaterAtPoint(const Vec3f& corner, float height)
{
    constexpr float weightOfWater = 1000 * 9.81f, mostAcceleration = 50;
    constexpr float dragAlong = 100, dragAcross = 5;

    if (height <= 0)
        return;
    const WaterSurface water = GetWaterAt(corner);
    // No more than the column counts, so lift stops growing once the corner's column is under
    // water.
    const float        depth = K_MinFloat(height, water.Point.y - corner.y);
    if (depth <= 0)
        return;
    Status.InWater = true;

    // With a volume of 1, a buoyancy of 1 and half the column under water, this is 9810 / 4 * 0.5,
    // about 1226 newtons, unless the limit on acceleration is lower.
    const float lift = K_MinFloat(weightOfWater * Settings.Buoyancy * Volume / 4 * (depth / height), mostAcceleration * Mass);
    AddForceAtPoint(corner, K_UpAxis * lift);

    // Measured against the current, the drag carries a resting body along; otherwise it just
    // brakes.
    const Vec3f velocity = Motion.GetPointVelocity(corner) - (Habits.FollowsCurrent ? water.Flow : Vec3f{});
    const Vec3f across   = water.Normal * velocity.DotProduct(water.Normal);
    // The cross product makes this part vanish for a corner that moves straight towards or away
    // from the body's position.
    Vec3f       drag     = (velocity - across) * (-dragAlong * depth * Mass * (corner - Motion.Position).Cross(velocity).GetNorm());
    // The first limit holds the drag along the surface to the lift. The part across is added
    // afterwards, and the second limit covers both.
    drag.ClampNormMax(lift);
    drag -= across * (dragAcross * Mass);
    drag.ClampNormMax(mostAcceleration * Mass);
    AddForceAtPoint(corner, drag);
}

// ---- The wake ------------------------------------------------------------------------------------------------------

void PhysicObj_G::UpdateWaterEffects()
{
    constexpr float aboveWaves = RippleHeight + SwellHeight;

    GameParticleMgr_G* const particles = Habits.LeavesWake ? ScriptMgr().Particles.Get() : nullptr;
    if (!particles || !Status.InWater || !World)
        return StopWakeEffect();
    const Vec3f surface = GetWaterAt(Motion.Position).Point;
    // With the surface a whole radius or more above its centre, the body is under water and leaves
    // no wake.
    if (surface.y - Motion.Position.y >= Radius)
        return StopWakeEffect();
    const Vec3f place = surface + K_UpAxis * aboveWaves;
    particles->PlayEffectOriented(Fx::Wake, GetNode(), false, &place, &Motion.Orientation);
    ShowsWake = true;
}

void PhysicObj_G::StopWakeEffect()
{
    // The flag is cleared as it is read, so repeated calls stop the effect just once.
    if (!std::exchange(ShowsWake, false))
        return;
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->StopEffect(Fx::Wake, GetNode());
}
