/*
 * Flies a thrown body from its launch until it hits something or its time is up. Launch places the
 * node and sets the motion, PreStep ages and fades it, PhysicsStep sums up the forces, and
 * OnEndStep follows the player, looks for hits and then keeps the position for the next sweep.
 * These share Flight, which SetUpBody empties so that no start or player position of an earlier
 * throw is left.
 */
#include "Physics/ThrownMove_G.h"

#include "Collision/Sphere.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Break.h"
#include "Vocabulary/Names.h"

void ThrownMove_G::Reset()
{
    PhysicObj_G::Reset();
    Freeze();
    Habits.PassesBodies = true;
}

void ThrownMove_G::SetUpBody()
{
    SetFlag(MoverFlag::BodyActivity, false);
    Settings.Density      = 5000;
    Habits.Activity       = MoverFlag::FollowsWater;
    Habits.StandsOnGround = true;
    IsSettled             = true;
    StillTime             = 0;
    AirDrag               = UsualAirDrag;
    Homing                = 0;
    // Alpha goes back to -1, which no computed value equals, so the next PreStep sets the colour
    // again.
    Flight                = {};
}

// ---- The throw -----------------------------------------------------------------------------------------------------

void ThrownMove_G::Launch(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin)
{
    Node_K* const node = GetNode();
    if (!node)
        return;
    node->InsertInWorld(false);
    // The yaw is counted from the z axis: a velocity of (1, 0, 0) gives a quarter turn, one
    // straight up gives 0.
    node->SetWorldPositionRotation(position, Quat::SetAxisAngle(std::atan2(velocity.x, velocity.z), K_UpAxis));
    node->UpdateTransform();
    ReadNodeTransform();
    Motion.Velocity     = velocity;
    Motion.Spin         = spin;
    Flight.Age          = 0;
    Flight.LastPosition = position;
    Habits.StaysAwake   = true;
}

void ThrownMove_G::Throw(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin)
{
    if (const ObjectMove_K* const player = GetPlayerMover())
        Flight.PlayerPosition = player->GetPosition();
    Launch(position, velocity, spin);
}

ObjectMove_K* ThrownMove_G::GetPlayerMover() const
{
    const Game_K* const game = Owner ? Owner->GetGame().Get() : nullptr;
    return game ? game->GetPlayerMover(0) : nullptr;
}

// ---- The flight ----------------------------------------------------------------------------------------------------

void ThrownMove_G::PreStep(float dt)
{
    constexpr float fadeSteps = 10;  // in its last second

    Node_K* const node    = GetNode();
    const bool    wasOver = Flight.Age > Lifetime;
    Flight.Age += dt;
    if (!node)
        return;
    if (Flight.Age > Lifetime) {
        // The step in which the time runs out removes it in any case, later ones only if its node
        // is in the world.
        if (!wasOver || !node->Flags.Has(NodeFlag::OutOfWorld))
            Remove();
        return;
    }
    // Full until the last second, then in tenths: with 0.43 seconds left, 4.3 is rounded to 4 and
    // alpha is 0.4.
    const float alpha = std::round(fadeSteps * K_Clamp(Lifetime - Flight.Age, 0, 1)) / fadeSteps;
    if (std::exchange(Flight.Alpha, alpha) != alpha && node->ObjectDatas)
        node->ObjectDatas->SetColor({ 1, 1, 1, alpha });
    node->Flags.Clear(NodeFlag::InQueries);
    node->Flags.Set(NodeFlag::NeverCollides);
}

void ThrownMove_G::PhysicsStep()
{
    constexpr float mostAcceleration = 100;

    AddWeight();
    ApplyAirDrag(AirDrag);
    ApplyDrag();
    ApplyWaterIfSubmerged();
    ApplyForceSources(mostAcceleration, ForceFlag::SparesThrown);
    // The mass turns the pull into an acceleration: with a Homing of 0.5, 4 metres from the start,
    // it is 2, however heavy the body. Start is empty until OnEndStep has run once.
    if (Flight.Start)
        AddForce((*Flight.Start - Motion.Position) * (Homing * GetMass()));
}

void ThrownMove_G::OnEndStep(float)
{
    if (!Flight.Start)
        Flight.Start = Motion.Position;
    // Shifts the body by what the player has moved since the last call: if he went from x = 2 to
    // 2.3, by 0.3.
    if (const ObjectMove_K* const player = Flight.PlayerPosition ? GetPlayerMover() : nullptr)
        Motion.Position += player->GetPosition() - std::exchange(*Flight.PlayerPosition, player->GetPosition());
    CheckImpact();
    Flight.LastPosition = Motion.Position;
}

// ---- Its end -------------------------------------------------------------------------------------------------------

void ThrownMove_G::CheckImpact()
{
    constexpr float underWayAfter = 0.1f;

    if (ScriptMgr().IsCutSceneRunning || HitHero())
        return Remove();
    if (Flight.Age > underWayAfter)
        Habits.StaysAwake = false;
    if (Node_K* const touched = Touched.Node.Get()) {
        BreakWhatItHit(*touched);
        Remove();
    }
}

bool ThrownMove_G::HitHero()
{
    constexpr float chestHeight = 0.2f, chestRadius = 0.15f;

    auto* const hero = dynamic_cast<CreaturesMove_G*>(GetPlayerMover());
    if (!hero || !hero->GetCreature() || !hero->GetCreature()->IsFreeRoamingHero() || ScriptMgr().IsGameplayBlocked()
        || Motion.Position.IsEqual(Flight.LastPosition))
        return false;
    // The whole way since the last step is tested, as a fast body could otherwise skip the sphere,
    // which is only 0.3 across.
    Segment way;
    way.Set(Flight.LastPosition, Motion.Position);
    if (!Sphere::IntersectsSegment(way, SphereAt(hero->GetPosition() + K_UpAxis * chestHeight, chestRadius)))
        return false;
    hero->HitVector = FlatDirection(-way.Direction);
    hero->HitDamage = 1;
    hero->MoveFlags.Set(MoveFlag::ThrownHit);
    return true;
}

void ThrownMove_G::BreakWhatItHit(Node_K& node)
{
    auto* const breakable = dynamic_cast<IT_Break*>(node.AgentHdl.Get());
    if (!breakable || node.Flags.Has(NodeFlag::OutOfWorld))
        return;
    // Stone goes first if both conditions are set; with neither, the object stays whole, though
    // CheckImpact still removes the thrown body.
    if (breakable->GetConditions().Has(ActionKind::Stone)) {
        breakable->Break(false);
        if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
            particles->PlayEffect(Fx::Spill, GetNode(), true, &Motion.Position);
    } else if (breakable->GetConditions().Has(ActionKind::HitCallback)) {
        breakable->QueryBreakable();
        breakable->Break(false);
    }
}

// ---- A piece of an enemy -------------------------------------------------------------------------------------------

void LinkedThrownMove_G::SetUpBody()
{
    ThrownMove_G::SetUpBody();
    Lifetime          = 10;
    Habits.StaysAwake = true;
}

void LinkedThrownMove_G::PreStep(float dt)
{
    ThrownMove_G::PreStep(dt);
    // Must follow the base call, which clears this flag while the piece is in flight.
    if (Node_K* const node = GetNode())
        node->Flags.Set(NodeFlag::InQueries);
}
