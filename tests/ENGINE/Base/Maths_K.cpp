/*
 * Pins the conventions of the vector, quaternion and matrix types with small cases worked by hand
 * and with round trips, in which a rotation is turned into another form and must still move a
 * point to the same place. Positive angles lead X to Y, Y to Z and Z to X. In a matrix product the
 * left factor acts first, in a quaternion product the right one. Much of the rest concerns input
 * without a good answer, such as zero lengths, parallel directions or a scale of 0, where a fixed
 * result is expected instead of NaN.
 */
#include "Base/Maths_K.h"

#include <gtest/gtest.h>

#include <type_traits>

static_assert(std::is_trivially_copyable_v<Mat4x4> && std::is_aggregate_v<Mat4x4>);
// A Segment is origin, length, direction and radius: 12 + 4 + 12 + 4 = 32 bytes, which leaves no
// room for padding.
static_assert(sizeof(Vec3f) == 12 && sizeof(Vec4f) == 16 && sizeof(Mat4x4) == 64 && sizeof(Segment) == 32);

namespace {

constexpr float HalfPi = K_Pi / 2.0f;

void ExpectNear(const Vec3f& actual, const Vec3f& wanted, float tolerance = 1e-5f)
{
    // The comparison is false for NaN, so a NaN fails here, and a tolerance of 0 asks for equal
    // numbers.
    EXPECT_TRUE(Vec3f::Distance(actual, wanted) <= tolerance)
        << actual.x << ' ' << actual.y << ' ' << actual.z << " instead of " << wanted.x << ' ' << wanted.y << ' ' << wanted.z;
}

/// Both signs of a quaternion are the same rotation.
void ExpectSameRotation(const Quat& a, const Quat& b)
{
    // The dot product is the cosine of half the angle between the rotations, so 1e-5 lets them
    // differ by about 0.009 radians.
    EXPECT_NEAR(std::abs(a.DotClamped(b)), 1.0f, 1e-5f) << a.x << ' ' << a.y << ' ' << a.z << ' ' << a.w;
}

/// Two axes that are unit and upright on a direction, and on each other.
void ExpectBasis(const Vec3f& direction, const Vec3f& u, const Vec3f& v)
{
    EXPECT_NEAR(u.GetNorm(), 1, 1e-5f);
    EXPECT_NEAR(v.GetNorm(), 1, 1e-5f);
    // Absolute values keep the three products from cancelling out, so the sum is near 0 only if
    // all three pairs are at right angles.
    EXPECT_NEAR(std::abs(u.DotProduct(v)) + std::abs(u.DotProduct(direction)) + std::abs(v.DotProduct(direction)), 0, 1e-5f);
}

// Turns about all three axes by different amounts, so that swapped axes or signs show. The middle
// angle stays within a quarter turn, which lets ToEuler give the same three numbers back.
const Quat Turned = Quat::FromEuler({ 0.3f, -0.8f, 1.9f });

}  // namespace

TEST(Maths, LengthGuards)
{
    Vec3f atLimit{ 0.0f, 0.0f, std::sqrt(K_Epsilon) };
    // One float below the root of K_Epsilon is already refused, so the limit applies to the
    // squared length.
    atLimit.z = std::nextafter(atLimit.z, 0.0f);
    EXPECT_FALSE(atLimit.SafeNormalize());

    Vec3f zero;
    // A zero vector has no direction to be lengthened in: the calls answer false, and Normalize
    // leaves exact zeros.
    EXPECT_FALSE(zero.ClampNormMin(1.0f));
    EXPECT_FALSE(zero.NormalizeByMax());
    ExpectNear(zero.Normalize(), {}, 0.0f);

    Vec3f longer{ 3, 0, 4 };
    EXPECT_TRUE(longer.ClampNormMax(2.5f));
    ExpectNear(longer, { 1.5f, 0, 2 });
    // The length is 2.5 by now, already under 2.6. The answer tells whether the vector was
    // shortened.
    EXPECT_FALSE(longer.ClampNormMax(2.6f));

    Vec3f huge{ 3e30f, 0, -4e30f };
    // The squares, 9e60 and 1.6e61, overflow a float. Scaled down by 4e30 the vector is (0.75, 0,
    // -1), whose length 1.25 leads to 0.6 and -0.8.
    EXPECT_TRUE(huge.NormalizeByMax());
    ExpectNear(huge, { 0.6f, 0, -0.8f });

    const Vec3f apart{ K_Epsilon, 0, 0 };
    EXPECT_FALSE(apart.IsEqual({}));
    Mat4x4 moved;
    moved.m[0][1] = K_Epsilon;
    // A difference of exactly K_Epsilon still counts as equal for matrices, while the vectors
    // above already differ by it.
    EXPECT_TRUE(moved.IsEqual3x3({}));
}

