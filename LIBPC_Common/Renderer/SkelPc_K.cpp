/*
 * Gives each bone a matrix pair that carries skin points and normals from the original pose to the
 * current one, at most one computation a frame while the bone count stays the same.
 */
#include "LIBPC_Common/Renderer/SkelPc_K.h"

#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "Rendering/DrawContext_K.h"

namespace {

Vec4f GetColumn(const Mat4x4& matrix, int column)
{
    return { matrix.m[0][column], matrix.m[1][column], matrix.m[2][column], matrix.m[3][column] };
}

}  // namespace

void SkelPc_K::Draw(DrawContext_K& context)
{
    UpdatePalette();
    if (D3D_Renderer_K* const renderer = D3D_Renderer_K::Get())
        renderer->SetNodeWorld(context, context.Pass.Has(DrawPass::Mirror) ? this : nullptr);
}

/// Once a frame, however often the skeleton is drawn.
void SkelPc_K::UpdatePalette()
{
    // The bone count is checked too, so a skeleton that changes size within a frame is computed
    // again.
    if (LastFrame == gData.FrameCounter && Palette.GetCount() == GetBoneCount())
        return;
    LastFrame = gData.FrameCounter;
    Palette.SetSize(GetBoneCount());
    for (int i = 0; i < GetBoneCount(); ++i) {
        const BoneNode_K* const bone     = GetBone(i);
        BoneNode_K* const       original = GetOriginalNode(i);
        if (!bone || !original)
            continue;
        // Vectors are rows, so the left matrix acts first: into the original bone's space, then
        // out to where the bone is now.
        const Mat4x4 move = original->GetInvWorldMatrix() * bone->GetWorldMatrix();
        const Mat4x4 turn = (bone->WorldRotation * original->WorldRotation.Conjugate()).ToMat4x4();
        for (int column = 0; column < 3; ++column) {
            Palette[i].Point[column]  = GetColumn(move, column);
            Palette[i].Normal[column] = GetColumn(turn, column);
        }
    }
}
