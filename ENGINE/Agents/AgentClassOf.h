#pragma once

#include "Agents/ABC_Agent.h"

#include <concepts>
#include <cstddef>

// How an agent class and its behaviours are declared:
//
//     class Lamp_G : public AgentClassOf<Lamp_G, Agent_K> {
//     public:
//         int  RunFlicker(int code, BehaviorEntry& entry);
//         void PutOut();
//
//         static constexpr BehaviorList OwnBehaviors{
//             &K_Behavior<&Lamp_G::RunFlicker>,
//             &K_OnMessage<MsgReset, &Lamp_G::PutOut>,
//         };
//     };

namespace BehaviorDetail {

template <class Result, class Agent, class... Arguments>
Agent& OwnerOf(Result (Agent::*)(Arguments...), ABC_Agent& agent)
{
    return static_cast<Agent&>(agent);
}

template <auto Run>
int Call(ABC_Agent& agent, int code, BehaviorEntry* entry)
{
    return (OwnerOf(Run, agent).*Run)(code, *entry);
}

template <int Message, auto React, int Event>
int WaitFor(ABC_Agent& agent, int code, BehaviorEntry* entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry->AddStartEvent(Event); return 1;
    case BehaviorCode::Test: return agent.GetMessage(Message);
    case BehaviorCode::Action: (OwnerOf(React, agent).*React)(); return 1;
    default: return NotHandled;
    }
}

}  // namespace BehaviorDetail

/// The behaviour that a member `int Run(int code, BehaviorEntry&)` answers for. Children change a virtual one.
template <auto Run>
inline constexpr BehaviorHandler K_Behavior{ &BehaviorDetail::Call<Run> };

/// The behaviour that runs from an event on, and calls `React()` in each update that brings the message.
template <int Message, auto React, int Event = EventDefault>
inline constexpr BehaviorHandler K_OnMessage{ &BehaviorDetail::WaitFor<Message, React, Event> };

/// The behaviours that one class adds, in the order in which they are declared.
template <size_t Count>
struct BehaviorList {
    const BehaviorHandler* Handlers[Count];
};
template <class... Handlers>
BehaviorList(Handlers...) -> BehaviorList<sizeof...(Handlers)>;

/// Makes `Self` a child of `Parent` with an event table of its own.
template <class Self, class Parent>
class AgentClassOf : public Parent {
    static constexpr bool IsRoot = std::same_as<Parent, ABC_Agent>;

    static constexpr ClassBehaviors* GetParentTable()
    {
        if constexpr (IsRoot)
            return nullptr;
        else
            return &Parent::ClassTable;
    }

public:
    using ThisClass = Self;

    static constexpr std::nullptr_t        OwnBehaviors = nullptr;  ///< hides those of the parent
    static constinit inline ClassBehaviors ClassTable{ GetParentTable() };

    ClassBehaviors& GetClassBehaviors() const override { return ClassTable; }

    /// Files the behaviours of the class and of its parents.
    static void RegisterBehaviors()
    {
        if constexpr (!IsRoot)
            Parent::RegisterBehaviors();
        if constexpr (requires { Self::OwnBehaviors.Handlers; }) {
            Self agent;
            for (const BehaviorHandler* handler : Self::OwnBehaviors.Handlers)
                agent.DeclareBehavior(*handler);
        } else {
            static_assert(Self::OwnBehaviors == nullptr, "the list of behaviours must be public");
        }
    }
};
