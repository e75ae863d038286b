#pragma once

#include "Base/Maths_K.h"
#include "Base/Memory_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"
#include "Missions/MissionSettings.h"
#include "Vocabulary/MenuMode.h"
#include "Vocabulary/MissionType.h"

#include <string>
#include <string_view>

class Agent_K;
class CreaturesMove_G;
class Creatures_G;
class DummyGen;
class IT_Break;
class IT_COLLECT_G;
class MissionList;
class MissionVolumeAgent_G;
class VolumeAgent_K;
class World_K;

/// How much of a mission is done, where that can be counted.
struct MissionTally {
    std::string GetText() const { return std::to_string(Done) + "/" + std::to_string(Total); }
    bool        operator==(const MissionTally&) const = default;

    int Done = 0, Total = 0;
};

/// What every mission is and answers. The mission manager owns it, the volume that launched it holds its things and
/// settings, and its record keeps its status across saves.
///
///     made -> bound -> "StartMission" line: Setup, Start -> Update ... -> OnSuccess or OnFailure
///          -> "ContinueAfterMission" line -> Abandon, deleted; or kept
///
/// One try has one result: what comes after it is ignored until the mission is set up again.
class MissionTemplate_G : public EngineAllocated {
public:
    MissionTemplate_G()                                    = default;
    MissionTemplate_G(const MissionTemplate_G&)            = delete;
    MissionTemplate_G& operator=(const MissionTemplate_G&) = delete;
    virtual ~MissionTemplate_G()                           = default;

    // ---- Its life --------------------------------------------------------------------------------------------

    virtual void OnCreated() {}
    /// False, with a printed line, when the volume's record is of another type.
    bool BindVolume(MissionVolumeAgent_G* volume);
    /// Asked before a start is queued; who refuses is removed at once.
    virtual bool RefusesStart() const { return false; }
    /// Its volume has the sons that it can't do without. Else it prints what is missing, and isn't started.
    virtual bool HasWhatItNeeds() const { return true; }
    /// Places the player and the camera.
    virtual void Setup(bool restart);
    virtual void Start();
    virtual void OnStarted() {}
    /// Queues a restart.
    virtual void IssueStart();
    /// Paused: gameplay is blocked, by a fade or a cut-scene for example.
    virtual void Update(float dt, bool paused);
    virtual void OnSuccess();
    /// Ask: with the failure menu.
    virtual void OnFailure(bool ask);
    /// The player gives up: a failure after which nobody asks him to try again.
    void Leave();
    /// Puts back what the mission changed in the level.
    virtual void Abandon();
    /// It was won before the level was rebuilt: what it has changed there by itself is so again. It doesn't run.
    virtual void ShowWon() {}
    /// It is over: the player gets back what it took from him, his view at least.
    virtual void ReleasePlayer();

    MissionType           GetType() const { return Type; }
    MissionRecord*        GetRecord() const { return Record; }    ///< null for a mission that never had a volume
    MissionVolumeAgent_G* GetVolume() const;                      ///< null after a level change, too
    float                 GetElapsed() const { return Elapsed; }  ///< seconds since Start; below 0 before
    bool                  IsStarted() const { return Started; }
    bool                  IsWon() const { return Won; }
    bool                  IsLost() const { return Lost; }

    /// Its end is on its way: level conditions take it for closed.
    bool SoonToBeCleaned = false;

    // ---- What happens in the game ----------------------------------------------------------------------------

