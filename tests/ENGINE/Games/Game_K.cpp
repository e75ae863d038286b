/*
 * Checks how games share the viewports of one renderer, hand agents to nodes, set players on named
 * marks and put moved things back. A TestGame supplies the world and fills the managers that gData
 * points to, and Play gives the game under test. Library objects and start marks are put in before
 * Play, while nodes added later are registered by the call that adds them or by the test itself.
 * TestAgent counts the messages it receives, which is how the tests see what a game told its
 * agents.
 */
#include "Games/Game_K.h"

#include "Agents/CameraAgent_K.h"
#include "Agents/Messages.h"
#include "Animation/AnimationManager_K.h"
#include "Movers/ObjectMove_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Particles/ParticlesData_K.h"
#include "Scene/Particles/Particles_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

TEST(Games, OneForEachWorldSideBySide)
{
    TestGame       world;
    GameManager_K& games = *gData.GameMgr;
    World_K* const other = world.New<World_K>("World_K").Get();
    world.Roots.push_back(other->GetHandle());
    other->SetName(K_NameCrc("OTHER"), true);
    other->Root = world.NewNode();
    gData.WorldMgr->AddWorld(*other);

    // The third argument is the number of viewports a game wants: 2 for the first and 1 for the
    // second. A world has one game, so the repeated call gives back the existing index and the
    // count stays at 2.
    const Name_K camera = K_NameCrc("CameraAgent_K");
    const int    first  = games.AddGame(world.World, "TEST", 2, false, camera);
    const int    second = games.AddGame(other, "OTHER", 1, false, camera);
    EXPECT_EQ(games.AddGame(world.World, "TEST", 2, false, camera), first);
    EXPECT_EQ(games.GetGameCount(), 2);

    // With -1 a game keeps the size given to AddGame. The first fills viewports 0 and 1 and the
    // second gets 2, which makes 3 splits and leaves one viewport free.
    games.ActivateGame(first, -1);
    games.ActivateGame(second, -1);
    EXPECT_EQ(world.Renderer.GetSplitCount(), 3);
    EXPECT_EQ(games.CountFreeViewports(), 1);
    EXPECT_EQ(games.GetGame(second)->GetFirstViewport(), 2);
    EXPECT_EQ(games.FindGameOfViewport(2), second);
    EXPECT_EQ(world.Renderer.GetViewport(2).World.Get(), other);

    // A game that changes its size makes room for itself, never over another.
    games.ActivateGame(first, 1);
    // The first game shrank from 2 viewports to 1, so 1 + 1 are left. Which of the two games comes
    // first is left open; they just must not overlap.
    EXPECT_EQ(world.Renderer.GetSplitCount(), 2);
    EXPECT_NE(games.GetGame(first)->GetFirstViewport(), games.GetGame(second)->GetFirstViewport());

    // The game that stays moves down to viewport 0, and the renderer's viewport has to follow with
    // its world.
    games.DeactivateGame(first);
    EXPECT_FALSE(games.GetGame(first)->IsOnScreen());
    EXPECT_EQ(games.GetGame(second)->GetFirstViewport(), 0);
    EXPECT_EQ(world.Renderer.GetViewport(0).World.Get(), other);

    // An index of -1 names no game and is refused. Once the first game is gone the other is found
    // at 0, so an index kept from before a removal must be looked up again.
    EXPECT_FALSE(games.RemoveGame(-1, false));
    EXPECT_TRUE(games.RemoveGameOfWorld(world.World, false));
    EXPECT_EQ(games.FindGameOfWorld(other), 0);
}

TEST(Games, TellTheirAgentsWhenTheyComeOnScreen)
{
    TestGame   world;
    Game_K&    game  = world.Play();
    TestAgent& agent = world.AddMoving({});
    // The agent joined when the game was on screen already, so it was not told of the showing.
    EXPECT_EQ(agent.Count(MsgShown), 0);

    gData.GameMgr->DeactivateGame(0);
    EXPECT_FALSE(game.IsOnScreen());
    EXPECT_FALSE(agent.GetMover()->IsActive());
    EXPECT_EQ(agent.Count(MsgHidden), 1);
    // Going off screen twice must tell the agents once. The 1 read above is not added to again, so
    // this read gives 0.
    game.Deactivate();
    EXPECT_EQ(agent.Count(MsgHidden), 0);
}

