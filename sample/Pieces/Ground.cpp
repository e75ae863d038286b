/*
 * Puts ground and barriers into a level: blocks, ramps, lawns, fences, and panes that are felt but
 * not drawn. What is seen and what stops somebody are often separate: the drawn shape is unsolid,
 * and a pane of OfferUnseen's material does the holding. A quad works from one side, given by the
 * order of its corners, so the direction of a way matters wherever only one side is built. Rigid
 * bodies pass through such triangles and get a surface of their own from PutBodyFloor.
 */
#include "Pieces/Ground.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Scenery.h"
#include "Scene/Node_K.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"

Spot PutBlock(Spot in, const Vec3f& min, const Vec3f& max, const std::string& material)
{
    const Vec3f top{ (min.x + max.x) / 2, max.y, (min.z + max.z) / 2 };  // its node, to walk and jump to
    return in.Build(Shape().Use(material).Block(min - top, max - top), top);
}

Spot PutRamp(Spot in, const Vec3f& from, const Vec3f& to, float width, const std::string& material)
{
    constexpr float repeat = 0.5f;

    // `left` is level and half the width long, however steep the way is. The ends must lie apart
    // on the ground: a way straight up has no left.
    const Vec3f way = to - from, flat{ way.x, 0, way.z }, left = K_UpAxis.Cross(flat).Normalize() * (width / 2);
    Shape       ramp;
    ramp.Use(material, repeat).Quad(-left, way - left, way + left, left).Quad(flat - left, flat + left, way + left, way - left);
    ramp.Quad(left, way + left, flat + left, flat + left).Quad(-left, flat - left, way - left, way - left);
    const Spot built = in.Build(ramp, from);
    PutBodyFloor(built, 1, 1, [&](float across, float along) { return left * (2 * across - 1) + way * along; });
    return built;
}

std::string OfferUnseen(Level& level, bool stopsEye)
{
    // Two names, as one level may need both kinds. IsFirst makes each material once, however many
    // panes ask for it.
    const std::string name = stopsEye ? "UNSEEN_TO_ALL" : "UNSEEN";
    if (level.IsFirst(name))
        writer::AddMaterial(
            level.File, name,
            { .CollisionWord = SurfaceFlag::Solid | (stopsEye ? SurfaceFlag::StopsCamera : 0) | ToSurfaceFlags(GroundBehaviour::Smooth),
              .Flags         = static_cast<uint32_t>(MaterialFlag::NotDrawn) });
    return name;
}

namespace {

/// One side stops who comes from the right, if one goes along it, the other who comes from the left.
void BuildUnseen(Spot in, const Vec3f& from, const Vec3f& to, const Vec3f& down, const Vec3f& up, bool bothSides = true)
{
    const Vec3f way  = to - from;
    Shape       pane = Shape().Use(OfferUnseen(in.GetLevel())).Quad(down, way + down, way + up, up);
    // The second quad has the same corners in reverse order, so it faces the other way.
    in.Build(bothSides ? pane.Quad(up, way + up, way + down, down) : pane, from);
}

}  // namespace

Spot PutBounds(Spot in, const std::vector<Vec3f>& outline)
{
    const Spot bounds = in.Mark("BOUNDS", {});
    // The remainder closes the ring: of four corners, the last pane runs from 3 back to 0.
    for (size_t i = 0; i < outline.size(); ++i)
        BuildUnseen(bounds, outline[i], outline[(i + 1) % outline.size()], { 0, -2, 0 }, { 0, 6, 0 });
    return bounds;
}

Spot PutRailing(Spot in, const std::vector<Vec3f>& way, float height)
{
    const Spot railing = in.Mark("RAILING", {});
    for (size_t i = 1; i < way.size(); ++i)
        BuildUnseen(railing, way[i - 1], way[i], {}, { 0, height, 0 });
    return railing;
}

Spot PutFender(Spot in, const std::vector<Vec3f>& way, float height)
{
    const Vec3f up{ 0, height, 0 };
    Shape       fender = Shape().Use(OfferUnseen(in.GetLevel()));
    // The corners go round as in the first quad of BuildUnseen, so only who comes from the right
    // is stopped.
    for (size_t i = 1; i < way.size(); ++i)
        fender.Quad(way[i - 1], way[i], way[i] + up, way[i - 1] + up);
    return in.Build(fender, {});
}

