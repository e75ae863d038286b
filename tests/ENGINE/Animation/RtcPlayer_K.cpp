/*
 * Plays a short cut-scene in a running game and checks what it moves, shows and tells its agent.
 * TestStage prepares a door, two cameras and a Story that a test may change until Begin writes,
 * loads and starts it; then the game's frames drive it. TestRtcAgent notes each message with
 * whether it came silently, which is how skipped messages differ from those that were played. Most
 * expectations rest on the door, which rises by one unit a second and so shows the time of the
 * scene.
 */
#include "Animation/RtcPlayer_K.h"

#include "Agents/CameraAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Resources/Sound_K.h"
#include "Scene/Cameras/CameraEngine_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "TestGame.h"
#include "TestRecords.h"
#include "Writer/Rtc.h"

#include <gtest/gtest.h>

namespace {

/// Writes down what the script of a cut-scene would hear.
class TestRtcAgent : public AgentClassOf<TestRtcAgent, RtcAgent_K> {
public:
    void OnRtcMessage(const CollectedMessage& message, bool silent) override { Heard.push_back({ message.Id, silent }); }
    void OnRtcObjectMessage(const CollectedMessage& message, bool silent) override
    {
        Heard.push_back({ message.Id, silent });
        // A message from a member of the cast has to name its node; the announcement of a dialogue
        // is excused.
        EXPECT_TRUE(message.Id == MsgDialogueComes || message.Node);
    }
    // Counts loud or silent messages, not both together, so a check for no messages at all has to
    // call it twice.
    int Count(int id, bool silent = false) const { return static_cast<int>(std::count(Heard.begin(), Heard.end(), std::pair(id, silent))); }

    std::vector<std::pair<int, bool>> Heard;
};

constexpr AgentClass StageClasses[] = { K_AgentClass<TestRtcAgent>("TestRtcAgent", "RtcAgent_K") };

/// A game with a door, and a cut-scene in which it opens.
class TestStage : public TestGame {
public:
    TestStage()
    {
        // Set before the game begins to play, and reset in the destructor after the game is
        // deleted, so that it is there for as long as the game is.
        gData.AnimationMgr = &Animations;
        K_RegisterAgentClasses(StageClasses);
        Door = AddResource<Node_K>("Node_K", "DOOR");
        World->GetRoot()->AddSon(*Door, false, true);
        Play();
        Story.Duration = 2;
        // The first of three entries: the door is 0, VIEW is 1 and CLOSE is 2. What a test adds
        // gets index 3 or higher.
        Story.Cast.push_back({ .Name = "DOOR", .MapName = "DOOR", .Position = { { 0, {} }, { 2, { 0, 2, 0 } } } });
        Story.Cast.push_back({ .Name = "VIEW", .Node = "C_VIEW", .IsCamera = true, .FieldOfView = { { 0, 1 } } });
        Story.Cast.push_back({ .Name = "CLOSE", .Node = "C_CLOSE", .IsCamera = true, .FieldOfView = { { 0, 0.5f } } });
        for (const char* name : { "C_VIEW", "C_CLOSE" })
            AddResource<Node_K>("Node_K", name)->Object = New<Camera_K>("Camera_K").Get();
    }
    ~TestStage() override
    {
        K_ReleaseAgentClasses(StageClasses);
        // The game goes first, while the managers are still in place. The roots are let go after
        // it, and then CheckHandles can look at what is left.
        delete gData.GameMgr;
        gData.GameMgr = nullptr;
        Roots.clear();
        CheckHandles();
        gData.AnimationMgr = nullptr;
    }
    template <class T>
    T* AddResource(const char* className, const char* name)
    {
        const Handle_K handle = NewResourceObject(K_NameCrc(className), K_NameCrc(name));
        Roots.push_back(handle);
        return static_cast<T*>(handle.GetObject());
    }
    // Story is written to records here, so later changes to it have no effect. The agent has slot
    // 1 of 2, the number by which the tests ask the game for it.
    TestRtcAgent& Begin()
    {
        writer::BigFile file;
        writer::AddRtc(file, "STORY", Story);
        EXPECT_EQ(LoadRecords(*this, file), "");
        Game->SetRtcAgentCount(2);
        Game->SetRtcAgent(1, HandleTo<Rtc_K>(FindResource(K_NameCrc("STORY"))), K_NameCrc("TestRtcAgent"));
        EXPECT_TRUE(Game->PlayRtc(1, -1));
        return static_cast<TestRtcAgent&>(*Game->GetRtcAgent(1));
    }
    Name_K ShownCamera() const
    {
        const Node_K* const camera = Renderer.GetViewport(0).Camera.Get();
        return camera ? camera->GetNameId() : 0;
    }

