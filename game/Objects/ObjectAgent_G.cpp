/*
 * A collectable brings its own mover when it is set up, and when it is touched it leaves the world
 * before MsgVanish is sent about it.
 */
#include "Objects/ObjectAgent_G.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Objects/IT_COLLECTMove_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Messages.h"

void ObjectAgent_G::Init()
{
    AgentFlags.Clear(AgentFlag::LodMover);  // it brings its own
    BaseAgent_G::Init();
    SetMover(gData.ClassMgr->New<IT_COLLECTMove_G>("IT_COLLECTMove_G"));
    Kind.Set(AgentKind::ObjectAgent);
}

void ObjectAgent_G::Collected()
{
    if (Node)
        Node->RemoveFromWorld(false);
    SendMessage(MsgVanish, *this);
}

IT_COLLECTMove_G* ObjectAgent_G::GetCollectMover() const
{
    // The cast is unchecked, and relies on the mover being the one that Init set.
    return static_cast<IT_COLLECTMove_G*>(GetMover().Get());
}
