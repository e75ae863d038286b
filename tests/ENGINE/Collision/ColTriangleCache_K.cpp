/*
 * Drives a cache that keeps triangles in linked chains, one for each record, found again by a
 * two-part key and a matrix. The tests fill it beyond its limits and check that the oldest sources
 * make room, that a changed matrix is noticed, and that chains and free count always add up.
 */
#include "Collision/ColTriangleCache_K.h"

#include <gtest/gtest.h>

namespace {

int CountTriangles(ColTriangleCache_K& cache, const ColTriangleCache_K::Record& record)
{
    int count = 0;
    // A negative index ends the chain, so a record with a negative First counts as empty.
    for (int i = record.First; i >= 0; i = cache.GetEntry(i).Next)
        ++count;
    return count;
}

}  // namespace

TEST(ColTriangleCache_K, KeepsTheNewestThatFit)
{
    ColTriangleCache_K cache;
    const Mat4x4       here;
    // Eight sources more than fit at 32 triangles each, so sources 1 to 8 must have given way.
    constexpr uint32_t last = ColTriangleCache_K::TriangleCount / 32 + 8;
    for (uint32_t source = 1; source <= last; ++source)
        EXPECT_EQ(CountTriangles(cache, cache.Insert({ source * 64, 0 }, here, 32)), 32);

    for (uint32_t source = 1; source <= last; ++source)
        EXPECT_EQ(cache.Find({ source * 64, 0 }, here) != nullptr, source > 8) << source;
    EXPECT_EQ(cache.GetFreeCount(), 0);

    cache.Forget(last * 64);
    EXPECT_EQ(cache.Find({ last * 64, 0 }, here), nullptr);
    EXPECT_EQ(cache.GetFreeCount(), 32);

    // What has moved is made again.
    Mat4x4 there;
    there.SetTranslation({ 1, 0, 0 });
    EXPECT_EQ(cache.Find({ (last - 1) * 64, 0 }, there), nullptr);
    cache.Insert({ (last - 1) * 64, 0 }, there, 2);
    EXPECT_NE(cache.Find({ (last - 1) * 64, 0 }, there), nullptr);

    cache.Reset();
    EXPECT_EQ(cache.GetFreeCount(), ColTriangleCache_K::TriangleCount);
}

TEST(ColTriangleCache_K, UsesItsRecordsInTurns)
{
    constexpr uint32_t records = ColTriangleCache_K::RecordCount, last = 4 * records;
    ColTriangleCache_K cache;
    // Chains of 1 to 7 triangles, so the room given back differs from the room needed next.
    for (uint32_t source = 1; source <= last; ++source)
        cache.Insert({ source * 4, 0 }, {}, 1 + static_cast<int>(source % 7));
    uint32_t found     = 0;
    int      triangles = 0;
    for (uint32_t source = 1; source <= last; ++source)
        if (ColTriangleCache_K::Record* const record = cache.Find({ source * 4, 0 }, {})) {
            ++found;
            triangles += CountTriangles(cache, *record);
        }
    EXPECT_GT(found, records * 3 / 4);
    // Any other sum would mean that a triangle was lost or is held twice.
    EXPECT_EQ(triangles + cache.GetFreeCount(), ColTriangleCache_K::TriangleCount);
    EXPECT_NE(cache.Find({ last * 4, 0 }, {}), nullptr);
}
