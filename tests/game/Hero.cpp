/*
 * Loads the hero from records that are written in memory and checks him in two surroundings: a
 * bare scene, where his skeleton is posed at chosen times and single bones are measured, and a
 * stage with a renderer, where animations are looked up and frames compared pixel by pixel. Both
 * fixtures put their animation manager into gData before they load, and take it out again after
 * the scene is emptied. A pose stays on the shared skeleton until the next one replaces it.
 */
#include "../LIBPC_Common/Renderer/TestStage.h"
#include "Agents/AnimatedAgent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/Animation_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Cast/Animal.h"
#include "Scene/Geometry/MeshData_K.h"
#include "TestRecords.h"
#include "TestScene.h"
#include "Writer/Light.h"

#include <gtest/gtest.h>

namespace {

/// The hero's skeleton and what it can do.
class HeroTest : public testing::Test {
protected:
    // The classes have to be registered before the records that use them are loaded. Just the
    // skeleton and the animations are picked from all that the hero has, as measuring bones needs
    // no more. EXPECT is used since ASSERT returns from the function, which a constructor does not
    // allow.
    HeroTest()
    {
        gData.AnimationMgr = &Animations;
        Scene.RegisterClass<Skel_K>("Skel_K", "ObjectData_K");
        Scene.RegisterClass<MeshData_K>("MeshData_K", "PointsData_K");
        Scene.RegisterClass<Material_K>("Material_K", "BaseObject_K");
        writer::BigFile all, wanted;
        AddHero(all);
        for (const writer::Record& record : all.Records)
            if (record.Class == K_NameCrc("Skel_K") || record.Class == K_NameCrc("Animation_K"))
                wanted.Records.push_back(record);
        EXPECT_EQ(LoadRecords(Scene, wanted), "");
        Skeleton = dynamic_cast<Skel_K*>(Scene.FindResource(K_NameCrc("HERO_SKIN_DATA")).GetObject());
    }
    // The roots go first, so that the handles are checked in an empty scene. The global pointer is
    // cleared here because Animations is destroyed right after this body.
    ~HeroTest() override
    {
        Scene.Roots.clear();
        Scene.CheckHandles();
        gData.AnimationMgr = nullptr;
    }

    // The name has to exist as an animation: the result of the cast is dereferenced without a
    // check.
    const Animation_K& Find(const char* name) { return *dynamic_cast<Animation_K*>(Scene.FindResource(K_NameCrc(name)).GetObject()); }
    // The matrices have to be updated after the pose, or the bone would still be where the pose
    // before had it. The place is returned by value, so two calls can be compared though both use
    // the one skeleton.
    Vec3f              PlaceOf(const char* bone, const Animation_K& anim, float time)
    {
        Animation_K::ApplyPose(time, anim.Bones, *Skeleton);
        Skeleton->UpdateBoneMatrices();
        return Skeleton->FindBone(K_NameCrc(bone))->GetWorldMatrix().GetTranslation();
    }

    TestScene          Scene;
    AnimationManager_K Animations;
    Skel_K*            Skeleton = nullptr;
};

/// The hero as a game gets it, and a lamp that casts shadows.
class HeroOnStage : public testing::Test {
protected:
    HeroOnStage()
    {
        gData.AnimationMgr = &Animations;
        writer::BigFile file;
        AddHero(file);
        // Placed at (-9, 15, -11) later, the lamp is 21 away from him, well inside the 50 at which
        // it starts to fade.
        writer::AddOmni(file, "SUN", { .Color = {}, .FadeStart = 50, .Range = 60, .CastsShadows = true });
        EXPECT_EQ(LoadRecords(Stage, file), "");
        Hero = dynamic_cast<Node_K*>(Stage.FindResource(K_NameCrc("HERO")).GetObject());
    }
    ~HeroOnStage() override
    {
        Stage.Roots.clear();
        Stage.CheckHandles();
        gData.AnimationMgr = nullptr;
    }

    /// The pixels of a new frame.
    std::vector<uint32_t> Look(const char* name)
    {
        // Counted on by hand, as no game loop runs here to tell one frame from the next.
        ++gData.FrameCounter;
        Stage.Draw();
        Stage.Show(name);
        Renderer_K::Picture picture;
        Stage.Renderer->ReadBackBuffer(picture, false);
        // The picture comes as bytes, four to a pixel; as whole numbers, two pixels can be
        // compared at once.
        std::vector<uint32_t> pixels(static_cast<size_t>(picture.Pixels.GetCount()) / 4);
        std::memcpy(pixels.data(), picture.Pixels.Data(), pixels.size() * 4);
        return pixels;
    }

