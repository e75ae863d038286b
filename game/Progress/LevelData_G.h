#pragma once

#include "Kernel/BaseObject_K.h"
#include "Vocabulary/MissionType.h"

#include <string>
#include <vector>

class LevelAdvancement_G;
class RtcAgent_K;
struct MissionRecord;

enum class CutSceneMode : int {
    InGame                = 1,  ///< the player watches, between black bands
    ActivePlayer          = 2,  ///< he plays on
    ActivePlayerRtcCamera = 3,  ///< he plays on, seen through the cut-scene's camera
};

/// An "AddRTC" line.
struct CutSceneEntry {
    bool LetsPlayerAct() const { return Mode != CutSceneMode::InGame; }

    CutSceneMode Mode     = CutSceneMode::InGame;
    bool         IsShared = false;  ///< declared for all levels
    std::string  Name;
    bool         ChecksHandlesAsynch = false;
};

/// An "AddMaterialLib" line: pictures that a level needs for a while, such as that of its loading screen.
struct MaterialLibEntry {
    Handle_K FindMaterialObj() const;  ///< null while it isn't loaded
    void     Load() const;             ///< by queued lines
    /// The lines run at once, or are queued.
    void Remove(bool atOnce) const;

    Name_K      Key    = 0;
    int         Number = -1;
    std::string Name;
    std::string Path;
};

/// One level as the start-up scripts declare it.
class LevelData_G : public BaseObject_K {
public:
    void Init() override;
    bool MarkUsed() override;

    /// Once: its place in the level list, by which its records are numbered. The first level is the front end.
    void SetIndex(int index);
    int  GetIndex() const { return Index; }
    bool IsFrontEnd() const { return Index == 0; }

    std::string Code;       ///< what "PlayLevel" takes; capitals
    std::string WorldName;  ///< of its bigfile
    int         Number        = 0;
    bool        BuildsBigFile = false;

    // What a level change into this level shows.
    std::string EntryCutScene;
    std::string SecondCutScene;
    std::string Movie;  ///< when there is no cut-scene

    // ---- Progress ------------------------------------------------------------------------------------

    LevelAdvancement_G& GetAdvancement() const;
    void                ResetProgress();

    // Null when the level has no such mission.
    MissionRecord* FindMission(MissionType type, int index) const;
    MissionRecord* FindMission(std::string_view name) const;  ///< "MISSION_GOTO1"
    MissionRecord* GetCollectMission() const { return FindMission(MissionType::Collect, 0); }
    MissionRecord* GetColonyMission() const { return FindMission(MissionType::Colony, 0); }

    // ---- Music and cut-scenes --------------------------------------------------------------------------

    /// The music for what goes on now; 0: none.
    int GetMusicZone(int index = 0) const;

    int FindCutScene(Name_K name) const;  ///< -1: not listed
    /// That of an agent, by default the first one of all games. -1 unless a scripted cut-scene runs.
    int                  FindRunningCutScene(const RtcAgent_K* agent = nullptr) const;
    const CutSceneEntry* GetCutScene(int index) const;  ///< null for -1

    std::vector<int>           MusicZones;  ///< of the music manager
    std::vector<CutSceneEntry> CutScenes;

    // ---- Material libraries, by their keys ---------------------------------------------------------------

    const MaterialLibEntry* FindMaterialLib(Name_K key) const;
    const MaterialLibEntry* FindMaterialLib(std::string_view name, Name_K key) const;
    const MaterialLibEntry* FindLoadedMaterialLib(Name_K key) const;
    void                    LoadMaterialLib(Name_K key) const;
    void                    RemoveMaterialLib(Name_K key, bool atOnce) const;
    bool                    IsMaterialLibLoaded(Name_K key) const;

    void LoadBriefLib();
    bool IsBriefLibLoaded();
    void UnloadBriefLib();

    std::vector<MaterialLibEntry> MaterialLibs;
    bool                          WaitsForBriefLib = false;

    /// For the makers of the data.
    struct MemoryReport {
        bool     IsSet  = false;
        uint32_t First  = 0x0FFFFFFF;  ///< bytes
        uint32_t Second = 0x0FFFFFFF;
        int      Count  = 0;
    } Memory;

private:
    int                          Index = -1;
    HandleTo<LevelAdvancement_G> Advancement;
};
