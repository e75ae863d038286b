#pragma once

class Material_K;

/// Triangle strips that code without a stored object builds anew each frame, vertex by vertex:
///
///     queue.Init(material);
///     queue.Begin(triangles, 0, depth);
///     for (...) { queue.SetPosition(x, y, z); queue.SetColor(1, 1, 1, 1); queue.NextVertex(); }
///
/// Whoever owns the queue draws it with Flush.
class UserObject3D_K {
public:
    virtual ~UserObject3D_K() = default;

    /// The following strips are made of it; null means the default material.
    virtual void Init(Material_K* material) = 0;
    /// A strip of at most 510 triangles. Flags of 0 take the material's own way of drawing: 1 tests the depth,
    /// 2 writes it, 4 writes colours, 8 blends. False when the device has no room.
    virtual bool Begin(int triangles, int flags, float depth) = 0;

    virtual void SetVertex(int index)                         = 0;
    virtual void NextVertex()                                 = 0;
    virtual void SetPosition(float x, float y, float z)       = 0;
    virtual void SetUV(float u, float v)                      = 0;
    virtual void SetFog(float fog)                            = 0;
    virtual void SetColor(float r, float g, float b, float a) = 0;

    virtual void Flush() = 0;
};
