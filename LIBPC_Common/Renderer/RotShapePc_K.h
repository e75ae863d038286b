/*
 * Queues turning shapes for drawing by the renderer of the graphics device.
 */
#pragma once

#include "Scene/Geometry/RotShape_K.h"

class RotShapePc_K final : public RotShape_K {
public:
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;
};
