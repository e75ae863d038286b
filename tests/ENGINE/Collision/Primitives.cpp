/*
 * Checks ray, sphere, box, cylinder and triangle functions against answers worked out by hand.
 * Rays and casts share a ShapeHit_K that carries the hit held so far from call to call, so a test
 * clears it where an earlier hit must not decide the next answer. Contact functions fill a
 * ContactList_K or a BoxContacts instead. The quick tests on random shapes are measured against
 * the Reference geometry.
 */
#include "Collision/Primitives.h"

#include "Collision/BoxContacts.h"
#include "Collision/ColCylinder_K.h"
#include "Collision/CollisionFace.h"
#include "Collision/Cone.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/Polynomial.h"
#include "Collision/Sphere.h"
#include "Collision/SphereCasts.h"
#include "Collision/SphereContacts.h"

#include "ENGINE/Collision/Reference.h"

#include <gtest/gtest.h>

namespace {

Segment Ray(const Vec3f& origin, const Vec3f& direction, float length, float radius = 0)
{
    return { origin, length, direction, radius };
}

const ColBox_K UnitBox = [] {
    ColBox_K box;
    box.Set({ 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 }, {}, { 1, 1, 1 });
    return box;
}();

// Radius and base keep their defaults; the numbers below rest on a radius of 1 and a base at the
// origin, with the top at height 2.
const ColCylinder_K Pillar = [] {
    ColCylinder_K cylinder;
    cylinder.Length = 2;
    cylinder.Axis   = K_UpAxis;
    return cylinder;
}();

void ExpectHit(const ShapeHit_K& hit, float distance, const Vec3f& point, const Vec3f& normal)
{
    EXPECT_NEAR(hit.Distance, distance, 1e-5f);
    EXPECT_LT(Vec3f::Distance(hit.Point.ToVec3(), point), 1e-5f);
    EXPECT_LT(Vec3f::Distance(hit.Normal.ToVec3(), normal), 1e-5f);
}

}  // namespace

TEST(Rays, FromInsideABoxTheyHitWhereTheyLeave)
{
    ShapeHit_K hit;
    // The normal faces back against the ray, into the box. A sphere, as the last check shows, is
    // not hit from within.
    EXPECT_TRUE(UnitBox.IntersectRay(Ray({}, { 1, 0, 0 }, 10), hit));
    ExpectHit(hit, 1, { 1, 0, 0 }, { -1, 0, 0 });
    hit = {};
    EXPECT_FALSE(Sphere::IntersectRay(Ray({}, { 1, 0, 0 }, 10), { 0, 0, 0, 1 }, hit));
}

TEST(Rays, ReachAndTies)
{
    // Box and sphere both begin at x = -1, which is 4 from the start, so a length of 4 only just
    // reaches them.
    const Segment reaches = Ray({ -5, 0, 0 }, { 1, 0, 0 }, 4), falls = Ray({ -5, 0, 0 }, { 1, 0, 0 }, 3.9999f);
    ShapeHit_K    hit;
    EXPECT_FALSE(UnitBox.IntersectRay(falls, hit));
    EXPECT_FALSE(Sphere::IntersectRay(falls, { 0, 0, 0, 1 }, hit));
    // From here on a hit at distance 4 is held, and the next two calls depend on it: the sphere
    // accepts an equal distance, the box does not.
    EXPECT_TRUE(Sphere::IntersectRay(reaches, { 0, 0, 0, 1 }, hit));
    EXPECT_FALSE(UnitBox.IntersectRay(reaches, hit));  // a box must be nearer than what is held
    EXPECT_TRUE(Sphere::IntersectRay(reaches, { 0, 0, 0, 1 }, hit));

    hit = {};
    for (const bool isFirst : { true, false })  // and so must a triangle
        EXPECT_EQ(K_RayTriangle(Ray({ 0, 2, 0 }, { 0, -1, 0 }, 5), { -1, 0, -1 }, { 0, 0, 1 }, { 1, 0, -1 }, hit), isFirst);
}

