#pragma once

#include "Base/DynArray_K.h"
#include "Base/Name_K.h"

struct MissionRecord;

/// The records of the missions that another mission is made of.
class MissionList : public DynArray_K<MissionRecord*, 8> {
public:
    /// Under which the level's progress knows that this part is done, and stays so.
    static Name_K GetSaveKey(const MissionRecord& part);

    bool           Contains(const MissionRecord* record) const;
    int            CountWon() const;
    MissionRecord* FindOpenNotWon() const;
    /// One of them is in the mission manager's list, started or not.
    bool IsAnyPushed() const;

    /// Takes the wins away, and opens or closes them.
    void BeginAnew(bool open);
};
