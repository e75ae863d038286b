/*
 * Holds an object's name and passes marking, renaming and load requests to the class manager, by
 * the object's handle.
 */
#include "Kernel/BaseObject_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

void BaseObject_K::LoadLinks(ReadCursor_K& cursor)
{
    Name = cursor.Read<Name_K>();
}

bool BaseObject_K::MarkUsed()
{
    return gData.ClassMgr->MarkHandle(Handle);
}

void BaseObject_K::SetName(Name_K name, bool renameHandle)
{
    Name = name;
    // The handle's record has a name of its own, which stays the old one without this.
    if (renameHandle)
        gData.ClassMgr->SetHandleName(Handle, name);
}

std::string BaseObject_K::GetName() const
{
    return std::to_string(static_cast<int32_t>(Name));
}

BaseObject_K* BaseObject_K::IsLoaded(float priority)
{
    return gData.ClassMgr->GetLoadedObject(Handle, priority);
}
