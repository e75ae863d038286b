#pragma once

#include "Movers/LodMove_K.h"

/// Lets the ghost come out of the camera and circle the first player, also while the game is paused.
/// It is the paler and smaller, the more it would cover him.
class DorvauxMove : public LodMove_K {
public:
    void Init() override;
    void Update(float dt) override;

    void Show(bool visible);
    /// Then it fades away.
    void ShowFor(float seconds);

    bool IsVisible() const { return Visible; }
    bool IsTimed() const { return Timed; }  ///< it stays for as long as it speaks

private:
    void  Circle(Node_K& node, const Node_K& player, float dt);
    float FadeOut(float dt);  ///< answers the most opacity that is left
    void  Withdraw(Node_K& node);

    float Time = 0;  ///< seconds for which it has been seen
    Vec3f SmoothedPosition;
    bool  Visible      = false;
    bool  SnapToCamera = false;

    bool  Timed    = false;
    float TimeLeft = 0;
    bool  Fading   = false;
    float FadeTime = 0;
};
