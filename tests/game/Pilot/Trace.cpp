/*
 * Writes one line of text for each frame, so that two runs can be compared as files. SeePicture
 * leaves a checksum behind, and EndFrame puts it at the end of its line, after heroes, cameras,
 * fade, corners and sound.
 */
#include "game/Pilot/Trace.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"

#include <string_view>

namespace {

size_t GetChecksum(std::span<const std::byte> bytes)
{
    // It goes by the raw bytes, so even 0.0 and -0.0 in the sound make a difference.
    return std::hash<std::string_view>()({ reinterpret_cast<const char*>(bytes.data()), bytes.size() });
}

void Print(std::FILE* file, std::string_view what, const Vec3f& place)
{
    // The %a format gives a float's exact value in hexadecimal, where rounded decimals could hide
    // a small difference. The length is passed along because a string_view needn't end with a
    // zero.
    std::fprintf(file, " %.*s %a %a %a", static_cast<int>(what.size()), what.data(), place.x, place.y, place.z);
}

}  // namespace

// Opened for appending: an older trace at that path is kept and goes on.
Trace::Trace(const char* path) : File(std::fopen(path, "a"), &std::fclose)
{
    if (!File)
        throw std::runtime_error(std::string("can't write ") + path);
}

void Trace::SeePicture(const platform::Image& picture)
{
    // It stays until the next picture, so frames without one repeat it; before the first it is 0.
    Seen = GetChecksum(picture.Levels.front());
}

void Trace::EndFrame(int frame, size_t drawn, std::span<const float> heard)
{
    constexpr int players = 2;

    std::fprintf(File.get(), "%d", frame);
    const Game_K* const game = gData.GameMgr->GetGame(0);
    for (int player = 0; player < players; ++player) {
        const auto* const hero = game ? dynamic_cast<const Player_G*>(game->GetCharacter(player)) : nullptr;
        // A player without a hero or a camera leaves those words out of the line.
        if (hero && hero->GetCreatureMover())
            Print(File.get(), GetStateInfo(hero->GetCreatureMover()->GetState()).Name, hero->GetCreatureMover()->GetPosition());
        if (const Camera_K* const camera = gData.MainRdr->GetViewport(player).GetCamera()) {
            Print(File.get(), "eye", camera->GetPosition());
            Print(File.get(), "target", camera->GetTarget());
            std::fprintf(File.get(), " fov %a near %a", camera->GetFov(), camera->GetNear());
        }
    }
    std::fprintf(File.get(), " cover %a", static_cast<double>(ScriptMgr().Hud ? ScriptMgr().Hud->GetFadeCover() : 0));
    std::fprintf(File.get(), " drawn %zx heard %zx seen %zx\n", drawn, GetChecksum(std::as_bytes(heard)), Seen);
}
