#pragma once

#include "Craft/Bundle.h"
#include "Writer/Effects.h"

/// Particles of one kind, told by how they look.
struct Spray {
    /// Rings lie flat, and streaks too, along their way: backwards. A snore is a Z.
    enum class Look { Spark, Puff, Chip, Leaf, Star, Ring, Streak, Snore };

    Look  Looks = Look::Spark;
    Vec3f Color{ 1, 1, 1 };
    int   Count    = 12;  ///< at once, or in each second
    float Size     = 0.04f;
    float Growth   = 1;     ///< of the size, at the end
    float Speed    = 0.6f;  ///< units a second
    float Spread   = 1.4f;  ///< radians around straight up
    float Lifetime = 0.6f;
    float Gravity  = 0;
    float Opacity  = 1;
    float Radius   = 0;      ///< not 0: from all over a disc
    float Tilt     = 0;      ///< radians from straight up at which the spread begins
    float EndSpeed = 1;      ///< share of the speed that is left at the end
    bool  LiesFlat = false;  ///< as rings do
    bool  IsWreck  = false;  ///< it takes the place of a thing that bursts: it is there, and all around, from the first moment

    writer::Particles::Emitter Burst(Bundle& bundle) const;
    writer::Particles::Emitter Steady(Bundle& bundle) const;
};

/// Adds it once, and offers it to the game, which plays it by that name.
void OfferEffect(Bundle& bundle, const std::string& name, std::vector<writer::Particles::Emitter> emitters);
/// Offers a material that adds light to the strips that the game draws with it. Its picture repeats from top to bottom.
void OfferLight(Bundle& bundle, const std::string& name, writer::Bitmap picture, const Vec3f& color);
