#include "Hill.h"
#include "Yard.h"

#include "Agents/Game_K.h"
#include "Agents/GameManager_K.h"
#include "Agents/ObjectThrow_K.h"
#include "Agents/RtcAgent_K.h"
#include "Agents/Throwable_K.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Globals_K.h"
#include "Kernel/ScriptInputManager_K.h"
#include "Kernel/SoundManager_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "LIBPC_Common/WinMain.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"
#include "YardPlan.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>

namespace {

/// Somebody who starts the sample game in a small window and stays for some seconds.
class Visitor : public WinProgram_K {
public:
    Visitor()
    {
        const std::filesystem::path data = platform::TempFolder() + "/data";
        std::filesystem::remove_all(data);  // of the last visitor
        std::filesystem::create_directories(data.parent_path());
        std::filesystem::copy(SAMPLE_SCRIPTS, data, std::filesystem::copy_options::recursive);
        std::filesystem::current_path(data);
        std::ofstream("YARD.TSC", std::ios::app) << "SetFrame 1\n";
        std::ofstream("Settings.txt") << "[Brindlemoor]\nVideoResolution = 320x240\n";
        EXPECT_TRUE(WriteYard(data.string()) && WriteHill(data.string()));
    }
    ~Visitor() override { std::filesystem::current_path("/"); }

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
        auto& agent = dynamic_cast<Throwable_K&>(*Find(name)->AgentHdl.GetObject());
        ThrowParams params = agent.GetThrowParams();
        params.Velocity    = velocity;
        agent.Activate();  // it may sleep, far from the camera
        GetMover(name).TakeThrowParams(params);
        gData.ScriptMgr->SendMessage(thrown, agent);
        agent.RetriggerEvent(EventCheckThrown);
    }

    void SetProductInfo() override { WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor"); }
    void StartGame() override
    {
        gData.ScriptInputMgr = new ScriptInputManager_K;
        gData.ScriptMgr      = new ScriptManager_G;
    }
    bool PumpMessages() override
    {
        constexpr int longest = 6000;
        const Game_K* const game = gData.GameMgr->GetGame(0);
        Seconds += game && game->IsOnScreen() ? 1 / 60.0f : 0;
        while (Done < Plan.size() && Plan[Done].first <= Seconds)
            Plan[Done++].second();
        if (Done == Plan.size() || ++Frames > longest)
            gData.MustQuit = true;
        return WinProgram_K::PumpMessages();
    }

private:
    std::vector<std::pair<float, std::function<void()>>> Plan;
    size_t Done    = 0;
    int    Frames  = 0;
    float  Seconds = 0;
};

/// What is seen, in parts of the picture from 0 to 1.
class Sight {
public:
    Sight() { EXPECT_TRUE(gData.MainRdr->ReadBackBuffer(Picture)); }

    Vec3f MeanOf(float left, float top, float right, float bottom) const
    {
        Vec3f sum;
        int   count = 0;
        for (int y = static_cast<int>(top * static_cast<float>(Picture.Height)); y < static_cast<int>(bottom * static_cast<float>(Picture.Height)); ++y)
            for (int x = static_cast<int>(left * static_cast<float>(Picture.Width)); x < static_cast<int>(right * static_cast<float>(Picture.Width)); ++x, ++count) {
                const auto* const pixel = reinterpret_cast<const uint8_t*>(Picture.Pixels.Data()) + (static_cast<size_t>(y) * Picture.Width + x) * 4;
                sum += Vec3f{ static_cast<float>(pixel[2]), static_cast<float>(pixel[1]), static_cast<float>(pixel[0]) };
            }
        return sum / static_cast<float>(std::max(count, 1));
    }

private:
    Renderer_K::Picture Picture;
};

} // namespace

TEST(Yard, IsAPlaceToBe)
{
    Visitor visitor;
    visitor.At(0.5f, [&] {
        const Sight sight;
        const Vec3f ground = sight.MeanOf(0, 0.8f, 0.4f, 1), sky = sight.MeanOf(0.75f, 0, 0.85f, 0.05f);
        EXPECT_GT(ground.y, ground.x * 1.1f);
        EXPECT_GT(ground.y, ground.z * 1.5f);
        EXPECT_GT(sky.z, sky.x);
        for (int row = 0; row < 6; ++row)
            for (int column = 0; column < 8; ++column) {
                const float x = static_cast<float>(column) / 8, y = static_cast<float>(row) / 6;
                const Vec3f color = sight.MeanOf(x, y, x + 0.125f, y + 1 / 6.0f);
                EXPECT_GT(color.x + color.y + color.z, 60) << "dark at " << x << ", " << y;
            }
    });
    Vec3f raft;
    visitor.At(0.5f, [&] { raft = visitor.Find("Raft")->GetWorldPosition(); });
    visitor.At(3, [&] {
        EXPECT_GT(Vec3f::Distance(visitor.Find("Raft")->GetWorldPosition(), raft), 0.1f);
        EXPECT_TRUE(gData.SoundMgr->IsMusicPlaying());
        EXPECT_NE(visitor.Find("HillBench"), nullptr);  // came by itself meanwhile
    });
    visitor.Run();
}

