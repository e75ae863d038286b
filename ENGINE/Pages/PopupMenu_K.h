#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// The developers' menu: pages of entries that switch flags, choose a mode or run a console line.
///
/// It works while the engine flag PopupMenu is set, and shows as long as PageUp is down, or the right mouse button in
/// a window. The arrow keys move, Return chooses, and the left arrow leaves a page.
class PopupMenu_K {
public:
    using Action = std::function<void()>;
    using State  = std::function<bool()>;  ///< whether the entry is ticked; empty: it has no tick

    PopupMenu_K();  ///< with the engine's own pages

    void HandleInput();  ///< once a frame
    void Draw(float x, float y) const;

    // ---- Building. Entries go to the end of the page that was begun last. ----------------------------

    void AddSeparator();
    void AddEntry(int id, std::string_view text, Action action, State state = {});
    void BeginSubMenu(std::string_view text);
    void EndSubMenu();  ///< a page that stayed empty disappears

    struct Item {
        int         Id;  ///< from 40000; or one of these
        std::string Text;
        Action      Run;
        State       IsTicked;
        int         SubPage = -1;
    };
    static constexpr int SubMenu   = -1;
    static constexpr int Separator = -2;

    const Item* FindEntry(int id) const;  ///< null when there is none

private:
    struct Page {
        std::vector<Item> Items;
        int               Parent  = -1;
        int               Current = 0;
        bool              IsOpen  = false;  ///< shown beside its parent
    };
    enum Button { Up, Down, Back, Select, ButtonCount };

    void Press(Button button);
    void Move(int step);
    void DrawPage(float x, float y, const Page& page) const;

    std::vector<Page> Pages{ 1 };  ///< the first is the root
    int               Building  = 0;
    int               Navigated = 0;
    bool              Visible   = false;

    static constexpr int                                  MaxDevices = 8;
    std::array<std::array<bool, ButtonCount>, MaxDevices> WasDown{};
};
