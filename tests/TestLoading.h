#pragma once

#include "Kernel/ClassManager_K.h"
#include "TestEngine.h"
#include "Writer/BigFile.h"
#include "platform/Clock.h"
#include "platform/Files.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

enum class BigFileForm { Chunks, Indexed };

/// Loads the bytes of a bigfile into a running engine, as "OpenBF" or "OpenBFS" does, good or bad.
inline void LoadAnyBigFile(TestEngine& engine, std::span<const std::byte> bytes, BigFileForm form = BigFileForm::Chunks)
{
    const bool isIndexed = form == BigFileForm::Indexed;
    platform::MakeFolder("C:\\TEMP");
    ASSERT_TRUE(writer::SaveFile(platform::RealPath(isIndexed ? "C:\\TEMP\\TEST.DPC.STR" : "C:\\TEMP\\TEST.DPC"), bytes));
    gData.ClassMgr->IsBigFileRead = true;
    gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";
    ASSERT_TRUE(engine.Execute(isIndexed ? "OpenBFS TEST" : "OpenBF TEST"));
    for (int frame = 0; gData.ClassMgr->IsBigFileOpened() && frame < 10'000; ++frame) {
        engine.RunFrames(1);
        platform::SleepMilliseconds(frame < 1000 ? 0 : 1);  // the worker thread reads
    }
    ASSERT_FALSE(gData.ClassMgr->IsBigFileOpened());
}

/// Loads what the test has written. Nothing may be wrong with it.
inline void LoadBigFile(TestEngine& engine, const writer::BigFile& file)
{
    const size_t faults = gData.Cons->GetErrors().size();
    LoadAnyBigFile(engine, file.Build());
    for (size_t i = faults; i < gData.Cons->GetErrors().size(); ++i)
        ADD_FAILURE() << gData.Cons->GetErrors()[i];
}

/// A resource that was loaded.
template <class T>
T* FindLoaded(std::string_view name)
{
    return dynamic_cast<T*>(gData.ClassMgr->FindResource(K_NameCrc(name)).GetObject());
}