    AnimationManager_K Animations;
    writer::Rtc        Story;
    Node_K*            Door = nullptr;
};

}  // namespace

TEST(RtcPlayer_K, MovesItsCastAndGivesTheCameraBack)
{
    TestStage    scene;
    const Name_K before  = scene.ShownCamera();
    scene.Story.Messages = { { 1, MsgCamera, 0u, 0, 0, "CLOSE" }, { 1.5f, 200 } };
    TestRtcAgent& agent  = scene.Begin();
    // No message has chosen a camera yet; the scene begins with VIEW, the first camera of its
    // cast. CLOSE follows at 1 second.
    EXPECT_EQ(scene.ShownCamera(), K_NameCrc("C_VIEW"));

    scene.RunSeconds(1.25f);
    EXPECT_NEAR(scene.Door->GetWorldPosition().y, 1.25f, 0.02f);
    EXPECT_EQ(scene.ShownCamera(), K_NameCrc("C_CLOSE"));
    EXPECT_FLOAT_EQ(scene.Renderer.GetViewport(0).GetCamera()->GetFov(), 0.5f);
    EXPECT_TRUE(scene.Game->IsRtcPlaying(-1));
    EXPECT_EQ(scene.Game->FindRtcAgent(scene.Door->GetHandle()), 1);

    // 1.25 + 1 = 2.25 seconds are past the end at 2. The viewport gets its earlier camera back,
    // but the door stays where the last key put it.
    scene.RunSeconds(1);
    EXPECT_EQ(agent.Count(200), 1);
    EXPECT_FALSE(scene.Game->IsRtcPlaying(1));
    EXPECT_EQ(scene.ShownCamera(), before);
    EXPECT_NEAR(scene.Door->GetWorldPosition().y, 2, 0.01f);

    // Counted after the scene has ended by itself: the two camera nodes are still in the world
    // then, and StopRtc is what takes them out.
    const int nodes = scene.World->GetRoot()->CountNodes(false);
    scene.Game->StopRtc(-1);
    EXPECT_EQ(scene.World->GetRoot()->CountNodes(false), nodes - 2) << "the cameras that it brought along";
}

TEST(RtcPlayer_K, DressesItsCast)
{
    TestStage       scene;
    TestBall* const ball         = scene.AddResource<TestBall>("TestBall", "BALL");
    Node_K* const   handle       = scene.AddNode({ 1, 0, 0 }, scene.Door);
    scene.Story.Cast[0].Geometry = "BALL";
    scene.Begin();
    scene.RunSeconds(1);
    EXPECT_EQ(scene.Door->Object, ball);
    EXPECT_NEAR(scene.Door->BSphere.y, 1, 0.02f);
    EXPECT_EQ(scene.Door->FirstSon, handle) << "what hangs on it stays there";
    EXPECT_EQ(handle->Father, scene.Door);
}

TEST(RtcPlayer_K, WhomItBringsIsSeenButInNobodysWay)
{
    TestStage       scene;
    TestBall* const ball  = scene.AddResource<TestBall>("TestBall", "BALL");
    Node_K* const   guest = scene.AddResource<Node_K>("Node_K", "GUEST");
    guest->Object         = ball;
    scene.Story.Cast.push_back({ .Name = "GUEST", .Node = "GUEST", .Geometry = "BALL" });
    const TestRtcAgent& agent = scene.Begin();
    scene.RunFrame();

    // The guest follows the door and the two cameras, hence entry 3.
    Node_K* const node = agent.GetEntryNode(3);
    ASSERT_TRUE(node && node->DisplayCells.IsFiled());
    EXPECT_TRUE(node->Flags.Has(NodeFlag::InQueries)) << "the world draws no others";
    CollisionHit_K hit;
    const auto     isHit = [&] { return scene.World->QueryRay({ { 0, 5, 0 }, 10, -K_UpAxis, 0 }, hit, { 2, 0 }, {}); };
    EXPECT_FALSE(isHit());
    // The same ray hits once this flag is gone, so the flag alone kept the guest out of its way.
    // The change is followed by a new transform and a frame before the ray is cast again.
    node->Flags.Clear(NodeFlag::NeverCollides);
    node->InvalidateTransform();
    scene.RunFrame();
    EXPECT_TRUE(isHit());
}

