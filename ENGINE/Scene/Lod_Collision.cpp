// How a character or a prop answers collision queries: by its own simple shapes, in its own space.

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/QueryShapes.h"
#include "Collision/Sphere.h"
#include "Collision/SphereCasts.h"
#include "Collision/SphereContacts.h"
#include "Scene/LodData_K.h"
#include "Scene/Lod_K.h"
#include "Scene/Node_K.h"

namespace {

// Kinds that are answered from the shape lists of the object itself.
constexpr uint32_t ShapeKinds = HitKind::LodCylinder | HitKind::LodBox | HitKind::LodSphere;
// Kinds that a skinned object leaves to its first level.
constexpr uint32_t BoneKinds  = HitKind::BoneBox | HitKind::BonePoint;
constexpr uint32_t SweptKind  = 0x20000;  // asked for by those who want volumes and shapes alike

// A shape needs at least one surface bit of include and none of exclude. With include 0b011 and
// exclude 0b100, flags 0b001 pass and 0b101 do not; flags of 0 never pass.
bool Takes(uint32_t flags, CollisionMask include, CollisionMask exclude)
{
    return (flags & include.Surface) && !(flags & exclude.Surface);
}

bool IsIntangible(const ObjectDatas_K* datas)
{
    // An object without data counts as tangible.
    return datas && datas->Flags.Has(DataFlag::Hidden);
}

/// One test for each kind of shape.
struct RayTest {
    // Held by reference, so the segment has to outlive the test; the callers keep it in a local
    // variable.
    const Segment& Ray;
    bool operator()(const ColCylinder_K& cylinder, ShapeHit_K& hit) const { return cylinder.IntersectRay(Ray, hit); }
    bool operator()(const ColBox_K& box, ShapeHit_K& hit) const { return box.IntersectRay(Ray, hit); }
    bool operator()(const ColSphere_K& sphere, ShapeHit_K& hit) const { return Sphere::IntersectRay(Ray, sphere.Sphere, hit); }
};

struct CastTest {
    const Segment& Cast;
    bool operator()(const ColCylinder_K& cylinder, ShapeHit_K& hit) const { return cylinder.CastSphere(Cast, hit); }
    bool operator()(const ColBox_K& box, ShapeHit_K& hit) const { return box.CastSphere(Cast, hit); }
    bool operator()(const ColSphere_K& sphere, ShapeHit_K& hit) const { return K_CastSphereSphere(Cast, sphere.Sphere, hit); }
};

// Tests a sphere that stands still, for QuerySweptSphere.
struct RestTest {
    const Vec4f& Sphere;
    bool operator()(const ColCylinder_K& cylinder, ShapeHit_K& hit) const { return K_SphereCylinderHit(Sphere, cylinder, hit); }
    bool operator()(const ColBox_K& box, ShapeHit_K& hit) const { return K_SphereBoxHit(Sphere, box, hit); }
    bool operator()(const ColSphere_K& sphere, ShapeHit_K& hit) const { return K_SphereSphereHit(Sphere, sphere.Sphere, hit); }
};

} // namespace

/// The nearest hit among the shapes that are wanted; the first of equal ones.
template <class Test>
bool Lod_K::FindNearest(const Test& test, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest, CollisionHit_K& found) const
{
    // Every test gets the same nearest record and must answer true only when it has put a nearer
    // hit there. The last true answer is therefore the nearest shape, and its details overwrite
    // those of the one before.
    const auto testAll = [&](const auto& shapes, uint32_t kind) {
        if (!(include.Kinds & kind))
            return;
        for (int i = 0; i < shapes.GetCount(); ++i)
            if (Takes(shapes[i].Flags, include, exclude) && test(shapes[i], nearest)) {
                found.Found = true;
                // Counts within its own list, so it means something only together with the kind.
                found.Index = i;
                found.Flags = shapes[i].Flags;
                found.Kind  = kind;
            }
    };
    testAll(Cylinders, HitKind::LodCylinder);
    testAll(Boxes, HitKind::LodBox);
    testAll(Spheres, HitKind::LodSphere);
    // Relies on the caller passing a fresh record, as nothing here resets it.
    return found.Found;
}

