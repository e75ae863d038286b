/*
 * Describes a body as a distance field and turns the surface where it is 0 into skinned triangles.
 * Tint, Blend and On set a state that Add stamps on each following form, so they have to come
 * before the limbs they are meant for. Distance runs through the forms in the order they were
 * added and blends each into the result so far, along with colour and bone shares if asked. Build
 * samples that field on a grid, lets MakeVertex settle and shade a vertex in each crossed cell,
 * and joins them. The skeleton is held by reference and has to outlive the clay.
 */
#include "Craft/Clay.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace {

// Eases from 0 to 1 with no slope at either end, so that blends show no crease: 0.25 gives 0.156,
// 0.5 gives 0.5.
float Smooth(float t)
{
    t = K_Clamp(t, 0, 1);
    return t * t * (3 - 2 * t);
}

Vec3f Divide(const Vec3f& v, const Vec3f& by)
{
    return { v.x / by.x, v.y / by.y, v.z / by.z };
}

}  // namespace

Clay& Clay::Tint(const Vec3f& color)
{
    Color = color;
    return *this;
}

Clay& Clay::Blend(float width)
{
    Seam = width;
    return *this;
}

Clay& Clay::On(const std::string& bone, const std::string& endBone)
{
    Bone    = Skeleton.FindBone(bone);
    EndBone = endBone.empty() ? Bone : Skeleton.FindBone(endBone);
    return *this;
}

Clay& Clay::Add(Form form)
{
    form.Color   = Color;
    form.Seam    = Seam;
    form.Bone    = Bone;
    form.EndBone = EndBone;
    Forms.push_back(form);
    return *this;
}

Clay& Clay::Limb(const Vec3f& from, float fromRadius, const Vec3f& to, float toRadius)
{
    return Add({ .Shape = Kind::Limb, .A = from, .B = to, .RadiusA = fromRadius, .RadiusB = toRadius });
}

Clay& Clay::Ball(const Vec3f& centre, const Vec3f& radii, const Quat& turn)
{
    return Add({ .Shape = Kind::Ball, .A = centre, .B = radii, .Turn = turn });
}

Clay& Clay::Ring(const Vec3f& centre, const Vec3f& axis, float radius, float thickness)
{
    // DistanceTo takes a dot product with the axis as a height, which holds only for length 1.
    return Add({ .Shape = Kind::Ring, .A = centre, .B = Vec3f(axis).Normalize(), .RadiusA = radius, .RadiusB = thickness });
}

Clay& Clay::Hollow(const Vec3f& centre, const Vec3f& radii, const Quat& turn)
{
    return Add({ .Shape = Kind::Hollow, .A = centre, .B = radii, .Turn = turn });
}

Clay& Clay::Spot(const Vec3f& centre, const Vec3f& radii, const Vec3f& color, float strength)
{
    // Paints are kept apart from the forms and applied to the finished surface. A spot therefore
    // ignores the current tint, seam and bones, and also colours limbs that are added after it.
    Paints.push_back({ centre, radii, color, strength });
    return *this;
}

// ---- The surface: where the distance to it is 0; inside it's negative. ------------------------------------

float Clay::DistanceTo(const Form& form, const Vec3f& point, float* along)
{
    if (form.Shape == Kind::Limb) {
        const Vec3f way = form.B - form.A;
        // The nearest place on the line between the ends, as a fraction; beyond an end it stays
        // there, which makes the round caps. The ends have to lie apart, as the divisor is their
        // distance squared.
        const float t   = K_Clamp((point - form.A).DotProduct(way) / way.GetNorm2(), 0, 1);
        if (along)
            *along = t;
        return Vec3f::Distance(point, form.A + way * t) - std::lerp(form.RadiusA, form.RadiusB, Smooth(t));
    }
    if (form.Shape == Kind::Ring) {
        const Vec3f from   = point - form.A;
        const float height = from.DotProduct(form.B);
        // How far the point is from the ring's middle line, measured in the ring's plane. With
        // radius 0.5 and thickness 0.1, a point in the plane 0.7 from the centre has 0.2 here and
        // a distance of 0.1.
        const float out    = (from - form.B * height).GetNorm() - form.RadiusA;
        return std::hypot(height, out) - form.RadiusB;
    }
    const Vec3f local = form.Turn.Conjugate().RotateVec3(point - form.A);
    const float reach = Divide(local, form.B).GetNorm();
    // The plain scaled length would be wrong for uneven radii, so it is corrected by how fast it
    // grows here. For a ball of radius 2 and a point 3 away: reach 1.5, slope 0.75, distance 1.5 *
    // 0.5 / 0.75 = 1. At the very centre the slope is 0, and the smallest radius stands in.
    const float slope = Divide(Divide(local, form.B), form.B).GetNorm();
    return slope > 0 ? reach * (reach - 1) / slope : -std::min({ form.B.x, form.B.y, form.B.z });
}

