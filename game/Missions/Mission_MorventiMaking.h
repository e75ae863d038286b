#pragma once

#include "Missions/MissionList.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionTemplate_G.h"
#include "Missions/OpeningWords.h"

/// The cook's trial: win all dishes, the mini-games that the son DEFINITION_COOKING links, within one time limit. A
/// cut-scene (RTCWIN, RTCLOSE) shows what came on the table; the result counts when it has ended. A dish that spoils may have a
/// scene of its own (RTCLOSE). In the story a dish that is done stays so; and with FORGIVING, who was making one when the time was
/// over, or has given one up, goes on at once, with all of it for what is left.
class Mission_MorventiMaking : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::MorventiMaking;

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Start() override;
    void Update(float dt, bool paused) override;
    void Abandon() override;
    bool HasPart(const MissionRecord* mission) const override { return Dishes.Contains(mission); }
    bool RemoveOnPlayLevel(const MissionRecord* cause) override { return !HasPart(cause); }
    bool CanBeLeft() const override { return IsUndecided() && !IsDecided() && !TimeOver; }

    void OnLevelStarted() override;
    void OnPlayerAdded(Creatures_G& player) override;
    void OnCutsceneStarted(Name_K cutScene) override;
    void OnCutsceneEnded(Name_K cutScene) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnOtherMissionWon(MissionTemplate_G& mission) override;

    bool           HidesLoadingScreen() const override { return true; }
    bool           HandlesLevelFade() const override;
    bool           FreezesPlayerInput() const override { return TimeOver && !IsLost(); }
    bool           HasAutoCompletionRecord() const override { return true; }
    MissionRecord* GetAutoCompletionRecord() override { return Dishes.FindOpenNotWon(); }

    /// Nothing for a trial without a limit.
    void AddTime(float seconds);

    void OnDishLost();

    bool HasDishOfType(MissionType type) const;
    bool IsDishOfTypeWon(MissionType type) const;
    /// As it is to be seen now: to be made, or done. Null for a type that is no dish.
    Handle_K GetDishIcon(MissionType type) const;
    /// Nothing is left to cook, for better or worse.
    bool IsDecided() const { return AllWon || Failed || WonPath; }

private:
    static constexpr int MaxDishes = 8;
    enum class Result { None, Success, Failure };

    void ShowVolume();
    void ReadDishes();
    void CloseDishes();
    bool AllDishesWon();
    bool IsTimeUp() const { return TimeAllowance > 0 && Elapsed >= TimeAllowance; }

    void WinOnceDishesHaveEnded();
    void WaitForCook(const CreaturesMove_G& cook);
    void EndForLackOfTime();
    bool HasLastTurn() const;  ///< of a dish
    bool StopDishes();
    void ShowTimeUsed() const;
    void TellTimeGained();
    void ShowTimeLeft();
    void PlayClosingScene(Result result);
    void ApplyResult();

    OpeningWords Words;
    MissionList  Dishes;
    std::string  WinScene, LoseScene;
    SceneWatch   Watch;
    float        TimeAllowance       = 0;  ///< seconds; 0: no limit
    float        TimeGained          = 0;  ///< seconds of it that he hasn't been told of
    Result       Pending             = Result::None;
    bool         StartedOnce         = false;  ///< it is being started again in a level that a dish led to
    bool         AllWon              = false;
    bool         WonPath             = false;  ///< all dishes are won, and the last one has ended
    bool         TimeOver            = false;
    bool         CookGivesUp         = false;  ///< his closing animation runs
    bool         Failed              = false;
    bool         ClosingSceneStarted = false;
};
