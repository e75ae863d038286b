/*
 * Keeps a path as a chain of cubic Bezier segments, whose ends and handles are places in one
 * shared point array, and turns shares of the path's length into positions. Load takes finished
 * segments, while Build makes handles and segments from bare points and measures them. Measuring
 * cuts a segment into eight chords, and PositionInSegment reads those chord lengths to turn a
 * distance back into a curve parameter. Queries scale their share by TotalLength and then count
 * off segment lengths, so ComputeLength has to run after a segment's length changes.
 */
#include "Scene/Geometry/Spline_K.h"

#include "Base/ReadCursor_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

// Handles reach farther before a point than behind it.
constexpr float HandleBefore = 0.6666667f;
constexpr float HandleBehind = 0.33333334f;

void Put(float* out, float value)
{
    if (out)
        *out = value;
}

}  // namespace

CubicCurve CubicCurve::FromBezier(const Vec3f& p0, const Vec3f& c1, const Vec3f& c2, const Vec3f& p3)
{
    const Vec3f c1Times3 = 3.0f * c1, c2Times3 = 3.0f * c2;
    return { p3 - c2Times3 + c1Times3 - p0, c2Times3 - 2.0f * c1Times3 + 3.0f * p0, c1Times3 - 3.0f * p0, p0 };
}

float K_CubicArcLength(const CubicCurve& curve, float t)
{
    constexpr int chords   = 8;
    float         length   = 0.0f;
    Vec3f         previous = curve.D;
    for (int i = 1; i <= chords; ++i) {
        const Vec3f next  = curve.PositionAt(static_cast<float>(i) / chords);
        const float chord = Vec3f::Distance(previous, next);
        // t is counted in chords here: 0.3 becomes 2.4, so the third chord ends the loop and the
        // result is two whole chords plus 0.4 of the third. A t of 1, or as good as 1, passes this
        // by and gets the full sum.
        if (t < 0.999999f && t * chords < static_cast<float>(i))
            return length + (t * chords - static_cast<float>(i - 1)) * chord;
        length += chord;
        previous = next;
    }
    return length;
}

Spline_K::Spline_K() : Object_K(GeometryType::Spline)
{
    Flags.Set(ObjectFlag::NotInCollision);
}

void Spline_K::Load(ReadCursor_K& cursor)
{
    ControlPoints.Load(cursor);
    Segments.Load(cursor);
    cursor.Skip(16);
    TotalLength = cursor.Read<float>();

    // Later lookups index ControlPoints with these four places unchecked, so a segment that points
    // outside fails the load.
    const auto isThere = [this](uint16_t point) { return point < ControlPoints.GetCount(); };
    for (const SplineSegment& segment : Segments)
        if (!isThere(segment.P0) || !isThere(segment.P3) || !isThere(segment.C1) || !isThere(segment.C2))
            cursor.Fail();
}

void Spline_K::ReleaseData()
{
    Object_K::ReleaseData();
    ControlPoints.Clear(true);
    Segments.Clear(true);
    Flags.Clear(ObjectFlag::ClosedSpline);
}

int Spline_K::Build(std::span<const Vec3f> points)
{
    const int count = static_cast<int>(points.size());
    if (count < 2)
        return 0;

    // The path points come first, then two handles for each segment in path order. Four points
    // give 3 * 4 - 2 = 10 entries, with the points at 0 to 3 and the handles at 4 to 9.
    ControlPoints.SetSize(3 * count - 2, true);
    Segments.SetSize(count - 1, true);
    std::ranges::copy(points, ControlPoints.begin());
    Vec3f* handle = ControlPoints.begin() + count;
    *handle++     = points[0] + (points[1] - points[0]) * 0.5f * HandleBehind;
    for (int i = 1; i < count - 1; ++i) {
        // Along the line between both neighbours, as long as the nearer one is away.
        const float nearer = std::min(Vec3f::Distance(points[i], points[i - 1]), Vec3f::Distance(points[i + 1], points[i]));
        Vec3f       along  = (points[i + 1] - points[i - 1]) * 0.5f;
        const float length = along.GetNorm();
        // Neighbours on the same spot leave no direction, and both handles then fall on the point
        // itself. Points at 0, 3 and 9 on a line give a nearer distance of 3, and so handles at 3
        // - 2 = 1 and 3 + 1 = 4.
        along              = length < K_Epsilon ? Vec3f{} : along * (nearer / length);
        *handle++          = points[i] - along * HandleBefore;
        *handle++          = points[i] + along * HandleBehind;
    }
    *handle = points[count - 1] - (points[count - 1] - points[count - 2]) * 0.5f * HandleBehind;

    for (int i = 0; i < count - 1; ++i) {
        SplineSegment& segment = Segments[i];
        segment.P0             = static_cast<uint16_t>(i);
        segment.P3             = static_cast<uint16_t>(i + 1);
        segment.C1             = static_cast<uint16_t>(count + 2 * i);
        segment.C2             = static_cast<uint16_t>(count + 2 * i + 1);
        // Evaluates the curve, so the handles and the four places of this segment must be set
        // before.
        MeasureSegment(i);
    }
    Flags.Set(ObjectFlag::Enabled);
    return ComputeLength();
}