TEST(Rays, WallsFaceTheStart)
{
    for (float side : { -1.0f, 1.0f }) {
        ShapeHit_K hit;
        EXPECT_TRUE(K_RayWall(Ray({ 0.5f, 3, 2 * side }, { 0, 0, -side }, 5), { 0, 0, 0 }, { 1, 0, 0 }, hit));
        ExpectHit(hit, 2, { 0.5f, 3, 0 }, { 0, 0, side });
    }
}

// Parallel directions and shapes without extent leave nothing usable to divide by. Each case has
// to count as a miss and leave the hit untouched, which the last line checks.
TEST(Rays, WithoutANumberTheyMiss)
{
    ShapeHit_K hit;
    EXPECT_FALSE(K_RayWall(Ray({ -1, 1, 0 }, { 1, 0, 0 }, 5), { 0, 0, 0 }, { 1, 0, 0 }, hit));  // in the wall's plane
    EXPECT_FALSE(K_RayWall(Ray({ -1, 1, 0 }, { 1, 0, 0 }, 5), { 0, 0, 0 }, { 0, 1, 0 }, hit));  // a wall without length
    EXPECT_FALSE(K_RayTriangle(Ray({ 0, 1, 0 }, { 1, 0, 0 }, 5), {}, { 0, 0, 1 }, { 1, 0, 0 }, hit));
    EXPECT_FALSE(Pillar.IntersectRay(Ray({ 0.5f, 1, 0 }, { 0, 1, 0 }, 5), hit));  // from inside, along the axis
    // The sphere slides along the segment's own direction, exactly its radius of 0.5 away.
    EXPECT_FALSE(K_CastSphereSegment(Ray({ 0.5f, 5, 0 }, { 0, -1, 0 }, 9, 0.5f), {}, { 0, 1, 0 }, hit));
    EXPECT_FALSE(K_SphereWallHit({ 0, 1, 0, 1 }, { 0, 0, 0 }, { 0, 1, 0 }, hit));
    EXPECT_EQ(hit.Distance, ShapeHit_K().Distance);
}

TEST(SpheresAtRest, CoincidingCentresGetSomeNormal)
{
    ShapeHit_K hit;
    EXPECT_TRUE(K_SphereSphereHit({ 1, 1, 1, 1 }, { 1, 1, 1, 2 }, hit));
    // No direction leads from one centre to the other, so the forward axis is used. The distance
    // is 0 less the second radius of 2, and the point lies 2 ahead of the centre.
    ExpectHit(hit, -2, { 1, 1, 3 }, K_ForwardAxis);
    // The hit is cleared within the call, as the one at -2 could otherwise win over the new one.
    EXPECT_TRUE(K_SphereCylinderHit({ 0, 1, 0, 1 }, Pillar, hit = {}));
    EXPECT_NEAR(hit.Normal.Length(), 1, 1e-6f);
    EXPECT_TRUE(K_SphereBoxHit({ 0, 0, 0, 1 }, UnitBox, hit = {}));
    EXPECT_NEAR(hit.Normal.Length(), 1, 1e-6f);
}

TEST(SpheresAtRest, InsideABoxTheNearestFaceCounts)
{
    ShapeHit_K hit;
    EXPECT_TRUE(K_SphereBoxHit({ 0, -0.7f, 0.1f, 0.5f }, UnitBox, hit));
    // The bottom face is nearest, 0.3 away. The hit gives the way out for the whole sphere, 0.3 +
    // 0.5 = 0.8, while the contact below gives the signed distance of the centre, -0.3.
    ExpectHit(hit, 0.8f, { 0, -0.05f, 0.1f }, { 0, -1, 0 });

    ContactList_K contacts;
    EXPECT_TRUE(K_SphereBoxContact({ 0, -0.7f, 0.1f, 0.5f }, UnitBox, contacts, 7, HitKind::MeshBox));
    EXPECT_NEAR(contacts[0].Distance, -0.3f, 1e-6f);
    EXPECT_EQ(contacts[0].Normal.y, -1.0f);
    EXPECT_EQ(contacts[0].Kind, HitKind::MeshBox);
    EXPECT_TRUE(K_SphereBoxContact({ 1, 0, 0, 0.5f }, UnitBox, contacts, 7, HitKind::MeshBox));  // right on a face
    // With the centre on the face, the offset to the nearest point is zero and cannot give a
    // normal, so the face has to supply it.
    EXPECT_EQ(contacts[1].Distance, 0.0f);
    EXPECT_EQ(contacts[1].Normal.x, 1.0f);
}

