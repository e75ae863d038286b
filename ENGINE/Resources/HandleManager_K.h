#pragma once

#include "Kernel/DynArray_K.h"
#include "Kernel/FlagSet.h"
#include "Kernel/HashTable_K.h"
#include "Resources/BaseObject_K.h"

enum class HandleFlag : uint8_t {
    InXRam       = 0x02,  ///< the data has a copy in extra memory
    XRamLoaded   = 0x04,  ///< ... which is in the object now
    Resource     = 0x08,  ///< registered under its name id
    DataLoaded   = 0x10,
    DataAsked    = 0x20,  ///< queued in the on-demand loader
    DataDeferred = 0x40,  ///< the object exists, its data wasn't read
};

struct HandleRec_K {
    BaseObject_K*       ObjPtr = nullptr;
    Name_K              Name   = 0;
    int16_t             ClassIndex = -1;
    int16_t             XRamBlock  = -1;
    uint8_t             Key   = 1;  ///< 1 to 255, another after each deletion
    FlagSet<HandleFlag> Flag;
    enum class Mark : uint8_t { None, Used, New } State = Mark::None;
};

/// Owns every object through one record each, and decides what lives: a handle check marks all that
/// the managers still hold and deletes the rest.
class HandleManager_K : public EngineAllocated {
public:
    HandleManager_K();
    virtual ~HandleManager_K();

    // ---- Handles ---------------------------------------------------------------------------

    BaseObject_K* GetObject(Handle_K handle)
    {
        if (handle.GetId() >= static_cast<uint32_t>(HandleRecDA.GetCount()))
            return nullptr;
        const HandleRec_K& record = HandleRecDA[handle.GetId()];
        if (record.Key != handle.GetKey())
            return nullptr;
        return record.XRamBlock < 0 ? record.ObjPtr : FetchFromXRam(handle);
    }

    Handle_K NewHandle(BaseObject_K* object, Name_K name, int classIndex, FlagSet<HandleFlag> flags);
    void     DeleteHandle(Handle_K handle);
    /// False for a stale handle. A resource's name can't change.
    bool     SetHandleName(Handle_K handle, Name_K name);
    Name_K   GetNameId(Handle_K handle) const;  ///< the record's name; 0 for a stale handle
    /// The registered resource of that name, or the null handle.
    Handle_K FindResource(Name_K name) const;
    /// The object when its data is there; deferred data is asked for at that priority.
    BaseObject_K* GetLoadedObject(Handle_K handle, int priority);
    bool     ReleaseData(Handle_K handle, FlagSet<HandleFlag> flags);

    // ---- Handle checks -----------------------------------------------------------------------

    /// Deletes every object that nobody holds. Their number; 0 when the check has to wait.
    virtual int CheckHandles();
    /// While locked, a check that is asked for waits for the unlocking. Nests with the bigfile load.
    void LockCheckHandles(bool on);
    /// A frame's share of an asynchronous check, or else of the on-demand loader.
    void AsynchCheckHandles(float dt);
    /// False while one is running.
    bool StartAsynchCheck();
    /// Shutdown: a running asynchronous check ends where it is.
    void StopAsynchCheck();
    bool IsAsynchDelHandle(Handle_K handle) const { return false; }
    /// Mark pass of one manager, or of all when it is negative. The next manager's number, -1 after the last.
    int  FlushManagers(int manager);
    virtual void Minimize();
    void ClearMarks();

    bool MarkHandle(Handle_K handle);  ///< true when it was not marked yet
    void MarkUsedIfUnmarked(Handle_K handle);

    int  GetHandleCount() const { return HandleRecDA.GetCount() - FreeStack.GetCount(); }

    bool ChecksDone = false;  ///< set by each check; the frame's time step reads and clears it

protected:
    DynArray_K<HandleRec_K, 0x4000> HandleRecDA;

private:
    BaseObject_K* FetchFromXRam(Handle_K handle);
    void          Expand();

    DynArray_K<uint32_t, 0x4000> FreeStack;  ///< the top is handed out next
    HashTable_K                  Names;      ///< resources by name id
    bool                         Locked      = false;
    bool                         CheckAsked  = false;
    bool                         AsynchRuns  = false;
    int                          AsynchPhase = 0;
    int                          AsynchCursor = -1;
};
