#pragma once

#include "Animation/AnimationManager_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Services/SoundManager_K.h"

/// Calls an operation of the managers that know animations and sounds by an object's own names for them.
template <class Operation>
void K_ForOwnNames(const BaseObject_K& object, bool hasAnimations, Operation&& operation)
{
    const Name_K record = gData.ClassMgr->GetNameId(object.GetHandle());
    if (hasAnimations && gData.AnimationMgr)
        operation(*gData.AnimationMgr, object.GetNameId(), record);
    if (gData.SoundMgr)
        operation(*gData.SoundMgr, object.GetNameId(), record);
}
