#pragma once

#include "Base/FlagSet.h"
#include "platform/Clock.h"

#include <array>
#include <cstdint>
#include <string>

class ABC_ScriptManager;
class AnimationManager_K;
class ClassManager_K;
class ColSurfaceCache_K;
class ColTriangleCache_K;
class Console_K;
class EffectManager_K;
class GameManager_K;
class HFieldCellCache;
class InputPlatForm_K;
class ManipulatorManager_K;
class Mat4x4Buffer_K;
class MaterialManager_K;
class Movie_K;
class NetManager_K;
class ObjectBankManager_K;
class ParticlesManager_K;
class Program_K;
class Renderer_K;
class SaveGame_K;
class ScriptInputManager_K;
class SoundManager_K;
class StreamManager_K;
class SystemDatas_K;
class VolatileMgr_K;
class WorldManager_K;
class XRamManager_K;

/// Debug switches, most of them toggled by console commands.
enum class EngineFlag : uint32_t {
    FullScreen          = 0x1,  ///< set and cleared by the renderer
    Wireframe           = 0x2,
    Profiler            = 0x4,
    PlayerPosition      = 0x8,
    DisplayFps          = 0x10,
    DisplayFrameBar     = 0x20,
    ConsoleOff          = 0x40,  ///< nothing is printed, no message box is shown
    AssertsOff          = 0x80,
    MusicOff            = 0x100,
    MoviesOff           = 0x200,
    SkipMovies          = 0x400,
    InGameConsoleOff    = 0x800,  ///< whatever its name says: the printed text stands over the game
    SkeletonDynamics    = 0x1000,
    L2R2                = 0x2000,
    Occluders           = 0x4000,
    DmaProfiler         = 0x8000,
    CheckHeapEveryFrame = 0x10000,
    DisplayStream       = 0x20000,
    DebugMouseOff       = 0x40000,
    CameraMouseOff      = 0x80000,
    PopupMenu           = 0x100000,
    RecordCallStacks    = 0x200000,
    DisplayMemory       = 0x400000,
    NoTexture           = 0x800000,
    NoOmni              = 0x1000000,
    TinyTextures        = 0x2000000,
    OneTriangle         = 0x4000000,
    LockView            = 0x8000000,
    DisplayVoices       = 0x20000000,
};

/// Bits of the game's own flag word that the engine and the platform read.
enum class GameFlagBit : uint32_t {
    Hz50      = 0x80,     ///< the display runs at 50 Hz: steps count in fiftieths of a second
    Pal       = 0x181,    ///< all that a PAL display sets
    Release   = 0x800,    ///< no local copies of streamed files, no warnings meant for the makers of the data
    TwoFrames = 0x8000,   ///< a picture is meant to stand for two display periods
    Demo      = 0x80000,  ///< demo build: the saved-game folder is named but not made
};

/// Textures that materials may use, beside the diffuse one.
enum class MaterialStage : uint32_t { Diffuse = 1, EnvMap = 2, NormalMap = 4, SpecularMap = 8 };

/// The one record that the whole program shares: every manager, the clock, the switches.
/// Managers are created by K_EngineInit and deleted by K_EngineShutdown, each in a fixed order;
/// in between none of them is null. A pointer filled earlier by the program wins over the
/// engine's own default class.
class Globals {
public:
    Program_K* Program = nullptr;  ///< what the engine asks of the outside; owned by main or by a test

