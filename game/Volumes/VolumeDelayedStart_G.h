#pragma once

#include "Agents/VolumeAgent_K.h"

#include <array>

class CreaturesMove_G;
class Player_G;
class VolumeDelayedStartMove_G;

/// A volume that acts once for each entry. With the define "INACTIVEWHILEJUMPING" it waits until a player who jumped in,
/// or was thrown in, is about to stand in it; with "INACTIVEWHILERUNNING", until he stops in it. One who leaves before
/// that gets nothing. With "NAMESBUTTON" a label says meanwhile what the button does, so that he needn't wait.
class VolumeDelayedStart_G : public AgentClassOf<VolumeDelayedStart_G, VolumeAgent_K> {
public:
    void Init() override;
    bool MarkUsed() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override { ActivateVolume(agent); }
    void OnLeave(HandleTo<Agent_K> agent) override;

    /// The action. Comes for every agent that enters, players or not.
    virtual void DelayedStart(HandleTo<Agent_K> agent) {}

    /// The action button does something for him here now. Its label says so, and then it does nothing else.
    virtual bool AwaitsButtonOf(const CreaturesMove_G& mover) const { return false; }
    virtual void OnButton(HandleTo<Agent_K> agent) {}
    /// He only has to stop there, or may still do so: then no label names the button.
    bool ActsByItselfFor(const CreaturesMove_G& mover) const;

    /// Acts for the players inside who land now. False when there was nobody to wait for.
    bool StartForLandingPlayers();

protected:
    /// Until then nothing begins for who runs about in it.
    virtual bool AwaitsStop() const { return InactiveWhileRunning; }
    /// Who comes there on a ball hops off it before anything begins, and sees it burst.
    virtual bool EndsRides() const { return false; }

    static constexpr int MaxPlayers = 4;

    std::array<bool, MaxPlayers> Inside{};  ///< by player index
    bool                         InactiveWhileJumping = false;
    bool                         InactiveWhileRunning = false;
    bool                         NamesButton          = false;

private:
    bool IsReadyFor(const Player_G& player) const;
    void MarkInside(const Player_G& player, bool inside);

    HandleTo<VolumeDelayedStartMove_G> Watcher;
};
