#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Base/Name_K.h"

#include <optional>

class Node_K;
class UserDefine_K;

/// What a creature does to a thing; a thing's defines say which of them it answers to.
enum class ActionKind : uint32_t {
    Stomp       = 0x1,
    Spin        = 0x2,
    Dash        = 0x4,
    Jump        = 0x8,   ///< a landing on it
    Stone       = 0x10,  ///< something thrown
    Stick       = 0x20,
    Bomb        = 0x40,
    HitCallback = 0x80,  ///< something thrown, and the missions hear of it first
    Charge      = 0x100,
    Action      = 0x200,  ///< the action button
    Punch       = 0x400,
    NeedsSight  = 0x800,  ///< no action: nothing may lie in between
};

/// What a carriable is good for.
enum class CarryKind : uint32_t {
    Walk         = 0x1,
    Hide         = 0x2,
    Fly          = 0x4,
    Stick        = 0x8,
    Chili        = 0x10,  ///< a bomb
    Light        = 0x20,
    Stolen       = 0x40,
    Small        = 0x80,
    Shield       = 0x100,
    AnyDirection = 0x200,
};

/// The keywords that breakables, switches and carriables share.
struct ActionDefines {
    FlagSet<ActionKind> Actions;
    FlagSet<CarryKind>  Uses;
    bool                NeedsActivation = false;  ///< "NEEDACTIVATION": begins inactive
    bool                Hidden          = false;  ///< "HIDDEN": unseen while inactive
    bool                NeedsSave       = false;  ///< "NEEDSAVE", "DONTNEEDSAVE"
    float               RadiusFactor    = 1;      ///< "COEFRAYON": of the action sphere
    float               StickReach      = 0;      ///< "BATON"
    float               ChiliValues[2]{};         ///< "CHILI"
    int                 TextId   = 0;             ///< "TT"
    float               TextTime = -1;
};

/// Adds what the text says to the record.
void ParseActionDefines(const UserDefine_K& text, ActionDefines& defines);
/// The text of the node's object, then the node's own. Answers the actions.
FlagSet<ActionKind> ReadActionDefines(const Node_K& node, ActionDefines& defines);

/// What happens when a thing breaks or is picked up: "PLAYFX", "PLAYSOUND", "HIDE", "STARTANIM" and "TT" of its object,
/// "PLAYRTC" of its node. To restore is to show only how it ended, silently.
void DoBreakActions(Node_K& node, bool restore);

/// A named sphere of the LOD object or the mesh that the node shows, in the node's space.
std::optional<Vec4f> FindObjectSphere(const Node_K& node, Name_K name);
/// In the world: the object's sphere "ACTION", with orBody else its "DURL", else the node's bounds.
Vec4f GetActionSphere(const Node_K& node, bool orBody = false);
