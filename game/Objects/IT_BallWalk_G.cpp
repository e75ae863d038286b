/*
 * Registers a rideable ball with the game, tells who may mount it, and runs its cycle of bursting
 * and coming back. Explode hides the ball through SetPresent, requests the respawn behavior and
 * posts a delayed message. When the message arrives, RunRespawn calls TryRespawn, which either
 * shows the ball again or posts the message once more for a later try. HasExploded, set only in
 * SetPresent, keeps a hidden ball from being mounted. The rolling itself is left to the mover that
 * Init creates.
 */
#include "Objects/IT_BallWalk_G.h"

#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Scene/World_K.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

#include <algorithm>

namespace {

constexpr const BehaviorHandler& Respawn = K_Behavior<&IT_BallWalk_G::RunRespawn>;

void PlayEffectAt(Name_K effect, Node_K& node)
{
    const Vec3f position = node.GetWorldPosition();
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(effect, &node, true, &position);
}

// True while someone holds the thing, or while it is thrown and its node is still in the world. A
// thrown thing whose node has left the world no longer counts.
bool IsCarriedOrInFlight(const IT_Carrying* thing)
{
    const auto* const mover = dynamic_cast<const ObjectThrow_K*>(thing->GetMover().Get());
    return mover && mover->GetNode() && (mover->GetCarrier() || (mover->IsThrown() && !mover->GetNode()->Flags.Has(NodeFlag::OutOfWorld)));
}

}  // namespace

IT_BallWalk_G::IT_BallWalk_G()
{
    AgentFlags.Clear(AgentFlag::ObjectMover);
    Kind.Set(AgentKind::RidingBall);
}

void IT_BallWalk_G::Init()
{
    MovingAgent_K::Init();
    SetMover(gData.ClassMgr->New<IT_BallWalkMove_G>("IT_BallWalkMove_G"));
}

/// A reset forgets the respawn that was to come.
void IT_BallWalk_G::Reset()
{
    MovingAgent_K::Reset();
    // SetPresent uses the node and the mover without testing them, so both are tested here.
    if (Node && GetMover())
        SetPresent(true);
}

void IT_BallWalk_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    constexpr float raceRangeSq = 100;

    MovingAgent_K::OnRegisterInGame(game);
    if (!Node || !GetMover())
        return;
    All.Add(*this);
    if (game && game->GetPlayerSlotCount() > 1) {
        AgentFlags.Set(AgentFlag::KeepsRunning);
        Activate();
    }
    if (ActionHelper_G* const hints = ScriptMgr().ActionHints.Get())
        hints->AddHint({ .Owner = Node, .Position = K_UpAxis * IT_BallWalkMove_G::Height, .Gives = Reachable::Ball });
    if (ScriptMgr().GetNbPlayers() > 1)
        ClipDistanceHidden = raceRangeSq;
}

void IT_BallWalk_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    MovingAgent_K::OnUnRegisterFromGame(game);
}

IT_BallWalkMove_G* IT_BallWalk_G::GetBallMove() const
{
    return static_cast<IT_BallWalkMove_G*>(GetMover().Get());
}

bool IT_BallWalk_G::CanMount(const Vec3f& position, float reach) const
{
    constexpr float reachUp = 0.25f;

    // IsFree also refuses a ball that has no rider but is still marked as just left.
    if (!Node || Node->Flags.Has(NodeFlag::OutOfWorld) || HasExploded || !GetBallMove()->IsFree())
        return false;
    const Vec3f fromTop = position - (Node->GetWorldPosition() + K_UpAxis * IT_BallWalkMove_G::Height);
    // Measured from the top of the ball, not from its node, which lies at the ground. With the
    // node at y = 1 the top is at 1.265, so feet between 1.015 and 1.515 pass, if their flat
    // distance is below the reach.
    return std::abs(fromTop.y) <= reachUp && fromTop.GetNormXZ() < reach;
}

void IT_BallWalk_G::ShowHint(bool shown)
{
    ActionHelper_G* const hints = ScriptMgr().ActionHints.Get();
    if (ActionHint* const hint = hints ? hints->FindHint(Node) : nullptr)
        hint->Disabled = !shown;
}

