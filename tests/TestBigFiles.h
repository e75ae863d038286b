#pragma once

#include "Resources/StreamManager_K.h"
#include "TestAgents.h"
#include "Writer/BigFile.h"
#include "platform/Files.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <string>

/// Loads bigfiles as the game does, without an engine around. The files are made by the test itself:
///
///     writer::BigFile file;
///     writer::AddText(file, "DB:>STORY.TXT", "Once upon a time");
///     World.Load(file);
class TestBigFiles : public TestAgents {
public:
    TestBigFiles()
    {
        gData.StreamMgr = &Streams;
        platform::MakeFolder("C:\\TEMP");
        Objects.BigFileRoot = "C:\\TEMP\\";
        Objects.Console.ExecuteLine("EnableBF Read");
        Objects.IsBigFileRead = true;
    }
    ~TestBigFiles()
    {
        Objects.CloseBigFile();
        Objects.Roots.clear();
        Objects.CheckHandles();
        gData.StreamMgr = nullptr;
    }

    /// What loading the file printed.
    std::string Load(const writer::BigFile& file) { return LoadBytes(file.Build()); }
    std::string LoadBytes(std::span<const std::byte> bytes)
    {
        writer::SaveFile(platform::RealPath("C:\\TEMP\\TEST.DPC"), bytes);
        return RunLoad("OpenBF TEST");
    }

    /// Runs the line and then frames until everything is loaded.
    std::string RunLoad(std::string_view line, float dt = 1.0f / 60)
    {
        Objects.Console.TakeOutput();
        Objects.Console.ExecuteLine(line);
        for (Frames = 0; Objects.IsBigFileOpened() && Frames < 10'000; ++Frames)
            RunFrame(dt);
        EXPECT_FALSE(Objects.IsBigFileOpened()) << "the load doesn't end";
        RunFrame(dt);
        return Objects.Console.TakeOutput();
    }

    void RunFrame(float dt = 1.0f / 60)
    {
        while (Streams.WorkerPass())
            ;
        Streams.Update(dt);
        Scripts.Update(dt);
        Objects.Manipulators.Update(dt);
        Objects.AsynchCheckHandles(dt);
    }

    template <class T>
    T* Find(std::string_view name)
    {
        return dynamic_cast<T*>(Objects.FindResource(K_NameCrc(name)).GetObject());
    }

    StreamManager_K Streams;
    int             Frames = 0;  ///< of the last load
};
