#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Climbing.h"
#include "Pieces/Slides.h"
#include "Pieces/Springs.h"
#include "game/Playing.h"

namespace {

constexpr float Reach = 1.8f;

/// All that he climbs, springs from and slides on, so close together that chance finds it.
struct Playground : Course {
    Playground()
    {
        PutLawn(*this, 4);
        for (const float side : { -1.0f, 1.0f }) {
            PutBlock(*this, { side * (Reach + 0.5f) - 0.5f, 0, -3 }, { side * (Reach + 0.5f) + 0.5f, 6, 3 });
            PutBlock(*this, { -3, 0, side * (Reach + 0.5f) - 0.5f }, { 3, 6, side * (Reach + 0.5f) + 0.5f });
        }
        PutRope(*this, { -1.2f, 0, 0.4f }, { 0.8f, 0, 0.4f });
        PutBeam(*this, { -0.5f, 0.25f, -1.5f }, { -0.5f, 0.25f, 0 });
        PutPole(*this, { 0.5f, 0.45f, -0.5f }, 0.45f);
        PutLedge(*this, { -1.4f, 0, 1.2f }, { 0.8f, 0.38f, 0.6f });
        PutIvyWall(*this, { -0.5f, 0, 1.4f }, { 1, 0.8f, 0.4f });
        PutPerchPost(*this, { 0.3f, 0, 0.9f }, 0.2f);
        PutSunflower(*this, { -1.1f, 0, -0.3f });
        PutToadstool(*this, { 0.7f, 0, -1.3f }, Toadstool::Red);
        PutToadstool(*this, { 0.1f, 0, -1.4f }, Toadstool::Amber);
        PutToadstool(*this, { -1.5f, 0, 0 }, Toadstool::Blue);
        PutCatapult(*this, { 0.6f, 0, 1.5f }, { -1, 0, -1 });
        PutLever(*this, { 0, 0, -0.8f });
        PutSlide(*this, { { 1.4f, 0.3f, 1.8f }, { 1.4f, 0.01f, 0.3f } }, 0.7f);
        PutOil(*this, { -1.3f, 0, -1.3f }, 0.4f);
        PutTreacle(*this, { 1.4f, 0, -1 }, 0.3f);
    }
};

class PlaygroundFumbling : public testing::TestWithParam<int> {};

}  // namespace

TEST_P(PlaygroundFumbling, NeverHoldsHimForGood)
{
    Playground course;
    Pilot      pilot(course, { .Seed = GetParam() });
    ScriptMgr().Debug.PlayerInvincible = true;
    std::mt19937 dice(static_cast<unsigned>(GetParam()));

    State state = State::Wait;
    float since = 0;
    pilot.Fumble(120, dice, [&] {
        const Vec3f place = pilot.GetPosition();
        if (!(std::abs(place.x) < Reach && std::abs(place.z) < Reach && place.y > -0.2f && place.y < 6))
            pilot.GiveUp("stay on the playground");
        if (std::exchange(state, pilot.GetState()) != state)
            since = pilot.GetTime();
        if (pilot.GetTime() > since + 30)
            pilot.GiveUp("leave this state");
    });
}

INSTANTIATE_TEST_SUITE_P(WithSeed, PlaygroundFumbling, testing::Values(1, 2, 3));
