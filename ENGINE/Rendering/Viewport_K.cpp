/*
 * Ties a rectangle of the screen to a camera and a world, works out the projection and draws the
 * view. UpdateProjection turns the camera's field of view and the rectangle's shape into ratios
 * and scales, which ProjectPoint and the drawing context use. Draw goes through the world first,
 * flushes the renderer, and then lets the manipulators of DrawList draw in the order of their
 * groups. A negative value stands for one not yet computed, and the getters assert against it.
 */
#include "Rendering/Viewport_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Manipulator_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"

#include <algorithm>

void Viewport_K::SetRect(int x, int y, int width, int height)
{
    X       = x;
    Y       = y;
    Width   = width;
    Height  = height;
    // The centre counts from the screen's corner, not the view's: x 320 and width 640 give 640.
    // Only the centre follows at once; ratios and scales wait for the next UpdateProjection.
    CenterX = static_cast<float>(x) + 0.5f * static_cast<float>(width);
    CenterY = static_cast<float>(y) + 0.5f * static_cast<float>(height);
}

void Viewport_K::ResetProjection()
{
    Renderer = nullptr;
    // With -1 the getters' asserts fail until there are new values: the centre comes back with
    // SetRect, the others with UpdateProjection.
    DFov = Ratio = HRatio = VRatio = XScale = YScale = CenterX = CenterY = -1;
}

void Viewport_K::SetCamera(HandleTo<Node_K> node)
{
    Camera = node;
    // A null node is allowed and leaves the view without a camera; a node must carry a camera
    // object.
    K_Assert(
        !node || (node->Object && node->Object->Type == GeometryType::Camera),
        "CameraHdl->GetObject() && CameraHdl->GetObject()->GetHandle().IsValid() && CameraHdl->GetObject()->GetGeometryType()==CAMERA_K",
        "Non Valid Node Camera");
}

Camera_K* Viewport_K::GetCamera() const
{
    const Node_K* const node = Camera.Get();
    // The type is tested before the static_cast. A missing node or object, or another type, gives
    // null, which callers treat as having no camera.
    return node && node->Object && node->Object->Type == GeometryType::Camera ? static_cast<Camera_K*>(node->Object) : nullptr;
}

void Viewport_K::FitOnObject(Name_K name)
{
    constexpr float space = 2.5f;

    Camera_K* const camera = GetCamera();
    World_K* const  world  = World.Get();
    if (!camera || !world || !world->GetRoot())
        return;
    // A node's own name goes before the name of the object it carries.
    HandleTo<Node_K> found = world->FindNodeByName(name);
    if (!found)
        found = world->GetRoot()->FindByObjectName(name);
    if (!found) {
        Console_K::PrintError("Node Name and Object Name Not Found...");
        return;
    }
    const Vec4f& sphere = found->BSphere;
    // The direction of looking is taken before the target changes, so the camera keeps it and only
    // moves along it. With a radius of 4 it ends 6.5 from the sphere's centre.
    Vec3f        way    = camera->GetTarget() - Camera->LocalPos;
    // A camera that sits on its target has no direction, so a fixed one stands in.
    if (!way.SafeNormalize())
        way = K_ForwardAxis;
    camera->SetTarget(sphere.ToVec3());
    Camera->SetWorldPosition(sphere.ToVec3() - way * (sphere.w + space));
}

namespace {

constexpr float BaseAspect = 4.0f / 3;

/// The field of view is that of a 4:3 view. A wider one sees more at its sides. A narrower one sees less there, and more above and
/// below; and a very wide one sees less above and below, too, since the edges of such a picture are stretched.
float GetExtraWidth(float shape)
{
    constexpr float widest = 16.0f / 9;

    // At 32:9 this is the root of 0.5, so the width grows 1.89 times instead of 2.67, and the
    // height, width over shape, falls from 0.75 to 0.53 of the tangent.
    const float shrink = shape > widest ? std::sqrt(widest / shape) : 1;
    return (shape < BaseAspect ? std::sqrt(shape / BaseAspect) : shape / BaseAspect) * shrink;
}

}  // namespace

