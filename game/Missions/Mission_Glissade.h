#pragma once

#include "Missions/MissionPath.h"
#include "Missions/MissionTemplate_G.h"

/// Slide down to an end volume, after somebody (F_DORPIPE) who flies along a spline (S_DORPIPE) just ahead. Who has won
/// before finds a clock (IT_TIMER) on the way; picking it up starts a time limit: the volume's, but at most its Param1 if that is above 0.
class Mission_Glissade : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Glissade;

    bool HasWhatItNeeds() const override { return HasEndVolume(); }
    void Setup(bool restart) override;
    void Update(float dt, bool paused) override;
    void Abandon() override;
    void ShowWon() override;

    void OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnReturnedToCheckpoint(Creatures_G& creature) override;
    void OnPlayerRespawn() override;

    bool               SkipsFailureMenu() const override { return true; }
    MissionDestination GetDestination() const override;
    bool               GetSmellTarget(Vec3f& position) const override { return GetEndPosition(position); }
    MissionRecord*     GetScoredRecord() const override { return GetRecord(); }
    float              GetTimerPageY() const override { return 0; }
    bool               CanBeLeft() const override { return IsUndecided(); }

private:
    static constexpr float FirstCatchUpRate = 1.1f;

    void  FindPursuer();
    void  StepPursuer(float dt);
    void  PlacePursuer();
    void  DismissPursuer();
    void  RunTimer(float dt);
    void  StartClock();
    void  ShowTimeTaken() const;  ///< to who slides without a clock
    float GetRunAllowance() const;
    void  WatchWay(float dt);
    void  PutOnWay(float share);
    void  NoticeStart();        ///< there he is told the time to beat
    void  TellRun(float time);  ///< beside his best one and a master's; against the clock a new best one is worth something in the shop

    bool  TimerStarted = false;
    float Time         = 0;  ///< seconds since then
    float SetOffAt     = 0;  ///< seconds of the mission, when he left the beginning of the way
    bool  HasSetOff    = false;

    MissionPath      Path;
    HandleTo<Node_K> Pursuer;
    float            PursuerShare = 0;                 ///< of the path
    float            CatchUpRate  = FirstCatchUpRate;  ///< grows as long as the player doesn't fall
    bool             KnockBack    = false;

    bool  HasSlid  = false;
    bool  CameDown = false;  ///< along the path, some of its lower half at least, and not only past it
    float TimeAway = 0;      ///< seconds since he was last on his way
};
