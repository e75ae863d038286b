/*
 * Checks how the console splits a line into words, runs it, heeds its conditions and prints.
 * TakeWords, called as TW after its capitals, writes the words and numbers of its line into the
 * global Taken; the tests compare that, or the printed text taken from the console, in which '|'
 * ends a line, '? ' marks an error and '! ' echoes a line run directly. Taken outlives the
 * fixture, so a test that needs to know whether a command ran resets it first.
 */
#include "TestConsole.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace {

/// The words of the last line that reached the command "TakeWords", one "word=value" for each number.
std::string Taken;

bool TakeWords()
{
    Taken.clear();
    // Word 0 is the command itself, so the list starts at 1.
    for (int i = 1; i < gData.Cons->GetCount(); ++i) {
        Taken += "[" + gData.Cons->GetText(i) + "]";
        if (gData.Cons->IsNumber(i)) {
            char value[32];
            std::snprintf(value, sizeof value, "=%g", gData.Cons->GetValue(i));
            Taken += value;
        }
    }
    return true;
}

class Console : public testing::Test {
protected:
    Console()
    {
        Cons.AddCommand("TakeWords", &TakeWords);
        Cons.AddCommand("FAil", [] { return false; });
    }

    std::string OutputOf(std::string_view line)
    {
        Cons.TakeOutput();
        Cons.ExecuteLine(line);
        return Cons.TakeOutput();
    }

    TestConsole Cons;
};

}  // namespace

TEST_F(Console, SplitsALineIntoWordsAndNumbers)
{
    // Letters behind a number with a point are ignored, as in 1.5fx, while 1f and 1e3 stay plain
    // text. A line holds 16 words with its command, so the last two of 17 numbers are dropped.
    // Quotes keep blanks and semicolons inside one word and join with the letters around them.
    const struct {
        const char* Line;
        const char* Words;
    } cases[] = {
        { "TW 12 -3.5 0.25f .5 1.5fx", "[12]=12[-3.5]=-3.5[0.25f]=0.25[.5]=0.5[1.5fx]=1.5" },
        { "tw 1f 1e3 +2 1.2.3 abc", "[1f][1e3][+2][1.2.3][abc]" },
        { " \ttakewords\t- . ", "[-]=-0[.]=0" },
        { "TW On off TRUE false", "[On]=1[off]=0[TRUE]=1[false]=0" },
        { "TW \"a b\" 3", "[a b][3]=3" },
        { "TW ab\"c d\"e x\"\"y \"\"", "[abc de][xy][]" },
        { "TW \\\"a \"b \\\" c\"", "[\"a][b \" c]" },
        { "TW \"never closed ", "[never closed ]" },
        { "TW 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17",
          "[1]=1[2]=2[3]=3[4]=4[5]=5[6]=6[7]=7[8]=8[9]=9[10]=10[11]=11[12]=12[13]=13[14]=14[15]=15" },
        { "TW \"a;b\"", "[a;b]" },
        { "TW first; TW second;", "[second]" },
        { "#define TakeWords 7", "[7]=7" },
    };
    for (const auto& c : cases) {
        // A line that misses TakeWords can't pass with the words of the case before.
        Taken = "not run";
        EXPECT_TRUE(Cons.ExecuteLine(c.Line)) << c.Line;
        EXPECT_EQ(Taken, c.Words) << c.Line;
    }
}

TEST_F(Console, AnswersAndEchoes)
{
    EXPECT_TRUE(Cons.Execute("  \t"));
    EXPECT_FALSE(Cons.Execute(""));
    EXPECT_FALSE(Cons.ExecuteLine("Unknown"));
    EXPECT_FALSE(Cons.ExecuteLine("FAil"));
    // The last command decides the answer, so the failure before TW is lost.
    EXPECT_TRUE(Cons.ExecuteLine("FAil;TW"));
    EXPECT_FALSE(Cons.Execute("\"\""));
    EXPECT_EQ(Cons.TakeOutput(), "? Command Unknown|! FAil|? Command FAil|! FAil|? Command FAil|! TW|? Command |");

    Cons.Execute("TW 1", LineEcho::Queued);
    Cons.Execute("TW 2", LineEcho::Script);
    Cons.Execute("TW 3", LineEcho::Silent);
    EXPECT_EQ(Cons.TakeOutput(), "+ TW 1|> TW 2|");
    EXPECT_EQ(OutputOf("#define Foo 3"), "? Command Foo|");
}

TEST_F(Console, RunsTheLatestCommandOfAName)
{
    Cons.ExecuteLine("FAil");
    Cons.AddCommand("FAil", [] { return true; });
    EXPECT_TRUE(Cons.ExecuteLine("fa"));
}

TEST_F(Console, ForgetsTheNumbersOfEarlierLines)
{
    Cons.ExecuteLine("TW 5");
    Cons.ExecuteLine("TW abc");
    EXPECT_EQ(Cons.GetValue(1), 0);
    EXPECT_FALSE(Cons.IsNumber(2));
    EXPECT_EQ(Cons.GetText(2), "");

    Cons.ExecuteLine("TW 99999999999 -99999999999 7.9");
    // Numbers are held as floats: the largest one below 2^31 is 2147483648 - 128 = 2147483520, so
    // that is the upper limit. The lower one, -2^31, is a float itself.
    EXPECT_EQ(Cons.GetInt(1), 2147483520);
    EXPECT_EQ(Cons.GetInt(2), INT32_MIN);
    EXPECT_EQ(Cons.GetInt(3), 7);
}

