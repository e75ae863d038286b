/*
 * Runs whole loads of big files, from the console line or agent that asks for them to the last
 * pass over the resources. The tests build a file with the writer, save it, run frames and then
 * look at what the Stones wrote down, at the console output and at which objects exist. Files are
 * also damaged word by word, given up halfway, or indexed so that the data comes later, when a
 * resource is asked whether it is loaded. Names decide identity throughout: a resource that exists
 * already is kept.
 */
#include "Resources/StreamFile_K.h"

#include "Agents/StreamAgent_K.h"
#include "Kernel/ConsoleInterp_K.h"
#include "Rendering/Renderer_K.h"
#include "Resources/ResourceObject_K.h"
#include "TestBigFiles.h"

#include <gtest/gtest.h>

namespace {

/// A resource whose data is any number of bytes, which writes down what the loader asks of it.
class Stone : public ResourceObject_K {
public:
    // Expects a four-byte count and then that many characters, the layout AddText writes. A space
    // closes each text, so LoadedTexts shows the order in which data arrived.
    void Load(ReadCursor_K& cursor) override
    {
        Bytes.SetSize(static_cast<int>(cursor.ReadCount(1)));
        cursor.ReadInto(std::span<char>(Bytes));
        LoadedTexts += std::string(Bytes.begin(), Bytes.end()) + ' ';
    }
    // The base pass is needed because it resolves the links that PostLoad2 looks at.
    void PostLoad1() override { ResourceObject_K::PostLoad1(), Log += '1'; }
    // A '?' marks a first link that can't be used yet, so a Log without one shows that linking was
    // done before the second pass.
    void PostLoad2() override { Log += Links.IsEmpty() || Links[0].IsValid() ? '2' : '?'; }
    void PostLoad3() override { Log += '3'; }

    // Shared by all Stones, because the order across objects is what counts. The fixture clears
    // Log alone; a test that compares LoadedTexts has to clear that itself.
    static inline std::string Log, LoadedTexts;
    DynArray_K<char>          Bytes;
};

class StreamFile : public testing::Test {
protected:
    StreamFile()
    {
        Stone::Log.clear();
        World.Objects.RegisterClass<Stone>("Stone", "ResourceObject_K");
        World.Objects.RegisterClass<StreamFile_K>("StreamFile_K", "Manipulator_K");
    }

    static writer::Record& AddStone(writer::BigFile& file, std::string_view name, std::string_view content,
                                    std::initializer_list<std::string_view> links = {})
    {
        writer::Record& record = file.Add("Stone", name, links);
        record.Data.AddText(content);
        return record;
    }