TEST(Maths, PositiveAnglesTurnXToYToZToX)
{
    ExpectNear(Quat::SetAxisAngle(HalfPi, { 0, 0, 1 }).RotateVec3({ 1, 0, 0 }), { 0, 1, 0 });
    ExpectNear(Quat::SetAxisAngle(HalfPi, { 1, 0, 0 }).RotateVec3({ 0, 1, 0 }), { 0, 0, 1 });
    ExpectNear(Quat::SetAxisAngle(HalfPi, { 0, 1, 0 }).RotateVec3({ 0, 0, 1 }), { 1, 0, 0 });
}

TEST(Maths, OneRotationInAllItsForms)
{
    const Vec3f p{ 1, 2, 3 };
    const Vec3f wanted = Turned.RotateVec3(p);

    ExpectNear(Turned.ToMat4x4().TransformPoint(p), wanted);
    ExpectNear(Quat::FromRotationVector(Turned.ToRotationVector()).RotateVec3(p), wanted);
    ExpectNear(Quat::FromEuler(Turned.ToEuler()).RotateVec3(p), wanted);
    ExpectNear(Turned.ToAxisAngle().AxisAngleToQuat().RotateVec3(p), wanted);
    // Packing into 32 bits loses precision, hence the much wider tolerance.
    ExpectNear(Quat::Unpack(Turned.Pack()).RotateVec3(p), wanted, 0.05f);
    ExpectNear(Turned.ToEuler(), { 0.3f, -0.8f, 1.9f });

    // The diagonal of these matrices adds up to -1, so a conversion that divides by w would divide
    // by 0.
    for (const Vec3f& axis : { Vec3f{ 1, 0, 0 }, Vec3f{ 0, 1, 0 }, Vec3f{ 0, 0, 1 } })  // half turns have w = 0
        ExpectSameRotation(Quat::FromMatrix(Quat::SetAxisAngle(K_Pi, axis).ToMat4x4()), Quat::SetAxisAngle(K_Pi, axis));
}

TEST(Maths, EulerAnglesStraightUpAndDown)
{
    // At a quarter turn up or down the first and last angles turn about the same axis, so the
    // original three cannot be told from others. The rotations are compared instead of the angles.
    for (float y : { HalfPi, -HalfPi }) {
        const Quat steep = Quat::FromEuler({ 0.7f, y, 0.2f });
        ExpectSameRotation(Quat::FromEuler(steep.ToEuler()), steep);
    }
}

TEST(Maths, OrderOfProducts)
{
    const Mat4x4 turn  = Mat4x4::FromTRS({}, Quat::SetAxisAngle(HalfPi, { 0, 0, 1 }), { 1, 1, 1 });
    const Mat4x4 shift = Mat4x4::FromTRS({ 5, 0, 0 }, {}, { 1, 1, 1 });

    // The turn takes X to (0, 1, 0), then the shift adds 5.
    ExpectNear((turn * shift).TransformPoint({ 1, 0, 0 }), { 5, 1, 0 });
    // Multiply takes its factors the other way round: a.Multiply(b) is b * a.
    ExpectNear(shift.Multiply(turn).TransformPoint({ 1, 0, 0 }), { 5, 1, 0 });
    // Shifted first to (6, 0, 0), then turned onto Y.
    ExpectNear((shift * turn).TransformPoint({ 1, 0, 0 }), { 0, 6, 0 });

    const Quat aboutX = Quat::SetAxisAngle(HalfPi, { 1, 0, 0 }), aboutZ = Quat::SetAxisAngle(HalfPi, { 0, 0, 1 });
    // The right factor takes X to Y, then the left one takes Y to Z.
    ExpectNear((aboutX * aboutZ).RotateVec3({ 1, 0, 0 }), { 0, 0, 1 });
}

