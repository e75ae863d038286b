// What goes wrong: he is thrown back, burnt, soaked, and dropped from too high. His ears tell most of it.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

// The sign of the shake only chooses the side: body, chest and head turn with it and the tail goes
// against it. The eyes follow its size, so they close at both ends of a shake and open in the
// middle. At 0 the pose is symmetrical, and joins the shaking to other poses.
Pose Stooping(float shake)
{
    Pose pose;
    pose.Hips     = { 0, -0.016f, -0.004f };
    pose.Body     = { 0.5f, 0.15f * shake, 0 };
    pose.Chest    = { 0.1f, 0.3f * shake, 0.2f * shake };
    pose.Head     = { -0.35f, 0.5f * shake, 0.45f * shake };
    pose.RightArm = pose.LeftArm = { 0.3f, 0.5f, 0.4f };
    pose.Ears                    = 0.3f;
    pose.TailSide                = -0.8f * shake;
    pose.Blink                   = std::abs(shake);
    return pose;
}

namespace {

/// In the air and helpless: arms and legs row, each a little after the other.
Pose FlailAt(float phase, float pitch)
{
    Pose pose;
    pose.InAir     = 1;
    // The pitch is the lean of the whole body, and the caller's choice: 1.1 tips him forward for
    // FallOut, negative values lay him back.
    pose.Body      = { pitch, 0, 0.08f * Wave(phase) };
    pose.Chest     = { 0.25f, 0.15f * Wave(phase + 0.2f), 0 };
    pose.Head      = { 0.15f, 0.2f * Wave(phase + 0.4f), 0 };
    // The arms get the same swing with opposite signs: when the right one is at 1.3 + 0.8 = 2.1,
    // the left one is at 0.5. The feet below do the same.
    pose.RightArm  = { 1.3f + 0.8f * Wave(phase), 0.9f + 0.3f * Swell(phase), 0.3f };
    pose.LeftArm   = { 1.3f - 0.8f * Wave(phase), 0.9f - 0.3f * Swell(phase), 0.3f };
    pose.RightFoot = { { 0.006f, 0.014f + 0.008f * Swell(phase), 0.018f + 0.016f * Wave(phase) }, -0.3f, 0.2f };
    pose.LeftFoot  = { { -0.006f, 0.014f - 0.008f * Swell(phase), 0.018f - 0.016f * Wave(phase) }, -0.3f, 0.2f };
    pose.Ears      = -0.7f + 0.2f * Wave(phase + 0.6f);
    pose.Tail      = 0.5f;
    pose.TailSide  = 0.4f * Wave(phase + 0.5f);
    return pose;
}

/// On his tail, legs out in front. Dizziness turns his head, from -1 to 1.
Pose Seated(float dizziness)
{
    Pose pose;
    pose.Hips     = { 0, -0.028f, -0.016f };
    pose.Body     = { -0.15f, 0, 0 };
    pose.Chest    = { 0.1f, 0, 0.1f * dizziness };
    pose.Head     = { 0.15f, 0.5f * dizziness, 0.3f * dizziness };
    pose.RightArm = pose.LeftArm = { -0.7f, 0.5f, 0.1f };
    pose.RightFoot               = { { 0.008f, 0, 0.018f }, -0.7f, 0 };
    pose.LeftFoot                = { { -0.008f, 0, 0.014f }, -0.6f, 0 };
    pose.Ears                    = -0.6f;
    pose.Tail                    = 1;
    pose.Blink                   = 0.8f;
    return pose;
}

/// On his belly, all four stretched away.
Pose Flattened(float ears)
{
    Pose pose;
    pose.Hips     = { 0, -0.026f, -0.02f };
    pose.Body     = { 1.45f, 0, 0 };
    pose.Head     = { -1.0f, 0.25f, 0.1f };
    pose.RightArm = pose.LeftArm = { 1.9f, 1.0f, 0.1f };
    pose.RightFoot               = { { 0.018f, 0, -0.055f }, 1.3f, 0 };
    pose.LeftFoot                = { { -0.018f, 0, -0.052f }, 1.3f, 0 };
    pose.Ears                    = ears;
    pose.Tail                    = -0.9f;
    pose.Blink                   = 1;
    return pose;
}

/// Paws on the scorched end of him.
Pose HoldingHisTail(Pose pose)
{
    // Only the chest's pitch, the head, the arms, the ears and the tail are replaced. Hips, legs
    // and lean stay as they were, so this can be laid over a flail, a stoop or a run.
    pose.Chest.x  = -0.35f;
    pose.Head     = { -0.25f, 0, 0 };
    pose.RightArm = pose.LeftArm = { -1.1f, 0.25f, 0.7f };
    pose.Ears                    = -0.3f;
    pose.Tail                    = -0.1f;  // where it swings anyway: flames start at its tip in the pose
    return pose;
}

Pose ThrownBackAt(float time)
{
    // Four rounds of flailing a second. The lean grows from -0.5 to -1 in the first quarter of a
    // second and then stays.
    Pose pose  = FlailAt(time * 4, -0.5f - 0.5f * Ease(0, 0.25f, time));
    pose.Blink = 1 - Ease(0.15f, 0.3f, time);
    return pose;
}

Pose ShakingDryAt(float time)
{
    // Seven shakes a second, strongest at 0.25, the middle of the half second that TeachHurt gives
    // it. So he starts and ends in the plain stoop.
    return Stooping(Wave(time * 7) * Bump(0.25f, 0.25f, time));
}

PoseTrack GettingUpFromSeat()
{
    // Takes over from the flight in ThrownBackAt at 0.4, when he leans back fully and his eyes are
    // open again. Then he drops on his seat, and his head reels to one side and the other before
    // he rises.
    return PoseTrack()
        .At(0, ThrownBackAt(0.4f))
        .At(0.07f, Seated(0))
        .At(0.17f, Seated(1))
        .At(0.27f, Seated(-1))
        .At(0.4f, Stooping(0))
        .At(0.52f, Standing());
}

PoseTrack Splat()
{
    // The beginning that both hard landings share. TeachHurt appends the rest, with times after
    // the last one here, 0.55. The ears fly up on impact and fall a moment later, while the body
    // stays flat.
    return PoseTrack().At(0, Stooping(0)).At(0.07f, Flattened(0.9f)).At(0.25f, Flattened(-0.8f)).At(0.55f, Flattened(-0.9f));
}

void TeachCries(Repertoire& hero)
{
    // Makes a new Synth at each call, so what one landing adds to its thud doesn't end up in the
    // other.
    const auto thud = [] { return Synth().Tone(0.22f, 130, 50, 0.8f).Hiss(0.15f, 700, 250, 0.5f); };

    hero.Sounds[Sound::Cry]      = Synth().Tone(0.09f, 1300, 2100, 0.35f, 0.5f).At(0.08f).Tone(0.2f, 2000, 1100, 0.35f, 0.5f).Once();
    hero.Sounds[Sound::Impact]   = Synth().Hiss(0.1f, 1800, 500, 0.6f).Tone(0.14f, 220, 90, 0.6f).Once();
    hero.Sounds[Sound::WaterCry] = Synth().At(0.08f).Tone(0.3f, 1100, 2400, 0.3f, 0.6f).Once();
    hero.Sounds[Sound::Splash] =
        Synth().Hiss(0.55f, 3000, 900, 0.6f).Tone(0.12f, 260, 620, 0.4f).At(0.2f).Tone(0.07f, 500, 1000, 0.2f).Once();
    hero.Sounds[Sound::HardLanding]   = thud().At(0.06f).Tone(0.18f, 1200, 700, 0.25f, 0.5f).Once();
    hero.Sounds[Sound::DeadlyLanding] = thud().At(0.12f).Tone(0.6f, 1000, 350, 0.25f, 0.5f).Once();
    // The two yelps start 0.2 seconds apart in a loop of 0.4, so they go on evenly across the
    // seam.
    hero.Sounds[Sound::FireRun]       = Synth()
                                      .Tone(0.12f, 1500, 2100, 0.25f, 0.6f)
                                      .Whoosh(0.4f, 2500, 3500, 0.15f)
                                      .At(0.2f)
                                      .Tone(0.12f, 1700, 2300, 0.25f, 0.6f)
                                      .Loop(0.4f);

    Synth lament;
    // Each note starts 0.22 seconds after the one before and lasts 0.25, so they run into each
    // other. The last starts at 0.66 and is held for 0.7. Within each note the pitch sags by three
    // hundredths.
    for (float time = 0; const int key : { 74, 73, 72, 67 }) {
        lament.At(time).Tone(key == 67 ? 0.7f : 0.25f, PitchOf(key), PitchOf(key) * 0.97f, 0.35f, 0.7f);
        time += 0.22f;
    }
    hero.Sounds[Sound::Death] = lament.Once();
}

}  // namespace