    TestStage          Stage;
    AnimationManager_K Animations;
    Node_K*            Hero = nullptr;
};

}  // namespace

TEST_F(HeroTest, FeetDoNotSlipOverTheGround)
{
    const struct {
        const char* name;
        float       speed, standing;
    } gaits[] = { { "HERO_WALK", 0.2f, 0.5f }, { "HERO_RUN", 1, 0.1f } };
    for (const auto& gait : gaits) {
        const Animation_K& anim = Find(gait.name);
        for (const char* foot : { "RIGHTTOEBASE", "LEFTTOEBASE" }) {
            constexpr int steps    = 60;
            int           standing = 0;
            for (int i = 0; i < steps; ++i) {
                const float dt = anim.Duration / steps, time = dt * static_cast<float>(i);
                const Vec3f from = PlaceOf(foot, anim, time), to = PlaceOf(foot, anim, time + dt);
                EXPECT_GT(to.y, 0.005f) << "in the ground";
                // A foot counts as standing if it is low at both ends of the step; one that is
                // just lifting or landing is left out.
                if (std::max(from.y, to.y) > 0.0078f)
                    continue;
                ++standing;
                EXPECT_NEAR((from.z - to.z) / dt, gait.speed, gait.speed * 0.42f) << gait.name << ' ' << foot << " at " << time;
            }
            // Guards against a check that never applied: of 60 steps more than 30 have to stand in
            // walking, more than 6 in running.
            EXPECT_GT(standing, gait.standing * steps) << gait.name;
        }
    }
}

TEST_F(HeroOnStage, KnowsItsAnimationsByNumber)
{
    EXPECT_TRUE(PlayAnim_K::FindSkeleton(*Hero));
    for (const Name_K number : { 0, 1, 7, 11, 26, 36, 37 })
        EXPECT_TRUE(AnimatedAgent_K::GetAnimOfNode(*Hero, number)) << number;
}

TEST_F(HeroOnStage, CastsItsShadowOnTheGroundAndNotOnItself)
{
    Hero->SetPosition({ 0, -0.1f, 0.5f });
    Hero->SetRotation(Quat::SetAxisAngle(2.6f, K_UpAxis));
    Stage.World->GetRoot()->AddSon(*Hero, false, true);
    Stage.AddWall({ 0, -0.1f, 0.5f }, 2, { 0.4f, 0.5f, 0.3f })->SetRotation(Quat::SetAxisAngle(K_Pi / 2, { 1, 0, 0 }));
    Stage.AddNode({ -9, 15, -11 }, dynamic_cast<Object_K*>(Stage.FindResource(K_NameCrc("SUN")).GetObject()));
    LightData_K::GetDefault()->Ambient = { 1, 1, 1 };

    // This frame is thrown away, else the first picture could differ from the second by more than
    // the shadow.
    Look("");  // textures come with the first frame
    const std::vector<uint32_t> shaded = Look("hero_with_shadow");
    Hero->ObjectDatas->Flags.Set(DataFlag::NoShadow);
    const std::vector<uint32_t> plain = Look("hero_without_shadow");

    int            onGround = 0, onHero = 0;
    // The bottom left pixel, taken as ground. A changed pixel that has this colour in the picture
    // without shadow is ground; any other is put down to the hero.
    const uint32_t ground = plain[(TestStage::Height - 1) * TestStage::Width];
    for (size_t i = 0; i < plain.size(); ++i)
        if (plain[i] != shaded[i])
            ++(plain[i] == ground ? onGround : onHero);
    EXPECT_GT(onGround, 100);
    EXPECT_EQ(onHero, 0);
}

TEST_F(HeroTest, RoundsCloseWithoutAJerk)
{
    for (const char* name : { "HERO_IDLE", "HERO_WALK", "HERO_RUN", "HERO_FALL" }) {
        const Animation_K& anim = Find(name);
        EXPECT_TRUE(anim.IsLooping());
        for (const char* bone : { "HEAD", "LEFTHAND", "TAIL4" }) {
            constexpr float dt     = 1 / 120.0f;
            const Vec3f     before = PlaceOf(bone, anim, anim.Duration - dt), end = PlaceOf(bone, anim, anim.Duration);
            const Vec3f     begin = PlaceOf(bone, anim, 0), after = PlaceOf(bone, anim, dt);
            EXPECT_LT(Vec3f::Distance(end, begin), 1e-3f) << name << ' ' << bone;
            // Equal places are not enough: the last step and the first must also be alike in
            // speed. Per step of 1/120 s they may differ by 0.35 / 120, about 0.003.
            EXPECT_LT(Vec3f::Distance(end - before, after - begin) / dt, 0.35f) << name << ' ' << bone;
        }
    }
}
