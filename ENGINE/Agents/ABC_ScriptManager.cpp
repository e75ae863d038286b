/*
 * Decides which agents run in a frame and delivers messages that are due later. Each agent is
 * linked into one list, chosen by its activity state and by whether it runs while paused; a change
 * of state refiles it. Update first counts down the delayed messages, which may wake their
 * targets, then moves woken agents to Updating and runs them until that list is empty. The rest
 * keeps the pools and event tables that agents draw on, and reads the names of message ids.
 */
#include "Agents/ABC_ScriptManager.h"

#include "Agents/AgentClasses_K.h"
#include "Animation/AnimationManager_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"

ABC_ScriptManager::~ABC_ScriptManager()
{
    CancelAllDelayedMessages();
    // The tables belong to the agent classes but their records come from this object's pools, so
    // they are emptied before the pools go. In a destructor no override of a subclass would be
    // reached.
    ABC_ScriptManager::ReleaseEngineClassTables();
}

void ABC_ScriptManager::Init()
{
    K_RegisterAgentClasses(K_EngineAgentClasses());
}

void ABC_ScriptManager::ReleaseEngineClassTables()
{
    K_ReleaseAgentClasses(K_EngineAgentClasses());
}

void ABC_ScriptManager::MarkUsed()
{
    if (ABC_Agent* agent = StreamAgent.Get())
        agent->MarkUsed();
}

bool ABC_ScriptManager::Minimize()
{
    TrimPools();
    return true;
}

void ABC_ScriptManager::TrimPools()
{
    Messages.Trim();
    Entries.Trim();
    EventLinks.Trim();
    EventRecords.Trim();
    EventEntries.Trim();
}

void ABC_ScriptManager::FreeBehaviors(BehaviorEntry*& behaviors)
{
    if (!behaviors)
        return;
    // The entries hold the only way to their event links, so the links go back first.
    for (BehaviorEntry* entry = behaviors; entry; entry = entry->Next)
        if (entry->Events)
            EventLinks.Free(entry->Events);
    Entries.Free(behaviors);
    behaviors = nullptr;
}

void ABC_ScriptManager::FileBehavior(ClassBehaviors& behaviors, const EventLink& event, const BehaviorHandler& handler)
{
    EventRecord* record = behaviors.Events;
    while (record && record->EventId != event.EventId)
        record = record->Next;
    if (!record) {
        record           = EventRecords.Alloc();
        *record          = { behaviors.Events, event.EventId, nullptr, nullptr };
        behaviors.Events = record;
    }
    // TriggerEvent walks only StartList; OtherList holds handlers that list the event without
    // being started by it.
    EventEntry*& list = event.Starts ? record->StartList : record->OtherList;
    for (const EventEntry* entry = list; entry; entry = entry->Next)
        if (entry->Handler == &handler)
            return;  // a parent's registration runs once for each class below it
    EventEntry* entry = EventEntries.Alloc();
    *entry            = { list, &handler };
    // New entries go in front, so within one class the handler declared last is requested first.
    list              = entry;
}

void ABC_ScriptManager::FreeEventTable(ClassBehaviors& behaviors)
{
    if (!behaviors.Events)
        return;
    for (EventRecord* record = behaviors.Events; record; record = record->Next)
        for (EventEntry* list : { record->StartList, record->OtherList })
            if (list)
                EventEntries.Free(list);
    EventRecords.Free(behaviors.Events);
    // A null table can be filled again by a later registration.
    behaviors.Events = nullptr;
}

// ---- The frame -------------------------------------------------------------------------------------

void ABC_ScriptManager::Update(float dt)
{
    // Counts paused frames too, unlike TotalTime.
    ++FrameCount;
    // Comes before the agents run, so a message that falls due now is seen by its target in this
    // same frame.
    CountDelayedMessages(dt);

    // No object goes while agents run.
    if (RunningPasses++ == 0)
        gData.ClassMgr->LockCheckHandles(true);
    // Runs ahead of the clock: messages these agents post in this call still carry the former
    // TotalTime.
    RunWoken(AlwaysRunning);
    if (!Paused) {
        if (dt != 0 && gData.AnimationMgr)
            gData.AnimationMgr->SwapMessages();
        TotalTime += dt;
        LastStep = dt;
        RunWoken(Ordinary);
    }
    TrimPools();
    // A pass started by an agent raises the count from 1 to 2 and back to 1, so the handles stay
    // locked until the outermost pass is done.
    if (--RunningPasses == 0)
        gData.ClassMgr->LockCheckHandles(false);
}

