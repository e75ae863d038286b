/*
 * Checks the error texts, the choice of language and the table of numbered texts. Language_K and
 * gData keep their state between calls, so the tests that install a local GermanProgram end with
 * FreeAll and take it out of gData again. Set queues console lines that read a text file; no frame
 * runs them here, and the texts come from direct calls of AddText.
 */
#include "Kernel/Language_K.h"
#include "Run/Program_K.h"
#include "TestScripts.h"

#include <gtest/gtest.h>

#include <string>

namespace {

class GermanProgram : public Program_K {
public:
    Console_K* GetConsole() override { return gData.Cons; }
    void       StartGame() override {}
    bool       PumpMessages() override { return false; }
    int        GetUserLanguage() override { return LANG_GERMAN; }
    // replace throws when there is no STR_ in the text, so this must be called only for texts that
    // have one.
    void       ReplaceTextTokens(std::string& text) override { text.replace(text.find("STR_"), 4, std::string(2000, 'x')); }
};

/// What a printf-like text asks for.
std::string PlacesIn(std::string_view text)
{
    std::string places;
    for (size_t at = text.find('%'); at != text.npos; at = text.find('%', at + 1))
        places += text.substr(at, 2);
    return places;
}

}  // namespace

TEST(ErrorLanguage, HasEveryTextInEveryLanguageThatIsOffered)
{
    const std::string_view missing = "Add an Error message in ErrorLangugage_K";
    for (int language = 0; language < LANG_COUNT; ++language) {
        for (int i = 0; i < static_cast<int>(ErrorString::Count); ++i) {
            const std::string_view text    = K_GetErrorString(language, ErrorString(i));
            // Portuguese has no texts, and the numbers 0, 1 and 3 have none in the other languages
            // either.
            const bool             hasNone = language == LANG_PORTUGUESE || i == 0 || i == 1 || i == 3;
            EXPECT_EQ(text == missing, hasNone) << language << " " << i;
            if (!hasNone) {
                // Arguments of a printf-like text come in a fixed order, so a translation must ask
                // for the same kinds in the same order as English.
                EXPECT_EQ(PlacesIn(text), PlacesIn(K_GetErrorString(LANG_ENGLISH, ErrorString(i)))) << text;
            }
        }
    }
}

TEST(Language, StartsWithTheUsersOwnWhenItIsOffered)
{
    EXPECT_EQ(Language_K::GetCurrent(), LANG_ENGLISH);

    GermanProgram program;
    gData.Program = &program;
    // German is the user's own but isn't offered yet, so English stays.
    EXPECT_EQ(Language_K::GetCurrent(), LANG_ENGLISH);
    Language_K::SetLanguageValid(LANG_FRENCH, true);
    EXPECT_EQ(Language_K::GetCurrent(), LANG_ENGLISH) << "the search goes from German downwards";
    Language_K::SetLanguageValid(LANG_DUTCH, true);
    EXPECT_EQ(Language_K::GetCurrent(true), LANG_DUTCH);
    Language_K::SetLanguageValid(LANG_GERMAN, false);
    EXPECT_EQ(Language_K::GetCurrent(), LANG_GERMAN);
    Language_K::FreeAll();
    gData.Program = nullptr;
}

TEST(Language, LoadsAndKeepsTexts)
{
    TestScripts   engine;
    GermanProgram program;
    gData.Program = &program;
    gData.Cons->AddCommand("DisableConsole", [] { return true; });
    gData.Cons->AddCommand("BSouRCe", &Console_K::StartInterp);

    Language_K::AddText(5, "lost: no language yet");
    EXPECT_STREQ(Language_K::GetText(5), "");

    EXPECT_EQ(Language_K::Set(99, 0, 0, 1), LANG_ENGLISH);
    EXPECT_EQ(gData.Cons->GetPendingCommandCount(), 0);
    // With -1 the voice follows the language of the texts.
    EXPECT_EQ(Language_K::Set(LANG_FRENCH, -1, 2, LANG_ENGLISH), LANG_FRENCH);
    EXPECT_EQ(Language_K::GetVoiceLanguage(), LANG_FRENCH);
    EXPECT_EQ(Language_K::GetCurrent(true), LANG_ENGLISH);
    EXPECT_TRUE(gData.Cons->IsCommandPending("BSource TRTEXT\\TT02.PC"));
    EXPECT_EQ(gData.Cons->GetPendingCommandCount(), 3);
    Language_K::Set(LANG_FRENCH, LANG_DUTCH, 3, LANG_ENGLISH);
    EXPECT_EQ(gData.Cons->GetPendingCommandCount(), 3) << "the texts are there";
    EXPECT_EQ(Language_K::GetVoiceLanguage(), LANG_DUTCH);
    EXPECT_EQ(Language_K::GetMovieTrack(), 3);

    Language_K::AddText(10, "ten");
    Language_K::AddText(3, "three");
    Language_K::AddText(7, "seven");
    // This pointer is kept to show that replacing text 7 writes the new one elsewhere.
    const char* const before = Language_K::GetText(7);
    Language_K::AddText(7, "SEVEN");
    Language_K::AddText(-1, "x");
    // Numbers run up to 16383; -1 and 16384 lie just outside on either side.
    Language_K::AddText(16384, "x");
    Language_K::AddText(16383, "an STR_apple");
    EXPECT_STREQ(Language_K::GetText(3), "three");
    EXPECT_STREQ(Language_K::GetText(7), "SEVEN");
    EXPECT_STREQ(Language_K::GetText(10), "ten");
    EXPECT_STREQ(Language_K::GetText(8), "");
    EXPECT_EQ(Language_K::GetText(16383), "an " + std::string(2000, 'x') + "apple");

    // A text takes at least 101 bytes with its end, so the texts up to 2000, the 1981st, need
    // about 200000 and still fit, while those up to 3000 would need about 301000.
    for (int i = 0; i < 3000; ++i)
        Language_K::AddText(i + 20, std::string(100, 'y'));
    EXPECT_STREQ(Language_K::GetText(2000), std::string(100, 'y').c_str());
    EXPECT_STREQ(Language_K::GetText(3000), "") << "the pool is full";
    EXPECT_STREQ(before, "seven") << "texts that were handed out stay where they are";

    // Release drops the texts but keeps the language.
    Language_K::Release();
    EXPECT_STREQ(Language_K::GetText(3), "");
    EXPECT_EQ(Language_K::GetCurrent(), LANG_FRENCH);
    Language_K::FreeAll();
    gData.Program = nullptr;
}

TEST(Language, FindsButtonNames)
{
    // Names are found in small and capital letters alike, and 255 stands for an unknown one.
    EXPECT_EQ(Language_K::FindButtonName("start"), 19);
    EXPECT_EQ(Language_K::FindButtonName("CROSS"), 1);
    EXPECT_EQ(Language_K::FindButtonName("X"), 255);
}
