#include "Pieces/Kit.h"

#include "Cast/Critters/Wisp.h"
#include "Craft/Synth.h"

namespace {

/// Four notes that droop.
writer::Sound MakeFailureJingle()
{
    constexpr float beat = 0.32f, loudness = 0.25f, reedy = 0.5f;

    Synth jingle;
    for (float time = 0; const int key : { 67, 66, 65 })
        jingle.At(std::exchange(time, time + beat)).Tone(1.2f * beat, PitchOf(key), PitchOf(key), loudness, reedy);
    return jingle.At(3 * beat).Tone(4 * beat, PitchOf(64), PitchOf(62), loudness, reedy).Once();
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
    return kit.File.Save(folder + "/DATAS/KIT.DPC") && writer::SaveMusic(folder + "/MUSIC/FAILED.WAV", MakeFailureJingle());
}
