#pragma once

#include "Base/Maths_K.h"
#include "Writer/BigFile.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace writer {

/// What an animation tells at a time. See TrackMessageId for the numbers that the engine knows.
struct Message {
    Message(float time, int id, uint32_t param1 = 0, uint32_t param2 = 0, float param3 = 0, std::string name = {});
    /// One that is about a resource.
    Message(float time, int id, std::string_view resource, uint32_t param2 = 0, float param3 = 0);

    float       Time   = 0;
    int         Id     = 0;
    uint32_t    Param1 = 0;
    uint32_t    Param2 = 0;
    float       Param3 = 0;
    std::string Name{};
};
/// A track of messages: a key for each time.
void AddMessages(Block& block, std::vector<Message> messages);

/// A value that changes over time. Between keys the curve is smooth: it runs through each of them in the direction
/// of its neighbours.
template <class T>
struct Key {
    float Time = 0;
    T     Value{};
};
template <class T>
using Curve = std::vector<Key<T>>;

// Key tracks as they lie in files. Fixed: numbers from -8 to 8 in 16 bits.
void AddFixedTrack(Block& block, const Curve<float>& curve, uint16_t flags = 2);
void AddFixedTrack(Block& block, const Curve<Vec3f>& curve, uint16_t flags = 2);
void AddFloatTrack(Block& block, const Curve<Vec3f>& curve, uint16_t flags = 2);  ///< with tangents
void AddLinearTrack(Block& block, const Curve<Vec3f>& curve, uint16_t flags = 2);
void AddRotations(Block& block, const Curve<Quat>& curve);

/// A movement of a skeleton. Bones, parts, materials and morph targets are found by name.
struct Animation {
    struct Bone {
        std::string          Name{};
        Curve<Vec3f>         Position{};
        Curve<Quat>          Rotation{};
        Curve<Vec3f>         Scale{};
        std::vector<Message> Messages{};
        uint16_t             Flags = 7;  ///< what it takes from the bind pose where it has no keys: position 1, rotation 2, scale 4
    };
    struct Material {
        std::string  Name{};
        Curve<Vec3f> Color{}, SecondColor{};
        Curve<float> Rotation{}, OffsetU{}, OffsetV{};
    };
    struct Value {
        std::string  Name{};
        Curve<float> Keys{};
    };

    float                 Duration = 1;  ///< seconds
    float                 TimeUnit = 1;  ///< blends into it count in it
    bool                  Loops    = true;
    bool                  Blends   = true;
    std::vector<Bone>     Bones{};
    std::vector<Material> Materials{};
    std::vector<Value>    Parts{};   ///< 0 hides the part
    std::vector<Value>    Morphs{};  ///< weights
};
Record& AddAnimation(BigFile& file, std::string_view name, const Animation& animation);

}  // namespace writer
