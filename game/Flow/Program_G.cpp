#include "Flow/Program_G.h"

#include "Flow/Commands/GameCommands.h"
#include "Flow/GameClasses.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "LIBPC_Common/SaveGamePc_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Menus/MenuManager_G.h"
#include "Services/ScriptInputManager_K.h"

namespace {

/// Each capital among its last four letters sets flags: a finished program can be patched for a region or a demo.
/// Volatile, so that the program reads what stands in its file.
const volatile char PatchMarker[] = "PATCH_FLAGS_p_D_b_L";

constexpr uint32_t BuildFlags = 0x64000;

constexpr struct {
    size_t   Place;
    char     Letter;
    uint32_t Flags;
} Patches[] = {
    { 12, 'P', static_cast<uint32_t>(GameFlagBit::Pal) },
    { 14, 'D', 0x2000 },
    { 16, 'B', 0x1000 },
    { 18, 'L', static_cast<uint32_t>(GameFlagBit::Release) },
};

constexpr const char* GameId = "{6B1D4E52-93A7-4C0F-B8E5-27D0C4A91F63}";

}  // namespace

void Program_G::SetProductInfo()
{
    uint32_t flags = BuildFlags;
    for (const auto& patch : Patches)
        flags |= PatchMarker[patch.Place] == patch.Letter ? patch.Flags : 0;
    gData.GameFlag = FlagSet<GameFlagBit>::FromWord(flags);
    WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor");
    GuidFromText(GameId, gData.GameId);
}

void Program_G::RegisterGameMoveClasses()
{
    ::RegisterGameMoveClasses();
}

void Program_G::RegisterGameCommands()
{
    ::RegisterGameCommands();
}

void Program_G::StartGame()
{
    gStartPoint.clear();  // a game may have ended on its way there
    gData.ScriptInputMgr = new ScriptInputManager_K;
    gData.ScriptMgr      = new ScriptManager_G;
    InitGameInputActions();
}

void Program_G::ReplaceTextTokens(std::string& text)
{
    ::ReplaceTextTokens(text);
}

bool Program_G::MayClose()
{
    return !MenuManager_G::AskBeforeClosing();
}
