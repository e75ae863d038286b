#pragma once

#include "Agents/VolumeAgent_K.h"

/// A volume that only tells which player has come.
class SubLevelVolumeAgent_K : public VolumeAgent_K {
public:
    static ClassBehaviors ClassTable;
    ClassBehaviors& GetClassBehaviors() const override { return ClassTable; }

    /// The player's index, -1 for anybody else.
    int ActivateVolume(HandleTo<Agent_K> agent) override;
};
