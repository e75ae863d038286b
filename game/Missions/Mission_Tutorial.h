#pragma once

#include "Missions/MissionTemplate_G.h"

/// The first lesson: gather the collectables below the volume, of which only the next few are to be seen, and go to the
/// end volume. A hint comes when nothing was found for long. With TTONWARD and
/// texts, each find tells what leads to the next one.
class Mission_Tutorial : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Tutorial;

    bool HasWhatItNeeds() const override { return HasEndVolume(); }
    void Setup(bool restart) override;
    void Update(float dt, bool paused) override;
    void Abandon() override;

    void OnGameLogicStarted() override;
    void OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint) override;
    bool RespawnAtCheckpoint(Creatures_G& creature) override;

    bool                        CanRetry() const override { return false; }
    bool                        GetSmellTarget(Vec3f& position) const override;
    std::optional<MissionTally> GetTally() const override { return { { Collected, Total } }; }
    std::optional<int>          GetWordsNow() const override;  ///< what leads to the next find, after the first
    bool                        BlocksEventVolume(const VolumeAgent_K& volume) const override;

private:
    void LayOutCollectables();
    void Recount(bool appear);
    void EnableTalk(bool enabled);
    void SucceedAtEnd();

    bool    KeepsCheckpoints = false;  ///< MISSIONRAFT
    bool    NeedsAll         = false;
    bool    IsAtEnd          = false;  ///< the player, in the end volume
    int     Total            = 0;
    int     Collected        = 0;
    int     VisibleCount     = 0;  ///< below 0: what is seen isn't the mission's business
    float   IdleTime         = 0;  ///< seconds since the last find or hint
    float   HintDelay        = 0;
    Posture CheckpointPosture;
};
