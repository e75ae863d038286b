#pragma once

#include "Base/EnumTable.h"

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
    Count,
    None = 38,
};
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
    bool        AutoStarts         = false;  ///< with its level; the volume stays in the world
    bool        HidesSons          = true;   ///< what lies below its volume waits outside the world
    bool        AsksSave           = true;   ///< after a success
    bool        RestartsOnRelaunch = false;
    bool        StartsEvenIfWon    = false;
    bool        TellsNotOpen       = true;
    bool        CanGuide           = true;  ///< the HUD may choose it as the mission to lead the player to
    bool        CountsInProgress   = true;
    bool        ShownOnRadar       = true;
    bool        KeepsResults       = true;  ///< the save image has its three best results
};

// clang-format off
constexpr EnumTable<MissionType, MissionTypeEntry> MissionTypeTable{
    { MissionType::Global,            { .Name = "GLOBAL", .Priority = 0, .CreatedAtStart = true } },
    { MissionType::Tutorial,          { .Name = "TUTORIAL", .KeepsResults = false } },
    { MissionType::MiniGame,          { .Name = "MINIGAME" } },
    { MissionType::Check,             { .Name = "CHECK", .Priority = 0, .CanGuide = false, .CountsInProgress = false,
                                        .ShownOnRadar = false, .KeepsResults = false } },
    { MissionType::Colony,            { .Name = "COLONY", .Priority = 0, .HidesSons = false,
                                        .StartsEvenIfWon = true, .ShownOnRadar = false } },
    { MissionType::Collect,           { .Name = "COLLECT", .Priority = 0, .HidesSons = false,
                                        .StartsEvenIfWon = true, .ShownOnRadar = false } },
    { MissionType::CollectTrigger,    { .Name = "COLLECTTRIGGER" } },
    { MissionType::Goto,              { .Name = "GOTO", .HidesSons = false, .ShownOnRadar = false } },
    { MissionType::Chase,             { .Name = "CHASE" } },
    { MissionType::TimeCount,         { .Name = "TIMECOUNT", .AsksSave = false, .RestartsOnRelaunch = true } },
    { MissionType::Switch,            { .Name = "SWITCH", .KeepsResults = false } },
    { MissionType::Container,         { .Name = "CONTAINER" } },
    { MissionType::Raft,              { .Name = "RAFT", .HidesSons = false } },
    { MissionType::Dream,             { .Name = "DREAM", .HidesSons = false } },
    { MissionType::Glissade,          { .Name = "GLISSADE", .HidesSons = false, .AsksSave = false } },
    { MissionType::MultiRace,         { .Name = "MULTI_RACE", .AutoStarts = true, .HidesSons = false,
                                        .StartsEvenIfWon = true, .CanGuide = false } },
    { MissionType::MultiCollect,      { .Name = "MULTI_COLLECT", .AutoStarts = true, .HidesSons = false,
                                        .StartsEvenIfWon = true, .CanGuide = false } },
    { MissionType::MultiBall,         { .Name = "MULTI_BALL", .AutoStarts = true, .HidesSons = false,
                                        .StartsEvenIfWon = true, .CanGuide = false } },
    { MissionType::MultiRope,         { .Name = "MULTI_ROPE", .AutoStarts = true, .HidesSons = false,
                                        .StartsEvenIfWon = true, .CanGuide = false } },
    { MissionType::WiiFish,           { .Name = "WII_FISH", .HidesSons = false } },
    { MissionType::WiiWash,           { .Name = "WII_WASH", .HidesSons = false } },
    { MissionType::WiiCrepe,          { .Name = "WII_CREPE", .HidesSons = false } },
    { MissionType::Heist,             { .Name = "HEIST" } },
    { MissionType::CookingCake,       { .Name = "COOKINGCAKE", .Priority = 2 } },
    { MissionType::CookingSoup,       { .Name = "COOKINGSOUP", .Priority = 2 } },
    { MissionType::CookingSoupYesNo,  { .Name = "COOKINGSOUPYESNO", .Priority = 2 } },
    { MissionType::PushLift,          { .Name = "PUSHLIFT" } },
    { MissionType::PushButton,        { .Name = "PUSHBUTTON", .Priority = 2 } },
    { MissionType::Semaphore,         { .Name = "SEMAPHORE" } },
    { MissionType::ShootTarget,       { .Name = "SHOOTTARGET", .Priority = 2 } },
    { MissionType::ControlPanel,      { .Name = "CONTROLPANEL", .Priority = 2, .HidesSons = false } },
    { MissionType::WireConnect,       { .Name = "WIRECONNECT", .Priority = 2, .HidesSons = false } },
    { MissionType::CuttingPotatoes,   { .Name = "CUTTINGPOTATOES", .Priority = 2 } },
    { MissionType::CookingMorventi,   { .Name = "COOKINGMORVENTI", .HidesSons = false } },
    { MissionType::MorventiMaking,    { .Name = "MORVENTIMAKING", .HidesSons = false } },
    { MissionType::PreMorventiMaking, { .Name = "PREMORVENTIMAKING", .HidesSons = false } },
    { MissionType::CookingPlate,      { .Name = "COOKINGPLATE", .Priority = 2, .HidesSons = false } },
};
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
    return type >= MissionType::Global && type < MissionType::Count ? MissionTypeTable[type] : NoMissionTypeEntry;
}
