/*
 * The overlap tests compare squared distances and so need no root, while the ray test works out a
 * travel and leaves the decision to ShapeHit_K::Accepts. The bounding spheres rest on two helpers:
 * Merge grows one sphere around another, and Around gives a chosen centre the radius of its
 * farthest point. FromPoints and FitToPoints differ in how they choose that centre. Nothing is
 * kept between calls.
 */
#include "Collision/Sphere.h"

#include "Collision/ColBox_K.h"
#include "Collision/ShapeHit_K.h"

#include <algorithm>
#include <array>
#include <random>
#include <vector>

namespace Sphere {

bool Intersects(const Vec4f& a, const Vec4f& b)
{
    const float reach = a.w + b.w;
    return Vec3f::DistanceSq(a.ToVec3(), b.ToVec3()) < reach * reach;
}

bool IntersectsBox(const Vec4f& sphere, const ColBox_K& box)
{
    return box.GetOutsideOffset(sphere.ToVec3()).GetNorm2() <= sphere.w * sphere.w;
}

bool IntersectsSegment(const Segment& segment, const Vec4f& sphere)
{
    const Vec3f centre = sphere.ToVec3();
    // Clamping turns a nearest point beyond an end into that end: 12 along a segment of length 10
    // becomes 10. The direction must be a unit vector for this to be a distance.
    const float along  = K_Clamp(segment.Direction.DotProduct(centre - segment.Origin), 0.0f, segment.Length);
    return Vec3f::DistanceSq(segment.Origin.AddScaled(along, segment.Direction), centre) <= sphere.w * sphere.w;
}

bool IntersectRay(const Segment& ray, const Vec4f& sphere, ShapeHit_K& hit)
{
    const Vec3f centre  = sphere.ToVec3();
    const float nearest = ray.Direction.DotProduct(centre - ray.Origin);
    const float gap2    = Vec3f::DistanceSq(ray.Origin.AddScaled(nearest, ray.Direction), centre);
    // Half the chord comes off the travel to the nearest point: with the centre 10 ahead, a radius
    // of 5 and a gap of 3, the ray enters at 10 - 4 = 6. A start inside gives a negative travel,
    // which Accepts refuses like the NaN.
    const float travel  = nearest - std::sqrt(sphere.w * sphere.w - gap2);  // NaN when the ray passes by
    if (!hit.Accepts(travel, ray.Length))
        return false;
    const Vec3f point = ray.Origin.AddScaled(travel, ray.Direction);
    return hit.Take(travel, point, (point - centre).Normalize());
}

Vec4f Transform(const Mat4x4& matrix, const Vec4f& sphere)
{
    const Vec3f centre = matrix.TransformPoint(sphere.ToVec3());
    // Row 0 alone gives the scale; a matrix that stretches another axis more would leave the
    // radius too small.
    return { centre.x, centre.y, centre.z, sphere.w * matrix.GetRow(0).GetNorm() };
}

Vec4f Merge(const Vec4f& a, const Vec4f& b)
{
    const Vec3f between  = b.ToVec3() - a.ToVec3();
    const float distance = between.GetNorm();
    if (distance + b.w <= a.w)
        return a;
    if (distance + a.w <= b.w)
        return b;
    const float radius = (distance + a.w + b.w) * 0.5f;
    // The new sphere spans both far sides: radii 1 and 2 at a distance of 5 give radius 4, centred
    // 3 / 5 of the way from a to b. The distance can't be zero here, as one sphere would then hold
    // the other and have been returned above.
    const Vec3f centre = a.ToVec3().AddScaled((radius - a.w) / distance, between);
    return { centre.x, centre.y, centre.z, radius };
}

Vec4f AddPoint(const Vec4f& sphere, const Vec3f& point)
{
    return Merge(sphere, { point.x, point.y, point.z, 0.0f });
}

namespace {

Vec4f Around(const Vec3f& centre, std::span<const Vec3f> points)
{
    float radius2 = 0.0f;
    for (const Vec3f& point : points)
        radius2 = std::max(radius2, Vec3f::DistanceSq(centre, point));
    return { centre.x, centre.y, centre.z, std::sqrt(radius2) };
}

}  // namespace

Vec4f FromPoints(std::span<const Vec3f> points)
{
    if (points.empty())
        return {};
    Vec3f low = points[0], high = points[0];
    for (const Vec3f& point : points) {
        low  = Vec3f::Min(low, point);
        high = Vec3f::Max(high, point);
    }
    return Around((low + high) * 0.5f, points);
}

Vec4f FromSegments(std::span<const Segment> segments)
{
    std::vector<Vec3f> ends;
    for (const Segment& segment : segments) {
        ends.push_back(segment.Origin);
        ends.push_back(segment.GetEnd());
    }
    return FromPoints(ends);
}

Vec4f FitToPoints(std::span<const Vec3f> points)
{
    // The centre is a weighted mean of the points. Candidates are lists of weights that breed: the smaller
    // the sphere, the likelier its weights are passed on.
    constexpr int   population = 32, generations = 32, parents = 8;
    constexpr float mutation = 4095.0f / 32767.0f;
    if (points.empty())
        return {};

    struct Candidate {
        std::vector<float> Weights;
        Vec4f              Sphere;
    };
    std::minstd_rand random;  // starts the same each time: the same points give the same sphere
    const auto       draw = [&] { return std::uniform_real_distribution<float>()(random); };

    std::array<Candidate, population> candidates;
    for (Candidate& candidate : candidates) {
        candidate.Weights.assign(points.size(), 1.0f);
        // The first candidate keeps equal weights, which is the plain mean of the points; the
        // others start at random.
        if (&candidate != &candidates[0])
            std::generate(candidate.Weights.begin(), candidate.Weights.end(), draw);
    }

    Vec4f best{ 0, 0, 0, 1e5f };
    for (int generation = 0; generation < generations; ++generation) {
        for (Candidate& candidate : candidates) {
            Vec3f sum;
            float total = 0.0f;
            for (size_t i = 0; i < points.size(); ++i) {
                sum += points[i] * candidate.Weights[i];
                total += candidate.Weights[i];
            }
            candidate.Sphere = Around(sum / (total == 0.0f ? 1.0f : total), points);
        }
        std::ranges::stable_sort(candidates, {}, [](const Candidate& candidate) { return candidate.Sphere.w; });
        // The children replace all candidates, parents included, so the best sphere is kept apart
        // or a later generation could lose it.
        if (candidates[0].Sphere.w < best.w)
            best = candidates[0].Sphere;

        std::array<Candidate, population> children;
        for (Candidate& child : children) {
            const int  first  = static_cast<int>(draw() * parents);
            // The added 1 keeps the second parent apart from the first: first 5 and a draw of 3
            // give (5 + 1 + 3) % 8 = 1. Both come from the front of the sorted list, where the
            // smallest spheres are.
            const int  second = (first + 1 + static_cast<int>(draw() * (parents - 1))) % parents;
            const auto cut    = static_cast<size_t>(draw() * static_cast<float>(points.size()));
            child.Weights     = candidates[first].Weights;
            std::copy(candidates[second].Weights.begin() + cut, candidates[second].Weights.end(), child.Weights.begin() + cut);
            for (float& weight : child.Weights)
                if (draw() < mutation)
                    weight = draw();
        }
        candidates = std::move(children);
    }
    return best;
}

}  // namespace Sphere
