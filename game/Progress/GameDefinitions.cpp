/*
 * Builds the console line for a menu's level and picks the briefing page that now applies.
 */
#include "Progress/GameDefinitions.h"

#include "Flow/Lines.h"
#include "Progress/MissionRecord.h"

std::string LevelMenuEntry::BuildPlayLine() const
{
    if (Characters.size() > 1)
        return Lines::PlayLevelMulti(Level, Characters);
    return Lines::PlayLevel(Level, Characters.empty() ? std::string() : Characters[0]);
}

const BriefingInfo* BriefingInfo::FindActive(std::span<const BriefingInfo> infos)
{
    for (const BriefingInfo& info : infos) {
        // A null condition counts as met, so a page without conditions hides those after it.
        if (info.TextId >= 0 && (!info.IfWon || info.IfWon->IsWon()) && (!info.IfNotWon || !info.IfNotWon->IsWon()))
            return &info;
    }
    return nullptr;
}
