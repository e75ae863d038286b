/*
 * Builds splines through a few points and checks positions, lengths and nearest points against
 * values that can be worked out by hand. Distances are mostly given as a share of the whole
 * length, 0 at the start and 1 at the end, and the spline turns them into a segment and a place on
 * its curve. Further tests put a spline under a node's transform and load one from raw bytes,
 * sound at first and then damaged.
 */
#include "Scene/Geometry/Spline_K.h"

#include "Base/ReadCursor_K.h"
#include "Scene/Node_K.h"
#include "TestScene.h"

#include <gtest/gtest.h>

#include <array>
#include <vector>

namespace {

constexpr Vec3f Path[] = { { 0, 0, 0 }, { 4, 0, 0 }, { 6, 0, 3 }, { 6, 5, 3 } };

void ExpectNear(const Vec3f& actual, const Vec3f& wanted, float tolerance = 1e-4f)
{
    EXPECT_LE(Vec3f::Distance(actual, wanted), tolerance) << actual.x << ' ' << actual.y << ' ' << actual.z;
}

}  // namespace

TEST(Spline_K, EqualSharesLeadEquallyFar)
{
    TestScene scene;
    Spline_K  spline;
    // Four points make three segments, each ending at the next point.
    ASSERT_EQ(spline.Build(Path), 3);
    ExpectNear(spline.PositionAtDistance(0), Path[0]);
    ExpectNear(spline.PositionAtDistance(1), Path[3]);
    for (int i = 0; i < 100; ++i) {
        const float share = static_cast<float>(i) / 100;
        // Neighbouring shares must lie equally far apart although the segments differ in length; a
        // fifth of a step is allowed as error.
        const float way   = Vec3f::Distance(spline.PositionAtDistance(share), spline.PositionAtDistance(share + 0.01f));
        EXPECT_NEAR(way, spline.GetLength() / 100, spline.GetLength() / 500);  // eight chords to a curve
    }
    const Mat4x4 away = Mat4x4::FromTRS({ 1, 2, 3 }, Quat::SetAxisAngle(1, K_UpAxis), { 2, 2, 2 });
    for (int i = 0; i < 3; ++i) {
        ExpectNear(spline.GetSegmentCoefficients(i).PositionAt(1), Path[i + 1]);
        // Transforming the coefficients must give the same end as transforming the point itself.
        ExpectNear(spline.GetSegmentCoefficientsWorld(i, away).PositionAt(1), away.TransformPoint(Path[i + 1]));
    }
}

TEST(Spline_K, BeyondItsEnds)
{
    TestScene   scene;
    Spline_K    spline;
    const Vec3f line[] = { { 0, 0, 0 }, { 6, 0, 0 } };
    spline.Build(line);
    float travelled = 0;
    // A tenth of the length of 6 before the start, straight on along the line.
    ExpectNear(spline.PositionAtDistance(-0.1f, &travelled), { -0.6f, 0, 0 });
    EXPECT_NEAR(travelled, 0.6f, 1e-5f);
    ExpectNear(spline.PositionAtDistance(3), { 7, 0, 0 });  // no farther than the handle
    spline.Flags.Set(ObjectFlag::ClosedSpline);
    // A closed spline isn't extended and stays at its end.
    ExpectNear(spline.PositionAtDistance(3), { 6, 0, 0 });

    int   segment = 0;
    float start   = 0;
    // Here the way is in units, not shares; 99 is cut off at the end, and the segment index stays
    // valid.
    ExpectNear(spline.AdvanceAlong(&segment, &start, 99), { 6, 0, 0 });
    EXPECT_EQ(segment, 0);
    EXPECT_EQ(spline.SegmentAtDistance(-0.1f), -1);
}

