// A creature's life in its game: made, registered, hurt, hidden, gone.

#include "Creatures/Creatures_G.h"

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Base/Random_K.h"
#include "Creatures/CreaturesBoneManip.h"
#include "Creatures/Player_G.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGameCreatures_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Parameters_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"
#include "Vocabulary/Names.h"

namespace {

void StopEffectsOf(const Node_K* node)
{
    if (GameParticleMgr_G* particles = ScriptMgr().Particles.Get(); particles && node)
        particles->StopAllEffectsOf(node);
}

}  // namespace

Creatures_G::Creatures_G()
{
    AgentFlags.Clear({ AgentFlag::SkeletonOverlaps, AgentFlag::LodMover });
    AgentFlags.Set(AgentFlag::MixedSequences);
    Kind.Set(AgentKind::Creature);
}

// The list refers to its creatures and would go on naming a deleted one. OnUnRegisterFromGame or
// Disable may already have taken this one out.
Creatures_G::~Creatures_G()
{
    RemoveFromList();
}

void Creatures_G::Init()
{
    BaseAgent_G::Init();
    RequestIntro();
    if (!Kind.Has({ AgentKind::Ally, AgentKind::Player }))
        SetMover(gData.ClassMgr->New<CreaturesMove_G>("CreaturesMove_G"));
    // Asked here, not in the constructor, where the call would reach this class's own HasBoneManip
    // and answer false whatever a derived class says.
    if (HasBoneManip())
        BoneManip = gData.ClassMgr->New<CreaturesBoneManip>("CreaturesBoneManip");
    if (BoneManip)
        BoneManip->Owner = this;
}

bool Creatures_G::MarkUsed()
{
    if (!BaseAgent_G::MarkUsed())
        return false;
    if (BoneManip)
        BoneManip->MarkUsed();
    if (Gauges)
        Gauges->MarkUsed();
    return true;
}

void Creatures_G::Reset()
{
    BaseAgent_G::Reset();
    RequestIntro();
    AttachmentScale = 1;
    SetPlayerSoundRange();
    if (Node)
        Node->InsertInWorld(false);
}

void Creatures_G::SetNode(HandleTo<Node_K> node)
{
    // The bone about which a player leans into turns is none of his animations'.
    Skel_K* const skeleton = node && IsPlayer() ? PlayAnim_K::FindSkeleton(*node.Get()) : nullptr;
    if (skeleton && !skeleton->FindBone(Names::RollBone))
        skeleton->InsertBone(Names::RollBone, Names::GroundBone);
    BaseAgent_G::SetNode(node);
}

void Creatures_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    AddToList();
    if (GetMover())
        GetMover()->SetGroup(UpdateGroup::CreatureMoves);
    BaseAgent_G::OnRegisterInGame(game);
    if (IsPlayer())
        HideAttachments();
    SetPlayerSoundRange();
    StoreRestartPlace();
    if (BoneManip)
        BoneManip->Activate();
    FindParameterBase();
}

void Creatures_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    RemoveFromList();
    if (CreaturesMove_G* const mover = GetCreatureMover())
        mover->TakeLeave();
    DetachAll();
    StopEffectsOf(Node.Get());
    if (Gauges)
        Gauges->DeactivateDraw();
    BaseAgent_G::OnUnRegisterFromGame(game);
}

void Creatures_G::SetPlayerSoundRange()
{
    constexpr float near = 2, far = 15;

    if (!Node || !IsPlayer())
        return;
    Node->SoundNear = near;
    Node->SoundFar  = far;
}

// The cast is unchecked: a mover given to a creature must derive from CreaturesMove_G. A null
// mover stays null, which callers test for.
CreaturesMove_G* Creatures_G::GetCreatureMover() const
{
    return static_cast<CreaturesMove_G*>(GetMover().Get());
}

CreaturesBoneManip* Creatures_G::GetBoneManip() const
{
    return BoneManip.Get();
}

Skel_K* Creatures_G::GetSkeleton() const
{
    return Node ? PlayAnim_K::FindSkeleton(*Node.Get()) : nullptr;
}

// Scaled to length 1 first, so that (0, 0, 5) and (0, 0, 1) give the same rotation.
Quat Creatures_G::DirectionToOrientation(const Vec3f& direction)
{
    return Quat::FromDirection(direction * K_InverseOrZero(direction.GetNorm()), K_UpAxis);
}

// ---- Tuning and pad ------------------------------------------------------------------------------------------------

/// A block of tuning values begins with the name of the object that it is for.
void Creatures_G::FindParameterBase()
{
    const Name_K name = Node && Node->Object ? Node->Object->GetNameId() : 0;
    if (name == 0)
        return;
    // The first match wins. Without one, ParameterBase keeps the value that it had, at the start
    // FirstParameterBase.
    for (int index = FirstParameterBase; index < K_ParameterCount; ++index) {
        if (K_GetParameterName(index) == name) {
            ParameterBase = index;
            return;
        }
    }
}

// The remainder keeps the index inside the table: with 10002 entries, a base of 10000 and a value
// of 3 read entry 1.
float Creatures_G::GetParam(Tuning value) const
{
    return K_GetParameter((ParameterBase + static_cast<int>(value)) % K_ParameterCount);
}

