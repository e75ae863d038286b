/*
 * Reads an indexed bigfile one step at a time, without waiting for the disk: Step either finds the
 * stream busy, or handles what the last read brought and starts the next. Opening goes from the
 * header to the table, then queues a request for each entry, makes resources of them and runs the
 * passes over them. After that the same queue serves the data asked for through RequestReload.
 * Reads go into two slots in turn, and LoadFinishedRead must follow each StartNextRead, as it is
 * what turns to the other slot. BeginLoad and EndLoad of the class manager enclose the opening,
 * whether it succeeds or not.
 */
#include "Resources/BigFileLoader_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Resources/BigFile_K.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr uint32_t SectorSize = Stream_K::SectorSize;
// Draw's shading counts on this: the oldest of ten reads gets 0.5 - 0.05 * 9 = 0.05, and an
// eleventh would be black.
constexpr size_t   KeptReads  = 10;

}  // namespace

BigFileLoader_K::~BigFileLoader_K()
{
    Close();
}

void BigFileLoader_K::Open(std::string_view path)
{
    // If another file is still being opened, this gives back its BeginLoad, so the count stays
    // balanced.
    Close();
    Path  = path;
    Where = State::Open;
    gData.ClassMgr->BeginLoad();
}

/// Also ends the opening, when that isn't over.
void BigFileLoader_K::Close()
{
    // Must be asked before Where changes. It relies on the order of the enumeration: Open to Pass
    // are the opening, while in Idle and Serve EndLoad has already been called.
    const bool wasOpening = Where != State::Closed && Where < State::Idle;
    Where                 = State::Closed;
    // The stream is closed before the buffers are freed, since a read that was started has one of
    // them as its target.
    Stream.Close();
    FreeBuffers();
    Requests.clear();
    Entries.Clear();
    Dependencies.Clear();
    History.clear();
    Head = {};
    if (wasOpening) {
        // Resources of an unfinished opening haven't been through all their passes, so they go.
        // Those of a finished one stay when the file is closed.
        Loaded.DeleteAll();
        gData.ClassMgr->EndLoad();
    }
}

void BigFileLoader_K::FreeBuffers()
{
    for (Slot& slot : Slots) {
        K_Free(slot.Buffer);
        // With the pointer emptied, a second Close doesn't free the same buffer again.
        slot = {};
    }
}

void BigFileLoader_K::Fail(const char* fault)
{
    Console_K::PrintError("%s %s", fault, Path.c_str());
    Close();
}

void BigFileLoader_K::Step(float dt)
{
    // So at most one read is under way, and each state below can take the read started before it
    // as finished.
    if (Where == State::Closed || Stream.Status == Stream_K::State::Busy)
        return;
    if (Stream.Status == Stream_K::State::Failed)
        return Fail("BigFileLoader_K Error Loading :");

    switch (Where) {
    case State::Closed: break;
    case State::Open:
        Stream.Open(Path);
        Where = State::ReadHeader;
        break;
    case State::ReadHeader:
        Stream.Read(HeaderSector.data(), 0, 1);
        Where = State::ReadTable;
        break;
    case State::ReadTable:
        // The version check and AllocBuffers print their own message, so Close is enough here; the
        // other faults go through Fail.
        if (!K_CheckBigFileVersion(std::span<const std::byte>(HeaderSector).first<256>(), Path))
            return Close();
        if (!TakeHeader())
            return Fail("Damaged BigFile");
        if (!AllocBuffers())
            return Close();
        // The table starts in sector 1, right behind the header. TakeHeader has checked that it
        // fits the first buffer.
        Stream.Read(Slots[0].Buffer, 1, Head.TableSectors);
        Where = State::TakeTable;
        break;
    case State::TakeTable:
        if (!TakeTable())
            return Fail("Damaged BigFile");
        Where = State::ReadFirst;
        break;
    case State::ReadFirst:
        Current = 0;
        Where   = State::Load;
        // A file with an empty table has no requests and goes straight to the passes.
        if (!StartNextRead())
            Loaded.BeginPasses(), Where = State::Pass;
        break;
    case State::Load:
        LoadFinishedRead(true);
        if (!StartNextRead())
            Loaded.BeginPasses(), Where = State::Pass;
        break;
    case State::Pass:
        // From Idle on, Close no longer deletes what was loaded, and EndLoad answers the BeginLoad
        // of Open.
        if (Loaded.Step(dt) && Loaded.AreDone()) {
            Loaded.Forget();
            Where = State::Idle;
            gData.ClassMgr->EndLoad();
        }
        break;
    case State::Idle:
        if (StartNextRead())
            Where = State::Serve;
        break;
    case State::Serve:
        LoadFinishedRead(false);
        if (!StartNextRead())
            Where = State::Idle;
        break;
    }
}

