#pragma once

#include "Kernel/HandleManager_K.h"

#include <string>
#include <string_view>

struct LoadRequest;

enum class ClassFlag : uint8_t {
    OnDemand  = 0x1,  ///< set on "Animation_K"
    DeferData = 0x2,  ///< read by the bigfile loaders
};

/// The registry of classes and the factory of all objects. Classes are known by the name id of
/// their name; a clone is the same class under a new name.
class ClassManager_K : public HandleManager_K {
public:
    using Factory = BaseObject_K* (*)();

    struct ClassRec {
        Name_K             Class  = 0;
        Name_K             Parent = 0;
        Factory            Make   = nullptr;  ///< null: nothing can be created of it
        FlagSet<ClassFlag> Flags;
        uint8_t            Counter     = 0;  ///< feeds generated names; wraps
        int16_t            CloneSource = -1;
    };

    ClassManager_K();  ///< registers its console commands
    ~ClassManager_K() override;

    // ---- Classes -----------------------------------------------------------------------------

    /// A name registered a second time replaces the factory of the first: a class may get its
    /// factory after its row. The class index.
    int RegisterClass(std::string_view name, std::string_view parent, Factory factory);
    template <class T>
    int RegisterClass(std::string_view name, std::string_view parent)
    {
        return RegisterClass(name, parent, []() -> BaseObject_K* { return new T; });
    }
    void            SetClassFlags(std::string_view name, FlagSet<ClassFlag> set, FlagSet<ClassFlag> clear);
    int             GetClassIndex(Name_K classId) const;  ///< -1: unknown
    const ClassRec* GetClassRecord(Handle_K handle) const;

    /// True for a proper ancestor only, along the registered parents.
    bool IsKindOf(Name_K classId, Name_K baseId) const;
    /// True for the class itself, its ancestors, and the classes it was cloned from.
    bool IsObjectKindOf(Handle_K handle, Name_K baseId) const;

    bool CloneClass(Name_K newId, Name_K sourceId);
    /// The source of a clone, else the class itself; true for a clone.
    bool GetCloneSource(const ClassRec& record, Name_K& source) const;
    int  CollectClones(Name_K classId, DynArray_K<Name_K>& clones) const;

    // ---- Objects. The null handle when the class is unknown or has no factory. ---------------

    Handle_K NewObject(Name_K classId);  ///< under a generated name
    Handle_K NewObjectByName(std::string_view className);
    Handle_K NewObjectNamed(Name_K classId, Name_K name);
    Handle_K NewObjectOfIndex(int classIndex, Name_K name);
    Handle_K NewResourceObject(Name_K classId, Name_K name);  ///< null, too, for a class without resources
    /// For callers that know the class in the code. The registered name must be that of T.
    template <class T>
    HandleTo<T> New(std::string_view className)
    {
        return HandleTo<T>(NewObjectByName(className));
    }

    // The first match in record order.
    Handle_K FindObject(Name_K name, Name_K classId) const;
    Handle_K FindObjectInClass(Name_K name, Name_K classId) const;
    Handle_K FindObjectByNameId(Name_K name) const;
    Handle_K FindObjectByObjectName(Name_K name) const;
    bool     CollectObjectsOfClass(Name_K classId, DynArray_K<Handle_K>& objects) const;

    void Minimize() override;

    // ---- Bigfiles ------------------------------------------------------------------------------

    /// Starts loading through a stream agent of that class; the queue of the console waits meanwhile.
    bool OpenBigFile(std::string_view name, Name_K streamAgentClass = 0);
    bool IsBigFileOpened() const { return LoadCount != 0; }
    /// Ends what is being loaded, for the shutdown. What it created so far goes.
    void CloseBigFile();
    /// The file from which single resources are loaded on demand.
    void OpenIndexedBigFile(std::string_view name);

    // Around each load: the console's queue and handle checks wait.
    void BeginLoad();
    void EndLoad();

    // One record of a bigfile. False when there is nothing new: the resource exists already, or, with a printed line,
    // the record is damaged. Nothing half-made stays.
    bool LoadResource(LoadRequest& request);
    bool LoadRscLinks(LoadRequest& request);      ///< creates the object
    bool LoadResourceData(LoadRequest& request);  ///< of an existing object

    std::string BigFileRoot;  ///< folder of the bigfiles, with a backslash at the end
    std::string BigFileTarget;
    bool        IsBigFileRead  = false;  ///< without this no bigfile is opened
    bool        IsBigFileWrite = false;

    /// Name id of the resource that a file holds: its data-base name and its disk path give the same.
    static Name_K GetNameId(std::string_view path);
    using HandleManager_K::GetNameId;
    /// The resource of a path such as "DB:>TEXTURES>WALL.TGA"; loaded or not, by its name id.
    Handle_K GetResourceHandle(std::string_view path) const;
    /// Prints a line when there is none.
    Handle_K AssumeGetResourceObject(std::string_view path) const;

private:
    void   RegisterBigFileCommands();
    int    Append(const ClassRec& record);
    Name_K GenerateName(int classIndex) const;
    template <class Matches>
    Handle_K FindRecordThat(Matches matches) const;

    DynArray_K<ClassRec, 16> Classes;
    HashTable_K              ClassIndices;
    int                      LoadCount      = 0;
    bool                     WaitsForScreen = false;  ///< the renderer does again after the load
};
