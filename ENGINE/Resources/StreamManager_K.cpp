/*
 * Opens, reads and closes files on a worker thread, so that the streams' callers needn't wait for
 * the disk. Open, Read and Close fill or change slots in two tables, the worker takes the slots
 * further, and Dispatch tells the streams what is finished and frees the slots. Tables guards the
 * slots, and Reading guards the buffer of a read in progress. An error stops the worker until
 * Dispatch finds a retry requested, puts the failed slots back to pending and wakes it.
 */
#include "Resources/StreamManager_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/DbPath_K.h"
#include "platform/Process.h"

#include <algorithm>
#include <mutex>
#include <utility>

namespace {

// Gives the first free slot, or null when the table is full. Callers hold Tables, so nobody else
// takes the slot before it is filled.
template <class Operations>
auto* FindFree(Operations& operations)
{
    using Operation  = typename Operations::value_type;
    const auto found = std::find_if(operations.begin(), operations.end(),
                                    [](const Operation& operation) { return operation.Status == Operation::State::Free; });
    return found == operations.end() ? nullptr : &*found;
}

}  // namespace

// ---- Queueing ----------------------------------------------------------------------------------

bool StreamManager_K::Open(std::string_view path, BaseStream_K& stream, intptr_t userWord)
{
    std::string name = K_ResolveDbPath(path);
    // Paths are compared in capitals, so that the same file named in another case counts as open
    // already.
    std::transform(name.begin(), name.end(), name.begin(), [](char c) { return c >= 'a' && c <= 'z' ? c - 32 : c; });

    Mutex_K::Lock lock(Tables);
    for (const OpenOp& operation : OpenOps) {
        if (operation.Status != OpenOp::State::Free && operation.Path == name) {
            Console_K::PrintError("Stream has already been opened");
            return false;
        }
    }
    OpenOp* const operation = FindFree(OpenOps);
    if (!operation) {
        Console_K::PrintError("Stream overflow");
        return false;
    }
    operation->Status   = OpenOp::State::Pending;
    operation->Path     = std::move(name);
    operation->UserWord = userWord;
    operation->Size     = 0;
    operation->ToTell   = &stream;
    operation->Owner    = &stream;
    stream.StreamId     = static_cast<int16_t>(operation - OpenOps.data());
    stream.ReadId       = -1;
    Wake.Set();
    return true;
}

bool StreamManager_K::Read(void* buffer, int64_t position, int64_t size, BaseStream_K& stream, intptr_t userWord)
{
    Mutex_K::Lock lock(Tables);
    K_Assert(stream.StreamId >= 0 && stream.StreamId < MaxOperations, "openId>=0L");
    K_Assert(OpenOps[stream.StreamId].Status == OpenOp::State::Open, "RefOp.status==OpenOp::Opened");

    ReadOp* const operation = FindFree(ReadOps);
    if (!operation) {
        Console_K::PrintError("StreamManager_K::Read() Full ...Failed !");
        return false;
    }
    // A stream that already has a read id keeps it, so that Close can drop this stream's reads
    // alone when the file stays open.
    if (stream.ReadId == -1) {
        LastReadId    = LastReadId >= 0xFFFE ? 0 : LastReadId + 1;  // 0xFFFF is -1: none
        stream.ReadId = static_cast<int16_t>(LastReadId);
    }
    *operation = { .Status   = ReadOp::State::Pending,
                   .OpenId   = stream.StreamId,
                   .ReadId   = stream.ReadId,
                   .UserWord = userWord,
                   .Buffer   = static_cast<std::byte*>(buffer),
                   .Position = position,
                   .Size     = size,
                   .Done     = 0,
                   .Stream   = &stream };
    Wake.Set();
    return true;
}

void StreamManager_K::Close(BaseStream_K& stream, bool closeFile)
{
    if (stream.StreamId == -1 && stream.ReadId == -1)
        return;

    Mutex_K::Lock tables(Tables);
    Mutex_K::Lock reading(Reading);  // the piece that is being read is finished first
    // With closeFile the reads of other streams on the same file go too. A dropped read gets no
    // OnRead.
    for (ReadOp& operation : ReadOps)
        if (operation.OpenId == stream.StreamId && (closeFile || operation.ReadId == stream.ReadId))
            operation = {};

    if (closeFile && stream.StreamId != -1) {
        OpenOp& operation = OpenOps[stream.StreamId];
        K_Assert(operation.Owner && operation.Owner->StreamId == stream.StreamId,
                 "openId==Op.closeStreamInterface->GetID().Ref.m_StreamId");
        // The worker closes the file itself; the slot stays taken until Dispatch finds it closed.
        operation.Status = OpenOp::State::ClosePending;
        operation.Path.clear();  // it may be opened again at once
        operation.ToTell          = nullptr;
        operation.Owner->StreamId = operation.Owner->ReadId = -1;
        operation.Owner                                     = nullptr;
    }
    stream.StreamId = stream.ReadId = -1;
    Wake.Set();
}

