#pragma once

#include "Craft/Bundle.h"
#include "Craft/Synth.h"

// What badgers, farm animals and flocks are heard doing. Their animations start these sounds, so that ears tell a guard's
// next move as well as eyes do.

enum class Cry {
    // Badgers.
    Oi,   ///< he has seen something
    Hmm,  ///< where has it gone?
    Gotcha,
    Ouch,
    Heave,
    Chuckle,
    Cheer,
    Gulp,
    Snore,
    Boot,
    Scrape,  ///< of a shovel
    Hush,    ///< somebody sleeps here
    // Animals.
    Bark,
    Growl,
    Yelp,
    Sniff,
    Bleat,
    Whirr,  ///< of a grouse that is flushed
    Clack,  ///< of a shell
};

Synth Compose(Cry cry);
/// Of its sound among a level's resources.
std::string GetCryName(Cry cry);
/// The animation starts it then. Answers the animation.
writer::Animation& AddCry(writer::Animation& animation, Cry cry, float time = 0.02f);
/// Bundle::AddFigure, and those of its cries that the bundle hasn't yet.
void AddFigureWithCries(Bundle& bundle, const std::string& name, const Figure& figure, const Traits& traits = {});