TEST(Yard, ThingsFlyAndOpenTheGate)
{
    Visitor visitor;
    visitor.At(0.5f, [&] {
        visitor.Throw("Crate3", { 0.5f, 2, -2 });
        visitor.Throw("Barrel3", { -2.2f, 2.2f, -0.9f });
        EXPECT_NEAR(visitor.Find("GateLeft")->LocalRot.RotateVec3({ 1, 0, 0 }).x, 1, 0.001f);
    });
    visitor.At(0.7f, [&] { EXPECT_TRUE(visitor.GetMover("Crate3").IsThrown()); });
    visitor.At(4, [&] {
        const ObjectThrow_K& crate = visitor.GetMover("Crate3");
        EXPECT_FALSE(crate.IsThrown());
        const Vec3f place = crate.GetPosition();
        EXPECT_LT(place.z, -0.3f);  // it stood at 0.65
        EXPECT_NEAR(place.y, GroundHeight(place.x, place.z), 0.02f);

        EXPECT_FALSE(visitor.GetMover("Barrel3").IsThrown());
        EXPECT_LT(visitor.Find("GateLeft")->LocalRot.RotateVec3({ 1, 0, 0 }).x, 0.1f);
    });
    visitor.Run();
}

TEST(Yard, TheHillComesAndGoes)
{
    Visitor visitor;
    const auto lookOnFrom = [](const Vec3f& place) {
        gData.GameMgr->GetGame(0)->DeactivateViewportCamera(0);
        gData.MainRdr->GetViewport(0).Camera->SetWorldPosition(place);
    };
    visitor.At(2, [&] {
        EXPECT_NE(visitor.Find("HillBench"), nullptr);
        lookOnFrom({ 0, 1, 2 });
    });
    visitor.At(2.5f, [&] {
        EXPECT_NE(visitor.Find("HillBench"), nullptr) << "just behind the border";
        lookOnFrom({ 0, 1, 5 });
    });
    visitor.At(3, [&] {
        EXPECT_EQ(visitor.Find("HillBench"), nullptr);
        lookOnFrom({ 0, 1, 0 });
    });
    visitor.At(5, [&] { EXPECT_NE(visitor.Find("HillBench"), nullptr); });
    visitor.Run();
}

TEST(Yard, GoesOnWithoutAPicture)
{
    Visitor visitor;
    Vec3f   raft;
    visitor.At(0.5f, [&] { raft = visitor.Find("Raft")->GetWorldPosition(); });
    visitor.At(1.5f, [&] { EXPECT_GT(Vec3f::Distance(visitor.Find("Raft")->GetWorldPosition(), raft), 0.01f); });
    visitor.Run("-I");
}

TEST(Yard, PlaysTheSceneByThePond)
{
    Visitor visitor;
    Game_K* game = nullptr;
    Node_K* playersCamera = nullptr;
    const auto camera = [] { return gData.MainRdr->GetViewport(0).Camera.Get(); };
    const auto hero   = [&] { return game->GetRtcAgent(0)->GetEntryNode(0); };
    visitor.At(0.5f, [&] {
        game          = gData.GameMgr->GetGame(0);
        playersCamera = camera();
        gData.Cons->InterpretLine("SouRCe POND.TSC");
    });
    visitor.At(3, [&] {
        ASSERT_TRUE(game->IsRtcPlaying(0));
        EXPECT_NE(camera(), playersCamera);
        EXPECT_TRUE(hero()->Flags.Has(NodeFlag::Drawn));
        EXPECT_NEAR(hero()->GetWorldPosition().y, GroundHeight(PondSeat.x, PondSeat.y), 0.001f);

        const Sight sight;
        for (const float y : { 0.02f, 0.95f }) {
            const Vec3f band = sight.MeanOf(0, y, 1, y + 0.03f);
            EXPECT_LT(band.x + band.y + band.z, 3);
        }
    });
    visitor.At(9.5f, [&] {
        EXPECT_TRUE(hero()->Flags.Has(NodeFlag::Drawn));
        EXPECT_NEAR(hero()->GetWorldPosition().y, GroundHeight(PondStone.x, PondStone.y) + PondStoneHeight, 0.001f);
    });
    visitor.At(12, [&] {
        EXPECT_TRUE(game->IsNoRtcPlaying());
        EXPECT_EQ(camera(), playersCamera);
        const Vec3f top = Sight().MeanOf(0, 0.02f, 1, 0.05f);
        EXPECT_GT(top.x + top.y + top.z, 100) << "the bands are gone";
    });
    visitor.Run();
}
