#pragma once

#include "Kernel/ErrorLanguage_K.h"

#include <string_view>

enum LanguageId : int {
    LANG_NONE = -1,
    LANG_JAPANESE,
    LANG_ENGLISH,
    LANG_FRENCH,
    LANG_SPANISH,
    LANG_GERMAN,
    LANG_ITALIAN,
    LANG_DUTCH,
    LANG_PORTUGUESE,
    LANG_COUNT,
};

/// The languages of the program, and every text that the player reads, by its number.
/// The texts come from the console script of the language, "TRTEXT\TT01.PC" for English: one "TransText" for each.
class Language_K {
public:
    static constexpr int MaxTextId = 16383;

    /// The language whose texts are loaded, or that of the built-in error texts. Until one is set, both are the
    /// user's own when the game is offered in it.
    static int GetCurrent(bool forErrors = false);
    static int GetVoiceLanguage();  ///< of the dialogues; LANG_NONE until a language is set
    static int GetMovieTrack();     ///< which of a movie's sound tracks is played

    /// The game is offered in this language.
    static void SetLanguageValid(int language, bool isDefault);

    /// Changes the language; its texts arrive over the next frames, into the place of the old ones.
    /// A text language below 0 is the user's own, a voice language below 1 that of the texts.
    /// The text language from now on: the one before when there is no such language.
    static int Set(int textLanguage, int voiceLanguage, int movieTrack, int errorLanguage);

    /// Empty when there is none. Valid until the texts are released.
    static const char* GetText(int id);
    /// Lost without a message when no language is set, or when there is no room.
    static void AddText(int id, std::string_view text);

    static void Release();  ///< forgets the texts
    static void FreeAll();  ///< forgets the languages as well: the engine ends

    /// Number of a pad button from its name ("CROSS", "START"), as icons count them; 255 for any other text.
    static constexpr int NoButton = 255;
    static int           FindButtonName(std::string_view name);
};
