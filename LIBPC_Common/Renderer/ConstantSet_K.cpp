#include "LIBPC_Common/Renderer/ConstantSet_K.h"

#include "Kernel/Assert_K.h"
#include "LIBPC_Common/Renderer/ShaderDecl_K.h"
#include "platform/Clock.h"

#include <cmath>

namespace {

constexpr Vec4f TerrainReflectance{ 0.0138f, 0.0113f, 0.008f, 1 };

Vec4f Times(const Vec4f& a, const Vec4f& b)
{
    return { a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w };
}

Vec4f WithW(const Vec4f& v, float w)
{
    return { v.x, v.y, v.z, w };
}

} // namespace

void ConstantSet_K::ResetViewConstants(float dt)
{
    FrameStep = dt;
    Viewports.Clear();
    Scatters.Clear();
    Grounds.Clear();
    Matrices.Clear();
    Worlds.Clear();
    Materials.Clear();
    Lights.Clear();
    Fogs.Clear();
    Omnis.Clear();
    Defaults.Clear();
    Volumes.Clear();
    Particles.Clear();
    Palettes.Clear();
    Morphs.Clear();
    Waters.Clear();
    Queries.Clear();
    Current  = {};
    Uploaded = {};
    NoLight  = {};
    NoLight.Direction.y = 1;

    auto& defaults = Acquire<DefaultConstant_K>(DefaultCst);
    defaults.Values[0] = { 0.25f, dt, -1, 0.75f };
    defaults.Values[1] = { 0, 0.5f, 1, 2 };
    defaults.Values[2] = { 0.0625f, 1 / 256.0f, 1 / 4096.0f, 1 / 16384.0f };
    Acquire<FogConstant_K>(FogCst).Plane = { 0, 0, 0, 1 };  // clear everywhere
    auto& light = Acquire<LightConstant_K>(LightCst);
    light.Color = light.Ambient = { 1, 1, 1, 1 };
    light.Light = { 1, 1, 1, 0 };
}

ObjConstant_K& ConstantSet_K::AcquireConstant(int kind)
{
    const auto add = [this](int k) -> ObjConstant_K& {
        switch (k) {
        case ViewportCst: return Viewports.Add();
        case ScatterCst: return Scatters.Add();
        case GroundCst: return Grounds.Add();
        case ViewCst:
        case ProjectionCst: return Matrices.Add();
        case WorldCst: return Worlds.Add();
        case MaterialCst: return Materials.Add();
        case LightCst: return Lights.Add();
        case FogCst: return Fogs.Add();
        case OmniCst:
        case OmniCst2:
        case OmniCst3: return Omnis.Add();
        case DefaultCst: return Defaults.Add();
        case VolumeCst: return Volumes.Add();
        case ParticleCst: return Particles.Add();
        case BlendCst: return Palettes.Add();
        case MorphCst: return Morphs.Add();
        case WaterCst: return Waters.Add();
        case VizQueryCst: return Queries.Add();
        default: K_AssertFailed("Type<=VIZQUERY_CST", "this kind of constants belongs to the objects that own them");
        }
    };
    ObjConstant_K& block = add(kind);
    Current.Blocks[kind] = &block;
    return block;
}

void ConstantSet_K::ClaimRegisters(int kind)
{
    const int first = ObjConstant_K::GetRegisters(kind).First;
    for (int other = 0; other < ConstantKindCount; ++other)
        if (other != kind && ObjConstant_K::GetRegisters(other).First == first)
            Current.Blocks[other] = nullptr;
}

/// The registers of a kind are about to change: whoever shares them must fill them again.
void ConstantSet_K::Forget(int kind)
{
    const ObjConstant_K::Range own = ObjConstant_K::GetRegisters(kind);
    for (int other = 0; other < ConstantKindCount; ++other) {
        const ObjConstant_K::Range range = ObjConstant_K::GetRegisters(other);
        if (other != kind && range.First < own.First + own.Count && own.First < range.First + range.Count)
            Uploaded[other] = nullptr;
    }
}

void ConstantSet_K::UploadChangedConstants(platform::GraphicsDevice& device)
{
    for (int kind = 0; kind < ConstantKindCount; ++kind) {
        ObjConstant_K* const block = Current.Blocks[kind];
        if (block == Uploaded[kind])
            continue;
        if (block) {
            Forget(kind);
            block->Upload(device, kind);
        }
        Uploaded[kind] = block;
    }
}

void ConstantSet_K::UploadOwn(platform::GraphicsDevice& device, ObjConstant_K& block)
{
    block.UploadByOwnKind(device);
    Forget(block.Kind);
    Uploaded[block.Kind] = &block;
    Current.Blocks[block.Kind] = &block;
}

void ConstantSet_K::UploadPixelConstants(platform::GraphicsDevice& device, const PShaderDecl_K& shader)
{
    const auto* const light    = Get<LightConstant_K>(LightCst);
    const auto* const material = Get<MtlConstant_K>(MaterialCst);
    K_Assert(light, "CurrentCst.Cst[LIGHT_CST]");
    K_Assert(material, "CurrentCst.Cst[MTL_CST]");
    K_Assert(Get<ViewportConstant_K>(ViewportCst), "CurrentCst.Cst[VIEWPORT_CST]");

    UploadChangedConstants(device);

    const auto set = [&](PixelConstant constant, const Vec4f* values, int count) {
        const int first = shader.GetRegister(constant);
        if (first >= 0)
            device.SetConstants(platform::ShaderStage::Pixel, first, &values->x, count);
    };
    const Vec4f materials[] = { WithW(Times(material->Color, light->Color), material->Color.w),
                                Times(material->SecondColor, light->Color), material->Params[0] };
    const Vec4f lights[]    = { light->Direction, WithW(light->Light, 1), light->Ambient };
    const Vec4f refraction  = WithW(material->SecondColor + material->Color, material->Params[1].x);
    const auto time         = static_cast<float>(std::fmod(platform::ApplicationTime(), 3600.0));
    const Vec4f clock{ time, FrameStep, 0, 0 };
    set(PixelConstant::TerrainReflectance, &TerrainReflectance, 1);
    set(PixelConstant::Material, materials, 3);
    set(PixelConstant::DLight, lights, 3);
    set(PixelConstant::DSkyColor, &light->Sky, 1);
    set(PixelConstant::Refraction, &refraction, 1);
    set(PixelConstant::MaterialParams, &material->Params[1], 1);
    set(PixelConstant::DeltaTime, &clock, 1);

    for (int i = 0; i < 3; ++i) {
        const auto* lamp = Get<OmniConstant_K>(static_cast<ConstantKind>(OmniCst + i));
        if (!lamp)
            lamp = &NoLight;
        const Vec4f values[] = { WithW(lamp->Position, lamp->Color.w), lamp->Direction,
                                 { lamp->Position.w, lamp->Shape.x, lamp->Shape.y, lamp->Shape.z }, lamp->Color };
        set(static_cast<PixelConstant>(static_cast<int>(PixelConstant::Omni0) + i), values, 4);
    }
}
