/*
 * Builds zero-terminated text in a fixed array, by copying or by printf formatting, both of which
 * append at the first zero byte. The terminator takes one of the Size bytes, so String_K<8> holds
 * seven characters.
 */
#pragma once

#include "Base/Assert_K.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <string_view>

/// A text of fixed room inside its owner. What doesn't fit is cut.
template <int Size = 256>
class String_K {
public:
    constexpr String_K() = default;
    String_K(std::string_view text) { Cat(text); }

    const char* Get() const { return Text; }
                operator std::string_view() const { return Text; }
    bool        IsEmpty() const { return Text[0] == 0; }

    [[gnu::format(printf, 2, 3)]] void Sprintf(const char* format, ...)
    {
        va_list arguments;
        va_start(arguments, format);
        Format(0, format, arguments);
        va_end(arguments);
    }

    /// Formats behind the text.
    [[gnu::format(printf, 2, 3)]] void CatSprintf(const char* format, ...)
    {
        va_list arguments;
        va_start(arguments, format);
        Format(std::strlen(Text), format, arguments);
        va_end(arguments);
    }

    void Cat(std::string_view text)
    {
        const size_t length = std::strlen(Text);
        const size_t added  = std::min(text.size(), Size - 1 - length);
        // The source may be a view of this very text, so the ranges can overlap; the terminator is
        // written only after the move.
        std::memmove(Text + length, text.data(), added);
        Text[length + added] = 0;
    }

private:
    void Format(size_t start, const char* format, va_list arguments)
    {
        K_Assert(format != Text, "_Str!=Get()");
        // Cuts at the room left and still terminates. No string argument may point into Text
        // either: vsnprintf is undefined for overlapping buffers.
        std::vsnprintf(Text + start, Size - start, format, arguments);
    }

    char Text[Size]{};
};
