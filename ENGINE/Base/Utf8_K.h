#pragma once

#include <cstdint>
#include <string_view>

// Characters of UTF-8 texts. Each function looks at the first character of a text that isn't empty, and never beyond
// the text's end. A byte that begins no character counts as one.

/// Its length in bytes.
int K_Utf8CharLength(std::string_view text);

/// What fonts know it by: its bytes in one word, the first one highest. 1 for a byte that begins no character.
uint32_t K_Utf8CharKey(std::string_view text);

/// Its Unicode number, of which 16 bits are kept. U+FFFD for a byte that begins no character.
uint16_t K_Utf8Decode(std::string_view text);
