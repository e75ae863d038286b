#pragma once

#include "Agents/Messages.h"

/// The game's own messages, above those of the engine.
enum GameMessageId : int {
    // Between agents.
    MsgPlayerEnters      = 105,           ///< a player's reply to a volume that he enters; he stands on a timed platform
    MsgPlayerLeaves      = 106,           ///< a player's reply to a volume that he leaves
    MsgTick              = 107,           ///< to itself: next step of a guard, gang or swarm; a timed platform's time is over
    MsgPlatformBack      = 108,           ///< a timed platform's return animation has ended
    MsgVanish            = 109,           ///< to itself: a collectable was collected; a timed platform stops being solid
    MsgRespawn           = 110,           ///< carriable or ball to itself: try to respawn
    MsgResetAgent        = 111,           ///< to a game agent: reset it and its mover
    MsgContinueScript    = 112,           ///< the cut-scene script may go on
    MsgSkipCutScene      = 113,           ///< the player skips
    MsgTextDone          = 114,           ///< the cut-scene's text was read
    MsgStartFrontEnd     = 115,           ///< to the menu logic agent, as MsgShown
    MsgWalkerArrived     = 117,           ///< an actor has arrived; value: which walker
    MsgIntroSound        = 119,           ///< to a creature: play sound 0
    MsgPlayLevel         = 120,           ///< to the level agent; value: level index
    MsgChangeLevel       = 121,           ///< to the level agent: play the pending change
    MsgBackToMenu        = 122,           ///< quit to the front end
    MsgRunFrontEnd       = 125,           ///< menu logic agent to itself: run the start
    MsgRespawnAtSender   = 165,           ///< a player drops his load and respawns at the sender's node; a carriable is disposed of
    MsgDispose           = 166,           ///< a carriable has sunk or must go; a player passes it on to his load
    MsgToCheckpoint      = 167,           ///< a player goes back to his restart place
    MsgRelay1            = 169,           ///< a player passes it to the logic agent
    MsgRelay2            = 170,           ///< a player passes it to the logic agent, too
    MsgRelayOfCarried    = 171,           ///< a player passes it on in the name of what he carries
    MsgReleaseFade       = 174,           ///< to a logic agent: unblock the fade
    MsgExplode           = 191,           ///< to an exploding spawner
    MsgSpawnTick         = 192,           ///< spawner to itself; value: the delay
    MsgStreamReady       = 193,           ///< the world around the checkpoint is there
    MsgCutSceneOver      = 194,           ///< to a cut-scene's end listeners
    MsgAnimEnded         = 199,           ///< a creature's queued animation has ended; value: its id
    MsgCheckFacing       = 204,           ///< event volume to itself: test the player again
    MsgBeginCutScene     = 205,           ///< cut-scene agent to itself, after loading lines
    MsgWaitForAgent      = 206,           ///< event volume to itself: test the awaited agent again
    MsgOrderSignalA      = 210,           ///< to an ally: sets move flag 0x40
    MsgOrderSignalB      = 211,           ///< to an ally: sets move flag 0x80
    MsgPlayerReserved    = 212,           ///< to a player; no effect
    MsgMissionStarts     = 230,           ///< to the agents under a mission's volume; gangs get agitated
    MsgHiddenByCondition = 231,           ///< agent to itself: a level condition hides it
    MsgShownByCondition  = 232,           ///< agent to itself: a level condition shows it; a carriable respawns
    MsgSuspendGuard      = 233,           ///< a guard stops watching
    MsgResumeGuard       = 234,           ///< it watches again
    MsgLanded            = 235,           ///< a creature to itself: step sound of a landing; lets a carriable's respawn act
    MsgDisposeNow        = 236,           ///< disposes of a carriable even while it is carried
    MsgAirlockTick       = MsgAnimEnded,  ///< an airlock volume to itself