    virtual void OnLevelStarted() {}
    virtual void OnGameLogicStarted() {}
    virtual void OnMenuLogicStarted() {}
    virtual void OnPlayerAdded(Creatures_G& player) {}
    virtual void OnCutsceneStarted(Name_K cutScene);
    virtual void OnCutsceneEnded(Name_K cutScene);
    virtual void OnEnemyKilled(DummyGen& spawnPoint) {}
    virtual void OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector) {}
    virtual void OnObjectBroken(IT_Break& object) {}
    virtual bool QueryBreakable(IT_Break& object) { return false; }
    // An end volume of any mission; the first and the last are about players.
    virtual void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) {}
    virtual void OnVolumeEnteredByEnemy(VolumeAgent_K& volume, HandleTo<Agent_K> agent) {}
    virtual void OnVolumeEnteredByObject(VolumeAgent_K& volume, HandleTo<Agent_K> agent) {}
    virtual void OnVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent) {}
    virtual void OnObjectSettled(Agent_K& object) {}
    virtual void OnObjectDropped(Agent_K& object, CreaturesMove_G& mover) {}
    virtual void OnCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint) {}
    /// True: the mission has put the creature back itself.
    virtual bool RespawnAtCheckpoint(Creatures_G& creature) { return false; }
    virtual void OnReturnedToCheckpoint(Creatures_G& creature) {}
    /// The creature has ended an action at a station.
    virtual void OnCreatureEvent(Creatures_G& creature) {}
    virtual void OnOtherMissionWon(MissionTemplate_G& mission) {}
    enum class AfterDeath { GoesOn, Removed, Restarted };
    virtual AfterDeath OnPlayerDeath(Creatures_G& creature) { return AfterDeath::GoesOn; }
    /// Among several, who have no life to lose.
    virtual void OnPlayerHurt(Creatures_G& creature) {}
    /// The player's life was refilled after a death.
    virtual void OnPlayerRespawn() {}

    // ---- What the flow around it asks ------------------------------------------------------------------------

    virtual bool SkipsStartTutorials() const { return false; }
    virtual bool WaitBeforeSuccess() const { return false; }  ///< the picture fades out first
    virtual bool RemoveAfterWin() const { return true; }
    /// One of the missions that this one consists of: the game goes on in here after its win, whatever the play mode.
    virtual bool HasPart(const MissionRecord* mission) const { return false; }
    /// A level is about to be played, for the mission of that record or for none.
    virtual bool RemoveOnPlayLevel(const MissionRecord* cause) { return true; }
    virtual bool HandlesLevelFade() const { return false; }  ///< at its start and the level's, it brings the picture back itself
    virtual bool HidesLoadingScreen() const { return false; }
    virtual bool SkipsFailureMenu() const { return false; }
    // A failure lengthens time limits for a while.
    virtual float GetFailureAssistValue() const { return 50; }
    virtual float GetFailureAssistDuration() const { return 300; }  ///< seconds

    /// Where the game goes on after the result.
    virtual MissionDestination GetDestination() const;
    std::string                GetNextLevelName() const { return GetDestination().Level; }
    std::string                GetNextLevelCharacter() const { return GetDestination().Character; }
    std::string                GetNextLevelDummy() const { return GetDestination().StartPoint; }
    virtual bool               GetChangeLevel(MissionDestination& destination) const { return false; }

    // ---- What menus, pages and others ask --------------------------------------------------------------------

    virtual MenuMode       GetResultMenu() const;
    virtual MenuMode       GetFailureMenu() const { return MenuMode::MissionFailed; }
    virtual bool           DisablesSuccessChoice() const { return true; }
    virtual bool           CanRetry() const { return true; }
    virtual bool           CanBeLeft() const { return false; }  ///< by the player, in the pause: what he can't walk away from
    virtual bool           UsesMultiplayerResult() const { return false; }
    virtual MissionRecord* GetScoredRecord() const { return nullptr; }
    virtual bool           HasAutoCompletionRecord() const { return false; }
    /// The mission to lead the player to. Asking may open one.
    virtual MissionRecord*              GetAutoCompletionRecord() { return nullptr; }
    virtual std::optional<MissionTally> GetTally() const { return {}; }
    /// What is to be done now, if that is no longer what the task began with.
    virtual std::optional<int> GetWordsNow() const { return {}; }
    virtual bool               WantsSmellTrail() const;
    virtual bool               GetSmellTarget(Vec3f& position) const;
    virtual bool               BlocksEventVolume(const VolumeAgent_K& volume) const { return false; }
    virtual bool               FreezesPlayerInput() const { return false; }
    virtual bool               IsCollectMission() const { return false; }
    virtual bool               IsColonyMission() const { return false; }
    virtual bool               IsMiniGame() const { return false; }
    /// The time of the trial that it belongs to is over. True when it may be failed now; else it is asked again.
    virtual bool RequestStop() { return true; }
    // Where the page with its time stands, in shares of the screen.
    virtual float GetTimerPageX() const { return 0.75f; }
    virtual float GetTimerPageY() const { return 0.85f; }

    // Pages that explain the mission.
    int  CountTutorials() const;
    bool GetTutorial(int page, int& text, Name_K& picture) const;
    void ShowStartTutorials();

    /// Seconds; 0: no limit.
    float GetTimeAllowance() const;

