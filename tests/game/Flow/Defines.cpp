/*
 * Checks how the text lines on nodes and objects become values: a line is split into a key and
 * four values, a key is looked up on a node and then on its object, and a table of keys fills a
 * struct. MakeProp builds the node with both texts, and Door with DoorKeys is the struct and table
 * to fill. The last tests cover readers for actions, screen corners and lists parted by stars.
 */
#include "Flow/Defines.h"

#include "Flow/ScriptExternals_G.h"
#include "Kernel/ClassManager_K.h"
#include "Objects/ActionDefines.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"
#include "game/Flow/Backstage.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

UserDefine_K* MakeText(const char* lines)
{
    UserDefine_K* const text = gData.ClassMgr->New<UserDefine_K>("UserDefine_K").Get();
    text->SetText(lines);
    return text;
}

Node_K* MakeProp(const char* nodeLines, const char* objectLines)
{
    Lod_K* const lod = gData.ClassMgr->New<Lod_K>("Lod_K").Get();
    lod->UserDefine  = MakeText(objectLines);

    Node_K* const node = gData.ClassMgr->New<Node_K>("Node_K").Get();
    node->UserDefine   = MakeText(nodeLines);
    node->Object       = lod;
    return node;
}

// The defaults of Count and Speed aren't zero, so a key that was left alone can be told from one
// that was read as 0.
struct Door {
    void AddKey(const DefineLine& line) { Keys.push_back(line.Text()); }

    bool                     IsLocked = false;
    int                      Count    = 1;
    float                    Near = 0, Far = 0, Speed = 2;
    Name_K                   Sound = 0;
    std::vector<std::string> Keys;
};

// An entry may name a field, whose type decides how the value is read, a method that takes the
// line, or a function for keys that set several fields.
constexpr DefineKey<Door> DoorKeys[] = {
    { "LOCKED", &Door::IsLocked },
    { "NB", &Door::Count },
    { "SPEED", &Door::Speed },
    { "SOUND", &Door::Sound },
    { "KEY", &Door::AddKey },
    { "RANGE", [](Door& door, const DefineLine& line) { door.Near = line.Float(0), door.Far = line.Float(1); } },
};

}  // namespace

TEST(Defines, LinesSplitAtBlanksAndTabs)
{
    // The line ends at the line break, and blanks in a row count as one. Values are filled up to
    // four with empty ones, and a fifth is dropped.
    const DefineLine line = SplitDefineLine("  KEY\tone  two\nNEXT line");
    EXPECT_TRUE(line.Is("key"));
    EXPECT_THAT(line.Values, ElementsAre("one", "two", "", ""));
    EXPECT_THAT(SplitDefineLine("K 1 2 3 4 5 6").Values, ElementsAre("1", "2", "3", "4"));
}

TEST(Defines, NumbersAreAlwaysUsable)
{
    // Neither nan nor a number too large for a float gets through: both give 0. An int stops at
    // its limit instead, and letters behind a number are ignored.
    const DefineLine line = SplitDefineLine("K nan 1e99 99999999999999999999 2.5x");
    EXPECT_EQ(line.Float(0), 0);
    EXPECT_EQ(line.Float(1), 0);
    EXPECT_EQ(line.Int(2), std::numeric_limits<int>::max());
    EXPECT_EQ(line.Float(3), 2.5f);
}

TEST(Defines, TheNodeIsAskedBeforeItsObject)
{
    Backstage     stage;
    const Node_K* node = MakeProp("NB 1;NBX 7;nb 2", "NB 3;RANGE 4 5");

    EXPECT_EQ(GetAgentDefine(node, "Nb")->Int(), 1);
    EXPECT_EQ(GetAgentDefine(node, "NB", 1)->Int(), 2);
    // The index counts the node's own lines, 1 and 2. As the node knows the key, its object's NB 3
    // isn't used as a third.
    EXPECT_FALSE(GetAgentDefine(node, "NB", 2));
    EXPECT_THAT(GetAgentDefine(node, "RANGE")->Values, ElementsAre("4", "", "", ""));
    EXPECT_FALSE(GetAgentDefine(nullptr, "NB"));
}

