/*
 * Loads a small generated height field and compares its queries with the formula it was made from.
 * HeightAt supplies the ground to the writer and the expected values to the checks, so both sides
 * come from one source. Load writes the records, reads them into the scene and returns the live
 * object, which the tests query directly through its own node or, in the last test, through the
 * world. One test skips the scene and feeds damaged bytes straight to HField_K::Load.
 */
#include "Scene/Geometry/HField_K.h"

#include "Collision/ContactList_K.h"
#include "Collision/HFieldCellCache.h"
#include "Collision/QueryShapes.h"
#include "Scene/SeadZone_K.h"
#include "TestRecords.h"
#include "TestScene.h"
#include "Writer/HField.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

// Stays between -3 and 3, so the rays below that start at y = 8 or more begin above the ground.
float HeightAt(float x, float z)
{
    return std::sin(x * 0.2f) * 2 + std::cos(z * 0.15f);
}

class HFieldTest : public testing::Test {
protected:
    HFieldTest() { Scene.RegisterClass<HField_K>("HField_K", "Object_K"); }

    /// 6 x 5 cells of 8 units, without ground around (16, 8).
    static writer::HField MakeHills()
    {
        writer::HField hills;
        hills.Columns      = 6;
        hills.Rows         = 5;
        // Cells are centred on multiples of 8. With origin column 2 and row 1, x runs from -20 to
        // 28 and z from -12 to 28, and column 4, row 2 is the square that reaches 4 units around
        // (16, 8).
        hills.OriginColumn = 2;
        hills.OriginRow    = 1;
        hills.Height       = HeightAt;
        hills.HasGround    = [](int column, int row) { return column != 4 || row != 2; };
        return hills;
    }
    HField_K& Load()
    {
        writer::AddHField(File, "HILLS", MakeHills());
        EXPECT_EQ(LoadRecords(Scene, File), "");
        return *dynamic_cast<HField_K*>(Scene.FindResource(K_NameCrc("HILLS")).GetObject());
    }

    TestScene       Scene;
    writer::BigFile File;
};

}  // namespace

TEST_F(HFieldTest, IsHitFromAboveWhereItHasGround)
{
    HField_K&  hills = Load();
    const auto shoot = [&](float x, float z) {
        CollisionHit_K hit;
        hills.QueryVerticalRay(*hills.GetOwnNode(), nullptr, { x, 10, z, 20 }, hit, {}, {});
        return hit;
    };
    // The steps do reach the hole: x = 14.3 and 18 with z = 4.5, 7.6 and 10.7 fall inside it.
    for (float x = -19; x < 27; x += 3.7f)
        for (float z = -11; z < 27; z += 3.1f) {
            const bool           isHole = std::abs(x - 16) < 4 && std::abs(z - 8) < 4;
            const CollisionHit_K hit    = shoot(x, z);
            ASSERT_EQ(hit.Found, !isHole) << x << ' ' << z;
            if (isHole)
                continue;
            EXPECT_NEAR(hit.Point.y, HeightAt(x, z), 0.05f);
            EXPECT_EQ(hit.Kind, HitKind::HeightField);
        }
    EXPECT_FALSE(shoot(-21, 0).Found);
    EXPECT_FALSE(shoot(0, 29).Found);
    EXPECT_FALSE(shoot(1e9f, 0).Found);

    Segment slope;
    // Sinks from 8 to -8 within the grid and passes beside the hole, so it has to cross the ground
    // somewhere.
    slope.Set({ -18, 8, -10 }, { 26, -8, 26 });
    CollisionHit_K hit;
    ASSERT_TRUE(hills.QueryRay(*hills.GetOwnNode(), nullptr, slope, hit, {}, {}));
    EXPECT_NEAR(hit.Point.y, HeightAt(hit.Point.x, hit.Point.z), 0.05f);
}

TEST_F(HFieldTest, CarriesBallsAndBodies)
{
    HField_K&     hills = Load();
    // The ground slopes here, so the centres are about 0.38 and 0.66 from it, less than their
    // height above it; the radius of 0.5 lies between the two.
    const Vec4f   deep{ 3, HeightAt(3, 3) + 0.4f, 3, 0.5f }, high{ 3, HeightAt(3, 3) + 0.7f, 3, 0.5f };
    ContactList_K contacts;
    EXPECT_FALSE(hills.QuerySphere(*hills.GetOwnNode(), nullptr, high, contacts, { 7, 0 }, {}));
    ASSERT_TRUE(hills.QuerySphere(*hills.GetOwnNode(), nullptr, deep, contacts, { 7, 0 }, {}));
    EXPECT_EQ(contacts[0].Node, hills.GetOwnNode());
    EXPECT_EQ(contacts[0].Flags, 7u);

    DynArray_K<QueryFace> faces;
    EXPECT_EQ(hills.CollectTriangles(*hills.GetOwnNode(), nullptr, high, faces, { 7, 0 }, {}), 0);
    const int count = hills.CollectTriangles(*hills.GetOwnNode(), nullptr, deep, faces, { 7, 0 }, {});
    EXPECT_GT(count, 0);
    EXPECT_EQ(count, faces.GetCount());
}

TEST_F(HFieldTest, LeavesTheCachesWhenItGoes)
{
    HField_K&  hills    = Load();
    const auto touchAll = [&](HField_K& field) {
        Segment ray;
        ray.Set({ -19, 9, -11 }, { 26, -9, 26 });
        CollisionHit_K hit;
        field.QueryRay(*field.GetOwnNode(), nullptr, ray, hit, {}, {});
    };
    touchAll(hills);
    hills.ReleaseData();
    gData.HFieldCache->DropAll();  // would write into cells that are gone
    // A field without data must still take a query.
    touchAll(hills);
}

TEST_F(HFieldTest, RefusesCellsThatDontFit)
{
    const writer::Record& sound  = writer::AddHField(File, "HILLS", MakeHills());
    // 29 blocks are the 30 cells less the one without ground.
    constexpr size_t      header = 4, blocks = header + 72 + 4, cells = blocks + 29 * 336 + 4;
    struct Case {
        const char* What;
        size_t      Place;
        uint32_t    Value;
    };
    // Six rows would need 36 cells where 30 are written, and block 30 lies past the 29 stored.
    for (const Case& c : { Case{ "subdivision", header + 52, 4 }, Case{ "rows", header + 64, 6 }, Case{ "size", header + 4, 0 },
                           Case{ "block", cells, 30 } }) {
        // A new copy for each case, so that one wrong value alone has to cause the failure.
        std::vector<std::byte> bytes = sound.Data.Bytes;
        std::memcpy(&bytes[c.Place], &c.Value, 4);
        HField_K     field;
        ReadCursor_K cursor(bytes);
        field.Load(cursor);
        EXPECT_TRUE(cursor.Failed()) << c.What;
    }
}

TEST_F(HFieldTest, TouchesSpheresEverywhereInItsWorld)
{
    Scene.World->HeightField = &Load();
    for (const float x : { 0.4f, 3.0f, -10.0f }) {
        const Vec4f   sunk{ x, HeightAt(x, 1) + 0.3f, 1, 0.5f };
        ContactList_K contacts;
        SeadZone_K    zone(*Scene.World);
        EXPECT_TRUE(Scene.World->QuerySphere(sunk, contacts, { SurfaceFlag::Solid, HitKind::Solids }, {})) << x;
        EXPECT_TRUE(Scene.World->QuerySphereInZone(zone, sunk, contacts, { SurfaceFlag::Solid, HitKind::Solids }, {})) << x;
    }
}
