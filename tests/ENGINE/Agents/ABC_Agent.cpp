/*
 * Checks how an agent's behaviours and messages run from one update to the next. Recorder logs the
 * name of a behaviour and a letter for what it is asked: c for whether it can start, s for start,
 * a for action and e for end, so "1c1s1a" is a first run of the first behaviour. A test requests
 * behaviours, wakes the agent or sends it a message, calls Frame and compares the log or what the
 * agent reports. OnAction lets a test act from within a behaviour.
 */
#include "TestAgents.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

// EventCall starts the first behaviour and stops the second, EventOther the other way round, so
// both behaviours know both events.
enum : int { EventCall = 100, EventOther = 101 };
enum : int { MsgPing = 5, MsgPong = 6 };

/// Two behaviours that write down what they are asked.
class Recorder : public AgentClassOf<Recorder, Agent_K> {
public:
    int RunFirst(int code, BehaviorEntry& entry) { return Run('1', code, entry); }
    int RunSecond(int code, BehaviorEntry& entry) { return Run('2', code, entry); }

    static constexpr const BehaviorHandler& First  = K_Behavior<&Recorder::RunFirst>;
    static constexpr const BehaviorHandler& Second = K_Behavior<&Recorder::RunSecond>;
    static constexpr BehaviorList           OwnBehaviors{ &First, &Second };

    // Shared by both behaviours, with the name telling them apart in the log. Letters are appended
    // in the order in which the codes arrive, so a test can check the sequence and not just the
    // outcome.
    int Run(char name, int code, BehaviorEntry& entry)
    {
        switch (code) {
        case BehaviorCode::Create:
        case BehaviorCode::ListEvents:
            entry.AddStartEvent(name == '1' ? EventCall : EventOther);
            entry.AddStopEvent(name == '1' ? EventOther : EventCall);
            return 1;
        case BehaviorCode::Created: return 1;
        case BehaviorCode::CanStart: return Log += name, Log += 'c', CanStart;
        case BehaviorCode::Start: return Log += name, Log += 's', 1;
        case BehaviorCode::Finished: return IsFinished;
        case BehaviorCode::End: return Log += name, Log += 'e', 1;
        case BehaviorCode::Test + 2: return 0;  // state 1 only waits
        case BehaviorCode::Action:
            Log += name;
            Log += 'a';
            if (OnAction)
                OnAction(entry);
            return 1;
        default: return NotHandled;
        }
    }

    // Empties the log too, so that a comparison sees only what happened since the last one.
    std::string TakeLog() { return std::exchange(Log, {}); }

    std::string                         Log;
    int                                 CanStart   = 1;
    int                                 IsFinished = 0;
    std::function<void(BehaviorEntry&)> OnAction;
};

constexpr AgentClass RecorderClass[] = { K_AgentClass<Recorder>("Recorder", "Agent_K") };

class Agents : public testing::Test {
protected:
    // The world is built before this body and destroyed after the body of the destructor, so the
    // class is registered and released while the world exists.
    Agents() { K_RegisterAgentClasses(RecorderClass); }
    ~Agents() override { K_ReleaseAgentClasses(RecorderClass); }

    Recorder& Add() { return World.Add<Recorder>("Recorder"); }
    void      Frame(float dt = 0.1f) { World.Scripts.Update(dt); }

    TestAgents World;
};

// A waking lasts for one update: the next Frame logs nothing, although the behaviour is still
// running. When it has finished, its request remains, so another waking runs through start and end
// in one update, without an action, until the behaviour is cancelled.
TEST_F(Agents, ABehaviourStartsActsAndEndsOnlyWhileItsAgentIsAwake)
{
    Recorder& agent = Add();
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::GetState), NoBehaviorState);
    agent.RequestBehavior(Recorder::First);
    Frame();
    EXPECT_EQ(agent.TakeLog(), "");  // a request wakes nobody

    agent.WakeUp();
    Frame();
    EXPECT_EQ(agent.TakeLog(), "1c1s1a");
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRunning), 1);
    Frame();
    EXPECT_EQ(agent.TakeLog(), "");

    agent.IsFinished = 1;
    agent.WakeUp();
    Frame();
    EXPECT_EQ(agent.TakeLog(), "1e");
    agent.WakeUp();
    Frame();
    EXPECT_EQ(agent.TakeLog(), "1c1s1e");  // finished, not cancelled: it starts again

    agent.CancelBehavior(Recorder::First);
    agent.WakeUp();
    Frame();
    EXPECT_EQ(agent.TakeLog(), "");
}