TEST(Games, GiveNodesTheAgentsTheyAskFor)
{
    TestGame      world;
    Game_K&       game    = world.Play();
    // These nodes come after Play, so the test has to register their tree itself. Only the volume
    // at its root ends with an agent: one child refuses it by flag, and the ball is of a kind that
    // gets none here.
    Node_K* const volume  = world.AddNode({});
    volume->Object        = world.New<Object_K>("CollisionVol_K").Get();
    Node_K* const refuses = world.AddNode({}, volume);
    refuses->Object       = world.New<Object_K>("CollisionVol_K").Get();
    refuses->Flags.Set(NodeFlag::NoAgent);
    Node_K* const ball = world.AddBall({}, volume);

    game.RegisterNodeTree(volume, true, false);
    ASSERT_TRUE(volume->AgentHdl);
    EXPECT_EQ(volume->AgentHdl->GetNameId(), K_NameCrc("VolumeAgent_K"));
    EXPECT_EQ(volume->AgentHdl->GetGame().Get(), &game);
    EXPECT_FALSE(refuses->AgentHdl);
    EXPECT_FALSE(ball->AgentHdl);
    EXPECT_EQ(game.GetAgents().GetCount(), 1);

    // Kept aside because unregistering empties the node's own handle, and the agent is needed once
    // more to show that a second removal fails with a message and does no harm to the list.
    const HandleTo<Agent_K> agent = volume->AgentHdl;
    game.UnRegisterNodeTree(volume, true, false);
    EXPECT_FALSE(volume->AgentHdl);
    EXPECT_EQ(game.GetAgents().GetCount(), 0);
    EXPECT_FALSE(game.UnRegisterFromGame(agent));
    EXPECT_NE(world.Console.TakeOutput().find("Agent not found..Game_K::UnRegisterFromGame"), std::string::npos);
}

TEST(Games, PutPlayersToTheirPlots)
{
    TestGame world;
    world.AddFloor();
    // A player stands on a Plot mark and looks towards a Start_Base mark. On Plot1 at x = 10 with
    // Start_Base at x = 50 he faces +x, as checked below.
    const auto addMark = [&](const char* name, const Vec3f& place) { world.AddNode(place)->SetName(K_NameCrc(name), true); };
    addMark("Start_Base", { 50, 0, 0 });
    addMark("Plot1", { 10, 0, 0 });
    addMark("Plot2_CAVE", { 0, 0, 20 });
    addMark("Start_Base3_CAVE", { 0, 0, -20 });

    world.AddToLibrary("TestAgent");

    Game_K& game = world.Play(2);
    // Refused are a name the library does not hold, a number without a Plot mark, and the repeat
    // of a call that worked. None of them may leave a player behind, so the count is 1.
    EXPECT_FALSE(game.AddPlayer(1, K_NameCrc("NOBODY"), 0));
    EXPECT_FALSE(game.AddPlayer(3, K_NameCrc("TestAgent"), 0));
    ASSERT_TRUE(game.AddPlayer(1, K_NameCrc("TestAgent"), 0));
    EXPECT_FALSE(game.AddPlayer(1, K_NameCrc("TestAgent"), 0));
    EXPECT_EQ(game.CountPlayers(), 1);

    Vec3f position;
    ASSERT_TRUE(game.GetPlayerPosition(position, 0));
    EXPECT_NEAR(position.x, 10, 1e-3f);
    const ObjectMove_K* const mover = game.GetPlayerMover(0);
    EXPECT_TRUE(mover->GetRotation().RotateVec3(K_ForwardAxis).IsEqual({ 1, 0, 0 }));
    EXPECT_EQ(static_cast<Handle_K>(game.GetCameraAgent(0)->GetHandle()).IsNull(), false);

    GameManager_K::PlayerPlace found;
    ASSERT_TRUE(gData.GameMgr->FindPlayerOf(0, found));
    EXPECT_EQ(found.Mover, mover);
    EXPECT_EQ(found.Camera, game.GetCameraAgent(0));
    EXPECT_EQ(found.World, world.World);
    // Play(2) made room for a second player, but nobody was added there.
    EXPECT_FALSE(gData.GameMgr->FindPlayerOf(1, found));

    // The start point is a suffix to the names of the marks. There is no Plot1_CAVE, so the first
    // call fails; the second goes from Plot2_CAVE at z = 20 towards Start_Base3_CAVE at z = -20
    // and so faces -z. The suffix is global and is cleared again, or it would reach the tests that
    // follow.
    gStartPoint = "_CAVE";
    EXPECT_FALSE(game.PlacePlayer(0, 1, -1));
    EXPECT_TRUE(game.PlacePlayer(0, 2, 3));
    gStartPoint.clear();
    EXPECT_TRUE(mover->GetRotation().RotateVec3(K_ForwardAxis).IsEqual({ 0, 0, -1 }));

    EXPECT_TRUE(game.RemovePlayer(0, false));
    EXPECT_EQ(game.CountPlayers(), 0);
    // Without a player there is no distance to measure, and -1 says so.
    EXPECT_EQ(game.GetPlayerDistance({}, 0), -1);
}

