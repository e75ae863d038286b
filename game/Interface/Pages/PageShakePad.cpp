/*
 * Shows a swinging call while the first player of a one-player game is in the caught state;
 * without a player or mover it stays away.
 */
#include "Interface/Pages/PageShakePad.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Vocabulary/Texts.h"

bool PageShakePad::IsToBeDrawn() const
{
    const Player_G* const        player = ScriptMgr().GetPlayer(0);
    const CreaturesMove_G* const mover  = player ? player->GetCreatureMover() : nullptr;
    return IsOnePlayerGame() && mover && mover->GetState() == ::State::CaughtByHuman;
}

void PageShakePad::Draw(Viewport_K& viewport)
{
    constexpr Vec2f place{ VirtualScreen.Width / 2, 0.75f * VirtualScreen.Height };
    constexpr float scale = 1.1f, swing = 8, swingRate = 14;

    // The sine moves it up to 8 units to either side, one full swing per 0.45 of StateTime.
    DrawCall(place + Vec2f{ swing * std::sin(StateTime * swingRate), 0 }, TextId::ShakePad, Colors::Gold, scale);
}