TEST(MovingSpheres, WhatTheyTouchAtTheStart)
{
    ShapeHit_K hit;
    EXPECT_TRUE(K_CastSphereSphere(Ray({}, { 1, 0, 0 }, 5, 1), { 1.5f, 0, 0, 1 }, hit));
    // The spheres overlap by 0.5 from the start, hence distance 0. For a moving sphere the point
    // is its centre at the touch, not the place where the surfaces meet.
    ExpectHit(hit, 0, {}, { -1, 0, 0 });
    hit = {};
    EXPECT_FALSE(K_CastSphereSphere(Ray({}, { -1, 0, 0 }, 5, 1), { 1.5f, 0, 0, 1 }, hit));  // it leaves
}

TEST(MovingSpheres, FacesAreMetFromTheirFront)
{
    const Vec3f   v0{ 5, -9, -9 }, v1{ 5, -9, 9 }, v2{ 5, 9, 9 }, v3{ 5, 9, -9 };
    const Segment cast = Ray({}, { 1, 0, 0 }, 10, 1);
    ShapeHit_K    hit;
    // Reversed corners turn the face away. In the order v0, v1, v2 the cross product of the edges
    // points to -x, towards the sphere, whose centre then stops at 5 - 1 = 4.
    EXPECT_FALSE(K_CastSphereQuad(cast, v3, v2, v1, v0, hit));
    EXPECT_TRUE(K_CastSphereQuad(cast, v0, v1, v2, v3, hit));
    ExpectHit(hit, 4, { 4, 0, 0 }, { -1, 0, 0 });
}

TEST(MovingSpheres, MeetAnEdgeAsASegment)
{
    Segment cast, edge;
    cast.Set({ 0, 0, 0 }, { 0, 0, 10 });
    cast.Radius = 0.5f;
    for (const float x : { -3.0f, 0.2f, 30.0f }) {
        edge.Set({ x, -1, 5 }, { x, 1, 5 });
        ShapeHit_K asEdge, asSegment;
        EXPECT_EQ(K_CastSphereEdge(cast, edge, asEdge), x == 0.2f);
        EXPECT_EQ(K_CastSphereSegment(cast, edge.Origin, edge.GetEnd(), asSegment), x == 0.2f);
        EXPECT_EQ(asEdge.Distance, asSegment.Distance);
    }
    // The edge is now the one at x = 30. The tightest sphere around all four ends has a radius of
    // about 15.4, so 17 leaves some slack but refuses a loose fit.
    const std::array segments{ cast, edge };
    const Vec4f      around = Sphere::FromSegments(segments);
    for (const Segment& segment : segments)
        for (const Vec3f& end : { segment.Origin, segment.GetEnd() })
            EXPECT_LE(Vec3f::Distance(around.ToVec3(), end), around.w + 1e-4f);
    EXPECT_LT(around.w, 17);
}

TEST(MovingSpheres, EndsOfACylinder)
{
    ShapeHit_K hit;
    EXPECT_TRUE(Pillar.CastSphere(Ray({ 0, 5, 0 }, { 0, -1, 0 }, 9, 0.5f), hit));
    ExpectHit(hit, 2.5f, { 0, 2.5f, 0 }, { 0, 1, 0 });
    hit = {};
    // This one meets the rim, not the side: 0.3 above the top with a radius of 0.5, its centre
    // stops sqrt(0.25 - 0.09) = 0.4 before x = -1.
    EXPECT_TRUE(Pillar.CastSphere(Ray({ -5, 2.3f, 0 }, { 1, 0, 0 }, 9, 0.5f), hit));
    ExpectHit(hit, 3.6f, { -1.4f, 2.3f, 0 }, { -0.8f, 0.6f, 0 });
}

