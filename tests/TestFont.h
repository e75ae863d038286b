/*
 * Replaces the renderer by one that records 2D drawing, and builds a small font in memory for it
 * to draw with. The font goes through the same Load and PostLoad1 as a stored one, so its bytes
 * must keep the order that Fonts_K reads: characters first, then pages.
 */
#pragma once

#include "Base/ReadCursor_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Fonts_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "TestObjects.h"

#include <cstring>
#include <string>
#include <vector>

/// Keeps what is drawn on the screen.
class TestPainter : public Renderer_K {
public:
    struct Quad {
        Vec2f TopLeft, BottomRight, TextureTopLeft, TextureBottomRight;
        Vec4f TopColor, BottomColor;
    };

    // Enters itself as the main renderer and clears the entry at its end, so a second painter must
    // not overlap with it.
    TestPainter() { gData.MainRdr = this; }
    ~TestPainter() override { gData.MainRdr = nullptr; }

    void DrawTexturedQuad2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec2f& textureTopLeft, const Vec2f& textureBottomRight,
                            const Vec4f& topColor, const Vec4f& bottomColor, float) override
    {
        Quads.push_back({ topLeft, bottomRight, textureTopLeft, textureBottomRight, topColor, bottomColor });
    }
    void DrawRect2D(const Vec2f&, const Vec2f&, const Vec4f&, float) override { ++Rectangles; }
    void DrawText2D(const Vec2f& position, std::string_view text, const Vec4f&, float) override
    {
        // Coordinates lose their fraction: "Hi" at (10.7, 20) is kept as "10,20 Hi|".
        Texts += std::to_string(static_cast<int>(position.x)) + "," + std::to_string(static_cast<int>(position.y)) + " " + std::string(text)
               + "|";
    }

    std::vector<Quad> Quads;
    std::string       Texts;  ///< in the debug font: "x,y text|"
    int               Rectangles = 0;
};

/// A font in which each character from 1 to 126, and "é", is 8 wide and 10 high, 2 below the top of the line.
/// Its page has 128 pixels a side.
inline HandleTo<Fonts_K> MakeTestFont(TestObjects& objects, const char* name = "FONT")
{
    objects.RegisterClass<Fonts_K>("Fonts_K", "ResourceObject_K");
    objects.RegisterClass<Material_K>("Material_K", "BaseObject_K");
    objects.RegisterClass<Bitmap_K>("Bitmap_K", "Object_K");
    const HandleTo<Material_K> page(objects.NewResourceObject(K_NameCrc("Material_K"), K_NameCrc("PAGE")));
    const HandleTo<Bitmap_K>   bitmap(objects.NewResourceObject(K_NameCrc("Bitmap_K"), K_NameCrc("PICTURE")));
    if (bitmap) {
        bitmap->Create(128, 128, PixelFormat::A4R4G4B4);
        page->SetTexture(Material_K::Diffuse, bitmap.Get());
    }

    std::vector<std::byte> stored;
    // Appends the raw bytes of a value. The argument's type decides how many, so each number must
    // have exactly the width that the font reads.
    const auto             write = [&stored](auto value) {
        stored.resize(stored.size() + sizeof value);
        std::memcpy(stored.data() + stored.size() - sizeof value, &value, sizeof value);
    };
    write(uint32_t{ 127 });
    for (uint32_t i = 1; i <= 127; ++i) {
        // The last entry is "é", by its two UTF-8 bytes C3 A9; the others have their own number as
        // code.
        write(i == 127 ? 0xC3A9u : i);
        write(uint32_t{ i == '!' ? 7u : 0u });  // '!' names a page that isn't there
        // 2 is the distance from the top of the line. The rest is the rectangle from (8, 16) to
        // (16, 26), which gives a width of 8 and a height of 10.
        for (const float value : { 2.0f, 8.0f, 16.0f, 16.0f, 26.0f })
            write(value);
    }
    // One page follows, so the 7 stored for '!' lies beyond the list.
    write(uint32_t{ 1 });
    write(K_NameCrc("PAGE"));

    const HandleTo<Fonts_K> font(objects.NewResourceObject(K_NameCrc("Fonts_K"), K_NameCrc(name)));
    ReadCursor_K            cursor(stored);
    font->Load(cursor);
    font->PostLoad1();
    // Held in Roots, so that the font outlasts the handles of its caller.
    objects.Roots.push_back(font);
    return font;
}
