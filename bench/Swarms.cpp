// A swarm of 200 against one of 50 that stands as densely, both in front of the hero.
// Each is what it adds to whole frames of the real program, on a device that draws nothing.

#include "Bench.h"
#include "Creatures/Groups/CreaturesGroupMove_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Creatures/Groups/GroupTriggerZone_G.h"
#include "Pieces/Flocks.h"
#include "Pieces/Ground.h"
#include "game/Pilot/Things.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr int   Few = 50, Many = 200;
constexpr float RoomOfOne = 0.04f;  // square units

/// Microseconds of the average frame: pairs come due in some frames and not in others.
double Measure(int count)
{
    constexpr int frames = 240;

    const float width = std::sqrt(RoomOfOne * static_cast<float>(std::max(count, 1)));
    Course      course;
    PutLawn(course);
    PutTicks(course, { 0, 0, 2 + width / 2 }, { width, 0.5f, width }, count).Named("Zone");
    Pilot pilot(course);
    pilot.Wait(1);

    const double start = platform::ApplicationTime();
    for (int frame = 0; frame < frames; ++frame)
        pilot.RunFrame();
    const double time = (platform::ApplicationTime() - start) * 1e6 / frames;

    const auto members = GetAgent<GroupTriggerZone_G>(pilot, "Zone").GetMembers();
    if (std::ranges::count_if(members, [](auto member) { return member->GetGroupMover()->IsActive(); }) != count)
        pilot.GiveUp("keep all of the swarm moving");
    return time;
}

}  // namespace

int main()
{
    double bare = 1e9, few = 1e9, many = 1e9;
    for (int turn = 0; turn < 3; ++turn) {  // in turns, so that all meet the same disturbances
        bare = std::min(bare, Measure(0));
        few  = std::min(few, Measure(Few));
        many = std::min(many, Measure(Many));
    }
    const double ratio = (many - bare) / (few - bare);
    std::fprintf(Results, "a frame: %.0f us; %d members add %.0f us, %d add %.0f us\n", bare, Few, few - bare, Many, many - bare);
    std::fprintf(Results, "four times as many cost %.1f times as much (less than 16)\n", ratio);
    return ratio < 16 ? 0 : 1;
}
