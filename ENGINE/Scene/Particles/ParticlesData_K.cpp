/*
 * Holds what one particle effect needs for itself: a block from the particle manager for each
 * emitter, the fade distances and the collision planes. Load and Setup fix the emitters and their
 * MaxParticles, and RenewBlocks then fetches blocks of that size; Load itself fetches none. A
 * block belongs to its emitter state and goes back before that state is dropped or refilled.
 */
#include "Scene/Particles/ParticlesData_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/DistanceFade.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/Particles/Particles_K.h"

#include <algorithm>

namespace {

void ReleaseBlock(ParticleEmitterState& emitter)
{
    // The manager may be missing, but the state is reset all the same. Setup releases before
    // RenewBlocks does so again, so the manager can be handed NoBlock.
    if (gData.ParticlesMgr)
        gData.ParticlesMgr->ReleaseBlock(emitter.Block);
    emitter.Block = ParticlesManager_K::NoBlock;
    emitter.ClearGroups();
}

}  // namespace

std::span<const ParticleGroupSphere> ParticleEmitterState::GetGroups() const
{
    // The first group with a negative First ends the list; without one, all of Groups counts. The
    // span looks into Groups itself.
    const auto end = std::find_if(Groups.begin(), Groups.end(), [](const ParticleGroupSphere& group) { return group.First < 0; });
    return { Groups.begin(), end };
}

ParticlesData_K::~ParticlesData_K()
{
    for (ParticleEmitterState& emitter : Emitters)
        ReleaseBlock(emitter);
}

void ParticlesData_K::Load(ReadCursor_K& cursor)
{
    ObjectDatas_K::Load(cursor);
    BSphere      = cursor.Read<Vec4f>();
    FarFadeStart = cursor.Read<float>();
    NearFade     = cursor.Read<float>();
    for (ParticleEmitterState& emitter : Emitters)  // of the last loading
        ReleaseBlock(emitter);
    Emitters.LoadCount(cursor, sizeof(uint16_t));
    for (ParticleEmitterState& emitter : Emitters)
        emitter.MaxParticles = std::min<int>(cursor.Read<uint16_t>(), ParticlesManager_K::MaxElements);

    const uint32_t points = cursor.ReadCount(sizeof(Vec3f));  // two for each plane
    Planes.SetSize(static_cast<int>(points / 2));
    cursor.ReadInto(std::span<Plane>(Planes));
}

void ParticlesData_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    const HandleTo<ParticlesData_K> handle(gData.ClassMgr->NewObjectNamed(K_NameCrc("ParticlesData_K"), GetNameId()));
    // The new object must be in `target` before the base class copies into it.
    target = handle;
    ObjectDatas_K::CopyTo(target, object);

    ParticlesData_K& copy = *handle.Get();
    // Emitters are set up from the effect's definitions, not from this object's states, so the
    // copy gets blocks of its own.
    if (const auto* const effect = dynamic_cast<const Particles_K*>(&object))
        copy.Setup(effect->Emitters, BSphere);
    copy.FarFadeStart = object.FarFadeStart;
    copy.NearFade     = NearFade;
}

void ParticlesData_K::Draw(DrawContext_K& context)
{
    context.Fade({ FarFadeStart, NearFade, 0 }, this);
}

void ParticlesData_K::Setup(std::span<const ParticleEmitterDef> emitters, const Vec4f& sphere)
{
    BSphere = sphere;
    // Before the resize, which could drop states that still hold a block.
    for (ParticleEmitterState& emitter : Emitters)
        ReleaseBlock(emitter);
    Emitters.SetSize(static_cast<int>(emitters.size()));
    for (int i = 0; i < Emitters.GetCount(); ++i)
        Emitters[i].MaxParticles = emitters[i].Values.MaxParticles;
    RenewBlocks();
}

void ParticlesData_K::RenewBlocks()
{
    for (ParticleEmitterState& emitter : Emitters) {
        ReleaseBlock(emitter);
        if (gData.ParticlesMgr)
            emitter.Block = gData.ParticlesMgr->NewBlock(emitter.MaxParticles);
    }
}

void ParticlesData_K::PlacePlanes(std::span<const Mat4x4> frames, const Mat4x4& world)
{
    Planes.SetSize(static_cast<int>(frames.size()));
    for (int i = 0; i < Planes.GetCount(); ++i) {
        // The frame is applied first, then the world. Row 1, the placed y axis, is the normal; it
        // is normalized because a scale in either matrix would change its length.
        const Mat4x4 placed = frames[i] * world;
        Planes[i].Point     = placed.GetTranslation();
        Planes[i].Normal    = placed.GetRow(1);
        Planes[i].Normal.Normalize();
    }
}