TEST(RtcPlayer_K, AMessageEndsItAtOnceAndSilently)
{
    TestStage scene;
    scene.Story.Messages = { { 1.5f, 200 } };
    TestRtcAgent& agent  = scene.Begin();
    scene.RunSeconds(0.5f);
    // Handled in the next frame, at about 0.5 seconds. The message at 1.5 is then still ahead and
    // comes silently, and the door goes to its last key at 2.
    agent.PostMessage(44, {});
    scene.RunFrame();
    EXPECT_FALSE(agent.IsPlaying());
    EXPECT_EQ(agent.Count(200), 0);
    EXPECT_EQ(agent.Count(200, true), 1);
    EXPECT_NEAR(scene.Door->LocalPos.y, 2, 1e-3f);
}

TEST(RtcPlayer_K, LoopsSeeksAndAnnouncesDialogue)
{
    TestStage scene;
    scene.Story.Messages = { { 0.2f, MsgLoopStart }, { 0.3f, 200 }, { 0.4f, MsgLoopEnd, 1u }, { 1, MsgMarker }, { 1, 201 }, { 1.5f, 202 } };
    scene.Story.Cast[0].Messages = { { 0.6f, MsgDialogue } };
    TestRtcAgent& agent          = scene.Begin();
    // The loop from 0.2 to 0.4 is repeated once and costs 0.2 seconds, so the scene is at 0.45
    // after 0.65 seconds. That is short of the dialogue at 0.6, which has been announced but not
    // spoken.
    scene.RunSeconds(0.65f);
    EXPECT_EQ(agent.Count(200), 2);
    EXPECT_EQ(agent.Count(MsgDialogueComes), 1);
    EXPECT_EQ(agent.Count(MsgDialogue), 0) << "the loop took its time";

    CollectedMessage marker;
    // Jumps from 0.45 to the marker at 1 and passes the dialogue silently. Message 201 lies at the
    // same time as the marker and is still heard aloud in the frames that follow.
    EXPECT_TRUE(agent.SkipToNextMarker(marker));
    EXPECT_FLOAT_EQ(agent.GetTime(), 1);
    EXPECT_EQ(agent.Count(MsgDialogue, true), 1);
    scene.RunSeconds(0.1f);
    EXPECT_EQ(agent.Count(201), 1);
    EXPECT_FALSE(agent.SkipToNextMarker(marker)) << "no more of them";
}

TEST(RtcPlayer_K, PartsThatCannotBeFoundAreLeftOut)
{
    TestStage scene;
    scene.Story.Cast.push_back(
        { .Name = "GHOST", .MapName = "GHOST", .Position = { { 0, {} } }, .IsCamera = true, .FieldOfView = { { 0, 7 } } });
    // The door is there but isn't a light, and the entry after this one names a parent that
    // doesn't exist. Neither may keep the door from moving.
    scene.Story.Cast.push_back({ .Name = "LAMP", .MapName = "DOOR", .Color = { { 0, { 1, 1, 1 } } } });
    scene.Story.Cast.push_back({ .Name = "CHILD", .Node = "C_VIEW", .Parent = "NOWHERE" });
    scene.Begin();
    EXPECT_NE(scene.Console.TakeOutput().find("Rtc Object from Map not found"), std::string::npos);
    scene.RunSeconds(1);
    EXPECT_NEAR(scene.Door->GetWorldPosition().y, 1, 0.02f);
}

