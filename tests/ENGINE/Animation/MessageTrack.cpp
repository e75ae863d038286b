/*
 * Writes tracks of timed messages as bytes, loads them through a cursor and asks what a span of
 * time passes. Load expects the cursor to be used up, so a difference between writer and reader
 * shows at once; the damaged track goes around it and reads its own bytes. Resources are looked up
 * by name after loading, and the result depends on the kind of message as well as on the name.
 */
#include "Animation/MessageTrack.h"

#include "Rendering/MaterialAnim_K.h"
#include "Resources/Sound_K.h"
#include "TestObjects.h"
#include "Writer/Animation.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class MessageTrackTest : public testing::Test {
protected:
    void Load(const std::vector<writer::Message>& messages)
    {
        writer::Block block;
        writer::AddMessages(block, messages);
        ReadCursor_K cursor(block.Bytes);
        Track.Load(cursor);
        EXPECT_EQ(cursor.Left(), 0u);
    }

    TestObjects  Objects;
    MessageTrack Track;
};

}  // namespace

TEST_F(MessageTrackTest, CollectsWhatASpanOfTimePasses)
{
    // A span takes in its start and leaves out its end: 0 to 0.5 gives 100, and 0.5 to 0.6 gives
    // 101 and 102. The end of the track is the exception, so 0.96 to 1 still gives 104.
    Load({ { 0, 100 }, { 0.5f, 101 }, { 0.5f, 102 }, { 0.95f, 103 }, { 1, 104 } });
    const struct {
        float            from, to;
        int              filter;
        std::vector<int> ids;
    } cases[] = {
        { 0, 0, MsgNone, {} },
        { 0, 0.5f, MsgNone, { 100 } },
        { 0.5f, 0.6f, MsgNone, { 101, 102 } },
        { 0.5f, 0.6f, 102, { 102 } },
        { 0.96f, 1, MsgNone, { 104 } },
        { 0.9f, 0.1f, MsgNone, { 103, 104, 100 } },
        { 0.9f, 0.1f, 104, { 103, 104, 100 } },  // back to the beginning: the filter doesn't count
    };
    for (const auto& c : cases) {
        MessageList found(8);
        Track.Dispatch(c.from, c.to, 1, found, c.filter);
        std::vector<int> ids;
        for (int i = 0; i < found.GetCount(); ++i)
            ids.push_back(found[i].Id);
        EXPECT_EQ(ids, c.ids) << c.from << " to " << c.to << ", filter " << c.filter;
    }

    // Five messages lie in this span; a list with room for two takes two and drops the rest.
    MessageList small(2);
    Track.Dispatch(0, 1, 1, small);
    EXPECT_EQ(small.GetCount(), 2);

    CollectedMessage message;
    EXPECT_TRUE(Track.FindMessage(0.1f, 1, 1, 103, 0, message));
    EXPECT_FLOAT_EQ(message.Time, 0.95f);
    EXPECT_FALSE(Track.FindMessage(0.1f, 1, 1, 103, 7, message));
}

TEST_F(MessageTrackTest, NamesResourcesThatFitTheMessage)
{
    Objects.RegisterClass("ResourceObject_K", "BaseObject_K", nullptr);
    Objects.RegisterClass<Sound_K>("Sound_K", "ResourceObject_K");
    Objects.RegisterClass<MaterialAnim_K>("MaterialAnim_K", "ResourceObject_K");
    const Handle_K step = Objects.NewResourceObject(K_NameCrc("Sound_K"), K_NameCrc("STEP"));
    const Handle_K glow = Objects.NewResourceObject(K_NameCrc("MaterialAnim_K"), K_NameCrc("GLOW"));

    // A sound message accepts just a sound: GLOW exists, but as a material animation, so the
    // second message stays null.
    Load({ { 0, MsgStartSound, "STEP" },
           { 0, MsgStartSound, "GLOW" },
           { 0, MsgPlayMaterialAnim, "GLOW" },
           { 0, MsgStartSound, "NOTHING" },
           { 0, 200, "STEP" } });
    Track.ResolveHandles(*step.GetObject());
    const auto& messages = Track.Keys[0].Messages;
    EXPECT_EQ(messages[0].GetResource(), step);
    EXPECT_TRUE(messages[1].GetResource().IsNull());
    EXPECT_EQ(messages[2].GetResource(), glow);
    EXPECT_TRUE(messages[3].GetResource().IsNull());
    EXPECT_EQ(messages[4].Param1, K_NameCrc("STEP")) << "a plain number";

    Track.MarkHandles();
    EXPECT_EQ(Objects.GetHandleState(step), HandleRec_K::Mark::Used);
    Objects.ClearMarks();
}

TEST_F(MessageTrackTest, ADamagedTrackEndsTheLoad)
{
    writer::Block block;
    // Far fewer bytes follow 0xFFFFFFFF than so large a count would need, so the cursor has to
    // fail.
    block.Add(uint32_t{ 2 }).Add(0.0f).Add(uint32_t{ 0xFFFFFFFF }).Add(0.0f).Add(0.0f);
    ReadCursor_K cursor(block.Bytes);
    Track.Load(cursor);
    EXPECT_TRUE(cursor.Failed());
}
