#pragma once

#include "Scene/ObjectDatas_K.h"

/// The data of an object made of points, for one node.
class PointsDatas_K : public ObjectDatas_K {};
