/*
 * Fills the manager slots of gData and gWin with their PC versions and registers the classes of
 * drawn and heard resources. WinCreateManagers opens the settings key, takes the window's size
 * from it and passes one slot after another to Create, which builds the manager, starts it and
 * logs the heap it used. A start that fails ends the process in FailManager, so the managers after
 * it are not made.
 */
#include "Base/Heap_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "LIBPC_Common/InGameObjectsPc_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/FlareDataPc_K.h"
#include "LIBPC_Common/Renderer/FlarePc_K.h"
#include "LIBPC_Common/Renderer/HFieldCache_K.h"
#include "LIBPC_Common/Renderer/HFieldPc_K.h"
#include "LIBPC_Common/Renderer/LodPcData_K.h"
#include "LIBPC_Common/Renderer/LodPc_K.h"
#include "LIBPC_Common/Renderer/MeshPcData_K.h"
#include "LIBPC_Common/Renderer/MeshPc_K.h"
#include "LIBPC_Common/Renderer/ParticlesDataPC_K.h"
#include "LIBPC_Common/Renderer/RotShapePcData_K.h"
#include "LIBPC_Common/Renderer/RotShapePc_K.h"
#include "LIBPC_Common/Renderer/SkelPc_K.h"
#include "LIBPC_Common/Renderer/SkinPc_K.h"
#include "LIBPC_Common/Renderer/SurfacePc_K.h"
#include "LIBPC_Common/Renderer/WarpPc_K.h"
#include "LIBPC_Common/SaveGamePc_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "LIBPC_Common/WinInput_K.h"
#include "LIBPC_Common/WinMain.h"
#include "LIBPC_Common/WinMovieManipulator_K.h"
#include "LIBPC_Common/WinMovie_K.h"
#include "LIBPC_Common/WinSound_K.h"
#include "LIBPC_Common/WinXRamManager_K.h"
#include "Resources/Sound_K.h"
#include "Run/EngineClasses_K.h"
#include "Scene/Geometry/SurfaceDatas_K.h"
#include "Scene/Particles/Particles_K.h"

#include <cstdlib>
#include <string>

namespace {

// Puts the name in place of the first "%s" of the translated text: "No %s" would become "No
// WinSound_K". A text without that mark is shown as it is. std::exit doesn't unwind the stack, so
// the destructors of WinMain's locals don't run.
[[noreturn]] void FailManager(const char* name)
{
    std::string text = K_GetErrorString(Language_K::GetCurrent(true), ErrorString::ManagerFailed);
    if (const size_t place = text.find("%s"); place != std::string::npos)
        text.replace(place, 2, name);
    K_MessageBox("Fatal error", "%s", text.c_str());
    std::exit(EXIT_FAILURE);
}

/// Creates a manager where nobody has put one yet, and says what it took of the heap.
template <class Manager, class Base, class InitOperation>
void Create(Base*& slot, const char* name, InitOperation init)
{
    // Measured before the manager is allocated, so the logged figure covers the object and what
    // its init took: 5,242,880 bytes less free memory is logged as 5120 Ko.
    const uint32_t before = K_GetFreeMem();
    // A manager that is already there is kept, and init isn't run on it again.
    if (!slot) {
        auto* manager = new Manager;
        // The slot is filled before init runs, so code called from init can already reach the
        // manager through it. The typed pointer stays because init needs the derived class, while
        // the slot may be of the base.
        slot          = manager;
        if (!init(*manager))
            FailManager(name);
    }
    Console_K::PrintError(">? %dB Missing Memory After %s Manager (%d Ko Allocated)", 0, name,
                          static_cast<int>((before - K_GetFreeMem()) / 1024));
}

/// Of the window. One that no screen has is a slip of the pen.
platform::Size ReadResolution()
{
    constexpr platform::Size usual{ 800, 600 }, smallest{ 160, 120 }, largest{ 7680, 4320 };

    uint32_t resolution = 0;
    if (!gWin.SettingsKey.ReadDword("VideoResolution", resolution))
        return usual;
    // Width is in the low 16 bits, height in the high ones: 0x03000400 gives 0x0400 = 1024 by
    // 0x0300 = 768. Neither can be negative.
    const platform::Size size{ static_cast<int>(resolution & 0xFFFF), static_cast<int>(resolution >> 16) };
    // The limits themselves are allowed, and one bad side rejects both: 1024x100 falls back to
    // 800x600, not to 1024x600. A stored 0 fails here too.
    if (size.Width >= smallest.Width && size.Width <= largest.Width && size.Height >= smallest.Height && size.Height <= largest.Height)
        return size;
    Console_K::PrintError("VideoResolution %dx%d is impossible: the window has %dx%d", size.Width, size.Height, usual.Width, usual.Height);
    return usual;
}

/// Resources that are drawn or heard.
constexpr ClassRow PcClasses[] = {
    { "Material_K", "BaseObject_K", K_Make<Material_K> },
    { "Skin_K", "Points_K", K_Make<SkinPc_K> },
    { "Skel_K", "ObjectData_K", K_Make<SkelPc_K> },
    { "Mesh_K", "Points_K", K_Make<MeshPc_K> },
    { "MeshData_K", "PointsData_K", K_Make<MeshPcData_K> },
    { "Lod_K", "Object_K", K_Make<LodPc_K> },
    { "LodData_K", "ObjectData_K", K_Make<LodPcData_K> },
    { "RotShape_K", "Object_K", K_Make<RotShapePc_K> },
    { "RotShapeData_K", "ObjectData_K", K_Make<RotShapePcData_K> },
    { "Sound_K", "ResourceObject_K", K_Make<Sound_K> },
    { "Surface_K", "Points_K", K_Make<SurfacePc_K> },
    { "SurfaceDatas_K", "PointsData_K", K_Make<SurfaceDatas_K> },
    { "Particles_K", "Object_K", K_Make<Particles_K> },
    { "ParticlesData_K", "ObjectData_K", K_Make<ParticlesDataPC_K> },
    { "Warp_K", "Object_K", K_Make<WarpPc_K> },
    { "HField_K", "Object_K", K_Make<HFieldPc_K> },
    { "Flare_K", "Object_K", K_Make<FlarePc_K> },
    { "FlareData_K", "ObjectData_K", K_Make<FlareDataPc_K> },
    { "InGameObjects_K", "Manipulator_K", K_Make<InGameObjectsPc_K> },
    { "MovieManipulator_K", "ManipulatorDraw_K", K_Make<WinMovieManipulator_K> },
};

}  // namespace

