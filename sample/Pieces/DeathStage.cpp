/*
 * Makes the short scenes that play when the hero dies, and the dark room they play in. One table
 * ties each scene's name to a function that gives his pose at a time, and to the camera's side.
 * PutDeathStage declares those names in a level and builds the room; WriteDeathScenes records the
 * poses and saves one file for each name. A new death therefore needs just a row in the table, and
 * its text.
 */
#include "Pieces/DeathStage.h"

#include "Cast/Hero/Hero.h"
#include "Craft/Scene.h"
#include "Craft/Synth.h"

#include <cmath>

namespace {

constexpr float SceneTime = 3;  // seconds
// Texts are counted up from here in the order of the table, 1510 to 1515 for six deaths, so moving
// a row changes which text it shows.
constexpr int   FirstText = 1510;

Pose Slumped()
{
    Pose pose     = Standing();
    pose.Hips     = { 0, -0.026f, -0.014f };
    pose.Pelvis   = { -0.3f, 0, 0 };
    pose.Chest    = { 0.55f, 0, 0 };
    pose.Head     = { 0.2f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.3f, 0.15f, 0.2f };
    pose.Ears                    = 0.9f;
    return pose;
}

/// Shakes the water out of his fur, and sneezes.
Pose Soaked(float time)
{
    const float shake = Wave(time * 6) * Bump(1, 0.7f, time);
    Pose        pose  = Standing();
    pose.Chest        = { 0.25f, 0.5f * shake, 0 };
    // The sneeze: his head goes back around 2 seconds, and is thrown forward around 2.3. Before
    // that it turns against the chest while he shakes.
    pose.Head         = { 0.7f * Bump(2.3f, 0.15f, time) - 0.5f * Bump(2, 0.25f, time), -0.6f * shake, 0 };
    pose.RightArm = pose.LeftArm = { 0.2f, 0.7f, 0.1f };
    pose.TailSide                = -shake;
    pose.Ears                    = 0.9f;
    pose.Blink                   = Bump(1, 0.7f, time) + Bump(2.2f, 0.3f, time);
    return pose;
}

/// Ducks below his paws, and peeps up.
Pose Caught(float time)
{
    Pose pose     = Squatting();
    pose.RightArm = pose.LeftArm = { 2.2f, 0.4f, 1.4f };
    pose.Head                    = { 0.3f - 0.9f * Ease(1.4f, 1.9f, time), 0, 0 };
    pose.Ears                    = 1;
    pose.Blink                   = 1 - Ease(1.5f, 1.8f, time);
    return pose;
}

/// Trembles, and looks whether his tail is still there.
Pose Bitten(float time)
{
    const float back = Bump(1.6f, 1, time);
    Pose        pose = Squatting();
    pose.Chest += Vec3f{ 0, 0.6f * back, 0.04f * Wave(time * 9) };
    pose.Head     = { 0, 1.1f * back, 0 };
    pose.Ears     = 1;
    pose.TailSide = 0.9f * back;
    return pose;
}

/// Sits, while the world goes round.
Pose Dizzy(float time)
{
    Pose pose = Slumped();
    pose.Chest += Vec3f{ 0.15f * Swell(time) - 0.2f, 0, 0.2f * Wave(time) };
    // The head follows the chest's circling 0.15 seconds late, which makes it loll.
    pose.Head  = { 0.25f * Swell(time - 0.15f), 0, 0.35f * Wave(time - 0.15f) };
    pose.Blink = 0.5f;
    return pose;
}

/// Comes down from above, and stays down.
Pose Dropped(float time)
{
    constexpr float lands = 0.6f, height = 0.6f;
    const float     share = time / lands;
    // The height falls with the square of time, so he gets faster: halfway through, at 0.3
    // seconds, he is still 0.45 up. At share 1 it is 0, where the sitting pose takes over without
    // a jump in height.
    if (share < 1)
        return Shifted(FallAt(Fraction(time * 3)), { 0, height * (1 - share * share), 0 });
    Pose pose = Dizzy(time);
    pose.Chest.x += 0.5f * Bump(lands, 0.3f, time);
    return pose;
}

/// Sways, sinks down, and sleeps.
Pose Spent(float time)
{
    Pose swaying    = Standing();
    swaying.Chest.z = 0.25f * Wave(time);
    swaying.Ears    = 0.5f;
    // He sways until 0.9, has sunk down by 1.4 and then stays so. His eyes begin to close before
    // he sinks and are shut after it.
    Pose pose       = PoseTrack().At(0, swaying).At(0.9f, swaying).At(1.4f, Slumped()).At(SceneTime, Slumped()).Evaluate(time);
    pose.Blink      = Ease(0.8f, 1.8f, time);
    return pose;
}

constexpr struct {
    const char* Name;
    Pose (*Acts)(float time);
    float Side;  ///< where the camera stands: his left is above 0
} Deaths[] = {
    { "DTH_DROW", Soaked, 0.15f }, { "DTH_HUMA", Caught, -0.2f }, { "DTH_DOG", Bitten, 0.3f },
    { "DTH_FALL", Dizzy, -0.1f },  { "DTH_LONG", Dropped, 0.2f }, { "DTH_HEAL", Spent, -0.15f },
};

writer::Sound MakeLament()
{
    Synth synth;
    // Three falling notes, 62, 61 and 60, each begun 0.05 seconds before the last one ends. The
    // long one after them slides from 59 down to 57.
    for (int note = 0; note < 3; ++note)
        synth.At(0.3f * static_cast<float>(note)).Tone(0.35f, PitchOf(62 - note), PitchOf(62 - note), 0.3f, 0.6f);
    return synth.At(0.9f).Tone(1.1f, PitchOf(59), PitchOf(57), 0.3f, 0.6f).Once();
}

/// A floor with a pool of light in its middle, in a room that is seen only from inside.
Shape MakeRoom()
{
    constexpr float half = 2;
    constexpr Vec3f night{ 0.02f, 0.02f, 0.05f }, straw{ 0.75f, 0.62f, 0.38f };

    Shape room;
    room.Use("PAINT").Ground(
        half, 40, [](float, float) { return 0.0f; },
        [&](float x, float z) { return Vec4f::FromVec3(Vec3f::Lerp(straw, night, Ease(0.12f, 0.45f, std::hypot(x, z)))); });
    // A dome: v takes a quarter of a turn, from a ring of radius 2 on the floor to a point 2 above
    // it, and u goes once around. The camera must stay within it.
    room.Tint(night, 1).Sheet(12, 4, { 1, 1 }, [](float u, float v) {
        const float ring = half * Swell(v / 4);
        return Vec3f{ ring * Swell(u), half * Wave(v / 4), ring * Wave(u) };
    });
    return room;
}

}  // namespace

