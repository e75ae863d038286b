#include "Interface/ActionHelper_G.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/PlayerMove_G.h"
#include "Movers/ObjectMove_K.h"
#include "Objects/IT_Carrying.h"
#include "Objects/SceneSearch.h"
#include "Scene/Node_K.h"
#include "Vocabulary/InputActions.h"
#include "Volumes/VolumeDelayedStart_G.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr float Reach = 1.5f;

bool IsSamePlace(const ActionHint& a, const ActionHint& b)
{
    return a.Owner == b.Owner && a.Bone == b.Bone && a.Position.value_or(K_ZeroVector).IsEqual(b.Position.value_or(K_ZeroVector));
}

/// A perch that he stands on.
bool IsUnderfoot(const ActionHint& hint, int player)
{
    return hint.Gives == Reachable::Perch && hint.Readers[static_cast<size_t>(player)].Used;
}

/// It is told only where he can do it.
bool IsTask(const ActionHint& hint)
{
    return hint.Gives == Reachable::None ? hint.Deed != 0 : MissionVolumeAgent_G::FindByNode(hint.Owner.Get()) != nullptr;
}

/// Null when he is shown no hints now. In a fight he has other things to do, if his hands are free for it.
const Player_G* FindReader(int index)
{
    constexpr float fight = 1;

    const Player_G* const player = ScriptMgr().GetPlayer(index);
    const bool            reads  = player && player->GetNode() && player->GetPlayerMover() && player->ShowsActionHints();
    if (!reads || player->IsComputerDriven() || ScriptMgr().IsGameplayBlocked())
        return nullptr;
    const IT_Carrying* const load    = player->GetPlayerMover()->GetLoad();
    const bool               strikes = !load || load->GetUses().Has(CarryKind::Stick);
    const bool               fights  = strikes && Enemies_G::IsAnyAttacking(player->GetNode()->GetWorldPosition(), fight);
    return fights || ScriptMgr().Hud->IsStillTold(TextId::StrikeAgain) ? nullptr : player;
}

/// What carries the hint, and what lies close around it, hides nothing; nor does anything that he could touch.
bool IsInSight(const CreaturesMove_G& reader, const Vec3f& place)
{
    constexpr float around = 0.25f, inReach = 0.3f;

    const Vec3f eyes   = reader.GetPosition() + K_UpAxis * reader.GetHeight();
    const Vec3f way    = place - eyes;
    const float length = way.GetNorm();
    return length <= inReach || !IsSceneryBetween(reader.GetNode()->GetWorld(), eyes, eyes + way * (1 - around / length));
}

/// Without a step or a gap on his way.
bool CanRunTo(const Vec3f& place, const CreaturesMove_G& runner)
{
    constexpr float step  = 0.05f;
    constexpr int   steps = 5;

    const auto isOnGround = [&](int part) {
        const Vec3f foot = Vec3f::Lerp(runner.GetPosition(), place, static_cast<float>(part) / steps);
        return IsSceneryBetween(runner.GetNode()->GetWorld(), foot + K_UpAxis * step, foot - K_UpAxis * step);
    };
    return std::ranges::all_of(std::views::iota(1, steps + 1), isOnGround);
}

/// None when there is nothing that he could do.
std::optional<InputAction> FindButton(const ActionHint& hint, PlayerMove_G& reader)
{
    if (hint.Gives != Reachable::None)
        return reader.FindButtonFor(hint.Gives, *hint.Owner.Get(), hint.GetPlace());
    const auto given = std::ranges::find_if(hint.Actions, [](int id) { return id >= 0; });
    return given != hint.Actions.end() ? static_cast<InputAction>(*given) : InputAction::Context;
}

/// What that button does for him there.
std::string_view GetDeed(const ActionHint& hint, InputAction button)
{
    return GetWords(button == InputAction::Jump ? int{ TextId::ActionJump }
                    : hint.Deed != 0            ? hint.Deed
                                                : TextId::FirstAction + static_cast<int>(hint.Gives));
}

