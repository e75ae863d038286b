#pragma once

#include "Resources/KeyTracks.h"
#include "Scene/Object_K.h"

class MaterialAnim_K;
class Material_K;
class ParticlesData_K;

enum class EmitterFlag : uint32_t {
    Loops         = 0x1,   ///< begins again at its end
    Horizontal    = 0x2,   ///< particles lie in the ground plane
    Upright       = 0x4,   ///< particles stand upright; without either flag they face the screen
    Burst         = 0x8,   ///< gives a second's particles at once when it begins
    StartsStopped = 0x10,  ///< the effect waits until it is started, when all its emitters have this
    AlongWay      = 0x20,  ///< with Horizontal: particles lie along their way
    Disc          = 0x40,
    Rectangle     = 0x80,   ///< without one of the two it emits from a point into a cone
    KeepsEmitting = 0x100,  ///< also while its agent is inactive
    Local         = 0x200,  ///< particles move with the node
    Collides      = 0x400,  ///< with the planes of the effect
};

/// One source of particles in an effect: numbers, and tracks that change them over the life of the emitter (0 to 1)
/// or of a particle (0 to 1).
struct ParticleEmitterDef {
    /// As stored.
    struct Params {
        uint16_t MaxParticles = 256;
        int16_t  Rate         = 0;  ///< particles a second
        uint32_t Reserved     = 0;
        float    Speed        = 0;
        float    SpinSpeed    = 0;  ///< radians a second
        // Cone: angle from the axis and its spread, direction around the axis and its spread. Disc: radius, height and
        // reach of the directions. Rectangle: half its size along z in A, along x in C.
        float                ShapeA = 0, ShapeB = 0, ShapeC = 0, ShapeD = 0;
        float                Duration        = 0;  ///< seconds
        float                Lifetime        = 0;  ///< of a particle, seconds
        float                Width           = 0;
        float                Height          = 0;
        float                WobbleAmplitude = 0;
        float                WobblePeriod    = 0;  ///< seconds
        float                WobbleVariation = 0;  ///< percent
        float                Gravity         = 0;
        float                Bounce          = 0;  ///< shares of the speed that are kept when a particle meets a plane
        float                Friction        = 0;
        FlagSet<EmitterFlag> Flags           = EmitterFlag::Loops;
    };
    static_assert(sizeof(Params) == 76);

    void Load(ReadCursor_K& cursor);
    /// Particles that it owes when it begins.
    float GetBurst() const { return Values.Rate * EmissionFactors.Evaluate(0).z; }

    Params Values;

    // Over the emitter's life.
    Vec2PackedTrack LifeFactors;      ///< of lifetime and speed
    QuantVec4Track  EmissionFactors;  ///< of size, spin, rate and gravity
    Vec3LinearTrack Color;            ///< 0 to 255
    // Over a particle's life.
    QuantVec4Track    Factors;  ///< of width, spin and speed, and the opacity
    ScalarLinearTrack HeightFactor;
    ScalarLinearTrack GravityFactor;
    Vec3LinearTrack   ColorFactors;  ///< 0 to 255

    LinkTo<MaterialAnim_K> MaterialAnim;
    HandleTo<Material_K>   Material;  ///< of the animation
};

/// An effect of particles: its emitters, and planes that they bounce on. What lives of it at a node is in the node's
/// ParticlesData_K; a SuperSpray_K runs it.
class Particles_K : public Object_K {
public:
    Particles_K();

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    void ReleaseData() override;
    bool MarkUsed() override;

    /// Around all living particles; also brings the planes to the node.
    void ComputeBounds(Node_K& node, ObjectDatas_K* datas) override;
    /// Tells only that the sphere touches a cloud of particles.
    int QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f& direction, float distance,
                         std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude) override;

    /// True when any emitter has one of them.
    bool HasEmitterFlags(FlagSet<EmitterFlag> anyOf) const;

    DynArray_K<ParticleEmitterDef> Emitters;
    DynArray_K<Mat4x4>             Planes;  ///< in the object's space; y is the normal
    uint32_t                       Reserved = 0;
};
