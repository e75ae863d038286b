// A body from its reset to its end, and its frame around the island's step.

#include "Physics/PhysicObj_G.h"

#include "Base/Random_K.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/Game_SoundMgr.h"
#include "Objects/ItemMgr_G.h"
#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/World_K.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr float SilentImpact = 0.5f;  ///< metres a second

}  // namespace

PhysicObj_G::~PhysicObj_G()
{
    // A registered body has to sign off, or the world would be left with a pointer to a dead one.
    if (World)
        World->RemoveBody(*this);
}

void PhysicObj_G::Init()
{
    LodMove_K::Init();
    // StartAfresh puts the default Habits back, so it must come before SetUpBody, where children
    // change them.
    StartAfresh();
    SetUpBody();
}

void PhysicObj_G::Reset()
{
    if (Node_K* const node = GetNode())
        node->InsertInWorld(GetAgentDefine(node, "HIDESONS").has_value());
    LodMove_K::Reset();
    // StartAfresh leaves RollingVolume and ShowsWake alone, so sound and wake have to be ended
    // here or they would carry on after the reset.
    StopWakeEffect();
    SetRollingSound(0);
    StartAfresh();
    // The agent runs again, but IsAgentActive stays false: the next UpdateActivity takes the body
    // for a new one and switches on what its Habits ask for.
    ActivateAgent();
    SetUpBody();
}

void PhysicObj_G::StartAfresh()
{
    // Far above the two seconds that IsStill asks for, so a body that nothing moves may rest at
    // its first check.
    constexpr float forEver = 1000;

    SetFlag({ MoverFlag::Sweeps, MoverFlag::MeetsVolumes, MoverFlag::PushesAnims, MoverFlag::TestsCollect, MoverFlag::SnapsDown }, false);
    SetFlag(MoverFlag::BodyActivity);
    Motion.Velocity = Motion.Spin = Motion.Acceleration = Motion.SpinAcceleration = {};

    Habits  = {};
    // This also clears IsValid and IsBuilt, so the next PrepareStep reads the node and builds the
    // body again.
    Status  = {};
    Touched = {};
    Mass = InverseMass = 1;
    StillTime          = forEver;
    IsSettled          = false;
    NeedsNewIsland     = true;
    LastStep           = FirstStep;
    Links.Clear(true);
    RestoreLife();
}

IT_DYNBASE_G* PhysicObj_G::GetItem() const
{
    // The kind is tested first, because static_cast checks nothing itself. Null without an owner
    // or with one of another kind.
    Agent_K* const owner = Owner.Get();
    return owner && owner->Kind.Has(AgentKind::DynamicItem) ? static_cast<IT_DYNBASE_G*>(owner) : nullptr;
}

// ---- The node ------------------------------------------------------------------------------------------------------

void PhysicObj_G::PlaceAnew(const Vec3f& position, const Quat* rotation)
{
    Node_K* const node = GetNode();
    if (!node || !Owner)
        return;
    // The resets come first, as they would undo the new place. SyncFromNode comes last: it takes
    // the motion from the placed node and sets IsValid, without which WriteNode doesn't write the
    // motion.
    Reset();
    Owner->Reset();
    WakeUp();
    node->InsertInWorld(false);
    rotation ? SetPositionRotation(position, *rotation) : SetPosition(position);
    node->UpdateTransform();
    SyncFromNode();
}

void PhysicObj_G::ReadNodeTransform()
{
    Motion.Orientation = GetRotation();
    Motion.Position    = GetPosition();
    // Until SyncFromNode has run, the node is right and the motion isn't: WriteNode keeps off the
    // node, and PrepareStep syncs again.
    Status.IsValid     = false;
    NeedsNewIsland     = true;
}

void PhysicObj_G::SyncFromNode()
{
    ReadNodeTransform();
    // The rest check moves along, or a body that was only put elsewhere would count as strayed.
    Status.RestCheckPosition = Status.AnchorPosition = Motion.Position;
    Status.IsValid                                   = true;
}