// The action sets state 1, whose test answers 0, so three woken updates bring just one action.
TEST_F(Agents, StatesAreTestedOneByOne)
{
    Recorder& agent = Add();
    agent.OnAction  = [](BehaviorEntry& entry) { entry.State = 1; };
    agent.RequestBehavior(Recorder::First);
    for (int frame = 0; frame < 3; ++frame) {
        agent.WakeUp();
        Frame();
    }
    EXPECT_EQ(agent.TakeLog(), "1c1s1a");
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::GetState), 1);

    // A refused start leaves the request standing: after the reset the log has the question alone,
    // and the behaviour is requested but not running.
    agent.CanStart = 0;
    agent.ResetBehavior(Recorder::First);
    agent.WakeUp();
    Frame();
    EXPECT_EQ(agent.TakeLog(), "1c");
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRequested), 1);
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRunning), 0);
}

TEST_F(Agents, ABehaviourRequestedByAnotherRunsInTheSameUpdate)
{
    Recorder& agent = Add();
    agent.OnAction  = [&](BehaviorEntry&) { agent.RequestBehavior(Recorder::Second); };
    agent.RequestBehavior(Recorder::First);
    agent.WakeUp();
    Frame();
    EXPECT_EQ(agent.TakeLog(), "1c1s1a2c2s2a");
}

TEST_F(Agents, AnEventStartsWhatItsClassDeclaredForIt)
{
    Recorder& agent = Add();
    agent.TriggerEvent(EventCall);
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRequested), 1);
    EXPECT_EQ(agent.CallBehavior(Recorder::Second, BehaviorCode::IsRequested), 0);

    agent.RequestBehavior(Recorder::Second, EventCall);  // it knows the event, but isn't started by it
    EXPECT_EQ(agent.CallBehavior(Recorder::Second, BehaviorCode::IsRequested), 0);
    agent.RequestBehavior(Recorder::Second);

    agent.CancelBehaviorsUnlessKept({ 999 });
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRequested), 0);
    agent.TriggerEvent(999);
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRequested), 0);
}

// To be kept, a behaviour has only to know the event: EventOther stops the first one, yet it saves
// its request from the reset.
TEST_F(Agents, AResetKeepsTheBehavioursOfKeptEvents)
{
    Recorder& agent = Add();
    agent.RequestBehavior(Recorder::First);
    agent.Reset();
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRequested), 0);

    agent.AddKeepEvent(EventOther);
    agent.RequestBehavior(Recorder::First);
    agent.Reset();
    EXPECT_EQ(agent.CallBehavior(Recorder::First, BehaviorCode::IsRequested), 1);
}

// Each case cancels twice, once from outside and once from the first behaviour's action, where the
// variants named ButCurrent must spare the caller. For "event, not other, but current" both
// behaviours know EventCall and neither knows EventUnknown, so from outside both go; from within
// the first one is spared and "1" is left.
TEST_F(Agents, CancellingSparesWhatItIsToSpare)
{
    enum : int { EventOwn = 102, EventUnknown = 103 };  // the first behaviour alone knows EventOwn
    const DynArray_K<int> own{ EventOwn }, unknown{ EventUnknown }, none;
    const struct {
        const char*                    Name;
        std::function<void(Recorder&)> Cancel;
        const char *                   Left, *LeftOfCurrent;  // still requested: asked from outside, and by the first behaviour
    } cases[] = {
        { "event", [&](Recorder& a) { a.CancelBehaviorsOfEvent(EventOwn); }, "2", "2" },
        { "event, but current", [&](Recorder& a) { a.CancelBehaviorsOfEventButCurrent(EventOwn); }, "2", "12" },
        { "event, not other", [&](Recorder& a) { a.CancelBehaviorsOfEventNot(EventCall, EventOwn); }, "1", "1" },
        { "event, not other, but current", [&](Recorder& a) { a.CancelBehaviorsOfEventNotButCurrent(EventCall, EventUnknown); }, "", "1" },
        { "all", [&](Recorder& a) { a.CancelAllBehaviors(); }, "", "" },
        { "all but current", [&](Recorder& a) { a.CancelAllBehaviorsButCurrent(); }, "", "1" },
        { "event, unless kept", [&](Recorder& a) { a.CancelBehaviorsOfEventUnlessKept(EventCall, own); }, "1", "1" },
        { "event, unless kept, but current", [&](Recorder& a) { a.CancelBehaviorsOfEventUnlessKeptButCurrent(EventCall, unknown); }, "",
          "1" },
        { "unless kept", [&](Recorder& a) { a.CancelBehaviorsUnlessKept(own); }, "1", "1" },
        { "nothing kept", [&](Recorder& a) { a.CancelBehaviorsUnlessKept(none); }, "", "" },
    };
    const auto requested = [](Recorder& agent) {
        return std::string(agent.CallBehavior(Recorder::First, BehaviorCode::IsRequested) ? "1" : "")
             + (agent.CallBehavior(Recorder::Second, BehaviorCode::IsRequested) ? "2" : "");
    };
    for (const auto& c : cases) {
        Recorder&  agent   = Add();
        const auto request = [&] {
            agent.RequestBehavior(Recorder::First);
            agent.RequestBehavior(Recorder::Second);
        };
        request();
        agent.FindBehavior(Recorder::First)->AddStopEvent(EventOwn);
        c.Cancel(agent);
        EXPECT_EQ(requested(agent), c.Left) << c.Name;

        // Brings back what the first round cancelled. EventOwn isn't added again: the case "event"
        // needs the entry to have kept it through the cancel.
        request();
        agent.OnAction = [&](BehaviorEntry& entry) {
            // The second behaviour can act in the same update and would then be the current one,
            // so it would be spared in place of the first.
            if (entry.Handler == &Recorder::First)
                c.Cancel(agent);
        };
        agent.WakeUp();
        Frame();
        EXPECT_EQ(requested(agent), c.LeftOfCurrent) << c.Name << ", from within";
    }
}

