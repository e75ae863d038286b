#pragma once

#include "Kernel/ClassManager_K.h"
#include "Kernel/ConsoleInterp_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "Resources/StreamManager_K.h"
#include "TestConsole.h"
#include "platform/Files.h"

#include <string>
#include <string_view>

/// A console with what scripts need: classes and manipulators, and a folder to write scripts into.
class TestScripts {
public:
    TestScripts()
    {
        gData.ClassMgr       = new ClassManager_K;
        gData.ManipulatorMgr = new ManipulatorManager_K;
        gData.StreamMgr      = &Streams;
        gData.ClassMgr->RegisterClass<ConsoleInterp_K>("ConsoleInterp_K", "Manipulator_K");
        platform::MakeFolder("C:\\TEMP");
        Cons.TakeOutput();
    }
    ~TestScripts()
    {
        Cons.StopScripts();
        gData.ClassMgr->CheckHandles();
        gData.StreamMgr = nullptr;
        delete gData.ClassMgr;
        delete gData.ManipulatorMgr;
        gData.ClassMgr       = nullptr;
        gData.ManipulatorMgr = nullptr;
    }

    /// The path of a new script with that text.
    std::string Write(std::string_view name, std::string_view text)
    {
        const std::string path = "C:\\TEMP\\" + std::string(name);
        platform::File    file;
        file.Open(path, platform::OpenWrite | platform::OpenCreate | platform::OpenTruncate);
        file.Write(text.data(), text.size());
        return path;
    }

    /// What one frame prints. Every file that was asked for is there by then.
    std::string RunFrame()
    {
        while (Streams.WorkerPass())
            Streams.Dispatch();
        Cons.TakeOutput();
        gData.ManipulatorMgr->Update(1.0f / 60);
        return Cons.TakeOutput();
    }

    TestConsole     Cons;
    StreamManager_K Streams;
};
