/*
 * Bounces small items by their own floor and wall factors, until a hit that stops them leaves them
 * resting, with no velocity and no further sweeps.
 */
#include "Movers/ObjectsBounce_K.h"

#include "Movers/BodySweep.h"

void ObjectsBounce_K::Init()
{
    ObjectsMove_K::Init();
    Body.Flags.Clear(MoverFlag::SweepsLodShapes);
}

bool ObjectsBounce_K::RespondToHit(const CollisionHit_K& hit, BodySweep& sweep, float dt, int index)
{
    constexpr uint32_t noRest       = HitKind::LodSphere;  // characters
    constexpr float    groundCosine = 0.707f;

    const Vec3f normal = hit.Normal.ToVec3();
    SetFlag(normal.y < -groundCosine  ? MoverFlag::HitCeiling
            : normal.y > groundCosine ? MoverFlag::Landed
                                      : MoverFlag::HitWall,
            true, index);
    sweep.End = hit.Point.ToVec3() - sweep.Offset + normal * 0.01f;
    OnCollisionHit(hit, sweep.End, index);
    // The report may have removed the item, and its velocity and node must not be used then.
    if (!IsLive(index))
        return true;
    sweep.Left -= Vec3f::Distance(sweep.Start, sweep.End);

    ObjectsMoveItem& item = *Items[index];
    item.Velocity         = K_ReflectVector(normal, item.Velocity);
    sweep.Direction       = K_ReflectVector(normal, sweep.Direction);
    const bool  isSlow    = item.Velocity.GetNorm() < item.StopSpeed;
    const bool  isFloor   = normal.y >= groundCosine && !(hit.Kind & noRest);
    // Off walls and characters a fast item loses nothing; WallBounce counts only below StopSpeed.
    // With a StopSpeed of 2, a wall hit at 3 keeps 3.
    const float kept      = isFloor ? item.FloorBounce : isSlow ? item.WallBounce : 1;
    const bool  stops     = kept == 0 || (isFloor && isSlow);
    if (!stops) {
        item.Velocity *= kept;
        LimitSpeed(item.Velocity, "Move.");
        return false;
    }
    Node_K* const node = item.Node.Get();
    if (node && hit.Node && !(hit.Kind & noRest))
        ReparentNode(*node, *hit.Node, false);
    // Sweeping stops for good here, so later steps can't bounce a resting item again.
    item.Flags.Clear(MoverFlag::SweepsWorld);
    item.Flags.Set(MoverFlag::Resting);
    item.Velocity = item.Acceleration = {};
    return true;
}
