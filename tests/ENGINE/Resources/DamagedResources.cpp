// Whatever a file says, the engine goes on: bigfiles with wrong words in them are loaded, looked at and forgotten.

#include "Kernel/Globals_K.h"
#include "Scene/World_K.h"
#include "Scene/WorldManager_K.h"
#include "TestLoading.h"
#include "Writer/Light.h"
#include "Writer/Places.h"
#include "Writer/World.h"

#include "Collision/CollisionHit_K.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

namespace {

/// One word of a stored resource that says something else.
struct Damage {
    // Compared by K_NameCrc, so each record with this name is changed.
    std::string Resource;
    // Tells which block of the record Offset counts in: its links or its data.
    bool        InLinks;
    // Counted in bytes, and not necessarily a multiple of four.
    size_t      Offset;
    uint32_t    Word;
};

// Makes one small world with many kinds of resources that refer to each other: EYE looks at TREE,
// BRANCH carries BULB, NEST carries GATE and LAMP carries SUN. A wrong word in one of them can
// thus lead astray what another one does.
writer::BigFile MakeFile()
{
    writer::BigFile file;
    writer::AddLight(file, "SUN", {});
    writer::AddOmni(file, "BULB", {});
    writer::AddCamera(file, "EYE", { .Target = "TREE" });
    writer::AddCollisionVolume(file, "GATE", { .Boxes = { { { 0, 1, 0 }, { 1, 1, 1 } }, { { 2, 1, 0 }, { 1, 1, 1 } } } });
    writer::AddText(file, "DB:>STORY.TXT", "Once upon a time");
    writer::AddNodes(file, { .Name = "HERO", .UserDefine = "SPEED 3" });
    writer::AddLibrary(file, "DB:>HERO.TGAMEOBJ", { "HERO" });

    writer::Node tree{ .Name = "TREE", .Position = { 3, 0, 3 } };
    tree.Sons = { { .Name = "BRANCH", .Object = "BULB" }, { .Name = "NEST", .Object = "GATE" } };
    writer::World yard;
    yard.Nodes     = { tree, { .Name = "LAMP", .Object = "SUN" } };
    yard.Room      = { { -8, 0, -8 }, { 8, 0, 8 } };
    yard.SubLevels = { { .Name = "CELLAR", .Id = 1, .Area = { { 0, 0 }, { 9, 0 }, { 9, 9 } }, .Links = { 1 } } };
    writer::AddWorld(file, "YARD", yard);
    writer::SubWorld cellar;
    cellar.Items = { { "YARD_ROOT", { .Name = "BARREL" } } };
    writer::AddSubWorld(file, "CELLAR", cellar);
    return file;
}

void Apply(writer::BigFile& file, const Damage& damage)
{
    for (writer::Record& record : file.Records) {
        std::vector<std::byte>& bytes = (damage.InLinks ? record.Links : record.Data).Bytes;
        // A word that would run past the end is skipped, so a block keeps its size: in 10 bytes
        // the last offset that counts is 6.
        if (record.Name == K_NameCrc(damage.Resource) && damage.Offset + sizeof damage.Word <= bytes.size())
            std::memcpy(bytes.data() + damage.Offset, &damage.Word, sizeof damage.Word);
    }
}

/// What a game does with a world, in short. Then everything goes.
void UseAndForget(TestEngine& engine)
{
    // A damaged file may leave no world behind, and then there is nothing to use but still
    // something to clean up.
    if (World_K* const world = FindLoaded<World_K>("YARD")) {
        gData.WorldMgr->AddWorld(*world);
        world->Update(0.02f);
        engine.RunFrames(1);
        // The second update meets what the frame in between has changed.
        world->Update(0.02f);
        Segment ray;
        // The ray crosses the yard from corner to corner at height 1, so that the collision data
        // is read too.
        ray.Set({ -5, 1, -5 }, { 5, 1, 5 });
        CollisionHit_K hit;
        world->QueryRay(ray, hit, CollisionMask{ ~0u, 0 }, {});
        // The world has to leave the manager before the handles are checked, or it would still be
        // held.
        gData.WorldMgr->RemoveWorld(*world, false);
    }
    engine.Execute("CheckHandles");
}

class DamagedResources : public testing::Test {
protected:
    void Try(const std::vector<Damage>& damages)
    {
        // The file is made afresh each time, so damage from one try never reaches the next.
        writer::BigFile file = MakeFile();
        for (const Damage& damage : damages)
            Apply(file, damage);
        LoadAnyBigFile(Engine, file.Build());
        UseAndForget(Engine);
        // If the world were still there, the next file would meet it instead of loading its own.
        ASSERT_EQ(gData.ClassMgr->FindResource(K_NameCrc("YARD")), Handle_K());
    }

