/*
 * Turns a stored text into a menu, tracks which item is chosen and draws the visible ones.
 * ParseDescription feeds each word through a table of readers that fill the menu and its items,
 * then calls Open, which computes the box, picks a selection, scrolls and lays out. Moves by step
 * or link change the selection and then go through UpdateScroll, which adjusts the window of lines
 * and refreshes the positions. Draw relies on those stored positions, so whatever changes the box,
 * the window or the items must be followed by Layout.
 */
#include "Pages/Menu_K.h"

#include "Agents/Agent_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "Rendering/Fonts_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Resources/Txt_K.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

// ---- Description ---------------------------------------------------------------------------------------

/// What each word of a description does.
struct MenuKeywords {
    // One table type serves both levels: rows for the menu write to a Menu_K, rows for an item to
    // a MenuItem. Lambdas without captures convert to the plain function pointer, which keeps the
    // tables constexpr.
    template <class Target>
    struct Row {
        const char* Word;
        void (*Read)(PageReader&, Target&);
    };

    // CENTER sets the Left and Right bits together, so later tests for it need HasAll. An unknown
    // word adds no flag.
    static void ReadAlignment(PageReader& reader, MenuItem& item)
    {
        std::string word;
        reader.ReadWord(word);
        item.Flags.Set(word == "LEFT"     ? FlagSet(MenuItemFlag::Left)
                       : word == "RIGHT"  ? FlagSet(MenuItemFlag::Right)
                       : word == "CENTER" ? FlagSet(MenuItemFlag::Centred)
                                          : FlagSet<MenuItemFlag>());
    }

    static void ReadCentre(PageReader& reader, MenuItem& item)
    {
        // The mask keeps the low byte, so -1 becomes 255. The values are percentages of the box,
        // and those above 100 put the item outside it.
        item.CentreX = reader.ReadInt() & 0xFF;
        item.CentreY = reader.ReadInt() & 0xFF;
        // ByCentre is 0x38 and so contains the Left and Right bits (0x18): Draw therefore also
        // centres the text horizontally on the item's position.
        item.Flags.Set(MenuItemFlag::ByCentre);
    }

    // PARAM uses the item's text in its error message, so NAME should come before it in the
    // description. ACCESS writes its flag both ways, whereas HIDE and GREY can only set theirs.
    static constexpr Row<MenuItem> ItemRows[] = {
        { "NAME", [](PageReader& r, MenuItem& item) { item.Text            = r.ReadText(); } },
        { "PARAM", [](PageReader& r, MenuItem& item) { item.ParameterCount= r.ReadNameIds(item.ParameterNames, item.Text); } },
        { "IT_NEXT", [](PageReader& r, MenuItem& item) { item.Next= r.ReadNameId(); } },
        { "IT_PREC", [](PageReader& r, MenuItem& item) { item.Prec= r.ReadNameId(); } },
        { "KEYWORD", [](PageReader& r, MenuItem& item) { item.Name= r.ReadNameId(); } },
        { "ALIGN", &ReadAlignment },
        { "LINE_UP", [](PageReader& r, MenuItem& item) { item.LineUp= r.ReadInt() & 0xFF; } },
        { "ACCESS", [](PageReader& r, MenuItem& item) { item.Flags.Put(MenuItemFlag::Accessible, r.ReadTruth()); } },
        { "HIDE",
          [](PageReader& r, MenuItem& item) {
              if (r.ReadTruth())
                  item.Flags.Set(MenuItemFlag::Hidden);
          } },
        { "GREY",
          [](PageReader& r, MenuItem& item) {
              if (r.ReadTruth())
                  item.Flags.Set(MenuItemFlag::Greyed);
          } },
        { "CENTER", &ReadCentre },
    };

