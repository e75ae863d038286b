/*
 * Prints an error naming the mission type and always returns true.
 */
#include "Missions/UnavailableMissions.h"

#include "Kernel/Console_K.h"

bool RefuseMission(MissionType type)
{
    Console_K::PrintError("MISSION %s not available", GetMissionTypeEntry(type).Name);
    return true;
}
