#pragma once

#include "Agents/AgentClassOf.h"
#include "Agents/AgentKind.h"
#include "Services/SoundManager_K.h"

#include <optional>

class Game_K;
class Node_K;

/// An agent that lives in a world: bound to one scene node and registered in one game.
///
/// Created, then given its node, then registered in the game; its children make their movers and players
/// on the way. It runs until it leaves the game, which silences it.
class Agent_K : public AgentClassOf<Agent_K, ABC_Agent> {
public:
    Agent_K() { AgentFlags.Set(AgentFlag::NotYetActivated); }

    void Init() override { TriggerEvent(EventDefault); }

    /// Forgets messages and behaviours, but for those of the events to keep, and begins again.
    virtual void Reset();
    virtual void SetNode(HandleTo<Node_K> node);
    virtual void OnRegisterInGame(HandleTo<Game_K> game) { Game = game; }
    virtual void OnUnRegisterFromGame(HandleTo<Game_K> game);

    HandleTo<Node_K> GetNode() const { return Node; }
    HandleTo<Game_K> GetGame() const { return Game; }

    // ---- What movers and collisions tell and ask -----------------------------------------------------

    /// A value for the item of a page or menu that shows it.
    virtual int GetDataValue(Name_K item, Name_K parameter) const { return 0xFFFF; }

    /// Answer to a contact that the agent doesn't care about.
    static constexpr int ContactIgnored = 2;
    virtual int          QueryContact(Handle_K other, int kind, float value) { return ContactIgnored; }

    // The message that the agent wants when two agents meet; none when it wants no message.
    virtual std::optional<int> GetEnterReplyMsg() const { return {}; }
    virtual std::optional<int> GetLeaveReplyMsg() const { return {}; }
    virtual std::optional<int> GetHitMsg() const { return {}; }    ///< for the one that it hits
    virtual std::optional<int> GetHitByMsg() const { return {}; }  ///< for itself when it is hit
    virtual std::optional<int> GetImpactMsg() const { return {}; }
    virtual void               SetHitMsg(int id) {}
    virtual void               SetHitByMsg(int id) {}
    virtual void               SetImpactMsg(int id) {}

    // For the owner of a group of small things.
    virtual void OnItemAdded(int item) {}
    virtual void OnItemRemoved(int item) {}

    // ---- Sounds, by the names that the node's object gives them. Without an owner they come from the node. ---------

    int     PlaySound(Name_K sound, FlagSet<StartFlag> flags, const Node_K* owner = nullptr, SoundBone bone = {});
    void    StopSound(Name_K sound, const Node_K* owner = nullptr);
    void    SetSoundPitch(Name_K sound, float ratio, const Node_K* owner = nullptr, SoundBone bone = {});
    void    SetSoundVolume(Name_K sound, float volume, const Node_K* owner = nullptr, SoundBone bone = {});
    bool    IsSoundPlaying(Name_K sound, const Node_K* owner = nullptr, SoundBone bone = {}) const;
    uint8_t GetSoundFlags(Name_K sound) const;
    void    StopAllSounds(bool onlyLoops = false);

    // ---- Messages --------------------------------------------------------------------------------------

    /// Drops what the agent received; with cancelDelayed, also what is still on its way.
    bool FlushMessages(bool cancelDelayed);
    /// To the agents of the node and of all below it, and with withBrothers of its next brothers. skippedTypes has
    /// one bit for each geometry type: nodes that show such an object are left out.
    void SendMessageToNodeTree(Node_K& node, int id, float value, uint32_t skippedTypes, bool withBrothers);

    // Events whose behaviours survive a reset.
    bool IsKeptEvent(int event) const;
    void AddKeepEvent(int event);

    void SetVisibleInViewport(int viewport, bool visible);
    void SetSkelPartVisible(Name_K part, int viewport, bool visible);

    FlagSet<AgentKind> Kind;

    // Whom a game's clipping lets run, by squared distance from the nearest camera.
    float ClipDistanceHidden = 25;  ///< drawn: falls asleep beyond it; 0 or less: never
    float ClipDistanceShown  = -1;  ///< not drawn: runs within it; 0 or less: never

protected:
    HandleTo<Node_K> Node;
    HandleTo<Game_K> Game;

private:
    const Node_K* SourceOf(const Node_K* owner) const;

    int             SoundSet = -1;  ///< entry of the sound manager
    DynArray_K<int> KeepEvents;
};
