// What a handle check asks of the managers. A manager that isn't there, or isn't there any more, is skipped.

#include "Agents/ABC_ScriptManager.h"
#include "Animation/AnimationManager_K.h"
#include "Base/Hi_MemoryManager_K.h"
#include "Games/GameManager_K.h"
#include "Games/ObjectBankManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/HandleManager_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/WorldManager_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/Movie_K.h"
#include "Services/ScriptInputManager_K.h"
#include "Services/SoundManager_K.h"

#include <iterator>

namespace {

using Request = void (*)();

// Turns a manager pointer of Globals and one of that manager's methods into a plain function
// without arguments, so that one table can hold calls to unrelated classes. The pointer is read
// from gData at each call, so a manager may come or go between two passes.
template <auto Manager, auto Operation>
void Ask()
{
    if (auto* const manager = gData.*Manager)
        (manager->*Operation)();
}

/// Each marks what its manager holds. The numbers are fixed: an asynchronous check takes one a frame.
constexpr Request MarkPasses[] = {
    &Ask<&Globals::AnimationMgr, &AnimationManager_K::MarkAllUsed>,
    &Ask<&Globals::SoundMgr, &SoundManager_K::MarkAllUsed>,
    &Ask<&Globals::WorldMgr, &WorldManager_K::MarkUsed>,
    &Ask<&Globals::ScriptMgr, &ABC_ScriptManager::MarkUsed>,
    &Ask<&Globals::GameMgr, &GameManager_K::MarkUsed>,
    &Ask<&Globals::SystemDatas, &SystemDatas_K::MarkUsed>,
    &Ask<&Globals::ObjectBankMgr, &ObjectBankManager_K::MarkUsed>,
    &Ask<&Globals::MaterialMgr, &MaterialManager_K::Flush>,
    &Ask<&Globals::MainRdr, &Renderer_K::Flush>,
    &Ask<&Globals::Cons, &Console_K::MarkInterpreterUsed>,
    &Ask<&Globals::ManipulatorMgr, &ManipulatorManager_K::Flush>,
    &Ask<&Globals::MovieMgr, &Movie_K::MarkUsed>,
};

/// Each gives back spare room, never content.
constexpr Request Trims[] = {
    &Ask<&Globals::AnimationMgr, &AnimationManager_K::Compact>,
    &Ask<&Globals::SoundMgr, &SoundManager_K::Compact>,
    &Ask<&Globals::ScriptInputMgr, &ScriptInputManager_K::Minimize>,
    &Ask<&Globals::SystemDatas, &SystemDatas_K::Compact>,
    &Ask<&Globals::ObjectBankMgr, &ObjectBankManager_K::Minimize>,
    &Ask<&Globals::MainRdr, &Renderer_K::Compact>,
    &Ask<&Globals::ManipulatorMgr, &ManipulatorManager_K::Minimize>,
    &Ask<&Globals::ScriptMgr, &ABC_ScriptManager::Minimize>,
    nullptr,  // volatile memory
    &Ask<&Globals::ParticlesMgr, &ParticlesManager_K::Shrink>,
    &Ask<&Globals::InputMgr, &InputPlatForm_K::Clear>,
};

}  // namespace

// StepAsynchCheck feeds each result back in: 0 gives 1, 11 gives 12, and 12 lies past the last of
// the twelve passes and gives -1. That extra call marks nothing.
int HandleManager_K::FlushManagers(int manager)
{
    constexpr int count = std::size(MarkPasses);

    if (manager < 0) {
        // Each of these is a virtual call, so an override sees every single number even when all
        // are asked for. The 0 returned afterwards names no next manager; DeleteUnused ignores it.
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

// Runs at the end of a check, even when nothing was deleted, but not when an asynchronous one is
// stopped early. The trims follow in table order, and the null slot is passed over.
void HandleManager_K::Minimize()
{
    Names.Compact();
    for (const Request trim : Trims)
        if (trim)
            trim();
    Console_K::Print("[Minimized]");
    K_PrintFreeMem();
}
