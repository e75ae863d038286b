/*
 * Loads a ground outline with its bounding box and tells whether a point lies in it.
 */
#include "Scene/ZonePolygon_K.h"

#include "Base/ReadCursor_K.h"
#include "Collision/Primitives.h"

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
    // Written as a negated test so that a NaN coordinate is turned away here, too.
    if (!(x >= Min.x && x <= Max.x && z >= Min.y && z <= Max.y))
        return false;
    return K_PointInPolygon2D({ x, z }, { Points.Data(), static_cast<size_t>(Points.GetCount()) });
}
