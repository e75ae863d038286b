/*
 * Creates bodies for chain pieces and hooks, which share one mover: its step applies only weight
 * and a strong linear drag.
 */
#include "Physics/IT_LinkObj.h"

void IT_LinkObj::Init()
{
    IT_DYNBASE_G::Init();
    CreateBody("IT_LinkObjMove");
}

void IT_LinkHamecon::Init()
{
    IT_DYNBASE_G::Init();
    CreateBody("IT_LinkHameconMove");
}

void IT_LinkObjMove::Reset()
{
    PhysicObj_G::Reset();
    Freeze();
    Habits.StaysAwake = true;
}

void IT_LinkObjMove::SetUpBody()
{
    Settings.Density           = 1000;
    Settings.MaxSpeed          = 1000;
    Settings.HasSilentContacts = true;
    Habits.Activity            = {};
    Habits.StandsOnGround = Habits.StaysAwake = true;
    // Counts as seated from the start, so an island of such bodies alone skips Settle.
    IsSettled                                 = true;
    StillTime                                 = 0;
}

void IT_LinkObjMove::PhysicsStep()
{
    constexpr float drag = 100;

    AddWeight();
    ApplyLinearDrag(drag, drag);
}
