/*
 * Sorts what comes in by kind: a player is caught, a charging enemy is thrown into his impact
 * state, a ball goes back to its start. CatchPlayer first turns away who can't fall now, then
 * notes the cause of death, and only then takes energy or gives a warning. At the end it forces
 * the fall that takes him back. While a creature stays inside, its mover is flagged in each
 * OnStay.
 */
#include "Volumes/FallVolumeAgent_G.h"

#include "Creatures/Enemies_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Physics/IT_BALL.h"
#include "Physics/V_RaftMove.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Node_K.h"
#include "Volumes/Visitors.h"

namespace {

struct FallKind {
    const char* Word;  ///< letter case counts
    Death       Cause;
};
constexpr FallKind FallKinds[] = {
    { "DROWN", Death::Drowned }, { "HUMAN", Death::Human }, { "DOG", Death::Dog }, { "FALL", Death::Fall }, { "HEALTH", Death::Hurt },
};

// Without an "RTC" line, or with a word that isn't in the table, such as "drown" in small letters,
// the cause is TooLong.
Death ReadFallKind(const Node_K* node)
{
    if (const auto line = GetAgentDefine(node, "RTC"))
        for (const FallKind& kind : FallKinds)
            if (line->Text() == kind.Word)
                return kind.Cause;
    return Death::TooLong;
}

/// Off his raft; also when he has just come down on it.
bool LeapsOverIt(const CreaturesMove_G& rider, const V_RaftMove* raft)
{
    return rider.IsInStates(State::RaftExitJump, State::RaftExitDoubleJump) || (raft && raft->IsJustBoarded());
}

}  // namespace

int FallVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    if (auto* const player = VisitorAs<Creatures_G>(agent, AgentKind::Player)) {
        Trigger();
        CatchPlayer(*player);
    } else if (const auto* const enemy = VisitorAs<Enemies_G>(agent, AgentKind::Enemy)) {
        // An enemy who merely walks in, without a charge attack, is left alone.
        if (CreaturesMove_G* const mover = enemy->GetCreatureMover(); mover && enemy->ChargeAttack) {
            mover->MoveFlags.Set(MoveFlag::TrapHit);
            mover->ForceState(State::ImpactEnemies);
        }
    } else if (auto* const ball = VisitorAs<IT_BALL>(agent, AgentKind::BallItem)) {
        Trigger();
        ball->ReturnToStart();
    }
    return 0;
}

void FallVolumeAgent_G::OnEnter(HandleTo<Agent_K> agent)
{
    // Enemies are left out, so coming in doesn't by itself stun one who charges.
    if (IsOfKind(agent, { AgentKind::Player, AgentKind::BallItem }))
        ActivateVolume(agent);
}

void FallVolumeAgent_G::OnStay(HandleTo<Agent_K> agent)
{
    if (auto* const mover = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Creature))
        mover->MoveFlags.Set(MoveFlag::InFallVolume);
}

void FallVolumeAgent_G::CatchPlayer(Creatures_G& player) const
{
    CreaturesMove_G* const mover = player.GetCreatureMover();
    V_RaftMove* const      raft  = mover ? mover->GetRiddenRaft() : nullptr;
    // A raft that already falls takes its rider along, so he isn't caught a second time.
    if (!mover || !Node || (raft && raft->IsFalling()) || LeapsOverIt(*mover, raft))
        return;
    // Set before any energy is taken, so that the cause is there if this loss is his last.
    mover->DeathCause = ReadFallKind(Node.Get());

    if (player.IsHumanCook()) {  // he is only pushed back
        // While he is in a teleport fall he gets no new hit.
        if (!mover->TeleportFallFlag) {
            mover->MoveFlags.Set(MoveFlag::GroundHit);
            mover->HitVector = (Node->GetWorldPosition() - mover->GetPosition()).Normalize();
            mover->HitDamage = 1;
        }
        return;
    }

    if (const std::optional<DefineLine> warning = GetAgentDefine(Node.Get(), "ONLYWARNS")) {
        // The number becomes 0, which stands for no text, once the node named by "TEXTWHILE" is
        // out of the world.
        const int text = IsStillToBeTold(*Node.Get()) ? warning->Int() : 0;
        // The raft takes over the whole fall here, so the rider's own speed and state stay
        // untouched.
        if (raft)
            return raft->FallInto(Node->GetWorldPosition(), text);
        if (text > 0)
            ScriptMgr().Hud->ShowNotice(text, 0, mover->GetPlayerIndex());
    } else if (const int difficulty = static_cast<int>(ScriptMgr().GameMgr->GetDifficulty());
               difficulty >= 0 && difficulty < DifficultyCount)
        player.LoseEnergy(difficulty, TextId::HurtByPit);
    // Only the vertical speed is kept: (3, -8, 1) becomes (0, -8, 0), and with "PIPE" (0, 0, 0).
    const float fallSpeed = GetAgentDefine(Node.Get(), "PIPE") ? 0 : mover->Velocity.y;
    mover->SetVelocity({ 0, fallSpeed, 0 });
    mover->ForceState(State::TeleportFall);
    mover->SetMoveVector({});
    mover->SetSmoothVelocity({});
}
