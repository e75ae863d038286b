/*
 * Plays a cut-scene through an RtcPlayer_K and looks after what the game gives up for it
 * meanwhile. Start sets the player up, freezes the game or takes the viewport's camera, and
 * triggers the event under which MsgCutSceneEnds leads to EndCutScene. EndCutScene gives back what
 * Start took; Release lets the player go, after which the next Start sets it up anew. The getters
 * pass questions on to the player or the cut-scene and have a fixed answer while that handle is
 * null.
 */
#include "Agents/RtcAgent_K.h"

#include "Agents/Messages.h"
#include "Animation/RtcPlayer_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectMove_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/World_K.h"

void RtcAgent_K::Init()
{
    AnimatedMsgAgent_K::Init();
    // Only an agent that still has the flag from its constructor makes a player here. One without
    // it depends on SetPlayer, so PlayerHdl can be null in the methods below.
    if (AgentFlags.Has(AgentFlag::CutScenePlayer))
        PlayerHdl = HandleTo<RtcPlayer_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("RtcPlayer_K"), K_NameCrc("RtcPlayer")));
}

bool RtcAgent_K::MarkUsed()
{
    if (!AnimatedMsgAgent_K::MarkUsed())
        return false;
    gData.ClassMgr->MarkUsedIfUnmarked(PlayerHdl);
    gData.ClassMgr->MarkUsedIfUnmarked(RtcHdl);
    return true;
}

void RtcAgent_K::Activate()
{
    if (PlayerHdl)
        PlayerHdl->Activate();
}

void RtcAgent_K::Deactivate()
{
    if (PlayerHdl)
        PlayerHdl->Deactivate();
}

void RtcAgent_K::Reset()
{
    AnimatedMsgAgent_K::Reset();
    // A cut-scene that plays has to end properly, since EndCutScene also gives back the camera or
    // wakes the frozen game. Otherwise the player's own reset is enough.
    if (IsPlaying())
        EndCutScene();
    else if (PlayerHdl)
        PlayerHdl->Reset();
}

void RtcAgent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    // With the handle cleared first, SendToGame and the camera calls find no game if flushing the
    // messages leads to them.
    Game = {};
    FlushMessages(true);
}

// ---- Start and end -------------------------------------------------------------------------------------------

/// Players have no coarser levels in a close view.
void RtcAgent_K::ShowPlayersInFull(bool full)
{
    for (int i = 0; Game && i < Game->GetPlayerSlotCount(); ++i) {
        const ObjectMove_K* const mover = Game->GetPlayerMover(i);
        const Node_K* const       node  = mover ? mover->GetNode() : nullptr;
        if (node && node->ObjectDatas)
            node->ObjectDatas->Flags.Put(DataFlag::FirstLevelOnly, full);
    }
}

void RtcAgent_K::Start(int viewport)
{
    Viewport = viewport;
    if (!PlayerHdl || !Game)
        return;
    // EndCutScene leaves this flag set and Release clears it, so the player is set up once for
    // each Release, not for each Start.
    if (!AgentFlags.Has(AgentFlag::CutSceneRuns))
        PlayerHdl->Setup(Game->GetWorldHandle(), RtcHdl, this, {}, viewport);
    // Freezing goes before the camera: a frozen game isn't asked for its camera at all.
    // EndCutScene tests the same two flags, so they must not change in between, or it gives back
    // something other than what was taken.
    if (AgentFlags.Has(AgentFlag::CutSceneFreezes))
        Game->FreezeAll();
    else if (!AgentFlags.Has(AgentFlag::CutSceneKeepsCamera))
        Game->DeactivateViewportCamera(viewport);
    PlayerHdl->Start(Game);
    AgentFlags.Set(AgentFlag::CutSceneRuns);
    ShowPlayersInFull(true);
    TriggerEvent(EventRunningRtc);
}

void RtcAgent_K::EndCutScene()
{
    if (PlayerHdl) {
        // The skip comes before Stop and Detach, while the player still has what it needs to do
        // the rest of the cut-scene.
        PlayerHdl->SkipToEnd();
        PlayerHdl->Stop();
        PlayerHdl->Detach();
    }
    if (Game && AgentFlags.Has(AgentFlag::CutSceneFreezes))
        Game->ResumeAll();
    else if (Game && !AgentFlags.Has(AgentFlag::CutSceneKeepsCamera))
        Game->RestorePlayerCamera(Viewport);
    ShowPlayersInFull(false);
    // The behaviour that calls EndCutScene belongs to this event, so it is cancelled before
    // MsgCutSceneEnds goes out.
    CancelBehaviorsOfEvent(EventRunningRtc);
    SendToGame(MsgCutSceneEnds, static_cast<float>(Viewport));
}

