/*
 * Keeps tables that lead from an owner's name and class to its resources, and from symbols to
 * values. An entry is loaded from stored words, its links are resolved in a separate step, and
 * lookups then go by the entry's index.
 */
#include "Kernel/ClassNameResManager_K.h"

#include "Resources/ResourceObject_K.h"
#include "TestObjects.h"

#include <gtest/gtest.h>

#include <array>

namespace {

constexpr Name_K Hero = K_NameCrc("HERO"), Lod = K_NameCrc("Lod_K"), Step = K_NameCrc("STEP"), Jump = K_NameCrc("JUMP");

}  // namespace

TEST(ClassNameResManager, OwnersFindTheirResources)
{
    TestObjects objects;
    objects.RegisterClass<ResourceObject_K>("Sound", "");
    const Name_K   file  = K_NameCrc("DB:>STEP.WAV");
    const Handle_K sound = objects.NewResourceObject(K_NameCrc("Sound"), file);

    ClassNameResManager_K         names;
    // A count of 3, then three pairs of a name and its resource. Step comes twice, and the sound
    // of its first pair must be found.
    const std::array<uint32_t, 7> stored{ 3, Step, file, Jump, K_NameCrc("missing"), Step, 1 };
    ReadCursor_K                  cursor(std::as_bytes(std::span(stored)));
    names.Load(Hero, Lod, cursor);
    EXPECT_FALSE(cursor.Failed());

    int entry = -1;
    EXPECT_TRUE(names.FindEntry(Hero, Lod, entry));
    // Loading keeps names only; until the links are resolved there is no object to give.
    EXPECT_TRUE(names.FindResource(entry, Step).IsNull());
    names.ResolveLinks(Hero, Lod);
    EXPECT_EQ(names.FindResource(entry, Step), sound);
    EXPECT_TRUE(names.FindResource(entry, Jump).IsNull());
    EXPECT_TRUE(names.FindResource(-1, Step).IsNull());

    names.MarkAllUsed();
    EXPECT_EQ(objects.GetHandleState(sound), HandleRec_K::Mark::Used);
}

TEST(ClassNameResManager, FreeEntriesAreTakenAgain)
{
    TestObjects           objects;
    ClassNameResManager_K names;
    int                   first = -1, second = -1, third = -1;
    EXPECT_FALSE(names.FindEntry(Hero, Lod, first));
    // The last argument asks for a missing entry to be made. The result tells whether it was there
    // before, so the call that makes it returns false and the next one true.
    EXPECT_FALSE(names.FindEntry(Hero, Lod, first, true));
    EXPECT_TRUE(names.FindEntry(Hero, Lod, first, true));
    EXPECT_FALSE(names.FindEntry(Hero, Lod + 1, second, true));
    EXPECT_NE(first, second);
    names.RemoveEntry(Hero, Lod);
    names.Compact();
    // The new owner gets the freed index, while the other entry must survive the compacting.
    EXPECT_FALSE(names.FindEntry(Hero + 1, Lod, third, true));
    EXPECT_EQ(third, first);
    EXPECT_TRUE(names.FindEntry(Hero, Lod + 1, second));
}

TEST(ClassNameResManager, Symbols)
{
    TestObjects           objects;
    ClassNameResManager_K names;
    names.AddSymbol(Step, 7);
    EXPECT_EQ(names.GetSymbolValue(Step), 7);
    // An unknown symbol gives -1, so a stored value of -1 could not be told from a missing one.
    EXPECT_EQ(names.GetSymbolValue(Jump), -1);
    Name_K name = 0;
    EXPECT_TRUE(names.GetSymbolName(7, name));
    EXPECT_EQ(name, Step);
    EXPECT_FALSE(names.GetSymbolName(8, name));
}