Spot PutDeathStage(Level& level, const Vec3f& place)
{
    for (const auto& death : Deaths)
        level.Declare(std::string("AddRTC % ") + death.Name + " INGAME NONE");
    const Spot stage = level.Mark("RTC_DEATH", place, K_Pi);  // he faces the usual sun
    stage.Mark("PERSO_POS", {});
    stage.Build(MakeRoom());
    return stage;
}

bool WriteDeathScenes(const std::string& folder)
{
    const Puppet puppet(MakeHeroSkeleton());
    int          text = FirstText;
    // Stops at the first file that can't be saved and answers false; the scenes after it are not
    // written then.
    return std::ranges::all_of(Deaths, [&](const auto& death) {
        Bundle            file;
        Scene             scene(file, death.Name);
        // Recorded for a second longer than the camera's shot, so that he doesn't run out of
        // movement before the scene ends.
        writer::Animation acts = puppet.Record(SceneTime + 1, false, death.Acts);
        acts.Blends            = false;                           // he lay there, out of sight: nobody sees him get up
        for (const char* character : { "P_PAKO", "P_PAKO_C" }) {  // whoever is there
            const Actor hero = scene.CastHero(character);
            scene.Place(hero, {}).Play(hero, acts);
        }
        const Vec3f aim{ 0, 0.09f, 0 };
        // The camera draws back and up, and half as far again to its side, while it keeps looking
        // at the same point just above the floor.
        scene.Shot({ { death.Side, 0.16f, 0.42f }, aim }, { { death.Side * 1.5f, 0.28f, 0.6f }, aim }, SceneTime);
        scene.Wait(0.1f).FadeIn().Sound(MakeLament()).Say(text++, SceneTime - 0.6f).FadeOut().Finish();
        return file.File.Save(folder + "/RTC/" + death.Name + ".DPC");
    });
}
