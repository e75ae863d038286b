#pragma once

#include "Agents/ABC_Agent.h"
#include "Base/BnkLinkArray_K.h"
#include "Base/HashTable_K.h"

#include <array>
#include <string>
#include <string_view>

class Game_K;
class Node_K;
struct CollectedMessage;

/// Schedules all agents, carries their messages, and tells the game what the engine does.
/// The one instance is the game's own subclass.
class ABC_ScriptManager : public EngineAllocated {
public:
    ABC_ScriptManager() { Symbols.Resize(64); }
    ABC_ScriptManager(const ABC_ScriptManager&)            = delete;
    ABC_ScriptManager& operator=(const ABC_ScriptManager&) = delete;
    virtual ~ABC_ScriptManager();

    /// Registers the engine's agent classes; an override adds the game's.
    virtual void Init();
    /// Empties the event tables of the engine's agent classes. An override adds the game's; whoever has
    /// one calls it at the end.
    virtual void ReleaseEngineClassTables();
    virtual void MarkUsed();
    virtual void AppendDebugText(std::string& text) {}
    virtual void ReadSymbols();
    /// The agents' share of a frame. With dt 0 woken agents run, and no time passes.
    virtual void Update(float dt);
    virtual bool Minimize();

    // ---- What the engine tells the game. The base does nothing. ------------------------------------

    /// Bits for a navigation point above the ground that was hit.
    virtual uint32_t GetGroundNavFlags(uint32_t hitObject, uint32_t hitSurface) { return 0; }
    virtual void     OnGameCreated(Game_K& game) {}   ///< world and cameras are there, the nodes' agents aren't
    virtual void     OnGameReady(Game_K& game) {}     ///< the agents of the world's nodes are registered
    virtual void     OnGameRemoving(Game_K& game) {}  ///< its players are still there
    virtual void     OnGameRemoved() {}
    virtual void     OnGameReset(Game_K& game) {}
    virtual void     OnGameShown(Game_K& game) {}      ///< comes on screen
    virtual void     OnGameActivated(Game_K& game) {}  ///< every activation
    virtual void     OnWorldChanged(Handle_K world) {}
    virtual void     OnAnimMessage(const CollectedMessage& message) {}
    virtual void     OnNodeRestored(Node_K& node) {}
    virtual void     OnSubLevelNodeLinked(Game_K& game, Node_K& itemRoot) {}  ///< once for each item
    virtual void     OnSubLevelLoaded(Game_K& game, int subLevel) {}
    virtual void     OnSubLevelNodeUnlinked(Game_K& game, Node_K& itemRoot) {}

    // ---- Agents ------------------------------------------------------------------------------------

    /// The null handle when the class is no agent class. The agent's own name is that of its class.
    HandleTo<ABC_Agent> NewAgent(Name_K classId, std::string_view name = {});
    HandleTo<ABC_Agent> NewAgentOfClassName(std::string_view className) { return NewAgent(K_NameCrc(className)); }
    HandleTo<ABC_Agent> CreateStreamAgent(Name_K classId) { return StreamAgent = NewAgent(classId); }
    HandleTo<ABC_Agent> GetStreamAgent() const { return StreamAgent; }
    void                CollectAgents(DynArray_K<Handle_K>& agents) const;
    void                FreeEventTable(ClassBehaviors& behaviors);

    // ---- Messages ------------------------------------------------------------------------------------

    void SendMessage(int id, ABC_Agent& target, float value = BaseObject_K::NoValue) { target.PostMessage(id, {}, value); }
    /// Stands still for agents that stand still in a pause.
    void PostDelayedMessage(int id, ABC_Agent& target, float delay, float value = BaseObject_K::NoValue);
    void CancelDelayedMessagesTo(const ABC_Agent& target, int id = 0);  ///< 0: of every id
    void CancelDelayedMessagesWithId(int id);
    void CancelAllDelayedMessages();

    // ---- Names of message ids --------------------------------------------------------------------------

    int  GetSymbol(Name_K name) const;  ///< 0 when unknown
    bool FindSymbolName(int value, Name_K& name) const;
    /// Reads a header with one list of bare names in braces; each new name gets the next number.
    /// A file that isn't there is ignored.
    static void ReadSymbolFile(std::string_view path, HashTable_K& table);

    bool     Paused     = false;  ///< only agents that run while paused are updated
    float    TotalTime  = 0;      ///< seconds of all unpaused frames
    float    LastStep   = 0;
    uint32_t FrameCount = 0;

private:
    friend class ABC_Agent;
    friend struct BehaviorEntry;

    using StateList  = ABC_Agent::StateList;
    using StateLists = std::array<StateList, 4>;

    /// Puts the agent at the end of the list of its state.
    void FileAgent(ABC_Agent& agent);
    void Unfile(ABC_Agent& agent);
    /// Nothing knows the agent afterwards.
    void RemoveAgent(ABC_Agent& agent);
    void FreeBehaviors(BehaviorEntry*& behaviors);
    void FileBehavior(ClassBehaviors& behaviors, const EventLink& event, const BehaviorHandler& handler);
    void TrimPools();

    bool MayRun(const ABC_Agent& agent) const { return !Paused || agent.AgentFlags.Has(AgentFlag::RunsWhilePaused); }
    void CountDelayedMessages(float dt);
    void RunWoken(StateLists& lists);
    template <class Accepts>
    void CancelDelayedMessagesIf(Accepts accepts);

    HandleTo<ABC_Agent> StreamAgent;
    AgentMessage*       Delayed = nullptr;  ///< newest first
    HashTable_K         Symbols;
    StateLists          AlwaysRunning;
    StateLists          Ordinary;
    int                 RunningPasses = 0;  ///< an agent may activate a game, which runs a pass of its own

    // Records of the agent system; banks that are wholly free go back each frame.
    BnkLinkArray_K<AgentMessage>  Messages;
    BnkLinkArray_K<BehaviorEntry> Entries;
    BnkLinkArray_K<EventLink>     EventLinks;
    BnkLinkArray_K<EventRecord>   EventRecords;
    BnkLinkArray_K<EventEntry>    EventEntries;
};
