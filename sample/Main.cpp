// Writes the bigfiles of the sample game: sample_writer FOLDER. Its scripts must be there already.

#include "Cast/Cook/Cook.h"
#include "Cast/Hero/Hero.h"
#include "Cast/Voices.h"
#include "Levels/Barn/Barn.h"
#include "Levels/Inn/Inn.h"
#include "Levels/Opening/Film.h"
#include "Levels/Sheepwash/Sheepwash.h"
#include "Levels/Story.h"
#include "Levels/Title/Title.h"
#include "Levels/Yard/Yard.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Kit.h"

#include <cstdio>
#include <future>

namespace {

/// They share nothing, and work side by side.
constexpr bool (*Writers[])(const std::string& folder) = {
    WriteKit,       WriteHeroes, WriteDeathScenes, WriteCooks,       WriteTitle,  WriteYard,  WriteBarn,
    WriteSheepwash, WriteDream,  WriteInn,         WriteOpeningFilm, WriteVoices, WriteStory,
};

}  // namespace

int main(int count, char** arguments)
{
    if (count != 2) {
        std::fprintf(stderr, "usage: %s FOLDER\n", arguments[0]);
        return 2;
    }
    std::vector<std::future<bool>> results;
    for (const auto write : Writers)
        results.push_back(std::async(std::launch::async, write, arguments[1]));
    if (!std::ranges::all_of(results, &std::future<bool>::get)) {
        std::fprintf(stderr, "can't write to %s\n", arguments[1]);
        return 1;
    }
}
