/*
 * Binds console words to actions on the options, languages, shop and save slots.
 * RegisterOptionCommands hands over the table; commands with arguments read them from the
 * console's current line, and their bool tells whether the command succeeded. The AddLangDefine
 * lines fill the list from which SetLanguageAuto chooses, so they have to run before it.
 */
#include "Progress/OptionCommands.h"

#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Kernel/CommandRow.h"
#include "Kernel/Language_K.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MemoryCardManager_C.h"

#include <algorithm>

namespace {

constexpr std::string_view LanguageWords[] = { "JAPANESE", "ENGLISH", "FRENCH", "SPANISH", "GERMAN", "ITALIAN", "DUTCH", "PORTUGUESE" };
// A word's position is its language number, so the order matters as well; the assert checks just
// the count.
static_assert(std::size(LanguageWords) == LANG_COUNT);

GameMgr_G& GetGame()
{
    return *ScriptMgr().GameMgr;
}

/// id, text language, voice language, movie track, language word
bool AddLangDefine()
{
    const Console_K& line = *gData.Cons;
    // The command word counts too: six means the word at 0 and five values after it.
    if (line.GetCount() != 6)
        return false;
    const auto word     = std::ranges::find(LanguageWords, line.GetText(5));
    // An unknown word gives LANG_NONE, and the language is still added to the list.
    const int  language = word != std::end(LanguageWords) ? static_cast<int>(word - LanguageWords) : LANG_NONE;
    ScriptMgr().Definitions->Languages.push_back({ line.GetInt(1), line.GetInt(2), line.GetInt(3), line.GetInt(4), language });
    return true;
}

bool SetLanguageAuto()
{
    const std::vector<LanguageDef>& languages = ScriptMgr().Definitions->Languages;
    // An empty list counts as success and leaves the language as it is; it has to be caught here
    // because front() below needs an entry.
    if (languages.empty())
        return true;
    // Looks for the definition whose language word matches the current language; if none does, the
    // first one defined is used.
    const auto         own      = std::ranges::find(languages, Language_K::GetCurrent(), &LanguageDef::ErrorLanguage);
    const LanguageDef& language = own != languages.end() ? *own : languages.front();
    Language_K::Set(language.TextLanguage, language.VoiceLanguage, language.MovieTrack, language.ErrorLanguage);
    return true;
}

bool InitLanguageMC()
{
    ScriptMgr().SaveSlots->SelectDevice();
    return true;
}

bool SetDefaultRatio()
{
    if (gData.Cons->GetCount() != 2)
        return false;
    // Any other ratio leaves the screen format unchanged, and the command still answers true.
    if (gData.Cons->GetText(1) == "16/9")
        GetGame().SetScreenFormat(ScreenFormat::Wide);
    else if (gData.Cons->GetText(1) == "4/3")
        GetGame().SetScreenFormat(ScreenFormat::Standard);
    return true;
}

bool InitGameMgr()
{
    GetGame().Init();
    // Answers false when the catalogue had more entries than it can hold and was cut.
    return Purchase_BuildCatalogue(GetGame().Shop);
}

bool EnableNightmareDifficulty()
{
    GameOptions& options                                                   = GetGame().Options;
    // The difficulty is both chosen and marked as opened, so that the two options agree.
    options.Mode                                                           = Difficulty::Nightmare;
    options.OpenedDifficulties[static_cast<size_t>(Difficulty::Nightmare)] = true;
    return true;
}

bool Save()
{
    return ScriptMgr().SaveSlots->SaveImageToSlot(0, SavePart::Everything) == SaveResult::Done;
}

bool Load()
{
    constexpr int allViewports = -1;

    // Before the levels begin anew: with what the save holds.
    const bool isRead = ScriptMgr().SaveSlots->LoadFromSlot(0) == SaveResult::Done;
    ScriptMgr().SaveSlots->Update(0);

    GameManager_K& games = *gData.GameMgr;
    // The games begin anew even when the save couldn't be read; the answer still tells whether it
    // was. Each one is reset and deactivated before it is activated for all viewports.
    for (int game = 0; game < games.GetGameCount(); ++game) {
        games.ResetGame(game);
        games.DeactivateGame(game);
        games.ActivateGame(game, allViewports);
    }
    return isRead;
}

bool BuyAll()
{
    GetGame().Shop.BuyAll();
    return true;
}

bool BeRich()
{
    GetGame().Shop.SetPoints(1'000'000);
    return true;
}

constexpr CommandRow Commands[] = {
    { "Save", Save },
    { "Load", Load },
    { "EnableNightmareDifficulty", EnableNightmareDifficulty },
    { "SetLanguageAuto", SetLanguageAuto },
    { "InitLanguageMC", InitLanguageMC },
    { "InitGameMgr", InitGameMgr },
    { "BuyAll", BuyAll },
    { "BeRich", BeRich },
    { "AddLangDefine", AddLangDefine },
    { "SetDefaultRatio", SetDefaultRatio },
};

}  // namespace

void RegisterOptionCommands()
{
    K_RegisterCommands(Commands);
}
