#include "Interface/Fade.h"

#include "Creatures/Player_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"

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

}  // namespace

void EndMessage::Send()
{
    const EndMessage message = std::exchange(*this, {});
    if (auto* const agent = dynamic_cast<ABC_Agent*>(message.Target.GetObject()); agent && message.Id != 0)
        gData.ScriptMgr->SendMessage(message.Id, *agent, message.Value);
}

namespace Fade {

void Out(float duration, EndMessage end, FadeStyle style)
{
    ScriptMgr().Hud->StartFadeOut(duration, end, style);
}

void In(float duration, EndMessage end, FadeStyle style)
{
    ScriptMgr().Hud->StartFadeIn(duration, end, style);
}

bool IsRunning()
{
    return ScriptMgr().Hud->IsFadeRunning();
}

bool IsDarkNext()
{
    return gData.Cons->IsCommandPending(Lines::StartFadeToBlack(0)) || AfterMission::IsAboutToMove();
}

void Out(const Creatures_G& whose, float duration)
{
    if (BaseInGameDatas_G* const screen = FindScreenOf(whose))
        screen->StartFadeOut(duration);
}

void In(const Creatures_G& whose, float duration)
{
    if (BaseInGameDatas_G* const screen = FindScreenOf(whose))
        screen->StartFadeIn(duration);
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
