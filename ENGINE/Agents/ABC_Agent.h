#pragma once

#include "Agents/Behavior.h"
#include "Base/DynArray_K.h"
#include "Kernel/BaseObject_K.h"

struct CollectedMessage;
struct SkelImpact;

enum class ActivityState : int {
    Unregistered = 0,  ///< created, never woken
    Asleep       = 1,
    Updating     = 2,  ///< its behaviours run in this pass
    Woken        = 3,  ///< they run in the next one
};

/// A message in a queue, from the script manager's pool.
struct AgentMessage {
    AgentMessage* Next = nullptr;
    Handle_K      Sender;  ///< null for none, and for delayed messages
    Handle_K      Target;  ///< while it waits in the delayed list
    int           MessageId = 0;
    float         Time      = -1;  ///< when it was posted; in the delayed list the seconds left
    float         Value     = BaseObject_K::NoValue;
};

enum class AgentFlag : uint32_t {
    ObjectMover         = 0x1,
    ThrownMover         = 0x4,
    LodMover            = 0x8,
    VehicleMover        = 0x10,  ///< with LodMover
    Dynamic             = 0x20,
    AnimationPlayer     = 0x80,
    MixedSequences      = 0x100,
    SequencePlayer      = 0x200,
    SkeletonOverlaps    = 0x400,
    EngineCamera        = 0x800,  ///< a camera agent with the engine's own camera
    Emitter             = 0x1000,
    CutScenePlayer      = 0x2000,
    SoundSetOfNode      = 0x4000,  ///< its node's object brings its sounds
    Thrown              = 0x10000,
    KeepsRunning        = 0x20000,  ///< Deactivate leaves its players and movers running
    StaysInactive       = 0x40000,  ///< Activate leaves them inactive
    RunsWhilePaused     = 0x100000,
    NotYetActivated     = 0x200000,
    CutSceneRuns        = 0x400000,
    CutSceneFreezes     = 0x800000,  ///< the whole game stands still for its cut-scene
    CutSceneKeepsCamera = 0x1000000,
    KeepsEmitting       = 0x2000000,  ///< the node's object emits on when the agent is deactivated
    HasMover            = 0x4000000,
    CanBreak            = 0x8000000,  ///< has a mover for its pieces
    Broken              = 0x10000000,
    Skin                = 0x20000000,
    AnimatesByMessage   = 0x80000000,
};

/// Root of everything that has behaviours: reacts to messages and events, and is stepped only in the
/// frames in which something woke it.
///
/// A behaviour is a static BehaviorHandler that is called with a code. Each class has a table of the events
/// that start its behaviours; an event goes through the tables from the class up to the first one.
///
/// Agents come from ABC_ScriptManager::NewAgent. Class registration builds temporary ones without name and
/// handle: a constructor enters no list and looks for no other object.
class ABC_Agent : public BaseObject_K {
public:
    ABC_Agent() = default;
    ~ABC_Agent() override;

    /// What events do to agents of this very class: AgentClassOf gives each class a table of its own.
    virtual ClassBehaviors& GetClassBehaviors() const = 0;

    /// Requests the behaviours that the event starts, those of the class itself first.
    void TriggerEvent(int event);
    /// Requests them, and those that run already begin again.
    void RetriggerEvent(int event);

    /// With its game, or by game code.
    virtual void Activate() {}
    virtual void Deactivate() {}

    // ---- Behaviours --------------------------------------------------------------------------------

    BehaviorEntry* FindBehavior(const BehaviorHandler& handler) const;
    /// With an event (not -1) only when the behaviour is one that the event starts. Doesn't wake the agent.
    void RequestBehavior(const BehaviorHandler& handler, int event = -1);
    // These answer the entry, or null for a behaviour that was never requested.
    BehaviorEntry* CancelBehavior(const BehaviorHandler& handler);
    BehaviorEntry* ResetBehavior(const BehaviorHandler& handler);  ///< starts again at its next step
    /// What game code may ask: the codes up to GetState.
    int CallBehavior(const BehaviorHandler& handler, BehaviorCode::Code code);

    // A behaviour "of" an event lists it, whether the event starts it or not. "Current" is the behaviour
    // that is being stepped.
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

    /// The agent's frame: it falls asleep, takes its messages, and steps what is requested.
    void UpdateBehaviors();

    void          WakeUp();
    void          Sleep();
    void          SetActivityState(ActivityState state);
    ActivityState GetActivityState() const { return State; }

    // ---- Messages: seen during exactly one update --------------------------------------------------

    void PostMessage(int id, Handle_K sender, float value = NoValue);
    void AppendMessage(AgentMessage* message);
    /// Finds a message of this update and makes it the current one.
    bool GetMessage(int id);
    // These look among the messages to come, too. True when there was one.
    bool RemoveMessage(int id);  ///< the first
    bool RemoveMessages(int id, const BaseObject_K* sender = nullptr);
    bool RemoveMessagesFrom(const BaseObject_K& sender);
    bool DropAllMessages();

    // The message that GetMessage found last.
    Handle_K CurrentSender;
    float    CurrentValue     = NoValue;
    int      CurrentMessageId = 0;

    // What an animation, or the bones of another character, told by that message: its value is a number then.
    bool                    IsPlainMessageValue() const { return CurrentValue >= 512; }  ///< it isn't
    const CollectedMessage& GetRegMessage() const;
    const SkelImpact&       GetSkelMessage() const;

    FlagSet<AgentFlag> AgentFlags;

    /// At class registration, on a temporary agent: files the behaviour under each event it lists.
    void DeclareBehavior(const BehaviorHandler& handler);

private:
    friend class ABC_ScriptManager;

    struct MessageList {
        AgentMessage* Head = nullptr;
        AgentMessage* Tail = nullptr;
        void          Append(AgentMessage* message);
        bool          Free();
        /// Gives back what the test accepts: the first, or all.
        template <class Accepts>
        bool Remove(bool all, Accepts accepts);
    };

    template <class Concerned>
    void CancelBehaviorsIf(Concerned concerned);

    /// Agents of one state, in the script manager.
    struct StateList {
        ABC_Agent* Head = nullptr;
        ABC_Agent* Tail = nullptr;
    };

    ActivityState  State       = ActivityState::Unregistered;
    StateList*     InList      = nullptr;  ///< null until the script manager knows the agent
    ABC_Agent*     NextInState = nullptr;
    ABC_Agent*     PrevInState = nullptr;
    BehaviorEntry* Behaviors   = nullptr;  ///< newest first
    BehaviorEntry* Current     = nullptr;  ///< being stepped
    MessageList    Received;               ///< of the current update
    MessageList    Incoming;               ///< since then
};