    // Readers of values in braces consume their own closing brace, so the "}" seen by this loop is
    // the item's. If the text ends before a "{", an item with default values is added, which can't
    // be chosen because it lacks Accessible.
    static void ReadItem(PageReader& reader, Menu_K& menu)
    {
        MenuItem item;
        if (reader.EnterBlock())
            for (std::string word; reader.ReadBlockWord(word);)
                Read(ItemRows, word, reader, item);
        menu.AddItem(item);
    }

    // Any other word leaves the scroll type as it was.
    static void ReadScroll(PageReader& reader, Menu_K& menu)
    {
        std::string word;
        reader.ReadWord(word);
        if (word == "SCROLL_FIXE")
            menu.ScrollType = Menu_K::Scroll::Fixed;
        else if (word == "SCROLL_ANIM")
            menu.ScrollType = Menu_K::Scroll::Animated;
    }

    /// Greyed items are half as bright as normal ones, unless they have colours of their own.
    template <Vec3f Menu_K::Colors::*Edge>
    static void ReadNormalColor(PageReader& reader, Menu_K& menu)
    {
        // The template argument picks the Start or End edge, so one function serves both words.
        menu.Normal.*Edge = reader.ReadColor();
        // A grey colour for either edge stops this derivation for both, so the order of words
        // matters. With no grey given, a red of 200 is stored as 0.784 and its grey as 0.392.
        if (!menu.HasGreyColors)
            menu.Grey.*Edge = menu.Normal.*Edge * 0.5f;
    }
    template <Vec3f Menu_K::Colors::*Edge>
    static void ReadGreyColor(PageReader& reader, Menu_K& menu)
    {
        menu.Grey.*Edge    = reader.ReadColor();
        menu.HasGreyColors = true;
    }

    static void ReadShade(PageReader& reader, Menu_K& menu)
    {
        menu.Shade   = Vec4f::FromVec3(reader.ReadColor());
        // The fourth number is also given out of 255: 128 becomes about 0.5.
        menu.Shade.w = static_cast<float>(reader.ReadInt()) / 255;
    }

    // Fonts and backgrounds go through the virtual finders, so the same word means different
    // things in the two kinds of menu. A negative NB_ELEM becomes 0, which shows all lines.
    static constexpr Row<Menu_K> MenuRows[] = {
        { "MENU_TYPE", &ReadScroll },
        { "NB_ELEM", [](PageReader& r, Menu_K& menu) { menu.VisibleLines              = std::max(r.ReadInt(), 0); } },
        { "OBJECT", [](PageReader& r, Menu_K& menu) { menu.ObjectName= K_NameCrc(r.ReadQuoted()); } },
        { "WORLD", [](PageReader& r, Menu_K& menu) { menu.WorldName= K_NameCrc(r.ReadQuoted()); } },
        { "BITMAP", [](PageReader& r, Menu_K& menu) { menu.Background= menu.FindBackground(K_NameCrc(r.ReadQuoted())); } },
        { "START_LINE", [](PageReader& r, Menu_K& menu) { menu.StartLine= r.ReadInt() & 0xFF; } },
        { "ITEM", &ReadItem },
        { "START_COLOR", &ReadNormalColor<&Menu_K::Colors::Start> },
        { "END_COLOR", &ReadNormalColor<&Menu_K::Colors::End> },
        { "START_COLOR_SELECT", [](PageReader& r, Menu_K& menu) { menu.Selected.Start= r.ReadColor(); } },
        { "END_COLOR_SELECT", [](PageReader& r, Menu_K& menu) { menu.Selected.End= r.ReadColor(); } },
        { "START_COLOR_GREY", &ReadGreyColor<&Menu_K::Colors::Start> },
        { "END_COLOR_GREY", &ReadGreyColor<&Menu_K::Colors::End> },
        { "FONT", [](PageReader& r, Menu_K& menu) { menu.Font= menu.FindFont(r.ReadName()); } },
        { "EXTRA_FONT", [](PageReader& r, Menu_K& menu) { menu.ExtraFont= menu.FindFont(r.ReadName()); } },
        { "MENU_LOOP", [](PageReader& r, Menu_K& menu) { menu.Wraps= r.ReadTruth(); } },
        { "GREY_COLOR", &ReadShade },
    };

