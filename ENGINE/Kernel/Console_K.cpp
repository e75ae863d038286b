/*
 * Turns lines of text into calls of registered handlers and keeps what is printed. A line is cut
 * at semicolons, each piece is split into one shared table of words, directives may switch the
 * following lines off, and a handler reads its words back through the getters. The next piece
 * overwrites that table, so nothing in it outlasts a nested call. The static print functions reach
 * the console through gData; the kept text loses its oldest lines to make room, and errors are
 * stored as offsets into it.
 */
#include "Kernel/Console_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Globals_K.h"
#include "Pages/PopupMenu_K.h"
#include "platform/MessageBox.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr size_t MaxPrinted = 1024;   ///< of one line, with its end
constexpr size_t MaxText    = 24576;  ///< of all lines that are kept
constexpr size_t MaxStdout  = 16384;

bool IsBlank(char c)
{
    return c == ' ' || c == '\t';
}

bool IsEqual(std::string_view a, std::string_view b)
{
    return K_StrICmp(a, b) == 0;
}

bool IsSilenced()
{
    return gData.EngineFlags.Has(EngineFlag::ConsoleOff);
}

// vsnprintf returns the length that the whole text would have had, so it is clamped: a text of
// 1500 characters with a capacity of 1024 comes back as its first 1023. A negative length, which
// means that formatting failed, gives an empty text. The argument list is used up afterwards.
std::string Format(const char* format, va_list arguments, size_t capacity = MaxPrinted)
{
    std::string text(capacity, '\0');
    const int   length = std::vsnprintf(text.data(), capacity, format, arguments);
    text.resize(std::min(static_cast<size_t>(std::max(length, 0)), capacity - 1));
    return text;
}