TEST(Spline_K, ClosestPointInAWindow)
{
    TestScene scene;
    Spline_K  spline;
    spline.Build(Path);
    for (float share : { 0.1f, 0.45f, 0.9f }) {
        // Moved off the curve by about 0.014, well below the 0.05 allowed further down.
        const Vec3f         point   = spline.PositionAtDistance(share) + Vec3f{ 0.01f, 0.01f, 0 };
        const SplineNearest nearest = spline.ClosestPoint(point, -1, -1, 16, 0, 1);
        ASSERT_TRUE(nearest.Found);
        EXPECT_NEAR(nearest.Fraction, share, 0.01f);
        EXPECT_LT(nearest.Distance, 0.05f);
        EXPECT_EQ(nearest.Segment, spline.SegmentAtDistance(nearest.Fraction));
        // The upper bound holds even where the true nearest point lies behind it, as for 0.45 and
        // 0.9.
        EXPECT_LE(spline.ClosestPoint(point, -1, -1, 16, 0, 0.3f).Fraction, 0.3f);
    }
    EXPECT_GT(spline.ClosestPoint({}, -1, -1, 2, 0.41f, 0.42f).Fraction, 0.42f);
    EXPECT_FALSE(Spline_K().ClosestPoint({}, -1, -1, 8, 0, 1).Found);
}

TEST(Spline_K, ThereAndBackHasALength)
{
    TestScene   scene;
    Spline_K    spline;
    // The neighbours of the middle point coincide, so their difference gives no direction there.
    // The length must still be 2 + 2.
    const Vec3f points[] = { { 0, 0, 0 }, { 2, 0, 0 }, { 0, 0, 0 } };
    spline.Build(points);
    EXPECT_NEAR(spline.GetLength(), 4, 0.01f);
}

TEST(Spline_K, StandsInTheWorldWithItsNode)
{
    TestScene scene;
    Spline_K  spline;
    spline.Build(Path);
    Node_K* const node = scene.AddNode({ 10, 0, 0 });
    node->SetScale(2);
    scene.World->Update(0);
    float travelled = 0;
    // The last point (6, 5, 3) doubled and moved by 10 along x.
    ExpectNear(spline.WorldPositionAtDistance(*node, 1, &travelled), { 22, 10, 6 });
    // Counts from the start of the segment, not of the spline, and in world units.
    EXPECT_NEAR(travelled, 2 * spline.Segments[2].Length, 1e-3f);
    EXPECT_NEAR(spline.GetWorldLength(*node), 2 * spline.GetLength(), 1e-5f);
    Vec3f start, end;
    EXPECT_FALSE(Spline_K().GetWorldEnds(*node, &start, &end));
    EXPECT_TRUE(spline.GetWorldEnds(*node, &start, &end));
    ExpectNear(end, { 22, 10, 6 });
}

TEST(Spline_K, RefusesPointsThatAreNotThere)
{
    TestScene scene;
    Spline_K  made;
    made.Build(Path);
    // The sound round has to come first, because the damage to the spline isn't undone.
    for (bool bad : { false, true }) {
        std::vector<std::byte> bytes;
        // Copies values as they lie in memory, so the order of the calls below is the layout that
        // Load reads.
        const auto             write = [&](const auto& value) {
            const auto* begin = reinterpret_cast<const std::byte*>(&value);
            bytes.insert(bytes.end(), begin, begin + sizeof(value));
        };
        if (bad)
            made.Segments[1].C2 = 10;
        write(made.ControlPoints.GetCount());
        for (const Vec3f& point : made.ControlPoints)
            write(point);
        write(made.Segments.GetCount());
        for (const SplineSegment& segment : made.Segments)
            write(segment);
        write(std::array<int, 4>{});
        write(made.GetLength());

        ReadCursor_K cursor(bytes);
        Spline_K     loaded;
        loaded.Load(cursor);
        EXPECT_EQ(cursor.Failed(), bad);
        if (!bad)
            ExpectNear(loaded.PositionAtDistance(0.5f), made.PositionAtDistance(0.5f));
    }
}

TEST(Spline_K, ArcLengthOfAPart)
{
    // Evenly spaced handles give a constant speed of 3, so the length up to t is exactly 3t.
    const CubicCurve straight = CubicCurve::FromBezier({ 0, 0, 0 }, { 1, 0, 0 }, { 2, 0, 0 }, { 3, 0, 0 });
    for (float t : { 0.0f, 0.3f, 0.5f, 1.0f })
        EXPECT_NEAR(K_CubicArcLength(straight, t), 3 * t, 1e-5f);
}
