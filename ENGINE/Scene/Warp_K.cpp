/*
 * Loads, animates and draws a world's background nodes. Refresh turns the tree under the root into
 * a flat list of handles, and Draw goes through that list instead of the tree, so a changed tree
 * shows once Refresh has run. Draw borrows the world's camera and context: it sets its own
 * distances, draws, flushes, and puts the earlier values back for whatever is drawn next.
 */
#include "Scene/Warp_K.h"

#include "Animation/AnimFrame_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/UserObject3D_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/NodeDrawing.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

namespace {

/// In view space: the planes that the volume has in the world belong to the camera's place.
bool IsInView(const ViewVolume& view, DrawContext_K& context, const Node_K& node)
{
    // From the node's space to the world, then to the camera. The test also writes the sphere in
    // view space and the clip flags into the context, so it has to run for a node just before that
    // node is drawn.
    const Mat4x4 modelView = node.GetWorldMatrix() * context.ViewMatrix;
    return view.TestSphereTransformed(modelView, node.Object->BSphere, node.WorldScale, context.ViewSphere, context.Clip);
}

}  // namespace

void Warp_K::Load(ReadCursor_K& cursor)
{
    Flags = FlagSet<WarpFlag>::FromWord(cursor.Read<uint32_t>());
    cursor.ReadInto(std::span(Corners));
    cursor.ReadInto(std::span(Settings));
    for (LinkTo<MaterialAnim_K>& anim : FaceAnims)
        anim.Load(cursor);
    Root.Load(cursor);
    Anims.Load(cursor);
}

void Warp_K::PostLoad1()
{
    ResourceObject_K::PostLoad1();
    for (LinkTo<MaterialAnim_K>& anim : FaceAnims)
        anim.Resolve(*this);
    Root.Resolve(*this);
    Anims.Resolve(*this);
}

void Warp_K::PostLoad3()
{
    // Set here so that the Refresh below gives the tree its first light and builds the list of
    // nodes.
    if (Root)
        Root->Flags.Set({ NodeFlag::PendingBelow, NodeFlag::NewEnvironment });
    Refresh();
}

bool Warp_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    for (const LinkTo<MaterialAnim_K>& anim : FaceAnims)
        anim.MarkUsed();
    Anims.MarkUsed();
    Root.MarkUsed();
    return true;
}

void Warp_K::Refresh()
{
    Node_K* const root = Root.Get();
    if (!root)
        return;
    if (root->Flags.Has(NodeFlag::NewEnvironment)) {
        // The light is assigned once per request; whoever changes it later has to set the flag
        // again.
        root->Flags.Clear(NodeFlag::NewEnvironment);
        root->AssignEnvironment(LightData_K::GetDefault(), nullptr, false);
    }
    // Without a move or a pending change the old list stands, which spares a walk through the tree
    // in each frame.
    if (root->Flags.Has({ NodeFlag::PendingBelow, NodeFlag::Moved })) {
        root->UpdateTransform();
        DynArray_K<Handle_K> nodes;
        root->CollectHandles(nodes, false);
        // Built anew each time, so nodes that left the tree drop out. Handles are kept, and Draw
        // skips those whose node is gone.
        Nodes.Clear(true);
        for (const Handle_K node : nodes)
            Nodes.Add(HandleTo<Node_K>(node));
    }
}

void Warp_K::Advance(float dt)
{
    // All animations move on before the first is applied, so each Apply finds the whole set at the
    // new time.
    for (const LinkTo<AnimFrame_K>& anim : Anims)
        if (anim)
            anim->Advance(dt);
    for (const LinkTo<AnimFrame_K>& anim : Anims)
        if (anim)
            anim->Apply();
}

void Warp_K::Rewind()
{
    for (const LinkTo<AnimFrame_K>& anim : Anims)
        if (anim)
            anim->Rewind();
}

void Warp_K::Draw(DrawContext_K& context)
{
    // Null unless a derived class supplies strips. They're flushed even when the nodes are hidden,
    // which is why the loop below tests showsNodes again.
    UserObject3D_K* const strips     = GetUserObject(context.ViewportIndex);
    const bool            showsNodes = !Flags.Has(WarpFlag::HideNodes) && !Nodes.IsEmpty();
    // Leaves before the camera is touched, so there is nothing to put back.
    if (!showsNodes && !strips)
        return;

    Camera_K&   camera       = *context.Camera;
    const float nearBefore   = camera.GetNear();
    const float farBefore    = camera.GetFar();
    const float shownBefore  = camera.GetOccludedFar();
    const Vec4f groundBefore = camera.GetFootprintRect();
    camera.SetNear(NearDistance);
    camera.SetFar(FarDistance);
    // New distances have no effect on the viewport's projection until this is called, both here
    // and when they're put back.
    context.Viewport->UpdateProjection();

    const FlagSet<DrawPass> pass = context.Pass;
    context.Pass                 = DrawPass::Opaque;
    // The background gets none of the lights that were chosen for a node of the world.
    context.LightCount           = 0;
    for (const HandleTo<Node_K>& handle : Nodes)
        if (Node_K* const node = handle.Get(); node && showsNodes)
            if (const DrawnParts parts = K_GetDrawnParts(context, *node); parts && IsInView(camera.GetViewVolume(), context, *node))
                K_DrawNode(context, *node, parts);
    if (strips)
        strips->Flush();
    context.Pass = DrawPass::Opaque;  // whoever drew may have changed it
    // Has to happen while the background's distances still hold; afterwards the projection is the
    // world's again.
    gData.MainRdr->FlushViewport(context);
    context.Pass = pass;

    camera.SetNear(nearBefore);
    camera.SetFar(farBefore);
    context.Viewport->UpdateProjection();
    // These two are put back last, after the projection was updated, so that nothing the new
    // distances did to them is left when the world gathers its nodes.
    camera.SetOccludedFar(shownBefore);
    camera.SetFootprintRect(groundBefore);
}
