#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"
#include "Movement/CreatureInput.h"
#include "Movement/HeadLook.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/MoveFlags.h"

class Agent_K;
class DialogGroup_G;
class Node_K;

/// Why a player lost; chooses the cut-scene of his death.
enum class Death { Drowned, Human, Dog, Fall, TooLong, Hurt };

/// What all states of a creature's mover share, and others read or tell it. A reset brings back these values.
struct CreatureMotion {
    // ---- What it wants ---------------------------------------------------------------------------------------------

    CreatureInput Input;                 ///< of the last update
    bool          NoWantedMove = false;  ///< neither orders nor pad count: an enemy that is dying
    bool          IsDead       = false;  ///< an enemy that has died, and was handed back
    Vec3f         RawStick;              ///< this frame's wanted move, in the world
    Vec3f         MoveVector;            ///< the wanted move, smoothed; length 0 to 1
    Vec3f         FaceDir;               ///< the wanted move, smoothed, and turning slowly in a dash
    Vec3f         SpinVector;            ///< it turns to face along this; the length is the speed that it wants
    float         HeadingTime = 0;       ///< seconds since that was taken
    Vec3f         FaceTarget;            ///< a point that it turns to instead
    bool          FaceTargetSet = false;

    static constexpr float UsualTurnSpeed = 12;
    float                  TurnSpeed      = UsualTurnSpeed;  ///< radians a second

    // ---- How it moves ----------------------------------------------------------------------------------------------

    Vec3f Position{ 10000, 10000, 10000 };  ///< at the start of the update; far away until the first one
    Vec3f Velocity;                         ///< that it asks for: see SetVelocity
    Vec3f ScaledVelocity;                   ///< velocity that it asks for, as a share of its speed
    Vec3f Heading;                          ///< velocity that it really had in the last step
    Vec3f Heading2;                         ///< velocity that it really had in the step before the last
    Vec3f SmoothedVelocity;
    float SmoothedSpeed  = 0;
    float HeightOverride = 0;      ///< not 0: the next step ends at this height
    bool  Descending     = false;  ///< a jump has begun to come down
    float JumpApexY      = 0;      ///< highest point since it left the ground

    // ---- What it touches -------------------------------------------------------------------------------------------

    uint32_t         GroundInfo       = 0;  ///< surface flags of the ground that it touched last
    uint32_t         GroundKind       = 0;  ///< kind of primitive of that ground
    Vec3f            GroundNormal     = K_UpAxis;
    float            GroundHeight     = 0;  ///< from the feet down to the ground
    float            GroundHeightKept = 0;  ///< from the feet down to the ground; 0 over water
    HandleTo<Node_K> Contact;               ///< what the last step stood on; forgotten at the end of an update
    Vec3f            ContactNormal;
    bool             WallHit = false;  ///< in the last step
    Vec3f            WallNormal;
    float            Immersion      = 0;  ///< depth below the surface of water
    float            WaterHeight    = 0;
    float            FootprintTime  = -1;     ///< seconds since it left ground that marks the feet; -1: never was there
    bool             CaughtFlag     = false;  ///< a hand or a raft holds it in this frame: no ground is looked for
    bool             GravityRestore = false;  ///< down is on its way back to straight down

    // ---- Which way is up for its body ------------------------------------------------------------------------------

    Vec3f    AlignAxis     = K_UpAxis;
    bool     AlignOnGround = false;  ///< the body tilts to that axis while it is on the ground
    bool     AlignAlways   = false;
    HeadLook Look;

    // ---- What happened to it ---------------------------------------------------------------------------------------

    FlagSet<MoveFlag> MoveFlags;
    Vec3f             HitVector;             ///< whoever hits sets both of these, and a flag
    int               HitDamage        = 1;  ///< points of energy
    Death             DeathCause       = Death::Drowned;
    bool              TeleportFallFlag = false;  ///< the picture was faded out for it: waiting fades it in again
    float             BurnTime         = 0;      ///< seconds left
    float             SurprisedTime    = 0;      ///< seconds in states with StateFlag::Surprised
    // These run down, and on below 0.
    float EngageTime    = 0;
    float AttackHitTime = 0;
    float NoticeDelay   = 0;

    // ---- Of the running state. What only one family knows stands with it, in CreatureStates_G -----------------------

    float AnimEnd = 0;   ///< as a rule, the time in the state at which its animation ends
    Vec3f SkidVelocity;  ///< see SkidToHalt

    // ---- Animation -------------------------------------------------------------------------------------------------

    Anim::Id AnimId           = Anim::Default;  ///< that the mover started last
    Anim::Id LandAnim         = Anim::Default;  ///< begins with the next touch of ground; Default: none
    float    AnimSpeed        = 1;
    float    NextAnimSpeed    = 1;  ///< of the next PlayAnim only
    Anim::Id StaticWaitAnim   = Anim::StaticWait;
    Anim::Id StaticActionAnim = Anim::Default;

    // ---- Talk, and the blink of a player who can't be hurt ---------------------------------------------------------

    float                   DialogCooldown = 0;  ///< seconds until the next line may start
    float                   DialogDelay    = 0;  ///< seconds until the pending line starts
    HandleTo<DialogGroup_G> PendingDialog;
    HandleTo<DialogGroup_G> ShownDialog;
    bool                    Blinking = false;

    // ---- Told by managers and volumes ------------------------------------------------------------------------------

    int  CameraRank             = 1;      ///< 1: nearest
    int  TimeRank               = 0;      ///< 1: changed its state last
    bool InPlatformCameraVolume = false;  ///< for the camera
    bool InBehindCameraVolume   = false;
    bool LightSearch            = true;  ///< look for its light volume again
    bool LightSnap              = true;  ///< take the light of the next volume at once
};