    // A linear search that ignores words without a row. The values after an unknown word are then
    // looked up as words themselves.
    template <class Rows, class Target>
    static void Read(const Rows& rows, const std::string& word, PageReader& reader, Target& target)
    {
        const auto row = std::find_if(std::begin(rows), std::end(rows), [&word](const auto& r) { return word == r.Word; });
        if (row != std::end(rows))
            row->Read(reader, target);
    }
};

bool Menu_K::ParseDescription(std::string_view path)
{
    // A missing text returns before anything is changed, so the menu keeps its earlier state.
    auto* const text = dynamic_cast<Txt_K*>(gData.ClassMgr->GetResourceHandle(path).GetObject());
    if (!text)
        return false;

    // The first call finds false and skips the doubling. On later calls, a colour kept at 0.5
    // returns to 1 here and is halved to 0.5 again below; without this it would darken with each
    // parse.
    if (std::exchange(IsDimmed, true))
        ScaleColors(2);  // what this text leaves out stays as it was
    PageReader reader(text->Text);
    for (std::string word; reader.ReadWord(word) && !text->Text.IsEof();)
        MenuKeywords::Read(MenuKeywords::MenuRows, word, reader, *this);

    // Needs WorldName and ObjectName, hence after the loop. Without a world manager or a matching
    // world, the previous World and Object are kept.
    if (const int slot = gData.WorldMgr ? gData.WorldMgr->FindWorld(WorldName) : -1; slot >= 0) {
        World  = gData.WorldMgr->GetWorld(slot);
        Object = World->FindNodeByName(ObjectName);
    }

    // Half as bright as described, once and for all: a menu may be opened again and again.
    ScaleColors(0.5f);
    // Must come last, since it uses the items, the number of visible lines and the object just
    // found.
    Open(0);
    return true;
}

// Shade.w is left out, so the strength of the shade stays as described while its colour is scaled.
void Menu_K::ScaleColors(float factor)
{
    for (Colors* colors : { &Normal, &Selected, &Grey })
        *colors = { colors->Start * factor, colors->End * factor };
    Shade = { Shade.x * factor, Shade.y * factor, Shade.z * factor, Shade.w };
}

// ---- Life ------------------------------------------------------------------------------------------------

Menu_K::~Menu_K()
{
    // The renderer may already be gone when the menu is destroyed.
    if (gData.MainRdr)
        DeactivateDraw();
}

void Menu_K::Init()
{
    ManipulatorDraw_K::Init();
    SetGroup(UpdateGroup::Menus);
}

void Menu_K::Show(int viewport)
{
    // A menu that is already drawn elsewhere has to leave its old viewport before the index
    // changes.
    if (IsActive() && viewport != ViewportIndex) {
        RemoveFromViewport();
        SetViewport(viewport);
    }
    ActivateDraw(viewport);
    // The box depends on the viewport and the positions on the box, so this order matters. The
    // selection and the scrolled window are kept, unlike in Open.
    ComputeBox();
    Layout();
}

// Resets the window to the top before choosing, so the scroll position doesn't depend on earlier
// use. The selection must be set before UpdateScroll, which moves the window to it and ends with
// the layout.
void Menu_K::Open(int selection)
{
    ComputeBox();
    LinesShown = VisibleLines > 0 ? std::min(VisibleLines, Items.GetCount()) : Items.GetCount();
    FirstShown = 0;
    SetSelection(selection);
    UpdateScroll();
}

// ---- Choosing --------------------------------------------------------------------------------------------

int Menu_K::FindItem(Name_K name) const
{
    // If several items share a name, the first one wins.
    const auto found = std::find_if(Items.begin(), Items.end(), [name](const MenuItem& item) { return item.Name == name; });
    return found != Items.end() ? static_cast<int>(found - Items.begin()) : -1;
}

