/*
 * Turns the meeting of a resting sphere and a primitive into an entry of a contact list. Each
 * function starts with a fresh ShapeHit_K, so a nearer contact found earlier can't keep a later
 * one out, and passes it to AddContact with the caller's flags and kind. Spheres and cylinders use
 * the hit as it comes; a box may rewrite it, and a triangle builds its own.
 */
#include "Collision/SphereContacts.h"

#include "Collision/ColBox_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/Primitives.h"
#include "Collision/SphereCasts.h"

namespace {

bool AddContact(const ShapeHit_K& hit, ContactList_K& contacts, uint32_t flags, uint32_t kind)
{
    Contact_K contact;
    contact.Point    = hit.Point.ToVec3();
    contact.Normal   = hit.Normal.ToVec3();
    contact.Distance = hit.Distance;
    contact.Flags    = flags;
    contact.Kind     = kind;
    contacts.Add(contact);
    return true;
}

}  // namespace

bool K_SphereSphereContact(const Vec4f& sphere, const Vec4f& other, ContactList_K& contacts, uint32_t flags, uint32_t kind)
{
    ShapeHit_K hit;
    return K_SphereSphereHit(sphere, other, hit) && AddContact(hit, contacts, flags, kind);
}

bool K_SphereCylinderContact(const Vec4f& sphere, const ColCylinder_K& cylinder, ContactList_K& contacts, uint32_t flags, uint32_t kind)
{
    ShapeHit_K hit;
    return K_SphereCylinderHit(sphere, cylinder, hit) && AddContact(hit, contacts, flags, kind);
}

bool K_SphereBoxContact(const Vec4f& sphere, const ColBox_K& box, ContactList_K& contacts, uint32_t flags, uint32_t kind)
{
    ShapeHit_K  hit;
    const Vec3f centre = sphere.ToVec3();
    if (!K_SphereBoxHit(sphere, box, hit))
        return false;
    // The same limit parts the cases in K_SphereBoxHit, whose distance inside is depth plus
    // radius. With depth 0.5 and radius 1 the hit says 1.5, and the contact gets -0.5 instead.
    if (box.GetOutsideOffset(centre).GetNorm2() <= ColBox_K::NearlyInside2) {  // inside, a contact counts from the face
        Vec3f       normal;
        const float depth = box.GetNearestFace(centre, &normal);
        hit.Take(-depth, centre.AddScaled(-(sphere.w + depth) * 0.5f, normal), normal);
    }
    return AddContact(hit, contacts, flags, kind);
}

bool K_SphereTriangleContact(const Vec4f& sphere, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, ContactList_K& contacts,
                             uint32_t flags, uint32_t kind)
{
    Vec3f       normal = (v1 - v0).Cross(v2 - v0);
    const float length = normal.GetNorm();
    // The front test needs only the sign, so the normal isn't unit yet. Triangles without area are
    // refused here, before the division by length.
    if (!(length > K_Epsilon && normal.DotProduct(sphere.ToVec3() - v0) > 0.0f))
        return false;
    const Vec3f nearest  = K_ClosestPointOnTriangle(sphere.ToVec3(), v0, v1, v2);
    const float distance = Vec3f::Distance(nearest, sphere.ToVec3());
    ShapeHit_K  hit;
    return distance <= sphere.w && hit.Take(distance, nearest, normal / length) && AddContact(hit, contacts, flags, kind);
}