/// By a short way out of a hero's picture that doesn't lead down onto what it points at. Above him it may also mean what is behind him.
Rect2D MoveOff(Rect2D label, const Player_G& hero, const Canvas& canvas)
{
    constexpr float ears = 1.25f, breadth = 0.8f;  // of his height

    const CreaturesMove_G* const mover = hero.GetCreatureMover();
    const auto                   feet  = mover ? canvas.Project(mover->GetPosition()) : std::nullopt;
    const auto                   top = mover ? canvas.Project(mover->GetPosition() + K_UpAxis * (ears * mover->GetHeight())) : std::nullopt;
    if (!feet || !top)
        return label;
    const float half = breadth / 2 * (feet->y - top->y) * canvas.GetSquareWidth();
    const float left = label.GetRight() - (top->x - half), right = top->x + half - label.X, up = label.GetBottom() - top->y;
    if (left <= 0 || right <= 0 || up <= 0 || label.Y >= feet->y)
        return label;
    if (up <= 2 * K_MinFloat(left, right))
        label.Y -= up;
    else
        label.X += left < right ? -left : right;
    return label;
}

/// Below what he hunts.
void UncoverFind(Rect2D& label, const Canvas& canvas, int player)
{
    constexpr float radius = 0.09f;

    const std::optional<Vec3f> find  = Smell_G::FindTarget(player);
    const auto                 place = find ? canvas.Project(*find) : std::nullopt;
    const auto                 top   = find ? canvas.Project(*find + K_UpAxis * radius) : std::nullopt;
    if (!place || !top)
        return;
    const float size = 2 * std::abs(place->y - top->y);
    if (const Rect2D plum = Rect2D::Around(*place, size * canvas.GetSquareWidth(), size); plum.Overlaps(label))
        label.Y = plum.GetBottom();
}

/// Away from what stands in a corner, by the shorter way.
void MoveBeside(Rect2D& label, const Rect2D& corner, const Rect2D& view)
{
    const bool  isLeft = corner.GetCentre().x < view.GetCentre().x, isAtTop = corner.GetCentre().y < view.GetCentre().y;
    const float across = isLeft ? corner.GetRight() - label.X : label.GetRight() - corner.X;
    const float along  = isAtTop ? corner.GetBottom() - label.Y : label.GetBottom() - corner.Y;
    if (across <= 0 || along <= 0)
        return;
    if (across < along)
        label.X += isLeft ? across : -across;
    else
        label.Y += isAtTop ? along : -along;
}

/// Wholly in the picture, above or below what is told, and beside what the player's HUD shows in its corners.
Rect2D FindRoomFor(Rect2D label, const Canvas& canvas, int player)
{
    const Rect2D                view = canvas.GetViewportBox();
    const InGamePlayer_G* const hud  = ScriptMgr().GetPlayer(player)->GetHud();
    if (hud && hud->Match.IsToBeDrawn())
        UncoverFind(label, canvas, player);
    label.X = K_Clamp(label.X, view.X, view.GetRight() - label.Width);
    label.Y = K_Clamp(label.Y, view.Y, view.GetBottom() - label.Height);
    if (const auto text = ScriptMgr().Hud->FindTextPanel(player); text && text->Overlaps(label))
        label.Y = text->GetCentre().y > view.GetCentre().y ? text->Y - label.Height : text->GetBottom();
    if (!hud)
        return label;
    if (hud->Radar.IsToBeDrawn())
        MoveBeside(label, PageDrawRadar::GetDisc(canvas), view);
    if (hud->Match.IsToBeDrawn())
        MoveBeside(label, PageMatch::GetPanel(canvas), view);
    if (hud->Energy.IsToBeDrawn())
        MoveBeside(label, PageEnergy::GetRow(canvas), view);
    for (const PageCollect* const counter :
         std::initializer_list<const PageCollect*>{ &hud->Task, &hud->Container, &hud->Collect, &hud->Colony })
        if (counter->IsOpen())
            MoveBeside(label, counter->GetPanel(canvas), view);
    return label;
}

}  // namespace

Vec3f ActionHint::GetPlace() const
{
    const Vec3f                 place = Position.value_or(K_ZeroVector);
    const std::optional<Mat4x4> bone  = ObjectMove_K::GetBoneOf(*Owner.Get(), Bone);
    return Owner->GetWorldMatrix().TransformPoint(bone ? bone->TransformPoint(place) : place);
}

