/*
 * Checks the tables and message buffers of the animation manager. Names of bones and nodes get
 * fixed or new numbers, skeletons of one name share a counted entry, and messages written during a
 * frame can be read after SwapMessages, until the next swap.
 */
#include "Animation/AnimationManager_K.h"

#include "TestObjects.h"

#include <gtest/gtest.h>

namespace {

class AnimationManagerTest : public testing::Test {
protected:
    void Collect(int count, int id = 5)
    {
        for (int i = 0; i < count; ++i) {
            Anims.PushRegMessage();
            TrackMessage message;
            message.Id = id;
            // The time equals the number of the message, so a reader can tell which one it got.
            Anims.GetRegWriteBuffer().Add(message, static_cast<float>(i));
        }
    }

    TestObjects        Objects;
    AnimationManager_K Anims;
};

}  // namespace

TEST_F(AnimationManagerTest, NumbersStandardNamesAndThenAnyOthers)
{
    EXPECT_EQ(Anims.GetBoneNameIndex(K_NameCrc("TETE")), 0);
    EXPECT_EQ(Anims.GetBoneNameIndex(K_NameCrc("HIPS")), 25);
    EXPECT_EQ(Anims.GetBoneNameIndex(K_NameCrc("DYN16")), AnimationManager_K::LastDynBone);
    EXPECT_EQ(Anims.GetBoneNameIndex(K_NameCrc("HIDE_01")), AnimationManager_K::FirstHideBone);
    EXPECT_EQ(Anims.GetNodeNameIndex(K_NameCrc("FACE")), 5);
    // The standard names end at 69, so the first unknown name gets 70. Compact must not change
    // numbers already given out.
    EXPECT_EQ(Anims.GetBoneNameIndex(K_NameCrc("TAIL")), 70);
    EXPECT_EQ(Anims.GetBoneNameIndex(K_NameCrc("WING")), 71);
    Anims.Compact();
    EXPECT_EQ(Anims.GetBoneNameIndex(K_NameCrc("TAIL")), 70);
}

TEST_F(AnimationManagerTest, MessagesCanBeReadForOneFrame)
{
    Collect(3);
    Anims.SwapMessages();
    // This goes to the other buffer and must not disturb the three messages being read.
    Collect(1, 6);
    EXPECT_EQ(Anims.GetRegMessage(2).Time, 2);
    EXPECT_EQ(Anims.GetRegMessage(2).Id, 5);

    Anims.SwapMessages();
    EXPECT_EQ(Anims.GetRegMessage(0).Id, 6);
    // One message was written before this swap, so number 2 is out of range: it gives MsgNone and
    // a line on the console.
    EXPECT_EQ(Anims.GetRegMessage(2).Id, MsgNone);
    EXPECT_NE(Objects.Console.TakeOutput().find(">? Invalid GetRegMessage() 2/1"), std::string::npos);
}

TEST_F(AnimationManagerTest, TooManyMessagesInOneFrameAreDroppedAndToldOnce)
{
    Collect(600);
    // A frame holds 512 messages, numbered 0 to 511. When it is full the answer is 512, which is
    // no valid number.
    EXPECT_EQ(Anims.PushRegMessage(), 512);
    const std::string output = Objects.Console.TakeOutput();
    const size_t      told   = output.find(" 512 Nb of 5");
    ASSERT_NE(told, std::string::npos);
    EXPECT_EQ(output.find(" 512 Nb of 5", told + 1), std::string::npos);

    Anims.SwapMessages();
    EXPECT_EQ(Anims.GetRegMessage(511).Time, 511);
    EXPECT_EQ(Anims.GetRegMessage(512).Id, MsgNone);
}

TEST_F(AnimationManagerTest, WritesOutTheNamesOfBonesAndNodes)
{
    EXPECT_EQ(Anims.BoneNameText(15), std::to_string(static_cast<int32_t>(K_NameCrc("SOL"))));
    EXPECT_EQ(Anims.NodeNameText(0), std::to_string(static_cast<int32_t>(K_NameCrc("SKIN"))));
}

TEST_F(AnimationManagerTest, SkeletonsOfOneNameShareAnEntry)
{
    const int wolf = Anims.AddSkel(K_NameCrc("WOLF"));
    const int bear = Anims.AddSkel(K_NameCrc("BEAR"));
    EXPECT_EQ(Anims.AddSkel(K_NameCrc("WOLF")), wolf);
    EXPECT_NE(wolf, bear);

    // WOLF was added twice, so one release leaves it in place and CROW gets a new entry. After the
    // second release DEER takes the wolf's old number.
    Anims.ReleaseSkel(wolf);
    EXPECT_EQ(Anims.AddSkel(K_NameCrc("CROW")), 2) << "a wolf lives still";
    Anims.ReleaseSkel(wolf);
    EXPECT_EQ(Anims.AddSkel(K_NameCrc("DEER")), wolf) << "the place is free again";
}
