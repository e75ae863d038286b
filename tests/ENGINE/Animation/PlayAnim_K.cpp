/*
 * Plays small animations on a pole and checks bone heights, layer times and messages after steps
 * of chosen length. TestPlay ties a node, a skinned body and a skeleton to a player; Make sends an
 * animation through writer and loader, and Lift builds one whose height can be read as a time.
 * Messages gather in a buffer of the animation manager until Heard swaps it. The sequence tests
 * put a queue in front of the same player, which moves on when a layer's animation ends.
 */
#include "Animation/PlayAnim_K.h"

#include "Animation/SequenceAnim_K.h"
#include "TestSkeletons.h"
#include "Writer/Animation.h"
#include "Writer/Material.h"

#include <gtest/gtest.h>

namespace {

// Brings nothing but the geometry type Skin; the skeleton comes from the node's ObjectDatas.
class TestBody : public Object_K {
public:
    TestBody() : Object_K(GeometryType::Skin) {}
};

/// A pole that is played with.
class TestPlay : public TestSkeletons {
public:
    explicit TestPlay(const writer::Skin& skin = {})
    {
        RegisterClass<TestBody>("TestBody", "Object_K");
        writer::BigFile cloth;
        writer::AddMaterial(cloth, "CLOTH", {});
        EXPECT_EQ(LoadRecords(*this, cloth), "");
        Node_K* const node = AddNode({});
        node->Object       = New<TestBody>("TestBody").Get();
        node->ObjectDatas  = &Load("POLE", skin);
        Skeleton           = static_cast<Skel_K*>(node->ObjectDatas);
        Player             = New<PlayAnim_K>("PlayAnim_K").Get();
        Roots.push_back(Player->GetHandle());
        // Comes last because the player takes the skeleton from the node here: whoever exchanges
        // ObjectDatas later has to call SetNode again, as HidesAndShowsParts does.
        EXPECT_TRUE(Player->SetNode(node));
    }

    HandleTo<Animation_K> Make(const char* name, const writer::Animation& animation)
    {
        writer::BigFile file;
        writer::AddAnimation(file, name, animation);
        EXPECT_EQ(LoadRecords(*this, file), "");
        return HandleTo<Animation_K>(FindResource(K_NameCrc(name)));
    }
    /// Lifts a bone by one unit a second.
    static writer::Animation Lift(const char* bone, float duration, float from = 0)
    {
        writer::Animation lift;
        lift.Duration = duration;
        // The height is from plus the time: Lift("HEAD", 4, 3) begins at 3 and has reached 4 after
        // one second and 7 at its end.
        lift.Bones.push_back({ .Name = bone, .Position = { { 0, { 0, from, 0 } }, { duration, { 0, from + duration, 0 } } } });
        return lift;
    }
    float HeightOf(const char* bone) const { return Skeleton->FindBone(K_NameCrc(bone))->Position.y; }

    /// Ids of all messages since the last call.
    std::vector<int> Heard()
    {
        // Counted before the swap, because the buffer that is being written becomes the one that
        // GetRegMessage reads. Those messages can still be read after Heard, until the next swap.
        const int        count = Animations.GetRegWriteBuffer().GetCount();
        std::vector<int> ids;
        Animations.SwapMessages();
        for (int i = 0; i < count; ++i)
            ids.push_back(Animations.GetRegMessage(i).Id);
        return ids;
    }

    Skel_K*     Skeleton = nullptr;
    PlayAnim_K* Player   = nullptr;
};

}  // namespace

TEST(PlayAnim_K, PlaysRoundAndRound)
{
    // Time wraps at the duration of 1, but a step that lands exactly on the end shows the end: 3
    // gives 1 and not 0, while 2.5 gives 0.5.
    const struct {
        float step, time;
    } cases[] = { { 0.25f, 0.25f }, { 1, 1 }, { 2.5f, 0.5f }, { 3, 1 } };
    for (const auto& c : cases) {
        TestPlay scene;
        scene.Player->PlayAnim(scene.Make("LIFT", TestPlay::Lift("HEAD", 1)), 0, false, 0);
        scene.Player->Update(c.step);
        EXPECT_FLOAT_EQ(scene.Player->GetLayerTime(0), c.time);
        EXPECT_NEAR(scene.HeightOf("HEAD"), c.time, 1e-3f);
    }
}

