/*
 * Registers the words of a menu script as console commands, so that the console knows them when
 * such a script runs. They do nothing but return true, except StartMENUDefinition, which also
 * packs the text of the running script into the script manager's PackedMenuScript. The console
 * must exist before RegisterMenuCommands is called.
 */
#include "Menus/MenuCommands.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Resources/Pack_K.h"

namespace {

// clang-format off
constexpr const char* ParserWords[] = {
    "MENUSTyleTextStructDim", "MENUButtonNotAvailable", "MENUButtonFullScreen", "MENUFrame", "EndMENUFrame",
    "MENUButtonStableY", "MENUGhostButton", "MENUButtonSelectableWithMouse",
};
constexpr const char* ScriptWords[] = {
    "MENUDialog", "MENUButton", "EndMENUDialog", "MENUButtonDesc", "MENUButtonPictDesc", "MENUButtonText",
    "MENUStyleTextScroll", "MENUButtonAlignVert", "MENUButtonBox", "MENUStyleBoxCoinScale", "MENUButtonAnimateCyclicTRUE",
    "MENUButtonBITmap", "MENUButtonSelectable", "MENUButtonHidden", "MENUButtonBLink", "MENUStyleText", "MENUStyleBox",
    "MENUStyleBITmapColor", "MENUStyleBITMAP", "MENUStyleBitmapDim", "MENUPlatform", "MENUUpdate", "MENUDEBug",
    "MENUSTyleTextStruct", "MENUStyleTextEqual", "MENUSurroundingBitMaps", "MENUButtonSurroundingBitmaps", "MenuButtonMAJ",
    "MENUStateAnimation", "MENUStyleCyclicAnimation", "MENUBoxAutoShrink", "EndMENURessourceParsing", "RemoveAllDialogs",
};
// clang-format on

/// Keeps the script that it stands in, once.
bool StartMenuDefinition()
{
    std::vector<std::byte>& kept   = ScriptMgr().PackedMenuScript;
    const std::string_view  script = gData.Cons->GetCurrentScriptText();
    // The first script with any text wins: later definitions find something kept and leave it
    // alone. An empty text stores nothing, so a later script can still be kept.
    if (kept.empty() && !script.empty()) {
        Pack_K     packer;
        const auto packed = packer.Pack(std::as_bytes(std::span(script)));
        // The bytes are copied into the manager's vector, since the packer ends with this block.
        kept.assign(packed.begin(), packed.end());
    }
    return true;
}

void AcceptAll(std::span<const char* const> words)
{
    for (const char* const word : words)
        gData.Cons->AddCommand(word, [] { return true; });
}

}  // namespace

void RegisterMenuCommands()
{
    AcceptAll(ParserWords);
    gData.Cons->AddCommand("StartMENUDefinition", StartMenuDefinition);
    AcceptAll(ScriptWords);
}
