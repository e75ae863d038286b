// What the rest of the game asks of a creature's mover.

#include "Movement/CreaturesMove_G.h"

#include "Animation/Skel_K.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/OrderQueue.h"
#include "Progress/DialogGroup_G.h"
#include "Vocabulary/Messages.h"
#include "game/Playing.h"

namespace {

// The lawn is put down in the constructor, so the course is complete before anything is built from
// it.
struct Lawn : Course {
    Lawn() { PutLawn(*this); }
};

// Members are built in the order they are declared: the ground, then the pilot that takes it by
// reference, then the mover that the pilot hands out. Changing that order would use an object
// before it exists.
class HeroMover : public testing::Test {
protected:
    Lawn             Ground;
    Pilot            Hands{ Ground };
    CreaturesMove_G& Mover = Hands.GetMover();
};

}  // namespace

TEST(States, AreFoundByTheirNames)
{
    // The round trip also proves that names are unique: if two states shared one, the search would
    // give the same state for both and one comparison would fail.
    for (int i = 0; i < static_cast<int>(State::Count); ++i)
        EXPECT_EQ(CreaturesMove_G::FindStateByName(GetStateInfo(static_cast<State>(i)).Name), static_cast<State>(i));
    // Fixed numbers catch what the loop cannot. A state inserted further up would shift these two,
    // while each name still led back to its own index.
    EXPECT_EQ(CreaturesMove_G::FindStateByName("RAFT_FRAPPE"), static_cast<State>(126));
    EXPECT_EQ(CreaturesMove_G::FindStateByName("DEATHEND"), static_cast<State>(146));
    // An unknown name gives no value at all, so a caller can tell it from a real state.
    EXPECT_EQ(CreaturesMove_G::FindStateByName("wait"), std::nullopt);
}

TEST(CreatureAction, APressThatBeganLockedDoesNotCount)
{
    // One row for each frame. The first press begins locked, so it does not count as pressed even
    // when the lock goes in the second frame, though its held time runs 1, 2. The second begins
    // unlocked and counts at once. Both releases are reported, the last one even while locked.
    const struct {
        bool  Down, Locked, Pressed, Released;
        float Held;
    } frames[] = { { true, true, false, false, 1 }, { true, false, false, false, 2 }, { false, false, false, true, 0 },
                   { true, false, true, false, 1 }, { true, false, false, false, 2 }, { false, true, false, true, 0 } };
    CreatureAction last;
    for (const auto& frame : frames) {
        CreatureAction action{ .Down = frame.Down, .Blocked = frame.Locked };
        // With a step of 1 the times count frames, which keeps the table in whole numbers.
        action.Follow(last, 1);
        EXPECT_EQ(std::tuple(action.Pressed, action.Released, action.HeldTime), std::tuple(frame.Pressed, frame.Released, frame.Held));
        last = action;
    }
    // The press in the fourth frame is the one that counts, and two frames of 1 have followed it.
    EXPECT_EQ(last.TimeSincePressed, 2);
}

TEST(MoveMaths, TheWayToTheOppositeDirectionStaysOnTheGround)
{
    // Opposite vectors have a zero cross product, which gives no axis to turn about. Eight
    // directions, 45 degrees apart, check that the turn is still made about the upright axis,
    // wherever he faces.
    for (int eighth = 0; eighth < 8; ++eighth) {
        const Vec3f from   = Quat::SetAxisAngle(static_cast<float>(eighth) * K_Pi / 4, K_UpAxis).RotateVec3(K_ForwardAxis);
        const Vec3f turned = TurnedTowards(from, -from, 0.5f);
        EXPECT_NEAR(turned.y, 0, 1e-5f);
        // Both ways round are equally long, so the sign is left open and only the size of the
        // turn, 0.5 radians, is checked.
        EXPECT_NEAR(std::abs(YawBetween(from, turned)), 0.5f, 1e-3f);
    }
}

