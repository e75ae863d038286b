/*
 * Runs small scripts through the console frame by frame and compares what each frame prints with
 * the expected text. RunScript writes the text to a file, starts it with SRC or BSRC and leaves
 * the rest to RunAll, which puts a '/' behind the output of a frame. In the expected strings '|'
 * ends a printed line, '> ' marks a line from a script and '+ ' one from the queue. The commands
 * reach the fixture's console through gData.Cons, so a hold or flag they set shows in the
 * following frames.
 */
#include "TestScripts.h"

#include <gtest/gtest.h>

namespace {

class Scripts : public testing::Test {
protected:
    Scripts()
    {
        Cons().AddCommand("SouRCe", &Console_K::StartInterp);
        Cons().AddCommand("BSouRCe", [] {
            // SRC and BSRC, named by the capitals of the two commands, share StartInterp and
            // differ in this flag alone, which is set before the script starts.
            gData.Cons->Flags.Set(ConsoleFlag::RunWhole);
            return Console_K::StartInterp();
        });
        for (const char* name : { "A", "B", "Cmd" })
            Cons().AddCommand(name, [] { return true; });
        Cons().AddCommand("HOld", [] {
            gData.Cons->Hold(ConsoleHold::Pause);
            return true;
        });
        Cons().AddCommand("QueueTwo", [] { return gData.Cons->Interpret("A first") && gData.Cons->Interpret("A second"); });
    }

    TestConsole& Cons() { return Engine.Cons; }

    /// What frames print until nothing runs any more, one '/' behind each frame.
    std::string RunAll()
    {
        std::string output;
        for (int frame = 0; frame < 100 && Cons().Interp && Cons().Interp->IsActive(); ++frame)
            output += Engine.RunFrame() + "/";
        return output;
    }

    std::string RunScript(const char* command, std::string_view text, std::string_view parameters = "")
    {
        Cons().ExecuteLine(std::string(command) + " " + Engine.Write("Test.tsc", text) + " " + std::string(parameters));
        return RunAll();
    }

    TestScripts Engine;
};

}  // namespace

TEST_F(Scripts, RunOneCommandEachFrame)
{
    EXPECT_EQ(RunScript("SRC", "\r\nA 1\r\n\r\n  // nothing\r\nB 2\r\n/* neither */\r\nUnknown\r\nA 3 // text\r\n"),
              "> A 1|/> B 2|/? Command Unknown|? Line 6 In C:\\TEMP\\Test.tsc|/> A 3 |/");
    EXPECT_EQ(RunScript("BSRC", "A 1\nB 2\nA 3"), "> A 1|> B 2|> A 3|/");
}

TEST_F(Scripts, LeaveOutComments)
{
    EXPECT_EQ(RunScript("BSRC", "A 1 /* x */ 2\n/* a\nB 1\nb /* c */\n/* inner\n*/ B 2\nb */Cmd\n/*/ B 3 */A 3\n"),
              "> A 1  2|> Cmd|> A 3|/");
    EXPECT_EQ(RunScript("BSRC", "stray */A 1\nA 2\n"), "> A 1|> A 2|/");
}

TEST_F(Scripts, TakeParameters)
{
    // With Alpha and 7 given, %3 becomes an empty text and a message. A % without a number behind
    // it leaves the whole line as it stands, so %1 after 100% isn't replaced.
    EXPECT_EQ(RunScript("BSRC", "A %1 %2%1\nB 100% %1\nCmd x%3y %99999999999999999999\n", "Alpha 7"),
              "> A Alpha 7Alpha|> B 100% %1|No Parameters 3|No Parameters 99999999999999999999|> Cmd xy |/");
    EXPECT_EQ(RunScript("BSRC", "A %1 %s%n\n", "%n%s"), "> A %1 %s%n|/");
    EXPECT_EQ(RunScript("BSRC", "A %1\n", "%n%s"), "> A %n%s|/");
}

TEST_F(Scripts, RunInsideOneAnother)
{
    const std::string inner = Engine.Write("Inner.tsc", "B 1\nQueueTwo\nB 2\n");
    Cons().Interpret("Cmd %s", "waits");
    // The lines of QueueTwo run before B 2, the next line of its script, while "Cmd waits", queued
    // before the start, runs after both scripts have ended.
    EXPECT_EQ(RunScript("SRC", "A 1\nSRC " + inner + "\nA 2\n"),
              "> A 1|/> SRC " + inner + "|/> B 1|/> QueueTwo|/+ A first|/+ A second|/> B 2|/> A 2|/+ Cmd waits|/");
}

TEST_F(Scripts, QueuedLinesRunInOrderOneEachFrame)
{
    Cons().Interpret("A %d", 1);
    Cons().Interpret("A 2 // text");
    Cons().InterpretLine("%n%s");
    Cons().InterpretLine("B first", true);
    EXPECT_TRUE(Cons().IsCommandPending("a 1"));
    EXPECT_EQ(Cons().GetPendingCommandCount(), 4);
    EXPECT_EQ(RunAll(), "+ B first|/+ A 1|/+ A 2 |/? Command %n%s|? StackCommand %n%s|/");
    EXPECT_FALSE(Cons().IsCommandPending("A 1"));
}

