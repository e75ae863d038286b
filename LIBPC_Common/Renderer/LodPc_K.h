#pragma once

#include "Scene/Geometry/Lod_K.h"

/// Draws the level of detail that was chosen; over a smooth ground or before a mirror also its reflection.
class LodPc_K final : public Lod_K {
public:
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;

private:
    void DrawMirrored(DrawContext_K& context, const LodData_K& datas, Object_K& level, ObjectDatas_K& levelDatas) const;
};
