/*
 * Plays named effects from a pool of entries, each pairing one agent with the key of its present
 * use. A play call builds a key, which says whose effect it is, and a place, which says where it
 * goes. Play then looks for an entry running under that key, next for a free one of the same
 * effect, and loads another agent only when both fail. Finding an entry also zeroes its age, and
 * Update releases attached entries that have grown too old. Release strips the key down to the
 * effect's name, and that is what makes an entry free again.
 */
#include "Objects/GameParticleMgr_G.h"

#include "Agents/ParticlesAgent_K.h"
#include "Animation/Skel_K.h"
#include "Base/Random_K.h"
#include "Games/Game_K.h"
#include "Objects/Running.h"
#include "Vocabulary/Names.h"

#include <algorithm>

namespace {

EffectKey KeyOnBone(Name_K effect, Node_K* node, Skel_K* skeleton, int bone, uint32_t key = 0)
{
    // A bone that the skeleton lacks becomes NoBone, in stopping as in playing, so both calls
    // arrive at the same key.
    return { effect, node, skeleton, skeleton && skeleton->GetBone(bone) ? bone : EffectKey::NoBone, key };
}

EffectKey KeyOnNode(Name_K effect, Node_K* node, uint32_t key = 0)
{
    // NoBone without a skeleton: the key names the node alone.
    return KeyOnBone(effect, node, nullptr, EffectKey::NoBone, key);
}

}  // namespace

bool GameParticleMgr_G::EffectEntry::IsAttached() const
{
    // A handle whose object has died isn't null, so such an entry still counts as attached and
    // Update gets to release it.
    return !Use.Node.IsNull() || !Use.Skeleton.IsNull() || Use.Bone != EffectKey::NoBone;
}

bool GameParticleMgr_G::EffectEntry::IsAt(const EffectKey& key) const
{
    // The caller's own number is left out, so that one stop reaches all of them; FindRunning
    // compares it as well.
    return Use.Effect == key.Effect && Use.Node == key.Node && Use.Skeleton == key.Skeleton && Use.Bone == key.Bone && Agent;
}

ParticlesAgent_K* GameParticleMgr_G::EffectEntry::TakeFor(const EffectKey& key)
{
    // For an entry that already has this key only the age changes, and that keeps it alive. The
    // result is null when the agent is gone.
    Use = key;
    Age = 0;
    return Agent.Get();
}

// ---- With the game -------------------------------------------------------------------------------------------------

void GameParticleMgr_G::SetOwnerHandle(HandleTo<Game_K> game)
{
    constexpr int preloaded = 3;  // of each kind of dust, so that the first steps make nothing

    ObjectGame_K::SetOwnerHandle(game);
    Reset();
    // A pool filled earlier is used again after the Reset. Otherwise four effects, three times
    // each, make 12 free entries.
    if (!Entries.IsEmpty())
        return;
    for (const Name_K effect : { Fx::RunGrass, Fx::Slide, Fx::RunEarth, Fx::RunEarthSmall })
        for (int i = 0; i < preloaded; ++i)
            LoadEffect(effect);
}

void GameParticleMgr_G::Reset()
{
    // Names that failed get another try after this.
    FailedNames.Clear(true);
    for (EffectEntry& entry : Entries)
        ReleaseEntry(entry, false);
}

void GameParticleMgr_G::Update(float dt)
{
    constexpr float emissionsKept = 3;

    for (EffectEntry& entry : Entries) {
        // An effect with no node, skeleton or bone doesn't age here.
        if (!entry.IsAttached() || !entry.Agent)
            continue;
        const EffectKey& use        = entry.Use;
        // The handle was set once but its object no longer exists.
        const bool       isOrphaned = !use.Node.IsNull() && !use.Node;
        entry.Age += dt;
        // The age counts from the last request, not from the start. With an emission of 0.5
        // seconds the entry goes back once the age passes 1.5.
        if (isOrphaned || entry.Age > emissionsKept * entry.Agent->GetEmissionDuration(0))
            ReleaseEntry(entry, false);
        else if (use.Bone == EffectKey::RandomBone)
            entry.Agent->AttachTo(use.Node.Get(), use.Skeleton.Get(), PickRandomBone(use.Skeleton.Get()));
    }
}

