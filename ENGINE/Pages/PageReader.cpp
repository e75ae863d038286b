/*
 * Reads the values of page descriptions from a text and fills numbers into printf-like templates.
 * The reading methods share the position in one text, so each call goes on where the last stopped
 * and must follow the order of the description. K_FormatValues works apart from the reader: it
 * finds each placeholder, formats the next value for it and copies the rest.
 */
#include "Pages/PageReader.h"

#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <optional>

// Words before the brace are skipped, and false means that the text ended without one.
bool PageReader::EnterBlock()
{
    std::string word;
    while (Text.ReadWord(word))
        if (word == "{")
            return true;
    return false;
}

// False for the closing brace and for the end of the text alike, so an unclosed block still ends
// its loop.
bool PageReader::ReadBlockWord(std::string& word)
{
    return Text.ReadWord(word) && word != "}";
}

std::vector<std::string> PageReader::ReadBlock()
{
    std::vector<std::string> words;
    // Drops the opening brace; one that comes after other words is kept as text.
    for (std::string word; ReadBlockWord(word);)
        if (word != "{" || !words.empty())
            words.push_back(word);
    return words;
}

int PageReader::ReadNameIds(std::span<Name_K> names, const std::string& item)
{
    const std::vector<std::string> words = ReadBlock();
    if (words.size() > names.size())
        Console_K::PrintError("Too many parameters for %s", item.c_str());
    // Surplus words are dropped after the message, so the count fits the caller's array.
    const size_t count = std::min(words.size(), names.size());
    std::transform(words.begin(), words.begin() + static_cast<ptrdiff_t>(count), names.begin(),
                   [](const auto& word) { return K_NameCrc(word); });
    return static_cast<int>(count);
}

std::string PageReader::ReadText()
{
    constexpr std::string_view iconPrefix = "ITEM_";
    constexpr int              lastIcon   = 11;

    std::string text;
    for (const std::string& word : ReadBlock()) {
        if (!text.empty())
            text += ' ';
        const bool isIcon = word.starts_with(iconPrefix);
        // A known button name becomes one character with a code from 1 to 11; other words stay as
        // written.
        const int  icon   = word == "ITEM_VALID" ? 1 : isIcon ? Language_K::FindButtonName(word.substr(iconPrefix.size())) : 0;
        if (icon >= 1 && icon <= lastIcon)
            text += static_cast<char>(icon);
        else
            text += word;
    }
    if (text.size() <= MaxText)
        return text;

    Console_K::PrintError("Text too long: %.60s...", text.c_str());
    // The limit counts bytes. UTF-8 continuation bytes look like 10xxxxxx, so if the cut falls on
    // the second byte of a character, it moves back and drops the whole character.
    size_t end = MaxText;
    while (end > 0 && (static_cast<unsigned char>(text[end]) & 0xC0) == 0x80)
        --end;  // between two characters
    return text.substr(0, end);
}

std::string PageReader::ReadName()
{
    // Reads by character because the braces may touch the name, as in "{FONT_BIG}".
    while (!Text.IsEof() && Text.ReadChar() != '{') {}
    std::string word;
    Text.ReadWord(word);
    // The closing brace was already consumed with the word; searching for another would swallow
    // what follows.
    if (const size_t end = word.find('}'); end != std::string::npos)
        return word.substr(0, end);
    while (!Text.IsEof() && Text.ReadChar() != '}') {}
    return word;
}

std::string PageReader::ReadQuoted()
{
    std::string text;
    Text.ReadString(text);
    return text;
}

int PageReader::ReadInt()
{
    int32_t number = 0;
    Text.ReadInt(number);
    return number;
}

float PageReader::ReadNumber()
{
    float number = 0;
    Text.ReadFloat(number);
    return number;
}

bool PageReader::ReadTruth()
{
    std::string word;
    // Anything but the exact word TRUE counts as false, including the end of the text.
    return Text.ReadWord(word) && word == "TRUE";
}

Vec3f PageReader::ReadColor()
{
    const auto red   = static_cast<float>(ReadInt());
    const auto green = static_cast<float>(ReadInt());
    const auto blue  = static_cast<float>(ReadInt());
    // Nothing is clamped: 255 gives 1 and 510 gives 2.
    return Vec3f{ red, green, blue } * (1.0f / 255);
}

namespace {

/// What stands behind a '%', such as "%02d".
struct Placeholder {
    std::string_view Flags;
    size_t           Width = 0;
    char             Kind  = 0;
    size_t           Size  = 0;  ///< of all of it
};

/// Nothing for a '%' that is only text.
std::optional<Placeholder> FindPlaceholder(std::string_view text)
{
    constexpr size_t           widest = 64;
    constexpr std::string_view kinds  = "diuxXc";

    Placeholder  found;
    // Despite its name, this is the position where the width's digits begin. For "%02d" it is 2,
    // the flags are "0", the width 2 and the size 4.
    const size_t width     = std::min(text.find_first_not_of("-+ 0", 1), text.size());
    found.Flags            = text.substr(1, width - 1);
    const char* const kind = std::from_chars(text.data() + width, text.data() + text.size(), found.Width).ptr;
    // Also rejects "%%" and a '%' at the end of the text.
    if (kind == text.data() + text.size() || kinds.find(*kind) == kinds.npos || found.Width > widest)
        return {};
    found.Kind = *kind;
    found.Size = static_cast<size_t>(kind + 1 - text.data());
    return found;
}

std::string FormatValue(const Placeholder& place, int value)
{
    const auto  has = [&](char flag) { return place.Flags.find(flag) != place.Flags.npos; };
    std::string text;
    if (place.Kind == 'c') {
        text = static_cast<char>(value);
    } else if (place.Kind == 'd' || place.Kind == 'i') {
        text = (value >= 0 && has('+') ? "+" : "") + std::to_string(value);
    } else {
        char buffer[16];
        std::snprintf(buffer, sizeof buffer, place.Kind == 'u' ? "%u" : place.Kind == 'x' ? "%x" : "%X", static_cast<unsigned>(value));
        text = buffer;
    }

    // Taking the smaller value first keeps the unsigned difference from wrapping when the text is
    // wider than asked.
    const size_t missing = place.Width - std::min(place.Width, text.size());
    // Left alignment comes before zero padding, as in printf.
    if (has('-'))
        return text.append(missing, ' ');
    // Zeros go after the sign: -5 in "%04d" becomes "-005".
    if (has('0') && place.Kind != 'c')
        return text.insert(text[0] == '-' || text[0] == '+' ? 1 : 0, missing, '0');
    return text.insert(0, missing, ' ');
}

}  // namespace

std::string K_FormatValues(std::string_view text, std::span<const int> values)
{
    std::string result;
    while (!text.empty()) {
        const size_t plain = std::min(text.find('%'), text.size());
        result += text.substr(0, plain);
        text.remove_prefix(plain);
        if (text.empty())
            break;

        // Once the values run out, placeholders are copied as text: "%d/%d" with the single value
        // 3 gives "3/%d".
        const auto place = values.empty() ? std::nullopt : FindPlaceholder(text);
        if (place) {
            result += FormatValue(*place, values.front());
            values = values.subspan(1);
        } else {
            result += '%';
        }
        // Removes the whole placeholder, both signs of "%%", or a lone '%', so each round shortens
        // the text and the loop ends.
        text.remove_prefix(place ? place->Size : text.starts_with("%%") ? 2 : 1);
    }
    return result;
}