// Searches forwards without wrapping: in a menu of 4 whose last two items are greyed, index 2 ends
// at 4, the value for no selection. The window isn't moved here, so a caller that needs it to
// follow must scroll afterwards, as Open does.
void Menu_K::SetSelection(int index)
{
    Selection = std::clamp(index, 0, Items.GetCount());
    while (Selection < Items.GetCount() && !Items[Selection].IsSelectable())
        ++Selection;
}

// Looks at no more than count items, so it ends even when none can be chosen. On failure the
// selection is unchanged. In a wrapping menu with a single selectable item, the search comes back
// to that item and returns true.
bool Menu_K::Step(int way)
{
    const int count = Items.GetCount();
    int       index = Selection;
    for (int steps = 0; steps < count; ++steps) {
        index += way;
        if (Wraps)
            index = (index + count) % count;
        if (index < 0 || index >= count)
            return false;
        if (Items[index].IsSelectable()) {
            Selection = index;
            UpdateScroll();
            return true;
        }
    }
    return false;
}

// Goes on from each item it reaches, even one that can't be chosen: if A links to a greyed B and B
// to C, the move from A lands on C. A name that matches no item ends the search with the selection
// unchanged.
bool Menu_K::FollowLink(Name_K MenuItem::*link)
{
    int index = Selection;
    for (int steps = 0; steps < Items.GetCount(); ++steps) {
        // With nothing selected, the index equals the count and there is no item to read a link
        // from.
        if (index >= Items.GetCount())
            return false;
        index = FindItem(Items[index].*link);
        if (index < 0)
            return false;
        if (Items[index].IsSelectable()) {
            Selection = index;
            UpdateScroll();
            return true;
        }
    }
    return false;  // a ring of items that can't be chosen
}

// Only the animated type moves the window; the others keep it where it is. The layout runs in
// every case, as positions depend on the window.
void Menu_K::UpdateScroll()
{
    if (ScrollType == Scroll::Fixed)
        Console_K::PrintError("Scroll Fixe : No implemented");
    else if (ScrollType == Scroll::Animated)
        ScrollToSelection();
    Layout();
}

/// Moves the window of visible lines so that it holds the selection, with a line of context beside it.
void Menu_K::ScrollToSelection()
{
    const int count   = Items.GetCount();
    const int visible = VisibleLines > 0 ? VisibleLines : count;
    // One line leaves no room for context, so the window is just the selected item. If nothing is
    // selected, it stays on the last item; an empty menu gives 0 for both values.
    if (visible == 1) {
        FirstShown = std::min(Selection, std::max(count - 1, 0));
        LinesShown = std::min(1, count);
        return;
    }
    // The window's length depends on the hidden items in it, and its start depends on its length,
    // so both are recomputed until the length settles. The limit on passes ends the loop if they
    // keep alternating.
    for (int before = -1, passes = 0; before != LinesShown && passes < count; ++passes) {
        before     = LinesShown;
        LinesShown = std::min(visible, count);
        // The bound grows during the scan, so lines added at the end are checked too. With 3
        // visible lines and item 1 hidden, a window from 0 grows to 4 items: 0, 2 and 3 are seen.
        for (int i = FirstShown; i < FirstShown + LinesShown && i < count; ++i)
            if (Items[i].Flags.Has(MenuItemFlag::Hidden))
                LinesShown = std::min(LinesShown + 1, count);

        // Selection below the window: it becomes the last line. With 4 lines and selection 6, the
        // window starts at 3.
        if (Selection >= FirstShown + LinesShown)
            FirstShown = Selection - LinesShown + 1;
        // Pulls the window up to a selection above it and keeps it from running past the end.
        // LinesShown is at most count, so the start can't become negative.
        FirstShown = std::min({ FirstShown, Selection, count - LinesShown });
        // Two lines can't hold context on both sides. In the example of 4 lines and selection 6 of
        // 10 items, the start moves from 3 to 4 so that item 7 shows; at either end of the list
        // there is no neighbour to reveal.
        if (LinesShown > 2) {
            if (Selection > 0 && Selection == FirstShown)
                --FirstShown;
            else if (Selection == FirstShown + LinesShown - 1 && Selection < count - 1)
                ++FirstShown;
        }
    }
}

