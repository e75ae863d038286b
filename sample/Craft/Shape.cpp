#include "Craft/Shape.h"

#include "Collision/SurfaceFlag.h"

#include <array>
#include <cmath>

namespace {

constexpr float Pi = 3.1415927f;

Vec2f Project(const Vec3f& position, const Vec3f& normal, float repeat)
{
    const float x = std::abs(normal.x), y = std::abs(normal.y), z = std::abs(normal.z);
    if (y >= x && y >= z)
        return { position.x / repeat, -position.z / repeat };
    return x > z ? Vec2f{ position.z / repeat, -position.y / repeat } : Vec2f{ position.x / repeat, -position.y / repeat };
}

/// Place i on a circle with so many sides. The last one is the first one to the bit: open seams would break the shadows.
Vec3f Around(int i, int sides)
{
    const float angle = 2 * Pi * static_cast<float>(i % sides) / static_cast<float>(sides);
    return { std::sin(angle), 0, std::cos(angle) };
}

}  // namespace

Shape& Shape::Use(std::string material, float repeat)
{
    Repeat = repeat;
    for (Part = 0; Part < Mesh.Parts.size(); ++Part) {
        if (Mesh.Parts[Part].Material == material)
            return *this;
    }
    Mesh.Parts.push_back({ std::move(material), {} });
    return *this;
}

Shape& Shape::Tint(const Vec3f& color, float strength)
{
    Color = { color.x, color.y, color.z, strength };
    return *this;
}

Shape& Shape::At(const Vec3f& place, float heading)
{
    Place = place;
    Turn  = Quat::SetAxisAngle(heading, K_UpAxis);
    return *this;
}

uint32_t Shape::AddVertex(const Vec3f& position, const Vec3f& normal, const Vec2f* uv)
{
    const Vec2f        projected = uv ? *uv : Project(position, normal, Repeat);
    writer::MeshVertex vertex;
    vertex.Position = Place + Turn.RotateVec3(position);
    vertex.Normal   = Turn.RotateVec3(normal);
    vertex.Uv       = projected;
    vertex.Color    = Color;
    Mesh.Vertices.push_back(vertex);
    return static_cast<uint32_t>(Mesh.Vertices.size() - 1);
}

void Shape::AddTriangle(uint32_t a, uint32_t b, uint32_t c)
{
    auto& indices = Mesh.Parts[Part].Indices;
    indices.insert(indices.end(), { a, b, c });
}

Shape& Shape::Quad(const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d)
{
    const Vec3f    normal = (b - a).Cross(c - a).Normalize();
    const uint32_t first  = AddVertex(a, normal);
    for (const Vec3f& corner : { b, c, d })
        AddVertex(corner, normal);
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first, first + 2, first + 3);
    return *this;
}

Shape& Shape::Box(const Vec3f& min, const Vec3f& max)
{
    const auto corner = [&](int bits) { return Vec3f{ bits & 1 ? max.x : min.x, bits & 2 ? max.y : min.y, bits & 4 ? max.z : min.z }; };
    constexpr std::array<std::array<int, 4>, 6> sides{
        { { 2, 6, 7, 3 }, { 0, 1, 5, 4 }, { 0, 2, 3, 1 }, { 5, 7, 6, 4 }, { 4, 6, 2, 0 }, { 1, 3, 7, 5 } }
    };
    for (const auto& side : sides)
        Quad(corner(side[0]), corner(side[1]), corner(side[2]), corner(side[3]));
    return *this;
}

Shape& Shape::Core(const Vec3f& min, const Vec3f& max)
{
    constexpr Vec3f hair{ 0.002f, 0.002f, 0.002f };

    Mesh.Boxes.push_back({ { Place + min + hair, Place + max - hair }, SurfaceFlag::Solid });
    return *this;
}