const InputState& Creatures_G::GetInputAction(InputAction action) const
{
    return ::GetInputAction(InputContext, action);
}

// ---- Life ----------------------------------------------------------------------------------------------------------

bool Creatures_G::Damage(int points)
{
    // Not held at zero: 1 point less 3 leaves -2. The answer is false from 0 down.
    LifePoints -= points;
    return LifePoints > 0;
}

// Held between 0 and 1: 0.25 less 0.4 gives 0, and a negative amount gives life back, but never
// beyond 1.
float Creatures_G::ApplyDamage(float amount)
{
    return LifeFactor = K_Clamp(LifeFactor - amount, 0, 1);
}

void Creatures_G::PlayImpactSounds()
{
    constexpr float lowestPitch = 0.9f, pitchSpread = 0.1f;
    constexpr float silentShare = 0.5f;

    // Stopped first, so that a blow soon after another starts the sound anew. The pitch is drawn
    // again at each start: a K_Rand() of 0.5 gives 0.95.
    const auto restart = [&](Sound::Id sound) {
        StopSound(sound);
        PlaySound(sound, SoundInWorld);
        SetSoundPitch(sound, lowestPitch + pitchSpread * K_Rand());
    };
    restart(Sound::Impact);
    if (K_Rand() <= silentShare)
        return;
    restart(Sound::Cry);

    // The cry is played as an effect, but is no louder than voices are.
    const GameOptions& options = ScriptMgr().GameMgr->Options;
    // With effects at 80 and dialogue at 40, the cry gets a volume of 0.5. It is left alone when
    // effects are not the louder ones, so the ratio stays below 1.
    if (options.EffectsVolume > options.DialogueVolume && options.EffectsVolume > 0)
        SetSoundVolume(Sound::Cry, static_cast<float>(options.DialogueVolume) / static_cast<float>(options.EffectsVolume));
}

void Creatures_G::StoreRestartPlace()
{
    if (!Node)
        return;
    RestartPosition = Node->GetWorldPosition();
    RestartRotation = Node->WorldRot;
}

void Creatures_G::RespawnAt(const Vec3f& position, const Quat& rotation)
{
    CreaturesMove_G* const mover = GetCreatureMover();
    if (!mover)
        return;
    if (!IsPlayer())
        return mover->TeleportOriented(RestartPosition, RestartRotation);

    // The cast is unchecked, so IsPlayer() may be true for a Player_G only.
    static_cast<Player_G*>(this)->SetCheckpoint(position, rotation);
    RespawnPending = true;
    // A dead player is forced into DeathBlur instead of being let go and set to Checkpoint.
    // RespawnPending is set either way.
    if (ScriptMgr().Life.IsDead())
        return mover->ForceState(State::DeathBlur);
    mover->LetGo(false, true);
    mover->SetState(State::Checkpoint);
}

// ---- Out of sight, and out of play ---------------------------------------------------------------------------------

void Creatures_G::Hide()
{
    AgentFlags.Clear(AgentFlag::KeepsRunning);
    Deactivate();
    if (Node)
        Node->RemoveFromWorld(false);
    HideAttachments();
    StopEffectsOf(Node.Get());
}

void Creatures_G::Show()
{
    // Cleared so that a later HideAll(false) doesn't show it again after it was hidden for another
    // reason.
    HiddenForCutScene = false;
    Activate();
    if (Node)
        Node->InsertInWorld(false);
    UpdateAttachments();
}

void Creatures_G::HideAll(bool hide)
{
    for (Creatures_G* const creature : Creatures) {
        Node_K* const node = creature->Node.Get();
        if (!node || creature->IsPlayer())
            continue;
        if (!hide) {
            if (creature->HiddenForCutScene)
                creature->Show();
        } else if (!node->Flags.Has(NodeFlag::OutOfWorld)) {
            // Only those in the world now are marked. One that was already out keeps its mark as
            // it was, so HideAll(false) leaves it out unless a cut-scene had hidden it.
            creature->HiddenForCutScene = true;
            node->RemoveFromWorld(false);
        }
    }
}

void Creatures_G::HideForCutScene()
{
    // Read before Hide takes the node out. A second call finds the node out already, and |= keeps
    // the mark that the first one made.
    HiddenForCutScene |= Node && !Node->Flags.Has(NodeFlag::OutOfWorld);
    Hide();
}

void Creatures_G::Disable()
{
    AgentFlags.Set(AgentFlag::StaysInactive);
    Hide();
    CancelAllBehaviors();
    RemoveFromList();
}

void Creatures_G::Enable()
{
    ResetWithMover();
    LifePoints = 1;
    LifeFactor = 1;
    if (Node && Node->ObjectDatas)
        Node->ObjectDatas->SetColor({ 1, 1, 1, 1 });
    // Cleared before Show calls Activate, just as Disable sets it before Hide calls Deactivate.
    AgentFlags.Clear(AgentFlag::StaysInactive);
    Show();
    // Must follow Show, whose UpdateAttachments may bring carried objects back into the world.
    HideAttachments();
    AddToList();
}