// ---- What is done ------------------------------------------------------------------------------

bool StreamManager_K::Dispatch()
{
    // During an error nothing is told until a retry is requested, and again nothing while the
    // worker has leave to try but hasn't finished.
    if (ErrorCode != 0 && (!RetryRequested || RetryAllowed)) {
        if (!std::exchange(IsErrorTold, true))
            PrintError();
        return false;
    }
    if (ErrorCode == 0)
        IsErrorTold = false;

    // No lock is held while a stream is told: it may read on, or close.
    for (ReadOp& operation : ReadOps)
        CompleteRead(operation);
    for (OpenOp& operation : OpenOps)
        CompleteOpen(operation);

    // Comes after the loops, since they put the failed operations back to pending; woken earlier,
    // the worker could find nothing to try again.
    if (RetryRequested.exchange(false)) {
        RetryAllowed = true;
        Wake.Set();
    }
    return true;
}

/// Else the game would stand still without a word.
void StreamManager_K::PrintError()
{
    Mutex_K::Lock lock(Tables);
    for (const OpenOp& operation : OpenOps)
        if (operation.Status == OpenOp::State::Failed)
            Console_K::PrintError("Failed Opening %s", operation.Path.c_str());
    for (const ReadOp& operation : ReadOps)
        if (operation.Status == ReadOp::State::Failed)
            Console_K::PrintError("Failed Reading %s", OpenOps[operation.OpenId].Path.c_str());
}

void StreamManager_K::CompleteRead(ReadOp& operation)
{
    ReadOp finished;
    {
        Mutex_K::Lock lock(Tables);
        // Done is kept, so the read goes on at the piece that failed. The file is set to be closed
        // and opened again, which WorkerPass does before it reads.
        if (operation.Status == ReadOp::State::Failed) {
            OpenOp& file     = OpenOps[operation.OpenId];
            operation.Status = ReadOp::State::Pending;
            file.Status      = OpenOp::State::Reopen;
            Console_K::PrintError("Retrying a Failed Read %08x %08x %s", static_cast<unsigned>(operation.Position),
                                  static_cast<unsigned>(operation.Size), file.Path.c_str());
            return;
        }
        if (operation.Status != ReadOp::State::Done && operation.Status != ReadOp::State::TooShort)
            return;
        // The slot is emptied under the lock before the call, so OnRead can queue the next read in
        // it.
        finished = std::exchange(operation, {});
    }
    finished.Stream->OnRead(finished.Status == ReadOp::State::TooShort, finished.Done, finished.UserWord);
}

void StreamManager_K::CompleteOpen(OpenOp& operation)
{
    BaseStream_K* toTell    = nullptr;
    bool          isMissing = false;
    int64_t       size      = 0;
    intptr_t      userWord  = -1;
    {
        Mutex_K::Lock lock(Tables);
        switch (operation.Status) {
        case OpenOp::State::Failed:
            operation.Status = OpenOp::State::Pending;
            Console_K::PrintError("Failed Opening %s", operation.Path.c_str());
            return;
        case OpenOp::State::Closed: operation.Status = OpenOp::State::Free; return;
        case OpenOp::State::Missing:
            isMissing = true;
            Console_K::PrintError("Failed Opening %s", operation.Path.c_str());
            // The stream loses its ids before OnOpened is called, so that it can open another file
            // from there.
            toTell           = std::exchange(operation.Owner, nullptr);
            toTell->StreamId = toTell->ReadId = -1;
            operation.ToTell                  = nullptr;
            operation.Path.clear();
            operation.Status = OpenOp::State::Free;
            break;
        case OpenOp::State::Opened:
            operation.Status = OpenOp::State::Open;
            // ToTell is empty when the file was reopened after a failed read: the stream has had
            // its OnOpened already.
            toTell           = std::exchange(operation.ToTell, nullptr);
            if (!toTell)
                Console_K::PrintError("Succeeded ReOpening File %s", operation.Path.c_str());
            break;
        default: return;
        }
        size     = operation.Size;
        userWord = operation.UserWord;
    }
    if (toTell)
        toTell->OnOpened(isMissing, size, userWord);
}

// ---- The worker --------------------------------------------------------------------------------

