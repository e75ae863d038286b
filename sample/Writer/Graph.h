#pragma once

#include "Writer/Object.h"

#include <vector>

namespace writer {

/// Where creatures can walk: places, and the ways between them.
struct Graph {
    struct Vertex {
        Vec3f    Place;
        uint32_t Flags = 0;
    };
    struct Edge {
        int      From = 0, To = 0;
        uint32_t Flags  = 0;
        bool     OneWay = false;
    };
    std::vector<Vertex> Vertices{};
    std::vector<Edge>   Edges{};
};
Record& AddGraph(BigFile& file, std::string_view name, const Graph& graph);

}  // namespace writer
