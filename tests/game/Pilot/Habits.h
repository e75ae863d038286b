#pragma once

#include "game/Pilot/Pilot.h"

// Kinds of player who aren't as good as the pilot.

/// While it lives, the pilot's hands are clumsy. Of all presses every third is another key or comes half a second late, and of all half
/// seconds every third he steers 40 to 85 degrees aside, or as half a second ago. What is on the screen he reads at his leisure.
class ClumsyHands {
public:
    ClumsyHands(Pilot& pilot, int seed);
    ClumsyHands(const ClumsyHands&) = delete;
    ~ClumsyHands();

private:
    Pilot& Player;
};

/// Presses without looking, which takes the place of the pilot's skill. Without any keys he is idle.
struct BlindHands {
    std::string      Name{};
    std::vector<Key> Held{};
    std::vector<Key> Tapped{};         ///< all at once
    std::vector<Key> InTurn{};         ///< one after the other
    float            Ahead   = 0;      ///< of the stick
    bool             Circles = false;  ///< with it
    float            Beat    = 0.2f;   ///< seconds from tap to tap

    /// For the next frame.
    void Step(Pilot& pilot) const;
};