TEST(Maths, InversesLeadBack)
{
    const Vec3f  p{ 1, 2, 3 };
    // Unequal scales, one of them a mirroring, rule out any inverse that merely transposes the
    // rows.
    const Mat4x4 scaled = Mat4x4::FromTRS({ 4, -5, 6 }, Turned, { 2, 0.5f, -3 });
    ExpectNear(scaled.InvertAffine().TransformPoint(scaled.TransformPoint(p)), p);

    Mat4x4 inverse;
    // Covers turn and scale without the position, which is why vectors are tested here and not
    // points.
    ASSERT_TRUE(scaled.Invert3x3(&inverse));
    ExpectNear(inverse.TransformVector(scaled.TransformVector(p)), p);

    // The scale has to be 1, since the inverse of a rotation is its transpose only for rows of
    // unit length.
    const Mat4x4 rigid = Mat4x4::FromTRUniform({ 4, -5, 6 }, Turned, 1);
    ExpectNear(rigid.InvertOrthonormal().TransformPoint(rigid.TransformPoint(p)), p);

    const Mat4x4 flattened = Mat4x4::FromTRUniform({ 4, -5, 6 }, Turned, 0);
    // A scale of 0 cannot be undone. Invert3x3 says so, while InvertAffine has no such answer and
    // returns a matrix that sends the point to exact zeros.
    EXPECT_FALSE(flattened.Invert3x3(&inverse));
    ExpectNear(flattened.InvertAffine().TransformPoint(p), {}, 0.0f);
}

TEST(Maths, ShortestRotationBetweenDirections)
{
    // Lengths differ from 1 on purpose, as FromTo takes directions of any length. Pairing the list
    // with itself also gives equal directions, and with side -1 exactly opposite ones.
    const Vec3f directions[] = { { 1, 0, 0 }, { 0, -2, 0 }, { 0, 0, 3 }, { 1, 0, 1 }, { 1, 0, -1 }, { 1, 1, 1 }, { -1, 0.2f, 0.1f } };
    for (const Vec3f& from : directions) {
        for (const Vec3f& to : directions) {
            for (float side : { 1.0f, -1.0f }) {  // opposite ends included
                const Vec3f wanted = (to * side).Normalize();
                ExpectNear(Quat::FromTo(from, to * side).RotateVec3(Vec3f(from).Normalize()), wanted, 1e-3f);
            }
        }
    }
    // Any axis at right angles would do for opposite directions; for X the choice is Z, with exact
    // numbers. A zero direction gives no turn at all.
    const Quat halfTurn = Quat::FromTo({ 1, 0, 0 }, { -1, 0, 0 });
    EXPECT_EQ(halfTurn.z, 1.0f);
    EXPECT_EQ(halfTurn.w, 0.0f);
    EXPECT_EQ(Quat::FromTo({}, { 1, 0, 0 }).w, 1.0f);
}

TEST(Maths, DirectionsAndViews)
{
    const Vec3f dir = Vec3f{ 1, 0.5f, -2 }.Normalize();
    ExpectNear(Quat::FromDirection(dir, K_UpAxis).RotateVec3(K_ForwardAxis), dir);

    const Mat4x4 view = Mat4x4::LookAtLH({ 1, 2, 3 }, Vec3f{ 1, 2, 3 } + dir * 7, K_UpAxis);
    // The target lies 7 along the view, so it comes out on the positive Z axis with its distance
    // kept.
    ExpectNear(view.TransformPoint(Vec3f{ 1, 2, 3 } + dir * 7), { 0, 0, 7 });
    EXPECT_GT(view.TransformVector(K_UpAxis).y, 0.0f);

    // With the direction parallel to up their cross product is zero, and the first row falls back
    // to X.
    ExpectNear(Mat4x4::FromDirUp(K_UpAxis, K_UpAxis).GetRow(0), { 1, 0, 0 }, 0.0f);

    Quat rolled = Turned;
    rolled.RemoveRoll();
    // Removing the roll must not change where the rotation looks; it only brings the sideways axis
    // level.
    ExpectNear(rolled.RotateVec3(K_ForwardAxis), Turned.RotateVec3(K_ForwardAxis), 1e-3f);
    EXPECT_NEAR(rolled.RotateVec3({ 1, 0, 0 }).y, 0.0f, 1e-3f);
}

