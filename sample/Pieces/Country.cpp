/*
 * Paints the farmland seen around a level, and plants hedges, walls, woods and sheep on it. Both
 * rest on one bent grid of fields: Find leads from a place to its field and so to a pixel's
 * colour, while GetPlace leads from the grid back to the land, where a hedge stands. PaintCountry
 * and PutOnCountry each make their own grid, and these agree because sides and crops follow from
 * column, row and Country. So both need the same Country, or the hedges leave their painted lines.
 * Blend gives the picture and what stands on it the same light and haze.
 */
#include "Pieces/Country.h"

#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"

#include <map>

namespace {

// ---- Fields ----------------------------------------------------------------------------------------------------------

enum class Crop { Pasture, Hay, Stubble, Plough, Roots, Copse, Heath };

/// A grid in which no line is straight, and whose rows are shifted. Places in it count fields.
class Fields {
public:
    explicit Fields(const Country& country) : Land(country) {}

    struct Field {
        int   Column, Row;
        float ToHedge;  ///< units
    };

    // Undoes the bending in Find, where a place p, in fields, lies at p + Bend(p). Putting each
    // guess back into Bend closes in on p, since Bend changes by less than 0.57 when its point
    // moves by one. The first guess is at most 0.36 off on each axis, and 24 rounds leave next to
    // nothing. A stronger Bend might not settle.
    Vec2f GetPlace(const Vec2f& inGrid) const
    {
        constexpr int steps = 24;  // each comes nearer

        Vec2f place = inGrid;
        for (int step = 0; step < steps; ++step)
            place = inGrid - Bend(place);
        return place * Land.FieldSize;
    }

    Field Find(float x, float z) const
    {
        const Vec2f place = Vec2f{ x, z } / Land.FieldSize, at = place + Bend(place);
        const int   row    = static_cast<int>(std::floor(at.y));
        // A side strays at most 0.725 from its column's number, so this start is never too low,
        // and two steps down are enough. For at.x = 3.2, with side 4 at 4.3 and side 3 at 3.5, the
        // search goes from 4 past 3 to column 2.
        int         column = static_cast<int>(std::floor(at.x)) + 1;
        while (at.x < GetSide(column, row))
            --column;
        const float across = std::min(at.x - GetSide(column, row), GetSide(column + 1, row) - at.x);
        const float along  = std::min(at.y - static_cast<float>(row), static_cast<float>(row + 1) - at.y);
        return { column, row, std::min(across, along) * Land.FieldSize };
    }

    /// Where a field begins in its row.
    static float GetSide(int column, int row)
    {
        // The first number shifts the whole row by up to half a field, the second moves this side
        // alone by up to 0.225. Neighbouring sides thus keep their order, at least 0.55 apart,
        // which the search in Find relies on.
        return static_cast<float>(column) + GetRandom(row, 0, 1) - 0.5f + 0.45f * (GetRandom(column, row, 2) - 0.5f);
    }

    Vec2f GetMiddle(int column, int row) const
    {
        return GetPlace({ (GetSide(column, row) + GetSide(column + 1, row)) / 2, static_cast<float>(row) + 0.5f });
    }

    Crop GetCrop(int column, int row) const
    {
        // A crop is worked out once and kept, since painting asks for it again at each pixel.
        const auto [entry, isNew] = Crops.try_emplace({ column, row });
        if (isNew) {
            const Vec2f middle = GetMiddle(column, row);
            // Seed changes the crops but not the hedges, as GetSide has fixed seeds. With walls
            // the roll stays below 0.7, so about three in four of these fields are pasture (0.52 /
            // 0.7) and the others hay.
            const float roll   = GetRandom(column, row, 10 + Land.Seed) * (Land.HasWalls ? 0.7f : 1);  // up there only grass grows
            // The middle decides for the whole field, so heath ends at a field's side and not
            // across it.
            entry->second      = Land.Wildness(middle.x, middle.y) > 0.5f ? Crop::Heath
                               : roll < 0.52f                             ? Crop::Pasture
                               : roll < 0.7f                              ? Crop::Hay
                               : roll < 0.8f                              ? Crop::Stubble
                               : roll < 0.86f                             ? Crop::Plough
                               : roll < 0.93f                             ? Crop::Roots
                                                                          : Crop::Copse;
        }
        return entry->second;
    }

