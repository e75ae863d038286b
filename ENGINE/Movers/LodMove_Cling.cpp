// Hanging on a ledge by two bones of the skeleton, and climbing onto it.

#include "Movers/LodMove_K.h"

#include "Collision/ContactList_K.h"
#include "Collision/CurveHit_K.h"
#include "Kernel/Console_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

#include <algorithm>
#include <array>

namespace {

constexpr CollisionMask Include{ SurfaceFlag::Solid, HitKind::Shapes | HitKind::WallCurve },
    Exclude{ SurfaceFlag::Water | SurfaceFlag::Flows, 0 };

}  // namespace

bool LodMove_K::ClingToSpline(SeadZone_K& zone, const Vec3f& position, Vec3f& displacement, const Vec3f& direction, Vec3f& facing, float dt)
{
    const Node_K* const node  = GetNode();
    const auto          left  = GetBoneMatrix(ClingBoneA);
    const auto          right = GetBoneMatrix(ClingBoneB);
    if (!HasFlag({ MoverFlag::OnSupport, MoverFlag::ClingsToSplines }) || !node || !left || !right)
        return false;
    const Vec3f grip = node->GetWorldMatrix().TransformPoint((left->GetTranslation() + right->GetTranslation()) * 0.5f);
    Vec3f       delta;
    if (!HasFlag(MoverFlag::OnSupport)) {
        // From as high as it can stretch, down to where a fall takes it in this step: no ledge is missed in between.
        constexpr float apart   = 0.04f;  // a ledge is found when it lies half as far above or below the hands
        const auto      body    = GetCollisionShape(MoverShape::Body);
        const float     stretch = body ? body->w : 0, fall = K_MaxFloat(-displacement.y, 0);
        const float     steps = std::ceil((stretch + fall) / apart);
        float           step  = 0;
        while (step <= steps && !GrabLedge(zone, { position.x, grip.y + stretch - step * apart, position.z }, direction))
            ++step;
        if (step > steps)
            return false;
        static_cast<void>(FollowSupport(position, facing, delta));  // for the way it looks; it moves from the next step on
        displacement = {};
        SetFlag(MoverFlag::OnSupport);
        return true;
    }

    // The hands follow what they hold; the first motion comes softly.
    constexpr float easeDuration = 0.2f;
    MoverSupport&   support      = GetBody().Support;
    displacement                 = FollowSupport(grip, facing, delta) * (K_MinFloat(support.Time, easeDuration) / easeDuration);
    support.Time += dt;
    return true;
}

/// Takes hold of a ledge in front of the hands.
bool LodMove_K::GrabLedge(SeadZone_K& zone, const Vec3f& hands, const Vec3f& direction)
{
    constexpr float upright = 0.95f;
    constexpr float aside   = 0.7f;  // radians
    const auto      body    = GetCollisionShape(MoverShape::Body);
    CurveHit_K      hit;
    if (!body || GetRotation().RotateVec3(K_UpAxis).y < upright)
        return false;
    // Whoever comes to a corner has the ledge at his side: it must face him there.
    const bool isBeforeHim = std::ranges::any_of(std::array{ 0.0f, aside, -aside }, [&](float turn) {
        const Vec3f way = Quat::SetAxisAngle(turn, K_UpAxis).RotateVec3(direction);
        return zone.GetWorld().QueryClosestPointInZone(zone, { hands, GetClingFactorB() + body->w, way, 0 }, hit)
            && (turn == 0 || hit.Normal.DotProduct(way) < 0);
    });
    if (!isBeforeHim || hit.Object->Type != GeometryType::Surface)
        return false;

    // Near an end of the ledge there must be room for both hands, or another ledge that goes on there.
    const auto&    surface    = static_cast<const Surface_K&>(*hit.Object);
    const Mat4x4&  matrix     = hit.Node->GetWorldMatrix();
    const uint32_t flags      = surface.ClingSplines[hit.Index].Flags;
    const bool     goesOnLeft = flags & 2, goesOnRight = flags & 4;
    const float    length = surface.GetSplineLengthAt(matrix, hit.Index, 1, nullptr);
    const float    room   = 0.6f * body->w;
    if (length < room && !goesOnLeft && !goesOnRight)
        return false;
    hit.Param      = K_Clamp(hit.Param, 0, 1);
    const float at = surface.GetSplineLengthAt(matrix, hit.Index, hit.Param, nullptr);
    if (at < room && !goesOnLeft) {
        hit.Param = surface.GetSplineParameterAt(matrix, hit.Index, room, &hit.Point);
        Console_K::Print("Spline Cling no left continuity. Update Position Done at %f", static_cast<double>(hit.Param));
    } else if (length - at < room && !goesOnRight) {
        hit.Param = surface.GetSplineParameterAt(matrix, hit.Index, length - room, &hit.Point);
        Console_K::Print("Spline Cling no right continuity. Update Position Done at %f", static_cast<double>(hit.Param));
    }

    const Vec3f    inwards = -hit.Normal;
    CollisionHit_K hold;
    hold.Point    = Vec4f::FromVec3(hit.Point + hit.Normal * GetClingFactorA() + K_UpAxis * GetClingOffset());
    hold.Node     = hit.Node;
    hold.Object   = hit.Object;
    hold.Distance = hit.Param;
    hold.Index    = hit.Index;
    hold.Found    = true;
    if (HasFlag(MoverFlag::NeedsClearance)) {
        const auto place = FindStand(zone, hit.Point, inwards, hit.Node, { 1, 0 });
        if (!place)
            return false;
        GetBody().Support.ClimbPoint = hit.Node->GetInvWorldMatrix().TransformPoint(*place);
    }
    SetSupport(hold, inwards);
    return true;
}

