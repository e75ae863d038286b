// What a body touches. Once a frame it picks candidates within its margin; each sub-step asks only those.

#include "Physics/PhysicObj_G.h"

#include "Collision/BoxContacts.h"
#include "Collision/Sphere.h"
#include "Movement/MoveMaths.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/Node_K.h"

namespace {

ContactPoint Reversed(const ContactPoint& touch)
{
    // The point lies in the middle of the overlap, so it serves both sides unchanged.
    return { touch.Point, -touch.Normal, touch.Depth };
}

/// The normals point towards the first box.
template <class Take>
void CollideBoxBox(const OrientedBox& box, const OrientedBox& other, Take take)
{
    BoxContacts found;
    // The quick test spares the costly one for boxes far apart. The boxes are passed in reverse
    // order to get normals towards the first box of this function; all points share one normal.
    const int   count = OverlapBoxBox(box, other) ? K_BoxBoxContacts(other, box, &found) : 0;
    for (size_t i = 0; i < static_cast<size_t>(count); ++i)
        take(ContactPoint{ found.Positions[i], found.Normal, found.Depths[i] });
}

void NotePush(PhysicPart& part, const ContactPoint& touch)
{
    // Sums normals weighted by depth, so deeper touches count for more: 0.1 and 0.3 along the same
    // normal add up to 0.4.
    part.Push += touch.Normal * touch.Depth;
}

}  // namespace

// ---- Candidates ----------------------------------------------------------------------------------------------------

void PhysicObj_G::GatherWorldCandidates(const WorldPrimitives& primitives, bool hasSources)
{
    const bool hasBoxes = !Boxes.IsEmpty();
    Near.Sphere         = GetBoundingSphere();
    if (hasBoxes) {
        const Mat4x4 axes = Motion.Orientation.ToMat4x4();
        // The box is centred on the bounding sphere, so on each axis it takes the larger reach of
        // the two sides: bounds from -1 to 2 give a half extent of 2, plus Margin.
        Near.Box.Set(axes.GetRow(0), axes.GetRow(1), axes.GetRow(2), Near.Sphere.ToVec3(),
                     Vec3f::Max(-BoundsMin, BoundsMax) + Vec3f{ Margin, Margin, Margin });
    }

    // Marked primitives, those of creatures, are picked only for a body that expires on touch;
    // others pass through creatures. The lists hold pointers into the gathered primitives, so they
    // must not be used once those are cleared.
    const auto pick = [&](const auto& all, auto& picked, auto isNear) {
        picked.Clear(true);
        for (const auto& primitive : all) {
            if ((!(primitive.Flags & WorldPrimitives::Marked) || Settings.ExpiresOnTouch) && isNear(primitive))
                picked.Add(&primitive);
        }
    };
    pick(primitives.Boxes, Near.Boxes, [&](const QueryBox& each) {
        // From cheap to costly: the sphere first, then box against box. The null output asks only
        // whether they touch, and the second test is left out when this body has no boxes, as
        // Near.Box is not set then.
        return OverlapSphereBox(Near.Sphere, each.Box) && (!hasBoxes || K_BoxBoxContacts(Near.Box, each.Box, nullptr));
    });
    pick(primitives.Spheres, Near.Spheres, [&](const QuerySphere& each) { return Sphere::Intersects(Near.Sphere, each.Sphere); });
    // Most frames have one sub-step: an exact test here would cost as much as it saves there.
    pick(primitives.Faces, Near.Faces, [&](const QueryFace& each) {
        const float reach = Near.Sphere.w + each.Face.BoundRadius;
        return Vec3f::DistanceSq(Near.Sphere.ToVec3(), each.Face.Centroid) < reach * reach;
    });
    // A marked sphere counts as touched as soon as it is a candidate, before any sub-step tests
    // for contact. Because of the filter above, this can happen only to a body that expires on
    // touch.
    for (const QuerySphere* const sphere : Near.Spheres)
        Touched.Creature = Touched.Creature || (sphere->Flags & WorldPrimitives::Marked);

    // Cleared even when no source is near, so that those of an earlier frame do not keep acting.
    Near.Sources.Clear(true);
    if (hasSources)
        World->CollectSourcesNear(SphereAt(Motion.Position, Near.Sphere.w), Near.Sources);
}

void PhysicObj_G::GatherBodyCandidates(std::span<PhysicObj_G* const> laterBodies)
{
    // Only one body of a pair keeps the other, so a contact between them is found once and not
    // twice. The Near volumes of both must already be up to date.
    Near.Bodies.Clear(true);
    for (PhysicObj_G* const other : laterBodies) {
        if (MayTouch(*other))
            Near.Bodies.Add(other);
    }
}

