// How a mesh answers collision queries: by its simple shapes and by its collision triangles.

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/Primitives.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/Sphere.h"
#include "Scene/Geometry/Mesh_K.h"
#include "Scene/Node_K.h"

namespace {

// The kind that a hit on each of the mesh's simple shapes is reported as.
constexpr ColShapes::Kinds Shapes{ HitKind::MeshCylinder, HitKind::MeshBox, HitKind::MeshSphere };

}  // namespace

// True as well when the query wants none of the shape kinds, or when the mesh has animated nodes:
// such a mesh answers no ray, cast or sphere query, not even with its triangles. Null data does
// not hide it.
bool Mesh_K::IsIntangible(const ObjectDatas_K* datas, CollisionMask include) const
{
    return !(include.Kinds & Shapes.Any()) || Flags.Has(ObjectFlag::AnimatedNodes) || (datas && datas->Flags.Has(DataFlag::Hidden));
}

bool Mesh_K::QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                      CollisionMask exclude)
{
    if (IsIntangible(datas, include) || !Sphere::IntersectsSegment(ray, node.BSphere))
        return false;
    const Segment  local = node.RayToLocal(ray);
    ShapeHit_K     nearest;
    CollisionHit_K found;
    // Shapes and triangles write to the same nearest and found, so both searches must be over
    // before TakeHit passes the result on.
    FindByRay(local, Shapes, include, exclude, nearest, found);
    CollisionTree.QueryRay(local, Materials, include, exclude, nearest, found);
    if (found.Found)
        TakeHit(node, datas, nearest, found, hit);
    // Reports the state of the caller's record, so a hit that it already held when it came in also
    // gives true here.
    return hit.Found;
}

bool Mesh_K::QuerySphereCast(Node_K& node, ObjectDatas_K* datas, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                             CollisionMask exclude)
{
    if (IsIntangible(datas, include))
        return false;
    const Segment local = node.SphereCastToLocal(cast);
    // A cast sweeps out a capsule, tested here in the node's space against the object's own
    // bounds.
    if (!K_SphereTouchesCapsule(BSphere, local))
        return false;
    ShapeHit_K     nearest;
    CollisionHit_K found;
    FindByCast(local, Shapes, include, exclude, nearest, found);
    CollisionTree.QuerySphereCast(local, Materials, include, exclude, nearest, found);
    // Asks found itself and not the searches' return values, since either of the two may have
    // filled it.
    return found.Found && TakeHit(node, datas, nearest, found, hit);
}

bool Mesh_K::QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                         CollisionMask exclude)
{
    if (IsIntangible(datas, include))
        return false;
    const Vec4f local = node.SphereToLocal(sphere);
    if (!Sphere::Intersects(local, BSphere))
        return false;
    // Where this mesh's contacts begin. Those in front of it were there before the call and must
    // stay as they are.
    const int first = contacts.GetCount();
    AddContacts(local, Shapes, include, exclude, contacts);
    CollisionTree.QuerySphere(local, Materials, include, exclude, contacts);
    // Comes after both searches, so that the contacts of shapes and triangles are converted
    // together, once each.
    return contacts.ToWorld(first, node);
}

// Only the simple boxes are collected, not the triangles. Returns 0 when the sphere misses the
// bounds.
int Mesh_K::CollectBoxes(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<QueryBox>& boxes, CollisionMask include,
                         CollisionMask)
{
    const Vec4f local = node.SphereToLocal(sphere);
    return Sphere::Intersects(local, BSphere) ? AddBoxes(node, local, include, boxes) : 0;
}

int Mesh_K::CollectSpheres(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, DynArray_K<::QuerySphere>& spheres, CollisionMask include,
                           CollisionMask)
{
    const Vec4f local = node.SphereToLocal(sphere);
    return Sphere::Intersects(local, BSphere) ? AddSpheres(node, local, include, spheres) : 0;
}
