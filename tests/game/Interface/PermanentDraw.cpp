/*
 * Has a script read while the test itself still holds its file open, and checks that the error is
 * noted and that the reading succeeds once the file is closed.
 */
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/StreamManager_K.h"
#include "game/Playing.h"
#include "platform/Files.h"

TEST(PermanentDraw, AFileThatCouldNotBeReadIsTriedAgain)
{
    constexpr int mostFrames = 2000;

    Course lawn;
    PutLawn(lawn);
    Pilot      pilot(lawn);
    const auto runUntil = [&](const Pilot::Condition& done) {  // the pilot's own clock stands while the disk is read
        for (int frame = 0; frame < mostFrames && !done(); ++frame)
            pilot.RunFrame();
        return done();
    };

    constexpr std::string_view line = "SetLoadingDraw OFF\n";
    platform::File             busy;
    ASSERT_TRUE(busy.Open("BUSY.TSC", platform::OpenWrite | platform::OpenCreate));
    busy.Write(line.data(), line.size());

    gData.Cons->Interpret("SouRCe BUSY.TSC");
    ASSERT_TRUE(runUntil([] { return gData.StreamMgr->GetError() != 0; }));
    pilot.TakePicture("read_error");
    // The command is not given again: closing the file has to be enough for the next try to work.
    busy.Close();

    EXPECT_TRUE(runUntil([&] { return pilot.HasPrinted("SetLoadingDraw OFF"); }));
    EXPECT_EQ(gData.StreamMgr->GetError(), 0);
}
