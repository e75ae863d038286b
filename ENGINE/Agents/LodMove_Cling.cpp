// Hanging on a ledge by two bones of the skeleton, and climbing onto it.

#include "Agents/LodMove_K.h"

#include "Collision/ContactList_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

namespace {

constexpr CollisionMask Include{ 2, 2018 }, Exclude{ 24, 0 };

} // namespace

// Works out the displacement that keeps the midpoint of the two hand bones with the support.
// Without a support, a node or either bone it answers false and leaves displacement and facing
// untouched.
bool LodMove_K::ClingToSpline(SeadZone_K& zone, const Vec3f& position, Vec3f& displacement, const Vec3f& direction, Vec3f& facing, float dt)
{
    const Node_K* const node = GetNode();
    const auto left  = GetBoneMatrix(ClingBoneA);
    const auto right = GetBoneMatrix(ClingBoneB);
    if (!HasFlag(MoverFlag::OnSupport) || !node || !left || !right)
        return false;

    // The hands follow what they hold; the first motion comes softly.
    constexpr float easeDuration = 0.2f;
    const Vec3f grip = node->GetWorldMatrix().TransformPoint((left->GetTranslation() + right->GetTranslation()) * 0.5f);
    MoverSupport& support = GetBody().Support;
    Vec3f delta;
    // At Time 0.05 a quarter of the way is taken, from 0.2 on all of it. Time grows after its use,
    // so a step at Time 0 moves nothing.
    displacement = FollowSupport(grip, facing, delta) * (K_MinFloat(support.Time, easeDuration) / easeDuration);
    support.Time += dt;
    return true;
}

// With drop it lets go and leaves the rest to ObjectThrow_K. Otherwise it tries to climb, and true
// means that the mover now stands on the ledge; after a refused climb it still hangs there.
bool LodMove_K::LeaveSupport(bool drop, int item)
{
    if (drop) {
        SetFlag(MoverFlag::OnSupport, false);
        return ObjectThrow_K::LeaveSupport(true, item);
    }
    Node_K* const ledge  = GetSupport();
    Node_K* const node   = GetNode();
    World_K* const world = ledge ? ledge->GetWorld() : nullptr;
    if (!HasFlag(MoverFlag::OnSupport) || !world || !node)
        return false;

    BeginStep(*world, 0);
    SeadZone_K zone(*world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    MoverSupport& support = GetBody().Support;
    // A lambda, so that each early return inside still reaches EndStep, the partner of BeginStep
    // above.
    const auto climb = [&] {
        const Mat4x4& toWorld = ledge->GetWorldMatrix();
        const Vec3f edge = toWorld.TransformPoint(support.Contact);
        // With NeedsClearance set the probes are skipped and the ClimbPoint already in the support
        // is used.
        if (!HasFlag(MoverFlag::NeedsClearance)) {
            // Over the edge there must be air at the height of the chest and of the head, and ground below.
            Vec3f inwards = toWorld.TransformPoint(support.Reference) - edge;
            // Contact and Reference in the same place give no direction inwards, so there is
            // nothing to climb towards.
            if (!inwards.SafeNormalize())
                return false;
            const Vec3f middle = edge + inwards * GetClingFactorA();
            const Vec3f step   = inwards * GetClingFactorD();
            CollisionHit_K hit;
            Segment way;
            for (const float height : { 0.5f, 1.0f }) {
                const Vec3f lift{ 0, height, 0 };
                way.Set(middle - step + lift, middle + step + lift);
                if (world->QueryRayInZone(zone, way, hit, Include, Exclude))
                    return false;
            }
            // The ray down starts where the last probe ended, at height 1, so the order of heights
            // in the loop matters.
            if (!world->QueryRayInZone(zone, { way.GetEnd(), 2, -K_UpAxis, 0 }, hit, Include, Exclude))
                return false;
            // Kept in the ledge's space, so that it stays right when the ledge moves.
            support.ClimbPoint = ledge->GetInvWorldMatrix().TransformPoint(hit.Point.ToVec3());
        }

        const Vec3f from  = GetPosition();
        const Vec3f place = toWorld.TransformPoint(support.ClimbPoint);
        const auto body   = GetCollisionShape(MoverShape::Body);
        if (!body)
            return false;
        // The body's sphere is tried at the new place: with the mover at y 0, the sphere at y 1
        // and the place at y 3, it is tested at y 4.
        const Vec3f centre = body->ToVec3() - from + place;
        ContactList_K contacts;
        if (world->QuerySphereInZone(zone, { centre.x, centre.y, centre.z, body->w }, contacts, Include, Exclude))
            return false;

        // All refusals lie above this line, so a failed climb changes neither flags nor position.
        SetFlag({ MoverFlag::ClingsToSplines, MoverFlag::OnSupport }, false);
        CollisionHit_K stand;
        stand.Point = Vec4f::FromVec3(place);
        stand.Node  = ledge;
        stand.Found = true;
        SetSupport(stand, place - edge);
        AfterMove(zone, from, from, place, 0);
        SetPosition(place);
        node->UpdateTransform();
        return true;
    };
    const bool climbed = climb();
    EndStep(zone);
    return climbed;
}
