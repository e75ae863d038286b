#pragma once

#include "Agents/ABC_ScriptManager.h"
#include "Base/Maths_K.h"
#include "Flow/DebugFlags.h"
#include "Kernel/Globals_K.h"
#include "Progress/PlayerLife.h"
#include "Progress/ThingMarks.h"

#include <memory>
#include <span>
#include <vector>

class ActionHelper_G;
class Agent_K;
class CharsData_G;
class CreaturesMgr_G;
class DialogGroup_G;
class DorvauxMove;
class EnemyGenerator_G;
class FootPrints_G;
class GameLights;
class GameLogicAgent_G;
class GameMgr_G;
class GameParticleMgr_G;
class Game_SoundMgr;
class GlobalInGameDatas_G;
class IT_Condition;
class InGameFX_G;
class IsToBePlayed;
class ItemMgr_G;
class LevelAdvancement_G;
class LevelAgent_G;
class LevelData_G;
class LevelManipulator_G;
class LiquidFlow_G;
class LoadingDraw_C;
class LogicAgent_G;
class LogicLevel_G;
class MemoryCardManager_C;
class MissionManager_G;
class MusicManager_G;
class PaddleChecker_G;
class PermanentDraw;
class PersoLight_G;
class PhysicWorld_G;
class Player_G;
class PointJump_G;
class ProGroundMgr_G;
class Ropes_G;
class Skel_K;
class Smell_G;
class TextGameDraw_G;
class UnLock_G;
class VibrationManager_C;
class WanderingPath_G;
class World_K;
enum class Ability : uint32_t;
enum class HudSound : int;
enum class Vibration : int;
struct ChampionshipDef;
struct CutSceneEntry;
struct GameDefinitions;
struct MissionRecord;
struct MultiGameDef;

/// The game's side of the engine, and the one place where the game finds all that it has only once:
///
///     ScriptMgr().MissionMgr->WinMission(record);
///
/// It knows the levels, starts them through queued console lines, and binds the managers to each new game.
class ScriptManager_G : public ABC_ScriptManager {
public:
    ScriptManager_G();
    ~ScriptManager_G() override;

    // ---- What the engine calls -------------------------------------------------------------------------

    void Init() override;
    void ReleaseEngineClassTables() override;
    void MarkUsed() override;
    void ReadSymbols() override {}
    void Update(float dt) override;
    bool Minimize() override { return true; }

    void OnGameCreated(Game_K& game) override;
    void OnGameReady(Game_K& game) override;
    void OnGameShown(Game_K& game) override;
    void OnGameReset(Game_K& game) override;
    void OnGameRemoving(Game_K& game) override;
    void OnAnimMessage(const CollectedMessage& message) override;
    void OnSubLevelNodeLinked(Game_K& game, Node_K& itemRoot) override;
    void OnSubLevelNodeUnlinked(Game_K& game, Node_K& itemRoot) override;
    void OnWorldMessage97(HandleTo<World_K> world);

    // ---- Managers of the whole run -----------------------------------------------------------------------

    const std::unique_ptr<GameMgr_G>       GameMgr;  ///< options, profile, shop, save image
    const std::unique_ptr<UnLock_G>        Unlocks;
    const std::unique_ptr<GameDefinitions> Definitions;
    const std::unique_ptr<GameLights>      Lights;

    HandleTo<LevelAgent_G>        LevelAgent;
    HandleTo<MissionManager_G>    MissionMgr;
    HandleTo<MemoryCardManager_C> SaveSlots;
    HandleTo<PaddleChecker_G>     PadChecker;
    HandleTo<VibrationManager_C>  VibrationMgr;
    HandleTo<MusicManager_G>      MusicMgr;
    HandleTo<LoadingDraw_C>       LoadingScreen;
    HandleTo<PermanentDraw>       Overlay;
    HandleTo<GlobalInGameDatas_G> Hud;

    // Bound anew to each game.
    HandleTo<TextGameDraw_G>  SceneTexts;
    HandleTo<ActionHelper_G>  ActionHints;
    HandleTo<FootPrints_G>    FootPrints;
    HandleTo<Ropes_G>         Ropes;
    HandleTo<Smell_G>         Smells;
    HandleTo<LiquidFlow_G>    Liquids;
    HandleTo<IT_Condition>    Conditions;
    HandleTo<WanderingPath_G> WanderingPaths;
    HandleTo<PointJump_G>     JumpPoints;
    HandleTo<InGameFX_G>      Effects;
    HandleTo<PersoLight_G>    CharacterLights;

    std::unique_ptr<IsToBePlayed> GameToBePlayed;  ///< the championship or game for several that goes on
    std::vector<std::byte>        PackedMenuScript;

    // ---- Managers that come and go with each game ----------------------------------------------------------

