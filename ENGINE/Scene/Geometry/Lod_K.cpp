/*
 * Loads an object with several levels of detail, picks the level to draw and keeps its bounds.
 * Load reads the links in their stored order and PostLoad1 resolves them afterwards. For drawing,
 * Prepare writes fade, level, fog and light to the context. A level and its data share one index:
 * SubObjects[i] goes with slot i of the node's LodData_K. InvalidateBounds marks the object and
 * its levels, and a later UpdateBounds widens the bounds by the skins first and the shapes after
 * them.
 */
#include "Scene/Geometry/Lod_K.h"

#include "Animation/OwnNames.h"
#include "Base/ReadCursor_K.h"
#include "Collision/Sphere.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Skin_K.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <cmath>

namespace {

template <class Shape>
const Shape* Next(const DynArray_K<Shape, 4>& shapes, int& at, const Lod_K::ShapeFilter& filter)
{
    // A negative place finds nothing and stays as it is.
    if (at < 0)
        return nullptr;
    while (at < shapes.GetCount()) {
        // The place moves on before the test, so the next call begins behind the shape returned.
        // If only shape 1 of 4 fits, a call from 0 returns it and leaves 2; the next one runs to 4
        // and returns null.
        const Shape& shape = shapes[at++];
        if (filter.Takes(shape.Flags, shape.Id))
            return &shape;
    }
    return nullptr;
}

ColSphere_K ReadSphere(ReadCursor_K& cursor)
{
    const auto sphere = cursor.Read<Vec4f>();
    // Declarators are initialised from left to right, so the flags are read before the id.
    const auto flags = cursor.Read<uint32_t>(), id = cursor.Read<uint32_t>();
    return { sphere, flags, id };
}

template <class Shapes>
int Count(const Shapes& shapes, const Lod_K::ShapeFilter& filter)
{
    int count = 0;
    // Next moves the place itself, so the loop has no step of its own.
    for (int at = 0; Next(shapes, at, filter);)
        ++count;
    return count;
}

}  // namespace

// ---- Loading -----------------------------------------------------------------------------------------

void Lod_K::Load(ReadCursor_K& cursor)
{
    // Anything but 0 says that an attached sphere follows.
    if (cursor.Read<uint32_t>() != 0) {
        // The bone is stored in front of its sphere and has to be read first, although BoneSphere
        // takes it last.
        const auto bone = cursor.Read<int32_t>();
        AttachedSphere  = BoneSphere{ ReadSphere(cursor), bone };
    }
    LoadShapes(cursor);
    NearFade      = cursor.Read<float>();
    FarCut        = cursor.Read<float>();
    LevelDistance = cursor.Read<float>();
    SubObjects.Load(cursor);
    Shadow.Load(cursor);
    K_ForOwnNames(*this, IsSkinned(),
                  [&](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.Load(owner, kind, cursor); });
    UserDefine.Load(cursor);
}

void Lod_K::PostLoad1()
{
    Object_K::PostLoad1();
    SubObjects.Resolve(*this);
    Shadow.Resolve(*this);
    UserDefine.Resolve(*this);
    // Passes IsSkinned() just as Load does, so the names resolved are those that were loaded, as
    // long as the Enabled flag has not changed in between.
    K_ForOwnNames(*this, IsSkinned(), [](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.ResolveLinks(owner, kind); });
}

// Leaves the entries under the object's own names alone; the destructor removes those.
void Lod_K::ReleaseData()
{
    ReleaseShapes();
    AttachedSphere.reset();
    NearFade      = 0;
    FarCut        = 0;
    // Back to 1 and not to 0, because ChooseLevel divides by it.
    LevelDistance = 1;
    SubObjects.Clear(true);
    Shadow     = {};
    UserDefine = {};
}

Lod_K::~Lod_K()
{
    // Passes true instead of IsSkinned(), so what is removed does not depend on the flag at this
    // time.
    K_ForOwnNames(*this, true, [](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.RemoveEntry(owner, kind); });
}

bool Lod_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    SubObjects.MarkUsed();
    Shadow.MarkUsed();
    UserDefine.MarkUsed();
    K_ForOwnNames(*this, true, [](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.MarkUsed(owner, kind); });
    return true;
}

// ---- Levels ------------------------------------------------------------------------------------------

void Lod_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    context.Fade({ FarFadeStart, NearFade, FarCut }, datas);
    context.LodLevel = ChooseLevel(context, datas);
    if (auto* const data = dynamic_cast<LodData_K*>(datas)) {
        if (data->Flags.Has(DataFlag::NoFog))
            context.FogEnv = nullptr;
        if (data->Ground)
            data->ResolveLight(context);
    }
}

