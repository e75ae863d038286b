#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/Manipulator_K.h"

#include <array>

/// Keeps every manipulator in its group's list or among the inactive ones, and runs the groups
/// once a frame. A change to the group that is just being updated waits for the end of the pass.
class ManipulatorManager_K : public EngineAllocated {
public:
    void AddInactive(Manipulator_K& manipulator);
    void Activate(Manipulator_K& manipulator);
    void Deactivate(Manipulator_K& manipulator);
    void SetGroup(Manipulator_K& manipulator, UpdateGroup group);
    void Remove(Manipulator_K& manipulator);

    /// Handle checks wait meanwhile, except while the console's group runs.
    void Update(float dt);
    void UpdateGroupOf(UpdateGroup group, float dt);

    void Flush() {}  ///< mark pass: manipulators are held by others
    void Minimize() { Pending.Compact(); }

    bool Paused = false;  ///< only menus, console, streaming, pages, movies and the loading screen run

private:
    bool MustWait(Manipulator_K& manipulator);
    void MoveToItsList(Manipulator_K& manipulator);
    void Append(ManipulatorList& list, Manipulator_K& manipulator);
    void Unlink(Manipulator_K& manipulator);
    void ApplyPendingChanges();

    std::array<ManipulatorList, static_cast<int>(UpdateGroup::Count)> Groups;
    ManipulatorList                                                   Inactive;
    DynArray_K<Manipulator_K*, 16>                                    Pending;              ///< they change lists at the end of the pass
    Manipulator_K*                                                    NextToRun = nullptr;  ///< of the running group
    bool                                                              Updating  = false;
    UpdateGroup                                                       Current   = UpdateGroup::Menus;
};
