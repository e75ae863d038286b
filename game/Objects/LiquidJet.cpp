/*
 * Simulates a jet as a ring of streaks, each made of a head and followers that trail it. Update
 * emits new streaks and steps the living ones; the head tests its way for hits, and a hit plays
 * splashes and washes dirt through the flow manager. The followers keep running until the streak
 * has sunk into the surface. ReadParameters has to come first, as it sizes the ring and sets the
 * counts that emission and splashes use.
 */
#include "Objects/LiquidJet.h"

#include "Agents/ParticlesAgent_K.h"
#include "Base/Random_K.h"
#include "Collision/CollisionHit_K.h"
#include "Flow/Defines.h"
#include "Games/Game_K.h"
#include "Objects/LiquidFlow_G.h"
#include "Objects/Running.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"

namespace {

constexpr int   MostParticles = 2048, MostSplashes = 64;
constexpr float LiquidOfAJet = 100;  ///< all its streaks together, in the measure of "WASHED"

/// The next of a ring that isn't empty.
template <class T>
T& TakeNext(DynArray_K<T>& ring, int& last)
{
    // Advances before it takes, so when the ring is full the longest-standing entry is reused.
    last = (last + 1) % ring.GetCount();
    return ring[last];
}

/// A unit vector across a direction, at an angle around it.
Vec3f GetAcross(const Vec3f& forward, float angle)
{
    constexpr float upright = 0.99f;

    // Both candidates are at right angles to the direction. The second shrinks to nothing when the
    // direction is nearly vertical, so the first takes over there.
    const Vec3f a = (std::abs(forward.y) > upright ? Vec3f{ 0, forward.z, -forward.y } : Vec3f{ forward.z, 0, -forward.x }).Normalize();
    return a * std::sin(angle) + a.Cross(forward).Normalize() * std::cos(angle);
}

}  // namespace

// ---- A streak ----------------------------------------------------------------------------------------------------------

void LiquidParticle::Drop::Accelerate(float friction, float gravity, float dt)
{
    // Drag adds up over time, so it grows with the distance covered: at a friction of 2 and 3
    // units of way it pulls back with about 6.
    Drag -= Velocity * (friction * dt);
    Velocity += (Drag - K_UpAxis * gravity) * dt;
}

void LiquidParticle::Draw(const Mat4x4& toView) const
{
    constexpr Vec4f color{ 0.25f, 0.25f, 0.25f, 0.99f };
    constexpr float unseen = 0.25f, clear = 0.6f;  // from the eye: nearer ones would hang before it like panes

    std::array<Vec3f, DropCount + 1> points;
    for (size_t i = 0; i < DropCount; ++i)
        points[i] = toView.TransformPoint(Drops[i].Position);
    // A point beyond the last one, in a straight line, gives the last drop a direction too.
    points[DropCount] = 2 * points[DropCount - 1] - points[DropCount - 2];

    // The first follower that hasn't left yet holds the streak's end at the nozzle.
    const size_t pairs = std::min(static_cast<size_t>(std::ranges::count(Drops, true, &Drop::IsBorn)) + 1, DropCount);

    std::array<Vertex3D, 2 * DropCount> strip;
    for (size_t i = 0; i < pairs; ++i) {
        // At right angles to both the line of sight and the streak, so the flat strip turns its
        // face to the eye.
        Vec3f side = points[i].Cross(points[i + 1] - points[i]);
        side.SafeNormalize();
        // Emit marks the head as born, so there are at least two pairs and the divisor isn't 0.
        const float v    = static_cast<float>(i) / static_cast<float>(pairs - 1);
        // Invisible up to 0.25 from the eye and full from 0.6; at 0.425 it is half.
        const Vec4f seen = color * K_Clamp((points[i].GetNorm() - unseen) / (clear - unseen), 0, 1);
        strip[2 * i]     = { points[i] + side * (Size / 2), 0, seen, { 0, v } };
        strip[2 * i + 1] = { points[i] - side * (Size / 2), 0, seen, { 1, v } };
    }
    gData.MainRdr->DrawStrip3D(std::span(strip).first(2 * pairs));
}

// ---- Making a jet ------------------------------------------------------------------------------------------------------