TEST(Polynomials, RootsInOrder)
{
    // Coefficients start with the constant term, so the first is x * x - 4. The second is (x + 1)
    // squared, whose double root is reported once.
    const std::array      quadratic{ -4.0, 0.0, 1.0 }, twice{ 1.0, 2.0, 1.0 };
    const std::array      cubic{ -6.0, 11.0, -6.0, 1.0 };
    const std::array      quartic{ 24.0, -50.0, 35.0, -10.0, 1.0 };
    std::array<double, 2> two;
    std::array<double, 3> three;
    std::array<double, 4> four;
    ASSERT_EQ(K_SolveQuadratic(quadratic, two), 2);
    EXPECT_EQ(two, (std::array{ 2.0, -2.0 }));
    ASSERT_EQ(K_SolveQuadratic(twice, two), 1);
    EXPECT_EQ(two[0], -1.0);
    ASSERT_EQ(K_SolveCubic(cubic, three), 3);
    ASSERT_EQ(K_SolveQuartic(quartic, four), 4);
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(three[i], 3 - i, 1e-9);
    // The roots 1 to 4 come in pairs, 2, 1 and 4, 3, unlike the falling order of the cubic, so a
    // caller cannot take the first one as the smallest or largest.
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(four[i], (std::array{ 2, 1, 4, 3 })[i], 1e-9);
}

TEST(BoxContacts, FaceOnFace)
{
    OrientedBox a, b;
    a.HalfExtents = b.HalfExtents = { 1, 1, 1 };
    for (float side : { 1.0f, -1.0f }) {
        // The boxes overlap by 2 - 1.5 = 0.5, and the contacts lie halfway between the faces at
        // 0.5 and 1. The normal points from the first box to the second.
        b.Centre = { 1.5f * side, 0, 0 };
        BoxContacts contacts;
        ASSERT_EQ(K_BoxBoxContacts(a, b, &contacts), 4);
        EXPECT_EQ(contacts.Normal.x, side);
        for (int i = 0; i < 4; ++i) {
            EXPECT_FLOAT_EQ(contacts.Depths[i], 0.5f);
            EXPECT_FLOAT_EQ(contacts.Positions[i].x, 0.75f * side);
            EXPECT_FLOAT_EQ(std::abs(contacts.Positions[i].y), 1.0f);
        }
    }
}

TEST(BoxContacts, TheOrderOfTheBoxesDoesNotMatter)
{
    // A corner of one sinks into a face of the other.
    OrientedBox ground, stone;
    ground.HalfExtents = { 5, 1, 5 };
    const Mat4x4 turn  = Quat::FromTo({ 1, 1, 1 }, K_UpAxis).ToMat4x4();
    // The cube stands on a corner, with half its diagonal, the root of 3, below the centre. The
    // corner reaches down to 0.9 while the ground's top is at 1, so the contact lies midway at
    // 0.95.
    stone.Set(turn.GetRow(0), turn.GetRow(1), turn.GetRow(2), { 0, 1.0f + std::sqrt(3.0f) - 0.1f, 0 }, { 1, 1, 1 });
    BoxContacts down, up;
    ASSERT_EQ(K_BoxBoxContacts(stone, ground, &down), K_BoxBoxContacts(ground, stone, &up));
    EXPECT_NEAR(down.Normal.y, -1, 1e-5f);
    EXPECT_NEAR(up.Normal.y, 1, 1e-5f);
    const auto deepest = [](const BoxContacts& contacts) {
        // Entries past Count are not part of the result and must stay out of the search.
        const auto end = contacts.Depths.begin() + contacts.Count;
        return contacts.Positions[std::max_element(contacts.Depths.begin(), end) - contacts.Depths.begin()];
    };
    EXPECT_LT(Vec3f::Distance(deepest(down), { 0, 0.95f, 0 }), 1e-3f);
    EXPECT_LT(Vec3f::Distance(deepest(up), { 0, 0.95f, 0 }), 1e-3f);
}

