#include "Animation/RtcPlayer_K.h"

#include "Agents/RtcAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Base/Assert_K.h"
#include "Collision/CollisionHit_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/World_K.h"

#include <algorithm>

using enum RtcFlag;

namespace {

constexpr uint32_t CutSceneCategory = 0x800000;

LodData_K* LodDataOf(const Node_K& node)
{
    return node.Object && node.Object->Type == GeometryType::Lod ? dynamic_cast<LodData_K*>(node.ObjectDatas) : nullptr;
}

}  // namespace

void RtcPlayer_K::Init()
{
    ManipulatorDraw_K::Init();
    SetGroup(UpdateGroup::Animation);
}

bool RtcPlayer_K::MarkUsed()
{
    if (!BaseObject_K::MarkUsed())
        return false;
    for (const AnimatedEntry& entry : Animated) {
        gData.ClassMgr->MarkUsedIfUnmarked(entry.Player);
        gData.ClassMgr->MarkUsedIfUnmarked(entry.Anim);
    }
    for (const RtcObjectEntry& entry : Entries)
        if (!entry.FromMap)
            entry.Node.MarkUsed();
    gData.ClassMgr->MarkUsedIfUnmarked(Rtc);
    return true;
}

Node_K* RtcPlayer_K::GetEntryNode(int entry) const
{
    return entry >= 0 && entry < Entries.GetCount() ? Entries[entry].Node.Get() : nullptr;
}

template <class T>
T* RtcPlayer_K::GetEntryObject(int entry, GeometryType type) const
{
    const Node_K* const node = GetEntryNode(entry);
    return node && node->Object && node->Object->Type == type ? static_cast<T*>(node->Object) : nullptr;
}

// ---- The cast ----------------------------------------------------------------------------------------------

void RtcPlayer_K::Setup(HandleTo<World_K> world, HandleTo<Rtc_K> rtc, HandleTo<RtcAgent_K> agent, HandleTo<Node_K> parent, int viewport)
{
    K_Assert(Entries.IsEmpty(), "!Node.GetSize()", "Already initialized");
    Rtc                = rtc;
    World              = world;
    Agent              = agent;
    ViewportIndex      = viewport;
    Time               = 0;
    Duration           = rtc ? rtc->Duration : -1;
    Node_K* const root = world ? world->GetRoot() : nullptr;
    if (!rtc || !root)
        return;

    Entries = rtc->Objects;
    for (RtcObjectEntry& entry : Entries)
        entry.FromMap ? FindMapNode(entry) : CloneNode(entry);
    for (const RtcObjectEntry& entry : Entries)
        if (!entry.FromMap)
            HangNode(entry, parent ? parent.Get() : root);
    SetupCameras();
    SetupAnimations();
    Bands = {};
    root->UpdateTransform();
    SetNodesVisible(false);
    Deactivate();
}

void RtcPlayer_K::FindMapNode(RtcObjectEntry& entry)
{
    auto* const node = dynamic_cast<Node_K*>(gData.ClassMgr->FindObjectByNameId(entry.MapName).GetObject());
    entry.Node       = node;
    if (!node || node->GetRootHandle().Get() != World->GetRoot())
        Console_K::PrintCategory(CutSceneCategory, 0, "?>Rtc Object from Map not found (Stream Default ?)\n(%d)",
                                 static_cast<int>(entry.MapName));
}

void RtcPlayer_K::CloneNode(RtcObjectEntry& entry)
{
    if (!entry.Node)
        return;
    entry.Node = entry.Node->Clone(true);
    if (!entry.Node)
        return;
    entry.Node->Flags.Set(NodeFlag::NeverCollides);
    if (!Rtc->ObjectTracks.IsEmpty())
        entry.Node->AgentHdl = Agent;
}

