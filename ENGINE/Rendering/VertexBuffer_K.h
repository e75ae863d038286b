#pragma once

#include "Base/Memory_K.h"

#include <cstddef>

/// Vertices that are drawn again and again. Made and deleted by the renderer only:
///
///     VertexBuffer_K* buffer = gData.MainRdr->CreateVertexBuffer(bytes);
///     if (buffer) {   // null when the device has no room: then nothing is drawn
///         std::memcpy(buffer->Lock(), vertices, bytes);
///         buffer->Unlock();
///     }
class VertexBuffer_K : public EngineAllocated {
public:
    virtual ~VertexBuffer_K() = default;

    /// The bytes from an offset on, with what they held before. A size of 0 means all the rest.
    virtual std::byte* Lock(size_t offset = 0, size_t size = 0) = 0;
    virtual void       Unlock() {}
    /// Frees the storage and leaves an empty buffer, which still must be deleted.
    virtual void Release() = 0;
};

/// 16-bit indices into the vertices of a vertex buffer.
class IndexBuffer_K : public EngineAllocated {
public:
    virtual ~IndexBuffer_K() = default;

    virtual std::byte* Lock(size_t offset = 0, size_t size = 0) = 0;
    virtual void       Unlock() {}
    virtual void       Release() = 0;
};

/// A buffer in ordinary memory, for a renderer without a device.
template <class Interface>
class MemoryBuffer_K final : public Interface {
public:
    explicit MemoryBuffer_K(size_t size) : Bytes(static_cast<std::byte*>(K_Alloc(size))) {}
    ~MemoryBuffer_K() override { MemoryBuffer_K::Release(); }

    std::byte* Lock(size_t offset, size_t) override { return Bytes + offset; }
    void       Release() override
    {
        K_Free(Bytes);
        Bytes = nullptr;
    }

private:
    std::byte* Bytes;
};

using BaseVertexBuffer_K = MemoryBuffer_K<VertexBuffer_K>;
using BaseIndexBuffer_K  = MemoryBuffer_K<IndexBuffer_K>;