Shape& Shape::Beam(const Vec3f& from, const Vec3f& to, float halfWidth)
{
    const Vec3f way               = Vec3f(to - from).Normalize();
    Vec3f       side              = way.Cross(std::abs(way.y) < 0.9f ? K_UpAxis : Vec3f{ 1, 0, 0 });
    side                          = side.Normalize() * halfWidth;
    const Vec3f                up = side.Cross(way);
    const std::array<Vec3f, 4> ring{ side + up, side - up, -side - up, -side + up };  // clockwise, seen along the way
    const float                length = Vec3f::Distance(from, to);
    for (size_t i = 0; i < 4; ++i) {  // a picture's upright runs along it, as grain does
        const Vec3f &a = ring[i], &b = ring[(i + 1) % 4], normal = Vec3f(a + b).Normalize();
        const auto   add = [&](const Vec3f& corner, float across, float along) {
            const Vec2f uv{ (static_cast<float>(i) + across) * 2 * halfWidth / Repeat, -along / Repeat };
            return AddVertex(corner, normal, &uv);
        };
        const uint32_t first = add(from + a, 0, 0);
        add(from + b, 1, 0);
        add(to + b, 1, length);
        add(to + a, 0, length);
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first, first + 2, first + 3);
    }
    Quad(from + ring[3], from + ring[2], from + ring[1], from + ring[0]);
    return Quad(to + ring[0], to + ring[1], to + ring[2], to + ring[3]);
}

Shape& Shape::Cylinder(float bottomRadius, float topRadius, float height, int sides)
{
    const float slope = (bottomRadius - topRadius) / height;
    const auto  add   = [&](int i, float radius, float y) {
        const Vec3f out = Around(i, sides);
        const Vec2f uv{ 2 * Pi * static_cast<float>(i) / static_cast<float>(sides) * bottomRadius / Repeat, -y / Repeat };
        return AddVertex(out * radius + Vec3f{ 0, y, 0 }, Vec3f{ out.x, slope, out.z }.Normalize(), &uv);
    };
    for (int i = 0; i < sides; ++i) {
        const uint32_t a = add(i, bottomRadius, 0), b = add(i, topRadius, height);
        const uint32_t c = add(i + 1, topRadius, height), d = add(i + 1, bottomRadius, 0);
        AddTriangle(a, c, b);
        AddTriangle(a, d, c);
    }
    AddLid(bottomRadius, 0, -K_UpAxis, sides);
    if (topRadius > 0)
        AddLid(topRadius, height, K_UpAxis, sides);
    return *this;
}

void Shape::AddLid(float radius, float y, const Vec3f& normal, int sides)
{
    const auto     rim    = [&](int i) { return AddVertex(Around(i, sides) * radius + Vec3f{ 0, y, 0 }, normal); };
    const uint32_t middle = AddVertex({ 0, y, 0 }, normal);
    for (int i = 0; i < sides; ++i) {
        const uint32_t a = rim(i), b = rim(i + 1);
        normal.y > 0 ? AddTriangle(middle, a, b) : AddTriangle(middle, b, a);
    }
}

Shape& Shape::Barrel(float height, const std::function<float(float share)>& radius, int sides)
{
    constexpr int rings = 6;

    const float pictures = std::max(std::round(2 * Pi * radius(0.5f) / Repeat), 1.0f);  // around it
    const auto  add      = [&](int i, int ring) {
        constexpr float step  = 0.01f;
        const float     share = static_cast<float>(ring) / rings;
        const float     slope = (radius(share - step) - radius(share + step)) / (2 * step * height);
        const Vec3f     out   = Around(i, sides);
        const Vec2f     uv{ pictures * static_cast<float>(i) / static_cast<float>(sides), -height * share / Repeat };
        return AddVertex(out * radius(share) + Vec3f{ 0, height * share, 0 }, Vec3f{ out.x, slope, out.z }.Normalize(), &uv);
    };
    for (int ring = 0; ring < rings; ++ring) {
        for (int i = 0; i < sides; ++i) {
            const uint32_t a = add(i, ring), b = add(i, ring + 1), c = add(i + 1, ring + 1), d = add(i + 1, ring);
            AddTriangle(a, c, b);
            AddTriangle(a, d, c);
        }
    }
    AddLid(radius(0), 0, -K_UpAxis, sides);
    AddLid(radius(1), height, K_UpAxis, sides);
    return *this;
}

