#pragma once

#include "Base/Maths_K.h"

class Creatures_G;
class LodMove_K;

/// The camera stick and its button, in one frame.
struct CameraPadLook {
    float X        = 0;
    float Y        = 0;
    bool  Recentre = false;  ///< was pressed

    bool IsActive() const { return X != 0 || Y != 0; }
};

/// Nobody but a player has a pad.
CameraPadLook ReadPadLook(const LodMove_K* followed);
/// Radians in this frame: aside, and up.
Vec2f GetMouseTurn(const Creatures_G* followed);
