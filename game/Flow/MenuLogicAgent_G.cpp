/*
 * Takes the title level from its activation to either the front end or a saved game. OnActivation
 * sends MsgRunFrontEnd, late on the first start, and FrontEndStartBehavior then sets up the scene.
 * On the first start it also offers the languages and tries the save that the command line names;
 * if that loads, the game resumes and the front end isn't opened. Otherwise the loading screen
 * goes away and the menu manager starts, with FrontEndState telling what was wrong with a named
 * file.
 */
#include "Flow/MenuLogicAgent_G.h"

#include "Flow/LevelAgent_G.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Kernel/Language_K.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Objects/PersoLight_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "platform/Paths.h"

#include <algorithm>
#include <filesystem>
#include <utility>

namespace {

constexpr float FirstStartDelay = 1.5f;  // seconds in which the legal text can be read
constexpr float NearPlane       = 0.05f;

/// The first argument that names a file; empty when none does.
std::filesystem::path FindFileInArguments()
{
    for (const std::string& argument : gData.Arguments) {
        if (argument.empty())
            break;
        if (std::filesystem::path file = platform::FindNamedFile(argument); !file.empty())
            return file;
    }
    return {};
}

/// What begins with a dash is an option.
bool IsFileNamed()
{
    return std::ranges::any_of(gData.Arguments, [](const std::string& argument) { return !argument.empty() && argument[0] != '-'; });
}

bool IsInSaveFolder(const std::filesystem::path& file)
{
    std::error_code ignored;
    // Compares the folders themselves and not their spelling, so another way of writing the path
    // also matches. With the error code, a folder that can't be looked up counts as outside
    // instead of throwing.
    return std::filesystem::equivalent(file.parent_path(), platform::RealPath(gData.SavegamePath), ignored);
}

/// Those that the scripts have declared; the first is the usual one.
void OfferLanguages()
{
    // Used up only by a language in range: with -1, 2 and 5 declared, 2 becomes the usual one and
    // 5 is merely valid.
    bool isDefault = true;
    for (const LanguageDef& language : ScriptMgr().Definitions->Languages)
        if (language.TextLanguage >= 0 && language.TextLanguage < LANG_COUNT)
            Language_K::SetLanguageValid(language.TextLanguage, std::exchange(isDefault, false));
}

}  // namespace

void MenuLogicAgent_G::Init()
{
    LogicAgent_G::Init();
    Kind.Set(AgentKind::MenuLogic);
    MenuPlayer               = 0;
    ScriptMgr().Hud->Overlay = false;
}

bool MenuLogicAgent_G::HearsActivation()
{
    return GetMessage(MsgStartFrontEnd) || GetMessage(MsgShown);
}

void MenuLogicAgent_G::OnActivation()
{
    if (IsStarted)
        return;
    if (ScriptMgr().IsFirstStart)
        gData.ScriptMgr->PostDelayedMessage(MsgRunFrontEnd, *this, FirstStartDelay);
    else
        gData.ScriptMgr->SendMessage(MsgRunFrontEnd, *this);
}

void MenuLogicAgent_G::SetUpScene()
{
    ScriptManager_G& scripts = ScriptMgr();

    if (Camera_K* const camera = gData.MainRdr->GetViewport(0).GetCamera())
        camera->SetNear(NearPlane);
    scripts.CharacterLights->OnGameStart(GetGame());
    scripts.MissionMgr->NotifyMenuLogicStarted();
    gData.MainRdr->Flags.Set(RenderFlag::FrontEndEffect);
    scripts.MusicMgr->PlayLevelMusic();
    SetUpBloom();
}

void MenuLogicAgent_G::FrontEndStartBehavior()
{
    ScriptManager_G& scripts = ScriptMgr();

    IsStarted = true;
    SetUpScene();

    // The flag is cleared as it is read, so a later return to the title skips the command line.
    if (std::exchange(scripts.IsFirstStart, false)) {
        OfferLanguages();
        if (LoadSaveFromCommandLine())
            return scripts.RemoveMaterialLibrary(LoadingDraw_C::LibraryKey, true);
        scripts.SaveSlots->TakeUpLastGame();
    }
    scripts.LoadingScreen->StopLoadingScreen();
    scripts.Hud->Overlay = false;
    scripts.Hud->CloseInGameText();
    scripts.Hud->Signal.Stop();
    Fade::CloseBands(0);
    MenuManager->StartFrontEnd();
}

bool MenuLogicAgent_G::LoadSaveFromCommandLine()
{
    const std::filesystem::path file = FindFileInArguments();
    if (file.empty()) {
        // A file was named but not found; without this test that would look like a start without
        // arguments.
        if (IsFileNamed())
            MenuManager->FrontEndState = MenuManager_G::State::SaveMissing;
        return false;
    }
    if (!IsInSaveFolder(file)) {
        MenuManager->FrontEndState = MenuManager_G::State::SaveOutsideFolder;
        return false;
    }

    GameMgr_G&        game = *ScriptMgr().GameMgr;
    const std::string name = file.stem();
    SaveImage         image;
    ScriptMgr().SaveSlots->SelectDevice();
    // The image is restored only if it was read, and the slot is set only after both have worked,
    // so a failed load leaves the current slot as it was.
    if (gData.SavingMgr->Load(name, image.Bytes) != SaveResult::Done || !game.RestoreImage(image)) {
        MenuManager->FrontEndState = MenuManager_G::State::SaveUnreadable;
        return false;
    }
    game.SetCurrentSaveSlot(MemoryCardManager_C::FindSlot(name));
    ResumeLoadedGame();
    return true;
}

void MenuLogicAgent_G::ResumeLoadedGame()
{
    const int level = ScriptMgr().GameMgr->Play.LevelIndex;

    // A level below FirstLevel is no place to go back to: the player isn't placed, and -1 asks for
    // the first level.
    ScriptMgr().LevelAgent->PlacePlayer = level >= PlayRecord::FirstLevel;
    ResumeSavedGame(level >= PlayRecord::FirstLevel ? level : -1);
}

void MenuLogicAgent_G::ResumeSavedGame(int levelIndex)
{
    LevelAgent_G& levels = *ScriptMgr().LevelAgent.Get();
    MenuManager->CloseAllDialogs();
    ScriptMgr().MusicMgr->SetMusicZone(MusicManager_G::Silence);
    gData.MainRdr->Flags.Clear(RenderFlag::FrontEndEffect);
    // The level index travels with the message as a float; a negative one is replaced by
    // FirstLevel.
    Fade::Out(0, { levels.GetHandle(), MsgPlayLevel, static_cast<float>(levelIndex >= 0 ? levelIndex : PlayRecord::FirstLevel) });
}
