/*
 * Keeps the loaded worlds in numbered slots and ties their nodes to those numbers. Adding a world
 * numbers its nodes, files them and tells the scripts; removing it undoes the numbering and filing
 * before the slot is free for another. Slots keep their numbers while other worlds come and go,
 * because a freed one is emptied and not erased.
 */
#include "Scene/WorldManager_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"

#include <algorithm>

int WorldManager_K::AddWorld(World_K& world)
{
    const HandleTo<World_K> handle(&world);
    auto                    slot = std::find(Worlds.begin(), Worlds.end(), handle);
    // A world that is here already isn't filed or announced again.
    if (slot != Worlds.end())
        return static_cast<int>(slot - Worlds.begin());

    // With slots A, free, B, a new world gets 1; with A, B and no free slot it is appended and
    // gets 2.
    slot            = std::find_if(Worlds.begin(), Worlds.end(), [](const auto& old) { return !old; });
    const int index = slot != Worlds.end() ? static_cast<int>(slot - Worlds.begin()) : Worlds.Add({});
    Worlds[index]   = handle;

    // The nodes get their number before they are filed and before the scripts are told.
    if (Node_K* const root = world.GetRoot())
        root->SetWorldIndex(index, true);
    world.FileNodes();
    if (gData.ScriptMgr)
        gData.ScriptMgr->OnWorldChanged(handle);
    return index;
}

void WorldManager_K::RemoveWorld(World_K& world, bool checkHandles)
{
    const auto slot = std::find(Worlds.begin(), Worlds.end(), HandleTo<World_K>(&world));
    // A null handle equals a free slot, so a match found with one doesn't count.
    if (slot != Worlds.end() && !world.GetHandle().IsNull()) {
        // The next world gets the slot: no node of this one may reach it.
        DynArray_K<Handle_K> nodes;
        if (const Node_K* const root = world.GetRoot())
            root->CollectHandles(nodes, true);
        for (const Handle_K handle : nodes) {
            Node_K& node = *static_cast<Node_K*>(handle.GetObject());
            node.RemoveFromGrids();
            node.WorldIndex = -1;
        }
        *slot = {};
    }
    // Done after the slot was emptied, as the slot's world is marked by MarkUsed below. It also
    // runs when the world had no slot.
    if (checkHandles)
        gData.ClassMgr->CheckHandles();
}

int WorldManager_K::FindWorld(Name_K name) const
{
    const auto slot = std::find_if(Worlds.begin(), Worlds.end(), [&](const auto& world) { return world && world->GetNameId() == name; });
    return slot != Worlds.end() ? static_cast<int>(slot - Worlds.begin()) : -1;
}

World_K* WorldManager_K::GetWorld(int slot) const
{
    // Any number may be asked for; -1, which removed nodes carry, gives null.
    return slot >= 0 && slot < Worlds.GetCount() ? Worlds[slot].Get() : nullptr;
}

bool WorldManager_K::StartNodeAnim(const Node_K& node)
{
    World_K* const world = node.GetWorld();
    return world && world->StartAnim(node);
}

void WorldManager_K::MarkUsed()
{
    for (const HandleTo<World_K>& handle : Worlds)
        if (World_K* const world = handle.Get())
            world->MarkUsed();
}
