/*
 * Lets the last part of a pole swing and measures where its tip goes: at rest, dragged along,
 * pushed, and after a jump. The constructor changes the pole's bones before Start loads the
 * skeleton and hands it, with its owner, to the animation; Run then moves the owner and steps
 * world and animation together. End reads the tip relative to the owner, so the owner's own
 * movement doesn't show in it.
 */
#include "Animation/DynamicAnim2_K.h"

#include "TestSkeletons.h"

namespace {

/// A pole whose last part swings.
class TestSwing : public TestSkeletons {
public:
    TestSwing()
    {
        RegisterClass<DynamicAnim2_K>("DynamicAnim2_K", "Manipulator_K");
        // Has to stand before the next line: here back() is still the bone that swings, afterwards
        // it would be FLAGEND, which serves as the tip to measure.
        Pole.Bones.back().Text = "DYNAMICON;DYN_TENSION100;DYN_VISCOSITY100";
        Pole.Bones.push_back({ "FLAGEND", "FLAG", { 2, 2, 0 } });
    }
    void Start()
    {
        Skeleton = &Load("POLE");
        Owner    = AddNode({});
        World->Update(0);
        Swing = New<DynamicAnim2_K>("DynamicAnim2_K").Get();
        Roots.push_back(Swing->GetHandle());
        Swing->SetNode(Owner);
        Swing->SetSkeleton(Skeleton);
        Swing->Activate();
    }
    void Run(int frames, const Vec3f& speed = {})
    {
        constexpr float dt = 1 / 60.0f;
        for (int i = 0; i < frames; ++i) {
            Place += speed * dt;
            Owner->SetPosition(Place);
            Owner->InvalidateTransform();
            World->Update(dt);
            Swing->Update(dt);
        }
    }
    Vec3f End() const { return Skeleton->FindBone(K_NameCrc("FLAGEND"))->GetWorldMatrix().GetTranslation(); }

    Skel_K*         Skeleton = nullptr;
    Node_K*         Owner    = nullptr;
    DynamicAnim2_K* Swing    = nullptr;
    Vec3f           Place;
};

}  // namespace

TEST(DynamicAnim2_K, HangsALittleAndLagsBehind)
{
    TestSwing scene;
    scene.Start();
    EXPECT_TRUE(DynamicAnim2_K::HasDynamicBones(*scene.Skeleton));
    scene.Run(120);
    const Vec3f rest = scene.End();
    EXPECT_LT(rest.y, 2);
    EXPECT_GT(rest.y, 1.97f);
    EXPECT_NEAR(Vec3f::Distance(rest, { 1, 2, 0 }), 1, 1e-3f) << "bones keep their length";

    // The owner moves 20 / 60 * 5 = 1.67 along z, so a z below 0 means that the tip trails behind
    // its owner.
    scene.Run(20, { 0, 0, 5 });
    EXPECT_LT(scene.End().z, -0.02f) << "the end stays behind";
    scene.Run(200);
    ExpectNear(scene.End(), rest, 0.01f);
}

TEST(DynamicAnim2_K, IsPushedForOneFrame)
{
    const ForceCone cone{
        .Apex = { 2, 2, 3 }, .Direction = { 0, 0, 1 }, .Strength = 2000, .FullCosine = 0.8f, .EdgeCosine = 0.5f, .InnerDistance = 5
    };
    for (const bool isCone : { false, true }) {
        TestSwing scene;
        scene.Start();
        scene.Run(120);
        const float before = scene.End().z;
        // A push lasts one frame, so it is given again before every step; the 200 frames without
        // one let the tip settle back.
        for (int i = 0; i < 10; ++i) {
            isCone ? scene.Swing->AddForceCone(cone) : scene.Swing->AddForceSphere({ 2, 2, -0.5f, 2 }, 2000);
            scene.Run(1);
        }
        EXPECT_GT(scene.End().z, before + 0.05f);
        scene.Run(200);
        EXPECT_NEAR(scene.End().z, before, 0.01f);
    }
}

TEST(DynamicAnim2_K, BeginsAnewAfterAJump)
{
    TestSwing scene;
    scene.Start();
    scene.Run(60);
    scene.Place = { 100, 0, 0 };
    scene.Run(1);
    EXPECT_GT(scene.End().x, 1.99f);
}

TEST(DynamicAnim2_K, FollowsBonesThatMovedInMemoryAndObjectsThatWent)
{
    TestSwing scene;
    scene.Start();
    scene.Run(10);
    ASSERT_TRUE(scene.Skeleton->InsertBone(K_NameCrc("TONCUL"), K_NameCrc("SOL")));
    scene.Run(120);
    EXPECT_LT(scene.End().y, 2);
    // Without a node or a skeleton an update has to return without touching either.
    scene.Swing->SetNode(nullptr);
    scene.Swing->Update(0.1f);
    scene.Swing->SetSkeleton(nullptr);
    scene.Swing->Update(0.1f);
}