bool PhysicObj_G::MayTouch(const PhysicObj_G& other) const
{
    if (!Sphere::Intersects(Near.Sphere, other.Near.Sphere))
        return false;
    // Near.Box is set only for a body with boxes, so each case reads only the boxes that exist:
    // two bodies without any are settled by their spheres, a mixed pair by sphere against box.
    if (Boxes.IsEmpty())
        return other.Boxes.IsEmpty() || OverlapSphereBox(Near.Sphere, other.Near.Box);
    return other.Boxes.IsEmpty() ? OverlapSphereBox(other.Near.Sphere, Near.Box) : K_BoxBoxContacts(Near.Box, other.Near.Box, nullptr) != 0;
}

// ---- The list ------------------------------------------------------------------------------------------------------

void PhysicObj_G::LendContactBlock(ContactBlock& block)
{
    // An empty view onto lent memory; AddContact lengthens it. The block must stay lent for as
    // long as the contacts are used.
    Contacts = { block.data(), 0 };
}

void PhysicObj_G::AddContact(const ContactPoint& touch, const ContactMaterial& material, const Vec3f& surfaceTerm, PhysicObj_G* other)
{
    // A full block drops further contacts and keeps the earlier ones. CollideWorld runs before
    // CollideBodies for each body, so its own touches with the world are entered ahead of those it
    // finds with others.
    if (Contacts.size() == std::tuple_size_v<ContactBlock>)
        return;
    Contacts = { Contacts.data(), Contacts.size() + 1 };

    // Entries are reused in each sub-step, so every field that is not worked out later must be
    // written here, or it would keep an old contact's value.
    PhysicContact& contact              = Contacts.back();  // its levers are left to the solver
    static_cast<ContactPoint&>(contact) = touch;
    contact.SurfaceTerm                 = surfaceTerm;
    contact.Material                    = material;
    contact.Other                       = other;
}

// ---- With the world ------------------------------------------------------------------------------------------------

/// Hands on each touch, and the velocity of the surface there.
template <class Take>
void PhysicObj_G::CollideSphereWithWorld(const Vec4f& sphere, Take take)
{
    ContactPoint touch;
    const auto   found = [&](Node_K* node, const Vec3f& motion) {
        // The last touch wins: with a box and a face both touched by one sphere, the face's node
        // remains, since faces come last.
        Touched.Node = node;
        take(touch, motion);
    };
    for (const QueryBox* const each : Near.Boxes) {
        if (CollideSphereBox(sphere, each->Box, touch))
            found(each->Node, {});
    }
    for (const QuerySphere* const each : Near.Spheres) {
        if (CollideSphereSphere(sphere, each->Sphere, touch))
            found(each->Node, {});
    }
    for (const QueryFace* const each : Near.Faces) {
        touch = {};
        if (CollideSphereFace(sphere, each->Face, &touch))
            found(each->Node, each->Face.Motion);
    }
}

void PhysicObj_G::CollideWorld()
{
    for (PhysicPart& part : Parts) {
        if (part.IsEnabled)
            CollidePartWithWorld(part);
    }
    for (const Vec4f& sphere : Spheres)
        CollideSphereWithWorld(sphere,
                               [&](const ContactPoint& touch, const Vec3f& motion) { AddContact(touch, Settings.Material, motion); });
    for (const OrientedBox& box : Boxes)
        CollideBoxWithWorld(box);
}

void PhysicObj_G::CollidePartWithWorld(PhysicPart& part)
{
    // Takes the touch by value, as its depth is changed below. The push is noted first and so
    // keeps the full depth.
    CollideSphereWithWorld(part.Sphere, [&](ContactPoint touch, const Vec3f& motion) {
        NotePush(part, touch);
        if (part.IsSimple)
            return AddContact(touch, part.Material, motion);

        // 0 when the surface faces straight along the wheel's plane, 1 when it is met side-on.
        // Friction fades out by 0.5 and depth by 1: a value of 0.25 leaves half the friction and
        // three quarters of the depth.
        const float     sideways = std::abs(touch.Normal.DotProduct(Motion.Orientation.RotateVec3(K_SideAxis)));
        ContactMaterial material = part.Material;
        material.Friction *= K_MaxFloat(1 - 2 * sideways, 0);
        touch.Depth *= K_MaxFloat(1 - sideways, 0);
        Vec3f arm = touch.Point - part.Sphere.ToVec3();
        // Keeps a very deep touch from running faster than the rim: radius 0.5 and depth 3 put the
        // point 1 from the centre, and the arm is cut back to 0.5.
        arm.ClampNormMax(part.Sphere.w);
        // The order of the cross product matters: it is the reverse of Spin x arm, so the part's
        // spin enters as if the ground ran the opposite way under it.
        AddContact(touch, material, arm.Cross(part.Spin) + motion);
    });
}

