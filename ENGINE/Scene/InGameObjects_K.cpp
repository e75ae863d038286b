/*
 * Draws a tree of nodes through a camera of its own into a rectangle of a viewport. Init makes the
 * camera and its node; SetScene and then CollectNodes supply the tree as a flat list of handles,
 * which Draw walks. Draw does nothing until Show or ShowInViewport has activated the scene. It
 * updates the transforms, derives the view, and fills a fresh context with the lamps before it
 * submits the nodes.
 */
#include "Scene/InGameObjects_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/NodeDrawing.h"
#include "Scene/Node_K.h"

#include <algorithm>

InGameObjects_K::~InGameObjects_K()
{
    if (gData.MainRdr)
        Hide();
}

void InGameObjects_K::Init()
{
    ManipulatorDraw_K::Init();
    SetGroup(UpdateGroup::Hud);
    ViewportIndex = 0;
    CameraNode    = HandleTo<Node_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("Node_K"), K_NameCrc("InGameCameraNode")));
    Camera        = HandleTo<Camera_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("Camera_K"), K_NameCrc("InGameCamera")));
    // Draw tests both handles again, so a scene without its camera draws nothing.
    if (!CameraNode || !Camera)
        return;
    CameraNode->Object = Camera.Get();
    CameraNode->InvalidateTransform();
    Camera->SetNear(0.1f);
    Camera->SetFar(20);
}

bool InGameObjects_K::MarkUsed()
{
    if (!ManipulatorDraw_K::MarkUsed())
        return false;
    for (const HandleTo<Node_K> node : { Root, Environment, Lamps[0], Lamps[1], Lamps[2], CameraNode })
        if (node)
            node->MarkUsed();
    return true;
}

void InGameObjects_K::Show()
{
    if (IsActive())
        return;
    AddToViewport();
    Activate();
}

void InGameObjects_K::ShowInViewport(int viewport)
{
    if (IsActive())
        return;
    SetViewport(viewport);
    Activate();
}

void InGameObjects_K::Hide()
{
    if (!IsActive())
        return;
    RemoveFromViewport();
    Deactivate();
}

void InGameObjects_K::SetScene(HandleTo<Node_K> root)
{
    // Nodes still lists the former tree until CollectNodes runs.
    Root = root;
    if (root)
        root->ResetWorldMatrix();
}

void InGameObjects_K::CollectNodes()
{
    // Cleared before the test, so a null root leaves an empty list.
    Nodes.Clear(true);
    if (Root)
        Root->CollectHandles(Nodes, false);
}

void InGameObjects_K::SetObjects(HandleTo<Node_K> environment, const std::array<HandleTo<Node_K>, 3>& lamps)
{
    Environment = environment;
    Lamps       = lamps;
}

void InGameObjects_K::SetNear(float distance)
{
    Camera->SetNear(distance);
}

void InGameObjects_K::SetFar(float distance)
{
    Camera->SetFar(distance);
}

void InGameObjects_K::SetFov(float angle)
{
    Camera->SetFov(angle);
}

bool InGameObjects_K::ComputeViewRect(const Viewport_K& viewport, Viewport_K& view)
{
    if (Rect.x < 0 || Rect.y < 0 || Rect.x + Rect.z > 1 || Rect.y + Rect.w > 1)
        return false;
    // The cast drops fractions: with the default Rect, a 1280 x 720 viewport at 0, 0 gives a view
    // at 128, 72 of 384 x 216. A tiny share could come to zero pixels, so width and height are
    // held to at least 1.
    const auto pixels = [](int size, float share) { return static_cast<int>(static_cast<float>(size) * share); };
    view              = viewport;
    view.SetRect(pixels(viewport.Width, Rect.x) + viewport.X, pixels(viewport.Height, Rect.y) + viewport.Y,
                 std::max(pixels(viewport.Width, Rect.z), 1), std::max(pixels(viewport.Height, Rect.w), 1));
    view.SetCamera(CameraNode);
    view.UpdateProjection();
    return true;
}

void InGameObjects_K::Draw(Viewport_K& viewport)
{
    Viewport_K view;
    if (!IsActive() || !CameraNode || !Camera)
        return;
    CameraNode->InvalidateTransform();
    CameraNode->UpdateTransform();
    if (Root)
        Root->UpdateTransform();
    if (!ComputeViewRect(viewport, view))
        return;

    auto context           = std::make_unique<DrawContext_K>();
    context->ViewportIndex = GetViewport();
    context->Pass          = DrawPass::Scene;
    view.FillContext(*context);

    // The context keeps pointers into this array, so it must outlive FlushViewport.
    std::array<OmniLightRecord, 3> lights;
    for (const HandleTo<Node_K> lamp : Lamps) {
        // A skipped lamp leaves no gap, as LightCount grows only with a filled record: if the
        // first is empty, the second takes its place.
        if (!lamp || !lamp->Object || lamp->Object->Type != GeometryType::Omni)
            continue;
        const Vec3f      centre = context->ViewMatrix.TransformPoint(lamp->BSphere.ToVec3());
        OmniLightRecord& light  = lights[static_cast<size_t>(context->LightCount)];
        light = K_FillOmniLightRecord(context.get(), { centre.x, centre.y, centre.z, lamp->BSphere.w }, *lamp.Get(), context->LightCount);
        context->Lights[static_cast<size_t>(context->LightCount++)] = &light;
    }

    ObjectDatas_K* const light = Environment ? Environment->GetLightEnvironment() : nullptr;
    // The early returns all lie above, so each BeginScene gets its EndScene.
    BeginScene(view);
    for (const Handle_K handle : Nodes) {
        // A handle that yields null, or a node out of the world, gets empty parts and is passed
        // over.
        Node_K* const    node  = HandleTo<Node_K>(handle).Get();
        const DrawnParts parts = node && !node->Flags.Has(NodeFlag::OutOfWorld) ? K_GetDrawnParts(*context, *node) : DrawnParts{};
        if (!parts)
            continue;
        const Vec3f centre  = context->ViewMatrix.TransformPoint(node->BSphere.ToVec3());
        // One context serves all nodes, so these two are set anew before each K_DrawNode.
        context->Node       = node;
        context->ViewSphere = { centre.x, centre.y, centre.z, node->BSphere.w };
        K_DrawNode(*context, *node, parts, light);
    }
    if (viewport.Renderer)
        viewport.Renderer->FlushViewport(*context);
    EndScene();
}
