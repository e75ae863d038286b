/*
 * Builds a dialog, lays it out and answers the presses. Refresh empties the lists, lets Build fill
 * them through the Add functions, settles which button is selected and then calls Layout, in that
 * order, since each step needs the one before. Layout sets the boxes that both drawing and
 * pointing use. Update turns the presses of a frame into at most one action, which moves the
 * selection or calls what a button was given. Selected is an index into Buttons that has to stay
 * valid and selectable, for the layout and all movement start from it.
 */
#include "Menus/Dialog_G.h"

#include "Creatures/Player_G.h"
#include "Flow/GameInput.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Kernel/Language_K.h"
#include "Menus/DialogLook.h"
#include "Menus/MenuManager_G.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Services/InputPlatForm_K.h"
#include "Vocabulary/InputActions.h"

#include <algorithm>
#include <utility>

using namespace DialogLook;

namespace {

/// Not everybody has one: he is told what to do then.
bool NamesNumberPad(std::string_view text)
{
    return text.find(GetWords(TextId::NumberPad)) != text.npos;
}

/// Whose keys are on a number pad, or could be, is told how he gets the others.
std::string_view GetWordsOfOtherKeys(bool onNumberPad, int player)
{
    // The hint names what he doesn't see: whose keys are on the pad learns how to do without, and
    // the others learn of the pad if their second key for Left is there. If neither holds, the
    // result is empty and no hint is added.
    if (onNumberPad)
        return GetWords(TextId::NoNumberPad);
    const std::string other = gData.InputMgr->GetOtherControlName(static_cast<int>(InputAction::Left), player);
    return NamesNumberPad(other) ? GetWords(TextId::HasNumberPad) : std::string_view();
}

/// Then there is room for a panel over both.
bool HasViewsSideBySide()
{
    Renderer_K& renderer = *gData.MainRdr;
    // Two views one above the other are each lower than the screen, so the height tells the two
    // ways of splitting apart.
    return renderer.GetSplitCount() == 2 && renderer.GetViewport(0).Height == renderer.GetScreenHeight();
}

}  // namespace

// ---- Building --------------------------------------------------------------------------------------

void Dialog_G::Refresh()
{
    // Width, Top and FirstRow are not reset: a panel that a table has widened stays wide, and a
    // list stays scrolled, unless Build sets them anew.
    Frames.clear();
    Buttons.clear();
    KeySheets.clear();
    IsAside      = false;
    FollowsHands = false;
    Build();
    // Also true of an empty list. The loop below, LayoutButtons and MoveAcross rely on there being
    // something to select; without this button the loop would never end.
    if (std::ranges::none_of(Buttons, &Button_G::Selectable))
        AddBackButton(TextId::Continue, [this] { Menus.Finish(); });

    const int count = static_cast<int>(Buttons.size());
    // The selection survives a rebuild. If it was 5 and four buttons are left, it becomes 3.
    Selected        = std::clamp(Selected, 0, count - 1);
    while (!Buttons[static_cast<size_t>(Selected)].Selectable)
        Selected = Cycle(Selected, 1, count);
    // Comes last, because LayoutButtons scrolls to the selected row.
    Layout(Canvas::Upright(gData.MainRdr->GetViewport(Renderer_K::ScreenLayer)));
}

void Dialog_G::SetTitle(int textId)
{
    Title = GetWords(textId);
}

void Dialog_G::AddText(std::string_view text, const Color4f& color, std::string_view longest)
{
    // Empty texts are dropped here, so callers needn't check. The longest text isn't shown;
    // LayoutFrames keeps room for it, so that the panel doesn't change its height with the text.
    if (!text.empty())
        Frames.push_back({ .Text = std::string(text), .Color = color, .Longest = std::string(longest) });
}

