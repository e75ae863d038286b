/*
 * Moves an agent in a bobbing circle around the player, with a size and opacity that depend on
 * where the camera is. Show wakes agent and mover and sets the state that Update then acts on:
 * while visible, it runs down the time and calls Circle; otherwise Withdraw takes the node out of
 * the world and deactivates both. A finished fade only clears Visible, so the withdrawal comes
 * with the next update.
 */
#include "Creatures/DorvauxMove.h"

#include "Agents/AnimatedAgent_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/MainPlayer.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"

namespace {

constexpr float CircleRadius = 0.15f, CircleRate = 1.3f;  // radians a second
constexpr float Height = 0.1f, BobHeight = 0.05f, BobRate = 1.7f;
constexpr float Lag = 0.95f, LagTime = 1.0f / 60;  // share of the way to its place that is left after so many seconds

constexpr float Brightness    = 0.95f;
constexpr float Opacity       = 0.75f;
constexpr float FadingOpacity = 0.5f;
constexpr float FadeDuration  = 1;

}  // namespace

void DorvauxMove::Init()
{
    LodMove_K::Init();
    SetGroup(UpdateGroup::Menus);
}

void DorvauxMove::Show(bool visible)
{
    // Only the change from unseen to seen starts at the camera. Called while it is visible,
    // Show(true) ends a fade without a jump.
    if (Agent_K* const ghost = GetOwner(); ghost && visible && !Visible) {
        SnapToCamera = true;
        ghost->AgentFlags.Set(AgentFlag::KeepsRunning);
        ghost->AgentFlags.Clear(AgentFlag::StaysInactive);
        ghost->Activate();
        Activate();
    }
    Visible  = visible;
    FadeTime = 0;
    Fading   = false;
}

void DorvauxMove::ShowFor(float seconds)
{
    Show(true);
    Timed    = true;
    TimeLeft = seconds;
}

void DorvauxMove::Update(float dt)
{
    Node_K* const node = GetNode();
    if (!node)
        return;
    if (!Visible)
        return Withdraw(*node);

    LodMove_K::Update(dt);
    node->InsertInWorld(true);
    Time += dt;
    if (Timed && (TimeLeft -= dt) < 0) {
        Timed    = false;
        Fading   = true;
        FadeTime = 0;
    }
    if (const Player_G* const player = ScriptMgr().GetPlayer(); player && player->GetNode())
        Circle(*node, *player->GetNode().Get(), dt);
}

void DorvauxMove::Circle(Node_K& node, const Node_K& player, float dt)
{
    constexpr float least = 0.01f;  // of its size: it looks as large right before the eye as beside him

    const Vec3f centre = player.GetWorldPosition();
    const Vec3f camera = GetMainCameraPosition().value_or(centre);
    const Vec3f around{ CircleRadius * std::cos(CircleRate * Time), Height + BobHeight * std::sin(BobRate * Time),
                        CircleRadius * std::sin(CircleRate * Time) };

    // The power makes the pace independent of the frame rate: a step of 1/60 s leaves 0.95 of the
    // way, and one of 1/30 s leaves 0.9025, as two short steps would.
    Vec3f      position = Vec3f::Lerp(centre + around, SmoothedPosition, std::pow(Lag, dt / LagTime));
    const Quat rotation = Quat::FromTo(K_ForwardAxis, { centre.x - position.x, 0, centre.z - position.z });
    // For one update the camera's place replaces the smoothed one. It is stored in
    // SmoothedPosition below, so the next updates glide from there to the circle.
    if (std::exchange(SnapToCamera, false))
        position = camera;
    SetPositionRotation(position, rotation);
    node.LightEnv = player.LightEnv;

    const float toPlayer = Vec3f::DistanceSq(camera, centre), toGhost = Vec3f::DistanceSq(camera, position);
    // A ratio of squares: 4 units to the player and 2 to the ghost give 4/16 = 0.25, so opacity
    // 0.1875 and, by the root, scale 0.5.
    const float nearness = toPlayer > toGhost ? toGhost / toPlayer : 1;
    float       opacity  = Opacity * nearness;
    node.SetScale(K_MaxFloat(std::sqrt(nearness), least));
    if (Fading)
        opacity = K_MinFloat(opacity, FadeOut(dt));
    if (node.ObjectDatas)
        node.ObjectDatas->SetColor({ Brightness, Brightness, Brightness, opacity });

    SmoothedPosition = position;
    node.UpdateTransform();
}

float DorvauxMove::FadeOut(float dt)
{
    FadeTime += dt;
    // The opacity reaches 0 in this same update, so nothing is seen to vanish when Withdraw
    // follows.
    if (FadeTime >= FadeDuration)
        Fading = Visible = false;
    return FadingOpacity * K_MaxFloat(1 - FadeTime / FadeDuration, 0);
}

void DorvauxMove::Withdraw(Node_K& node)
{
    if (Agent_K* const ghost = GetOwner()) {
        ghost->AgentFlags.Set(AgentFlag::StaysInactive);
        ghost->AgentFlags.Clear(AgentFlag::KeepsRunning);
        ghost->Deactivate();
    }
    node.RemoveFromWorld(true);
    Deactivate();
}
