/*
 * Sorts the enabled bodies into hashed squares for the neighbour search. Fill has to run again
 * once bodies have moved, as the entries hold copies of their spheres.
 */
#include "Physics/BodyGrid.h"

#include "Physics/PhysicObj_G.h"

#include <algorithm>
#include <bit>

void BodyGrid::Fill(std::span<PhysicObj_G* const> bodies)
{
    Entries.Clear(true);
    Widest = 0;
    for (PhysicObj_G* const body : bodies) {
        if (body && !body->IsDisabled()) {
            const Vec4f sphere = body->GetBoundingSphere();
            Widest             = K_MaxFloat(Widest, sphere.w);
            Entries.Add({ sphere, body });
        }
    }
    // A power of two, as GetChain masks with the count less one; an empty list still gets one
    // chain.
    Chains.SetSize(static_cast<int>(std::bit_ceil(bodies.size())), true);
    std::ranges::fill(Chains, None);
    for (int at = 0; Entry & entry : Entries)
        entry.Next = std::exchange(Chains[GetChain(GetSquare(entry.Sphere.x), GetSquare(entry.Sphere.z))], at++);
}

int BodyGrid::GetSquare(float coordinate) const
{
    constexpr float outermost = 1 << 16;
    // The offset makes the cast round down below zero too: -0.5 and 0.5 would otherwise both fall
    // into square 0.
    return static_cast<int>(outermost + K_Clamp(coordinate / (4 * Widest), -outermost, outermost));
}

int BodyGrid::GetChain(int x, int z) const
{
    constexpr int stride = 37;  // odd: squares beside each other never share a chain
    return (x * stride + z) & (Chains.GetCount() - 1);
}
