#pragma once

#include "Base/Maths_K.h"

class ContactList_K;
struct ColBox_K;
struct ColCylinder_K;

// Contacts of a sphere at rest (radius in w) with one primitive, in the primitive's space. Each adds at most one
// contact, with the primitive's surface flags and kind, and answers whether it did.

bool K_SphereSphereContact(const Vec4f& sphere, const Vec4f& other, ContactList_K& contacts, uint32_t flags, uint32_t kind);
bool K_SphereCylinderContact(const Vec4f& sphere, const ColCylinder_K& cylinder, ContactList_K& contacts, uint32_t flags, uint32_t kind);
bool K_SphereBoxContact(const Vec4f& sphere, const ColBox_K& box, ContactList_K& contacts, uint32_t flags, uint32_t kind);
/// Only from the triangle's front. The normal is always the triangle's.
bool K_SphereTriangleContact(const Vec4f& sphere, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, ContactList_K& contacts,
                             uint32_t flags, uint32_t kind);
