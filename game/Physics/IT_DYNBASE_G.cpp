/*
 * Gives an item a rigid body and swaps the item for another when it ends. Registering reads the
 * body's settings from the defines and hands it to the physics world; unregistering takes it out
 * again. SpawnReplacement lays the named item over this one and begins a cross-fade, which then
 * moves on with the time passed to CrossFade. Reset and unregistering both give the replacement
 * back, so that it doesn't outlive its use.
 */
#include "Physics/IT_DYNBASE_G.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/ClassManager_K.h"
#include "Objects/ItemMgr_G.h"
#include "Physics/PhysicObj_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Node_K.h"

namespace {

constexpr float AwakeRange   = 75;
constexpr float FadeDuration = 0.5f;  ///< the replacement comes in its first half, the item goes in the second

void SetOpacity(Node_K& node, float alpha)
{
    if (node.ObjectDatas)
        node.ObjectDatas->SetColor({ 1, 1, 1, K_Clamp(alpha, 0, 1) });
}

}  // namespace

void IT_DYNBASE_G::Init()
{
    BaseAgent_G::Init();
    Kind.Set(AgentKind::DynamicItem);
    // The range is kept as a square, 5625.
    ClipDistanceHidden = AwakeRange * AwakeRange;
}

void IT_DYNBASE_G::CreateBody(std::string_view moverClass)
{
    SetMover(gData.ClassMgr->New<PhysicObj_G>(moverClass));
}

PhysicObj_G* IT_DYNBASE_G::GetBody() const
{
    // The cast isn't checked, so the mover of such an item has to be a PhysicObj_G, as CreateBody
    // makes it.
    return static_cast<PhysicObj_G*>(GetMover().Get());
}

void IT_DYNBASE_G::Reset()
{
    BaseAgent_G::Reset();
    ReadDefines();
    ReleaseReplacement();
    if (Node_K* const node = Node.Get()) {
        // Undoes the fade, which may have left the item transparent.
        SetOpacity(*node, 1);
        node->Flags.Set(NodeFlag::InQueries);
    }
}

void IT_DYNBASE_G::ReadDefines()
{
    if (PhysicObj_G* const body = GetBody()) {
        body->Settings.ReadDefines(Node.Get());
        // Has to follow the reading, so that the life begins from the settings just read.
        body->RestoreLife();
    }
}

void IT_DYNBASE_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    BaseAgent_G::OnRegisterInGame(game);
    // Comes before the body is added, so that it enters the world with its settings in place.
    ReadDefines();
    if (GetPhysicWorld() && GetBody())
        GetPhysicWorld()->AddBody(*GetBody());
}

void IT_DYNBASE_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    // Uses the world that the body itself remembers; a body that is in none needs no removal.
    if (PhysicObj_G* const body = GetBody(); body && body->World)
        body->World->RemoveBody(*body);
    ReleaseReplacement();
    BaseAgent_G::OnUnRegisterFromGame(game);
}

void IT_DYNBASE_G::Enable()
{
    constexpr float stillFor = 1.5f;  // it has half a second to get going

    if (PhysicObj_G* const body = GetBody()) {
        body->Reset();
        // Comes after the body's Reset and only ever lowers the time, so a body that has been
        // still for less keeps its own.
        body->StillTime = K_MinFloat(body->StillTime, stillFor);
    }
}

bool IT_DYNBASE_G::IsExpired() const
{
    return GetBody() && GetBody()->HasExpired();
}

// ---- Grips ---------------------------------------------------------------------------------------------------------

std::optional<Vec3f> IT_DYNBASE_G::GetPointOfBone(int bone, const Vec3f& point) const
{
    if (!Node || !Node->Object || !Node->Object->Flags.Has(ObjectFlag::Enabled))
        return {};
    const std::optional<Mat4x4> matrix = ObjectMove_K::GetBoneOf(*Node.Get(), bone);
    // The bone's matrix leads from the bone to the node, and the node's matrix from there to the
    // world. A node without that bone gives no point.
    return matrix ? std::optional(Node->GetWorldMatrix().TransformPoint(matrix->TransformPoint(point))) : std::nullopt;
}

std::optional<Vec3f> IT_DYNBASE_G::GetGripPosition() const
{
    const std::optional<Vec3f> second = GetPointOfBone(1, {});
    // Without bone 1 the grip lies one unit forward of bone 0. If that is missing too there is no
    // grip.
    return second ? second : GetPointOfBone(0, K_ForwardAxis);
}

std::optional<Vec3f> IT_DYNBASE_G::GetSecondGripPosition() const
{
    return GetPointOfBone(2, {});
}

// ---- The replacement -----------------------------------------------------------------------------------------------

bool IT_DYNBASE_G::SpawnReplacement(bool atOnce)
{
    ItemMgr_G* const items = ScriptMgr().Items.Get();
    const Name_K     name  = GetBody() ? GetBody()->Settings.Replacement : 0;
    // A replacement from an earlier call is used again, so calling twice starts the fade anew but
    // spawns no second item.
    if (!Replacement && items && name != 0)
        Replacement = items->SpawnItem(name);
    if (!Replacement)
        return false;
    // At once means starting at the end of the fade: the CrossFade below then hides the item,
    // shows the replacement fully and clears IsFading.
    FadeTime = atOnce ? FadeDuration : 0;
    IsFading = true;
    SyncReplacement();
    // No time passes; this sets both opacities now, so that the replacement isn't seen at full
    // strength before the first update.
    CrossFade(0);
    return true;
}

void IT_DYNBASE_G::ReleaseReplacement()
{
    // The node leaves the world while the handle is still held, before the item goes back to the
    // manager.
    if (Node_K* const node = GetReplacementNode())
        node->RemoveFromWorld(false);
    if (ItemMgr_G* const items = ScriptMgr().Items.Get(); items && Replacement)
        items->ReleaseItemAnyKey(Replacement);
    Replacement = {};
    IsFading    = false;
}

void IT_DYNBASE_G::SyncReplacement()
{
    Node_K* const replacement = GetReplacementNode();
    if (!replacement || !Node)
        return;
    Node_K& node            = *Node.Get();
    replacement->UserDefine = node.UserDefine;
    // Put in place and lit like the original before it enters the world, so that the swap isn't
    // noticed.
    replacement->SetWorldPositionRotation(node.GetWorldPosition(), node.WorldRot);
    LodData_K::CopyShadowTo(node, *replacement);
    LodData_K::CopyGroundLightTo(node, *replacement);
    replacement->InsertInWorld(false);
    replacement->UpdateTransform();
    replacement->Flags.Clear(NodeFlag::InQueries);
}

void IT_DYNBASE_G::CrossFade(float dt)
{
    constexpr float pace = 2, half = FadeDuration / 2;

    if (!IsFading)
        return;
    // Time runs at double pace here, so the fade of 0.5 is over after a quarter of a second.
    FadeTime = K_MinFloat(FadeTime + pace * dt, FadeDuration);
    IsFading = FadeTime < FadeDuration;
    if (Node_K* const replacement = GetReplacementNode(); replacement && Node) {
        // SetOpacity clamps what goes beyond 1. At a FadeTime of 0.125 the item is still at 1 and
        // the replacement at 0.5; at 0.375 the item is at 0.5 and the replacement at 1. One of
        // them is thus opaque throughout.
        SetOpacity(*Node.Get(), (FadeDuration - FadeTime) / half);
        SetOpacity(*replacement, FadeTime / half);
    }
}
