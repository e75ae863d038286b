#pragma once

#include "Interface/InterfacePage.h"

class MiniGame;

/// What the pages of the kitchen's games are made of. Their pictures are icons of the game's volume, and keep their
/// shape on a wide screen; labels stand on panels, which don't.
class MiniGamePage : public InterfacePage {
public:
    MiniGamePage() { Stage = CooksStage; }

    void Draw(Viewport_K& viewport) override;

protected:
    static constexpr int   PlainBitmap = 0;  ///< of the HUD's stock, for a picture that the game lacks
    static constexpr float FadeTime    = 0.5f;

    /// Lets boxes sway a little, each side at its own pace.
    struct Wobble {
        void   Advance(float dt) { Time += dt; }
        Rect2D Sway(const Rect2D& box, float reach) const;

        float Time = 0;
    };

    InterfaceItem& AddPicture(int id, const Rect2D& box, int stockBitmap = -1);
    void           AddLabel(int id, const Rect2D& box, int text, float opacity = 1);
    InterfaceItem& Item(int id) { return *FindItem(id); }

    /// Value follows the completion at so much a second; when the game has just begun, at once.
    void FollowCompletion(const MiniGame& game, float completion, float speed, float dt);

    void DrawPicture(const InterfaceItem& item, float depth = BackDepth) const;
    /// Value, in six of the game's icons; and the item that closes the gauge over it.
    void DrawGauge(const MiniGame& game, int firstSegment, const Rect2D& shares, const InterfaceItem& top) const;
    /// What the player presses for one of the four buttons, around a place of the virtual screen.
    void DrawButton(int button, const Vec2f& centre, float scale = 1.4f) const;
};
