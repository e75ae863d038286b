/*
 * Loads, resolves and releases a mesh, and sets its fade for drawing. The data is read in stored
 * order; PostLoad1 then resolves the materials, and PostLoad2 turns node names into indices.
 * AfterReload resolves the materials alone.
 */
#include "Scene/Geometry/Mesh_K.h"

#include "Animation/AnimationManager_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/DistanceFade.h"

void Mesh_K::Load(ReadCursor_K& cursor)
{
    // What an empty list still takes in bytes: a count and two words for an index list, the count
    // alone for a pair list.
    constexpr size_t smallestIndexList = 12, smallestPairList = 4;

    Points_K::Load(cursor);
    TexCoords.Load(cursor);
    Normals.Load(cursor);

    IndexLists.LoadCount(cursor, smallestIndexList);
    for (MeshIndexList& list : IndexLists) {
        list.Indices.Load(cursor);
        list.NodeWord  = cursor.Read<uint32_t>();
        list.ExtraWord = cursor.Read<uint32_t>();
    }
    // The names follow in a run of their own behind all the lists, and replace the words read
    // above.
    if (Flags.Has(ObjectFlag::AnimatedNodes))
        for (MeshIndexList& list : IndexLists)
            list.NodeWord = cursor.Read<Name_K>();
    PairLists.LoadCount(cursor, smallestPairList);
    for (DynArray_K<Pair>& list : PairLists)
        list.Load(cursor);

    Materials.Load(cursor);
    NearFade = cursor.Read<float>();
    FarCut   = cursor.Read<float>();
    Reserved = cursor.Read<Record>();

    LoadShapes(cursor);
    // The tree is given the number of materials, so they have to be loaded before it.
    CollisionTree.Load(cursor, Materials.GetCount());
}

void Mesh_K::PostLoad1()
{
    Points_K::PostLoad1();
    Materials.Resolve(*this);
}

void Mesh_K::PostLoad2()
{
    if (Flags.Has(ObjectFlag::AnimatedNodes) && gData.AnimationMgr)
        for (MeshIndexList& list : IndexLists)
            list.NodeWord = static_cast<uint32_t>(gData.AnimationMgr->GetNodeNameIndex(list.NodeWord));
}

void Mesh_K::AfterReload()
{
    Materials.Resolve(*this);
}

void Mesh_K::ReleaseData()
{
    Points_K::ReleaseData();
    Normals.Clear();
    TexCoords.Clear();
    IndexLists.Clear();
    PairLists.Clear();
    Materials.Clear();
    ReleaseShapes();
    CollisionTree.Release();
}

bool Mesh_K::MarkUsed()
{
    if (!Points_K::MarkUsed())
        return false;
    Materials.MarkUsed();
    return true;
}

void Mesh_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    context.Fade({ FarFadeStart, NearFade, FarCut }, datas);
}
