/*
 * Finds the light volume that counts at a place and passes its node's light on to others.
 * Creatures that come or go only get LightSearch set on their mover; the search itself goes
 * through FindLightVolumeAt. That compares sizes, which are measured at the first need and then
 * kept.
 */
#include "Volumes/LightVolumeAgent_G.h"

#include "Collision/CollisionHit_K.h"
#include "Flow/ScriptExternals_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Volumes/Visitors.h"

int LightVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    if (auto* const mover = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Creature))
        mover->LightSearch = true;
    return 0;
}

float LightVolumeAgent_G::MeasureSize()
{
    // A volume without boxes ends with 0, not with the -1 of the unmeasured, so GetSize doesn't
    // measure it again.
    Size = 0;
    if (const CollisionVol_K* const volume = GetVolume(); volume && volume->GetBoxCount() > 0) {
        const Vec3f half = volume->GetBox(*Node.Get(), volume->GetBoxCount() - 1).HalfExtents;
        // Half extents of 2, 1 and 3 give 6, an eighth of the real volume, which is enough to
        // compare.
        Size             = half.x * half.y * half.z;
    }
    return Size;
}

void LightVolumeAgent_G::BlendLightOf(Node_K& node, float dt) const
{
    UpdateNodeGroundLight(node, Node.Get(), dt);
}

void LightVolumeAgent_G::GiveLightTo(Node_K& node, float dt) const
{
    BlendLightOf(node, dt);
    // Comes after the blend, so that the node ends with the volume's own light. Without one, it
    // keeps what the blend has left.
    if (Node && Node->LightEnv)
        node.LightEnv = Node->LightEnv;
}

LightVolumeAgent_G* FindLightVolumeAt(SeadZone_K& zone, const Vec4f& sphere)
{
    std::array<CollisionHit_K, 32> hits;
    const int count = zone.GetWorld().QuerySweptSphereInZone(zone, sphere, -K_UpAxis, 0, hits, { 0, HitKind::VolumeBox }, {});

    LightVolumeAgent_G* smallest = nullptr;
    for (const CollisionHit_K& hit : std::span(hits).first(static_cast<size_t>(count))) {
        // The hits may be boxes of other volumes, so each is checked by kind.
        auto* const volume = VisitorAs<LightVolumeAgent_G>(hit.Node->AgentHdl, AgentKind::LightVolume);
        // Among equals the first hit stays: of the sizes 8, 2 and 2, the second is taken.
        if (volume && (!smallest || volume->GetSize() < smallest->GetSize()))
            smallest = volume;
    }
    return smallest;
}

LightVolumeAgent_G* FindLightVolumeAtPoint(World_K& world, const Vec3f& point, float radius)
{
    SeadZone_K zone(world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    return FindLightVolumeAt(zone, { point.x, point.y, point.z, radius });
}
