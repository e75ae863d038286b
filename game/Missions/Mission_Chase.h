#pragma once

#include "Missions/Charge.h"
#include "Missions/Lunge.h"
#include "Missions/MissionPath.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionTemplate_G.h"
#include "Scene/Node_K.h"

#include <optional>

/// The player flees from somebody who is played by cut-scenes that run beside the game. They move the son KILL: whom it
/// reaches or passes is run down and caught before his eyes, and the farther the player is ahead the faster they play. The first
/// son of KILL is the pursuer's body, which also lunges at him without harm, and the second one its shade. End
/// volumes named INTER cut the course into stages, each with its cut-scene and a checkpoint; any other one is the goal. A catch
/// is deadly, unless the volume's CATCH_COSTS names the points of energy, a text that tells of them, one for when nothing is lost, and
/// one for who has no more to lose: he begins his lap anew, with all of his energy;
/// of several such lines each catch takes the next.
/// With INORDER the course may pass the same place on several laps: an end counts only when it is next, and what stands on its node is
/// there from then on. In a stage whose volume says UNAIDED nobody is helped over what he doesn't jump, until he has been caught, and
/// the pursuer doesn't wait for who wades in treacle. Where a stage's volume has a son CHARGE, the pursuer lands there before him
/// and must be leapt over; the son's TEXT says so. Once he has been caught, in such a stage the view leads him to the son PAST, clear of
/// what he should go round.
class Mission_Chase : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Chase;

    bool HasWhatItNeeds() const override { return HasEndVolume(); }
    void Setup(bool restart) override;
    void Update(float dt, bool paused) override;
    void OnSuccess() override;
    void Abandon() override;

    void       OnGameLogicStarted() override;
    void       OnCutsceneEnded(Name_K cutScene) override;
    void       OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void       OnVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void       OnReturnedToCheckpoint(Creatures_G& creature) override;
    AfterDeath OnPlayerDeath(Creatures_G& creature) override;

    bool           HasAutoCompletionRecord() const override { return true; }
    MissionRecord* GetAutoCompletionRecord() override;
    MissionRecord* GetScoredRecord() const override { return GetRecord(); }
    bool           GetSmellTarget(Vec3f& position) const override;  ///< the end of the stage
    bool           HandlesLevelFade() const override { return true; }
    bool           CanBeLeft() const override { return IsUndecided(); }

    /// The player is dying: the pursuer stops where it is, and goes back to where the stage began once nobody sees it.
    void RestartFromCheckpoint();
    /// The player is back: the stage's cut-scene starts again as soon as no other one plays.
    void RequestCutsceneResume() { ResumePending = ScenePlaying; }

    const MissionPath& GetCameraPath() const { return CameraPath; }
    /// Until he is nearly there.
    std::optional<Vec3f> GetWayPast() const;
    /// Where it is seen.
    const Node_K* GetPursuer() const { return GetBody() ? GetBody() : KillMarker.Get(); }

private:
    DynArray_K<std::string> ListStageScenes() const;
    void                    PreloadCutscenes();
    void                    ShutCutscenes();
    void                    WaitForScene(float dt);
    void                    BeginStage();
    void                    StartScene();
    void                    ResumeScene();
    void                    Steer(float dt);
    Vec3f                   GetGoal() const;  ///< where the next stage ends, or the last
    int                     GetNextEnd() const;
    bool                    IsDue(const VolumeAgent_K& end) const;  ///< it is the next one, or the last that he has come to
    void                    ShowWhatIsNext(bool isOver = false) const;
    void                    EndPursuit();
    Node_K*                 GetBody() const { return KillMarker ? KillMarker->FirstSon : nullptr; }
    void                    KeepShadeOnGround() const;
    void                    WatchLeap(CreaturesMove_G& hero, float dt);
    void                    HopOverHurdle(CreaturesMove_G& hero, float dt);
    static bool             KnowsTheWay(const Agent_K* stage);  ///< UNAIDED
    bool                    Dawdles(const CreaturesMove_G& hero, const Vec3f& away, float dt);
    void                    SetOffAnew(float dt);
    void                    HaltPursuer();
    void                    RunDown(const CreaturesMove_G& hero, float dt);
    void                    AwaitCharge(const Node_K& stage);
    void                    EndCharge();
    bool                    Charges(CreaturesMove_G& hero, float dt);
    void                    GloatOverCaught(float dt);
    int                     GetCostOfCatch();
    void                    GoBackToLapStart();
    void                    PlaceKillMarker(const std::optional<Posture>& posture);

    MissionPath CameraPath;
    std::string StageScene;
    std::string RunningScene;  ///< the one that was started last
    SceneWatch  Watch;
    bool        ScenePlaying   = false;
    bool        ResumePending  = false;
    bool        WaitsForScene  = false;  ///< the stage's is still being loaded
    bool        HasScenes      = false;  ///< loaded, or soon to be
    bool        IsTriedAgain   = false;  ///< those that are there are soon shut, and loaded anew
    bool        FirstFadeDone  = false;
    bool        SecondFadeDone = false;

    HandleTo<Node_K>       KillMarker;
    std::optional<Posture> FirstMarker;  ///< as the level has it
    HandleTo<Agent_K>      LastLeftVolume;
    HandleTo<Agent_K>      LastEnteredVolume;      ///< his stage begins there
    bool                   BetweenStages = false;  ///< the player is in an end volume
    float                  SteeringDelay = 0;      ///< seconds in which nobody is caught
    float                  LeadAtStage   = 0;      ///< of the player: its cut-scene begins farther behind, and makes good for that
    bool                   RunsHimDown   = false;  ///< the player can't get away any more
    Vec3f                  LastPlace;              ///< of the pursuer
    float                  StoodFor     = 0;       ///< seconds for which it hasn't moved from there
    float                  SinceJump    = 0;       ///< seconds, of the player
    float                  HeldUpFor    = 0;       ///< seconds for which he has run against something low
    bool                   IsHelpedOver = false;   ///< it, the last time: that was no jump of his
    float                  SparedFor    = 0;       ///< seconds: nobody who has stumbled is caught before he has set off again
    int                    Stumbles     = 0;       ///< of the player, since he has last jumped in time
    bool                   IsLeaping    = false;   ///< in the last frame, the player
    bool                   IsBeforeLow  = false;   ///< likewise, on the ground, before something that he could jump over
    bool                   IsOwnLeap    = false;   ///< at a run, and nothing held him up before
    Vec3f                  TookOffFrom;            ///< for that
    float                  LeadAtLeap  = 0;        ///< the player's, there
    bool                   HasTripped  = false;    ///< the pursuer, over what he has leapt: the volume's TEXTTRIPS tells of the first time
    float                  StumblesFor = 0;        ///< seconds, the pursuer
    bool                   IsHelpTold  = false;    ///< TEXTHELPS tells that he is helped over, the first time, and once after a catch
    bool                   WasCaught   = false;    ///< in this flight: from then on the pursuer is kinder
    bool                   HasLostLap  = false;    ///< caught without a heart to lose: he gets all of them back there
    bool                   HasSetOff   = false;    ///< since the stage began, or began again
    float                  DawdledFor  = 0;        ///< seconds
    Lunge                  Lunging;
    Charge                 Charging;
    int                    TextOfCharge = 0;
    int                    Catch        = 0;  ///< the way in which it gloats, with a line of its own
};
