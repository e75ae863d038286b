/*
 * Loads a bigfile as a state machine that Update moves on by at most one step a call, and not
 * while the stream is busy. The steps open the file, check its header, read the chunks in turn
 * into two buffers and run the passes over what was created. Success and failure both end in
 * Finish, which frees the buffers and balances the BeginLoad of Start; a failure gets there
 * through Abort, which first deletes what was created.
 */
#include "Resources/StreamFile_K.h"

#include "Agents/ABC_Agent.h"
#include "Agents/Messages.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

#include <utility>

namespace {

constexpr uint32_t SectorSize = Stream_K::SectorSize;

}  // namespace

StreamFile_K::~StreamFile_K()
{
    Abort();
}

void StreamFile_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Streaming);
}

void StreamFile_K::Start(std::string_view path, HandleTo<ABC_Agent> owner)
{
    Abort();
    Path      = path;
    Owner     = owner;
    Where     = Step::Open;
    IsLoading = true;
    gData.ClassMgr->BeginLoad();
    Activate();
}

void StreamFile_K::Resume()
{
    if (IsLoading || Where == Step::None)
        return;  // nothing has failed
    // Where still names the step at which the load stopped, because Finish leaves it alone; a
    // complete load has set it to None.
    const Step failed = Where;
    // Start assigns to Path, so it gets a copy.
    Start(std::string(Path), Owner);
    ResumeAt = failed;
}

// ---- The end -----------------------------------------------------------------------------------

void StreamFile_K::Abort()
{
    if (!IsLoading)
        return;
    Created.DeleteAll();
    Finish();
}

void StreamFile_K::Finish()
{
    Stream.Close();  // before the buffers go: a read may be under way
    for (std::byte*& buffer : Buffers)
        K_Free(std::exchange(buffer, nullptr));
    Created.Forget();
    Deactivate();
    IsLoading = false;
    Tell(MsgFinished);
    gData.ClassMgr->EndLoad();
}

void StreamFile_K::Tell(int message)
{
    if (ABC_Agent* const owner = Owner.Get())
        SendMessage(message, *owner);
}

// ---- Steps -------------------------------------------------------------------------------------

void StreamFile_K::Update(float dt)
{
    if (!IsLoading || Stream.Status == Stream_K::State::Busy)
        return;
    if (Stream.Status == Stream_K::State::Failed) {
        Console_K::PrintError("StreamFile_K Error Step %d Loading : %s", static_cast<int>(Where), Path.c_str());
        Abort();
        return;
    }
    if (ResumeAt != Step::None && ResumeAt == Where) {
        ResumeAt = Step::None;
        Tell(MsgResumed);
    }

    switch (Where) {
    case Step::None: break;
    case Step::Open:
        Stream.Open(Path);
        Where = Step::ReadHeader;
        break;
    case Step::ReadHeader:
        Stream.Read(HeaderSector.data(), 0, 1);
        Where = Step::CheckHeader;
        break;
    case Step::CheckHeader:
        if (AcceptHeader())
            Where = Step::ReadFirstChunk;
        else
            Abort();
        break;
    case Step::ReadFirstChunk:
        // Sector 0 was the header, and the chunks follow one another from sector 1.
        NextSector = 1;
        ChunkIndex = 0;
        ReadChunk(0);
        Where = Step::LoadChunk;
        break;
    case Step::LoadChunk:
        // Chunk 1 is read into buffer 1 while the records of chunk 0 are taken from buffer 0;
        // next, chunk 2 goes into buffer 0, whose records have been dealt with by then. After the
        // last chunk ReadChunk does nothing.
        ReadChunk(ChunkIndex + 1);
        LoadRecords(ChunkIndex);
        if (++ChunkIndex == Header.ChunkCount) {
            Created.BeginPasses();
            Where = Step::Pass1;
        }
        break;
    case Step::Pass1:
    case Step::Pass2:
        if (Created.Step(dt))
            Where = static_cast<Step>(static_cast<int>(Where) + 1);
        // Relies on the passes being numbered one after another.
        break;
    case Step::Pass3:
        if (Created.Step(dt)) {
            Where = Step::None;
            Finish();
        }
        break;
    }
}

bool StreamFile_K::AcceptHeader()
{
    const std::optional<BigFileHeader> header = BigFileHeader::Read(HeaderSector, Stream.FileSize, Path);
    if (!header)
        return false;
    Header = *header;
    if (Header.ChunkCount == 0) {
        Console_K::PrintError("[WARNING] *** BigFile has no resources ***");
        return false;
    }

    Console_K::Print("(*) Bigfile: %s  Size=%u Sectors (%uKo)", Path.c_str(), Header.FileSize / SectorSize, Header.FileSize / 1024);
    // A size of 0 ends the list, so a file can do with one buffer. If the second can't be had, the
    // Abort that follows frees the first.
    for (int i = 0; i < 2 && Header.BufferSize[i] != 0; ++i) {
        Buffers[i] = K_AllocFileBuffer(i, Header.BufferSize[i], Path);
        if (!Buffers[i])
            return false;
    }
    return true;
}

/// Starts reading a chunk into the buffer that the one before the last has left.
void StreamFile_K::ReadChunk(uint32_t index)
{
    if (index == Header.ChunkCount)
        return;
    const BigFileChunk& chunk = Header.Chunks[index];
    Stream.Read(Buffers[index & 1] + chunk.BufferOffset, NextSector, chunk.Size / SectorSize);
    NextSector += chunk.Size / SectorSize;
}

void StreamFile_K::LoadRecords(uint32_t index)
{
    const BigFileChunk& chunk  = Header.Chunks[index];
    std::byte* const    buffer = Buffers[index & 1];

    ReadCursor_K cursor({ buffer + chunk.BufferOffset, chunk.Size });
    for (uint32_t i = 0; i < chunk.RecordCount; ++i) {
        LoadRequest request;
        request.Header       = cursor.Read<RscHeader>();
        request.Body         = cursor.Take(request.Header.StoredSize);
        // UnpackBuffer is the room in front of the chunk, from the buffer's start up to
        // BufferOffset, and so keeps clear of the records still to be read.
        request.UnpackBuffer = { buffer, chunk.BufferOffset };
        request.File         = Path;
        // The current record counts as missing: failing at index 7 of 10 reports 3. The resources
        // made before it stay, and the load goes on with the next chunk.
        if (cursor.Failed()) {
            Console_K::PrintError("Damaged chunk %u in %s: %u records are missing", index, Path.c_str(), chunk.RecordCount - i);
            return;
        }
        if (gData.ClassMgr->LoadResource(request))
            Created.Add(request.Object->GetHandle());
    }
}