void PhysicObj_G::WriteNode()
{
    Node_K* const node = GetNode();
    if (!node)
        return;
    // Many small turns can take a quaternion away from unit length, and only a unit one is a pure
    // rotation.
    Motion.Orientation.Normalize();
    if (Status.IsValid)
        node->SetWorldPositionRotation(Motion.Position, Motion.Orientation);
    node->UpdateTransform();
}

bool PhysicObj_G::QueryRay(const Segment& ray, CollisionHit_K& hit, CollisionMask include) const
{
    Node_K* const  node  = GetNode();
    World_K* const scene = node ? node->GetWorld() : nullptr;
    // Outside a world nothing is hit, and the caller's hit stays as it was.
    if (!scene)
        return false;
    // Within the engine's step it is hidden already, and must stay so.
    const bool wasShown = node->Flags.Has(NodeFlag::InQueries);
    node->HideFromQueries();
    const bool found = scene->QueryRay(ray, hit, include, {});
    if (wasShown)
        node->ShowToQueries();
    return found;
}

void PhysicObj_G::SetGroundHeight(float y)
{
    Status.FloorLevel   = y;
    Status.IsFloorKnown = true;
}

void PhysicObj_G::OnNoGround()
{
    Status.FloorLevel   = NoFloor;
    // No water was found. That is taken as final only if there is ground; otherwise UpdateActivity
    // keeps a body that looks for water switched on to ask again. HasGround isn't called once the
    // floor is known.
    Status.IsFloorKnown = Status.IsFloorKnown || HasGround();
}

// ---- The frame -----------------------------------------------------------------------------------------------------

bool PhysicObj_G::PrepareStep()
{
    const Node_K* const node = Body.Node.Get();
    // An animated node is moved by others, so the motion follows it in each frame.
    if (node && (!Status.IsValid || node->Flags.Has(NodeFlag::WorldAnimated)))
        SyncFromNode();
    if (node && !Status.IsBuilt)
        BuildBody();
    // Has to follow the sync, which sets it.
    NeedsNewIsland  = false;
    // Worked out anew each time, so a disabled body stays so only while its node is out of the
    // world, or node or owner is missing.
    Status.Disabled = !node || !Owner || node->Flags.Has(NodeFlag::OutOfWorld);
    return !Status.Disabled;
}

void PhysicObj_G::BeginBodyStep(float dt)
{
    constexpr float lookAhead = 0.05f, widestMargin = 1;

    // At speed 10, spin 5 and radius 0.2 the measure is 11, which adds 0.55 to the base margin;
    // the sum stops at 1.
    Margin          = K_MinFloat(Settings.BaseMargin + lookAhead * GetSpeedMeasure(), widestMargin);
    Status.Disabled = false;
    OnBeginStep(dt);
    // Cleared only after OnBeginStep, where children can still see the touches of the frame
    // before.
    Touched        = {};
    NeedsNewIsland = true;
}

void PhysicObj_G::UpdateBody(float dt)
{
    constexpr float speedSmoothing = 1.1f;

    WriteNode();
    if (Status.SinceExplosion >= 0)
        Status.SinceExplosion += dt;
    // Kept in a variable so that UpdateLife below runs whatever the touches say; it has to clear
    // the exposure and move its timer in each of these frames.
    const bool endsByTouch = UpdateTouches(dt);
    OnEndStep(dt);
    UpdateImpactSounds(dt);
    if (IT_DYNBASE_G* const item = GetItem()) {
        item->SyncReplacement();
        item->OnBodyUpdate();
    }
    Status.SmoothedSpeed = DampFloatLinear(Status.SmoothedSpeed, GetSpeedMeasure(), speedSmoothing, dt);
    // Must be read before UpdateLife sets the exposure back to zero.
    if (Status.Exposure > 0)
        Status.SinceExplosion = 0;
    // Expired keeps a body that is already finished from exploding twice.
    if ((UpdateLife(dt) || endsByTouch) && !Status.Expired)
        Explode();
    UpdateWaterEffects();
}

