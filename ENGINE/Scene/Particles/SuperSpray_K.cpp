/*
 * Runs the emitters of a node's particle effect together. Bind ties the emitter list to the effect
 * and data that the node has now, and the methods that read the effect go through it first, so
 * that a change is picked up before they use an emitter. Update steps stopped emitters as well,
 * and takes the node out of the world once all are stopped and no particle lives.
 */
#include "Scene/Particles/SuperSpray_K.h"

#include "Agents/ParticlesAgent_K.h"
#include "Base/Assert_K.h"
#include "Scene/Particles/Particles_K.h"

#include <algorithm>

// The emitters are rebuilt only when the data or the count differs, so binding every frame keeps
// their running state. With 3 emitters in the effect and 2 in the data, 2 run: each index is then
// valid in both lists.
const Particles_K* SuperSpray_K::Bind()
{
    const Node_K* const node = Node.Get();
    auto* const         data = node ? dynamic_cast<ParticlesData_K*>(node->ObjectDatas) : nullptr;
    if (!data || !node->Object || node->Object->Type != GeometryType::Particles)
        return nullptr;
    const auto& effect = static_cast<const Particles_K&>(*node->Object);
    const int   count  = std::min(effect.Emitters.GetCount(), data->Emitters.GetCount());
    if (Data != data->GetHandle() || Emitters.GetCount() != count) {
        Data = data;
        Emitters.Clear(true);
        Emitters.SetSize(count, true);
        for (int i = 0; i < count; ++i)
            Emitters[i].Duration = effect.Emitters[i].Values.Duration;
    }
    return &effect;
}

void SuperSpray_K::SetNode(HandleTo<Node_K> node)
{
    Data = {};
    PlayParticles_K::SetNode(node);
    K_Assert(node && node->Object && node->Object->Type == GeometryType::Particles, "_NodeHdl->GetObject()->GetGeometryType()==PARTICLES_K",
             "PlayParticles sur une particules, hein !!");
    Bind();
}

void SuperSpray_K::Reset()
{
    PlayParticles_K::Reset();
    const Particles_K* const effect = Bind();
    if (!effect)
        return;
    bool startsStopped = true;
    for (int i = 0; i < Emitters.GetCount(); ++i) {
        const float duration = Emitters[i].Duration;
        Emitters[i]          = {};
        // Bind sets the duration only when it rebuilds the list, so clearing the emitter would
        // lose it.
        Emitters[i].Duration = duration;
        // A single emitter without the flag keeps the effect going.
        startsStopped &= effect->Emitters[i].Values.Flags.Has(EmitterFlag::StartsStopped);
    }
    if (startsStopped) {
        StopEmitting();
        Node->RemoveFromWorld(false);
    }
}

void SuperSpray_K::Restart()
{
    Resume();
    if (const Particles_K* const effect = Bind())
        for (int i = 0; i < Emitters.GetCount(); ++i)
            Emitters[i].Start(effect->Emitters[i], true);
}

void SuperSpray_K::StopEmitting()
{
    PlayParticles_K::StopEmitting();
    for (SprayEmitter& emitter : Emitters)
        emitter.Stopped = true;
}

void SuperSpray_K::Resume()
{
    PlayParticles_K::Resume();
    const Particles_K* const effect = Bind();
    for (int i = 0; effect && i < Emitters.GetCount(); ++i) {
        Emitters[i].Stopped = false;
        // Set, not added: resuming twice at age 0 still owes one burst.
        if (Emitters[i].Age == 0 && effect->Emitters[i].Values.Flags.Has(EmitterFlag::Burst))
            Emitters[i].Credit = effect->Emitters[i].GetBurst();
    }
}

void SuperSpray_K::SetColour(const Vec3f& colour, int emitter)
{
    if (IsEmitter(emitter))
        Emitters[emitter].Colour = colour;
}

void SuperSpray_K::Update(float dt)
{
    Node_K* const node = Node.Get();
    if (!node || node->Flags.Has(NodeFlag::OutOfWorld))
        return;
    if (auto* const agent = dynamic_cast<ParticlesAgent_K*>(node->AgentHdl.GetObject()))
        agent->UpdateAttachment();
    const Particles_K* const effect = Bind();
    if (!effect)
        return;

    bool runs = false;
    for (int i = 0; i < Emitters.GetCount(); ++i) {
        const bool lives = Emitters[i].Update(dt, effect->Emitters[i], Data->Emitters[i], *node, Data->Planes);
        // A stopped emitter holds the node in the world until its last particle is gone.
        runs |= lives || !Emitters[i].Stopped;
    }
    if (!runs) {
        StopEmitting();
        node->RemoveFromWorld(false);
    }
    node->Invalidate(NodeFlag::NewBounds);
}
