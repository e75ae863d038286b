#pragma once

#include "Animation/KeyMessages.h"

/// What the engine's agents, movers and games tell each other. The game's own begin above 103.
enum AgentMessageId : int {
    // Characters and cut-scenes.
    MsgImpact         = 29,  ///< bones of another character hit; value: the first impact
    MsgCutSceneStarts = 43,  ///< a cut-scene starts; value: viewport
    MsgCutSceneEnds   = 44,  ///< it has ended; to its own agent: end it

    // Paths.
    MsgPathStarted   = 51,  ///< mover begins a path; value: length
    MsgPathStep      = 52,  ///< each step on it; value: way covered
    MsgFirstPartDone = 53,  ///< first segment of the spline passed
    MsgPathEnded     = 54,  ///< the path has ended

    // Volumes.
    MsgEntered  = 55,  ///< volume to the agent that enters
    MsgLeft     = 56,  ///< volume to the agent that leaves
    MsgIsInside = 57,  ///< volume to an agent found inside
    MsgRewind   = 58,  ///< to a volume: rewind its animations

    // Carrying and throwing.
    MsgTaken       = 61,  ///< carried thing to carrier: taken
    MsgLetGo       = 62,  ///< carried thing to carrier: let go
    MsgInReach     = 63,  ///< carrier to thing: on its way to the hand
    MsgHeld        = 64,  ///< carrier to thing: in the hand
    MsgThrow       = 65,  ///< carrier to thing: thrown
    MsgThrowEnded  = 66,  ///< the flight has ended
    MsgHitByTarget = 67,  ///< target to thing and thrower: it was hit
    MsgTargetHit   = 68,  ///< mover to owner and thrower: target hit
    MsgTouch       = 69,  ///< a touch, for the thrown behaviour; nobody sends it

    // Contacts.
    MsgContact       = 70,  ///< the mover touched something
    MsgThrownContact = 72,  ///< to the thrower: his throw touched something
    MsgContactLost   = 73,  ///< nothing touches the mover any more
    MsgStruck        = 74,  ///< to a node that movers pass through; starts a creature's intro animation
    MsgReact         = 75,  ///< to a skin agent: react
    MsgCalm          = 76,  ///< skin agent to itself: reaction over
    MsgTouchedWater  = 77,  ///< the water's agent to whoever touches it

    // Cameras.
    MsgCapture          = 78,  ///< to a camera: start the map of patches
    MsgCaptureFrameRate = 79,  ///< to a camera: start the map of frame rates
    MsgCaptureText      = 80,  ///< to a camera: start the text map
    MsgEndCapture       = 81,  ///< to a camera: end the capture
    MsgCaptureParam     = 82,  ///< capture parameter 0 (step)
    MsgCaptureParam1    = 83,  ///< capture parameter 1
    MsgCaptureParam2    = 84,  ///< capture parameter 2 (frame rate)
    MsgJumpToTarget     = 85,  ///< to a camera: look at the target at once

    // Loading.
    MsgFinished     = 86,  ///< a bigfile load has ended, well or badly
    MsgResumeStream = 88,  ///< to the stream agent: try the load again
    MsgResumed      = 90,  ///< the resumed load is where it failed
    MsgCancelStream = 93,  ///< to the stream agent: cancel

    // Games.
    MsgShown          = 94,  ///< the game comes on screen
    MsgHidden         = 95,  ///< the game leaves the screen
    MsgReset          = 96,  ///< the game was reset
    MsgSubLevelLoaded = 97,  ///< a sub-level is in; value: its index
    MsgSubDataLoaded  = 99,  ///< sub-data are in; value: their id
};