    TestBigFiles World;
};

TEST_F(StreamFile, LoadsChunksAndRunsThePassesInOrder)
{
    // Both rounds load into the same World, so the prefix keeps their names apart; a name that
    // exists already would not be loaded again.
    for (const bool packed : { false, true }) {
        writer::BigFile file;
        file.Packed              = packed;
        // Twenty stones of 1000 bytes and more don't fit in 5000, so the load has to go through
        // several chunks.
        file.ChunkSize           = 5000;
        const std::string prefix = packed ? "P" : "U";
        for (int i = 0; i < 20; ++i)
            AddStone(file, prefix + std::to_string(i), std::string(1000 + i, static_cast<char>('a' + i)), { prefix + "0" });

        Stone::Log.clear();
        const std::string output = World.Load(file);
        EXPECT_EQ(output.find("Damaged"), std::string::npos) << output;
        // Each pass is over for all twenty, whatever chunk they came in, before the next one
        // begins.
        EXPECT_EQ(Stone::Log, std::string(20, '1') + std::string(20, '2') + std::string(20, '3'));
        for (int i = 0; i < 20; ++i) {
            const Stone* const stone = World.Find<Stone>(prefix + std::to_string(i));
            ASSERT_TRUE(stone) << i;
            EXPECT_EQ(std::string(stone->Bytes.begin(), stone->Bytes.end()), std::string(1000 + i, static_cast<char>('a' + i)));
        }
        // A load holds the console so that the lines after it wait; at its end it has to let go.
        EXPECT_FALSE(World.Objects.Console.IsHeld());
    }
}

TEST_F(StreamFile, WhatExistsStaysAsItIs)
{
    writer::BigFile first, second;
    AddStone(first, "old", "first");
    AddStone(second, "old", "second");
    AddStone(second, "new", "second", { "old" });
    World.Load(first);
    Stone::Log.clear();
    World.Load(second);
    EXPECT_EQ(World.Find<Stone>("old")->Bytes[0], 'f');
    EXPECT_EQ(World.Find<Stone>("new")->Links[0], World.Find<Stone>("old")->GetHandle());
    // Only "new" goes through the passes; "old" had its turn with the first file.
    EXPECT_EQ(Stone::Log, "123");
}

TEST_F(StreamFile, PassesTakeTheFramesTheyNeed)
{
    writer::BigFile file;
    AddStone(file, "a", "");
    writer::SaveFile(platform::RealPath("C:\\TEMP\\SLOW.DPC"), file.Build());
    World.Objects.Console.ExecuteLine("OpenBF SLOW");
    for (int frame = 0; frame < 100; ++frame)
        World.RunFrame(0);  // no time for a single call
    // Reading gets on without frame time, so the resource exists by now, but its passes need time
    // and none has run.
    EXPECT_TRUE(World.Objects.IsBigFileOpened());
    EXPECT_TRUE(World.Find<Stone>("a"));
    EXPECT_EQ(Stone::Log, "");
    World.RunLoad("");
    EXPECT_EQ(Stone::Log, "123");
}

/// Whether the load is asked for by a script.
class CheckDuringALoad : public StreamFile, public testing::WithParamInterface<bool> {};
// With false the lines are given to the console, with true the same lines come from a script.
INSTANTIATE_TEST_SUITE_P(StreamFile, CheckDuringALoad, testing::Bool());

TEST_P(CheckDuringALoad, RunsAfterTheWaitingLines)
{
    World.Objects.RegisterClass<ConsoleInterp_K>("ConsoleInterp_K", "Manipulator_K");
    World.Objects.Console.AddCommand("CheckHandles", [] { return gData.ClassMgr->CheckHandles() >= 0; });
    // The stone can be found only once it is loaded, hence the place of this line behind OpenBF.
    // As a root it then survives a check of the handles. The cast holds because the class manager
    // of these tests is the TestObjects in World.
    World.Objects.Console.AddCommand("HoldStones", [] {
        static_cast<TestObjects*>(gData.ClassMgr)->Roots.push_back(gData.ClassMgr->FindResource(K_NameCrc("held")));
        return true;
    });

    writer::BigFile file;
    AddStone(file, "held", "");
    AddStone(file, "lonely", "");
    writer::SaveFile(platform::RealPath("C:\\TEMP\\CHECK.DPC"), file.Build());
    if (GetParam()) {
        World.Objects.Console.StartMemoryScript("OpenBF CHECK\nHoldStones");
    } else {
        World.Objects.Console.ExecuteLine("OpenBF CHECK");
        World.Objects.Console.InterpretLine("HoldStones");
    }
    for (int frame = 0; frame < 100; ++frame) {
        // Asked for this early, the check has to wait for HoldStones. Run at once, it would find
        // no root for either stone, and "held" would go the way of "lonely".
        if (frame == 5)
            World.Objects.CheckHandles();
        World.RunFrame();
    }
    EXPECT_TRUE(World.Find<Stone>("held"));
    EXPECT_FALSE(World.Find<Stone>("lonely"));
}

TEST_F(StreamFile, BadFilesEndTheLoadWithALine)
{
    writer::BigFile good;
    AddStone(good, "a", "content");
    const std::vector<std::byte> bytes = good.Build();

    writer::BigFile other = good;
    other.Version         = "v1.06.63.01 Kuvon bigfile";
    writer::BigFile empty;

    // Changes one word of an otherwise good file, so that a line in the output can be put down to
    // that word.
    const auto patched = [&](size_t offset, uint32_t word) {
        std::vector<std::byte> copy = bytes;
        std::memcpy(copy.data() + offset, &word, sizeof word);
        return copy;
    };
    // The header takes the first 0x800 bytes and the chunk begins behind it, so a file cut at 2048
    // keeps its header and loses its chunk. The data of "a" is a count of four bytes and seven
    // characters, 11 in all: a size of 12 goes beyond the record, and 10 leaves the text one
    // character short of its count.
    const struct {
        const char*            name;
        std::vector<std::byte> bytes;
        const char*            line;
        // Set where the record count is too high: the one real record loads before the chunk is
        // found to hold no more.
        bool                   isLoaded = false;  ///< all the same
    } cases[] = {
        { "version", other.Build(), "Wrong version of BigFile.. Rebuild them|" },
        { "no text", std::vector<std::byte>(4096), "BigFile not found..|" },
        { "no chunks", empty.Build(), "[WARNING] *** BigFile has no resources ***|" },
        { "shorter than its header", std::vector<std::byte>(bytes.begin(), bytes.begin() + 100), "has no resources" },
        { "cut off", std::vector<std::byte>(bytes.begin(), bytes.begin() + 2048), "Damaged BigFile" },
        { "chunk count", patched(0x104, 74), "Damaged BigFile" },
        { "chunk size", patched(0x124, 0x7FFFF800), "Damaged BigFile" },
        { "chunk offset", patched(0x12C, 0xFFFFF000), "Damaged BigFile" },
        { "buffer size", patched(0x108, 0), "Damaged BigFile" },
        { "record count", patched(0x120, 1000), "Damaged chunk 0", true },
        { "stored size", patched(0x800, 0xFFFFFFFF), "Damaged chunk 0" },
        { "link size", patched(0x804, 0x1000), "damaged size" },
        { "link size", patched(0x804, 7), "damaged links" },
        { "data size", patched(0x808, 12), "damaged size" },
        { "data size", patched(0x808, 10), "damaged data" },
        { "packed", patched(0x80C, 1), "damaged packed data" },
        { "class", patched(0x810, 1), "no resources are made of this class" },
        { "class", patched(0x810, K_NameCrc("StreamFile_K")), "no resources are made of this class" },
        { "name", patched(0x814, 0), "no name" },
        { "content", patched(0x820, 0xFFFFFFFF), "damaged data" },
    };
    for (const auto& c : cases) {
        const std::string output = World.LoadBytes(c.bytes);
        EXPECT_NE(output.find(c.line), std::string::npos) << c.name << ": " << output;
        // A load that fails must let go of the console too, or the lines after it would wait for
        // good.
        EXPECT_FALSE(World.Objects.Console.IsHeld()) << c.name;
        EXPECT_EQ(World.Find<Stone>("a") != nullptr, c.isLoaded) << c.name;
        // Removes an "a" that was loaded, as nothing refers to it. Left there, it would be found
        // by the next case.
        World.Objects.CheckHandles();
    }
    const std::string missing = World.RunLoad("OpenBF MISSING");
    EXPECT_NE(missing.find("Failed Opening C:\\TEMP\\MISSING.DPC|"), std::string::npos);
    EXPECT_NE(missing.find("StreamFile_K Error Step 1 Loading"), std::string::npos) << missing;
    EXPECT_FALSE(World.Objects.Console.IsHeld());

    World.LoadBytes(bytes);  // nothing of all that is in the way
    EXPECT_TRUE(World.Find<Stone>("a"));
}

TEST_F(StreamFile, AChunkMayHaveMoreRoomThanItNeeds)
{
    writer::BigFile file;
    file.Packed = true;
    AddStone(file, "a", std::string(500, 'a'));
    std::vector<std::byte> bytes  = file.Build();
    // The offset leaves 0xF0001000 - 0xF0000000 = 0x1000 bytes of the buffer, enough for the
    // packed chunk, so the file is in order. Both words are negative when read as signed, and a
    // signed comparison could refuse them.
    const uint32_t         buffer = 0xF0001000, offset = 0xF0000000;
    std::memcpy(&bytes[0x108], &buffer, sizeof buffer);
    std::memcpy(&bytes[0x12C], &offset, sizeof offset);
    World.LoadBytes(bytes);
    EXPECT_TRUE(World.Find<Stone>("a"));
}

TEST_F(StreamFile, AFailedLoadCanBeTakenUpAgain)
{
    struct Patient : StreamAgent_K {
        // The struct adds no behaviors, so the table of its base serves for it.
        ClassBehaviors& GetClassBehaviors() const override { return StreamAgent_K::ClassTable; }
        void            OnFinished() override {}  // goes on listening
        void            OnStepReached() override { ++Reached; }
        int             Reached = 0;
    };
    Patient& patient = World.Add<Patient>("Patient", "StreamAgent_K");
    patient.Open("C:\\TEMP\\LATE.DPC");
    World.RunLoad("");
    // The file doesn't exist yet, so the load failed and the step was not reached.
    EXPECT_EQ(patient.Reached, 0);

    writer::BigFile file;
    AddStone(file, "a", "");
    writer::SaveFile(platform::RealPath("C:\\TEMP\\LATE.DPC"), file.Build());
    // One message and one frame have the file opened, with no second Open: the agent still knows
    // what it was to load.
    World.Scripts.SendMessage(88, patient);
    World.RunFrame();
    EXPECT_TRUE(World.Objects.IsBigFileOpened());
    World.RunLoad("");
    EXPECT_EQ(patient.Reached, 1);
    EXPECT_TRUE(World.Find<Stone>("a"));
}

TEST_F(StreamFile, TheAgentHearsOfTheEnd)
{
    struct Watcher : StreamAgent_K {
        ClassBehaviors& GetClassBehaviors() const override { return StreamAgent_K::ClassTable; }
        void            OnOpen() override { Log += "open "; }
        // Calls the base too, so that the agent ends its load as it would without the log.
        void            OnFinished() override { Log += "finished ", StreamAgent_K::OnFinished(); }
        std::string     Log;
    };
    Watcher&        watcher = World.Add<Watcher>("Watcher", "StreamAgent_K");
    writer::BigFile file;
    AddStone(file, "a", "");
    writer::SaveFile(platform::RealPath("C:\\TEMP\\HEARD.DPC"), file.Build());

    World.Scripts.Paused = true;  // it works through pauses
    watcher.Open("C:\\TEMP\\HEARD.DPC");
    // This handle only watches: it doesn't keep the stream alive through a check, as the last line
    // shows.
    const Handle_K stream = watcher.GetStreamFile();
    World.RunLoad("");
    EXPECT_EQ(watcher.Log, "open finished ");
    World.Objects.CheckHandles();
    EXPECT_TRUE(stream.IsValid());  // held by its agent

    watcher.Open("C:\\TEMP\\HEARD.DPC");
    // No frame has run since Open, so the load is given up at its start. After that nothing holds
    // the stream, and the check deletes it.
    World.Objects.CloseBigFile();
    EXPECT_FALSE(World.Objects.IsBigFileOpened());
    World.Objects.CheckHandles();
    EXPECT_FALSE(stream.IsValid());
}

TEST_F(StreamFile, ItsAgentMayGiveUpTheLoad)
{
    struct Watcher : StreamAgent_K {
        ClassBehaviors& GetClassBehaviors() const override { return StreamAgent_K::ClassTable; }
    };
    Watcher&        watcher = World.Add<Watcher>("Watcher", "StreamAgent_K");
    writer::BigFile file;
    // Two stones of 4000 bytes don't fit in 5000, so each gets a chunk of its own, and there are
    // frames in which "a" exists and "c" doesn't.
    file.ChunkSize = 5000;
    for (const char* const name : { "a", "b", "c" })
        AddStone(file, name, std::string(4000, 'x'));
    writer::SaveFile(platform::RealPath("C:\\TEMP\\GIVENUP.DPC"), file.Build());
    watcher.ResetStreamStep();  // it has none yet

    watcher.Open("C:\\TEMP\\GIVENUP.DPC");
    // Stops in the first frame that has "a", in the middle of the load. The limit keeps a stuck
    // load from hanging the test.
    for (int frame = 0; frame < 100 && !World.Find<Stone>("a"); ++frame)
        World.RunFrame();
    ASSERT_TRUE(World.Find<Stone>("a") && !World.Find<Stone>("c"));
    watcher.ResetStreamStep();
    for (int frame = 0; frame < 20; ++frame)
        World.RunFrame();
    for (const char* const name : { "a", "c" })
        EXPECT_FALSE(World.Find<Stone>(name)) << "nothing half loaded stays";
}

TEST_F(StreamFile, IndexedFilesKeepDataForLater)
{
    World.Objects.SetClassFlags("Stone", ClassFlag::DeferData, {});
    // The same C++ type under a class name without the flag, so its data comes with the load while
    // that of the two Stones waits.
    World.Objects.RegisterClass<Stone>("Rock", "ResourceObject_K");

    writer::BigFile file;
    AddStone(file, "later", "later");
    AddStone(file, "too", "too");
    file.Add("Rock", "now").Data.AddText("now");
    writer::SaveFile(platform::RealPath("C:\\TEMP\\INDEX.DPC.STR"), file.BuildIndexed());
    const std::string output = World.RunLoad("OpenBFS INDEX");
    EXPECT_EQ(output.find("Damaged"), std::string::npos) << output;
    // Waiting data doesn't hold up the passes: they run for all three, also for the two that are
    // still empty.
    EXPECT_EQ(Stone::Log, "111222333");

    Stone* const now = World.Find<Stone>("now");
    EXPECT_EQ(now->Bytes.GetCount(), 3);
    EXPECT_EQ(now->IsLoaded(1), now);

    Stone* const later = World.Find<Stone>("later");
    EXPECT_EQ(later->Bytes.GetCount(), 0);
    // The first call returns null but asks for the data, which the next frames bring. Nobody asks
    // for "too", so it stays empty.
    EXPECT_EQ(later->IsLoaded(1), nullptr);
    for (int frame = 0; frame < 10; ++frame)
        World.RunFrame();
    EXPECT_EQ(later->IsLoaded(1), later);
    EXPECT_EQ(later->Bytes.GetCount(), 5);
    EXPECT_EQ(World.Find<Stone>("too")->Bytes.GetCount(), 0);
}

TEST_F(StreamFile, DataComesByPriorityAndWithItsCompanions)
{
    World.Objects.SetClassFlags("Stone", ClassFlag::DeferData, {});
    writer::BigFile file;
    for (const char* name : { "a", "b", "c", "d", "e" })
        AddStone(file, name, name);
    // Listed as e, a, but read in file order around their owner: a, c, e.
    file.Companions[K_NameCrc("c")] = { K_NameCrc("e"), K_NameCrc("a") };
    writer::SaveFile(platform::RealPath("C:\\TEMP\\ORDER.DPC.STR"), file.BuildIndexed());
    World.RunLoad("OpenBFS ORDER");

    Stone::LoadedTexts.clear();
    // Lower numbers go first, and among equals the one asked for earlier: d, then c with its
    // companions, then b. The later call with 0 doesn't move c ahead of d, because its place is
    // settled by the first one.
    World.Find<Stone>("b")->IsLoaded(2);
    World.Find<Stone>("d")->IsLoaded(1);
    World.Find<Stone>("c")->IsLoaded(1);
    World.Find<Stone>("c")->IsLoaded(0);  // asked for already
    for (int frame = 0; frame < 20; ++frame)
        World.RunFrame();
    EXPECT_EQ(Stone::LoadedTexts, "d a c e b ");
}

TEST_F(StreamFile, TheNextFileBringsWhatTheLastOneDidnt)
{
    World.Objects.SetClassFlags("Stone", ClassFlag::DeferData, {});
    writer::BigFile first, second;
    for (const char* const name : { "dropped", "damaged" })
        AddStone(second, name, "whole");
    AddStone(first, "dropped", "whole");
    // A count of 1000 with no characters behind it, so loading this data fails.
    first.Add("Stone", "damaged").Data.Add(1000u);
    first.SaveIndexed(platform::RealPath("C:\\TEMP\\FIRST.DPC.STR"));
    second.SaveIndexed(platform::RealPath("C:\\TEMP\\SECOND.DPC.STR"));

    World.RunLoad("OpenBFS FIRST");
    EXPECT_EQ(World.Find<Stone>("damaged")->IsLoaded(1), nullptr);
    for (int frame = 0; frame < 10; ++frame)
        World.RunFrame();
    EXPECT_EQ(World.Find<Stone>("dropped")->IsLoaded(1), nullptr);  // asked for too late

    // The pointers stay good over the second load because it fills the objects that exist instead
    // of making new ones.
    Stone* const stones[] = { World.Find<Stone>("dropped"), World.Find<Stone>("damaged") };
    World.Objects.Console.ExecuteLine("OpenBFS SECOND");
    for (int frame = 0; frame < 60; ++frame) {  // from the first step of its opening on
        // Asking in every frame meets the change of files at each of its steps. A request that
        // comes too early may be dropped, but must not keep a later one from working.
        for (Stone* const stone : stones)
            stone->IsLoaded(1);
        World.RunFrame();
    }
    for (Stone* const stone : stones)
        EXPECT_EQ(stone->IsLoaded(1), stone);
}

TEST_F(StreamFile, DamagedDataThatComesLaterIsNeverHandedOut)
{
    World.Objects.SetClassFlags("Stone", ClassFlag::DeferData, {});
    writer::BigFile file;
    file.Add("Stone", "cracked").Data.Add(1000u);
    file.SaveIndexed(platform::RealPath("C:\\TEMP\\CRACKED.DPC.STR"));
    World.RunLoad("OpenBFS CRACKED");
    for (int frame = 0; frame < 10; ++frame) {
        // The question is repeated after the read has failed as well, and a half-filled stone must
        // still not count as loaded.
        EXPECT_EQ(World.Find<Stone>("cracked")->IsLoaded(1), nullptr) << frame;
        World.RunFrame();
    }
    EXPECT_NE(World.Objects.Console.TakeOutput().find("damaged data"), std::string::npos);
}

TEST_F(StreamFile, TheStreamDisplayShowsTheFileAndItsLastReads)
{
    // Collects rectangles instead of drawing them. The upper edge serves as key because each row
    // of the display has its own.
    struct Painter : Renderer_K {
        struct Bar {
            Vec2f From, To;
            Vec4f Color;
        };
        void DrawRect2D(const Vec2f& from, const Vec2f& to, const Vec4f& color, float) override
        {
            Bars[from.y].push_back({ from, to, color });
        }
        std::map<float, std::vector<Bar>> Bars;  ///< by their upper edge
    } painter;
    // A width of 140 leaves 120 pixels, from 10 to 130, for the twelve sectors.
    painter.SetScreenSize(140, 200);

    writer::BigFile file;
    for (int i = 0; i < 12; ++i)  // a sector each: ten pixels
        AddStone(file, std::to_string(i), "");
    file.SaveIndexed(platform::RealPath("C:\\TEMP\\SHOWN.DPC.STR"));
    World.RunLoad("OpenBFS SHOWN");
    // Set for the one call only, since the painter is a local object and must not be reached after
    // the test.
    gData.MainRdr = &painter;
    World.Objects.DrawStreamDisplay();
    gData.MainRdr = nullptr;

    // The keys have to match exactly. A row drawn at another height gives an empty vector here,
    // which the size checks catch before anything is indexed.
    const auto &entries = painter.Bars[100], &reads = painter.Bars[95];
    ASSERT_EQ(entries.size(), 1 + 12u);  // behind them the whole file
    EXPECT_FLOAT_EQ(entries[1].From.x, 10);
    EXPECT_FLOAT_EQ(entries[12].To.x, 130);
    EXPECT_NE(entries[1].Color.y, entries[2].Color.y);
    // Twelve sectors were read and ten reads are shown. The first two drop out, so the row starts
    // at 10 + 2 * 10 = 30 and its last bar at 10 + 11 * 10 = 120.
    ASSERT_EQ(reads.size(), 10u);
    EXPECT_FLOAT_EQ(reads.front().From.x, 30);
    EXPECT_FLOAT_EQ(reads.back().From.x, 120);
    EXPECT_FLOAT_EQ(reads.back().Color.x, 0.5f) << "what is brighter looks the same";
    // The newest read is the brightest, and older ones fade.
    EXPECT_LT(reads[8].Color.x, reads[9].Color.x);
}

}  // namespace
