/*
 * Creates the mover by class name; each physics step then applies weight, drag, water and the
 * force sources.
 */
#include "Physics/IT_DYNOBJ_G.h"

void IT_DYNOBJ_G::Init()
{
    IT_DYNBASE_G::Init();
    CreateBody("IT_DYNOBJMove_G");
}

void IT_DYNOBJMove_G::PhysicsStep()
{
    constexpr float drag = 0.5f, spinDrag = 0.05f, mostAcceleration = 150;

    AddWeight();
    ApplyQuadraticDrag(drag, spinDrag);
    ApplyDrag();
    ApplyWaterIfSubmerged();
    ApplyForceSources(mostAcceleration);
}
