#include "Interface/ActionHelper_G.h"

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/Player_G.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/SceneSearch.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/InputActions.h"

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

/// The one who is shown hints now; null when nobody is.
CreaturesMove_G* FindReader()
{
    const Player_G* const player = ScriptMgr().GetNbPlayers() == 1 ? ScriptMgr().GetPlayer(0) : nullptr;
    return player && player->GetNode() && player->ShowsActionHints() && !ScriptMgr().IsGameplayBlocked() ? player->GetCreatureMover()
                                                                                                         : nullptr;
}

/// What carries the hint, and what lies close around it, hides nothing.
bool IsInSight(const CreaturesMove_G& reader, const Vec3f& place)
{
    constexpr float around = 0.12f;

    const Vec3f eyes   = reader.GetPosition() + K_UpAxis * reader.GetHeight();
    const Vec3f way    = place - eyes;
    const float length = way.GetNorm();
    return length <= around || !IsSceneryBetween(reader.GetNode()->GetWorld(), eyes, eyes + way * (1 - around / length));
}

/// Writes down the button that does it.
bool IsOfUse(ActionHint& hint, const CreaturesMove_G& reader)
{
    if (hint.Gives == Reachable::None)
        return true;
    const std::optional<InputAction> button = reader.FindButtonFor(hint.Gives, *hint.Owner.Get(), GetPlace(hint));
    if (button)
        hint.Actions[0] = static_cast<int>(*button);
    return button.has_value();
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

const ActionHint* ActionHelper_G::GetShownHint() const
{
    const auto found = std::ranges::find_if(Hints, [](const ActionHint& hint) { return hint.Owner && hint.NearTime > hint.Delay; });
    return found != Hints.end() && FindReader() ? &*found : nullptr;
}

void ActionHelper_G::SetHintUsed(HandleTo<Node_K> node, HandleTo<Node_K> secondNode, bool used)
{
    for (ActionHint& hint : Hints)
        if (hint.Owner == node || (secondNode && hint.Owner == secondNode))
            hint.Used = used;
}

void ActionHelper_G::OnNodesRemoved(Node_K& root)
{
    std::erase_if(Hints, [&](const ActionHint& hint) { return IsInTree(hint.Owner.Get(), root); });
}

ActionHint* ActionHelper_G::FindDueHint()
{
    const CreaturesMove_G* const reader = FindReader();
    ActionHint*                  due    = nullptr;
    float                        least  = Reach;
    for (ActionHint& hint : Hints) {
        if (!reader || hint.Used || hint.Disabled || hint.Owner->Flags.Has(NodeFlag::OutOfWorld))
            continue;
        const float distance = Vec3f::Distance(GetPlace(hint), reader->GetPosition());
        if (distance > least || !IsOfUse(hint, *reader) || !IsInSight(*reader, GetPlace(hint)))
            continue;
        due   = &hint;
        least = distance;
    }
    return due;
}

void ActionHelper_G::Reset()
{
    for (ActionHint& hint : Hints) {
        hint.Used = hint.Disabled = false;
        hint.NearTime             = 0;
    }
}

void ActionHelper_G::Update(float dt)
{
    std::erase_if(Hints, [](const ActionHint& hint) { return !hint.Owner; });

    const ActionHint* const due = FindDueHint();
    for (ActionHint& hint : Hints)
        hint.NearTime = &hint == due ? hint.NearTime + dt : 0;
}

void ActionHelper_G::DrawScene(DrawContext_K& context)
{
    constexpr float height = 38, margin = 20, scale = 1.2f, opacity = 0.85f;

    GlobalInGameDatas_G* const hud  = ScriptMgr().Hud.Get();
    const ActionHint* const    hint = GetShownHint();
    if (!hud || hud->IsHudHidden() || !hint)
        return;

    const Canvas      canvas(*context.Viewport);
    const auto        point = canvas.Project(GetPlace(*hint));
    const std::string name  = point ? GetButtonName(*hint) : std::string();
    if (name.empty())
        return;
    const Rect2D box = Rect2D::Around(*point, canvas.GetTextWidth(name, scale) + margin * canvas.GetSquareWidth(), height);
    hud->DrawPanel(canvas, box, opacity);
    canvas.DrawText({ .Text = name, .Box = box, .Color = Colors::Gold, .Scale = scale });
}
