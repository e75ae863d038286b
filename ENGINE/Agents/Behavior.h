#pragma once

#include "Kernel/FlagSet.h"

#include <cstdint>

class ABC_Agent;
struct BehaviorEntry;

/// What a behaviour's handler is called with. Above Test the state counts: state k is tested with
/// Test + 2k and acts with Action + 2k.
enum class BehaviorCode : int {
    Request      = 0,
    Cancel       = 1,
    Reset        = 2,
    IsRequested  = 3,
    IsRunning    = 4,
    Created      = 5,
    GetState     = 6,
    Create       = 7,   ///< a new entry declares its events
    ListEvents   = 8,
    CanStart     = 9,
    Start        = 10,
    Finished     = 11,
    End          = 12,
    DefaultStep  = 13,  ///< when the state's test says no
    Test         = 14,
    Action       = 15,
};

/// Answers of a handler beside 0 and 1.
constexpr int NotHandled = 2;
constexpr int NoBehaviorState = -9999;

/// One behaviour of one class level. There is exactly one static object for each; its address is
/// the behaviour's identity.
///
///     const BehaviorHandler Throwable_K::ThrownBehavior{ [](ABC_Agent& agent, int code, BehaviorEntry* entry) {
///         return static_cast<Throwable_K&>(agent).RunThrown(code, entry);
///     } };
struct BehaviorHandler {
    int (*Call)(ABC_Agent& agent, int code, BehaviorEntry* entry);
};

/// An event that an entry knows, from the script manager's pool.
struct EventLink {
    EventLink* Next    = nullptr;
    int        EventId = 0;
    bool       Starts  = false;  ///< the event starts the behaviour; else it only names it
};

enum class EntryFlag : uint16_t { Running = 0x1, Visited = 0x2, Requested = 0x4 };

/// A behaviour attached to an agent, from the script manager's pool.
struct BehaviorEntry {
    BehaviorEntry*         Next    = nullptr;
    EventLink*             Events  = nullptr;
    const BehaviorHandler* Handler = nullptr;
    FlagSet<EntryFlag>     Flags;
    int16_t                State   = 0;  ///< of the handler's state machine; -1: finished

    void AddStartEvent(int id) { AddEvent(id, true); }
    void AddStopEvent(int id) { AddEvent(id, false); }
    bool HasEvent(int id) const;
    bool StartsOn(int id) const;
    void Step(ABC_Agent& agent);

private:
    void AddEvent(int id, bool starts);
};

/// A behaviour filed under an event.
struct EventEntry {
    EventEntry*            Next    = nullptr;
    const BehaviorHandler* Handler = nullptr;
};

/// What one event does to the agents of one class.
struct EventRecord {
    EventRecord* Next      = nullptr;
    int          EventId   = 0;
    EventEntry*  StartList = nullptr;
    EventEntry*  OtherList = nullptr;
};

/// The events of one agent class, and the class it derives from. Filled by the class's RegisterBehaviors,
/// emptied by the script manager.
struct ClassBehaviors {
    ClassBehaviors* Parent = nullptr;  ///< null for the last one
    EventRecord*    Events = nullptr;
};

/// Events of the engine's own classes.
enum AgentEvent : int { EventDefault = 0, EventCheckThrown = 1, EventThrown = 2, EventRunningRtc = 3 };