TEST(Games, ShowScreenEffectsToTheirOwnPlayerOnly)
{
    TestGame world;
    world.RegisterClass<Particles_K>("Particles_K", "Object_K");
    world.RegisterClass<ParticlesData_K>("ParticlesData_K", "ObjectData_K");
    world.AddToLibrary("FX_VP_2", "Particles_K", "ParticlesData_K");
    Game_K& game = world.Play(2);
    ASSERT_EQ(game.GetAgents().GetCount(), 2);  // one for each camera
    const Node_K* const effect = game.GetAgents()[1]->GetNode().Get();
    // Two separate switches are checked. The object datas carry one hidden bit for each viewport,
    // here set for 0 and clear for 1, while OutOfWorld on the node takes the effect away
    // altogether when the game leaves the screen.
    EXPECT_TRUE(effect->ObjectDatas->Flags.Has(K_HiddenInViewport(0)));
    EXPECT_FALSE(effect->ObjectDatas->Flags.Has(K_HiddenInViewport(1)));
    EXPECT_FALSE(effect->Flags.Has(NodeFlag::OutOfWorld));
    gData.GameMgr->DeactivateGame(0);
    EXPECT_TRUE(effect->Flags.Has(NodeFlag::OutOfWorld));
}

class Newcomer : public AgentClassOf<Newcomer, TestAgent> {
public:
    void OnRegisterInGame(HandleTo<Game_K> game) override
    {
        // Read before the base class has its turn, so that Start holds the place the game had
        // given when it called.
        Start = GetNode()->GetWorldPosition();
        TestAgent::OnRegisterInGame(game);
    }
    Vec3f Start;
};

TEST(Games, PlaceAPlayerBeforeHeHearsOfThem)
{
    TestGame         world;
    const AgentClass classes[] = { K_AgentClass<Newcomer>("Newcomer", "TestAgent") };
    K_RegisterAgentClasses(classes);
    world.AddNode({ 10, 0, 0 })->SetName(K_NameCrc("Plot1"), true);
    world.AddToLibrary("Newcomer");
    Game_K& game = world.Play();

    ASSERT_TRUE(game.AddPlayer(1, K_NameCrc("Newcomer"), 0));
    // Were the player registered first and placed afterwards, Start would hold the place from
    // before Plot1 was applied, not x = 10.
    EXPECT_EQ(static_cast<Newcomer*>(game.GetCharacter(0))->Start.x, 10);
}

