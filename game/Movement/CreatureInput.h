#pragma once

#include "Base/Maths_K.h"

#include <array>

/// What a creature can be asked to do, by a pad or by its orders.
enum class Button {
    Fight,
    Jump,
    Context,
    Dash,
    Hud,
    Search,
    MiniGame0,
    MiniGame1,
    MiniGame2,
    MiniGame3,
    MiniGame4,
    MiniGame5,
    MiniGame6,
    MiniGame7,
    Count
};

/// One button. Whoever gives the input writes Down and Blocked; the rest follows from the frame before.
struct CreatureAction {
    float HeldTime          = 0;
    float TimeSincePressed  = 0;
    float TimeSinceReleased = 0;
    bool  Down              = false;
    bool  Pressed           = false;  ///< in this frame
    bool  Released          = false;
    bool  Blocked           = false;  ///< went down while input was locked: no press until it is let go

    void Follow(const CreatureAction& previous, float dt);
    /// Down, or tapped a moment too early for what he reaches now.
    bool IsMeant() const;
};

/// What a creature wants in one frame.
struct CreatureInput {
    CreatureAction&       operator[](Button button) { return Actions[static_cast<size_t>(button)]; }
    const CreatureAction& operator[](Button button) const { return Actions[static_cast<size_t>(button)]; }
    void                  Reset() { *this = {}; }

    std::array<CreatureAction, static_cast<size_t>(Button::Count)> Actions;
    Vec3f                                                          Stick;        ///< as it is held: x to the right, z forward
    Vec3f                                                          SecondStick;  ///< the camera's
    Vec3f                                                          Move;         ///< in the world; length 1 is full speed
};
