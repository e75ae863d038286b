/*
 * Walks over the levels of a navigation graph to load them or to change the flags of their
 * vertices in bulk. ComputeSurfaceFlags saves its flags, while SetFlagsInVolume works on top
 * without saving, so RestoreAllFlags undoes the boxes but not the ground.
 */
#include "Scene/Navigation/Graph_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Base/ReadCursor_K.h"
#include "Collision/CollisionHit_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/World_K.h"

void Graph_K::Load(ReadCursor_K& cursor)
{
    cursor.Skip(4);
    constexpr size_t smallestLevel = 64;
    const uint32_t   count         = cursor.ReadCount(smallestLevel);
    cursor.Skip(4);

    Levels.Clear();
    Levels.SetSize(static_cast<int>(count));
    for (GraphLevel_K& level : Levels)
        if (!level.Load(cursor)) {
            // An empty level takes the place of one that failed, so that nothing half read stays.
            level = {};
            cursor.Fail();
        }
    cursor.Skip(4);
}

int Graph_K::AddLevel(const GraphLevel_K& level)
{
    constexpr int cellsPerSide = 10;
    const int     index        = Levels.Add(level);
    Levels[index].BuildGrid(cellsPerSide);
    return index;
}

void Graph_K::SetFlagsInVolume(const ColBox_K& box, FlagSet<VertexFlag> clear, FlagSet<VertexFlag> set, FlagSet<VertexFlag> toggle)
{
    for (GraphLevel_K& level : Levels)
        for (int i = 0; i < level.GetVertexCount(); ++i) {
            const GraphLevel_K::Vertex& vertex = level.GetVertex(i);
            if (!box.ContainsPoint(vertex.Position))
                continue;
            FlagSet<VertexFlag> flags = (vertex.Flags | set) & ~clear;
            flags.Toggle(toggle);
            if (flags.Has(VertexFlag::NeverBlocked))
                flags.Clear(VertexFlag::Blocked);
            // Clearing the complement and then setting makes the vertex hold exactly these flags;
            // unsaved, they go with the next RestoreAllFlags.
            level.ClearFlags(i, ~flags, false);
            level.SetFlags(i, flags, false);
        }
}

void Graph_K::RestoreAllFlags()
{
    for (GraphLevel_K& level : Levels)
        level.RestoreFlags();
}

void Graph_K::ComputeSurfaceFlags(World_K& world)
{
    for (GraphLevel_K& level : Levels) {
        level.ResetCosts();
        for (int i = 0; i < level.GetVertexCount(); ++i) {
            // The ray starts 0.5 above the vertex and is 3.5 long, so it finds ground down to 3
            // below it.
            const Vec3f    above = level.GetVertex(i).Position + 0.5f * K_UpAxis;
            const Segment  down{ above, 3.5f, -K_UpAxis, 0 };
            CollisionHit_K hit;
            if (world.QueryRay(down, hit, { ~0u, HitKind::MeshShapes }, {}))
                level.SetFlags(i, FlagSet<VertexFlag>::FromWord(gData.ScriptMgr->GetGroundNavFlags(hit.Flags, hit.Kind)), true);
        }
    }
}
