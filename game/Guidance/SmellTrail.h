#pragma once

#include "Scene/Geometry/Spline_K.h"

#include <optional>

class World_K;

/// The way that a smell takes through a level, and its picture: four waving ribbons in a glow.
class SmellTrail {
public:
    /// Without a navigation graph, or without a way, it stays as it is.
    void  BuildPath(World_K& world, const Vec3f& from, const Vec3f& to);
    void  Clear() { Curve.reset(); }
    float GetLength() const { return Curve ? Curve->GetLength() : 0; }
    Vec3f GetPoint(float share) const { return Curve->PositionAtDistance(share); }  ///< of one that has a length
    /// One unit further along than the point that is nearest to the position; without a length, the position itself.
    Vec3f PointAhead(const Vec3f& position) const;

    /// How it is seen in one frame.
    struct View {
        Mat4x4 ToView;
        Vec3f  Player;        ///< in the world; the trail is finest near him
        float  Strength = 0;  ///< 0 to 1
        float  Time     = 0;  ///< seconds, for its waves
    };
    void Draw(const View& view) const;

private:
    std::optional<Spline_K> Curve;  ///< in the world
};
