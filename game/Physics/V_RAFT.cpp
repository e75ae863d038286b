/*
 * Keeps a list of the registered rafts, which ResetAll and FindNearestFree walk. A raft enters it
 * only with a body, and FindNearestFree relies on that.
 */
#include "Physics/V_RAFT.h"

#include "Physics/V_RaftMove.h"

void V_RAFT::Init()
{
    IT_DYNBASE_G::Init();
    CreateBody("V_RaftMove");
}

void V_RAFT::OnRegisterInGame(HandleTo<Game_K> game)
{
    IT_DYNBASE_G::OnRegisterInGame(game);
    if (GetBody())
        All.Add(*this);
}

void V_RAFT::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    IT_DYNBASE_G::OnUnRegisterFromGame(game);
}

void V_RAFT::ResetAll()
{
    for (const V_RAFT* const raft : All) {
        if (raft->GetMover())
            raft->GetMover()->Reset();
    }
}

V_RaftMove* V_RAFT::GetRaftMove() const
{
    return static_cast<V_RaftMove*>(GetBody());
}

V_RaftMove* V_RAFT::FindNearestFree(const Vec3f& position, float range)
{
    V_RaftMove* nearest = nullptr;
    for (const V_RAFT* const each : All) {
        V_RaftMove* const raft = each->GetRaftMove();
        // The range shrinks to the best distance so far: after a free raft at 4, one at 6 is
        // passed over, another at 4 replaces it.
        if (const float distance = Vec3f::Distance(raft->GetPosition(), position); !raft->HasRider() && distance <= range) {
            nearest = raft;
            range   = distance;
        }
    }
    return nearest;
}
