/*
 * Turns the visible particles of an effect into packets for the renderer, one emitter at a time.
 * An EmitterDrawing takes material, tint, axes and fog once, then receives the particles of each
 * group whose sphere is in view. Ordinary particles collect as four vertices each and leave
 * together when the group is flushed, whereas hot air queues a packet per particle at once. The
 * packet depth must therefore be set before a group's particles are added.
 */
#include "LIBPC_Common/Renderer/ParticlesDataPC_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Node_K.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/Particles/Particles_K.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

/// The particles of one emitter on their way to the renderer.
class EmitterDrawing {
public:
    EmitterDrawing(D3D_Renderer_K& renderer, const DrawContext_K& context, const ParticleEmitterDef& emitter)
        : Renderer(renderer), View(context.ViewMatrix), Flags(emitter.Values.Flags)
    {
        // Comes first, because tint, type and texture matrix are read from the renderer's current
        // material.
        Renderer.BindMaterial(emitter.Material.Get());
        const Material_K& material = *Renderer.GetCurrentMaterial();
        const Vec3f       colour   = (material.Color.ToVec3() + material.SecondColor) * context.Alpha;
        Tint                       = { colour.x, colour.y, colour.z, material.Color.w * context.Alpha };
        IsHotAir                   = material.GetType() == MaterialType::HotAir;
        SetTextureCorners(material.TextureMatrix);

        // A row of the view matrix is an axis of the particles' space as the camera sees it. Rows
        // 2 and 0 are z and x, so the picture lies flat. With Upright only the up axis is
        // replaced, and the picture still turns to the camera about it. Horizontal wins when both
        // flags are set.
        if (Flags.Has(EmitterFlag::Horizontal)) {
            Right = View.GetRow(2);
            Up    = View.GetRow(0);
        } else if (Flags.Has(EmitterFlag::Upright)) {
            Up = View.GetRow(1);
        }
        if (IsHotAir) {
            // The particle block begins at register 50, as do those for bones, patches and others,
            // so its place is claimed before any block is acquired.
            Renderer.ClaimRegisters(ParticleCst);
            Renderer.SetPacketLayer(DistortionLayer1);
            constexpr uint16_t state = DepthTest | ColorWrite | AlphaWrite | AlphaBlend;
            Renderer.SetRenderFlags(Tint.w < 1 ? state | HighAlphaReference : state);
            // One copy of the disc serves the whole emitter; its particles differ only in their
            // constants.
            Disc  = &Renderer.NewPrimitive();
            *Disc = Renderer.GetHeatDisc();
        }
        if (const auto* const fog = static_cast<const HFogData_K*>(context.FogEnv)) {  // nothing else is a fog environment
            HasFog   = true;
            FogPlane = K_ComputeFogPlane(View, fog);
            Renderer.SetFogColour(fog->FogColor);
        }
    }

    void Add(const ParticleElement_K& particle)
    {
        const Vec3f place = View.TransformPoint(particle.DrawnPosition);
        // The middle decides: a particle whose centre is level with the eye or behind it is
        // dropped whole. Written this way, the test also drops a NaN.
        if (!(place.z > 0))
            return;
        Vec3f right = Right, up = Up;
        // AlongWay has an effect only together with Horizontal. The height of the velocity is
        // ignored, and a particle that moves straight up or down, or not at all, keeps the
        // emitter's axes, since a zero vector can't be normalized.
        if (Flags.HasAll({ EmitterFlag::AlongWay, EmitterFlag::Horizontal })) {
            Vec3f way{ particle.Velocity.x, 0, particle.Velocity.z };
            if (way.x != 0 || way.z != 0) {
                way.Normalize();
                up    = View.TransformVector(way);
                // At a right angle to the way within the plane: a way of (0, 0, 1) gives (-1, 0,
                // 0).
                right = View.TransformVector({ -way.z, 0, way.x });
            }
        }
        const float cosine = std::cos(particle.Spin), sine = std::sin(particle.Spin);
        if (IsHotAir)
            DrawHotAir(particle, right, up, cosine, sine);
        else
            AddPicture(particle, place, right, up, cosine, sine);
    }

    /// Draws what was added since the last time, as a whole at one depth.
    void Flush(float depth)
    {
        Renderer.SetPacketDepth(depth);
        Renderer.DrawQuads3D(Vertices);
        // Keeps the allocated memory for the next group of this emitter.
        Vertices.clear();
    }

private:
    void SetTextureCorners(const std::array<Vec4f, 3>& matrix)
    {
        constexpr Vec2f corners[] = { { 0, 0 }, { 0, 1 }, { 1, 0 }, { 1, 1 } };
        // Multiplies (u, v, 1) by the matrix, whose third row is the offset: corner (1, 0) becomes
        // row 0 plus row 2. The order of the corners must match that in AddPicture, which pairs
        // them by index.
        for (int i = 0; i < 4; ++i)
            Texture[i] = { matrix[0].x * corners[i].x + matrix[1].x * corners[i].y + matrix[2].x,
                           matrix[0].y * corners[i].x + matrix[1].y * corners[i].y + matrix[2].y };
    }

    /// Shaders do the same for surfaces: what is near lies behind little of a tall fog.
    float FogBefore(const Vec3f& place) const { return 1 - std::exp2(-2 * place.GetNorm() * FogPlane.ToVec3().GetNorm() / 256); }

