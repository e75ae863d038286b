/*
 * Starts the engine, runs it frame by frame and ends it. K_EngineRun calls K_EngineStart, then
 * CoreMainLoop until the program's PumpMessages answers true, then K_EngineShutdown. The managers
 * live in gData: Create fills a slot that is still null, and Release deletes and clears it, which
 * lets the engine start again. A frame updates its managers with the step that the frame before
 * left in gData.FrameStep, or with a fixed one when frames are limited; TakeTimeStep then measures
 * a new step for the calls that close the frame. gData.Program must be set first, since init, loop
 * and shutdown call it without a check.
 */
#include "Run/Main_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Animation/AnimationManager_K.h"
#include "Base/Assert_K.h"
#include "Base/Heap_K.h"
#include "Base/Maths_K.h"
#include "Base/Random_K.h"
#include "Collision/ColSurfaceCache_K.h"
#include "Collision/ColTriangleCache_K.h"
#include "Collision/HFieldCellCache.h"
#include "Games/GameManager_K.h"
#include "Games/ObjectBankManager_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/ErrorLanguage_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "Kernel/VolatileMgr_K.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Resources/StreamManager_K.h"
#include "Run/CoreCommands_K.h"
#include "Run/EngineClasses_K.h"
#include "Run/Program_K.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/WorldManager_K.h"
#include "Services/EffectManager_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/Movie_K.h"
#include "Services/NetManager_K.h"
#include "Services/SaveGame_K.h"
#include "Services/ScriptInputManager_K.h"
#include "Services/SoundManager_K.h"
#include "Services/XRamManager_K.h"

#include <cstdlib>

// Points to string literals, so it can be read after a crash without touching the heap.
// CoreMainLoop and EndPause set it, and K_EngineShutdown doesn't, so during shutdown it still
// shows the last pass through the loop.
const char* gStepMarker = "";