/// "SouRCe" is SRC.
std::string Abbreviate(std::string_view name)
{
    // Capitals and digits after the fifteenth are left out. "SetDBPath" gives "SDBP".
    constexpr size_t longest = 15;

    std::string letters;
    for (const char c : name)
        if (((c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9')) && letters.size() < longest)
            letters += c;
    return letters;
}

/// Takes the word at the front of the rest, where no blank stands, and leaves what follows it.
std::string TakeWord(std::string_view& rest)
{
    std::string word;
    bool        quoted = false;
    size_t      at     = 0;
    // Quotes may open and close inside a word and aren't kept: A" B"C is the one word A BC. An
    // unclosed quote runs to the end of the line.
    for (; at < rest.size() && (quoted || !IsBlank(rest[at])); ++at) {
        // Comes before the test for a plain quote, or \" would open or close one. A backslash
        // before anything else is an ordinary character.
        if (rest.substr(at, 2) == "\\\"")
            word += rest[++at];
        else if (rest[at] == '"')
            quoted = !quoted;
        else
            word += rest[at];
    }
    rest.remove_prefix(at);
    return word;
}

/// "12", "-3.5" and "0.25f" are numbers; "1f", "1e3" and "+2" aren't.
std::optional<float> ReadNumber(std::string_view text)
{
    if (text.empty())
        return {};

    const bool negative = text.front() == '-';
    if (negative)
        text.remove_prefix(1);

    // Digits before the point multiply the value up, those after it are weighted by a shrinking
    // step: "-3.5" gives 3, then 3 + 5 * 0.1, and the sign comes last.
    float value      = 0;
    float step       = 0.1f;
    bool  isFraction = false;
    for (const char c : text) {
        if (c >= '0' && c <= '9') {
            const auto digit = static_cast<float>(c - '0');
            if (isFraction) {
                value += digit * step;
                step *= 0.1f;
            } else {
                value = value * 10 + digit;
            }
        } else if (c == '.' && !isFraction) {
            isFraction = true;
        } else if (c == 'f' && isFraction) {
            break;
        } else {
            return {};
        }
    }
    return negative ? -value : value;
}

// The words match in any letter case. No result means plain text, which stays distinct from a
// zero: "0" has a value, "zero" has none.
std::optional<float> ReadValue(std::string_view text)
{
    if (IsEqual(text, "TRUE") || IsEqual(text, "On"))
        return 1.0f;
    if (IsEqual(text, "FALSE") || IsEqual(text, "Off"))
        return 0.0f;
    return ReadNumber(text);
}

}  // namespace

Console_K::Console_K()
{
    // The line is passed as an argument and not as the format, or a percent sign in it would be
    // read as a conversion. The hook captures nothing, as Print is static.
    K_SetPrintHook([](const char* line) { Print("%s", line); });
}

// Defined here, where PopupMenu_K is a complete type: the header only declares it, and the
// unique_ptr has to delete it.
Console_K::~Console_K() = default;

void Console_K::Update(float)
{
    if (Popup)
        Popup->HandleInput();
}

void Console_K::Draw()
{
    if (Popup)
        Popup->Draw(16, 32);
}

void Console_K::Init()
{
    if (Ready)
        return;
    // Set before the defines, because PrintLine would drop their messages otherwise.
    Ready = true;
    SetDefine("_MASTER");
    SetDefine("_BIGFILE");
}

// ---- Commands ----------------------------------------------------------------------------------

void Console_K::AddCommand(std::string_view name, Handler handler, std::string_view)
{
    // Only hashes of the name are kept, so two names with the same hash are one command. An older
    // entry of the same name stays in the list, hidden by the newer one.
    Commands.push_back({ K_NameCrc(name), K_NameCrc(Abbreviate(name)), handler });
}

const Console_K::Command* Console_K::FindCommand(std::string_view word) const
{
    const Name_K id = K_NameCrc(word);
    if (id == 0)
        return nullptr;  // names without capitals have no abbreviation, which isn't the empty word
    // Searches backwards, so that the newest entry wins. Name and abbreviation count alike: the
    // capitals of a newer command can hide the full name of an older one. The pointer leads into
    // Commands and may not be used after another AddCommand.
    const auto found =
        std::find_if(Commands.rbegin(), Commands.rend(), [id](const Command& c) { return c.Name == id || c.Abbreviation == id; });
    return found == Commands.rend() ? nullptr : &*found;
}

bool Console_K::ExecuteLine(std::string_view text, LineEcho echo)
{
    const std::string line(text);  // a handler may pass one of its own words, which the first piece overwrites

    bool   answer = true;
    bool   quoted = false;
    size_t start  = 0;
    // Cuts A "x;y"; B 1 into two pieces, the second with a leading blank that ReadWords skips.
    for (size_t at = 0; at < line.size(); ++at) {
        // An escaped quote doesn't count, just as in TakeWord, so both agree on where quoted text
        // ends.
        if (line[at] == '"' && (at == 0 || line[at - 1] != '\\'))
            quoted = !quoted;
        if (line[at] == ';' && !quoted) {
            answer = Execute(std::string_view(line).substr(start, at - start), echo);
            start  = at + 1;
        }
    }
    // With nothing behind the last semicolon, the answer is that of the piece before it. An empty
    // line runs nothing and gives true.
    return start < line.size() ? Execute(std::string_view(line).substr(start), echo) : answer;
}

bool Console_K::Execute(std::string_view text, LineEcho echo)
{
    // An empty text answers false without a message, while one of blanks alone counts as done.
    if (text.empty())
        return false;

    // Copied before ReadWords clears the table, in which the text itself may lie.
    const std::string line(text);
    ReadWords(line);
    if (Count == 0)
        return true;

    const Command* command = FindCommand(Words[0].Text);
    if (!command) {
        // Directives are tried before the IsLive test, since "#ELSE" and "#ENDIF" must be seen in
        // a part that is off in order to end it. A registered command of the same name comes
        // first.
        if (const std::optional<bool> answer = RunDirective())
            return *answer;
        // Drops the first word: "#define Speed 3" becomes the command Speed with the parameter 3.
        // The rotation moves "#define" to the end of the table, where it is cleared.
        if (Count == 3 && IsEqual(Words[0].Text, "#define")) {
            std::rotate(Words.begin(), Words.begin() + 1, Words.end());
            Words.back() = {};
            --Count;
            command = FindCommand(Words[0].Text);
        }
    }
    // In a part that is off, known and unknown commands alike are skipped and count as done.
    if (!IsLive())
        return true;
    if (line.size() > MaxLine) {
        PrintError("? Line too long: %.60s...", line.c_str());
        return false;
    }

    const std::string name = Words[0].Text;  // the handler may run other lines
    if (command) {
        switch (echo) {
        case LineEcho::Direct: Print("! %s", line.c_str()); break;
        case LineEcho::Queued: Print("+ %s", line.c_str()); break;
        case LineEcho::Script: Print("> %s", line.c_str()); break;
        case LineEcho::Silent: break;
        }
        if (command->Run())
            return true;
    }
    // Reached by an unknown command as well as by a handler that answered false.
    PrintError("? Command %s", name.c_str());
    return false;
}

void Console_K::ReadWords(std::string_view line)
{
    const auto skipBlanks = [&line] {
        while (!line.empty() && IsBlank(line.front()))
            line.remove_prefix(1);
    };

    // Emptied first, so that words of an earlier line can't pass for parameters of this one. Words
    // after the sixteenth are dropped without a message.
    Words.fill({});
    Count = 0;
    for (skipBlanks(); !line.empty() && Count < MaxWords; skipBlanks()) {
        Word& word = Words[Count++];
        word.Text  = TakeWord(line);
        if (const std::optional<float> value = ReadValue(word.Text)) {
            word.HasValue = true;
            word.Value    = *value;
        }
    }
}

// Converting a float that is beyond the range of an int is undefined, so the value is clamped
// first. The upper limit is 128 below 2^31, as floats of that size are 128 apart.
int Console_K::GetInt(int word) const
{
    constexpr float lowest  = -2147483648.0f;
    constexpr float highest = 2147483520.0f;  // the last float below 2^31
    return static_cast<int>(std::clamp(Words[word].Value, lowest, highest));
}

// ---- Directives --------------------------------------------------------------------------------

std::optional<bool> Console_K::RunDirective()
{
    const std::string& directive = Words[0].Text;
    const std::string& name      = Words[1].Text;

    // The number of words is part of the match: "#IF" with no name or with two is no directive,
    // and Execute goes on to treat it as a command.
    if (Count == 2) {
        if (IsEqual(directive, "#SET")) {
            SetDefine(name);
            return true;
        }
        if (IsEqual(directive, "#UNSET")) {
            UnDefine(name);
            return true;
        }
        const bool isTest     = IsEqual(directive, "#IF") || IsEqual(directive, "#IFDEF");
        const bool isOpposite = IsEqual(directive, "#IFNOT") || IsEqual(directive, "#IFNDEF");
        if (isTest || isOpposite) {
            // Inside a part that is off the new entry is false whatever the name, so IsLive needs
            // to look only at the innermost one. With X unset, "#IF X" compares false with true
            // and pushes false; "#IFNOT X" compares false with false and pushes true.
            Conditions.push_back(IsLive() && IsDefined(name) == isTest);
            return true;
        }
    }
    if (Count <= 2) {
        if (IsEqual(directive, "#ELSE"))
            return FlipCondition();
        if (IsEqual(directive, "#ENDIF"))
            return EndCondition();
    }
    return {};
}

bool Console_K::FlipCondition()
{
    if (Conditions.empty()) {
        PrintError("? #ELSE without #IF");
        return false;
    }
    const size_t depth = Conditions.size();
    // The condition around this one must hold, or "#ELSE" would switch on lines within a part that
    // is off. The entries false, false stay as they are; true, false becomes true, true.
    if (depth < 2 || Conditions[depth - 2])
        Conditions.back().flip();
    return true;
}

bool Console_K::EndCondition()
{
    if (Conditions.empty()) {
        PrintError("? #ENDIF without #IF");
        return false;
    }
    Conditions.pop_back();
    return true;
}

void Console_K::SetDefine(std::string_view name)
{
    // A name is stored once at most, so UnDefine has a single entry to erase.
    if (!IsLive() || IsDefined(name))
        return;
    Defines.emplace_back(name);
    PrintError("> %s Set", Defines.back().c_str());
}

void Console_K::UnDefine(std::string_view name)
{
    if (!IsLive())
        return;
    const auto found = std::find_if(Defines.begin(), Defines.end(), [name](const auto& d) { return IsEqual(d, name); });
    if (found != Defines.end())
        Defines.erase(found);
    // Printed even when the name wasn't defined.
    PrintError("> %s UnSet", std::string(name).c_str());
}

bool Console_K::IsDefined(std::string_view name) const
{
    return std::any_of(Defines.begin(), Defines.end(), [name](const auto& d) { return IsEqual(d, name); });
}

// ---- Printing ----------------------------------------------------------------------------------

namespace {

/// Until the console exists, a line goes to standard error.
template <class Show>
void PrintFormatted(const char* format, va_list arguments, Show&& show)
{
    if (IsSilenced())
        return;
    const std::string text = Format(format, arguments);
    if (gData.Cons)
        show(text);
    else
        std::fprintf(stderr, "%s\n", text.c_str());
}

}  // namespace

void Console_K::Print(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    PrintFormatted(format, arguments, [](const std::string& text) { gData.Cons->PrintLine(text, false); });
    va_end(arguments);
}

void Console_K::PrintError(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    PrintFormatted(format, arguments, [](const std::string& text) { gData.Cons->PrintLine(text, true); });
    va_end(arguments);
}

void Console_K::PrintCategory(uint32_t category, int level, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    // Goes through a virtual method, so a derived console decides whether a tagged message reaches
    // PrintLine at all.
    PrintFormatted(format, arguments, [&](const std::string& text) { gData.Cons->OutputCategory(category, level, text); });
    va_end(arguments);
}

void Console_K::PrintLine(std::string_view text, bool isError)
{
    constexpr std::string_view lineEnd = "\r\n";
    if (!Ready)
        return;

    std::string line(text);
    line += lineEnd;

    size_t dropped = 0;
    // Drops whole lines from the front until the new one fits, with two bytes to spare. Each
    // stored line ends in CR LF, so the search succeeds while text is left. This needs lines far
    // shorter than MaxText, and Format yields 1023 characters at most.
    while (Text.size() - dropped + line.size() + lineEnd.size() > MaxText)
        dropped = Text.find(lineEnd, dropped) + lineEnd.size();
    if (dropped != 0) {
        Text.erase(0, dropped);
        // Errors hold offsets into Text, so those of dropped lines go and the others move along:
        // with 40 bytes dropped, an error at 100 is then at 60.
        std::erase_if(Errors, [dropped](const ErrorLine& error) { return error.Start < dropped; });
        for (ErrorLine& error : Errors)
            error.Start -= dropped;
    }

    // Must come before the line is appended, while the size of Text is still the offset at which
    // the line will begin. The length leaves out CR LF.
    if (isError)
        Errors.push_back({ Text.size(), text.size() });
    Output(line);
    Text += line;
}

std::vector<std::string_view> Console_K::GetErrors() const
{
    std::vector<std::string_view> lines;
    for (const ErrorLine& error : Errors)
        lines.push_back(std::string_view(Text).substr(error.Start, error.Length));
    return lines;
}

void K_MessageBox(std::string_view caption, const char* format, ...)
{
    if (IsSilenced())
        return;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = Format(format, arguments);
    va_end(arguments);
    platform::ShowMessage(caption, text, platform::MessageIcon::Warning);
}

// Needs no console and prints even when the console is off. Up to 16383 characters get out, and
// the flush hands them on at once.
void K_PrintStdout(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const std::string text = Format(format, arguments, MaxStdout);
    va_end(arguments);
    std::printf("%s\r\n", text.c_str());
    std::fflush(stdout);
}

// ---- Texts -------------------------------------------------------------------------------------

int K_StrICmp(std::string_view a, std::string_view b)
{
    // Both ends are compared, so texts of different length are unequal. The result gives no order
    // and can't serve for sorting.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return NameHash::Fold(x) == NameHash::Fold(y); }) ? 0
                                                                                                                                     : 1;
}

std::string K_MakeObjectName(uint32_t a, uint32_t b)
{
    std::string name;
    // The lowest four bits come first, and each group of four becomes a letter from A to P: 0x1F
    // gives PBAAAAAA. No bit is lost, so different pairs get different names.
    for (const uint32_t word : { a, b })
        for (int letter = 0; letter < 8; ++letter)
            name += static_cast<char>('A' + (word >> (4 * letter) & 0xF));
    return name;
}
