#pragma once

#include "Base/Maths_K.h"
#include "Writer/BigFile.h"

namespace writer {

/// Room that an object takes, in its own space.
struct Bounds {
    Vec3f Min{ 1e10f, 1e10f, 1e10f };
    Vec3f Max{ -1e10f, -1e10f, -1e10f };

    void Add(const Vec3f& point)
    {
        Min = Vec3f::Min(Min, point);
        Max = Vec3f::Max(Max, point);
    }
    bool  IsEmpty() const { return Max.x < Min.x; }
    Vec3f GetCentre() const { return IsEmpty() ? Vec3f() : (Min + Max) * 0.5f; }
    Vec3f GetHalfSize() const { return IsEmpty() ? Vec3f() : (Max - Min) * 0.5f; }
};

/// What every geometry object stores beside its own data.
struct ObjectHead {
    Name_K   Datas = 0;  ///< resource with the shared data of its nodes
    Bounds   Room{};
    float    FarFadeStart = 0;        ///< distance from which it fades out; 0: never
    uint32_t Flags        = 0xFFE30;  ///< see ObjectFlag
    uint16_t Type         = 0;        ///< see GeometryType
};

/// Objects with this flag refuse the lamps that have it, too.
inline constexpr uint32_t RoomLampFlag = 0x200;

/// Appends it to the links of a record.
void AddObjectHead(Record& record, const ObjectHead& head);
/// The three rows and half the size of a box along the axes; more of ColBox_K may follow.
void AddBox(Block& block, const Bounds& room);

/// What all shared data begins with.
void AddObjectDatas(Record& record, uint32_t flags = 0, const Vec4f& color = { 1, 1, 1, 1 });

}  // namespace writer
