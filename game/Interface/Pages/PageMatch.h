#pragma once

#include "Interface/InterfacePage.h"

/// For several players who gather the same things: who has how many, and how many are left.
class PageMatch : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

private:
    void DrawRow(int row, std::string_view label, int number, const Color4f& color) const;
};
