#include "Pieces/Guidance.h"

#include "Craft/Synth.h"

Spot ShowWhile(Spot thing, const std::string& condition)
{
    return thing.Define("CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_" + condition);
}

Spot HideWhile(Spot thing, const std::string& condition)
{
    return thing.Define("CONDITION_OBJECT;HIDE_" + condition);
}

std::string AddGlimpse(Level& level, const std::string& name, const Scene::View& from, const Scene::View& to, int text)
{
    constexpr float travel = 4, rest = 1;

    const writer::Sound chime = Synth().Bell(0.9f, PitchOf(79), 0.2f).At(0.14f).Bell(1.2f, PitchOf(84), 0.2f).Once();
    Scene(level, name).Shot(from, to, travel).Sound(chime).Say(text, travel + rest).Finish();
    return name;
}
