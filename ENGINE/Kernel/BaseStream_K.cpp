/*
 * Reads a file in whole sectors through the stream manager and keeps a state that callers can ask
 * for. Open and Read set it to busy and hand over the request; the completions turn it into done
 * or failed. Read needs the size that OnOpened stores, so the open must be done first.
 */
#include "Kernel/BaseStream_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Timer_K.h"
#include "Resources/StreamManager_K.h"

#include <algorithm>
#include <cstring>
#include <limits>

void BaseStream_K::ShareFile(const BaseStream_K& other)
{
    K_Assert(StreamId == -1 && ReadId == -1, "GetID().Ref.m_StreamId==-1&&GetID().Ref.m_ReadId==-1");
    StreamId = other.StreamId;
}

Stream_K::~Stream_K()
{
    Close();
}

void Stream_K::Open(std::string_view path)
{
    Status = State::Busy;
    if (!gData.StreamMgr->Open(path, *this))
        Status = State::Failed;
}

void Stream_K::Read(void* buffer, uint32_t firstSector, uint32_t sectorCount)
{
    const int64_t position = int64_t{ firstSector } * SectorSize;
    const int64_t wanted   = int64_t{ sectorCount } * SectorSize;
    const int64_t size     = std::min(wanted, FileSize - position);
    // The file must reach into the last sector wanted. Of a 5000-byte file, sectors 0 to 2 can be
    // read, since 5000 is above 6144 - 2048 = 4096; four sectors fail, since 5000 is below 6144.
    if (StreamId == -1 || size <= wanted - SectorSize) {
        Status = State::Failed;
        return;
    }
    // Only the part past the file's end: 6144 - 5000 = 1144 bytes in that example.
    std::memset(static_cast<std::byte*>(buffer) + size, 0, static_cast<size_t>(wanted - size));

    Status = State::Busy;
    if (!gData.StreamMgr->Read(buffer, position, size, *this))
        Status = State::Failed;
}

void Stream_K::Close()
{
    Status = State::Done;
    if (StreamId == -1 && ReadId == -1)
        return;
    gData.StreamMgr->Close(*this);
    constexpr double most    = std::numeric_limits<int>::max();
    // The cap keeps the cast to int below within range, and the test avoids a division by zero.
    const double     seconds = K_GetAppTime(), rate = seconds > 0 ? std::min(static_cast<double>(LastRead) / seconds, most) : 0;
    Console_K::Print("                            %d -> %f = %d b/s", static_cast<int>(LastRead), seconds, static_cast<int>(rate));
}

void Stream_K::OnOpened(bool failed, int64_t fileSize, intptr_t)
{
    FileSize = fileSize;
    End(failed);
}

void Stream_K::OnRead(bool failed, int64_t size, intptr_t)
{
    LastRead = size;
    End(failed);
}
