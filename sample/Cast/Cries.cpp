/*
 * Makes voices and noises out of synthesised tones, and ties them to animations by name. A key on
 * an animation names the sound it starts; when a figure is added, its keys are searched, and the
 * sounds they name go into the bundle. Key, search and resource take the name from one function,
 * so they agree. Cries have to be on the animations before the figure is added.
 */
#include "Cast/Cries.h"

#include "Animation/MessageTrack.h"
#include "Craft/Repertoire.h"
#include "Vocabulary/Sounds.h"

#include <algorithm>

namespace {

constexpr float Gruff = 0.9f;  // the brightness of a badger's throat

/// So many times, each a little lower than the one before.
Synth Stutter(int count, float period, float pitch, float loudness)
{
    Synth voice;
    // Each tone lasts 1.3 periods, so it runs into the next and the voice doesn't break off. Four
    // from 175 start at 175, 168, 161 and 155.
    for (int i = 0; i < count; ++i, pitch *= 0.96f)
        voice.At(period * static_cast<float>(i)).Tone(1.3f * period, pitch, 0.9f * pitch, loudness, Gruff);
    return voice;
}

Synth Puffs(int count, float period, float pitch, float loudness)
{
    Synth voice;
    // Unlike the tones of Stutter these leave gaps: at a period of 0.12 each hiss lasts 0.084, and
    // 0.036 of silence follows.
    for (int i = 0; i < count; ++i)
        voice.At(period * static_cast<float>(i)).Hiss(0.7f * period, pitch, 0.8f * pitch, loudness);
    return voice;
}

// Looks at the messages of all bones, so a cry counts wherever its key was put.
bool Starts(const Figure& figure, Cry cry)
{
    const Name_K sound = K_NameCrc(GetCryName(cry));
    for (const auto& [number, animation] : figure.Animations)
        for (const writer::Animation::Bone& bone : animation.Bones)
            if (std::ranges::count(bone.Messages, sound, &writer::Message::Param1) > 0)
                return true;
    return false;
}

}  // namespace

Synth Compose(Cry cry)
{
    switch (cry) {
    case Cry::Oi: return Synth().Tone(0.16f, 130, 175, 0.5f, Gruff).At(0.1f).Tone(0.3f, 190, 280, 0.5f, Gruff);
    case Cry::Hmm: return Synth().Tone(0.3f, 120, 105, 0.35f, 0.3f).At(0.22f).Tone(0.4f, 110, 170, 0.35f, 0.3f);
    case Cry::Gotcha:
        return Synth()
            .Whoosh(0.4f, 400, 1400, 0.3f)
            .At(0.3f)
            .Tone(0.14f, 150, 140, 0.5f, Gruff)
            .At(0.46f)
            .Tone(0.4f, 220, 130, 0.5f, Gruff);
    case Cry::Ouch: return Synth().Tone(0.45f, 310, 140, 0.5f, Gruff);
    case Cry::Heave: return Synth().Tone(0.18f, 120, 190, 0.45f, Gruff).At(0.08f).Whoosh(0.3f, 600, 2200, 0.4f);
    case Cry::Chuckle: return Stutter(4, 0.17f, 175, 0.4f);
    case Cry::Cheer: return Synth().Tone(0.2f, 150, 170, 0.2f, Gruff).At(0.2f).Tone(0.55f, 230, 190, 0.25f, Gruff);
    case Cry::Gulp: return Synth().Tone(0.09f, 140, 330, 0.2f).At(0.4f).Tone(0.09f, 130, 300, 0.2f);
    case Cry::Snore: return Stutter(14, 0.04f, 95, 0.14f).At(0.8f).Whoosh(0.7f, 1300, 700, 0.08f);
    case Cry::Boot: return Synth().Tone(0.1f, 110, 60, 0.4f).Hiss(0.05f, 700, 400, 0.15f);
    case Cry::Scrape: return Synth().Whoosh(0.45f, 1500, 2800, 0.14f).At(0.5f).Hiss(0.3f, 3400, 2200, 0.1f);
    case Cry::Hush: return Synth().Whoosh(0.12f, 3800, 3400, 0.2f).At(0.1f).Hiss(0.6f, 3600, 2600, 0.35f);
    case Cry::Bark: return Synth().Tone(0.05f, 330, 520, 0.4f, 1).Hiss(0.1f, 1300, 800, 0.3f).At(0.04f).Tone(0.15f, 520, 270, 0.55f, 1);
    case Cry::Growl: return Stutter(12, 0.035f, 130, 0.35f);
    case Cry::Yelp: return Synth().Tone(0.08f, 700, 1250, 0.35f, 0.5f).At(0.07f).Tone(0.22f, 1250, 750, 0.35f, 0.5f);
    case Cry::Sniff: return Puffs(4, 0.12f, 3000, 0.15f);
    case Cry::Bleat: return Stutter(7, 0.075f, 390, 0.22f);
    case Cry::Whirr: return Puffs(9, 0.055f, 700, 0.4f);
    case Cry::Clack: return Synth().Bell(0.05f, 1700, 0.15f).Hiss(0.02f, 3000, 2000, 0.15f);
    }
    return {};
}

// The number is the place in the enum: Oi is CRY0, Bark CRY12. A new cry in the middle renames
// those after it.
std::string GetCryName(Cry cry)
{
    return "CRY" + std::to_string(static_cast<int>(cry));
}

writer::Animation& AddCry(writer::Animation& animation, Cry cry, float time)
{
    AddKey(animation, SoundKey(time, GetCryName(cry)), "HEAD");
    return animation;
}

void AddFigureWithCries(Bundle& bundle, const std::string& name, const Figure& figure, const Traits& traits)
{
    // Counts on values without gaps from Oi to Clack; a cry added after Clack would be left out
    // here. The bundle is asked only about cries that the figure starts.
    for (auto cry = Cry::Oi; cry <= Cry::Clack; cry = static_cast<Cry>(static_cast<int>(cry) + 1))
        if (Starts(figure, cry) && bundle.IsFirst(GetCryName(cry)))
            writer::AddSound(bundle.File, GetCryName(cry), Compose(cry).Once());
    bundle.AddFigure(name, figure, traits);
}
