#pragma once

// What the kitchen's games cook with.

#include "Craft/Bundle.h"
#include "Craft/Sticker.h"

inline constexpr int FoodCount = 10;

/// Carrot, tomato, mushroom, cabbage, onion, egg, cheese, sausage, fish or loaf: about 0.12 long, lying on the origin.
Shape   MakeFood(int food);
Sticker PaintFood(int food);

inline constexpr int FruitCount = 6;

/// Bilberries, pear, lemon, plum, cherries or orange, as large as the rest.
Shape MakeFruit(int fruit);
Vec3f GetJuiceColor(int fruit);
/// A glass of its juice, with a slice on the rim.
Sticker PaintJuice(int fruit);
/// Cut to so many radians. It lies along x, its point on the origin, with a rind and holes.
Shape MakeCheese(float angle, float radius, float height);

/// A shape to be modelled in plain colours. It stops nobody.
Shape Painted(const Vec3f& color);
/// Scaled and turned about the origin, then moved.
Shape Placed(Shape shape, const Vec3f& place, float scale = 1, const Quat& turn = {});
/// A painted shape goes with a bone, as a part that can be hidden by its name.
void AddPart(Figure& figure, const std::string& name, const Shape& shape, const std::string& bone);
