#pragma once

#include "Interface/InterfacePage.h"

/// The time that a slide or a game has taken so far, where it is played for its time; beside it, in a championship, who plays, and the one
/// to beat.
class PageGlissade : public InterfacePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Reset() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

private:
    std::string Name, TimeToBeat;  ///< that belong to the time: it stands still while the next turn is prepared
    Color4f     ColorOfName = Colors::White;
};
