// Five hundred pick-ups and breakables that the hero isn't near, against ten creatures that run in front of him.
// Each is what it adds to whole frames of the real program, on a device that draws nothing.

#include "Pieces/Pickups.h"
#include "Bench.h"

#include "Creatures/Player_G.h"
#include "Games/Game_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Ground.h"
#include "game/Pilot/Pilot.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr int   ThingCount = 500, RunnerCount = 10;
constexpr float Nearest = 4, Farthest = 25;

/// All around him, evenly over the ground.
void StrewThings(Course& course)
{
    constexpr float goldenAngle = 2.39996f;

    for (int i = 0; i < ThingCount; ++i) {
        const float away  = std::sqrt(std::lerp(Nearest * Nearest, Farthest * Farthest, static_cast<float>(i) / ThingCount));
        const Vec2f way   = K_SinCos(goldenAngle * static_cast<float>(i));
        const Vec3f place = Vec3f{ way.x, 0, way.y } * away;
        i % 2 == 0 ? PutStar(course, place) : PutCrate(course, place);
    }
}

/// They look like him.
std::vector<CreaturesMove_G*> StartRunners(Pilot& pilot, int count)
{
    std::vector<CreaturesMove_G*> runners;
    for (int i = 0; i < count; ++i) {
        const HandleTo<Agent_K> agent =
            pilot.GetHero().GetGame()->AddObject(K_NameCrc("P_PAKO"), K_NameCrc("Friends_G"), nullptr, NodeFlag::InQueries, {});
        CreaturesMove_G& mover = *dynamic_cast<Creatures_G&>(*agent.Get()).GetCreatureMover();
        const Vec3f      start{ 0.2f * static_cast<float>(i - count / 2), 0, 1.2f };
        mover.Teleport(start);
        runners.push_back(&mover);
    }
    return runners;
}

/// Microseconds of the quickest frame.
double Measure(bool withThings, int runnerCount)
{
    constexpr int settled = 30, frames = 120;

    Course course;
    PutLawn(course, 30);
    if (withThings)
        StrewThings(course);
    Pilot      pilot(course);
    const auto runners = StartRunners(pilot, runnerCount);

    double best = 1e9;
    for (int frame = 0; frame < frames; ++frame) {
        for (CreaturesMove_G* runner : runners)
            runner->SetMoveVector(K_ForwardAxis);
        const double start = platform::ApplicationTime();
        pilot.RunFrame();
        if (frame >= settled)
            best = std::min(best, (platform::ApplicationTime() - start) * 1e6);
    }
    for (const CreaturesMove_G* runner : runners)
        if (!runner->IsActive() || runner->GetState() != State::Run)
            pilot.GiveUp("keep the creatures running: one is in " + std::string(GetStateInfo(runner->GetState()).Name));
    return best;
}

}  // namespace

int main()
{
    double bare = 1e9, things = 1e9, runners = 1e9;
    for (int turn = 0; turn < 3; ++turn) {  // in turns, so that all meet the same disturbances
        bare    = std::min(bare, Measure(false, 0));
        things  = std::min(things, Measure(true, 0));
        runners = std::min(runners, Measure(false, RunnerCount));
    }
    const double ratio = (things - bare) / (runners - bare);
    std::fprintf(Results, "a frame: %.0f us; %d things add %.0f us, %d running creatures %.0f us\n", bare, ThingCount, things - bare,
                 RunnerCount, runners - bare);
    std::fprintf(Results, "the things cost %.2f times as much as the creatures (less than 1)\n", ratio);
    return ratio < 1 ? 0 : 1;
}
