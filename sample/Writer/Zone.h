#pragma once

#include "Writer/Object.h"

#include <vector>

namespace writer {

/// A flat map of a place, seen from above, made of rooms. Rooms that have a side in common lead into each other.
struct Zone {
    struct Room {
        std::vector<Vec3f> Corners{};          ///< 3 to 16, walked around; their heights are those of the walls
        float              Height    = 3;      ///< of its ceiling
        bool               IsSolid   = false;  ///< a block that hides what lies behind it, until somebody opens it
        uint8_t            OpenSides = 0;      ///< bit i: the side from corner i to the next is no wall, although nothing lies behind it
    };
    std::vector<Room> Rooms{};
    float             SquareSize = 10;  ///< of the grid in which rooms are looked up
};

/// Hides from cameras what stands behind its walls.
void AddOccluder(BigFile& file, std::string_view name, const Zone& zone);

/// Tells a camera that follows somebody where to stand, room by room.
struct CameraZone {
    struct View {
        int      Room     = 0;  ///< the side from which the camera looks; its first corner for views from a point
        int      Side     = 0;
        float    Yaw      = 0;  ///< radians, from the direction of the side
        float    Fov      = 0.9f;
        float    Height   = 2;  ///< above whom it follows
        float    Distance = 5;
        float    Far      = 60;
        uint16_t Flags    = 0;  ///< see CameraZone_K::KeyFlag
    };
    Zone                          Map{};
    std::vector<View>             Views{};
    std::vector<std::vector<int>> ViewsOfRooms{};  ///< up to four for each
};
void AddCameraZone(BigFile& file, std::string_view name, const CameraZone& zone);

}  // namespace writer