TEST(RtcPlayer_K, BandsOpenAndCloseOnAnyScreen)
{
    struct BandRenderer : Renderer_K {
        void DrawGradientRect2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec4f&, const Vec4f&, float) override
        {
            Heights.push_back(bottomRight.y - topLeft.y);
        }
        std::vector<float> Heights;
    } renderer;

    TestStage scene;
    scene.Renderer.GetViewport(0).SetRect(0, 0, 4000, 3000);
    // The 4 is the number of draws that the bands take to open, 10 and 20 are percentages of the
    // screen's height: of 3000 they make 300 and 600.
    scene.Story.Messages = { { 0, MsgOpenBands, 4u << 16 | 10u << 8 | 20u }, { 1, MsgCloseBands, 0u } };
    TestRtcAgent& agent  = scene.Begin();
    scene.RunFrame();
    const auto draw = [&] {
        gData.MainRdr = &renderer;
        renderer.Heights.clear();
        agent.GetPlayer()->Draw(scene.Renderer.GetViewport(0));
        gData.MainRdr = &scene.Renderer;
        return renderer.Heights;
    };
    // The first draw is step 0 of 4, so the second shows a quarter, 75 and 150, and the fifth the
    // full heights.
    draw();
    EXPECT_EQ(draw(), (std::vector<float>{ 75, 150 }));
    draw();
    draw();
    EXPECT_EQ(draw(), (std::vector<float>{ 300, 600 }));
    scene.RunSeconds(1.1f);
    EXPECT_TRUE(draw().empty());
}

TEST(RtcPlayer_K, KeepsTheLeadOfItsAnnouncements)
{
    TestStage scene;
    scene.Story.Duration = 4;
    scene.Story.Messages = { { 1, MsgDialogue }, { 3, MsgDialogue } };
    TestRtcAgent& agent  = scene.Begin();
    agent.EndCutScene();

    // With a lead of 2 seconds the dialogue at 1 is announced right at the start and the one at 3
    // after 1 second. The scene is ended first, so that Start(0) begins it with this lead.
    agent.GetPlayer()->PrefetchMessages(2, false);
    agent.Start(0);
    scene.RunSeconds(0.9f);
    EXPECT_EQ(agent.Count(MsgDialogueComes), 1);
    scene.RunSeconds(0.2f);
    EXPECT_EQ(agent.Count(MsgDialogueComes), 2) << "two seconds before it is spoken";
    scene.RunSeconds(2);
    EXPECT_EQ(agent.Count(MsgDialogueComes), 2);
}

TEST(RtcPlayer_K, AnnouncesNothingElseWhenItSkips)
{
    TestStage scene;
    scene.Story.Messages = { { 0.5f, MsgMarker }, { 1, MsgMarker }, { 1.5f, MsgMarker } };
    TestRtcAgent& agent  = scene.Begin();

    CollectedMessage marker;
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(agent.SkipToNextMarker(marker));
        scene.RunFrame();
    }
    // Markers aren't dialogue, so skipping over them must announce nothing, neither aloud nor
    // silently.
    EXPECT_EQ(agent.Count(MsgDialogueComes) + agent.Count(MsgDialogueComes, true), 0);
}

TEST(RtcPlayer_K, ALoopWithoutAStartBeginsAtTheBeginning)
{
    TestStage scene;
    // Two repeats back to 0 make three passes of message 200, in 3 * 0.25 = 0.75 seconds, well
    // inside the 1.5 that are run.
    scene.Story.Messages      = { { 0.1f, 200 }, { 0.25f, MsgLoopEnd, 2u } };
    const TestRtcAgent& agent = scene.Begin();
    scene.RunSeconds(1.5f);
    EXPECT_EQ(agent.Count(200), 3);
}

TEST(RtcPlayer_K, ItsSoundsPlayAsLoudAsTheyAre)
{
    // Declared before the scene and so destroyed after it. A voice that isn't active gives -1,
    // which can't be mistaken for a volume.
    struct Ear : SoundManager_K {
        float GetVolume() const { return Voices[0].Active ? Voices[0].Volume : -1; }
    } ear;
    TestStage scene;
    gData.SoundMgr = &ear;
    scene.RegisterClass<Sound_K>("Sound_K", "ResourceObject_K");
    scene.AddResource<Sound_K>("Sound_K", "BELL");
    scene.Story.Messages = { { 0.1f, MsgStartSound, "BELL" } };
    scene.Begin();

    scene.RunSeconds(0.2f);
    EXPECT_EQ(ear.GetVolume(), 1);
}