TEST(Defines, ATableSetsWhatItsKeysName)
{
    Backstage     stage;
    const Node_K* node = MakeProp("locked;NB 2;OTHER 1;KEY red;KEY blue;RANGE 0.5 3;SOUND Creak;NB 3", "SPEED 9");

    Door everyLine;
    // Reads all lines of the node in order, so NB ends at 3 and both keys are kept. The object
    // isn't asked, and Speed keeps its default.
    ReadDefines(GetNodeDefines(node), DoorKeys, everyLine);
    EXPECT_TRUE(everyLine.IsLocked);
    EXPECT_EQ(everyLine.Count, 3);
    EXPECT_EQ(everyLine.Speed, 2);
    EXPECT_EQ(everyLine.Far, 3);
    EXPECT_EQ(everyLine.Sound, K_NameCrc("CREAK"));
    EXPECT_THAT(everyLine.Keys, ElementsAre("red", "blue"));

    Door firstLines;
    // Takes the first line for a key, from the node or else from the object: NB stays 2, SPEED 9
    // comes from the object, and one KEY is kept.
    ReadAgentDefines(node, DoorKeys, firstLines);
    EXPECT_EQ(firstLines.Count, 2);
    EXPECT_EQ(firstLines.Speed, 9);
    EXPECT_THAT(firstLines.Keys, ElementsAre("red"));
}

TEST(Defines, OfThingsThatCanBeStruckAddUp)
{
    Backstage     stage;
    ActionDefines defines;
    ParseActionDefines(*MakeText("PUNCH;COEFRAYON 2;NEEDSAVE;NOTHING 5"), defines);
    // A second text adds to the same defines: Spin joins Punch, the radius stays 2, and
    // DONTNEEDSAVE takes back the earlier NEEDSAVE.
    ParseActionDefines(*MakeText("spin;TT 12 3.5;DONTNEEDSAVE"), defines);
    EXPECT_TRUE(defines.Actions == (FlagSet<ActionKind>{ ActionKind::Punch, ActionKind::Spin }));
    EXPECT_EQ((std::array{ defines.RadiusFactor, defines.TextTime }), (std::array{ 2.0f, 3.5f }));
    EXPECT_EQ(defines.TextId, 12);
    EXPECT_FALSE(defines.NeedsSave);
}

TEST(LodHudCorners, AreThreeNamedSpheres)
{
    Backstage stage;
    Lod_K&    lod = *gData.ClassMgr->New<Lod_K>("Lod_K").Get();
    for (float x = 1; const char* const name : { "HUD_BL", "HUD_TR", "HUD_TL" }) {
        // Asked before each sphere is added, so none, one and two spheres must all give no
        // corners.
        EXPECT_FALSE(GetLodHudCorners(lod));
        ColSphere_K sphere;
        sphere.Id     = K_NameCrc(name);
        sphere.Sphere = { x++, 0, 0, 1 };
        lod.Spheres.Add(sphere);
    }
    const std::optional<HudCorners> corners = GetLodHudCorners(lod);
    ASSERT_TRUE(corners);
    EXPECT_EQ((std::array{ corners->BottomLeft.x, corners->TopRight.x, corners->TopLeft.x }), (std::array{ 1.0f, 2.0f, 3.0f }));
}

TEST(StarList, HasEightPartsAtMost)
{
    EXPECT_THAT(SplitStarList(""), ElementsAre(""));
    EXPECT_THAT(SplitStarList("a**b"), ElementsAre("a", "", "b"));
    // The eighth part keeps the rest of the text, stars included.
    EXPECT_THAT(SplitStarList("1*2*3*4*5*6*7*8*9"), ElementsAre("1", "2", "3", "4", "5", "6", "7", "8*9"));
}