// ---- Bursting and coming back --------------------------------------------------------------------------------------

void IT_BallWalk_G::SetPresent(bool present)
{
    // The node stays in the world while the ball is gone. Queries, sweeping, alpha, shadow and
    // hint are switched together here, so that a burst ball can't be hit, seen or offered to the
    // player.
    HasExploded = !present;
    Node->Flags.Put(NodeFlag::InQueries, present);
    GetMover()->SetFlag(MoverFlag::SweepsWorld, present);
    if (ObjectDatas_K* const datas = Node->ObjectDatas) {
        datas->SetAlpha(present ? 1 : 0);
        datas->Flags.Put(DataFlag::NoShadow, !present);
    }
    ShowHint(present);
}

void IT_BallWalk_G::Explode()
{
    constexpr float awayFor = 2;

    if (!Node || !GetMover())
        return;
    PlayEffectAt(Fx::BallExplode, *Node.Get());
    PlaySound(Sound::Break, SoundInWorld);
    SetPresent(false);
    if (IsNewToPlayer(TextId::BallBursts))
        ScriptMgr().Hud->ShowNotice(TextId::BallBursts, 0);
    // The behavior has to stand ready for the message that comes two seconds later; it stays
    // requested through failed tries, until TryRespawn succeeds.
    RequestBehavior(Respawn);
    SendDelayedMessage(MsgRespawn, *this, awayFor);
}

int IT_BallWalk_G::RunRespawn(int code, BehaviorEntry&)
{
    switch (code) {
    case BehaviorCode::Test: return GetMessage(MsgRespawn);
    case BehaviorCode::Action: TryRespawn(); return 1;
    default: return NotHandled;
    }
}

void IT_BallWalk_G::TryRespawn()
{
    constexpr float retryAfter = 0.2f, probeFrom = 0.3f, probeLength = 0.35f;

    Node_K* const node = Node.Get();
    if (!node || !GetMover())
        return;
    // The link is restored before the place is tested, because IsPlaceFree measures from where the
    // node is now.
    GetMover()->RestoreLink();
    // Drops respawn messages still waiting, so that a retry leaves just one of them pending.
    gData.ScriptMgr->CancelDelayedMessagesTo(*this, MsgRespawn);
    if (!IsPlaceFree())
        return SendDelayedMessage(MsgRespawn, *this, retryAfter);

    PlayEffectAt(Fx::Respawn, *node);
    CollisionHit_K hit;
    // The ray starts 0.3 above the node and is 0.35 long, so it ends 0.05 below it: for a node at
    // y = 2 it runs from 2.3 to 1.95. Without a hit the ball stays where it is.
    const Segment  down{ node->GetWorldPosition() + K_UpAxis * probeFrom, probeLength, -K_UpAxis };
    if (node->GetWorld() && node->GetWorld()->QueryRay(down, hit, { SurfaceFlag::Solid, HitKind::Scenery }, {}))
        GetMover()->PlaceAt(hit.Point.ToVec3(), node->WorldRot);
    PlaySound(Sound::Respawn, SoundInWorld);
    SetPresent(true);
    CancelBehavior(Respawn);
}

bool IT_BallWalk_G::IsPlaceFree() const
{
    constexpr float roomForPlayer = 0.3f, roomForLoad = 0.5f;

    Vec3f player;
    // With no game, or no position for player 0, nobody can be in the way.
    if (!Game || !Game->GetPlayerPosition(player, 0))
        return true;
    const float distance = Vec3f::Distance(player, Node->GetWorldPosition());
    // Up to 0.3 from player 0 the place is taken. Between 0.3 and 0.5 it is free only if nothing
    // is being carried or in flight: at 0.4 a single carried thing blocks it. From 0.5 on it is
    // free.
    return distance > roomForPlayer && (distance >= roomForLoad || std::ranges::none_of(IT_Carrying::GetAll(), IsCarriedOrInFlight));
}