/// Who has been on a beam or a rope is told how to catch it, and no longer that he might jump at it whenever he comes by. Nor is
/// he who only has to run on to get there. Who has left a perch knows how, and what he sees from there isn't covered; and so does who was
/// thrown a few times.
bool ActionHint::IsWorthTelling(int player) const
{
    if (MissionManager_G::Get().IsMissionTypeRunning(MissionType::TimeCount) && Gives != Reachable::Bumper)
        return false;  // he looks out for the flags
    if (Gives == Reachable::Bumper && ScriptMgr().ActionHints->HasBouncedOften(player))
        return false;
    if (IsUnderfoot(*this, player))
        return !ScriptMgr().ActionHints->HasLeftPerch(player);
    const Reading&        reading = Readers[static_cast<size_t>(player)];
    const Player_G* const reader  = ScriptMgr().GetPlayer(player);
    if (const auto* const place =
            reader && Gives == Reachable::Event ? dynamic_cast<VolumeDelayedStart_G*>(Owner->AgentHdl.Get()) : nullptr)
        return !place->ActsByItselfFor(*reader->GetCreatureMover());
    if (Gives != Reachable::Rope || reading.Button != InputAction::Jump)
        return true;
    return !reading.WasUsed && reader && !CanRunTo(GetPlace(), *reader->GetCreatureMover());
}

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

const ActionHint* ActionHelper_G::GetShownHint(int player) const
{
    if (!FindReader(player))
        return nullptr;
    const auto reader = static_cast<size_t>(player);
    const auto found =
        std::ranges::find_if(Hints, [&](const ActionHint& hint) { return hint.Owner && hint.Readers[reader].NearTime > hint.Delay; });
    return found != Hints.end() ? &*found : nullptr;
}

const ActionHint* ActionHelper_G::GetNearHint(int player) const
{
    const auto found = std::ranges::find_if(
        Hints, [&](const ActionHint& hint) { return hint.Owner && hint.Readers[static_cast<size_t>(player)].NearTime > 0; });
    return found != Hints.end() ? &*found : nullptr;
}

void ActionHelper_G::SetHintUsed(HandleTo<Node_K> node, HandleTo<Node_K> secondNode, bool used, int player)
{
    if (player < 0 || player >= ActionHint::MaxReaders)
        return;  // no player is at it
    for (ActionHint& hint : Hints)
        if (hint.Owner == node || (secondNode && hint.Owner == secondNode)) {
            ActionHint::Reading& reading = hint.Readers[static_cast<size_t>(player)];
            reading.Used                 = used;
            reading.WasUsed |= used;
        }
}

/// Things that are more than a place add their own hints; a wall is marked where he may take hold.
void ActionHelper_G::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root))
        if (node->GetNameId() == K_NameCrc("POINT_CLIMB"))
            AddHint({ .Owner = node, .Gives = Reachable::Wall });
}

void ActionHelper_G::OnNodesRemoved(Node_K& root)
{
    std::erase_if(Hints, [&](const ActionHint& hint) { return IsInTree(hint.Owner.Get(), root); });
}

const ActionHint* ActionHelper_G::FindDueHint(int player)
{
    constexpr float lookAhead = 0.2f;  // of two that are as near, he means the one before him

    const Player_G* const reader = FindReader(player);
    const ActionHint*     due    = nullptr;
    float                 least  = Reach + lookAhead;
    for (ActionHint& hint : Hints) {
        ActionHint::Reading& reading = hint.Readers[static_cast<size_t>(player)];
        const bool           leadsOn = hint.Gives == Reachable::Perch || hint.Gives == Reachable::Pole;  // a way off is still to be found
        const bool           isDone  = reading.Used && !leadsOn;
        if (!reader || isDone || hint.Disabled || hint.Owner->Flags.Has(NodeFlag::OutOfWorld))
            continue;
        PlayerMove_G& mover    = *reader->GetPlayerMover();
        const Vec3f   place    = hint.GetPlace();
        const float   distance = reading.Used ? Reach + lookAhead  // what he has reached comes after all that he can reach
                                              : Vec3f::Distance(place, mover.GetPosition() + mover.GetForwardXZ() * lookAhead);
        if (distance > least || Vec3f::Distance(place, mover.GetPosition()) > Reach)
            continue;
        const std::optional<InputAction> button = FindButton(hint, mover);
        if (!button || !(IsTask(hint) || IsInSight(mover, place)))
            continue;
        reading.Button = *button;
        due            = &hint;
        least          = distance;
    }
    return due;
}

