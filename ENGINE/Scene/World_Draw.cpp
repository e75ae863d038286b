// How a world is drawn into a viewport: its background, the nodes in view with the lights that reach them, and the
// lines and texts that were put into it for this frame.

#include "Collision/Sphere.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/NodeDrawing.h"
#include "Scene/Object_K.h"
#include "Scene/Warp_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

constexpr Vec4f Blue{ 0, 0, 1, 1 }, Green{ 0, 1, 0, 1 }, Red{ 1, 0, 0, 1 }, Grey{ 0.5f, 0.5f, 0.5f, 1 };

/// The lights in view that reach the node being drawn.
void SelectLights(DrawContext_K& context, std::span<const OmniLightRecord> lights)
{
    // Relies on context.Node and context.ViewSphere being those of the same node. The entries
    // point into the given lights, which must stay in place until the node is drawn. Their number
    // can't pass MaxLights, since GatherView stops collecting there.
    context.LightCount = 0;
    if (context.Node->Flags.Has(NodeFlag::NoDynamicLights))
        return;
    for (const OmniLightRecord& light : lights)
        if (Sphere::Intersects(light.Sphere, context.ViewSphere))
            context.Lights[context.LightCount++] = &light;
}

// Stands in for the culling test with nodes that are drawn without one. The centre is moved into
// view space, and the radius in w is kept as it is.
void SetViewSphere(DrawContext_K& context, const Node_K& node)
{
    const Vec3f centre = context.ViewMatrix.TransformPoint(node.BSphere.ToVec3());
    context.ViewSphere = { centre.x, centre.y, centre.z, node.BSphere.w };
    // Nothing has told whether the node crosses the edges of the view, so it's treated as if it
    // crossed them all.
    context.Clip       = { ClipFlag::Near, ClipFlag::Sides };
}

/// Some objects are long or flat: their box tells better whether they are in view.
bool IsBoxInView(const ViewVolume& view, DrawContext_K& context, const Node_K& node)
{
    // The box is the dearer test. It's left out when the sphere test set no clip flags, as the
    // object then lies wholly inside, and for objects that don't ask for it.
    if (!context.Clip.Has({ ClipFlag::Near, ClipFlag::Sides }) || !node.Object->Flags.Has(ObjectFlag::CulledByBox))
        return true;
    return view.TestBox(node.GetWorldMatrix() * context.ViewMatrix, node.Object->Box, node.WorldScale, context.Clip);
}

}  // namespace

// Fills VisibleNodes and VisibleLights from the cells under the camera's footprint. This is a
// coarse choice: nodes pass by flags, walls and occlusion, and DrawNodes tests them against the
// view volume afterwards. Lights are tested against it right here, as they aren't drawn
// themselves.
void World_K::GatherView(DrawContext_K& context)
{
    const Camera_K&         camera = *context.Camera;
    const ViewVolume&       view   = camera.GetViewVolume();
    const Vec4f&            ground = camera.GetFootprintRect();
    const FlagSet<NodeFlag> hidden = GetHiddenFlags();
    // Null when the footprint isn't applied; then no node is dropped because of walls.
    const Occluder_K* const walls  = camera.GetFootprint().IsApplied ? GetOccluder() : nullptr;

    VisibleNodes.Clear(true);
    VisibleLights.Clear(true);
    DisplayGrid.VisitCells(DisplayGrid.GetCellRange({ ground.x, ground.y }, { ground.z, ground.w }), NextVisit(), [&](Node_K& node) {
        if (!node.Object || node.Flags.Has(hidden))
            return true;
        if (walls && walls->IsNodeHidden(node, camera.GetHiddenCells()))
            return true;
        if (node.Object->Type != GeometryType::Omni) {
            if (!camera.IsOccluded(node.BSphere))
                VisibleNodes.Add(&node);
        } else if (node.Object->Flags.Has(ObjectFlag::Enabled) && node.Flags.Has(NodeFlag::InQueries)
                   && VisibleLights.GetCount() < DrawContext_K::MaxLights) {
            // Once MaxLights are found, further lights are ignored in the order in which the cells
            // are visited, not by distance or strength.
            Vec4f             sphere;
            FlagSet<ClipFlag> clip;
            // The test hands back the light's sphere in view space. That is the space in which
            // SelectLights compares it with the node's sphere, so neither has to be transformed
            // again for each pair.
            if (view.TestSphereTransformed(context.ViewMatrix, node.BSphere, 1, sphere, clip))
                VisibleLights.Add(K_FillOmniLightRecord(&context, sphere, node, VisibleLights.GetCount()));
        }
        return true;
    });
}

