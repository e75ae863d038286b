#pragma once

// What every level's builder needs for things that only stand there: materials, shadows, lamps and small motions.

#include "Craft/Level.h"
#include "Writer/Light.h"
#include "Writer/Material.h"

// ---- Materials ----

/// With its picture, named like it with "_PICTURE"; with a relief, unless that is 0, bright parts stand out.
void AddPainted(Bundle& bundle, const std::string& name, writer::Bitmap picture, writer::Material material = {}, float relief = 0);
/// For plants: seen from both sides, and stops nobody.
writer::Material Cutout();
/// For beams of light: adds its picture, so bright, to what lies behind it.
writer::Material Shine(const Vec3f& brightness);

// ---- Shapes ----

Shape Unsolid(Shape shape);
/// Two upright pictures that cross on the origin, as bright from all sides as the ground.
void AddPlant(Shape& bed, float width, float height);
/// The same, but pictures that lean outwards: who looks down on them sees them, too.
void AddTuft(Shape& bed, float width, float height);

// Glass with a light behind it: bright in its middle, amber towards its rims.

/// Around a flame; it stands like a `Shape::Cylinder`.
void AddLampGlass(Shape& lamp, float bottomRadius, float topRadius, float height);
/// Upright, from the lower right corner to the upper left one, and seen from ahead of it (-z).
void AddLitPane(Shape& window, const Vec3f& min, const Vec3f& max);

/// A plate: its rim rises to that height around a well, and leaves it in the shade.
void AddDish(Shape& shape, float radius, float height, const Vec3f& color);

/// Round, and wet: it glistens from every side.
void AddSlime(Shape& shape, const Vec3f& centre, float radius);

// ---- Placing them ----

/// What was modelled in the spot's own space, with its node in its middle. Nothing, if it is empty.
void BuildInPlace(Spot in, Shape shape);
/// For PutWithShadow. Only a closed shape casts one.
void AddWithShadow(Bundle& bundle, const std::string& name, const Shape& shape, const Shape& caster);
Spot PutWithShadow(Spot in, const std::string& name, const Vec3f& place, float heading = 0);
/// Both, for what stands only here and casts its own.
Spot BuildWithShadow(Spot in, const Shape& shape, const Vec3f& place, float heading = 0);
/// The same for a round thing: see MakeCaster.
Spot BuildRoundWithShadow(Spot in, const Shape& shape, const Vec3f& place, float heading = 0);

/// Three lamps at most light one mesh.
Spot PutLight(Spot in, const Vec3f& place, const writer::Omni& light);
/// The same of a fire, which flickers and crackles.
Spot PutFirelight(Spot in, const Vec3f& place, const writer::Omni& light);

/// To and fro around an axis, so many radians to each side; late by that share of the period.
writer::AnimFrame Sway(const Vec3f& axis, float reach, float period, float late = 0);
