#include "Interface/Fade.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"

#include <utility>

void EndMessage::Send()
{
    const EndMessage message = std::exchange(*this, {});
    if (auto* const agent = dynamic_cast<ABC_Agent*>(message.Target.GetObject()); agent && message.Id != 0)
        gData.ScriptMgr->SendMessage(message.Id, *agent, message.Value);
}

namespace Fade {

void Out(float duration, EndMessage end, FadeStyle style)
{
    ScriptMgr().Hud ? ScriptMgr().Hud->StartFadeOut(duration, end, style) : end.Send();
}

void In(float duration, EndMessage end, FadeStyle style)
{
    ScriptMgr().Hud ? ScriptMgr().Hud->StartFadeIn(duration, end, style) : end.Send();
}

bool IsRunning()
{
    return ScriptMgr().Hud && ScriptMgr().Hud->IsFadeRunning();
}

bool IsDark()
{
    return ScriptMgr().Hud && ScriptMgr().Hud->GetFadeCover() >= 1;
}

void OpenBands(float duration, float size, EndMessage end)
{
    ScriptMgr().Hud ? ScriptMgr().Hud->StartStrips(duration, size, end) : end.Send();
}

void CloseBands(float duration, float size, EndMessage end)
{
    ScriptMgr().Hud ? ScriptMgr().Hud->StopStrips(duration, size, end) : end.Send();
}

bool AreBandsOpen()
{
    return ScriptMgr().Hud && ScriptMgr().Hud->GetBandState() != BandState::Off;
}

}  // namespace Fade