    // One engine serves all tries of a test, so whatever a bad file leaves behind can also show in
    // a later try.
    TestEngine Engine;
};

TEST_F(DamagedResources, WhatOnceBrokeTheEngine)
{
    const Damage cases[] = {
        { "TREE", false, 0, K_NameCrc("TREE") },
    };
    for (const Damage& damage : cases)
        Try({ damage });
}

TEST_F(DamagedResources, WrongWordsAnywhere)
{
    constexpr int      files   = 400;
    // These are small counts, the edges of 8, 16 and 32 bits, and numbers on both sides of the
    // sign. As floats the last five are infinity, NaN, the largest number, the smallest above zero
    // and -100.
    constexpr uint32_t words[] = { 0, 1, 2, 0xFF, 0xFFFF, 0x7FFF, 0x10000, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFE, 0xFFFFFFFF,
                                   0x7F800000, 0x7FC00000, 0x7F7FFFFF, 0x00000001, 0xC2C80000 };  // the last ones are floats
    const writer::BigFile file = MakeFile();
    // Each name must belong to a record of the file, because the search below uses what it finds
    // without asking. A resource added to MakeFile is damaged only if it is listed here too.
    const std::vector<std::string> names = { "SUN", "BULB", "EYE", "GATE", "DB:>STORY.TXT", "HERO", "DB:>HERO.TGAMEOBJ", "TREE",
                                             "BRANCH", "NEST", "LAMP", "YARD_ROOT", "YARD", "CELLAR", "BARREL", "SUN_DATA" };
    // The fixed seed repeats the same run, but the distribution may draw other numbers with
    // another standard library. The printed words are therefore what to keep, not the seed.
    std::mt19937 random(1);
    const auto below = [&](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
    for (int i = 0; i < files; ++i) {
        std::vector<Damage> damages;
        // Each file gets one to three wrong words.
        for (size_t n = 1 + below(3); n > 0; --n) {
            const std::string& name   = names[below(names.size())];
            const auto         record = std::find_if(file.Records.begin(), file.Records.end(),
                                                     [&](const writer::Record& r) { return r.Name == K_NameCrc(name); });
            const bool   inLinks = below(6) == 0;
            const size_t size    = (inLinks ? record->Links : record->Data).GetSize();
            // One word in four is the name of another resource, so a link may lead to something
            // that exists but is of the wrong kind.
            const uint32_t word  = below(4) == 0 ? K_NameCrc(names[below(names.size())]) : words[below(std::size(words))];
            damages.push_back({ name, inLinks, below(size), word });
            // Half of the offsets are rounded down to a multiple of four, 7 to 4, so that they
            // replace a whole word. The others may spoil two neighbours at once.
            if (below(2) == 0)
                damages.back().Offset &= ~size_t{ 3 };
            // Printed before the try in the form of a Damage initialiser, so that it is already
            // there if the engine goes down.
            std::fprintf(stderr, "{ \"%s\", %s, %zu, 0x%X } ", name.c_str(), inLinks ? "true" : "false", damages.back().Offset, word);
        }
        std::fprintf(stderr, "\n");  // the last line tells what to keep as a case
        Try(damages);
    }
}

} // namespace
