#include "Agents/CameraAgent_K.h"

#include "Agents/LodMove_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/ClassManager_K.h"
#include "Scene/CameraEngine_K.h"

namespace {

enum : int { MsgCutSceneStarts = 43 };  ///< its value is the viewport

} // namespace

ClassBehaviors CameraAgent_K::ClassTable{ &Agent_K::ClassTable };

const BehaviorHandler CameraAgent_K::Behavior{ [](ABC_Agent& agent, int code, BehaviorEntry* entry) {
    return static_cast<CameraAgent_K&>(agent).RunCamera(code, *entry);
} };

void CameraAgent_K::RegisterBehaviors()
{
    Agent_K::RegisterBehaviors();
    CameraAgent_K().DeclareBehavior(Behavior);
}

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
    return true;
}

void CameraAgent_K::Activate()
{
    if (AgentFlags.Has(AgentFlag::StaysInactive))
        return;
    if (Camera)
        Camera->Activate();
    WakeUp();
}

void CameraAgent_K::Deactivate()
{
    if (AgentFlags.Has(AgentFlag::KeepsRunning))
        return;
    if (Camera)
        Camera->Deactivate();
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
    if (Camera)
        Camera->SetGame(game);
}

CameraEngine_K* CameraAgent_K::GetCamera() const
{
    return Camera.Get();
}

void CameraAgent_K::SetViewport(int viewport)
{
    ViewportIndex = viewport;
    if (Camera)
        Camera->ViewportIndex = viewport;
}

void CameraAgent_K::SetFollow(ObjectMove_K* mover)
{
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
    case BehaviorCode::ListEvents:
        entry.AddStartEvent(EventDefault);
        return 1;
    case BehaviorCode::Test:
        return GetMessage(MsgCutSceneStarts);
    case BehaviorCode::Action: {
        const auto* const scene = dynamic_cast<ABC_Agent*>(CurrentSender.GetObject());
        if (CurrentValue != static_cast<float>(ViewportIndex) || !scene || scene->AgentFlags.Has(AgentFlag::CutSceneKeepsCamera))
            return 0;
        Deactivate();
        return 1;
    }
    default:
        return NotHandled;
    }
}