// Sending wakes the agent, but the message can be read only in the next update. Of the two pings
// the one sent first is found, and neither is left an update later. The reply the agent sends
// itself wakes it once more; after that nothing does, so the third Frame adds nothing to the log.
TEST_F(Agents, AMessageIsSeenDuringExactlyOneUpdate)
{
    Recorder&          agent = Add();
    Recorder&          other = Add();
    std::vector<float> values;
    agent.OnAction = [&](BehaviorEntry&) {
        if (agent.GetMessage(MsgPing)) {
            values.push_back(agent.CurrentValue);
            EXPECT_EQ(agent.CurrentSender, other.GetHandle());
            agent.SendMessage(MsgPong, agent);  // for the next update
        }
        // In the first action the log is "1c1s1a", 6 long, so the pong just sent must not be there
        // yet; in the second it is 8 long and the pong has to be found.
        EXPECT_EQ(agent.GetMessage(MsgPong), values.size() == 1 && agent.Log.size() > 6);
    };
    agent.RequestBehavior(Recorder::First);
    other.SendMessage(MsgPing, agent, 1);
    other.SendMessage(MsgPing, agent, 2);
    EXPECT_FALSE(agent.GetMessage(MsgPing));
    Frame();
    EXPECT_EQ(values, std::vector<float>{ 1 });
    EXPECT_EQ(agent.Log, "1c1s1a");
    Frame();
    EXPECT_EQ(agent.Log, "1c1s1a1a");
    Frame();
    EXPECT_EQ(agent.Log, "1c1s1a1a");
}

TEST_F(Agents, MessagesCanBeTakenBack)
{
    Recorder&          agent = Add();
    Recorder&          other = Add();
    std::vector<float> seen;
    agent.OnAction = [&](BehaviorEntry&) {
        // GetMessage leaves the message in place, so the loop has to remove it to get to the next
        // one.
        while (agent.GetMessage(MsgPing)) {
            seen.push_back(agent.CurrentValue);
            agent.RemoveMessage(MsgPing);
        }
    };
    agent.RequestBehavior(Recorder::First);
    for (float value : { 1.0f, 2.0f, 3.0f })
        agent.SendMessage(MsgPing, agent, value);
    other.SendMessage(MsgPing, agent, 4);
    agent.SendMessage(MsgPing, agent, 5);
    // Takes the oldest ping, 1. The next call takes the 4 of the other agent, after which nothing
    // from it is left and the third call fails. What remains is 2, 3 and 5, in the order of
    // sending.
    EXPECT_TRUE(agent.RemoveMessage(MsgPing));
    EXPECT_TRUE(agent.RemoveMessages(MsgPing, &other));
    EXPECT_FALSE(agent.RemoveMessagesFrom(other));
    EXPECT_FALSE(agent.RemoveMessage(MsgPong));
    Frame();
    EXPECT_EQ(seen, (std::vector<float>{ 2, 3, 5 }));
}

TEST_F(Agents, DelayedMessagesArriveWithoutSenderNewestFirst)
{
    Recorder&          agent = Add();
    std::vector<float> seen;
    agent.OnAction = [&](BehaviorEntry&) {
        while (agent.GetMessage(MsgPing)) {
            seen.push_back(agent.CurrentValue);
            EXPECT_TRUE(agent.CurrentSender.IsNull());
            agent.RemoveMessage(MsgPing);
        }
    };
    agent.RequestBehavior(Recorder::First);
    // With updates of 0.1, a delay of 0.25 isn't over after two of them, at 0.2, but after the
    // third, at 0.3. The ten updates in the pause don't count. The two messages then arrive
    // together, the later one first.
    agent.SendDelayedMessage(MsgPing, agent, 0.25f, 1);
    agent.SendDelayedMessage(MsgPing, agent, 0.25f, 2);
    agent.SendDelayedMessage(MsgPing, agent, 0, 3);
    Frame();
    EXPECT_EQ(seen, (std::vector<float>{ 3 }));
    World.Scripts.Paused = true;
    for (int frame = 0; frame < 10; ++frame)
        Frame();
    World.Scripts.Paused = false;
    Frame();
    EXPECT_EQ(seen, (std::vector<float>{ 3 }));
    Frame();
    EXPECT_EQ(seen, (std::vector<float>{ 3, 2, 1 }));
}

