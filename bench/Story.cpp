// The whole story, played by the pilot: what the frames of each level cost outside the drawing, against a frame at 60 Hz.
// Before it, the same for a course into which a sub-level streams.
// `bench_Story HOURS` plays it round and round for so much game time, to show whether anything grows.

#include "Base/Heap_K.h"
#include "Bench.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Pieces/Enemies.h"
#include "Pieces/Ground.h"
#include "Pieces/Pickups.h"
#include "Progress/LevelData_G.h"
#include "Run/Main_K.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/SubLevels.h"
#include "game/Playthrough/Walkthrough.h"
#include "platform/HeldClock.h"

#include <csignal>
#include <cstdio>
#include <ctime>
#include <map>
#include <numeric>
#include <unistd.h>

namespace {

constexpr int    FramesPerSecond = 60;
constexpr double Frame = 1.0 / FramesPerSecond, SamplePeriod = 500e-6;  // looking five times as often costs a fifth of the pace

volatile std::sig_atomic_t Samples;

/// Looks at the frame's step at short intervals. A thread that waits for a core isn't looked at, so other programs don't count.
void StartSampling()
{
    std::signal(SIGPROF, [](int) {
        if (!std::strstr(gStepMarker, "Rdr") && !std::strstr(gStepMarker, "Render") && !std::strstr(gStepMarker, "End"))
            Samples = Samples + 1;
    });
    sigevent event{};
    event.sigev_notify   = SIGEV_THREAD_ID;
    event.sigev_signo    = SIGPROF;
    event._sigev_un._tid = gettid();

    timer_t            timer;
    constexpr timespec period{ 0, static_cast<long>(SamplePeriod * 1e9) };
    const itimerspec   always{ period, period };
    timer_create(CLOCK_MONOTONIC, &event, &timer);
    timer_settime(timer, 0, &always, nullptr);
}

class TimedPilot : public Pilot {
public:
    using Pilot::Pilot;

    std::map<std::string, std::vector<double>> Costs;  ///< of each frame of a level that has begun, in frames
    bool CountsBusyConsole = false;                    ///< else a line that waits there means that the level isn't played yet, or no longer

private:
    void BeforeFrame() override
    {
        platform::ReleaseClock();  // what shares its work among frames goes by the real one
        const bool isPlaying = HasHero() && (CountsBusyConsole || gData.Cons->GetPendingCommandCount() == 0);
        if (isPlaying && WasPlaying)
            Costs[ScriptMgr().CurrentLevel->Code].push_back(Samples * SamplePeriod / Frame);
        WasPlaying = isPlaying;
        Samples    = 0;
    }

    bool WasPlaying = false;
};

double GetMean(std::span<const double> costs)
{
    return std::reduce(costs.begin(), costs.end()) / static_cast<double>(costs.size());
}

bool ReportLevel(const std::string& level, std::span<const double> costs)
{
    double busiest = 0;
    for (size_t first = 0; first + FramesPerSecond <= costs.size(); first += FramesPerSecond)
        busiest = std::max(busiest, GetMean(costs.subspan(first, FramesPerSecond)));
    const double longest = std::ranges::max(costs);
    std::fprintf(Results, "  %-6s %.3f of a frame; in its busiest second %.3f (at most 0.1); the longest %.2f (at most 0.5)\n",
                 level.c_str(), GetMean(costs), busiest, longest);
    return busiest <= 0.1 && longest <= 0.5;
}

/// A part with as many things as a whole level has comes and goes, and the handles are checked.
bool PlayStreamedCourse()
{
    constexpr int partId = 1, rows = 10, rounds = 5;

    Course course;
    Level  part("PART");
    PutLawn(course, 2 * rows);
    for (float x = 0; x < rows; ++x) {
        PutBeetle(part, { x, 0, 3 });
        for (float z = 4; z < 4 + rows; z += 2) {
            PutStar(part, { x, 0, z });
            PutCrate(part, { x, 0, z + 1 });
        }
    }
    course.AddSubLevel(part, partId);

    TimedPilot pilot(course);
    pilot.CountsBusyConsole = true;
    for (int round = 0; round < rounds; ++round) {
        LoadSubLevel(pilot, partId);
        pilot.Wait(1);
        RemoveSubLevel(pilot, partId);
        pilot.Command("AsynchCheckHandles");
        pilot.Wait(1);
    }
    std::fprintf(Results, "While a sub-level streams in and out:\n");
    return ReportLevel("COURSE", pilot.Costs["COURSE"]);
}

double GetProcessorTime()
{
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

bool PlayRound(TimedPilot& pilot)
{
    const double gameStart = pilot.GetTime(), start = GetProcessorTime();
    pilot.Costs.clear();
    PlayStory(pilot);
    const double played = pilot.GetTime() - gameStart, pace = played / (GetProcessorTime() - start);

    pilot.Command("CheckHandles");
    std::fprintf(Results, "%.0f s played, %.0f times as fast as a person (at least 30); then %d objects and %u bytes\n", played, pace,
                 gData.ClassMgr->GetHandleCount(), s_GetAllocated());
    bool isFastEnough = pace >= 30;
    for (const auto& [level, costs] : pilot.Costs)
        isFastEnough &= ReportLevel(level, costs);
    std::fflush(stdout);
    return isFastEnough;
}

}  // namespace

int main(int count, char** words)
{
    const float seconds = count > 1 ? 3600 * std::strtof(words[1], nullptr) : 0;
    StartSampling();

    bool       isFastEnough = PlayStreamedCourse();
    TimedPilot pilot(AtTheTitle);
    do
        isFastEnough &= PlayRound(pilot);
    while (pilot.GetTime() < seconds);
    return isFastEnough ? 0 : 1;
}
