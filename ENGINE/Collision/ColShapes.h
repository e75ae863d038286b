#pragma once

#include "Base/DynArray_K.h"
#include "Collision/ColBox_K.h"
#include "Collision/ColCylinder_K.h"
#include "Collision/ColSphere_K.h"
#include "Collision/CollisionMask.h"

class ContactList_K;
class Node_K;
class ReadCursor_K;
struct CollisionHit_K;
struct QueryBox;
struct QuerySphere;
struct ShapeHit_K;

/// Does a query want a primitive with these surface flags?
constexpr bool K_TakesSurface(uint32_t flags, CollisionMask include, CollisionMask exclude)
{
    return (flags & include.Surface) && !(flags & exclude.Surface);
}

// One shape as files store it, with its flags and its id.
void K_ReadShape(ReadCursor_K& cursor, ColSphere_K& sphere);
void K_ReadShape(ReadCursor_K& cursor, ColBox_K& box);
void K_ReadShape(ReadCursor_K& cursor, ColCylinder_K& cylinder);

/// The simple shapes that stand for an object when something collides with it, in the object's space.
struct ColShapes {
    /// Under which kinds (see HitKind) an object's shapes are asked for and found.
    struct Kinds {
        uint32_t           Cylinder, Box, Sphere;
        constexpr uint32_t Any() const { return Cylinder | Box | Sphere; }
    };

    /// Spheres, then boxes, then cylinders.
    void LoadShapes(ReadCursor_K& cursor);
    void ReleaseShapes();

    // The nearest shape that the query wants; the first of equal ones. False when none is nearer than `nearest`, else
    // `found` holds its index, flags and kind. The last one takes a sphere at rest.
    bool FindByRay(const Segment& ray, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                   CollisionHit_K& found) const;
    bool FindByCast(const Segment& cast, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                    CollisionHit_K& found) const;
    bool FindBySphere(const Vec4f& sphere, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                      CollisionHit_K& found) const;

    void AddContacts(const Vec4f& sphere, Kinds kinds, CollisionMask include, CollisionMask exclude, ContactList_K& contacts) const;

    // Append the shapes that the sphere touches, brought to the node's world; their number.
    int AddBoxes(Node_K& node, const Vec4f& sphere, CollisionMask include, DynArray_K<QueryBox>& boxes) const;
    int AddSpheres(Node_K& node, const Vec4f& sphere, CollisionMask include, DynArray_K<QuerySphere>& spheres) const;

    DynArray_K<ColSphere_K, 4>   Spheres;
    DynArray_K<ColBox_K, 4>      Boxes;
    DynArray_K<ColCylinder_K, 4> Cylinders;

private:
    template <class Test>
    bool Find(const Test& test, Kinds kinds, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
              CollisionHit_K& found) const;
};
