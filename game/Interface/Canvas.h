#pragma once

#include "Interface/Drawing2D.h"

#include <optional>
#include <string_view>
#include <vector>

class Material_K;
class Viewport_K;

/// The virtual screen laid over a viewport: turns its units into pixels and draws there.
/// Letters keep their shape however the screen is stretched.
class Canvas {
public:
    /// Stretched over the whole viewport, as pages are.
    explicit Canvas(const Viewport_K& viewport);
    /// As large as fits without stretching, in the viewport's middle, as dialogs are.
    static Canvas Upright(const Viewport_K& viewport);

    /// Height of a line of text at scale 1.
    static constexpr float LineHeight = 22.5f;

    // ---- Places ----------------------------------------------------------------------------------

    Rect2D GetViewportBox() const;                  ///< larger than the virtual screen where that doesn't fill it
    Rect2D GetBoxOf(const Viewport_K& part) const;  ///< where another viewport lies, as one player's does on the screen
    Vec2f  FromShares(const Vec2f& shares) const;   ///< of the viewport's width and height
    /// Where a point of the world is seen. None when it lies behind the camera.
    std::optional<Vec2f> Project(const Vec3f& point) const;
    /// The box around the same centre that shows a picture as it was meant on a screen of 4:3.
    Rect2D KeepShape(const Rect2D& box) const;
    /// So many units across are as long as one unit down.
    float GetSquareWidth() const { return Scale.y / Scale.x; }

    // ---- Drawing. Nothing is drawn with a material that isn't there. -----------------------------

    void Fill(const Rect2D& box, const Color4f& color) const { FillShaded(box, color, color); }
    void FillShaded(const Rect2D& box, const Color4f& top, const Color4f& bottom) const;
    void DrawOutline(const Rect2D& box, const Color4f& color) const;
    void DrawPicture(Material_K* material, const Rect2D& box, const Color4f& color = Colors::Neutral) const;
    void DrawSprite(Material_K* material, const SpriteDesc& sprite) const;
    /// A picture whose four corners, each a quarter of it, are that high whatever the box; what lies between is stretched.
    void DrawFrame(Material_K* material, const Rect2D& box, float corner, const Color4f& color = Colors::Neutral) const;
    void DrawRing(const RingGauge& ring) const;
    void DrawText(const TextDesc& text) const;

    // ---- Measuring texts -------------------------------------------------------------------------

    float GetTextWidth(std::string_view line, float scale = 1) const;
    /// Into as few lines as fit, which are about as long as each other.
    std::vector<std::string_view> BreakLines(std::string_view text, float width, float scale = 1) const;

    float Opacity = 1;  ///< of all that is drawn

private:
    Vec2f ToPixels(const Vec2f& point) const { return { Origin.x + point.x * Scale.x, Origin.y + point.y * Scale.y }; }
    float GetUnit() const { return K_MinFloat(Scale.x, Scale.y); }  ///< pixels, of what keeps its shape
    float GetGlyphScale() const;
    std::vector<std::string_view> FillLines(std::string_view text, float width, float scale) const;

    void DrawQuad(const Rect2D& box, const Rect2D& texture, const Color4f& color, float depth) const;
    void DrawLine(std::string_view line, const Vec2f& topLeft, const TextDesc& text) const;

    const Viewport_K* Viewport;
    Vec2f             Corner;  ///< of the viewport, on the screen
    Vec2f             Size;    ///< of the viewport
    Vec2f             Origin;  ///< of the virtual screen, in the viewport
    Vec2f             Scale;   ///< pixels a unit
};