    static float GetRandom(int column, int row, uint32_t seed) { return Random(column + 500, row + 500, 300 + seed); }

private:
    static Vec2f Bend(const Vec2f& at)
    {
        return { 0.26f * std::sin(1.1f * at.y + 0.4f) + 0.1f * std::sin(2.7f * at.x + 1),
                 0.26f * std::sin(1.3f * at.x + 2) + 0.1f * std::sin(2.3f * at.y) };
    }

    const Country&                              Land;
    mutable std::map<std::pair<int, int>, Crop> Crops;
};

// ---- Colours ---------------------------------------------------------------------------------------------------------

constexpr Vec3f Leaf{ 0.24f, 0.36f, 0.13f };

/// Small rises that the mesh doesn't have.
float GetFold(float x, float z)
{
    return 1.6f * Patches(x, z, 7, 311) + 0.5f * Patches(x, z, 1.7f, 312);
}

Vec3f GetHeathColor(float x, float z, float slope)
{
    constexpr Vec3f heather{ 0.34f, 0.23f, 0.34f }, bloom{ 0.47f, 0.31f, 0.46f }, bracken{ 0.42f, 0.34f, 0.17f },
        bents{ 0.38f, 0.42f, 0.19f };
    constexpr Vec3f rock{ 0.5f, 0.47f, 0.44f }, peat{ 0.27f, 0.2f, 0.18f };

    // The same small noise frays patches, burns and rock. The bounds for patch are just 0.03
    // apart, so heather and grass meet sharply, while the tints within them blend softly.
    const float ragged = 0.12f * (Patches(x, z, 0.6f, 313) - 0.5f);
    const float patch = Patches(x, z, 5, 314) + ragged, tint = Patches(x, z, 1.1f, 315);
    Vec3f       color =
        Mix(Mix(bents, bracken, Smooth(0.4f, 0.6f, tint)), Mix(heather, bloom, Smooth(0.42f, 0.62f, tint)), Smooth(0.47f, 0.5f, patch));
    color = color * (0.62f + 0.55f * Smooth(0.35f, 0.6f, Patches(x, z, 0.28f, 319)));  // it grows in clumps
    // Burns run between the patches.
    color = Mix(color, peat, 0.7f * Smooth(0.014f, 0.004f, std::abs(Patches(x, z, 9, 316) + 0.3f * ragged - 0.5f)));
    return Mix(color, rock * (1.1f - 0.5f * Patches(x, z, 0.4f, 317)), Smooth(0.5f, 0.56f, std::abs(slope) + 2 * ragged));
}

Vec3f GetFieldColor(const Fields& fields, const Fields::Field& field, const Vec2f& at)
{
    constexpr Vec3f grass{ 0.36f, 0.48f, 0.17f }, lush{ 0.3f, 0.45f, 0.14f }, hay{ 0.6f, 0.6f, 0.28f }, stubble{ 0.66f, 0.6f, 0.3f },
        soil{ 0.46f, 0.34f, 0.24f }, roots{ 0.24f, 0.38f, 0.2f };

    // One number for each field turns its rows and mixes its colours. Half a turn is enough, as
    // stripes look alike from both ends.
    const float own = Fields::GetRandom(field.Column, field.Row, 4), patch = Patches(at.x, at.y, 1.5f, 318);
    const float turn = own * K_Pi, along = at.x * std::cos(turn) + at.y * std::sin(turn);
    const auto  rows = [&](float width) { return 0.5f + 0.5f * std::sin(2 * K_Pi * along / width); };
    const auto  of   = [&]() -> Vec3f {
        switch (fields.GetCrop(field.Column, field.Row)) {
        case Crop::Hay: return Mix(hay, grass, 0.35f * own + 0.25f * rows(0.9f));
        case Crop::Stubble: return stubble * (0.86f + 0.16f * rows(0.6f));
        case Crop::Plough: return soil * (0.8f + 0.3f * rows(0.5f));
        case Crop::Roots: return Mix(roots, soil, 0.45f * rows(0.55f));
        case Crop::Copse: return Leaf * 0.6f;
        // Heath is painted elsewhere, so this is pasture. The first floor gives 1 where rows
        // reaches two thirds, the second where own reaches 0.65: about one pasture in three has
        // bands, brighter by 0.1.
        default: return Mix(grass, lush, own) * (0.92f + 0.1f * std::floor(1.5f * rows(1.1f)) * std::floor(own + 0.35f));
        }
    };
    const float tufts = Patches(at.x, at.y, 0.16f, 321) + Patches(at.x, at.y, 0.45f, 322);
    return of() * (0.86f + 0.28f * patch) * (0.76f + 0.24f * tufts);
}

float GetHaze(const Country& country, float x, float z)
{
    const float away = std::hypot(x - country.Middle.x, z - country.Middle.y);
    // With a reach of 20 to 90, a place 55 away is half haze, and from 79.5 on it stays at 0.85,
    // so some of the land still shows. The two ends must differ, or this divides by 0.
    return K_Clamp((away - country.HazeReach.x) / (country.HazeReach.y - country.HazeReach.x), 0, 0.85f);
}

/// A colour as it is seen from the middle.
Vec3f Blend(const Country& country, const Vec3f& own, const Vec2f& at)
{
    const Vec3f& light = country.Light;
    return Mix({ own.x * light.x, own.y * light.y, own.z * light.z }, country.Haze, GetHaze(country, at.x, at.y));
}

Vec3f GetColor(const Country& country, const Fields& fields, const Vec2f& at)
{
    constexpr float step = 0.35f, hedge = 0.13f, wall = 0.07f, shade = 0.45f;
    constexpr Vec3f stones{ 0.58f, 0.55f, 0.5f };

    // A step of 0.35 over the ground towards the sun. ToSun needs some x or z, since its length
    // without y is divided by.
    const Vec2f         toSun   = Vec2f{ country.ToSun.x, country.ToSun.z } / std::hypot(country.ToSun.x, country.ToSun.z) * step;
    const float         slope   = (GetFold(at.x + toSun.x, at.y + toSun.y) - GetFold(at.x, at.y)) / step;
    const Fields::Field field   = fields.Find(at.x, at.y);
    const bool          isHeath = fields.GetCrop(field.Column, field.Row) == Crop::Heath;
    // Above 0 the land rises towards the sun, so this side faces away from it: a slope of 0.4
    // gives 0.7, one of -0.4 gives 1.3.
    const float         light   = K_Clamp(1 - 0.75f * slope, 0.6f, 1.3f);

    Vec3f color = isHeath ? GetHeathColor(at.x, at.y, slope) : GetFieldColor(fields, field, at);
    if (!isHeath) {
        // The shade comes before the hedge or wall, which would be darkened too if it were painted
        // first.
        color = color * (1 - 0.35f * Smooth(shade, 0, field.ToHedge));
        color = country.HasWalls ? Mix(color, stones, Smooth(wall + 0.03f, wall, field.ToHedge))
                                 : Mix(color, Leaf * 0.8f, Smooth(hedge + 0.05f, hedge, field.ToHedge));
    }
    return Blend(country, color * light, at);
}

// ---- What stands there -----------------------------------------------------------------------------------------------

/// Pale, and continues to both sides: its colours are told by what it stands on.
class HedgePainter {
public:
    HedgePainter(int width, int height) : Picture(width, height) { Picture.Kind = Transparency::Masked; }

