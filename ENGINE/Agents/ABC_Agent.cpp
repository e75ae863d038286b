/*
 * Requests behaviours, steps them and keeps an agent's two message queues. Events go through the
 * class tables and become requests, which set flags on entries in the agent's own list; nothing is
 * stepped until UpdateBehaviors picks the flagged ones. Posted messages gather in Incoming and
 * wake the agent, and its next update swaps them into Received, where GetMessage looks. Entries,
 * messages and event links all come from pools of the script manager, so they must go back while
 * it still exists.
 */
#include "Agents/ABC_Agent.h"

#include "Agents/ABC_ScriptManager.h"
#include "Animation/AnimationManager_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>

namespace {

// An empty list gives false, so the UnlessKept methods then spare nothing on its account.
bool KnowsAnyOf(const BehaviorEntry& entry, const DynArray_K<int>& events)
{
    return std::any_of(events.begin(), events.end(), [&](int event) { return entry.HasEvent(event); });
}

}  // namespace

ABC_Agent::~ABC_Agent()
{
    // Without the script manager there are no pools or state lists left to hand anything back to.
    if (!gData.ScriptMgr)
        return;
    DropAllMessages();
    gData.ScriptMgr->FreeBehaviors(Behaviors);
    gData.ScriptMgr->RemoveAgent(*this);
}

// ---- Behaviours ------------------------------------------------------------------------------------

void ABC_Agent::TriggerEvent(int event)
{
    // The class tables only propose handlers. RequestBehavior gets the event too and checks it
    // against the entry's own list before it sets a flag.
    for (const ClassBehaviors* level = &GetClassBehaviors(); level; level = level->Parent)
        for (const EventRecord* record = level->Events; record; record = record->Next)
            if (record->EventId == event)
                for (const EventEntry* entry = record->StartList; entry; entry = entry->Next)
                    RequestBehavior(*entry->Handler, event);
}

void ABC_Agent::RetriggerEvent(int event)
{
    // The cancel has to come first: RequestBehavior leaves an entry alone that is still Requested,
    // so a running behaviour would simply go on. Behaviours that list the event without being
    // started by it stay cancelled.
    CancelBehaviorsOfEvent(event);
    TriggerEvent(event);
}

BehaviorEntry* ABC_Agent::FindBehavior(const BehaviorHandler& handler) const
{
    BehaviorEntry* entry = Behaviors;
    while (entry && entry->Handler != &handler)
        entry = entry->Next;
    return entry;
}

void ABC_Agent::RequestBehavior(const BehaviorHandler& handler, int event)
{
    BehaviorEntry* entry = FindBehavior(handler);
    // An entry is made at the first request and kept until the agent is destroyed. It is linked
    // only after both creation calls, so FindBehavior doesn't see it during them.
    if (!entry) {
        entry          = gData.ScriptMgr->Entries.Alloc();
        entry->Handler = &handler;
        entry->Ask(*this, BehaviorCode::Create);
        entry->Ask(*this, BehaviorCode::Created);
        entry->Next = Behaviors;
        Behaviors   = entry;
    }
    // The entry exists by now even if the event doesn't start it; it just stays unrequested.
    if (event != -1 && !entry->StartsOn(event))
        return;
    if (entry->Flags.Has(EntryFlag::Requested))
        return;
    entry->Flags.Set(EntryFlag::Requested);
    // Without Running the behaviour begins anew at its next step, even if it was cancelled
    // halfway.
    entry->Flags.Clear(EntryFlag::Running);
}

BehaviorEntry* ABC_Agent::CancelBehavior(const BehaviorHandler& handler)
{
    BehaviorEntry* entry = FindBehavior(handler);
    // UpdateBehaviors passes over entries without Requested. The entry and its State remain, so
    // GetState still has an answer.
    if (entry)
        entry->Flags.Clear(EntryFlag::Requested);
    return entry;
}

BehaviorEntry* ABC_Agent::ResetBehavior(const BehaviorHandler& handler)
{
    BehaviorEntry* entry = FindBehavior(handler);
    if (entry)
        entry->Flags.Clear(EntryFlag::Running);
    return entry;
}

int ABC_Agent::CallBehavior(const BehaviorHandler& handler, BehaviorCode::Code code)
{
    const BehaviorEntry* entry = FindBehavior(handler);
    switch (code) {
    case BehaviorCode::Request: RequestBehavior(handler); return 1;
    case BehaviorCode::Cancel: CancelBehavior(handler); return 1;
    case BehaviorCode::Reset: ResetBehavior(handler); return 1;
    case BehaviorCode::IsRequested: return entry && entry->Flags.Has(EntryFlag::Requested);
    case BehaviorCode::IsRunning: return entry && entry->Flags.Has(EntryFlag::Running);
    case BehaviorCode::GetState: return entry ? entry->State : NoBehaviorState;
    // Codes meant for the handler itself, such as Create, can't be sent this way.
    default: return NotHandled;
    }
}

