// The camera's life, and the orders that it takes.

#include "Camera/CameraMove_G.h"

#include "Agents/CameraAgent_K.h"
#include "Base/Sixtieths_K.h"
#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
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

// Tells whether a sphere of radius 1 around the point touches a box volume whose agent is of the
// CameraFxVolume kind. The sweep has no length, so it is a plain overlap test. At most eight hits
// are looked at, and a hit without a node or a living agent counts as none.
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
    // A camera of another class also gives null, so callers have to check even when the player has
    // a camera agent.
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
    NoPadLook = false;
    // An order that still waits for the next Update is dropped here.
    NextMode.reset();
    Lens.Reset();
    Placed.ResetPlacedDefaults();
    Following.Reset();
    Fog.ClearValues();

    // The mode is set directly and not through NextMode, so EnterNextMode doesn't run for it. That
    // is why BeginsAnew is set by hand below.
    Shot.Mode              = CameraOrder::FollowPlayer;
    Shot.Command           = {};
    Shot.Command.Placement = CameraCommand::Near;
    Shot.Fov               = K_Pi / 2;
    Shot.BeginsAnew        = true;
    Shot.CutOnModeChange   = true;
    Shot.ProbeLift         = 0;
    Shot.UseLookDir        = false;
    Shot.FlatTarget        = false;
    Shot.FirstView.reset();
}

void CameraMove_G::OnDeactivate()
{
    Lens.Clear();
}

void CameraMove_G::SetGame(HandleTo<Game_K> game)
{
    CameraEngineZone_K::SetGame(game);
    Fog.AttachToGame(game);
}

// ---- Orders --------------------------------------------------------------------------------------------------------

void CameraMove_G::SendCommand(CameraOrder order, const CameraCommand* command)
{
    constexpr float usualShake = 0.3f;

    // Switches and shakes act at once. Orders that carry a value go to TakeCommand and need a
    // command. Whatever is left is a mode, which waits in NextMode until Update.
    switch (order) {
    case CameraOrder::Cut: Shot.CutOnModeChange = true; return;
    case CameraOrder::IgnorePad: NoPadLook = true; return;
    case CameraOrder::ObeyPad: NoPadLook = false; return;

    case CameraOrder::Smooth:
        Shot.CutOnModeChange = false;
        if (command)
            Placed.SetDamping(command->EyeDamping, command->TargetDamping);
        return;

    case CameraOrder::Shake: return Lens.Shake(command ? command->ShakeStrength : usualShake);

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

    // Without a command RequestMode keeps the last one, and the node of an earlier order would
    // live on in it.
    case CameraOrder::FollowPlayer: Shot.Command.LookNode = {}; [[fallthrough]];
    default: return RequestMode(order, command);
    }
}

void CameraMove_G::ShowFrom(const Vec3f& eye, const Vec3f& target, float fov)
{
    // Both later orders request a mode and replace the stored command, so only EyeAt's mode and
    // field of view survive. The target isn't lost, because TakeCommand has already copied it into
    // the shot.
    SendCommand(CameraOrder::Cut);
    SendCommand(CameraOrder::LookAt, { .Pos = target });
    SendCommand(CameraOrder::EyeAt, { .Pos = eye, .Fov = fov });  // the last one counts
}

void CameraMove_G::TakeCommand(CameraOrder order, const CameraCommand& command)
{
    constexpr float mostDown = 0.2f, mostUp = 0.1f;  // radians

    switch (order) {
    case CameraOrder::SetLookDir:
        Shot.UseLookDir      = true;
        Shot.Command.LookDir = Unit(command.LookDir);
        return;
    case CameraOrder::SetDir:
        // A vector too short to have a direction is dropped, and the former one stays.
        if (command.Dir.GetNorm() >= K_Epsilon)
            Shot.Command.Dir = ClampDirPitch(Unit(command.Dir), mostDown, mostUp);
        return;
    case CameraOrder::SetFlatTarget: Shot.FlatTarget = command.FlatTarget; return;
    case CameraOrder::SetPos: Shot.Command.Pos = command.Pos; return;
    // Wanted and present eye are set together, so no way is left to glide along. GetEye answers
    // the new place even before the next Update.
    case CameraOrder::EyeAt: Shot.WantedEye = Shot.Eye = command.Pos; return RequestMode(order, &command);
    case CameraOrder::LookAt: Shot.WantedTarget = Shot.Target = command.Pos; return RequestMode(order, &command);
    default: return;
    }
}

