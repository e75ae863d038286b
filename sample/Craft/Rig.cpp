/*
 * Helpers for building and moving figures: they spread places over an egg, turn clay into skin
 * parts, shape eyes, and gather bone keys into an animation. Left and right are told apart by a
 * side of 1 or -1, which mirrors x.
 */
#include "Craft/Rig.h"

#include "Craft/Repertoire.h"

std::string OnSide(float side, const char* bone)
{
    return std::string(side > 0 ? "LEFT" : "RIGHT") + bone;
}

Vec3f SeedDirection(int index)
{
    constexpr float goldenTurn = 0.382f;

    // In whole turns, as Wave and Swell expect: index 3 gives 1.146, which points the same way as
    // 0.146.
    const float around = goldenTurn * static_cast<float>(index);
    return { Wave(around), 0, Swell(around) };
}

Vec3f SeedOnEgg(int index, float up, const Vec3f& radii)
{
    // The ring narrows towards the ends: up 0.6 leaves 0.8 of the radii. Beyond -1 to 1 the root
    // has no real value.
    const Vec3f out = SeedDirection(index) * std::sqrt(1 - up * up);
    return { radii.x * out.x, radii.y * up, radii.z * out.z };
}

writer::Skeleton::Sphere MarkBone(const std::string& name, const std::string& bone, const Vec3f& place, float radius)
{
    return { .Name = name, .Bone = bone, .Place = { place.x, place.y, place.z, radius }, .Flags = 0 };
}

writer::Skin::Part Fire(const Clay& clay, const std::string& name, float detail, const std::string& material)
{
    writer::Skin::Part part = clay.Build(detail);
    part.Name               = name;
    part.Material           = material;
    return part;
}

void Cover(writer::Skin::Part& part, const std::string& material, float pictures)
{
    part.Material = material;
    for (writer::SkinVertex& vertex : part.Vertices)  // aslant, so that it is drawn out on no side
        vertex.Uv = Vec2f{ vertex.Position.x + 0.7f * vertex.Position.z, vertex.Position.y + 0.4f * vertex.Position.z } * pictures;
}

Shape MakeEyeballs(const Vec3f& place, float radius, const Vec3f& iris, int sides)
{
    constexpr Vec3f round{ 1, 1, 1 }, white = round, black{ 0.02f, 0.02f, 0.03f };

    Shape eyes;
    eyes.Use("PAINT");
    for (const float side : BothSides) {
        const Vec3f eye = OnSide(side, place), look = OnSide(side, { 0.35f, 0.1f, 0.93f }) * radius;
        eyes.Tint(iris, 1).Ball(eye, round * radius, sides);
        // The pupil's ball reaches to about 0.64 + 0.56 = 1.2 radii, so just a cap of it shows
        // through the eyeball.
        eyes.Tint(black, 1).Ball(eye + look * 0.64f, round * (0.56f * radius), sides);
        eyes.Tint(white, 1).Ball(eye + look * 1.06f + K_UpAxis * (0.25f * radius), round * (0.15f * radius), sides / 2);
    }
    return eyes;
}

writer::Animation BoneKeys::Record(float duration, int samples, const std::function<void(BoneKeys&, float)>& pose)
{
    BoneKeys keys;
    for (int i = 0; i <= samples; ++i) {
        const float phase = static_cast<float>(i) / static_cast<float>(samples);
        // Set before the pose is asked for, since Turn, Place and Scale stamp their keys with it.
        // There must be at least one sample, as the phase is divided by their number.
        keys.Time         = duration * phase;
        pose(keys, phase);
    }

    writer::Animation animation{ .Duration = duration };
    for (auto& [name, bone] : keys.Bones) {
        // Entries arise in the map when a bone is first used, without a name, so it is filled in
        // here.
        bone.Name = name;
        animation.Bones.push_back(std::move(bone));
    }
    return animation;
}
