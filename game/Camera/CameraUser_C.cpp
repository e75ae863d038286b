/*
 * Flies the camera of one viewport by the first player's input and carries him and the fog with
 * it. Update looks the viewport up afresh each frame, lets Fly move the camera node, and then
 * passes the viewport's world and camera to the fog tracker, also when Fly has turned back early.
 * OnActivate ties that tracker to the game of the viewport's world.
 */
#include "Camera/CameraUser_C.h"

#include "Camera/CameraMaths.h"
#include "Creatures/Player_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Services/InputPlatForm_K.h"

namespace {

// For each step of a stick, which counts to 255.
constexpr float FlightSpeed = 0.05f;  ///< units a second
constexpr float TurnSpeed   = 0.01f;  ///< radians a second

constexpr float ClimbSpeed = 5;

// The actions are subtracted first, so two pressed equally cancel out; the dead zone then works on
// the 255 scale that the speeds above are made for. A result of 200 flies 200 * 0.05 = 10 units a
// second.
float ReadAxis(const Player_G& player, InputAction more, InputAction less)
{
    constexpr float fullWay = 255, deadZone = 96;
    return K_DeadZone((player.GetInputAction(more).Value - player.GetInputAction(less).Value) * fullWay, deadZone);
}

float ReadButton(const Player_G& player, InputAction button)
{
    return player.GetInputAction(button).Value > 0.5f ? 1 : 0;
}

}  // namespace

Viewport_K* CameraUser_C::GetViewport() const
{
    return ViewportIndex >= 0 && ViewportIndex < gData.MainRdr->GetSplitCount() ? &gData.MainRdr->GetViewport(ViewportIndex) : nullptr;
}

void CameraUser_C::OnActivate()
{
    if (const Viewport_K* viewport = GetViewport())
        Fog.AttachToGame(gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(viewport->World)));
}

void CameraUser_C::Update(float dt)
{
    Viewport_K* const viewport = GetViewport();
    if (!viewport)
        return;
    Fly(*viewport, dt);
    Fog.Follow(viewport->World.Get(), viewport->Camera.Get(), dt);
}

void CameraUser_C::Fly(Viewport_K& viewport, float dt)
{
    const Player_G* const player = Friends_G::GetPlayer(0);
    Camera_K* const       camera = viewport.GetCamera();
    if (!player || !camera || player->GetInputContext() < 0 || PadIndex >= gData.InputMgr->GetDeviceCount())
        return;

    Vec3f       position = camera->GetPosition();
    Vec3f       view     = camera->GetDirection();
    // Neither is normalised: with a unit view pitched 60 degrees up or down both have length 0.5,
    // so strafing and climbing go at half speed.
    const Vec3f left     = K_UpAxis.Cross(view);
    const Vec3f down     = left.Cross(view);

    position += view * (ReadAxis(*player, InputAction::Up, InputAction::Down) * FlightSpeed * dt);
    position -= left * (ReadAxis(*player, InputAction::Right, InputAction::Left) * FlightSpeed * dt);
    position += down * ((ReadButton(*player, InputAction::MiniGame7) - ReadButton(*player, InputAction::MiniGame5)) * ClimbSpeed * dt);
    view = TurnAbout(down, ReadAxis(*player, InputAction::CameraRight, InputAction::CameraLeft) * TurnSpeed * dt).RotateVec3(view);
    view = TurnAbout(left, ReadAxis(*player, InputAction::CameraDown, InputAction::CameraUp) * TurnSpeed * dt).RotateVec3(view);

    Node_K& node = *viewport.Camera.Get();
    camera->SetTarget(position + view);
    node.SetPosition(position);
    node.InvalidateTransform();
    node.UpdateTransform();
    // He is put at the point looked at, one view length ahead of the eye.
    if (CreaturesMove_G* mover = player->GetCreatureMover())
        mover->TeleportAndHold(position + view, true);
}
