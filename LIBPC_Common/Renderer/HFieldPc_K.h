#pragma once

#include "LIBPC_Common/Renderer/ObjConstant_K.h"
#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "Scene/Geometry/HField_K.h"

struct LayerRegisters {
    Vec4f Values[2];
};
/// Of one grid of a height field. No shader reads it.
using LayerConstant_K = ConstantBlock<LayerRegisters>;

/// A height field with what the renderer would need to draw it. It isn't drawn.
class HFieldPc_K final : public HField_K {
public:
    ~HFieldPc_K() override;

    void Init() override;
    void PostLoad2() override;

    RenderPrimitive             Quad;            ///< vertices still to be filled
    Mat4x4                      Mirror;          ///< turns y around
    DynArray_K<LayerConstant_K> LayerConstants;  ///< one for each grid
};