TEST_F(HeroMover, WhatIsNoStateLeavesItIdle)
{
    // One number below the range, the first past its end, and one far beyond.
    for (const int number : { -1, static_cast<int>(State::Count), 1 << 20 }) {
        Mover.ForceState(static_cast<State>(number));
        EXPECT_EQ(Mover.GetState(), State::InvalidState);
        // Time alone must not lead out of the invalid state; the tests below that play animations
        // by hand rely on this.
        Hands.Wait(0.1f);
        EXPECT_EQ(Mover.GetState(), State::InvalidState);
    }
    Mover.SetState(State::Init);
    Hands.RunFrame();
    EXPECT_EQ(Mover.GetState(), State::Wait);
    EXPECT_EQ(Mover.GetPrevState(), State::Init);
    // The new state's clock already holds the step of the frame in which it began.
    EXPECT_FLOAT_EQ(Mover.GetStateTime(), Hands.GetStep());
    // Run has not been entered here, and -1 says so, where 0 would mean just now.
    EXPECT_EQ(Mover.GetTimeSinceState(State::Run), -1);
}

TEST_F(HeroMover, ALockedStateYieldsOnlyToForce)
{
    // This has to come before the first change of state, because the line looked for at the end is
    // printed by such a change.
    Hands.Command("DeBugCreatureState");
    Mover.SetState(State::Drown);
    Mover.SetStateIfUnlocked(State::Wait);
    EXPECT_EQ(Mover.GetState(), State::Drown);
    Mover.ForceState(State::Wait);
    EXPECT_EQ(Mover.GetState(), State::Wait);
    // No frame runs between the change and this check, so the counter still has the value that was
    // printed.
    EXPECT_TRUE(Hands.HasPrinted("State(0) : " + std::to_string(gData.FrameCounter) + " DROWN"));
}

TEST_F(HeroMover, AHeldPlaceLastsForOneStep)
{
    // He has to be on the move beforehand, or the last check could not tell a place that is let go
    // from one that is still held.
    Hands.RunThrough({ 0, 0, 1 });
    Mover.TeleportOrientedAndHold({ 3, 0, 3 }, Quat::SetAxisAngle(1, K_UpAxis));

    Hands.RunFrame();
    EXPECT_TRUE(Hands.GetPosition().IsEqual({ 3, 0, 3 }));
    EXPECT_NEAR(YawBetween(K_ForwardAxis, Mover.GetForward()), 1, 1e-4f);
    // From about (0, 0, 1) to (3, 0, 3) is some 3.6 units, which would be an enormous motion if it
    // counted for this one step.
    EXPECT_LT(Mover.Heading.GetNorm(), 0.01f) << "the way there is no motion";
    Hands.RunFrame();
    EXPECT_GT(Hands.GetDistanceTo({ 3, 0, 3 }), 0.005f);
}

TEST_F(HeroMover, TurnsToAPointBehindHimAtHisOwnPace)
{
    // The point lies straight behind, so he has half a turn to make. It must take more than 0.2
    // and at most 0.35 seconds, which is an average of roughly 9 to 16 radians a second.
    Mover.FaceTowards({ 0, 0, -5 });
    Hands.Wait(0.2f);
    EXPECT_TRUE(Mover.FaceTargetSet);
    Hands.Wait(0.15f);
    EXPECT_FALSE(Mover.FaceTargetSet);
    EXPECT_LT(Mover.GetForwardXZ().z, -0.999f);
}

TEST_F(HeroMover, ACutSceneTakesHimAndGivesHimBack)
{
    Mover.EnterCutScene();
    EXPECT_EQ(Mover.GetState(), State::WaitRtc);
    // This order is left unfinished on purpose: leaving the scene must drop it, or it would go on
    // steering him in play.
    Mover.Orders->PushWaitFor(true, 100);
    Mover.LeaveCutScene();
    EXPECT_EQ(Mover.GetState(), State::Init);
    EXPECT_EQ(Mover.GetCurrentOrderType(), OrderType::None);

    // What follows a scene depends on the state before it: from the end of a death he goes to the
    // checkpoint, not to Init.
    Mover.SetState(State::DeathEnd);
    Mover.EnterCutScene();
    Mover.LeaveCutScene();
    EXPECT_EQ(Mover.GetState(), State::Checkpoint);
}