TEST(PlayAnim_K, TellsWhereABoneIsAndFromWhichItComes)
{
    TestPlay scene;
    Vec3f    start, direction;
    scene.World->GetRoot()->UpdateTransform();
    EXPECT_TRUE(scene.Player->GetBoneSegment(scene.Skeleton->FindBone(K_NameCrc("FLAG")), start, direction));
    ExpectNear(start, { 1, 2, 0 });
    ExpectNear(direction, { 1, 0, 0 });
    // The root comes from no other bone, so it has no segment; a null bone is refused in the same
    // way.
    EXPECT_FALSE(scene.Player->GetBoneSegment(scene.Skeleton->GetRoot(), start, direction));
    EXPECT_FALSE(scene.Player->GetBoneSegment(nullptr, start, direction));
}

TEST(PlayAnim_K, BlendsFromThePresentPose)
{
    TestPlay   scene;
    const auto low  = scene.Make("LOW", TestPlay::Lift("HEAD", 4));
    const auto high = scene.Make("HIGH", TestPlay::Lift("HEAD", 4, 3));
    scene.Player->PlayAnim(low, 0, true, 0);
    EXPECT_NEAR(scene.HeightOf("HEAD"), 0, 1e-3f) << "there was no pose to blend from";
    scene.Player->Update(1);

    AnimPlayParams slowly;
    slowly.Anim        = high;
    slowly.BlendFactor = 2;
    scene.Player->Play(slowly, 0);
    scene.Player->Update(0);
    // LOW was at height 1 after its second, so the blend has to begin there and not at the 3 where
    // HIGH begins.
    EXPECT_NEAR(scene.HeightOf("HEAD"), 1, 1e-3f);
    scene.Player->Update(1);
    EXPECT_FLOAT_EQ(scene.Player->GetLayerTime(0), 1) << "of the blend";
    EXPECT_NEAR(scene.HeightOf("HEAD"), 4, 1e-2f);
    scene.Player->Update(1.5f);
    // HIGH has had 0 + 1 + 1.5 = 2.5 seconds by now, which makes 3 + 2.5 = 5.5: the time spent
    // blending counts as time played.
    EXPECT_NEAR(scene.HeightOf("HEAD"), 5.5f, 1e-2f) << "as if it had played all the time";
}

TEST(PlayAnim_K, PassesOverBonesWithoutABindPose)
{
    TestPlay   scene;
    const auto lift = scene.Make("LIFT", TestPlay::Lift("NEW", 1));
    // The bone is added after loading and so has no bind pose. The animation names it, yet its
    // height has to stay exactly 0, with and without a blend.
    ASSERT_TRUE(scene.Skeleton->InsertBone(K_NameCrc("NEW"), K_NameCrc("HIPS")));
    scene.Player->PlayAnim(lift, 0, false, 0.5f);
    scene.Player->PlayAnim(lift, 0, true, 0);
    scene.Player->Update(0.01f);
    EXPECT_EQ(scene.HeightOf("NEW"), 0);
}

TEST(PlayAnim_K, BlendsStayOnTheSideWhereABoneIs)
{
    TestPlay scene;
    scene.Skeleton->FindBone(K_NameCrc("HEAD"))->Position = { 0, 20, 0 };  // farther than keys can say
    const auto lift                                       = scene.Make("LIFT", TestPlay::Lift("HEAD", 1));
    BoneClip   blend;
    // Builds and applies the blend without a player. It leads from 20 down to the animation's
    // small heights, so a value below -1 would mean that the far position had flipped to the other
    // side.
    lift->BuildTransition(0, 1, *scene.Skeleton, blend);
    for (const float time : { 0.0f, 0.5f, 1.0f }) {
        Animation_K::ApplyPose(time, blend, *scene.Skeleton);
        EXPECT_GT(scene.HeightOf("HEAD"), -1);
    }
}

