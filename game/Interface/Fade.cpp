#include "Interface/Fade.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"

#include <utility>

namespace {

/// Null for the computer's players, who have no view of their own.
BaseInGameDatas_G* FindScreenOf(const Creatures_G& creature)
{
    const auto* const     player  = creature.IsPlayer() ? static_cast<const Player_G*>(&creature) : nullptr;
    InGamePlayer_G* const own     = player ? player->GetHud() : nullptr;
    const bool            isSplit = creature.GetGame() && creature.GetGame()->GetViewportCount() > 1;
    if (!own || !(isSplit || own->IsFadeRunning()))
        return ScriptMgr().Hud.Get();
    return player->IsComputerDriven() ? nullptr : own;
}

void Darken(PictureCover& screen, float duration, EndMessage end = {})
{
    screen.HoldDark(Dark::Fade);
    screen.StartFadeOut(duration, end);
}

void BringBack(PictureCover& screen, float duration)
{
    screen.HoldDark(Dark::Fade);  // a scene may have left it dark
    screen.LetGo(Dark::Fade, duration);
}

}  // namespace

void EndMessage::Send()
{
    const EndMessage message = std::exchange(*this, {});
    if (auto* const agent = dynamic_cast<ABC_Agent*>(message.Target.GetObject()); agent && message.Id != 0)
        gData.ScriptMgr->SendMessage(message.Id, *agent, message.Value);
}

namespace Fade {

void Out(float duration, EndMessage end)
{
    Darken(*ScriptMgr().Hud.Get(), duration, end);
}

void In(float duration)
{
    BringBack(*ScriptMgr().Hud.Get(), duration);
}

bool IsRunning()
{
    return ScriptMgr().Hud->IsFadeRunning();
}

void Hold(Dark why)
{
    ScriptMgr().Hud->HoldDark(why);
}

void LetGo(Dark why)
{
    ScriptMgr().Hud->LetGo(why, UsualTime);
}

void BeginShow(float duration)
{
    if (ScriptMgr().Hud->IsCoveringPicture())
        ScriptMgr().Hud->StartFadeIn(duration);
}

void EndShow(float duration)
{
    ScriptMgr().Hud->ReturnToHolders(duration);
}

void Out(const Creatures_G& whose, float duration)
{
    if (BaseInGameDatas_G* const screen = FindScreenOf(whose))
        Darken(*screen, duration);
}

void In(const Creatures_G& whose, float duration)
{
    if (BaseInGameDatas_G* const screen = FindScreenOf(whose))
        BringBack(*screen, duration);
}

bool IsRunning(const Creatures_G& whose)
{
    const BaseInGameDatas_G* const screen = FindScreenOf(whose);
    return screen && screen->IsFadeRunning();
}

bool IsDark(const Creatures_G& whose)
{
    const BaseInGameDatas_G* const screen = FindScreenOf(whose);
    return screen && screen->GetFadeCover() >= 1;
}

void OpenBands(float duration, float size, EndMessage end)
{
    ScriptMgr().Hud->StartStrips(duration, size, end);
}

void CloseBands(float duration, float size, EndMessage end)
{
    ScriptMgr().Hud->StopStrips(duration, size, end);
}

bool AreBandsOpen()
{
    return ScriptMgr().Hud->GetBandState() != BandState::Off;
}

}  // namespace Fade
