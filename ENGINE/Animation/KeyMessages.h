#pragma once

#include <cstdint>

/// What the keys of animations and cut-scenes ask for. The numbers are stored in files, and share their range with
/// the messages between agents. The game adds its own.
enum TrackMessageId : int32_t {
    MsgNone              = -1,
    MsgSetHitting        = 5,    ///< the bone hits what it touches
    MsgClearHitting      = 6,    ///< it hits no more
    MsgActionMark        = 11,   ///< the moment of an action (a bumper lets go)
    MsgLoopStart         = 12,   ///< a repeated part begins
    MsgLoopEnd           = 13,   ///< it ends. Param 1: how often again
    MsgClearBoneTree     = 14,   ///< secondary motion off
    MsgSetBoneTree       = 15,   ///< secondary motion on
    MsgColor             = 16,   ///< param 1 is 0xRRGGBB, the name a material's
    MsgSwitchOn          = 17,   ///< light or lamp on
    MsgSwitchOff         = 18,   ///< light or lamp off
    MsgLeaveWorld        = 19,   ///< the node leaves the world
    MsgEnterWorld        = 20,   ///< the node comes back
    MsgResetEmitter      = 21,   ///< emitter reset
    MsgRestartEmitter    = 22,   ///< emitter from the start
    MsgStopEmitter       = 23,   ///< emitter stops
    MsgStartEmitter      = 24,   ///< emitter goes on
    MsgDialogue          = 25,   ///< cut-scene key: a spoken line
    MsgDialogueComes     = 27,   ///< a line comes soon: load it
    MsgStartEffect       = 30,   ///< particle effect at the bone
    MsgStopEffect        = 31,   ///< it stops emitting; creatures drop it
    MsgPlaceEffect       = 32,   ///< it follows the node anew; creatures drop it
    MsgStartSound        = 33,   ///< From here to MsgShowPicture param 1 is a resource. Param 2: start flags; param 3: volume
    MsgStopSound         = 34,   ///< sound stops
    MsgNodeLeavesWorld   = 35,   ///< the named node leaves
    MsgNodeEntersWorld   = 36,   ///< the named node comes back
    MsgPlayAnim          = 37,   ///< play an animation
    MsgPlayMaterialAnim  = 38,   ///< material animation starts
    MsgStopMaterialAnim  = 39,   ///< it stops
    MsgTouchMaterialAnim = 40,   ///< it restarts with a rewind
    MsgShowPicture       = 41,   ///< cut-scene key: picture over the view
    MsgCamera            = 45,   ///< cut-scene key: the name is the new camera's
    MsgHidePicture       = 46,   ///< cut-scene key: picture goes
    MsgMarker            = 47,   ///< cut-scene key: place to skip to
    MsgOpenBands         = 48,   ///< cut-scene key: param 1, from its third byte down: frames, upper and lower height in percent
    MsgCloseBands        = 49,   ///< cut-scene key: param 1: frames
    MsgBandColor         = 50,   ///< cut-scene key: param 1: 0xRRGGBB
    MsgOccludersOn       = 100,  ///< cut-scene key: occluders on
    MsgOccludersOff      = 101,  ///< cut-scene key: occluders off
    MsgCastShadow        = 102,  ///< cut-scene key: the node casts a shadow
    MsgCastNoShadow      = 103,  ///< cut-scene key: it casts none

    MsgLastWithResource = MsgShowPicture,
};
