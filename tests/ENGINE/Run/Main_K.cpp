/*
 * Starts complete engines, runs frames by hand and checks the frame counter, the time step,
 * pausing and the order in which the managers get their turn. Most tests use TestEngine with a
 * fixed frame count, which makes each step predictable; the last one turns that off and supplies
 * its own clock. Managers are replaced through their gData slots, and the replacements must be
 * gone before the engine ends. Splitting the command line needs no engine, just a Globals.
 */
#include "Run/Main_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "Kernel/Manipulator_K.h"
#include "Rendering/Renderer_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/NetManager_K.h"
#include "Services/SoundManager_K.h"
#include "TestLoading.h"
#include "Writer/Places.h"

#include <gtest/gtest.h>
#include <utility>

TEST(Engine, StartsAndEndsAgainAndAgain)
{
    // The engine is destroyed at the end of each round. A count of 3 in every round proves that
    // the counter starts from zero again.
    for (int i = 0; i < 20; ++i) {
        TestEngine engine;
        engine.RunFrames(3);
        EXPECT_EQ(gData.FrameCounter, 3u);
    }
}

/// Whoever quits while a level loads must not see a crash or a leak.
TEST(Engine, EndsInTheMiddleOfALoad)
{
    writer::BigFile file;
    for (const char* const name : { "DB:>ONE.TXT", "DB:>TWO.TXT", "DB:>THREE.TXT" })
        writer::AddText(file, name, std::string(3000, 'x'));
    platform::MakeFolder("C:\\TEMP");
    ASSERT_TRUE(writer::SaveFile(platform::RealPath("C:\\TEMP\\TEST.DPC"), file.Build()));
    ASSERT_TRUE(writer::SaveFile(platform::RealPath("C:\\TEMP\\TEST.DPC.STR"), file.BuildIndexed()));

    // Ten engines for each command, ended after 0 to 9 frames, so that the shutdown meets the load
    // at different stages. The destructor of TestEngine at the end of the round is what is being
    // tested, which is why no check follows the frames.
    for (const char* const line : { "OpenBF TEST", "OpenBFS TEST" })
        for (int frames = 0; frames < 10; ++frames) {
            TestEngine engine;
            gData.ClassMgr->IsBigFileRead = true;
            gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";
            ASSERT_TRUE(engine.Execute(line));
            // Adds a handle check while the load is still going on.
            gData.Cons->InterpretLine("CheckHandles");
            for (int i = 0; i < frames; ++i) {
                engine.RunFrames(1);
                // Lets real time pass between frames, so the load can get further from one to the
                // next.
                platform::SleepMilliseconds(1);
            }
        }
}

TEST(Engine, ReportsWhatEachManagerTook)
{
    TestEngine engine;
    // The match stops at the bracket, so the figures behind it may vary; 0B in front of it must
    // hold.
    EXPECT_TRUE(engine.Printed(">? 0B Missing Memory After ClassManager_K Manager ("));
    EXPECT_TRUE(engine.Printed(">? 0B Missing Memory After XRamManager_K Manager ("));
}

TEST(FrameClock, StepsStayWithinTheirLimits)
{
    // A frame count of n asks for n / 60 seconds. 2 gives 1/30 as it is, 10 would give 1/6 and is
    // cut to 1/15, and 0.05 would give 1/1200 and is raised to 1/600.
    struct Case {
        const char* line;
        float       step;
    };
    const Case cases[] = {
        { "SetFrame 2", 2.0f / 60 },
        { "SetFrame 10", 1.0f / 15 },  // as after a long stall
        { "SetFrame 0.05", 1.0f / 600 },
    };
    TestEngine engine;
    for (const Case& c : cases) {
        engine.Execute(c.line);
        engine.RunFrames(1);
        EXPECT_FLOAT_EQ(gData.FrameStep, c.step) << c.line;
    }
}

TEST(FrameClock, TheFrameAfterAHandleCheckDoesNotPayForIt)
{
    TestEngine engine;
    engine.Execute("CheckHandles");
    engine.RunFrames(1);
    // The frame after the check steps by two sixtieths, however long the check took, and the next
    // one is back at a single sixtieth.
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 30);
    engine.RunFrames(1);
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 60);
}

TEST(FrameClock, ALimitedFrameRateSkipsFrames)
{
    TestEngine engine;
    engine.Execute("SetBlockFrame 1000");
    const uint32_t before = gData.FrameCounter;
    engine.RunFrames(5);
    // FrameCounter counts the frames carried out, not the calls: with a period this long all five
    // are skipped.
    EXPECT_EQ(gData.FrameCounter, before);
    engine.Execute("SetBlockFrame");
    engine.RunFrames(5);
    EXPECT_EQ(gData.FrameCounter, before + 5);
}

