#include "Interface/Canvas.h"

#include "Interface/Words.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Fonts_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"

#include <algorithm>

namespace {

constexpr float LineSpacing     = 1.25f;  // times the height of a letter's picture
constexpr float LetterHeight    = Canvas::LineHeight / LineSpacing;
constexpr float DebugGlyphWidth = 8;  // pixels, whatever the scale

const Fonts_K* GetFont()
{
    return gData.SystemDatas->GetFont(0);
}

/// Plain shapes are brightest at 0.5.
Color4f AsShapeColor(const Color4f& color, float opacity)
{
    return { color.x / 2, color.y / 2, color.z / 2, color.w * opacity };
}

/// The renderer counts the opacity of a textured quad twice.
Color4f AsQuadColor(const Color4f& color, float opacity)
{
    return { color.x, color.y, color.z, std::sqrt(K_Clamp(color.w * opacity, 0, 1)) };
}

}  // namespace

// ---- Places ----------------------------------------------------------------------------------------

Canvas::Canvas(const Viewport_K& viewport)
    : Viewport(&viewport), Corner{ static_cast<float>(viewport.X), static_cast<float>(viewport.Y) }, Size{
          static_cast<float>(viewport.Width), static_cast<float>(viewport.Height)
      }
{
    if (Size.x <= 0 || Size.y <= 0)
        Size = { VirtualScreen.Width, VirtualScreen.Height };
    Scale = { Size.x / VirtualScreen.Width, Size.y / VirtualScreen.Height };
}

Canvas Canvas::Upright(const Viewport_K& viewport)
{
    Canvas      canvas(viewport);
    const float unit = canvas.GetUnit();
    canvas.Scale     = { unit, unit };
    canvas.Origin    = (canvas.Size - Vec2f{ VirtualScreen.Width, VirtualScreen.Height } * unit) / 2;
    return canvas;
}

Rect2D Canvas::GetViewportBox() const
{
    return VirtualScreen.Grown(Origin.x / Scale.x, Origin.y / Scale.y);
}

Rect2D Canvas::GetBoxOf(const Viewport_K& part) const
{
    const Vec2f place = Vec2f{ static_cast<float>(part.X), static_cast<float>(part.Y) } - Corner - Origin;
    return { place.x / Scale.x, place.y / Scale.y, static_cast<float>(part.Width) / Scale.x, static_cast<float>(part.Height) / Scale.y };
}

Vec2f Canvas::FromShares(const Vec2f& shares) const
{
    return { (shares.x * Size.x - Origin.x) / Scale.x, (shares.y * Size.y - Origin.y) / Scale.y };
}

std::optional<Vec2f> Canvas::Project(const Vec3f& point) const
{
    Vec2f shares;
    float depth = 0;
    if (!Viewport->ProjectPoint(point, shares, depth))
        return {};
    return FromShares({ shares.x - Corner.x / Size.x, shares.y - Corner.y / Size.y });
}

Rect2D Canvas::KeepShape(const Rect2D& box) const
{
    return Rect2D::Around(box.GetCentre(), box.Width * GetUnit() / Scale.x, box.Height * GetUnit() / Scale.y);
}

// ---- Shapes and pictures ---------------------------------------------------------------------------

void Canvas::FillShaded(const Rect2D& box, const Color4f& top, const Color4f& bottom) const
{
    gData.MainRdr->SetDefaultMaterial();
    gData.MainRdr->DrawGradientRect2D(Corner + ToPixels({ box.X, box.Y }), Corner + ToPixels({ box.GetRight(), box.GetBottom() }),
                                      AsShapeColor(top, Opacity), AsShapeColor(bottom, Opacity), FrontDepth);
}

void Canvas::DrawOutline(const Rect2D& box, const Color4f& color) const
{
    Fill({ box.X, box.Y, box.Width, 1 }, color);
    Fill({ box.X, box.GetBottom() - 1, box.Width, 1 }, color);
    Fill({ box.X, box.Y, 1, box.Height }, color);
    Fill({ box.GetRight() - 1, box.Y, 1, box.Height }, color);
}

