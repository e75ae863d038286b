#pragma once

#include "Interface/Pages/MiniGamePage.h"

class Mission_CookingPlate;

/// What the plate needs next, in a bubble of thought; the two buttons, which flash with a decision; and four plates that
/// fill. The game writes their share into Value.
class PageCookingPlate : public MiniGamePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    // Among the animals the bubble fades while the camera changes sides, and pops up at another place.
    void FadeAway() { IsFading = true; }
    void LayOutForSide(int side);

private:
    struct Layout {
        Rect2D Needed{}, Bubble{}, Puff{}, SmallPuff{};
    };

    void UpdateButtons(const Mission_CookingPlate& game);
    void UpdateGauge(const Mission_CookingPlate& game);
    void UpdateZoom(float dt);
    void UpdateBubble(const Mission_CookingPlate& game, float dt);

    Layout Rest;
    Wobble Swaying;
    bool   IsFading = false;
    int    ZoomWay  = 0;  ///< 1: Scale grows; -1: it has overshot, and settles
};