TEST(BoxContacts, BoxOnTheGround)
{
    CollisionFace ground;
    ground.Set({ -9, 0, -9 }, { 0, 0, 9 }, { 9, 0, -9 });
    OrientedBox box;
    box.HalfExtents = { 0.5f, 0.5f, 0.5f };
    box.Centre      = { 0, 0.4f, 0 };
    BoxContacts contacts;
    ASSERT_EQ(K_BoxTriangleContacts(box, ground, &contacts), 4);
    EXPECT_EQ(contacts.Normal.y, -1.0f);
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(contacts.Depths[i], 0.1f, 1e-6f);
    // The top of the box is now at -0.1, wholly behind the face, and nothing pushes it back
    // through.
    box.Centre.y = -0.6f;
    EXPECT_EQ(K_BoxTriangleContacts(box, ground, nullptr), 0);
}

TEST(CollisionFaces, WhatSankInComesOutInFront)
{
    CollisionFace face;
    face.Set({ 0, 0, 0 }, { 1, 0, 0 }, { 0, 0, -1 });
    EXPECT_EQ(face.Plane.y, 1.0f);

    struct Case {
        float Height, Depth;
    };
    // The centre lies in front of the face, then behind it. Depth is the radius less the signed
    // height, 0.5 - 0.3 = 0.2 and 0.5 + 0.1 = 0.6, so the way out is to the front in both cases.
    for (const Case& c : { Case{ 0.3f, 0.2f }, Case{ -0.1f, 0.6f } }) {
        ContactPoint contact;
        ASSERT_TRUE(CollideSphereFace({ 0.25f, c.Height, -0.25f, 0.5f }, face, &contact));
        EXPECT_NEAR(contact.Depth, c.Depth, 1e-6f);
        EXPECT_NEAR(contact.Normal.y, 1, 1e-6f);
        EXPECT_NEAR(contact.Point.y, c.Height - 0.5f, 1e-6f);
        const float held = contact.Depth;
        // True here means only that the two touch, at a depth of 0.05; it does not tell whether
        // the contact was written.
        EXPECT_TRUE(CollideSphereFace({ 0.25f, 0.45f, -0.25f, 0.5f }, face, &contact));  // not as deep
        EXPECT_EQ(contact.Depth, held);
    }
    face.Set({ 0, 0, 0 }, { 1, 0, 0 }, { 2, 0, 0 });
    EXPECT_FALSE(CollideSphereFace({ 1, 0, 0, 1 }, face, nullptr));
}

TEST(Contacts, AFullListGivesUpItsLast)
{
    ContactList_K contacts;
    for (int i = 0; i < 300; ++i) {
        Contact_K contact;
        contact.Mark = i;
        // Add returns the slot it used. Once the list is full that is 255 each time, so an index
        // of 255 kept by a caller may come to name another contact.
        EXPECT_EQ(contacts.Add(contact), std::min(i, 255));
    }
    EXPECT_EQ(contacts.GetCount(), 256);
    EXPECT_EQ(contacts[255].Mark, 299u);
}

