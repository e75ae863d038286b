#pragma once

#include <array>
#include <cstddef>

/// What kind of task a mission is. Shared by level data, mission volumes, records, pages and menus.
enum class MissionType : int {
    Global,
    Tutorial,
    MiniGame,
    Check,
    Colony,
    Collect,
    CollectTrigger,
    Goto,
    Chase,
    TimeCount,
    Switch,
    Container,
    Raft,
    Dream,
    Glissade,
    MultiRace,
    MultiCollect,
    MultiBall,
    MultiRope,
    WiiFish,
    WiiWash,
    WiiCrepe,
    Heist,
    CookingCake,
    CookingSoup,
    CookingSoupYesNo,
    PushLift,
    PushButton,
    Semaphore,
    ShootTarget,
    ControlPanel,
    WireConnect,
    CuttingPotatoes,
    CookingMorventi,
    MorventiMaking,
    PreMorventiMaking,
    CookingPlate,
    None = 38,
};
constexpr int MissionTypeCount   = 37;
constexpr int MaxMissionsPerType = 24;  ///< in one level: their nodes are MISSION_<type>1 to MISSION_<type>24

/// How missions are being played. All but Story use the replay half of the records.
enum class PlayMode : int {
    Story        = 0,
    Extra        = 1,  ///< a game from the extras or the multiplayer queue
    Championship = 2,
    Replay       = 3,  ///< chosen from the main menu
};

/// What holds for all missions of one type.
struct MissionTypeEntry {
    const char* Name;
    int         Priority           = 1;      ///< of the running missions, the highest is the current one
    bool        CreatedAtStart     = false;  ///< one mission without a volume runs from the start of the program
    bool        KeepsStatus        = false;  ///< stays open in a new game
    bool        AutoStarts         = false;  ///< with its level; the volume stays in the world
    bool        HidesSons          = true;   ///< what lies below its volume waits outside the world
    bool        AsksSave           = true;   ///< after a success
    bool        RestartsOnRelaunch = false;
    bool        StartsEvenIfWon    = false;
    bool        TellsNotOpen       = true;
    bool        CanGuide           = true;  ///< the HUD may choose it as the mission to lead the player to
    bool        CountsInProgress   = true;
    bool        ShownOnRadar       = true;
    bool        HiddenOnRadarIfWon = false;
    bool        KeepsResults       = true;  ///< the save image has its three best results
};

// clang-format off
constexpr std::array<MissionTypeEntry, MissionTypeCount> MissionTypeTable = { {
    { .Name = "GLOBAL",            .Priority = 0, .CreatedAtStart = true },
    { .Name = "TUTORIAL",          .HiddenOnRadarIfWon = true, .KeepsResults = false },
    { .Name = "MINIGAME" },
    { .Name = "CHECK",             .Priority = 0, .KeepsStatus = true, .CanGuide = false, .CountsInProgress = false,
                                   .ShownOnRadar = false, .KeepsResults = false },
    { .Name = "COLONY",            .Priority = 0, .HidesSons = false, .StartsEvenIfWon = true, .ShownOnRadar = false },
    { .Name = "COLLECT",           .Priority = 0, .HidesSons = false, .StartsEvenIfWon = true, .ShownOnRadar = false },
    { .Name = "COLLECTTRIGGER" },
    { .Name = "GOTO",              .HidesSons = false, .ShownOnRadar = false },
    { .Name = "CHASE" },
    { .Name = "TIMECOUNT",         .KeepsStatus = true, .AsksSave = false, .RestartsOnRelaunch = true },
    { .Name = "SWITCH",            .KeepsResults = false },
    { .Name = "CONTAINER" },
    { .Name = "RAFT",              .HidesSons = false },
    { .Name = "DREAM",             .HidesSons = false },
    { .Name = "GLISSADE",          .HidesSons = false, .AsksSave = false },
    { .Name = "MULTI_RACE",        .AutoStarts = true, .HidesSons = false, .StartsEvenIfWon = true, .CanGuide = false },
    { .Name = "MULTI_COLLECT",     .AutoStarts = true, .HidesSons = false, .StartsEvenIfWon = true, .CanGuide = false },
    { .Name = "MULTI_BALL",        .AutoStarts = true, .HidesSons = false, .StartsEvenIfWon = true, .CanGuide = false },
    { .Name = "MULTI_ROPE",        .AutoStarts = true, .HidesSons = false, .StartsEvenIfWon = true, .CanGuide = false },
    { .Name = "WII_FISH",          .HidesSons = false },
    { .Name = "WII_WASH",          .HidesSons = false },
    { .Name = "WII_CREPE",         .HidesSons = false },
    { .Name = "HEIST" },
    { .Name = "COOKINGCAKE",       .Priority = 2 },
    { .Name = "COOKINGSOUP",       .Priority = 2 },
    { .Name = "COOKINGSOUPYESNO",  .Priority = 2 },
    { .Name = "PUSHLIFT" },
    { .Name = "PUSHBUTTON",        .Priority = 2 },
    { .Name = "SEMAPHORE" },
    { .Name = "SHOOTTARGET",       .Priority = 2 },
    { .Name = "CONTROLPANEL",      .Priority = 2, .HidesSons = false },
    { .Name = "WIRECONNECT",       .Priority = 2, .HidesSons = false },
    { .Name = "CUTTINGPOTATOES",   .Priority = 2 },
    { .Name = "COOKINGMORVENTI",   .HidesSons = false },
    { .Name = "MORVENTIMAKING",    .HidesSons = false },
    { .Name = "PREMORVENTIMAKING", .HidesSons = false },
    { .Name = "COOKINGPLATE",      .Priority = 2, .HidesSons = false },
} };
// clang-format on

constexpr MissionTypeEntry NoMissionTypeEntry = {
    .Name             = "NONE",
    .Priority         = 0,
    .HidesSons        = false,
    .AsksSave         = false,
    .TellsNotOpen     = false,
    .CanGuide         = false,
    .CountsInProgress = false,
    .ShownOnRadar     = false,
    .KeepsResults     = false,
};

/// What is no type has the name "NONE" and every flag clear.
constexpr const MissionTypeEntry& GetMissionTypeEntry(MissionType type)
{
    const auto index = static_cast<size_t>(type);
    return index < MissionTypeTable.size() ? MissionTypeTable[index] : NoMissionTypeEntry;
}
