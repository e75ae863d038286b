/*
 * Compares the collision routines with a reference that works from distances, on shapes drawn at
 * random. A Dice supplies shape and cast, the routine and the reference both get them, and
 * Comparison, CheckNearest or CheckContacts judges the answer. Cases so close that rounding
 * decides are skipped or accepted either way. Counts of the outcomes make sure that, where such
 * borders are left open, both clear outcomes still come up often. The loops ask for a fatal
 * failure on each round because an ASSERT inside a helper leaves just that helper.
 */
#include "Collision/BoxContacts.h"
#include "Collision/CollisionFace.h"
#include "Collision/ContactList_K.h"
#include "Collision/Primitives.h"
#include "Collision/Sphere.h"
#include "Collision/SphereCasts.h"
#include "Collision/SphereContacts.h"

#include "ENGINE/Collision/Reference.h"

#include <gtest/gtest.h>

using namespace Reference;

namespace {

constexpr int Cases = 4000;

/// Also when the cast is moved a little to any side: one that only grazes the shape may go either way.
bool TouchesForSure(const Shape& shape, const Segment& cast)
{
    Vec3f u, v;
    // Gives two directions across the cast; with their opposites they shift it by 0.005 to four
    // sides, and all four shifted casts must touch.
    cast.Direction.MakeBasis(&u, &v);
    return std::ranges::all_of(std::array{ u, v, -u, -v }, [&](const Vec3f& side) {
        Segment beside = cast;
        beside.Origin += side * 0.005f;
        return FirstTouch(shape, beside).has_value();
    });
}

/// The test must find what the reference finds.
struct Comparison {
    // Counted over all calls of Check and judged when the object is destroyed, at the end of the
    // test.
    int Hits = 0, Misses = 0;

    void Check(const Shape& shape, const Segment& cast, bool found, const ShapeHit_K& hit)
    {
        // Space left between the moving sphere and the shape after some travel; for a ray the
        // radius is 0. It is 0 at the moment of touch.
        const auto gapAt = [&](double travel) {
            return Reference::Distance(shape, Point(cast.Origin) + Point(cast.Direction) * travel) - cast.Radius;
        };
        if (gapAt(0) <= 0)
            return;  // touching from the start has rules of its own
        if (!found) {
            ++Misses;
            // A miss is accepted for a cast that grazes the shape, but not if its shifted copies
            // touch as well.
            ASSERT_FALSE(TouchesForSure(shape, cast));
            return;
        }
        ++Hits;
        Segment before = cast;
        // Ends the cast just before the reported touch. If it still surely touches, the hit was
        // not the first one.
        before.Length  = hit.Distance - 0.01f;
        ASSERT_FALSE(TouchesForSure(shape, before));
        ASSERT_NEAR(gapAt(hit.Distance), 0, 2e-3);
        const Point centre = Point(cast.Origin) + Point(cast.Direction) * hit.Distance;
        // For a cast, Point is the centre of the moving sphere at the touch, not the place touched
        // on the shape.
        ASSERT_NEAR((Point(hit.Point.ToVec3()) - centre).Length(), 0, 1e-4);
        ASSERT_NEAR(hit.Normal.Length(), 1, 1e-4);
        // The normal faces against the movement. The slack allows for casts that slide past almost
        // at right angles to it.
        ASSERT_LT(hit.Normal.ToVec3().DotProduct(cast.Direction), 0.01f);
        // The shape called with a point gives its nearest point. At the touch that is one radius
        // away, so the division leaves the cosine between both directions. For tiny radii the
        // error allowed in the distance would weigh too much.
        if (cast.Radius > 0.05f) {
            ASSERT_GT(Point(hit.Normal.ToVec3()).Dot(centre - shape(centre)) / cast.Radius, 0.99);
        }
    }

