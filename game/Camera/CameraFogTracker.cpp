/*
 * Lays the level's fog in front of a camera and lets its colour and scale drift towards those of
 * the zone below. AttachToGame has to find the fog's node first, since Follow, SetTargets and
 * Update do nothing without it. Each Follow may search for a zone, which sets new targets, and
 * then blends towards them. The blended values go into the camera's own fog record; the node
 * itself is written only with the first targets after a clear or an attach.
 */
#include "Camera/CameraFogTracker.h"

#include "Camera/CameraMaths.h"
#include "Collision/CollisionHit_K.h"
#include "Flow/Defines.h"
#include "Games/Game_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/HFog_K.h"
#include "Scene/World_K.h"

namespace {

HFog_K* FogOf(const Node_K* node)
{
    return node && node->Object && node->Object->Type == GeometryType::HeightFog ? static_cast<HFog_K*>(node->Object) : nullptr;
}

}  // namespace

// Keeps the fog node and the level's values, which only AttachToGame sets.
void CameraFogTracker::Reset()
{
    LinkToCamera = false;
    ClearValues();
}

void CameraFogTracker::ClearValues()
{
    FirstUpdate = true;
    HasTargets  = false;
    // A timer of 0 makes the next Follow search at once.
    DeltaFog = Delta = SearchTimer = 0;
}

void CameraFogTracker::AttachToGame(HandleTo<Game_K> game)
{
    const World_K* const world = game ? game->GetWorld() : nullptr;
    const Node_K* const  root  = world ? world->GetRoot() : nullptr;
    if (!root)
        return;
    HasTargets = false;

    const Node_K* node = root->FirstSon;
    while (node && !FogOf(node))
        node = node->NextBrother;
    if (!node)
        return;
    FogNode = node;
    ReadFogDefines(*node);
    // The root's own fog supplies the values if it has one, yet the node to be placed is still the
    // son's.
    const HFog_K& fog = FogOf(root) ? *FogOf(root) : *FogOf(node);
    LevelColor = TargetColor = Color = fog.Color;
    LevelSize = Size = TargetScale = Scale = fog.Scale;
}

void CameraFogTracker::ReadFogDefines(const Node_K& node)
{
    const std::optional<DefineLine> delta = GetAgentDefine(&node, "DELTAFOG");
    // A zone without the define gets 0, so it doesn't inherit the last zone's share; negative
    // shares count as 0 too.
    DeltaFog                              = delta ? K_MaxFloat(delta->Float(), 0) : 0;
    LinkToCamera                          = GetAgentDefine(&node, "LINKTOCAMERA").has_value();
}

bool CameraFogTracker::SetTargets(const Vec3f& color, const Vec3f& scale)
{
    HFog_K* const fog = FogOf(FogNode.Get());
    if (!fog || (color.IsEqual(TargetColor) && scale.IsEqual(TargetScale)))
        return false;
    TargetColor = color;
    TargetScale = scale;
    // The exchange answers the old flag, so only the first targets are taken at once; later ones
    // are left to Blend.
    if (!std::exchange(HasTargets, true)) {
        fog->Color = Color = color;
        fog->Scale = Scale = scale;
    }
    return true;
}

void CameraFogTracker::Follow(World_K* world, const Node_K* camera, float dt)
{
    constexpr float searchPeriod = 0.5f, searchWay = 2;

    if (!world || !camera || !FogNode)
        return;
    const Vec3f position = camera->GetWorldPosition();
    SearchTimer -= dt;
    // A fast camera doesn't wait for the timer: at 0.6 units a frame it searches every fourth
    // frame, after 2.4 units.
    if (SearchTimer <= 0 || Vec3f::Distance(position, LastPosition) > searchWay) {
        LastPosition = position;
        SearchTimer  = searchPeriod;
        FindFogAt(*world, position);
    }
    Update(camera, dt);
}

void CameraFogTracker::FindFogAt(World_K& world, const Vec3f& position)
{
    constexpr float reach = 20;

    CollisionHit_K hit;
    if (!world.QueryRay({ position, reach, -K_UpAxis }, hit, { SurfaceFlag::Solid, HitKind::Floors }, {}))
        return;
    // The nearest enabled fog above the ground that was hit wins, so a zone within a zone counts
    // first.
    const Node_K* zone = hit.Node;
    while (zone && !(FogOf(zone) && FogOf(zone)->Enabled))
        zone = zone->Father;
    if (!zone)
        return;

    // The level's own fog no longer shows what it was given: it is the one that is being changed.
    const bool isOwn = zone == FogNode.Get();
    Size             = isOwn ? LevelSize : FogOf(zone)->Scale;
    // This scale lasts only until Update, which works it out anew from Size unless the node's
    // world scale is 0.
    SetTargets(isOwn ? LevelColor : FogOf(zone)->Color, Size * zone->WorldScale);
    ReadFogDefines(*zone);
}

void CameraFogTracker::Update(const Node_K* cameraNode, float dt)
{
    Node_K* const node   = FogNode.Get();
    auto* const   camera = cameraNode ? dynamic_cast<Camera_K*>(cameraNode->Object) : nullptr;
    if (!FogOf(node) || !camera)
        return;

    // With a depth of 40, a share of 0.25 and a world scale of 2, the offset is 10 and the target
    // (40 + 10) / 2 = 25 on each axis.
    const float depth  = LinkToCamera ? camera->GetFar() : Size.x;
    const float offset = DeltaFog * depth;
    if (node->WorldScale != 0)
        TargetScale = Vec3f{ 1, 1, 1 } * ((depth + offset) / node->WorldScale);
    Blend(offset, dt);

    // A fog gets thicker downwards, so its up axis is laid along the view, towards the camera.
    const Vec3f eye  = cameraNode->GetWorldPosition();
    const Vec3f back = Unit(eye - camera->GetTarget());
    // The inverses bring both into the node's own space. With a Scale.x of 50 and a Delta of 10,
    // the fog's place is 40 in front of the eye.
    camera->Fog      = {
             .Node     = FogNode,
             .Rotation = node->GetInvRotation() * Quat::FromTo(K_UpAxis, back),
             .Position = node->GetInvWorldMatrix().TransformPoint(eye + back * (Delta - Scale.x)),
             .Scale    = Scale,
             .Color    = Color,
    };
    camera->PlaceFog();
}

void CameraFogTracker::Blend(float offset, float dt)
{
    constexpr float damping = 1.1f;

    // Update gets here only with a fog and a camera, so frames without them don't use up the jump.
    const bool atOnce = std::exchange(FirstUpdate, false);
    Color             = atOnce ? TargetColor : DampVec3Linear(Color, TargetColor, damping, dt);
    Scale             = atOnce ? TargetScale : DampVec3Linear(Scale, TargetScale, damping, dt);
    Delta             = atOnce ? offset : DampFloatLinear(Delta, offset, damping, dt);
}