void RtcPlayer_K::HangNode(const RtcObjectEntry& entry, Node_K* parent)
{
    Node_K* const node = entry.Node.Get();
    if (!node)
        return;
    if (entry.ParentIndex >= 0) {
        parent = GetEntryNode(entry.ParentIndex);
    } else if (entry.ParentName != K_NameCrc("")) {
        parent = dynamic_cast<Node_K*>(gData.ClassMgr->FindObjectByNameId(entry.ParentName).GetObject());
    }
    if (!parent || parent == node || parent->HasAncestor(*node)) {
        Console_K::PrintError("Invalid Parent in Rtc, No Master Mode 4 Names (%s)", Rtc->GetName().c_str());
        parent = World->GetRoot();
    }
    parent->AddSon(*node, false, true);
    node->LightEnv = parent->GetLightEnvironment();
    node->FogEnv   = parent->GetFogEnvironment();
}

void RtcPlayer_K::SetupCameras()
{
    for (const RtcCameraTrack& track : Rtc->CameraTracks) {
        auto* const camera = GetEntryObject<Camera_K>(track.Entry, GeometryType::Camera);
        if (!camera)
            continue;
        if (const Node_K* target = camera->TargetNode.Get())
            for (const RtcObjectEntry& entry : Entries)
                if (entry.Name == target->GetNameId() && entry.Node)
                    camera->TargetNode = entry.Node;
        track.Apply(0, *camera);
    }
    if (Rtc->CameraTracks.IsEmpty() && Agent)
        Agent->AgentFlags.Set(AgentFlag::CutSceneKeepsCamera);
}

void RtcPlayer_K::SetupAnimations()
{
    for (const RtcAnimEntry& entry : Rtc->Animations) {
        Node_K* const node = GetEntryNode(entry.ObjectIndex);
        if (!node)
            continue;
        if (entry.Geometry) {
            node->Object      = entry.Geometry.Get();
            node->ObjectDatas = nullptr;
        }
        node->InvalidateTransform();
        node->RecomputeSubtree(false);
        node->InstanceDatas(false, false);
        if (LodData_K* datas = LodDataOf(*node))
            datas->Flags.Set(DataFlag::FirstLevelOnly);
        if (!entry.Anim)
            continue;
        const HandleTo<PlayAnim_K> player = gData.ClassMgr->New<PlayAnim_K>("PlayAnim_K");
        player->SetNode(node);
        Animated.Add({ player, entry.Anim.GetHandle() });
    }
}

void RtcPlayer_K::Release()
{
    if (!Rtc)
        return;
    SetNodesVisible(false);
    for (const RtcObjectEntry& entry : Entries)
        if (!entry.FromMap && entry.Node)
            entry.Node->Remove(true, true);
    Entries.Clear();
    for (const AnimatedEntry& entry : Animated)
        if (entry.Player)
            entry.Player->PlayAnim({}, 0, false, 0);
    Animated.Clear();
    PrefetchTime = 0;
}

void RtcPlayer_K::SetNodesVisible(bool visible)
{
    if (!Rtc)
        return;
    for (const RtcObjectEntry& entry : Entries) {
        Node_K* const node = entry.Node.Get();
        if (!node)
            continue;
        if (entry.FromMap)
            node->Flags.Put(NodeFlag::KeepFather, visible);
        if (LodData_K* datas = LodDataOf(*node); datas && datas->Ground && !visible)
            datas->Ground->Entries.Clear();
    }
    for (const RtcAnimEntry& entry : Rtc->Animations)
        if (Node_K* node = GetEntryNode(entry.ObjectIndex))
            visible ? node->InsertInWorld(false) : node->RemoveFromWorld(false);
}

// ---- Start and end -------------------------------------------------------------------------------------------

void RtcPlayer_K::Start(HandleTo<Game_K> game)
{
    if (!Rtc)
        return;
    for (const AnimatedEntry& entry : Animated)
        entry.Player->PlayAnim(entry.Anim, 0, false, 0);
    PlayFlags = {};
    if (Agent && Agent->AgentFlags.Has(AgentFlag::CutSceneKeepsCamera))
        PlayFlags.Set(NoCameras);
    else if (Rtc->CameraTracks.IsEmpty())
        Console_K::Print("No Cameras in RTC");
    else
        ShowCamera(Rtc->CameraTracks[0].Entry);
    Bands.Step = 0;
    Picture    = {};
    Time = PrevTime = LoopStart = 0;  // the lead of the announcements stays: dialogue may have been asked for already
    Update(0);
    SetNodesVisible(true);
    Attach();
}

