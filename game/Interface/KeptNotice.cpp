#include "Interface/KeptNotice.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"

void KeepNotice(int textId, int player)
{
    if (ScriptMgr().Hud->IsHudHidden())
        return;  // it would be told when the film is over
    ScriptMgr().Hud->ShowNotice(textId, 0, player);
    ScriptMgr().Hud->EndInGameText(textId, 0);  // unless the next frame calls for it again
}