// Draws three groups: the nodes gathered from the grid, or the locked ones in their place; then
// those in no grid; then those kept out of the display grid. Each group is tested against the view
// in its own way, and all get their lights from the one list that GatherView filled.
void World_K::DrawNodes(DrawContext_K& context)
{
    GatherView(context);
    context.RefNode = DrawRef.Get();

    Camera_K&                              camera = *context.Camera;
    // A view of VisibleLights, not a copy: the list must not change until the last node is drawn.
    const std::span<const OmniLightRecord> lights(VisibleLights.Data(), static_cast<size_t>(VisibleLights.GetCount()));
    const auto                             draw = [&](Node_K& node, DrawnParts parts) {
        // Set before the lights are selected, because SelectLights reads the node's flags from the
        // context.
        context.Node = &node;
        SelectLights(context, lights);
        K_DrawNode(context, node, parts);
    };
    const auto drawAll = [&](const DynArray_K<HandleTo<Node_K>>& nodes) {
        // By index: what draws itself may take nodes out of the world's lists.
        for (int i = 0; i < nodes.GetCount(); ++i)
            if (Node_K* const node = nodes[i].Get())
                if (const DrawnParts parts = K_GetDrawnParts(context, *node)) {
                    // These nodes had no view test, so the sphere has to be set by hand; otherwise
                    // the lights would be chosen with the sphere of the node before.
                    SetViewSphere(context, *node);
                    draw(*node, parts);
                }
    };

    const auto isInView = [&](const Node_K& node) {
        // The order matters: the box test looks at the clip flags that the sphere test leaves in
        // the context.
        return K_CullObjectSphere(camera.GetViewVolume(), context, node) && IsBoxInView(camera.GetViewVolume(), context, node);
    };
    // While the view is locked, the first frame records what is drawn and later frames draw that
    // same list, wherever the camera goes. Unlocking empties the list, so the next lock records
    // afresh.
    const bool isLocked = gData.EngineFlags.Has(EngineFlag::LockView);
    // Each viewport has its own list. The remainder keeps the index within the array: if there
    // were 4 lists, viewport 5 would share list 1.
    auto&      locked   = LockedNodes[static_cast<size_t>(context.ViewportIndex) % LockedNodes.size()];
    if (!isLocked)
        locked.Clear(true);
    if (locked.IsEmpty()) {
        for (Node_K* const node : VisibleNodes)
            if (const DrawnParts parts = K_GetDrawnParts(context, *node); parts && isInView(*node)) {
                draw(*node, parts);
                node->Flags.Set(NodeFlag::Drawn);
                if (isLocked)
                    locked.Add(HandleTo<Node_K>(node));
            }
    } else {
        drawAll(locked);
        for (const HandleTo<Node_K>& node : locked)
            if (node)
                node->Flags.Set(NodeFlag::Drawn);  // hidden things move less often
    }

    // Nodes outside the grids are missing from GatherView's result, so they're drawn from their
    // own list, without a test against the view.
    drawAll(NoGridNodes);

    const float shown = camera.GetOccludedFar();
    // For this group the view reaches to the full far distance instead of the one shortened by
    // occlusion. The old value is put back below, as the camera goes on being used.
    camera.SetOccludedFar(camera.GetFar());
    for (int i = 0; i < NoDisplayNodes.GetCount(); ++i)
        if (Node_K* const node = NoDisplayNodes[i].Get())
            if (const DrawnParts parts = K_GetDrawnParts(context, *node);
                parts && K_CullObjectSphere(camera.GetViewVolume(), context, *node))
                draw(*node, parts);
    camera.SetOccludedFar(shown);
}

