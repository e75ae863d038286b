/*
 * Loads the spheres, boxes and cylinders of a shape set and answers queries over them. Rays,
 * sphere casts and resting spheres share one search, which gets a small test object with an
 * overload for each kind of shape and keeps the nearest hit. Contacts and lists of shapes are
 * gathered instead of narrowed down to one. Queries are tested in the space the shapes are stored
 * in; only the gathered boxes and spheres are moved to the world through their node.
 */
#include "Collision/ColShapes.h"

#include "Base/ReadCursor_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/QueryShapes.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/Sphere.h"
#include "Collision/SphereCasts.h"
#include "Collision/SphereContacts.h"
#include "Scene/Node_K.h"

void K_ReadShape(ReadCursor_K& cursor, ColSphere_K& sphere)
{
    // Braced initializers run from left to right, so the reads follow the stored order: 16 + 4 + 4
    // = 24 bytes.
    sphere = { .Sphere = cursor.Read<Vec4f>(), .Flags = cursor.Read<uint32_t>(), .Id = cursor.Read<uint32_t>() };
}

void K_ReadShape(ReadCursor_K& cursor, ColBox_K& box)
{
    // Three rows of 16 bytes, 12 for the half extents and three fields of 4 make 72. The radius is
    // taken as stored, not derived from the half extents.
    box.Row0        = cursor.Read<Vec4f>();
    box.Row1        = cursor.Read<Vec4f>();
    box.Row2        = cursor.Read<Vec4f>();
    box.HalfExtents = cursor.Read<Vec3f>();
    box.Radius      = cursor.Read<float>();
    box.Flags       = cursor.Read<uint32_t>();
    box.Id          = cursor.Read<uint32_t>();
}

void K_ReadShape(ReadCursor_K& cursor, ColCylinder_K& cylinder)
{
    cylinder.Base     = cursor.Read<Vec3f>();
    cylinder.Length   = cursor.Read<float>();
    cylinder.Axis     = cursor.Read<Vec3f>();
    // Has to be read although nothing uses it, or the fields after it would be read from the wrong
    // place.
    cylinder.Reserved = cursor.Read<float>();
    cylinder.Radius   = cursor.Read<float>();
    cylinder.Flags    = cursor.Read<uint32_t>();
    cylinder.Id       = cursor.Read<uint32_t>();
}

namespace {

// The stored size has to match the bytes K_ReadShape takes for one shape, so a change to a reader
// needs the same change in LoadShapes.
template <class Shape>
void ReadShapes(ReadCursor_K& cursor, DynArray_K<Shape, 4>& shapes, size_t storedSize)
{
    shapes.LoadCount(cursor, storedSize);
    for (Shape& shape : shapes)
        K_ReadShape(cursor, shape);
}

/// One test for each kind of shape.
struct RayTest {
    // Held by reference, so a test must not outlive the query that made it.
    const Segment& Ray;
    bool           operator()(const ColCylinder_K& cylinder, ShapeHit_K& hit) const { return cylinder.IntersectRay(Ray, hit); }
    bool           operator()(const ColBox_K& box, ShapeHit_K& hit) const { return box.IntersectRay(Ray, hit); }
    bool           operator()(const ColSphere_K& sphere, ShapeHit_K& hit) const { return Sphere::IntersectRay(Ray, sphere.Sphere, hit); }
};

struct CastTest {
    const Segment& Cast;
    bool           operator()(const ColCylinder_K& cylinder, ShapeHit_K& hit) const { return cylinder.CastSphere(Cast, hit); }
    bool           operator()(const ColBox_K& box, ShapeHit_K& hit) const { return box.CastSphere(Cast, hit); }
    bool           operator()(const ColSphere_K& sphere, ShapeHit_K& hit) const { return K_CastSphereSphere(Cast, sphere.Sphere, hit); }
};

// For a sphere that stays in place, with its radius in w; unlike the other two tests it has no
// travel.
struct RestTest {
    const Vec4f& Sphere;
    bool         operator()(const ColCylinder_K& cylinder, ShapeHit_K& hit) const { return K_SphereCylinderHit(Sphere, cylinder, hit); }
    bool         operator()(const ColBox_K& box, ShapeHit_K& hit) const { return K_SphereBoxHit(Sphere, box, hit); }
    bool         operator()(const ColSphere_K& sphere, ShapeHit_K& hit) const { return K_SphereSphereHit(Sphere, sphere.Sphere, hit); }
};

}  // namespace

void ColShapes::LoadShapes(ReadCursor_K& cursor)
{
    // The three lists follow each other in the data, each with its own count, so this order is
    // fixed.
    ReadShapes(cursor, Spheres, 24);
    ReadShapes(cursor, Boxes, 72);
    ReadShapes(cursor, Cylinders, 44);
}

