/*
 * Builds a simple animal in one figure: the skeleton first, then skin and shadow fired from clay,
 * then animations by number. A motion is a function from phase to stance, which is sampled into
 * keys for the bones. Clay is made from the skeleton, and a reused animation is copied as it
 * stands at that moment, so cries go on before that.
 */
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
    skeleton.Spheres = { { "BODY", "SPINE", { joints.Spine.x, joints.Spine.y, joints.Spine.z, joints.Radius } } };
    skeleton.Points  = { MarkBone("YEUX", "HEAD", joints.Head + K_ForwardAxis * (joints.Radius / 4)),
                         MarkBone("NUQUE", "HEAD", joints.Head) };
}

void Critter::AddPart(const std::string& name, const Clay& clay, float detail, const std::string& material)
{
    Made.Skin.Parts.push_back(Fire(clay, name, detail, material));
}

void Critter::AddCaster(const Clay& clay, float detail)
{
    Made.Caster.Parts.push_back(Fire(clay, "BODY", detail));
}

void Critter::AddEyes(const Vec3f& place, float radius, const Vec3f& iris)
{
    constexpr float smallEye = 0.012f;  // of one of a flock
    constexpr int   few = 12, many = 16;

    // The collie's 0.016 gets 16, a bee's 0.006 gets 12.
    Made.AddRigid(MakeEyeballs(place, radius, iris, radius < smallEye ? few : many), "HEAD");
}

writer::Animation& Critter::Loop(uint32_t number, float duration, const Motion& motion)
{
    constexpr int samples = 32;

    // Replaces whatever the number had, its cries too.
    return Made.Animations[number] = BoneKeys::Record(duration, samples, [&](BoneKeys& keys, float phase) {
               const Stance now = motion(phase);
               // The shift counts from the rest place, so a stance without one leaves the body
               // where it was modelled.
               keys.Place("SPINE", SpinePlace + now.Shift);
               keys.Tilt("SPINE", now.Body);
               keys.Tilt("HEAD", now.Head);
               keys.Tilt("JawDown", { now.Jaw, 0, 0 });
               keys.Tilt("TAIL1", now.Tail);
               for (const float side : BothSides) {
                   // The stride has opposite signs for fore and hind, so the left fore limb turns
                   // with the right hind one. Wings change sign with the side, and so rise
                   // together.
                   keys.Tilt(OnSide(side, "ARM"), { now.Fore + side * now.Stride, 0, side * now.Wings });
                   keys.Tilt(OnSide(side, "UPLEG"), { now.Hind - side * now.Stride, 0, 0 });
               }
           });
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