void Spline_K::MeasureSegment(int index)
{
    SplineSegment&   segment = Segments[index];
    const CubicCurve curve   = GetSegmentCoefficients(index);
    segment.Length           = 0.0f;
    Vec3f previous           = curve.D;
    for (int i = 0; i < SplineSegment::StepCount; ++i) {
        // The steps are equal in the curve's parameter but not in length, which is why each one
        // keeps its own length for PositionInSegment.
        const Vec3f next = curve.PositionAt(static_cast<float>(i + 1) / SplineSegment::StepCount);
        segment.Steps[i] = { previous, next, Vec3f::Distance(previous, next) };
        segment.Length += segment.Steps[i].Length;
        previous = next;
    }
}

int Spline_K::ComputeLength()
{
    TotalLength = 0.0f;
    for (const SplineSegment& segment : Segments)
        TotalLength += segment.Length;
    return Segments.GetCount();
}

float Spline_K::GetWorldLength(const Node_K& node) const
{
    return IsEmpty() ? 0.0f : TotalLength * node.WorldScale;
}

bool Spline_K::GetWorldEnds(const Node_K& node, Vec3f* start, Vec3f* end) const
{
    // On false, start and end keep what they held.
    if (IsEmpty() || TotalLength == 0.0f)
        return false;
    *start = node.GetWorldMatrix().TransformPoint(ControlPoints[Segments[0].P0]);
    *end   = node.GetWorldMatrix().TransformPoint(ControlPoints[Segments[Segments.GetCount() - 1].P3]);
    return true;
}

CubicCurve Spline_K::GetSegmentCoefficients(int index) const
{
    const SplineSegment& segment = Segments[index];
    return CubicCurve::FromBezier(ControlPoints[segment.P0], ControlPoints[segment.C1], ControlPoints[segment.C2],
                                  ControlPoints[segment.P3]);
}

CubicCurve Spline_K::GetSegmentCoefficientsWorld(int index, const Mat4x4& matrix) const
{
    // Moving the four control points moves the whole curve, so the samples taken from the result
    // need no transform of their own.
    const SplineSegment& segment = Segments[index];
    const auto           inWorld = [&](uint16_t point) { return matrix.TransformPoint(ControlPoints[point]); };
    return CubicCurve::FromBezier(inWorld(segment.P0), inWorld(segment.C1), inWorld(segment.C2), inWorld(segment.P3));
}

Vec3f Spline_K::PositionInSegment(int index, float distance) const
{
    const SplineSegment& segment = Segments[index];
    float                s = 1.0f, start = 0.0f;
    for (int i = 0; i < SplineSegment::StepCount; ++i) {
        const float length = segment.Steps[i].Length;
        if (distance < start + length) {
            // Inside a step the parameter is taken to grow evenly with distance. With steps 1
            // long, a distance of 2.5 stops at i = 2 and gives s = (2 + 0.5) / 8 = 0.3125. A
            // distance past the last step leaves s at 1. Steps without length are passed over for
            // distances from 0 up, so the division doesn't meet them.
            s = (static_cast<float>(i) + (distance - start) / length) / SplineSegment::StepCount;
            break;
        }
        start += length;
    }
    return GetSegmentCoefficients(index).PositionAt(s);
}

Vec3f Spline_K::PositionAtDistance(float u, float* travelled) const
{
    Put(travelled, 0.0f);
    if (IsEmpty())
        return {};
    if (u < 0.0f || (u > 1.0f && !IsClosed()))
        return PositionBeyondEnds(u, travelled);

    const float distance = TotalLength * u;
    if (Segments.GetCount() == 1) {
        Put(travelled, distance);
        // The clamp is for closed splines, since open ones with u above 1 have already left
        // through PositionBeyondEnds.
        return GetSegmentCoefficients(0).PositionAt(K_MinFloat(u, 1.0f));
    }
    int         segment  = 0;
    float       start    = 0.0f;
    const Vec3f position = AdvanceAlong(&segment, &start, distance);
    Put(travelled, distance - start);
    return position;
}