TEST(PlayAnim_K, ALaterLayerWinsAndGivesBackWhatItMoved)
{
    TestPlay          scene;
    writer::Animation stand;
    stand.Bones.push_back({ .Name = "HEAD", .Position = { { 0, { 0, 7, 0 } } } });
    scene.Player->PlayAnim(scene.Make("STAND", stand), 0, false, 0);
    writer::Animation nod = TestPlay::Lift("HEAD", 1);
    nod.Loops             = false;
    scene.Player->PlayAnim(scene.Make("NOD", nod), 1, false, 0);
    // Both layers move HEAD: layer 0 holds it at 7, and layer 1 has reached 0.5, which is what has
    // to be seen.
    scene.Player->Update(0.5f);
    EXPECT_NEAR(scene.HeightOf("HEAD"), 0.5f, 1e-3f);

    // 0.5 + 0.6 = 1.1 passes the end of the nod, so layer 1 is emptied; the height is read after
    // one more step, when layer 0 has the bone to itself.
    scene.Player->Update(0.6f);
    EXPECT_FALSE(scene.Player->GetLayer(1).Anim) << "it doesn't loop";
    scene.Player->Update(0.1f);
    EXPECT_NEAR(scene.HeightOf("HEAD"), 7, 1e-3f);
}

TEST(PlayAnim_K, TellsWhatItPassesAndWhatAnInterruptionCutsOff)
{
    TestPlay          scene;
    writer::Animation walk = TestPlay::Lift("HEAD", 1);
    walk.Bones[0].Messages = { { 0.25f, 300 }, { 0.75f, 301 } };
    const auto anim        = scene.Make("WALK", walk);
    scene.Player->PlayAnim(anim, 0, false, 0);
    scene.Player->Update(0.5f);
    EXPECT_EQ(scene.Heard(), std::vector<int>{ 300 });
    EXPECT_EQ(scene.Animations.GetRegMessage(0).Anims[0], anim);
    EXPECT_EQ(scene.Animations.GetRegMessage(0).Bone, TestSkeletons::BoneOf("HEAD"));

    // Playing nothing interrupts the walk at 0.5. The message at 0.75 is still ahead and is sent
    // at once, so that a listener doesn't miss it; the step after that must not send it again.
    scene.Player->PlayAnim({}, 0, false, 0);
    EXPECT_EQ(scene.Heard(), std::vector<int>{ 301 });
    scene.Player->Update(1);
    EXPECT_TRUE(scene.Heard().empty());
}

TEST(PlayAnim_K, MarkedPartsArePlayedAsOftenAsTheySay)
{
    for (const float step : { 0.1f, 0.35f, 5.0f }) {
        TestPlay          scene;
        writer::Animation jump = TestPlay::Lift("HIPS", 1);
        jump.Loops             = false;
        // The 2 asks for two repeats, so 300 is passed three times. The part from 0.2 to 0.4 adds
        // 2 * 0.2 to the duration of 1, which makes 1.4 seconds in all. A single step of 5 has to
        // find the same messages as many small ones.
        jump.Bones[0].Messages = { { 0.2f, MsgLoopStart }, { 0.3f, 300 }, { 0.4f, MsgLoopEnd, 2u }, { 0.8f, 301 } };
        scene.Player->PlayAnim(scene.Make("JUMP", jump), 0, false, 0);
        int rounds = 0, ends = 0, steps = 0;
        // The limit of 100 steps keeps a loop that doesn't end from hanging the test.
        for (; scene.Player->GetLayer(0).Anim && steps < 100; ++steps) {
            scene.Player->Update(step);
            for (const int id : scene.Heard())
                rounds += id == 300, ends += id == 301;
        }
        EXPECT_EQ(rounds, 3) << step;
        EXPECT_EQ(ends, 1) << step;
        // These two bounds enclose 1.4 with 0.01 to spare for rounding: the steps taken must reach
        // the end, and one step fewer must not have gone beyond it.
        EXPECT_GT(static_cast<float>(steps) * step, 1.39f);
        EXPECT_LT(static_cast<float>(steps - 1) * step, 1.41f) << "it ends in the step that passes its end";
    }
}

