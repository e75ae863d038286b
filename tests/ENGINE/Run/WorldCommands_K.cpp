/*
 * Plays through the life of a game by console lines: SetGame creates it for a world, ActivateGame
 * shows it, players and cut scenes are added, and RemoveGame ends it. The fixture supplies a world
 * and a library with one character, without which AddGamePlayer would have nothing to add. Players
 * and cut scene slots are numbered from 1 in the commands but from 0 in Game_K, while views count
 * from 0 in both.
 */
#include "Animation/Rtc_K.h"
#include "Base/ReadCursor_K.h"
#include "Run/CoreCommands_K.h"
#include "Scene/GameObj_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

#include <array>

namespace {

/// A world "TEST" that no game plays yet, and a character "TestAgent" in its library.
class WorldCommands : public testing::Test {
protected:
    WorldCommands()
    {
        K_RegisterWorldCommands();
        const HandleTo<Node_K> hero(World.NewResourceObject(K_NameCrc("Node_K"), K_NameCrc("TestAgent")));
        hero->Object = World.New<TestBall>("TestBall").Get();
        World.Roots.push_back(hero);

        GameObj_K& library = *World.New<GameObj_K>("GameObj_K").Get();
        World.Roots.push_back(library.GetHandle());
        // The library as it would be stored: the number of entries, then the name of each. Load
        // reads these bytes, and PostLoad1 must come after it.
        const std::array<uint32_t, 2> stored{ 1, K_NameCrc("TestAgent") };
        ReadCursor_K                  cursor(std::as_bytes(std::span(stored)));
        library.Load(cursor);
        library.PostLoad1();
        gData.SystemDatas->AddWorldLib(&library);
    }

    bool    Run(std::string_view line) { return World.Console.ExecuteLine(line, LineEcho::Silent); }
    Game_K* Game() { return gData.GameMgr->GetGame(0); }

    TestGame World;
};

}  // namespace

TEST_F(WorldCommands, RefuseWhatCantBe)
{
    const auto refuseAll = [this](std::initializer_list<const char*> lines) {
        for (const char* line : lines)
            EXPECT_FALSE(Run(line)) << line;
    };
    refuseAll({ "SetGame", "SetGame TEST", "SetGame TEST 5", "SetGame TEST 0", "SetGame TEST x", "SetGame nowhere 1", "ActivateGame TEST",
                "RemoveGame nowhere", "REsetGame 1", "SwitchCameraUser 0", "SetPersoCamera 0", "AddGamePlayer TEST 1 TestAgent",
                "PlayerGotoCoord 1 2 3" });
    // None of the refused lines may leave a half-made game behind.
    EXPECT_EQ(gData.GameMgr->GetGameCount(), 0);

    // From here on a game with two places is active, so the lines fail because of their own
    // arguments and not for want of a game.
    ASSERT_TRUE(Run("SetGame TEST 2;ActivateGame TEST"));
    refuseAll({ "SwitchCameraUser -1", "SwitchCameraUser 4", "SwitchCameraUser x", "SetPersoCamera -1", "SetPersoCamera 99999999999",
                "AddGamePlayer TEST 3 TestAgent", "AddGamePlayer TEST -1 TestAgent", "AddGamePlayer TEST 1", "ReMoveGamePlayer TEST -7",
                "ReMoveGamePlayer TEST", "DeactivateGamePlayer TEST 99999999999", "REsetGame 0", "REsetGame 3", "PlayerGotoCoord a b c",
                "PlayerGotoCoord 1 2 3 -1", "PlayerGotoCoord 1 2", "SwitchGameToMUlti TEST 9" });
}