    Console_K*            Cons             = nullptr;
    Renderer_K*           MainRdr          = nullptr;
    ClassManager_K*       ClassMgr         = nullptr;
    StreamManager_K*      StreamMgr        = nullptr;
    NetManager_K*         NetMgr           = nullptr;
    SoundManager_K*       SoundMgr         = nullptr;
    InputPlatForm_K*      InputMgr         = nullptr;
    SaveGame_K*           SavingMgr        = nullptr;
    Movie_K*              MovieMgr         = nullptr;
    VolatileMgr_K*        VolatileMgr      = nullptr;
    MaterialManager_K*    MaterialMgr      = nullptr;
    WorldManager_K*       WorldMgr         = nullptr;
    ColSurfaceCache_K*    ColSurfaceCache  = nullptr;
    HFieldCellCache*      HFieldCache      = nullptr;  ///< made with the first height field
    ColTriangleCache_K*   ColTriangleCache = nullptr;
    Mat4x4Buffer_K*       MatrixBuffer     = nullptr;
    ManipulatorManager_K* ManipulatorMgr   = nullptr;
    GameManager_K*        GameMgr          = nullptr;
    AnimationManager_K*   AnimationMgr     = nullptr;
    EffectManager_K*      EffectMgr        = nullptr;
    XRamManager_K*        XRamMgr          = nullptr;
    ScriptInputManager_K* ScriptInputMgr   = nullptr;
    ABC_ScriptManager*    ScriptMgr        = nullptr;
    SystemDatas_K*        SystemDatas      = nullptr;
    ObjectBankManager_K*  ObjectBankMgr    = nullptr;
    ParticlesManager_K*   ParticlesMgr     = nullptr;

    FlagSet<EngineFlag>    EngineFlags;
    FlagSet<GameFlagBit>   GameFlag;
    FlagSet<MaterialStage> MaterialStages;

    // Command line: at most eight arguments; an empty text ends the list.
    static constexpr int                  MaxArguments = 8;
    std::array<std::string, MaxArguments> Arguments;
    bool                                  NoPcManagers = false;  ///< "-I": every manager is the engine's default class

    /// Splits a command line into the arguments. Quotes keep blanks together; what is too long is dropped.
    void K_ParseCommandLine(const std::string& text);
    bool FindArgument(const std::string& text) const;

    // Folders and names. Paths have the engine's own form, with backslashes.
    std::string             AliasPath = "C:\\GAME\\";  ///< the program's folder, the root of all data
    std::string             DbPath;                    ///< the data base: all data lie below it. Capitals, no backslash at the end
    std::string             DefinitionPath;            ///< the folder of the definition files, in capitals
    std::string             UserApplPath = ".\\";      ///< the user's data: mirror copies, shader cache
    std::string             SavegamePath;
    std::string             ProductKeyPath = "Vyr";  ///< names the settings, the saved-game folder and the window
    std::string             ProductTitle;
    std::array<uint8_t, 16> GameId{};  ///< written into saved-game headers

    /// Now, in universal time.
    platform::Date GetSystemDate() const { return platform::UtcDateNow(); }

    // The end of the run.
    bool MustQuit = false;

    // The clock. Seconds; the absolute ones are doubles, since a float loses milliseconds after hours.
    float    FrameStep       = 1.0f / 60;  ///< the current step, as each operation of the frame receives it
    float    TimeFactor      = 1;
    float    FixedFrameCount = 0;  ///< not 0: each step is this many display periods
    double   LastFrameTime   = 0;
    double   TotalTime       = 0;
    uint32_t FrameCounter    = 0;
    bool     EndPauseAsked   = false;
    bool     BlockFrame      = false;  ///< frames run only once a period
    float    BlockCountdown  = 0;
    float    BlockPeriod     = 0;

    /// The next step, and the clock moves on. Kept between 1/600 s (1/500 s at 50 Hz) and 1/15 s.
    float GetDeltaTime();
    void  RestartFrameClock();
    void  SetFixedFrame(float count);

    // The window, as the message pump sees it.
    bool WindowActive = true;
    bool DeviceLost   = false;

    float ScreenAspect = 4.0f / 3;
    bool  PatchBoxClip = true;  ///< curved surfaces are tried by their boxes first

    // What console commands remember.
    int    ScreenShotNumber = 1;   ///< of the next one without a name
    double StopwatchTime    = -1;  ///< when "DeltaTime" was last given; below 0: never
};

extern Globals gData;

/// Sets the pause flags of the managers that stand still in a pause. True when it was paused already.
bool K_BeginPause();
/// The pause ends with the next time step, which is then 1/30 s.
void K_EndPause();
