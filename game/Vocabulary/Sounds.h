#pragma once

#include "Base/Name_K.h"
#include "Services/SoundManager_K.h"

/// How the sounds of agents are played: they come from their node, and fade with its distance.
inline constexpr FlagSet<StartFlag> SoundInWorld{ StartFlag::Pan, StartFlag::Fade, StartFlag::Bit4, StartFlag::Bit8 };

/// The numbers under which the object of an agent keeps its sounds.
namespace Sound {

enum Id : Name_K {
    Default       = 0,
    DashOnPlain   = 3,
    DoubleJump    = 4,
    Cry           = 6,  ///< of who is hit; the bump of a ball
    Impact        = 7,
    FireRun       = 8,
    WaterCry      = 9,
    Strike        = 10,  ///< a punch or a stick hits
    Jump          = 11,
    Land          = 13,
    HardLanding   = 16,
    DeadlyLanding = 17,
    Death         = 18,
    Splash        = 21,
    Break         = 27,
    Punch         = 28,
    CookPress     = 31,
    CookServe     = 32,
    CookCut       = 33,
    CookSplash    = 34,
    Sniff         = 35,
    Teeter        = 36,
    Seen          = 37,
    PoleJump      = 38,
    Grab          = 39,
    Climb         = 40,
    PickUp        = 41,
    DashOnGrass   = 42,
    DashOnEarth   = 43,
    DashOnMetal   = 44,
    DashOnWood    = 45,
    DashOnWater   = 46,
    DashWhoosh    = 47,
    DashUTurn     = 48,

    // Footsteps: each is the first of three, but for the rope, the beam, and sticky and slippery ground.
    StepOnPlain  = 49,
    StepOnWood   = 52,
    StepOnEarth  = 55,
    StepOnMetal  = 58,
    StepOnWater  = 61,
    StepOnGrass  = 64,
    StepOnKind7  = 67,
    StepOnKind6  = 70,
    StepOnKind8  = 73,
    StepOnRope   = 76,
    StepOnBeam   = 77,
    StepOnSticky = 78,
    StepOnSkid   = 79,
    StepOnWall   = 80,
    StepOnBall   = 83,

    DropOnSoft = 86,
    DropOnHard = 87,
    BallRoll   = 88,
    JumpBonus  = 90,
    Glide      = 91,
    GlideBrake = 92,
    GlideDash  = 93,
    RopeLand   = 94,
    StickSwing = 95,
    Fly        = 96,
    Paddle     = 97,
    Hop        = 98,  ///< onto a rope, beam, jump point or ball
    PoleCatch  = 99,

    // Of mini-games.
    GameLoop  = 100,
    GameThrow = 101,
    GameTurn  = 102,
    GameRight = 108,
    GameWrong = 109,
    GameWon   = 110,

    EnemyDeath = 113,
    Vanish     = 114,
    Respawn    = 115,
    Rolling    = 116,
    BodyImpact = 117,
};

}  // namespace Sound
