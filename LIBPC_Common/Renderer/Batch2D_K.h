#pragma once

#include "Base/Maths_K.h"

#include <cstdint>
#include <span>
#include <vector>

class D3D_Renderer_K;
class Material_K;

/// A point of the screen.
struct Vertex2D {
    float    X, Y;   ///< pixels
    float    Z, W;   ///< depth in the buffer times the distance; the distance
    uint32_t Color;  ///< bytes B, G, R, A
    float    U = 0, V = 0;
};
static_assert(sizeof(Vertex2D) == 28);

uint32_t PackColor(const Vec4f& color);

/// Screen-space strips, drawn together when their viewport is flushed: neighbours with the same material and state
/// become one strip.
///
///     0 2 . 2 4 . 4 6     the doubled points span triangles without area
///     1 3 3 . . 4 5 7
class Batch2D_K {
public:
    explicit Batch2D_K(D3D_Renderer_K& renderer) : Renderer(renderer) {}

    /// Material null: none.
    void AddStrip(std::span<const Vertex2D> strip, Material_K* material, bool isBlended);
    void Flush();

    /// Draw calls that wait.
    int GetCount() const { return static_cast<int>(Batches.size()); }

private:
    struct Batch {
        Material_K* Material;
        uint16_t    Flags;
        int         First;
        int         Count;
    };

    D3D_Renderer_K&       Renderer;
    std::vector<Vertex2D> Vertices;
    std::vector<Batch>    Batches;
};
