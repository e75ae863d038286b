#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/HashTable_K.h"
#include "Kernel/BaseObject_K.h"

#include <memory>
#include <vector>

class BigFileLoader_K;

/// Who keeps handle checks waiting.
enum class CheckLock : uint8_t {
    Update = 0x1,  ///< agents or manipulators run
    Load   = 0x2,  ///< new resources are held by their loader only
};

/// Owns every object through one record each, and decides what lives: a handle check marks all that
/// the managers still hold and deletes the rest.
class HandleManager_K : public EngineAllocated {
public:
    HandleManager_K();
    HandleManager_K(const HandleManager_K&)            = delete;
    HandleManager_K& operator=(const HandleManager_K&) = delete;
    virtual ~HandleManager_K();

    // ---- Handles ---------------------------------------------------------------------------

    BaseObject_K* GetObject(Handle_K handle) const { return handle.GetObject(); }

    /// Takes the object over. Two resources of one name can't be.
    Handle_K NewHandle(BaseObject_K* object, Name_K name, int classIndex, FlagSet<HandleFlag> flags);
    /// Deletes the object; its handle is stale from then on.
    void DeleteHandle(Handle_K handle);
    /// False for a stale handle. A resource's name can't change.
    bool   SetHandleName(Handle_K handle, Name_K name);
    Name_K GetNameId(Handle_K handle) const;  ///< the record's name; 0 for a stale handle
    /// The registered resource of that name, or the null handle.
    Handle_K FindResource(Name_K name) const;
    /// The object when its data is there; deferred data is asked for at that priority.
    BaseObject_K* GetLoadedObject(Handle_K handle, float priority);
    /// True when the resource's data was deferred and nobody has asked for it yet: now somebody has.
    bool AskForData(Name_K name);
    bool ReleaseData(Handle_K handle, FlagSet<HandleFlag> flags);

    // ---- Handle checks -----------------------------------------------------------------------

    /// Deletes every object that nobody holds. Their number; 0 when the check has to wait.
    virtual int CheckHandles();
    /// A check that is asked for while anybody locks runs when the last lock is taken off; after a load, as a line at
    /// the end of the console's queue.
    void LockCheckHandles(bool on, CheckLock who = CheckLock::Update);
    /// A frame's share of an asynchronous check, or else of the on-demand loader.
    void AsynchCheckHandles(float dt);
    void DrawStreamDisplay() const;
    /// Holds the console's queue until it is done. False while anybody holds it already, or locks checks.
    bool StartAsynchCheck();
    /// Shutdown: a running asynchronous check ends where it is.
    void StopAsynchCheck();
    bool IsAsynchCheckRunning() const { return AsynchRuns; }
    /// Mark pass of one manager, or of all when it is negative. The next manager's number, -1 after the last.
    virtual int  FlushManagers(int manager);
    virtual void Minimize();
    void         ClearMarks();

    bool MarkHandle(Handle_K handle);  ///< true when it was not marked yet
    /// Has the object mark itself and all that it holds. Called from such marking, that happens a little later.
    void MarkUsedIfUnmarked(Handle_K handle);
    /// None, too, for a stale handle.
    HandleRec_K::Mark GetHandleState(Handle_K handle) const;

    int GetHandleCount() const { return HandleRecDA.GetCount() - FreeCount; }

    bool ChecksDone = false;  ///< set by each check; the frame's time step reads and clears it

protected:
    DynArray_K<HandleRec_K, 0x4000>  HandleRecDA;
    std::unique_ptr<BigFileLoader_K> Indexed;  ///< brings deferred data; null until such a file is opened

private:
    HandleRec_K*       FindRecord(Handle_K handle);
    const HandleRec_K* FindRecord(Handle_K handle) const { return const_cast<HandleManager_K*>(this)->FindRecord(handle); }
    void               Expand();
    bool               IsUnused(int index) const;
    int                DeleteUnused(bool isFirstPass);
    void               StepAsynchCheck(float budget);

    // The records in their order of use, round and round: the one that has been free for the longest time is handed
    // out next. A forgotten handle would find another object after 255 uses of its record, so none is used too often.
    DynArray_K<uint32_t, 0x4000> FreeRing;
    int                          FirstFree = 0;
    int                          FreeCount = 0;

    HashTable_K           Names;  ///< resources by name id
    FlagSet<CheckLock>    Locks;
    std::vector<Handle_K> ToMark;
    bool                  IsMarking     = false;
    bool                  CheckAsked    = false;
    bool                  AsynchRuns    = false;
    int                   AsynchManager = 0;   ///< whose mark pass is next; -1: all are done
    int                   AsynchCursor  = -1;  ///< records above it are done
};
