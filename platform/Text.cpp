/*
 * Turns texts between Windows-1252 and UTF-8, and folds case for comparing names. One way goes
 * byte by byte through a small table of the code page's special characters; the other takes one
 * character at a time off the front of the text, checks its form and looks it up in the same
 * table. AsUtf8 uses that same check to decide whether a text needs converting at all.
 */
#include "platform/Text.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>

namespace platform {

namespace {

/// What 0x80 to 0x9F stand for; 0 where the code page has a hole. All others are their own Unicode numbers.
constexpr std::array<uint16_t, 32> UpperControls = {
    0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0, 0x017D, 0,
    0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0, 0x017E, 0x0178,
};

// A hole keeps its own number, so 0x81 becomes U+0081 and no byte is lost.
uint32_t UnicodeFromWestern(unsigned char c)
{
    const bool special = c >= 0x80 && c < 0xA0 && UpperControls[c - 0x80] != 0;
    return special ? UpperControls[c - 0x80] : c;
}

char WesternFromUnicode(uint32_t code)
{
    // Code 0 must not be looked up: it would match the first hole and come out as 0x81.
    if (const auto found = std::find(UpperControls.begin(), UpperControls.end(), code); code && found != UpperControls.end())
        return static_cast<char>(0x80 + (found - UpperControls.begin()));
    return code < 0x100 ? static_cast<char>(code) : '?';
}

/// Takes the first character of a UTF-8 text off; nothing (and one byte gone) when it isn't one.
std::optional<uint32_t> TakeCharacter(std::string_view& text)
{
    constexpr uint32_t smallest[] = { 0, 0, 0x80, 0x800, 0x10000 };
    const auto         first      = static_cast<unsigned char>(text[0]);
    const size_t       length     = first < 0x80 ? 1 : (first >> 5) == 6 ? 2 : (first >> 4) == 14 ? 3 : (first >> 3) == 30 ? 4 : 0;
    // The lead byte keeps the bits below its length mark: 0xC3 of a pair gives 0xC3 & 0x1F = 3.
    uint32_t           code       = length < 2 ? first : first & (0x7F >> length);
    bool               valid      = length != 0 && length <= text.size();
    for (size_t i = 1; valid && i < length; ++i) {
        const auto next = static_cast<unsigned char>(text[i]);
        valid           = (next & 0xC0) == 0x80;
        code            = (code << 6) | (next & 0x3F);
    }
    // A character must not take more bytes than it needs: 0xC0 0x80 decodes to 0, below the 0x80
    // that two bytes start at.
    valid = valid && code >= smallest[length];
    text.remove_prefix(valid ? length : 1);
    return valid ? std::optional(code) : std::nullopt;
}

}  // namespace

std::string Utf8FromWestern(std::string_view text)
{
    std::string result;
    for (const unsigned char c : text) {
        const uint32_t code = UnicodeFromWestern(c);
        if (code < 0x80) {
            result += static_cast<char>(code);
        } else if (code < 0x800) {
            result += static_cast<char>(0xC0 | (code >> 6));
            result += static_cast<char>(0x80 | (code & 0x3F));
        } else {
            // The table goes no higher than 0x2122, so three bytes are enough: 0x80 is U+20AC and
            // becomes E2 82 AC.
            result += static_cast<char>(0xE0 | (code >> 12));
            result += static_cast<char>(0x80 | ((code >> 6) & 0x3F));
            result += static_cast<char>(0x80 | (code & 0x3F));
        }
    }
    return result;
}

std::string WesternFromUtf8(std::string_view text)
{
    std::string result;
    while (!text.empty()) {
        const std::optional<uint32_t> code = TakeCharacter(text);
        result += code ? WesternFromUnicode(*code) : '?';
    }
    return result;
}

std::string AsUtf8(std::string_view text)
{
    for (std::string_view rest = text; !rest.empty();) {
        if (!TakeCharacter(rest))
            return Utf8FromWestern(text);
    }
    return std::string(text);
}

std::string FoldWestern(std::string_view text)
{
    std::string result(text);
    for (char& c : result) {
        const auto code = static_cast<unsigned char>(c);
        // 0xD7 is the multiplication sign; 0x20 more would make it the division sign.
        if ((code >= 'A' && code <= 'Z') || (code >= 0xC0 && code <= 0xDE && code != 0xD7))
            c = static_cast<char>(code + 0x20);
    }
    return result;
}

}  // namespace platform
