/*
 * Models a ram and teaches it a charge that is spread over several animations: it paws and rears,
 * runs with its head down, and then either butts or skids and comes about. Each of them begins
 * near the pose in which the one before may leave it, so their numbers belong together. Dazed, it
 * tumbles over instead of swaying. MakeTup records the shared moves first, replaces some, puts
 * hoofbeats on those that run, and adds its own sounds after FinishEnemy.
 */
#include "Cast/Beasts/Moor.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"

namespace {

constexpr Vec3f Fleece{ 0.86f, 0.80f, 0.66f }, Face{ 0.14f, 0.12f, 0.13f }, Horn{ 0.80f, 0.56f, 0.24f };

constexpr uint32_t HoofSound = 3, SnortSound = 4;

constexpr BeastBuild Build{ .Body     = { 0, 0.185f, -0.04f },
                            .Neck     = { 0, 0.225f, 0.06f },
                            .Jaw      = { 0, 0.228f, 0.125f },
                            .Mouth    = { 0, 0.225f, 0.19f },
                            .Tail     = { 0, 0.21f, -0.17f },
                            .Shoulder = { 0.05f, 0.14f, 0.03f },
                            .ForeFoot = { 0.052f, 0, 0.035f },
                            .Hip      = { 0.052f, 0.14f, -0.115f },
                            .HindFoot = { 0.054f, 0, -0.12f },
                            .Height   = 0.33f,
                            .Stride   = 0.29f };

/// A turn and a quarter around its ear.
void ModelHorn(Clay& clay, float side)
{
    constexpr int links = 10;

    // A spiral that tightens from 0.052 to 0.026 while it moves outwards by 0.07; without that
    // shift its coils would run into each other. Share 0 is the root, on top.
    const auto at = [side](float share) {
        const float turn = 1.2f * share, radius = 0.052f - 0.026f * share;
        return OnSide(side, { 0.028f + 0.07f * share, 0.252f + radius * Swell(turn), 0.1f - radius * Wave(turn) });
    };
    for (int i = 0; i < links; ++i) {
        const float from = static_cast<float>(i) / links, to = from + 1.0f / links;
        // Every other link is darker, which gives the horn its rings. It thins from 0.022 to
        // 0.009, and each link starts as thick as the last one ended.
        clay.Tint(Horn * (i % 2 ? 1 : 0.8f)).Limb(at(from), 0.022f - 0.013f * from, at(to), 0.022f - 0.013f * to);
    }
}

Figure Model()
{
    constexpr int   curls = 120;
    constexpr Vec3f trunk{ 0.088f, 0.08f, 0.125f };

    const writer::Skeleton skeleton = MakeBeastSkeleton(Build);
    Clay                   clay(skeleton);
    clay.Tint(Fleece).On("HIPS").Ball(Build.Body, trunk).Blend(0.005f);
    for (int i = 0; i < curls; ++i) {
        // The remainders vary the curls without chance, so that the fleece comes out the same each
        // time: sizes go from 0.016 to 0.0265. The level falls from 0.97 to about -0.75, which
        // leaves the underside without curls.
        const float size = 0.016f + 0.0035f * static_cast<float>(i * 7 % 4), down = 1.73f * static_cast<float>(i) / curls;
        clay.Tint(Fleece * (1 - 0.1f * static_cast<float>(i * 5 % 3)));
        clay.Ball(Build.Body + SeedOnEgg(i, 0.97f - down, trunk), { size, size, size });
    }
    clay.Tint(Fleece);
    for (const float side : BothSides)  // breeches
        clay.Ball(OnSide(side, Build.Hip - Vec3f{ 0, 0.01f, 0 }), { 0.036f, 0.045f, 0.042f })
            .Ball(OnSide(side, Build.Shoulder - Vec3f{ 0, 0.005f, 0 }), { 0.034f, 0.04f, 0.036f });
    clay.On("TAIL1").Limb(Build.Tail, 0.022f, Build.Tail + Vec3f{ 0, -0.04f, -0.025f }, 0.016f);
    clay.On("HEAD").Ball({ 0, 0.235f, 0.075f }, { 0.052f, 0.056f, 0.045f });
    clay.Tint(Face).Limb({ 0, 0.262f, 0.118f }, 0.038f, { 0, 0.234f, 0.176f }, 0.023f);
    clay.On("JawDown").Limb({ 0, 0.228f, 0.125f }, 0.02f, { 0, 0.21f, 0.172f }, 0.013f);
    ModelLegs(clay, Build, BeastPose::Fore, 0.021f, 0.013f);
    ModelLegs(clay, Build, BeastPose::Hind, 0.025f, 0.013f, { 0, 0, -0.012f });
    clay.On("HEAD").Blend(0.002f);
    for (const float side : BothSides) {
        ModelHorn(clay, side);
        clay.Tint(Face * 1.5f).Limb(OnSide(side, { 0.025f, 0.248f, 0.128f }), 0.012f, OnSide(side, { 0.082f, 0.228f, 0.142f }), 0.009f);
    }
    for (const Vec3f& lock : { Vec3f{ 0, 0.298f, 0.108f }, { 0.014f, 0.292f, 0.124f }, { -0.015f, 0.289f, 0.122f }, { 0, 0.282f, 0.14f } })
        clay.Tint(Fleece * (lock.x > 0 ? 0.88f : 1)).Ball(lock, { 0.016f, 0.014f, 0.015f });
    clay.Spot({ 0, 0.235f, 0.195f }, { 0.026f, 0.026f, 0.018f }, Fleece);

    Figure figure = FireBeast(skeleton, clay, 0.007f);
    GrowFur(figure, 7);
    AddBeastEyes(figure, { 0.023f, 0.272f, 0.143f }, 0.0125f, { 1, 0.8f, 0.3f });
    return figure;
}

/// It tosses its head. Its sign is kept for a charge, which doesn't always follow.
BeastPose SnortAt(float time)
{
    // The toss is over at 0.6 seconds, so the animation of 0.7 ends at rest.
    const float toss = Bump(0.3f, 0.3f, time);
    return { .Head = { -0.4f * toss, 0, 0.15f * toss * Wave(4 * time) }, .Jaw = 0.4f * toss, .Tail = 0.7f * toss };
}

/// Head down, it scrapes with one hoof; then it rears up, which is seen from the front, too, and comes down running.
constexpr float Pawing = 0.65f, ChargeStart = 1.3f;

BeastPose PawAt(float time)
{
    // By 0.65 seconds it has scraped about twice. It is up at 0.9, and comes down from 1.18 to
    // 1.3, the very end, where the charge takes over.
    const float lowered = Ease(0, 0.2f, time), scrape = 3.2f * time,
                rear = Ease(Pawing, Pawing + 0.25f, time) - Ease(ChargeStart - 0.12f, ChargeStart, time);
    // The scraping fades out as it rears, so that the hoof doesn't jump from one movement to the
    // other.
    const float paws = 1 - Ease(Pawing, Pawing + 0.15f, time), threatens = 0.35f * rear * Wave(6 * time);  // he may stay up for a while

    BeastPose pose{ .Hips  = { 0, 0.05f * rear - 0.02f * lowered, -0.05f * lowered },
                    .Body  = { 0.14f * lowered - 0.75f * rear, 0, 0 },
                    .Head  = { 0.85f * lowered - 0.7f * rear, 0, 0.12f * paws * Wave(scrape) },
                    .Jaw   = 0.5f * rear,
                    .Tail  = 1.2f * lowered,
                    .Alert = 1.5f * Ease(Pawing, Pawing + 0.12f, time) };  // whoever steps aside before that is followed
    pose.SetLegs(BeastPose::Fore, { 0.7f * rear, 1.2f * rear });
    pose.SetLegs(BeastPose::Hind, { -0.6f * rear, 0 });
    // Added once SetLegs has placed both legs of the pair alike; before it, these would be lost.
    // The fore legs beat the air by turns, and the right one alone scrapes, bent while it comes
    // forward.
    pose.Left[BeastPose::Fore].Forward += threatens;
    pose.Right[BeastPose::Fore].Forward += 0.9f * paws * lowered * Swell(scrape) - threatens;
    pose.Right[BeastPose::Fore].Bend += 1.3f * paws * lowered * std::max(-Wave(scrape), 0.0f);
    return pose;
}

BeastPose ChargeAt(float phase)
{
    BeastPose pose = BeastBoundAt(Build, phase);
    // Head and tail are held as PawAt leaves them, at 0.85 and 1.2, so that it breaks into the run
    // without a jerk.
    pose.Head.x += 0.85f;
    pose.Tail = 1.2f;
    return pose;
}

BeastPose ButtAt(float time)
{
    // It starts at its full strength, without a rise: the blow has already landed when this
    // begins. The head is shaken later, around 0.65.
    const float jolt = 1 - Ease(0.05f, 0.5f, time);
    return { .Hips = { 0, 0.03f * Bump(0.15f, 0.15f, time), -0.05f * Bump(0.2f, 0.4f, time) },
             .Body = { 0.3f * jolt, 0, 0 },
             .Head = { 0.8f * jolt, 0.35f * Bump(0.65f, 0.25f, time) * Wave(6 * time), 0 } };
}

/// On its haunches.
BeastPose SkidAt(float time)
{
    // Braced within 0.12 seconds and upright again at 0.7, when the animation is over. Its body
    // tips back while the legs reach forward against the ground.
    const float braced = Ease(0, 0.12f, time) - Ease(0.45f, 0.7f, time);

    BeastPose pose{ .Hips = { 0, -0.04f * braced, 0 }, .Body = { -0.35f * braced, 0, 0 }, .Jaw = 0.4f * braced };
    pose.SetLegs(BeastPose::Fore, { 0.4f * braced, 0 });
    pose.SetLegs(BeastPose::Hind, { 0.7f * braced, 0 });
    return pose;
}

/// Head over heels, and it lies on its back with all its hooves up; then it rolls on, and onto them.
BeastPose TumbleAt(float time)
{
    constexpr float lands = 0.45f, rises = 1.5f, stands = 1.95f, leap = 0.25f, lies = -0.08f, far = 0.12f;

    // The flight is even in time, so it turns at a steady rate: half a turn until 0.45 seconds.
    // The other half comes between 1.5 and 1.95, and makes the turn whole, so that it ends on its
    // feet.
    const float flies = K_Clamp(time / lands, 0, 1), back = Ease(rises, stands, time);
    const float down = Ease(lands - 0.1f, lands, time) - back, on = flies - back;
    // 4 * flies * (1 - flies) is a parabola that is 1 halfway, so the leap peaks at 0.225 seconds.
    // A small rebound follows around 0.57, after the landing.
    BeastPose   pose{ .Hips  = { 0, on * lies + leap * 4 * flies * (1 - flies) + 0.05f * Bump(lands + 0.12f, 0.12f, time), far * on },
                      .Body  = { K_Pi * (flies + back), 0, 0.12f * down * Wave(0.7f * time) },
                      .Head  = { 0.5f * on, 0, 0.2f * down * Wave(0.7f * time) },
                      .Jaw   = 0.5f * on,
                      .Dizzy = down,
                      .Whirl = Tau * time };
    for (const BeastPose::Pair pair : { BeastPose::Fore, BeastPose::Hind }) {  // feebly
        const float phase = 1.1f * time + 0.3f * static_cast<float>(pair);
        // The bend stays between 0.3 and 1.1 while it lies there, so the legs don't stretch out
        // stiffly.
        pose.Left[pair]   = { 0.45f * on * Wave(phase), on * (0.7f + 0.4f * Swell(phase)) };
        pose.Right[pair]  = { 0.45f * on * Wave(phase + 0.4f), on * (0.7f + 0.4f * Swell(phase + 0.4f)) };
    }
    return pose;
}
constexpr float Tumble = 2;  // seconds

constexpr float Snort = 0.6f;  ///< seconds

/// It has missed. The game has turned it round at once: it comes about from where it looked, shakes its head, and snorts.
BeastPose ComeAboutAt(float time)
{
    const float vexed = Bump(Snort + 0.1f, 0.45f, time);

    // 2.5 cycles a second make three whole ones in 1.2 seconds, so the walk ends where it began.
    BeastPose pose = BeastWalkAt(Build, 2.5f * time);
    // It starts half a turn away from where the game has it face, and has caught up after a
    // second. Added, so that the walk's sway is kept.
    pose.Body.y += K_Pi * (1 - Ease(0, 1, time));
    pose.Head = { 0.35f * vexed, 0.75f * vexed * Wave(4.5f * time), 0.25f * vexed * Wave(4.5f * time + 0.25f) };
    pose.Jaw  = 0.5f * vexed;
    return pose;
}

/// He may come from behind: so he is heard.
void AddHoofbeats(writer::Animation& animation, std::initializer_list<float> times = { 0.02f, 0.12f })
{
    for (const float time : times)
        AddKey(animation, SoundKey(time, "E_TUP_SOUND" + std::to_string(HoofSound)));
}

}  // namespace

