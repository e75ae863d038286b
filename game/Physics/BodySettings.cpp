/*
 * Fills a body's settings from the text defines of an item. A table ties each key to a field or to
 * a reader, and the readers convert units, keep values in range and make the body mortal where the
 * key implies it.
 */
#include "Physics/BodySettings.h"

#include "Flow/Defines.h"

namespace {

void ReadSpeedFactor(BodySettings& body, const DefineLine& line)
{
    constexpr float percent = 0.01f, least = 0.25f, most = 2;
    // In percent: 150 gives 1.5, and 10 is raised to 0.25.
    body.SpeedFactor = K_Clamp(line.Float() * percent, least, most);
}

void ReadDensity(BodySettings& body, const DefineLine& line)
{
    constexpr float usual = 500, least = 10, most = 4000;
    // Zero asks for the usual density and isn't clamped to the least; 5 becomes 10.
    body.Density = line.Float() == 0 ? usual : K_Clamp(line.Float(), least, most);
}

/// Whoever says how a body ends means that it can.
void MakeMortal(BodySettings& body)
{
    // Turns the -1 of a body that stands any blast into 0, and leaves a life that was already
    // given.
    body.InitialLife = K_MaxFloat(body.InitialLife, 0);
}

void ReadDelay(BodySettings& body, const DefineLine& line)
{
    constexpr float usual = 0.5f, millisecond = 0.001f;
    // Given in milliseconds: 2000 is two seconds. The key alone means half a second.
    body.ExpiryDelay = line.Has() ? line.Float() * millisecond : usual;
    MakeMortal(body);
}

template <Name_K BodySettings::*Ending>
void ReadEnding(BodySettings& body, const DefineLine& line)
{
    constexpr float shortestDelay = 0.01f;

    // A key without a name changes nothing, not even the life.
    if (!line.Has())
        return;
    body.*Ending = line.Name();
    // Gives a short delay to a body that has none yet; one that was read before is kept.
    if (body.ExpiryDelay <= 0)
        body.ExpiryDelay = shortestDelay;
    MakeMortal(body);
}

void ReadPower(BodySettings& body, const DefineLine& line)
{
    body.ExplosionPower = line.FloatOr(1);
}

// clang-format off
constexpr DefineKey<BodySettings> Keys[] = {
    { "SPEEDFACTOR",    &ReadSpeedFactor },
    { "MASSEVOLUMIQUE", &ReadDensity },
    { "HRDEPTH",        &BodySettings::DetectsWater },
    { "HIMMOBILE",      &BodySettings::IsAnchored },
    { "DISAPPEAREXPLO", &ReadDelay },
    { "DELAY",          &ReadDelay },
    { "EXPLODAMAGE",    &BodySettings::InitialLife },
    { "MINPOWER",       &BodySettings::InitialLife },
    { "NOMAGNET",       &BodySettings::IgnoresMagnets },
    { "EXPLOFX",        &ReadEnding<&BodySettings::ExplosionEffect> },
    { "REPLACE",        &ReadEnding<&BodySettings::Replacement> },
    { "DAMAGE",         &ReadPower },
    { "EXPLOTOUCH",     &BodySettings::ExpiresOnTouch },
};
// clang-format on

}  // namespace

void BodySettings::ReadDefines(const Node_K* node)
{
    ::ReadDefines(GetObjectDefines(node), Keys, *this);
    ::ReadDefines(GetNodeDefines(node), Keys, *this);
}