/// Where a climber stands behind an edge: there must be air at the height of the chest and of the head, and ground below.
std::optional<Vec3f> LodMove_K::FindStand(SeadZone_K& zone, const Vec3f& edge, const Vec3f& inwards, const Node_K* ground,
                                          CollisionMask include) const
{
    World_K&       world = zone.GetWorld();
    const Vec3f    step  = inwards * GetClingFactorD();
    CollisionHit_K hit;
    Segment        way;
    for (const float height : { 0.5f, 1.0f }) {
        const Vec3f lift{ 0, height, 0 };
        way.Set(edge - step + lift, edge + step + lift);
        if (world.QueryRayInZone(zone, way, hit, include, Exclude))
            return {};
    }
    if (!world.QueryRayInZone(zone, { way.GetEnd(), 2, -K_UpAxis, 0 }, hit, include, Exclude) || (ground && hit.Node != ground))
        return {};
    return hit.Point.ToVec3();
}

bool LodMove_K::LeaveSupport(bool drop, int item)
{
    if (drop) {
        SetFlag(MoverFlag::OnSupport, false);
        return ObjectThrow_K::LeaveSupport(true, item);
    }
    Node_K* const  ledge = GetSupport();
    Node_K* const  node  = GetNode();
    World_K* const world = ledge ? ledge->GetWorld() : nullptr;
    if (!HasFlag(MoverFlag::OnSupport) || !world || !node)
        return false;

    BeginStep(*world, 0);
    SeadZone_K    zone(*world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    MoverSupport& support = GetBody().Support;
    const auto    climb   = [&] {
        const Mat4x4& toWorld = ledge->GetWorldMatrix();
        const Vec3f   edge    = toWorld.TransformPoint(support.Contact);
        if (!HasFlag(MoverFlag::NeedsClearance)) {  // else the place was found with the ledge
            Vec3f      inwards = toWorld.TransformPoint(support.Reference) - edge;
            const auto stand =
                inwards.SafeNormalize() ? FindStand(zone, edge + inwards * GetClingFactorA(), inwards, nullptr, Include) : std::nullopt;
            if (!stand)
                return false;
            support.ClimbPoint = ledge->GetInvWorldMatrix().TransformPoint(*stand);
        }

        const Vec3f from  = GetPosition();
        const Vec3f place = toWorld.TransformPoint(support.ClimbPoint);
        const auto  body  = GetCollisionShape(MoverShape::Body);
        if (!body)
            return false;
        const Vec3f   centre = body->ToVec3() - from + place;
        ContactList_K contacts;
        if (world->QuerySphereInZone(zone, { centre.x, centre.y, centre.z, body->w }, contacts, Include, Exclude))
            return false;

        SetFlag({ MoverFlag::ClingsToSplines, MoverFlag::OnSupport }, false);
        CollisionHit_K stand;
        stand.Point = Vec4f::FromVec3(place);
        stand.Node  = ledge;
        stand.Found = true;
        SetSupport(stand, place - edge);
        AfterMove(zone, from, from, place, 0);
        SetPosition(place);
        node->UpdateTransform();
        Camera.DecayingOffset = from - place;  // the camera follows softly
        return true;
    };
    const bool climbed = climb();
    EndStep(zone);
    return climbed;
}