void RtcPlayer_K::Reset()
{
    if (!Rtc)
        return;
    SetNodesVisible(false);
    Detach();
}

void RtcPlayer_K::Attach()
{
    AddToViewport();
    Activate();
}

void RtcPlayer_K::Detach()
{
    RemoveFromViewport();
    Deactivate();
}

void RtcPlayer_K::Stop()
{
    if (Rtc)
        Deactivate();
}

void RtcPlayer_K::ShowCamera(int entry)
{
    CameraIndex           = entry;
    Node_K* const node    = GetEntryNode(entry);
    const bool    isShown = ViewportIndex >= 0 && ViewportIndex < Renderer_K::ViewportCount && !PlayFlags.Has(NoCameras);
    if (isShown && GetEntryObject<Camera_K>(entry, GeometryType::Camera))
        gData.MainRdr->GetViewport(ViewportIndex).SetCamera(node);
}

// ---- Time ------------------------------------------------------------------------------------------------------

void RtcPlayer_K::Update(float dt)
{
    const float step = Speed * dt;
    if (!(step > 0) || !Rtc)
        return;
    PrevTime = Time;
    Time += step;
    PrefetchMessages(step, false);
    if (!Rtc->Messages.Keys.IsEmpty() && !PlayFlags.Has(NoLoops))
        RunLoops();
    const bool ends = Time > Duration;
    Time            = std::min(Time, Duration);
    ApplyTime(false);
    if (ends && Agent)
        Agent->EndCutScene();
}

void RtcPlayer_K::RunLoops()
{
    bool begunAgain = true;
    while (begunAgain) {
        begunAgain = false;
        for (const MessageTrack::Key& key :
             Rtc->Messages.FindSpan(0, Rtc->Messages.Keys.GetCount(), PrevTime, std::min(Time, Duration), Duration)) {
            for (const TrackMessage& message : key.Messages) {
                if (message.Id == MsgLoopStart && !PlayFlags.Has(InLoop)) {
                    LoopStart = key.Time;
                    PlayFlags.Clear(CountsLoops);
                    PlayFlags.Set(InLoop);
                } else if (message.Id == MsgLoopEnd && key.Time > LoopStart) {
                    if (!PlayFlags.Has(CountsLoops)) {
                        LoopCount = static_cast<uint16_t>(message.Param1);
                        PlayFlags.Set(CountsLoops);
                    } else if (--LoopCount == 0) {
                        PlayFlags.Clear({ InLoop, CountsLoops });
                        continue;
                    }
                    const float over = Time - key.Time;
                    Time             = key.Time;
                    ApplyTime(false);
                    PrevTime = LoopStart;
                    for (const AnimatedEntry& entry : Animated)
                        entry.Player->SetLayersTime(LoopStart);
                    Time       = LoopStart + over;
                    begunAgain = true;
                    break;
                }
            }
            if (begunAgain)
                break;
        }
    }
}

void RtcPlayer_K::ApplyTime(bool silent)
{
    const HandleTo<Rtc_K> rtc = Rtc;  // a message may end the cut-scene
    if (!rtc)
        return;
    for (const RtcCameraTrack& track : rtc->CameraTracks)
        if (auto* const camera = GetEntryObject<Camera_K>(track.Entry, GeometryType::Camera))
            track.Apply(Time, *camera);
    for (const AnimatedEntry& entry : Animated)
        if (entry.Player)
            entry.Player->Update(Time - PrevTime);
    for (const RtcOmniTrack& track : rtc->OmniTracks)
        if (auto* const lamp = GetEntryObject<Omni_K>(track.Entry, GeometryType::Omni))
            track.Apply(Time, *lamp);
    for (const RtcObjectTrack& track : rtc->ObjectTracks) {
        Node_K* const node = GetEntryNode(track.Entry);
        if (!node)
            continue;
        Buffer.Clear();
        track.Apply(PrevTime, Time, Duration, *node, Buffer);
        for (int i = 0; i < Buffer.GetCount(); ++i)
            OnObjectMessage(Buffer[i], *node, silent);
    }
    if (World && World->GetRoot())
        World->GetRoot()->UpdateTransform();
    PlaceOnGround(Time - PrevTime);

    Buffer.Clear();
    rtc->Messages.Dispatch(PrevTime, Time, Duration, Buffer);
    for (int i = 0; i < Buffer.GetCount(); ++i)
        OnOwnMessage(CollectedMessage(Buffer[i]), silent);
}

