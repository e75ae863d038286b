#pragma once

#include "Resources/ClassManager_K.h"
#include "TestEngine.h"
#include "Writer/BigFile.h"
#include "platform/Clock.h"
#include "platform/Files.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

/// Loads a bigfile that the test has written into a running engine, as "OpenBF" does. Each call gives it another name.
inline void LoadBigFile(TestEngine& engine, const writer::BigFile& file)
{
    static int count = 0;
    const std::string name = "LOADED" + std::to_string(++count);
    platform::MakeFolder("C:\\TEMP");
    ASSERT_TRUE(file.Save(platform::RealPath("C:\\TEMP\\" + name + ".DPC")));

    gData.ClassMgr->IsBigFileRead = true;
    gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";
    const size_t faults = gData.Cons->GetErrors().size();
    ASSERT_TRUE(engine.Execute("OpenBF " + name));
    for (int frame = 0; gData.ClassMgr->IsBigFileOpened() && frame < 10'000; ++frame) {
        engine.RunFrames(1);
        platform::SleepMilliseconds(frame < 100 ? 0 : 1);  // the worker thread reads
    }
    ASSERT_FALSE(gData.ClassMgr->IsBigFileOpened());
    for (size_t i = faults; i < gData.Cons->GetErrors().size(); ++i)
        ADD_FAILURE() << gData.Cons->GetErrors()[i];
}

/// A resource that was loaded.
template <class T>
T* FindLoaded(std::string_view name)
{
    return dynamic_cast<T*>(gData.ClassMgr->FindResource(K_NameCrc(name)).GetObject());
}
