/*
 * Runs the per-frame player work that surrounds the shared creature movement: contacts with harm
 * are gathered first, the base update follows, and being watched, grace timers, pushes and debug
 * teleports come after it. The contact checks don't move him; they leave move flags, HitVector and
 * HitDamage behind, so these are set when the base update runs. Init and Reset both end in one
 * routine that puts the player's own fields back to their starting state. A teleport request goes
 * through the creature's restart position and the checkpoint state instead of setting the position
 * directly.
 */
#include "Movement/PlayerMove_G.h"

#include "Collision/ContactList_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Movement/MoveMaths.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/Object_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Texts.h"
#include "Volumes/FXVolumeAgent_G.h"
#include "Volumes/ImpactVolumeAgent_G.h"
#include "Volumes/Visitors.h"

namespace {

constexpr float HurtContactTime  = 2;     ///< seconds in which a touch of hurting ground counts as an attack
constexpr float VolumeTestHeight = 0.1f;  ///< of the body, above the feet
constexpr float TeleportPause    = 1;     ///< seconds between two

/// The son of that number or name; null when there is none.
const Node_K* FindTeleportPlace(const Node_K& places, const struct DebugFlags::Teleport& wanted)
{
    const Name_K name  = K_NameCrc(wanted.Name);
    int          index = 0;
    // The index counts the sons from 0 in brother order, so 2 means the third one; reordering the
    // scene's nodes changes where a number leads.
    for (const Node_K* son = places.FirstSon; son; son = son->NextBrother, ++index) {
        // Either the node or the object it carries may bear the name, and the first match wins.
        const bool isNamed = son->GetNameId() == name || (son->Object && son->Object->GetNameId() == name);
        if (wanted.Index == wanted.ByName ? isNamed : index == wanted.Index)
            return son;
    }
    return nullptr;
}

}  // namespace

void PlayerMove_G::Init()
{
    FriendsMove_G::Init();
    ClearPlayerFields();
}

void PlayerMove_G::Reset()
{
    FriendsMove_G::Reset();
    ClearPlayerFields();
}

void PlayerMove_G::ClearPlayerFields()
{
    // The danger lists are emptied separately from this call, so that no watcher of either kind
    // outlasts a reset.
    ClearDetection();
    DangerGuards.Clear(true);
    DangerCreatures.Clear(true);
    SeenByHuman       = {};
    SeenByDog         = {};
    SightWatcherNode  = {};
    SightLostTime     = 0;
    HumanProtected    = false;
    HumanImmunityTime = 0;
    EnemyGraceTime    = 0;
    PeaceTime         = 0;

    PushVelocity = {};
    Pushed       = false;
    PushTime     = 0;

    Posture  = {};
    FallMark = {};

    // The far-off point stands for "no place yet", as these are plain vectors with no empty state
    // of their own.
    FirmGround = LeapPlace = Nowhere;
    LeapsInVain            = 0;
    IsLedAshore            = false;
    WaterGrace             = 0;
    LedIntoHarm            = {};

    AskedMenu  = {};
    Trap       = {};
    BallHandle = {};
    FxVolume   = {};
    TeleportTarget.reset();

    StickView         = {};
    // Must follow the line above, which puts the count back to 0: the view still has to follow him
    // to his new place for two frames.
    StickView.Settles = 2;
}

void PlayerMove_G::Update(float dt)
{
    // Nothing below runs while scripts are paused, so the grace timers stand still too. Creature
    // is used further down without a check and relies on the owner having been resolved here.
    if (ScriptMgr().Paused || !ResolveOwner())
        return;
    UpdateFxVolume();
    TouchHurtingGround();
    // Comes after the ground check: when both touch him in one frame, the volume's HitVector and
    // HitDamage replace those of the ground, while the flags of both stay set.
    TouchImpactVolumes();

    FriendsMove_G::Update(dt);

    if (!Creature->IsHumanCook())
        IT_COLLECT_G::AttractNear(*Creature);
    UpdateSightGauge(dt);
    if (!HasStateFlags(StateFlag::Unseen) && IsSpottedByHuman())
        LetHimselfBeCaught();
    // The timers run down only after the sight check and stop at 0, so other code can test them
    // with a plain comparison.
    HumanImmunityTime = K_MaxFloat(HumanImmunityTime - dt, 0);
    EnemyGraceTime    = K_MaxFloat(EnemyGraceTime - dt, 0);
    PeaceTime         = K_MaxFloat(PeaceTime - dt, 0);
    GlitterWhileSpared();
    UpdatePushes(dt);
    UpdateDebugTeleport(dt);
}

