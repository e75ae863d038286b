#pragma once

#include "Camera/CameraCommand.h"
#include "Camera/CameraFogTracker.h"
#include "Camera/CameraTargetFrame.h"
#include "Scene/Cameras/CameraEngineZone_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Geometry/Spline_K.h"

#include <optional>
#include <vector>

class ContactList_K;
class SeadZone_K;

/// The game's camera of one viewport. As a rule it follows its player; cut-scenes, missions and a few of his states
/// order it elsewhere.
///
/// Whatever the mode, it ends with an eye and a target, which ApplyToCamera hands to the viewport.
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
    void ResetPlacedDefaults();
    /// Goes round whom it follows, to the nearest side from which no small thing stands before him, and the light falls on his
    /// face, who looks back. Answers where the eye will be. What he has made is seen beside him, if it can be.
    Vec3f GoWhereHeIsSeenWhole(const std::optional<Vec3f>& work = {});
    /// The next view of whom it follows begins there, and not behind him. Reset forgets it.
    void BeginFrom(const Vec3f& direction) { FirstView = direction; }

    /// By the camera's stick or the mouse, and a little after.
    bool IsTurnedByHand() const;

    CameraOrder  GetMode() const { return Mode; }
    const Vec3f& GetEye() const { return Eye; }
    const Vec3f& GetTarget() const { return Target; }

protected:
    void PlaceEffects(float dt) override;

