// Loading a bigfile of 64 MB against reading the same bytes into memory that is in use already; and what the load
// needs of the heap beside its objects, against two chunks.

#include "Bench.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "TestEngine.h"
#include "Writer/Places.h"
#include "platform/Clock.h"
#include "platform/Files.h"
#include "platform/Paths.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

namespace {

// Writes 1024 texts of 64 KB into one bigfile, then times loading it through the engine in turns
// with a plain read of the same file and keeps the best of ten each. One more load follows, during
// which the heap is watched for its peak. Each load first clears away the last one and then runs
// frames until the bigfile is closed.
constexpr int    Texts    = 1024;
constexpr size_t TextSize = 64 << 10;

double LoadOnce(TestEngine& engine)
{
    engine.Execute("CheckHandles");  // what the last load brought goes
    const double start = platform::ApplicationTime();
    engine.Execute("OpenBF BENCH");
    while (gData.ClassMgr->IsBigFileOpened())
        engine.RunFrames(1);
    return platform::ApplicationTime() - start;
}

/// The most that was allocated beyond what stays, in bytes.
double MeasureExtraMemory(TestEngine& engine)
{
    const Hi_MemoryManager_K& heap = *Hi_MemoryManager_K::GetCurrent();
    engine.Execute("CheckHandles;OpenBF BENCH");
    uint32_t most = 0;
    // Sampled between frames: what is allocated and freed within a single frame doesn't show.
    for (; gData.ClassMgr->IsBigFileOpened(); engine.RunFrames(1))
        most = std::max(most, heap.GetHeapAllocated());
    // What is still allocated now is what stays. The subtraction is done in doubles, so it can't
    // wrap around.
    return static_cast<double>(most) - heap.GetHeapAllocated();
}

double ReadOnce(std::vector<char>& buffer)
{
    platform::File file;
    const double   start = platform::ApplicationTime();
    file.Open("C:\\TEMP\\BENCH.DPC", platform::OpenRead);
    file.Read(buffer.data(), buffer.size());
    return platform::ApplicationTime() - start;
}

}  // namespace

int main()
{
    platform::MakeFolder("C:\\TEMP");
    const std::string path = platform::RealPath("C:\\TEMP\\BENCH.DPC");
    // The block below ends before the engine starts, so the writer's copies of the 64 MB are gone
    // by then.
    size_t            size = 0;
    {
        writer::BigFile file;
        for (int i = 0; i < Texts; ++i)
            writer::AddText(file, std::to_string(i), std::string(TextSize, static_cast<char>('a' + i % 26)));
        const std::vector<std::byte> bytes = file.Build();
        size                               = bytes.size();
        writer::SaveFile(path, bytes);
    }

    TestEngine engine;
    gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";
    gData.ClassMgr->IsBigFileRead = true;
    std::vector<char> buffer(size);
    // Not timed: the first load meets a heap that hasn't grown yet.
    LoadOnce(engine);
    double load = 1e9, read = 1e9;
    for (int run = 0; run < 10; ++run) {
        load = std::min(load, LoadOnce(engine));
        read = std::min(read, ReadOnce(buffer));
    }
    // A load that failed would be very fast and pass, so the last text has to be there.
    if (gData.ClassMgr->FindResource(K_NameCrc(std::to_string(Texts - 1))).IsNull())
        return std::puts("nothing was loaded"), 1;
    std::fprintf(Results, "%zu MB: load %.1f ms, read %.1f ms: %.2f times (at most 3)\n", size >> 20, load * 1e3, read * 1e3, load / read);
    const double extra = MeasureExtraMemory(engine) / (2.0 * static_cast<double>(writer::BigFile().ChunkSize));
    std::fprintf(Results, "memory beside the objects: %.2f times two chunks (at most 1.1)\n", extra);
    platform::DeleteFile("C:\\TEMP\\BENCH.DPC");
    return load / read <= 3 && extra <= 1.1 ? 0 : 1;
}
