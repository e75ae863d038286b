#pragma once

#include "Base/Memory_K.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

/// What the renderer computed for parts of drawn objects, kept as long as they are drawn. Grows by blocks; an entry that
/// wasn't looked up for two frames goes to whoever needs one next, with its item as it was: buffers are used again.
///
/// An owner keeps the number of each part's entry, NoEntry without one. When the entry is taken away, the owner is told by
/// `ForgetRenderEntry(part)`; an owner that goes must free its entries first.
template <class Owner, class Item>
class BlockObjectCache {
public:
    static constexpr uint32_t NoEntry = ~0u;

    explicit BlockObjectCache(int blockSize) : BlockSize(blockSize) {}

    /// The part's item. True when it's new and must be filled.
    bool Lookup(Owner& owner, uint16_t part, uint32_t& entry, Item*& item)
    {
        const bool isNew = entry == NoEntry;
        if (isNew)
            entry = Allocate(owner, part);
        ObjectCacheBlock& block           = BlockOf(entry);
        block.Entries[IndexOf(entry)].Age = 0;
        item                              = &block.Items[IndexOf(entry)];
        return isNew;
    }

    void Free(uint32_t entry) { FreeEntry(BlockOf(entry), static_cast<int>(IndexOf(entry))); }

    /// Once a frame, after drawing: gives up what wasn't drawn for two frames, and blocks that nobody needs.
    void Update()
    {
        for (const auto& block : Blocks)
            for (int i = 0; i <= block->Highest; ++i)
                if (ObjectCacheEntry& entry = block->Entries[i]; entry.Owned && entry.Age++ == OldAge)
                    FreeEntry(*block, i);
        while (!Blocks.empty() && Blocks.back()->GetUsed() == 0)
            Blocks.pop_back();
    }

    struct Statistics {
        int Capacity = 0, Used = 0, HighWater = 0;
    };
    Statistics GetStatistics() const
    {
        Statistics sum;
        for (const auto& block : Blocks) {
            sum.Capacity += BlockSize;
            sum.Used += block->GetUsed();
            sum.HighWater += block->HighWater;
        }
        return sum;
    }

private:
    static constexpr uint8_t OldAge = 2;

    struct ObjectCacheEntry {
        Owner*   Owned = nullptr;
        uint16_t Part  = 0;
        uint8_t  Age   = 0;
    };
    struct ObjectCacheBlock : EngineAllocated {
        explicit ObjectCacheBlock(int size) : Entries(size), Items(size), FreeEntries(size)
        {
            for (int i = 0; i < size; ++i)
                FreeEntries[i] = size - 1 - i;  // the first entry is taken first
        }
        int GetUsed() const { return static_cast<int>(Entries.size() - FreeEntries.size()); }

        std::vector<ObjectCacheEntry> Entries;
        std::vector<Item>             Items;
        std::vector<int>              FreeEntries;
        int                           Highest   = -1;  ///< no entry above was ever used
        int                           HighWater = 0;
    };

    ObjectCacheBlock& BlockOf(uint32_t entry) { return *Blocks[entry / static_cast<uint32_t>(BlockSize)]; }
    uint32_t          IndexOf(uint32_t entry) const { return entry % static_cast<uint32_t>(BlockSize); }

    uint32_t Allocate(Owner& owner, uint16_t part)
    {
        auto place = std::find_if(Blocks.begin(), Blocks.end(), [](const auto& block) { return !block->FreeEntries.empty(); });
        if (place == Blocks.end())
            place = Blocks.insert(place, std::make_unique<ObjectCacheBlock>(BlockSize));
        ObjectCacheBlock& block = **place;
        const int         index = block.FreeEntries.back();
        block.FreeEntries.pop_back();
        block.Entries[index] = { &owner, part, 0 };
        block.Highest        = std::max(block.Highest, index);
        block.HighWater      = std::max(block.HighWater, block.GetUsed());
        return static_cast<uint32_t>((place - Blocks.begin()) * BlockSize + index);
    }

    void FreeEntry(ObjectCacheBlock& block, int index)
    {
        ObjectCacheEntry& entry = block.Entries[index];
        entry.Owned->ForgetRenderEntry(entry.Part);
        entry = {};
        block.FreeEntries.push_back(index);
    }

    int                                            BlockSize;
    std::vector<std::unique_ptr<ObjectCacheBlock>> Blocks;
};
