/*
 * Checks how a page reads its items from a text description, changes them by name, fills numbers
 * into their texts and shows itself in a viewport. The fixture stores a description under a name,
 * lets the page parse it and hands back the first item. Complaints are read from the console,
 * which is emptied before each parse so that what is found there belongs to that description.
 */
#include "Pages/InGameDatas_K.h"
#include "TestPage.h"

#include <gtest/gtest.h>

#include <array>

namespace {

class Pages : public testing::Test {
protected:
    Pages()
    {
        World.RegisterClass<InGameDatas_K>("InGameDatas_K", "ManipulatorDraw_K");
        Page = World.New<InGameDatas_K>("InGameDatas_K").Get();
        World.Roots.push_back(Page->GetHandle());
    }

    // Items are cleared first, so the result is the first item of this description, or a default
    // one if it has none. It is a copy: later changes to the page don't show in it. Broken text
    // must still parse as true; an unknown name is what gives false.
    InGameDataItem Parse(std::string_view description)
    {
        World.Store("HUD", description);
        World.Console.TakeOutput();
        Page->Items.Clear();
        EXPECT_TRUE(Page->Parse("HUD"));
        return Page->Items.IsEmpty() ? InGameDataItem() : Page->Items[0];
    }

    TestPages      World;
    InGameDatas_K* Page;
};

}  // namespace

TEST(FormatValues, TakesOnlyWhatItHas)
{
    // The values are used up in order, one for each number format that is accepted. With three
    // values a fourth %d has nothing left and stays in the text.
    constexpr std::array values{ 7, -42, 255 };
    const struct {
        const char* Text;
        const char* Result;
    } cases[] = {
        { "%d of %d", "7 of -42" },
        { "%03d|%-4d|%X", "007|-42 |FF" },
        { "%+d%5d", "+7  -42" },
        { "100%% %d", "100% 7" },
        { "%s%n%f%d", "%s%n%f7" },
        { "%d%d%d%d", "7-42255%d" },
        { "%999999999999d", "%999999999999d" },
        { "%", "%" },
        { "%0", "%0" },
        { "%05d %05d", "00007 -0042" },
        { "%100d", "%100d" },
    };
    // Formats that aren't for whole numbers stay as written and use up no value, so in "%s%n%f%d"
    // the %d still gets 7. Widths that are too large stay as well. The sign counts towards the
    // width: -42 in %05d becomes -0042.
    for (const auto& c : cases)
        EXPECT_EQ(K_FormatValues(c.Text, values), c.Result) << c.Text;
}

TEST_F(Pages, ReadTheirItems)
{
    EXPECT_FALSE(Page->Parse("NOWHERE"));

    const InGameDataItem plain = Parse("nothing ITEM { }");
    EXPECT_EQ(plain.Text, "NO_DATAS");
    EXPECT_EQ(plain.Name, K_NameCrc("NO_DATAS"));
    EXPECT_EQ(plain.CentreX, 255);

    const InGameDataItem item =
        Parse("ITEM { NAME { Press ITEM_CROSS to jump } KEYWORD {HELLO} ALIGN HCENTER ALIGN VCENTER HIDE no GREY TRUE\n"
              "FONT { DB:>FONT.TFONT } START_COLOR 255 0 51 unknown SCALE 1.5 CENTER 50 300 PARAM { a b } }\nITEM { }");
    EXPECT_EQ(Page->Items.GetCount(), 2);
    EXPECT_EQ(item.Text, "Press \x01 to jump");
    // Written HELLO in the text and hello here: the name's checksum ignores case.
    EXPECT_EQ(item.Name, K_NameCrc("hello"));
    EXPECT_EQ(item.Flags.ToWord(), 60 | 2 | 64);
    EXPECT_EQ(item.Font, 0);
    // Colours are given from 0 to 255 and kept from 0 to 1, so 51 becomes 51 / 255 = 0.2.
    EXPECT_FLOAT_EQ(item.StartColor.z, 0.2f);
    EXPECT_EQ(item.Scale, 1.5f);
    // The 300 of the description is kept as 300 - 256 = 44.
    EXPECT_EQ(item.CentreY, 44);
    EXPECT_EQ(item.ParameterCount, 2);
    EXPECT_EQ(World.Console.TakeOutput(), "");

    // 255 stands for no font; the first font found above has index 0.
    EXPECT_EQ(Parse("ITEM { FONT { BIG } }").Font, 255);
    EXPECT_EQ(World.Console.TakeOutput(), "Making font BIG|");
}

