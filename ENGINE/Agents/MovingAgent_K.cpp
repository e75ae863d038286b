/*
 * Ties a mover to the life of an animated agent: Init makes it, SetNode and registration pass on
 * the node and the game, and activation switches both together. A derived class puts in another
 * mover through SetMover, which does not hand over a node set earlier, so it belongs before
 * SetNode.
 */
#include "Agents/MovingAgent_K.h"

#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectMove_K.h"

void MovingAgent_K::Init()
{
    AnimatedAgent_K::Init();
    if (AgentFlags.Has(AgentFlag::ObjectMover))
        SetMover(gData.ClassMgr->New<ObjectMove_K>("ObjectMove_K"));
}

void MovingAgent_K::SetMover(HandleTo<ObjectMove_K> mover)
{
    Mover = mover;
    // Null is allowed and takes the HasMover flag away.
    if (mover)
        mover->Owner = this;
    AgentFlags.Put(AgentFlag::HasMover, mover.IsValid());
}

bool MovingAgent_K::MarkUsed()
{
    if (!AnimatedAgent_K::MarkUsed())
        return false;
    if (Mover)
        Mover->MarkUsed();
    return true;
}

void MovingAgent_K::SetNode(HandleTo<Node_K> node)
{
    AnimatedAgent_K::SetNode(node);
    if (Mover)
        Mover->SetNode(node);
}

void MovingAgent_K::Activate()
{
    if (AgentFlags.Has(AgentFlag::StaysInactive))
        return;
    if (Mover)
        Mover->Activate();
    AnimatedAgent_K::Activate();
}

void MovingAgent_K::Deactivate()
{
    if (AgentFlags.Has({ AgentFlag::Thrown, AgentFlag::KeepsRunning }))
        return;
    if (Mover)
        Mover->Deactivate();
    AnimatedAgent_K::Deactivate();
}

void MovingAgent_K::OnRegisterInGame(HandleTo<Game_K> game)
{
    AnimatedAgent_K::OnRegisterInGame(game);
    if (!game || !Mover)
        return;
    game->AddObjectToGames(Mover);
    game->RemoveClipNode(Node);  // what has a mover is clipped with it
}

void MovingAgent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    AnimatedAgent_K::OnUnRegisterFromGame(game);
    if (game && Mover)
        game->RemoveObjectFromGames(Mover);
    // Let go even without a game, so registering again adds no mover until SetMover has been
    // called.
    Mover = {};
}
