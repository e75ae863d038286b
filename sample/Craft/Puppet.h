#pragma once

#include "Writer/Animation.h"
#include "Writer/Skin.h"

#include <functional>

/// How the hero stands at a moment, told as a person would: where the feet are, not which way each bone turns. Angles are
/// in radians. All of it is numbers, so that poses can be mixed.
struct Pose {
    struct Arm {
        float Forward = 0, Out = 0, Bend = 0;
    };
    struct Foot {
        Vec3f Ball;      ///< away from where it rests
        float Heel = 0;  ///< how far the heel is lifted; below 0 the toes are
        float Toes = 0;  ///< how far they bend up
    };

    Vec3f Hips;  ///< away from where they rest
    Vec3f Body;  ///< turn of everything: forwards, to the right, and with its right side up
    Vec3f Pelvis;
    Vec3f Chest;  ///< spread over the spine
    Vec3f Head;
    Arm   RightArm, LeftArm;
    Foot  RightFoot, LeftFoot;
    float InAir    = 0;  ///< 0: the feet stand on the ground; 1: they go along with the hips
    float Ears     = 0;  ///< backwards
    float Tail     = 0;  ///< upwards
    float TailSide = 0;
    float Blink    = 0;

    /// What he carries.
    struct {
        Vec3f Place, Turn;  ///< in his own space
        float Share  = 0;   ///< 0: it goes with his right hand instead
        float InFist = 0;   ///< 1: its place is that of his right hand, which holds it so far above its foot; only its turn is its own
        float Grip   = 0;
    } Load;
};

/// Poses at their times, joined so that nothing stops or turns sharply on the way.
class PoseTrack {
public:
    PoseTrack& At(float time, const Pose& pose);
    Pose       Evaluate(float time) const;
    float      GetEnd() const { return Keys.back().Time; }

private:
    struct Key {
        float Time;
        Pose  Pose_;
    };
    std::vector<Key> Keys;
};

/// Turns poses into movements of a skeleton.
class Puppet {
public:
    explicit Puppet(const writer::Skeleton& skeleton) : Skeleton(skeleton) {}

    writer::Animation Record(float duration, bool loops, const std::function<Pose(float time)>& pose) const;
    writer::Animation Record(const PoseTrack& track, bool loops) const;
    /// The pose, moved as a whole until the middle between its hands lies at the grip.
    Pose HangFrom(Pose pose, const Vec3f& grip) const;

private:
    struct Frame;
    /// Place and turn of a bone above the hips, in the figure's own space.
    std::pair<Vec3f, Quat> Locate(const std::string& bone, Frame& frame) const;
    void                   PlaceLoad(const Pose& pose, Frame& frame) const;
    void                   Apply(const Pose& pose, Frame& frame) const;
    void                   PlaceLeg(const Pose& pose, const Pose::Foot& foot, float side, Frame& frame) const;
    Vec3f PlaceOf(const std::string& bone) const { return Skeleton.Bones[static_cast<size_t>(Skeleton.FindBone(bone))].Place; }

    writer::Skeleton Skeleton;
};
