#pragma once

#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicObj_G.h"

/// A loose thing: it falls, tumbles, floats, and is thrown about by blasts.
class IT_DYNOBJ_G : public AgentClassOf<IT_DYNOBJ_G, IT_DYNBASE_G> {
public:
    void Init() override;
};

class IT_DYNOBJMove_G : public PhysicObj_G {
    void PhysicsStep() override;
};
