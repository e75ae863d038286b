/*
 * Checks how a definition text binds symbols to resource objects. Read hands the text to
 * K_LoadDefinitions with two known symbols and returns what was printed, so an empty result means
 * no fault. The resources table belongs to the test and keeps its bindings from one Read to the
 * next.
 */
#include "Kernel/Definitions_K.h"

#include "Kernel/File_K.h"
#include "Resources/ResourceObject_K.h"
#include "TestObjects.h"
#include "platform/Files.h"

#include <gtest/gtest.h>

namespace {

/// What reading the text prints.
std::string Read(TestObjects& objects, std::string_view text, HashTableTo<Handle_K>& resources)
{
    HashTable_K symbols;
    symbols.Insert(K_NameCrc("anim_WALK"), 1);
    symbols.Insert(K_NameCrc("anim_SWIM"), 2);
    File_K file;
    file.SetMemory(text.size(), text.data());
    objects.Console.TakeOutput();
    // WALK is looked up as anim_WALK, and Stroll under the path DB:>HERO as
    // DB:>HERO>Stroll_Anim.TANIM.
    K_LoadDefinitions(file, "HERO", "", { symbols, "anim_", "_Anim.TANIM" }, resources);
    return objects.Console.TakeOutput();
}

TEST(Definitions, BindSymbolsToResources)
{
    TestObjects objects;
    objects.RegisterClass<ResourceObject_K>("Anim", "");
    gData.DbPath         = "C:\\TEMP\\DATA";
    gData.DefinitionPath = "C:\\TEMP\\DATA\\DEF";
    const Handle_K walk  = objects.NewResourceObject(K_NameCrc("Anim"), K_NameCrc("DB:>HERO>STROLL_Anim.TANIM"));
    const Handle_K run   = objects.NewResourceObject(K_NameCrc("Anim"), K_NameCrc("DB:>HERO>RUN_Anim.TANIM"));

    HashTableTo<Handle_K> resources;
    // Binding WALK twice to the same object is no fault, *** leaves SWIM unbound, and what follows
    // EndDefinitions changes nothing.
    EXPECT_EQ(Read(objects, "BeginDefinitions\nPath DB:>HERO\nWALK Stroll\nWALK Stroll\nSWIM ***\nEndDefinitions WALK Run", resources), "");
    ASSERT_TRUE(resources.Find(1));
    EXPECT_EQ(resources.Find(1)->Value, walk);
    EXPECT_FALSE(resources.Find(2));

    // WALK is still bound from the first text, so Run counts as a second, different object for it;
    // the old one stays.
    const std::string faults = Read(objects, "SWIM Run Path DB:>HERO WALK Run FLY Run SWIM Dive", resources);
    for (const char* line : { "?>No Path defined while parsing...HERO|", "?>Enum anim_WALK defined as ", "Unknown Enum anim_FLY in HERO|",
                              "?>Enum SWIM not found ", "?> 3 Errors Parsing HERO|" })
        EXPECT_NE(faults.find(line), std::string::npos) << line << " in " << faults;
    EXPECT_EQ(resources.Find(1)->Value, walk);
    EXPECT_TRUE(run.IsValid());
}

TEST(Definitions, AFileThatIncludesItselfEnds)
{
    TestObjects objects;
    gData.DbPath         = "C:\\TEMP\\DATA";
    gData.DefinitionPath = "C:\\TEMP\\DATA\\DEF";
    platform::MakeFolder(gData.DefinitionPath);
    platform::File file;
    ASSERT_TRUE(file.Open("C:\\TEMP\\DATA\\DEF\\HERO.txt", platform::OpenWrite | platform::OpenCreate));
    file.Write("IncludeDefinitions HERO", 23);
    file.Close();

    HashTableTo<Handle_K> resources;
    // The include of HERO in itself ends with one message, and reading goes on to NONE.
    EXPECT_EQ(Read(objects, "IncludeDefinitions HERO IncludeDefinitions NONE", resources),
              "Unable to read definition file : HERO|Unable to read definition file : NONE|");
}

}  // namespace