    // Paints a ragged disc over what is there, lightest at its upper left. It is full up to 0.75
    // of the radius and ends by 1.1; between these a random number decides. Columns wrap around: x
    // = 2 with dx = -5 paints column 509 of 512, so the picture joins its own start. Rows outside
    // are dropped.
    void AddClump(float x, float y, float radius, float light)
    {
        const int reach = static_cast<int>(radius) + 1;
        for (int dy = -reach; dy <= reach; ++dy)
            for (int dx = -reach; dx <= reach; ++dx) {
                const float fx = static_cast<float>(dx), fy = static_cast<float>(dy), away = std::hypot(fx, fy) / radius;
                const int   row = static_cast<int>(y) + dy;
                if (away + 0.35f * Random(dx + static_cast<int>(x), row, 320) > 1.1f || row < 0 || row >= Picture.Height)
                    continue;
                const float own = light * (0.78f - 0.2f * fx / radius - 0.3f * fy / radius + 0.2f * Random(row, dx, 321));
                Picture.At((static_cast<int>(x) + dx + 2 * Picture.Width) % Picture.Width, row) = { own, own, own, 1 };
            }
    }

    void AddTree(float x, float size, Dice& dice)
    {
        const float foot = static_cast<float>(Picture.Height);
        for (float up = 0; up < 0.5f * size; ++up)
            AddClump(x, foot - up, 0.045f * size, 0.5f);
        for (int clump = 0; clump < 26; ++clump) {  // the lower ones first
            // The crown follows an ellipse: wide is 0 at its bottom, 1 at half its height, and
            // small again at its top.
            const float share = static_cast<float>(clump) / 26, wide = std::sqrt(1 - std::pow(2 * share - 1, 2.0f));
            const float aside = dice.Roll(-0.36f, 0.36f) * wide;
            AddClump(x + aside * size, foot - size * (0.32f + 0.56f * share), size * dice.Roll(0.09f, 0.14f), dice.Roll(0.75f, 1.05f));
        }
    }

