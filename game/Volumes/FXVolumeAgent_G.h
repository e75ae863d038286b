#pragma once

#include "Agents/VolumeAgent_K.h"

class CreaturesMove_G;

/// Reeds, leaves, spray: an effect that follows a player who comes in fast enough, until he slows down or leaves.
/// His mover plays it.
class FXVolumeAgent_G : public AgentClassOf<FXVolumeAgent_G, VolumeAgent_K> {
public:
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnLeave(HandleTo<Agent_K> agent) override;

    bool   IsFastEnough(const CreaturesMove_G& mover) const;
    Name_K GetEffect() const { return Effect; }

private:
    float  MinSpeed = 0;  ///< units a second; "MINSPEED" gives it in km/h
    Name_K Effect   = 0;  ///< "FX"
};