TEST_F(Agents, DelayedMessagesOfOneKindAreCalledBackFromEverybody)
{
    std::vector<int> seen;
    for (Recorder* const agent : { &Add(), &Add() }) {
        agent->OnAction = [&seen, agent](BehaviorEntry&) {
            for (const int message : { MsgPing, MsgPong })
                if (agent->GetMessage(message))
                    seen.push_back(message);
        };
        agent->RequestBehavior(Recorder::First);
        for (const int message : { MsgPing, MsgPong })
            agent->SendDelayedMessage(message, *agent, 0.1f);
    }
    // Takes the ping from both agents, so one pong for each is left.
    World.Scripts.CancelDelayedMessagesWithId(MsgPing);
    Frame(0.2f);
    EXPECT_EQ(seen, (std::vector<int>{ MsgPong, MsgPong }));
}

TEST_F(Agents, ADelayedMessageGoesWithItsTarget)
{
    Recorder& sender = Add();
    Recorder& target = Add();
    sender.SendDelayedMessage(MsgPing, target, 1);
    sender.SendDelayedMessage(MsgPong, target, 0.1f);
    // With the sender as the only root the target is collected, which the count of 1 confirms; its
    // reference must not be used from here on. The two seconds of updates then pass both delays,
    // and neither message may reach the lost agent.
    World.Objects.Roots = { sender.GetHandle() };
    EXPECT_EQ(World.Objects.CheckHandles(), 1);
    for (int frame = 0; frame < 20; ++frame)
        Frame();
}

TEST_F(Agents, AgentsMayChangeWhoRunsWhileTheyRun)
{
    Recorder& first  = Add();
    Recorder& second = Add();
    Recorder& third  = Add();
    for (Recorder* agent : { &first, &second, &third }) {
        agent->RequestBehavior(Recorder::First);
        agent->WakeUp();
    }
    // The first agent runs before the second, so this comes in time to keep the second out of the
    // same pass; the third must not be skipped because of the change.
    first.OnAction = [&](BehaviorEntry&) { second.Sleep(); };
    Frame();
    EXPECT_EQ(first.TakeLog(), "1c1s1a");
    EXPECT_EQ(second.TakeLog(), "");
    EXPECT_EQ(third.TakeLog(), "1c1s1a");

    // A pass within the pass, as the activation of a game makes it.
    first.OnAction = [&](BehaviorEntry&) { Frame(0); };
    // The inner pass runs the second agent but doesn't enter the first again, which is still in
    // its action, and the outer pass doesn't repeat the second. The second kept its request while
    // asleep, so this is its first start.
    first.WakeUp();
    second.WakeUp();
    Frame();
    EXPECT_EQ(first.TakeLog(), "1a");
    EXPECT_EQ(second.TakeLog(), "1c1s1a");
}

TEST_F(Agents, OnlySomeRunInAPause)
{
    Recorder& ordinary = Add();
    Recorder& always   = Add();
    always.AgentFlags.Set(AgentFlag::RunsWhilePaused);
    for (Recorder* agent : { &ordinary, &always }) {
        agent->RequestBehavior(Recorder::First);
        agent->WakeUp();
    }
    World.Scripts.Paused = true;
    Frame();
    EXPECT_EQ(ordinary.TakeLog(), "");
    EXPECT_EQ(always.TakeLog(), "1c1s1a");
    // The ordinary agent hasn't lost its waking to the pause and runs in the first update after
    // it. TotalTime counts that update alone.
    World.Scripts.Paused = false;
    Frame();
    EXPECT_EQ(ordinary.TakeLog(), "1c1s1a");
    EXPECT_FLOAT_EQ(World.Scripts.TotalTime, 0.1f);
}

TEST_F(Agents, AMessagesValueStandsForWhatAnAnimationToldOrForItself)
{
    Recorder& agent = Add();
    // The limit itself already counts as plain; a value just below it doesn't.
    for (const auto& [value, isPlain] : { std::pair{ 0.0f, false }, { 511.9f, false }, { 512.0f, true } }) {
        agent.CurrentValue = value;
        EXPECT_EQ(agent.IsPlainMessageValue(), isPlain) << value;
    }
}

}  // namespace
