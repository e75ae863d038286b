#pragma once

#include "Kernel/Handle_K.h"

#include <optional>

class Node_K;

/// How fast a look fills the player's gauge: in so many seconds up to the near distance, and from the far one on.
struct GaugeTimes {
    /// As the text of the node's LOD object says, and then its own.
    static GaugeTimes ReadFrom(const Node_K& node);

    float Near     = -1;
    float Far      = -1;
    float NearTime = -1;
    float FarTime  = -1;
};

/// What the player's mover asks of those who see him. Guards and enemies are such, beside being agents.
class Watcher {
public:
    /// Each value that is above 0 counts in place of the player's own.
    virtual GaugeTimes GetGaugeOverrides() const = 0;
    /// The picture that stands for it on the HUD; null for none.
    virtual Handle_K GetWatchIcon() const = 0;
    /// For one that kills: the seconds in which it fills the gauge, from any distance.
    virtual std::optional<float> GetKillTime() const { return {}; }

protected:
    ~Watcher() = default;
};
