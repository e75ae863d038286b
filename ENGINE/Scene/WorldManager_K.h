#pragma once

#include "Kernel/DynArray_K.h"
#include "Kernel/Name_K.h"
#include "Resources/Handle_K.h"

class World_K;

/// The loaded worlds. A node knows its world by the number of its slot here; the lowest free slot is used next.
class WorldManager_K : public EngineAllocated {
public:
    /// Gives the world and all its nodes a slot.
    int  AddWorld(World_K& world);
    /// With checkHandles, whatever only the world held is deleted at once.
    void RemoveWorld(const World_K& world, bool checkHandles);

    int      FindWorld(Name_K name) const;  ///< -1: not loaded
    World_K* GetWorld(int slot) const { return slot >= 0 && slot < Worlds.GetCount() ? Worlds[slot].Get() : nullptr; }
    int      GetSlotCount() const { return Worlds.GetCount(); }

    void MarkUsed();  ///< the handle manager's mark pass

private:
    DynArray_K<HandleTo<World_K>, 8> Worlds;  ///< a free slot is null
};
