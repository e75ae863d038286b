/*
 * Loads animations written in memory and checks how they are evaluated and searched. The fixture
 * sets the manager first, because loading turns names into numbers, and Load then takes a record
 * through reading and both later stages. Nod supplies most tests with two bones, HIPS and then
 * TETE, whose keys and messages differ enough to show which bone an answer came from.
 */
#include "Animation/Animation_K.h"

#include "Animation/AnimationManager_K.h"
#include "TestObjects.h"
#include "Writer/Animation.h"

#include <gtest/gtest.h>

namespace {

class AnimationTest : public testing::Test {
protected:
    AnimationTest()
    {
        gData.AnimationMgr = &Names;
        Objects.RegisterClass<Animation_K>("Animation_K", "ResourceObject_K");
        Anim = Objects.New<Animation_K>("Animation_K").Get();
        Objects.Roots.push_back(Anim->GetHandle());
    }
    ~AnimationTest() override { gData.AnimationMgr = nullptr; }

    void Load(const writer::Animation& animation)
    {
        writer::BigFile file;
        Load(writer::AddAnimation(file, "ANIM", animation).Data);
    }
    void Load(const writer::Block& data)
    {
        ReadCursor_K cursor(data.Bytes);
        Anim->Load(cursor);
        Anim->PostLoad1();
        Anim->PostLoad2();
        // A record must be read to its last byte; a rest would mean that reader and writer
        // disagree about the layout.
        EXPECT_EQ(cursor.Left(), 0u);
    }

    TestObjects        Objects;
    AnimationManager_K Names;
    Animation_K*       Anim = nullptr;
};

/// A nod that is told twice.
writer::Animation Nod()
{
    writer::Animation nod;
    nod.Duration = 2;
    nod.Bones.push_back({ .Name = "HIPS", .Messages = { { 1, 300 } } });
    writer::Animation::Bone head{ .Name = "TETE" };
    head.Rotation = { { 0, {} }, { 1, Quat::SetAxisAngle(0.5f, { 1, 0, 0 }) }, { 2, {} } };
    head.Position = { { 0, { 0, 1, 0 } }, { 2, { 0, 2, 0 } } };
    head.Messages = { { 0.25f, 300 }, { 1.5f, 301 } };
    nod.Bones.push_back(head);
    nod.Parts.push_back({ "HAT", { { 0, 1 }, { 1, 0 } } });
    return nod;
}

}  // namespace

TEST_F(AnimationTest, PosesEachBoneFromItsOwnKeys)
{
    Load(Nod());
    const AnimNodeFrame* const head = Anim->FindFrame(0);
    ASSERT_TRUE(head);

    NodeTRS bind, pose;
    bind.Scale = { 3, 3, 3 };
    const AnimBoneOverride lifted{ {}, { 0, 0, 5 }, 0 };
    // At time 1 the rotation is on its middle key, 0.5. The height is halfway from 1 to 2, and the
    // offset adds 5 to z. There are no keys for the scale, so it comes from the bind pose.
    AnimationNode_K::Evaluate(1, *head, Anim->Bones.Keys, &bind, &lifted, pose);
    EXPECT_NEAR(pose.Rotation.ToEuler().x, 0.5f, 0.002f);
    EXPECT_TRUE(pose.Position.IsEqual({ 0, 1.5f, 5 }));
    EXPECT_TRUE(pose.Scale.IsEqual({ 3, 3, 3 })) << "from the bind pose";

    AnimKeyHint3 hints;
    // Time 1.5 lies halfway between the keys at 1 and 2, so the angle is halfway from 0.5 to 0.
    // The hint keeps the number of the later key, 2.
    AnimationNode_K::EvaluateWithHints(1.5f, *head, Anim->Bones.Keys, hints, nullptr, pose);
    EXPECT_NEAR(pose.Rotation.ToEuler().x, 0.25f, 0.002f);
    EXPECT_EQ(hints.Rotation, 2);

    EXPECT_EQ(Anim->VisibilityFrames[0].Index, Names.GetMorphNameIndex(K_NameCrc("HAT")));
}

