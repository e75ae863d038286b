#pragma once

#include "Kernel/Maths_K.h"
#include "Writer/BigFile.h"

#include <array>
#include <string>
#include <vector>

namespace writer {

// Names are those under which things are found. An empty name is none.

/// A box, turned any way.
struct Box {
    static Box Between(const Vec3f& low, const Vec3f& high);

    Vec3f    Centre{};
    Vec3f    HalfExtents{};
    Quat     Rotation{};
    uint32_t Flags = 0;  ///< collision primitives only, as the name
    std::string Name{};
};
struct Sphere {
    Vec3f    Centre{};
    float    Radius = 0;
    uint32_t Flags  = 0;
    std::string Name{};
};
struct Cylinder {
    Vec3f    Base{};
    float    Length = 0;
    Vec3f    Axis{ 0, 1, 0 };
    float    Radius = 0;
    uint32_t Flags  = 0;
    std::string Name{};
};

// As they lie in a mesh and in a LOD object.
void AddSpheres(Block& block, const std::vector<Sphere>& spheres);
void AddBoxes(Block& block, const std::vector<Box>& boxes);
void AddCylinders(Block& block, const std::vector<Cylinder>& cylinders);

/// What all geometry objects share.
struct Geometry {
    uint16_t    Type  = 0;  ///< see GeometryType
    uint32_t    Flags = 0x000FFE30;
    Box         Bounds{};
    float       FarFade = 0;
    std::string Datas{};  ///< the shared data's resource
};
Record& AddGeometry(BigFile& file, std::string_view className, std::string_view name, const Geometry& geometry,
                    std::span<const Name_K> links = {});
Record& AddObjectDatas(BigFile& file, std::string_view className, std::string_view name, uint32_t flags = 0,
                       const Vec4f& color = { 1, 1, 1, 1 });

struct Node {
    static constexpr uint32_t DefaultFlags = 0x4000010;  ///< found by queries; placed and filed by the first update

    std::string Name{};
    std::string Object{};
    Vec3f       Position{};
    Quat        Rotation{};
    float       Scale = 1;
    uint32_t    Flags = DefaultFlags;
    std::string UserDefine{};
    std::array<std::string, 2> Links{};
    Vec4f       Color{ 1, 1, 1, 1 };
    std::vector<Node> Sons{};
};
/// With all its sons.
void AddNode(BigFile& file, const Node& root);

/// A part of a world that is loaded by itself.
struct SubLevel {
    int         Kind = 1;  ///< 1 sub-level, 2 further data of one
    int         IncludedBy = -1;
    int         Id = 0;
    std::string Name{};
    std::vector<Vec2f>    Outline{};  ///< x and z
    std::vector<uint32_t> Links{};
    std::vector<uint32_t> List1{};
    std::vector<uint32_t> List2{};
};

struct World {
    std::string Name{};  ///< as "SetGame" says it
    Node        Root{};
    Vec2f       Low{ -128, -128 };  ///< of the grids, x and z
    Vec2f       High{ 128, 128 };
    int         CellsX = 16, CellsZ = 16;

    std::vector<std::string> Objects{};  ///< beside the nodes
    std::vector<std::string> Anims{};
    std::vector<std::string> CameraZones{};
    std::vector<std::string> Graphs{};
    std::vector<std::string> Occluders{};
    std::vector<std::string> Extras{};
    std::vector<SubLevel>    SubLevels{};
    std::string              Warp{};
    std::string              Library{};
    std::string              HeightField{};
    std::string              PreDraw{};
};
/// With its nodes.
void AddWorld(BigFile& file, const World& world);

struct SubWorld {
    struct Item {
        std::string              Parent{};  ///< a node of the world
        Node                     Root{};
        std::vector<std::string> Links{};
        uint32_t                 Word = 0;
        std::vector<Vec2f>       Outline{};
    };
    std::string              Name{};
    std::vector<Item>        Items{};
    std::vector<std::string> Anims{};
};
void AddSubWorld(BigFile& file, const SubWorld& world);

/// The light comes from where its node's z axis points to.
struct Light {
    std::string Name{};
    Quat        Rotation{};
    Vec3f       Color{ 1, 1, 1 };
    float       Intensity = 1;
    Vec3f       Ambient{ 0.3f, 0.3f, 0.3f };
    Vec3f       Position{};
};
void AddLight(BigFile& file, const Light& light);  ///< and its data, "<name>_DATA"

struct Camera {
    std::string Name{};
    float       FieldOfView = 1;  ///< radians
    float       Roll = 0;
    std::string Target{};
};
void AddCamera(BigFile& file, const Camera& camera);

/// A volume that tells its agent who enters and leaves it.
struct CollisionVolume {
    std::string                 Name{};
    std::vector<Box>            Boxes{};
    std::array<uint32_t, 2>     Words{};
    std::array<std::string, 12> Links{};
    std::array<float, 12>       Parameters{};
    std::vector<std::string>    Anims{};
    std::vector<std::string>    MaterialAnims{};
    std::string                 Id{};
    float                       StartDelay = 0;
};
void AddCollisionVolume(BigFile& file, const CollisionVolume& volume);

/// The sky: a box around the world, with a material animation on each face.
struct Warp {
    std::string                Name{};
    uint32_t                   Flags = 0;  ///< bit k: without face k
    float                      HalfSize = 100;  ///< the sky is drawn up to a distance of 300
    std::array<std::string, 6> Faces{};           ///< below, above, then the sides -x, -z, +z, +x
    Node                       Root{};            ///< things that stand in the sky
    std::vector<std::string>   Anims{};
};
void AddWarp(BigFile& file, const Warp& warp);

// ---- Libraries and texts -------------------------------------------------------------------------

/// A game object library ("DB:>GAMEOBJ>HERO.TGAMEOBJ") of nodes that lie in the file too.
void AddObjectLibrary(BigFile& file, std::string_view path, const std::vector<Node>& nodes);
/// A material library ("DB:>HERO.TBITMAP").
void AddMaterialLibrary(BigFile& file, std::string_view path, const std::vector<std::string>& materials);
void AddText(BigFile& file, std::string_view path, std::string_view text);
void AddUserDefine(BigFile& file, std::string_view name, std::string_view text);

} // namespace writer
