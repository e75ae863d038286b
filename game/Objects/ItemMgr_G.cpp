/*
 * Keeps spawned items in pools by class key, so that released ones can be handed out again instead
 * of being made anew. SpawnItem takes a waiting item or has MakeItem add one to the game;
 * releasing takes it out of the world, disables it and stamps it with Clock. Update advances that
 * clock and lets Recycle destroy what has waited too long. The slots are the link between these
 * steps: in use, waiting or empty.
 */
#include "Objects/ItemMgr_G.h"

#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Vocabulary/BaseAgent_G.h"

#include <algorithm>

// Making, enabling or destroying an item may spawn others: pools and slots are walked by index.

namespace {

// The kind flag is what makes the cast valid; null for other agents.
BaseAgent_G* AsGameAgent(Agent_K& item)
{
    return item.Kind.Has(AgentKind::GameAgent) ? static_cast<BaseAgent_G*>(&item) : nullptr;
}

bool AreMatricesShort()
{
    constexpr int reserve = 500;
    return Mat4x4Buffer_K::Capacity - gData.MatrixBuffer->GetUsedCount() < reserve;
}

}  // namespace

void ItemMgr_G::Reset()
{
    ReleaseAll();
    gData.ClassMgr->CheckHandles();
}

void ItemMgr_G::Update(float dt)
{
    constexpr int    mostAFrame = 2;
    constexpr double idleTime   = 4;  // seconds

    // The clock moves first, as waiting times are measured against it.
    Clock += dt;
    Recycle(mostAFrame, idleTime);
}

int ItemMgr_G::FindPool(Name_K classKey) const
{
    const ItemPool* const pool = std::ranges::find(Pools, classKey, &ItemPool::ClassKey);
    return pool != Pools.end() ? static_cast<int>(pool - Pools.begin()) : -1;
}

// ---- Handing out ---------------------------------------------------------------------------------------------------

HandleTo<Agent_K> ItemMgr_G::SpawnItem(Name_K classKey)
{
    const int               pool = FindPool(classKey);
    // A key that is asked for the first time gets a pool, which stays even if no item can be made.
    const HandleTo<Agent_K> item = TakeFromPool(pool >= 0 ? pool : Pools.Add({ classKey, {} }));
    if (!item)
        return {};
    item->GetNode()->InsertInWorld(false);
    if (BaseAgent_G* agent = AsGameAgent(*item.Get()))
        agent->Enable();
    return item;
}

HandleTo<Agent_K> ItemMgr_G::TakeFromPool(int pool)
{
    for (ItemSlot& slot : Pools[pool].Slots) {
        // A waiting item that has lost its node can't be placed, so it is passed over.
        if (slot.IsWaiting() && slot.Item->GetNode()) {
            slot.InUse = true;
            return slot.Item;
        }
    }
    return MakeItem(pool);
}

HandleTo<Agent_K> ItemMgr_G::MakeItem(int pool)
{
    constexpr int mostInAHurry = 4;

    // With an idle time of 0, items released at the current clock value are still kept, since
    // their wait isn't longer than 0.
    if (AreMatricesShort())
        Recycle(mostInAHurry, 0);
    // Copied, because AddObject can spawn other items and so move the pools.
    const Name_K            key  = Pools[pool].ClassKey;
    const HandleTo<Agent_K> item = Game ? Game->AddObject(key, key, nullptr, NodeFlag::InQueries, {}) : HandleTo<Agent_K>();
    if (!item)
        return {};

    // Looked up after AddObject for the same reason. An emptied slot is filled before a new one is
    // added.
    auto&           slots                                  = Pools[pool].Slots;
    ItemSlot* const empty                                  = std::ranges::find_if(slots, [](const ItemSlot& slot) { return !slot.Item; });
    (empty != slots.end() ? *empty : slots[slots.Add({})]) = { item, true };
    return item;
}

// ---- Taking back ---------------------------------------------------------------------------------------------------

void ItemMgr_G::ReleaseItem(HandleTo<Agent_K> item, Name_K classKey)
{
    if (const int pool = FindPool(classKey); pool >= 0)
        ReleaseFrom(Pools[pool], item);
}

void ItemMgr_G::ReleaseItemAnyKey(HandleTo<Agent_K> item)
{
    for (int pool = 0; pool < Pools.GetCount(); ++pool)
        ReleaseFrom(Pools[pool], item);
}

void ItemMgr_G::ReleaseFrom(ItemPool& pool, HandleTo<Agent_K> item)
{
    if (ItemSlot* slot = std::ranges::find(pool.Slots, item, &ItemSlot::Item); slot != pool.Slots.end())
        ReleaseSlot(*slot);
}

void ItemMgr_G::ReleaseSlot(ItemSlot& slot)
{
    Agent_K* const item = slot.Item.Get();
    // A second release ends here and doesn't renew the waiting time. The mark is cleared even if
    // the item no longer exists.
    if (!std::exchange(slot.InUse, false) || !item)
        return;
    slot.ReleasedAt = Clock;
    if (item->GetNode())
        item->GetNode()->RemoveFromWorld(false);
    if (BaseAgent_G* agent = AsGameAgent(*item))
        agent->Disable();
}

void ItemMgr_G::Destroy(ItemSlot& slot)
{
    // The slot is emptied before the agent is removed: removal may spawn items, which can then
    // take this slot or move the array.
    const HandleTo<Agent_K> item = std::exchange(slot, {}).Item;
    if (Game && item && item->GetGame())
        Game->RemoveAgent(item);
}

void ItemMgr_G::Recycle(int most, double idleTime)
{
    // The count must start at 1 or more, as the walk stops when it reaches 0.
    for (int pool = 0; pool < Pools.GetCount(); ++pool) {
        for (int i = 0; i < Pools[pool].Slots.GetCount(); ++i) {
            ItemSlot& slot = Pools[pool].Slots[i];
            if (!slot.IsWaiting() || Clock - slot.ReleasedAt <= idleTime)
                continue;
            Destroy(slot);
            if (--most == 0)
                return;
        }
    }
}

void ItemMgr_G::ReleaseAll()
{
    Clock = 0;
    // The pools are moved out first, so items requested during the walk go into a new list and not
    // into the one being walked.
    for (ItemPool& pool : std::exchange(Pools, {})) {
        for (ItemSlot& slot : pool.Slots) {
            // Items still in use leave the world and are disabled before they are destroyed.
            ReleaseSlot(slot);
            Destroy(slot);
        }
    }
}
