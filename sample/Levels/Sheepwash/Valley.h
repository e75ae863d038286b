#pragma once

#include "Levels/Sheepwash/Moorland.h"
#include "Pieces/Beck.h"

/// A beck that runs along x in even bends, and the bed that the land makes for it.
struct Valley {
    static constexpr float BendLength = 14;

    float MiddleAt(float x) const;  ///< its z
    /// From its middle; beyond its ends, as if from a bank.
    float    DistanceTo(float x, float z) const;
    BeckLine GetLine() const;
    /// Around its water and its banks.
    Outline GetOutline() const;
    /// The height of land that would be so high without it.
    float Carve(float x, float z, float height) const;
    /// Stones and tall plants along the water's edge, which stop nobody. They leave room for a jetty on its left, so far down.
    void DressBanks(Spot in, const std::string& plants, const Vec3f& color, float jetty = -1) const;

    float From, To;  ///< x
    float Z;
    float Swing;  ///< how far each bend leads from that
};
