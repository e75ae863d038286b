#pragma once

#include "Writer/Mesh.h"

#include <array>

namespace writer {

/// What moves a character. Everything stands as it was made: all places are those of the finished figure, and no bone
/// is turned.
struct Skeleton {
    struct Bone {
        std::string Name;
        std::string Parent;  ///< a bone before it; empty: the root, which comes first
        Vec3f       Place;
        std::string Text{};  ///< settings for the game; see UserDefine_K
    };
    /// A sphere or a named place that a bone carries.
    struct Sphere {
        std::string Name;
        std::string Bone;
        Vec4f       Place;      ///< radius in w
        uint32_t    Flags = 7;  ///< surface flags
    };
    struct Box {
        std::string Name;
        std::string Bone;
        Bounds      Room;
        uint32_t    Flags = 7;
    };

    std::vector<Bone>   Bones;
    std::vector<Sphere> Spheres;  ///< the body, for its bounds and for collision
    std::vector<Sphere> Points;
    std::vector<Box>    Boxes;

    int FindBone(std::string_view name) const;  ///< ends the program when there is none
};

/// Follows up to four bones, which are numbered by their place in the skeleton. The shares add up to 1.
struct SkinVertex : MeshVertex {
    std::array<int, 4>   Bones{};
    std::array<float, 4> Shares{ 1, 0, 0, 0 };
};

/// The body of a character.
struct Skin {
    struct Morph {
        std::string        Name;
        std::vector<Vec3f> Offsets;  ///< of all vertices, at full weight
    };
    /// Can be hidden by its name.
    struct Part {
        std::string             Name;
        std::string             Material;
        std::vector<SkinVertex> Vertices;
        std::vector<uint32_t>   Indices;  ///< three for each triangle: (b - a) x (c - a) points to its front
        std::vector<Morph>      Morphs{};
    };
    std::vector<Part> Parts;

    Bounds GetBounds() const;
};

/// The skin, and its skeleton under the same name with "_DATA".
Record& AddSkin(BigFile& file, std::string_view name, const Skin& skin, const Skeleton& skeleton);
/// The shadow that closed parts cast: a skin of its own, moved by the same skeleton.
Record& AddShadowSkin(BigFile& file, std::string_view name, const Skin& caster, const Skeleton& skeleton);

}  // namespace writer