// ---- The table ---------------------------------------------------------------------------------

uint64_t BigFileLoader_K::GetFileSectors() const
{
    // Rounded up, so a last sector that is only partly filled counts: 2,049 bytes are 2 sectors.
    return static_cast<uint64_t>((Stream.FileSize + SectorSize - 1) / SectorSize);
}

bool BigFileLoader_K::TakeHeader()
{
    ReadCursor_K cursor(std::span<const std::byte>(HeaderSector).subspan(256));
    Head = { .EntryCount      = cursor.Read<uint32_t>(),
             .DependencyCount = cursor.Read<uint32_t>(),
             .TableSectors    = cursor.Read<uint32_t>(),
             .DataSector      = cursor.Read<uint32_t>(),
             .DataEndSector   = cursor.Read<uint32_t>(),
             .BufferSize      = {} };
    cursor.Skip(12);
    cursor.ReadInto(std::span(Head.BufferSize));

    // Computed in 64 bits, so that large counts can't wrap round and pass the test. For example,
    // 100 entries and 50 dependency words take 100 * 20 + 50 * 4 = 2,200 bytes and need 2 table
    // sectors. The table must have fewer sectors than the file, as the header takes one.
    const uint64_t tableSize = uint64_t{ Head.TableSectors } * SectorSize;
    return Head.TableSectors < GetFileSectors() && tableSize <= Head.BufferSize[0]
        && uint64_t{ Head.EntryCount } * sizeof(Entry) + uint64_t{ Head.DependencyCount } * 4 <= tableSize;
}

bool BigFileLoader_K::AllocBuffers()
{
    // When the second buffer can't be had, the first is left in its slot, and the Close that
    // follows in Step frees it.
    for (int i = 0; i < 2; ++i) {
        // No read is larger than the file, whatever the header says.
        Slots[i].Size   = static_cast<uint32_t>(std::min<uint64_t>(Head.BufferSize[i], GetFileSectors() * SectorSize));
        Slots[i].Buffer = K_AllocFileBuffer(i, Slots[i].Size, Path);
        if (!Slots[i].Buffer)
            return false;
    }
    return true;
}

bool BigFileLoader_K::TakeTable()
{
    ReadCursor_K cursor({ Slots[0].Buffer, size_t{ Head.TableSectors } * SectorSize });
    Entries.SetSize(static_cast<int>(Head.EntryCount));
    cursor.ReadInto(std::span<Entry>(Entries));
    Dependencies.SetSize(static_cast<int>(Head.DependencyCount));
    cursor.ReadInto(std::span<uint32_t>(Dependencies));

    // Any entry may come to lie in either slot, as they alternate, so each must fit the smaller.
    // With buffers of 65,536 and 40,960 bytes the limit is 20 sectors.
    const uint32_t largest = std::min(Slots[0].Size, Slots[1].Size) / SectorSize;
    for (const Entry& entry : Entries) {
        if (entry.EndSector <= entry.FirstSector || entry.EndSector - entry.FirstSector > largest
            || uint64_t{ Head.DataSector } + entry.EndSector > GetFileSectors())
            return false;
        if (entry.Dependencies < 0)
            continue;
        const auto list = static_cast<uint32_t>(entry.Dependencies);
        // The first test keeps the subtraction from going below zero. With 14 words and a list at
        // index 10, the count may be 3 at most, for the words 11 to 13.
        if (list >= Head.DependencyCount || Dependencies[list] >= Head.DependencyCount - list)
            return false;
        for (uint32_t i = 1; i <= Dependencies[list]; ++i)
            if (Dependencies[list + i] >= Head.EntryCount)
                return false;
    }

    // Equal priorities keep their order, so the entries are read in the order of the table, one
    // request each.
    for (uint32_t i = 0; i < Head.EntryCount; ++i)
        AddRequest(i, 0);
    return true;
}

