#pragma once

class DrawContext_K;
class Node_K;
class ObjectDatas_K;

// Drawing one node: what the world, its background and scenes in the interface have in common.

/// What of a node draws itself in a viewport.
struct DrawnParts {
    bool     Object = false;
    bool     Data   = false;
    explicit operator bool() const { return Object || Data; }
};

/// Nothing when the node or its data is hidden from the context's viewport and game layer.
DrawnParts K_GetDrawnParts(const DrawContext_K& context, const Node_K& node);

/// Draws the parts with the lights that the context holds. What the context knows of the view must be that of the
/// node: see K_CullObjectSphere. The usual light is for a node that has none of its own.
void K_DrawNode(DrawContext_K& context, Node_K& node, DrawnParts parts, ObjectDatas_K* usualLight = nullptr);
