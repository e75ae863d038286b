/*
 * Keeps a fixed set of nodes and a growing table of rows with copies of object data, and lends
 * both out by setting a flag on the item. A user calls GetSharedGameObj for a row index, takes and
 * returns instances through that index, and calls ReleaseSharedGameObj at the end. Rows count
 * their users, and their indexes stay valid while they are in use, so a free row is emptied in
 * place and not taken out of the table.
 */
#include "Games/ObjectBankManager_K.h"

#include "Agents/Agent_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

#include <algorithm>
#include <cstdio>

namespace {

/// The first free item, taken; the null handle when there is none.
template <class Items>
auto TakeFrom(Items& items)
{
    const auto item = std::find_if(items.begin(), items.end(), [](const auto& i) { return !i.IsTaken; });
    if (item == items.end())
        return decltype(item->Handle){};
    item->IsTaken = true;
    return item->Handle;
}

/// False when it isn't one that was taken.
template <class Items, class Handle>
bool ReturnTo(Items& items, Handle& handle)
{
    // A taken item has to match, so giving the same thing back twice fails the second time.
    const auto item = std::find_if(items.begin(), items.end(), [&](const auto& i) { return i.IsTaken && i.Handle == handle; });
    if (item == items.end())
        return false;
    item->IsTaken = false;
    handle        = {};
    return true;
}

}  // namespace

ObjectBankManager_K::ObjectBankManager_K()
{
    for (int i = 0; i < NodeCount; ++i) {
        char name[32];
        std::snprintf(name, sizeof name, "BankNode#%04d", i);
        Nodes[i].Handle = HandleTo<Node_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("Node_K"), K_NameCrc(name)));
    }
}

int ObjectBankManager_K::GetSharedGameObj(Name_K object, int count, HandleTo<Object_K>& geometry)
{
    Node_K* const source = gData.SystemDatas->FindGameObj(object).Get();
    if (!source || !source->Object || !source->ObjectDatas)
        return NoRow;
    geometry = HandleTo<Object_K>(source->Object);

    const auto find  = [&](auto&& isWanted) { return static_cast<int>(std::find_if(Rows.begin(), Rows.end(), isWanted) - Rows.begin()); };
    // A row in use for this object comes first, then a free one, then a new one at the end. With
    // rows for A, free and B, asking for B gives 2 and asking for C gives 1.
    int        index = find([&](const Row& row) { return row.Users > 0 && row.Object == object; });
    if (index == Rows.GetCount())
        index = find([](const Row& row) { return row.Users == 0; });
    if (index == Rows.GetCount())
        Rows.Add({});

    // Taken after Add, which may move the rows in memory.
    Row& row   = Rows[index];
    row.Object = object;
    ++row.Users;
    // Tops the row up to the largest count asked for, not to the sum: requests for 4 and then 6
    // leave 6 copies for both users.
    while (row.Instances.GetCount() < count) {
        Item<ObjectDatas_K> item;
        source->ObjectDatas->CopyTo(item.Handle, *source->Object);
        row.Instances.Add(item);
    }
    return index;
}

void ObjectBankManager_K::ReleaseSharedGameObj(int row)
{
    // IsRow is false for a row without users, so one release too many can't make the count
    // negative.
    if (IsRow(row) && --Rows[row].Users == 0)
        Rows[row] = {};
}

HandleTo<Node_K> ObjectBankManager_K::TakeNode()
{
    return TakeFrom(Nodes);
}

void ObjectBankManager_K::ReturnNode(HandleTo<Node_K>& node)
{
    // Fetched first, because ReturnTo clears the caller's handle. What follows strips the node, so
    // that its next user gets it without a parent, object or agent.
    Node_K* const returned = node.Get();
    if (!ReturnTo(Nodes, node))
        return;
    returned->Remove(true, true);
    returned->Object      = nullptr;
    returned->ObjectDatas = nullptr;
    returned->AgentHdl    = {};
    returned->InvalidateTransform();
}

HandleTo<ObjectDatas_K> ObjectBankManager_K::TakeInstance(int row)
{
    return IsRow(row) ? TakeFrom(Rows[row].Instances) : HandleTo<ObjectDatas_K>();
}

void ObjectBankManager_K::ReturnInstance(int row, HandleTo<ObjectDatas_K>& instance)
{
    if (IsRow(row))
        ReturnTo(Rows[row].Instances, instance);
}

void ObjectBankManager_K::MarkUsed()
{
    // Free items are marked too, since the bank may be the only one that holds them.
    const auto mark = [](const auto& items) {
        for (const auto& item : items)
            gData.ClassMgr->MarkUsedIfUnmarked(item.Handle);
    };
    mark(Nodes);
    for (const Row& row : Rows)
        mark(row.Instances);
}

void ObjectBankManager_K::Minimize()
{
    // Cuts free rows off the end only, as the others must keep their indexes. User counts of 1, 0,
    // 2, 0, 0 leave three rows.
    int used = Rows.GetCount();
    while (used > 0 && Rows[used - 1].Users == 0)
        --used;
    Rows.SetSize(used);
}