TEST(Maths, DirectionsBesideADirection)
{
    const Vec3f ahead = Vec3f{ 1, 2, -2 } / 3;
    // Of these the direction itself, its opposite and zero have no part at right angles to it, so
    // the basis must find a side by itself.
    for (const Vec3f reference : { K_UpAxis, ahead, -ahead, Vec3f{} }) {
        Vec3f u, v;
        ahead.MakeBasisToward(reference, &u, &v);
        ExpectBasis(ahead, u, v);
        // The second axis leans towards the reference. Where the reference gives no side the
        // product is about 0, hence the small slack below it.
        EXPECT_GE(v.DotProduct(reference), -1e-5f);
    }
    for (const float azimuth : { 0.0f, 1.0f, 4.0f })
        EXPECT_NEAR(ahead.ConeDirection(azimuth, 0.4f).DotProduct(ahead), std::cos(0.4f), 1e-5f);
    // Azimuths half a turn apart lie on opposite sides of the cone, so the angles add up: 0.4 +
    // 0.4.
    EXPECT_NEAR(ahead.ConeDirection(0, 0.4f).DotProduct(ahead.ConeDirection(K_Pi, 0.4f)), std::cos(0.8f), 1e-5f);
}

TEST(Maths, PlacesAlongALine)
{
    constexpr Vec3f from{ 1, 0, 0 }, point{ 5, 7, 3 };
    // The second argument is a point on the line, which runs along Z. The offset (4, 7, 3) covers
    // 3 of it, squared 9.
    EXPECT_FLOAT_EQ(K_ProjectedDist2(from, { 1, 0, 4 }, point), 9);
    // Here the second argument is a direction. Seen from above the point is 3 steps along it, and
    // 3 * (0, 2, 1) added to the start gives (1, 6, 3).
    EXPECT_TRUE(K_ClosestPointOnLineXZ(from, { 0, 2, 1 }, point).IsEqual({ 1, 6, 3 })) << "the line rises";

    for (const float side : { -1.0f, 1.0f }) {
        // The part of (1, 1, 0) along up is taken away. Up cross the remaining tangent is (0, 0,
        // -1), and w tells whether the third argument lies on that side (1) or the other (-1).
        const Vec4f tangent = K_OrthoTangent(K_UpAxis, { 1, 1, 0 }, { 0, 0, -side });
        EXPECT_TRUE(tangent.ToVec3().IsEqual({ 1, 0, 0 }));
        EXPECT_EQ(tangent.w, side);
    }
}

TEST(Maths, PointsOfATurningBody)
{
    // Centre first, then the point: the arm is (1, 0, 0), and the spin (0, 1, 0) cross the arm is
    // (0, 0, -1). Added to a speed of 5 that leaves 4, and w comes from the linear velocity.
    const Vec4f velocity = PointVelocity({ 1, 0, 0, 0 }, { 2, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 5, 7 });
    EXPECT_EQ((std::array{ velocity.x, velocity.y, velocity.z, velocity.w }), (std::array{ 0.0f, 0.0f, 4.0f, 7.0f }));

    const Quat turn = Quat::SetAxisAngle(K_Pi / 2, K_UpAxis);  // Z becomes X
    for (const Vec4f& turned : { turn.RotateVector({ 0, 0, 2, 9 }), turn.ToMat4x4().RotateVector({ 0, 0, 2, 9 }) }) {
        EXPECT_LT(Vec3f::Distance(turned.ToVec3(), { 2, 0, 0 }), 1e-5f);
        // The incoming w of 9 is not carried along; both forms set it to 1.
        EXPECT_EQ(turned.w, 1);
    }
}