void Viewport_K::UpdateProjection()
{
    Camera_K* const camera = GetCamera();
    // Without a camera or an area the old values stay, and the divisions below can't meet a zero
    // size.
    if (!camera || Width <= 0 || Height <= 0)
        return;

    const float width = static_cast<float>(Width), height = static_cast<float>(Height);
    const float aspect = Renderer ? Renderer->GetPixelAspect() : std::max(gData.ScreenAspect / BaseAspect, 1.0f);
    Tang               = std::tan(camera->GetFov() * 0.5f);
    // 1 at the camera's reference field of view, and more when the field is narrower, as in a
    // zoom.
    InvDTang           = std::tan(camera->RefFov * 0.5f) / Tang;
    // The distance in pixels at which the view's width fills the field: width 640 and a tangent of
    // 0.5 give 640.
    DFov               = width / (2 * Tang);
    Ratio              = width / height / BaseAspect;

    // Half of a split screen is wider still, but sees no more at its sides than the whole.
    const float shape = width / height * aspect, whole = Renderer ? Renderer->GetScreenShape() * aspect : shape;
    // Two halves stacked on a 16:9 screen have the shape 32:9 and would get 1.89, but the whole
    // screen gets 1.33, so the smaller one holds.
    HRatio = Tang * std::min(GetExtraWidth(shape), GetExtraWidth(whole));
    VRatio = HRatio / shape;
    // Pixels per unit at a depth of 1; ProjectPoint divides by the real depth.
    XScale = width / (2 * HRatio);
    YScale = height / (2 * VRatio);

    // The second pair of extents depends on the width in pixels: a view 1000 wide gets four times
    // the first pair, one 4000 wide the same.
    const float occluderScale = 4000 / width;
    camera->UpdateView(*Camera.Get(), { HRatio, VRatio }, { HRatio * occluderScale, VRatio * occluderScale });
}

bool Viewport_K::ProjectPoint(const Vec3f& point, Vec2f& screen, float& depth) const
{
    // On failure the caller is left with this middle value, and depth is still set.
    screen                       = { 0.5f, 0.5f };
    const Camera_K* const camera = GetCamera();
    const Vec3f           seen   = camera ? camera->GetViewMatrix().TransformPoint(point) : Vec3f{};
    depth                        = seen.z;
    // Written as a negation so that a depth that is not a number fails too. Points behind the
    // camera or very near it never reach the division.
    if (!(depth > 0.1f) || Width <= 0 || Height <= 0)
        return false;
    screen.x = (XScale * seen.x / depth + static_cast<float>(Width / 2 + X)) / static_cast<float>(Width);
    // Subtracted because y runs down the screen but up in the camera's space. A point straight
    // ahead, in a view whose Y is 0, gives 0.5 for an even height.
    screen.y = (static_cast<float>(Height / 2 + Y) - YScale * seen.y / depth) / static_cast<float>(Height);
    return true;
}

bool Viewport_K::IsLow() const
{
    constexpr float lowFrom = 2.2f;
    // HRatio over VRatio is the view's shape: stacked halves of a 16:9 screen, at 3.56, are low,
    // while halves side by side, at 0.89, are not.
    return Renderer && Renderer->GetSplitCount() > 1 && HRatio > lowFrom * VRatio;
}

void Viewport_K::FillContext(DrawContext_K& context)
{
    if (Tang < 0)
        UpdateProjection();  // the first frame
    // There must be a camera here; Draw checks for one before it calls DrawWorld.
    Camera_K& camera        = *GetCamera();
    context.Viewport        = this;
    context.Rect            = { static_cast<float>(X), static_cast<float>(Y), static_cast<float>(Width), static_cast<float>(Height) };
    context.Camera          = &camera;
    context.CameraNode      = Camera.Get();
    context.CameraPosition  = Vec4f::FromVec3(Camera->GetWorldPosition());
    context.CameraDirection = Vec4f::FromVec3(camera.GetDirection());
    context.ViewMatrix      = camera.GetViewMatrix();
    context.Tang            = GetTang();
    context.InvDTang        = GetInvDTang();
    context.DFov            = GetDFov();
    context.Ratio           = GetRatio();
    context.HRatio          = GetHRatio();
    context.VRatio          = GetVRatio();
    // A far distance that the caller has set is kept; only 0 or less takes the camera's.
    if (context.FarDistance <= 0)
        context.FarDistance = camera.GetFar();
}

namespace {

/// The renderer has one light and one tint for all views, so each view sets its own. Those that share the screen are small, and others
/// run about in them: there it stays lighter.
void ShowSonar(Renderer_K& renderer, float strength)
{
    constexpr float sharing = 0.35f;

    // A strength of 1 becomes 0.35 in a split screen, so the light scales fall to 0.825 rather
    // than 0.5.
    if (renderer.GetSplitCount() > 1)
        strength *= sharing;
    // Also needed at strength 0: it clears the flag and puts the scales back to 1 after another
    // view's sonar.
    renderer.Flags.Put(RenderFlag::Sonar, strength > 0);
    renderer.SetLightScales(1 - strength / 2, 1 - strength / 2);
    if (Material_K* const tint = gData.SystemDatas ? gData.SystemDatas->SonarMaterial.Get() : nullptr)
        tint->EffectScalar = strength;
}

}  // namespace