    /// 0 to 1: right before the lens, nearer than anybody whom it follows, it would fill the picture.
    static float GetShareBeforeLens(const Vec3f& place)
    {
        constexpr float nothing = 0.15f, whole = 0.45f;
        // The distance from the eye, as the place is in view space: 0 up to 0.15, 1 from 0.45, and
        // 0.5 at 0.3.
        return K_Clamp((place.GetNorm() - nothing) / (whole - nothing), 0, 1);
    }

    void DrawHotAir(const ParticleElement_K& particle, const Vec3f& right, const Vec3f& up, float cosine, float sine)
    {
        const Vec3f& at    = particle.DrawnPosition;
        auto&        block = Renderer.Acquire<ParticleConstant_K>(ParticleCst);
        block.Values[0]    = { right.x, right.y, right.z, cosine };
        block.Values[1]    = { up.x, up.y, up.z, sine };
        // The position goes out untransformed, unlike the two axes, which are already in view
        // space.
        block.Values[2]    = { at.x, at.y, at.z, particle.Colour.w - 0.5f };
        block.Values[3]    = Vec4f::FromVec3(particle.Colour.ToVec3());
        block.Values[4]    = { particle.Width, particle.Height, 0, 0 };
        Renderer.AddPacket(*Disc, ShaderTable_K::NormalPass);
    }

    void AddPicture(const ParticleElement_K& particle, const Vec3f& place, const Vec3f& right, const Vec3f& up, float cosine, float sine)
    {
        constexpr Vec2f corners[] = { { -0.5f, 0.5f }, { 0.5f, 0.5f }, { -0.5f, -0.5f }, { 0.5f, -0.5f } };
        const Vec4f&    own       = particle.Colour;
        // FogPlane is filled only when there is fog, so it must not be read otherwise. FogBefore
        // weakens the fog close by: where distance times the length of the plane's normal is 128,
        // it gives 1 - 2^-1 = 0.5.
        const float     fog       = HasFog ? Renderer_K::ApplyDistanceFade(place, FogPlane) * FogBefore(place) : 0;
        const float     clear     = GetShareBeforeLens(place);
        const Vec4f     color{ own.x * Tint.x, own.y * Tint.y, own.z * Tint.z, own.w * Tint.w * clear };
        for (int i = 0; i < 4; ++i) {
            const float a = particle.Width * corners[i].x, b = particle.Height * corners[i].y;
            // Turns the corner by the spin within the plane of the two axes. After a quarter turn,
            // cosine 0 and sine 1, the upper left corner (-0.5, 0.5) of a 1 by 1 particle lies at
            // (0.5, 0.5).
            Vertices.push_back({ place + right * (cosine * a + sine * b) + up * (cosine * b - sine * a), fog, color, Texture[i] });
        }
    }

    D3D_Renderer_K&       Renderer;
    // A reference into the draw context, which must outlive this object.
    const Mat4x4&         View;
    FlagSet<EmitterFlag>  Flags;
    Vec4f                 Tint;
    Vec3f                 Right{ 1, 0, 0 }, Up{ 0, 1, 0 };
    std::array<Vec2f, 4>  Texture;
    std::vector<Vertex3D> Vertices;
    RenderPrimitive*      Disc     = nullptr;
    bool                  IsHotAir = false;
    bool                  HasFog   = false;
    Vec4f                 FogPlane;
};

}  // namespace

void ParticlesDataPC_K::Draw(DrawContext_K& context)
{
    // Runs before the early return, so the base class does its part even when nothing is drawn.
    ParticlesData_K::Draw(context);
    D3D_Renderer_K* const screen = D3D_Renderer_K::Get();
    if (!screen || context.Alpha < DrawContext_K::LeastAlpha)
        return;

    const auto&       effect   = static_cast<const Particles_K&>(*context.Node->Object);
    const ViewVolume& view     = context.Camera->GetViewVolume();
    D3D_Renderer_K&   renderer = *screen;
    // Emitters of the effect and of this node's data are paired by index; with 3 and 2 of them,
    // only the first 2 are drawn.
    const int         count    = std::min(effect.Emitters.GetCount(), Emitters.GetCount());
    for (int i = 0; i < count; ++i) {
        // The block is asked for before the groups are checked, so an emitter without groups
        // touches its block too.
        ParticleBlock_K* const block = gData.ParticlesMgr->TouchBlock(Emitters[i].Block);
        if (!block || Emitters[i].GetGroups().empty())
            continue;
        EmitterDrawing drawing(renderer, context, effect.Emitters[i]);
        for (const ParticleGroupSphere& group : Emitters[i].GetGroups()) {
            Vec4f             sphere;
            FlagSet<ClipFlag> clip;
            if (!view.TestSphereTransformed(context.ViewMatrix, group.Sphere, 1, sphere, clip))
                continue;
            // The far side of the group's sphere: a centre at 10 with radius 2 gives 12. All
            // particles of the group share this depth.
            const float depth = sphere.z + sphere.w;
            renderer.SetPacketDepth(depth);
            // Particles form a chain of indices. The walk ends after the group's count or at a
            // negative index, whichever comes first.
            for (int left = group.Count, element = group.First; left > 0 && element >= 0; --left) {
                const ParticleElement_K& particle = block->Get(element);
                drawing.Add(particle);
                element = particle.Next;
            }
            drawing.Flush(depth);
        }
    }
}
