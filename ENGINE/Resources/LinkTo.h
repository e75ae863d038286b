#pragma once

#include "Base/DynArray_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/BaseObject_K.h"

/// Finds the registered resource of that name and tests its class. Prints a line when the name
/// belongs to an object of another class; an unknown name is silently the null handle.
template <class T>
HandleTo<T> ResolveLinkTo(Name_K id, const BaseObject_K& owner);

/// In a handle check: the object lives on, with all that it holds.
void K_MarkLink(Handle_K handle);

/// One link of a stored object to another: a name id while its file loads, a handle afterwards.
/// T is the class that the link must name; anything else leaves it null.
template <class T>
class LinkTo {
public:
    LinkTo() = default;
    LinkTo(T* object) : Handle(object) {}
    LinkTo(HandleTo<T> handle) : Handle(handle) {}

    void Load(ReadCursor_K& cursor) { Id = cursor.Read<Name_K>(); }
    /// In the first post-load pass.
    void Resolve(const BaseObject_K& owner)
    {
        Handle = ResolveLinkTo<T>(Id, owner);
        Id     = 0;
    }
    void MarkUsed() const { K_MarkLink(Handle); }

    T*          Get() const { return Handle.Get(); }
    T*          operator->() const { return Get(); }
    explicit    operator bool() const { return Handle.IsValid(); }
    HandleTo<T> GetHandle() const { return Handle; }

private:
    Name_K      Id = 0;
    HandleTo<T> Handle;
};

/// Links that are stored as a count and so many name ids.
template <class T, int Step = 32>
class LinkArray : public DynArray_K<LinkTo<T>, Step> {
public:
    using DynArray_K<LinkTo<T>, Step>::DynArray_K;

    void Load(ReadCursor_K& cursor)
    {
        this->LoadCount(cursor, sizeof(Name_K));
        for (LinkTo<T>& link : *this)
            link.Load(cursor);
    }
    void Resolve(const BaseObject_K& owner)
    {
        for (LinkTo<T>& link : *this)
            link.Resolve(owner);
    }
    void MarkUsed() const
    {
        for (const LinkTo<T>& link : *this)
            link.MarkUsed();
    }
};

/// Untyped half of ResolveLinkTo: the resource, when isOfClass accepts it.
Handle_K K_ResolveLink(Name_K id, const BaseObject_K& owner, bool (*isOfClass)(BaseObject_K&));

template <class T>
HandleTo<T> ResolveLinkTo(Name_K id, const BaseObject_K& owner)
{
    return HandleTo<T>(K_ResolveLink(id, owner, [](BaseObject_K& object) {
        if constexpr (std::is_same_v<T, BaseObject_K>)
            return true;
        else
            return dynamic_cast<T*>(&object) != nullptr;
    }));
}
