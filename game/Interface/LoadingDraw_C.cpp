/*
 * Covers the screen from StartLoadingScreen until the level is loaded and the HUD no longer covers
 * the picture. Draw lays down black and adds a picture from a material library if one is in
 * memory; Update then removes those libraries and ends the drawing.
 */
#include "Interface/LoadingDraw_C.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Language_K.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/LevelData_G.h"
#include "Rendering/MaterialObj_K.h"
#include "Services/Movie_K.h"

namespace {

MaterialLibEntry GetLegalText()
{
    return { .Name = "LEG_" + std::to_string(Language_K::GetCurrent()) + "_L", .Path = "LEVELS\\LOADING\\" };
}

/// Who has just won a cup, or begins another one, isn't to see the hero of the level's loading page in his place.
bool IsBetweenCups()
{
    const ChampionshipToBePlayed* const cup = ChampionshipToBePlayed::GetCurrent();
    // Before the first game of a cup only a rematch counts; after that, only the last round.
    return cup && (cup->GetGamesPlayed().empty() ? cup->IsRematch() : cup->IsLastRound());
}

/// That of a level's loading page, else that of the legal text.
const MaterialObj_K* FindLibrary()
{
    // The first level that has the entry decides: if its object is no MaterialObj_K the result is
    // null, and the legal text isn't tried.
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels)
        if (const MaterialLibEntry* const entry = level->FindLoadedMaterialLib(LoadingDraw_C::LibraryKey))
            return dynamic_cast<MaterialObj_K*>(entry->FindMaterialObj().GetObject());

    return dynamic_cast<MaterialObj_K*>(GetLegalText().FindMaterialObj().GetObject());
}

}  // namespace

void LoadingDraw_C::Init()
{
    ManipulatorDraw_K::Init();
    SetGroup(UpdateGroup::LoadingScreen);
}

void LoadingDraw_C::StartLoadingScreen()
{
    IsLoaded = SawOpening = false;
    ActivateDraw(ScreenLayer);
}

void LoadingDraw_C::Update(float dt)
{
    // Once set, this stays set until the next StartLoadingScreen, so the picture doesn't return
    // when the film ends.
    SawOpening |= ScriptMgr().GetFirstGame() && gData.MovieMgr->IsPlaying();
    if (!IsLoaded || ScriptMgr().Hud->IsCoveringPicture())
        return;
    ScriptMgr().RemoveMaterialLibrary(LibraryKey, false);
    if (const MaterialLibEntry legal = GetLegalText(); legal.FindMaterialObj().IsValid())
        legal.Remove(false);
    DeactivateDraw();
}

void LoadingDraw_C::Draw(Viewport_K& viewport)
{
    const Canvas canvas(viewport);
    canvas.Fill(VirtualScreen, Colors::Black);
    // A null library leaves the plain black.
    if (const MaterialObj_K* const library = SawOpening || IsBetweenCups() ? nullptr : FindLibrary())
        canvas.DrawPicture(ScriptMgr().Hud->ResolveIcon(library->GetFirstEntry()), VirtualScreen);
}
