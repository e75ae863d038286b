#pragma once

#include "Base/DynArray_K.h"
#include "Collision/QueryShapes.h"

/// The solid things around the island that is being stepped, in world space.
struct WorldPrimitives {
    /// All that is left of a primitive's flags here: it belongs to a creature, and most bodies pass through it.
    static constexpr uint32_t Marked = 0x2;

    void Clear();
    bool IsEmpty() const { return Boxes.IsEmpty() && Spheres.IsEmpty() && Faces.IsEmpty(); }
    /// Adds those of the node's object that touch the sphere.
    void Collect(Node_K& node, const Vec4f& sphere, bool marked);

    DynArray_K<QueryBox>    Boxes;
    DynArray_K<QuerySphere> Spheres;
    DynArray_K<QueryFace>   Faces;
};
