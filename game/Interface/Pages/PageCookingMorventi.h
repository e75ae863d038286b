#pragma once

#include "Interface/InterfacePage.h"

/// The rush in the kitchen: how many orders were served, and for each waiting one its dish in a ring that runs out.
class PageCookingMorventi : public InterfacePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

private:
    void DrawRings(const Rect2D& box, float timeLeft) const;
};