void LiquidJet::ReadParameters()
{
    static constexpr DefineKey<LiquidJet> keys[] = {
        { "NBPARTICULES", &LiquidJet::ParticleCount },
        { "NBFXCOLLIDE", &LiquidJet::SplashCount },
        { "COLLIDABLE", &LiquidJet::Collidable },
        { "SPEED", &LiquidJet::Speed },
        { "GRAVITY", &LiquidJet::Gravity },
        { "TIMEBETWEENSUB", &LiquidJet::FollowerDelay },
        { "FROTTEMENT", &LiquidJet::Friction },
        { "SIZESTART", &LiquidJet::SizeStart },
        { "SIZEEND", &LiquidJet::SizeEnd },
        { "RAYONDISPERSION", &LiquidJet::SpreadRadius },
        { "ANGLEDISPERSION", &LiquidJet::SpreadAngle },
        { "LIFETIME", &LiquidJet::Lifetime },
        { "RANDOMSPEED", &LiquidJet::RandomSpeed },
        { "RANDOMSIZE", &LiquidJet::RandomSize },
        { "TEXTURE", [](LiquidJet& jet, const DefineLine& line) { jet.Material = OwnMaterial(line.Name()); } },
    };
    ReadAgentDefines(Node.Get(), keys, *this);
    // Defines can hold any number, so the counts are limited before the ring is sized by them.
    ParticleCount = std::clamp(ParticleCount, 0, MostParticles);
    SplashCount   = std::clamp(SplashCount, 0, MostSplashes);
    Particles.SetSize(ParticleCount);
}

void LiquidJet::CreateSplashes(Game_K& game)
{
    for (int i = 0; i < SplashCount; ++i) {
        // Made ahead and reused by PlaySplash, so a hit creates no agent.
        JetSplashes.Agents.Add(MakeIdleEffect(game, K_NameCrc("FX_SPLASHJET")));
        DirtSplashes.Agents.Add(MakeIdleEffect(game, K_NameCrc("FX_SPLASHDIRT")));
    }
}

void LiquidJet::RemoveSplashes(Game_K* game)
{
    for (SplashRing* const ring : { &JetSplashes, &DirtSplashes }) {
        for (const HandleTo<ParticlesAgent_K> agent : ring->Agents) {
            // Either may be gone already; the ring is emptied all the same.
            if (game && agent)
                game->RemoveAgent(agent.Get());
        }
        *ring = {};
    }
}

// ---- The frame ---------------------------------------------------------------------------------------------------------

void LiquidJet::Update(float dt, LiquidFlow_G& flow)
{
    if (!Node)
        return;
    // New streaks are emitted before the stepping, so they already move in this frame. With no
    // particles the count is 0, and TakeNext isn't called on an empty ring.
    for (int left = CountNewParticles(dt); left > 0; --left)
        Emit(TakeNext(Particles, LastParticle));
    for (LiquidParticle& particle : Particles) {
        if (particle.IsAlive)
            Step(particle, dt, flow);
    }
}

int LiquidJet::CountNewParticles(float dt) const
{
    constexpr float leastChance = 0.01f;

    if (Lifetime <= 0)
        return 0;
    // 200 particles with a lifetime of 2 give 100 a second; at a dt of 0.025 that is 2.5, so two
    // come for certain and a third with a chance of one half. At this rate the ring goes round
    // about once in a lifetime, which is how old streaks get replaced.
    const float all = static_cast<float>(ParticleCount), due = K_Clamp(all / Lifetime * dt, 0, all);
    const float chance = due - std::trunc(due);
    return static_cast<int>(due) + (chance > leastChance && K_Rand() <= chance);
}

void LiquidJet::Emit(LiquidParticle& particle) const
{
    constexpr float round = 6.28f;

    const Vec3f forward   = Node->WorldRot.RotateVec3(K_ForwardAxis);
    // One random share sets both the offset from the axis and the angle, so streaks that start
    // further out also fly further outwards and the jet opens as a cone.
    const float outwards  = K_Rand();
    const Vec3f across    = GetAcross(forward, K_Rand() * round);
    const Vec3f direction = (forward + across * std::tan(SpreadAngle * outwards)).Normalize();
    // With K_Rand between 0 and 1, a speed of 10 and a random part of 0.2 give 10 to 12.
    const float speed     = (K_Rand() * RandomSpeed + 1) * Speed;
    const float size      = K_Rand() * RandomSize + 1;

    // The slot may hold an old streak, whose age and hit must not carry over.
    particle = {};
    // Head and followers get the same start and velocity; followers wait at the nozzle until their
    // time comes.
    particle.Drops.fill({ .Position = Node->GetWorldPosition() + across * (SpreadRadius * outwards), .Velocity = direction * speed });
    particle.IsAlive = particle.Drops[0].IsBorn = true;
    particle.Size = particle.StartSize = size * SizeStart;
    particle.EndSize                   = size * SizeEnd;
    // The define is a share: at 0.25 about a quarter of the streaks can hit something, and the
    // others cost no ray query.
    particle.Collidable                = K_Rand() < Collidable;
}

