/*
 * Collects the nodes over a growing rectangle of ground and marks each with a flag, so that asking
 * whether the zone holds a node needs no search. The constructor claims one of two marks, adding a
 * node sets it, and the destructor clears it from the nodes before giving it back for another
 * zone.
 */
#include "Scene/SeadZone_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Object_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"

SeadZone_K::SeadZone_K(World_K& world, FlagSet<NodeFlag> required, FlagSet<NodeFlag> excluded)
    : World(world), Required(required), Excluded(excluded)
{
    FlagSet<NodeFlag>& taken = gData.WorldMgr->ZoneMarks;
    K_Assert(!taken.HasAll({ NodeFlag::InZone, NodeFlag::InOtherZone }), "SeadZonesCount<=1", "Trop de SeadZones");
    Mark = taken.Has(NodeFlag::InZone) ? NodeFlag::InOtherZone : NodeFlag::InZone;
    taken.Set(Mark);
}

SeadZone_K::SeadZone_K(World_K& world) : SeadZone_K(world, NodeFlag::InQueries, world.GetHiddenFlags()) {}

SeadZone_K::~SeadZone_K()
{
    Clear();
    gData.WorldMgr->ZoneMarks.Clear(Mark);
}

void SeadZone_K::Clear()
{
    // Writes to every listed node, so none may be destroyed while it is listed.
    for (Node_K* node : Nodes)
        node->Flags.Clear(Mark | NodeFlag::InZoneBySubtree);
    Nodes.Clear(true);
    HasBox = false;
}

bool SeadZone_K::Covers(const Vec2f& min, const Vec2f& max) const
{
    return HasBox && min.x >= Min.x && min.y >= Min.y && max.x <= Max.x && max.y <= Max.y;
}

void SeadZone_K::Extend(const Vec2f& min, const Vec2f& max)
{
    if (Covers(min, max))
        return;
    if (HasBox) {
        // The box becomes the union: 0..10 extended by 20..30 gives 0..30, and nodes in the gap
        // are collected too.
        Min = Vec2f::Min(Min, min);
        Max = Vec2f::Max(Max, max);
    } else {
        Min    = min;
        Max    = max;
        HasBox = true;
        if (Node_K* const ground = World.GetGroundNode())  // lies under everything
            AddNode(*ground);
    }
    const SeadHandle_K& grid = World.CollisionGrid;
    grid.VisitCells(grid.GetCellRange(Min, Max), World.NextVisit(), [&](Node_K& node) {
        if (Takes(node))
            AddNode(node);
        return true;
    });
}

bool SeadZone_K::AddNode(Node_K& node)
{
    if (Holds(node))
        return false;
    node.Flags.Set(Mark);
    Nodes.Add(&node);
    return true;
}

void SeadZone_K::AddNodeTree(Node_K& node)
{
    // Only nodes new to the zone get the subtree flag, but the sons are visited either way.
    if (AddNode(node))
        node.Flags.Set(NodeFlag::InZoneBySubtree);
    for (Node_K* son = node.FirstSon; son; son = son->NextBrother)
        AddNodeTree(*son);
}
