#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

class Node_K;

/// What a camera is told. Modes begin with the camera's next update, and of several the last one counts;
/// settings act at once. Any other number is a mode in which the camera stands still.
enum class CameraOrder : int {
    // Modes.
    Still        = 0,
    Focus        = 1,   ///< looks at LookNode from its clearest side
    Dialog       = 2,   ///< at LookNode, over the shoulder of EyeNode
    Travelling   = 3,   ///< sways slowly around both
    Forced       = 4,   ///< from EyeNode, or from Pos, at LookNode
    FollowNode   = 11,  ///< behind the creature of LookNode
    FollowPlayer = 12,
    EyeAt        = 21,  ///< from Pos
    LookAt       = 22,  ///< at Pos

    // Settings.
    Cut           = 5,  ///< placed modes begin with a cut
    Smooth        = 6,  ///< placed modes glide there, with the command's damping
    Reserved7     = 7,
    Reserved8     = 8,
    SetLookDir    = 13,  ///< for one frame of the classic path
    SetDir        = 14,
    Reserved15    = 15,
    IgnorePad     = 16,
    ObeyPad       = 17,
    SetFlatTarget = 18,
    Shake         = 19,
    SetPos        = 20,
};

/// What goes with an order to a camera.
struct CameraCommand {
    enum Range : int { Near = 0, Medium = 1, Far = 2 };

    HandleTo<Node_K> LookNode{};
    HandleTo<Node_K> EyeNode{};
    int              Placement = Medium;  ///< how far off the first three placed modes stand
    Vec3f            Pos{};
    Vec3f            LookDir{};
    Vec3f            Dir{};
    float            Fov           = 0;  ///< radians; 0: a right angle
    float            EyeDamping    = 1;  ///< factors of DampVec3; 0: no damping
    float            TargetDamping = 1;
    bool             Snap          = false;  ///< a follow mode begins behind its character, without a glide
    float            ShakeStrength = 0;
    bool             FlatTarget    = false;  ///< the classic path doesn't even out jumps
};
