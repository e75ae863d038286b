#pragma once

#include "Craft/Repertoire.h"

#include <optional>

// The people of the moor: stout badgers on two legs. A grown one is 1.2 units high, with its shoulders at 0.8, and
// reaches 0.45 from there; it looks along z. The bones are named like the hero's, so the same puppet poses them.
// The right paw holds things at the bone LINK.

/// What tells one badger from another.
struct BadgerLook {
    enum class Headgear { None, Bonnet, FlatCap, BroadHat, Nightcap, TallHat };

    float                Size = 1;  ///< of a grown one; a cub is half of that
    Vec3f                Shirt{ 0.85f, 0.82f, 0.72f };
    Vec3f                Trousers{ 0.30f, 0.22f, 0.15f };
    bool                 WearsSkirt = false;  ///< in the colour of the trousers
    std::optional<Vec3f> Apron{};
    std::optional<Vec3f> Scarf{};
    Headgear             Hat = Headgear::None;
    Vec3f                HatColor{ 0.95f, 0.93f, 0.88f };
    float                Holds = 0;  ///< the radius of what his right paw is closed round; 0: it is open
};

/// The middle of what a grown one holds. It goes with the bone LINK; what is long lies along z there.
Vec3f GetPlaceInPaw(float radius);

/// Units a second for which the walk of a grown one is made.
inline constexpr float BadgerPace = 0.6f;

writer::Skeleton MakeBadgerSkeleton(float size = 1);
/// Without movements.
Figure MakeBadger(const BadgerLook& look);

// Poses of a grown one.
Pose BadgerStanding();
Pose BadgerIdleAt(float phase);
Pose BadgerWalkAt(float phase);
/// The pose of a grown one for a badger of another size.
Pose Resized(Pose pose, float size);

/// Standing (also the default), walking and running. Add to it, then: figure.Animations = repertoire.Animations.
Repertoire MakeBadgerRepertoire(float size = 1);
