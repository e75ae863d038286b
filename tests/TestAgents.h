#pragma once

#include "Agents/ABC_ScriptManager.h"
#include "Agents/AgentClasses_K.h"
#include "Agents/Agent_K.h"
#include "TestObjects.h"

/// Objects and agents standing alone, with a script manager that has registered the engine's classes.
class TestAgents {
public:
    TestAgents()
    {
        Objects.RegisterClass("ResourceObject_K", "BaseObject_K", nullptr);  // the root of all classes
        gData.ScriptMgr = &Scripts;
        Scripts.Init();
    }
    ~TestAgents()
    {
        Objects.Roots.clear();
        Objects.CheckHandles();
        Scripts.ReleaseEngineClassTables();
        gData.ScriptMgr = nullptr;
    }

    /// An agent that stays until the test ends. Its class is registered on the way.
    template <class T>
    T& Add(std::string_view className, std::string_view parent = "Agent_K")
    {
        Objects.RegisterClass<T>(className, parent);
        T* const agent = static_cast<T*>(Scripts.NewAgentOfClassName(className).Get());
        Objects.Roots.push_back(agent->GetHandle());
        return *agent;
    }

    TestObjects       Objects;
    ABC_ScriptManager Scripts;
};
