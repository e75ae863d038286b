// Up on his toes, nose in the wind, eyes half shut.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr float Round = 1.8f;  // seconds: to the left and to the right, with three snuffs at each side

Pose SniffingAt(float phase)
{
    const float side = Fraction(2 * phase), snuff = Bump(0.3f, 0.08f, side) + Bump(0.48f, 0.08f, side) + Bump(0.66f, 0.08f, side);

    Pose pose     = Standing();
    pose.Hips     = { 0, 0.006f + 0.002f * snuff, 0.004f };
    pose.Body.x   = 0.12f;
    pose.Chest    = { -0.1f - 0.05f * snuff, 0.2f * Wave(phase), 0 };
    pose.Head     = { -0.45f - 0.12f * snuff, 0.4f * Wave(phase), 0 };
    pose.RightArm = pose.LeftArm = { 0.5f, 0.1f, 1.4f };
    pose.RightFoot.Heel = pose.LeftFoot.Heel = 0.5f;
    pose.RightFoot.Toes = pose.LeftFoot.Toes = 0.5f;
    pose.Ears                                = 0.3f + 0.15f * snuff;
    pose.TailSide                            = -0.4f * Wave(phase);
    pose.Blink                               = 0.5f;
    return pose;
}

}  // namespace

void TeachSniffing(Repertoire& hero)
{
    hero.Loop(Anim::Smell, Round, SniffingAt);
    // With his arms full only the head joins in.
    std::erase_if(hero.Loop(Anim::SmellOverlay, Round, SniffingAt).Bones,
                  [](const writer::Animation::Bone& bone) { return bone.Name != "NECK" && bone.Name != "HEAD"; });

    Synth snuffs;
    for (const float time : { 0.2f, 0.36f, 0.52f })
        snuffs.At(time).Whoosh(0.11f, 2600, 4200, 0.22f);
    hero.Sounds[Sound::Sniff] = snuffs.Loop(Round / 2);
}