void Viewport_K::DrawWorld(DrawContext_K& context, World_K& world)
{
    // Must come first, since it sets the context's camera that the next two lines use.
    FillContext(context);
    context.Camera->PlaceFog();
    ShowSonar(*Renderer, context.Camera->Sonar);
    context.World     = &world;
    context.GameLayer = world.GameLayer;
    Renderer->SetScenePass(true);
    world.Draw(context);
    for (const HandleTo<Manipulator_K>& manipulator : world.Manipulators)
        if (auto* const drawn = dynamic_cast<ManipulatorSceneDraw_K*>(manipulator.Get()); drawn && drawn->IsActive())
            drawn->DrawScene(context);
    context.Pass = DrawPass::Scene;
}

void Viewport_K::Draw(DrawContext_K& context)
{
    context.Viewport = this;
    // FillContext sets these too, but it is skipped without a world or a camera, and the flushes
    // below run all the same.
    context.Rect     = { static_cast<float>(X), static_cast<float>(Y), static_cast<float>(Width), static_cast<float>(Height) };
    context.Pass     = DrawPass::Scene;
    if (World_K* const world = World.Get(); world && GetCamera())
        DrawWorld(context, *world);
    Renderer->FlushViewport(context);
    Renderer->AfterFlushViewport(context);

    context.Pass = {};
    Renderer->SetScenePass(false);
    // A manipulator that draws may take itself or others out of the list.
    for (int i = 0, count = DrawCount; i < count && count <= DrawCount; ++i)
        if (ManipulatorDraw_K* manipulator = DrawList[i].Get()) {
            // If this call shortens the list, the loop ends, and the entries behind it are left
            // out of this frame.
            manipulator->Draw(*this);
            Renderer->FlushViewport(context);
        }
}

int Viewport_K::AddDrawEntry(ManipulatorDraw_K& manipulator)
{
    const HandleTo<ManipulatorDraw_K> entry(&manipulator);
    auto                              end = DrawList.begin() + DrawCount;
    // A manipulator already listed keeps its place, even if its group has changed since.
    if (const auto known = std::find(DrawList.begin(), end, entry); known != end)
        return static_cast<int>(known - DrawList.begin());

    // Entries whose manipulator is gone are dropped first: this makes room, and the search below
    // reads the group of each one left.
    end       = std::remove_if(DrawList.begin(), end, [](const auto& old) { return !old; });
    DrawCount = static_cast<int>(end - DrawList.begin());

    // Groups ascend, and a newcomer goes before its equals: group 3 added to 1, 3, 3 lands at
    // index 1.
    const auto place = std::find_if(DrawList.begin(), end, [&](const auto& old) { return old->GetGroup() >= manipulator.GetGroup(); });
    if (DrawCount == MaxDrawEntries) {
        // In a full list, only a manipulator whose group is above all the others gets in, in place
        // of the last.
        if (place == end)
            DrawList.back() = entry;
        return DrawCount;
    }
    // Moves from the back because the ranges overlap. The check for a full list guarantees the
    // slot at end.
    std::move_backward(place, end, end + 1);
    *place = entry;
    ++DrawCount;
    return static_cast<int>(place - DrawList.begin());
}

void Viewport_K::RemoveDrawEntry(const ManipulatorDraw_K& manipulator)
{
    const auto end   = DrawList.begin() + DrawCount;
    const auto entry = std::find(DrawList.begin(), end, HandleTo<ManipulatorDraw_K>(&manipulator));
    if (entry == end)
        return;
    std::move(entry + 1, end, entry);
    // The gap is closed in order, and the slot left over at the end is cleared so that it keeps no
    // old handle.
    DrawList[--DrawCount] = {};
}

// ---- Values of the projection --------------------------------------------------------------------

namespace {

float Computed(float value, bool isThere, const char* condition)
{
    // The condition comes along as text, so that a failed assert names the value that wasn't
    // computed.
    K_Assert(isThere, condition);
    return value;
}

}  // namespace

float Viewport_K::GetTang() const
{
    return Computed(Tang, Tang >= 0, "Tang>=0.f");
}
float Viewport_K::GetInvDTang() const
{
    return Computed(InvDTang, InvDTang >= 0, "InvDTang>=0.f");
}
float Viewport_K::GetDFov() const
{
    return Computed(DFov, DFov >= 0, "DFov>=0.f");
}
float Viewport_K::GetRatio() const
{
    return Computed(Ratio, Ratio > 0, "Ratio>0.f");
}
float Viewport_K::GetHRatio() const
{
    return Computed(HRatio, HRatio > 0, "HRatio>0.f");
}
float Viewport_K::GetVRatio() const
{
    return Computed(VRatio, VRatio > 0, "VRatio>0.f");
}
float Viewport_K::GetHCenter() const
{
    // Holds for any rectangle with a width that starts at 0 or further right.
    return Computed(CenterX, CenterX > 0, "HCenter>0.f");
}
float Viewport_K::GetVCenter() const
{
    return Computed(CenterY, CenterY > 0, "VCenter>0.f");
}
