#include "Interface/Pages/PageHumanDanger.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Movement/PlayerMove_G.h"

bool PageHumanDanger::IsToBeDrawn() const
{
    const Player_G* const     player = ScriptMgr().GetPlayer(0);
    const PlayerMove_G* const mover  = player ? player->GetPlayerMover() : nullptr;
    return IsOnePlayerGame() && mover && mover->HasDangerWatchers();
}

void PageHumanDanger::Draw(Viewport_K& viewport)
{
    if (!Owner->Sight.IsOpen())  // who sees him matters more, and stands in the same place
        Owner->DrawSprite({ .Icon = Icon, .Box = Owner->GetCanvas().KeepShape(VirtualScreen.Part(PageHumanSight::IconPlace)) });
}
