/*
 * Runs keyed animations of nodes in a small world and checks where they bring their node and what
 * they set off on the way. TestStage.Add writes an animation, loads it and adds it to the world;
 * Run then moves the world on by one step. Most tests lift a door by one unit a second, so its
 * height tells the local time of the animation. The others look at links, messages, paths, light
 * colours and sounds, and the last one starts animations through a collision volume.
 */
#include "Animation/AnimFrame_K.h"

#include "Animation/AnimationManager_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Resources/Sound_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Lights/Light_K.h"
#include "TestGame.h"
#include "TestRecords.h"
#include "Writer/AnimFrame.h"

#include <gtest/gtest.h>

namespace {

/// A world with a door that animations move.
class TestStage : public TestGame {
public:
    TestStage()
    {
        gData.AnimationMgr = &Animations;
        Door               = AddNamed("DOOR");
    }
    ~TestStage() override
    {
        // What Roots holds has to go while the manager still exists, because Animations is
        // destroyed before the TestGame base.
        Roots.clear();
        CheckHandles();
        gData.AnimationMgr = nullptr;
    }

    Node_K* AddNamed(const char* name)
    {
        Node_K* const node = static_cast<Node_K*>(NewResourceObject(K_NameCrc("Node_K"), K_NameCrc(name)).GetObject());
        World->GetRoot()->AddSon(*node, false, true);
        return node;
    }
    /// In the world. Without keys it lifts the door by one unit a second.
    AnimFrame_K& Add(const char* name, writer::AnimFrame animation)
    {
        animation.Node = animation.Node.empty() ? "DOOR" : animation.Node;
        // The two keys run from height 0 at time 0 to a height equal to the duration, so a lift of
        // 2 seconds is at 0.5 after half a second.
        if (animation.Position.empty() && animation.Path.empty() && animation.Color.empty())
            animation.Position = { { 0, {} }, { animation.Duration, { 0, animation.Duration, 0 } } };
        writer::BigFile file;
        writer::AddAnimFrame(file, name, animation);
        EXPECT_EQ(LoadRecords(*this, file), "");
        auto* const anim = static_cast<AnimFrame_K*>(FindResource(K_NameCrc(name)).GetObject());
        World->AddAnim(anim);
        return *anim;
    }
    // It is a single step, however long, so one call may pass several keys or even the end of the
    // animation.
    void  Run(float seconds) { World->Update(seconds); }
    float Height() const { return Door->GetWorldPosition().y; }

    AnimationManager_K Animations;
    Node_K*            Door = nullptr;
};

}  // namespace

TEST(AnimFrame_K, MovesItsNodeRoundAndRound)
{
    TestStage scene;
    scene.Add("LIFT", { .Duration = 2 });
    scene.Run(0.5f);
    EXPECT_FLOAT_EQ(scene.Height(), 0.5f);
    // 5.5 seconds in all are two full rounds of 2 seconds and 1.5 seconds of the third.
    scene.Run(5);
    EXPECT_FLOAT_EQ(scene.Height(), 1.5f);
}

TEST(AnimFrame_K, StaysAtItsEndAndMayBeginAgain)
{
    for (const bool neverAgain : { false, true }) {
        TestStage    scene;
        AnimFrame_K& lift = scene.Add("LIFT", { .Duration = 1, .AutoStart = false, .PlaysOnce = true, .NeverAgain = neverAgain });
        scene.Run(1);
        EXPECT_EQ(scene.Height(), 0) << "nobody has started it";
        // No animation moves the root, so there is nothing to start and the answer is false.
        EXPECT_FALSE(gData.WorldMgr->StartNodeAnim(*scene.World->GetRoot()));
        EXPECT_TRUE(gData.WorldMgr->StartNodeAnim(*scene.Door));
        scene.Run(3);
        scene.Run(1);
        EXPECT_FLOAT_EQ(scene.Height(), 1);
        EXPECT_FALSE(lift.IsRunning());
        // The lift has ended at height 1. Started again it begins from 0 and reaches 0.25, unless
        // NeverAgain holds it at its end.
        lift.Start();
        scene.Run(0.25f);
        EXPECT_FLOAT_EQ(scene.Height(), neverAgain ? 1 : 0.25f);
    }
}

TEST(AnimFrame_K, WaitsForItsDelay)
{
    TestStage    scene;
    AnimFrame_K& lift = scene.Add("LIFT", { .Duration = 10, .AutoStart = false });
    lift.Start(1);
    scene.Run(0.75f);
    EXPECT_EQ(scene.Height(), 0);
    // The delay of 1 second ends within this step. Of the 1.5 seconds gone by, the remaining 0.5
    // already count for the lift.
    scene.Run(0.75f);
    EXPECT_FLOAT_EQ(scene.Height(), 0.5f);
}