TEST(RtcPlayer_K, HearsTheGameOnlyWhileItPlaysAndCanLeaveIt)
{
    TestStage     scene;
    TestRtcAgent& agent = scene.Begin();
    scene.Game->SendMessageToAll(GameCutScenes, MsgReset);
    // RemoveMessage tells whether the message was waiting, and so whether the agent was reached.
    // It also empties the queue for the second try, after the scene has ended.
    EXPECT_TRUE(agent.RemoveMessage(MsgReset));

    agent.EndCutScene();
    scene.Game->SendMessageToAll(GameCutScenes, MsgReset);
    EXPECT_FALSE(agent.RemoveMessage(MsgReset));

    EXPECT_TRUE(scene.Game->UnRegisterFromGame(&agent));
    EXPECT_EQ(scene.Game->GetRtcAgent(1), nullptr);
}

TEST(RtcPlayer_K, GivesTheCameraToThePlayerAndTakesItBackAtAnyTime)
{
    TestStage    scene;
    const Name_K own     = scene.ShownCamera();
    scene.Story.Messages = { { 0, MsgCamera, 0u, 0, 0, "VIEW" }, { 1, MsgCamera, 0u, 0, 0, "CLOSE" } };
    TestRtcAgent& agent  = scene.Begin();
    // At 0.9 the message from the beginning still holds, and at exactly 1 the one for CLOSE
    // already counts. The player's camera is active just while the viewport has it, so it switches
    // over in both directions twice.
    for (const auto& [time, camera] : { std::pair{ 0.9f, "C_VIEW" }, { 1.0f, "C_CLOSE" } }) {
        agent.KeepViewportCamera();
        EXPECT_EQ(scene.ShownCamera(), own);
        EXPECT_TRUE(scene.Game->GetCameraAgent(0)->GetCamera()->IsActive());
        agent.ShowCameraAt(time);
        EXPECT_EQ(scene.ShownCamera(), K_NameCrc(camera));
        EXPECT_FALSE(scene.Game->GetCameraAgent(0)->GetCamera()->IsActive());
    }
}

TEST(RtcPlayer_K, PassesOverItsLoopsWhenItIsTold)
{
    for (const bool isTold : { false, true }) {
        TestStage scene;
        scene.Story.Messages = { { 0.1f, 200 }, { 0.25f, MsgLoopEnd, 2u } };
        TestRtcAgent& agent  = scene.Begin();
        RtcPlayer_K&  player = *agent.GetPlayer();
        player.SetPlayFlags(RtcFlag::NoLoops);
        // Asks for two flags after setting one of them: a single match is enough.
        EXPECT_TRUE(player.TestPlayFlags({ RtcFlag::NoLoops, RtcFlag::NoCameras }));
        if (!isTold)
            player.ClearPlayFlags(RtcFlag::NoLoops);
        EXPECT_EQ(player.TestPlayFlags(RtcFlag::NoLoops), isTold);
        scene.RunSeconds(1.5f);
        // Without loops message 200 is passed once, otherwise the two repeats make it three times.
        EXPECT_EQ(agent.Count(200), isTold ? 1 : 3);
    }
}

TEST(RtcPlayer_K, HandsOutWhatItsScriptNeeds)
{
    TestStage scene;
    scene.Story.ScriptResources = { "DOOR", "NOWHERE" };
    scene.Story.Messages        = { { 1, 200, 7u }, { 1.5f, 200, 8u } };
    TestRtcAgent& agent         = scene.Begin();
    EXPECT_TRUE(agent.UsesObjectUnder(*scene.World->GetRoot()));
    EXPECT_FALSE(agent.UsesObjectUnder(*scene.AddNode({})));
    CollectedMessage found;
    EXPECT_FALSE(agent.SeekToMessage(200, 9, found));
    // The number has to fit as well as the id: the 200 at 1 second carries 7, so the search goes
    // on to the one at 1.5.
    EXPECT_TRUE(agent.SeekToMessage(200, 8, found));
    EXPECT_FLOAT_EQ(agent.GetTime(), 1.5f);
    scene.RunFrame();
    // The frame after the jump starts from 1.5, so what lies before it isn't passed again.
    EXPECT_FLOAT_EQ(agent.GetPrevTime(), 1.5f);
    // NOWHERE keeps its place in the list though it can't be found, so the script's indices stay
    // right. It gives null, just as -1 and 2 do, which lie outside the list.
    ASSERT_EQ(agent.GetRtcResourceCount(), 2);
    EXPECT_EQ(agent.GetRtcResource(0), scene.Door->GetHandle());
    for (const int missing : { -1, 1, 2 })
        EXPECT_TRUE(agent.GetRtcResource(missing).IsNull()) << missing;
}
