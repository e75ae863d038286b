#include "LIBPC_Common/Renderer/LodPc_K.h"

#include "LIBPC_Common/Renderer/LodPcData_K.h"
#include "LIBPC_Common/Renderer/MirrorPair.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"

void LodPc_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    if (SubObjects.IsEmpty())
        return;
    Lod_K::Prepare(context, datas);
    auto* const          lodDatas   = dynamic_cast<LodData_K*>(datas);
    Object_K* const      level      = SubObjects[context.LodLevel].Get();
    ObjectDatas_K* const levelDatas = lodDatas ? lodDatas->GetSubData(context.LodLevel) : nullptr;
    if (context.Alpha < DrawContext_K::LeastAlpha || !level || !levelDatas)
        return;

    level->Flags.Put(ObjectFlag::MiddleLayer, Flags.Has(ObjectFlag::MiddleLayer));
    level->Prepare(context, levelDatas);
    if (!gData.MainRdr->Flags.Has(RenderFlag::FixedLight) && lodDatas->Ground
        && lodDatas->Flags.Has({ DataFlag::GroundLit, DataFlag::GroundShadow })
        && (level->Type == GeometryType::Mesh || level->Type == GeometryType::Skin))
        DrawMirrored(context, *lodDatas, *level, *levelDatas);
    level->Flags.Clear(ObjectFlag::MiddleLayer);
}

void LodPc_K::DrawMirrored(DrawContext_K& context, const LodData_K& datas, Object_K& level, ObjectDatas_K& levelDatas) const
{
    auto* const pair = dynamic_cast<MirrorPair*>(&levelDatas);
    if (!pair)
        return;
    const Mat4x4&            world  = context.Node->GetWorldMatrix();
    Vec3f                    normal = K_UpAxis, point = world.TransformPoint(datas.Ground->LocalPoint);
    const LightData_K* const light = datas.Ground->CurrentLight.Get();
    if (datas.Flags.Has(DataFlag::GroundShadow) && light) {
        normal = -light->Direction;
        point  = light->Position;
    }
    const Mat4x4 mirror = K_PlaneReflectionMatrix({ normal.x, normal.y, normal.z, -normal.DotProduct(point) });
    pair->SetReflectionMatrices(mirror, world * mirror);
    context.Pass.Set(DrawPass::Mirror);
    level.Prepare(context, &levelDatas);
    context.Pass.Clear(DrawPass::Mirror);
    gData.MainRdr->SetWorld(world);  // what sets none of its own mustn't be taken for a mirror image
}

void LodPcData_K::Draw(DrawContext_K& context)
{
    const auto* const lod    = dynamic_cast<const Lod_K*>(context.Node->Object);
    Object_K* const   shadow = lod ? lod->Shadow.Get() : nullptr;
    if (shadow && Skeleton && !Flags.Has(DataFlag::NoShadow))
        shadow->Hook12(context, Skeleton.Get());
}
