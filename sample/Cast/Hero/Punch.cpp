// His arms are short, so all of him goes into a punch. Who has bought the other one uses his tail.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

namespace {

/// What he brings stays on his head meanwhile, and leans with him.
void KeepOnHead(Pose& pose)
{
    constexpr float waist = 0.05f, high = 0.165f;

    const float lean = pose.Body.x + pose.Chest.x;
    pose.Load        = { pose.Hips + Vec3f{ 0, waist + (high - waist) * std::cos(lean), (high - waist) * std::sin(lean) },
                         { lean, pose.Body.y, 0 },
                         1 };
}

/// From -1, wound up, to 1, the right arm at its longest.
Pose Boxing(float reach)
{
    Pose pose;
    pose.Hips      = { 0, -0.008f, 0.004f + 0.012f * reach };
    pose.Body      = { 0.15f + 0.25f * reach, -0.3f * reach, 0 };
    pose.Chest     = { 0.05f, -0.55f * reach, 0 };
    pose.Head      = { -0.15f - 0.2f * reach, 0.7f * reach, 0 };
    pose.RightArm  = { 0.6f + 1.3f * reach, 0.3f + 0.25f * reach, 0.8f - 0.8f * reach };
    pose.LeftArm   = { 0.3f - 0.7f * reach, 0.3f, 1.3f };
    pose.RightFoot = { { 0.003f, 0, -0.012f }, 0.3f + 0.3f * reach, 0.3f + 0.3f * reach };
    pose.LeftFoot  = { { -0.003f, 0, 0.012f }, 0, 0 };
    pose.Ears      = 0.45f + 0.45f * reach;
    pose.Tail      = 0.25f * reach;
    pose.TailSide  = -0.6f * reach;
    KeepOnHead(pose);
    return pose;
}

/// One turn in a hop, the tail flat behind.
Pose WhirlAt(float time)
{
    const float air = Bump(0.2f, 0.2f, time);
    Pose        pose;
    pose.InAir    = std::min(2 * air, 1.0f);
    pose.Hips.y   = 0.025f * air;
    pose.Body     = { 0.35f * air, Tau * Ease(0.03f, 0.37f, time), 0 };
    pose.RightArm = pose.LeftArm = { 0.2f, 1.3f * air, 0.2f };
    pose.Ears                    = 0.9f * air;
    pose.Tail                    = -0.4f * air;
    pose.TailSide                = 0.9f * air;
    KeepOnHead(pose);
    return pose;
}

void Strikes(writer::Animation& animation, float from, float to)
{
    AddKey(animation, { from, MsgStrikeBegins });
    AddKey(animation, { to, MsgStrikeEnds });
    AddKey(animation, { from, MsgStartEffect, 0u, 0, 0, "FX_Swipe" }, "RIGHTHAND");  // from behind he hides his fist
}

}  // namespace

void TeachPunch(Repertoire& hero)
{
    Pose rests = Standing();
    KeepOnHead(rests);
    const PoseTrack punch =
        PoseTrack().At(0, Boxing(-0.3f)).At(0.07f, Boxing(-1)).At(0.14f, Boxing(1)).At(0.23f, Boxing(0.9f)).At(0.4f, rests);
    Strikes(hero.Once(Anim::Punch, punch), 0.1f, 0.22f);
    Strikes(hero.Once(Anim::PunchBonus, 0.42f, WhirlAt), 0.1f, 0.3f);

    hero.Sounds[Sound::Punch]  = Synth().At(0.05f).Whoosh(0.16f, 700, 2200, 0.4f).Once();
    hero.Sounds[Sound::Strike] = Synth().Hiss(0.07f, 2400, 800, 0.55f).Tone(0.12f, 320, 110, 0.55f).Once();
}
