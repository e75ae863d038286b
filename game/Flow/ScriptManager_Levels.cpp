// Levels and characters are loaded by console lines. One runs each frame, and none while a bigfile loads:
//
//   CheckHandles                          the old level goes
//   OpenBF DATAS\P_PAKO, LoadObjectLib    the characters
//   OpenBF WORLD\YARD, SetGame            the world and its game
//   SetGameLogicAgent, AddGamePlayer
//   ActivateGame                          the logic agent starts the level
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Player_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/PersoLight_G.h"
#include "Progress/CharsData_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/LogicLevel_G.h"
#include "Rendering/SystemDatas_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>
#include <utility>

namespace {

// Stands in for an empty list in QueueWorldLoad and matches the character 0 that QueueCharacters
// loads in that case.
constexpr int         FirstCharacterAlone[] = { 0 };
constexpr const char* BuildsAll             = "MAKE_ALL_LEVELS_BIG_FILE";
// Defined in the console once a level of a full build has written the shared cut scenes, so the
// following levels leave them out.
constexpr const char* SharedRtcDone         = "SHARED_RTC_DONE";

void Queue(const std::string& line)
{
    gData.Cons->InterpretLine(line);
}

bool IsBuildingBigFiles()
{
    return gData.ClassMgr->IsBigFileWrite;
}

void SetStartBase(std::string_view name)
{
    // "A" becomes "_A" and "_A" stays as it is. An empty name or "NONE", in any case, leaves the
    // earlier start point in force.
    if (!name.empty() && K_StrICmp(name, "NONE") != 0)
        gStartPoint = std::string(name.starts_with('_') ? "" : "_").append(name);
}

std::string GetLoadLine(const CharsData_G& character)
{
    return Lines::LoadObjectLib("GAMEOBJ\\" + character.CharacterName);
}

std::string GetRemovalLine(const CharsData_G& character)
{
    return Lines::RemoveObjectLib("GAMEOBJ\\" + character.CharacterName);
}

// The caller must queue the line that opens the character's bigfile just before, since the CloseBF
// here closes it. IsWanted notes the latest request, not what is loaded now.
void QueueLibraryLoad(CharsData_G& character)
{
    Queue(GetLoadLine(character));
    Queue(Lines::CloseBF());
    character.IsWanted = true;
}

void QueueLibraryRemoval(CharsData_G& character)
{
    Queue(GetRemovalLine(character));
    Queue(Lines::CheckHandles());
    character.IsWanted = false;
}

/// When all lines that wait now have run.
bool WillBeLoaded(const CharsData_G& character)
{
    // While a line for the character waits, the library's present state says little. If it is
    // loaded and its removal is queued, IsWanted is false and so is the answer. With nothing
    // waiting, the loaded library itself decides.
    const bool changes = gData.Cons->IsCommandPending(GetLoadLine(character)) || gData.Cons->IsCommandPending(GetRemovalLine(character));
    return changes ? character.IsWanted : ScriptMgr().IsCharacterLoaded(character.CharacterName);
}

}  // namespace

// ---- Playing a level ---------------------------------------------------------------------------------------

void ScriptManager_G::PlayLevel(std::string_view levelName, std::span<const int> characters, std::string_view startBase,
                                std::string_view cutScene)
{
    LevelData_G* const level = FindLevelByName(levelName);
    if (!level)
        return Fade::In(Fade::UsualTime);  // it was faded out for the way there
    // Must stand before LeaveLevel: a postponed request may not touch the level that is still
    // loading.
    if (PostponeWhileLoading(*level, characters, startBase, cutScene))
        return;

    LeaveLevel();
    // The exchange returns the old value, so the unlocks are updated only the first time a level
    // is opened.
    if (!std::exchange(level->GetAdvancement().Opened, true))
        UpdateUnlocks();
    if (!level->IsFrontEnd() && level->GetAdvancement().IsUntouched())
        Life.Life = Life.MaxLife;  // the wounds of the last level are healed
    CurrentLevel = level;
    // A choice made for another level must not carry over into this one.
    if (LevelAgent->ChosenLevel != CurrentLevel)
        LevelAgent->ChosenLevel = {};
    SetStartBase(startBase);
    // Queued ahead of the loading lines, so it comes before them. The exchange empties the name,
    // and the movie is not queued again for the next level.
    if (!NextLevelMovie.empty())
        Queue(Lines::ChoosePlayMovie(std::exchange(NextLevelMovie, {})));
    if (!IsBuildingBigFiles() && !level->IsFrontEnd())
        ShowLoadingScreen(*level);
    // Characters go before the world, because the AddGamePlayer lines queued with the world need
    // their libraries.
    QueueCharacters(*level, characters);
    QueueWorldLoad(*level, characters);
    if (!cutScene.empty())
        LevelAgent->SetStartCutScene(cutScene);
}

