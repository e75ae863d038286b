#pragma once

#include "Base/FlagSet.h"
#include "Base/Name_K.h"
#include "Vocabulary/MissionType.h"

#include <array>
#include <string>
#include <string_view>

/// True while missions are played outside the story: from the shop, in a championship, by several players.
bool IsReplayMode();

/// Whether a mission is open, won and started, once for the story and once for playing it again.
/// The play mode chooses the half; `forced` takes the story's whatever the mode.
struct MissionStatus {
    void SetOpen(bool open) { GetHalf(false).Open = open; }
    void SetWon(bool won, bool forced = false) { GetHalf(forced).Won = won; }
    void SetStarted(bool started, bool forced = false) { GetHalf(forced).Started = started; }
    bool IsOpen(bool forced = false) const { return GetHalf(forced).Open; }
    bool IsWon(bool forced = false) const { return GetHalf(forced).Won; }
    bool IsStarted(bool forced = false) const { return GetHalf(forced).Started; }

    struct Half {
        bool Open    = false;
        bool Won     = false;
        bool Started = false;
    };
    Half    Story;
    Half    Replay;
    uint8_t DefaultStatus = 0;  ///< the story's open flag at "SetDefaultMissionValues"; saved

private:
    Half&       GetHalf(bool forced) { return forced || !IsReplayMode() ? Story : Replay; }
    const Half& GetHalf(bool forced) const { return forced || !IsReplayMode() ? Story : Replay; }
};

enum class GamePlatform : uint32_t { Pc = 1, Mac = 2, Ps2 = 4, Gc = 8, Wii = 16, All = 31 };

/// One row of a mission's table of honour.
struct MissionResult {
    static constexpr int   NoScore = -1;
    static constexpr float NoTime  = -1;

    int         Score = NoScore;
    float       Time  = NoTime;  ///< seconds
    std::string Name;
};

/// One mission of a level, and what the player has made of it.
/// A record stays where it is until the program ends: anybody may keep its address.
struct MissionRecord : MissionStatus {
    /// As for a new game. The open flags and the replay half stay.
    void ResetResults();
    void IncPlayCount() { ++PlayCount; }
    bool IsOnPC() const { return Platforms.Has(GamePlatform::Pc); }

    /// Enters the current score and time under the profile's name: by score where the run has one, else by time.
    void RecordResult();
    /// The row that the time takes, or -1. A tie goes below the older result.
    int InsertBestTime(float time, std::string_view name);

    std::string GetName() const;  ///< "YARD GOTO_1"

    /// The number that stands for the record in console lines and menus. 0 is none.
    int                   GetReference() const { return Reference; }
    static int            GetReference(const MissionRecord* record) { return record ? record->Reference : 0; }
    static MissionRecord* FromReference(int reference);  ///< null for a number that names nothing
    static constexpr int  ReferencesPerLevel = 1024;

    MissionType Type      = MissionType::None;
    int         Index     = -1;  ///< within its type, from 0: MISSION_GOTO1 has 0
    int         Reference = 0;

    int PlayCount    = 0;
    int LevelSuccess = 0;  ///< how often the menu of a completed level was shown for it

    // From its "AddMISSION" line.
    int                   LinkedLevel     = -1;  ///< index in the level list
    int                   FirstParameter  = -1;  ///< its price in the shop
    int                   SecondParameter = 0;   ///< the text that is its title; 0: it is called after its type
    FlagSet<GamePlatform> Platforms       = GamePlatform::All;

    int                          CurrentScore = MissionResult::NoScore;  ///< of the run that goes on, or the last one
    float                        CurrentTime  = MissionResult::NoTime;
    std::string                  CurrentTally;  ///< "6/8": of sheep that counted themselves
    std::array<MissionResult, 3> Best;          ///< the best first

    // Of a hunt through the whole level: how much of it was found when he was last there. Saved.
    uint8_t Found = 0, Hidden = 0;
};

/// What a name like MISSION_GOTO3 says.
struct MissionName {
    MissionType Type  = MissionType::None;
    int         Index = 0;

    explicit    operator bool() const { return Type != MissionType::None; }
    friend bool operator==(MissionName, MissionName) = default;
};
MissionName ParseMissionName(Name_K name);

int         GetHundredths(float seconds);           ///< of a second, as many as are shown
std::string FormatBestTime(float seconds);          ///< "01:15.25"; "???" for none
std::string FormatBestName(std::string_view name);  ///< "___" for none
std::string FormatBestScore(int score);             ///< "???" for none
