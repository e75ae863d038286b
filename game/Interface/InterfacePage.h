#pragma once

#include "Interface/InterfaceItem.h"

#include <optional>
#include <string>
#include <vector>

class InGamePlayer_G;
class MiniGame;
class Viewport_K;
enum class MissionType : int;

enum class PageState : int { Closed, AskedToOpen, Opening, Shown, Closing };

/// One thing that a player's HUD shows: a counter, a gauge, a clock. It opens while Shown is set, and closes when it isn't.
class InterfacePage {
public:
    InterfacePage()                                = default;
    InterfacePage(const InterfacePage&)            = delete;
    InterfacePage& operator=(const InterfacePage&) = delete;
    virtual ~InterfacePage()                       = default;

    /// Once. Pages build their items here.
    virtual void SetOwner(InGamePlayer_G& owner) { Owner = &owner; }
    virtual void Reset();
    virtual void Update(float dt);
    /// Only while it is open. By itself: all items, in the order in which they were added.
    virtual void Draw(Viewport_K& viewport);
    virtual void Clear();
    /// Whether the game is in the situation that the page is for.
    virtual bool IsToBeDrawn() const { return false; }

    void  RefreshShown() { Shown = IsToBeDrawn(); }
    bool  IsOpen() const { return State > PageState::AskedToOpen; }
    float GetOpacity() const;  ///< below 1 while it opens or closes

    /// The item's index. Adding may move the items: keep indices or ids.
    int            AddItem(int id);
    InterfaceItem* FindItem(int id);
    Rect2D         GetRect() const { return VirtualScreen.Part(Box); }

    void DrawSegmentedGauge(const SegmentedGauge& gauge) const;

    InGamePlayer_G*            Owner = nullptr;
    Rect2D                     Box{ 0, 0, 1, 1 };  ///< shares of the viewport
    Rect2D                     Stage{};            ///< the same, of what one watches besides its items: no text hides it
    std::vector<InterfaceItem> Items;

    // For each page to use as it likes.
    int         BitmapIndex = -1;
    Color4f     Color       = Colors::Neutral;
    float       Scale       = 1;
    std::string Text;
    float       Value = 0;

    bool      Shown     = false;
    float     OpenTime  = 0;  ///< seconds
    float     CloseTime = 0;
    PageState State     = PageState::Closed;
    float     StateTime = 0;

protected:
    static constexpr float  PanelOpacity = 0.85f;
    static constexpr Rect2D CooksStage{ 0.2f, 0.5f, 0.6f, 0.5f };  ///< her table; and the floor, where she walks

    /// A mini-game only until it is settled.
    static bool IsRunning(MissionType type);
    static bool IsOnePlayerGame();
    /// The one that has begun: the screen belongs to its pages. Null when there is none.
    static const MiniGame* FindMiniGame();

    /// A short text on a panel, in a box given in shares of the viewport.
    void DrawLabel(const Rect2D& shares, std::string_view text, const Color4f& color = Colors::White, float scale = 1) const;
    /// A line on a panel that is as long as it is, around a place of the virtual screen.
    void DrawCall(const Vec2f& centre, int textId, const Color4f& color, float scale) const;
    /// Of the way from the player to a place. 0 is where the camera looks, and angles run clockwise. None above or below him.
    std::optional<float> FindBearing(const Vec3f& place, const Viewport_K& viewport) const;
    void                 DrawArrow(const Vec2f& tip, float angle, float length, const Color4f& color) const;
    /// Around the middle of the screen, from the player to a place. Up is where the camera looks, as on the radar: who stands
    /// behind it is found, too.
    void DrawArrowTo(const Vec3f& place, const Viewport_K& viewport, const Color4f& color) const;

private:
    void SetState(PageState state);
};
