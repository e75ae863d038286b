/*
 * Checks that the script manager creates and lists agents and knows the symbols read from the text
 * of an enum. The tests on agents use a world of their own; those on symbols write small headers
 * and read them back. There a name's number is its place in the list, and a lookup goes by the
 * hash of the name.
 */
#include "TestAgents.h"

#include "Kernel/File_K.h"
#include "Resources/ResourceObject_K.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

TEST(ScriptManager, CreatesOnlyAgents)
{
    TestAgents                world;
    const HandleTo<ABC_Agent> agent = world.Scripts.NewAgent(K_NameCrc("Agent_K"), "door");
    ASSERT_TRUE(agent);
    EXPECT_EQ(agent->GetNameId(), K_NameCrc("Agent_K"));
    EXPECT_EQ(world.Objects.GetNameId(agent), K_NameCrc("door"));
    EXPECT_EQ(agent->GetActivityState(), ActivityState::Unregistered);

    // Box is a known class but no agent, and Nothing isn't known at all; both have to give a null
    // handle.
    world.Objects.RegisterClass<ResourceObject_K>("Box", "ResourceObject_K");
    EXPECT_TRUE(world.Scripts.NewAgentOfClassName("Box").IsNull());
    EXPECT_TRUE(world.Scripts.NewAgentOfClassName("Nothing").IsNull());
}

TEST(ScriptManager, EveryEngineAgentClassIsAnAgent)
{
    TestAgents world;
    for (const AgentClass& row : K_EngineAgentClasses())
        EXPECT_TRUE(world.Objects.IsKindOf(K_NameCrc(row.Name), K_NameCrc("ABC_Agent"))) << row.Name;
}

TEST(ScriptManager, ListsAgentsByWhatTheyDoAndThoseThatRunInAPauseFirst)
{
    TestAgents                  world;
    DynArray_K<Handle_K>        found;
    const std::vector<Agent_K*> all{ &world.Add<Agent_K>("Door"), &world.Add<Agent_K>("Gate"), &world.Add<Agent_K>("Clock"),
                                     &world.Add<Agent_K>("Cat") };
    all[2]->AgentFlags.Set(AgentFlag::RunsWhilePaused);
    for (Agent_K* const agent : { all[0], all[1], all[2] })
        agent->SetActivityState(ActivityState::Woken);
    all[0]->Sleep();

    world.Scripts.CollectAgents(found);
    // Called a second time on the same list to show that it is filled afresh: appending would give
    // eight entries.
    world.Scripts.CollectAgents(found);
    // Cat was never woken and Door is asleep again, so they lead; of the two that are awake, Clock
    // comes first because it runs in a pause.
    EXPECT_EQ(std::vector(found.begin(), found.end()),
              (std::vector{ all[3]->GetHandle(), all[0]->GetHandle(), all[2]->GetHandle(), all[1]->GetHandle() }));
}

TEST(ScriptManager, KnowsMessagesByNameAndNumber)
{
    namespace fs          = std::filesystem;
    const fs::path before = fs::current_path(), folder = platform::TempFolder() + "/symbols";
    fs::create_directories(folder / "Engine/Includes");
    // The symbols are read from a path relative to the working folder, so the test moves there and
    // goes back before it removes the folder.
    fs::current_path(folder);
    std::ofstream("Engine/Includes/ABC_Message_Engine.h") << "enum {\nMSG_RING,\nMSG_OPEN\n};";

    TestAgents world;
    Name_K     name = 0;
    EXPECT_FALSE(world.Scripts.FindSymbolName(1, name));
    world.Scripts.ReadSymbols();
    EXPECT_EQ(world.Scripts.GetSymbol(K_NameCrc("msg_open")), 1);
    // An unknown name gives 0, which is also the number of MSG_RING, so 0 alone doesn't tell
    // whether a name exists.
    EXPECT_EQ(world.Scripts.GetSymbol(K_NameCrc("MSG_SHUT")), 0);
    EXPECT_TRUE(world.Scripts.FindSymbolName(1, name));
    EXPECT_EQ(name, K_NameCrc("MSG_OPEN"));
    EXPECT_FALSE(world.Scripts.FindSymbolName(2, name));

    fs::current_path(before);
    fs::remove_all(folder);
}

TEST(ScriptManager, ReadsNumbersOfSymbols)
{
    TestObjects objects;
    // Names count only after the opening brace and up to the closing one, each once: in "A, A, B"
    // the number of B is 1. Commas inside comments separate nothing, so the third case gives C 0,
    // F 1 and G 2. A list or comment without an end still yields the names before it.
    const struct {
        const char*              Text;
        std::vector<const char*> Names;
    } cases[] = {
        { "enum X {\nA,\nB , C\n};\nD", { "A", "B", "C" } },
        { "enum { A, A, B }", { "A", "B" } },
        { "{ /* A,\n B */ C, // D E\nF, //\nG\n} ", { "C", "F", "G" } },
        { "{ A, // the end", { "A" } },
        { "{ A, /* no end", { "A" } },
        { "no list", {} },
    };
    K_BuildDir("C:\\TEMP");
    for (const auto& row : cases) {
        File_K file;
        ASSERT_TRUE(file.Open("C:\\TEMP\\Symbols.h", FileWriteNew));
        file.Write(row.Text, std::string_view(row.Text).size());
        file.Close();
        HashTable_K table;
        ABC_ScriptManager::ReadSymbolFile("C:\\TEMP\\Symbols.h", table);
        ASSERT_EQ(table.GetCount(), static_cast<int>(row.Names.size())) << row.Text;
        for (size_t i = 0; i < row.Names.size(); ++i) {
            const HashTable_K::Entry* entry = table.Find(K_NameCrc(row.Names[i]));
            ASSERT_TRUE(entry) << row.Names[i];
            EXPECT_EQ(entry->Value, i) << row.Names[i];
        }
    }
}

}  // namespace
