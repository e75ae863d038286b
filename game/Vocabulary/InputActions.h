#pragma once

/// What a player can ask for, by the number that devices, settings and input scripts give it.
/// They come in three groups of up to 32: play, small games and motion sensing, menus.
enum class InputAction : int {
    Left,
    Right,
    Up,
    Down,
    CameraLeft,
    CameraRight,
    CameraUp,
    CameraDown,
    CameraReset,
    PauseMode,
    Infos,
    Context,  ///< whatever can be done here
    Jump,
    Fight,
    Dash,
    Search,
    Hud,

    MiniGame0 = 32,
    MiniGame1,
    MiniGame2,
    MiniGame3,
    MiniGame4,
    MiniGame5,
    MiniGame6,
    MiniGame7,
    RightAccelerationX,
    RightAccelerationY,
    RightAccelerationZ,
    RightPointerX,
    RightPointerY,
    RightDistance,
    LeftAccelerationX,
    LeftAccelerationY,
    LeftAccelerationZ,

    MenuUp = 64,
    MenuDown,
    MenuRight,
    MenuLeft,
    MenuValid,
    MenuCancel,
    MenuBack,
    MenuValid2,
    MenuL1,
    MenuR1,
    MenuStart,
    MenuSelect,

    Count
};

constexpr InputAction MiniGameAction(int n)
{
    return static_cast<InputAction>(static_cast<int>(InputAction::MiniGame0) + n);
}
