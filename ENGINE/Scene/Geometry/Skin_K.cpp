/*
 * Binds meshes to bones: it loads the parts and their weighted influences, grows bounds from the
 * current pose, and passes collision queries on to the skeleton. The skeleton comes in as the
 * node's data, and with data of another type the bounds stay as they are and queries meet nothing.
 * Resources kept under the skin's own names live in managers, so loading, resolving, marking and
 * removal are each passed on to them.
 */
#include "Scene/Geometry/Skin_K.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/OwnNames.h"
#include "Animation/Skel_K.h"
#include "Base/ReadCursor_K.h"
#include "Collision/HitKind.h"
#include "Collision/Sphere.h"
#include "Kernel/Globals_K.h"
#include "Scene/Geometry/Points_K.h"
#include "Scene/Node_K.h"

#include <vector>

namespace {

constexpr size_t StoredPair = 8;  ///< bytes of the pairs that only the tools read

bool AsksForBones(CollisionMask include)
{
    return (include.Kinds & (HitKind::BoneBox | HitKind::BonePoint)) != 0;
}

}  // namespace

Skin_K::~Skin_K()
{
    // ReleaseData doesn't remove these entries, so they must go here, with their owner.
    K_ForOwnNames(*this, true, [](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.RemoveEntry(owner, kind); });
}

void Skin_K::Load(ReadCursor_K& cursor)
{
    Object_K::Load(cursor);
    Parts.Load(cursor);
    cursor.Skip(cursor.ReadCount(StoredPair) * StoredPair);
    LoadBoneEntries(cursor);
    // A stored flag tells whether resources under the skin's own names follow.
    if (cursor.Read<bool>())
        K_ForOwnNames(*this, true, [&](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.Load(owner, kind, cursor); });
}

void Skin_K::LoadBoneEntries(ReadCursor_K& cursor)
{
    // Least stored sizes: a name and a count make 8 bytes; a part number of 2 bytes and two counts
    // make 10.
    constexpr size_t smallestEntry = 8, smallestPart = 10;
    BoneEntries.LoadCount(cursor, smallestEntry);
    for (BoneEntry& entry : BoneEntries) {
        entry.Bone = gData.AnimationMgr->GetBoneNameIndex(cursor.Read<Name_K>());
        entry.Parts.LoadCount(cursor, smallestPart);
        for (PartInfluences& part : entry.Parts) {
            part.Part = cursor.Read<uint16_t>();
            part.Points.Load(cursor);
            cursor.Skip(cursor.ReadCount(StoredPair) * StoredPair);
        }
    }
}

void Skin_K::PostLoad1()
{
    Object_K::PostLoad1();
    AfterReload();
}

// Shared by the first load and by a reload, as links to parts and named resources need resolving
// after both.
void Skin_K::AfterReload()
{
    Parts.Resolve(*this);
    K_ForOwnNames(*this, true, [](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.ResolveLinks(owner, kind); });
}

void Skin_K::ReleaseData()
{
    Object_K::ReleaseData();
    Parts.Clear(true);
    BoneEntries.Clear(true);
}

bool Skin_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    Parts.MarkUsed();
    K_ForOwnNames(*this, true, [](ClassNameResManager_K& manager, Name_K owner, Name_K kind) { manager.MarkUsed(owner, kind); });
    return true;
}

// ---- Bounds --------------------------------------------------------------------------------------------

void Skin_K::UpdateBounds(ObjectDatas_K* datas)
{
    auto* const skeleton = dynamic_cast<Skel_K*>(datas);
    if (!skeleton)
        return;
    for (int i = 0; i < Parts.GetCount(); ++i) {
        auto* const mesh = dynamic_cast<Points_K*>(Parts[i].Get());
        if (!mesh || mesh->Points.IsEmpty())
            continue;
        // Weighted sums build up here from zero, one for each point of the mesh.
        std::vector<Vec3f> places(static_cast<size_t>(mesh->Points.GetCount()));
        for (const BoneEntry& entry : BoneEntries) {
            BoneNode_K* const       original = skeleton->GetOriginalNode(entry.Bone);
            const BoneNode_K* const bone     = skeleton->GetBone(entry.Bone);
            if (!original || !bone)
                continue;
            // The inverse matrix of the original node takes a point into the bone's space, and the
            // bone's present matrix takes it back out to where it stands now.
            const Mat4x4 skinning = original->GetInvWorldMatrix() * bone->GetWorldMatrix();
            for (const PartInfluences& part : entry.Parts) {
                for (const Influence& influence : part.Points) {
                    // The entries cover all parts, so those of other meshes are passed over; the
                    // size test keeps a point number from writing past the end. Weights 0.75 and
                    // 0.25 on places x = 4 and x = 8 give 3 + 2 = 5.
                    if (part.Part == i && influence.Point < places.size())
                        places[influence.Point] += influence.Weight * skinning.TransformPoint(mesh->Points[influence.Point]);
                }
            }
        }
        // The mesh must grow first, since the skin then takes in the mesh's whole sphere.
        mesh->GrowBounds(Sphere::FromPoints(places));
        GrowBounds(mesh->BSphere);
    }
    if (skeleton->ComputeBound())
        GrowBounds(skeleton->BSphere);
}

void Skin_K::FlagPartsForLod(ObjectDatas_K* datas)
{
    if (datas)
        datas->Flags.Set(DataFlag::NewBounds);
    for (const LinkTo<Object_K>& part : Parts) {
        if (part)
            part->Flags.Set(ObjectFlag::NewBounds);
    }
}

// ---- Collision -----------------------------------------------------------------------------------------

bool Skin_K::QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                      CollisionMask exclude)
{
    auto* const skeleton = AsksForBones(include) ? dynamic_cast<Skel_K*>(datas) : nullptr;
    // The node's sphere is tested first, which spares the bones for rays that pass by. QuerySphere
    // has no such step and goes straight to the skeleton.
    return skeleton && Sphere::IntersectsSegment(ray, node.BSphere) && skeleton->RayQuery(node, ray, hit, include, exclude);
}

bool Skin_K::QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                         CollisionMask exclude)
{
    auto* const skeleton = AsksForBones(include) ? dynamic_cast<Skel_K*>(datas) : nullptr;
    return skeleton && skeleton->ContactQuery(node, sphere, contacts, include, exclude);
}
