/*
 * Reads settings from text into a map of sections and answers questions by section and name. Load
 * passes the files to AddText from the strongest to the weakest, and since AddText keeps a value
 * that is already there, that order alone decides which file wins. Names are folded both when
 * stored and when asked for, so the two must go on using the same folding.
 */
#include "platform/Settings.h"

#include "platform/Paths.h"
#include "platform/Text.h"

#include <charconv>
#include <fstream>
#include <sstream>

namespace platform {

namespace {

std::string_view Trimmed(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r";
    const size_t               first  = text.find_first_not_of(blanks);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// In "a;b ;c" the first ';' belongs to the value and the second begins the remark, which leaves
// "a;b ".
std::string_view WithoutRemark(std::string_view line)
{
    for (size_t i = line.find(';'); i != line.npos; i = line.find(';', i + 1)) {
        if (i == 0 || line[i - 1] == ' ' || line[i - 1] == '\t')
            return line.substr(0, i);
    }
    return line;
}

// The whole text has to be the number: "12a", "-1", an empty text and what exceeds 32 bits give
// nothing.
std::optional<uint32_t> ParseNumber(std::string_view text)
{
    const bool hexadecimal = text.starts_with("0x") || text.starts_with("0X");
    if (hexadecimal)
        text.remove_prefix(2);
    uint32_t number         = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, hexadecimal ? 16 : 10);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

}  // namespace

Settings Settings::Load()
{
    Settings result;
    for (const std::string& path :
         { ConfigFolder() + "/Settings.txt", RealPath("Settings.txt"), ProgramFolder() + "/LIBPC_Common/DefaultSettings.txt" }) {
        std::ostringstream text;
        // A file that is missing or empty fails this test and is passed over.
        if (std::ifstream file(path); file && text << file.rdbuf())
            result.AddText(text.str());
    }
    return result;
}

void Settings::AddText(std::string_view text)
{
    std::string        section;
    std::istringstream lines{ std::string(text) };
    for (std::string whole; std::getline(lines, whole);) {
        const std::string_view line   = Trimmed(WithoutRemark(whole));
        const size_t           equals = line.find('=');
        if (line.starts_with('[') && line.ends_with(']')) {
            section = FoldWestern(Trimmed(line.substr(1, line.size() - 2)));
            // Makes the section known even if no value follows, which HasSection relies on.
            Sections[section];
        } else if (equals != line.npos) {
            // The first '=' splits, so a value may contain others. emplace leaves an existing
            // value alone, also when a name is repeated within one text. Values ahead of the first
            // heading go to the section with the empty name.
            Sections[section].emplace(FoldWestern(Trimmed(line.substr(0, equals))), Trimmed(line.substr(equals + 1)));
        }
    }
}

bool Settings::HasSection(std::string_view section) const
{
    return Sections.contains(FoldWestern(section));
}

std::optional<std::string> Settings::GetText(std::string_view section, std::string_view name) const
{
    const auto values = Sections.find(FoldWestern(section));
    if (values == Sections.end())
        return std::nullopt;
    const auto value = values->second.find(FoldWestern(name));
    return value == values->second.end() ? std::nullopt : std::optional(value->second);
}

std::optional<uint32_t> Settings::GetNumber(std::string_view section, std::string_view name) const
{
    const std::optional<std::string> text = GetText(section, name);
    if (!text)
        return std::nullopt;
    // The test for "0x" keeps hexadecimal numbers from being taken for a size.
    if (const size_t cross = text->find('x'); cross != text->npos && cross > 0 && !text->starts_with("0x")) {
        const auto width  = ParseNumber(Trimmed(std::string_view(*text).substr(0, cross)));
        const auto height = ParseNumber(Trimmed(std::string_view(*text).substr(cross + 1)));
        // Width goes to the low 16 bits and height to the high ones, hence the limit on both:
        // "1280x720" gives 0x02D00500.
        return width && height && *width < 0x10000 && *height < 0x10000 ? std::optional(*width | *height << 16) : std::nullopt;
    }
    return ParseNumber(*text);
}

}  // namespace platform