bool StreamManager_K::WorkerPass()
{
    if (ErrorCode != 0 && !RetryAllowed)
        return false;

    bool worked = false, failed = false;
    for (OpenOp& operation : OpenOps) {
        Result result;
        // A slot is served until nothing is left to do: Reopen becomes Pending and then Opened in
        // one pass, so the read that follows finds an open file.
        while ((result = ServeOpen(operation)) == Result::Worked)
            worked = true;
        if (result == Result::Error) {
            failed = true;
            break;
        }
    }
    if (!failed) {
        // Just one piece a pass, so that opens and closes needn't wait for the whole of a long
        // read.
        const Result result = ReadPiece();
        worked |= result == Result::Worked;
        failed = result == Result::Error;
    }
    RetryAllowed = false;
    ErrorCode    = failed ? 1 : 0;
    return worked;
}

/// Makes one step of an operation: its file closed or opened.
StreamManager_K::Result StreamManager_K::ServeOpen(OpenOp& operation)
{
    using State = OpenOp::State;

    State       before;
    std::string path;
    {
        // Status and path are copied, so that the slow work on the file runs without the lock.
        Mutex_K::Lock lock(Tables);
        before = operation.Status;
        if (before == State::Pending)
            path = operation.Path;
    }

    State after = before;
    if (before == State::Reopen) {
        operation.File.Close();
        after = State::Pending;
    } else if (before == State::ClosePending) {
        operation.File.Close();
        after = State::Closed;
    } else if (before == State::Pending) {
        const bool isOpen = operation.File.Open(path, FileRead);
        // A file that won't open is Missing when the search for it finds nothing, which is final
        // and told to the stream. If it is there, the failure is an error that can be tried again.
        after             = isOpen ? State::Opened : platform::ListFiles(path).empty() ? State::Missing : State::Failed;
    } else {
        return Result::Nothing;
    }

    Mutex_K::Lock lock(Tables);
    if (operation.Status != before)
        return Result::Worked;  // closed meanwhile: the next step does that
    operation.Status = after;
    if (after == State::Opened)
        operation.Size = operation.File.GetSize();
    return after == State::Failed ? Result::Error : Result::Worked;
}

StreamManager_K::Result StreamManager_K::ReadPiece()
{
    using State = ReadOp::State;

    std::unique_lock tables(Tables);
    // The lowest slot wins, which need not be the read queued first.
    const auto       operation = std::find_if(ReadOps.begin(), ReadOps.end(), [](const ReadOp& op) { return op.Status == State::Pending; });
    if (operation == ReadOps.end())
        return Result::Nothing;

    FileHdl_K&       file     = OpenOps[operation->OpenId].File;
    std::byte* const target   = operation->Buffer + operation->Done;
    const int64_t    position = operation->Position + operation->Done;
    // A read of two and a half pieces takes three passes, the last with the half that remains.
    const auto       size     = static_cast<uint32_t>(std::min(PieceSize, operation->Size - operation->Done));
    // A piece that would go past the end isn't read at all, and Done then counts just the pieces
    // before it.
    const bool       isThere  = position + size <= OpenOps[operation->OpenId].Size;
    // Tells this read from another that takes over the slot after a Close, while Tables is free.
    const auto       id       = operation->ReadId;

    std::unique_lock reading(Reading);  // taken before the tables are free: nobody can take the buffer away in between
    tables.unlock();
    const bool isRead = isThere && file.Seek(position, 0) == position && file.Read(target, size) == size;
    // Freed before Tables is taken again: Close holds Tables while it waits for Reading, so
    // keeping it could block both threads for ever.
    reading.unlock();

    tables.lock();
    if (operation->Status != State::Pending || operation->ReadId != id)
        return Result::Worked;  // closed meanwhile
    if (!isThere) {
        operation->Status = State::TooShort;
        return Result::Worked;
    }
    if (!isRead) {
        operation->Status = State::Failed;
        return Result::Error;
    }
    operation->Done += size;
    if (operation->Done == operation->Size)
        operation->Status = State::Done;
    return Result::Worked;
}

void StreamManager_K::ThreadMain()
{
    // A pass that made progress is followed at once by another; the worker sleeps only after one
    // that made none.
    while (!MustStop)
        if (!WorkerPass())
            Wake.Wait();
}

bool StreamManager_K::StartThread()
{
    const auto availableKb = [] { return static_cast<int>(platform::AvailableMemory() >> 10); };

    // Cleared before the start, or a thread started after StopThread would end at once.
    MustStop = false;
    Console_K::Print("before thread dwAvailPhys %dKo", availableKb());
    const bool isStarted = Worker.Start([this] { ThreadMain(); });
    Console_K::Print("after thread dwAvailPhys %dKo", availableKb());
    return isStarted;
}

void StreamManager_K::StopThread()
{
    // Set before the wake-up, or the worker could look too soon and go back to sleep.
    MustStop = true;
    Wake.Set();
    Worker.Join();
    // After Join the worker no longer uses the tables, so they are emptied without a lock.
    for (OpenOp& operation : OpenOps) {
        operation.File.Close();
        operation.Status = OpenOp::State::Free;
    }
    ReadOps = {};
}