// ---- Layout ----------------------------------------------------------------------------------------------

const Fonts_K* Menu_K::GetFont() const
{
    return gData.SystemDatas ? gData.SystemDatas->GetFont(Font) : nullptr;
}

// Each step overrides the one before: a margin within the viewport, then the background's frame,
// then the surface in the world. With no renderer or an index out of range, the old box is kept.
void Menu_K::ComputeBox()
{
    if (!gData.MainRdr || ViewportIndex < 0 || ViewportIndex >= Renderer_K::ViewportCount)
        return;
    const Viewport_K& view = gData.MainRdr->GetViewport(ViewportIndex);
    const auto        x = static_cast<float>(view.X), y = static_cast<float>(view.Y);
    const auto        width = static_cast<float>(view.Width), height = static_cast<float>(view.Height);

    BoxMin                           = { x + 32, y + 16 };
    BoxMax                           = { width - 32, height - 16 };
    const Material_K* const material = GetBackgroundMaterial();
    if (const Bitmap_K* picture = material ? material->Textures[Material_K::Diffuse].Get() : nullptr) {
        // The bitmap is one quarter of the frame, so its full size is half the frame's: 256 x 128
        // in a view of 640 x 480 gives a box from (64, 112) to (576, 368).
        const Vec2f half{ static_cast<float>(picture->GetWidth()), static_cast<float>(picture->GetHeight()) };
        BoxMin = { width / 2 - half.x, height / 2 - half.y };
        BoxMax = { width / 2 + half.x, height / 2 + half.y };
    }
    // The result can be ignored because a failure leaves the box and the depth untouched.
    FitToSurface(view);
}

/// False when there is no such surface, or when it isn't all in front of the camera.
bool Menu_K::FitToSurface(const Viewport_K& view)
{
    constexpr size_t maxCorners = 16;
    constexpr float  nearest    = 0.01f;

    const World_K* const   world   = World.Get();
    const Node_K* const    node    = Object.Get();
    const Surface_K* const surface = node ? dynamic_cast<const Surface_K*>(node->Object) : nullptr;
    if (!world || !surface)
        return false;

    const Vec3f               place = node->GetWorldPosition();
    CameraZone_K::Location    location;
    CameraZone_K::Placement   camera;
    const CameraZone_K* const zone = world->FindCameraZone(place, location);
    // The object's own position serves as both points, which gives the view from its place without
    // needing a player there.
    if (!zone || !zone->ComputeCamera(place, place, location, camera))
        return false;

    std::array<Vec3f, maxCorners> corners;
    const int                     count  = surface->GetOuterCorners(corners);
    const Mat4x4                  toView = Mat4x4::LookAtLH(camera.Position, camera.Target, K_UpAxis);
    const Vec2f                   centre{ static_cast<float>(view.Width) / 2, static_cast<float>(view.Height) / 2 };
    // Distance in pixels at which the vertical field of view fills the height: for 480 pixels and
    // a right angle it is 240, so a corner at x = 1, z = 2 lands 120 pixels right of the centre.
    const float                   focal = centre.y / std::tan(camera.Fov / 2);
    Vec2f                         min{ 16384, 16384 }, max{ -16384, -16384 };
    float                         depth = 65536;
    for (int i = 0; i < count; ++i) {
        const Vec3f corner = toView.TransformPoint(node->GetWorldMatrix().TransformPoint(corners[i]));
        // Dividing by a z near zero or negative would throw the point far off or mirror it.
        // Written as a negation, the test also rejects NaN.
        if (!(corner.z > nearest))
            return false;
        // The sign of y is turned because screen rows count downwards.
        const Vec2f point{ centre.x + focal * corner.x / corner.z, centre.y - focal * corner.y / corner.z };
        min   = { std::min(min.x, point.x), std::min(min.y, point.y) };
        max   = { std::max(max.x, point.x), std::max(max.y, point.y) };
        depth = std::min(depth, corner.z);
    }
    // Without corners, min and max would still hold their inverted starting values.
    if (count == 0)
        return false;
    BoxMin = min;
    BoxMax = max;
    // Slightly nearer than the closest corner, so that the text isn't behind the surface. It stays
    // positive because each z is above nearest.
    Depth  = depth - nearest;
    return true;
}

