#pragma once

#include "Base/FlagSet.h"

#include <cstdint>

class ABC_Agent;
struct BehaviorEntry;

/// What a behaviour is asked. Game code sends the first ones through ABC_Agent::CallBehavior; a handler
/// receives those from Created on.
///
/// A handler is a little state machine. In state k it is asked Test + 2k, and when that says yes,
/// Action + 2k does the frame's work.
namespace BehaviorCode {
enum Code : int {
    Request     = 0,
    Cancel      = 1,
    Reset       = 2,
    IsRequested = 3,
    IsRunning   = 4,
    Created     = 5,
    GetState    = 6,  ///< NoBehaviorState for a behaviour that was never requested
    Create      = 7,  ///< answered as ListEvents
    ListEvents  = 8,  ///< the handler adds its events to the entry
    CanStart    = 9,
    Start       = 10,
    Finished    = 11,
    End         = 12,
    DefaultStep = 13,  ///< when the state's test says no
    Test        = 14,
    Action      = 15,
};
}  // namespace BehaviorCode

/// Answer of a handler to a code that it has no case for. Anything but 0 means yes.
constexpr int NotHandled = 2;

/// State of a behaviour that the agent doesn't know.
constexpr int NoBehaviorState = -9999;

/// One behaviour of one class level. There is exactly one static object for each; its address is
/// the behaviour's identity. AgentClassOf.h makes them.
struct BehaviorHandler {
    int (*Call)(ABC_Agent& agent, int code, BehaviorEntry* entry);  ///< the entry is never null
};

/// An event that an entry knows, from the script manager's pool.
struct EventLink {
    EventLink* Next    = nullptr;
    int        EventId = 0;
    bool       Starts  = false;  ///< the event starts the behaviour; else it only names it
};

enum class EntryFlag : uint16_t {
    Running   = 0x1,
    Visited   = 0x2,  ///< stepped in this update
    Requested = 0x4,
};

/// A behaviour attached to an agent, from the script manager's pool. It stays until the agent goes; a finished
/// behaviour starts again at its next step unless it was cancelled.
struct BehaviorEntry {
    BehaviorEntry*         Next    = nullptr;
    EventLink*             Events  = nullptr;
    const BehaviorHandler* Handler = nullptr;
    FlagSet<EntryFlag>     Flags;
    int16_t                State = 0;  ///< of the handler's state machine; -1: finished

    void AddStartEvent(int id) { AddEvent(id, true); }
    void AddStopEvent(int id) { AddEvent(id, false); }
    bool HasEvent(int id) const { return FindEvent(id) != nullptr; }
    bool StartsOn(int id) const;

    /// The behaviour's share of a frame.
    void Step(ABC_Agent& agent);
    /// Asks the handler; codes from Test on mean the current state.
    int Ask(ABC_Agent& agent, int code);

private:
    EventLink* FindEvent(int id) const;
    void       AddEvent(int id, bool starts);
};

/// A behaviour filed under an event.
struct EventEntry {
    EventEntry*            Next    = nullptr;
    const BehaviorHandler* Handler = nullptr;
};

/// What one event does to the agents of one class.
struct EventRecord {
    EventRecord* Next      = nullptr;
    int          EventId   = -1;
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
enum AgentEvent : int {
    EventDefault       = 0,  ///< raised when an agent begins and when it is reset
    EventCheckThrown   = 1,
    EventThrown        = 2,
    EventRunningRtc    = 3,
    EventRunningStream = 4,  ///< a bigfile loads
};
