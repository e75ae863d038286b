// How long the particles of a busy scene take, as a share of a frame of 1/60 s.

#include "Bench.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/Particles/Particles_K.h"
#include "Scene/Particles/SuperSpray_K.h"
#include "TestGame.h"

#include <chrono>
#include <cstdio>
#include <vector>

int main()
{
    constexpr int   sprays = 20, frames = 300;
    constexpr float step = 1 / 60.0f;
    TestGame        game;
    game.RegisterClass<Particles_K>("Particles_K", "Object_K");
    game.RegisterClass<ParticlesData_K>("ParticlesData_K", "ObjectData_K");
    std::vector<SuperSpray_K*> players;
    for (int i = 0; i < sprays; ++i) {
        auto& effect = *game.New<Particles_K>("Particles_K").Get();
        effect.Emitters.SetSize(1);
        const std::vector<std::byte> empty(200);
        ReadCursor_K                 cursor(empty);
        // Loading from zero bytes comes first, so that the values set below stand over whatever it
        // reads.
        effect.Emitters[0].Load(cursor);
        auto& values           = effect.Emitters[0].Values;
        values.Flags           = EmitterFlag::Loops;
        values.MaxParticles    = 1000;
        // A rate of 500 over a lifetime of 2 makes 1000, just what MaxParticles allows.
        values.Rate            = 500;
        values.Speed           = 1;
        values.Duration        = 5;
        values.Lifetime        = 2;
        values.WobbleAmplitude = 0.1f;
        values.WobblePeriod    = 1;
        // Adds copies of the first key at 0.2, 0.4, 0.6 and 0.8. They differ in nothing but their
        // time.
        for (float time = 0.2f; time < 1; time += 0.2f) {
            QuantVec4Key key = effect.Emitters[0].Factors[0];
            key.Time         = time;
            effect.Emitters[0].Factors.Add(key);
        }
        Node_K* const node = game.AddNode({ static_cast<float>(i), 0, 0 });
        node->Object       = &effect;
        auto* const data   = game.New<ParticlesData_K>("ParticlesData_K").Get();
        // Comes after the emitters are filled in, as it is set up from them.
        data->Setup(effect.Emitters, {});
        node->ObjectDatas = data;
        players.push_back(game.New<SuperSpray_K>("SuperSpray_K").Get());
        game.Roots.push_back(players.back()->GetHandle());
        players.back()->SetNode(node);
        players.back()->Reset();
    }
    // One frame is the shared manager's update, then that of each player. Warming up and measuring
    // both go through here, so they do the same work.
    const auto run = [&](int count) {
        for (int frame = 0; frame < count; ++frame) {
            gData.ParticlesMgr->Update(step);
            for (SuperSpray_K* const player : players)
                player->Update(step);
        }
    };
    // 150 frames are 2.5 s, longer than the lifetime of 2, so the clock starts when the first
    // particles have already reached their end.
    run(150);
    const auto start = std::chrono::steady_clock::now();
    run(frames);
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
    // The time of one frame over the length of a frame: 0.05 s for 300 frames is 0.17 ms each, or
    // 1 % of 16.7 ms. The number of particles is the upper limit, not a count.
    std::fprintf(Results, "%d particles take %.1f %% of a frame\n", sprays * 1000, 100 * time.count() / frames / static_cast<double>(step));
}
