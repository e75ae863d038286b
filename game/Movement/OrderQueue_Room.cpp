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

}  // namespace

void OrderQueue::KeepRoom(CreatureInput& input) const
{
    constexpr float sameFloor = 0.15f;

    if (!GivesWay(GetCurrentType()))
        return;
    for (const bool ofPlayers : { false, true })  // who goes round another one still stops before him
        for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
            const CreaturesMove_G* const other = creature->GetCreatureMover();
            if (!other || other == &Mover || creature->IsPlayer() != ofPlayers || !other->CanBeStruck())
                continue;
            const Vec3f way = Mover.GetPosition() - other->GetPosition();
            if (std::abs(way.y) < sameFloor)
                KeepOff(Flat(way), GetRoom(Mover) + GetRoom(*other), !ofPlayers, input);
        }
}

/// The nearer, the slower; too near, it goes back. What it can't go straight on it goes aside, if it may.
void OrderQueue::KeepOff(const Vec3f& way, float room, bool goesRound, CreatureInput& input)
{
    constexpr float softly = 0.1f;  // within which it comes to rest

    const float distance = way.GetNorm();
    const Vec3f away     = distance > K_Epsilon ? way / distance : K_SideAxis;
    const float most = K_Clamp((distance - room) / softly, -1, 1), towards = -input.Move.DotProduct(away);
    if (towards <= most)
        return;
    input.Move += away * (towards - most);
    if (const Vec3f aside = away.Cross(K_UpAxis); goesRound && towards > 0)
        input.Move += aside * std::copysign(towards - K_MaxFloat(most, 0), input.Move.DotProduct(aside));
    input.Move.ClampNormMax(1);
}