/// In a match all see whom nobody can strike yet, from the hit on. At its start all are spared for a moment, and nobody glitters.
void PlayerMove_G::GlitterWhileSpared()
{
    constexpr float atStart = 1.5f;  // seconds; a hit gives more

    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    // The threshold depends on whether he glitters already. A grace of 3 s starts the effect,
    // which then lasts until the time reaches 0; a grace of 1.5 s or less never starts it. Outside
    // a match it is off.
    const bool               isSpared  = EnemyGraceTime > (Glitters ? 0 : atStart) && MultiGameToBePlayed::GetMatch();
    if (particles && isSpared)
        particles->PlayEffect(Fx::Spared, CreatureNode, false);
    // Stops the effect only in the frame in which the sparing ends, not in every frame without it.
    if (std::exchange(Glitters, isSpared) && !isSpared && particles)
        particles->StopEffect(Fx::Spared, CreatureNode);
}

// ---- What he touches ---------------------------------------------------------------------------------------------------

void CreaturesMove_G::TouchAgentsAround(SeadZone_K& zone, const Vec4f& sphere)
{
    Creatures_G* const creature = GetCreature();
    ContactList_K      contacts;
    if (!creature || creature->IsHumanCook()
        || !zone.GetWorld().QuerySphereInZone(
            zone, sphere, contacts, { SurfaceFlag::Pickable | SurfaceFlag::Collectable, HitKind::LodShapes }, { 0, HitKind::Surfaces }))
        return;
    for (const Contact_K& contact : contacts) {
        // The kind is tested before the cast, since the query returns contacts by surface flags
        // and a node may have no agent.
        if (Agent_K* const agent = contact.Node->AgentHdl.Get(); agent && agent->Kind.Has(AgentKind::Collectable))
            static_cast<ObjectAgent_G*>(agent)->Touch(creature);
    }
}

void PlayerMove_G::UpdateFxVolume()
{
    const FXVolumeAgent_G* const volume = FxVolume.Get();
    if (!volume)
        return;
    if (!volume->IsFastEnough(*this)) {
        // The effect has to be stopped before the handle is cleared, because StopFxVolumeEffect
        // asks the volume in FxVolume which effect to kill.
        StopFxVolumeEffect();
        FxVolume = {};
    } else if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get()) {
        // Passed anew in each frame, so that the effect turns with him.
        const Quat rotation = GetRotation();
        particles->PlayEffectOriented(volume->GetEffect(), CreatureNode, false, nullptr, &rotation);
    }
}

void PlayerMove_G::StopFxVolumeEffect()
{
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get(); particles && FxVolume)
        particles->KillEffect(FxVolume->GetEffect(), GetCreatureNode());
}

void PlayerMove_G::TouchHurtingGround()
{
    constexpr CollisionMask include{ SurfaceFlag::BehaviourMask, HitKind::LodShapes | HitKind::BoneBox | HitKind::BonePoint };

    const std::optional<Vec4f> body  = GetCollisionShape(MoverShape::Body);
    World_K* const             world = Creature->GetGame() ? Creature->GetGame()->GetWorld() : nullptr;
    if (!body || !world || ScriptMgr().IsGameplayBlocked())
        return;
    ContactList_K contacts;
    world->QuerySphere(*body, contacts, include, { 0, HitKind::Surfaces });
    for (const Contact_K& contact : contacts) {
        // Several contacts may hurt in one frame; each overwrites the hit data, so the last one in
        // the list decides.
        if (BehaviourOf(contact.Flags) == GroundBehaviour::Hurts || BehaviourOf(contact.Flags) == GroundBehaviour::Repels)
            HurtBy(contact);
    }
}

