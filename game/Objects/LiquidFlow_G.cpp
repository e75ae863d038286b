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

Name_K GetSaveKey(const Vec3f& place)
{
    return LevelAdvancement_G::GetKey("WASHED", place);
}

}  // namespace

void WashedObject::Update(float dt)
{
    constexpr float hittable = 0.35f;  // as long as it still needs liquid
    constexpr float speed    = 1.5f;   // shares a second

    Node_K* const node = Node.Get();
    if (!node || Sunk >= 1)
        return;
    Sunk = K_MinFloat(Sunk + speed * dt, Received < Amount ? hittable * Received / Amount : 1);
    node->SetWorldPosition(Place - K_UpAxis * (Sunk * 2 * node->Object->Box.HalfExtents.y));
    node->UpdateTransform();
    if (Sunk < 1)
        return;
    node->RemoveFromWorld(true);
    LevelAdvancement_G::NoteDone(GetSaveKey(Place), LevelAdvancement_G::Deed::Step);
}

bool LiquidFlow_G::MarkUsed()
{
    if (!ManipulatorSceneDraw_K::MarkUsed())
        return false;
    for (const LiquidJet& jet : Jets)
        jet.MarkUsed();
    return true;
}

void LiquidFlow_G::Reset()
{
    for (const WashedObject& object : Washed)
        if (Node_K* const node = object.Node.Get())
            node->SetWorldPosition(object.Place);
    Washed = {};
}

void LiquidFlow_G::OnGameStart(Game_K& game)
{
    Game = &game;
}

void LiquidFlow_G::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root)) {
        if (node->GetNameId() != K_NameCrc("LIQUID_FLOW") || FindJet(node))
            continue;
        LiquidJet jet(node);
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
            Jets[index].RemoveSplashes(Game.Get());
            Jets.Remove(index);
        }
    }
}

void LiquidFlow_G::Clear()
{
    for (LiquidJet& jet : Jets)
        jet.RemoveSplashes(Game.Get());
    Jets = {};
    Reset();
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
    if (const auto known = std::ranges::find(Washed, HandleTo<Node_K>(node), &WashedObject::Node); known != Washed.end())
        return known;
    const std::optional<float> amount = GetAmount(*node);
    return amount ? &Washed[Washed.Add({ node, *amount, node->GetWorldPosition() })] : nullptr;
}

void LiquidFlow_G::RestoreWashed(const ThingMarks& done, Node_K* root)
{
    World_K* const world = Game ? Game->GetWorld() : nullptr;
    if (done.Marks.empty() || !world)
        return;
    for (Node_K* const node : GetTree(root ? *root : *world->GetRoot()))
        if (GetAmount(*node) && done.Has(GetSaveKey(node->GetWorldPosition())))
            node->RemoveFromWorld(true);
}

void LiquidFlow_G::Update(float dt)
{
    for (LiquidJet& jet : Jets)
        jet.Update(dt, *this);
    for (WashedObject& object : Washed)
        object.Update(dt);
}

void LiquidFlow_G::DrawScene(DrawContext_K& context)
{
    for (const LiquidJet& jet : Jets)
        jet.Draw(context.ViewMatrix);
}
