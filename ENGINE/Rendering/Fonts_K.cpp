/*
 * Loads picture fonts, and measures and draws their texts. Load reads the glyphs and page links,
 * and PostLoad1 must resolve the links before pages can be drawn. Measuring and drawing whole
 * texts share TextWalker, which drops the marks and hands out one character at a time, and
 * GetGlyph, which finds its picture. DrawText turns each glyph into a Quad, clips it and sends it
 * to the global renderer, moving a pen to the right as it goes.
 */
#include "Rendering/Fonts_K.h"

#include "Base/ReadCursor_K.h"
#include "Base/Utf8_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstdio>

namespace {

constexpr uint32_t         Space          = ' ';
constexpr uint32_t         SuperscriptTwo = 0xC2B2;  // stands for a blank that doesn't break
// The two UTF-8 bytes of "§".
constexpr std::string_view ScaleMark      = "\xC2\xA7";

int Truncate(float value)
{
    constexpr float limit = 1e9f;
    // Converting a float that doesn't fit an int is undefined, so the value is clamped first. The
    // cut goes towards zero: 7.9 gives 7 and -0.5 gives 0.
    return static_cast<int>(K_Clamp(value, -limit, limit));
}

bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

/// Steps through a text from one drawn character to the next.
class TextWalker {
public:
    explicit TextWalker(std::string_view text) : Rest(text) {}

    /// False at the end. The character stands at the front of what is answered.
    bool Next(std::string_view& character)
    {
        // Marks go before the test for the end, so a text that closes with marks doesn't yield an
        // empty character.
        SkipMarks();
        if (Rest.empty())
            return false;
        // This is the whole remaining text and not a single character; callers look only at its
        // front.
        character = Rest;
        Skip(static_cast<size_t>(K_Utf8CharLength(Rest)));
        return true;
    }

    float Scale = 1;  ///< as the marks so far have set it

private:
    // The limit matters when a text ends within a mark or a UTF-8 character, as removing more than
    // is left is undefined.
    void Skip(size_t size) { Rest.remove_prefix(std::min(size, Rest.size())); }

    void SkipMarks()
    {
        // Marks can follow each other directly, so this repeats until something drawable or the
        // end is in front.
        for (;;) {
            if (Rest.starts_with('^')) {
                Skip(4);
            } else if (Rest.starts_with('|') || Rest.starts_with('~')) {
                // Two bytes of sign and three digits make the 5. With fewer digits, as in "§15",
                // it is no mark and the sign is treated as a character.
                Skip(1);
            } else if (Rest.starts_with(ScaleMark) && Rest.size() >= 5 && std::all_of(&Rest[2], &Rest[2] + 3, IsDigit)) {
                // "§150" gives 1 * 100 + 5 * 10 + 0 = 150, so 1.5. A later mark replaces the scale
                // and doesn't multiply it, so "§100" returns to normal size.
                Scale = static_cast<float>((Rest[2] - '0') * 100 + (Rest[3] - '0') * 10 + (Rest[4] - '0')) / 100;
                Skip(5);
            } else {
                return;
            }
        }
    }

    std::string_view Rest;
};

struct Quad {
    Vec2f TopLeft, BottomRight, TextureTopLeft, TextureBottomRight;

    /// Cuts off what lies above or below. False when nothing is left.
    bool Clip(float top, float bottom)
    {
        // A negative value in either limit switches off clipping at both.
        if (top < 0 || bottom < 0)
            return true;
        if (TopLeft.y >= bottom || BottomRight.y <= top)
            return false;
        // Texture distance per screen pixel, taken before an edge moves, so that the picture is
        // cut and not squeezed. For a quad from y 10 to 30 with texture 0.2 to 0.4 it is 0.01; a
        // clip top of 15 moves the texture's top to 0.25.
        const float texels = (TextureBottomRight.y - TextureTopLeft.y) / (BottomRight.y - TopLeft.y);
        if (TopLeft.y < top) {
            TextureTopLeft.y += (top - TopLeft.y) * texels;
            TopLeft.y = top;
        }
        if (BottomRight.y > bottom) {
            TextureBottomRight.y -= (BottomRight.y - bottom) * texels;
            BottomRight.y = bottom;
        }
        return true;
    }

