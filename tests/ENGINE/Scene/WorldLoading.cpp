/*
 * Builds stored nodes and a stored world byte by byte, some with values that can't be right, and
 * checks what loading makes of them. The helpers append to a Data in the order in which Load
 * reads. The first test loads every object, then runs the three PostLoad passes, and finally
 * shoots a ray to see whether the nodes were filed properly. The second cuts the world short at
 * many places and expects the cursor to report it.
 */
#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

struct Data : std::vector<std::byte> {
    // Appends the bytes of each value in turn, with no padding between them. The type of an
    // argument decides its size: 0u takes four bytes and int16_t{ 77 } two, so a changed literal
    // can shift all that follows.
    template <class... Values>
    Data& Put(Values... values)
    {
        (insert(end(), reinterpret_cast<const std::byte*>(&values), reinterpret_cast<const std::byte*>(&values + 1)), ...);
        return *this;
    }
    // The added bytes are zero, because resize value-initializes them.
    Data& Skip(size_t size)
    {
        resize(this->size() + size);
        return *this;
    }
};

constexpr Name_K Id(const char* name)
{
    return K_NameCrc(name);
}

/// A stored node, as far as a loaded one is made of it.
Data StoredNode(Name_K father, Name_K firstSon, Name_K object, const Vec3f& place, uint32_t flags)
{
    // The parts add up to 386 bytes: 32 for the ids, 160 skipped, 96 up to the second Vec4f, 16
    // skipped, 64 for the matrix and 18 for the grid places.
    Data data;
    data.Put(father, firstSon, 0u, 0u, object, 0u, 0u, 0u);
    data.Skip(160).Put(Quat{}, place, flags, Quat{}, 1.0f, 1.0f, 1.0f, 0u, Vec4f{ 1, 1, 1, 1 }, Vec4f{ place.x, place.y, place.z, 1 });
    data.Skip(16);
    Mat4x4 matrix;
    matrix.SetTranslation(place);
    data.Put(matrix, 12345, -99, int16_t{ 77 }, 5u, 6u);  // places in grids that aren't there
    return data;
}

Data StoredGrid()
{
    Data data;
    // The grid spans 128 units from -64 to 64, hence the factors 1 / 128. Its 4 by 4 cells need
    // the 16 entries that follow.
    data.Put(-64.0f, -64.0f, 64.0f, 64.0f, 1 / 128.0f, 1 / 128.0f, 4, 4, 999, 1);
    data.Put(16u).Skip(16 * 4);
    data.Put(1u, 7, 7, 7, 7, 0xABCDu);  // an entry that would lead anywhere
    return data;
}

Data StoredWorld()
{
    Data data;
    data.Put(0u, Id("ROOT"));
    for (int i = 0; i < 2; ++i) {
        const Data grid = StoredGrid();
        data.insert(data.end(), grid.begin(), grid.end());
    }
    data.Put(0u, 0u, 0u, 0u, 9u).Skip(9 * 4);  // nine further objects: one too many
    data.Put(1u, 1, 55, 3, -1, -1, -1);        // a sub-level that claims to belong to record 55
    data.Put(-1.0f, -1.0f, 1.0f, 1.0f, 0u, 0u, 0u, 0u);
    data.Put(5u).Skip(5);
    // The name takes five bytes, which were just appended as zeros. Only four are overwritten, so
    // the last one still ends the string.
    std::memcpy(data.data() + data.size() - 5, "YARD", 4);
    data.Put(0u, 2u, 0u, 44u, 0u);  // ... and names record 44 as a companion
    data.Put(0u, 0u, 0u, 0u);
    return data;
}

}  // namespace

TEST(WorldLoading, FilesItsNodesWhateverTheFileClaims)
{
    TestScene  scene;
    const auto make = [&](const char* className, const char* name) { return scene.NewResourceObject(Id(className), Id(name)).GetObject(); };
    const auto load = [](BaseObject_K* object, const Data& data) {
        ReadCursor_K cursor(data);
        object->Load(cursor);
        EXPECT_FALSE(cursor.Failed());
        EXPECT_EQ(cursor.Left(), 0u);
    };
    const uint32_t      inQueries = static_cast<uint32_t>(NodeFlag::InQueries);
    BaseObject_K* const ball      = make("TestBall", "BALL");
    BaseObject_K* const root      = make("Node_K", "ROOT");
    BaseObject_K* const son       = make("Node_K", "SON");
    BaseObject_K* const world     = make("World_K", "LEVEL");
    const Data          stored    = StoredNode(0, Id("SON"), 0, {}, inQueries);
    EXPECT_EQ(stored.size(), 386u);
    load(root, stored);
    load(son, StoredNode(Id("ROOT"), 0, Id("BALL"), { 10, 0, 0 }, inQueries));
    load(world, StoredWorld());
    // Each pass is finished for all four objects before the next begins, so a later pass can rely
    // on what the earlier one did for the others.
    for (BaseObject_K* object : { ball, root, son, world })
        object->PostLoad1();
    for (BaseObject_K* object : { ball, root, son, world })
        object->PostLoad2();
    for (BaseObject_K* object : { ball, root, son, world })
        object->PostLoad3();

    auto&          level = static_cast<World_K&>(*world);
    CollisionHit_K hit;
    // The ball is 10 away on a ray of 20. It is found although its stored grid places were
    // nonsense, so the node must have been filed anew.
    EXPECT_TRUE(level.QueryRay({ {}, 20, { 1, 0, 0 }, 0 }, hit, { ~0u, 0 }, {}));
    EXPECT_EQ(hit.Node, son);
    EXPECT_EQ(static_cast<Node_K*>(son)->GetWorld(), &level);
    EXPECT_EQ(level.Extras.GetCount(), World_K::MaxZones);
    ASSERT_EQ(level.SubLevels.GetCount(), 1);
    EXPECT_EQ(level.SubLevels[0].Name, "YARD");
    // There is only one record. The 55 is therefore replaced by -1, and of the companions 0 and 44
    // only the first is kept.
    EXPECT_EQ(level.SubLevels[0].Includer, -1);
    EXPECT_EQ(level.SubLevels[0].Companions.GetCount(), 1);
    level.Update(0);
}

TEST(WorldLoading, RefusesWhatEndsTooEarly)
{
    TestScene  scene;
    const Data whole = StoredWorld();
    // Steps of three also cut through the middle of four-byte values, and size 0 tries an empty
    // input. Each round takes a new world, so nothing is left over from the one before.
    for (size_t size = 0; size < whole.size(); size += 3) {
        BaseObject_K* const world = scene.NewObject(K_NameCrc("World_K")).GetObject();
        ReadCursor_K        cursor({ whole.data(), size });
        world->Load(cursor);
        ASSERT_TRUE(cursor.Failed()) << size;
    }
}