// ---- Requests ----------------------------------------------------------------------------------

std::list<BigFileLoader_K::Request>::iterator BigFileLoader_K::NewRequest(float priority)
{
    // Searched from the back, stopping behind the requests of equal priority: with 0, 1, 1, 3 in
    // the queue, a new 1 goes before the 3.
    auto at = Requests.end();
    while (at != Requests.begin() && std::prev(at)->Priority > priority)
        --at;
    return Requests.insert(at, { priority, {} });
}

void BigFileLoader_K::AddEntry(Request& request, uint32_t entry)
{
    const auto liesBefore = [this](uint32_t a, uint32_t b) { return Entries[a].FirstSector < Entries[b].FirstSector; };
    // LoadFinishedRead stops at the first entry beyond its slot, so the entries must stay sorted
    // by their place in the file.
    request.Entries.insert(std::upper_bound(request.Entries.begin(), request.Entries.end(), entry, liesBefore), entry);
}

void BigFileLoader_K::AddRequest(uint32_t entry, float priority)
{
    NewRequest(priority)->Entries.push_back(entry);
}

void BigFileLoader_K::RequestReload(Name_K name, float priority)
{
    const auto entry = std::find_if(Entries.begin(), Entries.end(), [name](const Entry& e) { return e.Name == name; });
    if (entry == Entries.end())
        return;

    Request& request = *NewRequest(priority);
    AddEntry(request, static_cast<uint32_t>(entry - Entries.begin()));
    if (entry->Dependencies >= 0) {
        const uint32_t* const list = &Dependencies[static_cast<uint32_t>(entry->Dependencies)];
        // Word 0 of the list is its count, so the entries start at 1. Only this entry's own list
        // is followed, not the lists of its dependencies.
        for (uint32_t i = 1; i <= *list; ++i)
            if (gData.ClassMgr->AskForData(Entries[list[i]].Name))
                AddEntry(request, list[i]);
    }
}

// ---- Reading -----------------------------------------------------------------------------------

/// Into the current slot.
bool BigFileLoader_K::StartNextRead()
{
    if (Requests.empty())
        return false;
    const Entry& entry = Entries[Requests.front().Entries.front()];

    Slot& slot = Slots[Current];
    // Kept because the request needn't be the first any more when the read is finished: a more
    // urgent one may have been put before it. List iterators survive such insertions.
    slot.For   = Requests.begin();
    slot.First = entry.FirstSector;
    slot.End   = entry.EndSector;
    // The table counts sectors from the first data sector, the stream from the start of the file:
    // with data from sector 3, entry sector 10 is file sector 13.
    Stream.Read(slot.Buffer, Head.DataSector + slot.First, slot.End - slot.First);

    if (History.size() == KeptReads)
        History.erase(History.begin());
    // Copies only the Span part of the slot, so the history holds no buffer or iterator.
    History.push_back(slot);
    return true;
}

