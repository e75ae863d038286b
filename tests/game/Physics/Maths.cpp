/*
 * Checks the arithmetic under the physics without a level or a pilot: contacts of spheres and
 * boxes, mass and inertia, and the push of force sources. The cases call the functions directly
 * with values small enough to work out by hand, and share no state.
 */
#include "Collision/OrientedBox.h"
#include "Physics/ForceSource.h"
#include "Physics/MassProps.h"
#include "Physics/PhysicContact.h"

#include <gtest/gtest.h>

namespace {

// Spheres of radius 1 at 0 and 1.5 overlap from 0.5 to 1, so the depth is 0.5 and the point 0.75.
// The normal leads from the second to the first. With equal centres there is no such direction,
// and no contact is reported.
TEST(PhysicContact, SpheresTouchInTheMiddleOfTheirOverlap)
{
    ContactPoint touch;
    ASSERT_TRUE(CollideSphereSphere({ 1.5f, 0, 0, 1 }, { 0, 0, 0, 1 }, touch));
    EXPECT_FLOAT_EQ(touch.Depth, 0.5f);
    EXPECT_TRUE(touch.Normal.IsEqual({ 1, 0, 0 }));
    EXPECT_TRUE(touch.Point.IsEqual({ 0.75f, 0, 0 }));
    EXPECT_FALSE(CollideSphereSphere({ 0, 0, 0, 1 }, { 0, 0, 0, 1 }, touch));
}

TEST(PhysicContact, ACentreInsideABoxLeavesByTheNearestFace)
{
    OrientedBox box;
    // The axes turn the box: its half sizes 1, 2 and 3 lie along the world's z, y and x. The
    // centre at z = -0.95 is 0.05 inside the nearest face, and with the radius of 0.2 the depth is
    // 0.25.
    box.Set({ 0, 0, 1 }, K_UpAxis, { -1, 0, 0 }, {}, { 1, 2, 3 });
    ContactPoint touch;
    ASSERT_TRUE(CollideSphereBox({ 1, 1, -0.95f, 0.2f }, box, touch));
    EXPECT_NEAR(touch.Depth, 0.25f, 1e-5f);
    EXPECT_TRUE(touch.Normal.IsEqual({ 0, 0, -1 }));
}

// Each half has a mass of 3 * 1 * 2 * 2 = 12 and is turned to stand 2 wide, 2 high and 1 deep.
// About x it has 5 of its own and 12 from being 1 off the centre; twice 17 is the 34 of the whole.
TEST(MassProps, TwoHalvesMakeTheWholeBox)
{
    MassProps whole, sum, half;
    whole.SetBox(3, { 2, 4, 1 });
    for (const float side : { -1.0f, 1.0f }) {
        half.SetBox(3, { 1, 2, 2 });
        half.Rotate(RotationOntoAxes({ 0, 0, 1 }, K_UpAxis, { -1, 0, 0 }));
        half.Translate(K_UpAxis * side);
        sum.Add(half);
    }
    EXPECT_FLOAT_EQ(sum.Mass, whole.Mass);
    for (int row = 0; row < 3; ++row)
        EXPECT_LT(Vec3f::Distance(sum.Inertia.GetRow(row), whole.Inertia.GetRow(row)), 1e-4f);
}

TEST(MassProps, APebbleHasAnInverseAndAPointHasNone)
{
    MassProps solid;
    // So small a body has an inertia of around 1e-8, which must not be taken for zero.
    solid.SetSphereMass(0.001f, 0.005f);
    EXPECT_NEAR(InvertInertia(solid.Inertia).value().m[1][1] * solid.Inertia.m[1][1], 1, 1e-4f);
    solid.SetSphere(1, 0);
    solid.SetMass(2);
    EXPECT_FALSE(InvertInertia(solid.Inertia));
}

// The magnet's force is multiplied by the 3 passed with the sphere. A throw upwards keeps its size
// of 100 but splits it evenly between away and up, 70.71 each.
TEST(ForceSource, PushesPullsAndThrowsUp)
{
    const struct {
        float              Power, Distance;
        FlagSet<ForceFlag> Flags;
        Vec3f              Force;
    } cases[] = {
        { 100, 1, {}, { 100, 0, 0 } },
        { 100, 3.5f, {}, { 75, 0, 0 } },
        { 100, 1, ForceFlag::Magnet, { 300, 0, 0 } },
        { 100, 1, ForceFlag::ThrowsUp, { 70.71f, 70.71f, 0 } },
        { -100, 2, {}, { -100, 0, 0 } },
        { -100, 4.3f, {}, { -1, 0, 0 } },  // only its skin is within reach
    };
    // Must bind by reference: the index in the message comes from the element's address.
    for (const auto& each : cases) {
        const ForceSource source{ .Power = each.Power, .Radius = 4, .Flags = each.Flags };
        EXPECT_LT(Vec3f::Distance(source.GetForceOn({ each.Distance, 0, 0, 0.5f }, 3).Force, each.Force), 0.01f) << &each - cases;
    }
}

}  // namespace
