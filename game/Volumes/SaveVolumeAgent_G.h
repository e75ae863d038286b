#pragma once

#include "Volumes/VolumeDelayedStart_G.h"

#include <optional>

/// Offers the save menu to a player who enters. One whose game begins there has just saved; one who wakes there after a death is
/// asked as soon as he can move, if there is something new. Whoever presses the action button there, or on its edge, gets the menu at once.
class SaveVolumeAgent_G : public AgentClassOf<SaveVolumeAgent_G, VolumeDelayedStart_G> {
public:
    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    bool AwaitsButtonOf(const CreaturesMove_G& mover) const override;
    void OnButton(HandleTo<Agent_K> agent) override;
    void DelayedStart(HandleTo<Agent_K> agent) override;

protected:
    bool AwaitsStop() const override { return !WakesInIt && VolumeDelayedStart_G::AwaitsStop(); }

private:
    bool               WakesInIt       = false;
    bool               IsAskedByButton = false;  ///< and hasn't come in since: from the edge that is only a step
    std::optional<int> PointsWhenAsked;          ///< whatever is new has earned some
};