template <class Concerned>
void ABC_Agent::CancelBehaviorsIf(Concerned concerned)
{
    // Only flags change and no entry leaves the list, so a behaviour may call this in the middle
    // of its own step.
    for (BehaviorEntry* entry = Behaviors; entry; entry = entry->Next)
        if (concerned(*entry))
            entry->Flags.Clear(EntryFlag::Requested);
}

void ABC_Agent::CancelBehaviorsOfEvent(int event)
{
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return entry.HasEvent(event); });
}

void ABC_Agent::CancelBehaviorsOfEventButCurrent(int event)
{
    // Outside an update Current is null, and this does the same as CancelBehaviorsOfEvent.
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return &entry != Current && entry.HasEvent(event); });
}

void ABC_Agent::CancelBehaviorsOfEventNot(int event, int other)
{
    // With event 5 and other 9, a behaviour that lists 5 and 7 is cancelled, while one that lists
    // 5 and 9 goes on.
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return entry.HasEvent(event) && !entry.HasEvent(other); });
}

void ABC_Agent::CancelBehaviorsOfEventNotButCurrent(int event, int other)
{
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return &entry != Current && entry.HasEvent(event) && !entry.HasEvent(other); });
}

void ABC_Agent::CancelAllBehaviors()
{
    CancelBehaviorsIf([](const BehaviorEntry&) { return true; });
}

void ABC_Agent::CancelAllBehaviorsButCurrent()
{
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return &entry != Current; });
}

void ABC_Agent::CancelBehaviorsOfEventUnlessKept(int event, const DynArray_K<int>& kept)
{
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return entry.HasEvent(event) && !KnowsAnyOf(entry, kept); });
}

void ABC_Agent::CancelBehaviorsOfEventUnlessKeptButCurrent(int event, const DynArray_K<int>& kept)
{
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return &entry != Current && entry.HasEvent(event) && !KnowsAnyOf(entry, kept); });
}

void ABC_Agent::CancelBehaviorsUnlessKept(const DynArray_K<int>& kept)
{
    CancelBehaviorsIf([&](const BehaviorEntry& entry) { return !KnowsAnyOf(entry, kept); });
}

void ABC_Agent::ResetBehaviorsUnlessKept(const DynArray_K<int>& kept)
{
    for (BehaviorEntry* entry = Behaviors; entry; entry = entry->Next)
        if (!KnowsAnyOf(*entry, kept)) {
            // Visited goes as well, so a behaviour that is requested again in the same update can
            // be chosen again.
            entry->Flags = {};
            entry->State = 0;
        }
}

void ABC_Agent::DeclareBehavior(const BehaviorHandler& handler)
{
    // A passing entry, used only to let the handler list its events. The tables keep the handler's
    // address, so the handler must outlive them.
    BehaviorEntry listed;
    listed.Handler = &handler;
    listed.Ask(*this, BehaviorCode::ListEvents);
    for (const EventLink* event = listed.Events; event; event = event->Next)
        gData.ScriptMgr->FileBehavior(GetClassBehaviors(), *event, handler);
    if (listed.Events)
        gData.ScriptMgr->EventLinks.Free(listed.Events);
}

void ABC_Agent::UpdateBehaviors()
{
    for (BehaviorEntry* entry = Behaviors; entry; entry = entry->Next)
        entry->Flags.Clear(EntryFlag::Visited);
    // Must precede the steps. It takes the agent off the Updating list, which lets RunWoken's loop
    // end, and a WakeUp during a step then files it as Woken for the next pass instead of being
    // ignored.
    SetActivityState(ActivityState::Asleep);
    Received.Free();
    // Received is empty here, so Incoming starts out empty for whatever the steps post.
    std::swap(Received, Incoming);

    // A step may request others, so each choice looks at all of them again.
    const FlagSet<EntryFlag> choice(EntryFlag::Requested, EntryFlag::Visited);
    // If B steps and requests a new D, D enters at the head and is chosen before an older A that
    // still waits. The loop ends with Current null, which tells RunWoken that the agent isn't
    // inside an update.
    do {
        Current = Behaviors;
        while (Current && (Current->Flags & choice) != EntryFlag::Requested)
            Current = Current->Next;
        if (Current)
            Current->Step(*this);
    } while (Current);
    Received.Free();
}

// ---- Activity ----------------------------------------------------------------------------------------

void ABC_Agent::SetActivityState(ActivityState state)
{
    // FileAgent picks the list by State, so the state has to be set first.
    State = state;
    gData.ScriptMgr->FileAgent(*this);
}

