/*
 * Puts the barn together and writes it with its jig. The builders gather their parts in one
 * joinery, which Finish hands to the level with a light worked out from place and normal, so those
 * parts must be there before it. What comes after Finish works on the level itself, and TellStory
 * gets both.
 */
#include "Levels/Barn/Barn.h"

#include "Craft/Tune.h"
#include "Levels/Barn/BarnParts.h"

namespace {

/// A threshers' jig.
constexpr Tune Jig{ .Melody    = "A-e e-d | c-A A-G | A-e e-g | e-- d-- | c-e d-B | c-A G-E | A-c B-G | A-- ... |"
                                 "a-e a-g | e-d e-g | f-d f-e | d-B G-B | c-d e-c | d-e f-d | e-c B-G | A-- ... |",
                    .Chords    = "AAAG CAGA AEDG CDEA",
                    .Eighth    = 0.19f,
                    .Transpose = -5,
                    .Lead      = Tune::Voice::Fiddle,
                    .Drums     = true };

}  // namespace

bool WriteBarn(const std::string& folder)
{
    Level   level("MB");
    Joinery joinery;
    barn::AddMaterials(level);
    barn::RaiseBuilding(joinery);
    barn::FillStores(joinery);
    barn::DressBarn(level, joinery);
    barn::LetLightIn(level, joinery);
    joinery.Finish(level, [&](const Vec3f& place, const Vec3f& normal) { return barn::GetLightAt(joinery, place, normal); });
    barn::ShowOutside(level);
    barn::KeepOffWalls(level);
    barn::HangSack(level, { 4, barn::Eaves, 4.8f });
    barn::SwingSacksOverBeam(level);
    barn::Furnish(level);
    barn::TellStory(level, joinery);

    level.World.Room = { { -2, -2, -4 }, { barn::Length + 2, barn::Ridge + 1, barn::Width + 2 } };
    level.Declare("AddMUSIC % MB");
    // If the level can't be saved, the tune is neither played nor written.
    return level.Save(folder) && SaveTune(folder, "MB", PlayTune(Jig));
}
