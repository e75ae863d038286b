#pragma once

#include "Writer/Object.h"

#include <functional>

namespace writer {

/// Ground to stand on, under a whole world: square cells of 8 x 8 quads with heights. It isn't seen.
struct HField {
    int                                      Columns = 1, Rows = 1;
    int                                      OriginColumn = 0, OriginRow = 0;  ///< the cell whose middle is the world's origin
    float                                    CellSize = 8;
    std::function<float(float x, float z)>   Height;  ///< in the world
    std::function<bool(int column, int row)> HasGround = [](int, int) { return true; };
};

Record& AddHField(BigFile& file, std::string_view name, const HField& field);

}  // namespace writer