void LiquidJet::Step(LiquidParticle& particle, float dt, LiquidFlow_G& flow)
{
    constexpr float longestWay = 100;  // only wild defines are faster

    LiquidParticle::Drop& head = particle.Drops[0];
    particle.Age += dt;
    // The size stays at its end value once the lifetime is over. Streaks are emitted only with a
    // lifetime above 0, so the division holds.
    particle.Size = std::lerp(particle.StartSize, particle.EndSize, std::min(1.0f, particle.Age / Lifetime));
    // Comes before the return below: after a hit the head stands still, but the tail still has to
    // run in.
    MoveFollowers(particle, dt);
    if (particle.HasHit)
        return;

    head.Accelerate(Friction, Gravity, dt);
    const Vec3f way  = head.Velocity * dt;
    particle.IsAlive = way.GetNorm() < longestWay;
    Segment ray;
    // The ray covers the whole way of this frame, so a fast head can't pass through a thin wall.
    ray.Set(head.Position, head.Position + way);
    CollisionHit_K hit;
    World_K* const world = Node->GetWorld();
    particle.HasHit      = particle.IsAlive && particle.Collidable && world
                   && world->QueryRay(ray, hit, { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Solids }, {});
    if (!particle.HasHit) {
        head.Position += way;
        return;
    }
    particle.HitPoint  = hit.Point.ToVec3();
    particle.HitNormal = hit.Normal.ToVec3();
    // Reached once for a streak, as HasHit ends later steps early.
    Splash(hit, flow);
}

void LiquidJet::MoveFollowers(LiquidParticle& particle, float dt) const
{
    for (size_t i = 1; i < LiquidParticle::DropCount; ++i) {
        LiquidParticle::Drop& follower = particle.Drops[i];
        // The first follower leaves after two delays and the next after three: 0.1 and 0.15
        // seconds at a delay of 0.05. Later ones leave later still, so the loop can stop at the
        // first that waits.
        follower.IsBorn                = follower.IsBorn || particle.Age >= static_cast<float>(i + 1) * FollowerDelay;
        if (!follower.IsBorn)
            break;
        follower.Accelerate(Friction, Gravity, dt);
        follower.Position += follower.Velocity * dt;
    }
    // A negative value means that the first follower is behind the surface that was hit; the whole
    // streak ends there.
    if (particle.HasHit && (particle.Drops[1].Position - particle.HitPoint).DotProduct(particle.HitNormal) < 0)
        particle.IsAlive = false;
}

void LiquidJet::Splash(const CollisionHit_K& hit, LiquidFlow_G& flow)
{
    const Quat rotation = Quat::FromTo(K_UpAxis, hit.Normal.ToVec3());
    if (WashedObject* const dirt = flow.FindWashed(hit.Node)) {
        PlaySplash(DirtSplashes, hit.Point.ToVec3(), rotation);
        // The liquid is shared out among the particles: with 50 of them a hit brings 2, so an
        // amount of 20 takes ten hits.
        dirt->Wash(LiquidOfAJet / static_cast<float>(ParticleCount));
    }
    PlaySplash(JetSplashes, hit.Point.ToVec3(), rotation);
}

void LiquidJet::PlaySplash(SplashRing& ring, const Vec3f& point, const Quat& rotation)
{
    // When more splashes are wanted than the ring holds, the one used longest ago is moved to the
    // new point. An empty ring plays none.
    ParticlesAgent_K* const agent = ring.Agents.IsEmpty() ? nullptr : TakeNext(ring.Agents, ring.Last).Get();
    if (!agent)
        return;
    WakeEffect(*agent);
    // Placed before the restart, so that the effect begins at the new point.
    agent->SetWorldPositionRotation(point, rotation);
    agent->Restart();
}

void LiquidJet::Draw(const Mat4x4& toView) const
{
    if (!Node)
        return;
    // Bound once, as all streaks of a jet share the material.
    gData.MainRdr->BindMaterial(Material.Get());
    for (const LiquidParticle& particle : Particles) {
        if (particle.IsAlive)
            particle.Draw(toView);
    }
}