/// True when a touch ends it.
bool PhysicObj_G::UpdateTouches(float dt)
{
    constexpr float clearAfter = 1;

    Status.SinceBodyTouch = Touched.Body ? 0 : Status.SinceBodyTouch + dt;
    if (Status.SinceBodyTouch > clearAfter)
        Habits.PassesBodies = false;
    // Touching the world alone doesn't end it.
    return Settings.ExpiresOnTouch && (Touched.Body || Touched.Creature);
}

/// True when its time has come.
bool PhysicObj_G::UpdateLife(float dt)
{
    const float exposure = std::exchange(Status.Exposure, 0.0f);
    // A life that starts below zero can't be worn down. With Life 5, an exposure of 400 over 0.02
    // seconds takes 8, leaving -3: it has ended.
    if (Life >= 0) {
        Life -= dt * exposure;
        // A negative delay ends the body at once. Otherwise the timer starts at 0 and runs here
        // frame by frame; a delay of 0 is over in the same call.
        if (Life < 0 && Settings.ExpiryDelay < 0)
            return true;
        if (Life < 0)
            Status.SinceLifeEnded = 0;
    }
    if (Status.SinceLifeEnded < 0)
        return false;
    Status.SinceLifeEnded += dt;
    return Status.SinceLifeEnded >= Settings.ExpiryDelay;
}

// ---- Its end -------------------------------------------------------------------------------------------------------

void PhysicObj_G::Explode()
{
    constexpr float widest = 15;

    // Stops the timer, or UpdateLife would report the end again in each frame.
    Status.SinceLifeEnded = -1;
    if (Settings.ExplosionEffect != 0) {
        SetFlag({ MoverFlag::BodyActivity, MoverFlag::MeetsVolumes }, false);
        if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
            particles->PlayEffect(Settings.ExplosionEffect, GetNode(), true, &Motion.Position);
    }
    if (const float power = Settings.ExplosionPower; power > 0 && World)
        World->AddBlast(GetNode(), Motion.Position, power, K_MinFloat(PhysicWorld_G::UsualBlastRadius * std::sqrt(power), widest));
    // Last, because it may take out of the world the node that effect and blast are given.
    Expire(false);
}

void PhysicObj_G::Expire(bool atOnce)
{
    IT_DYNBASE_G* const item = GetItem();
    Node_K* const       node = GetNode();
    StillTime                = 0;
    // Set before the way out below, so a body without an item counts as expired too.
    Status.Expired           = true;
    if (!item || !node)
        return;
    // It vanishes only if nothing was spawned and the settings name no replacement.
    if (!item->SpawnReplacement(atOnce) && Settings.Replacement == 0)
        Disable();
    if (GetAgentDefine(node, "HIDESONS"))
        node->RemoveSonsFromWorld();
}

void PhysicObj_G::Freeze()
{
    if (Node_K* const node = GetNode())
        node->RemoveFromWorld(false);
    // Otherwise LetsIslandRest would go on refusing, and a frozen body would keep its island
    // awake. Only a reset brings the habit back.
    Habits.StaysAwake = false;
    Status.Resting    = true;
    Motion.Velocity = Motion.Spin = {};
    Touched.Anything              = false;
    SetRollingSound(0);
    DeactivateAgent();
    SetFlag(MoverFlag::BodyActivity, false);
}

void PhysicObj_G::Disable()
{
    Freeze();
    Status.Disabled = true;
}

void PhysicObj_G::Remove()
{
    if (ItemMgr_G* const items = ScriptMgr().Items.Get())
        items->ReleaseItemAnyKey(Owner);
    Disable();
}

// ---- Sounds --------------------------------------------------------------------------------------------------------

