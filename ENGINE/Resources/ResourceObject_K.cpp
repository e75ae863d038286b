/*
 * Reads the ids of a resource's links and later turns them into handles, since a linked resource
 * may be created after this one. LoadLinks fills LinkIds, ResolveLinks makes Links from them once
 * loading is over, and MarkUsed passes the mark on through Links.
 */
#include "Resources/ResourceObject_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/LinkTo.h"

void ResourceObject_K::LoadLinks(ReadCursor_K& cursor)
{
    BaseObject_K::LoadLinks(cursor);
    LoadLinkList(cursor);
}

void ResourceObject_K::LoadLinkList(ReadCursor_K& cursor)
{
    LinkIds.LoadCount(cursor, sizeof(Name_K));
    for (int i = LinkIds.GetCount() - 1; i >= 0; --i)  // stored last first
        LinkIds[i] = cursor.Read<Name_K>();
}

void ResourceObject_K::ResolveLinks()
{
    if (LinkIds.IsEmpty())
        return;  // made by code, or resolved before
    Links.SetSize(LinkIds.GetCount());
    for (int i = 0; i < Links.GetCount(); ++i)
        Links[i] = gData.ClassMgr->FindResource(LinkIds[i]);
    LinkIds.Clear();
}

bool ResourceObject_K::MarkUsed()
{
    // Links are followed only when the base class answers true, so a refusal ends the walk here.
    if (!BaseObject_K::MarkUsed())
        return false;
    for (int i = Links.GetCount() - 1; i >= 0; --i)
        gData.ClassMgr->MarkUsedIfUnmarked(Links[i]);
    return true;
}

void K_MarkLink(Handle_K handle)
{
    gData.ClassMgr->MarkUsedIfUnmarked(handle);
}

Handle_K K_ResolveLink(Name_K id, const BaseObject_K& owner, bool (*isOfClass)(BaseObject_K&))
{
    const Handle_K      handle = gData.ClassMgr->FindResource(id);
    BaseObject_K* const object = handle.GetObject();
    // An id without an object gives back the handle as found, with no error; only an object of the
    // wrong class is reported and replaced by an empty handle.
    if (!object || isOfClass(*object))
        return handle;

    Console_K::PrintError("Object %s links to %s, which is of another class", owner.GetName().c_str(), object->GetName().c_str());
    return {};
}
