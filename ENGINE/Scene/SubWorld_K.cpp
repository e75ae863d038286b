/*
 * Brings separately loaded node trees and animations into a running world and takes them out
 * again. After the links are resolved, the names in each tree are recorded as a sorted list; on
 * removal the tree is compared with that list and differences are printed. Insertion works in
 * passes over all items, so that the later steps find every tree already hung. Removal can go in
 * two steps: PrepareRemoval detaches the trees but keeps the links, and RemoveFromWorld drops
 * them.
 */
#include "Scene/SubWorld_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Animation/AnimFrame_K.h"
#include "Base/ReadCursor_K.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace {

void PrintNames(const char* kind, Name_K subWorld, const std::vector<Name_K>& names)
{
    if (names.empty())
        return;
    Console_K::PrintError("> Streaming %s Resources <", kind);
    Console_K::PrintError("> On SubLevel %d <", static_cast<int>(subWorld));
    for (const Name_K name : names)
        Console_K::PrintError(" %d", static_cast<int>(name));
}

/// Filing makes a node forget the cells that hide it; these stand where they stood when that was computed.
void FileTree(Node_K& root)
{
    // The handles are collected once and used for both loops, so entry i of hiddenBy belongs to
    // nodes[i] even if filing changes something in the tree.
    DynArray_K<Handle_K> nodes;
    root.CollectHandles(nodes, false);
    std::vector<uint32_t> hiddenBy;
    for (const Handle_K node : nodes)
        hiddenBy.push_back(HandleTo<Node_K>(node)->VisibilityIndex);

    root.UpdateTransform();
    root.InsertInWorld(true);
    for (int i = 0; i < nodes.GetCount(); ++i)
        HandleTo<Node_K>(nodes[i])->VisibilityIndex = hiddenBy[static_cast<size_t>(i)];
}

}  // namespace

// ---- Loading -----------------------------------------------------------------------------------------

void SubWorld_K::Load(ReadCursor_K& cursor)
{
    cursor.Skip(20);
    // 16 + 24 + 8 = 48 bytes, the least that one item takes up in the data.
    constexpr size_t smallestItem = 16 + 24 + 8;
    Items.LoadCount(cursor, smallestItem);
    for (Item& item : Items) {
        item.Parent.Load(cursor);
        item.Node.Load(cursor);
        item.RootNodes.Load(cursor);
        cursor.Skip(4);
        item.Outline.Load(cursor);
    }
    Anims.Load(cursor);
}

void SubWorld_K::PostLoad1()
{
    ResourceObject_K::PostLoad1();
    for (Item& item : Items) {
        item.Parent.Resolve(*this);
        item.Node.Resolve(*this);
        item.RootNodes.Resolve(*this);
    }
    Anims.Resolve(*this);
}

void SubWorld_K::PostLoad2()
{
    for (Item& item : Items) {
        if (Node_K* const node = item.Node.Get())
            node->ProveTree();
        // Must follow the resolving of the links in PostLoad1: without a node the list would come
        // out empty, and everything in the tree would later be reported as unknown.
        item.CollectNames(item.Expected);
    }
}

bool SubWorld_K::MarkUsed()
{
    // False from the base ends the pass here, so the links below aren't followed again.
    if (!ResourceObject_K::MarkUsed())
        return false;
    for (const Item& item : Items) {
        item.Parent.MarkUsed();
        item.Node.MarkUsed();
    }
    Anims.MarkUsed();
    return true;
}

// ---- In the world --------------------------------------------------------------------------------------

void SubWorld_K::InsertInWorld(Game_K& game)
{
    World_K& world = *game.GetWorld();
    for (const LinkTo<AnimFrame_K>& anim : Anims)
        world.AddAnim(anim.GetHandle());

    for (const Item& item : Items) {
        Node_K* const node = item.Node.Get();
        if (!node)
            continue;
        Node_K* const parent = item.Parent.Get();
        // A node that has a father already stays where it is, even when the item names another
        // parent.
        if (!node->Father && parent)
            parent->AddSon(*node, true, true);
        // A tree that hangs nowhere, with neither father nor parent, is not filed and keeps its
        // NoAgent flag.
        if (node->Father) {
            FileTree(*node);
            node->ClearFlags(NodeFlag::NoAgent, true);
        }
        world.ExcludeNodes(*node, true);
    }
    // Rewound once all trees are in place, not tree by tree, since the list of animations is
    // shared by all items.
    for (const LinkTo<AnimFrame_K>& anim : Anims)
        if (anim)
            anim->Rewind();

    for (const Item& item : Items)
        if (Node_K* const node = item.Node.Get()) {
            ObjectDatas_K *const light = node->GetLightEnvironment(), *const fog = node->GetFogEnvironment();
            node->AssignEnvironment(light, fog, true);
        }
    // A pass of its own: when the scripts hear of the first node, the trees of all the other items
    // are hung, filed and lit as well.
    for (const Item& item : Items)
        if (Node_K* const node = item.Node.Get()) {
            game.RegisterNodeTree(node, true, false);
            gData.ScriptMgr->OnSubLevelNodeLinked(game, *node);
        }
}

