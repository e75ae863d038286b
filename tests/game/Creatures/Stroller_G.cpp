#include "../Visitor.h"

#include <bit>

TEST(Stroller_G, TakesTheSameWayEveryTime)
{
    std::array<Vec3f, 2> ends;
    for (Vec3f& end : ends) {
        Visitor visitor;
        Vec3f last;
        float length = 0;
        for (int second = 1; second <= 60; ++second)
            visitor.At(static_cast<float>(second), [&] {
                ASSERT_TRUE(gData.GameMgr->GetGame(0)->GetPlayerPosition(end, 0));
                EXPECT_NEAR(end.y, GroundHeight(end.x, end.z), 0.02f) << end.x << ' ' << end.z;
                length += second > 1 ? Vec3f::Distance(last, end) : 0;
                last = end;
            });
        visitor.Run("-I");
        EXPECT_GT(length, 12);
        EXPECT_LT(length, 45);
    }
    using Bits = std::array<uint32_t, 3>;
    EXPECT_EQ(std::bit_cast<Bits>(ends[0]), std::bit_cast<Bits>(ends[1])) << ends[0].x << ' ' << ends[1].x;
}
