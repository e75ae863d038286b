/*
 * Builds the scene "POND" from one recorded motion of the hero and three camera shots with lines
 * and sounds. Play sets the key poses, Record lays breath, tail and blinks over them, and
 * AddPondScene starts the result and then goes through the shots. The poses run on their own clock
 * beside the waits of the scene, so whoever changes a wait there must also look at Hears, Rises
 * and the other times in Play.
 */
#include "Levels/Yard/PondScene.h"

#include "Cast/Hero/Hero.h"
#include "Craft/Bearings.h"
#include "Craft/Scene.h"
#include "Craft/Voice.h"
#include "Levels/Yard/YardPlan.h"

#include <cmath>

namespace {

// Seconds, as all times here.
constexpr float Hears    = 5.1f;  // the bird
constexpr float Rises    = 6.4f;
constexpr float Duration = 12.2f;

// The later two count on from the first, as 1501 and 1502, so their order matters.
enum : int { WagonIsGone = 1500, BeaconIsDark, PakoWillLightIt };

/// From the seat over the stone to the water: so he looks.
Vec3f Ahead()
{
    // PondStone and PondSeat are points on the ground plan: their y is z in the world. They must
    // lie apart, or there is no direction to normalize.
    return Vec3f{ PondStone.x - PondSeat.x, 0, PondStone.y - PondSeat.y }.Normalize();
}

Pose Sitting()
{
    Pose pose;
    pose.Hips     = { 0, -0.026f, -0.014f };
    pose.Pelvis   = { -0.30f, 0, 0 };
    pose.Chest    = { 0.42f, 0, 0 };
    pose.Head     = { 0.05f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.55f, 0.10f, 0.55f };
    pose.RightFoot.Ball          = { -0.003f, 0, 0.008f };
    pose.LeftFoot.Ball           = { 0.003f, 0, 0.008f };
    pose.Tail                    = 0.35f;
    return pose;
}

/// Sits, and turns his head: up is below 0, to his left above.
Pose Looks(float pitch, float turn, float ears)
{
    Pose pose = Sitting();
    pose.Head = { pitch, turn, turn * 0.15f };
    // Added to the bent back of Sitting, not put in its place: a pitch of -0.62 brings the chest
    // from 0.42 to about 0.20, so he leans back as he looks up.
    pose.Chest += Vec3f{ pitch * 0.35f, turn * 0.2f, 0 };
    pose.Ears = ears;
    return pose;
}

// Chest and head share the turn, 0.35 and 0.65 of it, and together make the whole.
Pose Upright(float pitch, float turn, float tilt, float ears)
{
    Pose pose  = Standing();
    pose.Chest = { 0.02f, turn * 0.35f, 0 };
    pose.Head  = { pitch, turn * 0.65f, tilt };
    pose.Ears  = ears;
    return pose;
}

PoseTrack Play()
{
    constexpr float camera = -0.62f;  // where the last one stands
    Pose            cheer  = Upright(-0.25f, camera, 0.05f, -0.2f);
    cheer.RightArm         = { 2.3f, 0.5f, 0.3f };

    PoseTrack track;
    track.At(0, Looks(0.35f, 0.15f, 0.7f)).At(2, Looks(0.40f, 0.25f, 0.8f)).At(3, Looks(0.25f, -0.30f, 0.6f));
    // Two keys a quarter of a second apart make the start: the ears go from 0.7 to -0.25 before
    // the head goes up.
    track.At(Hears, Looks(0.30f, -0.35f, 0.7f)).At(Hears + 0.25f, Looks(0.05f, -0.30f, -0.25f));
    track.At(Hears + 0.6f, Looks(-0.62f, -0.22f, 0.10f)).At(Hears + 0.9f, Looks(-0.66f, 0.20f, 0.05f));
    track.At(Rises - 0.2f, Looks(-0.6f, 0.25f, 0));
    track.At(Rises, Looks(0.12f, 0, 0.05f)).At(Rises + 0.35f, Squatting()).At(Rises + 0.75f, Upright(-0.1f, 0, 0, 0.2f));
    track.At(7.8f, Upright(0.08f, 0.2f, 0, 0)).At(8.3f, Upright(-0.05f, camera, 0, 0.15f)).At(9, Upright(0.05f, camera, 0, 0.25f));
    // The same pose twice keeps the arm raised from 9.3 to 10.1; with one key it would sink again
    // at once.
    track.At(9.3f, cheer).At(10.1f, cheer).At(10.7f, Upright(-0.1f, camera, 0.22f, 0)).At(11.6f, Upright(-0.08f, camera, 0.2f, 0.05f));
    return track.At(Duration, Standing());
}

writer::Animation Record()
{
    return Puppet(MakeHeroSkeleton()).Record(Duration, false, [track = Play()](float time) {
        Pose        pose   = track.Evaluate(time);
        const float breath = Wave(time / 1.9f);
        pose.Chest.x -= 0.030f * breath;
        // The head goes against the chest, so that breathing hardly moves his face.
        pose.Head.x += 0.022f * breath;
        pose.TailSide += 0.25f * std::sin(time * 1.3f);
        for (const float blink : { 0.8f, 2.7f, 5.2f, 7.4f, 9.9f, 10.8f, 11.05f })
            pose.Blink += Bump(blink, 0.09f, time);
        return pose;
    });
}

}  // namespace

void AddPondScene(Level& yard)
{
    const Vec3f ahead = Ahead(), right = ahead.Cross(K_UpAxis), seat = OnGround(PondSeat.x, PondSeat.y);
    // Camera places are counted from the seat, along and across his view, so the shots stay right
    // when seat or stone is moved.
    const auto  at = [&](float before, float beside, float above) { return seat + ahead * before + right * beside + K_UpAxis * above; };

    Scene       scene(yard, "POND");
    const Actor hero = scene.CastHero();
    scene.Place(hero, seat, HeadingOf(ahead)).Play(hero, Record());

    scene.Shot({ at(2.2f, 1.3f, 0.75f), at(0, 0, 0.3f) }, { at(0.75f, 0.65f, 0.22f), at(0, 0, 0.13f) }, 4.8f).FadeIn();
    scene.Wait(0.5f).Say(WagonIsGone, 4);

    // Past his ears, over the pond: there it is. The line goes on over his face.
    scene.Shot({ at(-0.6f, 0.2f, 0.22f), at(1, 0.08f, 0.36f) }, { at(-0.52f, 0.17f, 0.22f), at(1, 0.05f, 0.4f) }, 4.8f);
    // The line lasts 3.5 seconds but the wait only 2.4, so it reaches 1.1 seconds into the next
    // shot.
    scene.Wait(0.2f).Sound(MakeBirdCall(), 0.7f).Wait(0.4f).SayOver(BeaconIsDark, 3.5f).Wait(2.4f);

    scene.Shot({ at(0.40f, 0.32f, 0.17f), at(0, 0, 0.11f) }, { at(0.31f, 0.24f, 0.16f), at(0, 0, 0.12f) }, 4);
    scene.Wait(1.2f).Sound(MakeSqueak()).Say(PakoWillLightIt, 3.1f);
    scene.Face(hero, GetApplePlaces()[1]).Wait(0.5f).Finish();
}
