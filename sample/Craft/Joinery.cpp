/*
 * Collects a room in three stores and writes it out once the light can be worked out. Seen holds
 * the finely divided shapes that get painted, Hulls the plain solid ones by floor, and Obstacles
 * the boxes that shade is measured against. Building calls fill them in any order; Finish or Take
 * comes last, because a light that asks GetOpenness or IsBlocked sees just the obstacles added by
 * then.
 */
#include "Craft/Joinery.h"

#include "Collision/SurfaceFlag.h"
#include "Pieces/Ground.h"

namespace {

// Rounds the number of cells up, so none is larger than asked: a width of 1 at cell 0.3 gives 4
// cells of 0.25. The picture repeats by true size, 1.5 times over 3 units when Repeat is 2.
void AddPanel(Shape& shape, const Stuff& stuff, const Vec3f& corner, const Vec3f& across, const Vec3f& down, float cell)
{
    const float width = across.GetNorm(), height = down.GetNorm();
    shape.Sheet(static_cast<int>(std::ceil(width / cell)), static_cast<int>(std::ceil(height / cell)),
                { width / stuff.Repeat, height / stuff.Repeat }, [&](float u, float v) { return corner + across * u + down * v; });
}

Vec3f Nearest(const writer::Bounds& room, const Vec3f& to)
{
    const auto& [min, max] = room;
    return { std::clamp(to.x, min.x, max.x), std::clamp(to.y, min.y, max.y), std::clamp(to.z, min.z, max.z) };
}

// Pulls each vertex to one radius from the block shrunk by that radius. On a flat side the nearest
// core point lies straight below, so the vertex stays; at a corner it is radius * 1.73 away and
// moves in. The block must be at least two radii thick each way, as clamp needs its low end no
// higher than its high one.
void RoundOff(std::span<writer::MeshVertex> vertices, const writer::Bounds& block, float radius)
{
    const auto& [min, max] = block;
    const Vec3f inset{ radius, radius, radius };
    for (writer::MeshVertex& vertex : vertices) {
        const Vec3f core = Nearest({ min + inset, max - inset }, vertex.Position);
        vertex.Normal    = (vertex.Position - core).Normalize();
        vertex.Position  = core + vertex.Normal * radius;
    }
}

// Narrows the share of the way that lies between each pair of sides. From x 0 to 10, a room from 4
// to 6 leaves 0.4 to 0.6; if another axis leaves 0.7 to 0.9, enters ends above leaves and the way
// misses. Starting at 0 and 1 ignores rooms behind either end.
bool Crosses(const writer::Bounds& room, const Vec3f& from, const Vec3f& way)
{
    const auto& [min, max] = room;
    float enters = 0, leaves = 1;
    for (const auto axis : { &Vec3f::x, &Vec3f::y, &Vec3f::z }) {
        const float low = (min.*axis - from.*axis) / way.*axis, high = (max.*axis - from.*axis) / way.*axis;
        enters = std::max(enters, std::min(low, high));
        leaves = std::min(leaves, std::max(low, high));
    }
    return enters < leaves;
}

/// Its colour stays.
Vec3f Soften(const Vec3f& light, float most)
{
    // With most 10, a brightest part of 1 stays near 1, while 20 becomes 10 * tanh(2), about 9.6.
    // All three parts shrink by the same factor. The epsilon keeps black from dividing by zero.
    const float brightest = std::max({ light.x, light.y, light.z, K_Epsilon });
    return light * (most * std::tanh(brightest / most) / brightest);
}

std::string NameHull(FloorKind floor)
{
    return "HULL" + std::to_string(static_cast<int>(floor));
}

}  // namespace

Shape& Joinery::Trim(const Stuff& stuff)
{
    constexpr size_t verticesInAMesh = 8000;

    // A full shape is followed by a new one, but never while building apart, which must stay in
    // one piece. Seen is a deque, so references handed out earlier outlast the growth.
    if (!IsApart && (Seen.empty() || Seen.back().Mesh.Vertices.size() > verticesInAMesh))
        Seen.emplace_back().Mesh.IsSolid = false;
    Bearable[stuff.Material] = stuff.Bearable;
    return Seen.back().Use(stuff.Material, stuff.Repeat).Tint({}, 0).At({});
}

void Joinery::Panel(const Stuff& stuff, const Vec3f& corner, const Vec3f& across, const Vec3f& down, float cell)
{
    AddPanel(Trim(stuff), stuff, corner, across, down, cell);
}

Shape& Joinery::Hull(const Stuff& stuff)
{
    return Hulls[stuff.Floor].Use(NameHull(stuff.Floor)).At({});
}

void Joinery::Obstacle(const Stuff& stuff, const Vec3f& min, const Vec3f& max)
{
    // Apart, the solid box goes with its own piece instead of the shared hull. Either way it
    // throws shade.
    if (IsApart)
        Seen.back().Mesh.Boxes.push_back({ { min, max }, SurfaceFlag::Solid | ToSurfaceFlags(stuff.Floor) });
    else
        Hull(stuff).Block(min, max);
    Obstacles.push_back({ min, max });
}