TEST_F(AnimationTest, ASingleKeyIsSetOnce)
{
    writer::Animation still;
    still.Bones.push_back({ .Name = "TETE", .Rotation = { { 0, Quat::SetAxisAngle(1, { 1, 0, 0 }) } }, .Flags = 0 });
    Load(still);

    NodeTRS      pose;
    AnimKeyHint3 hints;
    // With hints a list of one key is passed over and the pose stays as it was. Evaluate does
    // apply it, so a still bone needs one call of Evaluate before it is played with hints.
    AnimationNode_K::EvaluateWithHints(0.5f, Anim->Bones.Frames[0], Anim->Bones.Keys, hints, nullptr, pose);
    EXPECT_EQ(pose.Rotation.w, 1);
    AnimationNode_K::Evaluate(0.5f, Anim->Bones.Frames[0], Anim->Bones.Keys, nullptr, nullptr, pose);
    EXPECT_NEAR(pose.Rotation.ToEuler().x, 1, 0.002f);
}

TEST_F(AnimationTest, FindsItsMessagesByBone)
{
    Load(Nod());
    EXPECT_FLOAT_EQ(Anim->FindMessageTime(300, 0, 0), 0.25f);
    // With -1 all bones are searched, the hips first. Their message at 1 is found before the
    // head's, although that one is earlier in time.
    EXPECT_FLOAT_EQ(Anim->FindMessageTime(300, -1, 0), 1) << "in the order of the bones";
    // The start time is included: 1.5 still finds the message at 1.5, and 1.6 gives -1.
    EXPECT_FLOAT_EQ(Anim->FindMessageTime(301, 0, 1.5f), 1.5f);
    EXPECT_FLOAT_EQ(Anim->FindMessageTime(301, 0, 1.6f), -1);
    EXPECT_FLOAT_EQ(Anim->FindMessageTime(300, 7, 0), -1) << "no such bone";

    MessageList found(4);
    // Between 0.5 and 1 the head has nothing to send, and the message of the hips at 1 does not
    // count for it. From 0 on, the head's message at 0.25 is found.
    EXPECT_FALSE(Anim->DispatchBoneMessages(0, 0.5f, 1, 2, found));
    EXPECT_TRUE(Anim->DispatchBoneMessages(0, 0, 1, 2, found));
    EXPECT_EQ(found[0].Id, 300);
}

TEST_F(AnimationTest, RangesThatLeaveTheirListsCountAsNoKeys)
{
    writer::BigFile file;
    writer::Block   data = writer::AddAnimation(file, "ANIM", Nod()).Data;
    // The head's record lies before the empty list of materials and the one part.
    std::byte* const head  = data.Bytes.data() + data.Bytes.size() - (4 + 16 + 4) - 28;
    // A negative start, a range that just fits the three rotation keys, and a count far beyond the
    // list.
    const KeyRange   bad[] = { { -1, 2 }, { 0, 3 }, { 0, 0x7FFF } };
    std::memcpy(head + 8, bad, sizeof(bad));  // position, rotation, angles
    // Loading reports the damage but goes on to the end; only the ranges that do not fit are
    // emptied, and the messages of the same bone stay.
    Load(data);
    EXPECT_NE(Objects.Console.TakeOutput().find("is damaged"), std::string::npos);

    const AnimNodeFrame& frame = Anim->Bones.Frames[1];
    EXPECT_EQ(frame.Position.Count, 0);
    EXPECT_EQ(frame.Rotation.Count, 3) << "this one fits";
    EXPECT_EQ(frame.Euler.Count, 0);
    EXPECT_EQ(frame.Messages.Count, 2);
}

TEST_F(AnimationTest, TellsWhenItHasNoDuration)
{
    writer::Animation none = Nod();
    none.Duration          = 0;
    Load(none);
    EXPECT_NE(Objects.Console.TakeOutput().find("Null Anim 0.000000"), std::string::npos);
}
