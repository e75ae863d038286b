#pragma once

#include "Base/DynArray_K.h"
#include "Scene/Object_K.h"

#include <span>

/// ((a s + b) s + c) s + d, for s from 0 to 1.
struct CubicCurve {
    Vec3f A, B, C, D;

    static CubicCurve FromBezier(const Vec3f& p0, const Vec3f& c1, const Vec3f& c2, const Vec3f& p3);
    Vec3f             PositionAt(float s) const { return ((A * s + B) * s + C) * s + D; }
    Vec3f             TangentAt(float s) const { return (3 * s * A + 2 * B) * s + C; }  ///< the change of position with s
};

/// Length of a curve from its start to t, along eight chords.
float K_CubicArcLength(const CubicCurve& curve, float t);

/// One part of a spline, from one path point to the next. Stored as it stands.
struct SplineSegment {
    static constexpr int StepCount = 8;
    struct Step {
        Vec3f Start, End;
        float Length = 0;
    };

    uint16_t P0 = 0, P3 = 0;  ///< both ends, as places among the control points
    uint16_t C1 = 0, C2 = 0;  ///< the handles behind the start and before the end
    uint32_t Reserved = 0;
    float    Length   = 0;  ///< of all steps
    Step     Steps[StepCount];
};
static_assert(sizeof(SplineSegment) == 240);

/// The sample of a spline that is nearest to a point.
struct SplineNearest {
    float Fraction = 0;  ///< of the spline's length
    float Distance = 0;  ///< from the point
    int   Segment  = 0;
    Vec3f Chord;  ///< the way along the spline there, not unit
    bool  Found = false;
};

/// A path through points, that things follow, stand on or climb. Asked by the share of its length, so that equal steps
/// lead equally far. Positions are in the spline's own space, unless a name or a node says otherwise.
class Spline_K : public Object_K {
public:
    Spline_K();

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override;

    /// A smooth path through two points or more. Answers the number of segments.
    int Build(std::span<const Vec3f> points);
    int ComputeLength();  ///< after segments have changed

    bool  IsClosed() const { return Flags.Has(ObjectFlag::ClosedSpline); }  ///< ends where it begins
    bool  IsEmpty() const { return Segments.IsEmpty(); }
    float GetLength() const { return TotalLength; }
    float GetWorldLength(const Node_K& node) const;
    bool  GetWorldEnds(const Node_K& node, Vec3f* start, Vec3f* end) const;  ///< false for a spline without length

    CubicCurve GetSegmentCoefficients(int segment) const;
    CubicCurve GetSegmentCoefficientsWorld(int segment, const Mat4x4& matrix) const;

    /// At a share of the length; `travelled` is the way into its segment. A spline of one segment is asked by the curve's
    /// own parameter. Outside 0 to 1 see PositionBeyondEnds; a closed spline stays at its end.
    Vec3f PositionAtDistance(float u, float* travelled = nullptr) const;
    Vec3f WorldPositionAtDistance(const Node_K& node, float u, float* travelled = nullptr) const;
    /// Straight on from the nearer end, as far as its handle reaches. `beyond` is how far u asks for; 0 without a direction.
    Vec3f PositionBeyondEnds(float u, float* beyond = nullptr) const;
    int   SegmentAtDistance(float u) const;  ///< -1 below 0

    /// For who moves on step by step: position at a distance, searched from a segment that starts at `segmentStart`.
    Vec3f AdvanceAlong(int* segment, float* segmentStart, float distance) const;

    /// Looks at chords: so many for each segment, from first to last (-1: to the end), between two shares of the length.
    /// When none lies there, the first one behind is taken.
    SplineNearest ClosestPoint(const Vec3f& point, int first, int last, int stepsPerSegment, float uMin, float uMax) const;

    DynArray_K<Vec3f>         ControlPoints;  ///< the path's points, then the handles along the path
    DynArray_K<SplineSegment> Segments;

private:
    Vec3f PositionInSegment(int segment, float distance) const;
    void  MeasureSegment(int segment);

    float TotalLength = 0;
};