void ABC_ScriptManager::RunWoken(StateLists& lists)
{
    StateList& woken    = lists[static_cast<int>(ActivityState::Woken)];
    StateList& updating = lists[static_cast<int>(ActivityState::Updating)];
    // All woken agents are moved before the first one runs. Whoever is woken by a running agent
    // lands in Woken and waits for the next pass, so two agents that wake each other can't hold up
    // the frame.
    for (ABC_Agent* agent = woken.Head; agent;) {
        // Refiling overwrites NextInState, so the successor is read beforehand.
        ABC_Agent* const next = agent->NextInState;
        if (!agent->Current)  // in the middle of its update already
            agent->SetActivityState(ActivityState::Updating);
        agent = next;
    }
    // An agent may put others to sleep or run them: only the list itself knows who is left.
    while (updating.Head)
        updating.Head->UpdateBehaviors();
}

// ---- Agents ------------------------------------------------------------------------------------------

HandleTo<ABC_Agent> ABC_ScriptManager::NewAgent(Name_K classId, std::string_view name)
{
    constexpr Name_K agentClass = K_NameCrc("ABC_Agent");
    if (classId != agentClass && !gData.ClassMgr->IsKindOf(classId, agentClass))
        return {};
    const HandleTo<ABC_Agent> handle(name.empty() ? gData.ClassMgr->NewObject(classId)
                                                  : gData.ClassMgr->NewObjectNamed(classId, K_NameCrc(name)));
    ABC_Agent* const          agent = handle.Get();
    if (!agent)
        return {};
    agent->SetName(classId, false);
    // The new agent goes to the Unregistered list, which is never run; it needs a WakeUp, for
    // instance through a message.
    FileAgent(*agent);
    return handle;
}

void ABC_ScriptManager::FileAgent(ABC_Agent& agent)
{
    // Leaving the old list first keeps the agent in one list at a time.
    Unfile(agent);
    // The flag is read only here, so a change to RunsWhilePaused takes effect at the agent's next
    // change of state.
    StateLists& lists                                = agent.AgentFlags.Has(AgentFlag::RunsWhilePaused) ? AlwaysRunning : Ordinary;
    StateList&  list                                 = lists[static_cast<int>(agent.State)];
    agent.InList                                     = &list;
    agent.PrevInState                                = list.Tail;
    (list.Tail ? list.Tail->NextInState : list.Head) = &agent;
    list.Tail                                        = &agent;
}

void ABC_ScriptManager::Unfile(ABC_Agent& agent)
{
    // InList remembers where the agent really is. State can't tell, as SetActivityState has
    // already changed it by now.
    if (!agent.InList)
        return;
    (agent.PrevInState ? agent.PrevInState->NextInState : agent.InList->Head) = agent.NextInState;
    (agent.NextInState ? agent.NextInState->PrevInState : agent.InList->Tail) = agent.PrevInState;
    agent.PrevInState = agent.NextInState = nullptr;
    agent.InList                          = nullptr;
}

void ABC_ScriptManager::RemoveAgent(ABC_Agent& agent)
{
    CancelDelayedMessagesTo(agent);
    Unfile(agent);
}

void ABC_ScriptManager::CollectAgents(DynArray_K<Handle_K>& agents) const
{
    agents.Clear();
    // Goes by state from Unregistered to Woken, and within each state takes the agents that run
    // while paused first.
    for (size_t state = 0; state < Ordinary.size(); ++state)
        for (const StateLists* lists : { &AlwaysRunning, &Ordinary })
            for (const ABC_Agent* agent = (*lists)[state].Head; agent; agent = agent->NextInState)
                agents.Add(agent->GetHandle());
}

// ---- Delayed messages --------------------------------------------------------------------------------

void ABC_ScriptManager::PostDelayedMessage(int id, ABC_Agent& target, float delay, float value)
{
    // Time holds the seconds left, not a point in time. New messages go in front, so of two that
    // fall due in the same frame the one posted later arrives first.
    AgentMessage* message = Messages.Alloc();
    *message              = { Delayed, {}, target.GetHandle(), id, delay, value };
    Delayed               = message;
}