    writer::Bitmap Picture;
};

writer::Bitmap PaintHedgerow()
{
    constexpr int trees = 7;

    HedgePainter hedge(512, 64);
    Dice         dice(5);
    for (int tree = 0; tree < trees; ++tree)
        hedge.AddTree((static_cast<float>(tree) + dice.Roll(0.1f, 0.9f)) * 512 / trees, dice.Roll(34, 60), dice);
    // The hedge is painted after the trees, so that it covers their feet.
    for (float x = 0; x < 512; x += 3)
        hedge.AddClump(x, 64 - dice.Roll(2, 9), dice.Roll(5, 8), dice.Roll(0.7f, 1));
    return hedge.Picture;
}

writer::Bitmap PaintFieldWall()
{
    HedgePainter wall(512, 64);
    Dice         dice(6);
    for (const float x : { 90.0f, 330.0f })
        wall.AddTree(x, dice.Roll(34, 50), dice);
    // Odd courses start 3 pixels on, half the distance between stones, so that the joints of
    // neighbouring courses don't line up.
    for (float course = 0; course < 4; ++course)
        for (float x = 3 * std::fmod(course, 2.0f); x < 512; x += 6)
            wall.AddClump(x + dice.Roll(-1, 1), 63 - 4 * course, dice.Roll(3, 4), dice.Roll(0.75f, 1.15f));
    return wall.Picture;
}

// Gathers what stands on a number of fields in one Shape. It keeps references to the country and
// to isThere, so both must outlive it.
class Builder {
public:
    Builder(const Country& country, const std::function<bool(float x, float z)>& isThere) : Land(country), Grid(country), IsThere(isThere)
    {
    }

    // Plants the front and the left side of a field and leaves the other two to its neighbours, so
    // that no side stands twice. The last row and column of a block therefore stay open at their
    // far sides.
    void Add(int column, int row)
    {
        constexpr int everyOther = 2;  // on the heath

        const Crop crop = Grid.GetCrop(column, row);
        const auto left = Fields::GetSide(column, row), right = Fields::GetSide(column + 1, row), front = static_cast<float>(row);
        // Heath is open towards heath, but where there are walls, one still runs along the front
        // of every even row, negative ones included.
        if (crop != Crop::Heath || Grid.GetCrop(column, row - 1) != Crop::Heath || (Land.HasWalls && row % everyOther == 0))
            AddHedge({ left, front }, { right, front });
        if (crop != Crop::Heath || Grid.GetCrop(column - 1, row) != Crop::Heath)
            AddHedge({ left, front }, { left, front + 1 });
        if (crop == Crop::Copse)
            for (const float share : { 0.2f, 0.4f, 0.6f, 0.8f }) {
                AddHedge({ left, front + share }, { right, front + share }, true);
                AddHedge({ std::lerp(left, right, share), front }, { std::lerp(left, right, share), front + 1 }, true);
            }
        if ((crop == Crop::Pasture || (crop == Crop::Heath && Land.HasWalls)) && Fields::GetRandom(column, row, 5) < 0.6f)
            AddFlock({ left, front }, { right, front + 1 });
    }

    Shape Things;

private:
    Vec4f GetColor(const Vec2f& at, const Vec3f& own) const { return Vec4f::FromVec3(Blend(Land, own, at)); }