void TeachHurt(Repertoire& hero)
{
    hero.Once(Anim::Impact, 0.8f, ThrownBackAt);
    hero.Once(Anim::ImpactLand, GettingUpFromSeat());
    // He gets up again here, with one shake to either side; the deadly landing below appends only
    // another flat pose and leaves him lying.
    hero.Once(Anim::HardLanding, Splat().At(0.8f, Stooping(0)).At(0.9f, Stooping(1)).At(1, Stooping(-1)).At(1.2f, Standing()));
    hero.Once(Anim::HardLandingDead, Splat().At(1.2f, Flattened(-1)));
    hero.Loop(Anim::FallOut, 0.3f, [](float phase) { return FlailAt(phase, 1.1f); });

    hero.Loop(Anim::ImpactWater, 0.22f, [](float phase) { return FlailAt(phase, -0.1f); });
    hero.Once(Anim::ImpactWaterLand, 0.5f, ShakingDryAt);

    hero.Loop(Anim::ImpactBurning, 0.2f, [](float phase) { return HoldingHisTail(FlailAt(phase, -0.25f)); });
    // Ends in the very pose that FireRun begins with, so the loop can follow without a jump.
    hero.Once(Anim::FireRunStart, PoseTrack().At(0, HoldingHisTail(Stooping(0))).At(0.12f, HoldingHisTail(RunAt(0))));
    // The stride of the ordinary run, but a round takes 0.24 seconds instead of 0.36: half as fast
    // again.
    AddFootfalls(hero.Loop(Anim::FireRun, 0.24f, [](float phase) { return HoldingHisTail(RunAt(phase)); }));

    TeachCries(hero);
}
