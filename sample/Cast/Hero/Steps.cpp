// What the hero's feet sound like on each ground.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Sounds.h"

// Builds the noises of each ground from one row of the table: three variants of a step and a
// single dash. A new ground needs just a row, provided that its Step id is followed by two more
// for the variants.
void TeachSteps(Repertoire& hero)
{
    constexpr int variants = 3;
    constexpr struct {
        Sound::Id Step, Dash;
        float     Rustle, Length;  ///< pitch and seconds of its noise
        float     Knock;           ///< pitch of what rings below; 0: nothing
    } grounds[] = {
        { Sound::StepOnPlain, Sound::DashOnPlain, 1800, 0.04f, 260 }, { Sound::StepOnWood, Sound::DashOnWood, 900, 0.04f, 330 },
        { Sound::StepOnEarth, Sound::DashOnEarth, 700, 0.07f, 170 },  { Sound::StepOnMetal, Sound::DashOnMetal, 3000, 0.05f, 1250 },
        { Sound::StepOnWater, Sound::DashOnWater, 2400, 0.16f, 0 },   { Sound::StepOnGrass, Sound::DashOnGrass, 3200, 0.09f, 0 },
    };
    for (const auto& ground : grounds) {
        for (int i = 0; i < variants; ++i) {
            // The variants are shifted by 0.88, 1 and 1.12, so a step on wood hisses from 792, 900
            // or 1008 and repeated steps differ.
            const float shift = 0.88f + 0.12f * static_cast<float>(i);
            Synth       step;
            step.Hiss(ground.Length, ground.Rustle * shift, ground.Rustle * shift * 0.6f, 0.2f);
            // Water and grass have 0 here and stay a pure hiss.
            if (ground.Knock > 0)
                step.Tone(0.06f, ground.Knock * shift, ground.Knock * shift * 0.85f, 0.18f);
            hero.Sounds[ground.Step + i] = step.Once();
        }
        hero.Sounds[ground.Dash] = Synth().Whoosh(0.3f, ground.Rustle, ground.Rustle * 0.7f, 0.08f).Once();
    }
}
