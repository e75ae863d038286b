#pragma once

#include "Agents/Behavior.h"
#include "Kernel/DynArray_K.h"
#include "Resources/BaseObject_K.h"

enum class ActivityState : int {
    Unregistered = 0,  ///< created, never woken
    Asleep       = 1,
    Updating     = 2,  ///< its behaviours run in this pass
    Woken        = 3,  ///< they run in the next one
};

/// A message in a queue, from the script manager's pool.
struct AgentMessage {
    AgentMessage* Next = nullptr;
    Handle_K      Sender;       ///< in the delayed list: the target
    int           MessageId = 0;
    float         Time      = -1;  ///< when it was posted; in the delayed list the seconds left
    float         Value     = BaseObject_K::NoValue;
};

enum class AgentFlag : uint32_t {
    ObjectMover        = 0x1,
    ThrownMover        = 0x4,
    LodMover           = 0x8,
    VehicleMover       = 0x10,
    AnimationPlayer    = 0x80,
    MixedSequences     = 0x100,
    SequencePlayer     = 0x200,
    SkeletonOverlaps   = 0x400,
    Emitter            = 0x1000,
    CutScenePlayer     = 0x2000,
    SoundSetOfNode     = 0x4000,
    Thrown             = 0x10000,
    KeepsRunning       = 0x20000,     ///< Deactivate leaves its players and movers running
    StaysInactive      = 0x40000,     ///< Activate leaves them inactive
    RunsWhilePaused    = 0x100000,
    NotYetActivated    = 0x200000,
    CutSceneRuns       = 0x400000,
    CutSceneFreezes    = 0x800000,
    CutSceneKeepsCamera= 0x1000000,
    KeepsEmitting      = 0x2000000,
    HasMover           = 0x4000000,
    Skin               = 0x20000000,
    AnimatesByMessage  = 0x80000000,
};

/// Root of everything that has behaviours: reacts to messages and events, and is stepped only in the
/// frames in which something woke it.
///
/// A behaviour is a static BehaviorHandler that is called with a code. Each class has a table of the events
/// that start its behaviours; an event goes through the tables from the class up to Agent_K.
class ABC_Agent : public BaseObject_K {
public:
    ABC_Agent() = default;
    ~ABC_Agent() override;

    /// What events do to agents of this very class. Each agent class has one static ClassBehaviors
    /// and overrides this to answer it.
    virtual ClassBehaviors& GetClassBehaviors() const = 0;

    /// Requests the behaviours that the event starts, those of the class itself first.
    void TriggerEvent(int event);
    /// No class has states for events: always -1.
    virtual int FindEventState(int event) const { return -1; }

    /// With its game, or by game code.
    virtual void Activate() {}
    virtual void Deactivate() {}

    // ---- Behaviours --------------------------------------------------------------------------------

    BehaviorEntry* FindBehavior(const BehaviorHandler& handler) const;
    /// With an event (not -1) only when the behaviour is one that the event starts.
    void           RequestBehavior(const BehaviorHandler& handler, int event = -1);
    BehaviorEntry* CancelBehavior(const BehaviorHandler& handler);
    BehaviorEntry* ResetBehavior(const BehaviorHandler& handler);
    /// Calls the handler with a code from game code: request, cancel, is it running, ...
    int            CallBehavior(const BehaviorHandler& handler, BehaviorCode code);

    void CancelBehaviorsOfEvent(int event);
    void CancelBehaviorsOfEventButCurrent(int event);
    void CancelBehaviorsOfEventNot(int event, int other);
    void CancelBehaviorsOfEventNotButCurrent(int event, int other);
    void CancelAllBehaviors();
    void CancelAllBehaviorsButCurrent();
    void CancelBehaviorsOfEventUnlessKept(int event, const DynArray_K<int>& kept);
    void CancelBehaviorsOfEventUnlessKeptButCurrent(int event, const DynArray_K<int>& kept);
    void CancelBehaviorsUnlessKept(const DynArray_K<int>& kept);
    void ResetBehaviorsUnlessKept(const DynArray_K<int>& kept);

    /// The agent's frame: sleeps, takes its messages, steps what is requested.
    void UpdateBehaviors();

    void WakeUp();
    void Sleep();
    void SetActivityState(ActivityState state);
    ActivityState GetActivityState() const { return State; }

    // ---- Messages: seen during exactly one update --------------------------------------------------

    AgentMessage* PostMessage(int id, Handle_K sender, float value = NoValue);
    void AppendMessage(AgentMessage* message);
    /// Finds a message of this update and makes it the current one.
    bool GetMessage(int id);
    bool RemoveMessage(int id);
    bool RemoveMessages(int id, const BaseObject_K* sender = nullptr);
    bool RemoveMessagesFrom(const BaseObject_K& sender);
    void DropAllMessages();

    // The message that GetMessage found last.
    Handle_K CurrentSender;
    float    CurrentValue     = NoValue;
    int      CurrentMessageId = 0;

    FlagSet<AgentFlag> AgentFlags;

protected:
    /// At class registration, on a temporary agent: files the behaviour under each event it lists.
    void DeclareBehavior(const BehaviorHandler& handler);
    void RaiseEvent(int event, const ClassBehaviors& behaviors);

    struct MessageList {
        AgentMessage* Head = nullptr;
        AgentMessage* Tail = nullptr;
        void Append(AgentMessage* message);
    };
    MessageList Received;  ///< of the current update
    MessageList Incoming;  ///< since then

private:
    friend class ABC_ScriptManager;
    friend struct BehaviorEntry;

    ActivityState  State          = ActivityState::Unregistered;
    ABC_Agent*     NextInState    = nullptr;
    ABC_Agent*     PrevInState    = nullptr;
    bool           EntriesChanged = false;
    BehaviorEntry* Behaviors      = nullptr;  ///< newest first
};
