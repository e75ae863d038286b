#pragma once

#include "Scene/Geometry/LodData_K.h"

/// Draws the shadow of a character or a prop.
class LodPcData_K final : public LodData_K {
public:
    void Draw(DrawContext_K& context) override;
};