void PhysicObj_G::UpdateImpactSounds(float dt)
{
    constexpr float quietest = 0.1f, leastRollingSpin = 0.5f, volumePerSpin = 0.15f, scrapeScale = 0.1f;
    constexpr float rollingFade = 1.5f;  // of the volume in a second: it hops from bump to bump, and is heard as one

    IT_DYNBASE_G* const item = GetItem();
    if (!item)
        return;
    // Silent up to 0.5, then rising as a root. With scale 1 a speed of 0.75 gives 0.5, and 1.5
    // full volume; with the scrape's 0.1 it takes 3 and 10.5.
    const auto volumeOf = [](float speed, float scale) { return std::sqrt(K_Clamp(scale * (speed - SilentImpact), 0, 1)); };

    // The level falls by 1 a second, to 0.1 at the lowest. Impact and scrape share it: after an
    // impact at 0.5, a scrape in the same frame has to be above 0.55 to be heard.
    Status.SoundLevel = K_MaxFloat(Status.SoundLevel - dt, quietest);
    if (const float volume = volumeOf(Touched.Impact, 1); IsLouderThanLast(volume)) {
        const Name_K sound = item->GetImpactSound() != 0 ? item->GetImpactSound() : Sound::BodyImpact;
        item->PlaySound(sound, SoundInWorld);
        item->SetSoundVolume(sound, volume);
    }
    const float spin  = Motion.Spin.GetNorm();
    const bool  rolls = Touched.Anything && spin > leastRollingSpin;
    // A spin of 4 gives 0.6. Once contact is lost, that fades to silence in 0.4 seconds; the 0
    // keeps it from going negative.
    SetRollingSound(K_MaxFloat(rolls ? K_MinFloat(volumePerSpin * spin, 1) : 0, RollingVolume - rollingFade * dt));
    if (const float volume = volumeOf(Touched.Scrape, scrapeScale); IsLouderThanLast(volume))
        PlayScrapeSound(*item, volume);
}

/// ... and then it is the last.
bool PhysicObj_G::IsLouderThanLast(float volume)
{
    constexpr float noticeably = 1.1f;

    if (noticeably * Status.SoundLevel >= volume)
        return false;
    Status.SoundLevel = volume;
    return true;
}

void PhysicObj_G::PlayScrapeSound(IT_DYNBASE_G& item, float volume)
{
    constexpr float lowestPitch = 0.85f, pitchStep = 0.03f, range = 150;
    constexpr float plainMass = 25, deepest = 0.5f, highest = 2;  // without a sound of its own, a heavier body sounds deeper
    constexpr int   pitchSteps = 10;

    const Name_K sound = item.GetScrapeSound();
    float        pitch = lowestPitch + pitchStep * static_cast<float>(K_RandRange(0, pitchSteps));
    // A mass of 25 leaves the pitch alone; a mass of 100 halves it, so 0.85 would become 0.425 and
    // is held at 0.5.
    if (sound == 0)
        pitch = K_Clamp(pitch / std::sqrt(Mass / plainMass), deepest, highest);
    if (Game_SoundMgr* const sounds = ScriptMgr().LevelSounds.Get())
        sounds->PlaySoundOnObject(&item, { .Sound = sound, .Volume = volume, .Pitch = pitch, .Range = range });
}

/// 0 stops it.
void PhysicObj_G::SetRollingSound(float volume)
{
    Agent_K* const owner    = Owner.Get();
    // The volume is stored even without an owner. As this is called in each frame, the sound is
    // started only if it isn't playing, and stopped only if it was heard.
    const bool     wasHeard = std::exchange(RollingVolume, volume) > 0;
    if (owner && volume > 0) {
        if (!owner->IsSoundPlaying(Sound::Rolling))
            owner->PlaySound(Sound::Rolling, SoundInWorld);
        owner->SetSoundVolume(Sound::Rolling, volume);
    } else if (owner && wasHeard) {
        owner->StopSound(Sound::Rolling);
    }
}