/// Two loads must not mix their lines: the second request goes behind the first one's.
bool ScriptManager_G::PostponeWhileLoading(const LevelData_G& level, std::span<const int> characters, std::string_view startBase,
                                           std::string_view cutScene)
{
    // ActivationLine keeps its text after it has run, so the text alone proves nothing. Only its
    // presence in the queue shows that a load is under way.
    if (ActivationLine.empty() || !gData.Cons->IsCommandPending(ActivationLine))
        return false;
    std::vector<std::string> names;
    for (const int character : characters)
        names.push_back(GetCharacterName(character));
    // Only the line for a single character carries the start base and the cut scene. An empty base
    // is written as "NONE", which SetStartBase later ignores.
    const std::string line = names.size() > 1 ? Lines::PlayLevelMulti(level.Code, names)
                           : names.empty()    ? Lines::PlayLevel(level.Code)
                                              : Lines::PlayLevel(level.Code, names[0], startBase.empty() ? "NONE" : startBase, cutScene);
    gData.Cons->InterpretLast(line);  // a script that has begun meanwhile comes before those lines, too
    return true;
}

void ScriptManager_G::LeaveLevel()
{
    if (Enemies)
        Enemies->RemoveAll();
    // This and the calls above need the old level and its player, so they come before
    // RemoveAllGames.
    IT_COLLECT_G::DropAttractedBy(GetPlayer());
    StopVibrations();
    MissionMgr->OnPlayLevel();
    RemoveAllGames();
    Hud->ForgetLevel();
}

void ScriptManager_G::RemoveAllGames()
{
    // With no game there is nothing to tidy, and no CheckHandles line is queued either.
    if (gData.GameMgr->GetGameCount() == 0)
        return;
    // Runs from the last to the first, so removing one game does not shift the indices still to
    // come.
    for (int index = gData.GameMgr->GetGameCount() - 1; index >= 0; --index) {
        gData.GameMgr->DeactivateGame(index);
        gData.GameMgr->RemoveGame(index, false);
    }
    CharacterLights->Shutdown();
    CharacterLights->Deactivate();
    gData.Cons->InterpretLine(Lines::CheckHandles(), true);
}

void ScriptManager_G::ShowLoadingScreen(const LevelData_G& level)
{
    // Set before the check below, so effects and loops pause even when a mission keeps the loading
    // screen away.
    gData.SoundMgr->SetPauseMask(SoundManager_K::PauseEffects | SoundManager_K::PauseLoops);
    if (MissionMgr->HidesLoadingScreen())
        return;
    level.LoadMaterialLib(LoadingDraw_C::LibraryKey);
    LoadingScreen->StartLoadingScreen();
}

void ScriptManager_G::QueueCharacters(const LevelData_G& level, std::span<const int> characters)
{
    if (!level.IsFrontEnd() && characters.empty()) {
        // An ordinary level without a list gets character 0. The others are queued for removal,
        // and character 0 is not loaded again if it will be there anyway.
        QueueCharacterLoad(0, true, false);
        if (IsBuildingBigFiles())
            QueueUnloadCharacter(0);
        return;
    }
    // With a list, or for a menu, all characters go first. A menu then loads none, as the loop
    // does not start.
    QueueUnloadCharacters();
    for (auto character = characters.begin(); !level.IsFrontEnd() && character != characters.end(); ++character) {
        // Searches only the entries before this one and loads if none is equal. With 3, 5, 3 the
        // last search stops at the first 3, so that library is queued once.
        if (std::find(characters.begin(), character, *character) == character)
            QueueCharacterLoad(*character, false, true);
    }
}