void Menu_K::Layout()
{
    constexpr float      usualHeight = 16;
    const Fonts_K* const font        = GetFont();
    // The sample has both a tall letter and a descender. The minimum of 1 keeps lines from
    // collapsing onto each other.
    const float          lineHeight  = font ? static_cast<float>(std::max(font->GetTextVerticalExtent("Ag|").Bottom, 1)) : usualHeight;

    const auto isShown   = [this](int i) { return !Items[i].Flags.Has(MenuItemFlag::Hidden); };
    // HasAll is needed, since the ByCentre bits overlap with Left and Right.
    const auto isCentred = [this](int i) { return Items[i].Flags.HasAll(MenuItemFlag::ByCentre); };
    const int  end       = std::min(FirstShown + LinesShown, Items.GetCount());
    Vec2f      next{ BoxMin.x, BoxMin.y + static_cast<float>(StartLine) * lineHeight };
    for (int i = FirstShown; i < end; ++i) {
        MenuItem& item = Items[i];
        if (!isShown(i))
            continue;
        if (isCentred(i)) {
            // Items with the same centre stand below one another around it.
            int before = 0, all = 0;
            // Three items centred at y = 200 with lines of 16 get offsets of -1.5, -0.5 and 0.5
            // lines, thus 176, 192 and 208. The group covers 176 to 224.
            for (int other = FirstShown; other < end; ++other) {
                if (isShown(other) && isCentred(other) && Items[other].CentreX == item.CentreX && Items[other].CentreY == item.CentreY) {
                    before += other < i;
                    ++all;
                }
            }
            const Vec2f size = BoxMax - BoxMin;
            item.Position    = { BoxMin.x + size.x * static_cast<float>(item.CentreX) / 100,
                                 BoxMin.y + size.y * static_cast<float>(item.CentreY) / 100
                                     + (static_cast<float>(before) - static_cast<float>(all) / 2) * lineHeight };
            // Such items don't use up a line of the normal flow.
            continue;
        }
        // Centred must be tested first, as it includes the Left bit. An item with no alignment
        // keeps the x of the one before it.
        if (item.Flags.HasAll(MenuItemFlag::Centred))
            next.x = (BoxMin.x + BoxMax.x) / 2;
        else if (item.Flags.Has(MenuItemFlag::Left))
            next.x = BoxMin.x;
        else if (item.Flags.Has(MenuItemFlag::Right))
            next.x = BoxMax.x;
        // Advances before placing, so the first item stands one line below the start. A LineUp of
        // 1 puts an item on the same line as the previous one.
        next.y += static_cast<float>(1 - item.LineUp) * lineHeight;
        item.Position = next;
    }
}

// ---- Drawing ---------------------------------------------------------------------------------------------

