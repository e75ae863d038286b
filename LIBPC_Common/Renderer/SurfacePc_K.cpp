/*
 * Draws surfaces made of patches, cutting each visible one into triangles when it is needed and
 * keeping the result in a cache shared between surfaces. Preparing a surface tests its patches one
 * by one, binds materials as they change, selects lamps and sends each patch to the layers that
 * suit its material. The vertices are filled again only when the cache gives the patch a new item
 * or the level of detail changes. Each patch has one cache entry, and these must be given back
 * before the patches are replaced or released.
 */
#include "LIBPC_Common/Renderer/SurfacePc_K.h"

#include "Collision/Sphere.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "Rendering/WaterHeightMap_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "Scene/Occluder_K.h"

#include <algorithm>
#include <cmath>

namespace {

// The finest level, which sizes the point array in FillPatch: 9 * 9 points. A finer level added to
// PatchDetail has to be reflected here.
constexpr int MaxQuads = K_PatchQuads(PatchDetail::Water);

struct PatchVertex {
    Vec3f    Position;
    uint32_t Color;   ///< none
    uint32_t Normal;  ///< bytes z, y, x
    Vec2f    Texture;
    Vec2f    Texture2;
};
static_assert(sizeof(PatchVertex) == 36);

uint32_t PackNormal(const Vec3f& normal)
{
    // Maps -1..1 to a byte, with the half for rounding: -1 gives 1.5 and so 1, 0 gives 128, and 1
    // gives 255.5, which is clamped to 255.
    const auto pack = [](float value) { return static_cast<uint32_t>(K_Clamp(value * 127 + 128.5f, 0, 255)); };
    return pack(normal.z) | pack(normal.y) << 8 | pack(normal.x) << 16;
}

}  // namespace

void SurfacePc_K::Load(ReadCursor_K& cursor)
{
    // Old entries go back to the cache before loading replaces the patches they belong to. The new
    // list can be sized only afterwards, when the number of patches is known.
    FreeEntries();
    Surface_K::Load(cursor);
    Entries.SetSize(Patches.GetCount());
    std::fill(Entries.begin(), Entries.end(), SurfaceCache_K::NoEntry);
}

void SurfacePc_K::ReleaseData()
{
    FreeEntries();
    Surface_K::ReleaseData();
}

void SurfacePc_K::FreeEntries()
{
    // If the cache is already gone, the entries are just forgotten. The list ends up empty either
    // way, so a second call frees nothing twice.
    if (gWin.SurfaceCache)
        for (const uint32_t entry : Entries)
            if (entry != SurfaceCache_K::NoEntry)
                gWin.SurfaceCache->Free(entry);
    Entries.Clear();
}

// ---- Tessellation ------------------------------------------------------------------------------------

void SurfacePc_K::FillPatch(RenderPrimitive& primitive, int index, int quads) const
{
    const SurfacePatch& patch = Patches[index];
    // Created only the first time; a patch that gets this item later writes over the same buffer.
    if (!primitive.Vertices) {
        primitive.Vertices = gData.MainRdr->CreateVertexBuffer(static_cast<size_t>((quads + 1) * (quads + 1)) * sizeof(PatchVertex));
        primitive.Stride   = sizeof(PatchVertex);
    }
    auto* const vertex = primitive.Vertices ? reinterpret_cast<PatchVertex*>(primitive.Vertices->Lock()) : nullptr;
    if (!vertex)
        return;

    // Bilinear blend with the corners in order around the patch: (0,0), (1,0), (1,1), (0,1). At u
    // = 1/3, v = 0 it takes 2/3 of corner 0 and 1/3 of corner 1.
    const auto blend = [&](const auto& values, const std::array<uint16_t, 4>& corners, float u, float v) {
        return (1 - u) * (1 - v) * values[corners[0]] + u * (1 - v) * values[corners[1]] + u * v * values[corners[2]]
             + (1 - u) * v * values[corners[3]];
    };
    std::array<Vec3f, (MaxQuads + 1) * (MaxQuads + 1)> points;
    TessellatePatchGrid(index, quads, quads, points);
    for (int i = 0; i < (quads + 1) * (quads + 1); ++i) {
        // Points run row by row. With 3 quads, point 6 is column 2 of row 1, so u = 2/3 and v =
        // 1/3. The shared index strips count on the same order.
        const float u = static_cast<float>(i % (quads + 1)) / static_cast<float>(quads);
        const float v = static_cast<float>(i / (quads + 1)) / static_cast<float>(quads);
        vertex[i]     = { points[i], 0, PackNormal(blend(Normals, patch.Normals, u, v)), blend(TexCoords, patch.TexCoords, u, v),
                          blend(TexCoords, patch.TexCoords2, u, v) };
    }
    primitive.Vertices->Unlock();
}

