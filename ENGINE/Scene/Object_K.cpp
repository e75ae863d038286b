/*
 * Gives scene objects their common ground: loading of bounds and flags, the link to their data,
 * the bounding sphere of a node, and collision queries that find nothing. LoadLinks reads the link
 * to the data, PostLoad1 resolves it, and MarkUsed passes the mark on to it. A shape's nearest
 * hit, measured in the space of its node, goes through TakeHit, which brings it into the world and
 * keeps it only if it beats the hit found so far.
 */
#include "Scene/Object_K.h"

#include "Base/ReadCursor_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/CurveHit_K.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/Sphere.h"
#include "Scene/Node_K.h"

void Object_K::LoadLinks(ReadCursor_K& cursor)
{
    ResourceObject_K::LoadLinks(cursor);
    Datas.Load(cursor);

    // Read in the order in which the fields are stored; a read added or left out shifts all that
    // follow.
    BSphere         = cursor.Read<Vec4f>();
    Box.Row0        = cursor.Read<Vec4f>();
    Box.Row1        = cursor.Read<Vec4f>();
    Box.Row2        = cursor.Read<Vec4f>();
    Box.HalfExtents = cursor.Read<Vec3f>();
    Box.Radius      = cursor.Read<float>();
    FarFadeStart    = cursor.Read<float>();
    Flags           = FlagSet<ObjectFlag>::FromWord(cursor.Read<uint32_t>());
    cursor.Skip(sizeof(GeometryType));  // each class knows its own, and is cast to by it
}

void Object_K::PostLoad1()
{
    ResourceObject_K::PostLoad1();
    Datas.Resolve(*this);
}

bool Object_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    Datas.MarkUsed();
    return true;
}

void Object_K::ComputeBounds(Node_K& node, ObjectDatas_K* datas)
{
    const Mat4x4& world  = node.GetWorldMatrix();
    const Vec3f   centre = world.TransformPoint(BSphere.ToVec3());
    // Nodes scale all axes alike, so the length of one row is the whole scale: radius 2 under
    // scale 3 gives 6.
    node.BSphere         = { centre.x, centre.y, centre.z, BSphere.w * world.GetRow(0).GetNorm() };
}

void Object_K::GrowBounds(const Vec4f& sphere)
{
    // The first sphere after NewBounds was set replaces the old one; later ones only enlarge it,
    // as the flag is cleared below.
    BSphere = Flags.Has(ObjectFlag::NewBounds) ? sphere : Sphere::Merge(BSphere, sphere);
    Flags.Clear(ObjectFlag::NewBounds);
}

bool Object_K::TakeHit(Node_K& node, ObjectDatas_K* datas, const ShapeHit_K& nearest, const CollisionHit_K& found, CollisionHit_K& hit)
{
    // Distances of differently scaled nodes compare only in world units: 3 in a node of scale 2
    // counts as 6.
    const float distance = nearest.Distance * node.WorldScale;
    if (!hit.IsBeatenBy(distance))
        return false;
    // Must come first, since it overwrites the whole hit, including the world values set below.
    hit          = found;
    hit.Point    = Vec4f::FromVec3(node.GetWorldMatrix().TransformPoint(nearest.Point.ToVec3()));
    hit.Normal   = Vec4f::FromVec3(node.WorldRot.RotateVec3(nearest.Normal.ToVec3()).Normalize());
    hit.Distance = distance;
    hit.Node     = &node;
    hit.Object   = this;
    hit.Data     = datas;
    return true;
}

// ---- Collision queries: nothing is hit -------------------------------------------------------------

bool Object_K::QueryVerticalRay(Node_K& node, ObjectDatas_K* datas, const Vec4f& point, CollisionHit_K& hit, CollisionMask include,
                                CollisionMask exclude)
{
    // The w of the point is the length of the ray: 5 searches from the point to 5 units below it.
    return QueryRay(node, datas, { point.ToVec3(), point.w, -K_UpAxis, 0 }, hit, include, exclude);
}

bool Object_K::QueryRay(Node_K&, ObjectDatas_K*, const Segment&, CollisionHit_K&, CollisionMask, CollisionMask)
{
    return false;
}

bool Object_K::QueryClosestPoint(Node_K&, ObjectDatas_K*, const Segment&, CurveHit_K&)
{
    return false;
}

bool Object_K::QuerySphere(Node_K&, ObjectDatas_K*, const Vec4f&, ContactList_K&, CollisionMask, CollisionMask)
{
    return false;
}

bool Object_K::QuerySphereCast(Node_K&, ObjectDatas_K*, const Segment&, CollisionHit_K&, CollisionMask, CollisionMask)
{
    return false;
}

bool Object_K::QuerySphereCastContacts(Node_K&, ObjectDatas_K*, const Segment&, ContactList_K&, CollisionMask, CollisionMask)
{
    return false;
}

int Object_K::CollectBoxes(Node_K&, ObjectDatas_K*, const Vec4f&, DynArray_K<QueryBox>&, CollisionMask, CollisionMask)
{
    return 0;
}

int Object_K::CollectTriangles(Node_K&, ObjectDatas_K*, const Vec4f&, DynArray_K<QueryFace>&, CollisionMask, CollisionMask)
{
    return 0;
}

int Object_K::CollectSpheres(Node_K&, ObjectDatas_K*, const Vec4f&, DynArray_K<::QuerySphere>&, CollisionMask, CollisionMask)
{
    return 0;
}

int Object_K::QuerySweptSphere(Node_K&, ObjectDatas_K*, const Vec4f&, const Vec3f&, float, std::span<CollisionHit_K>, CollisionMask,
                               CollisionMask)
{
    // No entry of the span was written.
    return 0;
}
