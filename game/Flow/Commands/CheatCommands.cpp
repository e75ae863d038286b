// Switches for testers, at the console and in the developers' menu.
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Pages/PopupMenu_K.h"

#include <algorithm>
#include <utility>

namespace {

using Flags = DebugFlags;

// One row makes one console command. The flag is a pointer to a member of DebugFlags, so a single
// function can serve all rows, whichever flag they flip.
struct SwitchCommand {
    const char* Name;
    bool Flags::*Flag;
    const char*  WhenOn;
    const char*  WhenOff;
};

// clang-format off
constexpr SwitchCommand Switches[] = {
    { "TestDurLow",           &Flags::TestDurLow,           "TestDurLow ON !!!",              "TestDurLow OFF !!!" },
    { "DebugDynamicInfo",     &Flags::DebugDynamicInfo,     "DebugDynamicInfo ON !!!",        "DebugDynamicInfo OFF !!!" },
    { "PlayerInvincible",     &Flags::PlayerInvincible,     "Player invincible !!!",          "Player PLUS invincible !!!" },
    { "GPlayerInvisible",     &Flags::PlayerInvisible,      "Player invisible !!!",           "Player PLUS invisible !!!" },
    { "PlayerUnlimWeapons",   &Flags::PlayerUnlimWeapons,   "Player UNLIM Weapons !!!",       "Player LIMITED Weapons !!!" },
    { "FreezeTheCons",        &Flags::FreezeTheCons,        "FreezeTheCons ON !!!",           "FreezeTheCons OFF !!!" },
    { "InfiniteVision",       &Flags::InfiniteVision,       "InfiniteVision ON !!!",          "InfiniteVision OFF !!!" },
    { "DebugTheEnnemies",     &Flags::DebugTheEnnemies,     "DebugTheEnnemies ON !!!",        "DebugTheEnnemies OFF !!!" },
    { "DebugWaitAnim",        &Flags::DebugWaitAnim,        "DebugWaitAnim ON !!!",           "DebugWaitAnim OFF !!!" },
    { "DeBugCreatureState",   &Flags::DebugCreatureState,   "DebugCreatureState ON !!!",      "DebugCreatureState OFF !!!" },
    { "DeBugActionSphere",    &Flags::DebugActionSphere,    "FLAG_DebugActionSphere ON !!!",  "FLAG_DebugActionSphere OFF !!!" },
    { "DebugContextualMusic", &Flags::DebugContextualMusic, "DebugContextualMusic ON !!!",    "DebugContextualMusic OFF !!!" },
    { "DeBugCreatureUD",      &Flags::DebugCreatureUD,      "DebugCreatureUD ON !!!",         "DebugCreatureUD OFF !!!" },
    { "DeBugCreatureUDLod",   &Flags::DebugCreatureUDLod,   "FLAG_DebugCreatureUDLod ON !!!", "FLAG_DebugCreatureUDLod OFF !!!" },
    { "DeBugCreatureGotoPos", &Flags::DebugCreatureGotoPos, "DebugCreatureGotoPos ON !!!",    "DebugCreatureGotoPos OFF !!!" },
    { "DebugPlayerPos",       &Flags::DebugPlayerPos,       "Debug Player Pos ON !!!",        "Debug Player Pos OFF !!!" },
    { "DebugFollowPath",      &Flags::DebugFollowPath,      "Debug Follow Path ON !!!",       "Debug Follow Path OFF !!!" },
    { "DebugAllWeapons",      &Flags::DebugAllWeapons,      "Player Got all Weapons !!!",     "Player Got mission's Weapons !!!" },
    { "DeBugPlayerLight",     &Flags::DebugPlayerLight,     "Debug Player Light ON !!!",      "Debug Player Light OFF !!!" },
    { "DeBugPlayerHead",      &Flags::DebugPlayerHead,      "Debug Player HEAD ON !!!",       "Debug Player HEAD OFF !!!" },
    { "DeBugFIRE",            &Flags::DebugFire,            "Debug FIRE ON !!!",              "Debug FIRE OFF !!!" },
    { "DeBugWANDering",       &Flags::DebugWandering,       "DebugWandering ON !!!",          "DebugWandering OFF !!!" },
    { "DeBugSightGUARD",      &Flags::DebugSightGuard,      "DebugSightGuard ON !!!",         "DebugSightGuard OFF !!!" },
    { "DeBugSMELL",           &Flags::DebugSmell,           "Debug Smell ON !!!",             "Debug Smell OFF !!!" },
};

// These entries flip their flag directly and don't go through RunSwitch. The creature displays are
// absent from this table; added here, they would escape the rule that one at most is on.
constexpr struct {
    int          Id;
    const char*  Text;
    bool Flags::*Flag;
} MenuEntries[] = {
    { 40130, "Player Invincible  (pi)",  &Flags::PlayerInvincible },
    { 40131, "Player Invisible  (gpi)",  &Flags::PlayerInvisible },
    { 40133, "Freeze the Cons    (fzc)", &Flags::FreezeTheCons },
    { 40134, "Infinite Vision    (iv)",  &Flags::InfiniteVision },
    { 40135, "Cheat No Rtc       (cnr)", &Flags::CheatNoRtc },
    { 40136, "Unlimited Weapons  (puw)", &Flags::PlayerUnlimWeapons },
    { 40137, "Debug All Weapons  (daw)", &Flags::DebugAllWeapons },
};
// clang-format on

/// One at most is on.
constexpr bool Flags::*CreatureDisplays[] = { &Flags::DebugCreatureState, &Flags::DebugCreatureUD, &Flags::DebugCreatureUDLod };

// Flips the flag of a row and prints the text that fits its new state. For a creature display it
// first turns off the other two.
bool RunSwitch(const SwitchCommand& command)
{
    if (std::ranges::count(CreatureDisplays, command.Flag) > 0) {
        // The display's own flag keeps its value here, because the comparison is true for it
        // alone. If DebugCreatureState is on and DebugCreatureUD is asked for, the first is
        // cleared and the second then flipped on. Asking for one that is already on turns it off,
        // and none is left.
        for (const auto other : CreatureDisplays)
            ScriptMgr().Debug.*other &= other == command.Flag;
    }
    return FlipAndTell(command.Flag, command.WhenOn, command.WhenOff);
}

// Makes a separate function for each row, with the row's index fixed at compile time. The lambda
// therefore needs no capture, and each command still knows its own row.
template <size_t... Rows>
void RegisterSwitches(std::index_sequence<Rows...>)
{
    (gData.Cons->AddCommand(Switches[Rows].Name, [] { return RunSwitch(Switches[Rows]); }), ...);
}

/// What the HUD is made of has been loaded.
void EquipHud()
{
    // Both calls go through the HUD without a test, so the command needs one to exist.
    ScriptMgr().Hud->Sounds.Load();
    ScriptMgr().Hud->LookUpMaterials();
}

void MovePlayerTo(const CommandWords& words)
{
    // The three words after the command are the coordinates, in the order x, y, z.
    ScriptMgr().MovePlayerTo({ words.Value(1), words.Value(2), words.Value(3) });
}

/// A, B, C or OFF.
void DebugLevelMusic(const CommandWords& words)
{
    // Every level is assigned, not just the one named, so choosing B also clears A and C. A word
    // that names no level clears them all.
    auto& levels = ScriptMgr().Debug.MusicLevels;
    for (size_t level = 0; level < levels.size(); ++level) {
        const std::string letter(1, static_cast<char>('A' + level));
        // The assignment inside the condition is intended: it stores the result of the comparison
        // and prints only for the level that was chosen.
        if ((levels[level] = words.Is(1, letter)))
            Console_K::Print("Music Level Set to %s", letter.c_str());
    }
    // This only reports; the loop above has already cleared the levels.
    if (words[1] == "OFF" || words[1] == "off")
        Console_K::Print("Debug Music Level Off");
}

// Commands that need their words or do more than flip a flag. Plain switches belong in the table
// above, which registers itself.
constexpr CommandRow Commands[] = {
    { "CreatGlobalInGameDatas", &Command<EquipHud> },
    { "MovePlayerTo", &Command<MovePlayerTo> },
    { "DebugLevelMusic", &Command<DebugLevelMusic> },
};

// Builds a submenu inside another one, so each BeginSubMenu needs its EndSubMenu, or whatever is
// added afterwards would land in the wrong menu.
void AddCheatPage(PopupMenu_K& menu)
{
    menu.AddSeparator();
    menu.BeginSubMenu("BRINS");
    menu.BeginSubMenu("Cheats");
    // The entry must be taken by reference. The lambdas keep referring to it after the loop, which
    // works because the table lives as long as the program; a copy would be gone by then. The
    // second lambda reads the flag whenever it is called, so a change made at the console shows in
    // the menu too.
    for (const auto& entry : MenuEntries)
        menu.AddEntry(
            entry.Id, entry.Text, [&entry] { FlipSwitch(entry.Flag); }, [&entry] { return ScriptMgr().Debug.*entry.Flag; });
    menu.EndSubMenu();
    menu.EndSubMenu();
}

}  // namespace

void RegisterCheatCommands()
{
    K_RegisterCommands(Commands);
    // The count comes from the table, so a new row becomes a command without a change here.
    RegisterSwitches(std::make_index_sequence<std::size(Switches)>());
    // The console may have no popup menu. The commands are registered all the same.
    if (gData.Cons->Popup)
        AddCheatPage(*gData.Cons->Popup);
}
