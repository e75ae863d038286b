#pragma once

#include "Camera/CameraShot.h"

class SeadZone_K;
class World_K;

/// Shots that cut-scenes, missions and states order: around one or two nodes, or at fixed points.
class PlacedShots {
public:
    explicit PlacedShots(CameraShot& shot) : Shot(shot) {}

    /// Forgets the damping of earlier shots, and the side from which dialogues were seen.
    void ResetPlacedDefaults();
    /// Factors of DampVec3; 0: no damping.
    void SetDamping(float ofEye, float ofTarget);
    void EnterPlacedMode(World_K& world);
    void UpdatePlaced(World_K& world, float dt);

private:
    void  SetupPlacedMode(SeadZone_K& zone);
    void  SetupDialog(SeadZone_K& zone);
    void  SetupTravelling(SeadZone_K& zone);
    void  PlaceTwoShot(SeadZone_K& zone);
    void  UpdateDialog(World_K& world);
    void  Sway();
    void  PlaceForced();
    Vec3f GetLookNodePos() const;
    Vec3f GetEyeNodePos() const;
    Vec3f GetPairCentre() const;

    CameraShot& Shot;

    float EyeDamping    = 1;
    float TargetDamping = 1;
    float ModeTime      = 0;  ///< seconds

    // A dialogue is seen from one side of the line between its speakers, whichever of them speaks.
    Vec3f SideAxis;
    float Side = 1;  ///< 1 or -1
    Vec3f LastSubjectPos;
    Vec3f LastSecondPos;

    Vec3f OrbitOffset;  ///< of the eye from the target, in the middle of its sway
};
