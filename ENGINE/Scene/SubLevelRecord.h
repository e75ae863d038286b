#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Resources/ResourceObject_K.h"
#include "Scene/ZonePolygon_K.h"

#include <string>

class SubWorld_K;

enum class SubLevelState : uint8_t { Requested = 0x1, Loaded = 0x2, Removing = 0x4 };

/// What a world knows of a group of nodes that can be loaded into it and taken out again.
struct SubLevelRecord {
    /// A sub-level covers an area; sub-data go with another record, or with none.
    enum class Type : int32_t { None = 0, SubLevel = 1, SubData = 2 };

    Type          Kind     = Type::None;
    int32_t       Includer = -1;  ///< the record that must be loaded first; -1: none
    int32_t       Id       = -1;  ///< unique among the records of its kind
    int32_t       Words[3] = { -1, -1, -1 };
    ZonePolygon_K Outline;
    std::string   Name;  ///< of the bigfile, and of the sub-world in it

    // Places in the world's table.
    DynArray_K<uint32_t> Companions;  ///< go with this one when it's chosen by position
    DynArray_K<uint32_t> Rivals;      ///< aren't chosen by position while this one is there
    DynArray_K<uint32_t> LinkedIds;   ///< shown as linked on the debug map

    FlagSet<SubLevelState> State;
    HandleTo<SubWorld_K>   Resource;

    /// False when the record can't be one. The table has `count` records.
    bool Load(ReadCursor_K& cursor, int count);
};
