/*
 * Holds links to materials and material animations and finds them by name. Load reads the links,
 * PostLoad1 resolves them, and only then can the search, which runs through the entries in order,
 * see any names.
 */
#include "Rendering/MaterialObj_K.h"

void MaterialObj_K::Load(ReadCursor_K& cursor)
{
    Entries.Load(cursor);
}

void MaterialObj_K::PostLoad1()
{
    ResolveLinks();
    Entries.Resolve(*this);
}

bool MaterialObj_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    Entries.MarkUsed();
    return true;
}

Handle_K MaterialObj_K::FindMaterial(Name_K name) const
{
    const int index = FindIndex(name);
    return index < 0 ? Handle_K() : Entries[index].GetHandle();
}

bool MaterialObj_K::RemoveEntry(Name_K name)
{
    const int index = FindIndex(name);
    if (index >= 0)
        Entries.Remove(index);
    return index >= 0;
}

int MaterialObj_K::FindIndex(Name_K name) const
{
    // Entries that aren't loaded have no name to compare and are skipped.
    for (int i = 0; i < Entries.GetCount(); ++i)
        if (const ResourceObject_K* material = Entries[i].Get(); material && material->GetNameId() == name)
            return i;
    return -1;
}

Handle_K MaterialObj_K::GetFirstEntry() const
{
    // Looks at the first place only; it doesn't go on to a later entry when that one isn't loaded.
    return Entries.GetCount() > 0 ? HandleTo<ResourceObject_K>(Entries[0].Get()) : Handle_K();
}
