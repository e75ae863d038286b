/*
 * Checks how contacts found in a node's local space are brought to world space after they were
 * added. A caller notes the count, adds contacts and hands the noted count to ToWorld, which
 * converts only what came later. The second test does this with a full list, where the count no
 * longer grows.
 */
#include "Collision/ContactList_K.h"

#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

Contact_K LocalContact()
{
    Contact_K contact;
    contact.Point    = { 1, 0, 0 };
    contact.Normal   = { 1, 0, 0 };
    contact.Distance = 0.5f;
    return contact;
}

}  // namespace

TEST(ContactList_K, BringsNewContactsToTheWorld)
{
    TestScene     scene;
    Node_K* const node = scene.AddNode({ 10, 0, 0 });
    node->SetRotation(Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
    node->SetScale(2);
    scene.World->Update(0);

    ContactList_K contacts;
    EXPECT_FALSE(contacts.ToWorld(0, *node));
    contacts.Add(LocalContact());
    const int first = contacts.GetCount();
    contacts.Add(LocalContact());
    EXPECT_TRUE(contacts.ToWorld(first, *node));
    EXPECT_EQ(contacts[0].Node, nullptr);
    EXPECT_EQ(contacts[1].Node, node);
    // The scale of 2 makes { 2, 0, 0 } of the local point, the quarter turn { 0, 0, -2 }, and the
    // node's place { 10, 0, -2 }.
    EXPECT_TRUE(contacts[1].Point.IsEqual({ 10, 0, -2 }));
    EXPECT_TRUE(contacts[1].Normal.IsEqual({ 0, 0, -1 }));
    EXPECT_FLOAT_EQ(contacts[1].Distance, 1);
}

TEST(ContactList_K, AFullListBringsItsLastContact)
{
    TestScene     scene;
    Node_K* const node = scene.AddNode({ 10, 0, 0 });
    scene.World->Update(0);
    ContactList_K contacts;
    for (int i = 0; i < ContactList_K::Capacity; ++i)
        contacts.Add(LocalContact());
    ASSERT_TRUE(contacts.ToWorld(0, *node));
    const int first = contacts.GetCount();
    EXPECT_FALSE(contacts.ToWorld(first, *node));
    // The contact takes over the last slot and the count stays at Capacity, so the count alone
    // cannot tell ToWorld that there is something new.
    contacts.Add(LocalContact());
    EXPECT_TRUE(contacts.ToWorld(first, *node));
    EXPECT_TRUE(contacts[ContactList_K::Capacity - 1].Point.IsEqual({ 11, 0, 0 }));
    EXPECT_TRUE(contacts[0].Point.IsEqual({ 11, 0, 0 }));  // and leaves the others
}
