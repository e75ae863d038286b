#pragma once

#include "Base/DynArray_K.h"
#include "Base/Name_K.h"

#include <optional>
#include <string>

struct MissionRecord;
class Node_K;

/// A cut-scene of the level, and the node that it is played at. An empty name: none.
struct CutSceneCue {
    bool IsSet() const { return !Name.empty(); }

    std::string Name;
    std::string Father;
};

/// Where the game goes on. An empty level: nowhere else.
struct MissionDestination {
    std::string Level;
    std::string Character;
    std::string StartPoint;  ///< "_NAME": ends the name of a plot
};

/// What the define text of a mission volume says. Text ids below 0 and empty names mean "none".
struct MissionSettings {
    /// Flags that are set already stay so. What names nothing is printed and left out.
    void Read(const Node_K& node);
    bool IsPrevented() const;

    // ---- Who may start it, and when
    static constexpr int          MaxPreventers = 16;
    DynArray_K<MissionRecord*, 4> Preventers;  ///< it doesn't start while one of these runs
    int                           PreventedText   = -1;
    MissionRecord*                OnlyWhile       = nullptr;  ///< that mission must run
    MissionRecord*                OnlyAfter       = nullptr;  ///< that mission must be won
    MissionRecord*                WonOnlyWith     = nullptr;  ///< until that one is won, each reading takes this one's win away
    MissionRecord*                Origin          = nullptr;  ///< the record to use in place of its own
    bool                          IsOriginUnknown = false;
    std::optional<int>            OnlyAtPlayCount;
    std::optional<int>            QuestionText;  ///< the player is asked first
    bool                          AutoStart           = false;
    bool                          AutoStartIfNotWon   = false;
    bool                          AutoStartForReplay  = false;
    bool                          StartEvenIfWon      = false;
    bool                          StartEvenIfBlocked  = false;
    bool                          StartsOnJumpPoint   = false;
    bool                          OnlyGameNotFinished = false;
    bool                          OnlyInStoryMode     = false;
    bool                          NotInReplayMode     = false;

    // ---- Its start
    std::string StartMovie;
    CutSceneCue BeforeStartScene;
    CutSceneCue StartScene;
    std::string ChangeLevel;
    std::string ChangeCharacter;
    int         TextAfterStart = -1;
    bool        CountsPlays    = true;
    bool        FreezesPlayer  = false;

    // ---- While it runs
    int    ObjectiveText    = -1;
    Name_K ObjectivePicture = 0;
    int    AsideText        = -1;  ///< what it asks for, when it is nobody's next task
    bool   IsSmellTarget    = false;

    // ---- Its result
    std::string MovieBeforeClose;
    CutSceneCue SceneBeforeClose;
    bool        DontAskForSave       = false;
    bool        AskForSave           = false;
    bool        AskForSaveAfter      = false;  ///< the result menu comes after the continuation
    bool        FailureAfterContinue = false;
    bool        KillsEnemiesIfWon    = false;

    // ---- Its continuation
    std::string        MovieAfterClose;
    CutSceneCue        SceneAfterClose;
    std::string        MovieAfterScene;
    std::string        MovieBetweenLevels;
    std::string        MovieOfNextLevel;
    MissionDestination Next, NextIfWon, NextIfLost;
    MissionRecord*     Follower         = nullptr;  ///< is started afterwards
    MissionRecord*     PlaysAddedTo     = nullptr;  ///< a win adds to that record's play count
    int                PlaysAdded       = 0;        ///< how many plays a win adds there
    bool               ReplayEndsInMenu = false;
};
