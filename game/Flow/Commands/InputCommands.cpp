// Which control of a pad does what, and how texts name those controls.
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/GameInput.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Language_K.h"
#include "Progress/GameDefinitions.h"
#include "Services/InputPlatForm_K.h"

namespace {

/// [Suffix of the file's name].
void LoadInput(const CommandWords& words)
{
    gData.Cons->Execute(Lines::BSource("input\\input" + words[1] + ".PC"));
}

/// Action, control [, second control].
void AddBinding(const CommandWords& words)
{
    if (const int action = FindInputContext(words[1]); action >= 0)
        gData.InputMgr->BindAction(action, words.Name(2), words.Name(3));
}

void ResetTextTokens()
{
    ScriptMgr().Definitions->TextTokens.clear();
}

/// Token, then a button's name or a text's number.
void AddTextToken(const CommandWords& words)
{
    const auto glyph = static_cast<uint8_t>(Language_K::FindButtonName(words[2]));
    ScriptMgr().Definitions->TextTokens.push_back({ words[1], glyph, words.Int(2) >= 1 ? words.Int(2) : -1 });
}

constexpr CommandRow Commands[] = {
    { "LoadINPUT", &Command<LoadInput> },
    { "InputDefAdd", &Command<AddBinding> },
    { "RESETTextAdd", &Command<ResetTextTokens> },
    { "RemapTextAdd", &Command<AddTextToken> },
};

}  // namespace

void RegisterInputCommands()
{
    K_RegisterCommands(Commands);
}