void PhysicObj_G::CollideBoxWithWorld(const OrientedBox& box)
{
    const auto add = [&](const ContactPoint& touch, Node_K* node, const Vec3f& motion = {}) {
        Touched.Node = node;
        AddContact(touch, Settings.Material, motion);
    };
    for (const QueryBox* const each : Near.Boxes) {
        // TightSphere rules out most misses before the contacts of box against box are worked out.
        if (OverlapSphereBox(TightSphere, each->Box))
            CollideBoxBox(box, each->Box, [&](const ContactPoint& touch) { add(touch, each->Node); });
    }
    BoxContacts found;
    for (const QueryFace* const each : Near.Faces) {
        const int count = CollideSphereFace(TightSphere, each->Face, nullptr) ? K_BoxTriangleContacts(box, each->Face, &found) : 0;
        // The normal is turned round to point towards this body, as every contact in its list
        // must.
        for (size_t i = 0; i < static_cast<size_t>(count); ++i)
            add({ found.Positions[i], -found.Normal, found.Depths[i] }, each->Node, each->Face.Motion);
    }
    for (const QuerySphere* const each : Near.Spheres) {
        if (ContactPoint touch; CollideSphereBox(each->Sphere, box, touch))
            add(Reversed(touch), each->Node);
    }
}

// ---- With other bodies ---------------------------------------------------------------------------------------------

void PhysicObj_G::CollideBodies(bool mirror)
{
    for (PhysicObj_G* const other : Near.Bodies) {
        // Candidates were picked once with room to spare; this asks again with the shapes of the
        // present sub-step.
        if (Sphere::Intersects(TightSphere, other->TightSphere))
            CollideBody(*other, mirror);
    }
}

/// With this body's spheres and boxes. The normals point towards the sphere.
template <class Take>
void PhysicObj_G::CollideSphereWithShapes(const Vec4f& sphere, Take take) const
{
    ContactPoint touch;
    for (const Vec4f& own : Spheres) {
        if (CollideSphereSphere(sphere, own, touch))
            take(touch);
    }
    for (const OrientedBox& box : Boxes) {
        if (CollideSphereBox(sphere, box, touch))
            take(touch);
    }
}

void PhysicObj_G::CollideBody(PhysicObj_G& other, bool mirror)
{
    // One body that passes others or expires on touch is enough to drop the contact for both. The
    // touch is still recorded on both sides, so that either can react to it.
    const bool passes = Habits.PassesBodies || Settings.ExpiresOnTouch || other.Habits.PassesBodies || other.Settings.ExpiresOnTouch;
    const auto add    = [&](const ContactPoint& touch, const ContactMaterial& own, const Vec3f& surfaceTerm) {
        Touched.Body = Touched.Anything = other.Touched.Body = other.Touched.Anything = true;
        if (passes)
            return;
        const ContactMaterial material = ContactMaterial::Min(own, other.Settings.Material);
        AddContact(touch, material, surfaceTerm, &other);
        // Without mirror only this body holds the contact, and Other leads the solver to the
        // second one. Material and surface term go over unchanged; only the normal turns.
        if (mirror)
            other.AddContact(Reversed(touch), material, surfaceTerm, this);
    };
    const auto addPlain  = [&](const ContactPoint& touch) { add(touch, Settings.Material, {}); };
    const auto addOfPart = [&](PhysicPart& part, const ContactPoint& touch, const ContactMaterial& own) {
        NotePush(part, touch);
        add(touch, own, (touch.Point - part.Sphere.ToVec3()).Cross(part.Spin));
    };

    // The sphere is this body's, so the normals already point the right way. In the box loops
    // below, the other body's spheres need reversing.
    for (const Vec4f& sphere : Spheres)
        other.CollideSphereWithShapes(sphere, addPlain);
    for (const OrientedBox& box : Boxes) {
        for (const Vec4f& sphere : other.Spheres) {
            if (ContactPoint touch; CollideSphereBox(sphere, box, touch))
                addPlain(Reversed(touch));
        }
        for (const OrientedBox& otherBox : other.Boxes)
            CollideBoxBox(box, otherBox, addPlain);
    }
    // Parts meet the other body's spheres and boxes but not its parts, which
    // CollideSphereWithShapes does not look at. For the other body's parts this body's own
    // material is used, and the lesser of both bodies' settings then counts.
    for (PhysicPart& part : other.Parts) {
        if (part.IsEnabled)
            CollideSphereWithShapes(part.Sphere, [&](const ContactPoint& touch) { addOfPart(part, Reversed(touch), Settings.Material); });
    }
    for (PhysicPart& part : Parts) {
        if (part.IsEnabled)
            other.CollideSphereWithShapes(part.Sphere, [&](const ContactPoint& touch) { addOfPart(part, touch, part.Material); });
    }
}