TEST(Maths, FourNumbersAtOnce)
{
    const auto expect = [](const Vec4f& actual, const Vec4f& wanted) {
        ExpectNear(actual.ToVec3(), wanted.ToVec3());
        EXPECT_FLOAT_EQ(actual.w, wanted.w);
    };
    // Three parts are reduced and w keeps its 4, whatever the other w is; AbsMinus below treats
    // all four alike.
    expect(Vec4f{ 1, 2, 3, 4 }.SubScaled(2, { 1, 1, 1, 9 }), { -1, 0, 1, 4 });
    expect(Vec4f::AbsMinus({ -1, 2, -3, -4 }, { 1, 1, 1, 1 }), { 0, 1, 2, 3 });

    Vec4f way{ 3, 0, 4, 10 };
    // The length is 5 over x, y and z, so a limit of 5 changes nothing. A limit of 2.5 halves all
    // four numbers, w included, and normalising divides w by 2.5 as well: 5 becomes 2.
    EXPECT_FALSE(way.ClampLength(5));
    EXPECT_TRUE(way.ClampLength(2.5f));
    expect(way, { 1.5f, 0, 2, 5 });
    EXPECT_TRUE(way.NormalizeSafe());
    expect(way, { 0.6f, 0, 0.8f, 2 });
    Vec4f nothing{ 0, 1e-4f, 0, 7 };
    // Too short to normalise, so all four numbers stay as they were.
    EXPECT_FALSE(nothing.NormalizeSafe());
    expect(nothing, { 0, 1e-4f, 0, 7 });
}

TEST(Maths, RotationVectorsLeadFromOneRotationToAnother)
{
    const Quat other = Quat::FromEuler({ -0.4f, 0.2f, 0.5f }), third = Quat::FromEuler({ 1, 0, 0 }), last = Quat::FromEuler({ 0, 1, 0.1f });
    Vec3f      toOther, toLast, otherToThird;
    Quat::RelativeRotationVectors(Turned, other, third, last, &toOther, &toLast, &otherToThird);
    // The vector is applied after the starting rotation, hence on the left. The blend further down
    // puts its vector on the right instead, so the two kinds are not interchangeable.
    ExpectSameRotation(Quat::FromRotationVector(toOther) * Turned, other);
    ExpectSameRotation(Quat::FromRotationVector(toLast) * Turned, last);
    ExpectSameRotation(Quat::FromRotationVector(otherToThird) * other, third);

    // The blend begins and ends on the first vector's way.
    const Vec3f way{ 0.3f, 0.1f, -0.2f }, aside{ 0, 1, 0 };
    ExpectSameRotation(Quat::BlendRotationVectors(Turned, aside, way, aside, 0), Turned);
    ExpectSameRotation(Quat::BlendRotationVectors(Turned, aside, way, aside, 1), Turned * Quat::FromRotationVector(way));
    ExpectSameRotation(Quat::BlendRotationVectors(Turned, {}, way, way, 0.5f), Turned * Quat::FromRotationVector(way * 0.5f));

    Quat half = Turned;
    half.PowInPlace(0.5f);
    ExpectSameRotation(half * half, Turned);
    // The first argument is where the turn ends and the second where it begins, the reverse of
    // FromTo.
    ExpectSameRotation(Quat::FromToWithTwist(K_ForwardAxis, K_UpAxis, K_UpAxis), Quat::FromTo(K_UpAxis, K_ForwardAxis));
}

TEST(Maths, PartsOfAMatrix)
{
    const Mat4x4 turn = Turned.ToMat4x4(), place = Mat4x4::FromTRS({ 1, 2, 3 }, Quat::FromEuler({ 1, 0, 0 }), { 2, 2, 2 });
    Mat4x4       product = place;
    product.PreMultiply3x3(turn);
    // PreMultiply3x3 puts its argument on the left, so that turn acts first. The position in row 3
    // stays as it was.
    EXPECT_TRUE(product.IsEqual3x3(turn * place));
    EXPECT_TRUE(product.IsNotEqual3x3(place));
    ExpectNear(product.GetRow(3), { 1, 2, 3 });

    // A lens that halves what is twice as far.
    Mat4x4 lens;
    lens.m[2][3] = 1;
    lens.m[3][3] = 0;
    // These two entries make w equal to z, here 2. Dividing (3, 4, 2) by it gives (1.5, 2, 1), and
    // w is then set to 1.
    ExpectNear(lens.TransformCoord({ 3, 4, 2 }).ToVec3(), { 1.5f, 2, 1 });
    EXPECT_EQ(lens.TransformCoord({ 3, 4, 2 }).w, 1);
}