/// Brings a hit to the world, when it is nearer than what the record holds.
bool Lod_K::TakeHit(Node_K& node, ObjectDatas_K* datas, const ShapeHit_K& nearest, const CollisionHit_K& found, CollisionHit_K& hit)
{
    // Shapes are tested in the node's space, but hits of different nodes compete in world units: 2
    // in a node of scale 3 counts as 6.
    const float distance = nearest.Distance * node.WorldScale;
    if (!hit.IsBeatenBy(distance))
        return false;
    // Overwrites the whole record, so the world values have to follow it.
    hit          = found;
    hit.Point    = Vec4f::FromVec3(node.GetWorldMatrix().TransformPoint(nearest.Point.ToVec3()));
    // Rotation alone is enough for a normal, because the node's scale is a single number for all
    // axes.
    hit.Normal   = Vec4f::FromVec3(node.WorldRot.RotateVec3(nearest.Normal.ToVec3()).Normalize());
    hit.Distance = distance;
    hit.Node     = &node;
    hit.Object   = this;
    hit.Data     = datas;
    return true;
}

template <class Ask>
bool Lod_K::AskFirstLevel(ObjectDatas_K* datas, Ask&& ask) const
{
    // Answers false without asking when the data are not those of a Lod, when there are no levels
    // or when the first level has no data.
    const auto* const lodData = dynamic_cast<LodData_K*>(datas);
    Object_K* const      level = SubObjects.IsEmpty() ? nullptr : SubObjects[0].Get();
    ObjectDatas_K* const data  = lodData ? lodData->GetSubData(0) : nullptr;
    return level && data && ask(*level, data);
}

bool Lod_K::QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude)
{
    // The cheap refusals come first; the sphere test uses the world ray and the node's world
    // sphere, so nothing has to be transformed yet.
    if (!(include.Kinds & (ShapeKinds | BoneKinds)) || IsIntangible(datas) || !Sphere::IntersectsSegment(ray, node.BSphere))
        return false;
    const auto askLevel = [&](Object_K& level, ObjectDatas_K* data) { return level.QueryRay(node, data, ray, hit, include, exclude); };
    // When bones are wanted, the first level answers alone and the object's own shapes are left
    // out.
    if (IsSkinned() && (include.Kinds & BoneKinds))
        return AskFirstLevel(datas, askLevel);

    const Segment  local = node.RayToLocal(ray);
    ShapeHit_K     nearest;
    CollisionHit_K found;
    bool answer = FindNearest(RayTest{ local }, include, exclude, nearest, found) && TakeHit(node, datas, nearest, found, hit);
    // The level stands left of the || so that it is asked even after a hit here. It gets the same
    // hit record and may replace it with a nearer one.
    if (!IsSkinned())
        answer = AskFirstLevel(datas, askLevel) || answer;
    return answer;
}

bool Lod_K::QuerySphereCast(Node_K& node, ObjectDatas_K* datas, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                            CollisionMask exclude)
{
    // Unlike a ray, a cast that wants bones only ends here.
    if (!(include.Kinds & ShapeKinds) || IsIntangible(datas))
        return false;
    const Segment local = node.SphereCastToLocal(cast);
    // Widening the bounds by the cast's radius allows testing the path of its centre alone: bounds
    // of 5 and a cast of 1 give 6.
    if (!Sphere::IntersectsSegment(local, { BSphere.x, BSphere.y, BSphere.z, BSphere.w + local.Radius }))
        return false;

    ShapeHit_K     nearest;
    CollisionHit_K found;
    bool answer = FindNearest(CastTest{ local }, include, exclude, nearest, found) && TakeHit(node, datas, nearest, found, hit);
    // Asked whatever the answer so far, since the level may hold a nearer hit.
    if (!IsSkinned())
        answer = AskFirstLevel(datas, [&](Object_K& level, ObjectDatas_K* data) {
            return level.QuerySphereCast(node, data, cast, hit, include, exclude);
        }) || answer;
    return answer;
}

