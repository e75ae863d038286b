// What a handle check asks of the managers. A manager that isn't there, or isn't there any more, is skipped.

#include "Agents/ABC_ScriptManager.h"
#include "Kernel/Globals_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "Resources/HandleManager_K.h"

#include <iterator>

namespace {

using Request = void (*)();

template <auto Manager, auto Operation>
void Ask()
{
    if (auto* const manager = gData.*Manager)
        (manager->*Operation)();
}

/// Each marks what its manager holds. The numbers are fixed: an asynchronous check takes one a frame.
constexpr Request MarkPasses[] = {
    nullptr,  // animations
    nullptr,  // sounds
    nullptr,  // worlds
    &Ask<&Globals::ScriptMgr, &ABC_ScriptManager::MarkUsed>,
    nullptr,  // games
    nullptr,  // system data
    nullptr,  // object banks
    nullptr,  // materials
    nullptr,  // renderer
    nullptr,  // console
    &Ask<&Globals::ManipulatorMgr, &ManipulatorManager_K::Flush>,
    nullptr,  // movies
};

/// Each gives back spare room, never content.
constexpr Request Trims[] = {
    nullptr,  // animations
    nullptr,  // sounds
    nullptr,  // script inputs
    nullptr,  // system data
    nullptr,  // object banks
    nullptr,  // renderer
    &Ask<&Globals::ManipulatorMgr, &ManipulatorManager_K::Minimize>,
    &Ask<&Globals::ScriptMgr, &ABC_ScriptManager::Minimize>,
    nullptr,  // volatile memory
    nullptr,  // particles
    nullptr,  // input
};

} // namespace

int HandleManager_K::FlushManagers(int manager)
{
    constexpr int count = std::size(MarkPasses);

    if (manager < 0) {
        for (int i = 0; i < count; ++i)
            FlushManagers(i);
        return 0;
    }
    if (manager >= count)
        return -1;
    if (MarkPasses[manager])
        MarkPasses[manager]();
    return manager + 1;
}

void HandleManager_K::Minimize()
{
    Names.Compact();
    for (const Request trim : Trims)
        if (trim)
            trim();
}
