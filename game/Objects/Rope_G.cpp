/*
 * Samples a spline into a chain of points and lets each stretch between two of its knots sag like
 * a spring. Build has to come first: it fills Samples and Spans, and neighbouring spans share the
 * sample at their common knot. Load and Unload then set what a span aims for, and Swing steps its
 * blend and moves the samples between their rest and loaded places. GetPointAt and ProjectPoint
 * read those places, so they answer for the rope as it hangs after the last Swing.
 */
#include "Objects/Rope_G.h"

#include "Collision/Sphere.h"
#include "Flow/ScriptExternals_G.h"
#include "Objects/SceneSearch.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Node_K.h"

namespace {

constexpr float SoftSpacing  = 0.15f;  ///< between samples, where it can sag
constexpr float RigidSpacing = 0.25f;
constexpr float MostSamples  = 4096;    ///< of one segment
constexpr float LeastRadius  = 0.1f;    ///< of the bounds
constexpr float LoopGap      = 0.01f;   ///< ends that are nearer than this meet
constexpr float TautRatio    = 1.001f;  ///< of a span's length to its chord: up to here it has nothing to give
constexpr float KnotShare    = 0.02f;   ///< of a span, at each end: a load there hangs on the knot
constexpr float StillBelow   = 0.001f;
constexpr float MostBlend    = 8;  ///< a spring too stiff for the frame's step would swing up without end

// An empty range gives 0 instead of a division by zero. Samples can share a Parameter, since
// AddSample rounds the last ones up to 1.
float ShareOf(float value, float from, float to)
{
    return to > from ? (value - from) / (to - from) : 0;
}

}  // namespace

// ---- Building ----------------------------------------------------------------------------------------------

void Rope_G::Build(Node_K& node, const Spline_K& spline)
{
    if (!CanFall)
        StepSound = Sound::StepOnBeam;
    if (spline.IsEmpty())
        return;

    const int   segments = spline.Segments.GetCount();
    const Vec3f start    = spline.ControlPoints[spline.Segments[0].P0];
    const Vec3f end      = spline.ControlPoints[spline.Segments[segments - 1].P3];
    const float chord    = Vec3f::Distance(start, end);
    // A first sphere around the two ends, which AddSample widens. Where the ends coincide the
    // chord is 0, hence the least radius.
    Bounds               = Vec4f::FromVec3((start + end) / 2);
    Bounds.w             = K_MaxFloat(chord / 2, LeastRadius);
    Length               = spline.GetLength();

    const bool  isStraight = segments == 1 && std::abs(chord - Length) <= K_Epsilon * Length;
    const float spacing    = Rigidity < 1 ? SoftSpacing : RigidSpacing;
    float       distance   = 0;
    for (const SplineSegment& segment : spline.Segments) {
        // A segment of length 2 that can sag gets 2 / 0.15, so 13 pieces. A straight rope has no
        // slack, and one piece will do.
        const int count = isStraight ? 1 : static_cast<int>(K_Clamp(segment.Length / spacing, 1, MostSamples));
        Spans.Add({ .First = Samples.GetCount(), .Last = Samples.GetCount() + count });
        // Each segment adds only its first samples, not its end. Its Last is the First of the next
        // segment, or the closing sample added after the loop.
        for (int i = 0; i < count; ++i)
            AddSample(spline, Length > 0 ? (distance + i * segment.Length / count) / Length : 0);
        distance += segment.Length;
    }
    AddSample(spline, 1);

    // Has to wait for the closing sample, to which the last span's Last refers.
    for (RopeSpan& span : Spans) {
        const RopeSample &first = Samples[span.First], &last = Samples[span.Last];
        span.RestLength  = Length * (last.Parameter - first.Parameter);
        span.ChordLength = Vec3f::Distance(first.Rest, last.Rest);
    }
    if (segments > 1 && Vec3f::Distance(spline.WorldPositionAtDistance(node, 0), spline.WorldPositionAtDistance(node, 1)) < LoopGap)
        CloseLoop(spline);
}