    HandleTo<PhysicWorld_G>     PhysicWorld;
    HandleTo<Game_SoundMgr>     LevelSounds;
    HandleTo<ProGroundMgr_G>    GroundCover;
    HandleTo<GameParticleMgr_G> Particles;
    HandleTo<ItemMgr_G>         Items;
    HandleTo<CreaturesMgr_G>    Creatures;
    HandleTo<EnemyGenerator_G>  Enemies;

    // ---- Who is there. Null for who isn't. -------------------------------------------------------------------

    Player_G* GetPlayer(int player = 0) const;
    int       GetNbPlayers() const;  ///< places in the first game
    Game_K*   GetFirstGame() const;

    GameLogicAgent_G* GetGameLogicAgent() const;  ///< of the level that is played
    LogicAgent_G*     FindLogicAgentOfGame(HandleTo<Game_K> game) const;
    GameLogicAgent_G* FindGameLogicAgentOfGame(HandleTo<Game_K> game) const;
    void              RegisterLogicAgent(LogicAgent_G& agent, Game_K& game);

    LevelManipulator_G* GetLevelManipulator() const;
    DorvauxMove*        GetDorvauxMove() const;
    Agent_K*            GetObjectByIndex(int index) const;  ///< among the agents of all games
    /// The node of the first ally of that class, else a node of that name in the allies' world.
    Node_K* FindFriendNode(Name_K name) const;
    int     FindBoneIndex(Name_K name, const Skel_K& skeleton) const;  ///< -1: none

    /// Short for the level agent's.
    bool IsGameplayBlocked() const;

    // ---- Levels and characters ---------------------------------------------------------------------------------

    /// The one way to start a level. It loads over the next frames. Without characters the first one plays alone.
    void PlayLevel(std::string_view levelName, std::span<const int> characters = {}, std::string_view startBase = {},
                   std::string_view cutScene = {});
    /// Another character for the first player of the running level.
    void ReplacePlayer(std::string_view character, std::string_view startBase = {});
    void RemoveAllGames();

    void QueueWorldLoad(const LevelData_G& level, std::span<const int> characters);
    void QueueCharacterLoad(int character, bool unloadOthers, bool force);
    void QueueUnloadCharacter(int character);
    void QueueUnloadCharacters();
    void RemoveMaterialLibrary(Name_K key, bool atOnce);  ///< from every level that has it loaded

    // For the makers of the data.
    bool LoadLevelCutScenes(std::string_view levelName);
    void MakeAllLevelsBigFile(bool charactersOnly, bool skipCharacters, int firstLevel);
    void PrintLevelStats() const;

    LevelData_G&  AddLevelData();
    LogicLevel_G& AddLogicLevel();
    CharsData_G&  AddCharacter();

    LevelData_G*        GetLevel(int index) const;
    LevelData_G*        FindLevelByName(std::string_view name) const;  ///< that of its world, or its code; a miss is printed
    LevelData_G*        FindLevelQuietly(std::string_view name) const;
    int                 FindLevelIndex(const LevelData_G* level) const;  ///< -1: none
    LevelData_G*        GetFrontEndLevel(int n) const;
    LevelAdvancement_G* GetCurrentLevelData() const;  ///< the progress in the current level
    bool                IsLevelSWOpen() const;
    /// An empty level name is the current level's.
    const CutSceneEntry* GetCutSceneEntry(std::string_view levelName, std::string_view cutScene) const;

    int                FindCharacterIndex(std::string_view name) const;  ///< -1, and a printed line, for an unknown one
    int                FindCharacterIndexById(Name_K name) const;        ///< -1: none
    const std::string& GetCharacterName(int character) const;            ///< empty: none
    bool               IsCharacterLoaded(std::string_view name) const;

    std::vector<HandleTo<LevelData_G>>  Levels;  ///< the first is the front end
    std::vector<HandleTo<CharsData_G>>  Characters;
    std::vector<HandleTo<LogicLevel_G>> Story;
    HandleTo<LevelData_G>               CurrentLevel;
    std::string                         NextLevelMovie;       ///< shown before the next level loads
    bool                                IsFirstStart = true;  ///< until the program's first level or front end

    // ---- Story and progress ------------------------------------------------------------------------------------

    /// The record of a mission such as "MISSION_GOTO1"; null when there is none. An empty level name is the current level's.
    MissionRecord* IsMissionConditionMet(std::string_view levelName, std::string_view mission) const;
    LevelData_G*   FindLevelOfMission(const MissionRecord* mission) const;
    int            FindLevelIndexOfMission(const MissionRecord* mission) const;

