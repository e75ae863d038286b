#pragma once

#include "Base/DynArray_K.h"
#include "Base/Name_K.h"
#include "Kernel/BaseStream_K.h"
#include "Resources/NewResources.h"

#include <array>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Loads an indexed bigfile, in which each resource has its place in a table and is read by itself.
///
/// Opening loads every resource, but leaves the data of classes flagged for it in the file. Such data is read when
/// somebody asks for the object, for as long as the file is open: the lowest priority first.
///
///   sector 0   version text | entries | dependency words | sectors of the table | first data sector | last | .. | buffer sizes
///   sector 1   20-byte entries, then dependency words: at an entry's index a count, then that many entries to load with it
class BigFileLoader_K : public EngineAllocated {
public:
    BigFileLoader_K() = default;
    ~BigFileLoader_K();
    BigFileLoader_K(const BigFileLoader_K&)            = delete;
    BigFileLoader_K& operator=(const BigFileLoader_K&) = delete;

    /// The console's queue waits until everything is loaded.
    void Open(std::string_view path);
    /// A frame's share, with dt seconds for the passes after loading.
    void Step(float dt);
    /// Not while the file is being loaded: what is read then becomes new resources.
    bool TakesRequests() const { return Where >= State::Pass; }
    /// Nothing happens when the file has no such resource.
    void RequestReload(Name_K name, float priority);

    /// Where in the file the resources lie, and what was read last.
    void Draw() const;

private:
    enum class State { Closed, Open, ReadHeader, ReadTable, TakeTable, ReadFirst, Load, Pass, Idle, Serve };

    struct Entry {
        uint32_t Reserved;
        Name_K   Name;
        int32_t  Dependencies;  ///< index of the list's count; below 0: none
        uint32_t FirstSector;   ///< from the first data sector
        uint32_t EndSector;
    };
    static_assert(sizeof(Entry) == 20);

    struct Header {
        uint32_t EntryCount, DependencyCount, TableSectors, DataSector, DataEndSector;
        uint32_t BufferSize[2];
    };

    /// Entries to be read at one priority, in the order in which they lie in the file.
    struct Request {
        float                 Priority;
        std::vector<uint32_t> Entries;
    };
    struct Span {
        uint32_t First = 0, End = 0;  ///< sectors from the first data sector
    };
    struct Slot : Span {
        std::byte*                   Buffer = nullptr;
        uint32_t                     Size   = 0;
        std::list<Request>::iterator For;
    };

    uint64_t                     GetFileSectors() const;
    bool                         TakeHeader();
    bool                         AllocBuffers();
    bool                         TakeTable();
    void                         AddRequest(uint32_t entry, float priority);
    std::list<Request>::iterator NewRequest(float priority);
    void                         AddEntry(Request& request, uint32_t entry);
    bool                         StartNextRead();
    void                         LoadFinishedRead(bool whileOpening);
    void                         LoadEntry(const Slot& slot, uint32_t entry, bool whileOpening);
    void                         FreeBuffers();
    void                         Close();
    void                         Fail(const char* fault);

    State                                       Where = State::Closed;
    std::string                                 Path;
    Stream_K                                    Stream;
    std::array<std::byte, Stream_K::SectorSize> HeaderSector;
    Header                                      Head{};

    DynArray_K<Entry>    Entries;
    DynArray_K<uint32_t> Dependencies;
    std::list<Request>   Requests;  ///< by increasing priority, equal ones as they came
    std::array<Slot, 2>  Slots;
    int                  Current = 0;
    NewResources         Loaded;
    std::vector<Span>    History;  ///< of the last reads, the newest last
};