namespace {

constexpr float StepAfterPause = 1.0f / 30;  // also after a handle check: its time is not the game's

// ---- Initialisation ------------------------------------------------------------------------------

[[noreturn]] void FailManager(const char* name)
{
    std::string text = K_GetErrorString(Language_K::GetCurrent(true), ErrorString::ManagerFailed);
    // A text without %s is shown unchanged. The name goes in by replacement and the result is
    // printed through "%s", so a percent sign in a translated text isn't taken for a format.
    if (const size_t at = text.find("%s"); at != std::string::npos)
        text.replace(at, 2, name);
    K_MessageBox("Fatal error", "%s", text.c_str());
    // The process ends here without K_EngineShutdown, so the managers made so far are not released
    // one by one.
    std::exit(EXIT_FAILURE);
}

/// Creates a manager where the program hasn't put its own, and says what it took of the heap.
template <class Manager, class Base>
void Create(Base*& slot, const char* name, bool (Manager::*init)() = nullptr)
{
    // A slot that the program has filled keeps its manager, and init is not called for it: the
    // program must have started it itself.
    if (slot)
        return;

    const size_t before  = K_GetFreeMem();
    auto*        manager = new Manager;
    // The slot is set before init runs, so code that init calls can already reach the manager
    // through gData.
    slot                 = manager;
    if (init && !(manager->*init)())
        FailManager(name);
    // Measured after init, so what init allocates counts too. The shift turns bytes into whole Ko,
    // rounded down: 5000 bytes print as 4.
    const size_t taken = before - K_GetFreeMem();
    Console_K::PrintError(">? %dB Missing Memory After %s Manager (%d Ko Allocated)", 0, name, static_cast<int>(taken >> 10));
}

// ---- Shutdown ------------------------------------------------------------------------------------

template <class Manager>
void Release(Manager*& slot)
{
    // Deletes through the type of the slot, so a manager stored under a base class needs a virtual
    // destructor there. A null slot is fine, and clearing it lets Create fill it again on the next
    // start.
    delete slot;
    slot = nullptr;
}

/// Whatever still runs by itself ends first: nothing may read into memory that goes, or keep the last handle check
/// waiting.
void StopPendingWork()
{
    gData.ClassMgr->CloseBigFile();
    gData.ClassMgr->StopAsynchCheck();
}

// ---- Frame ---------------------------------------------------------------------------------------

/// False while a limited frame rate holds the next frame back.
bool IsFrameDue()
{
    if (!gData.BlockFrame)
        return true;

    // Each pass takes the last step off the countdown. With a BlockPeriod of 0.035 and passes 0.01
    // apart it goes 0.025, 0.015, 0.005, and the fourth pass, at -0.005, runs the frame.
    gData.BlockCountdown -= gData.FrameStep;
    if (gData.BlockCountdown > 0) {
        // A held pass measures its own time, else the next pass would subtract the same old step
        // again.
        gData.FrameStep = gData.GetDeltaTime();
        return false;
    }
    const float period = gData.GameFlag.Has(GameFlagBit::Hz50) ? 0.02f : 1.0f / 60;
    // A due frame gets a fixed step in place of the measured one. A FixedFrameCount of 2 gives
    // 0.04 with Hz50 set and 1/30 without; a count of 0 gives 1/60 in both cases.
    gData.FrameStep    = gData.FixedFrameCount == 0 ? 1.0f / 60 : gData.FixedFrameCount * period;
    return true;
}

// TakeTimeStep calls this after the frame's updates, so the managers resume together in the next
// frame and none runs ahead of the others.
void EndPause()
{
    gData.EndPauseAsked          = false;
    gData.ScriptMgr->Paused      = false;
    gStepMarker                  = "_CoreMainLoop(): Before ManipulatorMgr->EndPause()";
    gData.ManipulatorMgr->Paused = false;
    gStepMarker                  = "_CoreMainLoop(): Before MaterialMgr->EndPause()";
    gData.MaterialMgr->Paused    = false;
    gData.GameMgr->Paused        = false;
    gStepMarker                  = "_CoreMainLoop(): Before InputMgr->EndPause()";
    gData.InputMgr->Paused       = false;
}

// Sets the step for the rest of this frame and for the updates of the next one, unless IsFrameDue
// puts a fixed step in its place.
void TakeTimeStep()
{
    gData.FrameStep = gData.GetDeltaTime();

    // Read and cleared in one go, even when a pause ends in the same frame; otherwise the old mark
    // would replace a later measured step as well.
    const bool checked = std::exchange(gData.ClassMgr->ChecksDone, false);
    if (gData.EndPauseAsked) {
        EndPause();
        gData.FrameStep = StepAfterPause;
    } else if (checked) {
        gData.FrameStep = StepAfterPause;
    }

    // A held pass returns before this point, so it counts neither as a frame nor in TotalTime.
    ++gData.FrameCounter;
    gData.TotalTime += gData.FrameStep;
}

}  // namespace

void K_EngineStart()
{
    Console_K::Print("Initialising...");
    K_EngineInit();

    // Restarted after init, so the time spent on creating managers isn't measured as part of a
    // frame.
    gData.RestartFrameClock();
    gData.Cons->Execute("BSource User.tsc");
    ++gData.FrameCounter;
}

bool K_EngineRun()
{
    K_EngineStart();
    // One frame runs even if the program wants to quit from the start, as the question comes after
    // it.
    do {
        CoreMainLoop();
    } while (!gData.Program->PumpMessages());

    K_EngineShutdown();
    return true;
}

