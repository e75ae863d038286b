#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Vocabulary/InstanceList.h"

struct MissionRecord;

/// The exit to the level that its node is named after. When that level is open, the animations of its son "OPEN" play
/// and its other sons, the barriers, leave the world. Who has chosen his level from the list is asked before he leaves it.
class ChangeLevelVolumeAgent_G : public AgentClassOf<ChangeLevelVolumeAgent_G, VolumeAgent_K> {
public:
    ~ChangeLevelVolumeAgent_G() override { All.Remove(*this); }

    void Init() override {}
    void Reset() override {}
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnStay(HandleTo<Agent_K> agent) override;
    void OnLeave(HandleTo<Agent_K> agent) override { HasToAsk = false; }

    /// Chooses who plays the next level ("CHARACTER"), and where he begins ("START_BASE").
    void PrepareLevelChange() const;

    int  GetDestination() const { return Destination; }
    bool IsSmellTarget() const { return !NoSmell; }

    static const InstanceList<ChangeLevelVolumeAgent_G>& GetAll() { return All; }

private:
    void Unbar();
    bool AsksAlways() const;
    bool IsGoingOut(const Agent_K& agent) const;  ///< and not back in, as he looks
    void Leave();

    static inline InstanceList<ChangeLevelVolumeAgent_G> All;

    int  Destination = -1;     ///< index of a level; -1: the name is that of none
    bool WithMenu    = false;  ///< "WITHMENU": the player is asked first
    int  Question    = 0;      ///< a text behind that; 0: whether he wants to go to that level
    bool HasToAsk    = false;  ///< who has come in
    bool NoSmell     = false;  ///< "NOSMELLO"

    const MissionRecord* Mission = nullptr;  ///< "ONLYWHENMISSION": he is asked only while that runs
};