void Dialog_G::AddInstructions(std::string_view text)
{
    // Looks at the whole text before it is split, so keys that are named only in the table count
    // too. A later text without any doesn't undo it.
    FollowsHands |= !HasChoice() && text.find('[') != text.npos;
    // What stands before the first bar is plain text, and the rest is a table of keys. "Cross the
    // river|Jump [JUMP]" gives one text and one row. The first part has no bar left, so the call
    // to itself goes one step deep.
    if (const size_t end = text.find('|'); end != text.npos) {
        AddInstructions(text.substr(0, end));
        return AddKeys(text.substr(end + 1));
    }
    const int         players = ScriptMgr().GetNbPlayers();
    const std::string first   = NameButtons(text);
    // If no name was put in, the text is the same for all and is shown once. Otherwise each player
    // gets a line with his own keys.
    if (players < 2 || first == text) {
        AddText(first);
        if (first != text && !HasChoice())
            AddText(GetWordsOfOtherKeys(NamesNumberPad(first), 0), TitleColor);
        return;
    }
    for (int player = 0; player < players; ++player)
        AddText(GetPlayerName(player) + ": " + NameButtons(text, player));
}

/// Who plays alone reads them in the panel. Several have a sheet each, and the panel moves away from them and their heroes; or between
/// the heroes, where they stand side by side.
void Dialog_G::AddKeys(std::string_view lines)
{
    const int players = ScriptMgr().GetNbPlayers();
    if (players < 2) {
        std::ranges::copy(ListKeys(lines, 0), std::back_inserter(Frames));
        return;
    }
    for (int player = 0; player < players; ++player)
        KeySheets.push_back({ .Rows = ListKeys(lines, player) });
    StandAside();
    // Has to follow StandAside, which sets it to true. Where the views are side by side it is
    // false again, and Layout puts the panel between the sheets.
    IsAside = !HasViewsSideBySide();
}

void Dialog_G::StandAside()
{
    Width   = AsideWidth;
    IsAside = true;
    // Forgets a fixed top, so that Layout centres the panel in height.
    Top.reset();
}

/// A device that has all of his keys is named once, beside him.
std::vector<Frame_G> Dialog_G::ListKeys(std::string_view lines, int player) const
{
    constexpr int mouse = 15547;  // as it is called among the keys

    std::vector<std::string> labels, keys;
    while (!lines.empty()) {
        const std::string_view line = lines.substr(0, lines.find('|'));
        // The label ends before the blank and the bracket: "Jump [JUMP]" is cut at 4 into "Jump"
        // and "[JUMP]". In a line without a bracket all is label, and the key stays empty.
        const size_t           end  = std::min(line.find(" ["), line.size());
        labels.emplace_back(line.substr(0, end));
        keys.push_back(NameButtons(line.substr(std::min(end + 1, line.size())), player));
        if (line.find("[CAMERA_LEFT") != line.npos && player == 0 && ScriptMgr().GetNbPlayers() > 1
            && !gData.EngineFlags.Has(EngineFlag::CameraMouseOff))
            keys.back() += std::string("  ") + Language_K::GetText(mouse);  // whoever of them moves it
        // Takes the bar along too. The last line has none, and without the limit one character too
        // many would be removed. Even an empty line removes its bar, so the loop ends.
        lines.remove_prefix(std::min(line.size() + 1, lines.size()));
    }
    // Asked before TakeCommonDevice gets the list, which may take the pad's name out of the keys.
    // An empty list needs its own check, for all_of is true of it.
    const bool        onNumberPad = !keys.empty() && std::ranges::all_of(keys, NamesNumberPad);
    const std::string device      = ScriptMgr().GetNbPlayers() > 1 ? TakeCommonDevice(keys) : std::string();

    std::vector<Frame_G> rows;
    if (ScriptMgr().GetNbPlayers() > 1)
        rows.push_back({ .Text = GetPlayerName(player) + (device.empty() ? "" : ": " + device), .Color = TitleColor });
    for (size_t i = 0; i < keys.size(); ++i)
        rows.push_back({ .Text = labels[i], .Value = keys[i] });
    if (const std::string_view others = GetWordsOfOtherKeys(onNumberPad, player); !others.empty() && !HasChoice())
        rows.push_back({ .Text = std::string(others), .Color = TitleColor });
    return rows;
}

