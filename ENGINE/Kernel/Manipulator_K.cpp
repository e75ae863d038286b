/*
 * Guards the manager's list changes: Activate, Deactivate and SetGroup do nothing when the wanted
 * state is there already. Init must come first, to enter the manipulator among the inactive ones.
 */
#include "Kernel/Manipulator_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/ManipulatorManager_K.h"

Manipulator_K::~Manipulator_K()
{
    if (gData.ManipulatorMgr)
        gData.ManipulatorMgr->Remove(*this);
}

void Manipulator_K::Init()
{
    K_Assert(!Active && !List, "!bActive && Group==ag_no_group");
    gData.ManipulatorMgr->AddInactive(*this);
}

void Manipulator_K::Activate()
{
    if (Active)
        return;
    // The manager goes first, so IsActive is already true in OnActivate.
    gData.ManipulatorMgr->Activate(*this);
    OnActivate();
}

void Manipulator_K::Deactivate()
{
    if (!Active)
        return;
    gData.ManipulatorMgr->Deactivate(*this);
    OnDeactivate();
}

void Manipulator_K::SetGroup(UpdateGroup group)
{
    if (group != Group)
        gData.ManipulatorMgr->SetGroup(*this, group);
}

void Manipulator_K::Tick(float dt)
{
    // Added first: Update sees a running time that includes this step.
    RunningTime += dt;
    Update(dt);
}
