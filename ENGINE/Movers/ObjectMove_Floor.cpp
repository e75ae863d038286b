// What lies below a mover: the floor that lights it, water, and the place to stand on.

#include "Movers/ObjectMove_K.h"

#include "Scene/Geometry/LodData_K.h"
#include "Scene/Object_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

namespace {

constexpr auto ShadowClass1 = FlagSet<DataFlag>::FromWord(0x20);
constexpr auto ShadowClass2 = FlagSet<DataFlag>::FromWord(0x40);

/// Null for a node that shows no character or prop.
LodData_K* LodDataOf(const Node_K& node)
{
    return node.Object && node.Object->Type == GeometryType::Lod ? dynamic_cast<LodData_K*>(node.ObjectDatas) : nullptr;
}

Segment Down(const Vec3f& from, float length)
{
    return { from, length, -K_UpAxis, 0 };
}

}  // namespace

void ObjectMove_K::ProbeFloor(SeadZone_K& zone, float dt, int item)
{
    constexpr float reach = 10;

    MovingBody&   body   = GetBody(item);
    Node_K* const node   = body.Node.Get();
    const auto    sphere = body.Flags.Has(MoverFlag::AnyFloorWork) ? GetCollisionShape(MoverShape::Floor, item) : std::nullopt;
    if (!node || !sphere) {
        FloorHit.Clear();
        return;
    }

    const Vec3f start{ sphere->x, sphere->y + 0.1f, sphere->z };
    const bool  isKnown = FloorHit.Found && Vec3f::GetDist2XZ(FloorHit.Point.ToVec3(), start) < 0.2f * 0.2f
                      && ((FloorHit.Flags & SurfaceFlag::Solid) || (FloorHit.Kind & 0x240));
    if (!isKnown) {
        // The floor is mostly where it was: one ray finds it there, and short ones look further down.
        FloorHit.Clear();
        float length = body.FloorDistance + 0.1f;
        length       = length < 0 ? 2 : K_MinFloat(length, reach - 1e-6f);
        Vec3f from   = start;
        for (float left = reach - length; left > 0; length = 1) {
            if (zone.GetWorld().QueryRayInZone(zone, Down(from, length), FloorHit, { SurfaceFlag::Solid, HitKind::Floors },
                                               { SurfaceFlag::Water, HitKind::WallCurve }))
                break;
            from.y -= length;
            left -= length;
        }
    }

    ObjectDatas_K* const datas = node->ObjectDatas;
    if (datas)
        datas->Flags.Clear(ShadowClass1 | ShadowClass2);
    if (FloorHit.Found && FloorHit.Node) {
        const uint32_t surface = FloorHit.Flags & ~GetIgnoredFloorFlags();
        body.FloorDistance     = start.y - FloorHit.Point.y;
        if (datas) {
            datas->SetGround(*node, start, FloorHit, sphere->w);
            if (body.Flags.Has(MoverFlag::TakesSurface) && (surface & (SurfaceFlag::ShadowClass1 | SurfaceFlag::ShadowClass2)))
                datas->Flags.Set(surface & SurfaceFlag::ShadowClass1 ? ShadowClass1 : ShadowClass2);
        }
        if (LodData_K* lod = LodDataOf(*node); lod && body.Flags.Has(MoverFlag::TakesGroundLight))
            lod->UpdateGroundLight(*node, *FloorHit.Node, dt);
        if ((surface & SurfaceFlag::NoShadow) || !body.Flags.Has(MoverFlag::ProbesFloor))
            node->Flags.Clear(NodeFlag::LitByGround);
    } else {
        node->Flags.Clear(NodeFlag::LitByGround);
    }
    FloorHit.Clear();
}

void ObjectMove_K::ProbeFloorInWorld(World_K& world, float dt)
{
    SeadZone_K zone(world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    ProbeFloor(zone, dt);
}

void ObjectMove_K::FollowGround(SeadZone_K& zone, const Vec3f& position, int item)
{
    const float height = GetGroundProbeHeight();
    const auto  cast   = [&](float y, CollisionMask include, CollisionHit_K& hit) {
        return zone.GetWorld().QueryRayInZone(zone, Down({ position.x, y, position.z }, height + 4), hit, include, {});
    };

    CollisionHit_K hit;
    if (cast(position.y + height, { SurfaceFlag::Water, HitKind::MeshShapes }, hit)) {
        SetGroundHeight(hit.Point.y);
        SetGroundOffset(hit.Point.y - position.y);
        SetFlag(MoverFlag::InWater, true, item);
        if (position.y < hit.Point.y)
            OnCollisionHit(hit, position, item);
        return;
    }
    if (!HasFlag(MoverFlag::InWater, item)) {
        OnNoGround();
        return;
    }
    const float known = GetGroundHeight() + height;
    if (std::abs(known - position.y) <= K_Epsilon)
        return;
    if (cast(known, { 0, 224 }, hit)) {
        OnCollisionHit(hit, position, item);
        SetGroundOffset(hit.Point.y - position.y);
    } else {
        SetFlag(MoverFlag::InWater, false, item);
        SetGroundOffset(0);
    }
}

void ObjectMove_K::StartFall()
{
    if (Node_K* node = GetNode())
        if (Node_K* root = node->GetRootHandle().Get())
            ReparentNode(*node, *root, true);
    GetAcceleration() = { 0, -9.8f, 0 };
}

bool ObjectMove_K::PlaceOnGround(World_K& world, const Vec3f& position, const Quat& rotation, float height, float length)
{
    SeadZone_K zone(world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    zone.Extend({ position.x, position.z }, { position.x, position.z });
    const bool found = PlaceOnGroundInZone(zone, position, rotation, height, length);
    PlaceAt(GetPosition(), rotation);
    return found;
}

bool ObjectMove_K::PlaceOnGroundInZone(SeadZone_K& zone, const Vec3f& position, const Quat& rotation, float height, float length)
{
    Node_K* const node = GetNode();
    if (!node)
        return false;
    GetBody().Volumes.Clear();
    LeaveSupport(true);

    const bool wasInQueries = node->Flags.Has(NodeFlag::InQueries);
    node->Flags.Clear(NodeFlag::InQueries);
    CollisionHit_K hit;
    const bool     found = zone.GetWorld().QueryRayInZone(zone, Down(position + Vec3f{ 0, height, 0 }, length), hit,
                                                          { SurfaceFlag::Solid, HitKind::Shapes }, { SurfaceFlag::Water, HitKind::WallCurve })
                    && hit.Node;
    if (found) {
        node->FogEnv = hit.Node->FogEnv;
        if (LodData_K* lod = LodDataOf(*node))
            lod->UpdateGroundLight(*node, *hit.Node, 0);
    }
    SetPositionRotation(found ? hit.Point.ToVec3() : position, rotation);
    node->UpdateTransform();

    if (HasFlag(MoverFlag::MeetsVolumes))
        UpdateVolumeContacts(zone, true);  // not in a zone of their own: there are only two, and a step may hold one
    if (HasFlag(MoverFlag::ProbesFloor))
        ProbeFloor(zone, 0);
    node->Flags.Put(NodeFlag::InQueries, wasInQueries);
    return found;
}
