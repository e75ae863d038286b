#pragma once

#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

class Node_K;

/// A key-frame animation of a world: moves one node, or changes its light or fog.
/// The world advances all of them before it applies any.
class AnimFrame_K : public ResourceObject_K {
public:
    virtual void Advance(float dt) {}
    virtual void Apply() {}
    virtual void Rewind() {}
    virtual void Start() {}  ///< from the beginning, at once

    virtual Node_K* GetNode() const { return nullptr; }
};
