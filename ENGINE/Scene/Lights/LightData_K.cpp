/*
 * Stores, loads and copies what a node knows of its directional light, and hands out the default
 * light of the system data.
 */
#include "Scene/Lights/LightData_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/SystemDatas_K.h"

LightData_K* LightData_K::GetDefault()
{
    return gData.SystemDatas ? gData.SystemDatas->DefaultLight.Get() : nullptr;
}

void LightData_K::Load(ReadCursor_K& cursor)
{
    ObjectDatas_K::Load(cursor);
    LoadLight(cursor);
}

// Apart from Load so that the light's fields can be read without those of the base class. The
// order of the reads is the stored order.
void LightData_K::LoadLight(ReadCursor_K& cursor)
{
    Direction  = cursor.Read<Vec3f>();
    LightColor = cursor.Read<Vec3f>();
    Position   = cursor.Read<Vec3f>();
    LightFlags = FlagSet<ObjectFlag>::FromWord(cursor.Read<uint32_t>());
    Ambient    = cursor.Read<Vec3f>();
}

void LightData_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    const HandleTo<LightData_K> copy = gData.ClassMgr->New<LightData_K>("LightData_K");
    // Set before the base class copies, since that call works on the target.
    target                           = copy;
    ObjectDatas_K::CopyTo(target, object);
    copy->Direction  = Direction;
    copy->LightColor = LightColor;
    copy->Position   = Position;
    copy->LightFlags = LightFlags;
    copy->Ambient    = Ambient;
}
