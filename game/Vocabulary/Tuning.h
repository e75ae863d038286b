#pragma once

/// The tuning values of a creature, counted from the start of its block in the table of parameters.
/// Lengths are in units and times in seconds; the speeds of jumps are factors of the creature's base speed.
enum class Tuning : int {
    JumpHeight        = 1,
    JumpLength        = 2,
    JumpSpeed         = 3,
    DoubleJumpHeight  = 4,
    DoubleJumpLength  = 5,
    DoubleJumpSpeed   = 6,
    BumperJumpHeight  = 16,
    BumperJumpLength  = 17,
    BumperJumpSpeed   = 18,
    HitJumpHeight     = 19,
    HitJumpLength     = 20,
    HitJumpSpeed      = 21,
    ReleaseJumpHeight = 25,  ///< frees a creature that is stuck
    ReleaseJumpLength = 26,
    ReleaseJumpSpeed  = 27,
    DashJumpHeight    = 31,
    DashJumpLength    = 32,
    DashJumpSpeed     = 33,
    PoleJumpHeight    = 34,
    PoleJumpLength    = 35,
    PoleJumpSpeed     = 36,
    WaterJumpHeight   = 37,  ///< back out of deep water
    WaterJumpLength   = 38,
    WaterJumpSpeed    = 39,

    BodyHeight     = 40,
    CarryReach     = 41,
    HurtingDrop    = 42,  ///< a higher one costs energy
    DropPerEnergy  = 43,  ///< height that costs one more point of energy
    ChaserDistance = 44,  ///< beyond it a chaser hurries

    FlyGravity        = 50,
    FlyForwardPush    = 51,
    FlyVerticalDrag   = 52,
    FlyHorizontalDrag = 53,
    FlySidePush       = 54,

    SkidFriction   = 70,
    SkidPush       = 71,
    SkidGravity    = 72,
    SkidAirPush    = 73,
    SkidAnimGain   = 74,  ///< while the stick pushes against the skid
    SkidJumpSpeed  = 75,
    StickySpeed    = 80,
    StickyAnimRate = 81,

    StartDamping    = 100,  ///< of the wanted move while it is short; above 1
    Acceleration    = 101,  ///< change of its length in a second
    SteeringRate    = 102,  ///< radians a second
    Gravity         = 103,
    FallingSpeed    = 104,  ///< downwards; what is slower isn't a fall yet
    LateJumpTime    = 105,  ///< after an edge, in which a jump still starts
    MoveSpeed       = 107,
    RunAnimSpeed    = 108,  ///< at which the run plays as it was made
    DashFactor      = 109,
    ChaseDashFactor = 110,
    FloorTolerance  = 111,  ///< height that counts as on the floor
    CarryDrop       = 112,  ///< a higher one loses what is carried
    BurnTime        = 113,

    WadingDepth = 121,  ///< deeper water lifts
    Buoyancy    = 123,
    WaterDrag   = 124,  ///< also the height from which a player looks for water

    AttractionGain    = 130,  ///< towards a bumper or something to carry, in a jump
    AttractionRadius  = 131,  ///< in body heights
    AttractionMinimum = 132,  ///< in body heights

    GlideGravity        = 150,
    GlideDrag           = 151,
    GlideDashDrag       = 152,
    GlideBrakeDrag      = 153,
    GlideBrakeThreshold = 154,
    GlideSteering       = 155,
    GlideDashPush       = 156,
    GlideSteeringGain   = 157,
    GlideAirGravity     = 158,
    GlideJumpImpulse    = 159,
    GlideAirSteering    = 160,
    GlideLookAhead      = 161,
    GlideBoostTime      = 162,

    BeamSpeed       = 180,
    RopeSwayGrowth  = 181,
    RopeCorrection  = 182,
    RopeFallAngle   = 183,
    RopeSpeed       = 184,
    RopeWobbleAngle = 185,

    BallGravity          = 191,
    BallSpeedDrag        = 192,  ///< added to the next for each unit of speed
    BallDrag             = 193,
    BallAcceleration     = 194,
    BallSideAcceleration = 195,
    BallWallBounce       = 196,  ///< share of the speed that is kept
    BallFloorBounce      = 197,
    BallSlideTime        = 199,
    BallSlideFactor      = 200,  ///< of the acceleration
    BallBrakeTime        = 201,
    BallBrakeFactor      = 202,  ///< of the drag
    BallBoostTime        = 203,
    BallBoostFactor      = 204,  ///< of the acceleration
    BallStunTime         = 205,  ///< after two riders have met

    PoleGripDrop      = 210,
    LedgeGripDistance = 212,  ///< off the edge
    LedgeGripStep     = 213,  ///< from the grip onto the edge
    LedgeReach        = 214,  ///< beyond the body

    SightNear         = 220,
    SightNearTime     = 221,  ///< to fill the gauge at that distance
    SightFar          = 222,
    SightFarTime      = 223,
    SightDecayTime    = 224,
    SightHoldTime     = 225,
    HumanImmunityTime = 226,
    EscapeSwings      = 227,
    CatchTime         = 228,

    // The two shots of a catch: from the hand that comes, then of the hand.
    CatchHandMoveTime      = 240,
    CatchHandHoldTime      = 241,
    CatchHandStartDistance = 242,
    CatchHandEndDistance   = 243,
    CatchHandStartFov      = 244,
    CatchHandEndFov        = 245,
    CatchHeroMoveTime      = 246,
    CatchHeroHoldTime      = 247,
    CatchHeroStartDistance = 248,
    CatchHeroEndDistance   = 249,
    CatchHeroStartFov      = 250,
    CatchHeroEndFov        = 251,
};
