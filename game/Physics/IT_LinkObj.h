#pragma once

#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicObj_G.h"

/// A piece of a chain or a line, to be joined to others by links.
class IT_LinkObj : public AgentClassOf<IT_LinkObj, IT_DYNBASE_G> {
public:
    void Init() override;
};

/// The hook at the end of a fishing line.
class IT_LinkHamecon : public AgentClassOf<IT_LinkHamecon, IT_DYNBASE_G> {
public:
    void Init() override;
};

/// Never rests, makes no sound, and moves as if through honey. A reset takes it out of the world.
class IT_LinkObjMove : public PhysicObj_G {
public:
    void Reset() override;

private:
    void SetUpBody() override;
    void PhysicsStep() override;
};

class IT_LinkHameconMove : public IT_LinkObjMove {};