TEST(AnimFrame_K, StartsAndStopsOthersAtItsTimes)
{
    using enum writer::AnimFrame::Link::Action;
    TestStage scene;
    scene.AddNamed("BELL");
    AnimFrame_K& bell = scene.Add("RING", { .Node = "BELL", .Duration = 10, .AutoStart = false });
    // The lift starts the bell at 1, stops it at 2 and pauses at 3; an empty name means the
    // animation itself.
    AnimFrame_K& lift = scene.Add("LIFT", { .Duration = 4, .Links = { { 1, "RING", Start }, { 2, "RING", Stop }, { 3, "", Pause } } });
    // Taking the bell out and adding it again puts it behind the lift, so in each step the lift's
    // links are handled before the bell moves.
    scene.World->RemoveAnim(&bell);
    scene.World->AddAnim(&bell);  // comes after the one that stops it
    scene.Run(1.5f);
    EXPECT_FLOAT_EQ(bell.Time, 0.5f) << "with what the step went beyond the key";
    // The lift goes from 1.5 to 2.5 and passes the stop at 2. The bell may use only the half
    // second up to there, from 0.5 to 1, though the step is a whole second long.
    scene.Run(1);
    EXPECT_FLOAT_EQ(bell.Time, 1);
    EXPECT_FALSE(bell.IsRunning());
    scene.Run(1);
    scene.Run(1);
    EXPECT_NEAR(scene.Height(), 3, 0.01f) << "it has paused itself";
    // Start after a pause goes on from 3 instead of from the beginning.
    lift.Start();
    scene.Run(0.5f);
    EXPECT_NEAR(scene.Height(), 3.5f, 0.01f);
}

TEST(AnimFrame_K, TellsWhatItPasses)
{
    TestStage  scene;
    TestAgent& agent     = scene.AddMoving({});
    // Messages of the animation go to the agent of the node it moves. MsgLeaveWorld also takes
    // effect on the node, as its flag shows.
    scene.Door->AgentHdl = &agent;
    AnimFrame_K& lift    = scene.Add("LIFT", { .Duration = 1, .Messages = { { 0, 300 }, { 0.5f, MsgLeaveWorld }, { 1, 301 } } });
    scene.Run(0.25f);
    EXPECT_EQ(agent.Count(300), 1);
    EXPECT_FALSE(scene.Door->Flags.Has(NodeFlag::OutOfWorld));
    scene.Run(0.5f);
    EXPECT_TRUE(scene.Door->Flags.Has(NodeFlag::OutOfWorld));
    scene.Run(0.5f);
    EXPECT_EQ(agent.Count(301), 1);
    // Count takes away what it counts: 301 gives 1 above and 0 further down. So this 300 is a new
    // one, sent when the step went from 0.75 over the end to 0.25 of the next round.
    EXPECT_EQ(agent.Count(300), 1);

    // The seek passes the keys from the beginning up to 0.75, so 300 at time 0 is sent again,
    // while 301 at time 1 is not reached.
    lift.SetTime(0.75f);
    EXPECT_FLOAT_EQ(lift.Time, 0.75f);
    EXPECT_EQ(agent.Count(300), 1) << "everything on the way there";
    EXPECT_EQ(agent.Count(301), 0);
}

TEST(AnimFrame_K, FollowsAPathAndLooksAlongIt)
{
    TestStage     scene;
    Node_K* const rail     = scene.AddNamed("RAIL");
    auto* const   spline   = scene.New<Spline_K>("Spline_K").Get();
    const Vec3f   points[] = { { 0, 0, 0 }, { 5, 0, 0 }, { 10, 0, 0 } };
    spline->Build(points);
    rail->Object = spline;
    rail->SetPosition({ 0, 2, 0 });
    rail->InvalidateTransform();
    // A step of no length brings the rail's world matrix up to date before the path is used.
    scene.Run(0);

    scene.Add("RIDE", { .Duration = 2, .Path = "RAIL", .PathShare = { { 0, 0 }, { 2, 1 } }, .LookAhead = 0.1f, .PlaysOnce = true });
    // Half of the 2 seconds gives half of the path, x = 5, and the rail lifts it to y = 2. Row 2
    // of the matrix is the direction the door looks in.
    scene.Run(1);
    EXPECT_LT(Vec3f::Distance(scene.Door->GetWorldPosition(), { 5, 2, 0 }), 0.05f);
    EXPECT_GT(scene.Door->WorldRotMatrix.GetRow(2).x, 0.99f);
    scene.Run(2);
    EXPECT_LT(Vec3f::Distance(scene.Door->GetWorldPosition(), { 10, 2, 0 }), 0.05f);
    EXPECT_GT(scene.Door->WorldRotMatrix.GetRow(2).x, 0.99f) << "also where there is no path ahead";
}

