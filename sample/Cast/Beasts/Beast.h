#pragma once

#include "Craft/Repertoire.h"
#include "Craft/Rig.h"

#include <array>

// All that goes on four legs, or on six, or on two with wings. A beast looks along z and has x to its left.
//
//   SOL - HIPS - SPINE - HEAD - JawDown, THROAT, LINK, LEFTEAR, RIGHTEAR
//           '- TAIL1, LEFTWING, RIGHTWING, and LEFT or RIGHT + FORE, MID or HIND + LEG - SHIN
//
// Model a body on these bones with the helpers below, then give it BeastMoves. It needn't use them all.

/// Where the joints of one kind lie. Of pairs, the left one.
struct BeastBuild {
    Vec3f Body;                   ///< its middle
    Vec3f Neck;                   ///< the head turns about it
    Vec3f Jaw;                    ///< hinge
    Vec3f Mouth;                  ///< what it holds and spits is there
    Vec3f Tail{}, Ear{}, Wing{};  ///< roots
    Vec3f Shoulder{}, ForeFoot{}, Hip{}, HindFoot{};
    float Height = 0.15f;  ///< of all of it
    float Stride = 0.15f;  ///< ground that it covers in one round of its walk
};

/// How it stands at a moment. Angles are radians.
struct BeastPose {
    enum Pair { Fore, Mid, Hind };
    static constexpr Pair        Pairs[]     = { Fore, Mid, Hind };
    static constexpr const char* PairNames[] = { "FORE", "MID", "HIND" };

    struct Leg {
        float Forward = 0, Bend = 0;
    };

    Vec3f Hips{};  ///< away from where they rest
    Vec3f Body{};  ///< nose down, to its left, left side up
    Vec3f Head{};
    float Jaw = 0, Ears = 0, Wings = 0;  ///< open; backwards; up
    float Tail = 0, TailSide = 0;
    float Squash = 0;            ///< share of its height that it loses; below 0 it is stretched
    float Throat = 0;            ///< share by which that swells
    float Alert = 0, Dizzy = 0;  ///< 0 to 1: the signs over its head
    float Whirl = 0;             ///< of the stars

    std::array<Leg, 3> Left{}, Right{};
    void               SetLegs(Pair pair, const Leg& leg) { Left[pair] = Right[pair] = leg; }
};

// ---- Its body ----

writer::Skeleton MakeBeastSkeleton(const BeastBuild& build);

/// Both of a pair, in the clay's colour, from one radius at the body to another at the foot. The knee stands out by so much.
void ModelLegs(Clay& clay, const BeastBuild& build, BeastPose::Pair pair, float top, float foot, const Vec3f& knee = {});
/// The clay as skin, in triangles of that size, and more coarsely as shadow.
Figure FireBeast(const writer::Skeleton& skeleton, const Clay& clay, float detail);
/// Hairs on its skin, as fine as that: so many tufts to a unit.
void GrowFur(Figure& figure, float tufts);
/// Both, on the head; the left one at the place.
void AddBeastEyes(Figure& figure, const Vec3f& place, float radius, const Vec3f& iris = { 1, 0.97f, 0.85f });
/// Lifts its hips wherever the movement would press its body into the ground.
void KeepAboveGround(const Figure& figure, writer::Animation& animation);
/// For enemies: the "!" and the stars that their poses show.
void AddBeastSigns(Figure& figure, const BeastBuild& build);

// ---- Its movements ----

BeastPose BeastIdleAt(const BeastBuild& build, float phase);
BeastPose BeastWalkAt(const BeastBuild& build, float phase);   ///< legs crosswise
BeastPose BeastBoundAt(const BeastBuild& build, float phase);  ///< legs pair by pair, in leaps

/// By the game's numbers. It begins with standing, walking and running; the gaits are made for one unit a second.
class BeastMoves {
public:
    explicit BeastMoves(const BeastBuild& build);

    writer::Animation& Loop(uint32_t number, float duration, const std::function<BeastPose(float phase)>& pose);
    writer::Animation& Once(uint32_t number, float duration, const std::function<BeastPose(float time)>& pose);
    /// An attack: a "!" over its head announces it until it strikes.
    writer::Animation& Threaten(uint32_t number, float duration, float strikes, const std::function<BeastPose(float time)>& pose);
    void               Reuse(uint32_t number, std::initializer_list<uint32_t> others);

    /// Starting at the sight of the hero, jeering, being hit, flying, being dazed, dying.
    void TeachEnmity();

    const BeastBuild Build;
    AnimationSet     Animations;

private:
    writer::Animation Record(float duration, bool loops, const std::function<BeastPose(float time)>& pose) const;
};
