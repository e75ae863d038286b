/*
 * Finds the viewport that ViewportIndex names and, through it, its world and camera node, with
 * null wherever there is nothing. An engine that has moved the node calls PlaceEffects, which sets
 * the effects of the camera's agent in the view. That works from the node's world matrix, so the
 * node must be up to date by then.
 */
#include "Scene/Cameras/CameraEngine_K.h"

#include "Agents/CameraAgent_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/LodMove_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"

void CameraEngine_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Cameras);
}

bool CameraEngine_K::MarkUsed()
{
    if (!Manipulator_K::MarkUsed())
        return false;
    if (Follow)
        Follow->MarkUsed();
    if (Game)
        Game->MarkUsed();
    return true;
}

void CameraEngine_K::OnActivate()
{
    if (Viewport_K* viewport = GetViewport())
        viewport->UpdateProjection();
}

Viewport_K* CameraEngine_K::GetViewport() const
{
    // The default of -1 ends here too, so an engine without a viewport gets null.
    return ViewportIndex >= 0 && ViewportIndex < Renderer_K::ViewportCount ? &gData.MainRdr->GetViewport(ViewportIndex) : nullptr;
}

void CameraEngine_K::PlaceEffects(float dt)
{
    const Viewport_K* const viewport = GetViewport();
    const Node_K* const     node     = GetViewportCamera();
    const Camera_K* const   camera   = viewport ? viewport->GetCamera() : nullptr;
    auto* const             agent    = node ? dynamic_cast<CameraAgent_K*>(node->AgentHdl.Get()) : nullptr;
    // No time has passed when dt is 0, so the effects stay put; a node whose agent is of another
    // type has none to place.
    if (dt == 0 || !camera || !agent)
        return;
    // Four metres in front, at the lower edge of the view, and above that.
    const Vec3f edge  = camera->GetViewVolume().CamPlanes[ViewVolume::Bottom];
    const float depth = K_InverseOrZero(edge.z);
    Vec3f       place = node->GetWorldMatrix().TransformPoint({ edge.x * depth, edge.y * depth, camera->GetNear() + 4 });
    // Added after the transform, so it is upwards in the world however the camera is tilted.
    place.y += 2;
    Vec3f way = node->GetWorldPosition() - place;
    if (!way.SafeNormalize())
        return;
    // Only x and z of the way to the camera enter, so the effects turn towards it but do not pitch
    // with it.
    agent->PlaceEffects(place, Quat::SetAxisAngle(K_Pi, K_ForwardAxis) * Quat::SetAxisAngle(std::atan2(way.x, way.z), -K_UpAxis));
}

World_K* CameraEngine_K::GetViewportWorld() const
{
    const Viewport_K* const viewport = GetViewport();
    return viewport ? viewport->World.Get() : nullptr;
}

Node_K* CameraEngine_K::GetViewportCamera() const
{
    const Viewport_K* const viewport = GetViewport();
    return viewport ? viewport->Camera.Get() : nullptr;
}
