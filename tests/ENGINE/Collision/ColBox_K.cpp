/*
 * Checks a box with its own axes that is placed by the middle of its underside but read through
 * its centre, axes and half extents. Tower, tilted and with three different sides, is the shared
 * subject, so swapped axes show up in the numbers. It goes through conversion, merging and
 * relative extents, while plain cubes cover the sphere test.
 */
#include "Collision/ColBox_K.h"

#include "Collision/OrientedBox.h"

#include <gtest/gtest.h>

namespace {

const Quat     Turned = Quat::FromEuler({ 0.3f, -0.8f, 1.9f });
const ColBox_K Tower  = ColBox_K::FromQuat(Turned, { 1, 2, 3 }, { 2, 4, 6 });

void ExpectNear(const Vec3f& value, const Vec3f& expected)
{
    EXPECT_LT(Vec3f::Distance(value, expected), 1e-4f) << value.x << ' ' << value.y << ' ' << value.z;
}

}  // namespace

TEST(ColBox_K, StandsOnItsPlaceInEveryForm)
{
    for (const ColBox_K& box : { Tower, ColBox_K::FromOrientedBox(OrientedBox::FromColBox(Tower)) }) {
        // The centre lies half the height of 4 above the given place, along the box's own up axis,
        // so going back 2 must lead to { 1, 2, 3 }.
        ExpectNear(box.GetCentre() - 2 * box.GetAxis(1), { 1, 2, 3 });
        ExpectNear(box.GetAxis(1), Turned.RotateVec3(K_UpAxis));
        ExpectNear(box.HalfExtents, { 1, 2, 3 });
        EXPECT_FLOAT_EQ(box.Radius, std::sqrt(14.0f));
    }
}

TEST(ColBox_K, HoldsBothThatItIsMergedFrom)
{
    ColBox_K hut        = ColBox_K::FromQuat({}, { -4, 0, 1 }, { 1, 1, 1 });
    hut.Flags           = 5;
    hut.Id              = 7;
    const ColBox_K both = hut.MergeBoxes(Tower);
    EXPECT_EQ(both.Flags + both.Id, 12u);
    for (const ColBox_K& box : { hut, Tower })
        for (const Vec3f& corner : box.GetCorners()) {
            const Vec3f place = both.RotateToBox(corner - both.GetCentre());
            for (int axis = 0; axis < 3; ++axis)
                EXPECT_LE(std::abs((&place.x)[axis]), (&both.HalfExtents.x)[axis] + 1e-3f);
        }
}

TEST(ColBox_K, MayTouchAnotherWhereTheSpheresAroundBothDo)
{
    const ColBox_K hut = ColBox_K::FromQuat({}, {}, { 2, 2, 2 });
    // Cubes of side 2 have parted beyond 2, yet 3.4 still gives true: the spheres alone decide, up
    // to 3.46.
    for (const auto& [x, mayTouch] : { std::pair{ 3.4f, true }, { 3.5f, false } }) {  // twice the root of 3
        const ColBox_K other = ColBox_K::FromQuat({}, { x, 0, 0 }, { 2, 2, 2 });
        EXPECT_EQ(hut.SpheresOverlap(other), mayTouch);
        EXPECT_EQ(OrientedBox::FromColBox(hut).SpheresOverlap(OrientedBox::FromColBox(other)), mayTouch);
    }
}

TEST(ColBox_K, TellsHowFarAnotherReaches)
{
    Vec3f min, max;
    Tower.ExtentsIn(Tower, &min, &max);
    ExpectNear(min, { 0, 0, 0 });
    ExpectNear(max, { 1, 1, 1 });

    const ColBox_K room = ColBox_K::FromQuat({}, { 0, -1, 0 }, { 2, 2, 2 }), door = ColBox_K::FromQuat({}, { 1, -1, 0 }, { 1, 1, 2 });
    // Extents are fractions of the room and are not clamped: in x the door spans 0.5 to 1.5 and
    // the room -1 to 1, which makes 0.75 to 1.25.
    room.ExtentsIn(door, &min, &max);
    ExpectNear(min, { 0.75f, 0, 0 });
    ExpectNear(max, { 1.25f, 0.5f, 1 });
}
