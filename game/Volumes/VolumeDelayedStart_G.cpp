/*
 * Runs a volume's action at once on entry, or later for players when one of the two INACTIVE
 * defines is set. ActivateVolume then marks the player in Inside and wakes the watcher, whose
 * updates call StartForLandingPlayers until no mark is left. A mark goes when the player leaves,
 * is served or no longer exists, so one mark leads to one action at most.
 */
#include "Volumes/VolumeDelayedStart_G.h"

#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/ClassManager_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Volumes/Visitors.h"
#include "Volumes/VolumeDelayedStartMove_G.h"

namespace {

/// On his feet, or about to be, and in a state to be asked something.
bool IsLanding(const Player_G& player)
{
    const CreaturesMove_G* const mover = player.GetCreatureMover();
    if (!mover || mover->HasStateFlags(StateFlag::BeingHit) || ScriptMgr().Life.IsDead() || mover->GetState() == State::Checkpoint)
        return false;
    if (!mover->IsJumping())
        return true;
    // In the air he counts as landing once GroundHeight is under half the jump height: with a jump
    // height of 2, below 1.
    return !mover->MoveFlags.Has(MoveFlag::HardLandingAhead) && player.GetJumpHeight() / 2 > mover->GroundHeight;
}

/// For longer than it takes to look where to go next.
bool HasStopped(const CreaturesMove_G& mover)
{
    constexpr float hesitation = 0.4f;
    return (mover.GetState() == State::Wait || mover.GetState() == State::CarryWait) && mover.GetStateTime() > hesitation;
}

}  // namespace

void VolumeDelayedStart_G::Init()
{
    VolumeAgent_K::Init();
    Watcher        = gData.ClassMgr->New<VolumeDelayedStartMove_G>("VolumeDelayedStartMove_G");
    Watcher->Owner = this;
}

bool VolumeDelayedStart_G::MarkUsed()
{
    if (!VolumeAgent_K::MarkUsed())
        return false;
    if (Watcher)
        Watcher->MarkUsed();
    return true;
}

void VolumeDelayedStart_G::Reset()
{
    VolumeAgent_K::Reset();
    // With the marks gone, a running watcher finds nobody at its next update and deactivates
    // itself.
    Inside = {};
}

void VolumeDelayedStart_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    VolumeAgent_K::OnRegisterInGame(game);
    InactiveWhileJumping = GetAgentDefine(Node.Get(), "INACTIVEWHILEJUMPING").has_value();
    InactiveWhileRunning = GetAgentDefine(Node.Get(), "INACTIVEWHILERUNNING").has_value();
    NamesButton          = GetAgentDefine(Node.Get(), "NAMESBUTTON").has_value();
}

int VolumeDelayedStart_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    if (const auto* const player = VisitorAs<Player_G>(agent, AgentKind::Player)) {
        if (!player->GetMover())
            return 0;
        MarkInside(*player, true);
        if (InactiveWhileJumping || InactiveWhileRunning) {
            // Even a player who already stands here is served by the watcher, not by this call.
            Watcher->Activate();
            return 0;
        }
    }
    // Reached by agents that aren't players, and by players when neither define is set.
    DelayedStart(agent);
    return 0;
}

void VolumeDelayedStart_G::OnLeave(HandleTo<Agent_K> agent)
{
    if (const auto* const player = VisitorAs<Player_G>(agent, AgentKind::Player))
        MarkInside(*player, false);
}

void VolumeDelayedStart_G::MarkInside(const Player_G& player, bool inside)
{
    // A negative index becomes a huge size_t and fails the test too, so such a player isn't
    // tracked.
    if (const auto index = static_cast<size_t>(player.GetPlayerIndex()); index < Inside.size())
        Inside[index] = inside;
}

bool VolumeDelayedStart_G::IsReadyFor(const Player_G& player) const
{
    // IsLanding must come first: it refuses a player without a mover, which HasStopped would
    // dereference.
    return (InactiveWhileJumping || InactiveWhileRunning) && IsLanding(player) && (!AwaitsStop() || HasStopped(*player.GetCreatureMover()));
}

bool VolumeDelayedStart_G::ActsByItselfFor(const CreaturesMove_G& mover) const
{
    return InactiveWhileRunning && !NamesButton && (Inside[static_cast<size_t>(mover.GetPlayerIndex())] || mover.GetState() != State::Wait);
}

bool VolumeDelayedStart_G::StartForLandingPlayers()
{
    // False makes the watcher deactivate itself; the next entry wakes it again.
    if (!Node || std::ranges::find(Inside, true) == Inside.end())
        return false;
    for (size_t i = 0; i < Inside.size(); ++i) {
        if (!Inside[i])
            continue;
        Player_G* const player = ScriptMgr().GetPlayer(static_cast<int>(i));
        if (!player) {
            // Left set, the mark of a player who is gone would keep the watcher running.
            Inside[i] = false;
        } else if (EndsRides() && ScriptMgr().GetNbPlayers() <= 1 && player->GetCreatureMover()->GetState() == State::BallWalking) {
            // The mark stays, so a later update serves him when he comes down from this hop.
            player->GetCreatureMover()->SetState(State::Jump);
        } else if (IsReadyFor(*player)) {
            DelayedStart(player);
            Inside[i] = false;
        }
    }
    return true;
}
