/*
 * Collects what several modules offer into one bundle, saves it, and writes two short jingles,
 * synthesized here, as tunes beside it.
 */
#include "Pieces/Kit.h"

#include "Cast/Critters/Wisp.h"
#include "Craft/Synth.h"
#include "Craft/Tune.h"

namespace {

/// Four notes that droop.
writer::Sound MakeFailureJingle()
{
    constexpr float beat = 0.32f, loudness = 0.25f, reedy = 0.5f;

    Synth jingle;
    // The exchange hands out the old time and moves on by a beat, so notes start at 0, 0.32 and
    // 0.64 seconds; each lasts 1.2 beats and overlaps the next.
    for (float time = 0; const int key : { 67, 66, 65 })
        jingle.At(std::exchange(time, time + beat)).Tone(1.2f * beat, PitchOf(key), PitchOf(key), loudness, reedy);
    // The last note slides down from 64 to 62 over four beats.
    return jingle.At(3 * beat).Tone(4 * beat, PitchOf(64), PitchOf(62), loudness, reedy).Once();
}

/// Up a chord, and bells on top.
writer::Sound MakeSuccessJingle()
{
    constexpr float beat = 0.13f, loudness = 0.25f, reedy = 0.3f;

    Synth jingle;
    for (float time = 0; const int key : { 67, 71, 74, 79 })
        jingle.At(std::exchange(time, time + beat)).Tone(1.5f * beat, PitchOf(key), PitchOf(key), loudness, reedy);
    jingle.At(4 * beat).Tone(1.1f, PitchOf(83), PitchOf(83), loudness, reedy).Tone(1.1f, PitchOf(74), PitchOf(74), loudness / 2, reedy);
    return jingle.Bell(1.6f, PitchOf(91), 0.2f).At(5 * beat).Bell(1.5f, PitchOf(95), 0.15f).Once();
}

}  // namespace

bool WriteKit(const std::string& folder)
{
    Bundle kit;
    AddMaterials(kit);
    AddMissionIcons(kit);
    AddEffects(kit);
    AddGroundMaterials(kit);
    AddSmellPictures(kit);
    AddJetEffects(kit);
    OfferCompanion(kit);
    AddFont(kit);
    AddInterface(kit);
    kit.AddLibraries("KIT");
    // Stops at the first failure: if the bundle can't be saved, neither tune is written.
    return kit.File.Save(folder + "/DATAS/KIT.DPC") && SaveTune(folder, "FAILED", MakeFailureJingle())
        && SaveTune(folder, "SUCCESS", MakeSuccessJingle());
}
