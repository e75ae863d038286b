#pragma once

#include "Base/Memory_K.h"
#include "Base/Mutex_K.h"
#include "Kernel/BaseStream_K.h"
#include "Kernel/FileHdl_K.h"
#include "platform/Thread.h"

#include <array>
#include <atomic>
#include <string>
#include <string_view>

/// Reads files behind the game's back. Streams queue their wishes here; one worker thread opens, reads and closes;
/// once a frame the main thread tells the streams what is done.
///
/// A file that isn't there, or ends too early, fails for its stream alone. Any other error (a drive that was taken
/// out) stops all reading until somebody asks for another try.
class StreamManager_K : public EngineAllocated {
public:
    static constexpr int     MaxOperations = 32;       ///< open files, and again reads under way
    static constexpr int64_t PieceSize     = 1 << 20;  ///< bytes read at a time, so that a close never waits long

    StreamManager_K() = default;
    ~StreamManager_K() { StopThread(); }

    // ---- For the main thread. False: it can't be queued, and a line tells why. -----------------

    bool Open(std::string_view path, BaseStream_K& stream, intptr_t userWord = -1);
    /// The stream's file must be open, and the buffer stay until the read is done or the stream closed.
    bool Read(void* buffer, int64_t position, int64_t size, BaseStream_K& stream, intptr_t userWord = -1);
    /// Nothing is written into the stream's buffer any more, and no completion comes. Without closeFile only the
    /// stream's current read ends; another stream that shares the file goes on.
    void Close(BaseStream_K& stream, bool closeFile = true);

    void Update(float dt) { Dispatch(); }
    /// Tells the streams what is done. False while an error waits for an answer.
    bool Dispatch();

    int  GetError() const { return ErrorCode; }  ///< not 0: reading has stopped
    void RequestRetry() { RetryRequested = true; }
    bool IsRetrying() const { return RetryAllowed; }

    bool StartThread();
    void StopThread();  ///< open files are closed, queued reads forgotten

    // ---- For the worker thread -----------------------------------------------------------------

    /// One look at everything that is queued, with at most one piece read. False when there was nothing to do.
    bool WorkerPass();

private:
    struct OpenOp {
        enum class State { Free, Pending, Reopen, Failed, Missing, Opened, Open, ClosePending, Closed } Status = State::Free;
        std::string   Path;
        FileHdl_K     File;  ///< the worker's
        intptr_t      UserWord = -1;
        int64_t       Size     = 0;
        BaseStream_K* ToTell   = nullptr;  ///< when it is open; null after that
        BaseStream_K* Owner    = nullptr;
    };
    struct ReadOp {
        enum class State { Free, Pending, Failed, TooShort, Done } Status = State::Free;
        int16_t       OpenId                                              = -1;
        int16_t       ReadId                                              = -1;
        intptr_t      UserWord                                            = -1;
        std::byte*    Buffer                                              = nullptr;
        int64_t       Position                                            = 0;
        int64_t       Size                                                = 0;
        int64_t       Done                                                = 0;
        BaseStream_K* Stream                                              = nullptr;
    };
    enum class Result { Nothing, Worked, Error };

    void   ThreadMain();
    Result ServeOpen(OpenOp& operation);
    Result ReadPiece();
    void   CompleteRead(ReadOp& operation);
    void   CompleteOpen(OpenOp& operation);
    void   PrintError();

    std::array<OpenOp, MaxOperations> OpenOps;
    std::array<ReadOp, MaxOperations> ReadOps;
    uint16_t                          LastReadId  = 0xFFFF;
    bool                              IsErrorTold = false;  ///< the main thread's

    // Whoever needs both takes Tables first.
    Mutex_K Tables;   ///< every field of the operations but the files
    Mutex_K Reading;  ///< held while a piece is written into somebody's buffer

    std::atomic<int>  ErrorCode      = 0;
    std::atomic<bool> RetryRequested = false;
    std::atomic<bool> RetryAllowed   = false;

    platform::Thread  Worker;
    platform::Event   Wake;
    std::atomic<bool> MustStop = false;
};
