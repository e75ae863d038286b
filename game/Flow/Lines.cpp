/*
 * Builds the console lines that need a loop over the characters or the full MissionRecord type,
 * which the header only declares.
 */
#include "Flow/Lines.h"

#include "Progress/MissionRecord.h"

std::string Lines::PlayLevelMulti(Text level, std::span<const std::string> characters)
{
    std::string line = Join("PlayLevelMulti", level);
    for (const std::string& character : characters)
        Add(line, character);
    return line;
}

void Lines::Add(std::string& line, const MissionRecord* mission)
{
    Add(line, MissionRecord::GetReference(mission));
}
