#pragma once

#include "LIBPC_Common/Renderer/ObjConstant_K.h"
#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "Scene/ObjectDatas_K.h"

class FlarePc_K;

/// What draws a flare at one node: its spots, and where its lamp stands in the picture.
class FlareDataPc_K final : public ObjectDatas_K {
public:
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;
    void Build(const FlarePc_K& flare);

    DynArray_K<RenderPrimitive> Primitives;  ///< one for each element of the flare
    FlareConstant_K             Constants;
};
