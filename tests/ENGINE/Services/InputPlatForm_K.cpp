/*
 * Drives the input service with two simulated pads. A test binds controls to actions and writes
 * control values into Controls. Frame then turns them into action values for each pad and updates
 * the contexts, which keep their own state of each action. Results are read either from a pad's
 * action or through a context, so a change in Controls or in a context's pad needs another Frame
 * before it shows.
 */
#include "Services/InputPlatForm_K.h"

#include <gtest/gtest.h>

#include <map>

namespace {

/// Its pads do what the test says.
class TestInput : public InputPlatForm_K {
public:
    TestInput()
    {
        Init();
        AddDevice();
        AddDevice();
        // Tests below write this template as 0, so it has to stay the first one created.
        const int slot = CreateTemplate();
        Jump           = GetTemplate(slot).AddState(12);
        Context        = CreateContext(slot, 0);
    }

    void Frame()
    {
        // Pads are evaluated before the update because the contexts read the pads' actions: the
        // other way round they would see the values of the frame before.
        for (int pad = 0; pad < GetDeviceCount(); ++pad)
            EvaluateActions(pad);
        UpdateInput(0.1f);
    }
    float GetAction(int pad, int action) const { return GetDevice(pad).Actions[static_cast<size_t>(action)].Value; }
    bool  IsJumping() { return GetContextAction(Context, Jump).Down; }

    std::map<std::pair<int, PadControl>, float> Controls;
    int                                         Jump, Context;

protected:
    float GetControlValue(int pad, PadControl control, bool) const override
    {
        // A control that is not in the map counts as released, so a test lists just what is held.
        const auto found = Controls.find({ pad, control });
        return found == Controls.end() ? 0 : found->second;
    }
};

}  // namespace

TEST(InputPlatForm, BindingsAddUpToOne)
{
    TestInput input;
    input.BindAction(12, K_NameCrc("LANALOG_UP"), K_NameCrc("up"));
    input.BindAction(13, K_NameCrc("CROSS"), K_NameCrc("DOWN"));
    input.BindAction(96, K_NameCrc("A"), 0);
    // Action 12 would get 1 + 0.75 = 1.75 and is cut to 1. Action 13 gets 0 from CROSS and 0.5
    // from DOWN. Pad 1 has no entries and stays at 0.
    input.Controls = { { { 0, PadControl::Up }, 1 }, { { 0, PadControl::LAnalogUp }, 0.75f }, { { 0, PadControl::Down }, 0.5f } };
    input.Frame();
    EXPECT_EQ(input.GetAction(0, 12), 1);
    EXPECT_EQ(input.GetAction(0, 13), 0.5f);
    EXPECT_EQ(input.GetAction(1, 12), 0);
}

TEST(InputPlatForm, AContextReadsItsPad)
{
    TestInput input;
    input.BindAction(12, K_NameCrc("A"), 0);
    input.Controls[{ 1, PadControl::A }] = 1;

    input.SetContextPad(input.Context, -1, 0);
    input.Frame();
    EXPECT_FALSE(input.IsJumping());
    input.SetContextPad(input.Context, -1, 1);
    input.Frame();
    EXPECT_TRUE(input.IsJumping());

    const int other = input.CreateContext(0, 1);
    // The second argument names the context that gives up being active, here the one that read pad
    // 1 so far; -1 in the other calls names none.
    input.SetContextPad(other, input.Context, 1);
    input.Controls.clear();
    input.Frame();
    EXPECT_TRUE(input.IsJumping());  // no longer active: it keeps what it read
    EXPECT_FALSE(input.GetContextAction(other, input.Jump).Down);

    input.SetContextPad(input.Context, -1, 7);  // no such pad
    input.Frame();
    EXPECT_FALSE(input.IsJumping());
}

TEST(InputPlatForm, APauseStopsTheContextsOfTheGame)
{
    TestInput input;
    input.BindAction(12, K_NameCrc("A"), 0);
    // Cleared between the creation of the two contexts: the one from the constructor goes on
    // during a pause, and game, created afterwards, stops. A context thus goes by what the
    // template said when it was created.
    input.GetTemplate(0).UpdateDuringPause = false;
    const int game                         = input.CreateContext(0, 0);
    input.SetContextPad(game, -1, 0);
    input.SetContextPad(input.Context, -1, 0);

    input.Paused                         = true;
    input.Controls[{ 0, PadControl::A }] = 1;
    input.Frame();
    EXPECT_FALSE(input.GetContextAction(game, input.Jump).Down);
    EXPECT_TRUE(input.IsJumping());
}

TEST(InputPlatForm, APadCanBeSwitchedOff)
{
    TestInput  input;
    const auto areOn = [&] { return std::pair(input.GetDevice(0).Enabled, input.GetDevice(1).Enabled); };
    input.SetDeviceEnabled(1, false);
    EXPECT_EQ(areOn(), std::pair(true, false));
    // -1 switches both pads at once.
    input.SetDeviceEnabled(-1, false);
    EXPECT_EQ(areOn(), std::pair(false, false));
    input.SetDeviceEnabled(-1, true);
    EXPECT_EQ(areOn(), std::pair(true, true));
}

TEST(InputPlatForm, WhatDoesNotExistIsReleased)
{
    TestInput input;
    EXPECT_TRUE(input.DeleteContext(input.Context));
    EXPECT_FALSE(input.DeleteContext(input.Context));
    EXPECT_FALSE(input.DeleteContext(-1));
    EXPECT_EQ(input.CreateContext(5, 0), -1);
    EXPECT_FALSE(input.GetContextAction(-1, input.Jump).Down);
    EXPECT_FALSE(input.GetContextAction(input.Context, input.Jump).Down);

    EXPECT_EQ(input.CreateContext(0, 0), input.Context);  // the free place is taken again
    EXPECT_FALSE(input.GetContextAction(input.Context, 99).Down);
}
