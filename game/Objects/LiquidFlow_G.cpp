/*
 * Manages the liquid jets of a level and the dirt they remove. Nodes that come and go create and
 * drop jets, Update and DrawScene pass the frame on to them, and a jet that hits something asks
 * FindWashed for its record. That record sums up the liquid until the thing is removed and noted
 * as done, from which RestoreWashed can remove it again later.
 */
#include "Objects/LiquidFlow_G.h"

#include "Flow/Defines.h"
#include "Games/Game_K.h"
#include "Objects/SceneSearch.h"
#include "Progress/LevelAdvancement_G.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/World_K.h"

namespace {

/// None for what can't be washed.
std::optional<float> GetAmount(const Node_K& node)
{
    const bool isThing = node.Object && node.Object->Type == GeometryType::Lod;
    const auto amount  = isThing ? GetAgentDefine(&node, "WASHED") : std::nullopt;
    return amount ? std::optional(amount->Float()) : std::nullopt;
}

// The key comes from the position, so a washable thing has to be at the same place when its mark
// is looked up.
Name_K GetSaveKey(const Node_K& washed)
{
    return LevelAdvancement_G::GetKey("WASHED", washed.GetWorldPosition());
}

}  // namespace

void WashedObject::Wash(float liquid)
{
    constexpr float leastAlpha = 0.1f;

    Received += liquid;
    // An amount of 0 is met by the first hit, so the division below has a divisor above 0.
    if (Received >= Amount) {
        Node->RemoveFromWorld(true);
        LevelAdvancement_G::NoteDone(GetSaveKey(*Node.Get()), LevelAdvancement_G::Deed::Step);
    } else if (Node->ObjectDatas) {
        // With an amount of 50, 25 received gives an alpha of 0.5, and 48 gives 0.1 instead of
        // 0.04: it stays faintly visible until it goes.
        Node->ObjectDatas->SetAlpha(std::max(leastAlpha, 1 - Received / Amount));
    }
}

bool LiquidFlow_G::MarkUsed()
{
    if (!ManipulatorSceneDraw_K::MarkUsed())
        return false;
    for (const LiquidJet& jet : Jets)
        jet.MarkUsed();
    return true;
}

void LiquidFlow_G::OnGameStart(Game_K& game)
{
    Game = &game;
}

void LiquidFlow_G::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root)) {
        // A node that already has a jet is skipped, so adding a tree twice doesn't double them.
        if (node->GetNameId() != K_NameCrc("LIQUID_FLOW") || FindJet(node))
            continue;
        LiquidJet jet(node);
        // Comes before CreateSplashes, which needs the splash count from the defines.
        jet.ReadParameters();
        if (Game)
            jet.CreateSplashes(*Game.Get());
        Jets.Add(std::move(jet));
    }
}

void LiquidFlow_G::OnNodesRemoved(Node_K& root)
{
    for (const Node_K* const node : GetTree(root)) {
        if (const LiquidJet* const jet = FindJet(node)) {
            const auto index = static_cast<int>(jet - Jets.Data());
            // The effects are agents of the game and have to be removed there before the jet that
            // knows them is gone.
            Jets[index].RemoveSplashes(Game.Get());
            Jets.Remove(index);
        }
    }
}

void LiquidFlow_G::Clear()
{
    for (LiquidJet& jet : Jets)
        jet.RemoveSplashes(Game.Get());
    Jets   = {};
    Washed = {};
}

const LiquidJet* LiquidFlow_G::FindJet(HandleTo<Node_K> node) const
{
    const auto jet = std::ranges::find(Jets, node, &LiquidJet::GetNode);
    return jet == Jets.end() ? nullptr : jet;
}

WashedObject* LiquidFlow_G::FindWashed(Node_K* node)
{
    if (!node)
        return nullptr;
    // Known things come first, so that liquid from earlier hits still counts.
    if (const auto known = std::ranges::find(Washed, HandleTo<Node_K>(node), &WashedObject::Node); known != Washed.end())
        return known;
    const std::optional<float> amount = GetAmount(*node);
    return amount ? &Washed[Washed.Add({ node, *amount })] : nullptr;
}

void LiquidFlow_G::RestoreWashed(const ThingMarks& done, Node_K* root)
{
    World_K* const world = Game ? Game->GetWorld() : nullptr;
    if (done.Marks.empty() || !world)
        return;
    // Tests the define before the key, the same two that washing uses.
    for (Node_K* const node : GetTree(root ? *root : *world->GetRoot()))
        if (GetAmount(*node) && done.Has(GetSaveKey(*node)))
            node->RemoveFromWorld(true);
}

void LiquidFlow_G::Update(float dt)
{
    for (LiquidJet& jet : Jets)
        jet.Update(dt, *this);
}

void LiquidFlow_G::DrawScene(DrawContext_K& context)
{
    for (const LiquidJet& jet : Jets)
        jet.Draw(context.ViewMatrix);
}
