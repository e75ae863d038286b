#pragma once

#include "Writer/Object.h"

#include <functional>
#include <string>
#include <vector>

namespace writer {

/// Curved ground or a wall: rows and columns of patches that follow a function. Its front is where the columns run
/// to the right and the rows away from you: up, for ground with x along the columns and z along the rows.
struct Surface {
    /// The edge between two patches that begins at a crossing of the grid and runs along its column or its row.
    struct Line {
        int  Column = 0, Row = 0;
        bool AlongRow = true;  ///< else it crosses the rows
    };

    int                                             Columns = 1, Rows = 1;
    std::function<Vec3f(float column, float row)>   Place;               ///< from 0 to their number, and a hair beyond
    std::function<std::string(int column, int row)> Material;            ///< material animation of a patch
    int                                             TextureRepeats = 1;  ///< on each patch

    std::vector<Line> Walls;          ///< on which an endless fence stands
    std::vector<Line> Ledges;         ///< that can be held by hand
    int               BodyQuads = 2;  ///< along each side of a patch, as bodies meet it: 1 to 4
};

/// The surface, and its shared data under the same name with "_DATA".
Record& AddSurface(BigFile& file, std::string_view name, const Surface& surface);

}  // namespace writer