TEST_F(WorldCommands, PlayAGame)
{
    // World names ignore case: "test" finds TEST.
    ASSERT_TRUE(Run("SetGame test 2"));
    EXPECT_EQ(Game()->GetPlayerSlotCount(), 2);
    EXPECT_TRUE(Run("ActivateGame TEST"));
    EXPECT_EQ(Game()->GetViewportCount(), 2);
    // The number of views changes while the game runs; its two player places are not tied to what
    // is shown.
    EXPECT_TRUE(Run("SwitchGameToMono TEST"));
    EXPECT_EQ(Game()->GetViewportCount(), 1);
    EXPECT_TRUE(Run("SGTMU TEST 2"));
    EXPECT_EQ(Game()->GetViewportCount(), 2);

    EXPECT_TRUE(Run("AddGamePlayer TEST 1 TestAgent"));
    ASSERT_EQ(Game()->CountPlayers(), 1);
    // Without a fourth number the player of the first view is moved.
    EXPECT_TRUE(Run("PlayerGotoCoord 10 20 30"));
    Vec3f position;
    ASSERT_TRUE(Game()->GetPlayerPosition(position, 0));
    EXPECT_EQ(position.x, 10);
    EXPECT_EQ(position.z, 30);
    // The last number picks the second view, which has no player. The line still counts as done,
    // but the player in the first view must stay where he is.
    EXPECT_TRUE(Run("PlayerGotoCoord 1 2 3 1"));
    Game()->GetPlayerPosition(position, 0);
    EXPECT_EQ(position.x, 10) << "nobody is seen there";

    EXPECT_TRUE(Run("SwitchCameraUser 0"));
    EXPECT_TRUE(gData.GameMgr->UserCameraOn[0]);
    World.RunFrame();
    EXPECT_TRUE(Run("SwitchCameraUser 0;SetPersoCamera 0"));
    EXPECT_FALSE(gData.GameMgr->UserCameraOn[0]);

    gData.EngineFlags.Set(EngineFlag::PlayerPosition);
    // Nothing is checked after this frame; it just has to get through with the position display
    // on.
    World.RunFrame();
    gData.EngineFlags.Clear(EngineFlag::PlayerPosition);

    // The removal comes last because the commands before it need the player still in place 1.
    EXPECT_TRUE(Run("DeactivateGamePlayer TEST 1;ACtivateGamePlayer TEST 1;REsetGame 1;ReMoveGamePlayer TEST 1"));
    EXPECT_EQ(Game()->CountPlayers(), 0);
    // A deactivated game leaves the screen but still exists; after RemoveGame the world belongs to
    // no game, which gives -1.
    EXPECT_TRUE(Run("DeactivateGame TEST"));
    EXPECT_FALSE(Game()->IsOnScreen());
    EXPECT_TRUE(Run("RemoveGame TEST"));
    EXPECT_EQ(gData.GameMgr->FindGameOfWorld(World.World), -1);
}

TEST_F(WorldCommands, PlayCutScenesInNumberedSlots)
{
    // The resource carries its full name, while LoadRTC below finds it by STORY alone.
    const HandleTo<Rtc_K> story(World.NewResourceObject(K_NameCrc("Rtc_K"), ClassManager_K::GetNameId("DB:>STORY_RTC.TRTC")));
    World.Roots.push_back(story);
    story->Duration = 1;
    ASSERT_TRUE(Run("SetGame TEST 1;ActivateGame TEST"));
    // The slot is set up first and then filled. A failed load, as with NOVEL, leaves it usable for
    // the next one.
    EXPECT_TRUE(Run("SetRTC TEST 2"));
    EXPECT_FALSE(Run("LoadRTC TEST 2 NOVEL"));
    EXPECT_TRUE(Run("LoadRTC TEST 2 STORY"));
    EXPECT_TRUE(Run("PlayRTC TEST 2"));
    // Slot 2 of the command is index 1 here, so index 0 must stay silent.
    EXPECT_TRUE(Game()->IsRtcPlaying(1));
    EXPECT_FALSE(Game()->IsRtcPlaying(0));
    EXPECT_TRUE(Run("SHutRTC TEST 2"));
    EXPECT_TRUE(Game()->IsNoRtcPlaying());
    EXPECT_EQ(Game()->GetRtcAgentCount(), 0) << "the slots are free for others";
    EXPECT_FALSE(Run("SetRTC TEST -1"));
}
