// The camera's life, the orders that it takes, and its way to the screen.

#include "Camera/CameraMove_G.h"

#include "Agents/CameraAgent_K.h"
#include "Base/Sixtieths_K.h"
#include "Camera/CameraMaths.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/LodMove_K.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"
#include "Services/InputState.h"
#include "Volumes/CameraFxVolumeAgent_G.h"

#include <algorithm>

namespace {

constexpr float ShakeDuration = 1;
constexpr float UsualShake    = 0.3f;

/// Swells and dies away within the shake's second.
Vec3f GetShake(float timeLeft, float strength)
{
    constexpr float perStrength = 0.05f;
    constexpr Vec3f pace{ 30, 40, 50 };  // radians a second

    if (timeLeft <= 0)
        return {};
    const float amplitude = timeLeft * (strength * perStrength) * (ShakeDuration - timeLeft);
    const Vec3f phase     = pace * timeLeft;
    return Vec3f{ std::cos(phase.x), std::cos(phase.y), std::cos(phase.z) } * amplitude;
}

bool IsInCameraFxVolume(World_K& world, const Vec3f& point)
{
    constexpr float radius = 1;

    std::array<CollisionHit_K, 8> hits;
    const int count = world.QuerySweptSphere({ point.x, point.y, point.z, radius }, {}, 0, hits, { 0, HitKind::VolumeBox }, {});
    return std::any_of(hits.begin(), hits.begin() + count, [](const CollisionHit_K& hit) {
        const Agent_K* const agent = hit.Node ? hit.Node->AgentHdl.Get() : nullptr;
        return agent && agent->Kind.Has(AgentKind::CameraFxVolume);
    });
}

}  // namespace

CameraMove_G* CameraMove_G::OfPlayer(const Game_K* game, int player)
{
    const CameraAgent_K* const agent = game ? game->GetCameraAgent(player) : nullptr;
    return agent ? dynamic_cast<CameraMove_G*>(agent->GetCamera()) : nullptr;
}

void CameraMove_G::Init()
{
    CameraEngineZone_K::Init();  // resets
    Fog.Reset();
}

void CameraMove_G::Reset()
{
    CameraEngineZone_K::Reset();
    ResetFollow();
    ResetPlacedDefaults();
    CutOnModeChange = true;

    Mode = CameraOrder::FollowPlayer;
    NextMode.reset();
    Command           = {};
    Command.Placement = CameraCommand::Near;
    Fov               = K_Pi / 2;
    Far               = FirstFar;
    ShakeTime         = -1;
    ShakeStrength     = 1;
    Up = WantedUp = K_UpAxis;
    Fog.ClearValues();
}

void CameraMove_G::SetGame(HandleTo<Game_K> game)
{
    CameraEngineZone_K::SetGame(game);
    Fog.AttachToGame(game);
}

// ---- Orders --------------------------------------------------------------------------------------------------------

void CameraMove_G::SendCommand(CameraOrder order, const CameraCommand* command)
{
    switch (order) {
    case CameraOrder::Cut: CutOnModeChange = true; return;
    case CameraOrder::IgnorePad: NoPadLook = true; return;
    case CameraOrder::ObeyPad: NoPadLook = false; return;

    case CameraOrder::Smooth:
        CutOnModeChange = false;
        if (command) {
            EyeDamping    = command->EyeDamping;
            TargetDamping = command->TargetDamping;
        }
        return;

    case CameraOrder::Shake:
        ShakeTime     = ShakeDuration;
        ShakeStrength = command ? command->ShakeStrength : UsualShake;
        return;

    case CameraOrder::SetLookDir:
    case CameraOrder::SetDir:
    case CameraOrder::SetFlatTarget:
    case CameraOrder::SetPos:
    case CameraOrder::EyeAt:
    case CameraOrder::LookAt:
        if (command)
            TakeCommand(order, *command);
        return;

    case CameraOrder::Reserved7:
    case CameraOrder::Reserved8:
    case CameraOrder::Reserved15: return;

    case CameraOrder::FollowPlayer: Command.LookNode = {}; [[fallthrough]];
    default: return RequestMode(order, command);
    }
}

void CameraMove_G::TakeCommand(CameraOrder order, const CameraCommand& command)
{
    constexpr float mostDown = 0.2f, mostUp = 0.1f;  // radians

    switch (order) {
    case CameraOrder::SetLookDir:
        UseLookDir      = true;
        Command.LookDir = Unit(command.LookDir);
        return;
    case CameraOrder::SetDir:
        if (command.Dir.GetNorm() >= K_Epsilon)
            Command.Dir = ClampDirPitch(Unit(command.Dir), mostDown, mostUp);
        return;
    case CameraOrder::SetFlatTarget: FlatTarget = command.FlatTarget; return;
    case CameraOrder::SetPos: Command.Pos = command.Pos; return;
    case CameraOrder::EyeAt: WantedEye = Eye = command.Pos; return RequestMode(order, &command);
    case CameraOrder::LookAt: WantedTarget = Target = command.Pos; return RequestMode(order, &command);
    default: return;
    }
}

