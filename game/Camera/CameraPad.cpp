/*
 * Reads how the player wants the view turned in this frame, from the pad and from the mouse. Both
 * readers first check whom the camera follows and whether a winner is shown, and give zero when he
 * may not steer. Otherwise they apply the inversion settings of the game manager, so that callers
 * needn't know of them.
 */
#include "Camera/CameraPad.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Globals_K.h"
#include "Missions/AfterMission.h"
#include "Movers/LodMove_K.h"
#include "Progress/GameMgr_G.h"
#include "Services/InputPlatForm_K.h"

namespace {

/// In a game of several all want to see him, and whoever still plays on would turn the view away.
bool IsWinnerShown()
{
    return ScriptMgr().GameToBePlayed && AfterMission::Get().IsUnderWay();
}

}  // namespace

CameraPadLook ReadPadLook(const LodMove_K* followed)
{
    constexpr float deadZone = 0.5f;

    const Agent_K* const owner = followed ? followed->GetOwner() : nullptr;
    if (!owner || !owner->Kind.Has(AgentKind::Player) || IsWinnerShown())
        return {};

    const auto& player = static_cast<const Player_G&>(*owner);
    const auto  axis   = [&](InputAction more, InputAction less) {
        // Opposite inputs cancel before the dead zone applies: 0.8 against 0.6 leaves 0.2, which
        // is below 0.5.
        return K_DeadZone(player.GetInputAction(more).Value - player.GetInputAction(less).Value, deadZone);
    };
    const GameMgr_G& settings = *ScriptMgr().GameMgr;
    return {
        .X        = axis(InputAction::CameraLeft, InputAction::CameraRight) * (settings.InvertX ? -1.0f : 1.0f),
        .Y        = axis(InputAction::CameraUp, InputAction::CameraDown) * (settings.Options.InvertY ? 1.0f : -1.0f),
        .Recentre = player.GetInputAction(InputAction::CameraReset).Pressed,
    };
}

/// There is one mouse: on a split screen it is the first player's.
Vec2f GetMouseTurn(const Creatures_G* followed)
{
    constexpr Vec2f perStep{ 0.0031f, 0.0021f };

    // With nobody followed the mouse still turns the view, unlike the pad. The cast is reached
    // only after IsPlayer() has held.
    if (!ScriptMgr().Debug.CameraMouseControl || IsWinnerShown()
        || (followed && followed->IsPlayer() && static_cast<const Player_G*>(followed)->GetPlayerIndex() != 0))
        return {};
    const GameMgr_G& settings = *ScriptMgr().GameMgr;
    const float      speed    = settings.GetMouseSpeed();
    return { gData.InputMgr->MouseX * speed * (settings.InvertX ? perStep.x : -perStep.x),
             gData.InputMgr->MouseY * speed * (settings.Options.InvertY ? perStep.y : -perStep.y) };
}
