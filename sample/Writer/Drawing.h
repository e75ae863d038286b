#pragma once

#include "Writer/Mesh.h"

#include <functional>
#include <span>
#include <string>
#include <vector>

// What the writers of meshes and of skins share.

namespace writer {

/// Vertex layouts; see ShaderKind.
enum : uint16_t { MeshKind = 0, VolumeKind = 1, SkinVolumeKind = 3, Skin4Kind = 4, MorphSkin4Kind = 6 };

/// What the device draws of a mesh: its vertices, and primitives with an index buffer each.
struct Drawing {
    struct Primitive {
        uint32_t              Material = 0;
        std::vector<uint16_t> Indices;
    };
    uint16_t               Kind   = MeshKind;
    uint16_t               Stride = 0;
    Block                  Vertices;
    std::vector<Block>     Targets;  ///< of morphs: an offset for each vertex; buffers 1, 2 ...
    std::vector<Primitive> Primitives;
};

/// Everything of a mesh but its drawing, which must follow; and its shared data under the same name with "_DATA".
Record& AddMeshBody(BigFile& file, std::string_view name, const Mesh& mesh, bool isSolid, std::span<const std::string> morphs = {});
void    AddDrawing(Block& data, const Drawing& drawing);

uint32_t PackBytes(float first, float second, float third, float fourth);
/// What all vertices that are lit begin with: place, tint and normal.
void AddVertexHead(Block& vertices, const MeshVertex& vertex);

/// Makes a shadow volume out of triangles: each gets three vertices of its own, with its normal, and every edge is closed
/// by two triangles without area, which open where the light pulls the two sides apart. Sheets get a back: a volume that
/// isn't closed throws long thin lines.
/// `addVertex` makes a copy of a vertex with that normal and answers its number.
std::vector<uint32_t> CloseForShadow(std::span<const uint32_t> indices, const std::function<Vec3f(uint32_t vertex)>& placeOf,
                                     const std::function<uint32_t(uint32_t vertex, const Vec3f& normal)>& addVertex);

}  // namespace writer
