#pragma once

#include "Base/Maths_K.h"
#include "Collision/HitKind.h"

class BoneNode_K;
class Node_K;
class Object_K;
class ObjectDatas_K;

/// What a ray or a moving sphere met first in the world.
/// A query passes the same record to one object after the other; each writes it only when its own hit is nearer.
struct CollisionHit_K {
    Vec4f          Point;
    Vec4f          Normal;        ///< unit
    float          Distance = 0;  ///< from the start of the query
    Vec2f          PatchCoords;   ///< where on the patch, for a hit on a surface
    int32_t        Index  = -1;   ///< of the primitive, among its kind in the object
    uint32_t       Flags  = 0;    ///< the primitive's surface flags
    uint32_t       Kind   = 0;    ///< see HitKind
    Node_K*        Node   = nullptr;
    Object_K*      Object = nullptr;
    ObjectDatas_K* Data   = nullptr;  ///< the node's; a skeleton for a hit on a bone
    BoneNode_K*    Bone   = nullptr;
    bool           Found  = false;

    /// Notes which primitive of the object it is.
    void TakePrimitive(int32_t index, uint32_t flags, uint32_t kind)
    {
        Found = true;
        Index = index;
        Flags = flags;
        Kind  = kind;
    }
    /// Takes a hit at this distance?
    bool IsBeatenBy(float distance) const { return !Found || distance < Distance; }
    void Clear() { *this = {}; }
};