void Dialog_G::AddPicture(Name_K material, float size)
{
    // A material that is 0 or can't be found adds no frame, so no gap is left for it.
    if (const Handle_K icon = gData.SystemDatas->FindMaterial(material); material != 0 && icon.IsValid())
        Frames.push_back({ .Icon = icon, .IconSize = size });
}

void Dialog_G::AddTableRow(std::string_view text, std::string_view value)
{
    // The value makes it a row of a table: with an empty one it is laid out and drawn like any
    // other text.
    Frames.push_back({ .Text = std::string(text), .Value = std::string(value) });
}

Button_G& Dialog_G::AddButton(std::string_view text, std::function<void()> onChoose)
{
    // Use the reference before the next button is added, for Buttons may move its elements when it
    // grows.
    return Buttons.emplace_back(Button_G{ .Text = std::string(text), .OnChoose = std::move(onChoose) });
}

Button_G& Dialog_G::AddButton(int textId, std::function<void()> onChoose)
{
    return AddButton(GetWords(textId), std::move(onChoose));
}

Button_G& Dialog_G::AddBackButton(int textId, std::function<void()> onChoose)
{
    Button_G& button = AddButton(textId, std::move(onChoose));
    // OnBack looks for this mark, and OnButton chooses the sound by it. With several such buttons
    // the first one answers.
    button.IsBack    = true;
    return button;
}

Button_G& Dialog_G::AddBackButton()
{
    return AddBackButton(TextId::Back, [this] { Menus.Pop(); });
}

Button_G& Dialog_G::AddSetting(int textId, std::string_view value, std::function<void(int)> onShift)
{
    // Has nothing to call when chosen; OnButton then shifts it one step forward instead.
    Button_G& button = AddButton(textId, {});
    button.Value     = value;
    button.OnShift   = std::move(onShift);
    return button;
}

// ---- Layout ----------------------------------------------------------------------------------------

/// What the widest row needs so that its value stands clear of its label.
static float GetTableWidth(const Canvas& canvas, const std::vector<Frame_G>& rows)
{
    float width = 0;
    for (const Frame_G& row : rows)
        if (!row.Value.empty())
            width = std::max(width, canvas.GetTextWidth(row.Text) + 2 * Gap + canvas.GetTextWidth(row.Value));
    return width;
}

/// In the middle; but at the title the hero stands on the left, and a wide panel moves away from him as far as there is room.
float Dialog_G::GetLeft(const Canvas& canvas) const
{
    constexpr float margin = 25, besideHim = 215;

    const bool  isAtTitle = Menus.LogicAgent && Menus.LogicAgent->GetKind() == LogicKind::FrontEnd;
    const float room      = VirtualScreen.Width - Width;
    // Near the title's hero a narrow panel keeps 25 units from the right, and a wide one begins at
    // 215: with a room of 400 it stands at 375, with 200 at 215. The view's right edge has the
    // last word, even if the panel then comes closer to him.
    return isAtTitle ? K_MinFloat(K_MaxFloat(room - margin, besideHim), canvas.GetViewportBox().GetRight() - ScreenMargin - Width)
                     : room / 2;
}