float Clay::Distance(const Vec3f& point, Look* look) const
{
    float distance = 1e10f;
    for (const Form& form : Forms) {
        const bool  takes = form.Shape == Kind::Hollow;
        float       along = 0;
        const float own   = takes ? -DistanceTo(form, point) : DistanceTo(form, point, &along);

        // How much of this form is seen here: 0 and 1 are the borders of the seam.
        const float gap   = takes ? own - distance : distance - own;
        // Where both surfaces are equally near, the share is 0.5; it reaches 0 or 1 when they
        // differ by a whole seam. A hollow turns the comparison round and so cuts only from forms
        // added before it.
        const float share = form.Seam > 0 ? K_Clamp(0.5f + 0.5f * gap / form.Seam, 0, 1) : gap > 0 ? 1.0f : 0.0f;
        const float soft  = form.Seam * share * (1 - share);
        // The soft term is greatest at a share of 0.5, a quarter of the seam: 0.04 fills the
        // crease by 0.01. For a hollow it is added instead, which rounds the rim off. Capping the
        // distance so far at 1 keeps the huge start value out of the blend.
        distance          = takes ? std::lerp(distance, own, share) + soft : std::lerp(std::min(distance, 1.0f), own, share) - soft;
        if (!look || share == 0)
            continue;
        look->Color = Vec3f::Lerp(look->Color, form.Color, share);
        if (takes)
            continue;  // what is left moves as before
        // Fading the old shares by what the new form takes keeps their sum at 1: with a share of
        // 0.25, the earlier bones keep 0.75. Balls and rings leave `along` at 0, so they follow
        // their first bone alone.
        for (float& bone : look->Shares)
            bone *= 1 - share;
        look->Shares[static_cast<size_t>(form.Bone)] += share * (1 - Smooth(along));
        look->Shares[static_cast<size_t>(form.EndBone)] += share * Smooth(along);
    }
    return distance;
}

Vec3f Clay::Normal(const Vec3f& point) const
{
    constexpr float step  = 0.0004f;
    // The difference across the point, along each axis. The field grows outwards, so the normal
    // points out of the body; normalizing makes a division by the step needless.
    const auto      slope = [&](const Vec3f& way) { return Distance(point + way) - Distance(point - way); };
    return Vec3f{ slope({ step, 0, 0 }), slope({ 0, step, 0 }), slope({ 0, 0, step }) }.Normalize();
}

/// From 0 to 1: how much light from all around gets there. Less of it reaches folds, as below the chin.
float Clay::GetOpenness(const Vec3f& point, const Vec3f& normal, float reach) const
{
    constexpr int   steps    = 4;
    constexpr float strength = 1.6f;

    float barred = 0, weights = 0;
    for (int step = 1; step <= steps; ++step) {
        const float away = reach * static_cast<float>(step) / steps, weight = 1 / static_cast<float>(step);
        // In the open, the distance grows as fast as the way out and nothing is barred. If it is
        // only half the way at each step, half is barred, and 1 - 1.6 * 0.5 leaves 0.2. Nearer
        // steps weigh more.
        barred += weight * K_MaxFloat(1 - Distance(point + normal * away) / away, 0);
        weights += weight;
    }
    return K_Clamp(1 - strength * barred / weights, 0, 1);
}

