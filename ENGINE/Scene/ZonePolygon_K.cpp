#include "Scene/ZonePolygon_K.h"

#include "Kernel/ReadCursor_K.h"

void ZonePolygon_K::Load(ReadCursor_K& cursor)
{
    constexpr size_t storedBox = 64;

    Min = cursor.Read<Vec2f>();
    Max = cursor.Read<Vec2f>();
    cursor.Skip(2 * sizeof(uint32_t));
    Points.Load(cursor);
    cursor.Skip(cursor.ReadCount(storedBox) * storedBox);
}

bool ZonePolygon_K::Contains(float x, float z) const
{
    if (!(x >= Min.x && x <= Max.x && z >= Min.y && z <= Max.y))
        return false;

    // Inside when a line to one side crosses the outline an odd number of times.
    bool inside = false;
    for (int i = 0, before = Points.GetCount() - 1; i < Points.GetCount(); before = i++) {
        const Vec2f a = Points[before], b = Points[i];
        if ((a.y > z) != (b.y > z) && x < (b.x - a.x) * (z - a.y) / (b.y - a.y) + a.x)
            inside = !inside;
    }
    return inside;
}
