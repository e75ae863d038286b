#pragma once

#include "Base/Maths_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <array>

class Camera_K;
class DrawContext_K;
class ManipulatorDraw_K;
class Node_K;
class Renderer_K;
class World_K;

/// A rectangle of the screen that shows a world through a camera, and what draws over it: HUD, menus, pages.
class Viewport_K {
public:
    /// Also sets the centre. Pixels.
    void SetRect(int x, int y, int width, int height);
    /// The projection must be computed again before anything is drawn.
    void ResetProjection();

    void SetWorld(HandleTo<World_K> world) { World = world; }
    /// The node must carry a camera; null: none.
    void      SetCamera(HandleTo<Node_K> node);
    Camera_K* GetCamera() const;
    /// Moves the camera back along its line of sight, until it sees the node of that name, or with such an object.
    void FitOnObject(Name_K name);

    void Draw(DrawContext_K& context);
    /// What drawing needs to know of the view. There must be a camera.
    void FillContext(DrawContext_K& context);

    // ---- Manipulators that draw here, in increasing order of their groups ----------------------

    static constexpr int MaxDrawEntries = 16;
    /// The entry's index. When the list is full, the last in order gives way.
    int  AddDrawEntry(ManipulatorDraw_K& manipulator);
    void RemoveDrawEntry(const ManipulatorDraw_K& manipulator);
    int  GetDrawCount() const { return DrawCount; }

    // ---- Projection ------------------------------------------------------------------------------

    /// From the camera's field of view and the rectangle; the camera learns what it sees.
    void UpdateProjection();

    /// Where a point of the world appears: 0 to 1 across the viewport and downwards. False when it isn't in front
    /// of the camera; the middle is answered then.
    bool ProjectPoint(const Vec3f& point, Vec2f& screen, float& depth) const;

    /// Very wide for its height, as one of two is above the other.
    bool IsLow() const;

    // These end the program in a viewport that has no projection yet.

    float GetTang() const;
    float GetInvDTang() const;
    float GetDFov() const;
    float GetRatio() const;
    float GetHRatio() const;
    float GetVRatio() const;
    float GetHCenter() const;
    float GetVCenter() const;

    int X = 0, Y = 0, Width = 0, Height = 0;

    HandleTo<World_K> World;
    HandleTo<Node_K>  Camera;              ///< its object is a camera
    Renderer_K*       Renderer = nullptr;  ///< the owner

    float Tang     = -1;  ///< tangent of half the field of view
    float InvDTang = -1;
    float DFov     = -1;  ///< distance of the projection plane, in pixels
    float Ratio    = -1;  ///< width / height, 1 for 4:3
    float HRatio   = -1;  ///< tangents of half the view, across and upwards
    float VRatio   = -1;
    float XScale   = -1;  ///< pixels a unit at depth 1
    float YScale   = -1;
    float CenterX  = -1;
    float CenterY  = -1;

private:
    void DrawWorld(DrawContext_K& context, World_K& world);

    std::array<HandleTo<ManipulatorDraw_K>, MaxDrawEntries> DrawList;
    int                                                     DrawCount = 0;
};
