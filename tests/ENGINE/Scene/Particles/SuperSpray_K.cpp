/*
 * Plays a particle effect on a node in fixed time steps and checks the births, deaths, movement
 * and bounds of its particles. Tests change the emitter's values, call Play to set up the data and
 * the spray from them, then Run, and read the particles from the shared pool through the block
 * that the data names. The last tests put an agent in charge, which starts and stops the effect,
 * moves its node after a leader or a bone, and passes on a colour and a spline.
 */
#include "Scene/Particles/SuperSpray_K.h"

#include "Agents/ParticlesAgent_K.h"
#include "Collision/Sphere.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/Particles/Particles_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

// A power of two, so that sums of steps are exact and ages can be compared without drift.
constexpr float Step = 1 / 64.0f;

/// A skeleton with one bone, number 2: one unit ahead of its node and lying on its side.
class TestSkeleton : public ObjectDatas_K {
public:
    // The matrix is filled in for any bone, and only the result tells whether the bone exists. A
    // caller that ignored it would be one unit off, which the test with bone 7 would show.
    bool GetBoneWorldMatrix(int bone, Mat4x4* matrix) const override
    {
        *matrix = Mat4x4::FromTRUniform({ 0, 0, 1 }, Side, 1);
        return bone == 2;
    }
    bool GetBoneWorldRotation(int bone, Quat* rotation) const override
    {
        *rotation = Side;
        return bone == 2;
    }
    const Quat Side = Quat::SetAxisAngle(K_Pi / 2, { 0, 0, 1 });
};

/// An effect of one emitter at the origin, that throws particles straight up.
class SprayTest : public testing::Test {
protected:
    SprayTest()
    {
        Game.RegisterClass<Particles_K>("Particles_K", "Object_K");
        Game.RegisterClass<ParticlesData_K>("ParticlesData_K", "ObjectData_K");
        Effect = Game.New<Particles_K>("Particles_K").Get();
        Effect->Emitters.SetSize(1);
        ParticleEmitterDef&          emitter = Effect->Emitters[0];
        const std::vector<std::byte> empty(200);
        // Loading from 200 zero bytes leaves the tracks empty. The values are set after it because
        // Load would overwrite them.
        ReadCursor_K                 cursor(empty);
        emitter.Load(cursor);  // no track has a key
        emitter.Values.Flags        = EmitterFlag::Loops;
        emitter.Values.MaxParticles = 64;
        emitter.Values.Rate         = 32;
        emitter.Values.Speed        = 1;
        emitter.Values.Duration     = 1;
        emitter.Values.Lifetime     = 0.5f;
        emitter.Values.Width = emitter.Values.Height = 1;

        Node              = Game.AddNode({});
        Node->Object      = Effect;
        Node->ObjectDatas = Data = Game.New<ParticlesData_K>("ParticlesData_K").Get();
    }

    // To be changed before Play, which sets up the node's data from the emitters.
    ParticleEmitterDef::Params& Values() { return Effect->Emitters[0].Values; }

    // The spray is put among the roots because the fixture's plain pointer doesn't keep it alive.
    // It gets its node before Reset, which may already take that node out of the world.
    SuperSpray_K& Play()
    {
        Data->Setup(Effect->Emitters, {});
        Spray = Game.New<SuperSpray_K>("SuperSpray_K").Get();
        Game.Roots.push_back(Spray->GetHandle());
        Spray->SetNode(Node);
        Spray->Reset();
        return *Spray;
    }
    // Advances the pool's clock, then the spray, then the transforms. Part steps are dropped: 0.2
    // s is 12.8 steps, so 12 are run.
    void Run(float seconds)
    {
        for (int i = 0; i < static_cast<int>(seconds / Step); ++i) {
            gData.ParticlesMgr->Update(Step);
            Spray->Update(Step);
            Game.World->GetRoot()->UpdateTransform();
        }
    }
    // Goes through TouchBlock and not GetBlock, so that looking at a block whose elements were
    // taken gives an empty list and doesn't fill it.
    std::vector<const ParticleElement_K*> Live()
    {
        std::vector<const ParticleElement_K*> live;
        if (ParticleBlock_K* const block = gData.ParticlesMgr->TouchBlock(Data->Emitters[0].Block))
            for (int i = block->GetFirst(); i >= 0; i = block->Get(i).Next)
                live.push_back(&block->Get(i));
        return live;
    }

