// How a dialog looks.

#include "Flow/ScriptManager_G.h"
#include "Menus/DialogLook.h"
#include "Menus/Dialog_G.h"
#include "Menus/MenuManager_G.h"

using namespace DialogLook;

namespace {

Rect2D Mirrored(const Rect2D& box)
{
    // Begins at the right edge and runs back with a negative width, over the same place: X 10 and
    // width 13 become X 23 and width -13. So one arrow picture serves both sides.
    return { box.GetRight(), box.Y, -box.Width, box.Height };
}

}  // namespace

void Dialog_G::Draw(const Canvas& canvas) const
{
    constexpr float darkening = 0.4f;

    // Darkens all of the view before the panel is drawn, so the panel itself keeps its colours.
    canvas.Fill(canvas.GetViewportBox(), Faded(Colors::Black, darkening));
    DrawPanel(canvas);
}

// Draws from back to front and changes nothing. The boxes must have been set by Layout before.
void Dialog_G::DrawPanel(const Canvas& canvas) const
{
    constexpr Rect2D ruleBelowTitle{ 0.08f, 1, 0.84f, 0 };
    constexpr float  ruleOpacity = 0.45f;

    Menus.DrawPanel(canvas, Box);
    if (!Title.empty()) {
        canvas.DrawText({ .Text = Title, .Box = TitleBox, .Color = ColorOfTitle, .Scale = TitleScale });
        // The rule begins at 8% of the title's width and takes 84% of it, along the lower edge.
        // Its box has no height until it is grown.
        Rect2D rule = TitleBox.Part(ruleBelowTitle).Grown(0, 0.6f);
        rule.Y += Gap / 2;
        canvas.Fill(rule, Faded(TitleColor, ruleOpacity));
    }
    for (const Frame_G& frame : Frames)
        DrawFrame(canvas, frame);
    // Buttons out of view have no proper place, for LayoutButtons skips them. None is marked as
    // selected while the menus don't listen.
    for (const Button_G& button : Buttons)
        if (button.InView)
            DrawButton(canvas, button, Menus.IsListening() && &button == &Buttons[static_cast<size_t>(Selected)]);
    DrawScrollMarks(canvas);
    for (const KeySheet_G& sheet : KeySheets) {
        Menus.DrawPanel(canvas, sheet.Box);
        for (const Frame_G& row : sheet.Rows)
            DrawFrame(canvas, row);
    }

    if (ScriptMgr().Debug.DebugMenuBox) {
        canvas.DrawOutline(TitleBox, Colors::Green);
        for (const Frame_G& frame : Frames)
            canvas.DrawOutline(frame.Box, Colors::Green);
        for (const Button_G& button : Buttons)
            if (button.InView)
                canvas.DrawOutline(button.Box, Colors::Red);
    }
}

void Dialog_G::DrawFrame(const Canvas& canvas, const Frame_G& frame) const
{
    canvas.DrawPicture(Menus.ResolveIcon(frame.Icon), Rect2D::Around(frame.Box.GetCentre(), frame.IconSize, frame.IconSize));

    TextDesc text{ .Text = frame.Text, .Box = frame.Box, .Color = frame.Color, .Outline = false };
    // Without a value the text has the whole box, and lines are broken in it.
    if (frame.Value.empty())
        return canvas.DrawText(text);

    // Label and value share one box and are set against its two sides. They don't run into each
    // other because Layout and LayoutKeySheets make room for the widest row.
    text.Box   = frame.Box.Grown(-2 * TextInset, 0);
    text.Align = TextAlign::Left;
    canvas.DrawText(text);
    text.Text  = frame.Value;
    text.Align = TextAlign::Right;
    text.Color = TitleColor;
    canvas.DrawText(text);
}