void ScriptManager_G::QueueWorldLoad(const LevelData_G& level, std::span<const int> characters)
{
    if (characters.empty())
        characters = FirstCharacterAlone;
    const bool isMenu = level.IsFrontEnd();

    // The order of these lines is fixed: the world must be in before its game is set up, and the
    // game needs its agent and players before it is activated.
    Queue(Lines::OpenBF("WORLD\\" + level.WorldName, "StreamGameAgent_G"));
    Queue(Lines::CloseBF());
    Queue(Lines::SetGame(level.Code, IsBuildingBigFiles() ? 1 : characters.size(), isMenu ? "CameraAgent_K" : "CameraAgent_G"));
    Queue(Lines::SetGameLogicAgent(level.Code, isMenu ? "MenuLogicAgent_G" : "GameLogicAgent_G"));
    // A build ends here: it adds no player, activates nothing and leaves ActivationLine alone.
    if (IsBuildingBigFiles())
        return QueueWorldBuild(level);

    // Players count from 1 in the console and from 0 in the list.
    for (size_t player = 0; !isMenu && player < characters.size(); ++player)
        Queue(Lines::AddGamePlayer(level.Code, player + 1, GetCharacterName(characters[player])));
    // Kept word for word, since PostponeWhileLoading looks for exactly this text in the queue.
    ActivationLine = Lines::ActivateGame(level.Code);
    Queue(ActivationLine);
    if (characters.size() > 1)
        Queue(Lines::SwitchGameToMono(level.Code));
}

void ScriptManager_G::RemoveMaterialLibrary(Name_K key, bool atOnce)
{
    std::vector<Handle_K> removed;  // levels may share one, and it stays loaded until the queued line has run
    for (const HandleTo<LevelData_G> level : Levels) {
        const MaterialLibEntry* const library = level->FindLoadedMaterialLib(key);
        // Passes over levels that have not loaded this library and those whose material object an
        // earlier level has already had removed.
        if (!library || std::ranges::count(removed, library->FindMaterialObj()) > 0)
            continue;
        removed.push_back(library->FindMaterialObj());
        library->Remove(atOnce);
    }
}

// ---- Characters ----------------------------------------------------------------------------------------------

void ScriptManager_G::ReplacePlayer(std::string_view character, std::string_view startBase)
{
    // An unknown name or a missing level ends it before anything is queued, so the present player
    // stays.
    const int index = FindCharacterIndex(character);
    if (index < 0 || !CurrentLevel)
        return;
    // Taken as it stands: SetStartBase's underscore is not added here.
    if (!startBase.empty())
        gStartPoint = startBase;
    IT_COLLECT_G::DropAttractedBy(GetPlayer());

    const std::string& level = CurrentLevel->Code;
    // The old player leaves and the handles are checked before the new library comes in. The new
    // one is added only after that, and activated last.
    Queue(Lines::RemoveGamePlayer(level, 1));
    Queue(Lines::CheckHandles());
    QueueCharacterLoad(index, false, false);  // who leaves may soon be back
    Queue(Lines::AddGamePlayer(level, 1, GetCharacterName(index)));
    Queue(Lines::ActivateGamePlayer(level, 1));
    if (!startBase.empty())
        Queue(Lines::ChangeStartBase());
}

void ScriptManager_G::QueueCharacterLoad(int character, bool unloadOthers, bool force)
{
    // The removals are queued before the load, so the old libraries go before the new one comes.
    for (int other = 0; unloadOthers && other < std::ssize(Characters); ++other) {
        if (other != character)
            QueueUnloadCharacter(other);
    }
    // An index outside the list also gives an empty name, so this check guards the access below.
    if (GetCharacterName(character).empty())
        return;
    CharsData_G& data = *Characters[static_cast<size_t>(character)].Get();
    // Asks about the state after the queue has run. A library that is loaded now but about to be
    // removed is therefore queued again.
    if (WillBeLoaded(data) && !force)
        return;
    Queue(Lines::OpenBF("DATAS\\" + data.CharacterName, "StreamGameAgent_G"));
    QueueLibraryLoad(data);
}

void ScriptManager_G::QueueUnloadCharacter(int character)
{
    if (GetCharacterName(character).empty())
        return;
    // Without the check, a character that is absent or already on its way out would get a second
    // removal line.
    if (CharsData_G& data = *Characters[static_cast<size_t>(character)].Get(); WillBeLoaded(data))
        QueueLibraryRemoval(data);
}

