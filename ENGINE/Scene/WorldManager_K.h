#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

class Node_K;
class World_K;
enum class NodeFlag : uint32_t;

/// The loaded worlds. A node knows its world by the number of its slot here; the lowest free slot is used next.
class WorldManager_K : public EngineAllocated {
public:
    /// Gives the world and all its nodes a slot, and files the nodes. The slot; the world's own when it has one.
    int AddWorld(World_K& world);
    /// Its nodes are in no world from now on. With checkHandles, whatever only the world held is deleted at once.
    void RemoveWorld(World_K& world, bool checkHandles);

    int      FindWorld(Name_K name) const;  ///< -1: not loaded
    World_K* GetWorld(int slot) const;      ///< null for a free slot

    /// Starts the key-frame animation that its world has for the node. False when there is none.
    bool StartNodeAnim(const Node_K& node);

    void MarkUsed();  ///< the handle manager's mark pass

    FlagSet<NodeFlag> ZoneMarks;  ///< of the zones that are alive: see SeadZone_K

private:
    DynArray_K<HandleTo<World_K>, 8> Worlds;  ///< a free slot is null
};