int Lod_K::ChooseLevel(const DrawContext_K& context, const ObjectDatas_K* datas) const
{
    if (SubObjects.GetCount() < 2 || (datas && datas->Flags.Has(DataFlag::FirstLevelOnly)))
        return 0;
    // Distance measured in units of where the second level begins. That point moves out with the
    // node's scale: a node twice as large changes level at twice the distance.
    const float steps = context.GetDistance() / (context.LodFactor * LevelDistance * (context.Node->WorldScale * context.InvDTang));
    // ilogb is the whole part of the base 2 logarithm: steps from 1 to below 2 give level 1, from
    // 2 to below 4 level 2. At 5 it would be level 3, which an object with three levels cuts to 2.
    // The limit of 1e9 keeps infinity out of ilogb, whose result would overflow with the + 1.
    return steps >= 1 ? std::min(std::ilogb(K_MinFloat(steps, 1e9f)) + 1, SubObjects.GetCount() - 1) : 0;
}

// ---- Shapes ------------------------------------------------------------------------------------------

const ColSphere_K* Lod_K::NextSphere(int& at, const ShapeFilter& filter) const
{
    return Next(Spheres, at, filter);
}

const ColBox_K* Lod_K::NextBox(int& at, const ShapeFilter& filter) const
{
    return Next(Boxes, at, filter);
}

int Lod_K::CountSpheresByFlags(uint32_t anyOf, uint32_t excluded) const
{
    // An Id of 0 lets every name pass. With all bits set in anyOf, shapes without any flag count
    // too.
    return Count(Spheres, { 0, anyOf, excluded });
}

int Lod_K::CountBoxesByFlags(uint32_t anyOf, uint32_t excluded) const
{
    return Count(Boxes, { 0, anyOf, excluded });
}

// Takes the pose from the data of level 0, whichever level is drawn. Null too when the node has no
// such data.
const Mat4x4* Lod_K::GetAttachedBoneMatrix(const Node_K& node) const
{
    if (!AttachedSphere || AttachedSphere->Bone < 0)
        return nullptr;
    const auto* const          datas    = dynamic_cast<const LodData_K*>(node.ObjectDatas);
    const ObjectDatas_K* const skeleton = datas ? datas->GetSubData(0) : nullptr;
    return skeleton ? skeleton->GetBoneMatrix(AttachedSphere->Bone) : nullptr;
}

bool Lod_K::GetAttachedSphereLocal(const Node_K& node, Vec4f& sphere) const
{
    if (!AttachedSphere)
        return false;
    const Mat4x4* const bone = GetAttachedBoneMatrix(node);
    // Without a matrix the sphere is used as stored. That covers bone -1 as well as a node whose
    // pose data is absent, and the answer is still true.
    sphere                   = bone ? Sphere::Transform(*bone, AttachedSphere->Sphere) : AttachedSphere->Sphere;
    return true;
}

bool Lod_K::GetAttachedSphere(const Node_K& node, Vec4f& sphere) const
{
    if (!GetAttachedSphereLocal(node, sphere))
        return false;
    sphere = Sphere::Transform(node.GetWorldMatrix(), sphere);
    return true;
}

void Lod_K::UpdateBounds(ObjectDatas_K* datas)
{
    const auto* const lodDatas = dynamic_cast<const LodData_K*>(datas);
    for (int i = 0; i < SubObjects.GetCount(); ++i) {
        Object_K* const skin = SubObjects[i].Get();
        if (skin && skin->Type == GeometryType::Skin) {
            // The skin's own sphere has to be brought up to date with its data before this object
            // grows by it. Levels of other types add nothing.
            skin->UpdateBounds(lodDatas ? lodDatas->GetSubData(i) : nullptr);
            GrowBounds(skin->BSphere);
        }
    }
    Flags.Clear(ObjectFlag::NewBounds);  // shapes only ever widen them
    for (const ColSphere_K& sphere : Spheres)
        GrowBounds(sphere.Sphere);
    for (const ColBox_K& box : Boxes) {
        const Vec3f centre = box.GetCentre();
        // The half diagonal reaches every corner however the box is turned: half extents of 1, 2
        // and 2 give a radius of 3.
        GrowBounds({ centre.x, centre.y, centre.z, box.HalfExtents.GetNorm() });
    }
    for (const ColCylinder_K& cylinder : Cylinders) {
        const Vec3f centre = cylinder.Base.AddScaled(cylinder.Length / 2, cylinder.Axis);
        // The sphere sits halfway along the axis and reaches the rims: length 8 and radius 3 give
        // hypot(4, 3) = 5.
        GrowBounds({ centre.x, centre.y, centre.z, std::hypot(cylinder.Length / 2, cylinder.Radius) });
    }
}

void Lod_K::InvalidateBounds(ObjectDatas_K* datas)
{
    const auto* const lodDatas = dynamic_cast<const LodData_K*>(datas);
    Flags.Set(ObjectFlag::NewBounds);
    // Null levels are skipped but still counted, so that i keeps naming the matching data.
    for (int i = 0; i < SubObjects.GetCount(); ++i) {
        Object_K* const level = SubObjects[i].Get();
        if (!level)
            continue;
        level->Flags.Set(ObjectFlag::NewBounds);
        if (auto* const skin = dynamic_cast<Skin_K*>(level))
            skin->FlagPartsForLod(lodDatas ? lodDatas->GetSubData(i) : nullptr);
    }
}
