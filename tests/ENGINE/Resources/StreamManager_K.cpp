/*
 * Drives the stream manager step by step and checks what its listeners are told. A request is only
 * queued; a worker pass does the file work, and Dispatch then calls the listener, so nothing is
 * heard before both have run. Most tests make the passes themselves on one thread, while the last
 * one starts the real worker and closes streams at awkward moments. Errors, full tables, shared
 * files and calls made from inside a completion are covered on the way.
 */
#include "Resources/StreamManager_K.h"

#include "Kernel/File_K.h"
#include "TestConsole.h"
#include "platform/Clock.h"

#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <vector>

namespace {

/// Writes down what it is told.
class Listener : public BaseStream_K {
public:
    // WhenTold runs inside the call, while Dispatch is still at work, so a test can close or read
    // from there.
    void OnOpened(bool failed, int64_t fileSize, intptr_t userWord) override
    {
        Log += (failed ? "missing " : "open ") + std::to_string(fileSize) + "/" + std::to_string(userWord) + " ";
        if (WhenTold)
            WhenTold();
    }
    void OnRead(bool failed, int64_t size, intptr_t userWord) override
    {
        Log += (failed ? "short " : "read ") + std::to_string(size) + "/" + std::to_string(userWord) + " ";
        if (WhenTold)
            WhenTold();
    }

    std::string           Log;
    std::function<void()> WhenTold;
};

/// The passes are made by hand, so that every order of events is the test's own.
class StreamManager : public testing::Test {
protected:
    StreamManager() { K_BuildDir("C:\\TEMP"); }

    static void WriteFile(std::string_view path, size_t size)
    {
        std::vector<char> bytes(size);
        for (size_t i = 0; i < size; ++i)
            bytes[i] = static_cast<char>(i * 7 >> 3);
        FileHdl_K file;
        ASSERT_TRUE(file.Open(path, FileWriteNew));
        file.Write(bytes.data(), static_cast<uint32_t>(size));
    }

    // One full round: Open queues, the pass opens the file and Dispatch reports it. If the open
    // fails with an error that waits for a retry, the listener has heard nothing on return.
    void Open(Listener& listener, std::string_view path, intptr_t word = -1)
    {
        ASSERT_TRUE(Streams.Open(path, listener, word));
        Streams.WorkerPass();
        Streams.Dispatch();
    }

