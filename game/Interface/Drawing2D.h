#pragma once

// What pages and dialogs draw with. All places are on a virtual screen of 640 x 480 units, stretched over the viewport.
// Pictures take a colour of 0.5 as "unchanged"; texts and plain shapes have the colour that they are given.

#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

#include <span>
#include <string>

using Color4f = Vec4f;

namespace Colors {
inline constexpr Color4f Neutral{ 0.5f, 0.5f, 0.5f, 1 };
inline constexpr Color4f White{ 1, 1, 1, 1 };
inline constexpr Color4f Black{ 0, 0, 0, 1 };
inline constexpr Color4f Gold{ 1, 0.8f, 0.3f, 1 };
inline constexpr Color4f Red{ 1, 0.3f, 0.25f, 1 };
inline constexpr Color4f Green{ 0.5f, 0.85f, 0.35f, 1 };
}  // namespace Colors

/// The same colour, with that share of its opacity.
constexpr Color4f Faded(const Color4f& color, float share)
{
    return { color.x, color.y, color.z, color.w * share };
}

struct Rect2D {
    float X = 0, Y = 0, Width = 0, Height = 0;

    constexpr float GetRight() const { return X + Width; }
    constexpr float GetBottom() const { return Y + Height; }
    constexpr Vec2f GetCentre() const { return { X + Width / 2, Y + Height / 2 }; }
    constexpr bool  Contains(const Vec2f& p) const { return p.x >= X && p.x < GetRight() && p.y >= Y && p.y < GetBottom(); }

    constexpr bool Overlaps(const Rect2D& other) const
    {
        return X < other.GetRight() && other.X < GetRight() && Y < other.GetBottom() && other.Y < GetBottom();
    }

    /// Where a box lies that is given in shares of this one.
    constexpr Rect2D Part(const Rect2D& shares) const
    {
        return { X + shares.X * Width, Y + shares.Y * Height, shares.Width * Width, shares.Height * Height };
    }
    /// Larger by so much on each side.
    constexpr Rect2D Grown(float across, float down) const { return { X - across, Y - down, Width + 2 * across, Height + 2 * down }; }
    static constexpr Rect2D Around(const Vec2f& centre, float width, float height)
    {
        return { centre.x - width / 2, centre.y - height / 2, width, height };
    }
};

inline constexpr Rect2D VirtualScreen{ 0, 0, 640, 480 };

// What has the same depth is painted in the order in which it is drawn.
inline constexpr float FrontDepth = 0.05f;
inline constexpr float BackDepth  = 0.0505f;

struct SpriteDesc {
    void Init() { *this = {}; }

    Handle_K Icon{};  ///< see BaseInGameDatas_G::ResolveIcon
    Rect2D   Box{};
    float    Depth = FrontDepth;
    Color4f  Color = Colors::Neutral;
    // Only what lies between these is drawn; -1: everything.
    float ClipTop    = -1;
    float ClipBottom = -1;
};

/// Where a text stands between the sides of its box.
enum class TextAlign { Left, Centre, Right };

/// Lines break at "|", "~" and line feeds, and at the last blank before the box ends.
struct TextDesc {
    void Init() { *this = {}; }

    int              Id = -1;
    std::string_view Text{};  ///< drawn when there is no id
    Rect2D           Box{};
    float            Depth   = FrontDepth;
    TextAlign        Align   = TextAlign::Centre;  ///< between top and bottom a text is always centred
    Color4f          Color   = Colors::Neutral;
    float            Scale   = 1;
    bool             Outline = true;  ///< a dark edge, to be read on any ground
};

/// Pictures above each other, filled from the bottom.
struct SegmentedGauge {
    std::span<const Handle_K> Segments{};  ///< the lowest first
    Rect2D                    Box{};
    float                     Fraction = 0;
};

/// Part of a ring. The angle 0 points up, and angles run clockwise.
struct RingGauge {
    Vec2f   Centre{};
    float   OuterRadius = 0, InnerRadius = 0;
    float   StartAngle = 0, EndAngle = 2 * K_Pi;
    Color4f StartColor = Colors::Neutral, EndColor = Colors::Neutral;  ///< as for pictures: 0.5 is the brightest
    int     Segments = 16;
};

/// "03:25", or "03:25:40" with the hundredths. From one hour on: hours, minutes and seconds.
std::string FormatTime(float seconds, bool withHundredths = false);
