#pragma once

#include "game/Pilot/Pilot.h"

/// One of two who hunt for the same things. He runs wherever his nose leads him, up ledges and over catapults.
class Hunter {
public:
    explicit Hunter(int player) : Player(player) {}

    /// His hands for the next frame.
    void Step(Pilot& pilot);

private:
    void LoadSpring(Pilot& pilot);
    void Run(Pilot& pilot, const Vec3f& to);

    int   Player;
    Vec3f Place;
    bool  Jumps = false;
};

/// Both players hunt, until somebody has won.
void Hunt(Pilot& pilot);

/// The find of the hunt lies at the one place, and the first player stands at the other. He never steers: he asks for the way ahead, runs
/// where he looks then, and jumps at what stops him, on a post, and where the way goes up.
void FindByLookingAhead(Pilot& pilot, const Vec3f& from, const Vec3f& find);