// ---- Playing -------------------------------------------------------------------------------------------------------

bool GameParticleMgr_G::PlayEffect(Name_K effect, Node_K* node, bool restart, const Vec3f* position, int bone, Skel_K* skeleton)
{
    // The bone goes into the place but not into the key. Asking for another bone without restart
    // therefore finds the running effect and leaves it on its first bone.
    return Play(KeyOnNode(effect, node), { .Position = position, .Skeleton = skeleton, .Bone = bone }, restart);
}

bool GameParticleMgr_G::PlayEffectOriented(Name_K effect, Node_K* node, bool restart, const Vec3f* position, const Quat* rotation)
{
    return Play(KeyOnNode(effect, node), { .Position = position, .Rotation = rotation }, restart);
}

bool GameParticleMgr_G::PlayEffectKeyed(Name_K effect, Node_K* node, uint32_t key, const Vec3f* position, bool restart)
{
    return Play(KeyOnNode(effect, node, key), { .Position = position }, restart);
}

bool GameParticleMgr_G::PlayEffectByText(std::string_view effect, Node_K* node, uint32_t key, const Vec3f* position, Skel_K* skeleton,
                                         int bone, bool restart)
{
    // The text is hashed to a name here, and both the bone and the caller's number go into the
    // key.
    return Play(KeyOnBone(K_NameCrc(effect), node, skeleton, bone, key), { .Position = position, .Skeleton = skeleton, .Bone = bone },
                restart);
}

bool GameParticleMgr_G::PlayEffectOnBone(Name_K effect, Node_K* node, Skel_K* skeleton, int bone, bool restart)
{
    return Play(KeyOnBone(effect, node, skeleton, bone), { .Skeleton = skeleton, .Bone = bone }, restart);
}

bool GameParticleMgr_G::PlayEffectOnRandomBone(Name_K effect, Node_K* node, Skel_K* skeleton, uint32_t key, bool restart)
{
    // The key is written out, since KeyOnBone would look RandomBone up in the skeleton as if it
    // were a real bone.
    return Play({ effect, node, skeleton, EffectKey::RandomBone, key }, { .Skeleton = skeleton, .Bone = EffectKey::RandomBone }, restart);
}

bool GameParticleMgr_G::Play(const EffectKey& key, const Place& place, bool restart)
{
    // A restart skips this search, but AcquireEntry makes it again. The same entry is then taken
    // and started anew, rather than a second one beside it.
    ParticlesAgent_K* const running = restart ? nullptr : FindRunning(key);
    ParticlesAgent_K* const agent   = running ? running : AcquireEntry(key);
    if (!agent)
        return false;
    if (!running) {
        WakeEffect(*agent);
        // With a position the agent follows nothing, though the key still names the node, so the
        // effect ends with its owner.
        if (place.Position)
            agent->AttachTo(nullptr);
        else
            agent->AttachTo(key.Node.Get(), place.Skeleton,
                            place.Bone == EffectKey::RandomBone ? PickRandomBone(place.Skeleton) : place.Bone);
    }

    // Running effects are moved too, so a caller can carry one along by passing a new position
    // each frame. A rotation without a position is ignored.
    if (place.Position && place.Rotation)
        agent->SetWorldPositionRotation(*place.Position, *place.Rotation);
    else if (place.Position)
        agent->SetWorldPosition(*place.Position);
    // Comes after the placing, so that the new run begins at the right spot.
    if (!running)
        agent->Restart();
    return true;
}

int GameParticleMgr_G::PickRandomBone(const Skel_K* skeleton)
{
    using namespace Bone;
    constexpr int bones[] = { RightHand, LeftHand, RightForeArm, LeftForeArm, RightArm, LeftArm, RightUpLeg, LeftUpLeg,
                              RightLeg,  LeftLeg,  RightFoot,    LeftFoot,    Spine,    Spine1,  Head };

    const int bone = bones[K_RandRange(0, static_cast<int>(std::size(bones)) - 1)];
    // There is no second draw: a missing bone or a null skeleton gives NoBone.
    return skeleton && skeleton->GetBone(bone) ? bone : EffectKey::NoBone;
}