TEST(Contacts, TwoWallsGiveTwoPushes)
{
    ContactList_K raw, merged;
    const auto    add = [&](const Vec3f& normal, float distance, uint32_t flags) {
        Contact_K contact;
        contact.Normal   = normal;
        contact.Point    = -normal * distance;
        contact.Distance = distance;
        contact.Flags    = flags;
        raw.Add(contact);
    };
    // Both walls cut into the unit sphere, and as their normals stand at right angles, neither
    // push does the work of the other.
    add({ 1, 0, 0 }, 0.7f, 1);
    add({ 0, 0, 1 }, 0.9f, 2);
    K_MergeSphereContacts({ 0, 0, 0, 1 }, raw, merged);
    ASSERT_EQ(merged.GetCount(), 2);
    EXPECT_EQ(merged[0].Normal.x, 1.0f);
    EXPECT_NEAR(merged[0].Distance, 0.7f, 1e-6f);
    EXPECT_NEAR(merged[1].Distance, 0.9f, 1e-6f);
    EXPECT_EQ(merged[1].Flags, 2u);
    EXPECT_EQ(merged[1].Kind, HitKind::MergedPush);
}

TEST(Boxes, ThroughAMatrix)
{
    ColBox_K box          = UnitBox;
    box.Flags             = 3;
    const Mat4x4   matrix = Mat4x4::FromTRUniform({ 1, 2, 3 }, Quat::FromEuler({ 1, 2, 3 }), 2);
    const ColBox_K moved = box.Transform(matrix), scaled = box.TransformScaled(matrix);
    EXPECT_NEAR(moved.Radius, 2 * std::sqrt(3.0f), 1e-5f);
    EXPECT_EQ(moved.Flags, 3u);
    for (int i = 0; i < 8; ++i) {
        // Corners are compared index by index, so both ways of transforming must also keep their
        // order.
        const Vec3f wanted = matrix.TransformPoint(box.GetCorners()[i]);
        EXPECT_LT(Vec3f::Distance(moved.GetCorners()[i], wanted), 1e-5f);
        EXPECT_LT(Vec3f::Distance(scaled.GetCorners()[i], wanted), 1e-5f);
    }
}

TEST(Boxes, FittedAroundPoints)
{
    Reference::Dice    dice;
    std::vector<Vec3f> points;
    const Quat         turn = Quat::SetAxisAngle(K_DegToRad(20), K_UpAxis);
    for (int i = 0; i < 200; ++i) {
        const Vec3f p = dice.DrawPoint(1);
        points.push_back(turn.RotateVec3({ p.x * 4, 0, p.z }) + Vec3f{ 5, 6, 7 });
    }
    // The given axis becomes the box's first, so HalfExtents.x is the height.
    const ColBox_K box    = ColBox_K::FitAroundAxis(points, K_UpAxis);
    const Vec4f    sphere = Sphere::FitToPoints(points);
    ColBox_K       grown  = box;
    grown.HalfExtents += { 1e-4f, 1e-4f, 1e-4f };
    for (const Vec3f& point : points) {
        EXPECT_TRUE(grown.ContainsPoint(point));
        EXPECT_LE(Vec3f::Distance(point, sphere.ToVec3()), sphere.w * 1.0001f);
    }
    EXPECT_EQ(box.HalfExtents.x, 0.05f);  // flat, but not without height
    // The fit has to find the turn of 20 degrees: with it the half sides come to about 4 * 1,
    // while a box along the world's axes would need about 4.1 * 2.3.
    EXPECT_LT(box.HalfExtents.y * box.HalfExtents.z, 4.1f);
    EXPECT_LE(sphere.w, Sphere::FromPoints(points).w * 1.01f);
}

TEST(Boxes, OutlineOnTheGround)
{
    ColBox_K second = UnitBox;
    second.SetCentre({ 3, 5, 0 });
    DynArray_K<Vec2f> outline;
    ASSERT_TRUE(K_BuildFootprintHull(std::array{ UnitBox, second }, &outline));
    EXPECT_EQ(outline.GetCount(), 4);
    const std::span<const Vec2f> corners = outline;
    // This point lies in the gap between the footprints, x from 1 to 2, but inside the hull around
    // both. The second box's height of 5 plays no part.
    EXPECT_TRUE(K_PointInPolygon2D({ 1.5f, 0.9f }, corners));
    EXPECT_FALSE(K_PointInPolygon2D({ 4.1f, 0 }, corners));

    ColBox_K thin      = UnitBox;
    thin.HalfExtents.z = 0;
    // A footprint without area is refused, and the outline from the call before stays as it was.
    EXPECT_FALSE(K_BuildFootprintHull(std::array{ thin }, &outline));
    EXPECT_EQ(outline.GetCount(), 4);
}

