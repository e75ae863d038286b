// Whoever is after the hero, or on his round, keeps off the others: he stops before them, goes round them, and steps aside.

#include "Movement/OrderQueue.h"

#include "Creatures/Creatures_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"

namespace {

/// Around its middle: legs and horns stand out of the sphere that bumps into things.
float GetRoom(const CreaturesMove_G& mover)
{
    constexpr float share = 1.5f;

    const std::optional<Vec4f> body = mover.GetCollisionShape(MoverShape::Body);
    return body ? share * body->w : 0;
}

/// Where it is to stay, it stays, and who follows a path comes past.
bool GivesWay(OrderType order)
{
    return order == OrderType::Chase || order == OrderType::Thief || order == OrderType::GoRound || order == OrderType::GoLine
        || order == OrderType::GoSquare;
}

/// The nearer, the slower; too near, it goes back. What it can't go straight on it goes aside, if it may.
Vec3f TurnOff(Vec3f move, const Vec3f& way, float room, bool goesRound)
{
    constexpr float softly = 0.1f;  // within which it comes to rest

    const float distance = way.GetNorm();
    const Vec3f away     = distance > K_Epsilon ? way / distance : K_SideAxis;
    const float most = K_Clamp((distance - room) / softly, -1, 1), towards = -move.DotProduct(away);
    if (towards <= most)
        return move;
    move += away * (towards - most);
    if (const Vec3f aside = away.Cross(K_UpAxis); goesRound && towards > 0)
        move += aside * std::copysign(towards - K_MaxFloat(most, 0), move.DotProduct(aside));
    move.ClampNormMax(1);
    return move;
}

}  // namespace

void OrderQueue::KeepRoom(CreatureInput& input) const
{
    if (GivesWay(GetCurrentType()))
        input.Move = KeepOff(true, KeepOff(false, input.Move));  // who goes round another one still stops before him
}

Vec3f OrderQueue::KeepOff(bool players, Vec3f move) const
{
    constexpr float sameFloor = 0.15f;

    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        const CreaturesMove_G* const other = creature->GetCreatureMover();
        if (!other || other == &Mover || creature->IsPlayer() != players || !other->CanBeStruck())
            continue;
        const Vec3f way = Mover.GetPosition() - other->GetPosition();
        if (std::abs(way.y) < sameFloor)
            move = TurnOff(move, Flat(way), GetRoom(Mover) + GetRoom(*other), !players);
    }
    return move;
}