Vec3f Spline_K::WorldPositionAtDistance(const Node_K& node, float u, float* travelled) const
{
    const Vec3f position = PositionAtDistance(u, travelled);
    if (travelled)
        *travelled *= node.WorldScale;
    return node.GetWorldMatrix().TransformPoint(position);
}

Vec3f Spline_K::PositionBeyondEnds(float u, float* beyond) const
{
    Put(beyond, 0.0f);
    if (IsEmpty())
        return {};
    const bool           before  = u < 0.0f;
    const SplineSegment& segment = Segments[before ? 0 : Segments.GetCount() - 1];
    const Vec3f          end     = ControlPoints[before ? segment.P0 : segment.P3];
    const Vec3f          way     = end - ControlPoints[before ? segment.C1 : segment.C2];
    const float          reach   = way.GetNorm();
    if (reach < K_Epsilon)
        return end;
    const float distance = std::abs(TotalLength * (before ? u : u - 1.0f));
    Put(beyond, distance);
    // The way points outward, from the handle to the end. With a total length of 10 and a handle 2
    // long, u = 1.1 asks for 1 and moves half the way; u = 1.5 asks for 5 but stops 2 behind the
    // end, while `beyond` still says 5.
    return end.AddScaled(std::min(distance, reach) / reach, way);
}

int Spline_K::SegmentAtDistance(float u) const
{
    const float distance = TotalLength * u;
    // Written as a negation so that a NaN also answers -1.
    if (!(distance >= 0.0f))
        return -1;
    float end = 0.0f;
    for (int i = 0; i < Segments.GetCount(); ++i) {
        end += Segments[i].Length;
        if (distance < end)
            return i;
    }
    // A share past the end belongs to the last segment; an empty spline gets -1 from the same
    // expression.
    return Segments.GetCount() - 1;
}

Vec3f Spline_K::AdvanceAlong(int* segment, float* segmentStart, float distance) const
{
    if (IsEmpty())
        return {};
    if (*segment < 0 || *segment >= Segments.GetCount()) {
        *segment      = 0;
        *segmentStart = 0.0f;
    }
    // The search only runs forward, so the distance must not lie before *segmentStart. A distance
    // exactly on a border belongs to the next segment, and the last segment takes whatever is
    // left.
    while (*segment < Segments.GetCount() - 1 && distance >= *segmentStart + Segments[*segment].Length)
        *segmentStart += Segments[(*segment)++].Length;
    return PositionInSegment(*segment, distance - *segmentStart);
}

SplineNearest Spline_K::ClosestPoint(const Vec3f& point, int first, int last, int stepsPerSegment, float uMin, float uMax) const
{
    SplineNearest nearest;
    first = std::max(first, 0);
    if (last < 0 || last >= Segments.GetCount())
        last = Segments.GetCount() - 1;
    float start = 0.0f;
    for (int i = 0; i < std::min(first, Segments.GetCount()); ++i)
        start += Segments[i].Length;

    for (int i = first; i <= last; ++i) {
        const CubicCurve curve    = GetSegmentCoefficients(i);
        Vec3f            previous = curve.D;
        for (int step = 1; step <= stepsPerSegment; ++step) {
            const Vec3f next   = curve.PositionAt(static_cast<float>(step) / static_cast<float>(stepsPerSegment));
            const Vec3f chord  = next - previous;
            const float length = chord.GetNorm();
            Vec3f       along  = chord;
            along.SafeNormalize();
            const float position = K_Clamp(along.DotProduct(point - previous), 0.0f, length);
            const float fraction = (start + position) * K_InverseOrZero(TotalLength);
            // Fractions don't fall from one chord to the next, so the search can end here.
            if (nearest.Found && fraction > uMax)
                return nearest;  // all that follows lies farther on
            const float distance = Vec3f::Distance(point, previous.AddScaled(position, along));
            // On equal distances the later chord wins, as at a joint, where one chord's end is the
            // next one's start. While nothing has been found, a sample behind uMax is let in as
            // well.
            if (fraction >= uMin && (!nearest.Found || distance <= nearest.Distance))
                nearest = { fraction, distance, i, chord, true };
            start += length;
            previous = next;
        }
    }
    return nearest;
}
