#pragma once

#include "Base/Memory_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <string>

class ABC_Agent;
class ReadCursor_K;

/// Root of every engine and game object: a name id and a handle of its own.
/// Objects are made by the class manager and deleted by its handle checks.
class BaseObject_K : public EngineAllocated {
public:
    BaseObject_K()                               = default;
    BaseObject_K(const BaseObject_K&)            = delete;
    BaseObject_K& operator=(const BaseObject_K&) = delete;
    virtual ~BaseObject_K()                      = default;

    /// Called once, right after the object has its handle and name.
    virtual void Init() {}

    // Loading, in this order: links, data, then three passes over everything that a file brought.
    // Links can be followed from the second pass on.
    virtual void LoadLinks(ReadCursor_K& cursor);
    virtual void Load(ReadCursor_K& cursor) {}
    virtual void PostLoad1() {}
    virtual void PostLoad2() {}
    virtual void PostLoad3() {}

    /// Frees what Load can read again; AfterReload follows such a second Load.
    virtual void ReleaseData() {}
    virtual void AfterReload() {}

    /// Marks the object and all that it holds as used. True when it was newly marked;
    /// an override goes on only then, so that rings end.
    virtual bool MarkUsed();

    Handle_K GetHandle() const { return Handle; }
    Name_K   GetNameId() const { return Name; }
    /// With renameHandle, look-ups by name find the object under the new name as well.
    void SetName(Name_K name, bool renameHandle);
    /// The name id, printed.
    std::string GetName() const;

    /// The object when its data is there; else the data is asked for and the answer is null.
    BaseObject_K* IsLoaded(float priority);

    /// Value of a message that carries none.
    static constexpr float NoValue = -1612.0f;

    void SendMessage(int id, ABC_Agent& target, float value = NoValue);
    /// Arrives after delay seconds, without a sender.
    void SendDelayedMessage(int id, ABC_Agent& target, float delay, float value = NoValue);

private:
    friend class HandleManager_K;

    Name_K   Name = 0;
    Handle_K Handle;
};
