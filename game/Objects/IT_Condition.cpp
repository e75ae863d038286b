/*
 * Keeps the list of nodes that carry a CONDITION_OBJECT define and has their rules evaluated. The
 * list follows the trees that are added and removed; Update passes a default context, other
 * callers of ApplyAll their own.
 */
#include "Objects/IT_Condition.h"

#include "Flow/Defines.h"
#include "Games/Game_K.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Objects/SceneSearch.h"
#include "Progress/MissionRecord.h"
#include "Scene/World_K.h"

void IT_Condition::OnGameStart(Game_K& game)
{
    Game = &game;
}

void IT_Condition::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root)) {
        // A node already listed keeps its entry, with its Suspended state. Rules are parsed in the
        // stored element, which Add's index leads to.
        if (GetAgentDefine(node, "CONDITION_OBJECT") && std::ranges::count(Objects, HandleTo<Node_K>(node), &ConditionObject::Node) == 0)
            Objects[Objects.Add(ConditionObject(node))].ParseRules();
    }
}

void IT_Condition::OnNodesRemoved(Node_K& root)
{
    // Backwards, so that a removal can't make the loop skip an entry. Those whose node has died go
    // too.
    for (int i = Objects.GetCount() - 1; i >= 0; --i) {
        if (!Objects[i].Node || IsInTree(Objects[i].Node.Get(), root))
            Objects.Remove(i);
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

void IT_Condition::ApplyWonMissions(const Node_K& root)
{
    for (const MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll()) {
        const MissionRecord* const record = volume->GetRecord();
        if (!record || !record->IsWon())
            continue;
        // Objects of the tree are evaluated once for each won mission, with that mission's record
        // as context.
        for (ConditionObject& object : Objects)
            if (IsInTree(object.Node.Get(), root))
                object.Evaluate(ConditionContext(ConditionKind::MissionEnds, record), Game.Get());
    }
}

void IT_Condition::SetSuspended(HandleTo<Node_K> node, bool suspended)
{
    for (ConditionObject& object : Objects)
        if (object.Node == node)
            object.Suspended = suspended;
}

std::vector<const Node_K*> IT_Condition::ListShownByName(Name_K name) const
{
    std::vector<const Node_K*> shown;
    for (const ConditionObject& object : Objects)
        if (object.Node && object.Node->GetNameId() == name && !object.Node->Flags.Has(NodeFlag::OutOfWorld))
            shown.push_back(object.Node.Get());
    return shown;
}
