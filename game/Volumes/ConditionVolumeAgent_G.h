#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Vocabulary/InstanceList.h"

/// Changes a level with the player's progress. Its "OK" and "NOTOK" lines are unlock conditions; its sons are volumes
/// whose names say what becomes of their links and animations: "OK_HIDE", "OK_UNHIDE", "OK_START" when the conditions
/// hold, the same with "NOTOK_" when they don't. Entering it does nothing.
class ConditionVolumeAgent_G : public AgentClassOf<ConditionVolumeAgent_G, VolumeAgent_K> {
public:
    ~ConditionVolumeAgent_G() override { All.Remove(*this); }

    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    int ActivateVolume(HandleTo<Agent_K> agent) override { return 0; }

    bool Evaluate() const;  ///< true without conditions
    void Apply();
    /// After unlocks have changed.
    static void ApplyAll();

private:
    static inline InstanceList<ConditionVolumeAgent_G> All;
};