TEST(PlayAnim_K, DistantOnesStepMoreRarely)
{
    TestPlay scene;
    scene.Player->PlayAnim(scene.Make("LIFT", TestPlay::Lift("HEAD", 1)), 0, false, 0);
    scene.Player->UpdatePeriod = 0.1f;
    scene.Player->Update(0.04f);
    scene.Player->Update(0.04f);
    EXPECT_EQ(scene.Player->GetLayerTime(0), 0);
    // 0.04 + 0.04 = 0.08 is still short of the period. The third step makes 0.12, and all of it is
    // played, not just 0.1, so no time is lost.
    scene.Player->Update(0.04f);
    EXPECT_FLOAT_EQ(scene.Player->GetLayerTime(0), 0.12f);
}

TEST(PlayAnim_K, HidesAndShowsParts)
{
    TestPlay scene;
    scene.Player->GetNode()->ObjectDatas = &scene.Load("DRESSED", { { TestSkeletons::MakePart("HAT", 2) } });
    ASSERT_TRUE(scene.Player->SetNode(scene.Player->GetNode()));
    writer::Animation undress = TestPlay::Lift("HEAD", 1);
    // A key holds until the next one: at 0.25 the hat still has the 1 from the beginning, at 0.75
    // it has the 0 from 0.5 and is hidden.
    undress.Parts.push_back({ "HAT", { { 0, 1 }, { 0.5f, 0 } } });
    scene.Player->PlayAnim(scene.Make("UNDRESS", undress), 0, false, 0);
    scene.Player->Update(0.25f);
    EXPECT_FALSE(scene.Player->GetSkel()->IsPartHidden(K_NameCrc("HAT")));
    scene.Player->Update(0.5f);
    EXPECT_TRUE(scene.Player->GetSkel()->IsPartHidden(K_NameCrc("HAT")));
}

TEST(SequenceAnim_K, AnimationsFollowEachOther)
{
    TestPlay   scene;
    const auto make = [&](const char* name, float height) {
        writer::Animation anim = TestPlay::Lift("HEAD", 1, height);
        anim.Loops             = false;
        AnimPlayParams params;
        params.Anim = scene.Make(name, anim);
        return params;
    };
    SequenceAnim_K& sequence = *scene.New<SequenceAnim_K>("SequenceAnim_K").Get();
    scene.Roots.push_back(sequence.GetHandle());
    sequence.SetPlayer(scene.Player);

    const AnimPlayParams first = make("FIRST", 1), second = make("SECOND", 2), third = make("THIRD", 3);
    sequence.PlayNow(first, 0);
    sequence.Append(second, 0);
    // Takes the place of what was waiting, so SECOND is dropped. When THIRD has ended too, the
    // layer is therefore empty.
    sequence.SetNext(third, 0);
    const auto plays = [&] { return scene.Player->GetLayer(0).Anim; };
    EXPECT_EQ(plays(), first.Anim);
    scene.Player->Update(1.1f);
    EXPECT_EQ(plays(), third.Anim) << "instead of the second";
    scene.Player->Update(2);
    EXPECT_FALSE(plays());

    sequence.Stop(-1, false);
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(sequence.Append(first, 0), i);
    // With eight entries waiting, a ninth overwrites the last one and gets its index, 7. That is
    // why the eighth Next below plays SECOND and another one finds nothing.
    EXPECT_EQ(sequence.Append(second, 0), 7) << "a full queue";
    for (int i = 0; i < 8; ++i)
        EXPECT_TRUE(sequence.Next(0));
    EXPECT_EQ(plays(), second.Anim);
    EXPECT_FALSE(sequence.Next(0));
}