writer::SkinVertex Clay::MakeVertex(const Vec3f& point, float reach) const
{
    constexpr Vec3f inFolds{ 0.56f, 0.46f, 0.44f };

    writer::SkinVertex vertex;
    vertex.Position = point;
    // Pulls the point onto the surface. Where the distance is exact, each round leaves a tenth of
    // the error: 0.01, 0.001, 0.0001. Normal and colour are taken afterwards, so that they belong
    // to the final place.
    for (int i = 0; i < 3; ++i)
        vertex.Position -= Normal(vertex.Position) * (Distance(vertex.Position) * 0.9f);
    vertex.Normal = Normal(vertex.Position);

    Look look{ {}, std::vector<float>(std::max(Skeleton.Bones.size(), vertex.Bones.size())) };  // a small skeleton is filled up
    Distance(vertex.Position, &look);
    for (const Paint& paint : Paints) {
        const float out = Divide(vertex.Position - paint.Centre, paint.Radii).GetNorm();
        // Full strength up to 0.7 of the radii, half of it at 0.85, nothing from 1 on. Later spots
        // cover earlier ones.
        look.Color      = Vec3f::Lerp(look.Color, paint.Color, paint.Strength * (1 - Smooth((out - 0.7f) / 0.3f)));
    }
    const Vec3f shade = Vec3f::Lerp(inFolds, { 1, 1, 1 }, GetOpenness(vertex.Position, vertex.Normal, reach));
    vertex.Color      = { look.Color.x * shade.x, look.Color.y * shade.y, look.Color.z * shade.z, 1 };

    // The four bones that matter most
    std::vector<int> order(look.Shares.size());
    std::iota(order.begin(), order.end(), 0);
    std::partial_sort(order.begin(), order.begin() + 4, order.end(),
                      [&](int a, int b) { return look.Shares[static_cast<size_t>(a)] > look.Shares[static_cast<size_t>(b)]; });
    float sum = 0;
    for (size_t i = 0; i < 4; ++i) {
        constexpr float least = 0.02f;
        const float     share = look.Shares[static_cast<size_t>(order[i])];
        // A share of 0.02 or less is dropped, and its slot repeats the strongest bone with no
        // weight, so it can't name one of the filled-up bones that the skeleton lacks.
        vertex.Bones[i]       = share > least ? order[i] : order[0];
        vertex.Shares[i]      = share > least ? share : 0;
        sum += vertex.Shares[i];
    }
    // Makes up for what was dropped: 0.6 and 0.385 add up to 0.985 and become 0.609 and 0.391.
    for (float& share : vertex.Shares)
        share /= sum;
    return vertex;
}

writer::Bounds Clay::GetRoom() const
{
    writer::Bounds room;
    // A quarter of the seam is added because a blend can lift the surface by that much. Hollows
    // only take away, so they don't widen the room.
    for (const Form& form : Forms) {
        const auto around = [&](const Vec3f& centre, float radius) {
            room.Add(centre - Vec3f{ radius, radius, radius });
            room.Add(centre + Vec3f{ radius, radius, radius });
        };
        if (form.Shape == Kind::Limb) {
            around(form.A, form.RadiusA + form.Seam / 4);
            around(form.B, form.RadiusB + form.Seam / 4);
        } else if (form.Shape == Kind::Ring) {
            around(form.A, form.RadiusA + form.RadiusB);
        } else if (form.Shape == Kind::Ball) {
            around(form.A, std::max({ form.B.x, form.B.y, form.B.z }) + form.Seam / 4);
        }
    }
    return room;
}

