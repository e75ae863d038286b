#pragma once

#include "Interface/InterfacePage.h"

/// Tells a rider to turn round. Only the mission knows when: it sets Shown.
class PageWrongWay : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
};