    void AddHedge(const Vec2f& from, const Vec2f& to, bool isWood = false)
    {
        constexpr int   parts = 6;
        // One picture spans 8 units, so a side in fields of 6 shows 0.75 of it, whatever length
        // the bending gives that side.
        constexpr float high = 0.9f, covers = 8, sunk = 0.05f;  // as its picture

        const Vec2f middle = Grid.GetPlace((from + to) / 2);
        if (!IsThere(middle.x, middle.y))
            return;
        const bool   isWall = Land.HasWalls && !isWood;
        const size_t first  = Things.Mesh.Vertices.size();
        const float  shift = Dices.Roll(0, 1), height = high * (isWood ? Dices.Roll(1.1f, 1.4f) : Dices.Roll(0.8f, 1.1f));
        const Vec3f  color = isWall ? Vec3f{ 0.62f, 0.58f, 0.52f } : Leaf * Dices.Roll(0.85f, 1.3f);
        // Each point goes through GetPlace by itself, so the sheet bends with the grid and follows
        // the land. Its foot, at v = 1, is sunk a little, as the parts are straight and would
        // leave gaps over uneven ground.
        Things.Use(isWall ? "FIELD_WALL" : "HEDGEROW").Sheet(parts, 1, { Land.FieldSize / covers, 1 }, [&](float u, float v) {
            const Vec2f at = Grid.GetPlace(from + (to - from) * u);
            return Vec3f{ at.x, Land.Height(at.x, at.y) - sunk + height * (1 - v), at.y };
        });
        // Touches just the vertices added above. Their normals point up, so that a hedge takes
        // light as level ground does, whichever way it runs. The shift starts each hedge elsewhere
        // in the picture.
        for (writer::MeshVertex& vertex : std::span(Things.Mesh.Vertices).subspan(first)) {
            vertex.Normal = K_UpAxis;
            vertex.Uv.x += shift;
            vertex.Color = GetColor({ vertex.Position.x, vertex.Position.z }, color);
        }
    }

    void AddFlock(const Vec2f& from, const Vec2f& to)
    {
        constexpr Vec3f wool{ 0.95f, 0.92f, 0.86f }, half{ 0.06f, 0.055f, 0.085f };

        // This needn't be a whole number: 3.2 makes four sheep.
        const float sheep = Dices.Roll(3, 9);
        for (float i = 0; i < sheep; ++i) {
            const float across = Dices.Roll(0.2f, 0.8f), along = Dices.Roll(0.2f, 0.8f), heading = Dices.Roll(0, 6);
            const Vec2f at = Grid.GetPlace({ std::lerp(from.x, to.x, across), std::lerp(from.y, to.y, along) });
            // Ends the flock instead of skipping one sheep; those already put down stay.
            if (!IsThere(at.x, at.y) || std::hypot(at.x - Land.Middle.x, at.y - Land.Middle.y) < Land.FlocksFrom)
                return;
            const Vec4f color = GetColor(at, wool);
            Things.Use("PAINT").Tint(color.ToVec3(), 1).At({ at.x, Land.Height(at.x, at.y) + half.y, at.y }, heading);
            Things.Ball({}, half, 6).At({});
        }
    }

    const Country&                               Land;
    const Fields                                 Grid;
    const std::function<bool(float x, float z)>& IsThere;
    Dice                                         Dices;
};

}  // namespace

writer::Bitmap PaintCountry(const Country& country, int width, int height, const std::function<Vec2f(float u, float v)>& place)
{
    const Fields   fields(country);
    writer::Bitmap picture(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture.At(x, y) = Vec4f::FromVec3(GetColor(country, fields,
                                                        place((static_cast<float>(x) + 0.5f) / static_cast<float>(width),
                                                              (static_cast<float>(y) + 0.5f) / static_cast<float>(height))));
    return picture;
}

void AddCountryMaterials(Level& level)
{
    writer::Material standing = Cutout();
    // A hedge may start anywhere in the picture and run past its right end, so the picture has to
    // repeat along u.
    standing.Flags &= ~static_cast<uint32_t>(MaterialFlag::ClampU);
    AddPainted(level, "HEDGEROW", PaintHedgerow(), standing);
    AddPainted(level, "FIELD_WALL", PaintFieldWall(), standing);
}

void PutOnCountry(Spot in, const Country& country, float reach, const std::function<bool(float x, float z)>& isThere)
{
    constexpr int rowsOfMesh = 6;

    // Two spare fields make up for rounding, shifted rows and bends. A reach of 60 with fields of
    // 6 gives 12, so columns x - 12 to x + 11.
    const int fields = static_cast<int>(reach / country.FieldSize) + 2, x = static_cast<int>(country.Middle.x / country.FieldSize),
              z = static_cast<int>(country.Middle.y / country.FieldSize);
    // Each six rows get a builder, and so a shape, of their own. Strips are always full: 22 rows
    // take four of them, and the last runs two rows further.
    for (int first = z - fields; first < z + fields; first += rowsOfMesh) {
        Builder builder(country, isThere);
        for (int row = first; row < first + rowsOfMesh; ++row)
            for (int column = x - fields; column < x + fields; ++column)
                builder.Add(column, row);
        BuildInPlace(in, Unsolid(builder.Things));
    }
}
