#pragma once

#include "Camera/CameraFogTracker.h"
#include "Camera/CameraLens.h"
#include "Camera/ChaseCamera.h"
#include "Camera/PlacedShots.h"
#include "Camera/SeeThrough.h"
#include "Scene/Cameras/CameraEngineZone_K.h"

#include <optional>
#include <vector>

class ContactList_K;
class SeadZone_K;

/// The game's camera of one viewport. As a rule it follows its player; cut-scenes, missions and a few of his states
/// order it elsewhere.
///
/// Whatever the mode, it ends with a shot, which the lens hands to the viewport.
class CameraMove_G : public CameraEngineZone_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override;
    void OnDeactivate() override;
    void SetGame(HandleTo<Game_K> game) override;

    /// The camera of a player of that game; null when there is none.
    static CameraMove_G* OfPlayer(const Game_K* game, int player);

    /// An order that is nothing without a command is ignored; a mode without one keeps the last.
    void SendCommand(CameraOrder order, const CameraCommand* command = nullptr);
    void SendCommand(CameraOrder order, const CameraCommand& command) { SendCommand(order, &command); }
    /// Forgets the damping of earlier shots, and the side from which dialogues were seen.
    void ResetPlacedDefaults() { Placed.ResetPlacedDefaults(); }
    /// Goes round whom it follows, to the nearest side from which no small thing stands before him, and the light falls on his
    /// face, who looks back. Answers where the eye will be. What he has made is seen beside him, if it can be.
    Vec3f GoWhereHeIsSeenWhole(const std::optional<Vec3f>& work = {});
    /// The next view of whom it follows begins there, and not behind him. Reset forgets it.
    void BeginFrom(const Vec3f& direction) { FirstView = direction; }

    /// By the camera's stick or the mouse, and a little after.
    bool IsTurnedByHand() const;

    CameraOrder  GetMode() const { return Shot.Mode; }
    const Vec3f& GetEye() const { return Shot.Eye; }
    const Vec3f& GetTarget() const { return Shot.Target; }

protected:
    void PlaceEffects(float dt) override;