Spot KeepOffWall(Spot in, const Vec3f& from, const Vec3f& to, float height)
{
    const Vec3f way = to - from, out = Vec3f{ way.x, 0, way.z }.Normalize().Cross(K_UpAxis) * ViewsRoom;
    const Spot  foot = in.Mark("WALL_FOOT", {});
    BuildUnseen(foot, from + out, to + out, {}, { 0, height, 0 }, false);
    // The short ends, taken in this order, turn their stopping side away from the stretch between
    // them. Nobody gets in behind the long pane from there, while who is inside can leave through
    // all three.
    for (const auto& [a, b] : { std::pair{ from, from + out }, { to + out, to } })
        BuildUnseen(foot, a, b, {}, { 0, height, 0 }, false);
    // With u going up and v along, this upright patch faces away from the wall and keeps rigid
    // bodies at the same distance.
    PutBodyFloor(foot, 1, 1, [&](float up, float along) { return from + out + way * along + K_UpAxis * (height * up); });
    return foot;
}

namespace {

/// Of a picture, or inside a plank: on something thin joints would be a line of dashes.
constexpr Vec2f InsideStone{ 0.125f, 0.125f };

/// The line that runs so far off walls, corner by corner.
std::vector<Vec3f> StandOff(const std::vector<Vec3f>& walls, float reach)
{
    const auto outOf = [&](size_t wall) { return (walls[wall + 1] - walls[wall]).Normalize().Cross(K_UpAxis); };

    std::vector<Vec3f> line;
    for (size_t corner = 0; corner < walls.size(); ++corner) {
        const Vec3f before = outOf(corner == 0 ? 0 : corner - 1), after = outOf(std::min(corner, walls.size() - 2));
        // The sum of both normals is scaled so that the line stays `reach` off either wall.
        // Straight on, that is 2 * reach / 2; at a right angle, `reach` along each normal. A wall
        // that turns straight back would divide by zero. The two ends have one wall and use it
        // twice, so there must be at least two corners.
        line.push_back(walls[corner] + (before + after) * (reach / (1 + before.DotProduct(after))));
    }
    return line;
}

}  // namespace

Shape MakeSkirtingBoard(Shape finish, const std::vector<Vec3f>& walls)
{
    constexpr float apart = 0.2f, thickness = 0.03f;  // the first for the light on it
    constexpr Vec3f top{ 0, 0.1f, 0 };

    const std::vector<Vec3f> fronts = StandOff(walls, thickness);
    for (size_t wall = 0; wall + 1 < walls.size(); ++wall) {
        // A wall of 1.1 gets ceil(5.5) = 6 parts of about 0.18.
        const float parts = std::ceil(Vec3f::Distance(walls[wall], walls[wall + 1]) / apart);
        for (float part = 0; part < parts; ++part) {
            const auto at = [&](const std::vector<Vec3f>& line, float end) { return Vec3f::Lerp(line[wall], line[wall + 1], end / parts); };
            const Vec3f from = at(fronts, part), to = at(fronts, part + 1);
            finish.Quad(from, to, to + top, from + top);
            finish.Quad(from + top, to + top, at(walls, part + 1) + top, at(walls, part) + top);
        }
    }
    const Vec3f &start = walls.front(), &end = walls.back();
    finish.Quad(start, fronts.front(), fronts.front() + top, start + top).Quad(fronts.back(), end, end + top, fronts.back() + top);
    // This takes in every vertex, also those that `finish` brought along, so pass one that has its
    // material but no faces yet.
    for (writer::MeshVertex& vertex : finish.Mesh.Vertices)
        vertex.Uv = InsideStone;
    return Unsolid(finish);
}

Shape MakeWallFoot(Shape finish, const std::vector<Vec3f>& walls)
{
    constexpr float apart = 0.2f, kerb = 0.014f;  // the first for the light on it
    constexpr Vec3f top{ 0, 0.2f, 0 };

    const std::vector<Vec3f> toes = StandOff(walls, ViewsRoom);
    for (size_t wall = 0; wall + 1 < walls.size(); ++wall) {
        const Vec3f &from = walls[wall], &to = walls[wall + 1], &fromToe = toes[wall], &toToe = toes[wall + 1];
        const float  parts = std::ceil(Vec3f::Distance(from, to) / apart);
        for (float part = 0; part < parts; ++part) {
            const float a = part / parts, b = (part + 1) / parts;
            finish.Quad(Vec3f::Lerp(fromToe, toToe, a), Vec3f::Lerp(fromToe, toToe, b), Vec3f::Lerp(from, to, b) + top,
                        Vec3f::Lerp(from, to, a) + top);
        }
        // Only the kerb is pinned to one point of the picture; the slopes keep theirs.
        const size_t first = finish.Mesh.Vertices.size();
        finish.Beam(fromToe, toToe, kerb);
        for (writer::MeshVertex& vertex : std::span(finish.Mesh.Vertices).subspan(first))
            vertex.Uv = InsideStone;
    }
    const Vec3f &start = walls.front(), &end = walls.back();
    finish.Quad(start, toes.front(), start + top, start + top).Quad(end, end + top, toes.back(), toes.back());
    return Unsolid(finish);
}

