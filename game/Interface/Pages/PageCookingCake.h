#pragma once

#include "Interface/Pages/MiniGamePage.h"

/// The track along which the cake's notes come from the right, and the zone in which they are to be hit.
class PageCookingCake : public MiniGamePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Reset() override { HitFlash = VerdictTime = -1; }
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    /// What became of the row that has just passed, or of a press: a word, for a moment.
    void ShowVerdict(int textId);

    // Seconds for which the zone is green, or else red. The game sets them.
    float HitFlash   = -1;
    float ErrorFlash = -1;

private:
    void DrawVerdict() const;

    float PulseTime   = 0;
    int   Verdict     = 0;
    float VerdictTime = -1;  ///< seconds left
};