private:
    void RequestMode(CameraOrder mode, const CameraCommand* command);
    void TakeCommand(CameraOrder order, const CameraCommand& command);
    void EnterNextMode(World_K& world);
    bool IsFollowing() const { return Shot.Mode == CameraOrder::FollowNode || Shot.Mode == CameraOrder::FollowPlayer; }
    void UpdatePlaced(World_K& world, float dt);
    void UpdateFog(float dt);

    CameraShot                 Shot;
    std::optional<CameraOrder> NextMode;
    bool                       NoPadLook = false;

    CameraLens       Lens{ *this };
    PlacedShots      Placed{ Shot };
    ChaseCamera      Chase{ Shot };
    SeeThrough       See;
    CameraFogTracker Fog;

    // ---- Following: CameraMove_Follow.cpp --------------------------------------------------------------------------

    void  UpdateFollow(World_K& world, float dt);
    void  UpdateTrail(const CameraTargetFrame& frame);
    void  DampEyeAndTarget(const FollowStep& step, const Vec3f& target, const Vec3f& eye);
    Vec3f GiveWay(const FollowStep& step, const Vec3f& target, const Vec3f& eye);
    void  KeepOutOfHim(const FollowStep& step);
    void  Rise(const FollowStep& step);
    void  KeepAboveWater(const FollowStep& step);
    void  KeepInPicture(const FollowStep& step);
    float StepTilt(const FollowStep& step, float wanted) const;
    void  KeepLensOutOfWalls(const FollowStep& step);

    bool                 HadLowPicture = false;  ///< in the last frame
    std::optional<Vec3f> FirstView;              ///< the direction, instead of his own
    std::optional<Vec3f> Trail;                  ///< where the character was, a little way back
    Vec3f                EyeTargetOffset;
    bool                 SnapOffset   = false;  ///< it isn't damped in this frame
    bool                 HurryOffset  = false;  ///< a wall pushes the eye: in this frame it is damped less
    float                OffsetHaste  = 0;      ///< 0 to 1: how long that has been so
    float                Damping      = 10;
    float                DampingTimer = 0;  ///< seconds for which a quicker one was wanted
    float                StandOff     = 0;  ///< units to the right, away from a wall beside him
    float                BesideWall   = 0;  ///< 0 to 1: how near he is to that
    float                Risen        = 0;  ///< units, above the eye's usual height
    float                GivesWay     = 0;  ///< 0 to 1: for how long he has been running towards it
    float                RoomToGive   = 1;  ///< 0 to 1: how far it can
    float                Tilt         = 0;  ///< radians, that it is turned up to keep him in the picture

    // ---- Whom it follows, and the point it looks at: CameraMove_Target.cpp -----------------------------------------

    CameraSubject GetFollowed() const;
    /// False when the classic path must follow him.
    bool BuildTargetFrame(SeadZone_K& zone, CameraTargetFrame& frame, float dt, bool reset);
    void LookOnFromPerch(CameraTargetFrame& frame, bool reset);
    void ShowWhomHeFights(CameraTargetFrame& frame) const;
    void LookDownCourse(CameraTargetFrame& frame) const;
    void LookOnFromLanding(CameraTargetFrame& frame, float dt, bool reset);
    void MeasureCharacter(CameraTargetFrame& frame, float dt, bool reset);
    bool HasLowPicture() const;
    void TuneForState(CameraTargetFrame& frame, bool reset) const;
    void MeasureJump(SeadZone_K& zone, CameraTargetFrame& frame);
    /// 0 to 1: how fast he runs away from the camera, between two speeds.
    float SpeedTowardView(const CameraTargetFrame& frame, bool reset, float low, float high) const;
    Vec3f UpdatePivotLift(const CameraTargetFrame& frame, float dt, bool reset);
    Vec3f UpdatePivot(const CameraTargetFrame& frame, float dt, bool reset);

    static constexpr float LongAgo = 100;

    Vec3f LastFollowedPos;
    float SentAgo  = LongAgo;  ///< seconds since the player last sent him anywhere
    float JumpRefY = 0;        ///< of the ground that he left
    Vec3f PivotLift;
    Vec3f Pivot;
    float PivotHeightAcc = 0;
    float MinPitch       = 0;      ///< radians: the eye goes no lower
    bool  ShowsScent     = false;  ///< he has sniffed, and neither moved since nor asked for the view ahead
    /// It turns to where the perch leads on, shows that, and then the player has turned it himself.
    enum class OnPerch { Turns, ShowsWay, IsHis } PerchView = OnPerch::Turns;

    /// Where a spring has thrown him, until he goes on from there.
    struct ThrownTo {
        Vec3f                Place;
        float                Since = 0;  ///< seconds on his feet, with no key held
        std::optional<Vec3f> Next{};     ///< where his way leads on
    };
    std::optional<ThrownTo> Landing;

    // ---- Where the eye wants to be: CameraMove_Offset.cpp. Each step takes the offset and answers it changed. ------

    Vec3f        SolveEye(const FollowStep& step);
    static Vec3f InitialOffset(const CameraTargetFrame& frame, const Vec3f& direction);
    Vec3f        ApplyStickOrbit(const FollowStep& step, Vec3f offset);
    void         ReadStick(const FollowStep& step);
    void         AddMouseAndSensitivity(const FollowStep& step);
    void         UpdateStickHold(const FollowStep& step);
    Vec3f        ApplyLookDirPull(const FollowStep& step, const Vec3f& offset);
    Vec3f        ApplySwing(const FollowStep& step, const Vec3f& offset);
    static float MeasureWallAhead(const FollowStep& step, const Vec3f& offset);
    float        FollowBend(const FollowStep& step, const Vec3f& offset);
    static Vec3f FindViewAhead(const FollowStep& step, const Vec3f& offset);
    /// While the eye is being sent behind him: the motion that drags it there, in place of his own.
    std::optional<Vec3f> Recentre(const FollowStep& step, const Vec3f& offset, const Quat& tilt);
    Vec3f                LevelOut(const FollowStep& step, const Vec3f& offset);
    Vec3f                KeepDistance(const FollowStep& step, Vec3f offset);
    static Vec3f         KeepMinimumLift(const CameraTargetFrame& frame, Vec3f offset);
    static Vec3f         KeepAbovePlane(const CameraTargetFrame& frame, const Vec3f& offset, const Vec3f& axis);
    static Vec3f         KeepAboveArc(const CameraTargetFrame& frame, const Vec3f& offset);
    Vec3f                ClampPitch(const Vec3f& offset) const;
    Vec3f                LimitOffsetLength(const CameraTargetFrame& frame, const Vec3f& offset);

    Vec3f Offset;
    float YawSpeed   = 0;
    float PitchSpeed = 0;

    /// Seconds for which the stick can't turn the eye that way, since something is there.
    struct {
        float Raise = 0, Lower = 0, YawMinus = 0, YawPlus = 0;
    } Block;

    // What turns the eye by itself waits while the player does, and a second longer.
    float StickHoldTimer  = 0;
    float StickHoldTimer2 = 0;     ///< like StickHoldTimer, but a jump doesn't touch it
    bool  SwingEnable     = true;  ///< also the pull of the look direction
    bool  SideEnable      = true;  ///< a blocked whisker pushes the eye aside; else it draws the eye in
    bool  SideEnable2     = true;  ///< the push of a blocked whisker has strength
    float SwingFactor     = 1;
    float Cornered        = 0;  ///< 0 to 1: how near the wall is that bars the view ahead, damped
    float LookDirWeight   = 1;
    bool  WasShown        = false;  ///< it was pulled to a look direction, and he hasn't gone since
    bool  ShowsWay        = false;  ///< likewise, nor has the player turned it
    bool  WasSent         = false;  ///< likewise, to where he looked
    bool  PitchSwingOn    = true;

    float Bend = 0;  ///< radians that his way turns over the eye's distance, damped

    float RestPitch    = 0;      ///< radians: that of the eye, as the player left it
    bool  SentLevel    = false;  ///< there, also while he stands
    float PerchedTime  = 0;      ///< seconds for which it has looked down on him, over a roof or the like, and couldn't come down
    float RecentreTime = 0;      ///< seconds left
    Vec3f RecentreFwd;
    bool  HoldDistance = false;  ///< an eye that came nearer goes back out
    bool  TooFar       = false;
    bool  Cut          = false;  ///< the eye must be placed anew

    // ---- What is in its way: CameraMove_Probes.cpp -----------------------------------------------------------------

    /// Feels along one side of the line of sight.
    struct Whisker {
        float Clear   = 0;  ///< how far out the eye may be, damped
        bool  Blocked = false;
    };

    Vec3f ResolveOcclusion(const FollowStep& step, Vec3f offset);
    Vec3f ResetOcclusion(const FollowStep& step, const Vec3f& offset);
    /// True when the eye is on its way over an obstacle.
    bool  ProbeSight(const FollowStep& step, Vec3f& offset, float elapsed);
    void  ProbeWhiskers(const FollowStep& step, Vec3f& offset);
    void  ProbeSide(const FollowStep& step, Vec3f& offset, const Vec3f& side, Whisker& whisker, float& yawBlock);
    Vec3f PushAside(const FollowStep& step, const Vec3f& offset);
    Vec3f DuckUnderCeiling(const FollowStep& step, Vec3f offset);
    Vec3f ReplaceEye(const FollowStep& step, const Vec3f& offset);
    Vec3f PushEyeOutOfWalls(const FollowStep& step, const Vec3f& offset);
    /// False when the walls leave it no rest.
    bool SettleEye(const FollowStep& step, ContactList_K& contacts);
    void FeelForWalls(const FollowStep& step, ContactList_K& contacts);

    static bool ProbeSightFromCentre(const FollowStep& step, const Vec3f& offset);
    static bool ProbeLevelSight(const FollowStep& step, const Vec3f& offset, float height);
    static bool ProbeEyeSphere(const FollowStep& step, const Vec3f& offset);
    /// The height above the character at which he could be seen from there; none under a low ceiling.
    static std::optional<float> ProbeCeiling(const FollowStep& step, const Vec3f& offset);

    // Seconds since each probe ran.
    float SideProbeTimer = 0;
    float LowProbeTimer  = 0;
    float WideProbeTimer = 0;

    float   OccludedTime = 0;  ///< seconds for which he wasn't seen
    Whisker SidePlus;
    Whisker SideMinus;
    float   SidePush         = 0;  ///< units a second
    float   SideFactorSmooth = 1;
    bool    KeepsSide        = false;  ///< he has come, and the player hasn't turned the view since

    Vec3f ResolvedEye;  ///< where the walls left it
    Vec3f PushDir;      ///< in which they pushed it
    Vec3f PushNormal;   ///< in which the walls pushed it, damped
    bool  EyePushed = false;

    // ---- On a short arm: CameraMove_Arm.cpp ------------------------------------------------------------------------

    bool IsSteered(const CameraTargetFrame& frame) const;
    bool IsAboveHisEdge(const FollowStep& step) const;
    /// Takes the eye on the arm, or lets it go.
    void  UpdateArm(const FollowStep& step);
    Vec3f StretchArm(const FollowStep& step);
    void  LiftArm(const FollowStep& step);
    /// How far along a way the eye may be. The margin, in sizes, is for a wall right behind it.
    static float MeasureRoom(const FollowStep& step, const Vec3f& root, const Vec3f& way, float marginBehind);
    Vec3f        StepAside(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow);
    Vec3f        StepWithinPicture(const FollowStep& step, const Vec3f& way, float goal);
    float        ChooseSide(float left, float right) const;
    /// How far it must turn to each side until it has room there.
    struct Sides {
        float Left, Right;
    };
    Sides        FindRoom(const FollowStep& step, const Vec3f& root, const Vec3f& way, bool isLow);
    static float FindRoomAside(const FollowStep& step, const Vec3f& root, const Vec3f& way, float side, float wanted);
    /// 0 to 1: how much shorter it is than it wants to be.
    float GetArmBend(const CameraTargetFrame& frame) const;
    float GetPictureEdge() const;
    /// The view looks past him, since the eye is so near.
    Vec3f                GetArmTarget(const FollowStep& step, const Vec3f& pivot, const Vec3f& eye) const;
    std::optional<float> LookPastEdge(const FollowStep& step, const Vec3f& target, const Vec3f& eye) const;
    /// How far aside the whole view goes; also without an arm.
    Vec3f StandOffWalls(const FollowStep& step, const Vec3f& target, const Vec3f& eye);

    bool  OnArm      = false;
    float ArmLength  = 0;
    float ArmAside   = 0;      ///< radians from where the view wants it
    float ArmView    = 0;      ///< likewise, to where it looks
    float ArmSlides  = 0;      ///< 0 to 1: it may come near instead of going far aside
    float ArmShows   = 0;      ///< 0 to 1: it shows him a way, and him nearer to the middle
    float ArmLift    = 0;      ///< 0 to 1: how far it looks over his head for that
    bool  ArmCuts    = false;  ///< to his other side, within this frame
    float HiddenTime = 0;      ///< seconds
};
