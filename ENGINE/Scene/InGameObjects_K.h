#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"

#include <array>

class Camera_K;
class Node_K;
class Omni_K;

/// A small scene in the interface: things that turn in a panel. It has a camera of its own and draws into a part of a
/// viewport, over everything that is there.
class InGameObjects_K : public ManipulatorDraw_K {
public:
    ~InGameObjects_K() override;

    void Init() override;
    bool MarkUsed() override;
    void Draw(Viewport_K& viewport) override;

    // Nothing changes where the scene is while it's shown.
    void Show();
    void ShowInViewport(int viewport);
    void Hide();

    /// Shares of the viewport.
    void         SetRect(const Vec4f& rect) { Rect = rect; }
    const Vec4f& GetRect() const { return Rect; }

    /// The root of what is shown; it stands at the origin. CollectNodes must follow, and again when the tree changes.
    void             SetScene(HandleTo<Node_K> root);
    void             CollectNodes();
    HandleTo<Node_K> GetScene() const { return Root; }
    /// The node whose light the scene has, and up to three lamps.
    void SetObjects(HandleTo<Node_K> environment, const std::array<HandleTo<Node_K>, 3>& lamps);

    void SetNear(float distance);
    void SetFar(float distance);
    void SetFov(float angle);

    /// The part of the viewport, seen through the scene's camera. False when it lies partly outside.
    bool ComputeViewRect(const Viewport_K& viewport, Viewport_K& view);

protected:
    // Around the drawing, for a renderer that keeps projections of its own.
    virtual void BeginScene(const Viewport_K& view) {}
    virtual void EndScene() {}

private:
    Vec4f                           Rect{ 0.1f, 0.1f, 0.3f, 0.3f };  ///< x, y, width, height
    HandleTo<Node_K>                Root;
    DynArray_K<Handle_K>            Nodes;
    HandleTo<Node_K>                CameraNode;
    HandleTo<Camera_K>              Camera;
    HandleTo<Node_K>                Environment;
    std::array<HandleTo<Node_K>, 3> Lamps;
};
