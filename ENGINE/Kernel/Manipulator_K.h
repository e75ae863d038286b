#pragma once

#include "Kernel/BaseObject_K.h"

class DrawContext_K;
class Viewport_K;

/// When in the frame a manipulator runs. Groups are updated in increasing order.
enum class UpdateGroup : int {
    Menus          = 0,  ///< pad checker, menus, music, vibration, memory card
    Group1         = 1,
    Console        = 2,  ///< the console interpreter: its commands may delete objects
    Streaming      = 3,  ///< bigfile streaming
    Bones          = 4,
    Animation      = 5,  ///< animation players, the cut-scene player
    Movers         = 6,
    PlayerMoves    = 7,
    CreatureMoves  = 8,
    Collectables   = 9,
    GameManagers   = 10,  ///< physics world, level sound, creatures, particles, generators
    ObjectMovers   = 11,
    Cameras        = 12,
    CameraOccluder = 13,
    CameraStream   = 14,
    Clipping       = 15,
    Particles      = 16,
    DynamicAnim    = 17,
    None           = 18,  ///< until the manipulator chooses one
    Hud            = 19,
    MenuManager    = 20,
    InGamePages    = 22,
    DrawnPages     = 23,
    LoadingScreen  = 24,
    Movie          = 26,
    PermanentDraw  = 27,  ///< character lights, permanent drawing
    Count          = 28,
};

class Manipulator_K;

/// The manipulators of one group that run, or all that don't, in the order in which they came.
struct ManipulatorList {
    Manipulator_K* Head = nullptr;
    Manipulator_K* Tail = nullptr;
};

/// Anything that runs once a frame: movers, players, cameras, menus, streaming.
class Manipulator_K : public BaseObject_K {
public:
    ~Manipulator_K() override;

    void Init() override;  ///< registers it, inactive

    /// Makes the manipulator ready for a new use.
    virtual void Reset() {}
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    virtual void Update(float dt) = 0;

    void Activate();
    void Deactivate();
    bool IsActive() const { return Active; }

    void        SetGroup(UpdateGroup group);
    UpdateGroup GetGroup() const { return Group; }

    void  Tick(float dt);
    float GetRunningTime() const { return RunningTime; }  ///< seconds of all updates so far

protected:
    /// For the drawing forms, which have their group from the start.
    explicit Manipulator_K(UpdateGroup group = UpdateGroup::None) : Group(group) {}

private:
    friend class ManipulatorManager_K;

    Manipulator_K*   Previous    = nullptr;
    Manipulator_K*   Next        = nullptr;
    ManipulatorList* List        = nullptr;  ///< that it is in; changes of a running group reach it late
    UpdateGroup      Group       = UpdateGroup::None;
    bool             Active      = false;
    float            RunningTime = 0;
};

/// A manipulator that also draws in a viewport: HUD, menus, pages. By default in the screen layer.
class ManipulatorDraw_K : public Manipulator_K {
public:
    ManipulatorDraw_K() : Manipulator_K(UpdateGroup::DrawnPages) {}

    void         Update(float dt) override {}
    virtual void Draw(Viewport_K& viewport) {}

    static constexpr int ScreenLayer = 6;

    /// The viewport draws it from now on, among at most 16, in increasing group order.
    void AddToViewport();
    void RemoveFromViewport();
    /// Draws in that viewport too; it isn't taken out of the one before.
    void SetViewport(int index);
    int  GetViewport() const { return ViewportIndex; }

    // Shows and hides it: in a viewport's list, and running. Nothing when it is so already.
    void ActivateDraw(int viewport);
    void ActivateDraw();
    void DeactivateDraw();
    /// The viewport has changed, or what is shown there.
    virtual void Refresh() {}

protected:
    int ViewportIndex = ScreenLayer;
};

/// A manipulator that draws inside the 3-D scene of each viewport.
class ManipulatorSceneDraw_K : public Manipulator_K {
public:
    ManipulatorSceneDraw_K() : Manipulator_K(UpdateGroup::Hud) {}

    void         Update(float dt) override {}
    virtual void DrawScene(DrawContext_K& context) {}
};
