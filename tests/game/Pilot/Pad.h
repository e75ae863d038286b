#pragma once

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

/// A pad that the platform takes for a real one.
class Pad {
public:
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

private:
    void SetAxes(int first, float x, float y);

    _SDL_Joystick* Device = nullptr;
};
