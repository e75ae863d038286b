/*
 * Runs a camera together with a few particle effects that belong to its viewport. Registration
 * asks the game for the effects and parks them out of the world; Activate and Deactivate then
 * bring camera and effects in and out together. Flags on the effects hold them in that state
 * against calls from elsewhere, and unregistering gives them back to the game. RunCamera puts the
 * agent to sleep when a cut-scene begins in its viewport.
 */
#include "Agents/CameraAgent_K.h"

#include "Agents/Messages.h"
#include "Agents/ParticlesAgent_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/LodMove_K.h"
#include "Scene/Cameras/CameraEngine_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/World_K.h"

void CameraAgent_K::Init()
{
    Agent_K::Init();
    if (AgentFlags.Has(AgentFlag::EngineCamera))
        Camera = gData.ClassMgr->New<CameraEngine_K>("CameraEngineZone_K");
}

bool CameraAgent_K::MarkUsed()
{
    if (!Agent_K::MarkUsed())
        return false;
    if (Camera)
        Camera->MarkUsed();
    for (const HandleTo<ParticlesAgent_K> effect : Effects)
        if (effect)
            effect->MarkUsed();
    return true;
}

void CameraAgent_K::Activate()
{
    if (AgentFlags.Has(AgentFlag::StaysInactive))
        return;
    if (Camera)
        Camera->Activate();
    ShowEffects(true);
    WakeUp();
}

void CameraAgent_K::Deactivate()
{
    if (AgentFlags.Has(AgentFlag::KeepsRunning))
        return;
    if (Camera)
        Camera->Deactivate();
    ShowEffects(false);
    Sleep();
}

void CameraAgent_K::Reset()
{
    if (Camera)
        Camera->Reset();
}

void CameraAgent_K::OnRegisterInGame(HandleTo<Game_K> game)
{
    Agent_K::OnRegisterInGame(game);
    if (!Camera || !game)
        return;
    Camera->SetGame(game);
    for (int i = 0; i < 4; ++i) {
        const Name_K name = K_NameCrc("FX_VP_" + std::to_string(i));
        auto* const  effect =
            dynamic_cast<ParticlesAgent_K*>(game->AddObject(name, K_NameCrc("ParticlesAgent_K"), nullptr, NodeFlag::InQueries, {}).Get());
        // No object, one of another class or one without a node skips this turn, so Effects may
        // hold fewer than four.
        Node_K* const node = effect ? effect->GetNode().Get() : nullptr;
        if (!node)
            continue;
        Effects.Add(effect);
        // Has to come before the flags: the effect's Deactivate does nothing once KeepsRunning is
        // set.
        effect->Deactivate();
        effect->AgentFlags.Set({ AgentFlag::KeepsRunning, AgentFlag::StaysInactive });
        game->GetWorld()->ExcludeFromGrids(*node, true);
        node->RemoveFromWorld(false);
    }
}

void CameraAgent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    Agent_K::OnUnRegisterFromGame(game);
    // Effects is emptied first and the loop runs over the old list, so the member holds no effect
    // that is being removed.
    for (const HandleTo<ParticlesAgent_K> effect : std::exchange(Effects, {}))
        if (game)
            game->RemoveAgent(effect);
}

// ---- Effects -------------------------------------------------------------------------------------------

void CameraAgent_K::ShowEffects(bool on)
{
    for (const HandleTo<ParticlesAgent_K> effect : Effects) {
        Node_K* const node = effect ? effect->GetNode().Get() : nullptr;
        if (!node)
            continue;
        // The flags change before the calls below, because the effect's Activate refuses under
        // StaysInactive and its Deactivate under KeepsRunning.
        effect->AgentFlags.Put(AgentFlag::KeepsRunning, on);
        effect->AgentFlags.Put(AgentFlag::StaysInactive, !on);
        if (!on) {
            effect->Deactivate();
            node->RemoveFromWorld(false);
            continue;
        }
        effect->Start();
        // With ViewportIndex 1 the effect is hidden in viewports 0, 2 and 3; with the initial -1
        // it is hidden in all four.
        if (node->ObjectDatas)
            for (int viewport = 0; viewport < 4; ++viewport)
                node->ObjectDatas->Flags.Put(K_HiddenInViewport(viewport), viewport != ViewportIndex);
        node->InsertInWorld(false);
    }
}

void CameraAgent_K::StartAllEffects()
{
    for (const HandleTo<ParticlesAgent_K> effect : Effects)
        if (effect)
            effect->Start();
}

void CameraAgent_K::StopAllEffects()
{
    for (const HandleTo<ParticlesAgent_K> effect : Effects)
        if (effect)
            effect->StopEmitting();
}

void CameraAgent_K::PlaceEffects(const Vec3f& position, const Quat& rotation)
{
    for (const HandleTo<ParticlesAgent_K> effect : Effects)
        if (effect)
            effect->SetWorldPositionRotation(position, rotation);
}

CameraEngine_K* CameraAgent_K::GetCamera() const
{
    return Camera.Get();
}

void CameraAgent_K::SetViewport(int viewport)
{
    // The effects take over a new index in ShowEffects(true), so set it before Activate.
    ViewportIndex = viewport;
    if (Camera)
        Camera->ViewportIndex = viewport;
}

void CameraAgent_K::SetFollow(ObjectMove_K* mover)
{
    // A mover that is no LodMove_K comes out of the cast as null and ends the following, just as a
    // null mover does.
    if (Camera)
        Camera->Follow = dynamic_cast<LodMove_K*>(mover);
}

void CameraAgent_K::SendCameraMessage(int message, float value)
{
    if (Camera)
        Camera->OnMessage(message, value);
}

int CameraAgent_K::RunCamera(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    // The state stays 0, so each step looks for the message again, and Step calls Action right
    // after a hit.
    case BehaviorCode::Test: return GetMessage(MsgCutSceneStarts);
    case BehaviorCode::Action: {
        const auto* const scene = dynamic_cast<ABC_Agent*>(CurrentSender.GetObject());
        // The value names the viewport: a scene in viewport 1 leaves the camera of viewport 0
        // running.
        if (CurrentValue != static_cast<float>(ViewportIndex) || !scene || scene->AgentFlags.Has(AgentFlag::CutSceneKeepsCamera))
            return 0;
        Deactivate();
        return 1;
    }
    default: return NotHandled;
    }
}