void ScriptManager_G::QueueUnloadCharacters()
{
    for (int character = 0; character < std::ssize(Characters); ++character)
        QueueUnloadCharacter(character);
}

int ScriptManager_G::FindCharacterIndex(std::string_view name) const
{
    const int index = FindCharacterIndexById(K_NameCrc(name));
    if (index < 0)
        Console_K::PrintError("Unknown perso : %s", std::string(name).c_str());
    return index;
}

int ScriptManager_G::FindCharacterIndexById(Name_K name) const
{
    // Compares checksums of the names. The first match wins, and -1 means that there is none.
    const auto found = std::ranges::find_if(Characters, [&](HandleTo<CharsData_G> one) { return K_NameCrc(one->CharacterName) == name; });
    return found == Characters.end() ? -1 : static_cast<int>(found - Characters.begin());
}

const std::string& ScriptManager_G::GetCharacterName(int character) const
{
    static const std::string nobody;
    // A negative index turns into a huge number in the cast and fails the same test as one past
    // the end. The empty name is static, so the returned reference stays valid.
    return static_cast<size_t>(character) < Characters.size() ? Characters[static_cast<size_t>(character)]->CharacterName : nobody;
}

bool ScriptManager_G::IsCharacterLoaded(std::string_view name) const
{
    // Tells what is loaded at this moment. Lines that still wait are not considered, which is what
    // WillBeLoaded is for.
    return !name.empty() && gData.SystemDatas->FindGameObjLib(K_NameCrc(name)).IsValid();
}

// ---- The lists -------------------------------------------------------------------------------------------------

LevelData_G& ScriptManager_G::AddLevelData()
{
    LevelData_G& level = *Levels.emplace_back(gData.ClassMgr->New<LevelData_G>("LevelData_G")).Get();
    // The index equals the position in Levels: 0 for the first, 1 for the second. GetLevel relies
    // on this, so the list must not be reordered.
    level.SetIndex(static_cast<int>(Levels.size()) - 1);
    return level;
}

LogicLevel_G& ScriptManager_G::AddLogicLevel()
{
    return *Story.emplace_back(gData.ClassMgr->New<LogicLevel_G>("LogicLevel_G")).Get();
}

CharsData_G& ScriptManager_G::AddCharacter()
{
    return *Characters.emplace_back(gData.ClassMgr->New<CharsData_G>("CharsData_G")).Get();
}

LevelData_G* ScriptManager_G::GetLevel(int index) const
{
    return static_cast<size_t>(index) < Levels.size() ? Levels[static_cast<size_t>(index)].Get() : nullptr;
}

LevelData_G* ScriptManager_G::FindLevelQuietly(std::string_view name) const
{
    // All world names are tried before the first code. If a name is the world of one level and the
    // code of another, the level with that world is found, wherever it stands in the list.
    for (const auto field : { &LevelData_G::WorldName, &LevelData_G::Code }) {
        for (const HandleTo<LevelData_G> level : Levels) {
            if (K_StrICmp(level.Get()->*field, name) == 0)
                return level.Get();
        }
    }
    return nullptr;
}

LevelData_G* ScriptManager_G::FindLevelByName(std::string_view name) const
{
    LevelData_G* const level = FindLevelQuietly(name);
    if (!level)
        Console_K::PrintError("Nom de big File inconu %s", std::string(name).c_str());
    return level;
}

int ScriptManager_G::FindLevelIndex(const LevelData_G* level) const
{
    return level ? level->GetIndex() : -1;
}

LevelData_G* ScriptManager_G::GetFrontEndLevel(int n) const
{
    // Only n = 0 names a menu level, the first in the list. With an empty list that is null, too.
    return n == 0 ? GetLevel(0) : nullptr;
}

LevelAdvancement_G* ScriptManager_G::GetCurrentLevelData() const
{
    // Null until a level has been played, so callers have to check. The data belongs to the level.
    return CurrentLevel ? &CurrentLevel->GetAdvancement() : nullptr;
}

bool ScriptManager_G::IsLevelSWOpen() const
{
    // Uses the quiet search, so a list without this level gives false and prints no error.
    const LevelData_G* level = FindLevelQuietly("SW");
    return level && level->GetAdvancement().Opened;
}