void Canvas::DrawQuad(const Rect2D& box, const Rect2D& texture, const Color4f& color, float depth) const
{
    const Color4f shade = AsQuadColor(color, Opacity);
    gData.MainRdr->DrawTexturedQuad2D(ToPixels({ box.X, box.Y }), ToPixels({ box.GetRight(), box.GetBottom() }), { texture.X, texture.Y },
                                      { texture.GetRight(), texture.GetBottom() }, shade, shade, depth);
}

void Canvas::DrawPicture(Material_K* material, const Rect2D& box, const Color4f& color) const
{
    DrawSprite(material, { .Box = box, .Color = color });
}

void Canvas::DrawSprite(Material_K* material, const SpriteDesc& sprite) const
{
    const Rect2D& box       = sprite.Box;
    const bool    isClipped = sprite.ClipTop >= 0 && sprite.ClipBottom >= 0;
    const float   top       = isClipped ? std::max(box.Y, sprite.ClipTop) : box.Y;
    const float   bottom    = isClipped ? std::min(box.GetBottom(), sprite.ClipBottom) : box.GetBottom();
    if (!material || !(top < bottom))
        return;

    const Rect2D seen{ 0, (top - box.Y) / box.Height, 1, (bottom - top) / box.Height };
    gData.MainRdr->BindMaterial(material);
    DrawQuad(box.Part(seen), seen, sprite.Color, sprite.Depth);
}

void Canvas::DrawFrame(Material_K* material, const Rect2D& box, float corner, const Color4f& color) const
{
    if (!material)
        return;
    const float down   = std::min({ corner, box.Height / 2, box.Width / 2 / GetSquareWidth() });
    const float across = down * GetSquareWidth();
    const float xs[]   = { box.X, box.X + across, box.GetRight() - across, box.GetRight() };
    const float ys[]   = { box.Y, box.Y + down, box.GetBottom() - down, box.GetBottom() };

    constexpr float cuts[] = { 0, 0.25f, 0.75f, 1 };
    gData.MainRdr->BindMaterial(material);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            DrawQuad({ xs[column], ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row] },
                     { cuts[column], cuts[row], cuts[column + 1] - cuts[column], cuts[row + 1] - cuts[row] }, color, FrontDepth);
}

void Canvas::DrawRing(const RingGauge& ring) const
{
    const Vec2f centre = Corner + ToPixels(ring.Centre);
    const auto  count  = static_cast<float>(ring.Segments);
    const auto  spoke  = [&](int index) {
        const Vec2f turn = K_SinCos(ring.StartAngle + (ring.EndAngle - ring.StartAngle) * static_cast<float>(index) / count);
        return Vec2f{ turn.x, -turn.y } * GetUnit();
    };

    gData.MainRdr->SetDefaultMaterial();
    for (int i = 0; i < ring.Segments; ++i) {
        const Vec2f   from = spoke(i), to = spoke(i + 1);
        const Vec2f   quad[] = { centre + from * ring.OuterRadius, centre + to * ring.OuterRadius, centre + from * ring.InnerRadius,
                                 centre + to * ring.InnerRadius };
        const Color4f color  = Vec4f::Lerp(ring.StartColor, ring.EndColor, (static_cast<float>(i) + 0.5f) / count);
        gData.MainRdr->DrawPolygon2D(quad, Faded(color, Opacity), FrontDepth);
    }
}

// ---- Texts -----------------------------------------------------------------------------------------

/// From pixels of the font to pixels of the screen, at scale 1.
float Canvas::GetGlyphScale() const
{
    const FontGlyph* const letter = GetFont()->GetGlyph("A");
    return letter && letter->GetHeight() > 0 ? GetUnit() * LetterHeight / letter->GetHeight() : GetUnit();
}

float Canvas::GetTextWidth(std::string_view line, float scale) const
{
    const Fonts_K* const font = GetFont();
    if (!font)
        return static_cast<float>(line.size()) * DebugGlyphWidth / Scale.x;
    return static_cast<float>(font->GetTextWidth(line)) * GetGlyphScale() * scale / Scale.x;
}

