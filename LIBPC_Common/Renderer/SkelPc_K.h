#pragma once

#include "Animation/Skel_K.h"
#include "LIBPC_Common/Renderer/MirrorPair.h"

/// A skeleton with the matrices that take a skin's points from where they were made to where the bones are now.
class SkelPc_K final : public Skel_K, public MirrorPair {
public:
    /// As shaders want them: columns of the matrix, and of the turn for normals.
    struct BoneMove {
        std::array<Vec4f, 3> Point{ { { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 } } };
        std::array<Vec4f, 3> Normal{ { { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 } } };
    };

    /// Brings the matrices up to date and tells the renderer where the node stands.
    void Draw(DrawContext_K& context) override;

    /// Of a bone by its index. One that the skeleton lacks leaves points where they are.
    const BoneMove& GetBoneMove(int bone) const { return bone >= 0 && bone < Palette.GetCount() ? Palette[bone] : Unmoved; }

private:
    void UpdatePalette();

    DynArray_K<BoneMove> Palette;
    BoneMove             Unmoved;
    uint32_t             LastFrame = ~0u;  ///< in which they were computed
};
