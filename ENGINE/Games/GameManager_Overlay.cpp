/*
 * Writes each player's position, and the near and far distance of the view's camera, as text into
 * the viewport that belongs to the player. It walks the games on screen slot by slot.
 */
#include "Games/GameManager_K.h"

#include "Agents/LodAgent_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"

#include <array>
#include <cstdio>

void GameManager_K::DrawDebugOverlay() const
{
    constexpr Vec4f white{ 1, 1, 1, 1 };
    constexpr float left = 80, playerHeight = 20, lineHeight = 16;

    // Text height used so far in each viewport, so players who share one don't start on the same
    // line. In a view whose Y is 100, the first position stands at 120 and its camera line at 136.
    std::array<float, Renderer_K::SplitViewports> lines{};
    for (int i = 0; i < Games.GetCount(); ++i) {
        const Game_K* const game = GetGame(i);
        for (int player = 0; game && game->IsOnScreen() && player < game->GetPlayerSlotCount(); ++player) {
            Vec3f position;
            if (!game->GetPlayerPosition(position, player))
                continue;
            const auto* const character = dynamic_cast<LodAgent_K*>(game->GetCharacter(player));
            const int         word      = character ? character->GetPlayerWord() : 0;
            // Without a LodAgent_K character, or with a word outside the split viewports, view 0
            // is used, which keeps the array index in range.
            const int         index     = word >= 0 && word < Renderer_K::SplitViewports ? word : 0;
            const Viewport_K& view      = gData.MainRdr->GetViewport(index);
            lines[index] += playerHeight;
            const Vec2f place{ static_cast<float>(view.X) + left, static_cast<float>(view.Y) + lines[index] };

            char text[128];
            std::snprintf(text, sizeof text, "(%.02f,%.02f,%.02f)", position.x, position.y, position.z);
            gData.MainRdr->DrawText2D(place, text, white);
            if (const Camera_K* camera = view.GetCamera()) {
                std::snprintf(text, sizeof text, "Cam (N=%.02f,F=%.02f)", camera->GetNear(), camera->GetFar());
                gData.MainRdr->DrawText2D({ place.x, place.y + lineHeight }, text, white);
            }
        }
    }
}
