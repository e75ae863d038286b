#include "Cast/Critters/Critter.h"

Critter::Critter(const Joints& joints) : SpinePlace(joints.Spine)
{
    writer::Skeleton& skeleton = Made.Skeleton;

    skeleton.Bones = { { "SOL", "", {} },
                       { "SPINE", "SOL", joints.Spine },
                       { "HEAD", "SPINE", joints.Head },
                       { "JawDown", "HEAD", joints.Jaw },
                       { "LINK", "HEAD", joints.Mouth },
                       { "TAIL1", "SPINE", joints.Tail } };
    OnBothSides([&](auto at, const std::string& side) {
        skeleton.Bones.push_back({ side + "ARM", "SPINE", at(joints.Arm) });
        skeleton.Bones.push_back({ side + "UPLEG", "SPINE", at(joints.Leg) });
    });
    const auto ball  = [](const Vec3f& place, float radius) { return Vec4f{ place.x, place.y, place.z, radius }; };
    skeleton.Spheres = { { "BODY", "SPINE", ball(joints.Spine, joints.Radius) } };
    skeleton.Points  = { { "YEUX", "HEAD", ball(joints.Head + K_ForwardAxis * (joints.Radius / 4), 0) },
                         { "NUQUE", "HEAD", ball(joints.Head, 0) } };
}

void Critter::AddPart(const std::string& name, const Clay& clay, float detail, const std::string& material)
{
    writer::Skin::Part& part = Made.Skin.Parts.emplace_back(clay.Build(detail));
    part.Name                = name;
    part.Material            = material;
}

void Critter::AddEyes(Clay& clay, const Vec3f& place, float radius, const Vec3f& color)
{
    const Vec3f size{ radius, radius, radius };
    OnBothSides([&](auto at, const std::string&) {
        clay.On("HEAD").Blend(0).Tint(color).Ball(at(place), size);
        clay.Tint({ 0.02f, 0.02f, 0.03f }).Ball(at(place + Vec3f{ 0.2f, 0.1f, 0.5f } * radius), size * 0.65f);
    });
}

writer::Animation& Critter::Loop(uint32_t number, float duration, const Motion& motion)
{
    constexpr int samples = 32;

    std::map<std::string, writer::Animation::Bone> tracks;
    for (int i = 0; i <= samples; ++i) {
        const float  phase = static_cast<float>(i) / samples;
        const Stance now   = motion(phase);
        const auto   turn  = [&](const char* bone, const Vec3f& angles) {
            tracks[bone].Rotation.push_back({ phase * duration, Quat::FromEuler(angles) });
        };
        tracks["SPINE"].Position.push_back({ phase * duration, SpinePlace + now.Shift });
        turn("SPINE", now.Body);
        turn("HEAD", now.Head);
        turn("JawDown", { now.Jaw, 0, 0 });
        turn("TAIL1", now.Tail);
        turn("LEFTARM", { now.Fore + now.Stride, 0, now.Wings });
        turn("RIGHTARM", { now.Fore - now.Stride, 0, -now.Wings });
        turn("LEFTUPLEG", { now.Hind - now.Stride, 0, 0 });
        turn("RIGHTUPLEG", { now.Hind + now.Stride, 0, 0 });
    }
    writer::Animation& animation = Made.Animations[number] = { .Duration = duration };
    for (auto& [name, track] : tracks) {
        track.Name = name;
        animation.Bones.push_back(std::move(track));
    }
    return animation;
}

writer::Animation& Critter::Once(uint32_t number, float duration, const Motion& motion)
{
    writer::Animation& animation = Loop(number, duration, motion);
    animation.Loops              = false;
    return animation;
}

void Critter::Reuse(uint32_t number, std::initializer_list<uint32_t> others)
{
    for (const uint32_t other : others)
        Made.Animations[other] = Made.Animations.at(number);
}
