/*
 * Puts a golden cock on the roof's ridge and a catapult on the ground that throws the hero onto
 * the chimney, where one of two scenes takes him down and out through the house's door.
 * PutWeathercock makes the cock first, because the name of its whirl goes to PutChimneyTop, whose
 * events set it off. These events play a long scene for the first visit and a short one for later
 * visits. Both scenes end in Fall, which sets off the soot above and below and moves the hero
 * between.
 */
#include "Levels/Yard/Weathercock.h"

#include "Animation/KeyMessages.h"
#include "Craft/Bearings.h"
#include "Craft/Repertoire.h"
#include "Craft/Scene.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Story.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Pickups.h"
#include "Pieces/Springs.h"
#include "Pieces/Waypoints.h"

namespace {

// DownTheChimney counts on from CockCrows and is 1536.
enum Text { FrogsSpoon = 2038, CockCrows = 1535, DownTheChimney };

constexpr Vec3f CockPlace{ ChimneyTop.x - 0.5f, 2.72f, 4.05f };  ///< on the ridge
constexpr Vec3f FrogsSpoonPlace{ -2.4f, 0, -2.9f };              ///< beside the race's goal

/// It looks along z, on a rod above its arrow.
Shape MakeCock()
{
    // Height of the body's middle. Body, neck, head and tail are measured from it, while the arrow
    // stays at 0.38.
    constexpr float middle = 0.56f;
    constexpr Vec3f red{ 0.85f, 0.12f, 0.08f };

    Shape cock;
    cock.Use("GOLD").Cylinder(0.014f, 0.01f, middle, 8);
    cock.Beam({ 0, 0.38f, -0.24f }, { 0, 0.38f, 0.24f }, 0.011f).At({ 0, 0.38f, 0.24f }).Ball({}, { 0.012f, 0.04f, 0.05f }, 8).At({});
    cock.Ball({ 0, middle, 0 }, { 0.05f, 0.08f, 0.12f }).Ball({ 0, middle + 0.1f, 0.1f }, { 0.035f, 0.08f, 0.045f });
    cock.Ball({ 0, middle + 0.19f, 0.12f }, { 0.034f, 0.036f, 0.042f });
    cock.Beam({ 0, middle + 0.19f, 0.15f }, { 0, middle + 0.185f, 0.2f }, 0.009f);
    // Four tail feathers from one root, each ending 0.05 lower and 0.035 further back than the one
    // before: the first at 0.24 over the middle, the last at 0.09. A second short beam bends each
    // one down.
    for (const float feather : { 0.0f, 1.0f, 2.0f, 3.0f }) {
        const Vec3f root{ 0, middle + 0.02f, -0.08f }, top{ 0, middle + 0.24f - 0.05f * feather, -0.16f - 0.035f * feather };
        cock.Beam(root, top, 0.016f).Beam(top, top + Vec3f{ 0, -0.07f, -0.07f }, 0.013f);
    }
    // Tint comes after the golden parts, for the comb and what hangs under the beak.
    cock.Use("PAINT").Tint(red, 1);
    for (const float z : { 0.09f, 0.12f, 0.15f })
        cock.Ball({ 0, middle + 0.235f, z }, { 0.01f, 0.024f, 0.016f }, 8);
    return Unsolid(cock.Ball({ 0, middle + 0.145f, 0.15f }, { 0.01f, 0.024f, 0.014f }, 8));
}

writer::AnimFrame Whirl()
{
    constexpr float   seconds = 3.2f, rounds = 5;
    constexpr int     keys = 60;
    writer::AnimFrame whirl{ .Duration = seconds, .AutoStart = false, .PlaysOnce = true };
    for (int key = 0; key <= keys; ++key) {
        const float share = static_cast<float>(key) / keys;
        // Fast at first, then slower: at half the time share is 0.5 and 1 - 0.25 = 0.75 of the
        // turning is done, 3.75 rounds of 5. Whole rounds bring the cock back to where it began.
        // The first step is the widest, about 60 degrees; with so few keys that a step passed half
        // a turn, it would be blended the short way round, backwards.
        whirl.Rotation.push_back({ seconds * share, TurnedTo(2 * K_Pi * rounds * (1 - (1 - share) * (1 - share))) });
    }
    return whirl;
}

/// A cloud that something sets off.
Spot PutSoot(Level& yard, const std::string& name, const Vec3f& place)
{
    const Spray soot{ .Looks    = Spray::Look::Puff,
                      .Color    = { 0.12f, 0.11f, 0.11f },
                      .Count    = 34,
                      .Size     = 0.2f,
                      .Growth   = 2.2f,
                      .Speed    = 0.55f,
                      .Lifetime = 1.6f,
                      .Opacity  = 0.8f,
                      .EndSpeed = 0.2f };
    writer::AddParticles(yard.File, name, { .Emitters = { soot.Burst(yard) } });
    const Spot cloud = yard.Put(name, place);
    // The cloud stays at its place; the motion exists to carry the message that restarts the
    // emitter, so a scene can set it off by starting it.
    cloud.Animate({ .Duration  = 0.1f,
                    .Position  = { { 0, place } },
                    .Messages  = { { 0.01f, MsgRestartEmitter } },
                    .AutoStart = false,
                    .PlaysOnce = true });
    return cloud;
}

constexpr Vec3f AtDoor{ HouseDoor.x, TerraceHeight, HouseDoor.y - 0.3f };

/// Where soot comes out.
struct Flue {
    // Names of the two clouds, by which Fall casts them into its scene.
    std::string Chimney, Hearth;
};

/// Down the chimney, and out through the house's door.
void Fall(Scene& scene, Actor hero, const Flue& flue, int text = 0)
{
    // The shot lasts as long as the three together, 2.9 seconds, and the waits below use the same
    // values, so picture and action end together.
    constexpr float falls = 1, lies = 0.7f, leaves = 1.2f;

    // The soot above gets 0.15 seconds to be seen before the camera goes to the door.
    scene.StartMotion(scene.Cast(flue.Chimney)).Wait(0.15f);
    scene.Shot({ AtDoor + Vec3f{ -0.45f, 0.3f, -1 }, AtDoor + K_UpAxis * 0.2f },
               { AtDoor + Vec3f{ -0.6f, 0.25f, -1.1f }, AtDoor + Vec3f{ -0.1f, 0, -0.45f } }, falls + lies + leaves);
    // The thud comes at 0.85, just before the wait of 1 second is over and he appears.
    scene.Sound(Synth().Tone(0.8f, 900, 160, 0.35f).At(0.85f).Tone(0.2f, 160, 60, 0.7f).Hiss(0.5f, 1200, 300, 0.5f).Once()).Wait(falls);
    // Cloud and hero come at the same moment, so that the soot covers his sudden appearance.
    scene.StartMotion(scene.Cast(flue.Hearth)).Place(hero, AtDoor, K_Pi);
    // 0 stands for no line, as on later visits.
    if (text > 0)
        scene.SayOver(text, lies + leaves);
    // Finish closes the scene, so a caller must add its own part before it calls Fall.
    scene.Wait(lies).Walk(hero, OnGround(AtDoor.x, StepsEdge - 1.1f), 0.6f).Wait(leaves).Finish();
}

/// At first with all of the valley below him.
std::string AddFirstVisit(Level& yard, const Flue& flue)
{
    constexpr float crows = 4;

    Scene       scene(yard, "CHIMNEY");
    const Actor hero = scene.Cast("P_PAKO");
    scene.Place(hero, ChimneyTop, K_Pi);
    // Three places for the camera, which goes round him while the cock crows; shot, line and wait
    // share the same 4 seconds.
    scene.Shot({ { ChimneyTop + Vec3f{ 0.5f, 0.2f, -1.2f }, ChimneyTop + Vec3f{ -0.2f, 0.2f, 0 } },
                 { ChimneyTop + Vec3f{ 1.2f, 0.35f, -0.1f }, ChimneyTop + Vec3f{ -0.15f, 0.15f, -0.1f } },
                 { ChimneyTop + Vec3f{ 0.7f, 0.6f, 1 }, ChimneyTop + Vec3f{ -0.15f, 0.1f, -0.3f } } },
               crows);
    scene.Sound(Synth()
                    .Tone(0.16f, 520, 640, 0.4f, 0.8f)
                    .At(0.2f)
                    .Tone(0.14f, 640, 700, 0.4f, 0.8f)
                    .At(0.38f)
                    .Tone(0.3f, 700, 980, 0.45f, 0.8f)
                    .At(0.7f)
                    .Tone(0.9f, 980, 560, 0.45f, 0.8f)
                    .Once());
    scene.SayOver(CockCrows, crows).Wait(crows);
    Fall(scene, hero, flue, DownTheChimney);
    // The event plays the scene by this name, so it must be the same as the one given to Scene
    // above.
    return "CHIMNEY";
}

std::string AddLaterVisit(Level& yard, const Flue& flue)
{
    // A short look instead of the 4 seconds of the first visit, and no line on the way down.
    constexpr float looksIn = 0.8f;

    Scene       scene(yard, "CHIMNEYAGAIN");
    const Actor hero = scene.Cast("P_PAKO");
    scene.Place(hero, ChimneyTop, K_Pi);
    scene.Shot({ ChimneyTop + Vec3f{ 0.5f, 0.3f, -0.9f }, ChimneyTop + Vec3f{ -0.15f, 0.15f, 0 } }).Wait(looksIn);
    Fall(scene, hero, flue);
    return "CHIMNEYAGAIN";
}

/// Whoever is thrown there comes to stand on it, and stays.
void PutChimneyTop(Level& yard, const std::string& whirl)
{
    constexpr float across = 0.17f, along = 0.145f, height = 1;

    // The last point repeats the first and closes the ring; without it one side would be open.
    PutFender(yard,
              { ChimneyTop + Vec3f{ across, 0, -along }, ChimneyTop + Vec3f{ across, 0, along }, ChimneyTop + Vec3f{ -across, 0, along },
                ChimneyTop + Vec3f{ -across, 0, -along }, ChimneyTop + Vec3f{ across, 0, -along } },
              height);

    // The larger one notices him before the other does, and lets that go first.
    constexpr Vec3f first{ 0.5f, 0.7f, 0.5f }, later{ 0.9f, 1.1f, 0.9f };
    // The order counts: first the chimney's cloud, then the door's, as in Flue. Swapped, the soot
    // would come out at the wrong end.
    const Flue      flue{ PutSoot(yard, "CHIMNEY_SOOT", ChimneyTop)->OwnName,
                     PutSoot(yard, "DOOR_SOOT", AtDoor + Vec3f{ 0, 0.15f, 0.15f })->OwnName };
    // AddFirstVisit builds its scene while this string is put together, and hands back the name
    // that the event needs.
    PutEvent(yard, ChimneyTop, first, 0, { whirl }).Define("INACTIVEWHILEJUMPING;PLAYRTC " + AddFirstVisit(yard, flue));
    PutEvent(yard, ChimneyTop, later, 0, { whirl })
        .Define("ALWAYS_ACTIVE;ACTIVE_IF_PREVIOUS_DONE;INACTIVEWHILEJUMPING;PLAYRTC " + AddLaterVisit(yard, flue));
}

}  // namespace