void PlayerMove_G::HurtBy(const Contact_K& contact)
{
    const GameBonuses& bonuses = ScriptMgr().GameMgr->Bonuses;
    AttackHitTime              = HurtContactTime;
    MoveFlags.Set(MoveFlag::GroundHit);
    // Points from him towards the harm, not away from it.
    HitVector = FlatDirection(contact.Node->GetWorldPosition() - GetPosition());
    // Ground that merely repels sets the same flag and time but costs nothing; either of the two
    // bonuses also brings the cost of hurting ground down to 0.
    HitDamage = BehaviourOf(contact.Flags) == GroundBehaviour::Hurts && !bonuses.AttackProtection && !bonuses.EnergyProtection ? 1 : 0;

    const Agent_K* const agent = contact.Node->AgentHdl.Get();
    if (!agent || !agent->Kind.Has(AgentKind::Enemy))
        return;
    // The enemy's own mover gets a flag, so the touch is known on both sides.
    if (CreaturesMove_G* const enemy = static_cast<const Creatures_G*>(agent)->GetCreatureMover())
        enemy->MoveFlags.Set(MoveFlag::TouchedByPlayer);
}

void PlayerMove_G::TouchImpactVolumes()
{
    if (Blinking || Creature->IsHumanCook() || ScriptMgr().IsGameplayBlocked())
        return;
    // One point stands for his whole body: at a height of 2 it lies 0.2 above Position, so a
    // volume that only reaches his chest doesn't count.
    const Vec3f point = Position + K_UpAxis * (VolumeTestHeight * GetHeight());
    for (ImpactVolumeAgent_G* const volume : ImpactVolumeAgent_G::GetAll()) {
        if (volume->ContainsPoint(point))
            HurtBy(*volume);
    }
}

void PlayerMove_G::HurtBy(ImpactVolumeAgent_G& volume)
{
    MoveFlags.Set(volume.IsFire() ? MoveFlag::BurningHit : MoveFlag::VolumeHit);
    volume.PlayAnims();
    // Keeps the stick as it was on contact, so that later code can tell whether he still holds the
    // same way.
    LedIntoHarm = PadInput.Stick;
    HitDamage   = volume.GetEnergyLost();
    // Writes None when there is nothing to tell, so no text from an earlier volume remains.
    VolumeText  = IsStillToBeTold(*volume.GetNode().Get()) ? volume.GetText() : TextId::None;

    const Node_K& node = *volume.GetNode().Get();
    // A first son without an object serves as a marker for where he is thrown. HitVector then
    // holds a world position instead of a direction, and ThrownToPoint tells the two apart:
    // whoever reads the vector must look at that flag first.
    if (node.FirstSon && !node.FirstSon->Object) {
        MoveFlags.Set(MoveFlag::ThrownToPoint);
        HitVector = node.FirstSon->GetWorldPosition();
    } else {
        HitVector = FlatDirection(node.GetWorldPosition() - GetPosition());
    }
}

// ---- For the makers of levels --------------------------------------------------------------------------------------------

/// He comes there as to a checkpoint, so that the world around it has time to load.
void PlayerMove_G::UpdateDebugTeleport(float dt)
{
    auto& teleport = ScriptMgr().Debug.Teleport;
    if (!teleport.IsActive)
        return;
    teleport.Pause = K_MaxFloat(teleport.Pause - dt, 0);
    // A request that comes during the pause isn't dropped: the index and target stay as they are
    // until the time has run out.
    if (teleport.Pause > 0 || (teleport.Index < 0 && !TeleportTarget))
        return;
    teleport.Pause = TeleportPause;

    const Node_K* const places = ScriptMgr().FindFriendNode(K_NameCrc("DUMMY_TELEP"));
    if (places || TeleportTarget) {
        // An explicit target goes before the listed places. Without one, the condition above
        // guarantees that places isn't null here.
        const Node_K* const place = TeleportTarget ? nullptr : FindTeleportPlace(*places, teleport);
        Creature->RestartPosition = place ? place->GetWorldPosition() : TeleportTarget.value_or(K_ZeroVector);
        // A bare target has no node to take a rotation from, so he arrives unrotated.
        Creature->RestartRotation = place ? place->WorldRot : Quat();
        TeleportTarget.reset();
        SetState(State::Checkpoint);
        if (Game_K* const game = Creature->GetGame().Get())
            game->CheckEndOfStream(Creature->RestartPosition);
    }
    // Uses up the request even when no list of places was found; otherwise it would be tried again
    // after each pause.
    teleport.Index = -1;
}