    TestGame         Game;
    Particles_K*     Effect = nullptr;
    Node_K*          Node   = nullptr;
    ParticlesData_K* Data   = nullptr;
    SuperSpray_K*    Spray  = nullptr;
};

}  // namespace

TEST_F(SprayTest, GivesItsRateAndLetsThemDie)
{
    Play();
    Run(3 * Step);
    EXPECT_EQ(Live().size(), 1u);  // 1.5 owed, after exactly 1 gave nothing
    Run(2);
    // 32 a second, each living for 0.5 s, leaves 16 alive at a time.
    EXPECT_NEAR(static_cast<float>(Live().size()), 16, 2);    // half a second lives
    EXPECT_NEAR(Node->BSphere.y + Node->BSphere.w, 1, 0.1f);  // the node's own sphere is the largest
    // Stopping ends the births but lets the living finish their 0.5 s. With the last of them the
    // node leaves the world, and Resume brings it back at once, before any step.
    Spray->StopEmitting();
    Run(0.6f);
    EXPECT_TRUE(Live().empty());
    EXPECT_TRUE(Node->Flags.Has(NodeFlag::OutOfWorld));
    Spray->Resume();
    EXPECT_FALSE(Node->Flags.Has(NodeFlag::OutOfWorld));
    Run(0.2f);
    EXPECT_FALSE(Live().empty());
}

TEST_F(SprayTest, BurstComesAtOnceAndOnce)
{
    Values().Flags    = EmitterFlag::Burst;
    Values().Duration = 0.25f;
    Play();
    // Resuming a spray that is already emitting must not add a second burst.
    Spray->Resume();
    Run(Step);
    // A burst gives as many as Rate at once, not Rate times Duration, which would be 8.
    EXPECT_EQ(Live().size(), 32u);
    for (const ParticleElement_K* particle : Live())
        EXPECT_FLOAT_EQ(particle->Age, Step);
    Run(1);
    EXPECT_TRUE(Live().empty());
    EXPECT_FALSE(Spray->IsEmitting());
    Spray->Restart();
    Run(Step);
    EXPECT_EQ(Live().size(), 32u);
}

TEST_F(SprayTest, WaitsForItsStartWhenItSaysSo)
{
    Values().Flags = { EmitterFlag::Loops, EmitterFlag::StartsStopped };
    Play();
    EXPECT_TRUE(Node->Flags.Has(NodeFlag::OutOfWorld));
    Run(1);
    EXPECT_TRUE(Live().empty());
}

TEST_F(SprayTest, ParticlesBounceOnPlanes)
{
    Values().Flags    = { EmitterFlag::Loops, EmitterFlag::Collides, EmitterFlag::Rectangle };
    Values().Speed    = 0;
    Values().Gravity  = 10;
    Values().Lifetime = 4;
    // The fall of 1 takes sqrt(2 / 10) = 0.45 s and ends at a speed of 4.47. Half of that, 2.24,
    // carries a particle 2.24 * 2.24 / 20 = 0.25 up again, to -0.75.
    Values().Bounce   = 0.5f;
    Values().Friction = 1;
    // 16 a second for 4 s come to 64, just what MaxParticles allows.
    Values().Rate     = 16;
    Mat4x4 floor;
    floor.SetTranslation({ 0, -1, 0 });
    Effect->Planes.Add(floor);
    Play();
    Game.World->GetRoot()->UpdateTransform();
    float highest = -1;
    for (int i = 0; i < 200; ++i) {
        Run(Step);
        for (const ParticleElement_K* particle : Live()) {
            ASSERT_GE(particle->DrawnPosition.y, -1);
            // Younger particles are left out, as they may still be on their first fall from above
            // the height of the bounce.
            if (particle->Age > 0.6f)  // it has fallen for 0.45 s
                highest = std::max(highest, particle->DrawnPosition.y);
        }
    }
    EXPECT_NEAR(highest, -0.75f, 0.06f);  // a quarter of the height
}

