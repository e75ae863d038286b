#pragma once

#include "Kernel/Handle_K.h"

class Node_K;

/// What an instruction of a cut-scene becomes. After those from FadeToBlack on the script waits for a message.
enum class RtcCommandKind : int {
    OrientChar,
    Hide,
    Unhide,
    CameraDialog,
    CameraGame,
    CameraChase,
    CameraFocus,
    CameraTravelling,
    CameraForced,
    CameraForceTrav,
    CameraCut,
    CameraSmooth,
    PlayAnim,
    StripOn,
    StripOff,
    Goto,
    Skip,
    SetDof,
    ClearText,
    StartCountdown,
    StartKeyFrame,
    StartFx,
    SmoothAnim,
    PlaySound,
    UnhideAll,

    FadeToBlack = 26,
    FadeFromBlack,
    FadeToWhite,
    FadeFromWhite,
    Wait,
    SetText,
    WaitAnim,
    PlayDialog,
    PlaceActor,
    PlaceVehicle,
    WaitGoto,
    End,
};

/// The argument of FADE_B.
enum class RtcFade : int {
    FromBlack      = 1,
    ToBlack        = 2,
    OutAndIn       = 4,
    FromWhite      = 5,
    ToWhite        = 6,
    FromBlackStrip = 8,
    ToBlackStrip   = 9,
};

/// The argument of STARTRTCFX.
enum class RtcEffect : int { None, ShakeCamera, ShakePad, Glow, Blur };

/// Scripts name their actors by slots from 1 to 31.
inline constexpr int RtcActorSlots = 32;

struct RtcCommand {
    bool Waits() const { return Kind >= RtcCommandKind::FadeToBlack; }

    RtcCommandKind   Kind;
    HandleTo<Node_K> Actor{};
    HandleTo<Node_K> Second{};  ///< whom it turns to, where it goes, where the camera stands
    float            Number      = 0;
    int              Extra       = -1;  ///< a text, an animation, an RtcEffect, or where a countdown begins
    bool             FacesCamera = false;
    bool             IsQueued    = true;  ///< else it runs beside the script, and its end wakes nobody
};
