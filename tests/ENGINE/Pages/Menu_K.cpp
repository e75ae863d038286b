/*
 * Checks that menus read their description, move the selection over items that can be chosen, and
 * place and draw their lines. Each description is stored as text and parsed into a fresh menu,
 * after which the tests steer the selection and look at items, quads and console output. Selection
 * is an index into the items, and it equals their count when none can be chosen. Descriptions
 * meant to be read whole carry something after their last word, because that word is skipped.
 */
#include "Kernel/Language_K.h"
#include "Pages/Menu2D_K.h"
#include "Pages/Menu3D_K.h"
#include "TestPage.h"

#include <gtest/gtest.h>

namespace {

class Menus : public testing::Test {
protected:
    Menus()
    {
        World.RegisterClass<Menu2D_K>("Menu2D_K", "Menu_K");
        Menu = MakeMenu();
    }

    Menu2D_K* MakeMenu()
    {
        Menu2D_K* menu = World.New<Menu2D_K>("Menu2D_K").Get();
        World.Roots.push_back(menu->GetHandle());
        return menu;
    }

    // A new menu for each description keeps items and colours of the one before out of the result.
    // Menu then points to the new one; the older menus stay in Roots until the fixture ends.
    Menu2D_K& Parse(std::string_view description)
    {
        Menu = MakeMenu();
        World.Store("MENU", description);
        World.Console.TakeOutput();
        EXPECT_TRUE(Menu->ParseDescription("MENU"));
        return *Menu;
    }

    TestPages World;
    Menu2D_K* Menu;
};

// Ends an ITEM that the caller has begun and makes it one that can be chosen, so the text before
// it must leave its brace open.
constexpr const char* Open = " ACCESS TRUE }\n";

}  // namespace

TEST_F(Menus, ReadTheirDescription)
{
    EXPECT_FALSE(Menu->ParseDescription("NOWHERE"));
    EXPECT_EQ(Parse("ITEM").GetItems().GetCount(), 0) << "the last word isn't looked at";

    EXPECT_EQ(Menu->GetExtraFont(), -1);
    Parse("MENU_TYPE SCROLL_ANIM START_COLOR 255 0 0 FONT { DB:>FONT.TFONT } EXTRA_FONT { DB:>FONT.TFONT } BITMAP \"no picture\"\n"
          "ITEM { NAME { Play ITEM_VALID } KEYWORD { PLAY } ALIGN CENTER ACCESS TRUE }\n"
          "ITEM { NAME { Quit } CENTER 50 80 IT_NEXT { PLAY } LINE_UP 2 }\n");
    // Stops here if the count is wrong, because the references below index the list directly.
    ASSERT_EQ(Menu->GetItems().GetCount(), 2);
    const MenuItem &play = Menu->GetItems()[0], &quit = Menu->GetItems()[1];
    EXPECT_EQ(play.Text, "Play \x01");
    EXPECT_EQ(play.Flags.ToWord(), 24 | 1);
    EXPECT_EQ(play.CentreX, 255);
    EXPECT_EQ(quit.Flags.ToWord(), 56);
    EXPECT_EQ(quit.CentreY, 80);
    EXPECT_EQ(quit.Next, K_NameCrc("PLAY"));
    EXPECT_EQ(Menu->GetExtraFont(), 0);
    Menu->SetExtraFont(3);
    EXPECT_EQ(Menu->GetExtraFont(), 3);
    EXPECT_EQ(Menu->Grey.Start.x, 0.25f) << "half of the colour, drawn half as bright";
    // Opening must not dim the colour again: 1 was halved twice to 0.25 while reading, and stays
    // there.
    Menu->Open(0);
    EXPECT_EQ(Menu->Grey.Start.x, 0.25f);
    EXPECT_EQ(World.Console.TakeOutput(), "");

    for (const char* text :
         { "", "FONT", "FONT {", "ITEM {", "ITEM { NAME {", "MENU_TYPE", "GREY_COLOR 1", "BITMAP \"", "NB_ELEM -5 ITEM { } " })
        Parse(text);
}

TEST_F(Menus, MoveToWhatCanBeChosen)
{
    // Of A, B, C and D, B is hidden and C greyed, so only 0 and 3 can be selected. The links lead
    // from A over C to D, and from D back to A.
    const std::string items = std::string("ITEM { KEYWORD { A } IT_NEXT { C }") + Open + "ITEM { KEYWORD { B } HIDE TRUE" + Open
                            + "ITEM { KEYWORD { C } IT_NEXT { D } GREY TRUE" + Open + "ITEM { KEYWORD { D } IT_PREC { A }" + Open;
    Parse(items + "END ");
    EXPECT_EQ(Menu->GetSelection(), 0);
    EXPECT_TRUE(Menu->SelectNext());
    EXPECT_EQ(Menu->GetSelection(), 3);
    // Without MENU_LOOP the last item is the end: the call answers false and the selection stays.
    EXPECT_FALSE(Menu->SelectNext());
    EXPECT_EQ(Menu->GetSelection(), 3);
    EXPECT_TRUE(Menu->SelectPrecLink());
    EXPECT_EQ(Menu->GetSelection(), 0);
    EXPECT_TRUE(Menu->SelectNextLink()) << "over the greyed one";
    EXPECT_EQ(Menu->GetSelection(), 3);
    EXPECT_FALSE(Menu->SelectNextLink());

    Parse("MENU_LOOP TRUE " + items + "END ");
    // With MENU_LOOP a step back from 0 wraps around to 3, and a step on from 3 to 0.
    EXPECT_TRUE(Menu->SelectPrevious());
    EXPECT_EQ(Menu->GetSelection(), 3);
    EXPECT_TRUE(Menu->SelectNext());
    EXPECT_EQ(Menu->GetSelection(), 0);

    // Nothing to choose at all, and links in a ring.
    Parse("MENU_LOOP TRUE ITEM { KEYWORD { A } IT_NEXT { B } } ITEM { KEYWORD { B } IT_NEXT { A } } END ");
    // Neither item has ACCESS, so the selection is 2, one past the last. The links A to B to A
    // must not be followed forever.
    EXPECT_EQ(Menu->GetSelection(), 2);
    EXPECT_FALSE(Menu->SelectNext() || Menu->SelectPrevious() || Menu->SelectNextLink() || Menu->SelectPrecLink());
    Menu->SetSelection(-7);
    EXPECT_EQ(Menu->GetSelection(), 2);
}

