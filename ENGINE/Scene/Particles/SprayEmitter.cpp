/*
 * Runs one emitter: it creates particles, then ages, moves and bounces them and sorts them into
 * spheres. Start sets the opening credit; each Update adds a share of the rate, spawns the whole
 * particles it is worth, and walks the living ones in the block. The block is asked for again by
 * number, since the pool may have taken its elements. Local particles are simulated in the node's
 * space and brought into the world only for drawing; the others live in the world from birth.
 */
#include "Scene/Particles/SprayEmitter.h"

#include "Base/Random_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/Particles/Particles_K.h"

#include <cmath>

namespace {

constexpr float Pi = 3.1415927f;

float RandomSign()  // -1 to 1
{
    return 2 * K_Rand() - 1;
}

struct Birth {
    Vec3f Position, Direction;
};

/// In the emitter's own space.
Birth PlaceParticle(const ParticleEmitterDef::Params& def)
{
    const float r1 = RandomSign();
    const float r2 = RandomSign();
    if (def.Flags.Has(EmitterFlag::Disc)) {
        const float angle = r1 * Pi;
        const float x = std::cos(angle) * r2, z = std::sin(angle) * r2;
        // The direction leads from a point on a disc of radius ShapeA to the matching point on one
        // of radius ShapeC, ShapeB higher. With radii 1 and 3, height 2 and x = 1, z = 0 it is (2,
        // 2, 0): outwards at 45 degrees.
        const float spread = def.ShapeC - def.ShapeA;
        Vec3f       direction{ spread * x, def.ShapeB, spread * z };
        if (!direction.SafeNormalize())
            direction = K_UpAxis;
        return { { def.ShapeA * x, 0, def.ShapeA * z }, direction };
    }
    if (def.Flags.Has(EmitterFlag::Rectangle))
        return { { def.ShapeC * r1, 0, def.ShapeA * r2 }, K_UpAxis };

    // The polar angle is measured from the up axis, so 0 gives (0, 1, 0). The result has length 1
    // without normalizing.
    const float polar = def.ShapeA + def.ShapeB * r1, azimuth = def.ShapeC + def.ShapeD * r2;
    return { {}, { -std::sin(polar) * std::cos(azimuth), std::cos(polar), -std::sin(polar) * std::sin(azimuth) } };
}

/// Across the way and to no side in particular.
Vec3f WobbleAxis(Vec3f direction)
{
    direction.Normalize();
    Vec3f side{ direction.z, 0, -direction.x };
    // A vertical direction has no horizontal part to turn, so x serves instead. For straight up
    // the sum is (1, 0, 1), of length 1.41: the wobble swings that much wider than its amplitude.
    if (side.x == 0 && side.z == 0)
        side = { 1, 0, 0 };
    side.Normalize();
    Vec3f other = side.Cross(direction);
    other.Normalize();
    return side + other;
}

int SideOf(const ParticlesData_K::Plane& plane, const Vec3f& point)
{
    const float height = (point - plane.Point).DotProduct(plane.Normal);
    return (height > 0) - (height < 0);
}

/// Throws a particle back at each plane that it crossed on its way from `old`.
void Bounce(ParticleElement_K& particle, const Vec3f& old, const ParticleEmitterDef::Params& def,
            std::span<const ParticlesData_K::Plane> planes)
{
    Vec3f way = particle.DrawnPosition - old;
    if (!way.SafeNormalize())
        return;
    for (const ParticlesData_K::Plane& plane : planes) {
        const int   side    = SideOf(plane, old);
        const float towards = way.DotProduct(plane.Normal);
        // Both ends on one side means no crossing; a path parallel to the plane would divide by
        // zero below.
        if (side == SideOf(plane, particle.DrawnPosition) || towards == 0)
            continue;
        constexpr float gap = 0.005f;
        // Goes back to where the path meets the plane, then a little to the side it came from.
        // From height 1 straight down onto a level plane, 1 / -1 moves one unit along the way, to
        // height 0, and the gap lifts it to 0.005.
        particle.Position =
            old - way * ((old - plane.Point).DotProduct(plane.Normal) / towards) + plane.Normal * (gap * static_cast<float>(side));
        particle.DrawnPosition = particle.Position;

        // The gathered fall is folded into the velocity before it is cleared, so that it bounces
        // too and isn't counted twice. Falling at 4 and drifting at 2, with Friction 0.5 and
        // Bounce 0.25, the particle leaves a level plane rising at 1 and drifting at 1.
        const Vec3f velocity  = particle.Velocity - K_UpAxis * particle.GravitySpeed;
        const Vec3f normal    = plane.Normal * velocity.DotProduct(plane.Normal);
        particle.GravitySpeed = 0;
        particle.Velocity     = (velocity - normal) * def.Friction - normal * def.Bounce;
    }
}

/// Sorts particles into the groups of an emitter as they are met.
class Grouping {
public:
    // An eighth of the maximum, rounded, plus one: 256 particles give groups of 33, so eight
    // groups have room for all.
    explicit Grouping(ParticleEmitterState& emitter)
        : Emitter(emitter), GroupSize(static_cast<int>(emitter.MaxParticles * 0.125 + 0.5 + 0.99999))
    {
    }
    // The last sphere and the end mark are written only here, so the groups are complete once this
    // object is gone.
    ~Grouping()
    {
        Close();
        if (Used < ParticleEmitterState::MaxGroups)
            Emitter.Groups[Used].First = -1;
    }

