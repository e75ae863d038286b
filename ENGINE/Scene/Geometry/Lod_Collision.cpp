// How a character or a prop answers collision queries: by its own simple shapes, in its own space.

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/Sphere.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"

namespace {

// The kind that a hit on each of the object's own shapes is reported as. A query that wants none
// of them can leave early by Shapes.Any().
constexpr ColShapes::Kinds Shapes{ HitKind::LodCylinder, HitKind::LodBox, HitKind::LodSphere };

// When a ray or sphere query includes one of these, a skinned object hands it to its first level
// and leaves its own shapes out.
constexpr uint32_t BoneKinds = HitKind::BoneBox | HitKind::BonePoint;

// A node without data counts as tangible.
bool IsIntangible(const ObjectDatas_K* datas)
{
    return datas && datas->Flags.Has(DataFlag::Hidden);
}

}  // namespace

// Passes a query on to level 0 together with the data in slot 0. False without asking when there
// is no such level, or when the node's data is null, of another class or empty in that slot, so
// the callback never gets a null.
template <class Ask>
bool Lod_K::AskFirstLevel(ObjectDatas_K* datas, Ask&& ask) const
{
    const auto* const    lodData = dynamic_cast<LodData_K*>(datas);
    Object_K* const      level   = SubObjects.IsEmpty() ? nullptr : SubObjects[0].Get();
    ObjectDatas_K* const data    = lodData ? lodData->GetSubData(0) : nullptr;
    return level && data && ask(*level, data);
}

bool Lod_K::QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                     CollisionMask exclude)
{
    // The ray and node.BSphere are compared in the world, so a miss costs no conversion into the
    // node's space.
    if (!(include.Kinds & (Shapes.Any() | BoneKinds)) || IsIntangible(datas) || !Sphere::IntersectsSegment(ray, node.BSphere))
        return false;
    const auto askLevel = [&](Object_K& level, ObjectDatas_K* data) { return level.QueryRay(node, data, ray, hit, include, exclude); };
    if (IsSkinned() && (include.Kinds & BoneKinds))
        return AskFirstLevel(datas, askLevel);

    const Segment  local = node.RayToLocal(ray);
    ShapeHit_K     nearest;
    CollisionHit_K found;
    bool           answer = FindByRay(local, Shapes, include, exclude, nearest, found) && TakeHit(node, datas, nearest, found, hit);
    // The level stands in front of the || because it has to be asked even when a shape was hit;
    // the other way round, a true answer would skip it. It gets the world ray, not the local one,
    // since it takes the node as well.
    if (!IsSkinned())
        answer = AskFirstLevel(datas, askLevel) || answer;
    return answer;
}

bool Lod_K::QuerySphereCast(Node_K& node, ObjectDatas_K* datas, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                            CollisionMask exclude)
{
    if (!(include.Kinds & Shapes.Any()) || IsIntangible(datas))
        return false;
    const Segment local = node.SphereCastToLocal(cast);
    // The cast's radius is added to the bounds so that its centre line alone can be tested: bounds
    // of radius 2 and a cast of radius 0.5 meet when the line comes within 2.5 of the centre.
    if (!Sphere::IntersectsSegment(local, { BSphere.x, BSphere.y, BSphere.z, BSphere.w + local.Radius }))
        return false;

    ShapeHit_K     nearest;
    CollisionHit_K found;
    bool           answer = FindByCast(local, Shapes, include, exclude, nearest, found) && TakeHit(node, datas, nearest, found, hit);
    if (!IsSkinned())
        answer = AskFirstLevel(datas, [&](Object_K&      level,
                                          ObjectDatas_K* data) { return level.QuerySphereCast(node, data, cast, hit, include, exclude); })
              || answer;
    return answer;
}

bool Lod_K::QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                        CollisionMask exclude)
{
    if (!(include.Kinds & Shapes.Any()) || IsIntangible(datas))
        return false;
    const Vec4f local = node.SphereToLocal(sphere);
    if (!Sphere::Intersects(local, BSphere))
        return false;
    const auto askLevel = [&](Object_K& level, ObjectDatas_K* data) {
        return level.QuerySphere(node, data, sphere, contacts, include, exclude);
    };
    if (IsSkinned() && (include.Kinds & BoneKinds))
        return AskFirstLevel(datas, askLevel);

    // The list may already hold contacts of other nodes. With 3 in it, first is 3 and the
    // conversion to the world begins with the fourth.
    const int first = contacts.GetCount();
    AddContacts(local, Shapes, include, exclude, contacts);
    bool answer = contacts.ToWorld(first, node);
    // Asked only after ToWorld, because the level is given the world sphere and adds contacts of
    // its own, which must not be converted a second time here.
    if (!IsSkinned())
        answer = AskFirstLevel(datas, askLevel) || answer;
    return answer;
}

int Lod_K::CollectBoxes(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<QueryBox>& boxes, CollisionMask include,
                        CollisionMask)
{
    const Vec4f local = node.SphereToLocal(sphere);
    return Sphere::Intersects(local, BSphere) ? AddBoxes(node, local, include, boxes) : 0;
}

int Lod_K::CollectSpheres(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<::QuerySphere>& spheres, CollisionMask include,
                          CollisionMask)
{
    const Vec4f local = node.SphereToLocal(sphere);
    return Sphere::Intersects(local, BSphere) ? AddSpheres(node, local, include, spheres) : 0;
}

int Lod_K::QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f&, float, std::span<CollisionHit_K> hits,
                            CollisionMask include, CollisionMask exclude)
{
    // At most one hit is written, always to hits[0], so an empty span has to be turned away first.
    if (!(include.Surface & SurfaceFlag::Collectable) || hits.empty())
        return 0;
    const Vec4f    local = node.SphereToLocal(sphere);
    ShapeHit_K     nearest;
    CollisionHit_K found;
    if (!FindBySphere(local, Shapes, include, exclude, nearest, found))
        return 0;
    hits[0].Clear();
    // The answer of TakeHit serves as the number of hits.
    return TakeHit(node, datas, nearest, found, hits[0]);
}
