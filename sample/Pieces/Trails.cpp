#include "Pieces/Trails.h"

#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Spray.h"
#include "Pieces/Kit.h"
#include "Scene/Navigation/GraphLevel_K.h"
#include "Writer/Graph.h"

namespace {

constexpr float Stride      = 0.7f;
constexpr float JoinsWithin = 0.45f;
constexpr Vec3f NoseHeight{ 0, 0.15f, 0 };

/// Adds a place, and the edges to those near it and to the one before on its way.
void AddPlace(writer::Graph& graph, const Vec3f& place, bool followsLast, bool leaps)
{
    const auto own = static_cast<int>(graph.Vertices.size());
    for (int other = 0; other < own; ++other) {
        const bool isBefore = followsLast && other == own - 1;
        if (isBefore || Vec3f::Distance(graph.Vertices[static_cast<size_t>(other)].Place, place) < JoinsWithin)
            graph.Edges.push_back({ .From = other, .To = own, .OneWay = isBefore && leaps });
    }
    graph.Vertices.push_back({ place });
}

void AddWay(writer::Graph& graph, const std::vector<Vec3f>& way, bool leaps)
{
    AddPlace(graph, way[0] + NoseHeight, false, leaps);
    for (size_t i = 1; i < way.size(); ++i) {
        const float steps = leaps ? 1 : std::ceil(Vec3f::Distance(way[i - 1], way[i]) / Stride);
        for (float step = 1; step <= steps; ++step)
            AddPlace(graph, Vec3f::Lerp(way[i - 1], way[i], step / steps) + NoseHeight, true, leaps);
    }
}

/// Places on a grid, and the straight ways between those that are near each other.
void AddField(writer::Graph& graph, const OpenField& field)
{
    constexpr float mesh = 0.6f, reach = 2.3f * mesh;  // far enough for eight more directions than those of the grid
    constexpr float probe = 0.15f, doorstep = 0.25f;   // a way may begin so near to what he has to go round
    constexpr float rough = 0.25f;

    const auto isOpen = [&](const Vec3f& place) {
        const std::optional<Vec3f> ground = field.FindGround(place.x, place.z);
        return ground && std::abs(ground->y + NoseHeight.y - place.y) < rough;
    };
    const auto isOpenUpTo = [&](const Vec3f& from, const Vec3f& to) {
        if (field.FindGround(to.x, to.z) && !isOpen(to))
            return false;  // the top of a post, say
        const float length = Vec3f::Distance(from, to);
        for (float along = probe; along < length - doorstep; along += probe)
            if (!isOpen(Vec3f::Lerp(from, to, along / length)))
                return false;
        return true;
    };
    for (float x = field.From.x; x <= field.To.x; x += mesh) {
        for (float z = field.From.y; z <= field.To.y; z += mesh) {
            const std::optional<Vec3f> ground = field.FindGround(x, z);
            if (!ground)
                continue;
            const Vec3f place = *ground + NoseHeight;
            const auto  own   = static_cast<int>(graph.Vertices.size());
            for (int other = 0; other < own; ++other) {
                const Vec3f& neighbour = graph.Vertices[static_cast<size_t>(other)].Place;
                if (Vec3f::Distance(neighbour, place) < reach && isOpenUpTo(place, neighbour))
                    graph.Edges.push_back({ other, own });
            }
            graph.Vertices.push_back({ place });
        }
    }
}

/// Threads of smoke around a bright one, which reads on any ground. They run from top to bottom, and go on there.
writer::Bitmap PaintWisps()
{
    constexpr int size = 128, threads = 3;

    writer::Bitmap picture(size, size);
    picture.Kind = Transparency::Blended;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const float u = (static_cast<float>(x) + 0.5f) / size, v = static_cast<float>(y) / size;
            const float core  = Smooth(0.17f, 0.07f, std::abs(u - 0.44f - 0.12f * Noise(0, v, 1, 2, 39)));
            float       alpha = 0.6f * Smooth(0.5f, 0.1f, std::abs(u - 0.5f)) + core;
            for (uint32_t i = 0; i < threads; ++i) {
                const float middle = 0.2f + 0.6f * Noise(0, v, 1, 3, 40 + i);
                alpha += Smooth(0.07f, 0, std::abs(u - middle)) * Noise(0, v, 1, 4, 50 + i);
            }
            picture.At(x, y) = { 1, 1, 1, std::min(alpha, 1.0f) };
        }
    }
    return picture;
}

/// A bright dot in a haze so faint that at night nobody takes it for a lamp's light. Many stand one behind the other, and make a line of
/// light where the ribbons are seen edge-on.
writer::Bitmap PaintGlow()
{
    constexpr int   size = 128;
    constexpr float dot = 0.26f, haze = 0.14f;

    writer::Bitmap picture(size, size);
    picture.Kind = Transparency::Blended;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const float away = std::hypot(static_cast<float>(x) + 0.5f - size / 2, static_cast<float>(y) + 0.5f - size / 2) / (size / 2);
            const float rim  = std::max(1 - away, 0.0f);
            picture.At(x, y) = { 1, 1, 1, std::min(Smooth(dot, 0.5f * dot, away) + haze * rim * rim, 1.0f) };
        }
    }
    return picture;
}

}  // namespace

void AddSmellPictures(Bundle& kit)
{
    OfferLight(kit, "SMELL_RIBBON", PaintWisps(), { 1, 1, 1 });
    OfferLight(kit, "SMELL_GLOW", PaintGlow(), { 1, 1, 0.55f });
}

void AddWays(Level& level, const std::vector<std::vector<Vec3f>>& ways, const std::vector<OpenField>& fields,
             const std::vector<std::vector<Vec3f>>& leaps, const std::vector<std::vector<Vec3f>>& sheltered)
{
    writer::Graph graph;
    for (const std::vector<Vec3f>& way : sheltered)
        AddWay(graph, way, false);
    for (writer::Graph::Edge& edge : graph.Edges)
        edge.Flags = static_cast<uint32_t>(EdgeFlag::Sheltered);
    for (const std::vector<Vec3f>& way : ways)
        AddWay(graph, way, false);
    for (const std::vector<Vec3f>& leap : leaps)
        AddWay(graph, leap, true);
    for (const OpenField& field : fields)
        AddField(graph, field);
    writer::AddGraph(level.File, level.World.Graphs.emplace_back(level.MakeName("WAYS")), graph);
}

Spot PutScent(Spot in, const Vec3f& place, const std::string& shownWhen)
{
    return in.Mark("SMELLO", place + NoseHeight).Define("CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_" + shownWhen);
}