TEST_F(SprayTest, GroupsHoldEveryParticle)
{
    Values().Rate     = 1000;
    Values().Lifetime = 9;
    Values().ShapeB   = 1;
    Values().ShapeD   = 3;
    Play();
    Data->Emitters[0].MaxParticles = 8;  // fewer than the block has
    Run(1);
    int              count = 0;
    ParticleBlock_K& block = *gData.ParticlesMgr->TouchBlock(Data->Emitters[0].Block);
    for (const ParticleGroupSphere& group : Data->Emitters[0].GetGroups()) {
        count += group.Count;
        // A group is a run of the live list: it starts at First and takes Count elements along
        // Next. The small margin allows for rounding.
        for (int i = 0, element = group.First; i < group.Count; ++i, element = block.Get(element).Next)
            EXPECT_LE(Vec3f::Distance(block.Get(element).DrawnPosition, group.Sphere.ToVec3()), group.Sphere.w * 1.001f + 1e-4f);
    }
    // All 64 are still found in eight groups, so lowering the limit under a filled block loses
    // none of them.
    EXPECT_EQ(count, 64);
    EXPECT_EQ(Data->Emitters[0].GetGroups().size(), 8u);

    CollisionHit_K      hit[1];
    const CollisionMask particles{ 0x7, HitKind::Particles };
    EXPECT_EQ(Effect->QuerySweptSphere(*Node, Data, { 0, 0, 0, 1 }, {}, 0, hit, particles, {}), 0);  // no material, no surface
}

TEST_F(SprayTest, OddNumbersGiveNoOddPlaces)
{
    Values().Flags           = { EmitterFlag::Loops, EmitterFlag::Disc };  // all directions are null
    Values().WobbleAmplitude = 1;                                          // without a period
    Values().Duration        = 0;
    Values().Lifetime        = 0;
    Values().Rate            = 200;
    Play();
    Run(1);
    // A lifetime, duration or period of zero would give infinities or NaN if divided by. The
    // node's sphere is checked as well because there may be no live particle for the loop to look
    // at.
    EXPECT_TRUE(std::isfinite(Node->BSphere.w));
    for (const ParticleElement_K* particle : Live())
        EXPECT_TRUE(std::isfinite(particle->DrawnPosition.GetNorm()));
}

TEST_F(SprayTest, GoesOnAfterItsParticlesWereTaken)
{
    Play();
    Run(0.5f);
    // The pool's clock runs on for 5 s while the spray stands still, so its block counts as unused
    // and Shrink may take the elements.
    gData.ParticlesMgr->Update(5);
    gData.ParticlesMgr->Shrink();
    EXPECT_TRUE(Live().empty());
    Run(0.2f);
    // 12 steps at half a particle each give 6: the spray has filled its block again and gone on.
    EXPECT_NEAR(static_cast<float>(Live().size()), 6, 2);
}

