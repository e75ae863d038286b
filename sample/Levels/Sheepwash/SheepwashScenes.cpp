#include "Levels/Sheepwash/Sheepwash.h"

#include "Craft/Scene.h"
#include "Craft/Synth.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Rides.h"
#include "Vocabulary/Anims.h"

namespace sheepwash {

namespace {

enum Line { Greeting = 1520, Offer, FirstCairn, OtherCairns, Downhill, Adrift, Arrived = 1529 };

constexpr const char* Flicker = "GUIDING_WISP_ANIM0";

writer::Sound Tinkle()
{
    return Synth().Bell(0.9f, PitchOf(88), 0.25f).At(0.12f).Bell(0.9f, PitchOf(93), 0.25f).At(0.24f).Bell(1.2f, PitchOf(100), 0.2f).Once();
}

/// The wisp offers to be the flame, and shows the way.
void AddWispScene(Level& level)
{
    constexpr Vec3f start{ 0, Tops, -9.3f }, hover = start + Vec3f{ 0, 0.22f, 0.45f };
    const auto      above = [](float x, float height, float z) { return Vec3f{ x, Tops + height, z }; };

    Scene       scene(level, "WISP");
    const Actor hero = scene.CastHero(), wisp = scene.Bring("GUIDING_WISP", above(-1.5f, 0.6f, -6), 0.85f * K_Pi, Flicker);
    scene.Place(hero, start).Shot({ above(0.5f, 0.5f, -10.4f), above(-0.5f, 0.4f, -6) }, { above(0.35f, 0.25f, -9.85f), hover }, 3);
    scene.Sound(Tinkle()).Move(wisp, hover, 2.5f, 0.3f).Wait(2).Say(Greeting, 3.5f);
    scene.Shot({ above(0.62f, 0.2f, -9.2f), above(0, 0.18f, -9.05f) }, { above(0.52f, 0.18f, -9.1f), above(0, 0.18f, -9.05f) }, 4);
    scene.Move(wisp, hover, 1, 0.08f).Say(Offer, 4);
    scene.Shot({ above(1, 1.3f, -8.5f), above(TorsX, 0.9f, -6.5f) }, { above(1.6f, 1.8f, -4.4f), above(TorsX, 1.4f, -2.4f) }, 3.5f)
        .Say(FirstCairn, 3.5f);
    scene.Shot({ above(-1.6f, 1.2f, -9), Stack }, { above(-2.4f, 1.6f, -5.4f), above(-7, 0, -4.5f) }, 3.5f).Say(OtherCairns, 3.5f);
    scene.Shot({ above(0, 0.9f, -3), OnSlide(8) }, { above(0, 1.2f, 1), OnSlide(20) }, 4).Say(Downhill, 4).Finish();
}

/// He walks out on the jetty, where the raft lies and the wisp waits.
void AddBoardingScene(Level& level)
{
    const BeckLine line  = Beck.GetLine();
    const auto     above = [&](float down, float left, float height) { return line.At(JettyAt + down, left) + K_UpAxis * height; };

    Scene       scene(level, "ABOARD");
    const Actor hero = scene.CastHero();
    scene.Place(hero, above(0, 1.05f, 0.2f), line.HeadingAt(JettyAt) - K_Pi / 2)
        .Shot({ above(1, -0.15f, 0.42f), above(0.1f, 0.55f, 0.12f) }, { above(0.75f, 0, 0.32f), above(0, 0.5f, 0.15f) }, 3);
    scene.Sound(Tinkle()).Walk(hero, above(0, 0.45f, 0.15f), 0.4f).Wait(2.3f).FadeOut().Finish();
}

/// The wisp has lost sight of him, and comes back to look.
void AddAdriftScene(Level& level)
{
    const BeckLine line  = Beck.GetLine();
    const auto     above = [&](float along, float left, float height) { return line.At(along, left) + K_UpAxis * height; };

    Scene       scene(level, "ADRIFT");
    const Actor wisp = scene.Bring("GUIDING_WISP", above(29, 0, 0.4f), line.HeadingAt(27) + K_Pi, Flicker);
    scene.Shot({ above(26, 0, 0.35f), above(29, 0, 0.3f) })
        .Sound(Tinkle())
        .Move(wisp, above(26.6f, 0, 0.3f), 2, 0.2f)
        .Say(Adrift, 3)
        .FadeOut()
        .Finish();
}

/// Seen from the quay in the tunnel: he glides in out of the light, and may doze off. The beck goes on in a dream.
void AddArrivalScene(Level& level)
{
    const BeckLine line    = Beck.GetLine();
    const float    arch    = line.GetLength() - BeckLine::BehindArch;
    const Quat     heading = Quat::SetAxisAngle(line.HeadingAt(arch), K_UpAxis);  // the tunnel doesn't bend with the beck
    const auto     within  = [&](float beyond, float left, float height) {
        return line.At(arch) + heading.RotateVec3({ left, height, beyond });
    };

    Scene       scene(level, "ARRIVED");
    const Actor hero = scene.CastHero(), wisp = scene.Bring("GUIDING_WISP", within(-0.9f, -0.3f, 0.4f), line.HeadingAt(arch), Flicker);
    scene.Hide(scene.Cast(RaftGuide));  // it has flown on
    scene.Shot({ within(2.05f, -0.1f, 0.39f), within(0, 0, 0.14f) }, { within(1.95f, -0.05f, 0.37f), within(0.8f, 0, 0.12f) }, 3).FadeIn();
    scene.Sound(Tinkle()).Move(wisp, within(0.8f, -0.35f, 0.28f), 1.8f, 0.05f);
    scene.Play(hero, "P_PAKO_ANIM" + std::to_string(Anim::Won)).Say(Arrived, 3.2f).FadeOut().Finish();
}

}  // namespace

void AddScenes(Level& level)
{
    AddWispScene(level);
    AddBoardingScene(level);
    AddAdriftScene(level);
    AddArrivalScene(level);
}

}  // namespace sheepwash
