#pragma once

#include "LIBPC_Common/Renderer/ObjConstant_K.h"
#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "Scene/Lights/Flare_K.h"

class VertexBuffer_K;

/// Draws flares. A query counts how much of the lamp is seen; the spots are chained behind it.
///
/// With ObjectFlag::Enabled the first spot only writes the picture's alpha, and the others shine as far as it lets them.
class FlarePc_K final : public Flare_K {
public:
    ~FlarePc_K() override;

    void PostLoad1() override;
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;

    /// Draws one element; the number behind the last one clears the picture's alpha.
    RenderPrimitive MakePrimitive(int element, FlareConstant_K& constants) const;

private:
    void BuildVertices();

    VertexBuffer_K* Vertices = nullptr;  ///< the renderer's
    RenderPrimitive AlphaClearer;
    FlareConstant_K Constants;  ///< of that
};
