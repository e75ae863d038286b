#include "Craft/Scenery.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Repertoire.h"
#include "Craft/Synth.h"

#include <bit>

// ---- Materials ---------------------------------------------------------------------------------------------------------

void AddPainted(Bundle& bundle, const std::string& name, writer::Bitmap picture, writer::Material material, float relief)
{
    constexpr int smallest = 8;

    // Without smaller copies a picture glitters from afar.
    picture.SmallerLevels = std::bit_width(static_cast<unsigned>(std::min(picture.Width, picture.Height) / smallest / 2));
    if (picture.Kind == Transparency::Masked)
        picture.SmallerLevels = std::min(picture.SmallerLevels, 3);
    writer::AddBitmap(bundle.File, material.Diffuse = name + "_PICTURE", picture);
    if (relief > 0) {
        writer::Bitmap normals = RaiseRelief(picture, relief);
        normals.SmallerLevels  = picture.SmallerLevels;
        writer::AddBitmap(bundle.File, material.NormalMap = name + "_RELIEF", normals);
    }
    writer::AddMaterial(bundle.File, name, material);
}

writer::Material Cutout()
{
    constexpr FlagSet<MaterialFlag> flags{ MaterialFlag::Default, MaterialFlag::TwoSided, MaterialFlag::ClampU, MaterialFlag::ClampV };
    return { .CollisionWord = 0, .Flags = flags.ToWord() };
}

writer::Material Shine(const Vec3f& brightness)
{
    writer::Material material = Cutout();
    material.Color            = {};
    material.SecondColor      = brightness;
    material.Flags |= FlagSet(MaterialFlag::Additive).ToWord();
    return material;
}

// ---- Shapes ------------------------------------------------------------------------------------------------------------

Shape Unsolid(Shape shape)
{
    shape.Mesh.IsSolid = false;
    return shape;
}

namespace {

/// From its foot, which is a little in the ground, to its top.
void AddPane(Shape& bed, const Vec3f& across, const Vec3f& upwards)
{
    constexpr float sunk = 0.16f;  // of its height

    const size_t first = bed.Mesh.Vertices.size();
    bed.Sheet(1, 1, { 1, 1 }, [&](float u, float v) { return across * (u - 0.5f) + upwards * (1 - sunk - v); });
    for (writer::MeshVertex& vertex : std::span(bed.Mesh.Vertices).subspan(first))
        vertex.Normal = K_UpAxis;
}

}  // namespace

void AddPlant(Shape& bed, float width, float height)
{
    for (const Vec3f& across : { Vec3f{ width, 0, 0 }, Vec3f{ 0, 0, width } })
        AddPane(bed, across, K_UpAxis * height);
}

void AddTuft(Shape& bed, float width, float height)
{
    constexpr int   panes = 3;
    constexpr float lean  = 0.35f;  // radians

    for (float pane = 0; pane < panes; ++pane) {
        const float heading = 2 * K_Pi * pane / panes;
        AddPane(bed, Around(heading + QuarterTurn, width), Around(heading, height * std::sin(lean), height * std::cos(lean)));
    }
}

namespace {

void LightFromBehind(Shape& glass, int columns, int rows, const Shape::Place2& place, float (*fromMiddle)(const Vec2f& uv))
{
    constexpr Vec3f bright{ 1, 0.98f, 0.9f }, amber{ 0.85f, 0.45f, 0.14f };

    const size_t first = glass.Mesh.Vertices.size();
    glass.Sheet(columns, rows, { 1, 1 }, place);
    for (writer::MeshVertex& vertex : std::span(glass.Mesh.Vertices).subspan(first))
        vertex.Color = Vec4f::FromVec3(Mix(bright, amber, Smooth(0.1f, 1, fromMiddle(vertex.Uv))));
}

}  // namespace

