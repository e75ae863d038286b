#pragma once

#include "Scene/ObjectDatas_K.h"

#include <array>
#include <span>

struct ParticleEmitterDef;

/// Some particles that follow each other, and a sphere around them: culled and drawn together.
struct ParticleGroupSphere {
    Vec4f Sphere;      ///< in the world
    int   First = -1;  ///< element of the emitter's block; -1: this group and all behind it are empty
    int   Count = 0;
};

struct ParticleEmitterState {
    static constexpr int MaxGroups = 8;

    /// Those that hold particles.
    std::span<const ParticleGroupSphere> GetGroups() const;
    void                                 ClearGroups() { Groups[0].First = -1; }

    std::array<ParticleGroupSphere, MaxGroups> Groups;
    int                                        Block        = -1;  ///< in the pool of particles
    int                                        MaxParticles = 0;
};

/// What lives of an effect at one node.
class ParticlesData_K : public ObjectDatas_K {
public:
    static constexpr DataFlag KeepsPlanes = static_cast<DataFlag>(0x10000);  ///< as they were loaded

    /// A point and the normal, in the world.
    struct Plane {
        Vec3f Point, Normal;
    };

    ParticlesData_K() { Flags.Set(DataFlag::DrawsItself); }
    ~ParticlesData_K() override;

    void Load(ReadCursor_K& cursor) override;
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;
    /// Fades the effect by its distance. The renderer's own class draws it.
    void Draw(DrawContext_K& context) override;

    /// A state and a block of particles for each emitter.
    void Setup(std::span<const ParticleEmitterDef> emitters, const Vec4f& sphere);
    /// All particles go.
    void RenewBlocks();
    void PlacePlanes(std::span<const Mat4x4> frames, const Mat4x4& world);

    Vec4f                            BSphere{ 0, 0, 0, 1 };  ///< around all particles, in the world
    float                            FarFadeStart = 0;       ///< 0: doesn't fade
    float                            NearFade     = 0;
    DynArray_K<ParticleEmitterState> Emitters;  ///< in the order of the effect's
    DynArray_K<Plane>                Planes;
};