/// Makes resources of all that lies in the current slot, and turns to the other.
void BigFileLoader_K::LoadFinishedRead(bool whileOpening)
{
    Slot&    slot    = Slots[Current];
    Request& request = *slot.For;

    size_t served = 0;
    // A read covers the sectors of one entry. Entries of the request that end beyond them stay in
    // it, and the request stays in the queue for a later read.
    while (served < request.Entries.size() && Entries[request.Entries[served]].EndSector <= slot.End) {
        const uint32_t entry = request.Entries[served++];
        if (Entries[entry].FirstSector >= slot.First)
            LoadEntry(slot, entry, whileOpening);
    }
    request.Entries.erase(request.Entries.begin(), request.Entries.begin() + static_cast<std::ptrdiff_t>(served));
    // This makes slot.For invalid; it isn't used again before StartNextRead sets it anew.
    if (request.Entries.empty())
        Requests.erase(slot.For);
    Current ^= 1;
}

void BigFileLoader_K::LoadEntry(const Slot& slot, uint32_t index, bool whileOpening)
{
    const Entry& entry  = Entries[index];
    const size_t offset = size_t{ entry.FirstSector - slot.First } * SectorSize;
    ReadCursor_K cursor({ slot.Buffer + offset, size_t{ entry.EndSector - entry.FirstSector } * SectorSize });

    LoadRequest request;
    request.Header    = cursor.Read<RscHeader>();
    request.Body      = cursor.Take(request.Header.StoredSize);
    request.File      = Path;
    // Data is left in the file only during the opening. A later read was asked for precisely to
    // get that data.
    request.DeferData = whileOpening;

    // The name in the record must agree with the table. A damaged record is left out, and the rest
    // of the file goes on loading.
    if (cursor.Failed() || request.Header.Name != entry.Name) {
        Console_K::PrintError("Damaged record %08x in %s", entry.Name, Path.c_str());
    } else if (whileOpening) {
        if (gData.ClassMgr->LoadResource(request))
            Loaded.Add(request.Object->GetHandle());
    } else if (gData.ClassMgr->LoadResourceData(request)) {
        // A reloaded object isn't in Loaded and gets no passes, so these steps are called here.
        request.Object->AfterReload();
        request.Object->PostLoad2();
    }
}

// ---- Display -----------------------------------------------------------------------------------

void BigFileLoader_K::Draw() const
{
    // Avoids a division by zero below. After Close the header is all zero, so a closed file draws
    // nothing.
    if (Head.DataEndSector <= Head.DataSector)
        return;
    constexpr float left = 10, depth = 0.1f;
    const float     right   = static_cast<float>(gData.MainRdr->GetScreenWidth()) - 10;
    // Pixels a sector: on a screen 1,280 wide, 2,520 sectors share 1,260 pixels, half a pixel
    // each.
    const float     scale   = (right - left) / static_cast<float>(Head.DataEndSector - Head.DataSector);
    const auto      drawBar = [&](const Span& span, float top, float bottom, const Vec4f& color) {
        gData.MainRdr->DrawRect2D({ left + static_cast<float>(span.First) * scale, top },
                                       { left + static_cast<float>(span.End) * scale, bottom }, color, depth);
    };

    gData.MainRdr->DrawRect2D({ left, 100 }, { right, 130 }, { 0, 0, 0.15f, 0.5f }, depth);
    for (const Entry& entry : Entries)
        drawBar({ entry.FirstSector, entry.EndSector }, 100, 130,
                entry.FirstSector & 1 ? Vec4f{ 0.1f, 0.2f, 0.4f, 1 } : Vec4f{ 0.15f, 0.35f, 0.45f, 1 });
    for (size_t i = 0; i < History.size(); ++i) {  // the newest lies on top, and each older one is a tenth darker
        const float yellow = 0.5f - 0.05f * static_cast<float>(History.size() - 1 - i);
        drawBar(History[i], 95, 100, { yellow, yellow, 0, 1 });
        drawBar(History[i], 130, 132, { yellow, yellow, 0, 1 });
    }
}
