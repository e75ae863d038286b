/*
 * Loads and removes sub-levels through game 0, which queues the work, and runs frames until the
 * console's queue is idle; a refused request gives up at once.
 */
#include "game/Pilot/SubLevels.h"

#include "Flow/Calm.h"
#include "Games/GameManager_K.h"
#include "Kernel/Console_K.h"

namespace {

void WaitForConsole(Pilot& pilot, bool wasAsked, const std::string& what)
{
    if (!wasAsked)
        pilot.GiveUp(what);
    pilot.Until(what, &IsQueueIdle);
}

}  // namespace

void LoadSubLevel(Pilot& pilot, int id)
{
    WaitForConsole(pilot, gData.GameMgr->GetGame(0)->RequestSubData(id), "load a sub-level");
}

void RemoveSubLevel(Pilot& pilot, int id)
{
    WaitForConsole(pilot, gData.GameMgr->GetGame(0)->QueueRemoveSubData(id, false), "remove a sub-level");
}
