// The way that the hero walks through the yard, and where the camera stands that follows him.

#include "Levels/Yard/YardParts.h"
#include "Levels/Yard/YardPlan.h"
#include "Writer/Places.h"
#include "Writer/Zone.h"

#include <cmath>

void AddYardWalk(writer::BigFile& file)
{
    // From the start to the swing, past the crates and the lamp to the steps, along the pond and the wall, and back.
    constexpr Vec2f places[] = {
        { 0, -2 },     { 0.9f, -2.5f },  { 2, -2.6f },    { 2.7f, -2 },     { 2.6f, -1.1f }, { 2, -0.3f },     { 1.7f, 0.5f },
        { 1, 1 },      { 0.2f, 1 },      { -0.5f, 0.5f }, { -0.9f, -0.3f }, { -1.5f, -1 },   { -2.5f, -1.2f }, { -3.6f, -1.4f },
        { -4, -2.4f }, { -3.2f, -3.3f }, { -1.8f, -3 },   { -1, -2.3f },    { 0, -2 },
    };
    std::vector<Vec3f> way;
    for (const Vec2f& place : places)
        way.push_back(OnGround(place.x, place.y));
    writer::AddSpline(file, "YARD_STROLL", way);

    // Rooms side by side, from the left to the right. Between two borders the camera is somewhere between their views.
    constexpr float    borders[] = { -9, -2.5f, 2.5f, 9 };
    constexpr float    depth     = 9;
    writer::CameraZone cameras;
    for (int i = 0; i < 3; ++i) {
        writer::Zone::Room room;
        room.Corners = { { borders[i], 0, -depth }, { borders[i], 0, depth }, { borders[i + 1], 0, depth }, { borders[i + 1], 0, -depth } };
        room.Height  = 10;
        cameras.Map.Rooms.push_back(room);
        cameras.ViewsOfRooms.push_back({ i, i + 1 });
    }
    for (int i = 0; i < 4; ++i) {
        writer::CameraZone::View view;
        view.Room         = std::min(i, 2);
        view.Side         = i < 3 ? 0 : 2;
        const float angle = borders[i] * 0.05f;  // seen from the front: from the left where he is at the right
        view.Yaw          = (i < 3 ? K_Pi / 2 : -K_Pi / 2) + angle;
        view.Fov          = 0.75f;
        view.Height       = 0.1f;
        view.Distance     = 1.2f;
        view.Far          = 200;
        cameras.Views.push_back(view);
    }
    writer::AddCameraZone(file, "YARD_CAMERAS", cameras);
}
