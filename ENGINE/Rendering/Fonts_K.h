#pragma once

#include "Base/HashTable_K.h"
#include "Base/Maths_K.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

#include <string_view>

class Material_K;

/// A character's picture on a page of its font. Pixels of the page.
struct FontGlyph {
    uint32_t Page    = 0;
    float    YOffset = 0;  ///< from the top of the line to the top of the picture
    float    Left = 0, Top = 0, Right = 0, Bottom = 0;

    float GetWidth() const { return Right - Left; }
    float GetHeight() const { return Bottom - Top; }
};

/// One line of text to draw. Places and sizes are pixels of the screen.
struct FontTextDesc {
    std::string_view Text;
    Vec2f            Position;                ///< of the upper left corner
    Vec4f            ColorTop{ 1, 1, 1, 1 };  ///< at the top edge of each character
    Vec4f            ColorBottom{ 1, 1, 1, 1 };
    float            Scale = 1;
    float            Depth = 1;

    bool  Outline       = false;
    float OutlineOffset = 1;
    Vec4f OutlineColor{ 0, 0, 0, 1 };

    // Only what lies between these is drawn; -1: everything.
    float ClipTop    = -1;
    float ClipBottom = -1;
};

/// A font of pictures: glyphs on pages, each page a material.
///
/// Texts are UTF-8 with some marks that aren't drawn: "^" and three characters, "|" and "~" where lines may break,
/// and "§150", which draws what follows at 1.5 times the size. The characters 1 to 19 are icons with their own colours.
class Fonts_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;

    /// Null when the font doesn't have the first character of the text.
    const FontGlyph* GetGlyph(std::string_view text) const;
    /// The material with the glyph's picture; null when it isn't there.
    Material_K* GetPage(const FontGlyph& glyph) const;

    // Sizes at scale 1; marks don't count, and neither does what the font doesn't have.
    int GetCharWidth(std::string_view text) const;  ///< of the first character; -1 when the font doesn't have it
    int GetTextWidth(std::string_view text) const;
    struct Extent {
        int Top    = 1024;
        int Bottom = -1;
    };
    Extent GetTextVerticalExtent(std::string_view text) const;

    void DrawText(const FontTextDesc& text) const;
    void DrawTextAt(std::string_view text, int x, int y, const Vec4f& colorTop, const Vec4f& colorBottom, float scale, float depth) const;
    void PrintAt(int x, int y, const char* format, ...) const __attribute__((format(printf, 4, 5)));

private:
    LinkArray<Material_K>  Pages;
    HashTableTo<FontGlyph> Glyphs;  ///< by K_Utf8CharKey
};