void K_EngineInit()
{
    Console_K::Print("FPU error: %f%%", K_FpuSelfTest());
    K_ResetRandom();

    K_SetDefaultRenderFlags();

    // The class manager comes first because K_RegisterEngineClasses writes into it at once.
    Create<ClassManager_K>(gData.ClassMgr, "ClassManager_K");
    K_RegisterEngineClasses();
    Create<StreamManager_K>(gData.StreamMgr, "StreamManager_K", &StreamManager_K::StartThread);

    // The program's managers go in before the engine's own, since Create leaves a filled slot
    // alone. With NoPcManagers this is skipped, and the plain versions below take the slots that
    // are still null.
    if (!gData.NoPcManagers && !gData.Program->CreateManagers())
        FailManager("Program_K");

    Create<Renderer_K>(gData.MainRdr, "Renderer_K");
    Create<NetManager_Virtual_K>(gData.NetMgr, "NetManager_Virtual_K");
    Create<SoundManager_K>(gData.SoundMgr, "SoundManager_K", &SoundManager_K::PlatformInit);
    Create<InputPlatForm_K>(gData.InputMgr, "InputPlatForm_K", &InputPlatForm_K::Init);
    Create<SaveGame_K>(gData.SavingMgr, "SaveGame_K", &SaveGame_K::Init);
    Create<Movie_K>(gData.MovieMgr, "Movie_K", &Movie_K::Init);
    Create<VolatileMgr_K>(gData.VolatileMgr, "VolatileMgr_K");
    Create<MaterialManager_K>(gData.MaterialMgr, "MaterialManager_K");
    Create<WorldManager_K>(gData.WorldMgr, "WorldManager_K");
    Create<ColSurfaceCache_K>(gData.ColSurfaceCache, "ColSurfaceCache_K");
    Create<ColTriangleCache_K>(gData.ColTriangleCache, "ColTriangleCache_K");
    Create<Mat4x4Buffer_K>(gData.MatrixBuffer, "Mat4x4Buffer_K");
    Create<ManipulatorManager_K>(gData.ManipulatorMgr, "ManipulatorManager_K");
    Create<GameManager_K>(gData.GameMgr, "GameManager_K");
    Create<AnimationManager_K>(gData.AnimationMgr, "AnimationManager_K");
    Create<EffectManager_K>(gData.EffectMgr, "EffectManager_K");
    Create<XRamManager_K>(gData.XRamMgr, "XRamManager_K", &XRamManager_K::Init);

    // Must leave both script managers in gData: ScriptMgr->Init below and each frame use them
    // without a null check.
    gData.Program->StartGame();

    Create<SystemDatas_K>(gData.SystemDatas, "SystemDatas_K");
    Create<ObjectBankManager_K>(gData.ObjectBankMgr, "ObjectBankManager_K");
    Create<ParticlesManager_K>(gData.ParticlesMgr, "ParticlesManager_K(\"ParticlesManager\")");

    gData.ScriptMgr->Init();
    gData.MainRdr->SetSplitType(1);
    K_RegisterCoreCommands();
}

