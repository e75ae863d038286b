/*
 * Drives one particle emitter for an agent: Init makes it if the Emitter flag is set, SetNode
 * gives it the node, and registration files it with the game's clip movers. Start, Restart and
 * StopEmitting steer the emission, while Activate and Deactivate switch the emitter as far as the
 * agent flags allow. An effect can follow a node or a bone: AttachTo remembers which, and
 * UpdateAttachment copies the place at the moment of the call. Without an emitter the queries
 * answer zero or stopped.
 */
#include "Agents/ParticlesAgent_K.h"

#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/Particles/Particles_K.h"
#include "Scene/Particles/PlayParticles_K.h"

namespace {

struct Place {
    Vec3f Position;
    Quat  Rotation;
};

/// Of a node, or of the bone where its skeleton has it.
Place PlaceOf(const Node_K& node, const ObjectDatas_K* skeleton, int bone)
{
    Mat4x4 matrix;
    Quat   rotation;
    // Both bone getters must succeed, else the node's own place serves. Their results still need
    // the node's transform, whatever their names say, hence the two products.
    if (skeleton && skeleton->GetBoneWorldMatrix(bone, &matrix) && skeleton->GetBoneWorldRotation(bone, &rotation))
        return { (matrix * node.GetWorldMatrix()).GetTranslation(), node.WorldRot * rotation };
    return { node.GetWorldPosition(), node.WorldRot };
}

}  // namespace

void ParticlesAgent_K::Init()
{
    Agent_K::Init();
    if (AgentFlags.Has(AgentFlag::Emitter))
        Emitter = gData.ClassMgr->New<PlayParticles_K>("SuperSpray_K");
}

bool ParticlesAgent_K::MarkUsed()
{
    if (!Agent_K::MarkUsed())
        return false;
    if (Emitter)
        Emitter->MarkUsed();
    return true;
}

void ParticlesAgent_K::Activate()
{
    if (!AgentFlags.Has(AgentFlag::StaysInactive) && Emitter)
        Emitter->Activate();
}

void ParticlesAgent_K::Deactivate()
{
    if (!AgentFlags.Has({ AgentFlag::KeepsRunning, AgentFlag::KeepsEmitting }) && Emitter)
        Emitter->Deactivate();
}

void ParticlesAgent_K::Reset()
{
    Agent_K::Reset();
    if (Emitter) {
        Emitter->Reset();
        // Goes to the emitter directly, so KeepsRunning and KeepsEmitting can't hold it as they do
        // in Deactivate.
        Emitter->Deactivate();
    }
}

void ParticlesAgent_K::SetNode(HandleTo<Node_K> node)
{
    Agent_K::SetNode(node);
    if (Emitter && node) {
        Emitter->SetNode(node);
        // The node's object must be a Particles_K, as the static cast does not check it.
        if (static_cast<const Particles_K*>(node->Object)->HasEmitterFlags(EmitterFlag::KeepsEmitting))
            AgentFlags.Set(AgentFlag::KeepsEmitting);
    }
    // A new node leaves the emitter inactive until something activates or starts it.
    Reset();
}

void ParticlesAgent_K::OnRegisterInGame(HandleTo<Game_K> game)
{
    Agent_K::OnRegisterInGame(game);
    if (game)
        game->AddClipMover(Emitter, Node);
}

void ParticlesAgent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    Agent_K::OnUnRegisterFromGame(game);
    if (game)
        game->RemoveClipMover(Emitter);
}

void ParticlesAgent_K::Start()
{
    Activate();
    if (Emitter)
        Emitter->Resume();
    UpdateAttachment();
}

void ParticlesAgent_K::Restart()
{
    Activate();
    if (Emitter)
        Emitter->Restart();
    UpdateAttachment();
}

void ParticlesAgent_K::StopEmitting()
{
    if (Emitter)
        Emitter->StopEmitting();
}

bool ParticlesAgent_K::IsStopped() const
{
    // No emitter counts as stopped, so whoever waits for the end isn't kept waiting.
    return !Emitter || !Emitter->IsEmitting();
}

void ParticlesAgent_K::AttachTo(Node_K* node, ObjectDatas_K* skeleton, int bone)
{
    // Null detaches: the effect stays where it is, and the old skeleton and bone are no longer
    // read.
    Followed = node;
    if (!node)
        return;
    Mat4x4 matrix;
    // A skeleton without this bone is dropped, and the effect then follows the node itself.
    FollowedSkeleton = skeleton && skeleton->GetBoneWorldMatrix(bone, &matrix) ? skeleton : nullptr;
    FollowedBone     = bone;
    UpdateAttachment();
}

void ParticlesAgent_K::UpdateAttachment()
{
    if (!Followed)
        return;
    const Place place = PlaceOf(*Followed.Get(), FollowedSkeleton.Get(), FollowedBone);
    SetWorldPositionRotation(place.Position, place.Rotation);
}

void ParticlesAgent_K::StartAt(const Node_K& node)
{
    // Keeps a later Deactivate from cutting the effect short; Reset still stops it.
    AgentFlags.Set(AgentFlag::KeepsRunning);
    // Placed before the restart, so that emission begins at the new spot. An effect that is still
    // attached is moved back by Restart's UpdateAttachment.
    PlaceAt(node);
    Restart();
}

void ParticlesAgent_K::PlaceAt(const Node_K& node, const ObjectDatas_K* skeleton, int bone)
{
    if (!Node)
        return;
    // Takes the position alone; the effect keeps its own rotation.
    Node->SetPosition(PlaceOf(node, skeleton, bone).Position);
    Node->InvalidateTransform();
    Node->UpdateTransform();
}

void ParticlesAgent_K::SetWorldPosition(const Vec3f& position)
{
    if (!Node)
        return;
    Node->SetWorldPosition(position);
    Node->UpdateTransform();
}

void ParticlesAgent_K::SetWorldPositionRotation(const Vec3f& position, const Quat& rotation)
{
    if (!Node)
        return;
    Node->SetWorldPositionRotation(position, rotation);
    Node->UpdateTransform();
}

Name_K ParticlesAgent_K::GetEffectName() const
{
    // The name of the node's object, not of the node; 0 when either is missing.
    return Node && Node->Object ? Node->Object->GetNameId() : 0;
}

void ParticlesAgent_K::SetEmitterSourceNode(HandleTo<Node_K> node)
{
    if (Emitter)
        Emitter->SetSpline(node);
}

float ParticlesAgent_K::GetEmissionDuration(int emitter) const
{
    return Emitter ? Emitter->GetDuration(emitter) : 0;
}

float ParticlesAgent_K::GetEmissionTime(int emitter) const
{
    return Emitter ? Emitter->GetAge(emitter) : 0;
}

void ParticlesAgent_K::SetEmissionVector(const Vec3f& colour, int emitter)
{
    // The emitter takes the vector as a colour, whatever the method's name says.
    if (Emitter)
        Emitter->SetColour(colour, emitter);
}
