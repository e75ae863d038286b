#pragma once

#include "Agents/ABC_ScriptManager.h"
#include "Agents/Throwable_K.h"
#include "Flow/Program_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Levels/Yard/Hill.h"
#include "Levels/Yard/Yard.h"
#include "Levels/Yard/YardPlan.h"
#include "Movers/ObjectThrow_K.h"
#include "Scene/World_K.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <functional>

/// Somebody who starts the sample game in a small window and stays for some seconds.
class Visitor : public Program_G {
public:
    Visitor()
    {
        const std::filesystem::path data = platform::TempFolder() + "/data";
        std::filesystem::remove_all(data);  // of the last visitor
        std::filesystem::create_directories(data.parent_path());
        std::filesystem::copy(SAMPLE_SCRIPTS, data, std::filesystem::copy_options::recursive);
        std::filesystem::current_path(data);
        std::filesystem::rename("User.tsc", "Start.tsc");
        std::ofstream("User.tsc") << "SetFrame 1\nInitRandomSeed 1\nSouRCe Start.tsc\n";  // every visit is the same
        std::ofstream("POND.TSC") << "// without the scene that it opens with\n";
        std::ofstream("Settings.txt") << "[Brindlemoor]\nVideoResolution = 320x240\n";
        EXPECT_TRUE(WriteYard(data.string()) && WriteHill(data.string()));
    }
    ~Visitor() override { std::filesystem::current_path("/"); }

    void WatchOpening() const
    {
        std::filesystem::copy_file(SAMPLE_SCRIPTS "/POND.TSC", "POND.TSC", std::filesystem::copy_options::overwrite_existing);
    }
    /// What is done at a time of the game, and what is looked at. The visit ends with the last one.
    void At(float seconds, std::function<void()> action) { Plan.emplace_back(seconds, std::move(action)); }
    /// Nothing that happens from the first picture on may be an error.
    void Run(const char* commandLine = "")
    {
        size_t errors = 0;
        Plan.insert(Plan.begin(), { 0, [&] { errors = gData.Cons->GetErrors().size(); } });
        At(Plan.back().first, [&] {
            for (size_t i = errors; i < gData.Cons->GetErrors().size(); ++i)
                ADD_FAILURE() << gData.Cons->GetErrors()[i];
        });
        EXPECT_EQ(WinMain(*this, commandLine), 0);
        EXPECT_EQ(Done, Plan.size());
    }

    Node_K* Find(const char* name) const
    {
        const Game_K* const game = gData.GameMgr->GetGame(0);
        return game ? game->GetWorld()->FindNodeByName(K_NameCrc(name)).Get() : nullptr;
    }
    ObjectThrow_K& GetMover(const char* name) const
    {
        return dynamic_cast<ObjectThrow_K&>(*dynamic_cast<Throwable_K&>(*Find(name)->AgentHdl.GetObject()).GetMover().Get());
    }
    /// As a character does it that carries the thing.
    void Throw(const char* name, const Vec3f& velocity) const
    {
        constexpr int thrown = 65;
        auto&         agent  = dynamic_cast<Throwable_K&>(*Find(name)->AgentHdl.GetObject());
        ThrowParams   params = agent.GetThrowParams();
        params.Velocity      = velocity;
        agent.Activate();  // it may sleep, far from the camera
        GetMover(name).TakeThrowParams(params);
        gData.ScriptMgr->SendMessage(thrown, agent);
        agent.RetriggerEvent(EventCheckThrown);
    }

    bool PumpMessages() override
    {
        constexpr int       longest = 6000;
        const Game_K* const game    = gData.GameMgr->GetGame(0);
        Seconds += game && game->IsOnScreen() ? 1 / 60.0f : 0;
        while (Done < Plan.size() && Plan[Done].first <= Seconds)
            Plan[Done++].second();
        if (Done == Plan.size() || ++Frames > longest)
            gData.MustQuit = true;
        return Program_G::PumpMessages();
    }

private:
    std::vector<std::pair<float, std::function<void()>>> Plan;
    size_t                                               Done    = 0;
    int                                                  Frames  = 0;
    float                                                Seconds = 0;
};