TEST(Games, GiveAPropAnAgentOnlyWhenItCanMove)
{
    // An Agent of 0 means that the node stays without one. Levels are needed in each case: the
    // last row has both the flag and an animation, but no levels, and gets nothing.
    const struct {
        bool   HasLevels, Walks, IsAnimated;
        Name_K Agent;
    } cases[] = {
        { true, true, false, K_NameCrc("LodAgent_K") },
        { true, false, true, K_NameCrc("AnimatedAgent_K") },
        { true, false, false, 0 },
        { false, true, true, 0 },
    };
    for (const auto& c : cases) {
        AnimationManager_K animations;
        TestGame           world;
        gData.AnimationMgr = &animations;
        world.RegisterClass<Lod_K>("Lod_K", "Object_K");
        Lod_K& lod = *world.New<Lod_K>("Lod_K").Get();
        lod.Flags.Set({ ObjectFlag::Enabled, ObjectFlag::DefaultAgent });
        // The bool becomes the count, so there is one level or none.
        lod.SubObjects.SetSize(c.HasLevels);
        int set = -1;
        animations.FindEntry(lod.GetNameId(), gData.ClassMgr->GetNameId(lod.GetHandle()), set, c.IsAnimated);
        Node_K& node = world.Place(lod);
        node.Flags.Put(NodeFlag::LodAgent, c.Walks);

        world.Play();
        EXPECT_EQ(node.AgentHdl ? node.AgentHdl->GetNameId() : 0, c.Agent);
        // The animation manager lives for one pass of the loop, so the global pointer must not
        // outlast it.
        gData.AnimationMgr = nullptr;
    }
}

TEST(Games, AResetPutsThingsBackOnTheirGround)
{
    TestGame world;
    world.RegisterClass<Lod_K>("Lod_K", "Object_K");
    world.RegisterClass<LodData_K>("LodData_K", "ObjectData_K");
    Node_K* const floor       = world.AddFloor();
    Game_K&       game        = world.Play();
    TestAgent&    agent       = world.AddMoving({ 3, 0, 0 });
    Node_K&       node        = *agent.GetNode().Get();
    auto* const   datas       = world.New<LodData_K>("LodData_K").Get();
    // The ground record makes the reset look for the floor below the node. With KeepsLight set,
    // the node then takes over the fog environment of that floor.
    datas->Ground             = std::make_unique<LodGroundRecord>();
    datas->Ground->KeepsLight = true;
    node.Object               = world.New<Lod_K>("Lod_K").Get();
    node.ObjectDatas          = datas;
    floor->FogEnv             = world.New<TestDatas>("TestDatas").Get();
    // Moves the agent off its first place at x = 3, so that the reset has something to undo.
    agent.GetMover()->PlaceAt({ 9, 50, 9 }, {});

    game.Reset();
    EXPECT_TRUE(node.GetWorldPosition().IsEqual({ 3, 0, 0 }));
    EXPECT_EQ(node.FogEnv, floor->FogEnv);
    EXPECT_EQ(agent.Count(MsgReset), 1);
}

TEST(Games, AnswerWhoWaitsForTheEndOfTheStreamUnlessFilesAreWritten)
{
    TestGame   world;
    Game_K&    game  = world.Play();
    TestAgent& agent = world.AddMoving({});

    // While big files are written the question stays unanswered, but it is not forgotten: the
    // later calls name no agent, and still the first one gets its message. It comes once, though
    // the check runs twice.
    gData.ClassMgr->IsBigFileWrite = true;
    game.CheckEndOfStream({}, &agent, MsgSubLevelLoaded);
    EXPECT_EQ(agent.Count(MsgSubLevelLoaded), 0);
    gData.ClassMgr->IsBigFileWrite = false;
    game.CheckEndOfStream({});
    game.CheckEndOfStream({});
    EXPECT_EQ(agent.Count(MsgSubLevelLoaded), 1);
}

}  // namespace
