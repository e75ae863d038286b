/*
 * Keeps the blocks of shader constants that a view draws with and sends those that changed to the
 * device. A view starts with ResetViewConstants; after that, drawing code acquires blocks or picks
 * known ones, which makes them current. Before a draw the current blocks are compared with those
 * last sent, by address and not by content, so new values have to arrive in a new block to be
 * noticed. Kinds may share registers, so sending one of them voids what is remembered of its
 * neighbours. The pixel shader's registers are worked out anew from the current blocks for each
 * draw.
 */
#include "LIBPC_Common/Renderer/ConstantSet_K.h"

#include "Base/Assert_K.h"
#include "LIBPC_Common/Renderer/ShaderDecl_K.h"
#include "Rendering/Material_K.h"
#include "platform/Clock.h"

#include <bit>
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

}  // namespace

void ConstantSet_K::ResetViewConstants(float dt)
{
    // The remainder of an hour keeps the float fine enough for animation: 7325.5 seconds become
    // 125.5, and just below 3600 a float still steps by about a quarter of a millisecond.
    Clock = { static_cast<float>(std::fmod(platform::ApplicationTime(), 3600.0)), dt, 0, 0 };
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
    // Current, Uploaded and KnownMaterials point into the pools that were just emptied, so they
    // have to be cleared with them. Otherwise a new block at an old address could pass for one
    // that was already sent.
    Current  = {};
    Uploaded = {};
    KnownMaterials.fill({});
    NoLight             = {};
    NoLight.Direction.y = 1;

    // These blocks become current at once, so UploadPixelConstants finds a light even if nothing
    // sets one. It asserts a material and a viewport too, and those are left to the caller.
    auto& defaults                       = Acquire<DefaultConstant_K>(DefaultCst);
    defaults.Values[0]                   = { 0.25f, dt, -1, 0.75f };
    defaults.Values[1]                   = { 0, 0.5f, 1, 2 };
    defaults.Values[2]                   = { 0.0625f, 1 / 256.0f, 1 / 4096.0f, 1 / 16384.0f };
    // A plane without a direction and with an offset of 1 yields 1 at whatever position it is
    // applied to.
    Acquire<FogConstant_K>(FogCst).Plane = { 0, 0, 0, 1 };  // clear everywhere
    auto& light                          = Acquire<LightConstant_K>(LightCst);
    light.Color = light.Ambient = { 1, 1, 1, 1 };
    light.Light                 = { 1, 1, 1, 0 };
}