// The item keeps its link to the node, so the tree stays marked as used after it has left the
// scene. RemoveFromWorld is what lets go of it.
void SubWorld_K::PrepareRemoval(Game_K& game)
{
    for (const Item& item : Items) {
        Node_K* const node = item.Node.Get();
        if (!node)
            continue;
        // Must come first: nodes that the game moved elsewhere are then unregistered and removed
        // with the tree, and ReportChanges doesn't list them as missing.
        item.RestoreRootNodes();
        game.UnRegisterNodeTree(node, true, false);
        item.ReportChanges(GetNameId());
        node->AddFlags(NodeFlag::NoAgent, true);
        game.GetWorld()->ExcludeNodes(*node, false);
        gData.ScriptMgr->OnSubLevelNodeUnlinked(game, *node);
        node->Remove(true, true);
        node->AddFlags(NodeFlag::OutOfWorld, true);
    }
}

// Works with or without PrepareRemoval before it, as it goes by the links alone. A second call
// finds neither nodes nor animations and does nothing.
void SubWorld_K::RemoveFromWorld(Game_K& game)
{
    for (Item& item : Items)
        if (Node_K* const node = item.Node.Get()) {
            game.UnRegisterNodeTree(node, true, false);
            item.ReportChanges(GetNameId());
            node->AddFlags(NodeFlag::NoAgent, true);
            node->Remove(true, true);
            // With the link gone, MarkUsed no longer reaches the tree from here.
            item.Node = {};
        }
    for (const LinkTo<AnimFrame_K>& anim : Anims)
        game.GetWorld()->RemoveAnim(anim.GetHandle());
    Anims.Clear(true);
}

/// In increasing order.
void SubWorld_K::Item::CollectNames(DynArray_K<Name_K>& names) const
{
    // Emptied before the test, so an item without a node gives an empty list and not the caller's
    // old one.
    names.Clear(true);
    if (!Node)
        return;
    DynArray_K<Handle_K> nodes;
    Node->CollectHandles(nodes, false);
    for (const Handle_K node : nodes)
        names.Add(node.GetObject()->GetNameId());
    // The order is what std::set_difference in ReportChanges relies on; Expected and the list of
    // the moment both come from here.
    std::sort(names.begin(), names.end());
}

/// What the game took out of the tree or hung into it will be missed, or stays behind: the makers of the level should know.
void SubWorld_K::Item::ReportChanges(Name_K subWorld) const
{
    DynArray_K<Name_K> now;
    CollectNames(now);
    std::vector<Name_K> missing, unknown;
    // Names that occur several times are counted. With 3, 5, 5, 9 expected and 3, 5, 12 present, 5
    // and 9 are missing and 12 is unknown.
    std::set_difference(Expected.begin(), Expected.end(), now.begin(), now.end(), std::back_inserter(missing));
    std::set_difference(now.begin(), now.end(), Expected.begin(), Expected.end(), std::back_inserter(unknown));
    PrintNames("Missing", subWorld, missing);
    PrintNames("Unknown", subWorld, unknown);
}

// The item must have a node: PrepareRemoval checks that before it calls.
void SubWorld_K::Item::RestoreRootNodes() const
{
    for (const LinkTo<Node_K>& link : RootNodes) {
        Node_K* const node = link.Get();
        // Left alone are dead links, the root itself, and nodes that are still somewhere below the
        // root, even if not directly.
        if (!node || node == Node.Get() || node->HasAncestor(*Node.Get()))
            continue;
        Console_K::PrintError("> Node_K missing on Root, Restored  < %s", node->GetName().c_str());
        // Taken from its present father first, then hung directly under the root, whatever its
        // depth was before.
        node->Remove(true, true);
        Node->AddSon(*node, false, true);
        gData.ScriptMgr->OnNodeRestored(*node);
    }
}