TEST_F(HeroMover, AnimationsTellTheirDurationsAndWindows)
{
    Mover.SetState(State::InvalidState);

    EXPECT_TRUE(Mover.PlayAnimCutIfNew(Anim::Fall));
    EXPECT_FALSE(Mover.PlayAnimIfNew(Anim::Fall));
    // At double speed the duration is half the length. A duration passed in, here 5, comes back as
    // it is, and an animation that he lacks gives 0.
    Mover.SetAnimSpeed(2);
    EXPECT_FLOAT_EQ(Mover.GetAnimDuration(Anim::Fall), Mover.GetAnimLength() / 2);
    EXPECT_FLOAT_EQ(Mover.GetAnimDuration(Anim::Fall, 5), 5);
    EXPECT_EQ(Mover.GetAnimDuration(Anim::PotatoStart), 0);

    // The window is closed at the start, open after 0.1 seconds and closed again by 0.3, when its
    // end event has passed.
    Mover.PlayAnimCut(Anim::DoubleJump);
    EXPECT_FALSE(Mover.IsInDoubleJumpWindow());
    Hands.Wait(0.1f);
    EXPECT_TRUE(Mover.IsInDoubleJumpWindow());
    EXPECT_FALSE(Mover.IsAnimEventPassed(MsgDoubleJumpEnds));
    Hands.Wait(0.2f);
    EXPECT_FALSE(Mover.IsInDoubleJumpWindow());
    EXPECT_TRUE(Mover.IsAnimEventPassed(MsgDoubleJumpEnds));
}

TEST_F(HeroMover, EachWayToStartAnAnimationBeginsWhereItShould)
{
    using Move             = CreaturesMove_G;
    constexpr float into   = 0.25f;  // seconds of the fall, from which each begins
    constexpr float wait   = 0.25f;  // longer than a blend
    // The same phase means the same fraction of the length. With a fall of 1 second and a wait of
    // 2, for example, 0.25 into the one would be 0.5 into the other.
    const float     inStep = into / Mover.GetAnimLengthById(Anim::Fall) * Mover.GetAnimLengthById(Anim::Wait);
    const struct {
        const char* Way;
        void (*Start)(Move&);
        // Where the animation stands right after the start; the check adds the wait to it.
        float Time;
    } ways[] = {
        { "plain", [](Move& m) { m.PlayAnim(Anim::Wait); }, 0 },
        { "with a blend of its own", [](Move& m) { m.PlayAnimBlend(Anim::Wait, 0.1f); }, 0 },
        { "once", [](Move& m) { m.PlayAnimOnceIfNew(Anim::Wait, 0.1f); }, 0 },
        { "at a time", [](Move& m) { m.PlayAnimAtTimeIfNew(Anim::Wait, 0.1f); }, 0.1f },
        { "at the same time", [](Move& m) { m.PlayAnimKeepTime(Anim::Wait, 0.1f); }, into },
        { "at the same phase", [](Move& m) { m.PlayAnimKeepPhase(Anim::Wait); }, inStep },
        { "first of a chain", [](Move& m) { m.PlayAnimChained(Anim::Wait); }, 0 },
        { "what runs already", [](Move& m) { m.PlayAnimIfNew(Anim::Fall); }, into },
        { "... after a stop", [](Move& m) { m.StopAnim(), m.PlayAnimIfNew(Anim::Fall); }, 0 },
        { "none", [](Move& m) { m.PlayAnim(Anim::Default); }, into },
        { "one that he lacks", [](Move& m) { m.PlayAnim(Anim::PotatoStart); }, into },
    };
    Mover.SetState(State::InvalidState);
    for (const auto& way : ways) {
        Mover.PlayAnimCut(Anim::Fall);
        Hands.Wait(into);
        way.Start(Mover);
        Hands.Wait(wait);
        // What runs on untouched shows 0.25 + 0.25 = 0.5, while a restart shows 0.25, so the two
        // cannot be confused within the tolerance.
        EXPECT_NEAR(Mover.GetAnimTime(), way.Time + wait, 0.02f) << way.Way;
    }

    Mover.PlayAnimCut(Anim::Fall);
    const float fall = Mover.GetAnimLength();
    Mover.PlayAnimAfterCurrent(Anim::Wait);
    Hands.Wait(fall - 0.1f);
    // The length tells which animation is current: still the fall 0.1 seconds before its end, and
    // the queued one 0.1 seconds after it.
    EXPECT_EQ(Mover.GetAnimLength(), fall);
    Hands.Wait(0.2f);
    EXPECT_EQ(Mover.GetAnimLength(), Mover.GetAnimLengthById(Anim::Wait));
}

