#pragma once

#include <array>
#include <string>

/// Switches for the makers of the game, each set by a console command of about its name.
struct DebugFlags {
    // Cheats
    bool PlayerInvincible   = false;
    bool PlayerInvisible    = false;
    bool FreezeTheCons      = false;  ///< creatures follow no orders
    bool InfiniteVision     = false;
    bool PlayerUnlimWeapons = false;
    bool DebugAllWeapons    = false;
    bool CheatNoRtc         = false;  ///< cut-scenes are skipped

    // Creatures. Of the first three, one at most is on.
    bool DebugCreatureState   = false;  ///< players print each change of state
    bool DebugCreatureUD      = false;
    bool DebugCreatureUDLod   = false;
    bool DebugCreatureGotoPos = false;
    bool DebugTheEnnemies     = false;
    bool DebugWaitAnim        = false;
    bool DebugPlayerLight     = false;
    bool DebugPlayerHead      = false;
    bool DebugPlayerPos       = false;
    bool DebugFire            = false;
    bool DebugActionSphere    = false;
    bool DebugSightGuard      = false;
    bool DebugSmell           = false;
    bool DebugWandering       = false;
    bool DebugFollowPath      = false;
    bool DisplayPlayerSpeed   = false;

    // Camera
    bool CameraDebug          = false;
    bool CameraMouseControl   = false;
    bool DebugWeaponCamera    = false;
    bool DisplayFollowSplines = false;

    // Physics
    bool TestDurLow        = false;
    bool DebugDynamicInfo  = false;
    bool DynamicsPaused    = false;
    bool HelicopterDead    = false;
    bool DisplaySurfaceBox = false;

    // Interface, menus and cut-scenes
    bool  NoInterface     = false;
    bool  NoFadeAndStrip  = false;
    bool  WhiteFade       = false;
    bool  DebugMenuBox    = false;
    bool  DebugSaveSlots  = false;
    bool  NoBackOmniInRtc = false;
    bool  DebugTools      = false;
    float BorderMargin    = 0;

    std::array<float, 2> LightLevel{};

    // Music
    bool                DebugContextualMusic = false;
    std::array<bool, 3> MusicLevels{};  ///< A, B, C

    /// The place that the hero is to be taken to: by its number, or by its name.
    struct Teleport {
        static constexpr int ByName = 65535;

        int         Index = 0;
        std::string Name;
        bool        IsActive = false;
        float       Pause    = 0;  ///< seconds until the next one
    } Teleport;
};
