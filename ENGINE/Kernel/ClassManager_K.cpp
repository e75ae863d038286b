/*
 * Keeps the table of registered classes, creates objects through their factories and finds objects
 * by name or class. A hash table leads from a class's name id to its row; handle records and
 * clones store the row's index, so a row has to keep its place once it is added. Creation ends in
 * NewHandle, which ties the new object to its name and class index. Searches go through the handle
 * records from the first to the last.
 */
#include "Kernel/ClassManager_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/ResourceObject_K.h"

#include <memory>

ClassManager_K::ClassManager_K()
{
    // The commands need a console to be added to, so it must exist before this manager does.
    if (!gData.Cons)
        return;
    RegisterBigFileCommands();
    gData.Cons->AddCommand(
        "CloneClass",
        [] {
            // The command's own name counts as the first text, so two parameters make three.
            if (gData.Cons->GetCount() != 3) {
                Console_K::PrintError("Invalid Parameters");
                return false;
            }
            return gData.ClassMgr->CloneClass(K_NameCrc(gData.Cons->GetText(1)), K_NameCrc(gData.Cons->GetText(2)));
        },
        " ClonedClassName ClassName");
}

ClassManager_K::~ClassManager_K() = default;

// ---- Classes -----------------------------------------------------------------------------------

int ClassManager_K::RegisterClass(std::string_view name, std::string_view parent, Factory factory)
{
    const Name_K id    = K_NameCrc(name);
    const int    known = GetClassIndex(id);
    if (known >= 0) {
        // Parent and flags stay as they are, and so does the index. Clones made earlier keep the
        // factory that they copied.
        Classes[known].Make = factory;
        return known;
    }
    ClassRec record;
    record.Class  = id;
    record.Parent = K_NameCrc(parent);
    record.Make   = factory;
    return Append(record);
}

// Adds the row and its hash entry together. Callers make sure first that the class is unknown, so
// that no name id gets two rows.
int ClassManager_K::Append(const ClassRec& record)
{
    const int index = Classes.Add(record);
    ClassIndices.Insert(record.Class, static_cast<uint32_t>(index));
    return index;
}

void ClassManager_K::SetClassFlags(std::string_view name, FlagSet<ClassFlag> set, FlagSet<ClassFlag> clear)
{
    const int index = GetClassIndex(K_NameCrc(name));
    K_Assert(index >= 0, "pResult", name);
    // Set comes before clear: a flag given in both ends up cleared.
    Classes[index].Flags.Set(set);
    Classes[index].Flags.Clear(clear);
}

int ClassManager_K::GetClassIndex(Name_K classId) const
{
    const HashTable_K::Entry* const entry = ClassIndices.Find(classId);
    return entry ? static_cast<int>(entry->Value) : -1;
}

const ClassManager_K::ClassRec* ClassManager_K::GetClassRecord(Handle_K handle) const
{
    if (!handle.IsValid())
        return nullptr;
    const int index = HandleRecDA[handle.GetId()].ClassIndex;
    // Points into the table, so it shouldn't be kept while classes are still being added.
    return index >= 0 ? &Classes[index] : nullptr;
}

// Climbs the rows by the name id of each parent. A parent that was never registered still matches
// by its id, but the walk ends there.
bool ClassManager_K::IsKindOf(Name_K classId, Name_K baseId) const
{
    // The first class of all is the root: it is a kind of nothing.
    for (int i = GetClassIndex(classId); i > 0; i = GetClassIndex(Classes[i].Parent))
        if (Classes[i].Parent == baseId)
            return true;
    return false;
}

bool ClassManager_K::IsObjectKindOf(Handle_K handle, Name_K baseId) const
{
    if (!handle.IsValid())
        return false;
    for (int i = HandleRecDA[handle.GetId()].ClassIndex; i > 0;) {
        const ClassRec& record = Classes[i];
        // The parent is compared here as well, because the loop ends before it would look at row
        // 0.
        if (record.Class == baseId || record.Parent == baseId)
            return true;
        // A clone leads to its source first. If C is a clone of B, whose parent is A, the walk
        // tests C, then B, then A, so an object of C passes for all three.
        i = record.CloneSource >= 0 ? record.CloneSource : GetClassIndex(record.Parent);
    }
    return false;
}

bool ClassManager_K::CloneClass(Name_K newId, Name_K sourceId)
{
    if (GetClassIndex(newId) >= 0) {
        Console_K::Print("Class already a clone");
        return false;
    }
    const int source = GetClassIndex(sourceId);
    if (source < 0) {
        Console_K::Print("Unknow Class to be cloned");
        return false;
    }
    // Parent and factory are taken as they are now; flags and the name counter start anew.
    ClassRec clone;
    clone.Class       = newId;
    clone.Parent      = Classes[source].Parent;
    clone.Make        = Classes[source].Make;
    clone.CloneSource = static_cast<int16_t>(source);
    Append(clone);
    return true;
}

bool ClassManager_K::GetCloneSource(const ClassRec& record, Name_K& source) const
{
    const bool isClone = record.CloneSource >= 0;
    // Goes back one step only: for a clone of a clone, the source is the clone that it was made
    // from.
    source             = isClone ? Classes[record.CloneSource].Class : record.Class;
    return isClone;
}

