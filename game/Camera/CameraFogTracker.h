#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

class Game_K;
class HFog_K;
class Node_K;
class World_K;

/// Keeps a level's fog in front of a camera, and blends its colour and depth to those of the ground below the camera.
///
/// The level's fog is the first one under the root of its world. A fog with ground below it in the tree is a zone.
/// Defines of a fog's node: "DELTAFOG" moves the fog's end by a share of its depth, "LINKTOCAMERA" makes it as deep as
/// the camera sees.
class CameraFogTracker {
public:
    void Reset();
    void ClearValues();
    void AttachToGame(HandleTo<Game_K> game);

    /// The frame of a camera: looks for the zone now and then, and updates.
    void Follow(World_K* world, const Node_K* camera, float dt);
    /// Takes the values of the zone under a position; without one they stay.
    void FindFogAt(World_K& world, const Vec3f& position);
    void Update(const Node_K* camera, float dt);

    /// False when they are the targets already, or the level has no fog.
    bool SetTargets(const Vec3f& color, const Vec3f& scale);

private:
    void ReadFogDefines(const Node_K& node);
    void Blend(float offset, float dt);

    HandleTo<Node_K> FogNode;
    Vec3f            LevelColor;  ///< of the level's fog, before it was changed
    Vec3f            LevelSize;
    bool             LinkToCamera = false;
    float            DeltaFog     = 0;
    float            Delta        = 0;  ///< the offset that follows from it, damped
    Vec3f            Size;              ///< of the zone's fog; x is its depth
    Vec3f            TargetColor;
    Vec3f            TargetScale;
    Vec3f            Color;  ///< the two, damped
    Vec3f            Scale;
    bool             HasTargets  = false;
    bool             FirstUpdate = true;  ///< takes the targets at once

    Vec3f LastPosition;     ///< of the last search
    float SearchTimer = 0;  ///< seconds until the next one
};