TEST(SequenceAnim_K, AMixOfLayersHasAQueueForEach)
{
    TestPlay          scene;
    writer::Animation wave = TestPlay::Lift("FLAG", 1);
    wave.Loops             = false;
    AnimPlayParams params;
    params.Anim              = scene.Make("WAVE", wave);
    SequenceAnim_K& sequence = *scene.New<SequenceAnim_K>("SequenceMixAnim_K").Get();
    scene.Roots.push_back(sequence.GetHandle());
    sequence.SetPlayer(scene.Player);
    // Layer 2 plays while an entry waits for layer 0. The end at 1 second concerns layer 2 alone,
    // so layer 0 stays empty until Next(0) is called for it.
    sequence.PlayNow(params, 2);
    sequence.Append(params, 0);
    scene.Player->Update(1.5f);
    EXPECT_FALSE(scene.Player->GetLayer(2).Anim);
    EXPECT_FALSE(scene.Player->GetLayer(0).Anim) << "another layer's end doesn't move it on";
    EXPECT_TRUE(sequence.Next(0));
    EXPECT_TRUE(scene.Player->GetLayer(0).Anim);
}

TEST(PlayAnim_K, FindsEarlierKeysAfterItsTimeWasSetBack)
{
    TestPlay          scene;
    writer::Animation stairs = TestPlay::Lift("HEAD", 4);
    stairs.Bones[0].Position = { { 0, {} }, { 1, { 0, 1, 0 } }, { 2, { 0, 2, 0 } }, { 3, { 0, 3, 0 } }, { 4, { 0, 4, 0 } } };
    scene.Player->PlayAnim(scene.Make("STAIRS", stairs), 0, false, 0);
    scene.Player->Update(2.5f);

    // At 2.5 the player is between the keys at 2 and 3. After the jump back it needs the keys at 1
    // and 2 for the time 1.5, so a search that just goes forward from the last key would miss
    // them.
    scene.Player->SetLayersTime(0.5f);
    scene.Player->Update(1);
    EXPECT_NEAR(scene.HeightOf("HEAD"), 1.5f, 0.01f);
}

TEST(PlayAnim_K, ABlendLeavesALongBoneAsLongAsItIs)
{
    TestPlay          scene;
    writer::Animation nod;
    nod.Bones.push_back({ .Name = "HEAD", .Rotation = { { 0, {} }, { 1, Quat::SetAxisAngle(1, K_UpAxis) } } });
    const auto anim                                                   = scene.Make("NOD", nod);
    // Changes the bind pose, and the animation has nothing but rotation keys. The height must
    // therefore be 12 both early in the blend and two seconds on.
    scene.Skeleton->GetOriginalNode(scene.BoneOf("HEAD"))->Position.y = 12;
    scene.Player->PlayAnim(anim, 0, false, 0);
    scene.Player->Update(0.1f);

    scene.Player->PlayAnim(anim, 0, true, 0);
    for (const float step : { 0.1f, 2.0f }) {
        scene.Player->Update(step);
        EXPECT_FLOAT_EQ(scene.HeightOf("HEAD"), 12);
    }
}

TEST(PlayAnim_K, PaintsAndMorphsItsSkin)
{
    TestPlay          scene({ { TestPlay::MakePart("BANNER", 3, { "WAVE" }) } });
    writer::Animation flutter{ .Duration = 2 };
    // The message lies at 1.25, between the two updates: the first stops at 1, halfway through the
    // offset and the morph, and the second goes to 1.5 and colours the cloth green.
    flutter.Bones.push_back({ .Name = "HEAD", .Messages = { { 1.25f, MsgColor, 0x00FF00u, 0, 0, "CLOTH" } } });
    flutter.Materials.push_back({ .Name = "CLOTH", .OffsetU = { { 0, 0 }, { 2, 1 } } });
    flutter.Morphs.push_back({ "WAVE", { { 0, 0 }, { 2, 1 } } });
    scene.Player->PlayAnim(scene.Make("FLUTTER", flutter), 0, false, 0);
    const Material_K& cloth = *scene.Skeleton->FindObjectByText("CLOTH");

    scene.Player->Update(1);
    EXPECT_NEAR(cloth.Offset.x, 0.5f, 0.01f);
    EXPECT_NEAR(scene.Skeleton->GetMorphEntry(scene.Animations.GetMorphNameIndex(K_NameCrc("WAVE"))).Weight, 0.5f, 0.01f);
    scene.Player->Update(0.5f);
    EXPECT_TRUE(cloth.Color.ToVec3().IsEqual({ 0, 1, 0 }));
}
