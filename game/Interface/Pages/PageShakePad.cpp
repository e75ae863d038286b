#include "Interface/Pages/PageShakePad.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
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
    constexpr Rect2D place{ 0.05f, 0.7f, 0.9f, 0.1f };
    constexpr float  scale = 1.4f, swing = 8, swingRate = 14;

    Rect2D box = VirtualScreen.Part(place);
    box.X += swing * std::sin(StateTime * swingRate);
    Owner->DrawText({ .Id = TextId::ShakePad, .Box = box, .Color = Colors::Gold, .Scale = scale });
}