TEST(AnimFrame_K, ChangesTheColourOfALight)
{
    TestStage   scene;
    auto* const light  = scene.New<Light_K>("Light_K").Get();
    scene.Door->Object = light;
    AnimFrame_K& dusk  = scene.Add("DUSK", { .Duration = 2, .Color = { { 0, { 1, 1, 1 } }, { 2, { 1, 0, 0 } } } });
    // Green falls from 1 to 0 in 2 seconds and is at 0.5 after one.
    scene.Run(1);
    EXPECT_FLOAT_EQ(light->Color.y, 0.5f);
    // Rewind sets the first colour at once, without another step of the world.
    dusk.Rewind();
    EXPECT_NEAR(light->Color.y, 1, 1e-4f);
}

TEST(AnimFrame_K, WithoutDurationItEndsAtOnce)
{
    TestStage    scene;
    AnimFrame_K& none = scene.Add("NONE", { .Duration = 0, .Position = { { 0, { 0, 7, 0 } } } });
    scene.Run(1);
    // The key is applied although no time can pass, and the animation ends instead of going round
    // for ever.
    EXPECT_EQ(scene.Height(), 7);
    EXPECT_FALSE(none.IsRunning());
}

TEST(AnimFrame_K, ASeekEndsItsDelayAndSparesANodeThatMovesItself)
{
    TestStage    scene;
    AnimFrame_K& lift = scene.Add("LIFT", { .Duration = 4 });
    lift.Stop(0);
    lift.Start(3);

    // Three seconds of delay were still to come. The seek drops them, so half a second later the
    // lift is at 1.5.
    lift.SetTime(1);
    scene.Run(0.5f);
    EXPECT_FLOAT_EQ(scene.Height(), 1.5f);

    scene.Door->Flags.Set(NodeFlag::MovesItself);
    // A node that moves itself keeps its place, so the door stays at 1.5 although the time is now
    // 3.
    lift.SetTime(3);
    scene.Run(0);
    EXPECT_FLOAT_EQ(scene.Height(), 1.5f);
}

TEST(AnimFrame_K, StartsAndStopsSoundsAsItsMessagesSay)
{
    struct Ear : SoundManager_K {
        bool  IsHeard() const { return Voices[0].Active; }
        float GetVolume() const { return Voices[0].Volume; }
    } ear;
    // The scene comes after the ear, so the ear outlives it while gData.SoundMgr points there.
    TestStage scene;
    gData.SoundMgr = &ear;
    scene.RegisterClass<Sound_K>("Sound_K", "ResourceObject_K");
    scene.Roots.push_back(scene.NewResourceObject(K_NameCrc("Sound_K"), K_NameCrc("CREAK")));
    constexpr uint32_t everySecondTime = 0x80, always = static_cast<uint32_t>(StartFlag::Always);
    scene.Add("SWING",
              { .Duration = 1,
                .Messages = { { 0.2f, MsgStartSound, "CREAK", always | everySecondTime, 0.25f }, { 0.7f, MsgStopSound, "CREAK" } } });

    int heard = 0;
    for (int round = 0; round < 100; ++round) {
        // The first half of a round passes the start at 0.2, the second half the stop at 0.7, so
        // each round ends in silence.
        scene.Run(0.5f);
        heard += ear.IsHeard() && ear.GetVolume() == 0.25f;
        scene.Run(0.5f);
        ASSERT_FALSE(ear.IsHeard());
    }
    // With the flag 0x80 the sound starts in about half of the rounds, by chance; 30 to 70 out of
    // 100 are accepted.
    EXPECT_NEAR(heard, 50, 20);
}

TEST(CollisionVol_K, StartsAndStopsWhatBelongsToIt)
{
    TestStage       scene;
    AnimFrame_K&    lift   = scene.Add("LIFT", { .Duration = 2, .AutoStart = false });
    MaterialAnim_K& glow   = *scene.New<MaterialAnim_K>("MaterialAnim_K").Get();
    CollisionVol_K& volume = *scene.New<CollisionVol_K>("CollisionVol_K").Get();
    for (const Handle_K handle : { glow.GetHandle(), volume.GetHandle() })
        scene.Roots.push_back(handle);
    volume.Anims.Add(LinkTo<AnimFrame_K>(&lift));
    // Empty links stand behind the animation in one list and before it in the other, and must be
    // skipped without ending the walk through the list.
    volume.Anims.Add({});
    volume.MaterialAnims.Add({});
    volume.MaterialAnims.Add(LinkTo<MaterialAnim_K>(&glow));

    volume.StartAnims();
    volume.PlayMaterialAnims();
    scene.Run(0.5f);
    EXPECT_TRUE(lift.IsRunning() && glow.Flags.Has(MaterialAnimFlag::Playing));
    volume.StopAnims();
    volume.StopMaterialAnims();
    scene.Run(0.5f);
    EXPECT_FALSE(lift.IsRunning() || glow.Flags.Has(MaterialAnimFlag::Playing));
    // The lift ran for the first half second only; the second one passed after StopAnims.
    EXPECT_FLOAT_EQ(scene.Height(), 0.5f);
}