    // Keys of animations.
    MsgShakeCamera      = 176,  ///< of a world animation
    MsgFadeFromBlack    = 178,  ///< of a world animation
    MsgFadeToBlack      = 179,  ///< of a world animation
    MsgSetFirstGauge    = 182,  ///< a creature's first gauge
    MsgClearSecondGauge = 183,  ///< its second gauge off
    MsgSetSecondGauge   = 184,  ///< its second gauge
    MsgClearFirstGauge  = 185,  ///< its first gauge off
    MsgBlackAndWhite    = 186,  ///< of a world animation
    MsgFootstep         = 196,  ///< step sound at the bone
    MsgFootprint        = 197,  ///< print under the bone
    MsgAnchorBone       = 208,  ///< this bone keeps its place
    MsgReleaseAnchor    = 209,  ///< no longer
    MsgStrikeBegins     = 213,  ///< strike window opens
    MsgStrikeEnds       = 214,  ///< it closes
    MsgActionTouches    = 215,  ///< the action touches its target (an enemy's throw, a cook's grab)
    MsgDoubleJumpBegins = 216,  ///< double-jump window opens
    MsgDoubleJumpEnds   = 217,  ///< it closes
    MsgGuardVariant0    = 224,  ///< a guard's reaction variant 0
    MsgGuardVariant1    = 225,  ///< variant 1
    MsgGuardVariant2    = 226,  ///< variant 2
    MsgGuardVariant3    = 227,  ///< variant 3
    MsgUnlockMission    = 228,  ///< opens and starts the named mission

    // Instructions of cut-scene scripts.
    MsgRtcDefine           = 126,  ///< DEFINE
    MsgRtcOrientChar       = 127,  ///< ORIENTCHAR
    MsgRtcHide             = 128,  ///< HIDE
    MsgRtcUnhide           = 129,  ///< UNHIDE
    MsgRtcStrip            = 130,  ///< STRIP
    MsgRtcCameraGame       = 131,  ///< CAMERATYPE GAME
    MsgRtcCameraChase      = 132,  ///< CAMERATYPE CHASE
    MsgRtcCameraTravelling = 133,  ///< CAMERATYPE TRAVELLING
    MsgRtcCameraForced     = 134,  ///< CAMERATYPE FORCED
    MsgRtcCameraForceTrav  = 135,  ///< CAMERAFORCETRAV
    MsgRtcCameraFocus      = 136,  ///< CAMERATYPE FOCUS
    MsgRtcCameraDialog     = 137,  ///< CAMERATYPE DIALOG
    MsgRtcCameraCut        = 138,  ///< CAMERATRANS CUT
    MsgRtcCameraSmooth     = 139,  ///< CAMERATRANS SMOOTH
    MsgRtcPlayAnim         = 140,  ///< PLAYANIM
    MsgRtcGoto             = 141,  ///< GOTO
    MsgRtcSkip             = 142,  ///< SKIP
    MsgRtcClearText        = 143,  ///< CLEARTEXT
    MsgRtcStartCountdown   = 144,  ///< STARTCOUNTDOWN
    MsgRtcSetDof           = 145,  ///< SETDOF
    MsgRtcEnd              = 146,  ///< ENDOFRTC
    MsgRtcDisableSkip      = 147,  ///< DISABLESKIP
    MsgRtcFade             = 148,  ///< FADE_B
    MsgRtcWait             = 149,  ///< WAIT_B
    MsgRtcSetText          = 150,  ///< SETTEXT_B
    MsgRtcWaitAnim         = 153,  ///< WAITANIM_B
    MsgRtcPlayDialog       = 154,  ///< PLAYDIALOG_B
    MsgRtcPlaceActor       = 155,  ///< POSPERSO_B
    MsgRtcPlaceVehicle     = 156,  ///< vehicle placement, does nothing
    MsgRtcWaitGoto         = 157,  ///< WAITGOTO_B
    MsgRtcStartKeyFrame    = 158,  ///< STARTKEYFRAME
    MsgRtcStartFx          = 159,  ///< STARTRTCFX
    MsgRtcSmoothAnim       = 160,  ///< CHANGESMOOTHANIM
    MsgRtcPlaySound        = 161,  ///< PLAYSOUND, does nothing
    MsgRtcSl               = 162,  ///< SL, does nothing
    MsgRtcUnhideAll        = 163,  ///< UNHIDEALLCREATURES
    MsgRtcStartMission     = 164,  ///< STARTMISSION
    MsgRtcLightsOff        = 201,  ///< marked lamps off
    MsgRtcLightsOn         = 202,  ///< marked lamps on
    MsgRtcNothing          = 203,  ///< key of a cut-scene's node, does nothing
    MsgRtcReplaceSema      = 218,  ///< REPLACE_SEMA
    MsgRtcSemaSetCam       = 219,  ///< SEMA_SETCAM
    MsgRtcSemaLookAt       = 222,  ///< SEMA_LOOKAT
    MsgRtcSemaEnd          = 223,  ///< SEMA_RTCEND
};
