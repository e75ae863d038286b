/*
 * Puts the finishing touches on a beast: it joins a modelled figure, its recorded moves, its
 * collision spheres and its cries into one Beast, and gives the makers small helpers that set keys
 * in an animation. FinishEnemy builds upon FinishBeast, adding signs before it and ground
 * corrections and cries after it. The moves are copied into the body there, so a maker has to set
 * its warnings, strikes and touches before it calls either.
 */
#include "Cast/Beasts/Moor.h"

#include "Animation/MessageTrack.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr uint32_t WarningSound = 1, NoticeSound = 2, ThudSound = 4;

// The voice scales with the pitch, so that one number tunes it: at 900 the warning's first tone
// gets 900 and 1170. Thud and break keep fixed numbers, whoever falls.
SoundSet MakeCries(float pitch)
{
    constexpr float reedy = 0.7f;

    return {
        { WarningSound,
          Synth().Tone(0.12f, pitch, 1.3f * pitch, 0.4f, reedy).At(0.13f).Tone(0.22f, 1.1f * pitch, 1.6f * pitch, 0.4f, reedy).Once() },
        { NoticeSound, Synth()
                           .Tone(0.07f, 1.7f * pitch, 2.1f * pitch, 0.4f, reedy)
                           .At(0.1f)
                           .Tone(0.12f, 2.1f * pitch, 2.6f * pitch, 0.4f, reedy)
                           .Once() },
        { Sound::Cry,
          Synth().Tone(0.2f, 2 * pitch, 1.2f * pitch, 0.5f, reedy).Tone(0.09f, 190, 70, 0.8f).Hiss(0.06f, 1500, 700, 0.5f).Once() },
        { Sound::EnemyDeath, Synth()  // a squeal, a whistle while it spins, and it is gone
                                 .Tone(0.3f, 1.8f * pitch, 0.8f * pitch, 0.45f, reedy)
                                 .At(0.45f)
                                 .Tone(0.85f, 1.2f * pitch, 3.5f * pitch, 0.3f, reedy)
                                 .At(1.4f)
                                 .Tone(0.06f, 700, 180, 0.8f)
                                 .Hiss(0.12f, 2600, 900, 0.4f)
                                 .Once() },
        { ThudSound, Synth().Tone(0.1f, 150, 65, 0.7f).Hiss(0.07f, 800, 300, 0.4f).Once() },
        { Sound::Break, Synth().Tone(0.25f, 130, 50, 0.7f).Hiss(0.4f, 1200, 250, 0.6f).Once() },
    };
}

// The key's name is put together from kind and number: "E_STOAT" and 1 give "E_STOAT_SOUND1".
void AddCry(writer::Animation& animation, const std::string& kind, uint32_t sound, float time)
{
    AddKey(animation, SoundKey(time, kind + "_SOUND" + std::to_string(sound)));
}

}  // namespace

Beast FinishBeast(Figure figure, const BeastMoves& moves, float radius, float pitch, const std::string& defines)
{
    // Its centre lies one radius up, so the sphere just rests on the ground: 0.06 up for a radius
    // of 0.06.
    const Vec4f body{ 0, radius, 0, radius };

    figure.Animations = moves.Animations;
    return { std::move(figure),
             { .Spheres = { { "DURL", body, SurfaceFlag::Solid }, { "COLLECT", body, 0 } },
               .Defines = defines + ";HEIGHT " + std::to_string(moves.Build.Height),
               .Sounds  = MakeCries(pitch) } };
}

Beast FinishEnemy(const std::string& kind, Figure figure, const BeastMoves& moves, float radius, float pitch, const std::string& defines)
{
    AddBeastSigns(figure, moves.Build);
    Beast enemy =
        FinishBeast(std::move(figure), moves, radius, pitch, defines + ";IMPACT_FX FX_Struck;DEATH_FX FX_VANQUISHED;BOMB_IMPACT 1");
    // These moves must be there by now, from TeachEnmity or from a maker that has replaced one;
    // corrected here, a replacement is lifted as well.
    for (const Anim::Id struck : { Anim::ImpactEnemy, Anim::Eject, Anim::EjectLand, Anim::Dazed, Anim::EnemyDeath })
        KeepAboveGround(enemy.Body, enemy.Body.Animations[struck]);
    AddCry(enemy.Body.Animations[Anim::Notice], kind, NoticeSound, 0.1f);
    AddCry(enemy.Body.Animations[Anim::EjectLand], kind, ThudSound, 0.01f);
    return enemy;
}

void AddWarning(writer::Animation& animation, const std::string& kind, float time)
{
    AddCry(animation, kind, WarningSound, time);
}

void AddStrike(writer::Animation& animation, float from, float to)
{
    AddKey(animation, { from, MsgStrikeBegins });
    AddKey(animation, { to, MsgStrikeEnds });
}

void AddTouch(writer::Animation& animation, float time)
{
    AddKey(animation, { time, MsgActionTouches }, "LINK");
}