bool Lod_K::QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                        CollisionMask exclude)
{
    if (!(include.Kinds & ShapeKinds) || IsIntangible(datas))
        return false;
    const Vec4f local = node.SphereToLocal(sphere);
    // Both spheres are in the node's space here; askLevel passes the world sphere on, as the level
    // does its own conversion.
    if (!Sphere::Intersects(local, BSphere))
        return false;
    const auto askLevel = [&](Object_K& level, ObjectDatas_K* data) { return level.QuerySphere(node, data, sphere, contacts, include, exclude); };
    if (IsSkinned() && (include.Kinds & BoneKinds))
        return AskFirstLevel(datas, askLevel);

    // Contacts from this number on are added in the node's space; those before it belong to
    // earlier queries and must not be converted again.
    const int first = contacts.GetCount();
    if (include.Kinds & HitKind::LodCylinder)
        for (const ColCylinder_K& cylinder : Cylinders)
            if (Takes(cylinder.Flags, include, exclude))
                K_SphereCylinderContact(local, cylinder, contacts, cylinder.Flags, HitKind::LodCylinder);
    if (include.Kinds & HitKind::LodBox)
        for (const ColBox_K& box : Boxes)
            if (Takes(box.Flags, include, exclude))
                K_SphereBoxContact(local, box, contacts, box.Flags, HitKind::LodBox);
    if (include.Kinds & HitKind::LodSphere)
        for (const ColSphere_K& shape : Spheres)
            if (Takes(shape.Flags, include, exclude))
                K_SphereSphereContact(local, shape.Sphere, contacts, shape.Flags, HitKind::LodSphere);
    // Has to happen before the level is asked: contacts that it adds would otherwise fall into the
    // range that is converted here.
    bool answer = contacts.ToWorld(first, node);
    if (!IsSkinned())
        answer = AskFirstLevel(datas, askLevel) || answer;
    return answer;
}

// Appends to the list and returns how many were added. Only the surface bits of include choose;
// kinds, exclude and the data are not consulted.
int Lod_K::CollectBoxes(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<QueryBox>& boxes, CollisionMask include, CollisionMask)
{
    const Vec4f local = node.SphereToLocal(sphere);
    if (!Sphere::Intersects(local, BSphere))
        return 0;
    const int before = boxes.GetCount();
    for (const ColBox_K& box : Boxes)
        if ((box.Flags & include.Surface) && Sphere::IntersectsBox(local, box))
            boxes.Add({ OrientedBox::FromColBox(box.Transform(node.GetWorldMatrix())), box.Flags, &node });
    return boxes.GetCount() - before;
}

// Works as CollectBoxes does, for the spheres.
int Lod_K::CollectSpheres(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<::QuerySphere>& spheres, CollisionMask include,
                          CollisionMask)
{
    const Vec4f local = node.SphereToLocal(sphere);
    if (!Sphere::Intersects(local, BSphere))
        return 0;
    const int before = spheres.GetCount();
    for (const ColSphere_K& shape : Spheres)
        if ((shape.Flags & include.Surface) && Sphere::Intersects(local, shape.Sphere))
            spheres.Add({ Sphere::Transform(node.GetWorldMatrix(), shape.Sphere), shape.Flags, &node });
    return spheres.GetCount() - before;
}

// Tests the sphere where it stands; the vector and the number after it are not used. Fills at most
// the first hit and returns 0 or 1.
int Lod_K::QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f&, float, std::span<CollisionHit_K> hits,
                            CollisionMask include, CollisionMask exclude)
{
    // SweptKind only opens the door: FindNearest still wants the bits of the shape kinds.
    if (!(include.Kinds & SweptKind) || hits.empty())
        return 0;
    const Vec4f    local = node.SphereToLocal(sphere);
    ShapeHit_K     nearest;
    CollisionHit_K found;
    if (!FindNearest(RestTest{ local }, include, exclude, nearest, found))
        return 0;
    // TakeHit compares with what the record holds, so an old hit left there could win. Without a
    // find the record stays untouched.
    hits[0].Clear();
    return TakeHit(node, datas, nearest, found, hits[0]);
}