void ActionHelper_G::Reset()
{
    for (ActionHint& hint : Hints) {
        hint.Disabled = false;
        hint.Readers  = {};
    }
}

void ActionHelper_G::Update(float dt)
{
    std::erase_if(Hints, [](const ActionHint& hint) { return !hint.Owner; });

    for (int player = 0; player < ActionHint::MaxReaders; ++player) {
        const ActionHint* const due = FindDueHint(player);
        for (ActionHint& hint : Hints) {
            float& time = hint.Readers[static_cast<size_t>(player)].NearTime;
            time        = &hint == due ? time + dt : 0;
        }
    }
}

void ActionHelper_G::DrawFor(int player, const Viewport_K& view) const
{
    const ActionHint* const hint = ScriptMgr().Hud->IsHudHidden() ? nullptr : GetShownHint(player);
    if (hint && hint->IsWorthTelling(player))
        DrawHint(*hint, player, view);
}

bool ActionHelper_G::HasLeftPerch(int player) const
{
    return std::ranges::any_of(Hints, [&](const ActionHint& hint) {
        const ActionHint::Reading& reading = hint.Readers[static_cast<size_t>(player)];
        return hint.Gives == Reachable::Perch && reading.WasUsed && !reading.Used;
    });
}

bool ActionHelper_G::HasBouncedOften(int player) const
{
    constexpr int often = 3;

    return std::ranges::count_if(
               Hints,
               [&](const ActionHint& hint) { return hint.Gives == Reachable::Bumper && hint.Readers[static_cast<size_t>(player)].WasUsed; })
        >= often;
}

void ActionHelper_G::DrawHint(const ActionHint& hint, int player, const Viewport_K& view) const
{
    constexpr float height = 38, margin = 20, scale = 1.2f, opacity = 0.85f;
    constexpr float above      = 0.07f;  // so that he sees what he aims at
    constexpr float below      = 0.13f;  // a perch that he stands on: over his head it would point at nothing
    constexpr float comesRound = 1;      // seconds: the view may be turning to what it means

    const ActionHint::Reading& reading = hint.Readers[static_cast<size_t>(player)];
    const Canvas               canvas(view);
    const CreaturesMove_G&     reader = *ScriptMgr().GetPlayer(player)->GetCreatureMover();
    auto                       point  = canvas.Project(hint.GetPlace() + K_UpAxis * (IsUnderfoot(hint, player) ? -below : above));
    if (IsTask(hint) && !(point && canvas.GetViewportBox().Contains(*point))) {  // he does it from where he stands, wherever he looks
        if (reading.NearTime < comesRound)
            return;
        point = canvas.Project(reader.GetPosition() + K_UpAxis * reader.GetHeight());
    }
    const std::string name = point ? GetButtonName(reading.Button, player) : std::string();
    if (name.empty())
        return;
    const std::string text  = name + ": " + std::string(GetDeed(hint, reading.Button));
    const float       width = canvas.GetTextWidth(text, scale) + margin * canvas.GetSquareWidth();
    if (!canvas.GetViewportBox().Grown(width / 2, height / 2).Contains(*point))
        return;
    Rect2D box = Rect2D::Around(*point - Vec2f{ 0, height / 2 }, width, height);
    for (const Player_G* const hero : Friends_G::GetPlayers())
        box = MoveOff(box, *hero, canvas);
    box = FindRoomFor(box, canvas, player);
    ScriptMgr().Hud->DrawPanel(canvas, box, opacity);
    canvas.DrawText({ .Text = text, .Box = box, .Color = Colors::Gold, .Scale = scale });
}
