#include "Interface/ActionHelper_G.h"

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/Player_G.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

constexpr float Reach = 1.5f;

Vec3f GetPlace(const ActionHint& hint)
{
    Mat4x4 matrix = hint.Owner->GetWorldMatrix();
    if (const Skel_K* const skeleton = hint.Bone >= 0 ? PlayAnim_K::FindSkeleton(*hint.Owner.Get()) : nullptr)
        skeleton->GetBoneWorldMatrix(hint.Bone, &matrix);
    return matrix.TransformPoint(hint.Position.value_or(K_ZeroVector));
}

bool IsSamePlace(const ActionHint& a, const ActionHint& b)
{
    return a.Owner == b.Owner && a.Bone == b.Bone && a.Position.value_or(K_ZeroVector).IsEqual(b.Position.value_or(K_ZeroVector));
}

bool LiesBelow(const Node_K* node, const Node_K& root)
{
    while (node && node != &root)
        node = node->Father;
    return node != nullptr;
}

/// The node of the one who is shown hints now; null when nobody is.
const Node_K* FindReader()
{
    const Player_G* const player = ScriptMgr().GetNbPlayers() == 1 ? ScriptMgr().GetPlayer(0) : nullptr;
    return player && player->ShowsActionHints() && !ScriptMgr().IsGameplayBlocked() ? player->GetNode().Get() : nullptr;
}

std::string GetButtonName(const ActionHint& hint)
{
    const auto given = std::ranges::find_if(hint.Actions, [](int id) { return id >= 0; });
    return GetButtonName(given != hint.Actions.end() ? static_cast<InputAction>(*given) : InputAction::Context);
}

}  // namespace

void ActionHelper_G::AddHint(const ActionHint& hint)
{
    const auto known = std::ranges::find_if(Hints, [&](const ActionHint& other) { return IsSamePlace(hint, other); });
    if (known != Hints.end())
        known->State = hint.State;
    else
        Hints.push_back(hint);
}

ActionHint* ActionHelper_G::FindHint(HandleTo<Node_K> owner)
{
    const auto found = std::ranges::find(Hints, owner, &ActionHint::Owner);
    return found != Hints.end() ? &*found : nullptr;
}

void ActionHelper_G::SetHintUsed(HandleTo<Node_K> node, HandleTo<Node_K> secondNode, bool used)
{
    for (ActionHint& hint : Hints)
        if (hint.Owner == node || (secondNode && hint.Owner == secondNode))
            hint.Used = used;
}

void ActionHelper_G::ScanWorld(Node_K& root, bool remove)
{
    if (remove)
        std::erase_if(Hints, [&](const ActionHint& hint) { return LiesBelow(hint.Owner.Get(), root); });
}

void ActionHelper_G::Update(float dt)
{
    std::erase_if(Hints, [](const ActionHint& hint) { return !hint.Owner; });

    const Node_K* const reader = FindReader();
    for (ActionHint& hint : Hints) {
        const bool isNear = reader && !hint.Used && !hint.Disabled && !hint.Owner->Flags.Has(NodeFlag::OutOfWorld)
                         && Vec3f::Distance(GetPlace(hint), reader->GetWorldPosition()) <= Reach;
        hint.NearTime = isNear ? hint.NearTime + dt : 0;
    }
}

void ActionHelper_G::DrawScene(DrawContext_K& context)
{
    constexpr float height = 38, margin = 20, scale = 1.2f, opacity = 0.85f;

    GlobalInGameDatas_G* const hud = ScriptMgr().Hud.Get();
    if (!hud || hud->IsHudHidden() || !FindReader())
        return;

    const Canvas canvas(*context.Viewport);
    for (const ActionHint& hint : Hints) {
        const auto        point = hint.Owner && hint.NearTime > hint.Delay ? canvas.Project(GetPlace(hint)) : std::nullopt;
        const std::string name  = point ? GetButtonName(hint) : std::string();
        if (name.empty())
            continue;
        const Rect2D box = Rect2D::Around(*point, canvas.GetTextWidth(name, scale) + margin * canvas.GetSquareWidth(), height);
        hud->DrawPanel(canvas, box, opacity);
        canvas.DrawText({ .Text = name, .Box = box, .Color = Colors::Gold, .Scale = scale });
    }
}