void AddLampGlass(Shape& lamp, float bottomRadius, float topRadius, float height)
{
    const auto place = [&](float u, float v) {
        const float radius = std::lerp(bottomRadius, topRadius, v);
        return Vec3f{ radius * std::sin(2 * K_Pi * u), height * v, radius * std::cos(2 * K_Pi * u) };
    };
    LightFromBehind(lamp, 8, 6, place, [](const Vec2f& uv) { return std::abs(2 * uv.y - 1); });
}

void AddLitPane(Shape& window, const Vec3f& min, const Vec3f& max)
{
    const auto place = [&](float u, float v) { return Vec3f{ std::lerp(max.x, min.x, u), std::lerp(min.y, max.y, v), min.z }; };
    LightFromBehind(window, 6, 6, place, [](const Vec2f& uv) { return std::hypot(2 * uv.x - 1, 2 * uv.y - 1) / 1.3f; });
}

void AddDish(Shape& shape, float radius, float height, const Vec3f& color)
{
    // From its middle outwards, and back below: how far out, how high, and how light.
    constexpr Vec3f profile[] = { { 0, 0.2f, 0.78f },     { 0.45f, 0.2f, 0.74f },  { 0.62f, 0.22f, 0.5f }, { 0.68f, 0.5f, 0.62f },
                                  { 0.72f, 0.68f, 0.8f }, { 0.95f, 0.95f, 0.86f }, { 1, 1, 0.95f },        { 1.01f, 0.9f, 0.7f },
                                  { 0.7f, 0.1f, 0.4f },   { 0.6f, 0, 0.3f } };
    constexpr int   rings     = static_cast<int>(std::size(profile)) - 1;

    const auto at = [&](float share) {
        const float way  = K_Clamp(share, 0, 1) * rings;
        const int   ring = std::min(static_cast<int>(way), rings - 1);
        return Vec3f::Lerp(profile[ring], profile[ring + 1], way - static_cast<float>(ring));
    };
    const size_t first = shape.Mesh.Vertices.size();
    shape.Use("PAINT").Sheet(rings, 32, { 1, 1 }, [&](float u, float v) {
        const Vec3f cut = at(u);
        return Vec3f{ -cut.x * radius * std::cos(2 * K_Pi * v), cut.y * height, cut.x * radius * std::sin(2 * K_Pi * v) };
    });
    for (writer::MeshVertex& vertex : std::span(shape.Mesh.Vertices).subspan(first))
        vertex.Color = Vec4f::FromVec3(color * at(vertex.Uv.x).z);
}

void AddSlime(Shape& shape, const Vec3f& centre, float radius)
{
    constexpr Vec3f round{ 1, 1, 1 }, green{ 0.6f, 0.74f, 0.12f }, gleam{ 0.94f, 1, 0.8f };
    constexpr float goldenTurn = 2.4f, proud = 1.006f;
    constexpr int   gleams = 7;

    shape.Use("SLIME").Tint(green, 1).Ball(centre, round * radius, 24).Tint(gleam, 1);
    for (int i = 0; i < gleams; ++i) {
        const float up = 0.85f - 1.7f * static_cast<float>(i) / (gleams - 1), reach = i % 3 == 0 ? 0.3f : 0.13f;
        const Quat  turn = Quat::FromTo(K_ForwardAxis, Around(goldenTurn * static_cast<float>(i), std::sqrt(1 - up * up), up));
        shape.Sheet(12, 3, { 1, 1 }, [&](float u, float v) {
            const float out = std::sin(reach * v), around = -2 * K_Pi * u;
            return centre + turn.RotateVec3({ out * std::cos(around), out * std::sin(around), std::cos(reach * v) }) * (proud * radius);
        });
    }
}

// ---- Placing them ------------------------------------------------------------------------------------------------------

void BuildInPlace(Spot in, Shape shape)
{
    std::erase_if(shape.Mesh.Parts, [](const writer::Mesh::Part& part) { return part.Indices.empty(); });
    if (shape.Mesh.Parts.empty())
        return;
    const Vec3f middle = shape.Mesh.GetBounds().GetCentre();
    for (writer::MeshVertex& vertex : shape.Mesh.Vertices)
        vertex.Position -= middle;
    for (writer::Mesh::Sphere& sphere : shape.Mesh.Spheres)
        sphere.Place -= { middle.x, middle.y, middle.z, 0 };
    for (writer::Mesh::Box& box : shape.Mesh.Boxes)
        box.Room = { box.Room.Min - middle, box.Room.Max - middle };
    in.Build(shape, middle);
}