void Rope_G::AddSample(const Spline_K& spline, float parameter)
{
    constexpr float nearlyThere = 0.999f;

    RopeSample sample;
    sample.Parameter = parameter > nearlyThere ? 1 : parameter;
    sample.Position = sample.Rest = sample.Loaded = spline.PositionAtDistance(sample.Parameter);
    if (!GetSplineDirectionLocal(spline, sample.Parameter, sample.Tangent) && !sample.Tangent.NormalizeByMax())
        sample.Tangent = K_ForwardAxis;
    Samples.Add(sample);
    Bounds = Sphere::AddPoint(Bounds, sample.Rest);
}

/// Both ends point across the seam.
void Rope_G::CloseLoop(const Spline_K& spline)
{
    constexpr float nearSeam = 0.01f;

    ClosedLoop   = true;
    // From 1% before the seam to 1% after it, which is forwards along the rope. If the two places
    // coincide, the ends keep their tangents.
    Vec3f across = spline.PositionAtDistance(nearSeam) - spline.PositionAtDistance(1 - nearSeam);
    if (!across.NormalizeByMax())
        return;
    for (const int end : { 0, Samples.GetCount() - 1 })
        Samples[end].Tangent = across;
}

// ---- Places on it ----------------------------------------------------------------------------------------------

Vec4f Rope_G::GetWorldBounds() const
{
    return Node ? Sphere::Transform(Node->GetWorldMatrix(), Bounds) : Bounds;
}

RopePoint Rope_G::Interpolate(const Node_K& node, int sample, float share) const
{
    const RopeSample &from = Samples[sample], &to = Samples[sample + 1];
    RopePoint         point;
    point.Sample        = sample;
    point.Parameter     = K_Clamp(std::lerp(from.Parameter, to.Parameter, share), 0, 1);
    point.LocalPosition = Vec3f::Lerp(from.Position, to.Position, share);
    point.Position      = node.GetWorldMatrix().TransformPoint(point.LocalPosition);
    point.Direction     = node.GetWorldMatrix().TransformVector(Vec3f::Lerp(from.Tangent, to.Tangent, share));
    point.Direction.Normalize();
    return point;
}

bool Rope_G::GetPointAt(float parameter, RopePoint& point, float margin) const
{
    const Node_K* const node = Node.Get();
    // Written as a negated test so that a NaN is refused too.
    if (!(parameter >= 0 && parameter <= 1) || !node || Samples.IsEmpty())
        return false;
    // Squeezes the range about its middle: with a margin of 1 on a rope of length 10, 0 becomes
    // 0.05 and 1 becomes 0.95. A margin as long as the rope leaves only the middle.
    if (UseMargin && margin > 0 && !ClosedLoop)
        parameter = (margin < Length ? 1 - margin / Length : 0) * (parameter - 0.5f) + 0.5f;

    int sample = Samples.GetCount() - 2;
    while (sample > 0 && Samples[sample].Parameter > parameter)
        --sample;
    point = Interpolate(*node, sample, ShareOf(parameter, Samples[sample].Parameter, Samples[sample + 1].Parameter));
    return true;
}

float Rope_G::KeepOnRope(float parameter) const
{
    // 1.25 becomes 0.25, and -0.25 becomes 0.75; exactly 1 stays.
    if (ClosedLoop && (parameter < 0 || parameter > 1))
        parameter -= std::floor(parameter);
    if (BlockAtStart)
        parameter = K_MaxFloat(parameter, 0);
    return BlockAtEnd ? K_MinFloat(parameter, 1) : parameter;
}

bool Rope_G::ProjectPoint(const Vec3f& position, RopePoint& point, const Vec3f* seenFrom, float limit) const
{
    constexpr float noLimit = 1e10f;

    Node_K* const node = Node.Get();
    if (!node)
        return false;
    const Vec3f local = node->GetInvWorldMatrix().TransformPoint(position);
    float       best  = limit > 0 ? limit : noLimit;
    bool        found = false;
    for (int sample = 0; sample + 1 < Samples.GetCount(); ++sample) {
        const Vec3f start     = Samples[sample].Position;
        const Vec3f piece     = Samples[sample + 1].Position - start;
        // Where the perpendicular from the position meets the piece: 0 at its start, 1 at its end.
        // Outside that the piece is passed over, not clamped, so a position beyond an open end may
        // find nothing.
        const float share     = (local - start).DotProduct(piece) * K_InverseOrZero(piece.GetNorm2());
        const float distance2 = Vec3f::DistanceSq(start + piece * share, local);
        if (share < 0 || share > 1 || !(distance2 < best))
            continue;
        const RopePoint foot = Interpolate(*node, sample, share);
        // Comes before `best` is lowered, so that a hidden spot can't shut out a farther one that
        // is in view.
        if (seenFrom && TestCollisions && IsSceneryBetween(node->GetWorld(), *seenFrom, foot.Position))
            continue;
        point = foot;
        best  = distance2;
        found = true;
    }
    return found;
}

