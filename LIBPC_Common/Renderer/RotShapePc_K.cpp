/*
 * Queues a packet for each shape that isn't hidden, and draws spots on the ground with the shadow
 * material. Prepare sorts the shapes by material into opaque ones, blended ones and halos, and a
 * halo's glow is chained behind a query that counts its visible pixels. The primitives and
 * constants it hands to the renderer belong to RotShapePcData_K, which makes them at the first
 * request. Draw uses neither of them: it works out the corners of the spots in view space at each
 * call.
 */
#include "LIBPC_Common/Renderer/RotShapePc_K.h"

#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/RotShapePcData_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Node_K.h"

namespace {

/// Of a point before the camera, in the view that is being drawn: that may be an inset.
Vec2f ToPixel(const DrawContext_K& context, const Vec3f& place)
{
    // Dividing by z projects the point, and the ratios scale it to -1..1 across the view. With a
    // rect of 0, 0, 640, 480, HRatio 1 and place (1, 0, 2) the pixel is 320 * 1.5 = 480, 240. A z
    // of 0 would divide by zero, so the caller passes only points with z above 0.
    const Vec4f& rect = context.Rect;
    return { rect.x + rect.z / 2 * (1 + place.x / (place.z * context.HRatio)),
             rect.y + rect.w / 2 * (1 - place.y / (place.z * context.VRatio)) };
}

}  // namespace

// ---- Shapes ------------------------------------------------------------------------------------------

void RotShapePcData_K::Build(const RotShape_K& shapes)
{
    const auto count = static_cast<size_t>(shapes.GetShapeCount());
    // Has its full size before any address is taken, since the primitives point into it. Replace
    // both vectors together, or the primitives keep pointers to freed constants.
    Constants        = std::vector<RotShapeConstant_K>(count);
    Primitives       = std::vector<RenderPrimitive>(count, D3D_Renderer_K::Get()->GetShapeQuad());
    for (size_t i = 0; i < count; ++i) {
        const auto& [first, second] = shapes.ShapeCorners[i];
        Constants[i].Position       = Vec4f::FromVec3(shapes.Points[i]);
        Constants[i].Corner1        = { first.x, first.y, first.z, 1 };
        Constants[i].Corner2        = { second.x, second.y, second.z, 0 };
        Primitives[i].Constants     = &Constants[i];
        Primitives[i].Kind          = shapes.IsOriented ? OrientedShapeKind : RotShapeKind;
    }
}

RenderPrimitive& RotShapePcData_K::GetPrimitive(const RotShape_K& shapes, int shape, float scale)
{
    // Only the count is compared, so positions and corners stay as they were built until the
    // number of shapes changes.
    if (Primitives.size() != static_cast<size_t>(shapes.GetShapeCount()))
        Build(shapes);
    // The scale travels in the spare w of the first corner and is written at every call, because
    // the node's scale may have changed since the last one.
    Constants[shape].Corner1.w = scale;
    return Primitives[shape];
}

void RotShapePc_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
    auto* const           data     = dynamic_cast<RotShapePcData_K*>(datas);
    if (!renderer || !data)
        return;
    RotShape_K::Prepare(context, datas);
    // What is too faint adds no packets at all.
    if (context.Alpha < DrawContext_K::LeastAlpha)
        return;

    Node_K& node          = *context.Node;
    context.SelectedCount = 0;
    renderer->ClaimRegisters(RotShapeCst);
    renderer->SetLightingWithColour(context, data->Color);
    renderer->SetNodeWorld(context);
    for (int i = 0; i < GetShapeCount(); ++i) {
        Material_K* const material = GetShapeMaterial(i);
        if (data->IsHidden(i) || (material && material->Flags.Has(MaterialFlag::NotDrawn)))
            continue;
        RenderPrimitive& primitive = data->GetPrimitive(*this, i, node.WorldScale);
        const Vec3f      place     = context.ViewMatrix.TransformPoint(node.GetWorldMatrix().TransformPoint(Points[i]));
        renderer->SetPacketDepth(place.z);
        renderer->BindMaterial(material);

        // A shape without material counts as opaque; the test for null has to come first.
        if (!material || !material->Flags.Has(MaterialFlag::Blended)) {
            renderer->SetPacketLayer(OpaqueLayer);
            renderer->SetRenderFlags(DepthTest | DepthWrite | ColorWrite | AlphaWrite);
            renderer->AddPacket(primitive, ShaderTable_K::NormalPass);
        } else if (material->GetType() != MaterialType::Halo) {
            // Without DepthWrite, a blended shape doesn't hide what is drawn behind it later.
            renderer->SetPacketLayer(BlendedLayer2);
            renderer->SetRenderFlags(DepthTest | ColorWrite | AlphaWrite | AlphaBlend);
            renderer->AddPacket(primitive, ShaderTable_K::NormalPass);
        } else if (place.z > 0) {
            // As strong as what can be seen of the lamp
            const Vec2f pixel = ToPixel(context, place);
            // The query tests depth but writes neither colour nor depth, so it only counts. It is
            // added before the glow, which needs its number.
            renderer->SetPacketLayer(FlareLayer);
            renderer->SetRenderFlags(DepthTest);
            renderer->SetDefaultMaterial();
            const int query = renderer->AddFlareQuery({ pixel.x, pixel.y, place.z }, ShaderTable_K::NormalPass);
            renderer->BindMaterial(material);
            // The glow itself has no DepthTest: the query has already settled whether the lamp can
            // be seen, and walls near it don't cut the quad.
            renderer->SetRenderFlags(ColorWrite | AlphaWrite | AlphaBlend);
            renderer->AddChainedPacket(query, primitive, ShaderTable_K::GlowPass);
        }
    }
}

// ---- Spots -------------------------------------------------------------------------------------------

void RotShapePcData_K::Draw(DrawContext_K& context)
{
    constexpr float aboveGround = 0.01f;

    D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
    Node_K&               node     = *context.Node;
    Material_K* const     material = gData.SystemDatas ? gData.SystemDatas->ShadowMaterial.Get() : nullptr;
    if (!renderer || !material || !node.Flags.Has(NodeFlag::LitByGround))
        return;
    renderer->BindMaterial(material);
    for (int i = 0; i < Spots.GetCount(); ++i) {
        if (IsHidden(i) || !ShapeFlags[i].Has(ShapeFlag::HasSpot))
            continue;
        const Spot& spot   = Spots[i];
        const Vec3f centre = node.GetWorldMatrix().TransformPoint(spot.Point);
        const Quat  tilt   = Quat::FromTo(K_UpAxis, spot.Normal);
        const auto  corner = [&](float u, float v) {
            // Turns u and v from 0..1 into offsets around the centre. With HalfSize 0.5 and a
            // scale of 2, size is 2 and the corners lie at -1 and 1. The lift above the ground
            // isn't scaled; it keeps the spot from flickering against the surface.
            const float size = 2 * spot.HalfSize * node.WorldScale;
            Vertex3D    vertex;
            vertex.Position =
                context.ViewMatrix.TransformPoint(centre + tilt.RotateVec3({ (u - 0.5f) * size, aboveGround, (v - 0.5f) * size }));
            vertex.Texture = { u, v };
            return vertex;
        };
        // In strip order: the two triangles share the edge from (1, 0) to (0, 1). Going round the
        // square instead would leave part of it uncovered.
        renderer->DrawStrip3D(std::array{ corner(0, 0), corner(1, 0), corner(0, 1), corner(1, 1) });
    }
}
