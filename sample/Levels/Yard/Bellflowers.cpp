/*
 * Puts a row of flowers beside the path, each with a bell sound of its own, a swing and a puff of
 * pollen. The table of notes sets both how many there are and their order, from the first at the
 * greatest z to the last at the least. One event per flower starts two motions: the swing, which
 * also plays the sound, and a short one that restarts the pollen's emitter.
 */
#include "Levels/Yard/Bellflowers.h"

#include "Animation/KeyMessages.h"
#include "Craft/Bearings.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Waypoints.h"
#include "Writer/Effects.h"

namespace {

constexpr int   Notes[] = { 81, 83, 85, 88, 90, 88, 85, 81 };  // of the music in YardSound.cpp
constexpr float Stem    = 0.25f;

/// It hangs from its stem, which bends over towards z.
Shape MakeBellflower(float share)
{
    constexpr int   joints = 6;
    constexpr float bell = 0.085f, over = 0.085f;
    const Vec3f     petals = Vec3f::Lerp({ 0.3f, 0.42f, 1 }, { 0.4f, 0.8f, 1 }, share);  // purple and white are arrows

    Shape      flower;
    // Squaring keeps the stem nearly straight below and bends it near the top. The added term is
    // zero at both ends; without it the first joints would crowd at the ground. Halfway up the
    // parameter it is at y 0.124, z 0.012, and it ends at y 0.25, z 0.085.
    const auto bend = [](float up) {
        const float turn = K_Pi * up * up;
        return Vec3f{ 0, Stem * std::sin(turn / 2 + 0.5f * up * (1 - up)), over * (1 - std::cos(turn)) / 2 };
    };
    flower.Use("PAINT").Tint({ 0.28f, 0.5f, 0.16f }, 1);
    for (int joint = 0; joint < joints; ++joint)
        flower.Beam(bend(static_cast<float>(joint) / joints), bend(static_cast<float>(joint + 1) / joints), 0.0045f);
    for (const float side : { -1.0f, 1.0f })
        flower.Ball({ side * 0.03f, 0.035f, 0 }, { 0.035f, 0.006f, 0.012f }, 8);

    // The bell hangs from the stem's end, with its rim at 0.25 - 0.085 = 0.165. It is built
    // upwards from there, so its radius runs from 0.052 at the rim to 0.012 at the stem. Petals
    // and clapper are placed from the rim too.
    const Vec3f rim = bend(1) - K_UpAxis * bell;
    flower.Tint(petals, 1).At(rim).Barrel(
        bell, [](float up) { return 0.012f + 0.026f * std::sqrt(1 - up) + 0.014f * (1 - up) * (1 - up) * (1 - up); }, 12);
    for (int petal = 0; petal < 6; ++petal)
        flower.Ball(Around(K_Pi / 3 * static_cast<float>(petal), 0.046f, 0.003f), { 0.017f, 0.006f, 0.017f }, 8);
    flower.Tint({ 1, 0.85f, 0.3f }, 1).Ball({ 0, -0.008f, 0 }, { 0.011f, 0.014f, 0.011f }, 8);
    return Unsolid(flower.At({}));
}

/// Away from the path and back, ever less.
writer::AnimFrame Ring(const Quat& stands, const std::string& sound)
{
    constexpr int   keys = 40;
    constexpr float time = 1.6f, swings = 4, reach = 0.5f;

    writer::AnimFrame ring{ .Duration = time, .Messages = { SoundKey(0, sound) }, .AutoStart = false, .PlaysOnce = true };
    for (int key = 0; key <= keys; ++key) {
        // The lean is zero at the first and last key, so the flower neither jumps when it starts
        // nor stays crooked. Forty keys give ten to a swing; at key 2 the lean is about -0.43.
        const float share = static_cast<float>(key) / keys, lean = -reach * (1 - share) * (1 - share) * std::sin(2 * K_Pi * swings * share);
        ring.Rotation.push_back({ time * share, stands * Quat::SetAxisAngle(lean, { 1, 0, 0 }) });
    }
    return ring;
}

}  // namespace

void PutBellflowers(Level& yard)
{
    constexpr float from = -0.73f, apart = 0.26f, besidePath = 0.5f, reach = 0.3f;
    constexpr Spray dust{ .Looks    = Spray::Look::Spark,
                          .Color    = { 1, 0.9f, 0.5f },
                          .Count    = 7,
                          .Size     = 0.022f,
                          .Speed    = 0.35f,
                          .Lifetime = 0.9f,
                          .Gravity  = 0.5f };

    writer::AddParticles(yard.File, "BELL_DUST", { .Emitters = { dust.Burst(yard) } });
    for (size_t i = 0; i < std::size(Notes); ++i) {
        // From z = -0.73 to -2.55 for eight notes, with x following the path's bends.
        const float       z = from - apart * static_cast<float>(i), x = PathMiddle(z) - besidePath;
        const Vec3f       place = OnGround(x, z);
        const std::string sound = "BELLFLOWER" + std::to_string(i + 1);
        const float       pitch = PitchOf(Notes[i]);
        writer::AddSound(yard.File, sound, Synth().Bell(1.4f, pitch, 0.3f).Bell(0.5f, 2 * pitch, 0.08f).Once());

        const Spot  flower = yard.Build(MakeBellflower(static_cast<float>(i) / std::size(Notes)), place, QuarterTurn);
        // The quarter turn brings the bend from z to x, over to the path. These offsets follow the
        // bell's shape by hand: change its bend or height, and the pollen must move with it.
        const Vec3f bell   = place + Vec3f{ 0.08f, Stem - 0.08f, 0 };
        const Spot  pollen = yard.Put("BELL_DUST", bell);
        // At 0.3 the reach exceeds the 0.26 between flowers, so neighbouring boxes overlap and
        // leave no gap.
        PutEvent(yard, place, { reach, 0.4f, reach }, 0,
                 { flower.Animate(Ring(TurnedTo(QuarterTurn), sound)), pollen.Animate({ .Duration  = 0.1f,
                                                                                        .Position  = { { 0, bell } },
                                                                                        .Messages  = { { 0, MsgRestartEmitter } },
                                                                                        .AutoStart = false,
                                                                                        .PlaysOnce = true }) })
            .Define("ALWAYS_ACTIVE");
    }
}
