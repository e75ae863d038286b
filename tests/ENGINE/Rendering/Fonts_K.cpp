/*
 * Checks how UTF-8 text is split into characters and how a font measures and draws it. The
 * decoding test works on bare strings; the font tests build a small font, whose glyphs are 8 wide,
 * and compare widths or the quads that reach the painter. The painter is never handed to the font,
 * so it has to exist before anything is drawn.
 */
#include "Base/Utf8_K.h"
#include "TestFont.h"

#include <gtest/gtest.h>

TEST(Utf8, KnowsItsCharacters)
{
    // The key is the character's bytes in a row, first byte highest, while the code is cut to 16
    // bits: U+1F600 becomes 0xF600. Broken or unfinished sequences have length 1, so a loop over
    // the text still moves on.
    const struct {
        std::string_view Text;
        int              Length;
        uint32_t         Key;
        uint16_t         Code;
    } cases[] = {
        { "abc", 1, 'a', 'a' },
        { "\xC3\xA9x", 2, 0xC3A9, 0xE9 },
        { "\xE2\x82\xACx", 3, 0xE282AC, 0x20AC },
        { "\xF0\x9F\x98\x80", 4, 0xF09F9880, 0xF600 },
        { "\x80", 1, 1, 0xFFFD },
        { "\xFF", 1, 1, 0xFFFD },
        { "\xE2\x82", 1, 1, 0xFFFD },
    };
    for (const auto& c : cases) {
        EXPECT_EQ(K_Utf8CharLength(c.Text), c.Length) << c.Text;
        EXPECT_EQ(K_Utf8CharKey(c.Text), c.Key) << c.Text;
        EXPECT_EQ(K_Utf8Decode(c.Text), c.Code) << c.Text;
    }
}

TEST(Fonts, MeasuresWhatIsDrawn)
{
    TestObjects objects;
    const auto  font = MakeTestFont(objects);
    // A caret with three digits and a § with three digits take no width, and the measure leaves
    // out the scaling that § brings. An unfinished caret code vanishes with its digits, whereas
    // "§1" still counts the 1. Each broken byte is as wide as a glyph.
    const struct {
        const char* Text;
        int         Width;
    } cases[] = {
        { "", 0 },  { "ab", 16 }, { "^123a", 8 }, { "a|b~c", 24 }, { "§200ab", 16 },   { "é\x7F\xFF", 16 },
        { "^", 0 }, { "^12", 0 }, { "§1", 8 },    { "a§", 8 },     { "\xE2\x82", 16 },
    };
    for (const auto& c : cases)
        EXPECT_EQ(font->GetTextWidth(c.Text), c.Width) << c.Text;
    EXPECT_EQ(font->GetCharWidth("a"), 8);
    // -1 tells a character without a glyph from one of width 0.
    EXPECT_EQ(font->GetCharWidth("\x7F"), -1);
    EXPECT_EQ(font->GetCharWidth(""), -1);

    EXPECT_EQ(font->GetTextVerticalExtent("abc").Top, 2);
    EXPECT_EQ(font->GetTextVerticalExtent("abc").Bottom, 12);
    EXPECT_EQ(font->GetTextVerticalExtent("").Bottom, -1);
}

TEST(Fonts, Draws)
{
    TestObjects objects;
    TestPainter painter;
    const auto  font = MakeTestFont(objects);

    FontTextDesc line;
    line.Text     = "a^123\x7F§200b!c";
    line.Position = { 100, 50 };
    font->DrawText(line);
    ASSERT_EQ(painter.Quads.size(), 3u) << "the page of '!' isn't there";
    EXPECT_EQ(painter.Quads[0].TopLeft.x, 100);
    EXPECT_EQ(painter.Quads[0].TopLeft.y, 52);
    EXPECT_EQ(painter.Quads[0].BottomRight.y, 62);
    EXPECT_EQ(painter.Quads[0].TextureTopLeft.x, 8.25f / 128);
    // \x7F has no glyph and takes no room, so b follows a directly. It is 16 wide because §200
    // doubles the size.
    EXPECT_EQ(painter.Quads[1].TopLeft.x, 108);
    EXPECT_EQ(painter.Quads[1].BottomRight.x, 124);
    // The missing '!' still moves the pen by 16, from 124 to 140.
    EXPECT_EQ(painter.Quads[2].TopLeft.x, 140);

    // Clipping takes away the same share of picture and glyph.
    painter.Quads.clear();
    line.Text       = "ab";
    line.ClipTop    = 57;
    line.ClipBottom = 60;
    font->DrawText(line);
    ASSERT_EQ(painter.Quads.size(), 2u);
    EXPECT_EQ(painter.Quads[0].TopLeft.y, 57);
    EXPECT_EQ(painter.Quads[0].BottomRight.y, 60);
    // The glyph spans 52 to 62, so clipping at 57 and 60 takes 5 texels off its top and 2 off its
    // bottom.
    EXPECT_FLOAT_EQ(painter.Quads[0].TextureTopLeft.y, (16.25f + 5) / 128);
    EXPECT_FLOAT_EQ(painter.Quads[0].TextureBottomRight.y, (26.25f - 2) / 128);
    line.ClipTop    = 100;
    line.ClipBottom = 200;
    font->DrawText(line);
    // The text lies wholly outside the clip range, so the count stays at the 2 quads from before.
    EXPECT_EQ(painter.Quads.size(), 2u);

    painter.Quads.clear();
    line          = {};
    line.Text     = "\x01";
    line.ColorTop = line.ColorBottom = { 0, 0, 0, 1 };
    font->DrawText(line);
    EXPECT_EQ(painter.Quads[0].TopColor.x, 0) << "a black icon";

    // Icons keep their colours, unless they are drawn black; the outline lies below.
    painter.Quads.clear();
    line          = {};
    line.Text     = "\x01";
    line.ColorTop = line.ColorBottom = { 1, 0, 0, 0.5f };
    line.Outline                     = true;
    font->DrawText(line);
    // Four quads for the outline come first, then the icon itself.
    ASSERT_EQ(painter.Quads.size(), 5u);
    EXPECT_EQ(painter.Quads[0].TopLeft.x, -1);
    // Half the opacity of the line, which is 0.5.
    EXPECT_EQ(painter.Quads[0].TopColor.w, 0.25f);
    EXPECT_EQ(painter.Quads[4].TopColor.x, 0.5f);

    painter.Quads.clear();
    font->PrintAt(3, 4, "%d%%", 100);
    // The text becomes "100%", one quad for each character.
    EXPECT_EQ(painter.Quads.size(), 4u);
}

TEST(Fonts, RefusesDamagedData)
{
    TestObjects    objects;
    const auto     font     = MakeTestFont(objects);
    const uint32_t stored[] = { 0xFFFFFFFF, 1, 2 };
    ReadCursor_K   cursor(std::as_bytes(std::span(stored)));
    font->Load(cursor);
    EXPECT_TRUE(cursor.Failed());
    // The font was usable before; a failed load must not leave the old glyphs behind.
    EXPECT_EQ(font->GetTextWidth("abc"), 0);
}
