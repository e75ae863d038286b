#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/BaseObject_K.h"
#include "Scene/Node_K.h"
#include "Scene/SubLevelRecord.h"

#include <span>
#include <string>

class Agent_K;
class CameraAgent_K;
class Manipulator_K;
class ObjectGame_K;
class ObjectMove_K;
class ObjectsGame_K;
class RtcAgent_K;
class Rtc_K;
class World_K;

/// The start point that players are put to, when a level has several: ends the names of its plots and start bases.
/// The game sets it before a level begins.
extern std::string gStartPoint;

/// To whom in a game a message goes.
enum GameList : unsigned { GamePlayers = 0x1, GameCameras = 0x2, GameCutScenes = 0x4, GameAgents = 0x8, GameEverybody = 0xF };

/// One world being played: its players with their cameras, its agents, its managers, and its place on the screen.
///
/// The game manager makes one for each loaded world. Players are numbered from 0, but for AddPlayer, which takes the
/// number that scripts and players know.
class Game_K final : public BaseObject_K {
public:
    void Init() override;
    bool MarkUsed() override;

    /// Binds the game to its world. The name begins the names of its cameras.
    void               SetWorld(HandleTo<World_K> world, const std::string& name);
    World_K*           GetWorld() const;
    HandleTo<World_K>  GetWorldHandle() const { return World; }
    const std::string& GetWorldName() const { return WorldName; }

    void Update(float dt);
    void Reset();

    // ---- On screen ---------------------------------------------------------------------------------------

    /// Shows the game in that many viewports from the first one on; players beyond them share.
    void Activate(int firstViewport, int viewportCount);
    void Deactivate();
    int  GetFirstViewport() const;  ///< -1: not on screen
    int  GetViewportCount() const;
    bool IsOnScreen() const { return GetFirstViewport() >= 0; }

    /// Stops all players and managers, and starts them again.
    void FreezeAll();
    void ResumeAll();

    // ---- Players -------------------------------------------------------------------------------------------

    /// Once: places for so many players, each with a camera. With sharedView they have one viewport together.
    void SetPlayers(int count, bool sharedView, Name_K cameraClass);
    /// Number from 1. The character comes from the loaded object libraries. False when the place is taken.
    bool AddPlayer(int number, Name_K character, int startBase);
    bool AddMenuPlayer(int number, Name_K character, int startBase) { return AddPlayer(number, character, startBase); }
    bool RemovePlayer(int player, bool checkHandles);
    void SetPlayerMover(int player, HandleTo<Manipulator_K> animPlayer, HandleTo<ObjectMove_K> mover);
    /// Puts the player to a plot, facing a start base (-1: the one without number). False when there is no such plot.
    bool PlacePlayer(int player, int plot, int startBase);
    void PutPlayerInFrontOfCamera(int player);
    void ActivatePlayer(int player);
    void DeactivatePlayer(int player);

    int   GetPlayerSlotCount() const { return Players.GetCount(); }
    int   CountPlayers() const;  ///< those that are there
    int   FindPlayerIndex(HandleTo<Agent_K> character) const;
    bool  GetPlayerPosition(Vec3f& position, int player) const;
    float GetPlayerDistance(const Vec3f& point, int player) const;  ///< -1: no such player

    // Null for a player that isn't there.
    Agent_K*       GetCharacter(int player) const;
    ObjectMove_K*  GetPlayerMover(int player) const;
    CameraAgent_K* GetCameraAgent(int player) const;

    /// Gives the viewport back to its player's camera, after another camera had it.
    void RestorePlayerCamera(int viewport);
    void DeactivateViewportCamera(int viewport);

    // ---- Managers ------------------------------------------------------------------------------------------

    void AddObjectGame(HandleTo<ObjectGame_K> manager);
    void AddObjectToGames(HandleTo<ObjectMove_K> mover);
    void RemoveObjectFromGames(HandleTo<ObjectMove_K> mover);
    void AddMoverAndAnimPlayer(HandleTo<ObjectMove_K> mover, HandleTo<Manipulator_K> animPlayer);

    // What clipping wakes and puts to sleep.
    void AddClipNode(HandleTo<Node_K> node);
    void RemoveClipNode(HandleTo<Node_K> node);
    void AddAnimPlayer(HandleTo<Manipulator_K> player);
    void RemoveAnimPlayer(HandleTo<Manipulator_K> player);
    void AddClipMover(HandleTo<Manipulator_K> mover, HandleTo<Node_K> node);
    void RemoveClipMover(HandleTo<Manipulator_K> mover);

    // ---- Agents ----------------------------------------------------------------------------------------------

    /// Gives the node the agent that it asks for, or one of the given class. False when it gets none.
    bool MakeAgentForNode(Node_K& node, Name_K agentClass = 0);
    /// Agents for a whole tree. They hear of the game when all of them have their nodes.
    void RegisterNodeTree(Node_K* node, bool withSons, bool withBrothers);
    void UnRegisterNodeTree(Node_K* node, bool withSons, bool withBrothers);