void Dialog_G::DrawButton(const Canvas& canvas, const Button_G& button, bool isSelected) const
{
    constexpr float plateCorner = 11, pulseRate = 4, pulseDepth = 0.035f;

    if (isSelected) {
        // Brightness swings by 0.035 either way, once in about 1.6 seconds (2 pi / 4). Age grows
        // in Update, so the pulse stands still when that isn't called.
        const float glow = Colors::Neutral.x + pulseDepth * std::sin(Age * pulseRate);
        canvas.DrawFrame(Menus.GetPicture(HudPicture::Plate), button.Box, plateCorner, { glow, glow, glow, 1 });
    }

    // What is out of reach looks faint until it is selected; what can't be selected stays faint.
    const bool    isFaint  = !button.Selectable || (button.OutOfReach && !isSelected) || !Menus.IsListening();
    const Color4f color    = isFaint ? DisabledColor : isSelected ? SelectedColor : ButtonColor;
    const bool    hasValue = !button.Value.empty() || button.Gauge;

    TextDesc text{
        .Text = button.Text, .Box = { button.Box.X, button.Box.Y, button.Box.Width, RowHeight }, .Color = color, .Outline = false
    };
    if (hasValue || !button.Detail.empty()) {
        text.Box   = text.Box.Grown(-TextInset, 0);
        text.Align = TextAlign::Left;
    }
    canvas.DrawText(text);

    // The same description is used again for the smaller line, 17 units further down; it keeps the
    // side and colour of the label.
    text.Text  = button.Detail;
    text.Scale = DetailScale;
    text.Box.Y += DetailHeight + 1;
    canvas.DrawText(text);

    if (hasValue)
        DrawValue(canvas, button, color, isSelected);
}

void Dialog_G::DrawValue(const Canvas& canvas, const Button_G& button, const Color4f& color, bool isSelected) const
{
    const Rect2D box          = GetValueBox(button);
    // Asked of all buttons, not just this one: a single setting among them centres every value, so
    // that the column stays even.
    const bool   hasOneToTurn = std::ranges::any_of(Buttons, [](const Button_G& each) { return static_cast<bool>(each.OnShift); });
    if (button.Gauge)
        Menus.DrawBar(canvas, GetBarBox(button), *button.Gauge, isSelected ? SelectedColor : TitleColor);
    canvas.DrawText({ .Text    = button.Value,
                      .Box     = box,
                      .Align   = hasOneToTurn ? TextAlign::Centre : TextAlign::Right,  // all in one column
                      .Color   = isSelected || !button.Selectable ? color
                               : button.OutOfReach                ? Colors::Red
                                                                  : TitleColor,
                      .Outline = false });

    // The arrows take 13 units at each end of the value's box. The bar is 39 units narrower than
    // that box, which leaves 19.5 at each end, so they don't touch it.
    if (isSelected && button.OnShift) {
        Material_K* const arrow = Menus.GetPicture(HudPicture::Arrow);
        const float       y     = box.GetCentre().y - ArrowSize / 2;
        canvas.DrawPicture(arrow, Mirrored({ box.X, y, ArrowSize, ArrowSize }));
        canvas.DrawPicture(arrow, { box.GetRight() - ArrowSize, y, ArrowSize, ArrowSize });
    }
}

/// A bar at the side, when there are more rows than are seen.
void Dialog_G::DrawScrollMarks(const Canvas& canvas) const
{
    constexpr float width = 3;

    const auto first = std::ranges::find_if(Buttons, &Button_G::InView);
    const auto last  = std::ranges::find_if(Buttons.rbegin(), Buttons.rend(), &Button_G::InView);
    // Both ends are in view, so there is nothing to scroll. This also catches an empty list,
    // before anything is dereferenced below.
    if (first == Buttons.begin() && last == Buttons.rbegin())
        return;

    // Counted in rows and not in buttons, since several buttons may share a row.
    const auto   rows = static_cast<float>(Buttons.back().Row + 1);
    const Rect2D track{ TitleBox.GetRight() + width, first->Box.Y, width, last->Box.GetBottom() - first->Box.Y };
    canvas.Fill(track, DisabledColor);
    // The bright part shows which rows are seen: with rows 5 to 14 of 20 it begins at 5/20 of the
    // track and covers 10/20 of it.
    canvas.Fill(track.Part({ 0, static_cast<float>(first->Row) / rows, 1, static_cast<float>(last->Row - first->Row + 1) / rows }),
                TitleColor);
}
