#pragma once

#include "Rendering/Material_K.h"

#include <array>

class VertexBuffer_K;

/// The waves of a water material: a tile of 8 by 8 places that repeats without a seam, computed anew once a frame.
/// Height, speed and steepness come from the material.
class WaterHeightMap_K : public MaterialUser_K {
public:
    static constexpr int Side = 9;  ///< samples across; the last ones repeat the first

    /// As the renderer reads it.
    struct Sample {
        Vec3f Normal;
        float Height = 0;
    };

    WaterHeightMap_K();
    ~WaterHeightMap_K() override;

    void Update(const Material_K& material) override;
    /// Row by row; null when the renderer had no room for it.
    VertexBuffer_K* GetCurrentBuffer() const { return Buffers[Current]; }

private:
    std::array<VertexBuffer_K*, 2> Buffers;  ///< one is drawn while the other is written
    int                            Current   = 0;
    uint32_t                       LastFrame = ~0u;
};

/// Height of the waves over a column and a row, for an amplitude of 1.
float K_WaterWave(float x, float z, float phase);