// ---- The pool ------------------------------------------------------------------------------------------------------

bool GameParticleMgr_G::IsPlaying(const EffectKey& key)
{
    return FindRunning(key) != nullptr;
}

ParticlesAgent_K* GameParticleMgr_G::FindRunning(const EffectKey& key)
{
    // An effect that belongs to nobody has the key of a free entry: only its agent knows whether it runs.
    for (EffectEntry& entry : Entries)
        if (entry.IsAt(key) && entry.Use.Key == key.Key && !(entry.IsFree() && entry.Agent->IsStopped()))
            return entry.TakeFor(key);
    return nullptr;
}

ParticlesAgent_K* GameParticleMgr_G::FindEntry(const EffectKey& key)
{
    // Its own entry comes first, or a restart would take a second agent and leave the first one
    // playing.
    if (ParticlesAgent_K* running = FindRunning(key))
        return running;
    // Whether the agent has stopped isn't asked here, so a released one may be taken while its
    // last particles live out.
    for (EffectEntry& entry : Entries)
        if (entry.Use.Effect == key.Effect && entry.IsFree() && entry.Agent)
            return entry.TakeFor(key);
    return nullptr;
}

ParticlesAgent_K* GameParticleMgr_G::AcquireEntry(const EffectKey& key)
{
    if (ParticlesAgent_K* agent = FindEntry(key))
        return agent;
    const int index = LoadEffect(key.Effect);
    // The new entry is free until TakeFor gives it the key.
    return index >= 0 ? Entries[index].TakeFor(key) : nullptr;
}

int GameParticleMgr_G::LoadEffect(Name_K effect)
{
    // A name that failed is turned down at once, or an effect asked for in each frame would be
    // searched for in each frame.
    if (!Game || std::ranges::count(FailedNames, effect) > 0)
        return -1;
    ParticlesAgent_K* const agent = MakeIdleEffect(*Game.Get(), effect);
    if (!agent) {
        FailedNames.Add(effect);
        return -1;
    }
    // A key with only the name, so the entry starts out free.
    return Entries.Add({ KeyOnNode(effect, nullptr), agent });
}

// ---- Ending --------------------------------------------------------------------------------------------------------

void GameParticleMgr_G::StopEffect(Name_K effect, Node_K* node, Skel_K* skeleton, int bone)
{
    ReleaseMatching(KeyOnBone(effect, node, skeleton, bone), false);
}

void GameParticleMgr_G::KillEffect(Name_K effect, Node_K* node, Skel_K* skeleton, int bone)
{
    ReleaseMatching(KeyOnBone(effect, node, skeleton, bone), true);
}

int GameParticleMgr_G::ReleaseMatching(const EffectKey& key, bool kill)
{
    // Three effects of one name on one node with the numbers 1, 2 and 3 are all released, and the
    // answer is 3.
    int count = 0;
    for (EffectEntry& entry : Entries) {
        if (entry.IsAt(key)) {
            ReleaseEntry(entry, kill);
            ++count;
        }
    }
    return count;
}

void GameParticleMgr_G::ReleaseAllOf(const Node_K* node, bool kill)
{
    // Without the test for null, a null node would match the free entries and the effects that
    // belong to nobody.
    for (EffectEntry& entry : Entries)
        if (node && entry.Use.Node.Get() == node)
            ReleaseEntry(entry, kill);
}

void GameParticleMgr_G::ReleaseEntry(EffectEntry& entry, bool kill)
{
    // The name stays, since FindEntry picks free entries by it. The key is cleared even when the
    // agent is gone.
    ParticlesAgent_K* const agent = entry.TakeFor(KeyOnNode(entry.Use.Effect, nullptr));
    if (!agent)
        return;
    // Lets go of the node, so that the remaining particles don't depend on it.
    agent->AttachTo(nullptr);
    if (kill)
        agent->Reset();
    agent->StopEmitting();  // last: a reset would let it go on
}
