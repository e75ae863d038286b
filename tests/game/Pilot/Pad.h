#pragma once

#include <array>
#include <functional>

struct _SDL_Joystick;

/// In the order of the platform's library. The second names are what they do in the sample game.
enum class Key {
    A,
    B,
    X,
    Y,
    Back,
    Guide,
    Start,
    LeftStick,
    RightStick,
    LB,
    RB,
    Up,
    Down,
    Left,
    Right,
    Count,
    Jump    = A,
    Context = B,
    Fight   = X,
    Search  = Y,
    Dash    = RB,
    Pause   = Start
};

/// What hands do to a pad at one moment.
struct Grip {
    std::array<bool, static_cast<size_t>(Key::Count)> Keys{};
    float                                             X = 0, Y = 0;  ///< of the left stick

    bool& operator[](Key key) { return Keys[static_cast<size_t>(key)]; }
};

/// A pad that the platform takes for a real one.
class Pad {
public:
    /// Comes between what the hands mean to do and what the pad feels, once a frame.
    using Habit = std::function<Grip(const Grip& meant)>;

    Pad()           = default;
    Pad(const Pad&) = delete;
    ~Pad() { Pull(); }

    void Plug();
    void Pull();

    void Hold(Key key, bool down = true);
    void Release(Key key) { Hold(key, false); }
    /// -1 to 1, to the right and up. Beyond the dead zone: a half is half of what the game can feel.
    void SetStick(float x, float y);
    void SetCameraStick(float x, float y);
    /// Hands off.
    void Rest();

    /// From now on. Without one, the pad feels at once what the hands do.
    void SetHabit(Habit habit) { Between = std::move(habit); }
    void PassOn();

private:
    void SetAxes(int first, float x, float y);
    void Press(Key key, bool down);

    _SDL_Joystick* Device = nullptr;
    Grip           Meant;
    Habit          Between;
};
