/*
 * Draws the icon of a danger to the player in the place that PageHumanSight defines for its own.
 * IsToBeDrawn asks the first player's mover for danger watchers, and Draw still holds back while
 * the sight page is open.
 */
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
    // In shares of the icon's box: from -0.14 to 1.14, a margin of 0.14 on each side.
    constexpr Rect2D aroundIcon{ -0.14f, -0.14f, 1.28f, 1.28f };

    if (!Icon.IsValid() || Owner->Sight.IsOpen())  // who sees him matters more, and stands in the same place
        return;
    const Canvas canvas = Owner->GetCanvas();
    const Rect2D box    = canvas.KeepShape(VirtualScreen.Part(PageHumanSight::IconPlace));
    Owner->DrawPanel(canvas, box.Part(aroundIcon), PanelOpacity);
    Owner->DrawSprite({ .Icon = Icon, .Box = box });
}
