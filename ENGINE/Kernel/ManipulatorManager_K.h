#pragma once

#include "Kernel/DynArray_K.h"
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

    void Update(float dt);
    void UpdateGroupOf(UpdateGroup group, float dt);

    void Flush() {}  ///< mark pass: manipulators are held by others
    void Minimize();

    bool Paused = false;  ///< only groups 0 to 3, 20, 22, 24, 27 and 26 run

private:
    struct List {
        Manipulator_K* Head = nullptr;
        Manipulator_K* Tail = nullptr;
        void Append(Manipulator_K& manipulator);
        void Unlink(Manipulator_K& manipulator);
    };
    /// A change asked for while the manipulator's own group was running.
    struct Change {
        Manipulator_K* Manipulator;
        UpdateGroup    NewGroup;
    };

    List& ListOf(const Manipulator_K& manipulator);
    bool  MustWait(const Manipulator_K& manipulator) const;
    void  ApplyPendingChanges();

    std::array<List, static_cast<int>(UpdateGroup::Count)> Groups;
    List                  Inactive;
    DynArray_K<Change, 16> Pending;
    bool                  Updating = false;
    UpdateGroup           Current  = UpdateGroup::Menus;
};
