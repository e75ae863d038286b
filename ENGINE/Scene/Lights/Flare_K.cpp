/*
 * Loads the elements of a lens flare and works out how strongly its lamp shines into the camera.
 * Loading first resolves the links to the animations and then takes the material handles from
 * them. Project reads only the context and its node.
 */
#include "Scene/Lights/Flare_K.h"

#include "Rendering/DrawContext_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Node_K.h"

Flare_K::Flare_K() : Object_K(GeometryType::Flare)
{
    Flags.Set({ ObjectFlag::NotInDisplay, ObjectFlag::NotInCollision, ObjectFlag::Effect });
}

void Flare_K::Load(ReadCursor_K& cursor)
{
    // Four floats of colour, two of size and place and eight of texture coordinates make 14; the
    // name is the link that MaterialAnim reads.
    constexpr size_t storedElement = 14 * sizeof(float) + sizeof(Name_K);
    Enabled                        = cursor.Read<bool>();
    Elements.LoadCount(cursor, storedElement);
    for (FlareElement& element : Elements) {
        element.Color    = cursor.Read<Vec4f>();
        element.HalfSize = cursor.Read<float>();
        element.Place    = cursor.Read<float>();
        cursor.ReadInto(std::span(element.Uv));
        element.MaterialAnim.Load(cursor);
    }
}

void Flare_K::PostLoad1()
{
    Object_K::PostLoad1();
    for (FlareElement& element : Elements)
        element.MaterialAnim.Resolve(*this);
}

void Flare_K::PostLoad2()
{
    for (FlareElement& element : Elements)
        if (element.MaterialAnim)
            element.Material = element.MaterialAnim->Material.GetHandle();
}

void Flare_K::ReleaseData()
{
    Object_K::ReleaseData();
    Elements.Clear(true);
}

bool Flare_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    for (const FlareElement& element : Elements)
        element.MaterialAnim.MarkUsed();
    return true;
}

std::optional<Flare_K::View> Flare_K::Project(const DrawContext_K& context) const
{
    constexpr float nearest = 1;
    const Node_K&   node    = *context.Node;
    View            view{ context.ViewMatrix.TransformPoint(node.GetWorldPosition()), 0, node.WorldScale };
    // Written as negations so that NaN is refused too.
    if (!(view.Position.z > nearest) || !(view.Scale >= 0))
        return {};

    // Less at the edge of the picture, too.
    const float middle = view.Position.z / view.Position.GetNorm();
    // A lamp at (3, 0, 4) in view space has a middle of 4 / 5, so pointing straight against the
    // camera direction gives 0.8.
    const float facing = -context.CameraDirection.ToVec3().DotProduct(node.GetWorldMatrix().GetRow(2)) * middle;
    if (!(facing > K_Epsilon))
        return {};
    view.Facing = K_Clamp(facing, 0, 1);
    return view;
}

Vec3f K_ClampToDepth(const Vec3f& place, float depth)
{
    // With depth 5, (2, 0, 10) becomes (1, 0, 5), the same spot on the screen.
    return place.z > depth ? place * (depth / place.z) : place;
}
