/*
 * Checks the life of handles: a handle is a word with a record number in its upper bits and an
 * 8-bit key below, and it gives an object only while both fit. Objects made by Add stay until
 * DeleteHandle takes them or a check finds no way to them from Roots over Links. The fixture
 * builds a manager of its own for each test.
 */
#include "Kernel/HandleManager_K.h"

#include "Resources/ResourceObject_K.h"
#include "TestObjects.h"

#include <gtest/gtest.h>

namespace {

class HandleManager : public testing::Test {
protected:
    HandleManager() { Objects.RegisterClass<ResourceObject_K>("Box", "ResourceObject_K"); }

    HandleTo<ResourceObject_K> Add(std::string_view name = {})
    {
        return HandleTo<ResourceObject_K>(name.empty() ? Objects.NewObject(K_NameCrc("Box"))
                                                       : Objects.NewResourceObject(K_NameCrc("Box"), K_NameCrc(name)));
    }

    TestObjects Objects;
};

TEST_F(HandleManager, AHandleOutlivesItsObjectAndGivesNothing)
{
    const Handle_K first = Add();
    EXPECT_EQ(first.GetWord(), 1u);
    EXPECT_EQ(first.GetObject()->GetHandle(), first);
    // Takes the other 16383 of 0x4000 records, so the next object has to reuse the one just freed.
    for (int i = 1; i < 0x4000; ++i)
        Add();  // no other record is free

    Handle_K last = first;
    for (int use = 2; use <= 256; ++use) {
        Objects.DeleteHandle(last);
        const Handle_K next = Add();  // the same record under its next key
        EXPECT_FALSE(last.IsValid());
        EXPECT_EQ(next.GetId(), 0u);
        EXPECT_NE(next.GetKey(), 0);
        last = next;
    }
    // Key 0 is skipped: uses 1 to 255 have the keys 1 to 255, and use 256 is back at 1.
    EXPECT_EQ(last.GetKey(), 1);  // a key comes back after 255 others
}

TEST_F(HandleManager, AForgottenHandleStaysStaleThroughMuchCreating)
{
    const Handle_K forgotten = Add();
    Objects.DeleteHandle(forgotten);
    // A record reused at once would run through its 255 keys and make the old handle valid again;
    // taking turns, 16384 records are used about six times each.
    for (int i = 0; i < 100'000; ++i) {
        const Handle_K brief = Add();
        ASSERT_FALSE(forgotten.IsValid()) << i;
        Objects.DeleteHandle(brief);
    }
}

TEST_F(HandleManager, WordsThatNeverWereHandlesGiveNothing)
{
    Add();
    // The one object has record 0 and key 1: 0x2 has the wrong key, 0x100 has key 0, and 0x400001
    // names a record past the first 0x4000.
    for (const uint32_t word : { 0u, 0x100u, 0x2u, 0x3FFF01u, 0x400001u, 0xFFFFFFFFu })
        EXPECT_EQ(Handle_K(word).GetObject(), nullptr) << word;
}

TEST_F(HandleManager, GrowsWhenAllRecordsAreTaken)
{
    for (int i = 0; i < 0x4000; ++i)
        ASSERT_EQ(Add().GetId(), static_cast<uint32_t>(i));
    Objects.Console.TakeOutput();
    EXPECT_EQ(Add().GetId(), 0x4000u);
    EXPECT_EQ(Objects.Console.TakeOutput(), "?HandleManager_K Expanded (16384)|");
}

TEST_F(HandleManager, CheckDeletesWhatNobodyHolds)
{
    const auto held = Add("held"), friendOfHeld = Add("friend"), lonely = Add("lonely");
    held->Links.Add(friendOfHeld);
    friendOfHeld->Links.Add(held);  // a ring ends
    Objects.Roots = { held };

    EXPECT_EQ(Objects.CheckHandles(), 1);
    EXPECT_TRUE(held.IsValid() && friendOfHeld.IsValid());
    EXPECT_FALSE(lonely.IsValid());
    EXPECT_TRUE(Objects.FindResource(K_NameCrc("lonely")).IsNull());
    EXPECT_EQ(Objects.FindResource(K_NameCrc("HELD")), held);
    EXPECT_TRUE(Objects.ChecksDone);
}

TEST_F(HandleManager, ACheckWaitsWhileItIsLocked)
{
    const auto lonely = Add();
    Objects.LockCheckHandles(true);
    EXPECT_EQ(Objects.CheckHandles(), 0);
    EXPECT_TRUE(lonely.IsValid());
    // The check asked for under the lock is made up for here; the later unlock has none to make
    // up, so next stays.
    Objects.LockCheckHandles(false);
    EXPECT_FALSE(lonely.IsValid());

    const auto next = Add();  // nobody asks any more
    Objects.LockCheckHandles(true);
    Objects.LockCheckHandles(false);
    EXPECT_TRUE(next.IsValid());
}

TEST_F(HandleManager, AsynchronousCheckTakesOneManagerAFrame)
{
    const auto held = Add(), lonely = Add();
    Objects.Roots = { held };
    ASSERT_TRUE(Objects.StartAsynchCheck());
    EXPECT_FALSE(Objects.StartAsynchCheck());
    EXPECT_TRUE(Objects.Console.IsHeldBy(ConsoleHold::HandleCheck));
    const auto born = Add();  // during the check: left alone

    int frames = 0;
    // The hold lasts as long as the check; the limit ends the loop if it doesn't let go.
    for (; Objects.Console.IsHeld() && frames < 100; ++frames)
        Objects.AsynchCheckHandles(0.01f);
    EXPECT_GE(frames, 12);
    EXPECT_TRUE(held.IsValid() && born.IsValid());
    EXPECT_FALSE(lonely.IsValid());
}

}  // namespace