void CameraMove_G::RequestMode(CameraOrder mode, const CameraCommand* command)
{
    // Of several requests before an Update the last wins. The command below is stored at once,
    // though, so until then the old mode stands beside the new command.
    NextMode = mode;
    if (command) {
        // This replaces the whole command, also what SetDir and SetPos have stored. Send those
        // after the mode order, not before it.
        Shot.Command         = *command;
        // A look direction comes in only through SetLookDir, which brings it to unit length.
        Shot.Command.LookDir = {};
    }
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void CameraMove_G::Update(float dt)
{
    World_K* const world = GetViewportWorld();
    // Without a world the whole frame is skipped, and a requested mode goes on waiting.
    if (!world)
        return;
    Lens.Clear();
    if (!NoPadLook)
        Shot.PadLook = ReadPadLook(Follow.Get());
    Lens.StepShake(dt);
    // Comes before the branches below, so that an order sent since the last frame already shapes
    // this one.
    if (NextMode)
        EnterNextMode(*world);

    if (IsFollowing())
        Following.UpdateFollow(GetFollowed(), *GetViewport(), Follow.Get(), dt);
    else if (Shot.IsPlaced())
        UpdatePlaced(*world, dt);

    // Fog and effects read the viewport's camera, so they follow the step that moves it.
    UpdateFog(dt);
    PlaceEffects(dt);
}

void CameraMove_G::EnterNextMode(World_K& world)
{
    // Taking the request out lets each be entered just once. The caller must have checked that
    // there is one.
    Shot.Mode = *std::exchange(NextMode, std::nullopt);
    // FollowNode begins its view anew each time, FollowPlayer only when the command asks for Snap.
    if (Shot.IsPlaced())
        Placed.EnterPlacedMode(world);
    else if (Shot.Mode == CameraOrder::FollowNode || (IsFollowing() && Shot.Command.Snap))
        Shot.BeginsAnew = true;
}

CameraSubject CameraMove_G::GetFollowed() const
{
    if (Shot.Mode == CameraOrder::FollowNode) {
        const Agent_K* const agent = Shot.Command.LookNode ? Shot.Command.LookNode->AgentHdl.Get() : nullptr;
        // The flag is what allows the cast below: an agent without a mover gives an empty subject.
        if (!agent || !agent->AgentFlags.Has(AgentFlag::HasMover))
            return {};
        ObjectMove_K* const mover = static_cast<const MovingAgent_K*>(agent)->GetMover().Get();
        return { mover, mover ? mover->GetNode() : nullptr, nullptr };
    }

    Node_K* const  node       = Follow ? Follow->GetNode() : nullptr;
    Agent_K* const agent      = node ? node->AgentHdl.Get() : nullptr;
    // Guards the cast to a creature in the same way. Anything else is followed by mover and node
    // alone.
    const bool     isCreature = agent && agent->Kind.Has(AgentKind::Creature);
    return { Follow.Get(), node, isCreature ? static_cast<Creatures_G*>(agent) : nullptr };
}

Vec3f CameraMove_G::GoWhereHeIsSeenWhole(const std::optional<Vec3f>& work)
{
    // In a placed mode nothing moves, and the answer is the present eye.
    return IsFollowing() ? Following.GoWhereHeIsSeenWhole(GetFollowed(), work) : Shot.Eye;
}

void CameraMove_G::UpdatePlaced(World_K& world, float dt)
{
    Placed.UpdatePlaced(world, dt);
    // Placed works on this same Shot, so the distance is measured from the eye as this frame has
    // left it.
    Lens.ApplyToCamera(Shot, QueryZoneClearDistance(world, Shot.Eye));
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

    // The place tested lies ahead of the eye, not at it. With a direction of length 1, an eye at z
    // = 10 that looks along +z tests around z = 13, which the sphere widens to 12 to 14.
    if (IsInCameraFxVolume(*GetViewportWorld(), camera->GetPosition() + camera->GetDirection() * lookAhead))
        agent->StopAllEffects();
    else
        agent->StartAllEffects();
}