int ClassManager_K::CollectClones(Name_K classId, DynArray_K<Name_K>& clones) const
{
    clones.Clear(true);
    const int source = GetClassIndex(classId);
    if (source >= 0)
        for (const ClassRec& record : Classes)
            if (record.CloneSource == source)
                clones.Add(record.Class);
    return clones.GetCount();
}

// ---- Creating objects --------------------------------------------------------------------------

Name_K ClassManager_K::GenerateName(int classIndex) const
{
    // The name depends on nothing but class index and counter. The counter has 8 bits, so after
    // 256 steps the same names come again.
    return K_NameCrc(K_MakeObjectName(static_cast<uint32_t>(classIndex), Classes[classIndex].Counter));
}

Handle_K ClassManager_K::NewObject(Name_K classId)
{
    const int index = GetClassIndex(classId);
    return index < 0 ? Handle_K() : NewObjectOfIndex(index, GenerateName(index));
}

Handle_K ClassManager_K::NewObjectByName(std::string_view className)
{
    const int index = GetClassIndex(K_NameCrc(className));
    if (index < 0)
        return {};
    // Made before the counter moves. With the counter at 4 the name uses 4; the step below and the
    // one in NewObjectOfIndex bring it to 6 for the next object.
    const Name_K name = GenerateName(index);
    ++Classes[index].Counter;  // names made this way count in steps of two
    return NewObjectOfIndex(index, name);
}

Handle_K ClassManager_K::NewObjectNamed(Name_K classId, Name_K name)
{
    // An unknown class gives -1 here, which NewObjectOfIndex turns into the null handle.
    return NewObjectOfIndex(GetClassIndex(classId), name);
}

Handle_K ClassManager_K::NewObjectOfIndex(int classIndex, Name_K name)
{
    if (classIndex < 0 || classIndex >= Classes.GetCount())
        return {};
    ClassRec& record = Classes[classIndex];
    // Counts objects with a given name too, and calls for a class without a factory.
    ++record.Counter;
    return record.Make ? NewHandle(record.Make(), name, classIndex, {}) : Handle_K();
}

Handle_K ClassManager_K::NewResourceObject(Name_K classId, Name_K name)
{
    const int index = GetClassIndex(classId);
    if (index < 0 || !Classes[index].Make)
        return {};
    // The pointer owns the object until its type is known, so one that is no resource is deleted
    // on the early return. After that, release hands it on to the handle manager.
    std::unique_ptr<BaseObject_K> object(Classes[index].Make());
    if (!dynamic_cast<ResourceObject_K*>(object.get()))
        return {};
    return NewHandle(object.release(), name, index, HandleFlag::Resource);
}

// ---- Finding objects ---------------------------------------------------------------------------

template <class Matches>
Handle_K ClassManager_K::FindRecordThat(Matches matches) const
{
    for (int i = 0; i < HandleRecDA.GetCount(); ++i) {
        const HandleRec_K& record = HandleRecDA[i];
        // Records without an object are passed over before the test, so matches may use ObjPtr
        // without checking it.
        if (record.ObjPtr && matches(record))
            return Handle_K(static_cast<uint32_t>(i), record.Key);
    }
    return {};
}

Handle_K ClassManager_K::FindObject(Name_K name, Name_K classId) const
{
    const int index = GetClassIndex(classId);
    if (index < 0)
        return {};
    // Compares the name in the object, while FindObjectInClass takes the one in the handle record.
    // They differ after a SetName that leaves the handle alone. Objects of derived classes or
    // clones don't match, as they have another class index.
    return FindRecordThat([=](const HandleRec_K& record) { return record.ClassIndex == index && record.ObjPtr->GetNameId() == name; });
}

Handle_K ClassManager_K::FindObjectInClass(Name_K name, Name_K classId) const
{
    const int index = GetClassIndex(classId);
    // Name id 0 counts as no name here and isn't searched for, unlike in FindObject.
    if (index < 0 || name == 0)
        return {};
    return FindRecordThat([=](const HandleRec_K& record) { return record.ClassIndex == index && record.Name == name; });
}

Handle_K ClassManager_K::FindObjectByNameId(Name_K name) const
{
    if (name == 0)
        return {};
    return FindRecordThat([=](const HandleRec_K& record) { return record.Name == name; });
}

Handle_K ClassManager_K::FindObjectByObjectName(Name_K name) const
{
    return FindRecordThat([=](const HandleRec_K& record) { return record.ObjPtr->GetNameId() == name; });
}

bool ClassManager_K::CollectObjectsOfClass(Name_K classId, DynArray_K<Handle_K>& objects) const
{
    // Cleared first, so an unknown class leaves an empty list besides the false. A known class
    // without objects gives an empty list and true.
    objects.Clear(true);
    const int index = GetClassIndex(classId);
    if (index < 0)
        return false;
    for (const HandleRec_K& record : HandleRecDA)
        if (record.ObjPtr && record.ClassIndex == index)
            objects.Add(record.ObjPtr->GetHandle());
    return true;
}

void ClassManager_K::Minimize()
{
    HandleManager_K::Minimize();
    // Class indices must come through this unchanged, since handle records and clones hold them.
    Classes.Compact();
    ClassIndices.Compact();
}
