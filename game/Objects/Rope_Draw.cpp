// A rope as a tube: a ring of points around each sample, and a strip from each ring to the next.

#include "Objects/Rope_G.h"

#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Node_K.h"

namespace {

constexpr int   Sides         = 6;
constexpr int   RingPoints    = Sides + 1;  ///< the seam has two, for the texture's sake
constexpr float StepPerDepth2 = 0.2f;       ///< samples left out, for each unit of the squared distance
constexpr float MostStep      = 1e6f;
constexpr float FadeScale     = 100;  ///< fades from a hundredth of half the view's width on
constexpr float LeastDepth    = 0.01f;

/// The two last rings of a tube, their points in turns: a strip.
class Tube {
public:
    Tube(const Rope_G& rope, const Node_K& node, const DrawContext_K& context)
        : Rope(rope), ModelView(node.GetWorldMatrix() * context.ViewMatrix), Tangent(context.Tang)
    {
        if (const ObjectDatas_K* const fog = node.GetFogEnvironment(); fog && fog->IsFogEnabled())
            FogPlane = K_ComputeFogPlane(context.ViewMatrix, static_cast<const HFogData_K*>(fog));
    }

    void AddRing(const Vec3f& position, const Vec3f& tangent)
    {
        Vec3f level = K_UpAxis.Cross(tangent);
        if (!level.SafeNormalize())
            level = K_SideAxis;  // it hangs straight down
        const Vec3f centre = ModelView.TransformPoint(position);
        const Vec3f side   = ModelView.TransformVector(level) * Rope.Radius;
        const Vec3f up     = ModelView.TransformVector(Vec3f(tangent).Normalize().Cross(level)) * Rope.Radius;
        const float fog    = FogPlane ? Renderer_K::ApplyDistanceFade(centre, *FogPlane) : 0;
        const Vec4f colour{ Rope.Colour.x, Rope.Colour.y, Rope.Colour.z, GetAlphaAt(std::abs(centre.z)) };

        const int turn = Rings++ % 2;
        for (int i = 0; i < RingPoints; ++i) {
            const float share   = static_cast<float>(i) / Sides;
            const Vec2f angle   = K_SinCos(2 * K_Pi * share);
            Strip[2 * i + turn] = { centre + side * angle.x + up * angle.y, fog, colour, { share, static_cast<float>(turn) } };
        }
        if (Rings > 1)
            gData.MainRdr->DrawStrip3D(Strip);
    }

private:
    float GetAlphaAt(float depth) const
    {
        return Rope.FadeAlpha && depth > LeastDepth ? K_MinFloat(FadeScale * std::abs(Rope.Radius / Tangent / depth), 1) : 1;
    }

    const Rope_G&                        Rope;
    Mat4x4                               ModelView;
    float                                Tangent;
    std::optional<Vec4f>                 FogPlane;
    int                                  Rings = 0;
    std::array<Vertex3D, 2 * RingPoints> Strip;
};

}  // namespace

void Rope_G::Draw(DrawContext_K& context) const
{
    const Node_K* const node = Node.Get();
    if (Disabled || !Material.Get() || !node || Samples.IsEmpty())
        return;

    const Vec4f       bounds = GetWorldBounds();
    Vec4f             inView;
    FlagSet<ClipFlag> clip;
    if (!context.Camera->GetViewVolume().TestSphereTransformed(context.ViewMatrix, bounds, 1, inView, clip)
        || context.Camera->IsOccluded(bounds))
        return;

    gData.MainRdr->BindMaterial(Material.Get());
    const int step = static_cast<int>(K_Clamp(StepPerDepth2 * (inView.LengthSq() - inView.w * inView.w), 0, MostStep)) + 1;
    Tube      tube(*this, *node, context);
    for (const RopeSpan& span : Spans)
        for (int i = span.First; i < span.Last; i += step)
            tube.AddRing(Samples[i].Position, Samples[i].Tangent);
    const RopeSample& end = Samples[Samples.GetCount() - 1];
    tube.AddRing(end.Position, end.Tangent);
}