// ---- Sagging -----------------------------------------------------------------------------------------------------

void Rope_G::Load(const RopePoint& point, float loadFactor)
{
    for (RopeSpan& span : Spans) {
        if (point.Sample < span.First || point.Sample >= span.Last) {
            span.Target   = 0;
            span.IsLoaded = false;
        } else if (span.ChordLength > 0 && span.RestLength / span.ChordLength > TautRatio) {
            const float share = ShareOf(point.Parameter, Samples[span.First].Parameter, Samples[span.Last].Parameter);
            // Within 2% of a knot the shape and the target stay as they were. This also keeps the
            // share off 0 and 1, where ShapeUnderLoad would divide by zero.
            span.IsLoaded     = share > KnotShare && share < 1 - KnotShare;
            if (!span.IsLoaded)
                continue;
            ShapeUnderLoad(span, share);
            span.Target = (1 - Rigidity) * loadFactor;
        }
    }
}

void Rope_G::Unload()
{
    for (RopeSpan& span : Spans)
        span.Target = 0;
}

/// Two straight pieces that meet under the load. Where they meet lies on an ellipse around the two knots.
void Rope_G::ShapeUnderLoad(const RopeSpan& span, float share)
{
    const RopeSample &first = Samples[span.First], &last = Samples[span.Last];
    const Vec3f       chord = last.Rest - first.Rest;
    // Square to the chord, in the upright plane through it: on a sloping rope this isn't straight
    // down.
    const Vec3f       down  = K_UpAxis.Cross(chord).Cross(chord).Normalize();

    const float halfRest  = span.RestLength / 2;
    const float halfChord = span.ChordLength / 2;
    const float offCentre = span.ChordLength * std::abs(0.5f - share);
    // Load lets only slack spans through, so the root is of a positive number. A rest length of 10
    // and a chord of 8 give halves of 5 and 4, and a sag of 3 in the middle. At a quarter of the
    // way offCentre is 2, and the sag is 3 * sqrt(1 - 4 / 25), about 2.75, before Stretch.
    const float middleSag = std::sqrt(halfRest * halfRest - halfChord * halfChord);
    const float sag       = middleSag * std::sqrt(1 - offCentre * offCentre / (halfRest * halfRest)) * Stretch;
    // The knots are left out: they stay at rest, and the neighbouring span uses them too.
    for (int i = span.First + 1; i < span.Last; ++i) {
        const float at    = ShareOf(Samples[i].Parameter, first.Parameter, last.Parameter);
        const float depth = share > at ? sag * at / share : sag * (1 - at) / (1 - share);
        Samples[i].Loaded = first.Rest + chord * at + down * depth;
    }
}

void Rope_G::Swing(float dt)
{
    for (RopeSpan& span : Spans) {
        if (!span.IsLoaded && std::abs(span.Velocity) <= StillBelow && std::abs(span.Acceleration) <= StillBelow)
            continue;
        span.IsLoaded     = false;
        // The velocity is updated before the blend uses it, which keeps the swing steadier than
        // the other order. From rest, with the default settings, a target of 1 and a dt of 0.1
        // give an acceleration of 10, a velocity of 1 and a blend of 0.1.
        span.Acceleration = (span.Target - span.Blend) * Acceleration - Friction * span.Velocity;
        span.Velocity += dt * span.Acceleration;
        span.Blend += dt * span.Velocity;
        // Negated so that a NaN ends up here as well, and the span is put at its target.
        if (!(std::abs(span.Blend) < MostBlend)) {
            span.Blend    = span.Target;
            span.Velocity = span.Acceleration = 0;
        }
        for (int i = span.First + 1; i < span.Last; ++i)
            Samples[i].Position = Vec3f::Lerp(Samples[i].Rest, Samples[i].Loaded, span.Blend);
    }
}
