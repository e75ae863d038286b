/*
 * Runs an attached behaviour as a state machine. Step asks the handler whether it may start, has
 * finished and passes the current state's test, then lets it act; Ask turns Test and Action into
 * that state's codes.
 */
#include "Agents/Behavior.h"

#include "Agents/ABC_ScriptManager.h"
#include "Kernel/Globals_K.h"

EventLink* BehaviorEntry::FindEvent(int id) const
{
    EventLink* event = Events;
    while (event && event->EventId != id)
        event = event->Next;
    return event;
}

bool BehaviorEntry::StartsOn(int id) const
{
    const EventLink* event = FindEvent(id);
    return event && event->Starts;
}

void BehaviorEntry::AddEvent(int id, bool starts)
{
    EventLink* event = FindEvent(id);
    if (!event) {
        event  = gData.ScriptMgr->EventLinks.Alloc();
        *event = { Events, id, false };
        Events = event;
    }
    event->Starts = starts;
}

int BehaviorEntry::Ask(ABC_Agent& agent, int code)
{
    if (code == BehaviorCode::Finished && State == -1)
        return 1;
    // In state 2, Test 14 goes out as 18 and Action 15 as 19; codes below Test stay as they are.
    if (code >= BehaviorCode::Test)
        code += 2 * State;
    return Handler->Call(agent, code, this);
}

void BehaviorEntry::Step(ABC_Agent& agent)
{
    Flags.Set(EntryFlag::Visited);
    if (!Flags.Has(EntryFlag::Running)) {
        if (Ask(agent, BehaviorCode::CanStart) == 0)
            return;
        Flags.Set(EntryFlag::Running);
        State = 0;
        Ask(agent, BehaviorCode::Start);
    }
    // Exactly 1 ends it: a handler without this case answers NotHandled, which is 2, and runs on.
    if (Ask(agent, BehaviorCode::Finished) == 1) {
        Flags.Clear(EntryFlag::Running);
        Ask(agent, BehaviorCode::End);
        return;
    }
    Ask(agent, Ask(agent, BehaviorCode::Test) != 0 ? BehaviorCode::Action : BehaviorCode::DefaultStep);
}
