#pragma once

#include "Base/Maths_K.h"

#include <span>
#include <vector>

/// Which members of a swarm stand too close to each other, as of the last look at each pair. A pair is looked at again after
/// as many seconds as its squared distance says, twice that when it drifts apart, and five times a second at most.
///
/// The pairs wait in a heap and each member lists its close ones, so a frame costs what is due and not the square of the swarm.
class PairTable {
public:
    static constexpr float Room = 0.2f;  ///< that a member wants around it

    /// Looks at all pairs.
    void Start(std::span<const Vec3f> positions);
    /// The same number of members as at the start.
    void Advance(std::span<const Vec3f> positions, float dt);

    /// Away from each close one, by as much as is missing of the room and no more than `most`.
    Vec3f GetPushOn(int member, float most) const;

private:
    struct Pair {
        double   Due;  ///< by the clock
        float    DistanceSq;
        uint16_t First, Second;
    };
    struct Neighbour {
        int   Member;
        float Distance;
        Vec3f Away;  ///< unit; zero when both are at one place
    };
    static bool IsLater(const Pair& a, const Pair& b) { return a.Due > b.Due; }
    void        Refresh(Pair& pair, std::span<const Vec3f> positions);

    double                              Clock = 0;
    std::vector<Pair>                   Heap;
    std::vector<std::vector<Neighbour>> Close;  ///< by member
};
