/*
 * Writes a font as one record: the number of glyphs and the glyphs themselves, then the number of
 * pages and their names.
 */
#include "Writer/Font.h"

namespace writer {

Record& AddFont(BigFile& file, std::string_view path, const Font& font)
{
    Record& record = file.Add("Fonts_K", path);
    record.Data.Add(static_cast<uint32_t>(font.Glyphs.size()));
    for (const Font::Glyph& glyph : font.Glyphs) {
        uint32_t key = 0;  // the character's bytes, the first one highest
        // The cast keeps bytes above 0x7F from smearing their sign over the earlier ones: C3 A9
        // gives 0xC3A9.
        for (const char c : glyph.Character)
            key = key << 8 | static_cast<uint8_t>(c);
        record.Data.Add(key).Add(glyph.Page).Add(glyph.Drop);
        record.Data.Add(glyph.Left).Add(glyph.Top).Add(glyph.Right).Add(glyph.Bottom);
    }
    record.Data.Add(static_cast<uint32_t>(font.Pages.size()));
    for (const std::string& page : font.Pages)
        record.Data.AddName(page);
    return record;
}

}  // namespace writer
