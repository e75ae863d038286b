/*
 * Decides which parts of a node are drawn and then draws them. K_DrawNode calls through Object and
 * ObjectDatas without null checks, so it needs parts that K_GetDrawnParts gave for the same node.
 */
#include "Scene/NodeDrawing.h"

#include "Rendering/DrawContext_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

DrawnParts K_GetDrawnParts(const DrawContext_K& context, const Node_K& node)
{
    FlagSet<NodeFlag> hidden = NodeFlag::OutOfWorld;
    if (context.GameLayer > 0)
        hidden.Set(K_HiddenInLayer(context.GameLayer));
    // A node without an object draws nothing, even if its data would draw itself.
    if (!node.Object || node.Flags.Has(hidden))
        return {};

    const ObjectDatas_K* const datas = node.ObjectDatas;
    if (datas && datas->Flags.Has(FlagSet(DataFlag::Hidden) | K_HiddenInViewport(context.ViewportIndex)))
        return {};
    return { node.Object->Flags.Has(ObjectFlag::Drawn), datas && datas->Flags.Has(DataFlag::DrawsItself) };
}

void K_DrawNode(DrawContext_K& context, Node_K& node, DrawnParts parts, ObjectDatas_K* usualLight)
{
    context.Node     = &node;
    context.LightEnv = node.LightEnv ? node.LightEnv : usualLight;
    context.FogEnv   = node.FogEnv;
    context.Alpha    = 1;
    if (parts.Object)
        node.Object->Prepare(context, node.ObjectDatas);
    if (parts.Data)
        node.ObjectDatas->Draw(context);
}