protected:
    /// Where something stands in the world, and how.
    struct Posture {
        static Posture Of(const Node_K& node);

        Vec3f Position;
        Quat  Rotation;
    };

    static PlayMode GetPlayMode();
    /// Neither won nor lost, in the story or in a turn of a championship.
    bool        IsUndecided() const;
    static void SetTimersFrozen(bool frozen);  ///< of all missions

    /// In the story it goes on where he has left it, until it is won. What he has done of it is noted in the level's progress.
    bool GoesOn() const;
    bool WasDone(Name_K what) const;  ///< when he was last here

    // ---- Below the volume's node. Without a volume there is nothing. -----------------------------------------

    Node_K* GetVolumeNode() const;
    Node_K* GetFirstSon() const;
    bool    HasDefine(std::string_view key) const;
    /// With a printed line when there are more.
    int LimitCount(int count, int most, const char* what) const;
    /// The answer is `isThere`; without it a line tells what the mission lacks.
    bool Needs(bool isThere, const char* what) const;

    /// The nodes whose agents are clones of that class, depth first.
    DynArray_K<Node_K*>       FindSonAgentsOfClass(Name_K agentClass, bool recursive) const;
    DynArray_K<IT_COLLECT_G*> FindCollectables(bool recursive) const;
    /// For who begins to look for them. In the story, what he has taken before stays taken.
    static void LayOut(const DynArray_K<IT_COLLECT_G*>& items);
    int         CountSonAgentsOfClass(Name_K agentClass, bool recursive) const;
    Node_K*     FindSonAgentOfClass(Name_K agentClass, int n, bool recursive) const;
    int         CountSonsNamed(Name_K name) const;
    Node_K*     FindSonNamed(Name_K name, int n = 0) const;

    // Direct sons that are volumes of that very class.
    int            CountSonVolumesOfClass(Name_K agentClass) const;
    VolumeAgent_K* FindSonVolumeOfClass(int n, Name_K agentClass) const;
    int            IndexOfSonVolume(const Agent_K& agent, Name_K agentClass) const;  ///< -1: it is none

    static constexpr Name_K EndVolumeClass = K_NameCrc("EndMissionVolumeAgent_G");
    static constexpr Name_K StageEnd       = K_NameCrc("INTER");  ///< an end volume of this name is only on the way
    Node_K*                 GetEndNode() const;                   ///< of the first end volume
    bool                    HasEndVolume() const;                 ///< as Needs
    bool                    IsFirstEndVolume(const VolumeAgent_K& volume) const;
    bool                    IsOwnEndVolume(const VolumeAgent_K& volume) const;
    bool                    GetEndPosition(Vec3f& position) const;

    /// The records of the mission volumes among the sons, or among what FindLinkedVolumes finds: at most so many.
    MissionList FindSonMissions(int most) const;
    MissionList FindLinkedMissions(Name_K son, int most) const;
    /// What the volume of that son links, up to the first gap; null for a link that is no mission volume.
    DynArray_K<MissionVolumeAgent_G*> FindLinkedVolumes(Name_K son) const;

    void             FindMissionNode(std::string_view name);
    World_K*         GetVolumeWorld() const;
    HandleTo<Node_K> FindWorldNode(Name_K name) const;
    /// The world's clock to pick up is there only for who has won the mission before.
    void                    OfferTimerItem();
    static constexpr Name_K TimerItem = K_NameCrc("IT_TIMER");

    // ---- Sound, camera, cut-scenes ---------------------------------------------------------------------------

    /// An object of the libraries that brings the mission's sounds: at the mission node, or at the player.
    void CreateSoundAgent(std::string_view object);
    void CreateSoundAgentAtPlayer(std::string_view object);
    bool RemoveSoundAgent();
    bool PlayMissionSound(Name_K sound);
    void StopMissionSound(Name_K sound);
    bool IsMissionSoundPlaying(Name_K sound) const;

    /// From the son CAMERA_POS to the son CAMERA_TARGET; an index above 0 ends both names. False without them.
    bool SetMissionCamera(int index, float eyeDamping, float targetDamping);
    /// One of the cast of a cut-scene that plays.
    static bool ShowCutsceneObject(Name_K cutScene, Name_K object, bool show);

    HandleTo<Node_K> MissionNode;
    float            Elapsed           = -1;
    bool             Frozen            = false;  ///< its time stands still
    bool             SuccessDelayArmed = false;

private:
    friend class AfterMission;
    friend class MissionManager_G;

    /// What follows its result.
    enum class Continuation : char { None, Due, Queued };

    MissionList ListRecords(const DynArray_K<MissionVolumeAgent_G*>& volumes, int most) const;
    void        ForgetResult();
    void        PlacePlayerAtStart();
    void        StartLinkedMissions();
    void        WakeSons();
    void        CreateSoundAgentAt(std::string_view object, const Vec3f& position);

    MissionType                    Type = MissionType::None;
    HandleTo<MissionVolumeAgent_G> Volume;
    MissionRecord*                 Record = nullptr;
    Continuation                   Next   = Continuation::None;
    HandleTo<Agent_K>              SoundAgent;
    float                          SuccessDelay = -1;  ///< seconds until the success counts
    bool                           Started      = false;
    bool                           Won          = false;
    bool                           Lost         = false;
    bool                           GivenUp      = false;
    bool                           Marked       = false;  ///< doesn't outlive the level
    bool                           HasOwnView   = false;
};
