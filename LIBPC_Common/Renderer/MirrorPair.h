#pragma once

#include "Kernel/Globals_K.h"
#include "Rendering/Mat4x4Buffer_K.h"

#include <cstdint>

/// Node data that can be drawn a second time, mirrored in a plane. Holds the mirror and the mirrored place of the node
/// in the matrix buffer, from the first time on.
class MirrorPair {
public:
    MirrorPair()                             = default;
    MirrorPair(const MirrorPair&)            = delete;
    MirrorPair& operator=(const MirrorPair&) = delete;
    virtual ~MirrorPair()
    {
        if (HasReflection() && gData.MatrixBuffer)
            gData.MatrixBuffer->FreeSlot(Slot);
    }

    void SetReflectionMatrices(const Mat4x4& mirror, const Mat4x4& mirroredWorld)
    {
        if (!HasReflection())
            Slot = gData.MatrixBuffer->NewSlot();
        gData.MatrixBuffer->GetMatrix(Slot, 0) = mirror;
        gData.MatrixBuffer->GetMatrix(Slot, 1) = mirroredWorld;
    }
    bool          HasReflection() const { return Slot != NoSlot; }
    const Mat4x4& GetReflectionMatrix() const { return gData.MatrixBuffer->GetMatrix(Slot, 0); }
    const Mat4x4& GetReflectedWorldMatrix() const { return gData.MatrixBuffer->GetMatrix(Slot, 1); }

private:
    static constexpr uint32_t NoSlot = ~0u;
    uint32_t                  Slot   = NoSlot;
};
