#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/Manipulator_K.h"
#include "Missions/AfterMission.h"
#include "Missions/MissionTemplate_G.h"
#include "Progress/PlayerLife.h"

#include <memory>
#include <vector>

/// Owns the running missions, starts and runs them, and tells them what happens in the game. Most of what surrounds a mission
/// goes through queued console lines, which wait for fades, menus and cut-scenes; a record travels in them as its reference.
///
/// Missions may be pushed and removed while they are being told something: a removed one lives until the next frame.
class MissionManager_G : public Manipulator_K {
public:
    ~MissionManager_G() override;

    /// The script manager's. It is there from the start of the game's scripts to their end.
    static MissionManager_G& Get();

    void Init() override;
    void Reset() override;
    void Update(float dt) override;

    PlayMode GetPlayMode() const { return Mode; }
    /// What a game outside the story gives the hero, and which levels it opens, ends with it.
    void SetPlayMode(PlayMode mode);
    bool IsReplayMode() const { return Mode != PlayMode::Story; }
    /// From now on missions are played in that mode, and this one as if for the first time.
    void BeginReplay(PlayMode mode, MissionRecord& mission);
    /// In a cup, for the next player's hero. False when the game isn't in this level: it is to be loaded.
    bool BeginNextTurn(MissionRecord& record, const std::string& hero);
    /// He has chosen the level from the list though the story has nothing left to do there: he is after what it still hides.
    bool IsBackToSearch() const;
    /// With its movies, cut-scenes and menus.
    bool IsToldAsStory() const { return Mode == PlayMode::Story || Mode == PlayMode::Replay; }

    bool TimersFrozen = false;  ///< no mission counts its time

    AfterMission After;  ///< what follows a result

    // ---- How missions begin and end --------------------------------------------------------------------------

    /// Null for what is no type.
    static std::unique_ptr<MissionTemplate_G> CreateMission(MissionType type);
    MissionTemplate_G*                        AddMission(MissionType type);  ///< makes one, and lists it unstarted
    void                                      CreateStartMissions();

    /// A volume launches its mission.
    void PushMission(MissionVolumeAgent_G& volume);
    /// The queued start has come.
    void StartMissionCommand(const MissionRecord* record, bool restart);
    /// Without a record: the top mission. False when there is none.
    bool WinMission(const MissionRecord* record);
    void LoseTopMission();
    void OnMissionSuccess(MissionTemplate_G& mission);
    void FailMission(MissionTemplate_G* mission, bool ask);
    /// A championship goes on with the next player.
    static void EndLostTurn(const MissionRecord* record);
    void        ContinueAfterMission(MissionRecord* record) { After.Continue(record); }

    // The mission that a result dialog is about.
    void SetResultRecord(MissionRecord* record) { ResultRecord = record; }
    bool WasResultShown(const MissionRecord* record) const { return record == ResultRecord; }
    void RestartResultMission();

    /// Quiet: without Abandon, and its record stays started.
    bool RemoveMission(MissionTemplate_G& mission, bool quiet);
    void RemoveAllMissions(bool recreate, bool quiet);

    /// False when the level has no such cut-scene.
    bool PlayPreloadedRtc(const CutSceneCue& scene, bool strips = false, const std::string& before = {});

    // ---- Levels ----------------------------------------------------------------------------------------------

    void OnPlayLevel();  ///< before the old one goes
    // When the new one starts, in this order.
    void OnLevelStarted();
    void FinishLevelFade();
    void SetLevelChangeRecord(MissionRecord* record) { LevelChangeRecord = record; }  ///< of the mission that leads to the coming level

    // ---- Who runs? -------------------------------------------------------------------------------------------

    int                GetMissionCount() const { return Missions.GetCount(); }
    MissionTemplate_G& GetMission(int index) const { return *Missions[index]; }
    int                FindMissionIndex(const MissionRecord* record) const;  ///< -1: none
    int                IndexOfMission(const MissionTemplate_G* mission) const;
    MissionTemplate_G* FindMission(const MissionRecord* record) const;
    /// The first started mission of the type, or null.
    MissionTemplate_G* FindRunning(MissionType type) const;
    bool               IsMissionTypeRunning(MissionType type) const { return FindRunning(type) != nullptr; }
    /// By its class: FindRunning<Mission_Chase>().
    template <class Mission>
    Mission* FindRunning() const
    {
        return static_cast<Mission*>(FindRunning(Mission::OwnType));
    }
    bool IsVolumeMissionStarted(const MissionVolumeAgent_G* volume) const;
    bool IsPartOfRunningMission(const MissionRecord* record) const;
    /// It is started, and not over: a hunt stays when it is won, but is played no more.
    bool IsBeingPlayed(const MissionRecord& record) const;
    /// Of the highest priority, the latest; never the global one.
    MissionTemplate_G* GetTopMission() const;
    template <class Test>
    MissionTemplate_G* FindFirst(Test&& test) const
    {
        const auto found = std::ranges::find_if(Missions, [&](const auto& mission) { return test(*mission); });
        return found == Missions.end() ? nullptr : found->get();
    }
    MissionTemplate_G* FindObjectiveTextMission() const;
    MissionTemplate_G* FindCountedMission() const;  ///< the first started one that has a tally: a game before a task
    MissionRecord*     GetScoredMissionRecord() const;
    MissionRecord*     GetAutoCompletionRecord();
    bool               GetChangeLevel(MissionDestination& destination) const;
    void               PrintMissions() const;