TEST(QuickTests, Rectangles)
{
    const Vec4f rect{ 0, 0, 2, 2 };
    // The second rectangle counts by its outline: lying inside the first it touches, but
    // surrounding it, as in the last case, it does not.
    EXPECT_TRUE(K_RectOutlineTouchesRect(rect, { 0.5f, 0.5f, 1, 1 }));
    EXPECT_TRUE(K_RectOutlineTouchesRect(rect, { 1, 1, 5, 5 }));
    EXPECT_FALSE(K_RectOutlineTouchesRect(rect, { 3, 0, 5, 5 }));
    EXPECT_FALSE(K_RectOutlineTouchesRect(rect, { -1, -1, 5, 5 }));
}

TEST(QuickTests, NeverRefuseWhatTouches)
{
    Reference::Dice dice;
    for (int i = 0; i < 4000; ++i) {
        const ColBox_K box     = dice.DrawBox(2);
        ColBox_K       upright = UnitBox;
        upright.SetCentre(dice.DrawPoint(2));
        // A yes for boxes that are apart is allowed, so only pairs that really touch are checked.
        if (Reference::Distance(Reference::Box(box), Reference::Box(upright), {}) < 1e-6) {
            EXPECT_TRUE(K_BoxOverlapsUprightBox(box, upright));
        }

        const Segment cast   = dice.DrawCast(0.3f);
        const Vec3f   centre = dice.DrawPoint(3);
        const Vec4f   sphere{ centre.x, centre.y, centre.z, 0.5f };
        // The radii add up to 0.3 + 0.5 = 0.8; the slightly smaller limit leaves out cases that
        // rounding could decide.
        const bool    touches = Reference::Distance(Reference::Line(cast.Origin, cast.GetEnd()), centre) < 0.799;
        EXPECT_TRUE(!touches || (K_SphereTouchesCapsule(sphere, cast) && K_SphereTouchesCapsule2D(sphere, cast)));
    }
}

TEST(QuickTests, ReachOfASpotLight)
{
    // Shines along +x, 60 degrees wide.
    const LightReach light{ { 0, 0, 0, 10 }, { -1, 0, 0 }, 2.0f, 0.25f, 0.75f };
    EXPECT_TRUE(K_SphereReachesLight({ 5, 0, 0, 0.5f }, light));
    EXPECT_TRUE(K_SphereReachesLight({ 5, 3.3f, 0, 0.5f }, light));  // the rim passes at 2.89
    // The gap is measured at right angles to the rim: (3.6 - 2.89) * cos 30 = 0.62 is more than
    // the radius of 0.5, while the sphere before had 0.36.
    EXPECT_FALSE(K_SphereReachesLight({ 5, 3.6f, 0, 0.5f }, light));
    EXPECT_FALSE(K_SphereReachesLight({ -3, 0, 0, 0.5f }, light));
    EXPECT_FALSE(K_SphereReachesLight({ 11, 0, 0, 0.5f }, light));
}

TEST(QuickTests, PointsInACone)
{
    Cone cone{ {}, 1, { 0, 0, 1 }, 0.8f };
    // The cosine of the angle to the axis is 2 / sqrt(5) = 0.89 and passes the limit of 0.8. The
    // next point has 0.71, and the third comes before the start at 1.
    EXPECT_TRUE(cone.ContainsPoint({ 1, 0, 2 }));
    EXPECT_FALSE(cone.ContainsPoint({ 2, 0, 2 }));
    EXPECT_FALSE(cone.ContainsPoint({ 0, 0, 0.5f }));
    cone.Start = Cone::Off;
    EXPECT_FALSE(cone.ContainsPoint({ 0, 0, 20000 }));
}
