#include "Cast/Badgers/Badger.h"
#include "Cast/Cries.h"
#include "Levels/Barn/BarnParts.h"
#include "Vocabulary/Anims.h"

namespace barn {
namespace {

constexpr float Breath = 3.6f;  ///< seconds

/// On the floor, with his back to the wall and his legs stretched out.
Pose Sitting()
{
    Pose pose;
    pose.Hips           = { 0, -0.24f, -0.1f };
    pose.RightFoot.Ball = pose.LeftFoot.Ball = { 0, 0.05f, 0.26f };
    pose.RightFoot.Toes = pose.LeftFoot.Toes = 0.6f;
    pose.RightArm = pose.LeftArm = { 0.5f, -0.15f, 0.8f };  // his paws lie on his belly
    return pose;
}

Pose AsleepAt(float phase)
{
    Pose pose  = Sitting();
    pose.Chest = { 0.2f - 0.09f * Wave(phase), 0, 0.08f };
    pose.Head  = { 0.38f - 0.12f * Wave(phase - 0.1f), 0.1f, 0.2f };
    pose.Ears  = 0.6f;
    pose.Blink = 1;
    return pose;
}

/// His ears are up, and his head nearly, but not his lids.
PoseTrack Stirring()
{
    Pose up   = Sitting();
    up.Chest  = { 0.05f, 0, 0 };
    up.Head   = { 0, -0.35f, -0.1f };
    up.Ears   = -0.6f;
    up.Blink  = 1;
    Pose peep = up;
    peep.Head.y *= -1;
    peep.Blink = 0.6f;
    return PoseTrack().At(0, AsleepAt(0)).At(0.15f, up).At(0.6f, up).At(0.9f, peep).At(1.2f, peep).At(1.9f, AsleepAt(0));
}

/// He starts up, looks to both sides for whoever did that, and nods off again.
PoseTrack Waking()
{
    Pose startled = Sitting();
    startled.Hips.y += 0.05f;
    startled.Chest.x  = -0.2f;
    startled.Head.x   = -0.1f;
    startled.RightArm = startled.LeftArm = { 1, 0.8f, 0.9f };
    startled.Ears                        = -0.6f;

    const auto peering = [](float side) {
        Pose pose     = Sitting();
        pose.Chest    = { 0.12f, 0.25f * side, 0 };
        pose.Head     = { 0.1f, 0.6f * side, 0 };
        pose.RightArm = { 2.0f, 0.75f, 0.85f };  // over his eyes
        pose.Ears     = -0.4f;
        return pose;
    };
    PoseTrack track;
    track.At(0, AsleepAt(0)).At(0.12f, startled).At(0.5f, startled).At(0.8f, peering(-1)).At(1.2f, peering(-1));
    return track.At(1.5f, peering(1)).At(1.9f, peering(1)).At(2.7f, AsleepAt(0));
}

}  // namespace

Spot PutDozer(Level& level, const Vec3f& place, float heading)
{
    constexpr char  name[] = "DOZING_BADGER";
    constexpr Vec3f coat{ 0.36f, 0.17f, 0.12f };  // the coloured studs before it stand out

    if (level.IsFirst(name)) {
        Figure badger = MakeBadger(
            { .Shirt = coat, .Trousers = coat * 0.5f, .Hat = BadgerLook::Headgear::Nightcap, .HatColor = { 0.75f, 0.2f, 0.15f } });
        Repertoire repertoire(badger.Skeleton);
        AddCry(repertoire.Loop(Anim::Default, Breath, AsleepAt), Cry::Snore, 0.4f);
        AddCry(repertoire.Once(Anim::GangAgitated0, Stirring()), Cry::Hmm);
        AddCry(repertoire.Once(Anim::GangAgitated1, Waking()), Cry::Oi);
        badger.Animations = repertoire.Animations;
        AddFigureWithCries(level, name, badger, { .Spheres = { { "DURL", { 0, 0.2f, 0, 0.26f } }, { "DURL", { 0, 0.1f, 0.3f, 0.14f } } } });
    }
    return level.Put(name, place, heading);
}

}  // namespace barn