TEST_F(Menus, ShowTheLinesAroundTheSelection)
{
    std::string items = "MENU_TYPE SCROLL_ANIM NB_ELEM 3 FONT { DB:>FONT.TFONT } ";
    for (char name = 'a'; name <= 'h'; ++name)
        items += std::string("ITEM { NAME { ") + name + " } ALIGN LEFT" + Open;
    Parse(items + "END ");
    Menu->Show(6);
    // The quads are cleared before each drawing, and the names have one letter each, so the number
    // of quads is the number of lines shown.
    const auto shown = [this] {
        World.Painter.Quads.clear();
        Menu->Draw(World.Painter.GetViewport(6));
        return World.Painter.Quads.size();
    };
    EXPECT_EQ(shown(), 3u);
    EXPECT_EQ(World.Painter.Quads[0].TopLeft.x, 32);
    EXPECT_EQ(World.Painter.Quads[0].TopColor.y, 0.5f) << "selected";
    EXPECT_EQ(World.Painter.Quads[1].TopColor.y, 0.25f);
    EXPECT_GT(World.Painter.Quads[1].TopLeft.y, World.Painter.Quads[0].TopLeft.y);
    for (int i = 0; i < 4; ++i)
        Menu->SelectNext();
    // Item 4 is selected now, and the three lines are 3, 4 and 5 with the selected one in the
    // middle.
    EXPECT_EQ(shown(), 3u);
    EXPECT_EQ(World.Painter.Quads[1].TopColor.y, 0.5f) << "with a line before and after it";
    for (int i = 0; i < 9; ++i)
        Menu->SelectNext();
    // Nine more steps stop at the last item, 7. The window can't go further, so the lines are 5, 6
    // and 7 and the selected one is the third.
    EXPECT_EQ(shown(), 3u);
    EXPECT_EQ(World.Painter.Quads[2].TopColor.y, 0.5f);
    Menu->Hide();
    EXPECT_EQ(World.Painter.GetViewport(6).GetDrawCount(), 0);
}

TEST_F(Menus, StandAroundCentres)
{
    std::string items = "FONT { DB:>FONT.TFONT } ";
    for (int i = 0; i < 40; ++i)
        items += "ITEM { CENTER 50 " + std::to_string(i % 20 * 5) + " } ";
    Parse(items + "END ");
    Menu->Show(6);
    // Items 10 and 30 share a centre, as both give i % 20 * 5 = 50. Their lines are stacked, 24
    // high together, from 288 to 312.
    const MenuItem &first = Menu->GetItems()[10], &second = Menu->GetItems()[30];
    EXPECT_EQ(first.Position.x, 400);
    EXPECT_EQ((first.Position.y + second.Position.y + 12) / 2, 300) << "two lines of 12 around the middle";
}

TEST_F(Menus, FillInTexts)
{
    Parse("ITEM { NAME { %d%d %s } } ITEM { NAME { TT(7) } } ITEM { NAME { TT( } } END ");
    // There is one value to fill in, so the second %d stays. A complete TT(7) is replaced, here by
    // nothing, while the unfinished TT( is kept as plain text.
    EXPECT_EQ(Menu->FormatItem(0), "0%d %s");
    EXPECT_EQ(Menu->FormatItem(1), "");
    EXPECT_EQ(Menu->FormatItem(2), "TT(");
    EXPECT_EQ(Menu->FormatItem(-1), "");
}

TEST_F(Menus, OfTheOtherKindKnowTwoFonts)
{
    World.RegisterClass<Menu3D_K>("Menu3D_K", "Menu_K");
    const HandleTo<Menu3D_K> menu = World.New<Menu3D_K>("Menu3D_K");
    World.Roots.push_back(menu);
    World.Store("MENU", "FONT { FONT_BIG } FONT { %s%n } END ");
    EXPECT_TRUE(menu->ParseDescription("MENU"));
    // The name holds format signs and has to come out letter by letter, so it must not be used as
    // a format itself.
    EXPECT_EQ(World.Console.TakeOutput(), "Unable to find font %s%n|");
}

TEST_F(Menus, KeepAnItemHiddenOnceItIs)
{
    EXPECT_TRUE(Parse("ITEM { NAME { Play } HIDE TRUE HIDE FALSE }\n").GetItems()[0].Flags.Has(MenuItemFlag::Hidden));
}

TEST_F(Menus, AreDimmedOnceAndShownWhereTheyWereAskedLast)
{
    const float red = Parse("START_COLOR 255 0 0 ITEM { NAME { Play } }\n").Selected.Start.x;
    // Reads the same description into the same menu a second time, where the fixture's Parse would
    // have made a new one.
    ASSERT_TRUE(Menu->ParseDescription("MENU"));
    EXPECT_EQ(Menu->Selected.Start.x, red);

    Menu->Show(0);
    Menu->Show(1);
    EXPECT_EQ(Menu->GetViewport(), 1);
}