/// From the panel's top downwards; then all of it moves to where the panel stands.
void Dialog_G::Layout(const Canvas& canvas)
{
    // Adds on each side the padding and the two insets that DrawFrame takes off again: a table of
    // 300 needs a panel of 408.
    Width = std::max(Width, GetTableWidth(canvas, Frames) + 2 * (Padding + 2 * TextInset));
    Box   = { GetLeft(canvas), 0, Width, 0 };
    // Before the panel's place is chosen, which may depend on where the sheets end.
    LayoutKeySheets(canvas);
    if (IsAside)
        Box.X = canvas.GetViewportBox().X + ScreenMargin;
    else if (KeySheets.size() > 1)  // between them: the names of keys are not equally long
        Box.X = (KeySheets[0].Box.GetRight() + KeySheets[1].Box.X - Width) / 2;

    const float inner = Width - 2 * Padding;
    const auto  lines = static_cast<float>(canvas.BreakLines(Title, inner, TitleScale).size());
    TitleBox          = { Box.X + Padding, Padding, inner, lines * Canvas::LineHeight * TitleScale };

    const float top    = TitleBox.GetBottom() + (Title.empty() ? 0 : TitleGap);
    // If the buttons begin no lower than this, at least one plain row and the padding still fit
    // between the screen's margins.
    const float lowest = VirtualScreen.Height - 2 * ScreenMargin - Padding - RowHeight;  // of the buttons' top
    float       y      = LayoutFrames(canvas, top) + (Frames.empty() ? 0 : Gap);
    for (Frame_G& frame : Frames)
        if (y > lowest && frame.IconSize > 0) {  // with so much to read its picture gives way
            // Gives up as much as is lacking, but no more than half: of 120 units 90 are left when
            // 30 are lacking, and 60 when 80 are. The frames are then laid out again, so that a
            // further picture shrinks only if it is still needed.
            frame.IconSize = std::max(frame.IconSize - (y - lowest), frame.IconSize / 2);
            y              = LayoutFrames(canvas, top) + Gap;
        }
    y = LayoutButtons(y);

    Box.Height = y + Padding;
    // At the given top or in the middle, but moved up where it would pass the lower margin.
    Box.Y      = std::min(Top.value_or((VirtualScreen.Height - Box.Height) / 2), VirtualScreen.Height - ScreenMargin - Box.Height);
    // So far all heights were counted from the panel's top. The sheets are left out here, for they
    // already have their place on the screen.
    TitleBox.Y += Box.Y;
    for (Frame_G& frame : Frames)
        frame.Box.Y += Box.Y;
    for (Button_G& button : Buttons)
        button.Box.Y += Box.Y;
}

float Dialog_G::LayoutFrames(const Canvas& canvas, float y)
{
    constexpr size_t mostLines = 8;  // a longer text gets smaller

    // Breaks lines at the width of the title's box, so Layout has to set that first.
    const auto     countLines = [&](const std::string& text) { return canvas.BreakLines(text, TitleBox.Width).size(); };
    const Frame_G* before     = nullptr;
    for (Frame_G& frame : Frames) {
        // Only where text and table meet. A picture brings a gap of its own in its height.
        if (before && before->Icon.IsNull() && before->Value.empty() != frame.Value.empty())
            y += Gap;  // a table is no part of the text beside it
        before              = &frame;
        // A text of two lines whose longest form has five gets room for five, and one of ten lines
        // gets eight.
        const size_t lines  = std::clamp<size_t>(std::max(countLines(frame.Text), countLines(frame.Longest)), 1, mostLines);
        const float  height = frame.Icon.IsNull() ? static_cast<float>(lines) * Canvas::LineHeight : frame.IconSize + Gap;
        frame.Box           = { TitleBox.X, y, TitleBox.Width, height };
        y += height;
    }
    return y;
}

/// Each at the right of its player's view, or in the outer corner of a tall one, above the hero.
void Dialog_G::LayoutKeySheets(const Canvas& canvas)
{
    for (size_t i = 0; i < KeySheets.size(); ++i) {
        const Player_G* const player = ScriptMgr().GetPlayer(static_cast<int>(i));
        // Without a player, or with one that has no view, the first view is used.
        const Rect2D          view   = canvas.GetBoxOf(gData.MainRdr->GetViewport(player ? std::max(player->GetViewportIndex(), 0) : 0));

        auto& [rows, box]  = KeySheets[i];
        const float width  = std::max(SheetWidth, GetTableWidth(canvas, rows) + 2 * TextInset);
        const float height = static_cast<float>(rows.size()) * Canvas::LineHeight;
        const bool  isLeft = HasViewsSideBySide() && view.GetCentre().x < VirtualScreen.GetCentre().x;
        // Side by side, each sheet goes to its outer side near the top. Otherwise it stands at the
        // right, in the middle of the view's height.
        const Vec2f place{ isLeft ? view.X + ScreenMargin : view.GetRight() - ScreenMargin - width,
                           HasViewsSideBySide() ? ScreenMargin + Gap : view.GetCentre().y - height / 2 };
        box     = Rect2D{ place.x, place.y, width, height }.Grown(0, Gap);
        float y = box.Y + Gap;
        for (Frame_G& row : rows) {
            row.Box = Rect2D{ box.X, y, width, Canvas::LineHeight }.Grown(TextInset, 0);  // tables are inset twice
            y += Canvas::LineHeight;
        }
    }
}

