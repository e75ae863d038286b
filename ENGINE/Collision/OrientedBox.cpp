#include "Collision/OrientedBox.h"

#include "Collision/ColBox_K.h"

OrientedBox OrientedBox::FromColBox(const ColBox_K& box)
{
    return { { box.Row0.ToVec3(), box.Row1.ToVec3(), box.Row2.ToVec3() }, box.GetCentre(), box.HalfExtents, box.Radius };
}
