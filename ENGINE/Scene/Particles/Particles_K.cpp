/*
 * Loads the emitters and bounce planes of an effect, ties emitters to their material animations,
 * and answers for bounds and collision. PostLoad1 resolves the animation links, from which
 * PostLoad2 then takes the materials. The living particles are not kept here: ComputeBounds merges
 * the group spheres in the node's ParticlesData_K into one, and QuerySweptSphere tests that one
 * before it looks at the groups of each emitter.
 */
#include "Scene/Particles/Particles_K.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/Sphere.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Node_K.h"
#include "Scene/Particles/ParticlesData_K.h"
#include "Scene/Particles/ParticlesManager_K.h"

#include <algorithm>

namespace {

/// A track that somebody evaluates every frame must have a key.
template <class Track, class... Values>
void LoadWithDefault(Track& track, ReadCursor_K& cursor, Values... neutral)
{
    track.Load(cursor);
    if (track.IsEmpty())
        track.Add({ {}, 0, neutral... });
}

}  // namespace

void ParticleEmitterDef::Load(ReadCursor_K& cursor)
{
    // The neutral value for both colour tracks, as their colours run from 0 to 255; the other
    // factors are neutral at 1. The tracks must be read in the stored order.
    const Vec3f white{ 255, 255, 255 };
    Values              = cursor.Read<Params>();
    // The pool could never fill a bigger block, so a stored 40000 becomes 32000.
    Values.MaxParticles = static_cast<uint16_t>(std::min<int>(Values.MaxParticles, ParticlesManager_K::MaxElements));
    LoadWithDefault(LifeFactors, cursor, Fixed12(1), Fixed12(1));
    LoadWithDefault(EmissionFactors, cursor, Fixed12(1), Fixed12(1), Fixed12(1), Fixed12(1));
    LoadWithDefault(Factors, cursor, Fixed12(1), Fixed12(1), Fixed12(1), Fixed12(1));
    LoadWithDefault(HeightFactor, cursor, Fixed12(1));
    LoadWithDefault(Color, cursor, white);
    LoadWithDefault(ColorFactors, cursor, white);
    LoadWithDefault(GravityFactor, cursor, Fixed12(1));
    MaterialAnim.Load(cursor);
}

Particles_K::Particles_K() : Object_K(GeometryType::Particles)
{
    Flags.Clear({ ObjectFlag::CulledByBox, ObjectFlag::Drawn });
    Flags.Set(ObjectFlag::Effect);
}

void Particles_K::Load(ReadCursor_K& cursor)
{
    // The least that one emitter takes up in the data: its Params, 6 bytes for each of seven
    // tracks, and a name.
    constexpr size_t smallestEmitter = sizeof(ParticleEmitterDef::Params) + 7 * 6 + sizeof(Name_K);
    Emitters.LoadCount(cursor, smallestEmitter);
    for (ParticleEmitterDef& emitter : Emitters)
        emitter.Load(cursor);
    Planes.Load(cursor);
    Reserved = cursor.Read<uint32_t>();
}

void Particles_K::PostLoad1()
{
    Object_K::PostLoad1();
    for (ParticleEmitterDef& emitter : Emitters)
        emitter.MaterialAnim.Resolve(*this);
}

void Particles_K::PostLoad2()
{
    // An emitter without an animation gets an empty handle, which QuerySweptSphere treats as a
    // surface of 0.
    for (ParticleEmitterDef& emitter : Emitters)
        emitter.Material = emitter.MaterialAnim ? emitter.MaterialAnim->Material.GetHandle() : HandleTo<Material_K>();
}

void Particles_K::ReleaseData()
{
    Object_K::ReleaseData();
    Emitters.Clear(true);
    Planes.Clear(true);
}

bool Particles_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    for (const ParticleEmitterDef& emitter : Emitters)
        emitter.MaterialAnim.MarkUsed();
    return true;
}

void Particles_K::ComputeBounds(Node_K& node, ObjectDatas_K* datas)
{
    const Vec3f place = node.GetWorldPosition();
    // A sphere of radius 1 at the node stands in when there are no particle data.
    node.BSphere      = { place.x, place.y, place.z, 1 };
    auto* const data  = dynamic_cast<ParticlesData_K*>(datas);
    if (!data)
        return;

    // Merging starts from the node's own sphere, so the bounds contain the node's place even when
    // all particles are far away, and stay valid when no group holds any.
    data->BSphere = node.BSphere;
    for (const ParticleEmitterState& emitter : data->Emitters)
        for (const ParticleGroupSphere& group : emitter.GetGroups())
            data->BSphere = Sphere::Merge(data->BSphere, group.Sphere);
    node.BSphere = data->BSphere;
    if (!data->Flags.Has(ParticlesData_K::KeepsPlanes))
        data->PlacePlanes(Planes, node.GetWorldMatrix());
}

int Particles_K::QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f&, float,
                                  std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude)
{
    const auto* const data = dynamic_cast<const ParticlesData_K*>(datas);
    // Direction and distance play no part: only the sphere where it stands is tested.
    if (!data || hits.empty() || !(include.Kinds & HitKind::Particles) || !Sphere::Intersects(sphere, data->BSphere))
        return 0;

    // Definitions and states belong together by index, so only indices that both arrays have are
    // visited.
    const int count = std::min(Emitters.GetCount(), data->Emitters.GetCount());
    for (int i = 0; i < count; ++i) {
        const Material_K* const material = Emitters[i].Material.Get();
        const uint32_t          surface  = material ? material->CollisionWord : 0;
        // One common bit with the included surfaces is enough, and one with the excluded ones
        // rules the emitter out. A surface of 0 is always skipped.
        if (!(surface & include.Surface) || (surface & exclude.Surface))
            continue;
        const auto groups = data->Emitters[i].GetGroups();
        if (std::none_of(groups.begin(), groups.end(), [&](const auto& group) { return Sphere::Intersects(sphere, group.Sphere); }))
            continue;
        // Fills just the first slot and stops, so the first matching emitter in order is reported,
        // not the nearest.
        CollisionHit_K& hit = hits[0];
        hit.Flags           = surface;
        hit.Kind            = HitKind::Particles;
        hit.Index           = -1;
        hit.Node            = &node;
        hit.Object          = this;
        hit.Found           = true;
        return 1;
    }
    return 0;
}

bool Particles_K::HasEmitterFlags(FlagSet<EmitterFlag> anyOf) const
{
    return std::any_of(Emitters.begin(), Emitters.end(),
                       [&](const ParticleEmitterDef& emitter) { return emitter.Values.Flags.Has(anyOf); });
}
