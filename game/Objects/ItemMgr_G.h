#pragma once

#include "Base/DynArray_K.h"
#include "Games/ObjectGame_K.h"

/// Hands out the items that come into being during play, and takes them back: thrown things, debris, rewards.
///
/// The class key of an item names both its library object and its agent class. A released item waits outside the
/// world for the next request of its kind; those that wait long are destroyed, a few each frame.
class ItemMgr_G : public ObjectGame_K {
public:
    void Reset() override;
    void Update(float dt) override;

    /// In the world and enabled; the caller places it. Null when no library has such an object.
    HandleTo<Agent_K> SpawnItem(Name_K classKey);
    // Nothing happens for an item that isn't out.
    void ReleaseItem(HandleTo<Agent_K> item, Name_K classKey);
    void ReleaseItemAnyKey(HandleTo<Agent_K> item);
    /// Destroys all items, in use or not.
    void ReleaseAll();

private:
    struct ItemSlot {
        HandleTo<Agent_K> Item;  ///< null: the slot can take a new one
        bool              InUse      = false;
        double            ReleasedAt = 0;  ///< by the clock

        bool IsWaiting() const { return Item && !InUse; }
    };
    struct ItemPool {
        Name_K                  ClassKey = 0;
        DynArray_K<ItemSlot, 4> Slots;
    };

    int               FindPool(Name_K classKey) const;  ///< -1: none
    HandleTo<Agent_K> TakeFromPool(int pool);
    HandleTo<Agent_K> MakeItem(int pool);
    void              ReleaseFrom(ItemPool& pool, HandleTo<Agent_K> item);
    void              ReleaseSlot(ItemSlot& slot);
    void              Destroy(ItemSlot& slot);
    /// Destroys at most so many of the items that have waited for longer than that.
    void Recycle(int most, double idleTime);

    DynArray_K<ItemPool, 4> Pools;
    double                  Clock = 0;  ///< seconds
};
