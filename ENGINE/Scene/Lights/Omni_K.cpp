/*
 * Handles a point light that can be narrowed to a cone and can project a texture. The setters keep
 * derived values in step: the lit colour, the bounding radius and the two numbers that turn a
 * cosine into brightness. ComputeBounds renews the projector of a spot from its node.
 */
#include "Scene/Lights/Omni_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Node_K.h"

#include <cmath>

namespace {

// Keeps UpdateSpot from dividing by zero when both angles are equal; the scale then ends at 1000.
constexpr float SharpestRim = 0.001f;  // difference of cosines

/// Positions in light space to a texture that fills the cone.
Mat4x4 MakeProjection(float halfAngle)
{
    const float  size = 1 / std::tan(halfAngle);
    // Depth 1 maps to 0 and depth 100 to 1 once divided by w, which is the depth itself.
    const Mat4x4 projection{ { { size, 0, 0, 0 }, { 0, size, 0, 0 }, { 0, 0, 100.0f / 99, 1 }, { 0, 0, -100.0f / 99, 0 } } };
    // Brings -1 to 1 into 0 to 1 and turns y over, as texture rows run downwards.
    const Mat4x4 toTexture{ { { 0.5f, 0, 0, 0 }, { 0, -0.5f, 0, 0 }, { 0, 0, 1, 0 }, { 0.5f, 0.5f, 0, 1 } } };
    return projection * toTexture;
}

}  // namespace

Omni_K::Omni_K() : Object_K(GeometryType::Omni)
{
    Flags   = { ObjectFlag::NotInCollision, ObjectFlag::Drawn, ObjectFlag::Enabled };
    BSphere = { 0, 0, 0, 1 };
}

void Omni_K::Load(ReadCursor_K& cursor)
{
    Projector  = cursor.Read<Mat4x4>();
    Color      = cursor.Read<Vec3f>();
    Intensity  = cursor.Read<float>();
    LitColor   = cursor.Read<Vec3f>();
    InnerAngle = cursor.Read<float>();
    OuterAngle = cursor.Read<float>();
    SpotScale  = cursor.Read<float>();
    SpotOffset = cursor.Read<float>();
    FadeStart  = cursor.Read<float>();
    Range      = cursor.Read<float>();
    MaterialAnim.Load(cursor);
    // Needs both angles, and replaces the stored scale and offset by computed ones.
    if (IsSpot())
        UpdateSpot();
}

void Omni_K::PostLoad1()
{
    Object_K::PostLoad1();
    MaterialAnim.Resolve(*this);
}

void Omni_K::PostLoad2()
{
    SetMaterialAnim(MaterialAnim.Get());
}

bool Omni_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    MaterialAnim.MarkUsed();
    return true;
}

void Omni_K::SetMaterialAnim(MaterialAnim_K* anim)
{
    const bool usable = anim && anim->Material;
    // Without system data the given animation stays, even a null one.
    if (!usable && gData.SystemDatas)
        anim = gData.SystemDatas->DefaultMaterialAnim.Get();
    MaterialAnim = LinkTo<MaterialAnim_K>(anim);
}

void Omni_K::SetColor(const Vec3f& rgb)
{
    Color = rgb;
    UpdateColor();
}

void Omni_K::SetIntensity(float intensity)
{
    Intensity = intensity;
    UpdateColor();
}

void Omni_K::SetRange(float range)
{
    Range     = range;
    BSphere.w = range;
}

void Omni_K::SetSpot(float innerDegrees, float outerDegrees)
{
    const auto isCone = [](float degrees) { return degrees != 0 && degrees <= 180; };
    // One unusable angle leaves the old cone and the flag as they were.
    if (!isCone(innerDegrees) || !isCone(outerDegrees))
        return;
    InnerAngle = K_DegToRad(innerDegrees);
    OuterAngle = K_DegToRad(outerDegrees);
    Flags.Set(ObjectFlag::SpotLight);
    UpdateSpot();
}

void Omni_K::UpdateSpot()
{
    const float rim = std::cos(OuterAngle);
    // Half angles of 30 and 60 degrees give 1 / (0.866 - 0.5) = 2.73 and an offset of -1.37: the
    // light is 1 at 30 degrees and 0 at 60.
    SpotScale       = 1 / K_MaxFloat(std::cos(InnerAngle) - rim, SharpestRim);
    SpotOffset      = -rim * SpotScale;
}

void Omni_K::ClearSpot()
{
    Flags.Clear(ObjectFlag::SpotLight);
    SpotScale  = 0;
    SpotOffset = 0;
}

void Omni_K::ComputeBounds(Node_K& node, ObjectDatas_K* datas)
{
    Object_K::ComputeBounds(node, datas);
    if (!IsSpot())
        return;
    const Vec3f  from = node.GetWorldPosition();
    // The cone looks against the node's third axis, with its second axis as up.
    const Mat4x4 view = Mat4x4::LookAtLH(from, from - node.WorldRotMatrix.GetRow(2), node.WorldRotMatrix.GetRow(1));
    Projector         = (view * MakeProjection(OuterAngle)).Transpose();
}