void WinCreateManagers()
{
    // Opened first, since both ReadResolution and the input's ReadSettings read from this key.
    gWin.SettingsKey.Open(gData.ProductKeyPath);
    // The names are bound in the order of Size's members. The lambda below captures them by value,
    // which the language allows for structured bindings from C++20 on.
    const auto [width, height] = ReadResolution();

    Create<D3D_Renderer_K>(gData.MainRdr, "D3D_Renderer_K", [=](D3D_Renderer_K& renderer) { return renderer.Init(width, height); });
    // Neither cache has a start of its own that could fail, hence the constant true.
    // WinProgram_K::ShutdownPlatform deletes both.
    Create<SurfaceCache_K>(gWin.SurfaceCache, "SurfaceCache_K", [](SurfaceCache_K&) { return true; });
    Create<HFieldCache_K>(gWin.HFieldCache, "HFieldCache_K", [](HFieldCache_K&) { return true; });
    Create<WinSound_K>(gData.SoundMgr, "WinSound_K", [](WinSound_K& sound) { return sound.PlatformInit(); });
    Create<WinMovie_K>(gData.MovieMgr, "WinMovie_K", [](WinMovie_K& movies) { return movies.Init(); });
    Create<WinInput_K>(gData.InputMgr, "WinInput_K", [](WinInput_K& input) {
        // Kept in a variable because the settings are read after Init, whatever it returned; a
        // false still reaches Create and ends the program.
        const bool ready = input.Init();
        input.ReadSettings(gWin.SettingsKey);
        return ready;
    });
    Create<SaveGamePc_K>(gData.SavingMgr, "SaveGamePc_K", [](SaveGamePc_K& saves) { return saves.Init(); });
    Create<WinXRamManager_K>(gData.XRamMgr, "WinXRamManager_K", [](WinXRamManager_K& memory) { return memory.Init(); });
}

void WinRegisterPcClasses()
{
    // A row ties the name of a class to the function that makes it, often a PC version under the
    // general name: "Mesh_K" gives a MeshPc_K. The names must therefore stay as they are when a
    // C++ class is renamed.
    K_RegisterClasses(PcClasses);
}