std::string Menu_K::FormatItem(int index) const
{
    if (index < 0 || index >= Items.GetCount())
        return {};
    const MenuItem&                              item = Items[index];
    std::array<int, MenuItem::MaxParameters + 1> values{};  // a text may ask for one more: it is 0
    // Without an agent as source, the values stay 0 and the text is still formatted.
    if (const auto* source = dynamic_cast<const Agent_K*>(DataSource.GetObject()))
        for (int i = 0; i < item.ParameterCount; ++i)
            values[i] = source->GetDataValue(item.Name, item.ParameterNames[i]);

    constexpr std::string_view localised = "TT(";
    std::string_view           text      = item.Text;
    // The number ends at the first character that isn't a digit, so "TT(12)" works like "TT(12".
    // If no number follows, the text is used as written.
    if (int id = 0;
        text.starts_with(localised) && std::from_chars(text.data() + localised.size(), text.data() + text.size(), id).ec == std::errc())
        text = Language_K::GetText(id);
    // The extra value covers one placeholder beyond the parameters; later ones remain as plain
    // text.
    return K_FormatValues(text, std::span(values).first(item.ParameterCount + 1));
}

void Menu_K::DrawBackground(const Viewport_K& view) const
{
    Material_K* const material = GetBackgroundMaterial();
    // Without a material, the shade is left out as well.
    if (!material)
        return;
    Renderer_K& renderer = *gData.MainRdr;
    const Vec2f corner{ static_cast<float>(view.X), static_cast<float>(view.Y) };
    renderer.SetDefaultMaterial();
    // Larger depths lie further back: the shade at 1.3 is behind the picture at 1.2, and both are
    // behind the default text depths of the two menus.
    renderer.DrawRect2D(corner, corner + Vec2f{ static_cast<float>(view.Width), static_cast<float>(view.Height) }, Shade, 1.3f);

    // The picture is a quarter of the frame; the others are its mirror images, which overlap by one pixel.
    constexpr Vec3f white{ 1, 1, 1 };
    constexpr float depth  = 1.2f;
    const Vec2f     centre = (BoxMin + BoxMax) * 0.5f;
    renderer.BindMaterial(material);
    // In all four quarters, texture corner (1, 1) meets the centre of the box and (0, 0) its outer
    // corner.
    renderer.Draw2DPrimitiveB(BoxMin, centre + Vec2f{ 1, 1 }, { 0, 0 }, { 1, 1 }, white, depth);
    renderer.Draw2DPrimitiveB({ centre.x - 1, BoxMin.y }, { BoxMax.x, centre.y + 1 }, { 1, 0 }, { 0, 1 }, white, depth);
    renderer.Draw2DPrimitiveB({ BoxMin.x, centre.y - 1 }, { centre.x + 1, BoxMax.y }, { 0, 1 }, { 1, 0 }, white, depth);
    renderer.Draw2DPrimitiveB(centre - Vec2f{ 1, 1 }, BoxMax, { 1, 1 }, { 0, 0 }, white, depth);
}

void Menu_K::Draw(Viewport_K& viewport)
{
    DrawBackground(viewport);
    const Fonts_K* const font = GetFont();
    // Without a font, the background is still drawn but no item is.
    for (int i = FirstShown; font && i < std::min(FirstShown + LinesShown, Items.GetCount()); ++i) {
        const MenuItem& item = Items[i];
        if (item.Flags.Has(MenuItemFlag::Hidden))
            continue;
        const std::string text   = FormatItem(i);
        const auto        width  = static_cast<float>(font->GetTextWidth(text));
        // Position.x is an anchor at the left edge, middle or right edge of the text, so the width
        // is taken off here, where the formatted text is known.
        const float       shift  = item.Flags.HasAll(MenuItemFlag::Centred) ? width / 2 : item.Flags.Has(MenuItemFlag::Right) ? width : 0;
        // Grey takes precedence over the selection, and an item that isn't accessible is not
        // highlighted even if its index is selected.
        const Colors&     colors = item.Flags.Has(MenuItemFlag::Greyed)                       ? Grey
                                 : i == Selection && item.Flags.Has(MenuItemFlag::Accessible) ? Selected
                                                                                              : Normal;
        font->DrawTextAt(text, static_cast<int>(item.Position.x - shift), static_cast<int>(item.Position.y), Vec4f::FromVec3(colors.Start),
                         Vec4f::FromVec3(colors.End), 1, Depth);
    }
    gData.MainRdr->SetDefaultMaterial();
}