void RtcPlayer_K::SkipToEnd()
{
    if (!Rtc)
        return;
    PrevTime = Time;
    Time     = Duration;
    if (PrevTime < Duration)
        ApplyTime(true);
    SetNodesVisible(false);
    CameraIndex  = -1;
    PrefetchTime = 0;  // it may be started again
}

bool RtcPlayer_K::FindMessage(float from, float to, int id, uint32_t param1, CollectedMessage& found) const
{
    K_Assert(Duration >= 0, "MaxTime>=0.f", "InitRtc before...");
    return Rtc && Rtc->Messages.FindMessage(from, to, Duration, id, param1, found);
}

bool RtcPlayer_K::SeekToMessage(int id, uint32_t param1, CollectedMessage& found)
{
    if (!Rtc || !FindMessage(Time, Duration, id, param1, found))
        return false;
    const float lead = std::max(PrefetchTime - Time, 0.0f);
    PrefetchTime     = found.Time - 1e-6f;
    PrefetchMessages(lead, true);
    PrevTime = Time;
    Time     = found.Time;
    ApplyTime(true);
    PlayFlags.Clear({ InLoop, NoLoops });
    return true;
}

void RtcPlayer_K::SetCameraAtTime(float time)
{
    if (!Rtc)
        return;
    PlayFlags.Clear(NoCameras);
    int entry = -1;
    for (const MessageTrack::Key& key : Rtc->Messages.Keys)
        for (const TrackMessage& message : key.Messages)
            if (key.Time <= time && message.Id == MsgCamera)
                entry = Rtc->FindCameraEntry(message.Name);
    if (entry >= 0)
        ShowCamera(entry);
}

void RtcPlayer_K::PlaceOnGround(float dt)
{
    const float step = Time == 0 ? 0.2f : dt;
    for (const RtcObjectTrack& track : Rtc->ObjectTracks) {
        Node_K* const    node  = GetEntryNode(track.Entry);
        LodData_K* const datas = node ? LodDataOf(*node) : nullptr;
        if (!datas || !World)
            continue;
        const bool wasFound = node->Flags.Has(NodeFlag::InQueries);
        node->Flags.Clear({ NodeFlag::InQueries, NodeFlag::LitByGround });  // it mustn't stand on itself
        datas->Flags.Clear(DataFlag::GroundLit);

        const auto findGround = [this](const Vec3f& from, CollisionHit_K& hit) {
            return World->QueryRay({ from, 30, -K_UpAxis, 0 }, hit, { SurfaceFlag::Solid, HitKind::Floors },
                                   { SurfaceFlag::Water, HitKind::WallCurve })
                && hit.Node;
        };
        CollisionHit_K below, underBody;
        Vec4f          body;
        if (findGround(node->GetWorldPosition() + Vec3f{ 0, 0.5f, 0 }, below) && datas->UpdateGroundLight(*node, *below.Node, step)) {
            node->FogEnv = below.Node->FogEnv;
            if (static_cast<Lod_K*>(node->Object)->GetAttachedSphere(*node, body)
                && findGround(body.ToVec3() + Vec3f{ 0, 0.1f, 0 }, underBody)) {
                datas->SetGround(*node, body.ToVec3(), underBody, body.w);
                if (underBody.Flags & SurfaceFlag::NoShadow)
                    node->Flags.Clear(NodeFlag::LitByGround);
                if (underBody.Flags & SurfaceFlag::ShadowClass1)
                    datas->Flags.Set(DataFlag::GroundLit);
            }
        }
        node->Flags.Put(NodeFlag::InQueries, wasFound);
    }
}