TEST_F(Pages, SurviveBadDescriptions)
{
    EXPECT_EQ(Parse("ITEM { PARAM { a b c d e f } }").ParameterCount, 4);
    EXPECT_EQ(World.Console.TakeOutput(), "Too many parameters for NO_DATAS|");
    const std::string longText(126, 'x');
    // In UTF-8 each é takes two bytes. The text has to be cut before the first one, as a cut
    // between its bytes would leave half a character.
    EXPECT_EQ(Parse("ITEM { NAME { " + longText + "éé } }").Text, longText);
    EXPECT_EQ(World.Console.TakeOutput(), "Text too long: " + longText.substr(0, 60) + "...|");
    // Each text breaks off or closes in the wrong place. Reading must come to an end without
    // running past the text.
    for (const char* text : { "", "ITEM", "ITEM {", "ITEM { NAME", "ITEM { NAME {", "ITEM { KEYWORD", "ITEM { KEYWORD { a", "ITEM { CENTER",
                              "ITEM { SCALE", "ITEM { FONT", "ITEM { START_COLOR 1", "}", "{ { {", "ITEM { ALIGN" })
        Parse(text);
}

TEST_F(Pages, ChangeTheirItemsByName)
{
    Parse("ITEM { KEYWORD { A } NAME { %d apples, %s } PARAM { apples } }");
    Page->SetItemFlags(K_NameCrc("A"), PageItemFlag::Hidden);
    EXPECT_TRUE(Page->Items[0].Flags.Has(PageItemFlag::Hidden));
    Page->ClearItemFlags(K_NameCrc("A"), PageItemFlag::Hidden);
    EXPECT_TRUE(Page->Items[0].Flags.IsEmpty());
    // A name that no item has changes nothing, and asking for its pair gives zeros.
    Page->SetItemScale(K_NameCrc("nobody"), 3);
    Page->SetItemScale(K_NameCrc("A"), 2);
    EXPECT_EQ(Page->Items[0].Scale, 2);
    Page->SetItemStartColor(K_NameCrc("A"), { 1, 0, 0 });
    Page->SetItemEndColor(K_NameCrc("A"), { 0, 0, 1 });
    EXPECT_EQ(Page->Items[0].StartColor.x, 1);
    EXPECT_EQ(Page->Items[0].EndColor.z, 1);
    Page->Items[0].OwnerPair = { 3, 4 };
    EXPECT_EQ(Page->GetItemPair(K_NameCrc("A")), (std::array{ 3, 4 }));
    EXPECT_EQ(Page->GetItemPair(K_NameCrc("nobody")), (std::array{ 0, 0 }));
    // The parameter hasn't been given a value and shows as 0, and %s stays as it is. An index past
    // the last item gives an empty text.
    EXPECT_EQ(Page->FormatItem(0), "0 apples, %s");
    EXPECT_EQ(Page->FormatItem(5), "");
}

TEST_F(Pages, ShowAndHide)
{
    Page->ActivateDraw(2);
    EXPECT_EQ(World.Painter.GetViewport(2).GetDrawCount(), 1);
    // Changing the viewport while the page is shown moves its drawing along, leaving nothing
    // behind in the old one.
    Page->SetViewport(6);
    EXPECT_EQ(World.Painter.GetViewport(2).GetDrawCount(), 0);
    EXPECT_EQ(World.Painter.GetViewport(6).GetDrawCount(), 1);
    Page->DeactivateDraw();
    Page->DeactivateDraw();
    EXPECT_EQ(World.Painter.GetViewport(6).GetDrawCount(), 0);
    // Called without a viewport it returns to the last one, 6, although the page was hidden twice
    // in between.
    Page->ActivateDraw();
    EXPECT_EQ(World.Painter.GetViewport(6).GetDrawCount(), 1);
}