    // True when one of them says so.
    bool AnyHandlesLevelFade() const;
    bool HasAutoCompletionRecord() const;
    bool FreezesPlayerInput() const;
    bool AwaitsSignal() const { return AwaitsCountIn && BeginsWithSignal(); }  ///< nobody leaves the line before he is counted in
    bool BlocksEventVolume(const VolumeAgent_K& volume) const;
    bool AskRespawnAtCheckpoint(Creatures_G& creature);
    bool HidesLoadingScreen();  ///< also once after the game was won

    // ---- What happens in the game: see MissionTemplate_G -----------------------------------------------------

    void NotifyGameLogicStarted();
    void NotifyMenuLogicStarted();
    void NotifyPlayerAdded(Creatures_G& player);
    void NotifyCutsceneStarted(Name_K cutScene);
    void NotifyCutsceneEnded(Name_K cutScene);
    // These three also write into the level's progress.
    void NotifyEnemyKilled(DummyGen& spawnPoint);
    void NotifyItemCollected(IT_COLLECT_G& item, Creatures_G* collector);
    void NotifyObjectBroken(IT_Break& object);
    bool QueryBreakable(IT_Break& object);
    void NotifyVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent);
    void NotifyVolumeEnteredByEnemy(VolumeAgent_K& volume, HandleTo<Agent_K> agent);
    void NotifyVolumeEnteredByObject(VolumeAgent_K& volume, HandleTo<Agent_K> agent);
    void NotifyVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent);
    void NotifyObjectSettled(Agent_K& object);
    void NotifyObjectDropped(Agent_K& object, CreaturesMove_G& mover);
    void NotifyCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint);
    void NotifyReturnedToCheckpoint(Creatures_G& creature);
    void NotifyCreatureEvent(Creatures_G& creature);
    void NotifyMissionWon(MissionTemplate_G& mission);
    void NotifyPlayerRespawn();
    void NotifyPlayerHurt(Creatures_G& creature);
    /// Each mission may end or begin again.
    void OnPlayerDeath(Creatures_G& creature);

    void CountEnemyKill(int generator);
    /// A number that no mission volume had before.
    int NewVolumeReference();

private:
    template <class Action>
    void ForEach(Action&& action);
    template <class Action>
    void ForEachLastFirst(Action&& action);

    MissionTemplate_G* FindMissionOfVolume(const MissionVolumeAgent_G* volume) const;
    MissionTemplate_G* FindHighest(bool withGlobal) const;

    void StartMission(MissionTemplate_G& mission, MissionVolumeAgent_G& volume, bool relaunched);
    bool CanStart(const MissionTemplate_G& mission, const MissionSettings& settings) const;
    void CountPlay(MissionTemplate_G& mission, bool relaunched);
    void QueueFirstStart(MissionTemplate_G& mission, const MissionSettings& settings);
    void QueueIntroduction(MissionTemplate_G& mission);
    bool ChangeLevelForMission(MissionTemplate_G& mission, const MissionSettings& settings);
    bool ChangeCharacterForMission(MissionTemplate_G& mission, const MissionSettings& settings);

    void CountIn();
    bool BeginsWithSignal() const;

    DynArray_K<std::unique_ptr<MissionTemplate_G>, 8> Missions;  ///< in the order of their creation
    DynArray_K<std::unique_ptr<MissionTemplate_G>, 8> Removed;

    PlayMode Mode = PlayMode::Story;
    struct {
        PlayerLife        Life;
        std::vector<bool> OpenLevels;
    } Story;  ///< as it was left for another game

    bool AwaitsCountIn = false;  ///< a game has begun, and its players haven't seen the picture yet

    MissionRecord* LevelChangeRecord = nullptr;
    MissionRecord* ResultRecord      = nullptr;

    int LastVolumeReference = 0;
};
