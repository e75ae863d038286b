/*
 * Packs the vertices of many primitives one after another into shared buffers. Add keeps the
 * current buffer locked between calls and moves on when it is full; Close must unlock it before
 * drawing. Restart goes back to the first buffer and reuses those already created.
 */
#include "LIBPC_Common/Renderer/Primitive3D_K.h"

#include "Base/Assert_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/VertexBuffer_K.h"

#include <algorithm>

bool Primitive3D_K::Add(std::span<const Vertex3D> vertices, RenderPrimitive& primitive)
{
    const int count = static_cast<int>(vertices.size());
    K_Assert(count <= BufferVertices, "NbVert<=DRAW3D_VTXBUFFER_NB", "Draw3D_K define DRAW3D_VTXBUFFER_NB");
    // A primitive is never split: with 8190 vertices used, four more go to the next buffer and the
    // last two places stay empty.
    if (!Locked || Used + count > BufferVertices) {
        Close();
        if (Current + 1 == static_cast<int>(Buffers.size()))
            Buffers.push_back(Renderer->CreateVertexBuffer(BufferVertices * sizeof(Vertex3D)));
        ++Current;
        Used   = 0;
        Locked = Buffers[Current] ? reinterpret_cast<Vertex3D*>(Buffers[Current]->Lock()) : nullptr;
        if (!Locked)
            return false;
    }
    std::copy(vertices.begin(), vertices.end(), Locked + Used);
    primitive.Vertices    = Buffers[Current];
    primitive.StartVertex = static_cast<uint16_t>(Used);
    primitive.Stride      = sizeof(Vertex3D);
    Used += count;
    return true;
}

void Primitive3D_K::Close()
{
    if (Locked)
        Buffers[Current]->Unlock();
    Locked = nullptr;
    // Marks the buffer as full, so that the next vertices start another one instead of overwriting
    // what was handed over.
    Used   = BufferVertices;
}

void Primitive3D_K::Restart()
{
    Close();
    Current = -1;
}
