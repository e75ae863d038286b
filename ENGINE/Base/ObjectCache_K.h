#pragma once

#include "Base/DynArray_K.h"

#include <cstdint>
#include <span>

/// A fixed number of equal entries of computed data, for owners that can compute theirs again: who needs an entry
/// takes the one that nobody used for the longest time.
///
/// An owner keeps the number of its entry for each of its parts, NoEntry when it has none. When the entry is taken
/// away, the owner is told by `ForgetCacheEntry(part)`; an owner that goes must call Leave first.
template <class Owner, class Item>
class ObjectCache_K {
public:
    static constexpr uint16_t NoEntry = 0xFFFF;

    void Init(int entryCount, int itemsPerEntry)
    {
        ItemsPerEntry = itemsPerEntry;
        Links.Clear();
        Links.SetSize(entryCount + 2);
        for (int i = 0; i < Links.GetCount(); ++i) {
            Links[i].Previous = static_cast<uint16_t>(i > 0 ? i - 1 : 0);
            Links[i].Next     = static_cast<uint16_t>(i <= entryCount ? i + 1 : entryCount + 1);
        }
        Items.Clear();
        Items.SetSize(entryCount * itemsPerEntry);
    }

    /// The least recently used entry, now the owner's. It must be touched and filled.
    uint16_t TakeLeastRecent(Owner& owner, uint32_t part)
    {
        const uint16_t link = Links[Links.GetCount() - 1].Previous;
        Detach(Links[link]);
        Links[link].Owned = &owner;
        Links[link].Part  = part;
        return link - 1;
    }

    /// Each time an entry is used.
    void Touch(uint16_t entry)
    {
        const uint16_t link          = entry + 1;
        Link&          touched       = Links[link];
        Links[touched.Previous].Next = touched.Next;
        Links[touched.Next].Previous = touched.Previous;

        touched.Previous             = 0;
        touched.Next                 = Links[0].Next;
        Links[touched.Next].Previous = link;
        Links[0].Next                = link;
    }

    std::span<Item> GetItems(uint16_t entry) { return { Items.Data() + entry * ItemsPerEntry, static_cast<size_t>(ItemsPerEntry) }; }

    /// An owner that releases its data gives up all its entries.
    void Leave(Owner& owner)
    {
        for (Link& link : Links)
            if (link.Owned == &owner)
                Detach(link);
    }
    void DropAll()
    {
        for (Link& link : Links)
            Detach(link);
    }

    int      GetSlotCount() const { return Links.GetCount() - 2; }
    uint16_t GetLruSlot() const { return Links[Links.GetCount() - 1].Previous - 1; }

private:
    /// One for each entry, between a head and a tail; the most recently used comes first.
    struct Link {
        Owner*   Owned    = nullptr;
        uint32_t Part     = 0;
        uint16_t Previous = 0;
        uint16_t Next     = 0;
    };

    void Detach(Link& link)
    {
        if (link.Owned)
            link.Owned->ForgetCacheEntry(link.Part);
        link.Owned = nullptr;
    }

    DynArray_K<Link> Links;
    DynArray_K<Item> Items;
    int              ItemsPerEntry = 0;
};
