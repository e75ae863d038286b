/*
 * Draws a textured box around the camera as background and passes its pictures to the renderer for
 * the cube map. PostLoad1 builds one vertex buffer with four vertices for each face, and Prepare
 * draws the visible faces from it with its own projection. Prepare then restores the renderer's
 * state and fills the cube map while IsNew or the renderer's own request is pending.
 */
#include "LIBPC_Common/Renderer/WarpPc_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "Scene/Cameras/Camera_K.h"

#include <cstring>

namespace {

/// Laid out like the vertices of meshes.
struct BoxVertex {
    Vec3f    Position;
    uint32_t Unused1[2] = {};
    Vec2f    Uv;
    uint32_t Unused2[2] = {};
};
// 12 + 8 + 8 + 8 bytes. BuildBox copies the array as raw memory and gives this size as the stride.
static_assert(sizeof(BoxVertex) == 36);

/// The corners of each face, as a strip.
constexpr int Strips[Warp_K::FaceCount][4] = {
    { 3, 0, 2, 1 }, { 6, 5, 7, 4 }, { 5, 6, 1, 2 }, { 4, 5, 0, 1 }, { 6, 7, 2, 3 }, { 7, 4, 3, 0 },
};

}  // namespace

WarpPc_K::~WarpPc_K()
{
    if (gData.MainRdr)
        gData.MainRdr->DeleteVertexBuffer(Vertices);
}

void WarpPc_K::PostLoad1()
{
    Warp_K::PostLoad1();
    BuildBox();
}

UserObject3D_K* WarpPc_K::GetUserObject(int viewport)
{
    // Viewports outside 0 to 3 have no queue and get null.
    return viewport >= 0 && viewport < static_cast<int>(UserObjects.size()) ? &UserObjects[viewport] : nullptr;
}

void WarpPc_K::BuildBox()
{
    std::array<BoxVertex, FaceCount * 4> box;
    for (int face = 0; face < FaceCount; ++face)
        for (int i = 0; i < 4; ++i) {
            BoxVertex& vertex = box[static_cast<size_t>(face) * 4 + i];
            vertex.Position   = Corners[Strips[face][i]];
            // The strip's corners get (0,0), (1,0), (0,1) and (1,1) in turn, so the order within
            // Strips also decides how the picture lies on the face.
            vertex.Uv         = { static_cast<float>(i & 1), static_cast<float>(i >> 1) };
        }

    // A repeated PostLoad1 gives the former buffer back before it makes another.
    gData.MainRdr->DeleteVertexBuffer(Vertices);
    Vertices               = gData.MainRdr->CreateVertexBuffer(sizeof(box));
    std::byte* const place = Vertices ? Vertices->Lock() : nullptr;
    if (!place)
        return;
    std::memcpy(place, box.data(), sizeof(box));
    Vertices->Unlock();
    for (int face = 0; face < FaceCount; ++face) {
        Faces[face].Vertices       = Vertices;
        Faces[face].Type           = PrimitiveType::TriangleStrip;
        Faces[face].Kind           = WarpKind;
        Faces[face].PrimitiveCount = 2;
        // Face 3, for example, starts at vertex 12.
        Faces[face].StartVertex    = static_cast<uint16_t>(face * 4);
        Faces[face].Stride         = sizeof(BoxVertex);
    }
    IsNew = true;
}

void WarpPc_K::DrawFaces(D3D_Renderer_K& renderer, const DrawContext_K& context)
{
    const ViewVolume& view = context.Camera->GetViewVolume();
    for (int face = 0; face < FaceCount; ++face) {
        const auto&                strip = Strips[face];
        const std::array<Vec3f, 4> corners{ Corners[strip[0]], Corners[strip[1]], Corners[strip[2]], Corners[strip[3]] };
        // Bit n of the flags hides face n; the shift binds tighter than the mask.
        if (Flags.ToWord() >> face & 1 || !K_BoxFaceInView(view, context.ViewMatrix, corners))
            continue;
        renderer.BindMaterial(FaceAnims[face] ? FaceAnims[face]->Material.Get() : nullptr);
        renderer.DrawRenderPrimitive(Faces[face], ShaderTable_K::NormalPass);
    }
}

void WarpPc_K::Prepare(DrawContext_K& context)
{
    D3D_Renderer_K* const screen = D3D_Renderer_K::Get();
    if (!screen)
        return;
    D3D_Renderer_K&      renderer   = *screen;
    // Both constants are kept so that they can be put back after the box has replaced them.
    ObjConstant_K* const projection = renderer.GetCurrentConstant(ProjectionCst);
    ObjConstant_K* const view       = renderer.GetCurrentConstant(ViewCst);

    // Depth becomes depthScale * (z - NearDistance) / z: 0 at NearDistance and 1 at FarDistance.
    constexpr float depthScale = FarDistance / (FarDistance - NearDistance);
    renderer.SetView(context.ViewMatrix);
    renderer.SetProjection({ { { 1 / context.HRatio, 0, 0, 0 },
                               { 0, 1 / context.VRatio, 0, 0 },
                               { 0, 0, depthScale, 1 },
                               { 0, 0, -depthScale * NearDistance, 0 } } });
    // It lies behind everything, whatever the depths say.
    renderer.SetRenderFlagMasks(0, ColorWrite | AlphaWrite | AlphaBlend | NoAlphaTest | HighAlphaReference);
    renderer.SetWorld(Mat4x4());
    if (!Flags.Has(WarpFlag::HideFaces))
        DrawFaces(renderer, context);
    Draw(context);

    // What is drawn next relies on the former projection, view and flag masks, so all of them
    // return before the cube map is filled.
    renderer.SetShaderObject(projection, ProjectionCst);
    renderer.SetShaderObject(view, ViewCst);
    renderer.SetRenderFlagMasks(0, 0xFFFF);
    renderer.ApplyRenderFlags(OpaqueState);
    if (IsNew || renderer.IsCubeMapPending)
        FillCubeMap(renderer);
}

void WarpPc_K::FillCubeMap(D3D_Renderer_K& renderer)
{
    const auto pictureOf = [this](int face) -> Bitmap_K* {
        const MaterialAnim_K* const anim = FaceAnims[face].Get();
        return anim && anim->Material ? anim->Material->Textures[Material_K::Diffuse].Get() : nullptr;
    };
    // Until the first face has a material IsNew stays set, and the next Prepare tries again.
    if (!FaceAnims[0] || !FaceAnims[0]->Material)
        return;
    // The renderer takes the faces in another order than the box numbers them; a face without a
    // material passes null.
    renderer.FillCubeMap({ pictureOf(1), pictureOf(0), pictureOf(4), pictureOf(3), pictureOf(2), pictureOf(5) });
    IsNew = false;
}
