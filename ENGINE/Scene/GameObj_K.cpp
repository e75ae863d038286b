/*
 * Loads links to nodes, resolves them against this resource and looks nodes up by name and, if
 * wanted, by the type of their object. Lookup and removal share one linear search that skips empty
 * links, so the first match wins.
 */
#include "Scene/GameObj_K.h"

#include "Scene/Lights/LightData_K.h"
#include "Scene/Node_K.h"

void GameObj_K::Load(ReadCursor_K& cursor)
{
    Entries.Load(cursor);
}

void GameObj_K::PostLoad1()
{
    ResolveLinks();
    for (auto& entry : Entries) {
        entry.Resolve(*this);
        // Loaded nodes start out with the default light.
        if (Node_K* node = entry.Get())
            node->LightEnv = LightData_K::GetDefault();
    }
}

bool GameObj_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    Entries.MarkUsed();
    return true;
}

HandleTo<Node_K> GameObj_K::FindNode(Name_K name, GeometryType type) const
{
    const int index = FindIndex(name, type);
    return index < 0 ? HandleTo<Node_K>() : Entries[index].GetHandle();
}

bool GameObj_K::RemoveEntry(Name_K name, GeometryType type)
{
    const int index = FindIndex(name, type);
    if (index >= 0)
        Entries.Remove(index);
    return index >= 0;
}

int GameObj_K::FindIndex(Name_K name, GeometryType type) const
{
    for (int i = 0; i < Entries.GetCount(); ++i) {
        const Node_K* node = Entries[i].Get();
        // With a type given, a node without an object never matches.
        if (node && node->GetNameId() == name && (type == GeometryType::None || (node->Object && node->Object->Type == type)))
            return i;
    }
    return -1;
}
