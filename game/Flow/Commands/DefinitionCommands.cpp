// The start-up scripts declare what the game consists of, one line for each level, character, mission and so on.
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/Defines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Progress/CharsData_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/LogicLevel_G.h"

#include <algorithm>

namespace {

// Both limits count characters and are inclusive: a library name of 8 passes, one of 9 is refused.
constexpr size_t LongestLibraryName = 8;
constexpr size_t LongestLibraryPath = 64;

// ParsePlatforms compares these with the beginning of each part of a text already in capitals, so
// a new name must be in capitals and must not begin with another one, or both would be set.
constexpr std::pair<std::string_view, GamePlatform> Platforms[] = {
    { "ALL", GamePlatform::All }, { "PC", GamePlatform::Pc }, { "MAC", GamePlatform::Mac },
    { "PS2", GamePlatform::Ps2 }, { "GC", GamePlatform::Gc }, { "WII", GamePlatform::Wii },
};

// Compared without regard to letter case by AddLogicMission, which falls back to None for a word
// that isn't here.
constexpr std::pair<std::string_view, LogicMissionKind> LogicMissionKinds[] = {
    { "TUTORIAL", LogicMissionKind::Tutorial }, { "PREHEIST", LogicMissionKind::PreHeist }, { "HEIST", LogicMissionKind::Heist },
    { "CHASE", LogicMissionKind::Chase },       { "SLIDE", LogicMissionKind::Slide },       { "COOKING", LogicMissionKind::Cooking },
    { "WII", LogicMissionKind::Wii },           { "DREAM", LogicMissionKind::Dream },
};

// Callers must be ready for null, which is what they test for when a line names a level that
// hasn't been declared.
LevelData_G* FindLevel(const CommandWords& words, int argument)
{
    return ScriptMgr().FindLevelByName(words[argument]);
}

// Takes all arguments from the given one to the end of the line. There is one entry for each name,
// in the line's order, and a name that isn't found is not left out.
std::vector<HandleTo<LevelData_G>> FindLevelsFrom(const CommandWords& words, int argument)
{
    std::vector<HandleTo<LevelData_G>> levels;
    for (; words.Has(argument); ++argument)
        levels.push_back(FindLevel(words, argument));
    return levels;
}

/// Of a level's name and a mission's.
MissionRecord* FindMission(const CommandWords& words, int argument)
{
    // Used here for the record that the call returns, not as a yes or no. The level is the given
    // argument and the mission the one after it; callers treat null as no such mission.
    return ScriptMgr().IsMissionConditionMet(words[argument], words[argument + 1]);
}

// ---- Levels ------------------------------------------------------------------------------------------

/// World, code, whether its bigfile is built, number.
bool AddLevel(const CommandWords& words)
{
    // The count is checked before AddLevelData, so a malformed line leaves no half-filled level
    // behind.
    if (words.GetCount() != 4)
        return Refuse("Parametage de AddLevel non valide");
    LevelData_G& level  = ScriptMgr().AddLevelData();
    level.WorldName     = words[1];
    level.Code          = words.Capitals(2);
    // Value reads words as well as numbers, so "TRUE" and 1 both switch this on, while a missing
    // or unreadable word would count as 0.
    level.BuildsBigFile = words.Value(3) > 0;
    level.Number        = words.Rounded(4);
    return true;
}

/// Level, library, path, key [, number].
bool AddMaterialLib(const CommandWords& words)
{
    LevelData_G* const level = FindLevel(words, 1);
    // A library for an unknown level is passed over and still counts as success, unlike one whose
    // name or path is too long.
    if (!level)
        return true;
    if (words[2].size() > LongestLibraryName)
        return Refuse("nom de material lib add trop long");
    if (words[3].size() > LongestLibraryPath)
        return Refuse("path de material lib add trop long");
    // The key is stored as a name's checksum. Without a fifth argument the number is -1, which
    // keeps "not given" apart from a given 0.
    level->MaterialLibs.push_back({ words.Name(4), words.Has(5) ? words.Int(5) : -1, words[2], words[3] });
    return true;
}

void AddLevelRtc(const CommandWords& words)
{
    LevelData_G* const level = FindLevel(words, 1);
    // Each cut-scene is replaced only if the line has it, so a shorter line leaves the second one
    // as it was.
    if (level && words.Has(2))
        level->EntryCutScene = words[2];
    if (level && words.Has(3))
        level->SecondCutScene = words[3];
}

void AddLevelMpeg(const CommandWords& words)
{
    if (LevelData_G* level = FindLevel(words, 1))
        level->Movie = words[2];
}

void AddMusic(const CommandWords& words)
{
    // The level stores what the music manager returns for the name, and a name repeated for one
    // level is added again.
    if (LevelData_G* level = FindLevel(words, 1))
        level->MusicZones.push_back(ScriptMgr().MusicMgr->FindOrAddMusicName(words[2]));
}

/// Level or ALL, name, mode, check.
bool AddRtc(const CommandWords& words)
{
    if (words.GetCount() != 4)
        return Refuse("Parametage de AddRTC non valide");
    CutSceneEntry scene{ .IsShared = words.Is(1, "ALL"), .Name = words[2], .ChecksHandlesAsynch = words.Is(4, "ASYNCCHECKHANDLES") };
    // Any other mode word leaves the entry's default mode, without a message.
    if (words.Is(3, "INGAMEACTIVPLAYER"))
        scene.Mode = CutSceneMode::ActivePlayer;
    else if (words.Is(3, "INGAMEACTIVPLAYERRTCCAM"))
        scene.Mode = CutSceneMode::ActivePlayerRtcCamera;

    // ALL reaches only the levels declared so far, so such a line has to come after the AddLevel
    // lines. Front-end levels are left out.
    if (scene.IsShared) {
        for (const HandleTo<LevelData_G> level : ScriptMgr().Levels) {
            if (!level->IsFrontEnd())
                level->CutScenes.push_back(scene);
        }
        return true;
    }
    LevelData_G* const level = FindLevel(words, 1);
    if (level)
        level->CutScenes.push_back(scene);
    // A level that isn't found makes the command fail, though nothing is printed here.
    return level != nullptr;
}

/// Such as PC_WII.
FlagSet<GamePlatform> ParsePlatforms(std::string_view text)
{
    // Cuts the text at each underscore. For PC_WII the first round sets Pc and removes 3
    // characters, leaving WII. The second finds no underscore, so the minimum falls back to the
    // last position and the rest is removed, which ends the loop. Parts that match no name are
    // skipped.
    FlagSet<GamePlatform> platforms;
    while (!text.empty()) {
        for (const auto& [name, platform] : Platforms) {
            if (text.starts_with(name))
                platforms.Set(platform);
        }
        text.remove_prefix(std::min(text.find('_'), text.size() - 1) + 1);
    }
    return platforms;
}

/// Level, mission [, platforms [, price [, title [, linked level]]]].
bool AddMission(const CommandWords& words)
{
    const LevelData_G* const level  = FindLevel(words, 1);
    const MissionName        name   = ParseMissionName(words.Name(2));
    // The record is created only if the level is known and the name parses to a type and index;
    // AddMission may still give none, so the test below covers all three cases.
    MissionRecord* const     record = level && name ? level->GetAdvancement().AddMission(name.Type, name.Index, false) : nullptr;
    if (!record)
        return false;
    // Platforms, FirstParameter and LinkedLevel keep what AddMission gave them when the line is
    // shorter. SecondParameter is always written and becomes 0 without a fifth argument.
    if (words.Has(3))
        record->Platforms = ParsePlatforms(words.Capitals(3));
    if (words.Has(4))
        record->FirstParameter = words.Rounded(4);
    record->SecondParameter = words.Rounded(5);
    // The line names the linked level, but the record stores its index in the list of levels.
    if (words.Has(6))
        record->LinkedLevel = ScriptMgr().FindLevelIndex(FindLevel(words, 6));
    return true;
}

bool AddCharacter(const CommandWords& words)
{
    if (words.GetCount() != 1)
        return Refuse("Parametage de AddCharacter non valide");
    ScriptMgr().AddCharacter().CharacterName = words[1];
    return true;
}

// ---- Menus ---------------------------------------------------------------------------------------------

/// Title, level, characters [, MISSION, level, mission].
void AddMenuEntry(const CommandWords& words, std::vector<LevelMenuEntry>& menu, size_t maxCharacters)
{
    // Tested before the entry is added, so a menu gets no line for a level that isn't declared.
    // The entry itself keeps the level's name.
    if (!FindLevel(words, 2))
        return;
    LevelMenuEntry& entry = menu.emplace_back();
    entry.Title           = words[1];
    entry.Level           = words[2];

    int argument = 3;
    // Characters beyond the maximum are read but not kept, so that the loop still arrives at
    // MISSION. With a maximum of 2, "Title Level A B C MISSION L M" keeps A and B, stops at
    // argument 6 and looks up the mission from 7 and 8.
    for (; words.Has(argument) && !words.Is(argument, "MISSION"); ++argument) {
        if (entry.Characters.size() < maxCharacters)
            entry.Characters.push_back(words[argument]);
    }
    // If the loop ran off the end there was no MISSION, and the argument after it is missing too,
    // so the entry stays without one.
    if (words.Has(argument + 1))
        entry.Mission = FindMission(words, argument + 1);
}

void AddLevelMenu(const CommandWords& words)
{
    AddMenuEntry(words, ScriptMgr().Definitions->LevelMenus, LevelMenuEntry::MaxCharacters);
}

void AddLevelDemoMenu(const CommandWords& words)
{
    // Demo entries keep at most two characters.
    AddMenuEntry(words, ScriptMgr().Definitions->DemoMenus, 2);
}

void AddMpegMenu(const CommandWords& words)
{
    ScriptMgr().Definitions->MovieMenus.push_back(words[1]);
}

/// Key, then a text and a name, or a condition: WON or any other word, level, mission.
void AddBriefingInfos(const CommandWords& words)
{
    std::vector<BriefingInfo>& briefings = ScriptMgr().Definitions->Briefings;
    // There is one briefing for each key. Several lines with the same key fill in different parts
    // of it: one the text, others the missions for IfWon and IfNotWon.
    const auto                 known     = std::ranges::find(briefings, words.Name(1), &BriefingInfo::Key);
    BriefingInfo&              info      = known != briefings.end() ? *known : briefings.emplace_back();

    info.Key = words.Name(1);
    // A number from 1 up is a text: "12" sets TextId to 12 and reads a name after it. Anything
    // that reads as less than 1 is taken as the condition's word, where WON chooses IfWon and
    // every other word IfNotWon.
    if (words.Int(2) >= 1) {
        info.TextId     = words.Int(2);
        info.SecondName = words.Name(3);
    } else {
        (words.Is(2, "WON") ? info.IfWon : info.IfNotWon) = FindMission(words, 3);
    }
}

// ---- Games for several players -------------------------------------------------------------------------

void AddMultiGame(const CommandWords& words)
{
    // The levels run from the fifth argument to the end of the line, so their number is free.
    ScriptMgr().Definitions->MultiGames.push_back(
        { words.Name(1), { words.Int(2), words.Int(3) }, words.Int(4), FindLevelsFrom(words, 5) });
}

// Shared by both kinds of championship, which differ only in where the games come from. The list
// is taken by value and moved into the definition.
void AddChampionshipOf(const CommandWords& words, std::vector<Name_K> games)
{
    ScriptMgr().Definitions->Championships.push_back({ words.Name(1), { words.Int(2), words.Int(3), words.Int(4) }, std::move(games) });
}

void AddChampionship(const CommandWords& words)
{
    std::vector<Name_K> games;
    // The games are kept as checksums of their names, and none is looked up here, so an unknown
    // name passes unnoticed.
    for (const std::string& game : words.From(5))
        games.push_back(K_NameCrc(game));
    AddChampionshipOf(words, std::move(games));
}

void AddComboChampionship(const CommandWords& words)
{
    std::vector<Name_K> games;
    // Joins the games of all championships declared before this line, in order and with duplicates
    // kept, so the line must follow those it should include. The list is gathered completely
    // before the new championship is added, which would otherwise change the sequence being
    // walked.
    for (const ChampionshipDef& earlier : ScriptMgr().Definitions->Championships)
        games.insert(games.end(), earlier.Games.begin(), earlier.Games.end());
    AddChampionshipOf(words, std::move(games));
}

// ---- The story -------------------------------------------------------------------------------------------

/// Name, number, levels.
bool AddLogicLevel(const CommandWords& words)
{
    // Name and number are required, and tested before a chapter is added. The levels are optional.
    if (!words.Has(2))
        return Refuse("Bad AddLogicLevelCommand");
    LogicLevel_G& chapter = ScriptMgr().AddLogicLevel();
    chapter.Key           = words.Name(1);
    chapter.Number        = words.Int(2);
    chapter.Levels        = FindLevelsFrom(words, 3);
    return true;
}

/// Chapter, kind, level, mission, number.
void AddLogicMission(const CommandWords& words)
{
    LogicLevel_G* const  chapter = ScriptMgr().FindStoryLevelByName(words[1]);
    // The chapter must have been declared by an earlier AddLogicLevel, and the mission must be
    // found; otherwise the line has no effect.
    MissionRecord* const record  = chapter ? FindMission(words, 3) : nullptr;
    if (!record)
        return;
    const auto kind = std::ranges::find_if(LogicMissionKinds, [&](const auto& row) { return words.Is(2, row.first); });
    // A mission with an unknown kind is still added, as None. A missing number becomes 0.
    chapter->Missions.push_back({ kind == std::end(LogicMissionKinds) ? LogicMissionKind::None : kind->second, record, words.Int(5) });
}

/// Chapter, level, mission.
bool SetChapterMission(const CommandWords& words, MissionRecord* LogicLevel_G::*role, const char* complaint)
{
    // The pointer to member says which of the chapter's missions is set, so the ending and the
    // opening share the same checks.
    if (!words.Has(3))
        return Refuse(complaint);
    LogicLevel_G* const chapter = ScriptMgr().FindStoryLevelByName(words[1]);
    // An unknown chapter is passed over as a success, while an unknown mission is refused with the
    // caller's text. The earlier role stays in place in both cases.
    if (!chapter)
        return true;
    MissionRecord* const record = FindMission(words, 2);
    if (!record)
        return Refuse(complaint);
    chapter->*role = record;
    return true;
}

bool AddLogicEndMission(const CommandWords& words)
{
    return SetChapterMission(words, &LogicLevel_G::EndMission, "Bad ADDLogicEndMission");
}

bool AddLogicOpeningMission(const CommandWords& words)
{
    return SetChapterMission(words, &LogicLevel_G::OpeningMission, "Bad ADDLogicOpeningMission");
}

/// Event, chance, talk time, forced, repeat delay, talk delay, texts.
void AddIngameDialog(const CommandWords& words)
{
    ScriptManager_G& script = ScriptMgr();
    // The count before the addition is the new group's index: with 4 groups there, the new one is
    // number 4. It must be read before AddDialogGroup, or the lines would be aimed one group too
    // far.
    const auto       group  = static_cast<int>(script.DialogGroups.size());
    script.AddDialogGroup(words.Name(1), words.Float(2), words.Float(3), words.Value(4) > 0, words.Float(5), words.Float(6));
    // Each remaining argument is the number of a text. A line that ends earlier makes a group
    // without lines.
    for (const std::string& text : words.From(7))
        script.AddDialogGroupLine(group, TextToInt(text));
}

// Many handlers look up by name what earlier lines declared, so the scripts' order matters: levels
// come before their missions, music and cut-scenes, and chapters before the missions placed in
// them.
constexpr CommandRow Commands[] = {
    { "AddLevel", &Command<AddLevel> },
    { "AddMaterialLib", &Command<AddMaterialLib> },
    { "AddLevelRTC", &Command<AddLevelRtc> },
    { "AddLevelMPEG", &Command<AddLevelMpeg> },
    { "AddMUSIC", &Command<AddMusic> },
    { "AddRTC", &Command<AddRtc> },
    { "AddMISSION", &Command<AddMission> },
    { "AddCharacter", &Command<AddCharacter> },
    { "AddLevelMenu", &Command<AddLevelMenu> },
    { "AddLevelDemoMenu", &Command<AddLevelDemoMenu> },
    { "AddMpegMenu", &Command<AddMpegMenu> },
    { "AddBriefingINFOS", &Command<AddBriefingInfos> },
    { "AddMultiGame", &Command<AddMultiGame> },
    { "AddChampionShip", &Command<AddChampionship> },
    { "AddComboChampionship", &Command<AddComboChampionship> },
    { "AddLogicLevel", &Command<AddLogicLevel> },
    { "ADDLogicMission", &Command<AddLogicMission> },
    { "ADDLogicEndMission", &Command<AddLogicEndMission> },
    { "ADDLogicOpeningMission", &Command<AddLogicOpeningMission> },
    { "AddIngameDiaLoG", &Command<AddIngameDialog> },
};

}  // namespace

void RegisterDefinitionCommands()
{
    K_RegisterCommands(Commands);
}
