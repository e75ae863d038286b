#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"

class Camera_K;
class Game_K;
class LodMove_K;
class Node_K;
class Viewport_K;
class World_K;

/// Moves the camera of a viewport, once a frame and after everything that it may follow.
class CameraEngine_K : public Manipulator_K {
public:
    void Init() override;
    bool MarkUsed() override;
    void OnActivate() override;

    /// Of its agent; see the agent's messages.
    virtual void OnMessage(int message, float value) {}
    virtual void SetGame(HandleTo<Game_K> game) { Game = game; }

    // Null while the viewport has none.
    Viewport_K* GetViewport() const;
    World_K*    GetViewportWorld() const;
    Node_K*     GetViewportCamera() const;

    int                 ViewportIndex = -1;
    HandleTo<LodMove_K> Follow;
    HandleTo<Game_K>    Game;

protected:
    /// Screen effects of the camera's agent stay in front of it.
    virtual void PlaceEffects(float dt);
};