void Joinery::KeepEyeOut(const Vec3f& min, const Vec3f& max)
{
    // Goes to the newest shape, so it belongs inside the build of Apart.
    Seen.back().Mesh.Boxes.push_back({ { min, max }, SurfaceFlag::StopsCamera });
}

void Joinery::Apart(const std::function<void()>& build)
{
    Seen.emplace_back().Mesh.IsSolid = false;
    IsApart                          = true;
    build();
    IsApart                          = false;
    // A fresh shape, or the next Trim would add to the finished piece. Calls don't nest: the inner
    // one would end the outer one's IsApart.
    Seen.emplace_back().Mesh.IsSolid = false;
}

void Joinery::Block(const Stuff& stuff, const Vec3f& min, const Vec3f& max, float rounding)
{
    Obstacle(stuff, min, max);

    const Vec3f x{ max.x - min.x, 0, 0 }, y{ 0, max.y - min.y, 0 }, z{ 0, 0, max.z - min.z };
    // Each side's across x down points outwards. The first is the top: x crossed with -z gives +y.
    const Vec3f sides[][3] = { { min + y + z, x, -z }, { min, x, z },      { min + y, x, -y },
                               { max, -x, -y },        { max - z, z, -y }, { max - x, -z, -y } };
    const float cell       = rounding > 0 ? 1.5f * rounding : UsualCell;
    Shape&      shape      = Trim(stuff);
    // The shape may already hold other things, and only the vertices from here on are to be
    // rounded.
    const auto  first      = shape.Mesh.Vertices.size();
    for (const auto& [corner, across, down] : sides)
        AddPanel(shape, stuff, corner, across, down, cell);
    if (rounding > 0)
        RoundOff(std::span(shape.Mesh.Vertices).subspan(first), { min, max }, rounding);
}

// Steps off the surface and compares the free space around each probe with the step. The surface's
// own block is just one step away and takes nothing off. Under a thick slab 0.35 above, the probes
// give 1, 0 and 0, so openness is a third.
float Joinery::GetOpenness(const Vec3f& place, const Vec3f& normal) const
{
    constexpr float reaches[] = { 0.1f, 0.35f, 0.9f };

    float openness = 0;
    for (const float reach : reaches) {
        const Vec3f probe = place + normal * reach;
        float       free  = reach * reach;
        for (const writer::Bounds& room : Obstacles) {
            const Vec3f way = Nearest(room, probe) - probe;
            free            = std::min(free, way.DotProduct(way));
        }
        openness += std::sqrt(free) / reach;
    }
    return openness / static_cast<float>(std::size(reaches));
}

bool Joinery::IsBlocked(const Vec3f& from, const Vec3f& to) const
{
    return std::ranges::any_of(Obstacles, [&](const writer::Bounds& room) { return Crosses(room, from, to - from); });
}

void Joinery::Paint(Shape& shape, const Light& light)
{
    std::vector<float> bearable(shape.Mesh.Vertices.size());
    for (const writer::Mesh::Part& part : shape.Mesh.Parts)
        for (const uint32_t index : part.Indices)
            bearable[index] = Bearable[part.Material];
    for (size_t i = 0; i < bearable.size(); ++i) {
        writer::MeshVertex& vertex = shape.Mesh.Vertices[i];
        const Vec3f         lit    = Soften(light(vertex.Position, vertex.Normal), bearable[i]);
        const Vec4f         tint   = vertex.Color;
        // The tint's w says how strongly it counts: own 0.5 at w 0.5 gives 0.75, and light 2 would
        // make 1.5, which stops at 1. Each shape is painted once, since the result has w 1 and
        // would count as a full tint the next time.
        const auto          mix    = [&](float own, float shone) { return std::min(std::lerp(1.0f, own, tint.w) * shone, 1.0f); };
        vertex.Color               = { mix(tint.x, lit.x), mix(tint.y, lit.y), mix(tint.z, lit.z), 1 };
    }
}

// Gives a copy of the first shape alone, so something must have been built, and all that is wanted
// must be in that shape.
Shape Joinery::Take(const Light& light)
{
    Paint(Seen.front(), light);
    return Seen.front();
}

void Joinery::Finish(Level& level, const Light& light)
{
    for (Shape& shape : Seen) {
        Paint(shape, light);
        level.Build(shape);
    }
    for (const auto& [floor, hull] : Hulls) {
        // The hull's parts refer to their material by this same name.
        writer::AddMaterial(level.File, NameHull(floor),
                            { .CollisionWord = SurfaceOf(floor), .Flags = static_cast<uint32_t>(MaterialFlag::NotDrawn) });
        level.Build(hull);
    }
}
