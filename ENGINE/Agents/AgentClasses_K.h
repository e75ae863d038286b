#pragma once

#include "Agents/ABC_Agent.h"
#include "Kernel/ClassManager_K.h"

#include <concepts>
#include <span>

/// A class whose agents can be created by name. It has no factory while the class isn't built.
struct AgentClass {
    const char*             Name;
    const char*             Parent;
    ClassManager_K::Factory Make = nullptr;
    void (*RegisterBehaviors)()  = nullptr;  ///< files the behaviours of the class and its parents
    ClassBehaviors* Behaviors    = nullptr;
};

/// The row of a class that is built.
template <class T>
constexpr AgentClass K_AgentClass(const char* name, const char* parent)
{
    // With a parent's table, events would call the behaviours of T on agents that are no T.
    static_assert(std::same_as<typename T::ThisClass, T>, "an agent class derives through AgentClassOf");
    return { name, parent, []() -> BaseObject_K* { return new T; }, &T::RegisterBehaviors, &T::ClassTable };
}

/// The engine's agent classes, in the order of their class indices.
std::span<const AgentClass> K_EngineAgentClasses();

void K_RegisterAgentClasses(std::span<const AgentClass> classes);
/// Empties the event tables of these classes and of those that they derive from.
void K_ReleaseAgentClasses(std::span<const AgentClass> classes);
