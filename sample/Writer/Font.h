#pragma once

#include "Writer/BigFile.h"

#include <string>
#include <vector>

namespace writer {

/// Characters on pages: each page is a material whose picture shows them.
struct Font {
    struct Glyph {
        std::string Character;  ///< in UTF-8
        uint32_t    Page = 0;
        float       Left = 0, Top = 0, Right = 0, Bottom = 0;  ///< on the page, in pixels
        float       Drop = 0;                                  ///< from the top of the line to that of the character
    };
    std::vector<Glyph>       Glyphs{};
    std::vector<std::string> Pages{};
};
/// Under the name of its file ("DB:>NAME.TFONT").
Record& AddFont(BigFile& file, std::string_view path, const Font& font);

}  // namespace writer