void ABC_Agent::WakeUp()
{
    // An agent in Updating still has its turn in this pass and will take new messages then; filing
    // it as Woken would put that off to the next pass.
    if (State != ActivityState::Updating)
        SetActivityState(ActivityState::Woken);
}

void ABC_Agent::Sleep()
{
    // An agent that still waits in Updating loses its turn. Its messages stay in Incoming until
    // something wakes it.
    if (State != ActivityState::Unregistered)
        SetActivityState(ActivityState::Asleep);
}

// ---- Messages ----------------------------------------------------------------------------------------

void ABC_Agent::MessageList::Append(AgentMessage* message)
{
    message->Next              = nullptr;
    (Tail ? Tail->Next : Head) = message;
    Tail                       = message;
}

bool ABC_Agent::MessageList::Free()
{
    if (!Head)
        return false;
    gData.ScriptMgr->Messages.Free(Head);
    Head = Tail = nullptr;
    return true;
}

template <class Accepts>
bool ABC_Agent::MessageList::Remove(bool all, Accepts accepts)
{
    bool          found    = false;
    AgentMessage* previous = nullptr;
    for (AgentMessage* message = Head; message && (all || !found);) {
        AgentMessage* const next = message->Next;
        if (accepts(*message)) {
            found                              = true;
            (previous ? previous->Next : Head) = next;
            // If the last message goes, Tail steps back. If it was the only one, previous is null
            // and both ends become null.
            if (!next)
                Tail = previous;
            // Free takes a whole chain, so the message is cut off first; otherwise the rest of the
            // queue would go with it.
            message->Next = nullptr;
            gData.ScriptMgr->Messages.Free(message);
        } else {
            previous = message;
        }
        message = next;
    }
    return found;
}

void ABC_Agent::PostMessage(int id, Handle_K sender, float value)
{
    AgentMessage* message = gData.ScriptMgr->Messages.Alloc();
    *message              = { nullptr, sender, {}, id, gData.ScriptMgr->TotalTime, value };
    AppendMessage(message);
}

void ABC_Agent::AppendMessage(AgentMessage* message)
{
    Incoming.Append(message);
    WakeUp();
}

bool ABC_Agent::GetMessage(int id)
{
    // The oldest message with the id wins and stays in the queue. If none is found, the Current
    // fields keep what an earlier call put there.
    for (const AgentMessage* message = Received.Head; message; message = message->Next)
        if (message->MessageId == id) {
            CurrentSender    = message->Sender;
            CurrentValue     = message->Value;
            CurrentMessageId = id;
            return true;
        }
    return false;
}

const CollectedMessage& ABC_Agent::GetRegMessage() const
{
    // The clamp keeps the conversion to int within range, and the mask wraps the index into 0 to
    // 511: 515 becomes 3, and -1 becomes 511.
    return gData.AnimationMgr->GetRegMessage(static_cast<int>(K_Clamp(CurrentValue, -1, 1e6f)) & 511);
}

const SkelImpact& ABC_Agent::GetSkelMessage() const
{
    return gData.AnimationMgr->GetSkelMessage(static_cast<int>(K_Clamp(CurrentValue, -1, 1e6f)));
}

bool ABC_Agent::RemoveMessage(int id)
{
    const auto accepts = [&](const AgentMessage& message) { return message.MessageId == id; };
    // Incoming is searched only if Received had no match, so at most one message goes.
    return Received.Remove(false, accepts) || Incoming.Remove(false, accepts);
}

bool ABC_Agent::RemoveMessages(int id, const BaseObject_K* sender)
{
    const auto accepts = [&](const AgentMessage& message) {
        return message.MessageId == id && (!sender || message.Sender.GetObject() == sender);
    };
    const bool received = Received.Remove(true, accepts);
    // The call stands left of the || so that Incoming is cleared even when Received had a match.
    return Incoming.Remove(true, accepts) || received;
}

bool ABC_Agent::RemoveMessagesFrom(const BaseObject_K& sender)
{
    const auto accepts  = [&](const AgentMessage& message) { return message.Sender.GetObject() == &sender; };
    const bool received = Received.Remove(true, accepts);
    return Incoming.Remove(true, accepts) || received;
}

bool ABC_Agent::DropAllMessages()
{
    const bool received = Received.Free();
    return Incoming.Free() || received;
}

// ---- What any object can send ------------------------------------------------------------------------

void BaseObject_K::SendMessage(int id, ABC_Agent& target, float value)
{
    target.PostMessage(id, Handle, value);
}

void BaseObject_K::SendDelayedMessage(int id, ABC_Agent& target, float delay, float value)
{
    // The sender isn't passed on: GetMessage will report a null sender, and RemoveMessagesFrom
    // can't find the message by this object.
    gData.ScriptMgr->PostDelayedMessage(id, target, delay, value);
}
