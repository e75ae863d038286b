#pragma once

#include "Base/DynArray_K.h"
#include "Collision/Sphere.h"

#include <span>

class PhysicObj_G;

/// Finds the neighbours of a body without looking at all others: squares of the ground, hashed into as many chains as
/// there are bodies. A square is twice as wide as the widest body, so that one has its neighbours in at most four.
class BodyGrid {
public:
    /// With those that take part, where they are now. The list may have gaps.
    void Fill(std::span<PhysicObj_G* const> bodies);

    /// Each body whose bounding sphere touches that of one of them: itself too, and some more than once.
    template <class Visit>
    void ForEachTouching(const Vec4f& sphere, Visit visit) const
    {
        const float reach = sphere.w + Widest;
        for (int x = GetSquare(sphere.x - reach), lastX = GetSquare(sphere.x + reach); x <= lastX; ++x) {
            for (int z = GetSquare(sphere.z - reach), lastZ = GetSquare(sphere.z + reach); z <= lastZ; ++z) {
                for (int at = Chains[GetChain(x, z)]; at != None; at = Entries[at].Next) {
                    if (Sphere::Intersects(sphere, Entries[at].Sphere))
                        visit(*Entries[at].Body);
                }
            }
        }
    }

private:
    static constexpr int None = -1;

    struct Entry {
        Vec4f        Sphere;
        PhysicObj_G* Body = nullptr;
        int          Next = None;  ///< in its chain
    };

    int GetSquare(float coordinate) const;
    int GetChain(int x, int z) const;

    DynArray_K<Entry> Entries;
    DynArray_K<int>   Chains;      ///< the first entry of each; a power of two of them
    float             Widest = 0;  ///< of the radii
};