    void Draw(const Vec2f& offset, const Vec4f& colorTop, const Vec4f& colorBottom, float depth) const
    {
        // The offset moves only the place on the screen, so outline copies show the same part of
        // the page.
        gData.MainRdr->DrawTexturedQuad2D({ TopLeft.x + offset.x, TopLeft.y + offset.y },
                                          { BottomRight.x + offset.x, BottomRight.y + offset.y }, TextureTopLeft, TextureBottomRight,
                                          colorTop, colorBottom, depth);
    }
};

/// Icons keep their own colours, unless they are drawn black.
bool KeepsColors(char first, const Vec4f& color)
{
    constexpr float black = 0.01f;
    // The bytes of longer UTF-8 characters are either negative or above 127 as a char, so they
    // never pass for icons.
    return first >= 1 && first <= 19 && std::max({ color.x, color.y, color.z }) >= black;
}

}  // namespace

// ---- Resource ----------------------------------------------------------------------------------

void Fonts_K::Load(ReadCursor_K& cursor)
{
    struct StoredGlyph {
        uint32_t Key, Page;
        float    YOffset, Left, Top, Right, Bottom;
    };
    // Glyphs are read as raw records, so the struct must match the stored layout without padding.
    static_assert(sizeof(StoredGlyph) == 28);

    // Loading again starts from an empty table, so no glyphs of earlier data remain.
    Glyphs = {};
    for (uint32_t count = cursor.ReadCount(sizeof(StoredGlyph)); count > 0; --count) {
        const auto glyph = cursor.Read<StoredGlyph>();
        Glyphs.Insert(glyph.Key, { glyph.Page, glyph.YOffset, glyph.Left, glyph.Top, glyph.Right, glyph.Bottom });
    }
    Pages.Load(cursor);
}

void Fonts_K::PostLoad1()
{
    ResolveLinks();
    Pages.Resolve(*this);
}

bool Fonts_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    Pages.MarkUsed();
    return true;
}

const FontGlyph* Fonts_K::GetGlyph(std::string_view text) const
{
    if (text.empty())
        return nullptr;
    const uint32_t key   = K_Utf8CharKey(text);
    // The blank's glyph is used even if the font has a picture for the superscript two.
    const auto*    entry = Glyphs.Find(key == SuperscriptTwo ? Space : key);
    return entry ? &entry->Value : nullptr;
}

Material_K* Fonts_K::GetPage(const FontGlyph& glyph) const
{
    // The page number comes from the loaded data and may lie outside the list; such a glyph has a
    // width but no picture.
    return glyph.Page < static_cast<uint32_t>(Pages.GetCount()) ? Pages[glyph.Page].Get() : nullptr;
}

// ---- Measuring ---------------------------------------------------------------------------------

int Fonts_K::GetCharWidth(std::string_view text) const
{
    // Marks aren't skipped here: a text that starts with "^" is answered with the width of that
    // sign itself.
    const FontGlyph* glyph = GetGlyph(text);
    return glyph ? Truncate(glyph->GetWidth()) : -1;
}

int Fonts_K::GetTextWidth(std::string_view text) const
{
    int        width = 0;
    TextWalker walker(text);
    for (std::string_view character; walker.Next(character);)
        if (const FontGlyph* glyph = GetGlyph(character))
            width = Truncate(static_cast<float>(width) + glyph->GetWidth());
    return width;
}

Fonts_K::Extent Fonts_K::GetTextVerticalExtent(std::string_view text) const
{
    // Without any known glyph the starting values come back, with Top 1024 below Bottom -1, which
    // tells callers that there is nothing to see.
    Extent     extent;
    TextWalker walker(text);
    for (std::string_view character; walker.Next(character);) {
        if (const FontGlyph* glyph = GetGlyph(character)) {
            extent.Top    = std::min(extent.Top, Truncate(glyph->YOffset));
            // The glyph's bottom is cut before the sum and again after it. Bottom 30.8, Top 10 and
            // YOffset 3.5 give 23, where a single cut would give 24.
            extent.Bottom = std::max(extent.Bottom, Truncate(static_cast<float>(Truncate(glyph->Bottom)) - glyph->Top + glyph->YOffset));
        }
    }
    return extent;
}