void PutWeathercock(Level& yard)
{
    constexpr Vec3f   aroundSpoon{ 1.6f, 0.6f, 1.6f };
    const Vec3f       spoon = OnGround(FrogsSpoonPlace.x, FrogsSpoonPlace.z);
    // Catapult and hint share this condition, so that they come and go together: there once the
    // race is won, but hidden while it is run again or when the level was launched from the menu.
    const std::string isHis = Story::Race.IsWon() + ";HIDE_" + Story::Race.IsRunning() + ";HIDE_LAUNCHED_FROM_MENU";

    // Two spots for two motions: the rod sways all the time, and the cock on it whirls when told
    // to, so neither motion replaces the other.
    const Spot rod = yard.Mark("WEATHERCOCK", CockPlace);
    rod.Animate(Sway(K_UpAxis, 0.7f, 9));
    const std::string whirl = rod.Build(MakeCock(), {}).Animate(Whirl());
    OfferEffect(yard, "FX_GLINTS",
                { Spray{ .Color = { 1, 0.8f, 0.35f }, .Count = 5, .Size = 0.12f, .Speed = 0.03f, .Lifetime = 0.9f, .Radius = 0.17f }.Steady(
                    yard) });
    // Put into the yard itself and not on the rod, so the glints don't turn with the cock.
    yard.Put("FX_GLINTS", CockPlace + K_UpAxis * 0.6f);

    PutCatapult(yard, spoon, ChimneyTop, 1.6f, isHis).Named("FROGS_SPOON");
    ShowWhile(PutEvent(yard, spoon, aroundSpoon, FrogsSpoon).Define(ToldOnce), isHis);
    // Lies where the catapult throws him, so whoever lands on the chimney gets it.
    HideWhile(PutGoldenPlum(yard, ChimneyTop), "LAUNCHED_FROM_MENU");
    PutChimneyTop(yard, whirl);
}
