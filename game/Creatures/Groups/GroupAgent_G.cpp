/*
 * Gives each member its mover, created by class name, and clears its node's query flag at every
 * reset; GetGroupMover casts unchecked, relying on what Init has set.
 */
#include "Creatures/Groups/GroupAgent_G.h"

#include "Creatures/Groups/CreaturesGroupMove_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"

void GroupAgent_G::Init()
{
    BaseAgent_G::Init();
    SetMover(gData.ClassMgr->New<ObjectMove_K>("CreaturesGroupMove_G"));
}

void GroupAgent_G::Reset()
{
    BaseAgent_G::Reset();
    if (Node)
        Node->Flags.Clear(NodeFlag::InQueries);
}

CreaturesGroupMove_G* GroupAgent_G::GetGroupMover() const
{
    return static_cast<CreaturesGroupMove_G*>(GetMover().Get());
}
