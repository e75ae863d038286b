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