    // More than 200 of each are needed, so a test that hits or misses nearly all the time fails
    // even if each single check passed.
    ~Comparison() { EXPECT_TRUE(Hits > Cases / 20 && Misses > Cases / 20) << Hits << " hits, " << Misses << " misses"; }
};

/// As Comparison, for a sphere at rest outside the shape.
void CheckNearest(const Shape& shape, const Vec4f& sphere, bool found, const ShapeHit_K& hit)
{
    const double distance = Reference::Distance(shape, sphere.ToVec3());
    // A centre in or almost on the shape has no clear direction outwards, and at a distance almost
    // equal to the radius rounding decides.
    if (distance < 0.01 || std::abs(distance - sphere.w) < 1e-4)
        return;
    ASSERT_EQ(found, distance < sphere.w);
    if (found) {
        ASSERT_NEAR(hit.Distance, distance, 1e-4);
        // Unlike for casts, Point is here the nearest place on the shape, and Distance runs from
        // there to the centre of the sphere.
        ASSERT_NEAR((Point(hit.Point.ToVec3()) - shape(sphere.ToVec3())).Length(), 0, 1e-3);
        ASSERT_GT(hit.Normal.ToVec3().DotProduct(sphere.ToVec3() - hit.Point.ToVec3()), 0.999f * distance);
    }
}

Vec4f DrawSphere(Dice& dice)
{
    const Vec3f centre = dice.DrawPoint(4);
    return { centre.x, centre.y, centre.z, dice.Draw(0.1f, 2) };
}

OrientedBox Grown(OrientedBox box, float margin)
{
    // The margin counts on both sides of the centre; a negative one shrinks the box, and must then
    // stay below the half extents.
    box.HalfExtents += { margin, margin, margin };
    return box;
}

Shape Solid(const OrientedBox& box)
{
    return Reference::Box({ box.Axes[0], box.Axes[1], box.Axes[2] }, box.Centre, box.HalfExtents);
}

/// Contacts lie in both shapes, no deeper than the shapes overlap along the normal.
void CheckContacts(const BoxContacts& contacts, const Shape& a, const Shape& b, double overlap)
{
    ASSERT_NEAR(contacts.Normal.GetNorm(), 1, 1e-3);
    for (int i = 0; i < contacts.Count; ++i) {
        ASSERT_GE(contacts.Depths[i], 0);
        ASSERT_LE(contacts.Depths[i], overlap + 1e-3);
        // A contact need not lie on either surface, but it may leave a shape by no more than its
        // own depth.
        ASSERT_LE(Reference::Distance(a, contacts.Positions[i]), contacts.Depths[i] + 1e-3);
        ASSERT_LE(Reference::Distance(b, contacts.Positions[i]), contacts.Depths[i] + 1e-3);
    }
}

template <class Corners>
double Farthest(const Corners& corners, const Vec3f& direction)
{
    // Starts below any corner that can occur, so the first corner replaces it.
    double farthest = -1e30;
    for (const Vec3f& corner : corners)
        farthest = std::max(farthest, Point(corner).Dot(direction));
    return farthest;
}

}  // namespace

TEST(AgainstReference, Rays)
{
    Dice       dice;
    Comparison spheres, boxes, cylinders, triangles;
    for (int i = 0; i < Cases && !testing::Test::HasFatalFailure(); ++i) {
        const Segment ray = dice.DrawCast(0);
        ShapeHit_K    hit;
        const Vec4f   sphere = DrawSphere(dice);
        bool          found  = Sphere::IntersectRay(ray, sphere, hit);
        spheres.Check(Ball(sphere.ToVec3(), sphere.w), ray, found, hit);

        const ColBox_K box = dice.DrawBox(2);
        // The assignment clears the previous result before the call, so nothing left over can pass
        // the checks.
        found              = box.IntersectRay(ray, hit = {});
        boxes.Check(Reference::Box(box), ray, found, hit);

        const ColCylinder_K cylinder = dice.DrawCylinder(2);
        found                        = cylinder.IntersectRay(ray, hit = {});
        cylinders.Check(Reference::Cylinder(cylinder), ray, found, hit);

        const Vec3f a = dice.DrawPoint(4), b = dice.DrawPoint(4), c = dice.DrawPoint(4);
        // Triangles are hit from one side only. The order of corners is chosen so that the front
        // faces the start of the ray, and the opposite order must miss.
        const bool  front = (b - a).Cross(c - a).DotProduct(ray.Origin - a) > 0;
        found             = front ? K_RayTriangle(ray, a, b, c, hit = {}) : K_RayTriangle(ray, a, c, b, hit = {});
        triangles.Check(Triangle(a, b, c), ray, found, hit);
        EXPECT_FALSE(front ? K_RayTriangle(ray, a, c, b, hit = {}) : K_RayTriangle(ray, a, b, c, hit = {}));
    }
}

