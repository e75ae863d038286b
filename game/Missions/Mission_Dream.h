#pragma once

#include "Missions/MissionTemplate_G.h"

/// Follow the volume's spline to its end volume, most often on a raft (FORCEONNEARESTRAFT). In the story a death ends the
/// dream. Sons named SHEEP, in their order along the way, are counted when he passes right below them, those with OVERHOLE
/// once he has landed behind them. The first one is told of in the words of TEXTFIRST, and whoever has counted all of them is cheered in
/// those of TEXTALL. In a level named DREAM it leaves a cut-scene of the awakening for the next level.
class Mission_Dream : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Dream;

    bool HasWhatItNeeds() const override { return HasEndVolume(); }
    void Setup(bool restart) override;
    void IssueStart() override;
    void Update(float dt, bool paused) override;
    void Abandon() override;

    void OnCutsceneStarted(Name_K cutScene) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    /// Another player's hero, in a cup.
    void       OnPlayerAdded(Creatures_G& player) override;
    AfterDeath OnPlayerDeath(Creatures_G& creature) override;
    void       OnCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint) override;
    void       OnReturnedToCheckpoint(Creatures_G& creature) override;
    void       OnPlayerRespawn() override;

    std::optional<MissionTally> GetTally() const override;

    bool           GetSmellTarget(Vec3f& position) const override { return GetEndPosition(position); }
    MissionRecord* GetScoredRecord() const override { return GetRecord(); }
    bool           SkipsFailureMenu() const override { return true; }  ///< the story goes on where he wakes up
    bool           CanBeLeft() const override { return IsUndecided(); }
    bool           GetChangeLevel(MissionDestination& destination) const override;

private:
    void WatchDirection(float dt);
    void ShowTime() const;
    void CountSheep();
    void CountLeap(const CreaturesMove_G& hero);
    void Count();
    void CheerForAll() const;
    void Tell(const char* words) const;

    struct Flock {
        int  Passed = 0, Counted = 0;
        bool IsLeptFor = false;  ///< the last one: he is still in the air
    };

    Flock Sheep, SheepAtFlag;
    bool  HasPassedFlag = false;
    float WrongWayTime  = 0;  ///< seconds since the player last faced or drifted along the way
    bool  ForceOnRaft   = false;
    bool  ReachedEnd    = false;
};
