#pragma once

#include "Craft/Shape.h"
#include "Writer/Surface.h"

// What stands in the yard. Ground, path, shore and meadow lie where they belong; the others stand on the origin.

Shape MakeGround();  ///< needs FAR_HILLS
Shape MakePath();
Shape MakeMeadow();
bool  IsOnLawn(float x, float z);  ///< where nothing else stands or lies
Shape MakeHouse();
Shape MakeBarn();  ///< its door is at the origin, and it reaches along z
Shape MakeWoodPile();
Shape MakeRails(const Vec3f& from, const Vec3f& to);  ///< of a fence, with a post at either end
Shape MakeBucket();
Shape MakeLamp();
Shape MakeRaft();
Shape MakeSwingFrame();
Shape MakeSwing();     ///< hangs from the origin
Shape MakeGateWing();  ///< turns around the y axis; closed it reaches along x

writer::Surface    MakeWater();  ///< of the pond
std::vector<Shape> MakeShore();  ///< wet stones around it, by twos: they fade before who is behind them
