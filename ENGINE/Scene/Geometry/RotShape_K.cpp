/*
 * Loads shapes whose points, corners and material numbers share one index, and ties them to
 * animated materials. Load reads the lists, PostLoad1 resolves the links, and PostLoad2 turns node
 * names into indices when the nodes are animated.
 */
#include "Scene/Geometry/RotShape_K.h"

#include "Animation/AnimationManager_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/DistanceFade.h"

#include <algorithm>

void RotShape_K::Load(ReadCursor_K& cursor)
{
    Points_K::Load(cursor);
    MaterialIndices.Load(cursor);
    // With animated nodes a second run of the same length follows and overwrites the first; it
    // holds names until PostLoad2.
    if (Flags.Has(ObjectFlag::AnimatedNodes))
        cursor.ReadInto(std::span(MaterialIndices.Data(), static_cast<size_t>(MaterialIndices.GetCount())));
    DynArray_K<Vec3f> corners;
    corners.Load(cursor);
    ShapeCorners.SetSize(corners.GetCount() / 2);
    for (int i = 0; i < ShapeCorners.GetCount(); ++i)
        ShapeCorners[i] = { corners[2 * i], corners[2 * i + 1] };
    Pairs.Load(cursor);
    Anims.Load(cursor);
    NearFade   = cursor.Read<float>();
    IsOriented = cursor.Read<uint16_t>() != 0;
    // The shortest list decides, so a shape below the count is valid in all three: 10 points, 9
    // corner pairs and 8 materials give 8 shapes.
    ShapeCount = std::min({ Points.GetCount(), ShapeCorners.GetCount(), MaterialIndices.GetCount() });
}

void RotShape_K::PostLoad1()
{
    Points_K::PostLoad1();
    Anims.Resolve(*this);
}

void RotShape_K::PostLoad2()
{
    // The names are replaced in place, so this may run only once for each load; a second pass
    // would look up indices as names.
    if (Flags.Has(ObjectFlag::AnimatedNodes) && gData.AnimationMgr)
        for (uint32_t& name : MaterialIndices)
            name = static_cast<uint32_t>(gData.AnimationMgr->GetNodeNameIndex(name));
}

void RotShape_K::ReleaseData()
{
    Points_K::ReleaseData();
    MaterialIndices.Clear();
    ShapeCorners.Clear();
    Pairs.Clear();
    Anims.Clear();
    ShapeCount = 0;
}

bool RotShape_K::MarkUsed()
{
    if (!Points_K::MarkUsed())
        return false;
    Anims.MarkUsed();
    return true;
}

Material_K* RotShape_K::GetShapeMaterial(int shape) const
{
    const uint32_t              index = MaterialIndices[shape];
    // A number past the list gives null, as does an empty link.
    const MaterialAnim_K* const anim  = index < static_cast<uint32_t>(Anims.GetCount()) ? Anims[index].Get() : nullptr;
    return anim ? anim->Material.Get() : nullptr;
}

int RotShape_K::FindMaterial(const MaterialAnim_K& anim) const
{
    const auto* const found = std::find_if(Anims.begin(), Anims.end(), [&](const LinkTo<MaterialAnim_K>& own) {
        return own && own->Material.GetHandle() == anim.Material.GetHandle();
    });
    return found == Anims.end() ? -1 : static_cast<int>(found - Anims.begin());
}

void RotShape_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    context.Fade({ FarFadeStart, NearFade, 0 }, datas);
}