void RtcAgent_K::Release()
{
    AgentFlags.Clear(AgentFlag::CutSceneRuns);
    if (PlayerHdl)
        PlayerHdl->Release();
    CancelBehaviorsOfEvent(EventRunningRtc);
}

void RtcAgent_K::SendToGame(int message, float value)
{
    if (Game)
        Game->SendMessageFrom(GamePlayers | GameCameras | GameAgents, GetHandle(), message, value);
}

void RtcAgent_K::KeepViewportCamera()
{
    if (PlayerHdl)
        PlayerHdl->SetPlayFlags(RtcFlag::NoCameras);
    if (Game)
        Game->RestorePlayerCamera(Viewport);
}

void RtcAgent_K::ShowCameraAt(float time)
{
    if (PlayerHdl)
        PlayerHdl->SetCameraAtTime(time);
    if (Game)
        Game->DeactivateViewportCamera(Viewport);
}

// ---- What it plays ---------------------------------------------------------------------------------------------

Rtc_K* RtcAgent_K::GetRtc() const
{
    return RtcHdl.Get();
}
RtcPlayer_K* RtcAgent_K::GetPlayer() const
{
    return PlayerHdl.Get();
}
bool RtcAgent_K::IsPlaying() const
{
    return PlayerHdl && PlayerHdl->IsActive();
}
Name_K RtcAgent_K::GetRtcName() const
{
    return RtcHdl ? RtcHdl->GetNameId() : 0;
}

int RtcAgent_K::GetRtcAnimCount() const
{
    return RtcHdl ? RtcHdl->ScriptAnims.GetCount() : 0;
}
int RtcAgent_K::GetRtcResourceCount() const
{
    return RtcHdl ? RtcHdl->ScriptResources.GetCount() : 0;
}

Handle_K RtcAgent_K::GetRtcAnim(int index) const
{
    // The count is 0 without a cut-scene, so the range test also keeps a null RtcHdl from being
    // followed. With 3 animations, index 2 is the last and 3 gives an empty handle.
    return index >= 0 && index < GetRtcAnimCount() ? RtcHdl->ScriptAnims[index].GetHandle() : Handle_K();
}

Handle_K RtcAgent_K::GetRtcResource(int index) const
{
    return index >= 0 && index < GetRtcResourceCount() ? RtcHdl->ScriptResources[index].GetHandle() : Handle_K();
}

float RtcAgent_K::GetTime() const
{
    return PlayerHdl ? PlayerHdl->GetTime() : 0;
}
float RtcAgent_K::GetPrevTime() const
{
    return PlayerHdl ? PlayerHdl->GetPrevTime() : 0;
}
float RtcAgent_K::GetDuration() const
{
    // Unlike the times, which are 0 without a player, -1 can't be taken for a real duration.
    return PlayerHdl ? PlayerHdl->GetDuration() : -1;
}
float RtcAgent_K::GetSpeed() const
{
    return PlayerHdl ? PlayerHdl->Speed : 1;
}

void RtcAgent_K::SetSpeed(float speed)
{
    if (PlayerHdl)
        PlayerHdl->Speed = speed;
}

int RtcAgent_K::GetEntryCount() const
{
    return PlayerHdl ? PlayerHdl->Entries.GetCount() : 0;
}

const RtcObjectEntry* RtcAgent_K::GetEntry(int index) const
{
    return index >= 0 && index < GetEntryCount() ? &PlayerHdl->Entries[index] : nullptr;
}

Node_K* RtcAgent_K::GetEntryNode(int index) const
{
    const RtcObjectEntry* const entry = GetEntry(index);
    return entry ? entry->Node.Get() : nullptr;
}

bool RtcAgent_K::UsesMapObject(Handle_K node) const
{
    return RtcHdl && RtcHdl->UsesMapObject(node);
}
bool RtcAgent_K::UsesObjectUnder(const Node_K& ancestor) const
{
    return RtcHdl && RtcHdl->UsesObjectUnder(ancestor);
}

bool RtcAgent_K::SeekToMessage(int id, uint32_t param1, CollectedMessage& found)
{
    return PlayerHdl && PlayerHdl->SeekToMessage(id, param1, found);
}

bool RtcAgent_K::SkipToNextMarker(CollectedMessage& found)
{
    return PlayerHdl && PlayerHdl->SkipToNextMarker(found);
}