TEST_F(HeroMover, FidgetsOnlyAfterAWhile)
{
    Hands.Until(
        "fidget", [&] { return Mover.AnimId == Anim::WaitFidget0 || Mover.AnimId == Anim::WaitFidget1; }, 90);
    EXPECT_GT(Mover.GetStateTime(), 5);
    Hands.Until(
        "calm down", [&] { return Mover.AnimId == Anim::Wait; }, 3);
}

TEST_F(HeroMover, BlinksAndIsWholeAgain)
{
    const ObjectDatas_K& part   = *Mover.GetSkeleton()->GetPart(0);
    int                  hidden = 0, shown = 0;
    Mover.StartBlink(2);
    // The callback counts frames by whether the part is hidden. Both counts must be high, so
    // staying hidden or staying visible throughout would fail.
    Hands.Until(
        "see the blink end", [&] { return !Mover.Blinking; }, 2.1f, [&] { ++(part.Flags.Has(DataFlag::Hidden) ? hidden : shown); });

    EXPECT_GT(hidden, 30);
    EXPECT_GT(shown, 30);
    EXPECT_FALSE(part.Flags.Has(DataFlag::Hidden));
}

TEST_F(HeroMover, TalksAfterADelayAndDoesNotRepeatHimself)
{
    constexpr Name_K event = K_NameCrc("SOMETHING");
    DialogGroup_G&   group = ScriptMgr().AddDialogGroup(event, 1, 0.5f, false, 30, 0.3f);
    group.Texts            = { 1 };
    Hands.WaitForHero();
    Hands.Until("be left alone", [] { return !ScriptMgr().IsGameplayBlocked(); });

    Mover.TriggerIngameDialog(event);
    // The delay is 0.3 seconds: nothing shows after 0.2, and the line is there after 0.4.
    Hands.Wait(0.2f);
    EXPECT_FALSE(Mover.ShownDialog);
    Hands.Wait(0.2f);
    EXPECT_EQ(Mover.ShownDialog.Get(), &group);

    // By now the line of 0.5 seconds is over, so the second trigger is refused because it is a
    // repeat, not because he is still talking.
    Hands.Wait(1);
    Mover.TriggerIngameDialog(event);
    EXPECT_FALSE(Mover.PendingDialog);
}

TEST_F(HeroMover, KeepsALineUntilTheOneBeforeHasEnded)
{
    constexpr float  talkTime = 1;
    constexpr Name_K events[] = { K_NameCrc("FIRST"), K_NameCrc("FORCED"), K_NameCrc("AT_ONCE") };
    Hands.WaitForHero();
    Hands.Until("be left alone", [] { return !ScriptMgr().IsGameplayBlocked(); });
    // Only the second line is forced, and only the third has no delay.
    for (const Name_K event : events)
        ScriptMgr().AddDialogGroup(event, 1, talkTime, event == events[1], 30, event == events[2] ? 0 : 0.1f).Texts = { 1 };
    const auto says = [&](Name_K event) { return Mover.ShownDialog && Mover.ShownDialog->Key == event; };

    Mover.TriggerIngameDialog(events[0]);
    Hands.Wait(0.2f);
    Mover.TriggerIngameDialog(events[1]);
    // The first line shows from about 0.1 to 1.1 seconds. The forced one is due at 0.3, yet at 0.7
    // the first must still be there; at 1.7 the forced one has followed.
    Hands.Wait(0.5f);
    EXPECT_TRUE(says(events[0]));
    Hands.Wait(talkTime);
    EXPECT_TRUE(says(events[1]));

    Hands.Wait(talkTime);
    Mover.TriggerIngameDialog(events[2]);
    Hands.Wait(0.1f);
    EXPECT_TRUE(says(events[2]));
}

TEST_F(HeroMover, SkidsRoundFromAStandAsHeStands)
{
    // Standing, he has no motion to take a direction from, so the skid has to keep the way he
    // faces.
    Mover.TurnToward(Mover.GetPosition() + K_SideAxis);
    Mover.SetState(State::RunUTurnStart);
    Hands.Wait(0.1f);
    EXPECT_EQ(Mover.GetState(), State::RunUTurnStart);
    EXPECT_GT(Mover.GetForward().DotProduct(K_SideAxis), 0.99f);
}
