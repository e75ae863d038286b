/*
 * Splits off the first UTF-8 character of a text and turns it into a length, a font key or a code
 * number. The lead byte alone decides the length, and the other two functions build on
 * K_Utf8CharLength.
 */
#include "Base/Utf8_K.h"

namespace {

/// As the first byte tells it; 0: it begins no character.
int LengthOf(unsigned char lead)
{
    if (lead < 0x80)
        return 1;
    if ((lead & 0xE0) == 0xC0)
        return 2;
    if ((lead & 0xF0) == 0xE0)
        return 3;
    return (lead & 0xF8) == 0xF0 ? 4 : 0;
}

}  // namespace

int K_Utf8CharLength(std::string_view text)
{
    const auto length = static_cast<size_t>(LengthOf(static_cast<unsigned char>(text[0])));
    return length == 0 || length > text.size() ? 1 : static_cast<int>(length);
}

uint32_t K_Utf8CharKey(std::string_view text)
{
    const int length = K_Utf8CharLength(text);
    // The lengths differ for a stray byte (1 against 0) and for a character cut off by the text's
    // end, such as E2 82 (1 against 3).
    if (length != LengthOf(static_cast<unsigned char>(text[0])))
        return 1;
    uint32_t key = 0;
    for (const char c : text.substr(0, length))
        key = key << 8 | static_cast<unsigned char>(c);
    return key;
}

uint16_t K_Utf8Decode(std::string_view text)
{
    constexpr uint16_t replacement = 0xFFFD;
    constexpr unsigned leadBits[]  = { 0, 0x7F, 0x1F, 0x0F, 0x07 };

    const int length = K_Utf8CharLength(text);
    if (length != LengthOf(static_cast<unsigned char>(text[0])))
        return replacement;
    uint32_t code = static_cast<unsigned char>(text[0]) & leadBits[length];
    for (const char c : text.substr(1, length - 1))
        code = code << 6 | (static_cast<unsigned char>(c) & 0x3F);
    // C3 A9 gives 3 << 6 | 0x29 = 0xE9; U+1F600 is cut to 0xF600.
    return static_cast<uint16_t>(code);
}