// Order counts: the background comes first, then the height field and the object to be drawn
// early, then the nodes, and lines and texts last. A hidden scene leaves out all but the lines,
// map and texts.
void World_K::Draw(DrawContext_K& context)
{
    Renderer_K& renderer = *gData.MainRdr;
    if (!SceneHidden) {
        if (Warp_K* const warp = Warp.Get()) {
            const Vec4f  position  = context.CameraPosition;
            const Mat4x4 view      = context.ViewMatrix;
            context.CameraPosition = { 0, 0, 0, 1 };  // the background has no distance
            // Without its translation the matrix only turns, so the background stays around the
            // camera however far that moves. Both values are put back at once, since all that
            // follows needs the true place.
            context.ViewMatrix.SetTranslation({});
            warp->Prepare(context);
            context.CameraPosition = position;
            context.ViewMatrix     = view;
        }
        if (Object_K* const field = HeightField.Get())
            field->Prepare(context, nullptr);
        if (Object_K* const object = PreDraw.Get())
            object->Prepare(context, nullptr);
        DrawNodes(context);
    }

    renderer.SetDefaultMaterial();
    // Points of lines, triangles and labels are kept in world space and brought into view space
    // here, just before they're handed to the renderer. The 2D texts are passed on as they stand.
    const auto toView = [&](const Vec3f& point) { return context.ViewMatrix.TransformPoint(point); };
    for (const DebugTriangle& triangle : DebugTriangles) {
        Vertex3D corners[3];
        for (int i = 0; i < 3; ++i) {
            corners[i].Position = toView(triangle.Points[i]);
            corners[i].Color    = triangle.Color;
        }
        renderer.DrawTriangle3D(corners[0], corners[1], corners[2]);
    }
    for (const DebugLine& line : DebugLines)
        renderer.DrawLine3D(toView(line.From), toView(line.To), line.Color);
    if (gData.EngineFlags.Has(EngineFlag::DisplayStream))
        DrawSubLevels(context);
    for (const DebugText& label : DebugLabels)
        renderer.DrawText3D(toView(label.Position), label.Text, label.Color);
    for (const DebugText& text : DebugTexts)
        renderer.DrawText2D({ text.Position.x, text.Position.y }, text.Text, text.Color);
}

/// A map of the sub-levels around the camera, which looks upwards on it, and their state in words.
void World_K::DrawSubLevels(DrawContext_K& context)
{
    constexpr float depth = 0.1f;
    // The camera's place on the map, 200 below the middle of the viewport. For a viewport of 640
    // by 480 at 0, 0 that is 320, 440, which leaves more room for what lies ahead.
    const Vec2f     centre{ context.Rect.x + context.Rect.z * 0.5f, context.Rect.y + context.Rect.w * 0.5f + 200 };
    const Vec2f     origin{ context.CameraPosition.x, context.CameraPosition.z };
    Vec2f           ahead{ context.CameraDirection.x, context.CameraDirection.z };
    ahead.Normalize();
    const auto toMap = [&](const Vec2f& point) {
        const Vec2f way = point - origin;
        // Turns the map so that the camera's direction points up; one unit of the world is one on
        // the screen. With ahead at 0, 1, a point 10 to the side and 30 in front has the way 10,
        // 30 and lands at centre + (10, -30).
        return centre + Vec2f{ way.x * ahead.y - way.y * ahead.x, -(way.x * ahead.x + way.y * ahead.y) };
    };

    float y = 140;
    for (const SubLevelRecord& record : SubLevels) {
        if (record.Kind != SubLevelRecord::Type::SubLevel)
            continue;
        // Several states can be set at once, so the first match decides: a loaded record that is
        // being removed shows as Removing.
        const auto [state, color] = record.State.Has(SubLevelState::Removing)  ? std::pair("Removing", Blue)
                                  : record.State.Has(SubLevelState::Loaded)    ? std::pair("Loaded", Green)
                                  : record.State.Has(SubLevelState::Requested) ? std::pair("Loading", Red)
                                                                               : std::pair(" ", Grey);
        gData.MainRdr->DrawText2D({ 10, y }, std::string(state) + "  " + record.Name, color);
        y += 10;
        // Starts with the edge from the last point to the first, which closes the outline: 4
        // points give 3-0, 0-1, 1-2, 2-3. An empty outline draws nothing.
        for (int i = 0, before = record.Outline.Points.GetCount() - 1; i < record.Outline.Points.GetCount(); before = i++)
            gData.MainRdr->DrawLine2DDepth(toMap(record.Outline.Points[before]), toMap(record.Outline.Points[i]), color, depth);
    }

    std::array<Vec2f, Camera_K::MaxOutline> view;
    const int                               corners = context.Camera->GetFootprintOutline(view);
    // Joins neighbouring corners without a closing line: 5 corners give 4 lines, and fewer than 2
    // give none.
    for (int i = 1; i < corners; ++i)
        gData.MainRdr->DrawLine2DDepth(toMap(view[i - 1]), toMap(view[i]), Red, depth);
}
