#pragma once

#include "Writer/Bitmap.h"

#include <functional>

/// Asks for the colour of each pixel of a square, by its place from 0 to 1.
writer::Bitmap PaintPicture(int size, const std::function<Vec3f(float u, float v)>& color);

/// Among rounded stones, so many along each side: how far the nearest joint is, and the stone's own random value.
std::pair<float, float> FindStone(float u, float v, int columns, int rows, uint32_t seed);

/// Scatters oval spots with sharp edges, up to so many pixels to each side, that darken a picture (light below 1) or brighten it.
/// Seeds less than a hundred apart put them in the same places.
void Speckle(writer::Bitmap& picture, int count, const Vec2f& radii, float light, uint32_t seed);
/// Pits and pale grains, the largest of so many pixels to each side.
void SpeckleStone(writer::Bitmap& picture, float largest);
/// Blades of grass that lie all ways, up to so many pixels long, each from its dark root to its tip.
void GrowBlades(writer::Bitmap& turf, int blades, float length, const Vec3f& root, const Vec3f& tip, uint32_t seed);
/// The face of a stone with that random value: each has its hue, is mottled, and has some lichen.
Vec3f StoneAt(float u, float v, float value);

// The pictures of the sample game, painted by code. Each one continues at its edges.

writer::Bitmap PaintGrass();
writer::Bitmap PaintBricks();
writer::Bitmap PaintPlanks();
writer::Bitmap PaintTimber();  ///< grain without joints, for posts and beams
writer::Bitmap PaintStone();
writer::Bitmap PaintGrit();     ///< weathered rock with some lichen, pale
writer::Bitmap PaintFur();      ///< short hair, pale
writer::Bitmap PaintPlumage();  ///< short feathers, pale
writer::Bitmap PaintHide();     ///< wet skin with fine grains, pale, in patches
writer::Bitmap PaintCloth();    ///< woven in checks, pale
writer::Bitmap PaintLeaves();
writer::Bitmap PaintTiles();  ///< of a roof
writer::Bitmap PaintWater();
writer::Bitmap PaintPlaster();
writer::Bitmap PaintMetal();
writer::Bitmap PaintDark();  ///< glass without a light behind it

writer::Bitmap PaintTuft();  ///< of grass; stands on its lower edge, as the flowers do
writer::Bitmap PaintFlower();
writer::Bitmap PaintNettle();
writer::Bitmap PaintReed();
writer::Bitmap PaintRose();       ///< seen from above, and white: its tint colours it
writer::Bitmap PaintSprig();      ///< some leaves of a tree
writer::Bitmap PaintEarth();      ///< a trodden path from left to right
writer::Bitmap PaintFootShade();  ///< of somebody who stands on it
writer::Bitmap PaintBirdShade();  ///< in flight from left to right
writer::Bitmap PaintMud();        ///< carried from left to right, where it runs out in tongues

// For effects. White: their materials colour them.
writer::Bitmap PaintPuff();  ///< of smoke
writer::Bitmap PaintSpark();
writer::Bitmap PaintGlare();
writer::Bitmap PaintRing();
writer::Bitmap PaintChip();  ///< of wood or clay
writer::Bitmap PaintLeaf();
writer::Bitmap PaintStar();
writer::Bitmap PaintSnore();  ///< a Z

writer::Bitmap PaintFootprint();  ///< toes at the top

struct Sky {
    Vec3f Horizon{ 0.80f, 0.84f, 0.84f };
    Vec3f Zenith{ 0.28f, 0.48f, 0.74f };
    Vec3f Clouds{ 0.98f, 0.95f, 0.90f };
    Vec3f Glow{ 1.0f, 0.82f, 0.55f };  ///< of the sun or the moon
    Vec3f Ground{ 0.42f, 0.46f, 0.36f };
};

/// One face of the box around the world: below, above, then the sides -x, -z, +z, +x.
writer::Bitmap PaintSky(int face, const Vec3f& towardsSun, const Sky& sky = {});

/// What shiny things reflect: by the direction's x from left to right, by its height downwards.
writer::Bitmap PaintSurroundings(const Vec3f& towardsSun);

/// A normal map from how bright a picture is.
writer::Bitmap RaiseRelief(const writer::Bitmap& picture, float depth);
