// What feet do to the ground, and it to them: steps, dust, and rings on shallow water.

#include "Animation/Skel_K.h"
#include "Creatures/Player_G.h"
#include "Pieces/Hazards.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"
#include "Writer/Surface.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

constexpr float Field = 1.2f;  ///< length of each kind of ground

// Ties a material to what a step on it should cause.
struct Ground {
    const char* Material;
    Sound::Id   Step;  ///< the first of three
    const char* Dust;
};
// Three materials share one dust effect, so only the sound tells planks, metal and stone apart.
constexpr Ground Grounds[] = {
    { "GRASS", Sound::StepOnGrass, "FX_RunGrass" }, { "EARTH", Sound::StepOnEarth, "FX_RunEarthMouse" },
    { "PLANKS", Sound::StepOnWood, "FX_RunEarth" }, { "METAL", Sound::StepOnMetal, "FX_RunEarth" },
    { "STONE", Sound::StepOnPlain, "FX_RunEarth" },
};

/// Of these three, or one of the others.
Sound::Id HearStep(const Player_G& hero)
{
    // A step may play any of three variants on either foot, so all six pairs are tried for each
    // ground. The sound must hang on a foot bone of the hero, and the first ground that matches
    // wins.
    for (const Ground& ground : Grounds)
        for (Name_K variant = 0; variant < 3; ++variant)
            for (const int foot : { Bone::LeftFoot, Bone::RightFoot })
                if (hero.IsSoundPlaying(ground.Step + variant, nullptr, { hero.GetSkeleton()->GetHandle(), foot }))
                    return ground.Step;
    return Sound::Default;
}

}  // namespace

TEST(Feet, SoundAndRaiseDustAsTheGroundIs)
{
    Course course;
    for (int i = 0; i < std::ssize(Grounds); ++i) {
        // Each field is centred on a multiple of its length: the first spans -0.6 to 0.6, the
        // second 0.6 to 1.8. The start at -0.5 is thus just inside the first.
        const float z = Field * (static_cast<float>(i) - 0.5f);
        PutBlock(course, { -1, -0.2f, z }, { 1, 0, z + Field }, Grounds[i].Material);
    }
    course.StartAt({ 0, 0, -0.5f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    for (int i = 0; i < std::ssize(Grounds); ++i) {
        SCOPED_TRACE(Grounds[i].Material);
        const float middle = Field * static_cast<float>(i);
        pilot.RunThrough({ 0, 0, middle });
        // Sound and dust need not fall in the same frame, so each is remembered once noticed.
        bool hears = false, raisesDust = false;
        pilot.Until(
            "hear his steps and see the dust",
            [&] {
                hears      = hears || HearStep(pilot.GetHero()) == Grounds[i].Step;
                raisesDust = raisesDust || IsEffectOn(pilot.GetHero().GetNode().Get(), Grounds[i].Dust);
                return hears && raisesDust;
            },
            1);
    }
    pilot.Steer({});
    // Gives the dust of his last steps time to fade before its absence is checked.
    pilot.Wait(1);
    for (const Ground& ground : Grounds)
        EXPECT_FALSE(IsEffectOn(pilot.GetHero().GetNode().Get(), ground.Dust)) << "he stands";
}

TEST(Feet, LeaveFlamesWhileHeBurns)
{
    Course course;
    PutLawn(course);
    PutFire(course, { 0, 0, 1 });
    Pilot pilot(course);
    WaitForPlay(pilot);
    RunInto(pilot, K_ForwardAxis, State::Impact);
    pilot.WaitFor(State::FireRun);

    bool hears = false, sees = false;
    pilot.Until(
        "hear his steps and see their flames",
        [&] {
            hears = hears || HearStep(pilot.GetHero()) == Sound::StepOnGrass;
            // The flames are looked for on no node, unlike the dust, which is looked for on the
            // hero's own.
            sees  = sees || IsEffectOn(nullptr, "FX_ONFIRE");
            return hears && sees;
        },
        1);
    pilot.WaitFor(State::Wait);
    // The last flames need time to go out; then he runs again, to show that new steps leave none.
    pilot.Wait(1);
    pilot.RunThrough({ 0, 0, -1 });
    EXPECT_FALSE(IsEffectOn(nullptr, "FX_ONFIRE"));
}

TEST(Feet, DrawRingsAndRaiseSprayInShallowWater)
{
    constexpr float depth = 0.1f;

    Course course;
    // The bank is level with 0 and ends at 0.6, where the bed begins, 0.1 lower.
    PutBlock(course, { -2, -0.8f, -2 }, { 2, 0, 0.6f }, "GRASS");
    PutBlock(course, { -2, -0.8f, 0.6f }, { 2, -depth, 5 }, "EARTH");
    writer::AddSurface(course.File, "FORD",
                       { .Place =
                             [](float column, float row) {
                                 // With column and row going from 0 to 1, the water covers x from
                                 // -2 to 2 and z from 0.6 to 5, exactly the bed. At -0.01 it lies
                                 // just below the bank and 0.09 above the bed.
                                 return Vec3f{ 4 * column - 2, -0.01f, 0.6f + 4.4f * row };
                             },
                         .Material = [](int, int) { return "WATER_ANIM"; } });
    course.Put("FORD", {});
    Pilot      pilot(course);
    const auto isOn = [&](const char* effect) { return IsEffectOn(pilot.GetHero().GetNode().Get(), effect); };
    WaitForPlay(pilot);

    // Still 0.3 short of the water, so running alone must not draw rings.
    pilot.RunThrough({ 0, 0, 0.3f });
    EXPECT_FALSE(isOn("FX_RWATER01"));
    pilot.RunThrough({ 0, 0, 2 });
    pilot.TakePicture("wading");
    EXPECT_TRUE(isOn("FX_RWATER01") && isOn("FX_PWATER01"));
    pilot.Steer(K_ForwardAxis);
    pilot.Press(Key::Jump);
    // High enough to be clear of the surface; the way back counts once he is below half the depth.
    pilot.Until("leap out of it", [&] { return pilot.GetPosition().y > 0.1f; });
    EXPECT_FALSE(isOn("FX_RWATER01")) << "in the air";
    pilot.Until("be back in it", [&] { return pilot.GetPosition().y < -depth / 2; });
    pilot.Steer({});
    pilot.Wait(1);
    EXPECT_FALSE(isOn("FX_RWATER01") || isOn("FX_PWATER01")) << "he stands";
    // Neither wading nor landing in water this shallow may cost him life.
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}
