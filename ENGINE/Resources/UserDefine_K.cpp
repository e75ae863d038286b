/*
 * Turns a designer's text into a list of entries and answers questions about them by key. Load
 * hands the stored bytes to SetText, which replaces the whole list. The lookups then walk that
 * list in order or backwards, so entries with the same key are all kept and their order counts.
 */
#include "Resources/UserDefine_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/Console_K.h"

#include <algorithm>
#include <charconv>

namespace {

// A plain prefix test: the key SPEED also fits a line SPEEDMAX3.
bool BeginsWith(std::string_view line, std::string_view key)
{
    return line.size() >= key.size() && K_StrICmp(line.substr(0, key.size()), key) == 0;
}

}  // namespace

void UserDefine_K::Load(ReadCursor_K& cursor)
{
    const auto bytes = cursor.Take(cursor.ReadCount(1));
    SetText({ reinterpret_cast<const char*>(bytes.data()), bytes.size() });
}

void UserDefine_K::SetText(std::string_view text)
{
    Lines.clear();
    std::string line;
    const auto  endLine = [&] {
        // Leading spaces go, trailing ones stay. A line of nothing but spaces is erased whole and
        // not kept.
        line.erase(0, line.find_first_not_of(' '));
        if (!line.empty())
            Lines.push_back(std::move(line));
        line.clear();
    };
    for (const char c : text) {
        if (c == ';' || c == '\n' || c == '\r')
            endLine();
        else if (c != '[' && c != ']')
            line += c;
    }
    endLine();
}

bool UserDefine_K::HasKey(std::string_view key) const
{
    for (const std::string& line : Lines)
        if (K_StrICmp(line, key) == 0)
            return true;
    return false;
}

const std::string* UserDefine_K::GetLine(std::string_view key) const
{
    for (const std::string& line : Lines)
        if (BeginsWith(line, key))
            return &line;
    return nullptr;
}

const std::string* UserDefine_K::GetLastLine(std::string_view key) const
{
    const auto found = std::find_if(Lines.rbegin(), Lines.rend(), [key](const std::string& line) { return BeginsWith(line, key); });
    return found == Lines.rend() ? nullptr : &*found;
}

int UserDefine_K::GetKeyValues(std::string_view key, std::span<int> values) const
{
    size_t count = 0;
    for (const std::string& line : Lines) {
        if (!BeginsWith(line, key))
            continue;
        std::string_view rest = std::string_view(line).substr(key.size());
        // "SPEED12_5" leaves "12_5": the first round reads 12 and cuts behind the '_', the second
        // reads 5 and finds no other.
        for (bool more = true; more;) {
            rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size()));
            // from_chars accepts neither blanks nor a plus sign in front of a number.
            if (rest.starts_with('+'))
                rest.remove_prefix(1);
            int        value = 0;
            const auto read  = std::from_chars(rest.data(), rest.data() + rest.size(), value);
            // A piece that is no number, or is below 0, is reported and takes no slot; the pieces
            // behind it are still read.
            if (read.ec != std::errc() || value < 0)
                Console_K::PrintError(">? Error During UserDefine Key Parsing [%.*s]", static_cast<int>(key.size()), key.data());
            else if (count < values.size())
                values[count++] = value;

            const size_t separator = rest.find('_');
            more                   = separator != std::string_view::npos;
            if (more)
                rest.remove_prefix(separator + 1);
        }
    }
    return static_cast<int>(count);
}
