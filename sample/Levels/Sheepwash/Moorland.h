#pragma once

// What the moor is made of, by day and in a dream: land, heather, rocks, walls and mist.

#include "Craft/Level.h"

using Outline = std::vector<Vec3f>;

/// MOOR, DRY_STONE, HEATHER and BENTS. All are pale, and take their colours from tints.
void                   AddMoorMaterials(Level& level);
void                   AddMoorPlants(Level& level);                                          ///< only the last two
inline constexpr Vec3f HeatherColor{ 0.62f, 0.4f, 0.66f }, BentsColor{ 0.6f, 0.64f, 0.3f };  ///< by day
inline constexpr Vec3f GorseColor{ 0.95f, 0.78f, 0.2f };                                     ///< it is made of HEATHER, too
inline constexpr float TurfRepeat = 0.6f;                                                    ///< units that a picture of MOOR covers

/// Seen from above; below 0 inside.
float DistanceOutside(const Outline& outline, float x, float z);

struct Land {
    /// Up to there, lines of the mesh are so far apart.
    struct Band {
        float End, Spacing;
    };
    using Paint = std::function<Vec3f(float x, float z)>;

    Vec3f On(float x, float z) const { return { x, Height(x, z), z }; }

    Shape::Height     Height;
    Paint             Color;
    std::vector<Band> AlongX, AlongZ;  ///< the first one only tells where it begins

    /// Far land that is covered by one picture.
    struct Backdrop {
        std::string                           Material{};
        writer::Bounds                        Room{};  ///< of the picture, seen from above
        std::function<bool(float x, float z)> Covers = [](float, float) { return false; };
    };
    Backdrop Far{};
};
/// Of what is drawn: lines of the mesh may lie far apart.
Shape::Height GetHeightOfMesh(const Land& land);
/// Turf, and bare rock where it is steep.
void PutLand(Spot in, const Land& land);

struct Sowing {
    std::string    Material;
    Vec3f          Color;
    float          Size;
    float          PerSquare;  ///< plants on a unit square, where they are thickest
    Shape::Height  Thickness;  ///< 0 to 1
    writer::Bounds Field;
};
void Sow(Spot in, const Land& land, const Sowing& sowing);

/// Slabs of gritstone on each other, with a flat top. Its node is up there.
Spot PutTor(Spot in, const Vec3f& foot, const Vec3f& size);

struct DryStoneWall {
    static constexpr float Top      = 0.65f;  ///< where one would stand on it; nobody jumps up there from its foot
    static constexpr float HalfFoot = 0.09f;  ///< half its thickness there
};
/// From corner to corner, over the land.
void PutDryStoneWall(Spot in, const Land& land, const Outline& corners);
/// Soil, heather, gorse and fallen stones lie against the walls from corner to corner and back to the first, and keep him off: to the right
/// of who goes along them. Some may be bare.
void PutWallFeet(Spot in, const Land& land, const Outline& corners, const std::function<bool(const Vec3f& from, const Vec3f& to)>& isBare);
/// The same around a rock, which may be bare towards the lower z or the higher one.
void PutFeetAround(Spot in, const Land& land, const Vec3f& middle, const Vec2f& size, bool isBareBefore, bool isBareBehind);
/// Around a place. Wisps that reach down to water end there in a straight line: over it they must be smaller than they are high.
void PutMist(Spot in, const Vec3f& place, float radius, const Vec3f& color, float size = 1.3f);
/// Of a whole sheep, lying along z: more cloud than beast.
Shape MakeFleece();
