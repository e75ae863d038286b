#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"
#include "Objects/OwnMaterial.h"

#include <array>

class Game_K;
class LiquidFlow_G;
class Node_K;
class ParticlesAgent_K;
struct CollisionHit_K;

/// One streak of a jet: a head, and four followers that leave the nozzle after it.
struct LiquidParticle {
    struct Drop {
        void Accelerate(float friction, float gravity, float dt);

        bool  IsBorn = false;
        Vec3f Position, Velocity;
        Vec3f Drag{};  ///< grows for as long as it flies
    };
    static constexpr size_t DropCount = 5;

    void Draw(const Mat4x4& toView) const;

    std::array<Drop, DropCount> Drops;  ///< the head first
    bool                        IsAlive    = false;
    bool                        Collidable = true;
    bool                        HasHit     = false;  ///< the head stays, and the others run into it
    Vec3f                       HitPoint, HitNormal;
    float                       Age       = 0;
    float                       StartSize = 0, EndSize = 0, Size = 0;
};

/// Liquid that leaves a node along its forward axis, as its defines say. Streaks and splashes are made once, and used in turn.
class LiquidJet {
public:
    LiquidJet() = default;
    explicit LiquidJet(HandleTo<Node_K> node) : Node(node) {}

    void ReadParameters();
    void CreateSplashes(Game_K& game);
    void RemoveSplashes(Game_K* game);

    void Update(float dt, LiquidFlow_G& flow);
    void Draw(const Mat4x4& toView) const;
    void MarkUsed() const { Material.MarkUsed(); }

    HandleTo<Node_K>                  GetNode() const { return Node; }
    const DynArray_K<LiquidParticle>& GetParticles() const { return Particles; }

private:
    struct SplashRing {
        DynArray_K<HandleTo<ParticlesAgent_K>> Agents;
        int                                    Last = -1;
    };
    static void PlaySplash(SplashRing& ring, const Vec3f& point, const Quat& rotation);

    int  CountNewParticles(float dt) const;
    void Emit(LiquidParticle& particle) const;
    void Step(LiquidParticle& particle, float dt, LiquidFlow_G& flow);
    void MoveFollowers(LiquidParticle& particle, float dt) const;
    void Splash(const CollisionHit_K& hit, LiquidFlow_G& flow);

    HandleTo<Node_K> Node;
    OwnMaterial      Material;

    int   ParticleCount = 0, SplashCount = 0;
    float Collidable    = 1;  ///< share of the streaks that meet the world
    float Speed         = 5;
    float Gravity       = 9.81f;
    float FollowerDelay = 0.1f;  ///< seconds
    float Friction      = 0.01f;
    float SizeStart = 0.1f, SizeEnd = 0.2f;
    float SpreadRadius = 0.02f;
    float SpreadAngle  = 0.1f;                    ///< radians
    float Lifetime     = 1.2f;                    ///< seconds until a streak is used again
    float RandomSpeed = 0.1f, RandomSize = 0.1f;  ///< shares that may be added

    DynArray_K<LiquidParticle> Particles;
    int                        LastParticle = -1;
    SplashRing                 JetSplashes, DirtSplashes;
};
