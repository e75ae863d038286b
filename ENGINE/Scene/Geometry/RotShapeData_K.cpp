/*
 * Loads, copies and switches what one node keeps for its shapes: a flag word and a spot each, in
 * two arrays of equal length.
 */
#include "Scene/Geometry/RotShapeData_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

void RotShapeData_K::Load(ReadCursor_K& cursor)
{
    // Both arrays are filled as raw bytes, so these sizes must match the stored ones; a spot is
    // seven floats.
    static_assert(sizeof(FlagSet<ShapeFlag>) == 2 && sizeof(Spot) == 28);
    ObjectDatas_K::Load(cursor);
    const auto count = static_cast<int>(cursor.ReadCount(sizeof(uint16_t) + sizeof(Spot)));
    ShapeFlags.SetSize(count);
    Spots.SetSize(count);
    cursor.ReadInto(std::span(ShapeFlags.Data(), static_cast<size_t>(count)));
    cursor.ReadInto(std::span(Spots.Data(), static_cast<size_t>(count)));
}

void RotShapeData_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    const HandleTo<RotShapeData_K> copy(gData.ClassMgr->NewObjectNamed(K_NameCrc("RotShapeData_K"), GetNameId()));
    target = copy;
    ObjectDatas_K::CopyTo(target, object);
    copy->ShapeFlags = ShapeFlags;
    copy->Spots      = Spots;
}

void RotShapeData_K::SetHidden(int shape, bool isHidden)
{
    // A number past the end matches no shape and changes nothing.
    for (int i = 0; i < ShapeFlags.GetCount(); ++i)
        if (shape < 0 || i == shape)
            ShapeFlags[i].Put(ShapeFlag::Hidden, isHidden);
}