// ---- Drawing -----------------------------------------------------------------------------------

void Fonts_K::DrawText(const FontTextDesc& text) const
{
    constexpr float texelShift = 0.25f;

    // The product is squared below, so the outline fades faster than the text: with an opaque
    // outline and text at alpha 0.5, it gets 0.25.
    const float                shade = text.OutlineColor.w * text.ColorTop.w;
    const Vec4f                outlineColor{ text.OutlineColor.x, text.OutlineColor.y, text.OutlineColor.z, shade * shade };
    const float                o = text.OutlineOffset;
    const std::array<Vec2f, 4> outline{ { { -o, 0 }, { 0, -o }, { o, 0 }, { 0, o } } };

    Vec2f       pen    = text.Position;
    Material_K* page   = nullptr;
    Bitmap_K*   bitmap = nullptr;
    TextWalker  walker(text.Text);
    for (std::string_view character; walker.Next(character);) {
        const FontGlyph* glyph = GetGlyph(character);
        // An unknown character doesn't move the pen, in line with GetTextWidth.
        if (!glyph)
            continue;
        // The material is bound only when the page changes, so runs of characters on one page
        // share a binding. A page without a diffuse bitmap isn't bound, and its glyphs only take
        // up room.
        if (Material_K* material = GetPage(*glyph); material != page) {
            page   = material;
            bitmap = page ? page->Textures[Material_K::Diffuse].Get() : nullptr;
            if (bitmap)
                gData.MainRdr->BindMaterial(page);
        }

        const float scale = text.Scale * walker.Scale;
        const float width = scale * glyph->GetWidth();
        // The sizes are divisors for the texture coordinates, so a bitmap without width or height
        // is passed over.
        if (bitmap && bitmap->GetWidth() > 0 && bitmap->GetHeight() > 0) {
            const Vec2f texel{ 1.0f / static_cast<float>(bitmap->GetWidth()), 1.0f / static_cast<float>(bitmap->GetHeight()) };
            const float top = pen.y + scale * glyph->YOffset;
            Quad        quad{ { pen.x, top },
                       { pen.x + width, top + scale * glyph->GetHeight() },
                       { (glyph->Left + texelShift) * texel.x, (glyph->Top + texelShift) * texel.y },
                       { (glyph->Right + texelShift) * texel.x, (glyph->Bottom + texelShift) * texel.y } };
            if (quad.Clip(text.ClipTop, text.ClipBottom)) {
                // The four outline copies have the same depth as the character and go first, so
                // that it is drawn over them.
                if (text.Outline)
                    for (const Vec2f& offset : outline)
                        quad.Draw(offset, outlineColor, outlineColor, text.Depth);
                // Icons get a fixed grey in place of the text's colours, but keep its alphas and
                // so fade along with it.
                if (KeepsColors(character[0], text.ColorBottom))
                    quad.Draw({}, { 0.5f, 0.5f, 0.5f, text.ColorTop.w }, { 0.5f, 0.5f, 0.5f, text.ColorBottom.w }, text.Depth);
                else
                    quad.Draw({}, text.ColorTop, text.ColorBottom, text.Depth);
            }
        }
        // The pen moves on even when the glyph was clipped or had no picture, so the characters
        // after it keep their places.
        pen.x += width;
    }
}

void Fonts_K::DrawTextAt(std::string_view text, int x, int y, const Vec4f& colorTop, const Vec4f& colorBottom, float scale,
                         float depth) const
{
    // Outline and clip limits stay at their defaults, so the text is drawn whole and without an
    // outline.
    FontTextDesc line;
    line.Text        = text;
    line.Position    = { static_cast<float>(x), static_cast<float>(y) };
    line.ColorTop    = colorTop;
    line.ColorBottom = colorBottom;
    line.Scale       = scale;
    line.Depth       = depth;
    DrawText(line);
}

void Fonts_K::PrintAt(int x, int y, const char* format, ...) const
{
    constexpr Vec4f white{ 1, 1, 1, 1 };
    char            text[1024];
    va_list         arguments;
    va_start(arguments, format);
    // Longer texts are cut at 1023 bytes.
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    DrawTextAt(text, x, y, white, white, 1, 1);
}
