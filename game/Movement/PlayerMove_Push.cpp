// Room among the others. Creatures don't stop the player as walls do: they push him out of themselves, softly.

#include "Movement/PlayerMove_G.h"

#include "Collision/Sphere.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/GangAgent_G.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/MoveMaths.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float MostSpeed   = 2;      ///< away from what pushes, his own included
constexpr float FullDepth   = 0.25f;  ///< share of the radius from which on it pushes with all its strength
constexpr float Damping     = 1.5f;
constexpr float LeastSpeed  = 0.05f;
constexpr float WedgedAfter = 0.3f;  ///< seconds; held there by a wall or his own will, he is led round what pushes

struct Push {
    float Radius;
    float Strength;  ///< units a second, in a second
};
constexpr Push GangPush{ 0.25f, 5 }, CrowdPush{ 0.2f, 10 };
// In radii of their spheres.
constexpr Push BodyPush{ 1.5f, 5 }, ShieldPush{ 2, 15 };

// He walks between the feet of a tall creature, and under one that stands so much higher. Allies don't tell their height:
// a low body gives the small ones away.
constexpr float TallHeight = 0.5f, LowBody = 0.2f, BelowFeet = 0.1f;

constexpr float ContactRadius = 0.8f;  ///< of the bonus that defeats enemies by a touch

/// In the world.
std::optional<Vec4f> FindSphere(const Node_K* node, Name_K name)
{
    if (!node || !node->Object || node->Object->Type != GeometryType::Lod)
        return {};
    int                      at     = 0;
    const ColSphere_K* const sphere = static_cast<const Lod_K*>(node->Object)->NextSphere(at, { name });
    return sphere ? std::optional(Sphere::Transform(node->GetWorldMatrix(), sphere->Sphere)) : std::nullopt;
}

}  // namespace

void PlayerMove_G::PushAwayFrom(const Vec3f& point, float radius, float dt, float strength)
{
    const Vec3f way      = Position - point;
    const float distance = way.GetNormXZ();
    if (std::abs(way.y) >= radius || distance >= radius)
        return;
    Pushed     = true;
    Vec3f away = distance > K_Epsilon ? Flat(way) / distance : K_ForwardAxis;
    if (PushTime > WedgedAfter)
        away = FlatDirection(away + away.Cross(K_UpAxis));
    const float speed = (PushVelocity + GetVelocity()).DotProduct(away);
    if (speed >= MostSpeed)
        return;
    const float depth = K_Clamp((radius - distance) / (FullDepth * radius), 0, 1);
    PushVelocity += away * K_MinFloat(depth * dt * strength, MostSpeed - speed);
}

void PlayerMove_G::UpdatePushes(float dt)
{
    Pushed = false;
    for (const GangAgent_G* const member : GangAgent_G::GetAll())
        PushAwayFromBone(*member, Bone::Spine1, GangPush.Radius, dt, GangPush.Strength);
    for (const RepulseAnimatedAgent_G* const member : RepulseAnimatedAgent_G::GetAll())
        PushAwayFromBone(*member, Bone::Spine, CrowdPush.Radius, dt, CrowdPush.Strength);
    for (Creatures_G* const other : Creatures_G::GetCreatures()) {
        const Node_K* const node = other->GetNode().Get();
        if (other == Creature || !node || node->Flags.Has(NodeFlag::OutOfWorld) || !node->Flags.Has(NodeFlag::InQueries)
            || !other->GetCreatureMover())
            continue;
        StrikeDownOnContact(*other);
        PushAwayFromCreature(*other, dt);
    }

    PushVelocity = DampVec3(PushVelocity, {}, Damping, dt);
    if (PushVelocity.GetNorm() > LeastSpeed)
        Teleport(GetPosition() + PushVelocity * dt);
    PushTime = Pushed ? PushTime + dt : 0;
}

void PlayerMove_G::PushAwayFromBone(const Agent_K& agent, int bone, float radius, float dt, float strength)
{
    const Node_K* const node = agent.GetNode().Get();
    if (!node || node->Flags.Has(NodeFlag::OutOfWorld))
        return;
    if (const std::optional<Mat4x4> place = GetBoneOf(*node, bone))
        PushAwayFrom(node->GetWorldMatrix().TransformPoint(place->GetTranslation()), radius, dt, strength);
}

void PlayerMove_G::PushAwayFromCreature(Creatures_G& other, float dt)
{
    const CreaturesMove_G& mover = *other.GetCreatureMover();
    const Node_K* const    node  = other.GetNode().Get();
    const float            feet  = node->GetWorldPosition().y;
    const auto             body  = FindSphere(node, Names::BodySphere);
    const bool             isLow = body && body->y + body->w < feet + LowBody;
    if (IsWallClimbing() || (other.GetJumpHeight() > TallHeight && !isLow) || mover.GetCurrentOrderType() == OrderType::Tapette
        || Position.y < feet - BelowFeet)
        return;

    if (body && body->y + 2 * body->w > Position.y)
        PushAwayFrom(body->ToVec3(), BodyPush.Radius * body->w, dt, BodyPush.Strength);

    const std::optional<Vec4f> shield = FindSphere(mover.GetCarried() ? mover.GetCarried()->GetNode() : nullptr, Names::RepulseSphere);
    if (shield && Vec3f::Distance(Position, shield->ToVec3()) < ShieldPush.Radius * shield->w)
        PushAwayFrom(shield->ToVec3(), ShieldPush.Radius * shield->w, dt, ShieldPush.Strength);
}

void PlayerMove_G::StrikeDownOnContact(Creatures_G& other)
{
    CreaturesMove_G& mover = *other.GetCreatureMover();
    if (ScriptMgr().GameMgr->Bonuses.EnemyContact && ScriptMgr().GetNbPlayers() == 1 && Creature->IsFreeRoamingHero() && other.IsEnemy()
        && static_cast<const Enemies_G&>(other).HasWrath() && !mover.NoWantedMove && !mover.IsDead
        && Vec3f::Distance(other.GetNode()->GetWorldPosition(), Position) < ContactRadius)
        mover.ForceState(State::DeathEnemies);
}
