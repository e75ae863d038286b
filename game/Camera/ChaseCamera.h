#pragma once

#include "Camera/CameraShot.h"
#include "Camera/CameraTargetFrame.h"
#include "Scene/Geometry/Spline_K.h"

class SeadZone_K;
class Viewport_K;
class World_K;

/// The plainer way of following, for chases and for fishing. The eye stands on a curve of distances and heights that the stick
/// walks along; it feels for little, and trusts the level to leave it room.
class ChaseCamera {
public:
    explicit ChaseCamera(CameraShot& shot) : Shot(shot) {}

    void Reset();
    void UpdateClassic(SeadZone_K& zone, const Viewport_K& viewport, const CameraSubject& subject, float dt);

    /// While he runs back: of both ways the one that it shows by now.
    std::optional<Vec3f> GetComingView() const;
    /// For each unit of its distance.
    float GetRestHeight() const { return CurveRestPoint.y; }

private:
    enum class CurveProfile { Small, Tall, Fish };
    struct ClassicStep;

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
    bool  RunsBack(const Creatures_G* agent);
    Vec3f SteerClassicView(ClassicStep& step, const Vec3f& view);
    Vec3f SwingClassicView(const ClassicStep& step, const Vec3f& view) const;
    Vec3f LimitClassicTurn(const ClassicStep& step, const Vec3f& view);
    void  LowerUnderObstacle(const ClassicStep& step, float distance);
    /// True while a slope behind him decides where the eye is.
    bool  FollowSlope(const ClassicStep& step, const Segment& sight);
    void  MoveClassicEye(float dt, float eyeFactor, bool gliding);
    Vec3f GetLookTarget(const ClassicStep& step, bool exact);
    void  KeepOnScreen(const Viewport_K& viewport);
    void  EvenOutJump(float groundHeight, float dt);

    std::optional<Vec3f> FindPointShown(const World_K& world) const;

    CameraShot& Shot;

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

    Vec3f                WayOn;    ///< to where the level shows him the way, or the eye looked before he turned
    std::optional<Vec3f> WayBack;  ///< where he runs, if that is back
};
