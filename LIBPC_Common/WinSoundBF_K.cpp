/*
 * Reads the table of a dialogue file and looks lines up in it. Open starts the work, OnOpened asks
 * for the first HeaderSize bytes, and OnRead turns them into Entries, so the table has to lie
 * within that header. Pointers from Find lead into Entries and end with the next Open or Close.
 */
#include "LIBPC_Common/WinSoundBF_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Adpcm.h"
#include "Resources/StreamManager_K.h"

#include <algorithm>
#include <string>

namespace {

constexpr size_t   HeaderSize = 16'384;
constexpr uint32_t Version    = 1003;

}  // namespace

float WinSoundBF_K::Entry::GetDuration() const
{
    const size_t samples = (Size - EnvelopeSize) / Adpcm::BlockSize(1) * Adpcm::SamplesPerBlock;
    return static_cast<float>(samples) / Rate;
}

bool WinSoundBF_K::Open(std::string_view path)
{
    Close();
    return gData.StreamMgr->Open(path, *this);
}

void WinSoundBF_K::Close()
{
    if (gData.StreamMgr)
        gData.StreamMgr->Close(*this);
    Entries.clear();
}

const WinSoundBF_K::Entry* WinSoundBF_K::Find(std::string_view dialogue) const
{
    const Name_K name  = K_NameCrc(std::string(dialogue) + ".WAV");
    const auto   found = std::find_if(Entries.begin(), Entries.end(), [&](const Entry& entry) { return entry.Name == name; });
    return found == Entries.end() ? nullptr : &*found;
}

void WinSoundBF_K::OnOpened(bool failed, int64_t fileSize, intptr_t)
{
    if (failed)
        return;
    FileSize = fileSize;
    Header.assign(HeaderSize, {});
    gData.StreamMgr->Read(Header.data(), 0, std::min<int64_t>(fileSize, HeaderSize), *this);
}

void WinSoundBF_K::OnRead(bool failed, int64_t, intptr_t)
{
    if (failed)
        return;
    ReadCursor_K cursor(Header);
    if (cursor.Read<uint32_t>() != Version)
        Console_K::PrintError(">?Wrong Version Dialog Files...");
    auto count = cursor.Read<uint32_t>();
    cursor.Skip(8);
    // A count too large for what was read is cut to the whole entries that are there.
    for (count = std::min<uint32_t>(count, static_cast<uint32_t>(cursor.Left() / sizeof(Entry))); count > 0; --count) {
        // Taken as it lies in the file, so the members of Entry must keep their order and sizes.
        const auto entry = cursor.Read<Entry>();
        // Added in 64 bits, since the sum of two 32-bit values could wrap. The test below also
        // keeps GetDuration from dividing by a rate of 0 or subtracting an envelope larger than
        // the entry.
        const bool lies  = int64_t{ entry.Position } + entry.Size <= FileSize;
        if (lies && entry.Rate > 0 && entry.Size >= entry.EnvelopeSize + Adpcm::BlockSize(1))
            Entries.push_back(entry);
    }
}
