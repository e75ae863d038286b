#include "Cast/Wagon/Wagon.h"

#include "Craft/Attach.h"
#include "Craft/Repertoire.h"
#include "Craft/Rig.h"

namespace {

constexpr Vec3f Red{ 0.7f, 0.1f, 0.08f }, Gold{ 0.95f, 0.72f, 0.2f }, Cream{ 0.92f, 0.88f, 0.75f }, Green{ 0.1f, 0.35f, 0.25f };
constexpr Vec3f Chestnut{ 0.55f, 0.3f, 0.14f }, Dark{ 0.1f, 0.07f, 0.05f };
constexpr Vec3f Sideways{ 1, 0, 0 }, Withers{ 0, 0.8f, 2.3f };
constexpr float WheelRadius = 0.36f, HalfWidth = 0.48f, HalfLength = 0.85f, Floor = 0.5f, Eaves = 1.35f;

constexpr struct {
    const char* Bone;
    float       Z;
} Axles[] = { { "FRONT_AXLE", 0.55f }, { "REAR_AXLE", -0.55f } };

constexpr struct {
    const char* Bone;
    Vec3f       Hip;
    float       Late;  ///< share of a stride
} Legs[] = { { "LEG1", { 0.11f, 0.58f, 2.28f }, 0 },
             { "LEG2", { -0.11f, 0.58f, 2.28f }, 0.5f },
             { "LEG3", { 0.11f, 0.58f, 1.72f }, 0.5f },
             { "LEG4", { -0.11f, 0.58f, 1.72f }, 0 } };

Shape MakeVan()
{
    constexpr int   stripes = 9;
    constexpr float stripe  = 2 * (HalfLength - 0.01f) / stripes;  // the lower half of the tilt lies inside the van

    Shape van;
    van.Use("PLANKS", 0.6f).Tint(Red, 0.65f).Box({ -HalfWidth, Floor, -HalfLength }, { HalfWidth, Eaves, HalfLength });
    van.Tint(Green, 0.6f).Box({ -0.42f, Floor, HalfLength }, WagonSeat + Vec3f{ 0.42f, 0, 0.15f });
    van.Use("PAINT");
    for (int i = 0; i < stripes; ++i) {
        const Shape hoop =
            Shape().Use("PAINT").Tint(i % 2 == 0 ? Cream : Green, 1).Cylinder(HalfWidth - 0.005f, HalfWidth - 0.005f, stripe, 20);
        Attach(van, hoop, { 0, Eaves, (static_cast<float>(i) - stripes / 2.0f) * stripe }, Quat::SetAxisAngle(K_Pi / 2, Sideways));
    }
    for (const float side : BothSides) {
        const float x = side * HalfWidth;
        van.Use("PAINT").Tint(Gold, 1);
        for (const float y : { Floor, Eaves })
            van.Beam({ x, y, -HalfLength }, { x, y, HalfLength }, 0.03f);
        for (const float z : { -HalfLength, 0.0f, HalfLength })
            van.Beam({ x, Floor, z }, { x, Eaves, z }, 0.025f);
        for (const float z : { -0.42f, 0.42f })
            van.Use("PAINT")
                .Tint(Gold, 1)
                .Ball({ x, 1.02f, z }, { 0.015f, 0.2f, 0.2f }, 16)
                .Use("GLOW")
                .Tint({}, 0)
                .Ball({ x, 1.02f, z }, { 0.03f, 0.15f, 0.15f }, 16);
        van.Ball({ x, 1.2f, HalfLength + 0.12f }, { 0.05f, 0.07f, 0.05f });
        van.Use("TIMBER", 0.6f).Tint(Dark, 0.4f).Beam({ side * 0.3f, Floor, HalfLength }, { side * 0.21f, 0.72f, 2.3f }, 0.02f);
    }
    return van;
}

Shape MakeWheels(float z)
{
    constexpr int spokes = 12;

    const auto rim = [](int i) {
        return Vec3f{ 0, Wave(static_cast<float>(i) / spokes), Swell(static_cast<float>(i) / spokes) } * (WheelRadius - 0.02f);
    };
    Shape wheels;
    wheels.Use("PAINT");
    for (const float side : BothSides) {
        wheels.At({ side * (HalfWidth + 0.07f), WheelRadius, z }).Tint(Red, 1).Ball({}, { 0.06f, 0.06f, 0.06f });
        for (int i = 0; i < spokes; ++i)
            wheels.Tint(Gold, 1).Beam({}, rim(i), 0.011f).Tint(Dark, 1).Beam(rim(i), rim(i + 1), 0.022f);
    }
    return wheels;
}

writer::Skin::Part MakePony(const writer::Skeleton& skeleton)
{
    constexpr Vec3f poll{ 0, 1.18f, 2.55f };

    Clay clay(skeleton);
    clay.Tint(Chestnut).Blend(0.05f).On("ROOT").Limb({ 0, 0.7f, 1.78f }, 0.21f, { 0, 0.7f, 2.22f }, 0.2f);
    clay.On("NECK").Limb(Withers, 0.14f, poll, 0.09f).Limb(poll, 0.1f, { 0, 1, 2.78f }, 0.065f);
    for (const auto& leg : Legs) {
        const Vec3f hoof{ leg.Hip.x, 0.05f, leg.Hip.z };
        clay.Tint(Chestnut).Blend(0.03f).On(leg.Bone).Limb(leg.Hip, 0.08f, hoof, 0.035f).Tint(Cream).Ball(hoof, { 0.06f, 0.06f, 0.07f });
    }
    clay.Tint(Cream).Blend(0.01f).On("ROOT").Limb({ 0, 0.8f, 1.56f }, 0.035f, { 0, 0.4f, 1.46f }, 0.06f);
    clay.On("NECK").Limb(Withers + Vec3f{ 0, 0.13f, -0.08f }, 0.045f, poll + Vec3f{ 0, 0.08f, -0.03f }, 0.05f);
    clay.Tint(Red).Ring(Withers + Vec3f{ 0, 0.05f, 0.04f }, { 0, 0.8f, 0.6f }, 0.155f, 0.035f);
    for (const float side : BothSides) {
        clay.Tint(Chestnut).Limb(poll + Vec3f{ side * 0.06f, 0.07f, 0 }, 0.03f, poll + Vec3f{ side * 0.08f, 0.18f, 0 }, 0.015f);
        clay.Tint(Dark).Ball(poll + Vec3f{ side * 0.085f, -0.01f, 0.07f }, { 0.022f, 0.022f, 0.022f });
    }
    return Fire(clay, "PONY", 0.025f);
}

/// One turn of the wheels. Pace: 0 stands, 1 trots.
writer::Animation Record(float pace)
{
    constexpr int   samples = 36;
    constexpr float strides = 3;

    return BoneKeys::Record(Tau * WheelRadius / WagonPace, samples, [pace](BoneKeys& keys, float phase) {
        const auto swing = [&](const char* bone, float angle) { keys.Turn(bone, Quat::SetAxisAngle(angle, Sideways)); };
        for (const auto& axle : Axles)
            swing(axle.Bone, pace * Tau * phase);
        for (const auto& leg : Legs)
            swing(leg.Bone, pace * 0.4f * Wave(strides * phase + leg.Late));
        swing("NECK", 0.05f * Wave(phase) + pace * 0.04f * Wave(2 * strides * phase));
    });
}

}  // namespace

Figure MakeWagon()
{
    Figure wagon;
    wagon.Skeleton.Bones   = { { "ROOT", "", {} }, { "NECK", "ROOT", Withers } };
    wagon.Skeleton.Spheres = { { "BODY", "ROOT", { 0, 1, 1, 2.2f }, 0 } };
    for (const auto& leg : Legs)
        wagon.Skeleton.Bones.push_back({ leg.Bone, "ROOT", leg.Hip });
    for (const auto& axle : Axles) {
        wagon.Skeleton.Bones.push_back({ axle.Bone, "ROOT", { 0, WheelRadius, axle.Z } });
        wagon.AddRigid(MakeWheels(axle.Z), axle.Bone);
    }
    wagon.AddRigid(MakeVan(), "ROOT");
    wagon.Skin.Parts.push_back(MakePony(wagon.Skeleton));
    wagon.Animations = { { 0, Record(0) }, { 1, Record(1) } };
    return wagon;
}
