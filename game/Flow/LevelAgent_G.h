#pragma once

#include "Agents/Agent_K.h"
#include "Base/Maths_K.h"
#include "Vocabulary/Messages.h"

#include <array>
#include <string>
#include <vector>

class LevelData_G;
class LevelManipulator_G;

/// The one agent that outlives levels. It carries what has to cross from one to the next, plays the next one when
/// a message asks for it, and knows when the game must wait.
class LevelAgent_G : public AgentClassOf<LevelAgent_G, Agent_K> {
public:
    void Init() override;
    void Reset() override;
    bool MarkUsed() override;

    /// True while nothing should happen to the player: no level or a very young one, a pause, a movie, a fade, a cut-scene.
    bool IsGameplayBlocked() const;
    bool IsHeldByHud() const;  ///< by a fade, a scene's bands or the signal of a start

    HandleTo<LevelManipulator_G> Manipulator;

    // ---- The level that is played ------------------------------------------------------------------------

    void OnLevelStart();
    void OnPlayerRegistered(Agent_K& player);
    /// A cut-scene that was watched leaves no black screen, unless somebody else brings the picture back.
    void AfterCutScene() const;

    Vec3f StartPosition;  ///< of the first player
    Quat  StartRotation;
    float LevelTime = 0;  ///< seconds since it started

    // ---- The next one --------------------------------------------------------------------------------------

    void PlayLevelByIndex(int levelIndex);
    void BackToMenu();
    /// What the message to change the level will play.
    void SetNextLevel(int levelIndex, std::string_view cutScene = {});
    /// To be played when the next level starts.
    void SetStartCutScene(std::string_view name, std::string_view fatherDummy = {});
    void RunMenuExitLines();
    void QueueAtLevelStart(std::string_view line);

    std::string                Movie;          ///< shown when the next level starts
    std::string                Character;      ///< who goes through a level's exit
    std::array<std::string, 4> MenuExitLines;  ///< queued when a menu closes

    bool PlacePlayer = false;  ///< the next player, where the game was saved

    /// Chosen from the list of levels, until another one is played: he is there for its own sake, and ways out ask him first.
    HandleTo<LevelData_G> ChosenLevel;

    // ---- Values that missions fill in and texts show, as in "{apples} to go" ----------------------------------

    void               SetTextValue(Name_K key, std::string_view text);
    const std::string* FindTextValue(Name_K key) const;
    void               RemoveTextValue(Name_K key);
    /// A key that isn't known ends the expansion. True when something was replaced.
    bool        ExpandText(std::string_view source, std::string& destination) const;
    std::string ExpandText(std::string_view source) const;

    void PlayLevelBehavior();
    void ChangeLevelBehavior();
    void BackToMenuBehavior() { BackToMenu(); }

    static constexpr BehaviorList OwnBehaviors{
        &K_OnMessage<MsgPlayLevel, &LevelAgent_G::PlayLevelBehavior>,
        &K_OnMessage<MsgChangeLevel, &LevelAgent_G::ChangeLevelBehavior>,
        &K_OnMessage<MsgBackToMenu, &LevelAgent_G::BackToMenuBehavior>,
    };

private:
    void PlaceAtSavedPosition(Agent_K& player) const;

    std::array<std::string, 4> LevelStartLines;  ///< queued when the next level starts

    int         NextLevelIndex = 0;
    std::string NextCutScene;
    std::string StartCutScene;
    std::string StartCutSceneDummy;

    struct TextValue {
        Name_K      Key;
        std::string Text;
    };
    std::vector<TextValue> TextValues;
};