TEST(AgainstReference, MovingSpheres)
{
    Dice       dice;
    Comparison spheres, boxes, cylinders, triangles;
    for (int i = 0; i < Cases && !testing::Test::HasFatalFailure(); ++i) {
        const Segment cast = dice.DrawCast(dice.Draw(0.05f, 1.5f));
        ShapeHit_K    hit;
        const Vec4f   sphere = DrawSphere(dice);
        bool          found  = K_CastSphereSphere(cast, sphere, hit);
        spheres.Check(Ball(sphere.ToVec3(), sphere.w), cast, found, hit);

        const ColBox_K box = dice.DrawBox(2);
        found              = box.CastSphere(cast, hit = {});
        boxes.Check(Reference::Box(box), cast, found, hit);

        const ColCylinder_K cylinder = dice.DrawCylinder(2);
        found                        = cylinder.CastSphere(cast, hit = {});
        cylinders.Check(Reference::Cylinder(cylinder), cast, found, hit);

        // A whole triangle is its face, its edges and its corners.
        Vec3f a = dice.DrawPoint(4), b = dice.DrawPoint(4), c = dice.DrawPoint(4);
        if ((b - a).Cross(c - a).DotProduct(cast.Origin - a) < 0)
            std::swap(b, c);
        found = K_CastSphereTriangle(cast, a, b, c, hit = {});
        for (const auto& [from, to] : { std::pair(a, b), std::pair(b, c), std::pair(c, a) }) {
            // The hit is not cleared between these calls and all of them run, so it must end up as
            // the nearest touch of face, edges and corners. A later call that replaced it with a
            // farther touch would fail in Check.
            found |= K_CastSphereSegment(cast, from, to, hit);
            found |= K_CastSpherePoint(cast, from, hit);
        }
        triangles.Check(Triangle(a, b, c), cast, found, hit);
    }
}

TEST(AgainstReference, SpheresAtRest)
{
    Dice dice;
    for (int i = 0; i < Cases && !testing::Test::HasFatalFailure(); ++i) {
        const Vec4f sphere = DrawSphere(dice), other = DrawSphere(dice);
        ShapeHit_K  hit;
        bool        found = K_SphereSphereHit(sphere, other, hit);
        CheckNearest(Ball(other.ToVec3(), other.w), sphere, found, hit);

        const ColBox_K box = dice.DrawBox(2);
        found              = K_SphereBoxHit(sphere, box, hit = {});
        CheckNearest(Reference::Box(box), sphere, found, hit);
        // Both tests must agree in every case drawn, including those that CheckNearest skips.
        ASSERT_EQ(Sphere::IntersectsBox(sphere, box), found);

        const ColCylinder_K cylinder = dice.DrawCylinder(2);
        found                        = K_SphereCylinderHit(sphere, cylinder, hit = {});
        CheckNearest(Reference::Cylinder(cylinder), sphere, found, hit);

        // From the front a face and a triangle are the same; the contact's normal is the triangle's.
        Vec3f a = dice.DrawPoint(4), b = dice.DrawPoint(4), c = dice.DrawPoint(4);
        // Brings the front to the side of the sphere, as both routines below are held to the plain
        // distance.
        if ((b - a).Cross(c - a).DotProduct(sphere.ToVec3() - a) < 0)
            std::swap(b, c);
        const double distance = Reference::Distance(Triangle(a, b, c), sphere.ToVec3());
        if (std::abs(distance - sphere.w) < 1e-4)
            continue;
        ContactList_K contacts;
        ASSERT_EQ(K_SphereTriangleContact(sphere, a, b, c, contacts, 0, 0), distance < sphere.w);
        CollisionFace face;
        face.Set(a, b, c);
        ContactPoint touch;
        ASSERT_EQ(CollideSphereFace(sphere, face, &touch), distance < sphere.w);
        if (distance < sphere.w) {
            // The two results measure differently: for radius 1 and distance 0.7 the contact
            // stores 0.7, the face a depth of 0.3.
            ASSERT_NEAR(contacts[0].Distance, distance, 1e-4);
            ASSERT_NEAR(touch.Depth, sphere.w - distance, 1e-4);
        }
    }
}