    LogicLevel_G* GetStoryLevel(int index) const;
    LogicLevel_G* GetNextStoryLevel(const LogicLevel_G* chapter) const;
    LogicLevel_G* GetPreviousStoryLevel(const LogicLevel_G* chapter) const;
    LogicLevel_G* FindStoryLevelByName(std::string_view name) const;
    int           FindStoryIndex(const LogicLevel_G* chapter) const;
    LogicLevel_G* GetLastCompletedLevel() const;
    LogicLevel_G* GetStoryLevelOfCurrentLevel() const;
    LogicLevel_G* GetStoryLevelOfLevel(const LevelData_G* level) const;
    LogicLevel_G* GetStoryLevelOfMission(const MissionRecord* mission) const;

    float GetGameProgress() const;              ///< share of the story's missions that are won
    float GetRecordedMissionsProgress() const;  ///< share of the missions with a table of honour that are won

    const MultiGameDef*    FindMultiGame(Name_K id) const;
    const ChampionshipDef* FindChampionship(Name_K id) const;

    /// Unlocks what is due, and lets volumes and pages show it. A silent check announces nothing.
    void UpdateUnlocks(bool silent = true);
    void OpenEverything();
    void ResetProgress();  ///< for a new game
    void InitCollectFlags();
    /// Takes from the level what was collected, broken and defeated in it.
    void RestoreLevelObjects();
    void ResetLevelObjects();

    PlayerLife             Life;
    FlagSet<Ability>       Abilities;
    std::vector<ClassMark> CollectableMarks;  ///< one for each clone of IT_COLLECT_G
    std::vector<ClassMark> CarriableMarks;    ///< one for each clone of IT_Carrying
    std::vector<int>       TextsTold;         ///< signs, and what has cost a heart: one entry for each time

    // ---- Pads, HUD and talk ---------------------------------------------------------------------------------------

    bool Vibrate(HandleTo<Agent_K> player, Vibration pattern, int priority);
    void StopVibrations();
    void DisableVibrations();
    void EnableVibrations();
    bool AreVibrationsEnabled() const;

    void PlayHudSound(HudSound sound);
    void PlayHudSoundOnce(HudSound sound);  ///< unless it plays already
    void StopHudSound(HudSound sound);
    int  UpdateInterfacesToBeDrawn();  ///< answers the number of players

    DialogGroup_G& AddDialogGroup(Name_K key, float chance, float talkTime, bool forced, float repeatDelay, float talkDelay);
    void           AddDialogGroupLine(int group, int textId);

    std::vector<HandleTo<DialogGroup_G>> DialogGroups;

    // ---- Nodes that hang elsewhere for a while ----------------------------------------------------------------------

    /// It stays where it is in the world. False when it can't be moved now, or hangs there already.
    bool ReparentNode(Node_K& node, Node_K& newFather, bool updateNow);
    void RestoreReparentedNodes();

    // ---- Shared by many ---------------------------------------------------------------------------------------------

    bool IsCutSceneRunning = false;  ///< a scripted one
    /// The name of the node that the next cut-scene is attached to; empty for none.
    std::string RtcFatherDummy;

    /// Keeps groups of platforms in step. The first of them gives the period.
    void  AdvancePlatformClock(float dt);
    float PlatformClock  = 0;
    float PlatformPeriod = -1;

    /// The slot of the last cut-scene that was loaded ahead; 0: none.
    int PreloadSlot = 0;

    void       MovePlayerTo(const Vec3f& position);
    DebugFlags Debug;

private:
    void CreateManagers();
    bool PostponeWhileLoading(const LevelData_G& level, std::span<const int> characters, std::string_view startBase,
                              std::string_view cutScene);
    void LeaveLevel();
    void QueueCharacters(const LevelData_G& level, std::span<const int> characters);
    void QueueWorldBuild(const LevelData_G& level);
    void ShowLoadingScreen(const LevelData_G& level);
    bool WasShown(const Game_K& game) const;
    void StartSceneManagers(Game_K& game);
    void ClearSceneManagers();
    void ForgetSceneChanges();

    struct MovedNode {
        HandleTo<Node_K> Node;
        HandleTo<Node_K> FormerFather;
    };

    std::vector<HandleTo<LogicAgent_G>> LogicAgents;
    std::vector<HandleTo<Game_K>>       ShownGames;  ///< the managers are bound to them already
    std::vector<MovedNode>              MovedNodes;
    std::string                         ActivationLine;  ///< ends the last level's load
};

inline ScriptManager_G& ScriptMgr()
{
    return static_cast<ScriptManager_G&>(*gData.ScriptMgr);
}

/// True for the first thing of its class that the player meets, and never again.
bool IsNewToPlayer(Name_K classId, std::span<ClassMark> marks);
/// Opens a text box for that one.
void ShowTextInfoOnce(Name_K classId, int textId, std::span<ClassMark> marks);

/// True for as many times as a text is to be told, and never again.
bool IsNewToPlayer(int textId, int times = 1);

/// Words that nobody may take as a name.
bool IsForbiddenName(std::string_view name);
