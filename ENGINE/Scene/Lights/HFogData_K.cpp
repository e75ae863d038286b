/*
 * Keeps the state of a fog for one node and turns it into a plane whose product with a point tells
 * the height within the fog.
 */
#include "Scene/Lights/HFogData_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

void HFogData_K::Load(ReadCursor_K& cursor)
{
    ObjectDatas_K::Load(cursor);
    WorldMatrix = cursor.Read<Mat4x4>();
    FogColor    = cursor.Read<Vec3f>();
    Enabled     = cursor.Read<bool>();
}

void HFogData_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    // The target must hold the copy before the base class gets it to fill in its share.
    const HandleTo<HFogData_K> copy(gData.ClassMgr->NewObjectNamed(K_NameCrc("HFogData_K"), GetNameId()));
    target = copy;
    ObjectDatas_K::CopyTo(target, object);
    copy->WorldMatrix = WorldMatrix;
    copy->FogColor    = FogColor;
    copy->Enabled     = Enabled;
}

Vec4f K_FogPlane(const Mat4x4& fog)
{
    // Dividing by the squared length makes the top come out as 1: ground at y = 10 and up (0, 4,
    // 0) give y / 4 - 2.5, which is 1 at y = 14.
    const Vec3f up = fog.GetRow(1), normal = up * K_InverseOrZero(up.GetNorm2());
    return { normal.x, normal.y, normal.z, -normal.DotProduct(fog.GetTranslation()) };
}

Vec4f K_ComputeFogPlane(const Mat4x4& view, const HFogData_K* fog)
{
    return fog && fog->Enabled ? K_FogPlane(fog->WorldMatrix * view) * 256 : Vec4f{ 0, 0, 0, 255 };
}