RenderPrimitive& SurfacePc_K::GetPrimitive(int index, PatchDetail detail)
{
    SurfacePatchCacheItem* item      = nullptr;
    const bool             isNew     = gWin.SurfaceCache->Lookup(*this, static_cast<uint16_t>(index), Entries[index], item);
    RenderPrimitive&       primitive = item->Primitives[static_cast<size_t>(detail)];
    // This level was not used in this item before. The copy brings the shared indices and has to
    // precede FillPatch, which adds the vertex buffer to it.
    if (primitive.Kind == NoKind)
        primitive = gWin.SurfaceCache->MakePrimitive(detail);
    // Only one level is marked as filled, so a patch whose material changes to or from water is
    // cut again.
    if (isNew || item->Filled != detail) {
        FillPatch(primitive, index, K_PatchQuads(detail));
        item->Filled = detail;
    }
    return primitive;
}

// ---- Drawing -----------------------------------------------------------------------------------------

bool SurfacePc_K::IsInView(const DrawContext_K& context, const SurfacePatch& patch, const Vec3f& camera, Vec4f& viewSphere) const
{
    // Stored in place of a cone's start when a patch has none, hence the exact comparison below.
    constexpr float noCone = 10001;
    const float     scale  = context.Node->WorldScale;
    // Nothing to clip against, but the sphere is still transformed, because the caller takes the
    // packet's depth from it.
    if (context.Clip.IsEmpty() || !context.Camera) {
        viewSphere = Sphere::Transform(context.ModelView, patch.BSphere);
    } else {
        const ViewVolume& view = context.Camera->GetViewVolume();
        FlagSet<ClipFlag> clip;
        if (!view.TestSphereTransformed(context.ModelView, patch.BSphere, scale, viewSphere, clip))
            return false;
        // The box is tested only when the sphere test leaves clip flags set.
        if (!clip.IsEmpty() && !view.TestBox(context.ModelView, patch.Box, scale, clip))
            return false;
    }
    const auto& cone = patch.BackCone;
    if (cone.Start != noCone) {
        // The patch shows only its back when the camera lies inside the cone. With a cosine of 0.5
        // and a camera 10 from the apex, 6 along the axis is inside, as 6 >= 5, provided the start
        // is no more than 6; 4 along it is outside.
        const Vec3f way   = camera - cone.Apex;
        const float along = cone.Axis.DotProduct(way);
        if (along >= cone.Start && along >= cone.Cosine * way.GetNorm())
            return false;
    }
    return !IsPatchHidden(context, patch);
}

/// When the world's walls hide every cell from which it could be seen.
bool SurfacePc_K::IsPatchHidden(const DrawContext_K& context, const SurfacePatch& patch) const
{
    // An offset of 0 means that the patch has no list, so it is never hidden this way.
    if (patch.Conditions == 0 || !context.Camera || context.Camera->GetHiddenCells().GetNbBits() == 0)
        return false;
    const std::span<const uint16_t> lists(ConditionLists);
    // The offset points at a count, with the cells right after it: offset 4 and a count of 3
    // select elements 5 to 7.
    return Occluder_K::AreAllHidden(lists.subspan(patch.Conditions + 1u, lists[patch.Conditions]), context.Camera->GetHiddenCells());
}

void SurfacePc_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
    if (!renderer || !gWin.SurfaceCache || Patches.IsEmpty())
        return;
    Node_K&     node         = *context.Node;
    // Taken into the node's space, where the back cones of the patches lie.
    const Vec3f camera       = node.GetInvWorldMatrix().TransformPoint(context.CameraPosition.ToVec3());
    // Has to be set before the loop, as IsInView transforms spheres and boxes with it.
    context.ModelView        = node.GetWorldMatrix() * context.ViewMatrix;
    context.SelectedCount    = 0;
    const bool isTranslucent = renderer->SetLightingWithColour(context, datas ? datas->Color : Vec4f{ 1, 1, 1, 1 });
    renderer->SetNodeWorld(context);
    const bool hasLamps = K_GatherObjectLights(Box, context, true, LightMask::Objects) > 0;

    const Material_K* current = nullptr;
    for (int i = 0; i < Patches.GetCount(); ++i) {
        const SurfacePatch& patch = Patches[i];
        Vec4f               viewSphere;
        if (!IsInView(context, patch, camera, viewSphere))
            continue;
        Material_K* const material = patch.Material.Get();
        if (material && material->Flags.Has(MaterialFlag::NotDrawn))
            continue;
        // A null material leaves current null, so it is bound again for each such patch; this also
        // makes sure that something is bound for the first one.
        if (!current || material != current) {
            renderer->BindMaterial(material);
            current = material;
        }
        // Lamps were gathered once for the whole surface; here they are narrowed down to those for
        // this patch, before it is queued.
        if (hasLamps) {
            K_SelectPatchLights(patch.BSphere, patch.Box, context, LightMask::Objects);
            renderer->SetOmniLights(context);
        }
        // Uses the bound material, since the patch's own may be null. The depth is the sphere's
        // centre plus its radius.
        QueuePatch(*renderer, context, i, *renderer->GetCurrentMaterial(), viewSphere.z + viewSphere.w, isTranslucent);
    }
    // Keeps the waves of the last water patch from reaching what is drawn next.
    renderer->ClearCurrentConstant(WaterCst);
}

