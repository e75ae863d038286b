#pragma once

#include "LIBPC_Common/Renderer/MirrorPair.h"
#include "Scene/Geometry/MeshData_K.h"

class MeshPcData_K final : public MeshData_K, public MirrorPair {};
