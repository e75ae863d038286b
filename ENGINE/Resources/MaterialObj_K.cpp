/*
 * Keeps a list of material links, name ids after loading and handles once resolved; only then can
 * a search by name find them.
 */
#include "Resources/MaterialObj_K.h"

#include "Kernel/Console_K.h"

void MaterialObj_K::Load(ReadCursor_K& cursor)
{
    Entries.SetSize(static_cast<int>(cursor.ReadCount(sizeof(Name_K))));
    for (auto& entry : Entries)
        entry.Load(cursor);
    if (cursor.Failed())
        Console_K::PrintError("Material library %s is damaged", GetName().c_str());
}

void MaterialObj_K::PostLoad1()
{
    ResolveLinks();
    for (auto& entry : Entries)
        entry.Resolve(*this);
}

bool MaterialObj_K::MarkUsed()
{
    // When the base class answers false, the entries aren't marked from here.
    if (!ResourceObject_K::MarkUsed())
        return false;
    for (const auto& entry : Entries)
        entry.MarkUsed();
    return true;
}

Handle_K MaterialObj_K::FindMaterial(Name_K name) const
{
    const int index = FindIndex(name);
    return index < 0 ? Handle_K() : Entries[index].GetHandle();
}

bool MaterialObj_K::RemoveEntry(Name_K name)
{
    // Takes out the first match only; a second entry of that name stays.
    const int index = FindIndex(name);
    if (index >= 0)
        Entries.Remove(index);
    return index >= 0;
}

int MaterialObj_K::FindIndex(Name_K name) const
{
    // Compares the living object's name, so entries whose link is null or whose object has gone
    // are passed over.
    for (int i = 0; i < Entries.GetCount(); ++i)
        if (const ResourceObject_K* material = Entries[i].Get(); material && material->GetNameId() == name)
            return i;
    return -1;
}
