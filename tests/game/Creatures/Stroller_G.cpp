/*
 * Checks that the hero of an unattended game walks the same way in every run, and that a ghost
 * recorded from him repeats his path. Both tests hang their checks on seconds of play with
 * Visitor::At, and nothing happens until Run.
 */
#include "../Visitor.h"

#include "Games/Ghost_K.h"
#include "Kernel/ClassManager_K.h"
#include "Rendering/SystemDatas_K.h"

#include <bit>

TEST(Stroller_G, TakesTheSameWayEveryTime)
{
    std::array<Vec3f, 2> ends;
    for (Vec3f& end : ends) {
        Visitor visitor;
        Vec3f   last;
        float   length = 0;
        // The second is captured by value because the callbacks run after this loop has ended.
        for (int second = 1; second <= 60; ++second)
            visitor.At(static_cast<float>(second), [&, second] {
                ASSERT_TRUE(gData.GameMgr->GetGame(0)->GetPlayerPosition(end, 0));
                EXPECT_NEAR(end.y, GroundHeight(end.x, end.z), 0.02f) << end.x << ' ' << end.z;
                // The first sample has no predecessor and adds nothing.
                length += second > 1 ? Vec3f::Distance(last, end) : 0;
                last = end;
            });
        visitor.Run("-I");
        EXPECT_GT(length, 12);
        EXPECT_LT(length, 45);
    }
    using Bits = std::array<uint32_t, 3>;
    // Compared bit by bit, so even the smallest rounding difference fails.
    EXPECT_EQ(std::bit_cast<Bits>(ends[0]), std::bit_cast<Bits>(ends[1])) << ends[0].x << ' ' << ends[1].x;
}

TEST(Stroller_G, IsFollowedByItsGhost)
{
    Visitor           visitor;
    HandleTo<Ghost_K> recorder;
    Vec3f             middle, end;
    const auto        hero  = [] { return gData.GameMgr->GetGame(0)->GetPlayerMover(0)->GetPosition(); };
    const auto        ghost = [] { return gData.SystemDatas->FindGameObj(K_NameCrc("GHOST"))->GetWorldPosition(); };
    visitor.At(1, [&] {
        recorder = gData.ClassMgr->New<Ghost_K>("Ghost_K");
        EXPECT_TRUE(recorder->StartRecording(gData.GameMgr->GetGame(0)->GetCharacter(0)->GetNode()));
    });
    visitor.At(11, [&] { middle = hero(); });
    visitor.At(21, [&] {
        end = hero();
        recorder->Stop();
        recorder->Play(*gData.GameMgr->GetGame(0)->GetWorld());
    });
    // Ten seconds into the playback, as middle was taken ten seconds into the recording.
    visitor.At(31, [&] { EXPECT_LT(Vec3f::Distance(ghost(), middle), 0.03f); });
    // The recording lasts 20 seconds and the playback has run for 22, so the ghost must rest at
    // its last place.
    visitor.At(43, [&] {
        EXPECT_LT(Vec3f::Distance(ghost(), end), 1e-4f);
        EXPECT_GT(Vec3f::Distance(hero(), end), 0.5f);  // who goes on
        recorder->Stop();
    });
    visitor.Run("-I");
}
