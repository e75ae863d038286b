#pragma once

#include "Writer/Object.h"

#include <vector>

namespace writer {

struct MeshVertex {
    Vec3f Position;
    Vec3f Normal;
    Vec2f Uv;
    Vec2f Uv2{};                ///< of the radiosity map
    Vec4f Color{ 1, 1, 1, 0 };  ///< tints the surface, as far as its w says
};

/// A thing made of triangles, at most 65,535 of them, with as many vertices.
struct Mesh {
    struct Part {
        std::string           Material;
        std::vector<uint32_t> Indices;  ///< three for each triangle: (b - a) x (c - a) points to its front
    };
    struct Sphere {
        Vec4f       Place;      ///< radius in w
        uint32_t    Flags = 7;  ///< surface flags
        std::string Name;
    };
    struct Box {
        Bounds      Room;
        uint32_t    Flags = 7;
        std::string Name;
    };
    struct Cylinder {
        Vec3f       Base, Top;
        float       Radius = 1;
        uint32_t    Flags  = 7;
        std::string Name;
    };

    std::vector<MeshVertex> Vertices;
    std::vector<Part>       Parts;

    // What things collide with.
    bool                  IsSolid = true;  ///< the triangles too; each coordinate must lie between -32 and 32 then
    std::vector<Sphere>   Spheres;
    std::vector<Box>      Boxes;
    std::vector<Cylinder> Cylinders;

    float FarFadeStart   = 0;  ///< distances, 0: none
    float NearFade       = 0;
    float FarCut         = 0;
    bool  TakesRoomLamps = false;  ///< what they light; see Omni
    bool  IsDrawn        = true;   ///< without it the file suits only an engine without a picture

    Bounds GetBounds() const;
};

void AddCollisionBox(Block& block, const Mesh::Box& box);

/// The mesh, and its shared data under the same name with "_DATA".
Record& AddMesh(BigFile& file, std::string_view name, const Mesh& mesh);
/// The shadow that a closed mesh casts: an object of its own, which the thing names as its shadow.
Record& AddShadowMesh(BigFile& file, std::string_view name, const Mesh& caster);

}  // namespace writer
