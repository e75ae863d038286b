#pragma once

#include "Base/Maths_K.h"
#include "Collision/CollisionFace.h"
#include "Collision/OrientedBox.h"

class Node_K;

// What the collect queries of Object_K append, in world space. The caller fills in the node.

struct QueryBox {
    OrientedBox Box;
    uint32_t    Flags = 0;  ///< surface flags
    Node_K*     Node  = nullptr;
};

struct QuerySphere {
    Vec4f    Sphere;  ///< radius in w
    uint32_t Flags = 0;
    Node_K*  Node  = nullptr;
};

struct QueryFace {
    CollisionFace Face;
    uint32_t      Flags = 0;
    Node_K*       Node  = nullptr;
};