TEST(Maths, LimitsOfARotation)
{
    const auto  forward = [](const Quat& q) { return q.RotateVec3(K_ForwardAxis); };
    const Vec3f dir     = Vec3f{ 1, 1, 0.2f }.Normalize();
    const float max     = 0.4f;

    Quat cone = Turned;
    cone.LimitCone(dir, max);
    // A rotation outside the limit is brought to its edge and no further, so the remaining angle
    // equals max.
    EXPECT_NEAR(K_AngleBetween(forward(cone), dir), max, 1e-3f);
    const Quat inside = cone;
    cone.LimitCone(dir, max + 0.1f);
    // Already inside the wider cone, so the number must be untouched and not merely close.
    EXPECT_EQ(cone.x, inside.x);

    Quat towards = Turned;
    towards.LimitTowards(dir, max);
    EXPECT_NEAR(K_AngleBetween(forward(towards), dir), max, 1e-3f);

    // Looks up by about 1.28 radians. LimitPlane lowers that to 0.4 above the plane whose normal
    // is given, measured as the arcsine of the height.
    Quat plane = Quat::FromTo(K_ForwardAxis, { 0, 1, 0.3f });
    plane.LimitPlane(K_UpAxis, max);
    EXPECT_NEAR(std::asin(forward(plane).y), max, 1e-3f);

    Quat within = Quat::SetAxisAngle(0.3f, K_UpAxis);
    EXPECT_FALSE(within.ClampAngle(max));
    EXPECT_NEAR(within.AngleTo({}), 0.3f, 1e-3f);
}

TEST(Maths, RoundingNeverBecomesNaN)
{
    Quat almostUnit = Turned;
    // Makes the quaternion slightly too long, so that its dot product with itself can exceed 1,
    // where an arccosine is NaN.
    almostUnit.Scale(1.0000002f);
    EXPECT_EQ(almostUnit.AngleTo(almostUnit), 0.0f);
    EXPECT_NEAR(Quat::Slerp(almostUnit, almostUnit, 0.5f).w, Turned.w, 1e-5f);

    // A scale of 0 leaves no direction to normalise. The result keeps its place and has exact
    // zeros for the rest.
    const Segment nowhere = Segment{ { 1, 2, 3 }, 4, { 0, 0, 1 }, 1 }.Transform(Mat4x4::FromTRUniform({ 7, 8, 9 }, {}, 0));
    EXPECT_EQ(nowhere.Length, 0.0f);
    ExpectNear(nowhere.Origin, { 7, 8, 9 }, 0.0f);
    ExpectNear(nowhere.Direction, {}, 0.0f);
}

TEST(Maths, PackedRotations)
{
    // No turn packs to 0, so zeroed memory unpacks to the identity.
    EXPECT_EQ(Quat{}.Pack(), 0u);
    EXPECT_EQ(Quat::Unpack(0).w, 1.0f);
    const Quat aboutX = Quat::SetAxisAngle(-1.0f, { 1, 0, 0 });
    // The cast to a signed type lets the shift by 22 keep the sign of the top ten bits, where the
    // x part is.
    EXPECT_EQ(static_cast<int32_t>(aboutX.Pack()) >> 22, -162);  // cut towards zero
}

TEST(Maths, SlerpTakesTheShorterArc)
{
    const Quat a = Quat::SetAxisAngle(0.2f, K_UpAxis);
    Quat       b = Quat::SetAxisAngle(1.0f, K_UpAxis);
    ExpectSameRotation(Quat::Slerp(a, b, 0.5f), Quat::SetAxisAngle(0.6f, K_UpAxis));
    // The same rotation with the other sign. Blending the raw numbers would now lead the long way
    // round, so the result shows that the sign is taken care of.
    b.Scale(-1.0f);
    ExpectSameRotation(Quat::Slerp(a, b, 0.5f), Quat::SetAxisAngle(0.6f, K_UpAxis));
}

