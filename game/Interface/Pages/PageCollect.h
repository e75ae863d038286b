#pragma once

#include "Interface/InterfacePage.h"

#include <optional>

class Canvas;

/// How many of how many things were found in the level. It is seen when that changes, and when the player asks for it.
class PageCollect : public InterfacePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    /// With a place in the world, the first icon stands there for a moment.
    void SetCount(int count, int total, std::optional<Vec3f> target = {});
    void SetAllIcons(Handle_K icon);
    void SetIcon(Handle_K icon);
    void SetSecondIcon(Handle_K icon);

    Rect2D GetPanel(const Canvas& canvas) const;  ///< the place that it takes

    const PageCollect* Above = nullptr;  ///< the counters that are open stand below each other

protected:
    bool IsOfInterest() const { return InterestTime > 0; }

private:
    enum Item { FirstIcon, SecondIcon, Counter };

    int  GetRow() const { return Above ? Above->GetRow() + Above->IsOpen() : 0; }
    void DrawIconAtTarget(const Canvas& canvas);

    Vec3f Target;
    // Seconds left.
    float TargetTime   = 0;
    float InterestTime = 0;
};
