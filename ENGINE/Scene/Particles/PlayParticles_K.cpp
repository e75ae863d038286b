/*
 * Keeps the node whose effect is played, an optional spline and the emission switch.
 */
#include "Scene/Particles/PlayParticles_K.h"

#include "Scene/Object_K.h"
#include "Scene/Particles/ParticlesData_K.h"

void PlayParticles_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Particles);
}

bool PlayParticles_K::MarkUsed()
{
    if (!Manipulator_K::MarkUsed())
        return false;
    if (Node)
        Node->MarkUsed();
    if (Spline)
        Spline->MarkUsed();
    return true;
}

void PlayParticles_K::Reset()
{
    Resume();
    // Particles are renewed only if the node carries particle data.
    if (Node)
        if (auto* const data = dynamic_cast<ParticlesData_K*>(Node->ObjectDatas))
            data->RenewBlocks();
}

void PlayParticles_K::SetSpline(HandleTo<Node_K> node)
{
    // A node that is refused leaves the earlier spline in place.
    if (node && node->Object && node->Object->Type == GeometryType::Spline)
        Spline = node;
}

void PlayParticles_K::Resume()
{
    Emitting = true;
    if (Node)
        Node->InsertInWorld(false);
}