std::vector<Vec3f> SetPosts(const std::vector<Vec3f>& way)
{
    constexpr float apart = 0.7f;

    // Each stretch starts at post 1, as the one before has set the shared corner. A stretch of 1.5
    // gets ceil(2.14) = 3 posts, 0.5 apart; one of no length gets none.
    std::vector<Vec3f> posts{ way[0] };
    for (size_t i = 1; i < way.size(); ++i) {
        const float count = std::ceil(Vec3f::Distance(way[i - 1], way[i]) / apart);
        for (float post = 1; post <= count; ++post)
            posts.push_back(Vec3f::Lerp(way[i - 1], way[i], post / count));
    }
    return posts;
}

std::vector<Spot> PutRails(Spot in, const std::vector<Vec3f>& posts, const Rails& rails)
{
    constexpr float thickness = 0.7f;             // of a post's
    constexpr float below = 0.09f, above = 0.1f;  // so that what holds him reaches all around what is seen, which fades with it

    Level& level = in.GetLevel();
    if (level.IsFirst("UNSEEN_AIR"))  // nobody meets it: who leaps over the top rail isn't stopped above it
        writer::AddMaterial(level.File, "UNSEEN_AIR", { .CollisionWord = 0, .Flags = static_cast<uint32_t>(MaterialFlag::NotDrawn) });
    const Spot        railing = in.Mark("RAILING", {});
    std::vector<Spot> spans;
    for (size_t i = 1; i < posts.size(); ++i) {
        const Vec3f from = posts[i - 1], way = posts[i] - from;
        Shape       span;
        span.Use("TIMBER", 0.4f).Tint(rails.Colour, 0.3f);
        for (const float height : rails.Heights)
            span.Beam(K_UpAxis * height, way + K_UpAxis * height, thickness * rails.PostWidth);
        // Each span has both its posts, so neighbours draw the shared one twice: it still stands
        // when one of them fades.
        for (const Vec3f& foot : { Vec3f{}, way })
            span.Beam(foot, foot + K_UpAxis * rails.PostHeight, rails.PostWidth);
        spans.push_back(in.Build(Unsolid(span), from));
        // The solid part ends at the last of Heights, so there must be one, and the last must be
        // the highest. By default it goes from -0.09 to 0.1, and the air above it up to 0.22.
        const Vec3f down = -K_UpAxis * below, top = K_UpAxis * rails.Heights.back(), air = K_UpAxis * (rails.PostHeight + above);
        Shape       pane = Shape().Use(OfferUnseen(level)).Quad(down, way + down, way + top, top).Quad(top, way + top, way + down, down);
        railing.Build(pane.Use("UNSEEN_AIR").Quad(top, way + top, way + air, air), from);
    }
    return spans;
}

void PutHandrail(Spot in, const std::vector<Vec3f>& way)
{
    PutRails(in, SetPosts(way), {});
}

Spot PutLawn(Spot in, float halfSize, const Vec3f& place)
{
    const auto flat = [](float, float) { return 0.0f; };
    Shape      lawn = Shape().Use("GRASS", 1.1f).Ground(halfSize, 8, flat, [](float, float) { return Vec4f{ 1, 1, 1, 0 }; });
    // The core is 0.3 deep and its top is level with the grass, so rigid bodies come to rest where
    // the lawn is seen.
    return in.Build(lawn.Core({ -halfSize, -0.3f, -halfSize }, { halfSize, 0, halfSize }), place);
}

Spot PutBodyFloor(Spot in, int columns, int rows, const Shape::Place2& place)
{
    Level& level = in.GetLevel();
    // The surface names its material through an animation, so both are made, once for the level.
    if (level.IsFirst("BODY_FLOOR")) {
        writer::AddMaterial(level.File, "BODY_FLOOR", { .CollisionWord = 0 });
        writer::AddMaterialAnim(level.File, "BODY_FLOOR_ANIM", { .Material = "BODY_FLOOR" });
    }
    const std::string name = level.MakeName("FLOOR");
    // Grid points become shares of the patch: with 4 columns, column 1 is asked for at 0.25. More
    // columns follow a curved `place` more closely.
    writer::AddSurface(
        level.File, name,
        { .Columns  = columns,
          .Rows     = rows,
          .Place    = [&](float column, float row) { return place(column / static_cast<float>(columns), row / static_cast<float>(rows)); },
          .Material = [](int, int) { return "BODY_FLOOR_ANIM"; } });
    const Spot floor = in.Put(name, {});
    floor->Flags |= FlagSet(NodeFlag::NeverDisplayed).ToWord();
    return floor;
}
