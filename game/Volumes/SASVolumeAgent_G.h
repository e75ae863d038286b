#pragma once

#include "Agents/VolumeAgent_K.h"

/// An airlock: its door opens for the first enemy that may pass, and closes behind the last. The volume's animations
/// open it in their first half and close it in the second.
class SASVolumeAgent_G : public AgentClassOf<SASVolumeAgent_G, VolumeAgent_K> {
public:
    void Init() override;
    void Reset() override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override { ActivateVolume(agent); }
    void OnLeave(HandleTo<Agent_K> agent) override { ActivateVolume(agent); }
    void OnStay(HandleTo<Agent_K> agent) override;

    int                           DoorBehavior(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&SASVolumeAgent_G::DoorBehavior> };

private:
    void StartCounting();
    void StepDoor();
    void ReverseDoor();

    // Enemies inside that may pass.
    int Count         = 0;
    int PreviousCount = 0;  ///< a frame ago
};
