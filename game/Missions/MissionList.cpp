/*
 * Searches, counts and resets the records that make up a larger mission, with no state beyond the
 * list itself.
 */
#include "Missions/MissionList.h"

#include "Missions/MissionManager_G.h"
#include "Progress/MissionRecord.h"

#include <algorithm>

// The reference goes into the hash beside the word, so the key follows the part and not its place
// in the list.
Name_K MissionList::GetSaveKey(const MissionRecord& part)
{
    return K_NameCrc("SERVED", static_cast<uint32_t>(part.GetReference()));
}

bool MissionList::Contains(const MissionRecord* record) const
{
    return std::ranges::find(*this, record) != end();
}

int MissionList::CountWon() const
{
    return static_cast<int>(std::ranges::count_if(*this, [](const MissionRecord* record) { return record->IsWon(); }));
}

MissionRecord* MissionList::FindOpenNotWon() const
{
    // The first in list order is taken; null when none is both open and not won.
    const auto place = std::ranges::find_if(*this, [](const MissionRecord* record) { return record->IsOpen() && !record->IsWon(); });
    return place == end() ? nullptr : *place;
}

bool MissionList::IsAnyPushed() const
{
    return std::ranges::any_of(*this, [](const MissionRecord* record) { return MissionManager_G::Get().FindMission(record); });
}

void MissionList::BeginAnew(bool open)
{
    for (MissionRecord* const record : *this) {
        record->SetWon(false);
        record->SetOpen(open);
    }
}
