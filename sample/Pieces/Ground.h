#pragma once

#include "Craft/Level.h"
#include "Vocabulary/Grounds.h"
#include "Writer/Material.h"

// Plain things to stand on and to run into.

/// The surface flags of solid ground.
constexpr uint32_t SurfaceOf(FloorKind kind, GroundBehaviour behaviour = GroundBehaviour::Plain)
{
    return Material_K::DefaultCollisionWord | ToSurfaceFlags(kind) | ToSurfaceFlags(behaviour);
}

/// Between two corners.
Spot PutBlock(Spot in, const Vec3f& min, const Vec3f& max, const std::string& material = "STONE");
/// Rises from the middle of one edge to that of the other.
Spot PutRamp(Spot in, const Vec3f& from, const Vec3f& to, float width, const std::string& material = "PLANKS");
/// Unseen walls around a place, from far below each corner to far above it. They stop everybody but the camera.
Spot PutBounds(Spot in, const std::vector<Vec3f>& outline);
/// A material that is only felt; by the eye, too, if it is to stop that.
std::string OfferUnseen(Level& level, bool stopsEye = false);
/// What stands on the way from point to point can't be passed, though it has gaps: nobody slips through below or between.
Spot PutRailing(Spot in, const std::vector<Vec3f>& way, float height);
/// Unseen: whoever runs against it slides along, and comes past what would hold him. It lies to the left of who goes along the way; who
/// comes from there passes.
Spot PutFender(Spot in, const std::vector<Vec3f>& way, float height);
/// Nobody comes nearer to a wall than that, which lies to the left of who goes along it: the view has room behind him then. Who
/// fell in there walks out. Put something there that shows why.
Spot            KeepOffWall(Spot in, const Vec3f& from, const Vec3f& to, float height);
constexpr float ViewsRoom = 0.17f;
/// Along walls, which lie to the left of who goes along them: for rooms.
Shape MakeSkirtingBoard(Shape finish, const std::vector<Vec3f>& walls);
/// Slopes from walls, which lie to the left of who goes along them, to where he is kept off.
Shape MakeWallFoot(Shape finish, const std::vector<Vec3f>& walls);
/// Where the posts of a fence stand along a way. What reaches from one to the next vanishes before the eye cuts it open.
std::vector<Vec3f> SetPosts(const std::vector<Vec3f>& way);
/// Wooden ones on posts, which hold who runs against them. Each span fades as a whole when it stands before him, and the eye passes
/// through. Answers what is seen of each.
struct Rails {
    std::vector<float> Heights    = { 0.1f };
    float              PostHeight = 0.12f, PostWidth = 0.012f;
    Vec3f              Colour = { 0.45f, 0.36f, 0.26f };
};
std::vector<Spot> PutRails(Spot in, const std::vector<Vec3f>& posts, const Rails& rails);
/// A low one, that can be jumped.
void PutHandrail(Spot in, const std::vector<Vec3f>& way);
/// Flat grass around a place.
Spot PutLawn(Spot in, float halfSize = 8, const Vec3f& place = {});

/// For rigid bodies, which pass through the triangles of a mesh, where a `Shape::Core` won't do.
/// Unseen, and nobody else meets it. So many patches follow `place`; they face up when u runs along x and v along z.
Spot PutBodyFloor(Spot in, int columns, int rows, const Shape::Place2& place);
