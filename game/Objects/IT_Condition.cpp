#include "Objects/IT_Condition.h"

#include "Flow/Defines.h"
#include "Games/Game_K.h"
#include "Objects/SceneSearch.h"
#include "Scene/World_K.h"

void IT_Condition::SetupForGame(HandleTo<Game_K> game)
{
    Game = game;
    if (const World_K* const world = game ? game->GetWorld() : nullptr; world && world->GetRoot())
        ScanNodes(*world->GetRoot());
}

void IT_Condition::ScanNodes(const Node_K& root)
{
    for (Node_K* const node : GetNodesBelow(&root)) {
        if (!GetAgentDefine(node, "CONDITION_OBJECT"))
            continue;
        if (std::ranges::any_of(Objects, [&](const ConditionObject& known) { return known.Node.Get() == node; }))
            return;
        const int index = Objects.Add(ConditionObject(node));
        Objects[index].ParseRules();
    }
}

void IT_Condition::Update(float dt)
{
    ApplyAll(ConditionContext());
}

void IT_Condition::ApplyAll(const ConditionContext& context)
{
    for (ConditionObject& object : Objects)
        object.Evaluate(context, Game.Get());
}

void IT_Condition::SetSuspended(HandleTo<Node_K> node, bool suspended)
{
    for (ConditionObject& object : Objects)
        if (object.Node == node)
            object.Suspended = suspended;
}

const ConditionObject* IT_Condition::FindShownByName(Name_K name) const
{
    const auto* const found = std::ranges::find_if(Objects, [&](const ConditionObject& object) {
        return object.Node && object.Node->GetNameId() == name && !object.Node->Flags.Has(NodeFlag::OutOfWorld);
    });
    return found == Objects.end() ? nullptr : found;
}
