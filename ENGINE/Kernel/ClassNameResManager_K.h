#pragma once

#include "Base/BitArray.h"
#include "Base/HashTable_K.h"
#include "Base/Memory_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

class ReadCursor_K;

/// Finds resources by the names that their owner gives them: an agent asks for "its" step sound. One table of names
/// for each owner, known by two ids: its own and that of its kind. Animations and sounds each have such a manager.
class ClassNameResManager_K : public EngineAllocated {
public:
    ClassNameResManager_K() { Symbols.Resize(64); }
    virtual ~ClassNameResManager_K() = default;

    virtual void Clear();        ///< forgets everything
    virtual bool MarkAllUsed();  ///< the handle manager's mark pass
    virtual bool Compact();      ///< gives back spare memory, nothing else

    // ---- Owners --------------------------------------------------------------------------------

    /// The owner's entry. False when there was none; with create it has one now.
    bool     FindEntry(Name_K owner, Name_K kind, int& entry, bool create = false);
    void     RemoveEntry(Name_K owner, Name_K kind);
    Handle_K FindResource(int entry, Name_K name) const;  ///< the null handle when the name or the entry is unknown
    void     CollectResources(int entry, DynArray_K<Handle_K>& resources);

    /// Reads a stored table: names, and the resources that they stand for. A name that is there already stays.
    void Load(Name_K owner, Name_K kind, ReadCursor_K& cursor);
    /// In the first post-load pass: finds what was loaded.
    void ResolveLinks(Name_K owner, Name_K kind);
    void MarkUsed(Name_K owner, Name_K kind);

    // ---- Symbols: names that scripts use for numbers -------------------------------------------

    void AddSymbol(Name_K name, int value) { Symbols.Insert(name, value); }
    int  GetSymbolValue(Name_K name) const;  ///< -1: unknown
    bool GetSymbolName(int value, Name_K& name);

protected:
    /// Resources of any other class aren't taken into the tables.
    virtual bool IsManaged(const BaseObject_K& object) const { return true; }

private:
    struct Resource {
        Name_K   Link = 0;  ///< what the file names, until the links are resolved
        Handle_K Handle;
    };
    struct Entry {
        Name_K                Owner = 0;
        Name_K                Kind  = 0;
        HashTableTo<Resource> Names;
    };

    bool IsUsed(int entry) const { return entry >= 0 && entry < Entries.GetCount() && Used.IsSet(entry); }

    HashTableTo<int>      Symbols;
    DynArray_K<Entry, 32> Entries;
    BitArray              Used;
};
