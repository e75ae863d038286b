#pragma once

#include "LIBPC_Common/Renderer/ObjConstant_K.h"
#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "Scene/Geometry/RotShapeData_K.h"

#include <vector>

class RotShape_K;

/// Turning shapes ready for the graphics device, and the spots on the ground below them.
class RotShapePcData_K final : public RotShapeData_K {
public:
    void Draw(DrawContext_K& context) override;

    /// One for each shape, made when they are first drawn.
    RenderPrimitive& GetPrimitive(const RotShape_K& shapes, int shape, float scale);

private:
    void Build(const RotShape_K& shapes);

    std::vector<RenderPrimitive>    Primitives;
    std::vector<RotShapeConstant_K> Constants;
};