    // Elements must come in the order of the block's links, because a group is stored as just its
    // first element and a count.
    void Add(int element, const Vec3f& position)
    {
        const bool isFull = Used == 0 || Emitter.Groups[Used - 1].Count >= GroupSize;
        if (isFull && Used < ParticleEmitterState::MaxGroups) {  // the last one takes all that are left
            Close();
            Emitter.Groups[Used++] = { {}, element, 0 };
            Min = Max = position;
        }
        ++Emitter.Groups[Used - 1].Count;
        Min = Vec3f::Min(Min, position);
        Max = Vec3f::Max(Max, position);
    }

private:
    void Close()
    {
        if (Used == 0)
            return;
        const Vec3f centre              = (Min + Max) * 0.5f;
        // Half the diagonal of the box: sides of 2, 2 and 1 give a radius of 1.5.
        Emitter.Groups[Used - 1].Sphere = { centre.x, centre.y, centre.z, (Max - Min).GetNorm() * 0.5f };
    }

    ParticleEmitterState& Emitter;
    int                   GroupSize;
    int                   Used = 0;
    Vec3f                 Min, Max;
};

}  // namespace

void SprayEmitter::Start(const ParticleEmitterDef& def, bool withBurst)
{
    Credit = withBurst && def.Values.Flags.Has(EmitterFlag::Burst) ? def.GetBurst() : 0;
    Age    = 0;
}

bool SprayEmitter::Update(float dt, const ParticleEmitterDef& def, ParticleEmitterState& state, const Node_K& node,
                          std::span<const ParticlesData_K::Plane> planes)
{
    if (Duration < Age) {
        if (def.Values.Flags.Has(EmitterFlag::Loops)) {
            if (def.Values.Flags.Has(EmitterFlag::Burst))
                Credit = def.GetBurst();
            // Age 0 also tells Emit that a burst begins.
            Age = 0;
        } else {
            Stopped = true;
        }
    }
    if (!Stopped)
        Emit(dt, def, state, node);

    // Comes after Emit, so the first particles are made with the tracks at 0.
    Age += dt;
    // Without living particles the block isn't asked for, so it grows idle and the pool may take
    // its elements.
    if (LiveCount == 0)
        return false;
    bool                   refilled = false;
    ParticleBlock_K* const block    = gData.ParticlesMgr->GetBlock(state.Block, refilled);
    if (!block) {
        state.ClearGroups();
        return false;
    }
    const bool collides = def.Values.Flags.Has(EmitterFlag::Collides);
    MoveParticles(dt, def, state, *block, node, collides ? planes : std::span<const ParticlesData_K::Plane>());
    // Counted anew, as particles may have died, or all been lost if the pool had taken the
    // elements.
    LiveCount = block->GetLiveCount();
    return true;
}