/// As many rows as the screen has room for, the selected one among them.
float Dialog_G::LayoutButtons(float y)
{
    int row = 0, column = 0;
    for (Button_G& button : Buttons) {
        const float width = TitleBox.Width / static_cast<float>(button.Columns);
        button.Box = { TitleBox.X + width * static_cast<float>(column), 0, width, RowHeight + (button.Detail.empty() ? 0 : DetailHeight) };
        button.Row = row;
        // Counts by each button's own number of columns, so a row has to be filled by buttons with
        // the same number. With three columns the third button brings it back to 0 and begins a
        // new row. The number must not be 0.
        column     = (column + 1) % button.Columns;
        row += column == 0;
    }

    const float room     = VirtualScreen.Height - 2 * ScreenMargin - Padding - y;
    const float tallest  = std::ranges::max_element(Buttons, {}, [](const Button_G& button) { return button.Box.Height; })->Box.Height;
    // Reckons with the tallest button, so mixed rows fit as well: with room for 200 units and a
    // tallest of 45, four rows are seen. Even without room there is one.
    const int   rowsSeen = std::max(static_cast<int>(room / tallest), 1);
    const int   selected = Buttons[static_cast<size_t>(Selected)].Row;
    // Scrolls only as far as needed. With four rows seen and row 6 selected, the first may be 3 to
    // 6: 0 becomes 3, and 5 stays.
    FirstRow             = std::max(std::clamp(FirstRow, selected - rowsSeen + 1, selected), 0);

    float bottom = y;
    for (Button_G& button : Buttons) {
        button.InView = button.Row >= FirstRow && button.Row < FirstRow + rowsSeen;
        if (!button.InView)
            continue;
        // The leftmost button begins a new row below the last one. The comparison is exact, for in
        // column 0 nothing is added to X.
        if (button.Box.X == TitleBox.X)
            y = bottom;
        button.Box.Y = y;
        bottom       = button.Box.GetBottom();
    }
    return bottom;
}

Rect2D Dialog_G::GetValueBox(const Button_G& button)
{
    // Drawing and pointing both use this box, so a click meets what is seen. It covers the first
    // line only, not the detail below.
    return { button.Box.GetRight() - TextInset - ValueWidth, button.Box.Y, ValueWidth, RowHeight };
}

Rect2D Dialog_G::GetBarBox(const Button_G& button)
{
    const Rect2D box = GetValueBox(button);
    return Rect2D::Around(box.GetCentre(), box.Width - 3 * ArrowSize, BarHeight);
}

// ---- Presses ---------------------------------------------------------------------------------------

void Dialog_G::Update(float dt, const MenuPresses& presses)
{
    Age += dt;
    // A pointer that merely rests somewhere gives way to any press, or it would take the selection
    // back from the keys. Of several presses the first branch that fits wins, and the rest are
    // dropped.
    if (presses.Pointer && (presses.Has(MenuPress::Click) || presses.Pressed.IsEmpty()))
        Point(*presses.Pointer, presses.Has(MenuPress::Click));
    else if (presses.Has(MenuPress::Valid))
        OnButton(Selected);
    else if (presses.Has(MenuPress::Back))
        OnBack();
    else if (presses.Has({ MenuPress::Up, MenuPress::Down }))
        MoveAlong(presses.Has(MenuPress::Up) ? -1 : 1);
    else if (presses.Has({ MenuPress::Left, MenuPress::Right }))
        MoveAcross(presses.Has(MenuPress::Left) ? -1 : 1);

    // Played once, after the action, so the last sound set counts: a click on another button sets
    // Move and then Choose, and only Choose is heard. The dialog is still used here, so it has to
    // outlive what its button has called.
    if (const std::optional<HudSound> sound = std::exchange(Sound, {}))
        ScriptMgr().PlayHudSound(*sound);
}