TEST(Damping, SameMotionAtEveryFrameRate)
{
    // A factor of 2 halves the distance left in 0.033 seconds, from 10 to 5. A factor of 1 moves
    // nothing, and a tiny distance ends exactly on the target.
    EXPECT_NEAR(DampFloat(0, 10, 2, 0.033f), 5.0f, 1e-5f);
    EXPECT_EQ(DampFloat(0, 10, 1, 0.033f), 0.0f);
    EXPECT_EQ(DampFloat(1.0f, 1.0000005f, 2, 0.001f), 1.0000005f);

    // Both loops cover one second, in 30 and in 240 steps. A fixed share per frame would bring the
    // second much nearer to 10.
    float slow = 0, fast = 0;
    for (int i = 0; i < 30; ++i)
        slow = DampFloat(slow, 10, 1.1f, 1 / 30.0f);
    for (int i = 0; i < 240; ++i)
        fast = DampFloat(fast, 10, 1.1f, 1 / 240.0f);
    EXPECT_NEAR(slow, fast, 1e-3f);

    EXPECT_NEAR(DampFloatLinear(0, 1, 1.1f, 1 / 30.0f), 0.0959f, 1e-4f);
    // A long frame ends on the target and does not overshoot it.
    EXPECT_EQ(DampFloatLinear(0, 1, 1.1f, 10), 1.0f);
}

TEST(Damping, RotationsTakeTheShorterArc)
{
    Quat other = Turned;
    other.Scale(-1.0f);
    // The target is the same rotation with the other sign, so nothing may move.
    ExpectSameRotation(DampQuat(Turned, other, 2, 0.033f), Turned);
    ExpectSameRotation(DampQuat({}, Quat::SetAxisAngle(1, K_UpAxis), 2, 0.033f), Quat::SetAxisAngle(0.5f, K_UpAxis));
}

TEST(Damping, SpeedCapped)
{
    float       accumulator = 0;
    const float first       = DampFloatSpeedCapped(0, 10, 1.1f, 0.1f, &accumulator, 1, 100, 100);
    EXPECT_FLOAT_EQ(accumulator, 0.1f);
    EXPECT_LT(first, 0.1f);
    // With 3 as last argument the value lands 3 short of the target, 10 - 3 = 7, where a last
    // argument of 100 let it move by less than 0.1.
    EXPECT_EQ(DampFloatSpeedCapped(0, 10, 1.1f, 0.1f, &accumulator, 1, 2, 3), 7.0f);
    EXPECT_EQ(accumulator, 10.0f);
}

TEST(Maths, ThrowsLandOnTheTarget)
{
    const Vec3f from{ 1, 2, 3 }, to{ 4, 1, 7 };
    for (double drag : { 0.0, 0.2 }) {
        Vec3f velocity;
        ASSERT_TRUE(ComputeBallisticVelocity(from, to, 9.81f, static_cast<float>(drag), 5, &velocity));
        double       p[3] = { from.x, from.y, from.z }, v[3] = { velocity.x, velocity.y, velocity.z };
        const double step = 1e-5;
        // Replays the throw in tiny steps, in doubles to keep their rounding small. Drag takes a
        // share of the speed, and gravity pulls along Y. The loop ends because the target lies at
        // a greater x than the start.
        while (p[0] < to.x) {
            v[1] -= 9.81 * step;
            for (int i = 0; i < 3; ++i) {
                v[i] -= drag * v[i] * step;
                p[i] += v[i] * step;
            }
        }
        EXPECT_NEAR(p[1], to.y, 1e-2);
        EXPECT_NEAR(p[2], to.z, 1e-2);
    }
    Vec3f unused;
    // Drag that takes 0.2 of the speed per second stops a horizontal speed of 5 after 5 / 0.2 =
    // 25, just short of this target. The next one lies straight above, which leaves no horizontal
    // way to travel.
    EXPECT_FALSE(ComputeBallisticVelocity({}, { 25.01f, 0, 0 }, 9.81f, 0.2f, 5, &unused));
    EXPECT_FALSE(ComputeBallisticVelocity({}, { 0, 9, 0 }, 9.81f, 0.2f, 5, &unused));
}

TEST(Maths, FixedPoint)
{
    EXPECT_EQ(K_FixedToFloat(-4096), -1.0f);
    // One unit is 4096 steps. -0.9999 gives -4095.6, cut towards zero, and 9 would be 36864, held
    // at the largest 16-bit value.
    EXPECT_EQ(K_FloatToFixed(-0.9999f), -4095);
    EXPECT_EQ(K_FloatToFixed(9.0f), 32767);
}

TEST(Maths, ThisMachineAddsUp)
{
    EXPECT_LT(K_FpuSelfTest(), 0.001f);
}