TEST_F(SprayTest, AgentRunsItAndFollowsANode)
{
    Data->Setup(Effect->Emitters, {});
    auto& agent = *static_cast<ParticlesAgent_K*>(Game.Scripts.NewAgentOfClassName("ParticlesAgent_K").Get());
    Game.Roots.push_back(agent.GetHandle());
    agent.SetNode(Node);
    Node_K* const leader = Game.AddNode({ 5, 0, 0 });
    Game.World->GetRoot()->UpdateTransform();
    Game.Manipulators.Update(Step);
    EXPECT_FLOAT_EQ(agent.GetEmissionTime(0), 0);  // not active yet

    agent.Restart();
    agent.AttachTo(leader, nullptr, 3);
    // The leader moves after the effect was attached, so the node at x = 7 shows that it is
    // followed and not just placed once.
    leader->SetWorldPosition({ 7, 1, 0 });
    Game.World->GetRoot()->UpdateTransform();
    Game.Manipulators.Update(Step);
    EXPECT_FLOAT_EQ(agent.GetEmissionTime(0), Step);
    EXPECT_FLOAT_EQ(Node->GetWorldPosition().x, 7);

    agent.Deactivate();
    Game.Manipulators.Update(Step);
    // The time stands still at one step, so an attached effect stops with its agent.
    EXPECT_FLOAT_EQ(agent.GetEmissionTime(0), Step);

    agent.AttachTo(nullptr);
    agent.StartAt(*leader);
    agent.Deactivate();  // runs on
    Game.Manipulators.Update(Step);
    EXPECT_FLOAT_EQ(agent.GetEmissionTime(0), Step);
    EXPECT_EQ(agent.GetEffectName(), Effect->GetNameId());
}

TEST_F(SprayTest, AgentFollowsABone)
{
    Game.RegisterClass<TestSkeleton>("TestSkeleton", "ObjectData_K");
    Data->Setup(Effect->Emitters, {});
    auto& agent = *static_cast<ParticlesAgent_K*>(Game.Scripts.NewAgentOfClassName("ParticlesAgent_K").Get());
    Game.Roots.push_back(agent.GetHandle());
    agent.SetNode(Node);
    auto* const skeleton = Game.New<TestSkeleton>("TestSkeleton").Get();
    Game.Roots.push_back(skeleton->GetHandle());
    Node_K* const leader = Game.AddNode({ 5, 0, 0 });
    leader->SetRotation(Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
    Game.World->GetRoot()->UpdateTransform();

    agent.AttachTo(leader, skeleton, 2);
    // The leader's quarter turn takes the bone's offset from +z to +x, so 5 + 1 = 6. No update
    // runs in between: AttachTo places the node itself.
    EXPECT_TRUE(Node->GetWorldPosition().IsEqual({ 6, 0, 0 }));
    EXPECT_NEAR(Node->WorldRot.RotateVec3(K_UpAxis).z, 1, 1e-5f);  // the bone's side, turned with the leader
    // The skeleton doesn't know bone 7, so the effect falls back to the leader's own place.
    agent.AttachTo(leader, skeleton, 7);
    EXPECT_TRUE(Node->GetWorldPosition().IsEqual({ 5, 0, 0 }));
}

TEST_F(SprayTest, AgentGivesItsEmitterAColourAndASpline)
{
    auto& agent = *static_cast<ParticlesAgent_K*>(Game.Scripts.NewAgentOfClassName("ParticlesAgent_K").Get());
    Game.Roots.push_back(agent.GetHandle());
    agent.SetEmitter(&Play());
    agent.SetEmissionVector({ 0, 255, 0 }, 0);
    agent.SetEmissionVector({ 255, 0, 0 }, 1);  // there is only one
    Run(0.2f);
    ASSERT_FALSE(Live().empty());
    // Green alone shows that the colour for emitter 1 was ignored and didn't overwrite that of
    // emitter 0.
    EXPECT_GT(Live()[0]->BaseColour.y, 0);
    EXPECT_EQ(Live()[0]->BaseColour.x, 0);

    for (const char* const shape : { "Spline_K", "TestBall" }) {
        const HandleTo<Node_K> source = Game.NewNode();
        source->Object                = Game.New<Object_K>(shape).Get();
        agent.SetEmitterSourceNode(source);
        // A handle doesn't keep its node alive. After the check the node is still there only if
        // the agent has kept it, which it does for a spline and not for another shape.
        Game.CheckHandles();
        EXPECT_EQ(source.IsValid(), shape == std::string_view("Spline_K")) << "nobody else holds it";
    }
}
