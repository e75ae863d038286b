// A running creature against a bare walking mover of the engine, on the same hilly ground; and a thousand against 250.
// Only the movers are timed, with all their detail switched on: what they want, and their step through the world.

#include "Agents/LodAgent_K.h"
#include "Bench.h"
#include "Games/Game_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/World_K.h"
#include "game/Pilot/Pilot.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cstdio>
#include <ranges>

namespace {

constexpr int   Many     = 1000;
constexpr float HalfSize = 30;
constexpr float Speed    = 1.4f;

// Hills between -0.3 and 0.3, nowhere steeper than 0.3 * 0.4 = 0.12; the downward speed in
// WalkMover relies on such gentle slopes.
float GetHeight(float x, float z)
{
    return 0.3f * (std::sin(x * 0.4f) * std::sin(z * 0.4f));
}

struct Runner {
    LodMove_K* Mover;
    Vec3f      Direction;
};

/// Gives so many more of the course's bodies an agent that only the benchmark runs.
std::vector<Runner> MakeRunners(Pilot& pilot, const std::string& agentClass)
{
    Game_K&             game = *pilot.GetMover().GetOwner()->GetGame().Get();
    std::vector<Runner> runners;
    for (int i = 0; i < Many; ++i) {
        // The names must be those main gave the bodies: the class, then a number from 0 to 999.
        Node_K& node = *pilot.Find(agentClass + std::to_string(i));
        node.Flags.Clear(NodeFlag::NoAgent);
        game.MakeAgentForNode(node, K_NameCrc(agentClass));
        auto& agent = dynamic_cast<LodAgent_K&>(*node.AgentHdl.Get());
        agent.OnRegisterInGame(&game);
        // Keeps the agent out of the pilot's own frames, which would otherwise move it a second
        // time, outside the timing.
        agent.AgentFlags.Set(AgentFlag::StaysInactive);
        agent.Deactivate();
        // The direction depends on the index alone, so creature 5 and walker 5 head the same way.
        const Vec2f way = K_SinCos(static_cast<float>(i));
        runners.push_back({ static_cast<LodMove_K*>(agent.GetMover().Get()), { way.x, 0, way.y } });
    }
    return runners;
}

// Takes only runners made for Creatures_G, since the cast isn't checked. The flag is set after
// Update, so that Step finds it whatever Update chose.
void RunCreature(const Runner& runner, float dt)
{
    auto& mover = static_cast<CreaturesMove_G&>(*runner.Mover);
    mover.SetMoveVector(runner.Direction);
    mover.Update(dt);
    mover.SetFlag(MoverFlag::FloorAndWater);  // as near the camera
}

void WalkMover(const Runner& runner, float)
{
    runner.Mover->SetFlag(MoverFlag::StepsDown);
    // Set anew each frame. The downward part holds the mover to the ground: at 1.4 along a slope
    // of 0.12 the ground falls by 0.17 a second, well below 0.5.
    runner.Mover->GetVelocity() = runner.Direction * Speed - K_UpAxis * 0.5f;
}

/// Milliseconds for one frame of them.
double TimeFrame(std::span<const Runner> runners, void (*steer)(const Runner&, float), float dt)
{
    // Needs at least one runner, and all of them in the same world.
    World_K&     world = *runners[0].Mover->GetNode()->GetWorld();
    const double start = platform::ApplicationTime();
    for (const Runner& runner : runners)
        steer(runner, dt);
    // Starts when everybody has been steered; both passes count towards the time.
    for (const Runner& runner : runners)
        runner.Mover->Step(world, dt);
    return (platform::ApplicationTime() - start) * 1000;
}

}  // namespace

int main()
{
    Course course;
    course.Build(Shape().Use("GRASS").Ground(HalfSize, 60, GetHeight, [](float, float) { return Vec4f{}; }));
    course.AddProp("BODY", Shape().Use("STONE").Ball({ 0, 0.1f, 0 }, { 0.08f, 0.08f, 0.08f }, 4),
                   { .Spheres = { { "DURL", { 0, 0.1f, 0, 0.08f } }, { "COLLECT", { 0, 0.1f, 0, 0.12f } } }, .CastsShadow = false });
    std::mt19937                          dice(1);
    // Places lie within 24 of the middle, which leaves 6 units to run before the ground ends.
    std::uniform_real_distribution<float> across(6 - HalfSize, HalfSize - 6);
    for (const std::string agentClass : { "Creatures_G", "LodAgent_K" })
        for (int i = 0; i < Many; ++i) {
            const float x = across(dice), z = across(dice);
            course.Put("BODY", { x, GetHeight(x, z) + 0.01f, z }).Named(agentClass + std::to_string(i))->Flags |=
                FlagSet(NodeFlag::NoAgent).ToWord();
        }
    Pilot                     pilot(course);
    const std::vector<Runner> creatures = MakeRunners(pilot, "Creatures_G"), walkers = MakeRunners(pilot, "LodAgent_K");

    constexpr int settled = 40, frames = 160;
    double        walking = 1e9, many = 1e9, few = 1e9;
    for (int frame = 0; frame < frames; ++frame) {  // in turns, so that all meet the same disturbances
        // Up to frame 39 each time replaces the one before; from 40 on the smallest stays. What
        // the bodies cost while they first drop and speed up is thus forgotten, but for the last
        // such value.
        const auto keepBest = [&](double& best, double time) { best = frame < settled ? best : std::min(best, time); };
        // Even frames move all thousand, odd ones the first 250, which therefore run in every
        // frame and the rest in every other.
        if (frame % 2 == 0)
            keepBest(many, TimeFrame(creatures, RunCreature, pilot.GetStep()));
        else
            keepBest(few, TimeFrame(std::span(creatures).first(Many / 4), RunCreature, pilot.GetStep()));
        keepBest(walking, TimeFrame(walkers, WalkMover, pilot.GetStep()));
        // Outside the timed part: the rest of the game goes on without entering the result.
        pilot.RunFrame();
    }

    const auto running = std::ranges::count_if(
        creatures, [](const Runner& runner) { return static_cast<CreaturesMove_G*>(runner.Mover)->GetState() == State::Run; });
    const auto landed = std::ranges::count_if(walkers, [](const Runner& runner) { return runner.Mover->HasFlag(MoverFlag::Landed); });
    std::fprintf(Results, "%d creatures, %d of them running: %.2f ms a frame\n", Many, static_cast<int>(running), many);
    std::fprintf(Results, "%d movers, %d of them on the ground: %.2f ms a frame\n", Many, static_cast<int>(landed), walking);
    std::fprintf(Results, "a creature costs %.2f movers (at most 3)\n", many / walking);
    std::fprintf(Results, "four times as many creatures: %.2f times as long (at most 5)\n", many / few);
    // More than 900 creatures must be running at the end, as idle ones would be cheap and flatter
    // both ratios. The count of landed walkers is only printed. With 6 ms for many, 2.5 for
    // walking and 1.4 for few, the ratios are 2.4 and 4.3, and it passes.
    return running > Many * 9 / 10 && many / walking <= 3 && many / few <= 5 ? 0 : 1;
}