    /// A copy of an object of the libraries, under the given node, with an agent. Null when there is no such object.
    HandleTo<Agent_K> AddObject(Name_K object, Name_K agentClass, Node_K* parent, FlagSet<NodeFlag> set, FlagSet<NodeFlag> clear);
    void              AddAgent(HandleTo<Agent_K> agent);
    /// False, with a printed line, when the agent isn't in the game.
    bool UnRegisterFromGame(HandleTo<Agent_K> agent);
    /// Unregisters the agent, and takes its node out of the scene.
    bool                                      RemoveAgent(HandleTo<Agent_K> agent);
    void                                      NotifyAgentRemoved(HandleTo<Agent_K> agent);
    const DynArray_K<HandleTo<Agent_K>, 100>& GetAgents() const { return Agents; }

    // ---- Cut-scenes, in numbered slots from 0 on. Slot -1 means all of them. ------------------------------------

    void SetRtcAgentCount(int count);
    /// Ready to play, in a slot of its own. Nothing happens for a slot or a class that isn't there.
    void        SetRtcAgent(int slot, HandleTo<Rtc_K> rtc, Name_K agentClass);
    RtcAgent_K* GetRtcAgent(int slot) const;
    int         GetRtcAgentCount() const { return RtcAgents.GetCount(); }  ///< of slots, empty ones too

    bool IsSubLevelPending() const { return SubLevelRequests > 0; }
    /// In the game's first viewport, or one after it.
    bool PlayRtc(int slot, int viewportOffset);
    bool IsRtcPlaying(int slot) const;
    bool IsNoRtcPlaying() const { return !IsRtcPlaying(-1); }
    void StopRtc(int slot);
    int  FindRtcAgent(Handle_K object) const;  ///< slot of a cut-scene with that node of the world in its cast; -1: none

    // ---- Messages: to lists of GameList ------------------------------------------------------------------------

    void SendMessageFrom(unsigned lists, Handle_K sender, int message, float value = NoValue);
    void SendMessageToAll(unsigned lists, int message, float value = NoValue) { SendMessageFrom(lists, GetHandle(), message, value); }
    void RemoveMessageFromAll(unsigned lists, int message);

    // ---- Streaming -----------------------------------------------------------------------------------------------

    /// The parts of the world that belong to a place, as indices into its table. Their number.
    int CollectSubLevelsAt(const Vec3f& position, DynArray_K<int>& indices) const;
    /// Answers whoever waits for the parts around a place, once they are there. An agent that is given begins to wait.
    void CheckEndOfStream(const Vec3f& position, HandleTo<Agent_K> agent = {}, int message = 0);

    DynArray_K<int> PendingSubLevels;  ///< indices that the waiting agent waits for

    // ---- Parts of the world that come and go. They are known by kind and id. ---------------------------------------

    /// Queues the loading of sub-data. False when they are there already, or belong to a part that isn't.
    bool RequestSubData(int id);
    /// Binds what was loaded to its record, and hangs it into the world.
    void LoadSubLevel(HandleTo<SubWorld_K> subWorld, int id, SubLevelRecord::Type kind);
    void RemoveSubLevel(int id, SubLevelRecord::Type kind, bool checkHandles);
    /// Announces the removal to everybody, and queues it. With sub-levels only the first one is queued.
    bool QueueRemoveLoaded(SubLevelRecord::Type kind, bool checkHandles);
    bool QueueRemoveSubData(int id, bool checkHandles);
    /// The agent gets the message when streaming has ended.
    void WaitForSubLevels(std::span<const int> ids, HandleTo<Agent_K> agent, int message);

private:
    struct Player {
        HandleTo<CameraAgent_K> Camera;
        HandleTo<Node_K>        CameraNode;
        HandleTo<Agent_K>       Character;
        HandleTo<ObjectMove_K>  Mover;  ///< the place is taken while it's there
    };

    enum class IdleCutScenes { Skipped, Included };
    template <class Action>
    void ForEachAgent(unsigned lists, IdleCutScenes idle, Action&& action) const;
    template <class Action>
    void ForEachManager(Action&& action) const;
    void ShareViewports();
    int  FindSubLevel(int id, SubLevelRecord::Type kind) const;  ///< -1, with a printed line, when there is none
    bool PrepareSubLevelRemoval(SubLevelRecord& record);
    bool IsPlayer(int player) const { return player >= 0 && player < Players.GetCount(); }

    HandleTo<World_K> World;
    HandleTo<Node_K>  SubRoot;  ///< added objects hang there
    std::string       WorldName;

    DynArray_K<Player, 4>               Players;
    DynArray_K<HandleTo<Agent_K>, 100>  Agents;
    DynArray_K<HandleTo<RtcAgent_K>, 4> RtcAgents;
    HandleTo<ObjectsGame_K>             Movers;
    DynArray_K<HandleTo<ObjectGame_K>>  Managers;

    bool IsRegistering = false;  ///< new agents are being told of the game
    int  TreeDepth     = 0;
    int  FirstNew      = 0;  ///< agents from here on haven't been told yet

    int SubLevelRequests = 0;  ///< asked for, not loaded yet

    struct {
        HandleTo<Agent_K> Agent;
        int               Message = 0;
        Vec3f             Position;
    } Waiting;
};

/// Commands for the parts of worlds that are loaded and removed while a game runs.
void K_RegisterSubLevelCommands();