Shape& Shape::Ball(const Vec3f& centre, const Vec3f& radii, int sides)
{
    const int  rings = sides / 2;
    const auto first = static_cast<uint32_t>(Mesh.Vertices.size());
    for (int ring = 0; ring <= rings; ++ring) {
        const float up = Pi * static_cast<float>(ring) / static_cast<float>(rings);
        for (int i = 0; i <= sides; ++i) {
            const float around = 2 * Pi * static_cast<float>(i) / static_cast<float>(sides);
            const float reach  = ring == rings ? 0 : std::sin(up);
            const Vec3f out    = Around(i, sides) * reach + Vec3f{ 0, std::cos(up), 0 };
            const Vec2f uv{ around * radii.x / Repeat, up * radii.y / Repeat };
            const Vec3f normal{ out.x / radii.x, out.y / radii.y, out.z / radii.z };
            AddVertex(centre + Vec3f{ out.x * radii.x, out.y * radii.y, out.z * radii.z }, Vec3f(normal).Normalize(), &uv);
        }
    }
    const auto row = static_cast<uint32_t>(sides + 1);
    for (int ring = 0; ring < rings; ++ring) {
        for (int i = 0; i < sides; ++i) {
            const uint32_t a = first + static_cast<uint32_t>(ring) * row + static_cast<uint32_t>(i);
            if (ring > 0)
                AddTriangle(a, a + row, a + 1);
            if (ring + 1 < rings)
                AddTriangle(a + 1, a + row, a + row + 1);
        }
    }
    return *this;
}

Shape& Shape::Ground(float halfSize, int cells, const Height& height, const Paint& paint)
{
    const auto  first  = static_cast<uint32_t>(Mesh.Vertices.size());
    const float cell   = 2 * halfSize / static_cast<float>(cells);
    const Vec4f before = Color;
    for (int row = 0; row <= cells; ++row) {
        for (int column = 0; column <= cells; ++column) {
            const float x = static_cast<float>(column) * cell - halfSize, z = static_cast<float>(row) * cell - halfSize;
            const Vec3f normal{ height(x - cell, z) - height(x + cell, z), 2 * cell, height(x, z - cell) - height(x, z + cell) };
            const Vec2f uv{ x / Repeat, -z / Repeat };
            Color = paint(x, z);
            AddVertex({ x, height(x, z), z }, Vec3f(normal).Normalize(), &uv);
        }
    }
    Color            = before;
    const auto width = static_cast<uint32_t>(cells + 1);
    for (uint32_t row = 0; row + 1 < width; ++row) {
        for (uint32_t column = 0; column + 1 < width; ++column) {
            const uint32_t a = first + row * width + column;
            AddTriangle(a, a + width, a + width + 1);
            AddTriangle(a, a + width + 1, a + 1);
        }
    }
    return *this;
}

Shape& Shape::Sheet(int columns, int rows, const Vec2f& pictures, const Place2& place)
{
    const auto first = static_cast<uint32_t>(Mesh.Vertices.size());
    for (int row = 0; row <= rows; ++row) {
        for (int column = 0; column <= columns; ++column) {
            const float u          = static_cast<float>(column) / static_cast<float>(columns),
                        v          = static_cast<float>(row) / static_cast<float>(rows);
            constexpr float step   = 0.001f;
            const Vec3f     normal = (place(u + step, v) - place(u - step, v)).Cross(place(u, v + step) - place(u, v - step));
            const Vec2f     uv{ u * pictures.x, v * pictures.y };
            AddVertex(place(u, v), Vec3f(normal).Normalize(), &uv);
        }
    }
    const auto width = static_cast<uint32_t>(columns + 1);
    for (uint32_t row = 0; row < static_cast<uint32_t>(rows); ++row) {
        for (uint32_t column = 0; column + 1 < width; ++column) {
            const uint32_t a = first + row * width + column;
            AddTriangle(a, a + 1, a + width + 1);
            AddTriangle(a, a + width + 1, a + width);
        }
    }
    return *this;
}