// A marker is set before the call it names, so after a crash it tells how far the frame came. A
// call without its own marker shows the one before: a crash in XRamMgr->Update reads as
// ClassMgr->Update.
void CoreMainLoop()
{
    gStepMarker = "_CoreMainLoop(): Beginning";
    if (!IsFrameDue())
        return;
    // A copy, because TakeTimeStep overwrites FrameStep before the frame ends. The calls up to
    // UpdateRenderCaches get the old step, those after TakeTimeStep the new one.
    const float dt = gData.FrameStep;

    gStepMarker = "_CoreMainLoop(): Before UpdateVolatileBlocks()";
    gData.VolatileMgr->UpdateVolatileBlocks(dt);
    gStepMarker = "_CoreMainLoop(): Before StreamMgr->Update()";
    gData.StreamMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before BeginRender()";
    gData.MainRdr->BeginRender();
    gStepMarker = "_CoreMainLoop(): Before InitFrame()";
    gData.SoundMgr->InitFrame();
    gStepMarker = "_CoreMainLoop(): Before SavingMgr->Update()";
    gData.SavingMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before InputMgr->UpdateInput()";
    gData.InputMgr->UpdateInput(dt);
    gStepMarker = "_CoreMainLoop(): Before ScriptInputMgr->Update()";
    gData.ScriptInputMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before ScriptMgr->Update()";
    gData.ScriptMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before GameMgr->Update()";
    gData.GameMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before ManipulatorMgr->Update()";
    gData.ManipulatorMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before EffectMgr->Update()";
    gData.EffectMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before SoundMgr->Update()";
    gData.SoundMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before MainRdr->Draw()";
    gData.MainRdr->Draw(dt);
    gStepMarker = "_CoreMainLoop(): Before ParticlesMgr->Update()";
    gData.ParticlesMgr->Update(dt);
    gStepMarker = "_CoreMainLoop(): Before LowLevelUpdateProgram()";
    gData.Program->UpdateRenderCaches(dt);

    gStepMarker = "_CoreMainLoop(): Before  gData.GetDeltaTime()";
    TakeTimeStep();
    const float next = gData.FrameStep;

    gStepMarker = "_CoreMainLoop(): Before Cons->Update()";
    gData.Cons->Update(next);
    gStepMarker = "_CoreMainLoop(): Before ClassMgr->Update()";
    // Runs after TakeTimeStep, so its time falls into the step measured in the next frame; that is
    // why TakeTimeStep looks at ChecksDone.
    gData.ClassMgr->AsynchCheckHandles(next);
    gData.XRamMgr->Update(next);

    gStepMarker = "_CoreMainLoop(): Before K_Verify()";
    if (gData.EngineFlags.Has(EngineFlag::CheckHeapEveryFrame))
        K_Assert(K_Verify(), "K_Verify()", "memory intergrity error");

    gStepMarker = "_CoreMainLoop(): Before MainRdr->EndRender()";
    gData.MainRdr->EndRender(next);
    gStepMarker = "_CoreMainLoop(): Before MainRdr->WaitForRetrace()";
    gData.MainRdr->WaitForRetrace(next);

    // Reloaded at the end of a frame that ran, never on a held pass. The countdown is set and not
    // added to, so what went below 0 isn't carried over.
    if (gData.BlockFrame && gData.BlockCountdown <= 0)
        gData.BlockCountdown = gData.BlockPeriod;
    gStepMarker = "_CoreMainLoop(): End";
}

// Needs a finished K_EngineInit, since several managers are called here without a null check. The
// order is not the reverse of creation, so a new manager needs its place chosen by who still uses
// it.
void K_EngineShutdown()
{
    StopPendingWork();

    Language_K::FreeAll();
    Release(gData.ObjectBankMgr);
    Release(gData.SystemDatas);
    Release(gData.AnimationMgr);
    Release(gData.ColSurfaceCache);
    // K_EngineInit doesn't create this one; Release accepts the null slot if nothing else has
    // filled it.
    Release(gData.HFieldCache);
    Release(gData.ColTriangleCache);
    Release(gData.WorldMgr);
    gData.MovieMgr->Close();
    Release(gData.MovieMgr);
    gData.SoundMgr->Clear();
    Release(gData.SoundMgr);
    gData.MainRdr->Shutdown();
    Release(gData.MainRdr);
    Release(gData.GameMgr);
    Release(gData.EffectMgr);
    gData.InputMgr->Close();
    Release(gData.InputMgr);
    Release(gData.SavingMgr);
    Release(gData.MaterialMgr);
    Release(gData.ManipulatorMgr);
    Release(gData.ParticlesMgr);
    Release(gData.ScriptMgr);
    Release(gData.ScriptInputMgr);
    // Both script managers are gone by now, so an override of ShutdownGame finds their slots null.
    gData.Program->ShutdownGame();
    // The program owns the console, so it is closed here but not deleted.
    gData.Cons->Close();
    gData.Cons->StopScripts();
    gData.Program->ShutdownPlatform();
    Release(gData.NetMgr);

    // Nothing holds the objects any more: all that is left goes, with most managers gone already.
    gData.ClassMgr->CheckHandles();
    // The managers from here on are kept until CheckHandles is done, so an object that goes there
    // still finds them in gData.
    gData.XRamMgr->Shutdown();
    Release(gData.XRamMgr);
    gData.StreamMgr->StopThread();
    Release(gData.StreamMgr);
    Release(gData.MatrixBuffer);
    Release(gData.ClassMgr);
    Release(gData.VolatileMgr);
}
