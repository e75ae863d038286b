#pragma once

#include "Scene/Geometry/SplineZone_K.h"

#include <array>

/// Tells a camera that follows somebody where to stand. Each cell of the zone names one to four keys; the camera stands
/// between them, the nearer to one the nearer its target is to that key's edge.
class CameraZone_K final : public SplineZone_K {
public:
    enum KeyFlag : uint16_t {
        Radial            = 0x2,  ///< stands away from a point, on the target's side
        Point             = 0x4,  ///< stands at a point
        PointSwitchedOff  = 0x4000,
        RadialSwitchedOff = 0x8000,
    };

    /// As it is stored.
    struct Key {
        float    Yaw           = 0;  ///< radians, from the key's edge
        float    Fov           = 0;
        float    Height        = 0;  ///< above the target
        float    Distance      = 0;  ///< from whom it follows, seen from above
        float    Word4         = 0;
        float    Far           = 0;
        float    Words[5]      = {};
        uint16_t Flags         = 0;
        uint16_t SegmentIndex  = 0;  ///< an edge of the zone
        uint16_t PointIndex    = 0;  ///< a vertex of the zone
        uint16_t Reserved      = 0;
        float    SegmentLength = 0;
        Vec3f    SegmentDir;
    };
    static_assert(sizeof(Key) == 68);

    static constexpr int MaxKeys = 4;
    struct Location {
        int                      Cell     = -1;
        int                      KeyCount = 0;
        std::array<int, MaxKeys> Keys{};
    };
    struct Placement {
        bool  Blended = false;  ///< of several keys; else the camera has one fixed place
        Vec3f Target;
        Vec3f Position;
        float Fov      = 0;
        float Far      = 0;
        float Height   = 0;
        float Distance = 0;
    };

    CameraZone_K() { Type = GeometryType::CameraZone; }

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override;
    int  ResetCells() override;  ///< also switches all keys on again

    /// The keys of the cell under a position. False where there are none.
    bool Locate(const Vec3f& position, Location& location) const;
    /// For somebody at a position, and a point to look at.
    bool ComputeCamera(const Vec3f& position, const Vec3f& target, const Location& location, Placement& placement) const;

    const Key& GetKey(int key) const { return Keys[key]; }
    uint16_t   GetKeyFlags(int key) const { return Keys[key].Flags; }
    void       SetKeyFlags(int key, uint16_t flags) { Keys[key].Flags |= flags; }

private:
    struct CellKeys {
        uint16_t Count = 0;
        uint16_t First = 0;
    };
    bool ComputeFixed(const Key& key, Placement& placement) const;

    DynArray_K<Key>      Keys;
    DynArray_K<CellKeys> KeysOfCells;
    DynArray_K<uint16_t> KeyIndices;
    mutable Vec3f        LastSide{ 1, 0, 0 };  ///< for a place where the keys give no direction
};
