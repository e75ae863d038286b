#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"
#include "Pages/PageReader.h"

#include <array>
#include <string>
#include <string_view>

class Fonts_K;
class Material_K;
class Node_K;
class World_K;

enum class MenuItemFlag : uint8_t {
    Accessible = 0x1,
    Hidden     = 0x2,
    Greyed     = 0x4,
    Left       = 0x8,
    Right      = 0x10,
    Centred    = Left | Right,
    ByCentre   = 0x38,  ///< all of its bits: the item stands around its centre
};

struct MenuItem {
    static constexpr int MaxParameters = 4;

    std::string                       Text = "ITEM_NAME";  ///< or "TT(12" for the localised text 12
    Name_K                            Name = K_NameCrc("ITEM_KEYWORD");
    Name_K                            Next = K_NameCrc("ITEM_NEXT");  ///< items that the link moves reach
    Name_K                            Prec = K_NameCrc("ITEM_PREC");
    FlagSet<MenuItemFlag>             Flags;
    std::array<Name_K, MaxParameters> ParameterNames{};
    int                               ParameterCount = 0;
    int                               CentreX        = 255;  ///< percent of the menu's box
    int                               CentreY        = 0;
    int                               LineUp         = 0;  ///< lines above the next free one
    Vec2f                             Position;            ///< set by the layout

    bool IsSelectable() const { return Flags.Has(MenuItemFlag::Accessible) && !Flags.Has({ MenuItemFlag::Hidden, MenuItemFlag::Greyed }); }
};

/// A list of texts to choose from, described by a stored text. It keeps the chosen item in a window of visible lines
/// and draws it over the whole viewport, around a background, or over a surface of a world, as the camera of the place
/// sees it.
class Menu_K : public ManipulatorDraw_K {
public:
    Menu_K() { ViewportIndex = ScreenLayer; }
    ~Menu_K() override;
    void Init() override;
    void Draw(Viewport_K& viewport) override;

    /// Reads the description and opens the menu. False when it isn't loaded.
    bool ParseDescription(std::string_view path);
    void Show(int viewport);
    void Hide() { DeactivateDraw(); }
    /// Begins at that item, or the first one after it that can be chosen.
    void Open(int selection);

    // ---- Choosing. False: there is nowhere to go. ----------------------------------------------------

    void SetSelection(int index);
    bool SelectNext() { return Step(1); }
    bool SelectPrevious() { return Step(-1); }
    bool SelectNextLink() { return FollowLink(&MenuItem::Next); }
    bool SelectPrecLink() { return FollowLink(&MenuItem::Prec); }
    int  GetSelection() const { return Selection; }  ///< the number of items when none can be chosen

    void                        AddItem(const MenuItem& item) { Items.Add(item); }
    int                         FindItem(Name_K name) const;  ///< -1: none
    const DynArray_K<MenuItem>& GetItems() const { return Items; }
    std::string                 FormatItem(int index) const;
    void                        SetExtraFont(int index) { ExtraFont = index; }
    int                         GetExtraFont() const { return ExtraFont; }  ///< -1: none

    Handle_K DataSource;  ///< the agent that knows the values in the texts

    struct Colors {
        Vec3f Start, End;  ///< at the upper and the lower edge of the letters
    };
    Colors Normal{ { 1, 0.5f, 0.5f }, { 0.5f, 0.25f, 0.25f } };
    Colors Selected{ { 1, 1, 1 }, { 1, 0.5f, 0.5f } };
    Colors Grey{ { 0.5f, 0.25f, 0.25f }, { 0.25f, 0.125f, 0.125f } };
    Vec4f  Shade{ 1, 0, 0, 0.5f };  ///< over the viewport, behind a background

protected:
    // What the two kinds of menus read differently.
    virtual int         FindFont(const std::string& name) const = 0;  ///< -1, and a printed line, when there is none
    virtual Handle_K    FindBackground(Name_K name) const       = 0;
    virtual Material_K* GetBackgroundMaterial() const           = 0;

    Handle_K Background;
    float    Depth = 1;

private:
    void ScaleColors(float factor);
    friend struct MenuKeywords;

    bool           Step(int way);
    bool           FollowLink(Name_K MenuItem::*link);
    void           UpdateScroll();
    void           ScrollToSelection();
    void           ComputeBox();
    bool           FitToSurface(const Viewport_K& viewport);
    void           Layout();
    const Fonts_K* GetFont() const;
    void           DrawBackground(const Viewport_K& viewport) const;

    enum class Scroll { None, Fixed, Animated };

    Name_K            WorldName  = 0;  ///< as described
    Name_K            ObjectName = 0;
    HandleTo<World_K> World;
    HandleTo<Node_K>  Object;  ///< in the world: the menu lies over its surface

    DynArray_K<MenuItem> Items;
    int                  VisibleLines  = 0;  ///< 0: all
    int                  LinesShown    = 0;  ///< with the hidden items between them
    int                  FirstShown    = 0;
    int                  Selection     = 0;
    int                  StartLine     = 0;  ///< free lines above the first item
    int                  Font          = 0;
    int                  ExtraFont     = -1;
    Scroll               ScrollType    = Scroll::None;
    bool                 Wraps         = false;
    bool                 HasGreyColors = false;  ///< the description gave some
    bool                 IsDimmed      = false;  ///< the colours are half of those described
    Vec2f                BoxMin, BoxMax;
};
