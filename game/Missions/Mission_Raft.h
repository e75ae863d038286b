#pragma once

#include "Missions/MissionSurroundings.h"
#include "Missions/MissionTemplate_G.h"

struct MissionPath;

/// The ride down the river: keep up with a guide, the first son of the volume's spline, who travels along it on a schedule
/// and hurries when the player is near; a gauge shows how near he still is. Sons named STARTACTION start their animations as
/// he passes. Who falls too far behind loses, or sees a cut-scene (RTCFAIL) and begins again, like who leaves the raft behind
/// (DISTANCEKILLEDFROMRAFT). He is told so in the words of TEXTFAIL. The schedule is the volume's time, but at most its Param1
/// if that is above 0. With GUIDEWAITS the guide makes good a mishap or two: so many seconds of a ride he waits, in all, for who
/// falls behind, and besides while a whirlpool has caught him, after which they begin anew; and at first a while for who still looks
/// round. Who has passed sons named RIDEFLAG, which stand in the order of the ride, begins again at the last one.
class Mission_Raft : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Raft;

    bool HasWhatItNeeds() const override { return HasEndVolume(); }
    void Setup(bool restart) override;
    void Update(float dt, bool paused) override;
    void ReleasePlayer() override;

    void OnCutsceneStarted(Name_K cutScene) override;
    void OnCutsceneEnded(Name_K cutScene) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint) override;
    bool RespawnAtCheckpoint(Creatures_G& creature) override;

    bool           WaitBeforeSuccess() const override { return true; }
    bool           CanRetry() const override { return false; }
    bool           GetSmellTarget(Vec3f& position) const override { return GetEndPosition(position); }
    MissionRecord* GetScoredRecord() const override { return GetRecord(); }
    bool           CanBeLeft() const override { return IsUndecided(); }

private:
    static constexpr int MaxActions = 64;

    struct Action {
        float            Share;  ///< of the way
        HandleTo<Node_K> Marker;
    };
    /// How far the guide has come.
    struct Progress {
        float Time   = 0;  ///< seconds of the ride, without those that he has waited
        float Waited = 0;
        float Offset = 0;  ///< share of the way that he is ahead of his schedule
        float Last   = 0;  ///< share of the way at the last step
    };

    const MissionPath* GetPath() const;  ///< null without a usable one
    void               PutPlayerOnRaft(bool atCheckpoint);
    void               ReadActions(const MissionPath& path);
    float              GetGuideTime() const;  ///< seconds for the whole way
    void               StepGuide(float dt);
    bool               IsToLookRound(float dt);
    void               CatchUp(const MissionPath& path, const Vec3f& player, float schedule, float dt);
    void               StartActions(float share);
    float              GetLag() const;  ///< 0 to 1: he is lost
    void               ShowLag(float dt);
    bool               HasToWait() const;
    void               FailIfLeftBehind();
    void               NoticeFlag();
    bool               HasLeftRaftBehind() const;
    void               BeginAgain();

    DynArray_K<Action, 8> Actions;
    HandleTo<Node_K>      Guide;
    Progress              Ride;
    float                 GuideDistance = 0;
    bool                  LeftBehind    = false;
    bool                  IsAwaited     = false;
    float                 LooksRound    = 0;   ///< seconds for which he has only looked; below 0: he has steered or paddled
    float                 Patience      = 0;   ///< seconds
    float                 KillDistance  = -1;  ///< compared with the squared distance from the raft; below 0: none

    Progress CheckpointRide;
    Posture  CheckpointPosture;
    int      FlagsPassed = 0;
    float    SetOffAt    = 0;  ///< of the mission's seconds: from the jetty, and not from the flag

    std::string FailScene;
    SceneWatch  Watch;
    bool        FailScenePlaying = false;
    bool        HasSeenFailure   = false;  ///< the next time words will do
};