TEST_F(Console, RunsOnlyTheLinesWhoseConditionsHold)
{
    Cons.SetDefine("_PC");
    // In a left-out block the inner #IF and #ELSE are still counted, but nothing runs: Unknown
    // prints no error and #SET Inner sets nothing.
    const struct {
        const char* Lines;
        const char* LastRun;
    } cases[] = {
        { "#IFDEF _pc;TW a;#ELSE;TW b;#ENDIF", "[a]" },
        { "#IFNDEF _PC;TW a;#ELSE;TW b;#ENDIF", "[b]" },
        { "#IF no;#IF _PC;TW a;#ELSE;TW b;Unknown;#ENDIF;#ENDIF", "" },
        { "#IF no;#SET Inner;#ENDIF;#IF Inner;TW a;#ENDIF", "" },
        { "#IFNOT no;#IFNOT no;#IFNOT no;#IFNOT no;#IFNOT no;#IFNOT no;#IFNOT no;#IFNOT no;#IFNOT no;#IF no;TW a;#ELSE;"
          "TW b;#ENDIF;#ENDIF;#ENDIF;#ENDIF;#ENDIF;#ENDIF;#ENDIF;#ENDIF;#ENDIF;#ENDIF",
          "[b]" },
    };
    for (const auto& c : cases) {
        Taken.clear();
        const std::string output = OutputOf(c.Lines);
        EXPECT_EQ(Taken, c.LastRun) << c.Lines;
        EXPECT_EQ(output.find('?'), std::string::npos) << output;
    }

    EXPECT_EQ(OutputOf("#ENDIF;#ELSE"), "? #ENDIF without #IF|? #ELSE without #IF|");
    EXPECT_TRUE(Cons.ExecuteLine("TW"));
}

TEST_F(Console, KeepsDefines)
{
    EXPECT_EQ(OutputOf("#SET X"), "> X Set|");
    // The name is there already, whatever its case, so nothing is printed; #UNSET below prints
    // even for Y, which was not set.
    EXPECT_EQ(OutputOf("#SET x"), "");
    EXPECT_EQ(OutputOf("#UNSET Y;#UNSET X"), "> Y UnSet|> X UnSet|");
    EXPECT_FALSE(Cons.IsDefined("X"));
    EXPECT_TRUE(Cons.IsDefined("_Master"));
}

TEST_F(Console, SurvivesAnyLine)
{
    const std::string letters(5000, 'x');
    // The message keeps 60 characters of the line: TW, a blank and 57 letters.
    EXPECT_EQ(OutputOf("TW " + letters), "? Line too long: TW " + letters.substr(0, 57) + "...|");
    EXPECT_EQ(OutputOf("TW %s%n%d"), "! TW %s%n%d|");
    EXPECT_EQ(OutputOf("%n%s"), "? Command %n%s|");
    Cons.SetDefine(letters);
    EXPECT_TRUE(Cons.IsDefined(letters));
    for (int i = 0; i < 200; ++i)
        Cons.ExecuteLine("#SET define" + std::to_string(i) + ";#IF " + letters);
    for (int c = 0; c < 256; ++c)
        Cons.ExecuteLine(std::string(3, static_cast<char>(c)) + "\"" + static_cast<char>(c) + "\\");
}

TEST_F(Console, LetsAHandlerRunItsOwnWords)
{
    // The line that runs comes from the word list that ExecuteLine fills anew, so its text has to
    // last until the second TW has run.
    Cons.AddCommand("RunText", [] { return gData.Cons->ExecuteLine(gData.Cons->GetText(1)); });
    EXPECT_TRUE(Cons.ExecuteLine("RunText \"TW a;TW the second line\""));
    EXPECT_EQ(Taken, "[the][second][line]");
}

TEST_F(Console, KeepsTheLast24KilobytesInWholeLines)
{
    Console_K::PrintError("the first error");
    for (int i = 0; i < 1000; ++i) {
        Console_K::Print("line %d of many, long enough to fill the text", i);
        if (i % 100 == 99)
            Console_K::PrintError("error %d", i);
    }
    const std::string& text = Cons.GetPrintedText();
    EXPECT_LE(text.size(), 24576u);
    EXPECT_GT(text.size(), 24000u);
    EXPECT_TRUE(text.starts_with("line ")) << text.substr(0, 60);
    EXPECT_TRUE(text.ends_with("error 999\r\n"));

    const auto errors = Cons.GetErrors();
    // A text line takes about 48 bytes with its line end, so 24576 bytes hold about the last 512
    // of 1000: errors 499 to 999 remain, six in steps of 100.
    ASSERT_EQ(errors.size(), 6u);
    EXPECT_EQ(errors.front(), "error 499");
    EXPECT_EQ(errors.back(), "error 999");
}

TEST_F(Console, PrintsNothingWhileItIsOff)
{
    gData.EngineFlags.Set(EngineFlag::ConsoleOff);
    Console_K::Print("text");
    Console_K::PrintError("text");
    Console_K::PrintCategory(1, 0, "text");
    testing::internal::CaptureStderr();
    K_MessageBox("Caption", "text");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    EXPECT_EQ(Cons.TakeOutput(), "");

    // The same call now prints, so the silence above came from the flag.
    gData.EngineFlags.Clear(EngineFlag::ConsoleOff);
    Console_K::PrintCategory(1, 0, "text");
    EXPECT_EQ(Cons.TakeOutput(), "text|");
}

TEST(ConsoleText, PrintsToStandardErrorWithoutAConsole)
{
    testing::internal::CaptureStderr();
    Console_K::Print("%d lines", 2);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "2 lines\n");
}

TEST(ConsoleText, MakesNamesFromNumbers)
{
    // One letter for each hex digit from the lowest up, A for 0 to P for 15: 0x12345678 gives
    // IHGFEDCB, and 0xF0000000 gives seven A and a P.
    EXPECT_EQ(K_MakeObjectName(0x12345678, 0xF0000000), "IHGFEDCBAAAAAAAP");
}
