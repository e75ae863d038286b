/*
 * Loads a flat height field, then checks the grids that the cache offers for a cell and that an
 * unused cell is given up again. For each level the test locks the buffers, walks the triangle
 * strip and adds up signed areas. The global cache pointer refers to a local object, so it is
 * cleared before the test ends.
 */
#include "LIBPC_Common/Renderer/HFieldPc_K.h"

#include "LIBPC_Common/Renderer/HFieldCache_K.h"
#include "TestRecords.h"
#include "TestStage.h"
#include "Writer/HField.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(HFieldPcTest, EachLevelCoversTheCellOnce)
{
    TestStage       stage;
    writer::BigFile file;
    writer::AddHField(file, "PLAIN", { .Height = [](float, float) { return 0.0f; } });
    ASSERT_EQ(LoadRecords(stage, file), "");
    auto* const field = dynamic_cast<HFieldPc_K*>(stage.FindResource(K_NameCrc("PLAIN")).GetObject());
    ASSERT_TRUE(field);
    EXPECT_EQ(field->LayerConstants.GetCount(), 1);

    HFieldCache_K cache;
    gWin.HFieldCache = &cache;
    HFieldEntries    cells{ { ~0u } };
    HFieldCacheItem* item = nullptr;
    EXPECT_TRUE(cache.Cells.Lookup(cells, 0, cells.Entries[0], item));
    for (int level = 0; level < HFieldCacheItem::Levels; ++level) {
        const RenderPrimitive& grid = item->Primitives[level];
        EXPECT_EQ(grid.Constants, &item->Constants);
        const auto* const points    = reinterpret_cast<const Vec2f*>(grid.Vertices->Lock());
        const auto* const strip     = reinterpret_cast<const uint16_t*>(grid.Indices->Lock()) + grid.StartIndex;
        float             area      = 0;
        int               triangles = 0;
        for (int i = 0; i < grid.PrimitiveCount; ++i) {
            const Vec2f a = points[strip[i]], b = points[strip[i + 1]], c = points[strip[i + 2]];
            // In a strip every second triangle winds the other way, so its sign is turned. A
            // triangle that faces wrongly then takes away from the sum, and one without area is
            // not counted.
            const float twice = ((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x)) * (i % 2 ? -1.0f : 1.0f);
            area += twice / 2;
            triangles += twice != 0;
        }
        grid.Vertices->Unlock();
        grid.Indices->Unlock();
        EXPECT_FLOAT_EQ(std::abs(area), 1) << level;  // all triangles face the same way
        // Each level has four times the triangles of the one before: 2, then 8, then 32.
        EXPECT_EQ(triangles, 2 << (2 * level));
    }

    // No lookup happens in these frames, so the entry must be back at the value it began with.
    for (int frame = 0; frame < 3; ++frame)
        cache.Update();
    EXPECT_EQ(cells.Entries[0], ~0u);
    gWin.HFieldCache = nullptr;
}
