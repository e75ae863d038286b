/*
 * Writes a graph as one record: object head, vertices, edges and last the bounds, which are
 * gathered first since the head needs them too. Each vertex also stores the edges that can be
 * taken from it and where they lead, found by going through the whole edge list once for each
 * vertex.
 */
#include "Writer/Graph.h"

namespace writer {

Record& AddGraph(BigFile& file, std::string_view name, const Graph& graph)
{
    constexpr uint32_t ignored = 0;

    Bounds room;
    for (const Graph::Vertex& vertex : graph.Vertices)
        room.Add(vertex.Place);
    Record& record = file.Add("Graph_K", name);
    AddObjectHead(record, { .Room = room, .Type = 17 });

    Block&     data  = record.Data;
    const auto count = static_cast<uint32_t>(graph.Vertices.size());
    data.Add(ignored).Add(uint32_t{ 1 }).Add(uint32_t{ 0 });  // one level
    data.Add(count).Add(ignored).Add(static_cast<uint32_t>(graph.Edges.size())).Add(ignored);
    // Without vertices, the words before and after the list are left out as well.
    if (count > 0) {
        data.Add(ignored);
        for (uint32_t i = 0; i < count; ++i) {
            std::vector<uint32_t> edges, neighbours;
            for (size_t e = 0; e < graph.Edges.size(); ++e) {
                const auto from = static_cast<uint32_t>(graph.Edges[e].From), to = static_cast<uint32_t>(graph.Edges[e].To);
                // With edge 0 from 2 to 5, vertex 2 lists edge 0 and neighbour 5; vertex 5 lists
                // edge 0 and neighbour 2, unless the edge is one-way.
                if (from == i || (to == i && !graph.Edges[e].OneWay)) {
                    edges.push_back(static_cast<uint32_t>(e));
                    neighbours.push_back(from == i ? to : from);
                }
            }
            const Graph::Vertex& vertex = graph.Vertices[i];
            // One count serves both lists, since they grow together; as a byte it can't tell more
            // than 255 edges.
            data.Add(vertex.Flags).Add(static_cast<uint8_t>(edges.size()));
            for (const auto* const list : { &edges, &neighbours })
                for (const uint32_t index : *list)
                    data.Add(index);
            data.Add(static_cast<int16_t>(i)).Add(vertex.Flags).AddRecord<12>(vertex.Place);
        }
        data.Add(ignored);
    }
    data.Add(uint32_t{ 0 }).Add(uint32_t{ 0 }).Add(ignored);  // no grid
    for (const Graph::Edge& edge : graph.Edges)
        data.Add(uint32_t{ 0 }).Add(edge.Flags).Add(static_cast<uint32_t>(edge.From)).Add(static_cast<uint32_t>(edge.To));
    data.Add(ignored).AddRecord<12>(room.Min).AddRecord<12>(room.Max).Add(ignored);
    data.Add(ignored).Add(ignored);
    return record;
}

}  // namespace writer
