#include "LIBPC_Common/Renderer/FlarePc_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/FlareDataPc_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "Scene/Cameras/Camera_K.h"

#include <cstring>
#include <vector>

namespace {

struct FlareVertex {
    Vec4f Color;
    Vec2f Uv;
    Vec2f Corner;  ///< from the middle of the spot
    float Place = 0;
};
static_assert(sizeof(FlareVertex) == 36);

void AddSpot(std::vector<FlareVertex>& vertices, const FlareElement& element)
{
    const float s         = element.HalfSize;
    const Vec2f corners[] = { { s, s }, { -s, s }, { s, -s }, { -s, -s } };
    for (int i = 0; i < 4; ++i)
        vertices.push_back({ element.Color, element.Uv[i], corners[i], element.Place });
}

void SetBlending(Material_K* material, MaterialFlag set, MaterialFlag clear)
{
    if (!material || (material->Flags.Has(set) && !material->Flags.Has(clear)))
        return;
    material->Flags.Set(set);
    material->Flags.Clear(clear);
    material->UpdateRenderFlags();
}

}  // namespace

FlarePc_K::~FlarePc_K()
{
    if (gData.MainRdr)
        gData.MainRdr->DeleteVertexBuffer(Vertices);
}

void FlarePc_K::PostLoad1()
{
    Flare_K::PostLoad1();
    if (!Elements.IsEmpty())
        BuildVertices();
}

void FlarePc_K::BuildVertices()
{
    std::vector<FlareVertex> vertices;
    for (const FlareElement& element : Elements)
        AddSpot(vertices, element);
    FlareElement wholePicture;
    wholePicture.Color    = { 0.2f, 0.2f, 0.2f, 0 };
    wholePicture.HalfSize = 2;
    wholePicture.Place    = 0;
    AddSpot(vertices, wholePicture);

    gData.MainRdr->DeleteVertexBuffer(Vertices);
    Vertices = gData.MainRdr->CreateVertexBuffer(vertices.size() * sizeof(FlareVertex));
    if (std::byte* const place = Vertices ? Vertices->Lock() : nullptr) {
        std::memcpy(place, vertices.data(), vertices.size() * sizeof(FlareVertex));
        Vertices->Unlock();
    }
    AlphaClearer = MakePrimitive(Elements.GetCount(), Constants);
}

RenderPrimitive FlarePc_K::MakePrimitive(int element, FlareConstant_K& constants) const
{
    RenderPrimitive primitive;
    primitive.Vertices       = Vertices;
    primitive.Constants      = &constants;
    primitive.Type           = PrimitiveType::TriangleStrip;
    primitive.Kind           = FlareKind;
    primitive.PrimitiveCount = 2;
    primitive.StartVertex    = static_cast<uint16_t>(element * 4);
    primitive.Stride         = sizeof(FlareVertex);
    return primitive;
}

void FlarePc_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    D3D_Renderer_K* const     screen = D3D_Renderer_K::Get();
    const std::optional<View> lamp   = screen && Enabled ? Project(context) : std::nullopt;
    auto* const               data   = dynamic_cast<FlareDataPc_K*>(datas);
    if (!lamp || !data)
        return;

    constexpr float drawnDepth = 10, patch = 16;  // half the side of what the query looks at, in pixels
    D3D_Renderer_K& renderer = *screen;
    renderer.SetPacketDepth(drawnDepth);
    renderer.SetDefaultMaterial();

    const Viewport_K& view  = *context.Viewport;
    const Vec3f       place = K_ClampToDepth(lamp->Position, 0.9f * context.Camera->GetFar());
    const Vec2f       onScreen{ place.x / (place.z * context.HRatio), place.y / (place.z * context.VRatio) };  // -1 to 1
    const Vec4f&      rect = context.Rect;
    const float       x = view.GetHCenter() + onScreen.x * rect.z / 2, y = view.GetVCenter() - onScreen.y * rect.w / 2;
    renderer.ClaimRegisters(FlareCst);
    renderer.SetPacketLayer(FlareLayer);
    renderer.SetRenderFlags(DepthTest);
    int last = renderer.AddFlareQuery(
        { K_Clamp(x, rect.x + patch, rect.x + rect.z - patch), K_Clamp(y, rect.y + patch, rect.y + rect.w - patch), place.z },
        ShaderTable_K::NormalPass);

    data->Constants.Values = { onScreen.x, onScreen.y, lamp->Facing, lamp->Scale };
    const bool isMasked    = Flags.Has(ObjectFlag::Enabled);
    if (isMasked) {
        renderer.SetRenderFlags(AlphaWrite | NoAlphaTest);
        last = renderer.AddChainedPacket(last, AlphaClearer, ShaderTable_K::NormalPass);
    }
    const int count = std::min(data->Primitives.GetCount(), Elements.GetCount());
    for (int i = 0; i < count; ++i) {
        Material_K* const material = Elements[i].Material.Get();
        if (!isMasked) {
            renderer.SetRenderFlags(ColorWrite | AlphaWrite | AlphaBlend);
        } else if (i == 0) {
            renderer.SetRenderFlags(AlphaWrite | AlphaBlend | NoAlphaTest);
        } else {
            renderer.SetRenderFlags(ColorWrite | AlphaBlend);
            if (i == 1)
                SetBlending(material, MaterialFlag::Additive, MaterialFlag::DestinationAlpha);
            else
                SetBlending(material, MaterialFlag::DestinationAlpha, MaterialFlag::Additive);
        }
        renderer.BindMaterial(material);
        last = renderer.AddChainedPacket(last, data->Primitives[i], ShaderTable_K::NormalPass);
    }
}