void ABC_ScriptManager::CountDelayedMessages(float dt)
{
    // Link points at the pointer that leads to the message, so the first one is unlinked like any
    // other.
    for (AgentMessage** link = &Delayed; *link;) {
        AgentMessage* const message = *link;
        auto* const         target  = static_cast<ABC_Agent*>(message->Target.GetObject());
        if (target && MayRun(*target))
            message->Time -= dt;
        // With a delay of 0.05 and frames of 0.02 the rest is 0.03, 0.01, then -0.01, and the
        // third frame delivers it. A target that may not run keeps its message and its remaining
        // time; if the target is gone, the message falls through and is freed.
        if (target && (!MayRun(*target) || message->Time > 0)) {
            link = &message->Next;
            continue;
        }
        *link           = message->Next;
        message->Next   = nullptr;
        // Target serves only the wait in this list; from here on the agent's own queue holds the
        // message.
        message->Target = {};
        if (target)
            target->AppendMessage(message);
        else
            Messages.Free(message);
    }
}

template <class Accepts>
void ABC_ScriptManager::CancelDelayedMessagesIf(Accepts accepts)
{
    for (AgentMessage** link = &Delayed; *link;) {
        AgentMessage* const message = *link;
        if (accepts(*message)) {
            *link         = message->Next;
            message->Next = nullptr;
            Messages.Free(message);
        } else {
            link = &message->Next;
        }
    }
}

void ABC_ScriptManager::CancelDelayedMessagesTo(const ABC_Agent& target, int id)
{
    // Compares handles, so no waiting message has to look up its object.
    const Handle_K handle = target.GetHandle();
    CancelDelayedMessagesIf([&](const AgentMessage& message) { return message.Target == handle && (id == 0 || message.MessageId == id); });
}

void ABC_ScriptManager::CancelDelayedMessagesWithId(int id)
{
    CancelDelayedMessagesIf([&](const AgentMessage& message) { return message.MessageId == id; });
}

void ABC_ScriptManager::CancelAllDelayedMessages()
{
    CancelDelayedMessagesIf([](const AgentMessage&) { return true; });
}

// ---- Names of message ids ------------------------------------------------------------------------------

int ABC_ScriptManager::GetSymbol(Name_K name) const
{
    const HashTable_K::Entry* entry = Symbols.Find(name);
    return entry ? static_cast<int>(entry->Value) : 0;
}

bool ABC_ScriptManager::FindSymbolName(int value, Name_K& name) const
{
    HashTable_K& symbols = const_cast<HashTable_K&>(Symbols);  // the walk keeps its place in the table
    // Takes the first entry with that number and leaves name untouched if there is none.
    for (const HashTable_K::Entry* entry = symbols.GetFirst(); entry; entry = symbols.GetNext())
        if (static_cast<int>(entry->Value) == value) {
            name = entry->Key;
            return true;
        }
    return false;
}

void ABC_ScriptManager::ReadSymbols()
{
    ReadSymbolFile("..\\Engine\\Includes\\ABC_Message_Engine.h", Symbols);
}

void ABC_ScriptManager::ReadSymbolFile(std::string_view path, HashTable_K& table)
{
    File_K file;
    if (!file.Open(path, FileRead))
        return;

    std::string word;
    const auto  has = [&](std::string_view text) { return word.find(text) != std::string::npos; };
    // Skips everything up to the opening brace. The word that holds the brace is dropped with it,
    // so the first name has to be a word of its own.
    while (!has("{"))
        if (!file.ReadWord(word))
            return;
    while (file.ReadWord(word)) {
        if (has("/*")) {
            while (!has("*/"))
                if (!file.ReadWord(word))
                    return;
            word.erase(0, word.find("*/") + 2);
        } else if (has("//")) {
            file.Seek(-1, 1);  // the blank that ended the word may be the line's end
            while (!file.IsEof() && file.ReadChar() != '\n') {}
            continue;
        }
        if (has("}"))
            return;
        if (has("="))
            continue;
        // "NAME," becomes "NAME". For a lone comma the search finds nothing, npos + 1 wraps to 0,
        // and the whole word is erased.
        word.erase(word.find_last_not_of(" \t,") + 1);
        // The number is the table's count before the insert, so an empty table gives its first
        // names 0, 1 and 2.
        if (!word.empty())
            table.Insert(K_NameCrc(word), static_cast<uint32_t>(table.GetCount()));
    }
}
