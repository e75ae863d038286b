/*
 * Drives a popup menu with key presses and checks what it switches, prints and draws. A fake input
 * device is hooked into gData, the fixture feeds presses to the menu, and the tests then look at
 * gData.EngineFlags, the painter's texts or the console. The key sequences count entries, so they
 * depend on the order in which the menu lists them.
 */
#include "Pages/PopupMenu_K.h"
#include "Games/GameManager_K.h"
#include "Services/InputPlatForm_K.h"
#include "TestFont.h"

#include <gtest/gtest.h>

namespace {

class KeyInput : public InputPlatForm_K {
public:
    KeyInput() { AddDevice(); }
    void Hold(MenuKey key, bool on) { Devices[0].MenuKeys[static_cast<size_t>(key)] = on; }
};

class PopupMenu : public testing::Test {
protected:
    PopupMenu()
    {
        gData.InputMgr    = &Input;
        gData.EngineFlags = EngineFlag::PopupMenu;
        // Held from the start, since without this key or the mouse button the menu isn't drawn.
        Input.Hold(MenuKey::PageUp, true);
    }
    ~PopupMenu() override
    {
        // gData outlives the fixture and must not keep a pointer to Input.
        gData.InputMgr    = nullptr;
        gData.EngineFlags = {};
    }

    void Press(std::initializer_list<MenuKey> keys)
    {
        for (const MenuKey key : keys) {
            Input.Hold(key, true);
            Menu.HandleInput();
            Menu.HandleInput();  // held, not pressed again
            // The menu has to see the key released, or the same key could not count as a new press
            // next time.
            Input.Hold(key, false);
            Menu.HandleInput();
        }
    }
    std::string Draw()
    {
        Painter.Texts.clear();
        Menu.Draw(16, 32);
        return Painter.Texts;
    }

    TestConsole Console;
    TestPainter Painter;
    KeyInput    Input;
    PopupMenu_K Menu;
};

constexpr MenuKey Up = MenuKey::Up, Down = MenuKey::Down, Back = MenuKey::Left, Select = MenuKey::Return;

}  // namespace

TEST_F(PopupMenu, SwitchesFlags)
{
    Press({ Select, Down, Down, Down, Down, Down, Select });
    EXPECT_TRUE(gData.EngineFlags.Has(EngineFlag::MoviesOff));
    EXPECT_NE(Draw().find("|186,84 X|196,84 Disable Movie|"), std::string::npos) << Painter.Texts;
    Press({ Select });
    EXPECT_FALSE(gData.EngineFlags.Has(EngineFlag::MoviesOff));
    // Five Ups undo the five Downs above, and the sixth wraps round.
    Press({ Up, Up, Up, Up, Up, Up, Select });
    EXPECT_TRUE(gData.EngineFlags.Has(EngineFlag::DisplayMemory)) << "up from the first entry comes to the last";
}

TEST_F(PopupMenu, PassesOverSeparators)
{
    Press({ Back, Down, Select, Select, Down, Select });
    EXPECT_EQ(Painter.LightingType, 1);
    Press({ Back, Back, Up, Up, Select, Down, Select });
    EXPECT_EQ(Console.TakeOutput(), "? Command SwitchCameraUser|");
}

TEST_F(PopupMenu, ShowsOnlyWhileItIsAskedFor)
{
    Menu.HandleInput();
    EXPECT_NE(Draw(), "");
    Input.Hold(MenuKey::PageUp, false);
    Press({ Select });
    EXPECT_EQ(Draw(), "");
    Input.MouseButtons[1] = true;
    Menu.HandleInput();
    EXPECT_NE(Draw(), "");
    gData.EngineFlags.Set(EngineFlag::FullScreen);
    Menu.HandleInput();
    EXPECT_EQ(Draw(), "");
    // This clears the PopupMenu flag as well, so the menu stays hidden although the mouse button
    // is still held.
    gData.EngineFlags = {};
    Menu.HandleInput();
    EXPECT_EQ(Draw(), "");
}

TEST_F(PopupMenu, TakesFurtherEntries)
{
    int runs = 0;
    Menu.BeginSubMenu("Empty");
    Menu.EndSubMenu();
    // One end more than there were beginnings: the entry added next must still land in the top
    // menu, where a single Up from the first entry reaches it.
    Menu.EndSubMenu();
    Menu.AddEntry(41000, "Mine", [&] { ++runs; });
    Press({ Up, Select });
    EXPECT_EQ(runs, 1);
    EXPECT_EQ(Draw().find("Empty"), std::string::npos);
    ASSERT_TRUE(Menu.FindEntry(41000));
    EXPECT_EQ(Menu.FindEntry(1), nullptr);
}
