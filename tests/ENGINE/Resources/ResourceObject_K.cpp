/*
 * Checks how a resource reads the links stored with it and turns their name ids into handles.
 * Words are laid out by hand, read through a cursor and then resolved against objects registered
 * in TestObjects, so those have to exist before the resolving step. The second test does the same
 * for a link that accepts one class.
 */
#include "Resources/ResourceObject_K.h"

#include "Resources/LinkTo.h"
#include "TestObjects.h"

#include <gtest/gtest.h>

namespace {

struct Tree : ResourceObject_K {};

ReadCursor_K CursorOver(std::span<const uint32_t> words)
{
    return ReadCursor_K(std::as_bytes(words));
}

TEST(ResourceObject, LinksAreStoredLastFirst)
{
    TestObjects objects;
    objects.RegisterClass<ResourceObject_K>("Box", "");
    const Handle_K a = objects.NewResourceObject(K_NameCrc("Box"), 11), c = objects.NewResourceObject(K_NameCrc("Box"), 33);

    ResourceObject_K owner;
    // Name id 7, a count of 3, then the ids. No object is named 22, yet it must keep its place as
    // a null handle.
    const uint32_t   block[] = { 7, 3, 11, 22, 33 };
    ReadCursor_K     cursor  = CursorOver(block);
    owner.LoadLinks(cursor);
    owner.PostLoad1();
    EXPECT_EQ(owner.GetNameId(), 7u);
    EXPECT_EQ(cursor.Left(), 0u);
    ASSERT_EQ(owner.Links.GetCount(), 3);
    EXPECT_EQ(owner.Links[0], c);
    EXPECT_TRUE(owner.Links[1].IsNull());  // unknown
    EXPECT_EQ(owner.Links[2], a);

    // 0x40000000 links of four bytes make 2^32 bytes, which is 0 in 32 bits, so a size check done
    // in that width would let them pass.
    const uint32_t tooMany[] = { 7, 0x40000000, 11 };
    cursor                   = CursorOver(tooMany);
    owner.LoadLinks(cursor);
    EXPECT_TRUE(cursor.Failed());
}

TEST(LinkTo, TakesOnlyItsClass)
{
    TestObjects objects;
    objects.RegisterClass<ResourceObject_K>("Box", "");
    objects.RegisterClass<Tree>("Tree", "");
    objects.NewResourceObject(K_NameCrc("Box"), 11);
    const Handle_K tree = objects.NewResourceObject(K_NameCrc("Tree"), 22);

    // Drops what the set-up printed, so that the last check sees only the lines of the links.
    objects.Console.TakeOutput();
    const ResourceObject_K owner;
    const uint32_t         stored[] = { 11, 22, 33 };
    ReadCursor_K           cursor   = CursorOver(stored);
    LinkTo<Tree>           toBox, toTree, toNothing;
    for (LinkTo<Tree>* link : { &toBox, &toTree, &toNothing }) {
        link->Load(cursor);
        link->Resolve(owner);
    }
    EXPECT_FALSE(toBox);
    EXPECT_EQ(toTree.GetHandle(), tree);
    EXPECT_FALSE(toNothing);
    EXPECT_EQ(objects.Console.TakeOutput(), "Object 0 links to 11, which is of another class|");  // an unknown name is no fault
}

}  // namespace
