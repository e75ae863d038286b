#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"
#include "Pages/PageReader.h"

#include <array>
#include <string>
#include <string_view>

enum class PageItemFlag : uint8_t {
    Hidden         = 0x1,
    Greyed         = 0x2,
    Left           = 0x4,
    Right          = 0x8,
    HCenter        = Left | Right,
    Top            = 0x10,
    Bottom         = 0x20,
    VCenter        = Top | Bottom,
    ExplicitCentre = 0x40,  ///< stands where its centre says
};

/// One text of a page, with up to four values in it.
struct InGameDataItem {
    static constexpr int MaxParameters = 4;

    std::string                       Text = "NO_DATAS";
    Name_K                            Name = K_NameCrc("NO_DATAS");
    Handle_K                          Icon;  ///< a material or a material animation
    std::array<Name_K, MaxParameters> ParameterNames{};
    std::array<int, MaxParameters>    ParameterValues{};  ///< as last asked for
    int                               ParameterCount = 0;
    FlagSet<PageItemFlag>             Flags;
    std::array<int, 2>                OwnerPair{};  ///< for the page's owner
    int                               CentreX = 255;
    int                               CentreY = 0;
    int                               Font    = 0;  ///< in the list of loaded fonts; NoFont: the named one isn't loaded
    Vec3f                             StartColor{ 1, 1, 1 };
    Vec3f                             EndColor{ 0.5f, 0.5f, 0.5f };
    float                             Scale = 1;

    static constexpr int NoFont = 255;
};

/// Base of the pages that lie over a viewport: HUD, player pages, front end. It holds the items that a stored text
/// describes; who derives from it draws them.
class InGameDatas_K : public ManipulatorDraw_K {
public:
    ~InGameDatas_K() override;

    /// Where the page is shown, now or when it is activated.
    void SetViewport(int index);
    /// Adds the items of a description. False when it isn't loaded.
    virtual bool Parse(std::string_view path);

    // ---- Items, by name. A name that no item has changes nothing. --------------------------------------

    int FindItem(Name_K name) const;  ///< -1: none
    /// The item's text with the values that the data source gives now.
    std::string        FormatItem(int index);
    void               SetItemFlags(Name_K name, FlagSet<PageItemFlag> flags);
    void               ClearItemFlags(Name_K name, FlagSet<PageItemFlag> flags);
    void               SetItemScale(Name_K name, float scale);
    void               SetItemStartColor(Name_K name, const Vec3f& rgb);
    void               SetItemEndColor(Name_K name, const Vec3f& rgb);
    std::array<int, 2> GetItemPair(Name_K name) const;

    DynArray_K<InGameDataItem, 8> Items;
    Handle_K                      DataSource;  ///< the agent that knows the values

private:
    InGameDataItem* Find(Name_K name);
};
