/*
 * Keeps the chosen languages, those on offer and the loaded texts in one State. SetLanguageValid
 * marks what is offered; Set picks a language and has the console run its script, whose texts come
 * in through AddText. The index is sorted by id, so GetText finds a text by binary search and
 * answers a pointer into the pool. Release drops the texts alone, FreeAll everything.
 */
#include "Kernel/Language_K.h"

#include "Base/Assert_K.h"
#include "Base/Name_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Run/Program_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <string>
#include <vector>

namespace {

enum class Offer { None, Available, Default };

struct ValidLanguage {
    int   Langue;
    Offer State = Offer::None;
};

/// A search for the default language begins at the user's own: this order decides.
constexpr std::array<ValidLanguage, LANG_COUNT> NoneValid = { {
    { LANG_ENGLISH },
    { LANG_JAPANESE },
    { LANG_FRENCH },
    { LANG_SPANISH },
    { LANG_GERMAN },
    { LANG_ITALIAN },
    { LANG_DUTCH },
    { LANG_PORTUGUESE },
} };

struct TextEntry {
    int    Id;
    size_t Start;  ///< in the pool
};

struct Languages {
    std::array<ValidLanguage, LANG_COUNT> LangValid = NoneValid;

    int Text       = LANG_NONE;
    int Voice      = LANG_NONE;
    int Errors     = LANG_NONE;
    int MovieTrack = 0;

    std::vector<TextEntry> Index;  ///< by id
    std::string            Pool;   ///< all texts, each with its zero
};

constexpr size_t MaxPool = 0x3FFFF;

Languages State;

auto FindValid(int language)
{
    const auto found = std::find_if(State.LangValid.begin(), State.LangValid.end(),
                                    [language](const ValidLanguage& valid) { return valid.Langue == language; });
    K_Assert(found != State.LangValid.end(), "LangValid[i].Langue != LANG_COUNT");
    return found;
}

int FindDefaultLanguage()
{
    const auto own = FindValid(gData.Program ? gData.Program->GetUserLanguage() : LANG_ENGLISH);
    if (own->State != Offer::None)
        return own->Langue;
    // The search runs from the user's own language to the end of the list and doesn't wrap. With
    // Spanish not offered, a default of German is found; if Japanese is the only default, it
    // stands earlier in the list, so it is passed over and English is the answer.
    const auto found = std::find_if(own, State.LangValid.end(), [](const ValidLanguage& valid) { return valid.State == Offer::Default; });
    return found != State.LangValid.end() ? found->Langue : LANG_ENGLISH;
}

auto FindEntry(int id)
{
    // Gives the first entry whose id isn't below the wanted one: the text itself, or the place to
    // insert it. Callers must still compare the id.
    return std::lower_bound(State.Index.begin(), State.Index.end(), id,
                            [](const TextEntry& entry, int wanted) { return entry.Id < wanted; });
}

}  // namespace

// ---- Languages ---------------------------------------------------------------------------------

int Language_K::GetCurrent(bool forErrors)
{
    const int language = forErrors ? State.Errors : State.Text;
    return language == LANG_NONE ? FindDefaultLanguage() : language;
}

int Language_K::GetVoiceLanguage()
{
    return State.Voice;
}

int Language_K::GetMovieTrack()
{
    return State.MovieTrack;
}

void Language_K::SetLanguageValid(int language, bool isDefault)
{
    FindValid(language)->State = isDefault ? Offer::Default : Offer::Available;
}

int Language_K::Set(int textLanguage, int voiceLanguage, int movieTrack, int errorLanguage)
{
    if (textLanguage >= LANG_COUNT || voiceLanguage >= LANG_COUNT || errorLanguage < 0 || errorLanguage >= LANG_COUNT) {
        Console_K::PrintError("? No such language: %d, %d, %d", textLanguage, voiceLanguage, errorLanguage);
        return GetCurrent();
    }
    // Once a language is set, a negative number keeps it; before that GetCurrent falls back to the
    // default search.
    if (textLanguage < 0)
        textLanguage = GetCurrent();

    // Stored ahead of the early return, so voice and movie track change even when the text
    // language stays.
    State.Voice      = voiceLanguage > 0 ? voiceLanguage : textLanguage;
    State.MovieTrack = movieTrack;
    if (textLanguage == State.Text)
        return textLanguage;

    // Set before the script runs, since AddText drops texts while there is no language.
    State.Text   = textLanguage;
    State.Errors = errorLanguage;
    gData.Cons->Interpret("DisableConsole ON");
    gData.Cons->Interpret("BSource TRTEXT\\TT%02d.PC", textLanguage);
    gData.Cons->Interpret("DisableConsole OFF");

    if (gData.SoundMgr) {
        char bank[32];
        std::snprintf(bank, sizeof bank, "\\MUSIC\\DIALOG\\%02d", State.Voice);
        gData.SoundMgr->CloseSoundBank();
        gData.SoundMgr->OpenSoundBank(bank);
    }
    return textLanguage;
}

// ---- Texts -------------------------------------------------------------------------------------

const char* Language_K::GetText(int id)
{
    const auto entry = FindEntry(id);
    return entry != State.Index.end() && entry->Id == id ? State.Pool.c_str() + entry->Start : "";
}

void Language_K::AddText(int id, std::string_view source)
{
    if (State.Text == LANG_NONE || id < 0 || id > MaxTextId)
        return;

    std::string text(source.substr(0, source.find('\0')));
    if (gData.Program && text.find("STR_") != std::string::npos)
        gData.Program->ReplaceTextTokens(text);
    // The extra 1 is the closing zero. An empty text is dropped too, so it can't blank out an
    // earlier one with the same id.
    if (text.empty() || State.Pool.size() + text.size() + 1 > MaxPool)
        return;

    State.Pool.reserve(MaxPool);  // texts that were handed out stay where they are
    auto entry = FindEntry(id);
    if (entry == State.Index.end() || entry->Id != id)
        entry = State.Index.insert(entry, { id, 0 });
    // A text that comes again is appended and its entry redirected; the old bytes stay and still
    // count towards MaxPool. "Yes" and then "No" for one id in an empty pool start at 0 and 4 and
    // take 7 bytes together.
    entry->Start = State.Pool.size();
    State.Pool.append(text.c_str(), text.size() + 1);
}

void Language_K::Release()
{
    // The language stays set, so AddText goes on accepting texts.
    State.Index = {};
    State.Pool  = {};
}

void Language_K::FreeAll()
{
    State = {};
}

int Language_K::FindButtonName(std::string_view name)
{
    constexpr const char* names[] = {
        "EMPTY", "CROSS", "CIRCLE", "SQUARE", "TRIANGLE", "UPDOWN", "LEFTRIGHT", "DIRPAD", "L1",     "R1",
        "L2",    "R2",    "L3",     "R3",     "UP",       "DOWN",   "LEFT",      "RIGHT",  "SELECT", "START"
    };
    // The position in the list is the number, so the order must stay: CROSS is 1, START 19.
    const auto found =
        std::find_if(std::begin(names), std::end(names), [name](const char* button) { return K_StrICmp(button, name) == 0; });
    return found != std::end(names) ? static_cast<int>(found - std::begin(names)) : NoButton;
}
