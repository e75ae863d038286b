/*
 * Picks the mover by agent flags: the constructor trades ThrownMover for LodMover, and Init then
 * makes a VehiculeMove_K or a LodMove_K.
 */
#include "Agents/LodAgent_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/LodMove_K.h"

LodAgent_K::LodAgent_K()
{
    ClipDistanceHidden = ClipDistanceShown = -1;
    AgentFlags.Clear(AgentFlag::ThrownMover);
    AgentFlags.Set(AgentFlag::LodMover);
}

void LodAgent_K::Init()
{
    Throwable_K::Init();
    if (AgentFlags.Has(AgentFlag::LodMover))
        SetMover(gData.ClassMgr->New<LodMove_K>(AgentFlags.Has(AgentFlag::VehicleMover) ? "VehiculeMove_K" : "LodMove_K"));
}