TEST(Pause, EndsWithATimeStep)
{
    TestEngine engine;
    // The result tells whether the game was paused already. Pauses are not counted, so a single
    // K_EndPause ends both.
    EXPECT_FALSE(K_BeginPause());
    EXPECT_TRUE(K_BeginPause());  // somebody paused before

    K_EndPause();
    // K_EndPause does not lift the pause itself; the next frame does, and it steps by 1/30.
    EXPECT_TRUE(gData.ManipulatorMgr->Paused);
    engine.RunFrames(1);
    EXPECT_FALSE(gData.ManipulatorMgr->Paused);
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 30);
}

TEST(CommandLine, SplitsIntoArguments)
{
    struct Case {
        std::string              text;
        std::vector<std::string> arguments;
    };
    // The rows cover quotes that keep blanks together, the limit of eight arguments, a word of 300
    // letters that is dropped whole, a quote that runs to the end of the text, and a lone quote
    // that yields nothing.
    const Case cases[] = {
        { R"(a "b c"  d)", { "a", "b c", "d" } },
        { "1 2 3 4 5 6 7 8 9 10", { "1", "2", "3", "4", "5", "6", "7", "8" } },
        { std::string(300, 'x') + " y", { "y" } },
        { "a \"never closed", { "a", "never closed" } },
        { "a \"", { "a" } },
        { "", {} },
    };
    for (const Case& c : cases) {
        Globals globals;
        globals.K_ParseCommandLine(c.text);
        std::vector<std::string> found;
        for (const std::string& argument : globals.Arguments) {
            // Unused places in Arguments are empty strings and are passed over, so the comparison
            // covers order and content but not the place.
            if (!argument.empty())
                found.push_back(argument);
        }
        EXPECT_EQ(found, c.arguments) << c.text;
    }
}

namespace {

/// Stands in for one of the engine's managers while it lives.
template <class Manager, class Base>
struct StandIn : Manager {
    explicit StandIn(Base*& slot) : Slot(slot), Real(std::exchange(slot, this)) {}
    ~StandIn() override { Slot = Real; }
    Base*& Slot;
    Base*  Real;
};

}  // namespace

TEST(Frame, ReadsThenThinksThenMovesThenShows)
{
    // Static because the local classes below cannot use an automatic variable of the function
    // around them.
    static std::string steps;
    struct Input : InputPlatForm_K {
        void UpdateInput(float) override { steps += "input "; }
    };
    struct Agents : ABC_ScriptManager {
        void Update(float) override { steps += "agents "; }
    };
    struct Mover : Manipulator_K {
        void Update(float) override { steps += "move "; }
    };
    struct Sound : SoundManager_K {
        void Update(float) override { steps += "sound "; }
    };
    struct Screen : Renderer_K {
        void BeginRender() override { steps += "begin "; }
        void Draw(float) override { steps += "draw "; }
        void EndRender(float) override { steps += "end"; }
    };
    TestEngine                               engine;
    const StandIn<Input, InputPlatForm_K>    input(gData.InputMgr);
    const StandIn<Agents, ABC_ScriptManager> agents(gData.ScriptMgr);
    const StandIn<Sound, SoundManager_K>     sound(gData.SoundMgr);
    const StandIn<Screen, Renderer_K>        screen(gData.MainRdr);
    Mover                                    mover;
    mover.Init();
    mover.SetGroup(UpdateGroup::Movers);
    mover.Activate();

    steps.clear();
    engine.RunFrames(1);
    EXPECT_EQ(steps, "begin input agents move sound draw end");
}

TEST(FrameClock, MeasuresItsSteps)
{
    // A clock that moves just when the test adds to Now.
    struct Watch : NetManager_Virtual_K {
        double SampleClock() override { return Now; }
        double Now = 0;
    };
    // The step is the time passed times the factor, then limited: 0.01 * 3 = 0.03, and 5 seconds
    // are cut to 1/15. With no time passed the lower limit applies, 1/600 normally and 0.002 with
    // the Hz50 flag.
    const struct {
        double Passed;
        float  Factor;
        bool   Is50Hz;
        float  Step;
    } cases[] = { { 0.01, 1, false, 0.01f },
                  { 0.01, 3, false, 0.03f },
                  { 5, 1, false, 1.0f / 15 },
                  { 0, 1, false, 1.0f / 600 },
                  { 0, 1, true, 0.002f } };

    TestEngine                                                    engine;
    StandIn<Watch, std::remove_pointer_t<decltype(gData.NetMgr)>> watch(gData.NetMgr);
    // Zero ends the fixed count, so steps are measured with the clock. The frame after it takes
    // the first reading, and its own step is not checked.
    gData.SetFixedFrame(0);
    engine.RunFrames(1);
    for (const auto& c : cases) {
        gData.TimeFactor = c.Factor;
        gData.GameFlag.Put(GameFlagBit::Hz50, c.Is50Hz);
        watch.Now += c.Passed;
        engine.RunFrames(1);
        EXPECT_FLOAT_EQ(gData.FrameStep, c.Step);
    }
}