void ColShapes::ReleaseShapes()
{
    Spheres.Clear();
    Boxes.Clear();
    Cylinders.Clear();
}

// Tests cylinders, then boxes, then spheres, and keeps the nearest. The kind bits come from the
// caller, so the same search serves owners that use different bits. nearest and found may carry a
// result from an earlier search, which a new hit then has to beat.
template <class Test>
bool ColShapes::Find(const Test& test, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                     CollisionHit_K& found) const
{
    const auto testAll = [&](const auto& shapes, uint32_t kind) {
        if (!(include.Kinds & kind))
            return;
        // Each test works on a copy, so one that fails or ends up farther away leaves the nearest
        // hit untouched. While nothing is found, the first hit is taken whatever its distance;
        // after that only a strictly nearer one is, so a tie keeps the earlier shape.
        for (int i = 0; i < shapes.GetCount(); ++i)
            if (ShapeHit_K met = nearest; K_TakesSurface(shapes[i].Flags, include, exclude) && test(shapes[i], met)
                                          && (!found.Found || met.Distance < nearest.Distance)) {
                nearest = met;
                // The index counts within the list of its own kind, so it means nothing without
                // the kind stored beside it.
                found.TakePrimitive(i, shapes[i].Flags, kind);
            }
    };
    testAll(Cylinders, kinds.Cylinder);
    testAll(Boxes, kinds.Box);
    testAll(Spheres, kinds.Sphere);
    // Also true when found was already set on entry and nothing here came nearer.
    return found.Found;
}

bool ColShapes::FindByRay(const Segment& ray, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                          CollisionHit_K& found) const
{
    return Find(RayTest{ ray }, kinds, include, exclude, nearest, found);
}

bool ColShapes::FindByCast(const Segment& cast, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                           CollisionHit_K& found) const
{
    return Find(CastTest{ cast }, kinds, include, exclude, nearest, found);
}

bool ColShapes::FindBySphere(const Vec4f& sphere, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                             CollisionHit_K& found) const
{
    return Find(RestTest{ sphere }, kinds, include, exclude, nearest, found);
}

// Every accepted shape is offered to the list, with no search for the nearest. Its flags and kind
// go along, so a contact can be traced to the surface it came from.
void ColShapes::AddContacts(const Vec4f& sphere, Kinds kinds, CollisionMask include, CollisionMask exclude, ContactList_K& contacts) const
{
    if (include.Kinds & kinds.Cylinder)
        for (const ColCylinder_K& cylinder : Cylinders)
            if (K_TakesSurface(cylinder.Flags, include, exclude))
                K_SphereCylinderContact(sphere, cylinder, contacts, cylinder.Flags, kinds.Cylinder);
    if (include.Kinds & kinds.Box)
        for (const ColBox_K& box : Boxes)
            if (K_TakesSurface(box.Flags, include, exclude))
                K_SphereBoxContact(sphere, box, contacts, box.Flags, kinds.Box);
    if (include.Kinds & kinds.Sphere)
        for (const ColSphere_K& shape : Spheres)
            if (K_TakesSurface(shape.Flags, include, exclude))
                K_SphereSphereContact(sphere, shape.Sphere, contacts, shape.Flags, kinds.Sphere);
}

// Only the surface bits of the mask are checked here, not the kinds. The sphere must be in the
// node's own space, as it is tested before the box is transformed. Each entry points to the node,
// which has to outlive the list. Boxes already in the list stay and aren't counted in the answer.
int ColShapes::AddBoxes(Node_K& node, const Vec4f& sphere, CollisionMask include, DynArray_K<QueryBox>& boxes) const
{
    const int before = boxes.GetCount();
    for (const ColBox_K& box : Boxes)
        if ((box.Flags & include.Surface) && Sphere::IntersectsBox(sphere, box))
            boxes.Add({ OrientedBox::FromColBox(box.Transform(node.GetWorldMatrix())), box.Flags, &node });
    return boxes.GetCount() - before;
}

// Follows the same rules as AddBoxes: the sphere is in the node's space, the results are in the
// world's, and the answer counts only what was added.
int ColShapes::AddSpheres(Node_K& node, const Vec4f& sphere, CollisionMask include, DynArray_K<QuerySphere>& spheres) const
{
    const int before = spheres.GetCount();
    for (const ColSphere_K& shape : Spheres)
        if ((shape.Flags & include.Surface) && Sphere::Intersects(sphere, shape.Sphere))
            spheres.Add({ Sphere::Transform(node.GetWorldMatrix(), shape.Sphere), shape.Flags, &node });
    return spheres.GetCount() - before;
}
