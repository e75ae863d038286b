#pragma once

#include "Flow/ScriptManager_G.h"
#include "Objects/ItemMgr_G.h"
#include "Physics/ThrownItems.h"
#include "Physics/ThrownMove_G.h"
#include "game/Pilot/Things.h"

/// Of the item of that name.
inline PhysicObj_G& GetBody(const Pilot& pilot, const std::string& name)
{
    return *GetAgent<IT_DYNBASE_G>(pilot, name).GetBody();
}

/// Out of its pool, ready to be thrown.
inline ThrownMove_G& TakeMissile(const std::string& name = "IT_PROJECTILE01")
{
    return *dynamic_cast<IT_WALLDEB_G&>(*ScriptMgr().Items->SpawnItem(K_NameCrc(name)).Get()).GetThrownMove();
}
