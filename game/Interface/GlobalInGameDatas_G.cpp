#include "Interface/GlobalInGameDatas_G.h"

#include "Base/String_K.h"
#include "Flow/Lines.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Console_K.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/LevelData_G.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Services/Movie_K.h"

namespace {

constexpr float CompletionPeriod = 2;  // seconds

Handle_K FindMaterial(std::string_view name)
{
    return gData.SystemDatas->FindMaterial(K_NameCrc(name));
}

void Mark(Handle_K handle)
{
    if (BaseObject_K* const object = handle.GetObject())
        object->MarkUsed();
}

/// The bands have told of it, and it is being loaded: on a slow machine he would be seen to stand there for seconds.
bool IsSceneOnItsWay(BandState bands)
{
    const bool isLoading = gData.Cons->IsHeldBy(ConsoleHold::Load) || (!gData.Cons->IsHeld() && gData.Cons->GetPendingCommandCount() > 0);
    return isLoading && (bands == BandState::Opening || bands == BandState::Shown) && !ScriptMgr().IsCutSceneRunning;
}

}  // namespace

void GlobalInGameDatas_G::Init()
{
    BaseInGameDatas_G::Init();
    SetGroup(UpdateGroup::InGamePages);
}

bool GlobalInGameDatas_G::MarkUsed()
{
    if (!BaseInGameDatas_G::MarkUsed())
        return false;
    Sounds.MarkUsed();
    for (const Handle_K material : { SmellRibbon, SmellGlow, FootPrint })
        Mark(material);
    for (const Handle_K bitmap : StockBitmaps)
        Mark(bitmap);
    return true;
}

void GlobalInGameDatas_G::LookUpMaterials()
{
    BaseInGameDatas_G::LookUpMaterials();
    SmellRibbon = FindMaterial("SMELL_RIBBON");
    SmellGlow   = FindMaterial("SMELL_GLOW");
    FootPrint   = FindMaterial("FOOTPRINT");
    for (size_t i = 0; i < StockBitmaps.size(); ++i) {
        String_K<16> name;
        name.Sprintf("HUD_%02zu", i);
        StockBitmaps[i] = FindMaterial(name);
    }
}

Handle_K GlobalInGameDatas_G::GetStockBitmap(int index) const
{
    return index >= 0 && index < StockBitmapCount ? StockBitmaps[static_cast<size_t>(index)] : Handle_K();
}

void GlobalInGameDatas_G::Update(float dt)
{
    constexpr float longestStep = 0.1f;  // it is still seen to fade

    UpdateFade(std::max(dt, std::min(ScriptMgr().PadChecker->GetPictureTime(), longestStep)));  // slow pictures aren't dark for longer
    UpdateBands(dt);
    const bool isSeen = GetFadeCover() < 1 || ScriptMgr().Debug.NoFadeAndStrip || gData.MovieMgr->IsPlaying();
    gData.MainRdr->Flags.Put(RenderFlag::Covered, !isSeen);
    gData.MainRdr->Flags.Put(RenderFlag::Hurried, IsSceneOnItsWay(GetBandState()));
    if (!ScriptMgr().Paused) {
        UpdateTexts(ScriptMgr().PadChecker->GetPictureTime());
        Signal.Update(dt);
        CutScene.UpdateSkipHint(dt);
    }
    if (!CompletionDisplay || ScriptMgr().IsGameplayBlocked())
        return;
    CompletionTimer += dt;
    if (CompletionTimer >= CompletionPeriod) {
        CompletionTimer = 0;
        CompleteNextMission();
    }
}

void GlobalInGameDatas_G::Draw(Viewport_K& viewport)
{
    const Canvas canvas(viewport);

    if (!MenuManager_G::FindOpen())  // a menu dims the picture itself, and stays bright
        DimPicture(canvas);
    if (!IsHudHidden())
        DrawTexts(canvas);
    if (!ScriptMgr().Debug.NoInterface && !ScriptMgr().Paused)
        Signal.Draw(canvas);
    if (!ScriptMgr().Debug.NoFadeAndStrip)
        DrawCover(canvas);
    if (!ScriptMgr().Debug.NoInterface)
        CutScene.Draw(canvas);
}

void GlobalInGameDatas_G::StartFadeOut(float duration, EndMessage end, FadeStyle style)
{
    ActivateDraw(ScreenLayer);
    BaseInGameDatas_G::StartFadeOut(duration, end, style);
}

void GlobalInGameDatas_G::StartFadeIn(float duration, EndMessage end, FadeStyle style)
{
    ActivateDraw(ScreenLayer);
    BaseInGameDatas_G::StartFadeIn(duration, end, style);
}

void GlobalInGameDatas_G::StartStrips(float duration, float size, EndMessage end)
{
    ActivateDraw(ScreenLayer);
    BaseInGameDatas_G::StartStrips(duration, size, end);
}

// ---- The game plays itself -------------------------------------------------------------------------

void GlobalInGameDatas_G::SetCompletionDisplay(bool on)
{
    CompletionDisplay = AutoCompletionMarker = on;
    if (on)
        gData.Cons->InterpretLine(Lines::DisplayFps());
}

void GlobalInGameDatas_G::CompleteNextMission()
{
    ScriptManager_G&      scripts = ScriptMgr();
    InGamePlayer_G* const player  = InGamePlayer_G::OfFirstPlayer();
    if (!player || (OnlyLevel >= 0 && OnlyLevel != scripts.FindLevelIndex(scripts.CurrentLevel.Get())))
        return;

    player->UpdateInterfacesToBeDrawn();
    const MissionRecord* const guide = player->GetGuideRecord();
    if (!guide || scripts.MissionMgr->WinMission(guide))
        return;
    if (MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(guide))
        volume->StartMission(true);
}