Beast MakeTup()
{
    BeastMoves moves(Build);
    moves.TeachEnmity();
    // This one and the tumble below replace what TeachEnmity has recorded, and must come after it.
    moves.Once(Anim::Notice, 0.7f, SnortAt);
    writer::Animation& start = moves.Once(Anim::ChargeStart, ChargeStart, PawAt);
    AddHoofbeats(start, { 0.3f, 0.6f });
    // The warning waits until the pawing ends: it sounds as the ram rears up and its sign appears.
    AddWarning(start, "E_TUP", Pawing);
    AddHoofbeats(moves.Loop(Anim::Charge, 0.3f, ChargeAt));
    AddHoofbeats(moves.Animations[Anim::Run]);
    moves.Once(Anim::ChargeImpact, 0.9f, ButtAt);
    moves.Once(Anim::Dazed, Tumble, TumbleAt);
    moves.Once(Anim::ChargeSlide, 0.7f, SkidAt);
    writer::Animation& missed = moves.Once(Anim::ChargeSlideEnd, 1.2f, ComeAboutAt);
    // Blended with the skid before it, the sudden half turn would be seen as a swing; it has to
    // cut in at once.
    missed.Blends             = false;
    AddKey(missed, SoundKey(Snort, "E_TUP_SOUND" + std::to_string(SnortSound)));
    Beast tup =
        FinishEnemy("E_TUP", Model(), moves, 0.11f, 210,
                    "SPEED 0.45;SEE_DIST 2;CHARGE_ATTACK;SLIDE_DIST 0.1;NO_PUNCH_IMPACT;STICK_IMPACT 0.5;DAZED 2;DAZED_IMPACT;OPEN_SAS");
    // FinishEnemy has put in the common sounds; these two are assigned to the set afterwards,
    // under the numbers that the keys above name.
    tup.Nature.Sounds[HoofSound]  = Synth().Tone(0.07f, 150, 60, 0.7f).Hiss(0.05f, 900, 300, 0.3f).Once();
    tup.Nature.Sounds[SnortSound] = Synth().Hiss(0.28f, 900, 260, 0.8f).At(0.02f).Tone(0.22f, 120, 70, 0.5f).Once();
    return tup;
}