void Dialog_G::OnButton(int index)
{
    const Button_G& button = Buttons[static_cast<size_t>(index)];
    if (!button.OnChoose)
        return Shift(1);
    // Set before the call, which may rebuild the buttons; the reference isn't used afterwards.
    Sound = button.IsBack ? HudSound::Back : HudSound::Choose;
    button.OnChoose();
}

void Dialog_G::OnBack()
{
    // Works from wherever the selection is, and leaves it there. Without such a button the press
    // does nothing.
    if (const auto back = std::ranges::find_if(Buttons, &Button_G::IsBack); back != Buttons.end())
        OnButton(static_cast<int>(back - Buttons.begin()));
}

void Dialog_G::Point(const Vec2f& pointer, bool clicks)
{
    const auto button =
        std::ranges::find_if(Buttons, [&](const Button_G& one) { return one.InView && one.Selectable && one.Box.Contains(pointer); });
    if (button == Buttons.end())
        return;
    // Pointing alone selects, and a click goes on to act on what has just been selected.
    Select(static_cast<int>(button - Buttons.begin()));
    if (!clicks)
        return;

    const Rect2D bar = GetBarBox(*button), value = GetValueBox(*button);
    if (button->OnFill && pointer.x >= bar.X && pointer.x < bar.GetRight()) {
        Sound = HudSound::Shift;
        // Gives the share of the bar to the left of the pointer, from 0 to just below 1: in the
        // middle it is 0.5.
        return button->OnFill((pointer.x - bar.X) / bar.Width);
    }
    // The left half of the value, with the inset before it, turns back. A click anywhere else
    // counts as choosing, which turns a setting forward.
    if (button->OnShift && pointer.x >= value.X - TextInset && pointer.x < value.GetCentre().x)
        Shift(-1);
    else
        OnButton(Selected);
}

void Dialog_G::Select(int index)
{
    // Silent when nothing changes, so a pointer that rests on a button doesn't sound in every
    // frame.
    if (std::exchange(Selected, index) != index)
        Sound = HudSound::Move;
}

/// To the next row that has something to select, and there to what lies nearest.
void Dialog_G::MoveAlong(int step)
{
    const Button_G& from     = Buttons[static_cast<size_t>(Selected)];
    const int       rowCount = Buttons.back().Row + 1;
    // Here going up from the first row does nothing, where it would otherwise wrap round to the
    // last.
    if (AwaitsRunners && step < 0 && from.Row == 0)
        return;

    const auto nearest = std::ranges::min_element(Buttons, {}, [&](const Button_G& button) {
        // In five rows, going down from row 4, row 0 gives 0 and comes first, row 3 gives 3, and
        // row 4 itself gives 4.
        const int rowsAway = Cycle((button.Row - from.Row) * step, -1, rowCount);  // its own row comes last
        // Compared in this order: what can't be selected comes last, then the nearer row wins, and
        // within a row what is closest sideways. If no other row will do, the button itself is
        // nearest and the selection stays.
        return std::tuple(!button.Selectable, rowsAway, std::abs(button.Box.GetCentre().x - from.Box.GetCentre().x));
    });
    Select(static_cast<int>(nearest - Buttons.begin()));
}

void Dialog_G::MoveAcross(int step)
{
    const Button_G& from = Buttons[static_cast<size_t>(Selected)];
    if (from.OnShift)
        return Shift(step);

    int index = Selected;
    do
        index = Cycle(index, step, static_cast<int>(Buttons.size()));
    while (Buttons[static_cast<size_t>(index)].Row != from.Row || !Buttons[static_cast<size_t>(index)].Selectable);
    Select(index);
}

void Dialog_G::Shift(int step)
{
    Sound = HudSound::Shift;
    // Always acts on the selected button, so Point selects before it calls this.
    if (const Button_G& button = Buttons[static_cast<size_t>(Selected)]; button.OnShift)
        button.OnShift(step);
}
