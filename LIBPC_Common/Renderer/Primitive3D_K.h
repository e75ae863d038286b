#pragma once

#include "LIBPC_Common/Renderer/RenderPrimitive.h"

#include <span>
#include <vector>

class Renderer_K;
class VertexBuffer_K;
struct Vertex3D;

/// The vertices of all loose triangles of a viewport, in a few large buffers.
class Primitive3D_K {
public:
    static constexpr int BufferVertices = 8192;  ///< also the most that one primitive may have

    void Init(Renderer_K& renderer) { Renderer = &renderer; }

    /// Copies the vertices and tells the primitive where they lie. False when the device has no room.
    bool Add(std::span<const Vertex3D> vertices, RenderPrimitive& primitive);

    /// Hands the vertices to the device: before they are drawn.
    void Close();
    /// The next viewport begins at the first buffer.
    void Restart();
    /// The renderer deletes the buffers with all its others.
    void Shutdown() { *this = {}; }

private:
    Renderer_K*                  Renderer = nullptr;
    std::vector<VertexBuffer_K*> Buffers;
    int                          Current = -1;
    int                          Used    = BufferVertices;
    Vertex3D*                    Locked  = nullptr;
};
