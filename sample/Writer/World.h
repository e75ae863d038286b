#pragma once

#include "Base/Maths_K.h"
#include "Writer/Object.h"

#include <string>
#include <string_view>
#include <vector>

namespace writer {

/// A place in a world and what stands there. Names are unique in the whole game.
struct Node {
    std::string       Name{};
    std::string       Object{};    ///< geometry object; empty: none
    Vec3f             Position{};  ///< relative to the node above, as are the next two
    Quat              Rotation{};
    float             Scale = 1;
    std::string       UserDefine{};  ///< keys and values for the game
    Vec4f             Color{ 1, 1, 1, 1 };
    uint32_t          Flags = 0x4000000;  ///< see NodeFlag
    std::vector<Node> Sons{};
    std::string       OwnName{};  ///< that the game finds it by, and others may share; empty: its name
};

/// A line on the ground: x and z.
using Outline = std::vector<Vec2f>;

/// What a world knows of a part that is loaded by itself.
struct SubLevel {
    std::string           Name{};  ///< of its bigfile, and of the SubWorld in it
    int                   Id         = 0;
    int                   Kind       = 1;   ///< 1: an area; 2: more data, which may belong to another part
    int                   IncludedBy = -1;  ///< place in the table
    Outline               Area{};
    std::vector<uint32_t> Links{};  ///< ids of parts that are seen from here
    std::vector<uint32_t> List1{}, List2{};
};

/// A world: its tree, and the objects beside it. Links are names.
struct World {
    std::vector<Node>        Nodes{};  ///< below the root
    Bounds                   Room{};   ///< that the grids cover, seen from above
    float                    CellSize = 4;
    std::string              Warp{};  ///< the sky
    std::string              Library{};
    std::vector<std::string> Anims{}, CameraZones{}, Graphs{}, Occluders{}, Extras{};
    std::vector<std::string> Objects{};  ///< beside the nodes
    std::string              HeightField{};
    std::vector<SubLevel>    SubLevels{};
};

Record& AddWorld(BigFile& file, std::string_view name, const World& world);

/// A tree of nodes that belongs to no world: an entry of an object library.
void AddNodes(BigFile& file, const Node& root);

/// Objects to take copies of, by the names of their nodes.
Record& AddLibrary(BigFile& file, std::string_view name, const std::vector<std::string>& nodes);

/// Materials to be found by name ("DB:>HERO.TBITMAP").
Record& AddMaterialLibrary(BigFile& file, std::string_view name, const std::vector<std::string>& materials);

/// A part of a world: trees of nodes, each with the world's node that it hangs below.
struct SubWorld {
    struct Item {
        std::string Parent{};
        Node        Tree{};
    };
    std::vector<Item>        Items{};
    std::vector<std::string> Anims{};
};
Record& AddSubWorld(BigFile& file, std::string_view name, const SubWorld& world);

}  // namespace writer