// Adds a block to the pool of its kind and makes it current; the caller fills it afterwards.
// Current, Uploaded and KnownMaterials keep plain pointers to such blocks, so a pool must not move
// them when it grows.
ObjConstant_K& ConstantSet_K::AcquireConstant(int kind)
{
    const auto add = [this](int k) -> ObjConstant_K& {
        // Kinds with the same type of block share a pool: view and projection one, the three lamps
        // another. What tells them apart is their entry in Current.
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

void ConstantSet_K::UseMaterial(const Material_K& material)
{
    // Places are counted in steps of 64 bytes: address 0x12340 divided by 64 is 1165, and modulo
    // 256 that is place 141. Materials 16384 bytes apart meet in one place and displace each
    // other. This costs another block, but the displaced one stays valid in its pool.
    KnownMaterial& known = KnownMaterials[reinterpret_cast<uintptr_t>(&material) / 64 % KnownMaterials.size()];
    // The address alone decides. A material that changes after its first use in the view may go on
    // with its old values until ResetViewConstants empties the table.
    if (known.Material == &material) {
        Current.Blocks[MaterialCst] = known.Block;
        return;
    }
    auto&       block = Acquire<MtlConstant_K>(MaterialCst);
    const auto& m     = material.TextureMatrix;
    // U and V take the first two columns of the matrix, so that one dot product with a row vector
    // gives each new coordinate.
    block.TextureU    = { m[0].x, m[1].x, m[2].x, 0 };
    block.TextureV    = { m[0].y, m[1].y, m[2].y, 0 };
    // The fourth component holds the mask flag here, so the material's own alpha travels in
    // SecondColor.w. UploadPixelConstants relies on this split.
    block.Color       = { material.Color.x, material.Color.y, material.Color.z, material.Flags.Has(MaterialFlag::Masked) ? 1.0f : 0.0f };
    block.SecondColor = { material.SecondColor.x, material.SecondColor.y, material.SecondColor.z, material.Color.w };
    block.Params[0]   = { material.EffectVector.x, material.EffectVector.y, material.EffectVector.z, material.EffectScalar };
    const auto& p     = material.EffectParams;
    block.Params[1]   = { p[0], p[1], p[2], p[3] };
    known             = { &material, &block };
}

// Compares the first registers only. The kinds it sets to null are skipped by
// UploadChangedConstants, which would otherwise write them over the claimed registers.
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
    // Takes the lowest set bit and clears it on each pass: a mask of binary 10100 forgets kind 2,
    // then kind 4, and ends at zero.
    for (uint32_t others = ObjConstant_K::GetNeighbours(kind); others != 0; others &= others - 1)
        Uploaded[std::countr_zero(others)] = nullptr;
}

void ConstantSet_K::UploadChangedConstants(platform::GraphicsDevice& device)
{
    // From one draw to the next few blocks change, and those lie together.
    constexpr int group = 4;
    // Each pass reads four entries from its first one, so a count that four doesn't divide would
    // read past the end of both arrays.
    static_assert(ConstantKindCount % group == 0);
    for (int first = 0; first < ConstantKindCount; first += group) {
        const auto* const now = &Current.Blocks[first];
        const auto* const old = &Uploaded[first];
        if (now[0] == old[0] && now[1] == old[1] && now[2] == old[2] && now[3] == old[3])
            continue;
        for (int kind = first; kind < first + group; ++kind) {
            ObjConstant_K* const block = Current.Blocks[kind];
            if (block == Uploaded[kind])
                continue;
            // A null block sends nothing and the registers keep what they hold. Uploaded still
            // becomes null, so a block that comes back later is sent again.
            if (block) {
                // Forget comes before the entry in Uploaded is written, so that the entry holds
                // even if the mask of neighbours should name the kind itself.
                Forget(kind);
                block->Upload(device, kind);
            }
            Uploaded[kind] = block;
        }
    }
}

void ConstantSet_K::UploadOwn(platform::GraphicsDevice& device, ObjConstant_K& block)
{
    block.UploadByOwnKind(device);
    Forget(block.Kind);
    // With the block in both tables the next UploadChangedConstants sees no difference and doesn't
    // send it twice. The set doesn't own it, so it has to live as long as it is current.
    Uploaded[block.Kind]       = &block;
    Current.Blocks[block.Kind] = &block;
}

/// From the eye to the subject's feet, in the space of the object that is drawn.
Vec4f ConstantSet_K::GetFeetInObject() const
{
    const auto* const world = Get<WorldConstant_K>(WorldCst);
    if (!world)
        return {};
    const Vec4f &x = world->Columns[0], &y = world->Columns[1], &z = world->Columns[2], &way = Subject.Feet;
    // The squared length of the object's x axis in the world stands for all three axes, so the
    // result is exact for an even scale only. At scale 2, a way of 6 along an axis gives a dot
    // product of 12, and 12 / 4 is 3 object units; a radius of 1 becomes 0.5.
    const float  scale2 = x.x * x.x + y.x * y.x + z.x * z.x;
    const Vec3f  turned = x.ToVec3() * way.x + y.ToVec3() * way.y + z.ToVec3() * way.z;
    return WithW(Vec4f::FromVec3(turned / scale2), way.w / std::sqrt(scale2));
}

void ConstantSet_K::UploadPixelConstants(platform::GraphicsDevice& device, const PShaderDecl_K& shader)
{
    const auto* const light    = Get<LightConstant_K>(LightCst);
    const auto* const material = Get<MtlConstant_K>(MaterialCst);
    K_Assert(light, "CurrentCst.Cst[LIGHT_CST]");
    K_Assert(material, "CurrentCst.Cst[MTL_CST]");
    K_Assert(Get<ViewportConstant_K>(ViewportCst), "CurrentCst.Cst[VIEWPORT_CST]");

    UploadChangedConstants(device);

    // Most shaders read few of them.
    const auto set = [&](PixelConstant constant, auto&& makeValues) {
        // A negative register means that the shader doesn't read the constant. The values come
        // from a function so that their calculation is skipped as well.
        const int first = shader.GetRegister(constant);
        if (first < 0)
            return;
        const auto values = makeValues();
        device.SetConstants(platform::ShaderStage::Pixel, first, &values[0].x, static_cast<int>(values.size()));
    };
    set(PixelConstant::TerrainReflectance, [] { return std::array{ TerrainReflectance }; });
    set(PixelConstant::Material, [&] {
        // The first w is the mask flag and is put back after the multiplication: a light with an
        // alpha of 0.5 would turn a flag of 1 into 0.5. The second w is the material's alpha and
        // does take the light's.
        return std::array{ WithW(Times(material->Color, light->Color), material->Color.w), Times(material->SecondColor, light->Color),
                           material->Params[0] };
    });
    set(PixelConstant::DLight, [&] { return std::array{ light->Direction, light->Light, light->Ambient }; });
    set(PixelConstant::Subject, [&] { return std::array{ Subject.Disc, Subject.Depth }; });
    set(PixelConstant::Wader, [&] { return std::array{ GetFeetInObject() }; });
    set(PixelConstant::DSkyColor, [&] { return std::array{ light->Sky }; });
    set(PixelConstant::Refraction, [&] { return std::array{ WithW(material->SecondColor + material->Color, material->Params[1].x) }; });
    set(PixelConstant::MaterialParams, [&] { return std::array{ material->Params[1] }; });
    set(PixelConstant::DeltaTime, [&] { return std::array{ Clock }; });
    // Relies on consecutive enumerators: OmniCst to OmniCst3, and the three that start at Omni0
    // and at ProjSpot0.
    for (int i = 0; i < 3; ++i) {
        const auto nth     = [i](PixelConstant first) { return static_cast<PixelConstant>(static_cast<int>(first) + i); };
        const auto getLamp = [&]() -> const OmniConstant_K& {
            const auto* const lamp = Get<OmniConstant_K>(static_cast<ConstantKind>(OmniCst + i));
            // A missing lamp is sent as NoLight and not left out, because the registers would
            // still hold the lamp of an earlier draw.
            return lamp ? *lamp : NoLight;
        };
        set(nth(PixelConstant::Omni0), [&] {
            const OmniConstant_K& lamp = getLamp();
            // Color.w takes the place of Position.w in the first register, so Position.w moves to
            // the front of the third.
            return std::array{ WithW(lamp.Position, lamp.Color.w), lamp.Direction,
                               Vec4f{ lamp.Position.w, lamp.Shape.x, lamp.Shape.y, lamp.Shape.z }, lamp.Color };
        });
        set(nth(PixelConstant::ProjSpot0), [&] { return std::to_array(getLamp().Projector.Columns); });
    }
}