void SurfacePc_K::QueuePatch(D3D_Renderer_K& renderer, const DrawContext_K& context, int index, const Material_K& material, float depth,
                             bool isTranslucent)
{
    constexpr uint16_t blended = DepthTest | ColorWrite | AlphaWrite | AlphaBlend;

    const int        type      = material.GetType();
    const bool       isWater   = type == MaterialType::Water;
    RenderPrimitive& primitive = GetPrimitive(index, isWater ? PatchDetail::Water : PatchDetail::Plain);
    const uint16_t   culled    = material.Flags.Has(MaterialFlag::TwoSided) ? 0 : CullCounterClockwise;
    const auto       queue     = [&](int layer, int flags, int pass) {
        renderer.SetPacketLayer(layer);
        renderer.SetRenderFlags(static_cast<uint16_t>(flags));
        renderer.AddPacket(primitive, pass);
    };
    renderer.SetPacketDepth(depth);

    if (isWater) {
        auto* const waves = static_cast<WaterHeightMap_K*>(material.User.get());
        // Water without a height map isn't drawn at all.
        if (!waves)
            return;
        // Updated before its buffer is fetched, and the constant is set before queueing, so that
        // the packet gets the current waves.
        waves->Update(material);
        renderer.Acquire<WaterHeightMapConstant_K>(WaterCst).Waves = waves->GetCurrentBuffer();
        if (material.Flags.Has(MaterialFlag::Blended))
            queue(BlendedLayer2, blended, ShaderTable_K::NormalPass);
        else
            queue(OpaqueLayer, OpaqueState, ShaderTable_K::NormalPass);
    } else if (isTranslucent && !material.Flags.Has(MaterialFlag::Blended) && type != MaterialType::Heat) {
        // The depth packet goes first in the same layer, so that the patch's farther parts don't
        // show through nearer ones. Blended and heat materials skip this and take their own
        // branches below.
        renderer.SetPacketLayer(BlendedLayer2);
        renderer.AddDepthPacket(primitive, culled);
        queue(BlendedLayer2, blended, ShaderTable_K::NormalPass);
    } else if (type == MaterialType::AlphaShine) {
        // Drawn as opaque but without the alpha test, so pixels aren't dropped for their alpha.
        queue(OpaqueLayer, culled | DepthTest | DepthWrite | ColorWrite | AlphaWrite | NoAlphaTest, ShaderTable_K::NormalPass);
    } else if (type == MaterialType::Heat) {
        // Goes only into the distortion layer.
        queue(DistortionLayer1, blended, ShaderTable_K::HeatPass);
    } else if (type == MaterialType::Distorting) {
        // The first packet writes only depth; the second draws the distortion and leaves depth
        // alone.
        queue(BlendedLayer2, DepthTest | DepthWrite, ShaderTable_K::NormalPass);
        queue(DistortionLayer1, DepthTest | ColorWrite | AlphaWrite, ShaderTable_K::DistortPass);
    } else if (material.Flags.Has(MaterialFlag::Blended)) {
        queue(material.Flags.Has(MaterialFlag::FirstBlendLayer) ? BlendedLayer1 : BlendedLayer2, blended, ShaderTable_K::NormalPass);
    } else if (context.Pass.Has(DrawPass::Opaque)) {
        // The opaque pass draws at once with the render flags in force; other passes queue a
        // packet that carries its own.
        renderer.DrawRenderPrimitive(primitive, ShaderTable_K::NormalPass);
    } else {
        queue(OpaqueLayer, culled | DepthTest | DepthWrite | ColorWrite | AlphaWrite, ShaderTable_K::NormalPass);
    }
}