std::vector<std::string_view> Canvas::BreakLines(std::string_view text, float width, float scale) const
{
    constexpr int   halvings  = 6;
    constexpr float narrowest = 0.4f;  // of the width

    std::vector<std::string_view> lines = FillLines(text, width, scale);
    if (lines.size() < 2)
        return lines;

    // The least width that gives as many lines leaves no single word on the last one.
    float tooNarrow = narrowest * width, enough = width;
    for (int i = 0; i < halvings; ++i) {
        const float middle          = (tooNarrow + enough) / 2;
        auto        narrower        = FillLines(text, middle, scale);
        const bool  fits            = narrower.size() == lines.size();
        (fits ? enough : tooNarrow) = middle;
        if (fits)
            lines = std::move(narrower);
    }
    return lines;
}

/// As many words on each as have room. A single letter, like a key's, stays with the word that follows it.
std::vector<std::string_view> Canvas::FillLines(std::string_view text, float width, float scale) const
{
    const auto isLetter = [](std::string_view word) {
        return std::ranges::count_if(word, [](char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; }) == 1;
    };

    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::string_view paragraph = text.substr(0, text.find_first_of("|~\n"));
        size_t                 end       = std::min(paragraph.find(' '), paragraph.size());
        float                  length    = GetTextWidth(paragraph.substr(0, end), scale);
        for (size_t last = end, next; last < paragraph.size(); last = next) {
            next = std::min(paragraph.find(' ', last + 1), paragraph.size());
            length += GetTextWidth(paragraph.substr(last, next - last), scale);
            if (length > width)
                break;
            if (next == paragraph.size() || !isLetter(paragraph.substr(last + 1, next - last - 1)))
                end = next;
        }
        lines.push_back(paragraph.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

void Canvas::DrawText(const TextDesc& desc) const
{
    constexpr float shrinking = 0.92f, smallest = 0.6f;

    const std::string_view words      = desc.Id >= 0 ? GetWords(desc.Id) : desc.Text;
    const float            lineHeight = LineHeight * GetUnit() / Scale.y;

    // A text that is too long for its box gets smaller.
    TextDesc text  = desc;
    auto     lines = BreakLines(words, text.Box.Width, text.Scale);
    while (lines.size() > 1 && static_cast<float>(lines.size()) * lineHeight * text.Scale > text.Box.Height
           && text.Scale > desc.Scale * smallest) {
        text.Scale *= shrinking;
        lines = BreakLines(words, text.Box.Width, text.Scale);
    }

    const float step = lineHeight * text.Scale;
    float       y    = text.Box.GetCentre().y - step * (static_cast<float>(lines.size() - 1) + 1 / LineSpacing) / 2;
    for (const std::string_view line : lines) {
        const float room = text.Box.Width - GetTextWidth(line, text.Scale);
        const float x    = text.Align == TextAlign::Left ? 0 : text.Align == TextAlign::Right ? room : room / 2;
        DrawLine(line, ToPixels({ text.Box.X + x, y }), text);
        y += step;
    }
}

void Canvas::DrawLine(std::string_view line, const Vec2f& topLeft, const TextDesc& text) const
{
    constexpr float outlineWidth = 0.9f;

    const Fonts_K* const font = GetFont();
    if (!font)
        return gData.MainRdr->DrawText2D(topLeft, line, AsShapeColor(text.Color, Opacity), text.Depth);

    FontTextDesc desc;
    desc.Text     = line;
    desc.Position = topLeft;
    desc.ColorTop = desc.ColorBottom = AsQuadColor(text.Color, Opacity);
    desc.Scale                       = GetGlyphScale() * text.Scale;
    desc.Depth                       = text.Depth;
    desc.Outline                     = text.Outline;
    desc.OutlineOffset               = outlineWidth * GetUnit() * std::sqrt(text.Scale);
    font->DrawText(desc);
}