TEST(AgainstReference, BoxesThatTouchBoxes)
{
    Dice dice;
    int  touching = 0, apart = 0, withoutContact = 0;
    for (int i = 0; i < Cases && !HasFatalFailure(); ++i) {
        const OrientedBox a = OrientedBox::FromColBox(dice.DrawBox(1.5f));
        OrientedBox       b = OrientedBox::FromColBox(dice.DrawBox(1.5f));
        // In one case of four the boxes get the same axes, with a tiny error put on a different
        // one in turn. Cross products of their edges are then almost zero and useless as
        // directions.
        if (i % 4 == 0) {  // lying flat on each other, but for rounding
            std::ranges::copy(a.Axes, b.Axes);
            b.Axes[i / 4 % 3] += dice.DrawPoint(1e-7f);
        }
        BoxContacts contacts;
        const int   count   = K_BoxBoxContacts(a, b, &contacts);
        // Without a place for contacts the function answers just whether the boxes overlap.
        const bool  overlap = K_BoxBoxContacts(a, b, nullptr) != 0;
        if (Reference::Distance(Solid(a), Solid(b), a.Centre) > 0.01) {
            ++apart;
            ASSERT_FALSE(overlap);
        } else if (std::min({ a.HalfExtents.x, a.HalfExtents.y, a.HalfExtents.z }) > 0.1f
                   && Reference::Distance(Solid(Grown(a, -0.05f)), Solid(b), a.Centre) < 1e-4) {
            // The boxes surely overlap when the first one, shrunk by 0.05 on all sides, still
            // meets the second. Thin boxes are left out, since little or nothing of them would
            // remain. What lies between this and a clear gap is not judged.
            ++touching;
            // An overlap for which no contact is found is tolerated, but must stay below one in a
            // hundred.
            withoutContact += count == 0;
            ASSERT_TRUE(overlap);
        }
        if (count > 0) {
            // No face of either box shows a way out that is shorter.
            const auto   overlapAlong = [&](const Vec3f& n) { return Farthest(a.GetCorners(), n) + Farthest(b.GetCorners(), -n); };
            // Adds how far the first box reaches along the normal to how far the second reaches
            // against it. If the first ends at 2 and the second begins at 1.5, that is 2 - 1.5 =
            // 0.5, the way needed to part them.
            const double along        = overlapAlong(contacts.Normal);
            for (const Vec3f& axis : { a.Axes[0], a.Axes[1], a.Axes[2], b.Axes[0], b.Axes[1], b.Axes[2] })
                ASSERT_LE(along, std::min(overlapAlong(axis), overlapAlong(-axis)) + 1e-3);
            CheckContacts(contacts, Solid(a), Solid(b), along);
        }
    }
    // Without enough clear cases of both kinds the checks above would prove little.
    EXPECT_GT(touching, Cases / 10);
    EXPECT_GT(apart, Cases / 10);
    EXPECT_LT(withoutContact, touching / 100);
}

TEST(AgainstReference, BoxesThatTouchTriangles)
{
    Dice dice;
    int  touching = 0, apart = 0;
    for (int i = 0; i < Cases && !HasFatalFailure(); ++i) {
        const OrientedBox box = OrientedBox::FromColBox(dice.DrawBox(1.5f));
        CollisionFace     face;
        // The corners are taken as drawn, so the box may meet the triangle from its front or its
        // back.
        face.Set(dice.DrawPoint(3), dice.DrawPoint(3), dice.DrawPoint(3));
        const Shape triangle = Triangle(face.V0, face.V1, face.V2);
        BoxContacts contacts;
        const int   count   = K_BoxTriangleContacts(box, face, &contacts);
        const bool  overlap = K_BoxTriangleContacts(box, face, nullptr) != 0;
        if (Reference::Distance(triangle, Solid(box), face.Centroid) > 0.01) {
            ++apart;
            ASSERT_FALSE(overlap);
        } else if (std::min({ box.HalfExtents.x, box.HalfExtents.y, box.HalfExtents.z }) > 0.1f
                   && Reference::Distance(triangle, Solid(Grown(box, -0.05f)), face.Centroid) < 1e-4) {
            ++touching;
            ASSERT_TRUE(overlap);
        }
        if (count > 0) {
            const std::array corners{ face.V0, face.V1, face.V2 };
            // The overlap of box and triangle along the normal, the upper bound for the depths.
            CheckContacts(contacts, Solid(box), triangle,
                          Farthest(box.GetCorners(), contacts.Normal) + Farthest(corners, -contacts.Normal));
        }
    }
    EXPECT_GT(touching, Cases / 10);
    EXPECT_GT(apart, Cases / 10);
}

TEST(AgainstReference, DistancesOfSegments)
{
    Dice dice;
    for (int i = 0; i < Cases && !HasFatalFailure(); ++i) {
        Segment a, b;
        a.Set(dice.DrawPoint(3), dice.DrawPoint(3));
        b.Set(dice.DrawPoint(3), dice.DrawPoint(3));
        // Makes the segments parallel in one case of four, where no single pair of nearest points
        // need exist. The lines for the reference are built afterwards, so they follow the change.
        if (i % 4 == 0)
            b.Direction = a.Direction;
        Vec3f        onB;
        const double distance = K_SegmentSegmentDistance(a, b, &onB);
        const Shape  lineA = Line(a.Origin, a.GetEnd()), lineB = Line(b.Origin, b.GetEnd());
        ASSERT_NEAR(distance, Reference::Distance(lineA, lineB, a.Origin), 1e-2);
        // Of several nearest points any one will do, so the returned point is judged by its
        // distance to the first segment and not by its place.
        ASSERT_NEAR(distance, Reference::Distance(lineA, onB), 1e-3);
        ASSERT_NEAR(K_ClosestPointOnSegment(a, onB, nullptr), distance, 1e-3);
    }
}