    TestConsole     Console;
    StreamManager_K Streams;
};

TEST_F(StreamManager, ReadsLargeFilesInPieces)
{
    constexpr size_t size = 2'500'000;
    WriteFile("C:\\TEMP\\Large.bin", size + 100);
    Listener listener;
    Open(listener, "c:\\temp\\large.BIN", 7);

    std::vector<char> bytes(size);
    ASSERT_TRUE(Streams.Read(bytes.data(), 100, size, listener, 8));
    // The read takes three passes, and Dispatch must stay silent until the last piece is in. The
    // listener then hears once, with the whole size.
    for (int pass = 1; pass <= 3; ++pass) {
        Streams.Dispatch();
        EXPECT_EQ(listener.Log, "open 2500100/7 ");
        EXPECT_TRUE(Streams.WorkerPass());
    }
    Streams.Dispatch();
    EXPECT_EQ(listener.Log, "open 2500100/7 read 2500000/8 ");
    // The read began at offset 100, so byte i of the buffer is byte i + 100 of the file.
    for (size_t i = 0; i < size; i += 9999)
        ASSERT_EQ(bytes[i], static_cast<char>((i + 100) * 7 >> 3)) << i;
    EXPECT_FALSE(Streams.WorkerPass());
}

TEST_F(StreamManager, AMissingFileFailsAlone)
{
    WriteFile("C:\\TEMP\\There.bin", 10);
    Listener missing, there, pastEnd;
    Streams.Open("C:\\TEMP\\Missing.bin", missing);
    Streams.Open("C:\\TEMP\\There.bin", there);
    Streams.WorkerPass();
    Streams.Dispatch();
    EXPECT_EQ(missing.Log, "missing 0/-1 ");
    // A missing file frees the stream by itself and leaves no error behind, so other streams go
    // on.
    EXPECT_EQ(missing.StreamId, -1);
    EXPECT_EQ(Streams.GetError(), 0);

    char bytes[20];
    // Asks for 20 bytes of a file of 10. The listener is told of a failure with size 0, not of the
    // 10 bytes that exist.
    Streams.Read(bytes, 0, 20, there);
    Streams.WorkerPass();
    Streams.Dispatch();
    EXPECT_EQ(there.Log, "open 10/-1 short 0/-1 ");
    EXPECT_EQ(Streams.GetError(), 0);
}

TEST_F(StreamManager, OtherErrorsWaitForARetry)
{
    WriteFile("C:\\TEMP\\Held.bin", 10);
    // The file exists but is held open for writing, so opening it fails for another reason than a
    // missing file. Such an error stops the worker until a retry.
    FileHdl_K holder;
    ASSERT_TRUE(holder.Open("C:\\TEMP\\Held.bin", FileWrite));

    Listener listener;
    Open(listener, "C:\\TEMP\\Held.bin");
    EXPECT_NE(Streams.GetError(), 0);
    EXPECT_FALSE(Streams.WorkerPass());
    EXPECT_EQ(listener.Log, "");

    EXPECT_FALSE(Streams.Dispatch());
    // Dispatch has run twice by now, once in Open, but the line is printed a single time.
    EXPECT_EQ(Console.TakeOutput(), "Failed Opening C:\\TEMP\\HELD.BIN|") << "once";

    holder.Close();
    // The request alone changes nothing; the next Dispatch takes it up, and the pass after that
    // opens the file. The holder has to be closed before, or the open would fail again.
    Streams.RequestRetry();
    EXPECT_TRUE(Streams.Dispatch());
    EXPECT_TRUE(Streams.IsRetrying());
    Streams.WorkerPass();
    Streams.Dispatch();
    EXPECT_EQ(listener.Log, "open 10/-1 ");
    EXPECT_EQ(Streams.GetError(), 0);
}

TEST_F(StreamManager, AFullTableRefuses)
{
    // Made at full size at once, because the manager refers to the listeners and they must not
    // move.
    std::vector<Listener> listeners(StreamManager_K::MaxOperations + 1);
    for (int i = 0; i < StreamManager_K::MaxOperations; ++i) {
        WriteFile("C:\\TEMP\\" + std::to_string(i), 4);
        ASSERT_TRUE(Streams.Open("C:\\TEMP\\" + std::to_string(i), listeners[i]));
    }
    Console.TakeOutput();
    EXPECT_FALSE(Streams.Open("C:\\TEMP\\More", listeners.back()));
    // The table is full here too, yet the answer is that the file is open already: the name is
    // compared first, and without regard to case.
    EXPECT_FALSE(Streams.Open("C:\\temp\\3", listeners.back()));
    EXPECT_EQ(Console.TakeOutput(), "Stream overflow|Stream has already been opened|");

    Streams.WorkerPass();
    Streams.Dispatch();
    char bytes[4];
    // Reads have a table of their own: with all streams open, MaxOperations of them still fit.
    for (int i = 0; i < StreamManager_K::MaxOperations; ++i)
        ASSERT_TRUE(Streams.Read(bytes, 0, 4, listeners[0]));
    EXPECT_FALSE(Streams.Read(bytes, 0, 4, listeners[0]));
    EXPECT_EQ(Console.TakeOutput(), "StreamManager_K::Read() Full ...Failed !|");
}

TEST_F(StreamManager, AClosedStreamHearsNothingMore)
{
    WriteFile("C:\\TEMP\\A.bin", 4);
    WriteFile("C:\\TEMP\\B.bin", 4);
    char     bytes[4];
    Listener first, second;
    Open(first, "C:\\TEMP\\A.bin");
    Open(second, "C:\\TEMP\\B.bin");
    Streams.Read(bytes, 0, 4, first);
    Streams.Read(bytes, 0, 4, second);
    Streams.WorkerPass();
    Streams.WorkerPass();

    // The second read is finished and waiting in the same Dispatch, but closing its stream must
    // keep it from being told.
    first.WhenTold = [&] {  // both are done; the first one closes both
        Streams.Close(first);
        Streams.Close(second);
    };
    Streams.Dispatch();
    EXPECT_EQ(first.Log, "open 4/-1 read 4/-1 ");
    EXPECT_EQ(second.Log, "open 4/-1 ");

    // Without this the report of the new open would close the stream again.
    first.WhenTold = {};
    Open(first, "C:\\TEMP\\A.bin");  // at once
    EXPECT_EQ(first.Log, "open 4/-1 read 4/-1 open 4/-1 ");
}

TEST_F(StreamManager, TwoStreamsMayShareAFile)
{
    WriteFile("C:\\TEMP\\Shared.bin", 100);
    char     bytes[100];
    Listener owner, guest;
    Open(owner, "C:\\TEMP\\Shared.bin");
    // The guest reads through the owner's file without an Open of its own, so its log stays empty.
    guest.ShareFile(owner);
    Streams.Read(bytes, 0, 10, owner);
    Streams.Read(bytes, 50, 20, guest);
    // Its queued read goes with it, while the owner's must still come through.
    Streams.Close(guest, false);  // the file stays open for the other
    while (Streams.WorkerPass())
        ;
    Streams.Dispatch();
    EXPECT_EQ(owner.Log, "open 100/-1 read 10/-1 ");
    EXPECT_EQ(guest.Log, "");
}

TEST_F(StreamManager, ClosingFromACompletionNeverHangs)
{
    ASSERT_TRUE(Streams.StartThread());
    WriteFile("C:\\TEMP\\Script.tsc", 3'000'000);
    gData.StreamMgr = &Streams;

    std::vector<char> bytes(3'000'000);
    const double      end    = platform::ApplicationTime() + 0.3;
    int               rounds = 0;
    while (platform::ApplicationTime() < end) {
        Listener listener;
        bool     isDone = false;
        ASSERT_TRUE(Streams.Open("C:\\TEMP\\Script.tsc", listener));
        // Told twice: after the open ReadId is still -1 and the read is started; after the read it
        // is set, and the stream closes itself from inside Dispatch. That must not wait for a lock
        // or a worker that waits for Dispatch.
        listener.WhenTold = [&] {
            if (listener.ReadId == -1) {
                Streams.Read(bytes.data(), 0, 3'000'000, listener);
            } else {
                Streams.Close(listener);
                isDone = true;
            }
        };
        while (!isDone) {
            Streams.Dispatch();
            // rounds counts turns of this loop over all streams, so the close hits a read at
            // changing points.
            if (++rounds % 50 == 0 && listener.ReadId != -1) {  // in the middle of a piece
                Streams.Close(listener);
                // Once Close has returned, the worker must no longer write to the buffer, nor call
                // the listener, which ends with this round.
                std::memset(bytes.data(), 1, bytes.size());
                break;
            }
        }
        ASSERT_EQ(listener.StreamId, -1);
    }
    Streams.StopThread();
    // The manager belongs to the fixture and dies with it, so the global pointer must not outlive
    // the test.
    gData.StreamMgr = nullptr;
}

}  // namespace