void CameraMove_G::RequestMode(CameraOrder mode, const CameraCommand* command)
{
    NextMode = mode;
    if (command) {
        Command         = *command;
        Command.LookDir = {};
    }
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void CameraMove_G::Update(float dt)
{
    World_K* const world = GetViewportWorld();
    if (!world)
        return;
    ClearLens();

    if (!NoPadLook)
        ReadPadLook();
    if (ShakeTime > 0 && (ShakeTime -= dt) < 0)
        ShakeTime = -1;
    if (NextMode)
        EnterNextMode(*world);

    if (IsFollowing())
        UpdateFollow(*world, dt);
    else if (IsPlaced())
        UpdatePlaced(*world, dt);

    UpdateFog(dt);
    PlaceEffects(dt);
}

void CameraMove_G::EnterNextMode(World_K& world)
{
    Mode = *std::exchange(NextMode, std::nullopt);
    if (!IsFollowing())
        EnterPlacedMode(world);
    else if (Mode == CameraOrder::FollowNode || Command.Snap)
        FollowReset = true;
}

bool CameraMove_G::IsPlaced() const
{
    return (Mode >= CameraOrder::Focus && Mode <= CameraOrder::Forced) || Mode == CameraOrder::EyeAt || Mode == CameraOrder::LookAt;
}

void CameraMove_G::ReadPadLook()
{
    constexpr float deadZone = 0.5f;

    PadLook                    = {};
    const Agent_K* const owner = Follow ? Follow->GetOwner() : nullptr;
    if (!owner || !owner->Kind.Has(AgentKind::Player))
        return;

    const auto& player = static_cast<const Player_G&>(*owner);
    const auto  axis   = [&](InputAction more, InputAction less) {
        return K_DeadZone(player.GetInputAction(more).Value - player.GetInputAction(less).Value, deadZone);
    };
    const GameMgr_G& settings = *ScriptMgr().GameMgr;
    PadLook.Recentre          = player.GetInputAction(InputAction::CameraReset).Pressed;
    PadLook.X                 = axis(InputAction::CameraLeft, InputAction::CameraRight) * (settings.InvertX ? -1.0f : 1.0f);
    PadLook.Y                 = axis(InputAction::CameraUp, InputAction::CameraDown) * (settings.Options.InvertY ? 1.0f : -1.0f);
}

void CameraMove_G::UpdateFog(float dt)
{
    Fog.Follow(GetViewportWorld(), GetViewportCamera(), dt);
}

void CameraMove_G::PlaceEffects(float dt)
{
    constexpr float lookAhead = 3;

    CameraEngineZone_K::PlaceEffects(dt);
    if (CameraFxVolumeAgent_G::GetLiveCount() == 0)
        return;
    const Node_K* const   node   = GetViewportCamera();
    const Camera_K* const camera = node ? GetViewport()->GetCamera() : nullptr;
    auto* const           agent  = node ? dynamic_cast<CameraAgent_K*>(node->AgentHdl.Get()) : nullptr;
    if (!camera || !agent)
        return;

    if (IsInCameraFxVolume(*GetViewportWorld(), camera->GetPosition() + camera->GetDirection() * lookAhead))
        agent->StopAllEffects();
    else
        agent->StartAllEffects();
}

// ---- To the screen -------------------------------------------------------------------------------------------------

void CameraMove_G::OnDeactivate()
{
    ClearLens();
}

void CameraMove_G::ClearLens() const
{
    if (Camera_K* const camera = GetViewport() ? GetViewport()->GetCamera() : nullptr) {
        camera->Blur    = 0;
        camera->Subject = {};
    }
}

void CameraMove_G::UpdateClearDistance(float wanted, float dt, bool snap)
{
    constexpr float damping = 1.1f, maxSpeed = 10;

    ClearDistanceSmooth = snap || ClearDistanceSmooth < 0 ? wanted : DampFloatCapped(ClearDistanceSmooth, wanted, damping, dt, maxSpeed);
}

/// On a split screen the view is shortened while the frames come too slowly.
void CameraMove_G::RegulateFar(float clearDistance)
{
    const float     time = K_Sixtieths(gData.FrameStep), shrink = 3 * time, grow = 0.8f * time;
    constexpr float leastShare = 0.4f;
    constexpr float palRate = 25, usualRate = 29.97f, toSpare = 1.1f;

    if (gData.MainRdr->GetSplitCount() <= 1) {
        Far = clearDistance;
        return;
    }
    const float wantedRate = gData.GameFlag.Has(GameFlagBit::Pal) ? palRate : usualRate;
    const float rate       = gData.MainRdr->GetFrameRate();
    if (rate < wantedRate)
        Far -= shrink;
    if (rate > toSpare * wantedRate && Far < clearDistance)
        Far += grow;
    Far = K_Clamp(Far, leastShare * clearDistance, clearDistance);
}

void CameraMove_G::ApplyToCamera(float fov, float clearDistance, float near)
{
    constexpr float leastDepth = 0.1f;

    Fov = fov;
    RegulateFar(clearDistance);
    Node_K* const   node   = GetViewportCamera();
    Camera_K* const camera = node ? GetViewport()->GetCamera() : nullptr;
    if (!camera)
        return;

    const Vec3f eye = Eye + GetShake(ShakeTime, ShakeStrength);
    camera->SetNear(K_MaxFloat(near, LeastNear));
    camera->SetFar(K_MaxFloat(Far, camera->GetNear() + leastDepth));
    camera->SetTarget(Target);
    camera->SetFov(Camera_K::LimitFov(fov));
    node->SetPosition(eye);
    if (Follow)
        Follow->OnCameraPlaced(eye, Target);
    node->InvalidateTransform();
    node->UpdateTransform();
}
