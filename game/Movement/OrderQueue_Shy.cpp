// Shy animals get out of the way of whoever runs into one or strikes it, and go round whoever stands there.

#include "Movement/OrderQueue.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/SceneSearch.h"
#include "Scene/Node_K.h"

namespace {

/// A player, or a thief who is off with something.
const CreaturesMove_G* FindRunner(const Creatures_G& other)
{
    const bool runs = other.IsPlayer() || (other.IsEnemy() && static_cast<const Enemies_G&>(other).HasLoot());
    return runs ? other.GetCreatureMover() : nullptr;
}

/// From the nearest point of the runner's next steps.
Vec3f GetWayFrom(const CreaturesMove_G& runner, const Vec3f& animal)
{
    constexpr float foresight = 0.2f;  // seconds

    const Vec3f ahead = Flat(runner.Heading) * foresight, way = Flat(animal - runner.GetPosition());
    return way - ahead * K_Clamp(DivideOr(way.DotProduct(ahead), ahead.GetNorm2(), 0), 0, 1);
}

/// Across that direction, to the side on which the other one leads.
Vec3f GetWayAside(const Vec3f& direction, const Vec3f& where)
{
    const Vec3f side = FlatDirection(direction.Cross(K_UpAxis));
    return side.DotProduct(where) < 0 ? -side : side;
}

/// It could step up or down there.
bool IsGroundAhead(const CreaturesMove_G& mover, const Vec3f& way)
{
    constexpr float stride = 0.15f, step = 0.1f;

    const Vec3f ahead = mover.GetPosition() + way * stride;
    return IsSceneryBetween(mover.GetNode()->GetWorld(), ahead + K_UpAxis * step, ahead - K_UpAxis * step);
}

}  // namespace

void OrderQueue::ShyAway(float dt, CreatureInput& input)
{
    constexpr float sameFloor = 0.3f, slow = 0.3f;
    constexpr float stepTime = 0.35f, flightTime = 0.9f, comesToRest = 0.2f;  // seconds

    if (Shyness <= 0)
        return;
    Fright.Time -= dt;
    if (Mover.MoveFlags.Has(MoveFlag::AnyHit))
        TakeFright(FlatDirection(Mover.HitVector), flightTime);
    for (const Creatures_G* const other : Creatures_G::GetCreatures()) {
        const CreaturesMove_G* const runner = FindRunner(*other);
        const Vec3f                  way    = runner ? GetWayFrom(*runner, Mover.GetPosition()) : Vec3f{};
        if (!runner || std::abs(runner->GetPosition().y - Mover.GetPosition().y) > sameFloor || way.GetNorm() > Shyness)
            continue;
        if (runner->Heading.GetNormXZ() > slow && Fright.Time <= 0)
            TakeFright(FlatDirection(GetWayAside(runner->Heading, way) + FlatDirection(runner->Heading) / 2), stepTime);
        else if (input.Move.DotProduct(way) < 0)
            input.Move = GetWayAside(way, Mover.GetForward()) * input.Move.GetNorm();
    }
    if (Fright.Time > 0) {
        const float haste = IsGroundAhead(Mover, Fright.Way) ? K_MinFloat(Fright.Time / comesToRest, 1) : 0;
        input.Move = input.Stick = Fright.Way * haste;
        Mover.SetMoveVector(input.Move);  // at once
    }
}

void OrderQueue::TakeFright(const Vec3f& way, float time)
{
    Fright = { way, time };
    CryOut(*Mover.GetCreature(), Mover.GetPosition());
}
