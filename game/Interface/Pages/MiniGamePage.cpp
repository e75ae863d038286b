/*
 * Gives mini-game pages their shared parts: pictures and labels added as items, a gauge that
 * follows the game's completion, and signs for buttons. Pages add their items once and change them
 * later; Draw then goes through them, and FollowCompletion prepares the Value that DrawGauge
 * shows.
 */
#include "Interface/Pages/MiniGamePage.h"

#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Vocabulary/Texts.h"

Rect2D MiniGamePage::Wobble::Sway(const Rect2D& box, float reach) const
{
    // Each side swings at its own pace, so the movement doesn't look like a plain loop. None
    // strays by more than reach, and at time 0 the box is unchanged.
    const auto swing = [&](float pace) { return reach * std::sin(pace * Time); };
    return { box.X + swing(0.5f), box.Y + swing(0.7f), box.Width + swing(1.3f), box.Height + swing(1.7f) };
}

InterfaceItem& MiniGamePage::AddPicture(int id, const Rect2D& box, int stockBitmap)
{
    // The reference holds only until the next item is added, which may move them all.
    InterfaceItem& item = Items[AddItem(id)];
    item.Box            = box;
    item.BitmapIndex    = stockBitmap;
    return item;
}

void MiniGamePage::AddLabel(int id, const Rect2D& box, int text, float opacity)
{
    constexpr int widePanel = 16, tallPanel = 17;

    // A box of 0.3 by 0.5 still gets the wide panel, since 0.3 is more than half of 0.5.
    InterfaceItem& label = AddPicture(id, box, box.Width > box.Height / 2 ? widePanel : tallPanel);
    label.Color          = Faded(Colors::Neutral, opacity);
    label.TextId         = text;
    label.TextColor      = Faded(Colors::White, opacity);
}

void MiniGamePage::FollowCompletion(const MiniGame& game, float completion, float speed, float dt)
{
    constexpr float beginning = 0.5f;  // seconds
    // In the first half second Value jumps to the completion; later it moves by at most speed *
    // dt. From 0.2 towards 0.8, at speed 0.5 and dt 0.1, it reaches 0.25.
    Value                     = game.GetElapsed() < beginning ? completion : K_Clamp(completion, Value - speed * dt, Value + speed * dt);
}

void MiniGamePage::Draw(Viewport_K& viewport)
{
    // Only a TextId makes an item a label here; one with nothing but Text is drawn as a picture.
    for (const InterfaceItem& item : Items)
        item.TextId >= 0 ? item.Draw() : DrawPicture(item);
}

void MiniGamePage::DrawPicture(const InterfaceItem& item, float depth) const
{
    constexpr float longish = 4;  // a line or a bar may stretch

    if (item.Hidden)
        return;
    const Rect2D box = item.GetRect();
    // A box of 100 by 20 is stretched, one of 60 by 20 keeps its shape.
    Owner->DrawSprite({ .Icon  = item.Icon.IsValid() ? item.Icon : ScriptMgr().Hud->GetStockBitmap(item.BitmapIndex),
                        .Box   = box.Width > longish * box.Height ? box : Owner->GetCanvas().KeepShape(box),
                        .Depth = depth,
                        .Color = item.Color });
}

void MiniGamePage::DrawGauge(const MiniGame& game, int firstSegment, const Rect2D& shares, const InterfaceItem& top) const
{
    std::array<Handle_K, 6> segments;
    // Takes six consecutive icons, the first for the bottom of the gauge.
    for (Handle_K& segment : segments)
        segment = game.GetIcon(firstSegment++);
    DrawSegmentedGauge({ segments, GetRect().Part(shares), Value });
    DrawPicture(top, FrontDepth);
}

void MiniGamePage::DrawButton(int button, const Vec2f& centre, float scale) const
{
    constexpr int   buttons = 4;
    constexpr float size = 64, height = 22, margin = 10;

    // All four are named, though one is drawn, because TakeCommonDevice works on the whole list.
    std::vector<std::string> names;
    for (int i = 0; i < buttons; ++i)
        names.push_back(NameButtons(GetWords(TextId::FirstButtonGlyph + i), Owner->PlayerIndex));
    TakeCommonDevice(names);
    const std::string& name = names[static_cast<size_t>(button)];

    // A sign is painted as a button; a letter needs the ground of one.
    if (name.size() > 1 || name > " ") {
        const Canvas canvas = Owner->GetCanvas();
        const float  square = canvas.GetSquareWidth();
        // Never narrower than it is high, so a single letter gets a square.
        const float  width  = K_MaxFloat(canvas.GetTextWidth(name, scale) + margin * square, height * scale * square);
        Owner->DrawPanel(canvas, Rect2D::Around(centre, width, height * scale));
    }
    Owner->DrawText({ .Text = name, .Box = Rect2D::Around(centre, size, size), .Color = Colors::White, .Scale = scale });
}
