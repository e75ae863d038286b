#include "Progress/GameDefinitions.h"

#include "Progress/MissionRecord.h"

std::string LevelMenuEntry::BuildPlayLine() const
{
    std::string line = (Characters.size() > 1 ? "PlayLevelMulti " : "PlayLevel ") + Level;
    for (const std::string& character : Characters)
        line += " " + character;
    return line;
}

const BriefingInfo* BriefingInfo::FindActive(std::span<const BriefingInfo> infos)
{
    for (const BriefingInfo& info : infos) {
        if (info.TextId >= 0 && (!info.IfWon || info.IfWon->IsWon()) && (!info.IfNotWon || !info.IfNotWon->IsWon()))
            return &info;
    }
    return nullptr;
}