void SprayEmitter::Emit(float dt, const ParticleEmitterDef& def, const ParticleEmitterState& state, const Node_K& node)
{
    const ParticleEmitterDef::Params& values  = def.Values;
    const float                       u       = Age * K_InverseOrZero(Duration);
    const Vec4f                       factors = def.EmissionFactors.Evaluate(u);
    Credit += values.Rate * dt * factors.z;
    // The fraction is carried over: a rate of 50 over 0.03 seconds gives 1.5, so one particle now
    // and 0.5 kept. A credit of exactly 1 still waits.
    if (!(Credit > 1))
        return;
    const int count = static_cast<int>(Credit);
    Credit -= static_cast<float>(count);

    // Two colours from 0 to 255 are multiplied, this one and the particle's ColorFactors, and this
    // brings the product to 0 to 1.
    constexpr float colourScale = 1.0f / (255 * 255);
    const float     scale       = node.WorldScale;
    const Vec2f     life        = def.LifeFactors.Evaluate(u);
    const float     speed       = values.Speed * life.y * scale;
    const float     lifetime    = values.Lifetime * life.x;
    const Vec3f     colour      = (Colour ? *Colour : def.Color.Evaluate(u)) * colourScale;
    const float     share       = values.WobbleVariation / 100;
    // Drawn once for all particles of this call: a variation of 30 percent gives 0.7 to 1, which
    // scales both period and amplitude.
    const float     wobble      = share * std::abs(RandomSign()) + (1 - share);
    const float     period      = wobble * values.WobblePeriod;
    // Spreads the ages over the frame: 4 particles in 0.04 seconds start at 0, 0.01, 0.02 and
    // 0.03. A beginning burst starts them all at 0.
    const float     ageStep     = values.Flags.Has(EmitterFlag::Burst) && u == 0 ? 0 : dt / static_cast<float>(count);

    for (int i = 0; i < count; ++i) {
        bool                   refilled = false;
        ParticleBlock_K* const block    = gData.ParticlesMgr->GetBlock(state.Block, refilled);
        const int              element  = block ? block->Spawn() : -1;
        // The credit is already spent, so particles that find no place are dropped, not made up
        // later.
        if (element < 0)
            return;
        ++LiveCount;

        Birth birth = PlaceParticle(values);
        if (!values.Flags.Has(EmitterFlag::Local)) {
            birth.Position  = node.GetWorldMatrix().TransformPoint(birth.Position);
            birth.Direction = node.WorldRot.RotateVec3(birth.Direction);
        }
        ParticleElement_K& particle = block->Get(element);
        // Spawn leaves the values of an earlier particle in place, so whatever MoveParticles reads
        // must be set here.
        particle.Position           = birth.Position;
        particle.Velocity           = birth.Direction * speed;
        particle.BaseColour         = Vec4f::FromVec3(colour);
        particle.Gravity            = values.Gravity * factors.w;
        particle.GravitySpeed       = 0;
        particle.Spin               = 0;
        particle.SpinSpeed          = values.SpinSpeed * factors.y;
        particle.Age                = ageStep * static_cast<float>(i);
        particle.Lifetime           = lifetime;
        particle.InverseLifetime    = K_InverseOrZero(lifetime);
        particle.BaseWidth          = scale * values.Width * factors.x;
        particle.BaseHeight         = scale * values.Height * factors.x;
        particle.WobbleAmplitude    = period > 0 ? scale * values.WobbleAmplitude * wobble : 0;
        // Below this, speed and axis keep old values, which do no harm: MoveParticles wobbles only
        // above 0.01.
        if (particle.WobbleAmplitude > 0.001f) {
            particle.WobbleSpeed = 2 * Pi / period;
            particle.WobbleAxis  = WobbleAxis(birth.Direction);
        }
    }
}

void SprayEmitter::MoveParticles(float dt, const ParticleEmitterDef& def, ParticleEmitterState& state, ParticleBlock_K& block,
                                 const Node_K& node, std::span<const ParticlesData_K::Plane> planes)
{
    const bool isLocal = def.Values.Flags.Has(EmitterFlag::Local);
    Grouping   groups(state);
    for (int element = block.GetFirst(), next; element >= 0; element = next) {
        ParticleElement_K& particle = block.Get(element);
        // Read before Kill, which relinks the element into the spare run.
        next                        = particle.Next;
        if (particle.Lifetime < particle.Age) {
            block.Kill(element);
            continue;
        }
        const float age     = particle.Age * particle.InverseLifetime;
        const Vec4f factors = def.Factors.Evaluate(age);
        const Vec3f colour  = def.ColorFactors.Evaluate(age);
        particle.Colour     = { particle.BaseColour.x * colour.x, particle.BaseColour.y * colour.y, particle.BaseColour.z * colour.z,
                                factors.w };
        particle.Width      = particle.BaseWidth * factors.x;
        particle.Height     = particle.BaseHeight * def.HeightFactor.Evaluate(age);

        const Vec3f old = particle.Position;
        particle.Age += dt;
        // The speed factor slows only this motion; the fall is gathered apart and has its own
        // factor.
        particle.Position += particle.Velocity * (dt * factors.z);
        particle.GravitySpeed += dt * particle.Gravity * def.GravityFactor.Evaluate(age);
        particle.Position.y -= dt * particle.GravitySpeed;
        particle.Spin += dt * particle.SpinSpeed * factors.y;
        // The wobble goes only into the drawn position, so it doesn't add up from frame to frame.
        particle.DrawnPosition = particle.Position;
        if (particle.WobbleAmplitude > 0.01f)
            particle.DrawnPosition += particle.WobbleAxis * (std::sin(particle.WobbleSpeed * particle.Age) * particle.WobbleAmplitude);
        // The planes are in the world while a local particle's Position is not, so local particles
        // don't bounce.
        if (isLocal)
            particle.DrawnPosition = node.GetWorldMatrix().TransformPoint(particle.DrawnPosition);
        else if (!planes.empty())
            Bounce(particle, old, def.Values, planes);
        groups.Add(element, particle.DrawnPosition);
    }
}
