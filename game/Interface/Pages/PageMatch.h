#pragma once

#include "Interface/InterfacePage.h"

#include <string>
#include <vector>

class Canvas;
class IT_COLLECT_G;
class Mission_CollectTrigger;
class MultiGameToBePlayed;

/// For several players who gather the same things: how many its player has, how many the best of the others, and how many
/// are left; who leads has a golden number. Arrows show where the others are, who comes at him from behind, and the nearest find; dots on
/// the ground lead to it round what is in the way.
class PageMatch : public InterfacePage {
public:
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override;

    static Rect2D GetPanel(const Canvas& canvas);  ///< the place that it takes

private:
    /// Whom the next find would make the winner, or who has won; else empty.
    static std::string GetNews(const MultiGameToBePlayed& match, int countLeft, bool isOver);
    void               DrawNews(const Canvas& canvas, const Rect2D& box, const std::string& news) const;
    void               DrawLoss(const Mission_CollectTrigger& hunt) const;
    void               DrawRain(const Mission_CollectTrigger& hunt, const Viewport_K& viewport) const;
    /// As dots on the ground, where somebody is about to charge: all see whom it concerns. They are faint while he still aims.
    void DrawCharges(const Viewport_K& viewport) const;
    void DrawArrowsToOthers(const Viewport_K& viewport);
    void DrawArrowToFind(const Viewport_K& viewport);
    void DrawSpot(const Vec3f& find, const Color4f& color) const;
    void DrawDot(const Vec3f& ground, const Viewport_K& viewport, const Color4f& color) const;
    /// Above what is in view, and above himself or another mark that stands before that; below it only at the view's top, and until it is
    /// well down again. Else at the edge of the view, on that side.
    void   DrawMark(const Vec3f& place, float radius, const Viewport_K& viewport, const Color4f& color, bool& isAtTop);
    void   DrawMarkAtEdge(const Vec3f& place, const Viewport_K& viewport, const Color4f& color);
    Rect2D GetBody(const Vec2f& tip, const Vec2f& ahead) const;  ///< of an arrow
    /// What he takes of this picture.
    Rect2D FindHim(const Canvas& canvas) const;

    static constexpr float DotsApart   = 0.22f;
    static constexpr float ArrowLength = 60;   ///< a split screen is small
    static constexpr float SpotRadius  = 8;    ///< at least
    static constexpr float Clear       = 2;    ///< between a mark and what it stands above
    static constexpr float BelowTexts  = 115;  ///< down to there, the panel and notices may hide a mark in a low view
    static constexpr float AboveTexts  = 90;   ///< from there on likewise, measured from the foot of a tall view

    bool                IsFindAtTop = false, IsRivalAtTop = false;
    float               Top   = 0;        ///< of the room for marks in this picture: above lies what is to be read
    const IT_COLLECT_G* Prize = nullptr;  ///< in this picture: while it lies there
    std::vector<Rect2D> Marks;            ///< those at what is in this picture
    std::vector<Vec2f>  EdgeMarks;        ///< tips of those that are at the edge of this picture: none covers another
};
