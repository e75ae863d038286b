#pragma once

#include "Scene/Geometry/PointsDatas_K.h"

/// A surface's data for one node.
class SurfaceDatas_K final : public PointsDatas_K {
public:
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;
};
