/*
 * Records the node as the place to restart from, in the player or the ball that touches it.
 * OnEnter lets only these two kinds through to ActivateVolume, which does the work. A visit made
 * while gameplay is blocked is kept as due, and OnStay repeats it when the block is over.
 */
#include "Volumes/CheckpointVolAgent_G.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Physics/IT_BALL.h"
#include "Scene/Node_K.h"
#include "Volumes/Visitors.h"

void CheckpointVolAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    VolumeDelayedStart_G::OnRegisterInGame(game);
    All.Add(*this);
}

void CheckpointVolAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    VolumeDelayedStart_G::OnUnRegisterFromGame(game);
}

int CheckpointVolAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    VolumeDelayedStart_G::ActivateVolume(agent);
    // Written anew at each activation, so the repeat from OnStay clears it and the visit counts
    // once.
    IsDue = ScriptMgr().IsGameplayBlocked();
    if (!Node || IsDue)
        return 0;

    if (auto* const player = VisitorAs<Player_G>(agent, AgentKind::Player)) {
        if (const CreaturesMove_G* const mover = player->GetCreatureMover(); mover && mover->HasStateFlags(StateFlag::NoControl))
            return 0;  // he falls through it, while another plays on
        Trigger();
        player->SetCheckpoint(Node->GetWorldPosition(), Node->WorldRot);
        MissionManager_G::Get().NotifyCheckpoint(*player, *this);
        Console_K::Print("Checkpoint !");
    } else if (auto* const ball = VisitorAs<IT_BALL>(agent, AgentKind::BallItem)) {
        Trigger();
        // A ball takes the position alone, and no mission is told.
        ball->RestartPosition = Node->GetWorldPosition();
    }
    return 0;
}

void CheckpointVolAgent_G::OnEnter(HandleTo<Agent_K> agent)
{
    if (IsOfKind(agent, { AgentKind::Player, AgentKind::BallItem }))
        ActivateVolume(agent);
}

void CheckpointVolAgent_G::OnStay(HandleTo<Agent_K> agent)
{
    // By way of OnEnter, since whoever stays here may be of another kind than the one that made it
    // due.
    if (IsDue && !ScriptMgr().IsGameplayBlocked())
        OnEnter(agent);
}