/// Cuts the room into cells. Each cell that the surface crosses gets one vertex; each edge that it crosses joins the
/// vertices of the four cells around it.
writer::Skin::Part Clay::Build(float size) const
{
    const writer::Bounds     room   = GetRoom();
    const float              reach  = 0.1f * (room.Max - room.Min).GetNorm();
    // Leaves a border of corners outside the room, so that the surface closes within the grid. For
    // a room from 0 to 1 and cells of 0.1, the corners run from -0.15 to 1.15, 14 of them.
    const Vec3f              origin = room.Min - Vec3f{ size, size, size } * 1.5f;
    const std::array<int, 3> count  = { static_cast<int>((room.Max.x - origin.x) / size) + 3,
                                        static_cast<int>((room.Max.y - origin.y) / size) + 3,
                                        static_cast<int>((room.Max.z - origin.z) / size) + 3 };
    using Cell                      = std::array<int, 3>;
    const auto indexOf = [&](const Cell& cell) { return static_cast<size_t>((cell[2] * count[1] + cell[1]) * count[0] + cell[0]); };
    const auto placeOf = [&](const Cell& cell) {
        return origin + Vec3f{ static_cast<float>(cell[0]), static_cast<float>(cell[1]), static_cast<float>(cell[2]) } * size;
    };
    // The last corner in each direction begins no cell. A margin of 1 also skips the first cells,
    // for visitors that look one cell back.
    const auto forEachCell = [&](int margin, auto&& visit) {
        for (int z = margin; z < count[2] - 1; ++z)
            for (int y = margin; y < count[1] - 1; ++y)
                for (int x = margin; x < count[0] - 1; ++x)
                    visit(Cell{ x, y, z });
    };

    std::vector<float> corners(static_cast<size_t>(count[0] * count[1] * count[2]));
    for (int z = 0; z < count[2]; ++z)
        for (int y = 0; y < count[1]; ++y)
            for (int x = 0; x < count[0]; ++x)
                corners[indexOf({ x, y, z })] = Distance(placeOf({ x, y, z }));

    writer::Skin::Part    part;
    std::vector<uint32_t> vertices(corners.size());
    forEachCell(0, [&](const Cell& cell) {
        Vec3f sum;
        float crossings = 0;
        for (int corner = 0; corner < 8; ++corner) {
            const Cell from{ cell[0] + (corner & 1), cell[1] + (corner >> 1 & 1), cell[2] + (corner >> 2) };
            for (int axis = 0; axis < 3; ++axis) {
                // Takes each edge from its lower end only, so that none of the cell's twelve
                // counts twice in the mean.
                if (corner >> axis & 1)
                    continue;
                Cell to = from;
                ++to[static_cast<size_t>(axis)];
                const float a = corners[indexOf(from)], b = corners[indexOf(to)];
                if ((a < 0) == (b < 0))
                    continue;
                // Where the surface cuts the edge if the distance changes evenly: -0.01 and 0.03
                // give 0.25 of the way.
                sum += Vec3f::Lerp(placeOf(from), placeOf(to), a / (a - b));
                ++crossings;
            }
        }
        if (crossings == 0)
            return;
        vertices[indexOf(cell)] = static_cast<uint32_t>(part.Vertices.size());
        part.Vertices.push_back(MakeVertex(sum / crossings, reach));
    });

    forEachCell(1, [&](const Cell& cell) {
        for (size_t axis = 0; axis < 3; ++axis) {
            Cell end = cell;
            ++end[axis];
            if ((corners[indexOf(cell)] < 0) == (corners[indexOf(end)] < 0))
                continue;
            const size_t u = (axis + 1) % 3, v = (axis + 2) % 3;
            Cell         left = cell, below = cell, across = cell;
            --left[u];
            --below[v];
            --across[u];
            --across[v];
            // All four cells share the crossed edge, so each of them got a vertex in the first
            // pass. They are listed in a circle; out of order, the two triangles would fold over
            // each other.
            std::array<uint32_t, 4> around = { vertices[indexOf(cell)], vertices[indexOf(left)], vertices[indexOf(across)],
                                               vertices[indexOf(below)] };
            if (corners[indexOf(cell)] >= 0)  // it lies outside: the surface looks back along the axis
                std::swap(around[1], around[3]);
            const auto length = [&](size_t p, size_t q) {
                return Vec3f::DistanceSq(part.Vertices[around[p]].Position, part.Vertices[around[q]].Position);
            };
            const size_t first = length(0, 2) < length(1, 3) ? 0 : 1;  // along the shorter diagonal
            // Starting one further changes the diagonal but not the direction of turning: 1, 2, 3
            // and 1, 3, 0.
            const auto   at    = [&](size_t i) { return around[(first + i) % 4]; };
            part.Indices.insert(part.Indices.end(), { at(0), at(1), at(2), at(0), at(2), at(3) });
        }
    });
    return part;
}
