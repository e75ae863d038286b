#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"

class PhysicObj_G;
class PhysicWorld_G;

/// Bodies that may touch each other in this frame. They are stepped together, and rest together.
class PhysicIsland : public EngineAllocated {
public:
    using BodyList = DynPtrArray_K<PhysicObj_G, 8>;

    explicit PhysicIsland(PhysicWorld_G& world) : World(world) {}

    void AddBody(PhysicObj_G& body);
    void RemoveBody(PhysicObj_G& body);
    void TakeBodiesOf(PhysicIsland& other);

    const BodyList& GetBodies() const { return Bodies; }
    bool            IsEmpty() const { return Bodies.IsEmpty(); }
    /// Around the bounding spheres of its bodies.
    const Vec4f& GetSphere();

    void Step(float dt);

    bool IsAtRest = false;  ///< it is only looked at now and then

private:
    /// Seats bodies that were just placed on the ground below them.
    void Settle();
    bool ComeToRest(float dt);
    void Integrate(float dt, float longestStep);
    void ComputeForces();
    void SolveLinks();
    void EndStep(float dt, float longestStep);

    // Once a frame: what may touch each body. True when anything may collide.
    bool Gather();
    bool CollectWorldPrimitives();
    void GatherCandidates();
    /// With mirror, a contact between two bodies is given to both.
    void GenerateContacts(bool mirror = false);

    PhysicWorld_G& World;
    BodyList       Bodies;
    Vec4f          Bounds;
    bool           IsDirty = false;  ///< the bounds must be made anew
};
