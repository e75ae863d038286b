/*
 * Reads the flags and colour of a geometry object's data and copies both into the instance of one
 * node.
 */
#include "Scene/ObjectDatas_K.h"

#include "Base/Assert_K.h"
#include "Base/ReadCursor_K.h"
#include "Scene/Object_K.h"

void ObjectDatas_K::Load(ReadCursor_K& cursor)
{
    Flags = FlagSet<DataFlag>::FromWord(cursor.Read<uint32_t>());
    Color = cursor.Read<Vec4f>();
}

void ObjectDatas_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    ObjectDatas_K* const copy = target.Get();
    K_Assert(copy != nullptr, "_ObjectDatasHdl.IsValid()");
    copy->Color = Color;
    // Marked here, so that the source needn't be an instance itself.
    copy->Flags = Flags | DataFlag::Instance;
    copy->SetName(GetNameId(), true);
}
