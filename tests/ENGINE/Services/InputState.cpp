/*
 * Feeds states with made-up action values, one Update a frame, and checks the rescaled value, the
 * press and release edges, the times and the repeat pulses made of them. A state remembers the
 * frame before, so the order and number of updates in a test matter. The last test goes through a
 * set, whose states pick their own action from an array.
 */
#include "Services/InputState.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

InputState OnPad()
{
    // Without a pad, at -1, Update would leave the state as it is, as the end of EdgesAndTimes
    // shows.
    InputState state;
    state.Pad = 0;
    return state;
}

constexpr ActionValue Held{ 1.0f };
constexpr ActionValue Free{ 0.0f };

}  // namespace

TEST(InputState, RangeOfAnAxis)
{
    InputState                    state   = OnPad();
    // 0.2 to 0.9 is stretched to 0 to 1 and the rest is cut off: (0.55 - 0.2) / 0.7 = 0.5.
    const std::pair<float, float> cases[] = { { 0.0f, 0.0f },  { 0.19f, 0.0f }, { 0.2f, 0.0f },
                                              { 0.55f, 0.5f }, { 0.9f, 1.0f },  { 1.0f, 1.0f } };
    for (const auto& [device, value] : cases) {
        state.Update(0.1f, { device });
        EXPECT_FLOAT_EQ(state.Value, value) << device;
    }
    state.Update(0.1f, { 0.5f });
    EXPECT_FALSE(state.RawDown);  // must be above the threshold
    // With 0 the stretched value is squared: 0.5 * 0.5 = 0.25.
    state.SquareOff = 0;
    state.Update(0.1f, { 0.55f });
    EXPECT_FLOAT_EQ(state.Value, 0.25f);
}

TEST(InputState, EdgesAndTimes)
{
    InputState state = OnPad();
    state.Update(0.1f, Held);
    EXPECT_TRUE(state.Pressed && state.Down);
    state.Update(0.1f, Held);
    EXPECT_FALSE(state.Pressed);
    EXPECT_FLOAT_EQ(state.HeldTime, 0.2f);
    // HeldTime counts the frame of the press, SincePress starts at 0 in it.
    EXPECT_FLOAT_EQ(state.SincePress, 0.1f);

    state.ForceRead = true;  // released once, though the device says held
    state.Update(0.1f, Held);
    EXPECT_TRUE(state.Released);
    EXPECT_EQ(state.HeldTime, 0.0f);
    state.Update(0.1f, Held);
    EXPECT_TRUE(state.Pressed);

    state.Pad = -1;
    state.Update(0.1f, Free);
    EXPECT_TRUE(state.Down);
    EXPECT_FALSE(state.Pressed);
}

TEST(InputState, RepeatGivesPulses)
{
    InputState state = OnPad();
    state.Repeat     = true;
    std::vector<int> pulses;
    for (int frame = 0; frame < 70; ++frame) {
        state.Update(0.01f, Held);
        EXPECT_TRUE(state.Down);
        EXPECT_FALSE(state.Pressed);
        if (state.RawDown)
            pulses.push_back(frame);
    }
    // The first pulse comes at once, the second after about 41 frames, the others 9 apart: 0, 41,
    // 50, 59, 68. Summed float times may shift one by a frame.
    ASSERT_EQ(pulses.size(), 5u);
    EXPECT_EQ(pulses[0], 0);
    EXPECT_NEAR(pulses[1], 41, 1);
    EXPECT_NEAR(pulses[2] - pulses[1], 9, 1);
    state.Update(0.01f, Free);
    EXPECT_FALSE(state.Down);
}

TEST(InputStateSet, StatesReadTheirOwnAction)
{
    InputStateSet set;
    set.Id             = 3 << 16;
    set.Pad            = 1;
    // Action 40 lies behind the two values of the array and reads as released.
    const int32_t jump = set.AddState(1), beyond = set.AddState(40);
    EXPECT_EQ(jump, 3 << 16);

    const ActionValue device[] = { Free, Held };
    set.Update(0.1f, device);
    EXPECT_FALSE(set.GetState(jump).Down);  // not active yet
    set.Active = true;
    set.Update(0.1f, device);
    EXPECT_TRUE(set.GetState(jump).Down);
    EXPECT_FALSE(set.GetState(beyond).Down);
}
