#pragma once

#include "Interface/InterfacePage.h"

/// The cook's trial: the time that is left, and between two dishes which of them are done.
class PageMorventiMaking : public InterfacePage {
public:
    void SetOwner(InGamePlayer_G& owner) override;
    void Reset() override {}
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    /// A bar shows it, too; figures only when it gets short.
    void SetTimeLeft(float seconds, const Color4f& color, float scale, bool isShort);
};