TEST_F(Scripts, WaitWhileTheConsoleIsHeld)
{
    Cons().Hold(ConsoleHold::Load);
    Cons().Hold(ConsoleHold::Movie);
    Cons().Interpret("A 1");
    EXPECT_EQ(Engine.RunFrame(), "");
    Cons().Release(ConsoleHold::Load);
    EXPECT_EQ(Engine.RunFrame(), "") << "the movie still plays";
    Cons().Release(ConsoleHold::Movie);
    EXPECT_EQ(Engine.RunFrame(), "+ A 1|");

    // A script that runs whole does so until one of its lines holds the console, and goes on line by line.
    Cons().ExecuteLine("BSRC " + Engine.Write("Hold.tsc", "A 1\nHOld\nA 2\nA 3\n"));
    // The hold ends the whole run for good: after the release A 2 gets a frame of its own.
    EXPECT_EQ(Engine.RunFrame(), "> A 1|> HOld|");
    EXPECT_EQ(Engine.RunFrame(), "");
    Cons().Release(ConsoleHold::Pause);
    EXPECT_EQ(Engine.RunFrame(), "> A 2|");

    // SkipUpdate is used up by one frame, as nothing here clears it. PauseScripts stays until it
    // is cleared and stops scripts but not queued lines.
    Cons().Flags.Set(ConsoleFlag::SkipUpdate);
    EXPECT_EQ(Engine.RunFrame(), "");
    Cons().Flags.Set(ConsoleFlag::PauseScripts);
    EXPECT_EQ(Engine.RunFrame(), "");
    Cons().Interpret("B queued");
    EXPECT_EQ(Engine.RunFrame(), "+ B queued|");
    Cons().Flags.Clear(ConsoleFlag::PauseScripts);
    EXPECT_EQ(Engine.RunFrame(), "> A 3|");
}

TEST_F(Scripts, RunFromMemory)
{
    Cons().StartMemoryScript("A 1\nB 2");
    EXPECT_EQ(Cons().GetCurrentScriptText(), "A 1\nB 2");
    EXPECT_EQ(RunAll(), "> A 1|> B 2|/");
    EXPECT_EQ(Cons().GetCurrentScriptText(), "");
    Cons().StartMemoryScript("");
    EXPECT_EQ(RunAll(), "/");
}

TEST_F(Scripts, RefuseWhatCantBe)
{
    EXPECT_FALSE(Cons().ExecuteLine("BSRC"));
    EXPECT_EQ(Cons().TakeOutput(), "! BSRC|Invalid Parameters|? Command BSRC|");
    // BSRC had set RunWhole before it was refused; a flag left over would run both lines in one
    // frame.
    EXPECT_EQ(RunScript("SRC", "A 1\nB 1"), "> A 1|/> B 1|/") << "the refused line left nothing behind";

    Cons().ExecuteLine("SRC no\\such\\file.tsc; A 1");
    EXPECT_EQ(RunAll(), "? Script no\\such\\file.tsc can't be read|/");
    EXPECT_EQ(RunScript("SRC", ""), "/");

    // Cmd, a blank and 1019 letters make 1023 characters, which are still taken; 1024 are refused.
    EXPECT_TRUE(Cons().InterpretLine("Cmd " + std::string(1019, 'x')));
    EXPECT_FALSE(Cons().InterpretLine(std::string(1024, 'x')));
    EXPECT_FALSE(Cons().Interpret("A %s", std::string(5000, 'x').c_str()));
    // With the long line above, 2047 more fill the queue to its 2048 places.
    for (int i = 1; i < 2048; ++i)
        ASSERT_TRUE(Cons().Interpret("Cmd %d", i));
    EXPECT_FALSE(Cons().Interpret("one too many"));
    EXPECT_EQ(Cons().GetPendingCommandCount(), 2048);
}

TEST_F(Scripts, ThatCallThemselvesEnd)
{
    const std::string output = RunScript("BSRC", "BSRC C:\\TEMP\\Test.tsc\nA 1");
    EXPECT_NE(output.find("? Too many scripts inside one another: C:\\TEMP\\Test.tsc|"), std::string::npos);
    EXPECT_TRUE(output.ends_with("> A 1|/")) << output;
}

TEST_F(Scripts, SurviveAHandleCheck)
{
    Cons().AddCommand("Check", [] {
        gData.ClassMgr->CheckHandles();
        return true;
    });
    EXPECT_EQ(RunScript("SRC", "Check\nA 1"), "> Check|[Minimized]|/> A 1|/");
}

TEST_F(Scripts, APauseEndsWithAnyOtherHold)
{
    Cons().ExecuteLine("HOld");
    Cons().Hold(ConsoleHold::Load);
    Cons().Release(ConsoleHold::Load);
    EXPECT_FALSE(Cons().IsHeld());
}

TEST_F(Scripts, StayUntilTheHoldOfTheirLastLineEnds)
{
    Cons().Interpret("A before");
    Cons().ExecuteLine("SRC " + Engine.Write("Hold.tsc", "Cmd\nHOld"));
    for (int frame = 0; frame < 3; ++frame)
        Engine.RunFrame();

    Cons().Interpret("B meanwhile");
    Cons().Release(ConsoleHold::Pause);
    // The script stays until its HOld is released, so "B meanwhile" joins its lines and runs
    // before "A before", which waits for the script's end. The frame between them prints nothing.
    EXPECT_EQ(RunAll(), "+ B meanwhile|//+ A before|/");
}

TEST_F(Scripts, RunOneFromMemoryAtOnce)
{
    Cons().AddCommand("Inner", [] { return gData.Cons->StartMemoryScript("B 1\nB 2"); });
    EXPECT_EQ(RunScript("BSRC", "Inner\nA 1"), "> Inner|> B 1|> B 2|/> A 1|/");
}