void AddWithShadow(Bundle& bundle, const std::string& name, const Shape& shape, const Shape& caster)
{
    writer::AddMesh(bundle.File, name, shape.Mesh);
    writer::AddShadowMesh(bundle.File, name + "_SHADOW_MESH", caster.Mesh);
    writer::AddLod(bundle.File, name + "_SHADOW", { .Shadow = name + "_SHADOW_MESH", .Room = shape.Mesh.GetBounds() });
}

Spot PutWithShadow(Spot in, const std::string& name, const Vec3f& place, float heading)
{
    const Spot thing = in.Put(name, place, heading);
    thing.Put(name + "_SHADOW", {});
    return thing;
}

namespace {

Spot BuildWithCaster(Spot in, const Shape& shape, const Shape& caster, const Vec3f& place, float heading)
{
    const std::string name = in.GetLevel().MakeName("MESH");
    AddWithShadow(in.GetLevel(), name, shape, caster);
    return PutWithShadow(in, name, place, heading);
}

}  // namespace

Spot BuildWithShadow(Spot in, const Shape& shape, const Vec3f& place, float heading)
{
    return BuildWithCaster(in, shape, shape, place, heading);
}

Spot BuildRoundWithShadow(Spot in, const Shape& shape, const Vec3f& place, float heading)
{
    return BuildWithCaster(in, shape, MakeCaster(shape), place, heading);
}

Spot PutLight(Spot in, const Vec3f& place, const writer::Omni& light)
{
    const std::string name = in.GetLevel().MakeName("LIGHT");
    writer::AddOmni(in.GetLevel().File, name, light);
    return in.Put(name, place);
}

namespace {

/// Dry wood that bursts now and then, over a low breath.
writer::Sound MakeCrackle()
{
    constexpr float round = 6;

    Synth fire;
    fire.Whoosh(round, 260, 320, 0.12f).At(round / 2).Whoosh(round, 320, 260, 0.12f);
    for (int i = 0; i < 60; ++i)
        fire.At(round * Random(i, 0, 14))
            .Hiss(0.012f + 0.03f * Random(i, 1, 14), 1500 + 3500 * Random(i, 2, 14), 900, 0.4f * Random(i, 3, 14));
    return fire.Loop(round);
}

}  // namespace

Spot PutFirelight(Spot in, const Vec3f& place, const writer::Omni& light)
{
    constexpr int   flickers = 24;
    constexpr float seconds = 0.12f, dimmest = 0.75f;

    writer::AnimFrame glow{ .Duration = flickers * seconds };
    for (int i = 0; i <= flickers; ++i)
        glow.Color.push_back({ static_cast<float>(i) * seconds, light.Color * std::lerp(dimmest, 1.0f, Random(i % flickers, 0, 9)) });
    if (in.GetLevel().IsFirst("FIRE_CRACKLE"))
        writer::AddSound(in.GetLevel().File, "FIRE_CRACKLE", MakeCrackle());
    glow.Messages = { SoundKey(0, "FIRE_CRACKLE", 0.7f) };

    const Spot lamp = PutLight(in, place, light);
    lamp.Animate(glow);
    return lamp;
}

writer::AnimFrame Sway(const Vec3f& axis, float reach, float period, float late)
{
    constexpr int keys = 12;

    writer::AnimFrame sway{ .Duration = period };
    for (int key = 0; key <= keys; ++key) {
        const float share = static_cast<float>(key) / keys;
        sway.Rotation.push_back({ period * share, Quat::SetAxisAngle(reach * std::sin(2 * K_Pi * (share - late)), axis) });
    }
    return sway;
}
