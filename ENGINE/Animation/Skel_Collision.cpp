/*
 * Tests a ray or a sphere against the boxes, points and spheres that hang on the bones of a
 * skeleton. Both queries bring their shape from the world into the skeleton's space and from there
 * into that of each bone, where the test takes place. Results go the same way back. A ray keeps
 * the nearest hit, while a sphere adds a contact for each shape that it touches.
 */
#include "Animation/Skel_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/Sphere.h"
#include "Collision/SphereContacts.h"
#include "Scene/Node_K.h"

namespace {

template <class Shape, class Visitor>
void VisitList(const DynArray_K<Shape>& shapes, uint32_t kind, CollisionMask include, CollisionMask exclude, Visitor& visit)
{
    // The kind is checked once for the whole list, the surface flags for each shape. With include
    // 6 and exclude 4, a shape with flags 2 is visited and one with flags 6 isn't; one without
    // flags is never visited. A shape without a bone has no place and is left out.
    if (!(include.Kinds & kind))
        return;
    for (int i = 0; i < shapes.GetCount(); ++i) {
        const Shape& shape = shapes[i];
        if (shape.Bone && !shape.Bone->Flags.Has(BoneFlag::NoQueries) && (shape.Flags & include.Surface)
            && !(shape.Flags & exclude.Surface))
            visit(shape, i, kind);
    }
}

// The overloads let one visitor serve all lists. Points have no overload of their own and are
// tested as spheres.
bool Meets(const Segment& ray, const SkelSphere& sphere, ShapeHit_K& hit)
{
    return Sphere::IntersectRay(ray, sphere.Sphere, hit);
}
bool Meets(const Segment& ray, const SkelBox& box, ShapeHit_K& hit)
{
    return box.IntersectRay(ray, hit);
}

bool Touches(const Vec4f& sphere, const SkelSphere& other, ContactList_K& contacts, uint32_t kind)
{
    return K_SphereSphereContact(sphere, other.Sphere, contacts, other.Flags, kind);
}
bool Touches(const Vec4f& sphere, const SkelBox& box, ContactList_K& contacts, uint32_t kind)
{
    return K_SphereBoxContact(sphere, box, contacts, box.Flags, kind);
}

}  // namespace

/// All shapes that a query asks for, with their index and kind.
template <class Visitor>
void Skel_K::VisitShapes(CollisionMask include, CollisionMask exclude, Visitor&& visit) const
{
    VisitList(Boxes, HitKind::BoneBox, include, exclude, visit);
    VisitList(Points, HitKind::BonePoint, include, exclude, visit);
    VisitList(Spheres, HitKind::BoneSphere, include, exclude, visit);
}

// Writes to hit just when this skeleton is nearer than what hit already holds, so one hit can be
// passed through many nodes.
bool Skel_K::RayQuery(Node_K& node, const Segment& ray, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude)
{
    const Segment  local = node.RayToLocal(ray);
    CollisionHit_K nearest;  // in the skeleton's space
    VisitShapes(include, exclude, [&](const auto& shape, int index, uint32_t kind) {
        ShapeHit_K met;
        // The world matrix of a bone leads into the skeleton's space, not into the world; the
        // node's own matrix does the rest.
        if (!Meets(local.Transform(shape.Bone->GetInvWorldMatrix()), shape, met))
            return;
        // Bones differ in scale: only distances in the skeleton's space compare.
        const Vec3f point    = shape.Bone->GetWorldMatrix().TransformPoint(met.Point.ToVec3());
        // A distance of 1 measured inside a bone of scale 2 is 2 here.
        const float distance = Vec3f::Distance(point, local.Origin);
        if (!nearest.IsBeatenBy(distance))
            return;
        nearest.Point    = Vec4f::FromVec3(point);
        nearest.Normal   = Vec4f::FromVec3(shape.Bone->WorldRotation.RotateVec3(met.Normal.ToVec3()));
        nearest.Distance = distance;
        nearest.Index    = index;
        nearest.Flags    = shape.Flags;
        nearest.Kind     = kind;
        nearest.Bone     = shape.Bone;
        nearest.Found    = true;
    });
    if (!nearest.Found)
        return false;

    // The distance is measured again in the world, since the node can have a scale, too. This is
    // the one to compare with hits on other nodes.
    const Vec3f point    = node.GetWorldMatrix().TransformPoint(nearest.Point.ToVec3());
    const float distance = Vec3f::Distance(point, ray.Origin);
    if (!hit.IsBeatenBy(distance))
        return false;
    // The copy has to come first: it brings index, flags, kind and bone, and the lines below
    // replace what was in the skeleton's space.
    hit          = nearest;
    hit.Point    = Vec4f::FromVec3(point);
    hit.Normal   = Vec4f::FromVec3(node.WorldRot.RotateVec3(nearest.Normal.ToVec3()).Normalize());
    hit.Distance = distance;
    hit.Node     = &node;
    hit.Object   = node.Object;
    hit.Data     = this;
    return true;
}

bool Skel_K::ContactQuery(Node_K& node, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include, CollisionMask exclude)
{
    const Vec4f local = node.SphereToLocal(sphere);
    // Contacts of earlier queries can be in the list already. ToWorld gets this number so as to
    // begin with those added here.
    const int   first = contacts.GetCount();
    VisitShapes(include, exclude, [&](const auto& shape, int index, uint32_t kind) {
        if (!Touches(Sphere::Transform(shape.Bone->GetInvWorldMatrix(), local), shape, contacts, kind))
            return;
        // A touch has put its contact at the end of the list, still in the space of the bone. The
        // distance is a length and takes the bone's scale: 0.5 at scale 2 becomes 1.
        Contact_K& contact = contacts[contacts.GetCount() - 1];
        contact.Point      = shape.Bone->GetWorldMatrix().TransformPoint(contact.Point);
        contact.Normal     = shape.Bone->WorldRotation.RotateVec3(contact.Normal);
        contact.Distance *= shape.Bone->GetWorldScale();
        contact.Index = index;
    });
    return contacts.ToWorld(first, node);
}
