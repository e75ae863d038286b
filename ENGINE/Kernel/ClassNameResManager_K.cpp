/*
 * Keeps a table of names for each pair of owner and kind, and apart from these one table of
 * symbols and their numbers. Load fills in names with the ids of their resources, and ResolveLinks
 * later turns the ids into handles; until then a look-up of such a name gives a null handle.
 * Entries are reused, with a bit for each that tells whether it is taken, so the bit array and the
 * entry array must have the same length.
 */
#include "Kernel/ClassNameResManager_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/BaseObject_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

void ClassNameResManager_K::Clear()
{
    Symbols.Release();
    Entries.Clear();
    Used = BitArray();
}

bool ClassNameResManager_K::MarkAllUsed()
{
    for (int i = Used.FindNext(true, 0); i >= 0; i = Used.FindNext(true, i + 1))
        MarkUsed(Entries[i].Owner, Entries[i].Kind);
    return true;
}

bool ClassNameResManager_K::Compact()
{
    Symbols.Compact();
    // Drops only the free entries after the last used one. Gaps before it stay, because callers
    // look up by entry number. With 0 and 3 of five entries used, four remain; with none used,
    // FindPrev's -1 gives 0.
    const int count = Used.FindPrev(true, Used.GetNbBits() - 1) + 1;
    Entries.SetSize(count);
    Entries.Compact();
    Used.SetNbBits(count);
    for (Entry& entry : Entries)
        entry.Names.Compact();
    return true;
}

bool ClassNameResManager_K::FindEntry(Name_K owner, Name_K kind, int& entry, bool create)
{
    for (int i = Used.FindNext(true, 0); i >= 0; i = Used.FindNext(true, i + 1)) {
        if (Entries[i].Owner == owner && Entries[i].Kind == kind) {
            entry = i;
            return true;
        }
    }
    if (create) {
        // A free entry is taken first. The array grows only when there is none, and the bits grow
        // with it.
        entry = Used.FindNext(false, 0);
        if (entry < 0) {
            entry = Entries.Add({});
            Used.SetNbBits(Entries.GetCount());
        }
        Used.Set(entry);
        Entries[entry].Owner = owner;
        Entries[entry].Kind  = kind;
    }
    // Also the answer after creating: callers that pass create go by the entry number, not by the
    // result.
    return false;
}

void ClassNameResManager_K::RemoveEntry(Name_K owner, Name_K kind)
{
    int entry = -1;
    if (!FindEntry(owner, kind, entry))
        return;
    // Emptied now, so that the next owner to get this entry doesn't find the names of the last
    // one.
    Entries[entry] = {};
    Used.Clear(entry);
}

Handle_K ClassNameResManager_K::FindResource(int entry, Name_K name) const
{
    const auto* found = IsUsed(entry) ? Entries[entry].Names.Find(name) : nullptr;
    return found ? found->Value.Handle : Handle_K();
}

void ClassNameResManager_K::CollectResources(int entry, DynArray_K<Handle_K>& resources)
{
    resources.SetSize(0);
    if (!IsUsed(entry))
        return;
    auto& names = Entries[entry].Names;
    // The table itself remembers the place of the walk, so a second walk over it mustn't begin
    // before this one is through. MarkUsed therefore goes through the collected copy.
    for (const auto* e = names.GetFirst(); e; e = names.GetNext())
        resources.Add(e->Value.Handle);
}

void ClassNameResManager_K::Load(Name_K owner, Name_K kind, ReadCursor_K& cursor)
{
    int entry = -1;
    FindEntry(owner, kind, entry, true);
    for (uint32_t count = cursor.ReadCount(2 * sizeof(Name_K)); count > 0; --count) {
        // Read in a statement of its own, because the order in which function arguments are
        // evaluated isn't fixed and the name comes first in the data. Both ids are read even for a
        // name that is there already, which keeps the cursor in step.
        const auto name = cursor.Read<Name_K>();
        Entries[entry].Names.Insert(name, { cursor.Read<Name_K>(), {} });
    }
}

void ClassNameResManager_K::ResolveLinks(Name_K owner, Name_K kind)
{
    int entry = -1;
    FindEntry(owner, kind, entry, true);
    auto& names = Entries[entry].Names;
    for (auto* e = names.GetFirst(); e; e = names.GetNext()) {
        Resource& resource = e->Value;
        // Resolved before, or without a resource; a second pass thus leaves the handles alone.
        if (resource.Link == 0)
            continue;
        const Handle_K      handle = gData.ClassMgr->FindResource(resource.Link);
        const BaseObject_K* object = handle.GetObject();
        // A handle without an object is kept, as there is nothing yet whose kind could be checked.
        if (object && !IsManaged(*object))
            Console_K::PrintError("%s is no resource of this kind", object->GetName().c_str());
        else
            resource.Handle = handle;
        // Cleared for a refused resource too, so its error isn't printed again by a later pass.
        resource.Link = 0;
    }
}

void ClassNameResManager_K::MarkUsed(Name_K owner, Name_K kind)
{
    int entry = -1;
    if (!FindEntry(owner, kind, entry))
        return;
    DynArray_K<Handle_K> resources;  // what is marked may mark through this manager again
    CollectResources(entry, resources);
    for (const Handle_K handle : resources)
        gData.ClassMgr->MarkUsedIfUnmarked(handle);
}

int ClassNameResManager_K::GetSymbolValue(Name_K name) const
{
    const auto* found = Symbols.Find(name);
    return found ? found->Value : -1;
}

bool ClassNameResManager_K::GetSymbolName(int value, Name_K& name)
{
    // When several symbols share the value, the first in table order is taken. Without a match,
    // name stays untouched.
    for (const auto* symbol = Symbols.GetFirst(); symbol; symbol = Symbols.GetNext()) {
        if (symbol->Value == value) {
            name = symbol->Key;
            return true;
        }
    }
    Console_K::PrintCategory(0, 0, "Unknow Enum Symbol..");
    return false;
}
