/*
 * Plays the inn's two tunes from their written notes and saves each under its name in the folder;
 * WriteInn calls it once the level itself is saved.
 */
#include "Levels/Inn/InnParts.h"

#include "Craft/Tune.h"

namespace {

// Each melody has sixteen bars of six signs, and Chords holds one letter for each bar.
constexpr struct {
    const char* Name;
    Tune        Music;
} Tunes[] = {
    { "INN",  // by the fire
      { .Melody    = "E-G c-B | A-G E-C | F-A c-A | G-- D-- | E-G c-d | e-c A-c | d-B G-B | c-- ... |"
                     "e-e f-e | d-B G-- | c-c d-c | B-G E-- | F-A c-f | e-c G-E | D-G B-d | c-- ... |",
        .Chords    = "CAFG CAGC CGAE FCGC",
        .Eighth    = 0.26f,
        .Transpose = -2,
        .Lead      = Tune::Voice::Fiddle } },
    { "FEAST",  // a jig, for the kitchen
      { .Melody = "AcA ecA | GBG dBG | AcA ece | gfe d-B | AcA ecA | GBd gdB | cde dcB | A-E A-- |"
                  "e-a age | d-g gdB | cde fed | e-B e-- | e-a age | dBd g-f | edc BAG | A-E A-- |",
        .Chords = "AGAG AGFA AGFE AGEA",
        .Eighth = 0.16f,
        .Lead   = Tune::Voice::Fiddle,
        .Drums  = true } },
};

}  // namespace

// Stops at the first tune that can't be saved, so later ones aren't written then.
bool WriteInnMusic(const std::string& folder)
{
    return std::ranges::all_of(Tunes, [&](const auto& tune) { return SaveTune(folder, tune.Name, PlayTune(tune.Music)); });
}
