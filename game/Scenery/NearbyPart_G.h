#pragma once

#include "Agents/VolumeAgent_K.h"

/// Keeps a part of its world loaded while somebody looks on from within the volume. The part goes when every camera has
/// left, and is well away. The volume's first parameter is the id of the sub-data.
class NearbyPart_G : public AgentClassOf<NearbyPart_G, VolumeAgent_K> {
public:
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    int                           RunWatch(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&NearbyPart_G::RunWatch> };

    /// Whether a camera of the game is in the volume, or no further away from it than that.
    bool IsWatchedFrom(float distance) const;
    void BringOrTake();

    bool IsWanted = false;
};