private:
    // ---- Modes, and the way to the screen: CameraMove_G.cpp --------------------------------------------------------

    static constexpr float UsualNear = 0.05f;
    static constexpr float LeastNear = UsualNear + 0.01f;  ///< of the lens
    static constexpr float FirstFar  = 10;

    void RequestMode(CameraOrder mode, const CameraCommand* command);
    void TakeCommand(CameraOrder order, const CameraCommand& command);
    void EnterNextMode(World_K& world);
    bool IsFollowing() const { return Mode == CameraOrder::FollowNode || Mode == CameraOrder::FollowPlayer; }
    bool IsPlaced() const;
    void ReadPadLook();
    void UpdateFog(float dt);
    void RegulateFar(float clearDistance);
    void ApplyToCamera(float fov, float clearDistance, float near);
    void ClearLens() const;  ///< of the speed's blur, and of whom it sees through things
    void UpdateClearDistance(float wanted, float dt, bool snap);

    CameraOrder                Mode = CameraOrder::FollowPlayer;
    std::optional<CameraOrder> NextMode;
    CameraCommand              Command;  ///< of the last mode

    Vec3f Eye;  ///< damped, and without the shake
    Vec3f Target;
    Vec3f WantedEye;  ///< of the placed modes and the classic path
    Vec3f WantedTarget;
    float Fov                 = K_Pi / 2;
    float Far                 = FirstFar;
    float ClearDistanceSmooth = -1;  ///< how far the camera zone lets it see; -1: not known yet

    CameraPadLook PadLook;
    bool          NoPadLook     = false;
    float         ShakeTime     = -1;  ///< seconds left; -1: none
    float         ShakeStrength = 1;

    CameraFogTracker Fog;

    // ---- Following: CameraMove_Follow.cpp --------------------------------------------------------------------------

    /// What all steps of one frame work with.
    struct FollowStep {
        SeadZone_K&              Zone;
        const CameraTargetFrame& Frame;
        Vec3f                    Centre;  ///< that the eye circles: offsets count from here
        float                    Dt;
        bool                     Reset;    ///< damped values take their targets at once
        std::span<Node_K* const> Entered;  ///< small things that the eye may be in: no query finds them
    };

    void                 ResetFollow();
    void                 UpdateFollow(World_K& world, float dt);
    void                 UpdateTrail(const CameraTargetFrame& frame);
    std::vector<Node_K*> EnterSmallThings(SeadZone_K& zone, const CameraTargetFrame& frame);
    void                 DampEyeAndTarget(const FollowStep& step, const Vec3f& target, const Vec3f& eye);
    Vec3f                GiveWay(const FollowStep& step, const Vec3f& target, const Vec3f& eye);
    void                 KeepOutOfHim(const FollowStep& step);
    void                 Rise(const FollowStep& step);
    void                 KeepAboveWater(const FollowStep& step);
    void                 KeepInPicture(const FollowStep& step);
    float                StepTilt(const FollowStep& step, float wanted) const;
    void                 KeepLensOutOfWalls(const FollowStep& step);
    void                 UpdateSpeedEffect(const FollowStep& step);
    void                 ShowSubject(SeadZone_K& zone, const CameraTargetFrame& frame, float dt);
    void                 FadeWhatHides(SeadZone_K& zone, const CameraTargetFrame& frame, float dt);
    /// Then it fades, rather than that the eye goes round it.
    static bool IsSmall(const Node_K& thing, const CameraTargetFrame& frame);

    bool                 FollowReset   = true;
    bool                 HadLowPicture = false;  ///< in the last frame
    std::optional<Vec3f> FirstView;              ///< the direction, instead of his own
    std::optional<Vec3f> Trail;                  ///< where the character was, a little way back
    Vec3f                EyeTargetOffset;
    bool                 SnapOffset   = false;  ///< it isn't damped in this frame
    bool                 HurryOffset  = false;  ///< a wall pushes the eye: in this frame it is damped less
    float                OffsetHaste  = 0;      ///< 0 to 1: how long that has been so
    float                Damping      = 10;
    float                DampingTimer = 0;  ///< seconds for which a quicker one was wanted
    float                FovDeg       = 95;
    float                SpeedEffect  = 0;
    float                StandOff     = 0;      ///< units to the right, away from a wall beside him
    float                BesideWall   = 0;      ///< 0 to 1: how near he is to that
    float                Risen        = 0;      ///< units, above the eye's usual height
    float                GivesWay     = 0;      ///< 0 to 1: for how long he has been running towards it
    float                RoomToGive   = 1;      ///< 0 to 1: how far it can
    bool                 IsInThings   = false;  ///< it may look through bales and the like
    float                Tilt         = 0;      ///< radians, that it is turned up to keep him in the picture

    decltype(Camera_K::WatchedSubject::Faded) Faded;  ///< small things before him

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
    static Vec2f GetMouseTurn(const Creatures_G* agent);  ///< radians in this frame: aside, and up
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
    bool  SettleEye(const FollowStep& step, ContactList_K& contacts);
    void  FeelForWalls(const FollowStep& step, ContactList_K& contacts);
    void  UpdateNearPlane(const FollowStep& step);
    float NearFromClearance(float radius) const;

    static bool ProbeSightFromCentre(const FollowStep& step, const Vec3f& offset);
    static bool ProbeLevelSight(const FollowStep& step, const Vec3f& offset, float height);
    static bool ProbeEyeSphere(const FollowStep& step, const Vec3f& offset);
    /// The height above the character at which he could be seen from there; none under a low ceiling.
    static std::optional<float> ProbeCeiling(const FollowStep& step, const Vec3f& offset);

    // Seconds since each probe ran.
    float SideProbeTimer = 0;
    float LowProbeTimer  = 0;
    float WideProbeTimer = 0;
    float ClearanceTimer = 0;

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
    float Clearance = 0;  ///< free room around the eye
    float Near      = 0;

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

    // ---- The classic path, for chases and for fishing: CameraMove_Classic.cpp --------------------------------------

    enum class CurveProfile { Small, Tall, Fish };
    struct ClassicStep;

    void  UpdateClassic(SeadZone_K& zone, const CameraSubject& subject, float dt);
    void  BuildCurve();
    void  ChooseProfile(const Creatures_G* agent);
    void  ReadClassicState(ClassicStep& step);
    void  TuneClassic(ClassicStep& step);
    void  ResetClassicCamera(const ClassicStep& step);
    void  PlaceChase(const ClassicStep& step, Node_K& splineNode, const Spline_K& spline);
    void  PlaceClassic(ClassicStep& step);
    void  PlaceFishing();
    void  PlaceBehind(ClassicStep& step);
    void  AimClassic(const ClassicStep& step);
    Vec3f TurnClassicView(const ClassicStep& step);
    Vec3f SteerClassicView(ClassicStep& step, const Vec3f& view);
    Vec3f SwingClassicView(const ClassicStep& step, const Vec3f& view) const;
    Vec3f LimitClassicTurn(const ClassicStep& step, const Vec3f& view);
    void  LowerUnderObstacle(const ClassicStep& step, float distance);
    /// True while a slope behind him decides where the eye is.
    bool  FollowSlope(const ClassicStep& step, const Segment& sight);
    void  MoveClassicEye(float dt, float eyeFactor, bool gliding);
    Vec3f GetLookTarget(const ClassicStep& step, bool exact);
    void  KeepOnScreen();
    void  EvenOutJump(float groundHeight, float dt);

    /// The stick walks the eye along it: x is its distance, y its height for each unit of that.
    Spline_K     Curve;
    CurveProfile Profile = CurveProfile::Small;
    Vec3f        CurveRestPoint;
    float        CurveRest = 0;  ///< shares of the curve
    float        CurvePos  = 0;

    Vec3f FollowedPos;
    Vec3f PrevFollowedPos;
    Vec3f FollowedVel;
    Vec3f FollowedFwd;
    Vec3f ClassicEye;                 ///< before slopes and damping
    Vec3f Up             = K_UpAxis;  ///< of the slope behind him
    Vec3f WantedUp       = K_UpAxis;
    float HeightBias     = 0;
    float JumpCorrection = 0;   ///< the target stays that far below him
    float RiseSpeed      = 0;   ///< at which it catches up
    float StateCamTimer  = -1;  ///< seconds for which the view of a wall or a pole is kept
    bool  NoAutoSwing    = false;
    bool  UseLookDir     = false;
    bool  FlatTarget     = false;

    // ---- Placed shots: CameraMove_Placed.cpp -----------------------------------------------------------------------

    void  EnterPlacedMode(World_K& world);
    void  SetupPlacedMode(SeadZone_K& zone);
    void  SetupDialog(SeadZone_K& zone);
    void  SetupTravelling(SeadZone_K& zone);
    void  UpdatePlaced(World_K& world, float dt);
    void  PlaceTwoShot(SeadZone_K& zone);
    void  UpdateDialog(World_K& world);
    void  Sway();
    void  PlaceForced();
    Vec3f GetLookNodePos() const;
    Vec3f GetEyeNodePos() const;
    Vec3f GetPairCentre() const;

    bool  CutOnModeChange = true;
    float EyeDamping      = 1;
    float TargetDamping   = 1;
    float ModeTime        = 0;  ///< seconds
    float ProbeLift       = 0;  ///< how much a search for a free side rises, for each unit of its reach

    // A dialogue is seen from one side of the line between its speakers, whichever of them speaks.
    Vec3f SideAxis;
    float Side = 1;  ///< 1 or -1
    Vec3f LastSubjectPos;
    Vec3f LastSecondPos;

    Vec3f OrbitOffset;  ///< of the eye from the target, in the middle of its sway
};
