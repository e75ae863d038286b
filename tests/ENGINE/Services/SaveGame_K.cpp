/*
 * Checks that results of saving and loading reach an agent as messages. The calls that notify send
 * the result to the listener, Menu::Hear stores it, and the script updates between the calls give
 * each message its turn.
 */
#include "Services/SaveGame_K.h"

#include "TestAgents.h"

#include <gtest/gtest.h>

namespace {

enum : int { MsgAnswer = 300 };

// Only saving fails; loading is left to the base class, which answers Done here.
struct FullDisk : SaveGame_K {
    SaveResult Save(std::string_view, std::span<const std::byte>) override { return SaveResult::NotEnoughSpace; }
};

class Menu : public AgentClassOf<Menu, Agent_K> {
public:
    void Hear() { Heard.push_back(static_cast<SaveResult>(CurrentValue)); }

    static constexpr BehaviorList OwnBehaviors{ &K_OnMessage<MsgAnswer, &Menu::Hear> };

    std::vector<SaveResult> Heard;
};

constexpr AgentClass MenuClass[] = { K_AgentClass<Menu>("Menu", "Agent_K") };

}  // namespace

TEST(SaveGame_K, TellsItsListenerHowItWent)
{
    TestAgents world;
    K_RegisterAgentClasses(MenuClass);
    Menu&    menu = world.Add<Menu>("Menu");
    FullDisk disk;
    disk.SetListener(&menu, MsgAnswer);
    EXPECT_EQ(disk.SaveAndNotify("GAME", {}), SaveResult::NotEnoughSpace);
    world.Scripts.Update(0);
    EXPECT_EQ(disk.LoadAndNotify("GAME", {}), SaveResult::Done);
    world.Scripts.Update(0);
    // Without a listener the folder's result goes nowhere, so Heard stays at two entries.
    disk.SetListener(nullptr, 0);
    disk.CreateFolderAndNotify();
    world.Scripts.Update(0);

    EXPECT_EQ(menu.Heard, (std::vector{ SaveResult::NotEnoughSpace, SaveResult::Done }));
    K_ReleaseAgentClasses(MenuClass);
}
