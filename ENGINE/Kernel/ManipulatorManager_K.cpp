/*
 * Runs the manipulators group by group from linked lists whose links lie in the manipulators
 * themselves. Activate, Deactivate and SetGroup change the flag or group at once, but a
 * manipulator of the group that Update is running goes into Pending and changes lists only after
 * the pass. NextToRun and Pending hold plain pointers, so a manipulator must go through Remove
 * before it is destroyed.
 */
#include "Kernel/ManipulatorManager_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>

// ---- Lists -------------------------------------------------------------------------------------

void ManipulatorManager_K::Append(ManipulatorList& list, Manipulator_K& manipulator)
{
    manipulator.List                          = &list;
    manipulator.Previous                      = list.Tail;
    manipulator.Next                          = nullptr;
    (list.Tail ? list.Tail->Next : list.Head) = &manipulator;
    list.Tail                                 = &manipulator;
}

void ManipulatorManager_K::Unlink(Manipulator_K& manipulator)
{
    if (!manipulator.List)
        return;
    // The pass may be about to visit this one. Without the step past it, the pass would go on in
    // another list or in a deleted object.
    if (NextToRun == &manipulator)
        NextToRun = manipulator.Next;
    (manipulator.Previous ? manipulator.Previous->Next : manipulator.List->Head) = manipulator.Next;
    (manipulator.Next ? manipulator.Next->Previous : manipulator.List->Tail)     = manipulator.Previous;
    manipulator.List                                                             = nullptr;
}

void ManipulatorManager_K::MoveToItsList(Manipulator_K& manipulator)
{
    Unlink(manipulator);
    Append(manipulator.Active ? Groups[static_cast<int>(manipulator.Group)] : Inactive, manipulator);
}

/// True for a manipulator of the running group: it changes lists when the pass is over.
bool ManipulatorManager_K::MustWait(Manipulator_K& manipulator)
{
    // Comes first because an earlier SetGroup may have changed Group while the manipulator is
    // still in the running list. It also keeps Pending free of duplicates.
    if (std::find(Pending.begin(), Pending.end(), &manipulator) != Pending.end())
        return true;
    if (!Updating || manipulator.Group != Current)
        return false;
    Pending.Add(&manipulator);
    return true;
}

void ManipulatorManager_K::ApplyPendingChanges()
{
    // Each one moves by its final Active and Group, however often they changed. As the loop goes
    // backwards, A and then B activated in one group are appended as B, A.
    for (int i = Pending.GetCount() - 1; i >= 0; --i)
        MoveToItsList(*Pending[i]);
    Pending.Clear(true);
}

void ManipulatorManager_K::AddInactive(Manipulator_K& manipulator)
{
    Append(Inactive, manipulator);
}

void ManipulatorManager_K::Activate(Manipulator_K& manipulator)
{
    const bool wait    = MustWait(manipulator);
    manipulator.Active = true;
    if (!wait)
        MoveToItsList(manipulator);
}

void ManipulatorManager_K::Deactivate(Manipulator_K& manipulator)
{
    const bool wait    = MustWait(manipulator);
    manipulator.Active = false;
    if (!wait)
        MoveToItsList(manipulator);
}

void ManipulatorManager_K::SetGroup(Manipulator_K& manipulator, UpdateGroup group)
{
    // Asked before Group changes: MustWait compares the old group with the running one.
    const bool wait   = MustWait(manipulator);
    manipulator.Group = group;
    // An inactive one stays where it is; Activate will use the new group.
    if (!wait && manipulator.Active)
        MoveToItsList(manipulator);
}

void ManipulatorManager_K::Remove(Manipulator_K& manipulator)
{
    Unlink(manipulator);
    // A pointer left in Pending would be followed at the end of the pass.
    const auto pending = std::find(Pending.begin(), Pending.end(), &manipulator);
    if (pending != Pending.end())
        Pending.Remove(static_cast<int>(pending - Pending.begin()));
}

// ---- The frame's pass --------------------------------------------------------------------------

void ManipulatorManager_K::UpdateGroupOf(UpdateGroup group, float dt)
{
    Current   = group;
    NextToRun = Groups[static_cast<int>(group)].Head;
    while (Manipulator_K* const manipulator = NextToRun) {
        // Taken before Tick, which may unlink or delete the manipulator.
        NextToRun = manipulator->Next;
        if (manipulator->Active)  // one that was stopped in this pass is still in the list
            manipulator->Tick(dt);
    }
}

void ManipulatorManager_K::Update(float dt)
{
    constexpr UpdateGroup runWhilePaused[] = {
        UpdateGroup::Menus,       UpdateGroup::Group1,        UpdateGroup::Console,       UpdateGroup::Streaming, UpdateGroup::MenuManager,
        UpdateGroup::InGamePages, UpdateGroup::LoadingScreen, UpdateGroup::PermanentDraw, UpdateGroup::Movie,
    };

    Updating = true;
    gData.ClassMgr->LockCheckHandles(true);
    if (Paused) {
        for (const UpdateGroup group : runWhilePaused)
            UpdateGroupOf(group, dt);
    } else {
        // A group that sets Paused ends this frame's pass: if the console (2) does, streaming (3)
        // first runs again in the next frame, from the paused list.
        for (int i = 0; i < static_cast<int>(UpdateGroup::Count) && !Paused; ++i) {
            const auto group = static_cast<UpdateGroup>(i);
            gData.ClassMgr->LockCheckHandles(group != UpdateGroup::Console);
            UpdateGroupOf(group, dt);
        }
    }
    Updating = false;
    ApplyPendingChanges();
    gData.ClassMgr->LockCheckHandles(false);
}