const CutSceneEntry* ScriptManager_G::GetCutSceneEntry(std::string_view levelName, std::string_view cutScene) const
{
    // An empty level name means the current level, and there may be none. An unknown name prints
    // an error and gives null.
    const LevelData_G* level = levelName.empty() ? CurrentLevel.Get() : FindLevelByName(levelName);
    return level ? level->GetCutScene(level->FindCutScene(K_NameCrc(cutScene))) : nullptr;
}

// ---- For the makers of the data ----------------------------------------------------------------------------------

void ScriptManager_G::QueueWorldBuild(const LevelData_G& level)
{
    // The game was set up only to be written. It is removed again without having been activated.
    Queue(Lines::MakeRtcBF(level.WorldName));
    Queue(Lines::RemoveGame(level.Code));
    Queue(Lines::CheckHandles());
    for (const MaterialLibEntry& library : level.MaterialLibs) {
        if (library.Name.empty())
            continue;
        library.Load();
        // Checked after each library instead of once at the end, so what one leaves behind is
        // dealt with before the next.
        Queue(Lines::CheckHandles());
    }
}

bool ScriptManager_G::LoadLevelCutScenes(std::string_view levelName)
{
    const LevelData_G* level = FindLevelByName(levelName);
    if (!level)
        return false;

    Console_K& console     = *gData.Cons;
    // Decided once for all scenes of the level. In a full build the first ordinary level takes the
    // shared scenes and sets the define, and the second finds it and skips them. Menus do not take
    // them.
    const bool takesShared = !level->IsFrontEnd() && !console.IsDefined(SharedRtcDone);
    for (const CutSceneEntry& scene : level->CutScenes) {
        if (scene.IsShared && !takesShared)
            continue;
        const std::string file = "RTC\\" + scene.Name;
        // If the bigfile cannot be opened, the whole scene is skipped, with its closing lines. The
        // others are still tried.
        if (!console.Execute(Lines::ForceBF(file, "StreamAgent_K", file + "_RTC.TRTC")))
            continue;
        console.Execute(Lines::SetRtc(level->Code, 1));
        console.Execute(Lines::LoadRtc(level->Code, 1, file));
        console.Execute(Lines::CloseBF());
        console.Execute(Lines::ShutRtc(level->Code, 1));
        console.Execute(Lines::CheckHandles());
    }
    // Only a full build sets the mark. A level built alone takes its shared scenes each time.
    if (console.IsDefined(BuildsAll) && !level->IsFrontEnd())
        console.SetDefine(SharedRtcDone);
    return true;
}

void ScriptManager_G::MakeAllLevelsBigFile(bool charactersOnly, bool skipCharacters, int firstLevel)
{
    // Set at once, while the lines below only wait in the queue, so it is defined before the first
    // of them runs.
    gData.Cons->SetDefine(BuildsAll);
    Queue(Lines::DeltaTime());
    for (size_t character = 0; !skipCharacters && character < Characters.size(); ++character) {
        Queue(Lines::ForceBF("DATAS\\" + Characters[character]->CharacterName));
        QueueLibraryLoad(*Characters[character].Get());
        // Each library is removed before the next is loaded, so they do not pile up. IsWanted ends
        // as false.
        QueueLibraryRemoval(*Characters[character].Get());
    }
    for (const HandleTo<LevelData_G> level : Levels) {
        // With firstLevel 3 the build starts at the fourth level. The empty list makes
        // QueueWorldLoad use character 0, and whether it takes the build path depends on
        // IsBigFileWrite, not on the define set above.
        if (!charactersOnly && level->GetIndex() >= firstLevel && level->BuildsBigFile)
            QueueWorldLoad(*level.Get(), {});
    }
    Queue(Lines::DeltaTime());
    // Goes in last, so the program ends only after all queued levels are done.
    Queue(Lines::Exit());
}

void ScriptManager_G::PrintLevelStats() const
{
    // Turns bytes into megabytes of 1048576, so 3145728 is printed as 3.00. Being a double, it
    // keeps the fraction in the divisions below.
    constexpr double megabyte = 1 << 20;
    for (const HandleTo<LevelData_G> level : Levels) {
        if (const LevelData_G::MemoryReport& memory = level->Memory; memory.IsSet)
            Console_K::Print("%s : %0.2f %0.2f %d", level->WorldName.c_str(), memory.First / megabyte, memory.Second / megabyte,
                             memory.Count);
    }
}
