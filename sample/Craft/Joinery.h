#pragma once

#include "Craft/Level.h"
#include "Vocabulary/Grounds.h"

/// What something is made of.
struct Stuff {
    const char* Material;
    float       Repeat;  ///< units that its picture covers
    FloorKind   Floor    = FloorKind::Plain;
    float       Bearable = 10;  ///< light that it comes near to, and never passes: a pale picture would burn out
};

/// Builds a room whose light is painted on. What is seen is finely divided and stops nobody; what is solid is plain and
/// unseen, and throws the shade.
class Joinery {
public:
    static constexpr float UsualCell = 0.2f;  ///< between the points at which the light is painted

    using Light = std::function<Vec3f(const Vec3f& place, const Vec3f& normal)>;

    /// For things to be seen, untinted and at the origin.
    Shape& Trim(const Stuff& stuff);
    /// Seen from the side of `across` x `down`.
    void Panel(const Stuff& stuff, const Vec3f& corner, const Vec3f& across, const Vec3f& down, float cell = UsualCell);
    /// For unseen things to run into that throw no shade.
    Shape& Hull(const Stuff& stuff);
    void   Obstacle(const Stuff& stuff, const Vec3f& min, const Vec3f& max);
    /// Seen and solid; its edges are rounded by that radius.
    void Block(const Stuff& stuff, const Vec3f& min, const Vec3f& max, float rounding = 0);

    /// What is built meanwhile is one thing by itself. It may be small enough to fade, and lets the eye in.
    void Apart(const std::function<void()>& build);

    /// Of what is built apart: the eye doesn't get into it, nor so near that it would bar half the picture.
    void KeepEyeOut(const Vec3f& min, const Vec3f& max);

    /// How much of the room a surface sees: 0 in a crack, 1 in the open.
    float GetOpenness(const Vec3f& place, const Vec3f& normal) const;
    bool  IsBlocked(const Vec3f& from, const Vec3f& to) const;

    void Finish(Level& level, const Light& light);
    /// In place of that, for what comes and goes: one thing that nobody runs into.
    Shape Take(const Light& light);

private:
    void Paint(Shape& shape, const Light& light);

    std::deque<Shape>            Seen;
    bool                         IsApart = false;
    std::map<std::string, float> Bearable;  ///< by material
    std::map<FloorKind, Shape>   Hulls;
    std::vector<writer::Bounds>  Obstacles;
};
