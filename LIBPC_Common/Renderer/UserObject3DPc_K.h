#pragma once

#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "Rendering/UserObject3D_K.h"

#include <array>
#include <cstdint>
#include <vector>

class VertexBuffer_K;
struct Vertex3D;

/// The queue on the graphics device. Its buffers take turns, so that none is written while its last frame is still drawn.
class UserObject3DPc_K final : public UserObject3D_K {
public:
    static constexpr int BufferVertices = 512;

    UserObject3DPc_K()                                   = default;
    UserObject3DPc_K(const UserObject3DPc_K&)            = delete;
    UserObject3DPc_K& operator=(const UserObject3DPc_K&) = delete;
    ~UserObject3DPc_K() override;

    void Init(Material_K* material) override;
    bool Begin(int triangles, int flags, float depth) override;
    void SetVertex(int index) override;
    void NextVertex() override;
    void SetPosition(float x, float y, float z) override;
    void SetUV(float u, float v) override;
    void SetFog(float fog) override;
    void SetColor(float r, float g, float b, float a) override;
    void Flush() override;

private:
    struct Strip {
        float           Depth;
        uint16_t        Flags;
        Material_K*     Material;
        RenderPrimitive Primitive;
    };
    struct Half {
        std::vector<VertexBuffer_K*> Buffers;  ///< the renderer's
        std::vector<Strip>           Strips;
    };

    bool      LockNext();
    void      Unlock();
    Vertex3D& Current();

    Material_K*         Material     = nullptr;
    uint16_t            DefaultFlags = 0;
    std::array<Half, 2> Halves;
    int                 Frame  = 0;   ///< the half that is written
    int                 Buffer = -1;  ///< the one that is locked
    Vertex3D*           Locked = nullptr;
    int                 Used   = 0;                      ///< vertices of the locked buffer
    int                 First = 0, End = 0, Cursor = 0;  ///< of the strip, in the locked buffer
};
