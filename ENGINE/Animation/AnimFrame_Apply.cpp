/*
 * Brings an animation's state at a moment into its node, and carries out the messages passed on
 * the way. Apply evaluates the tracks and the path into a pose whose parts may be absent, and
 * ApplyAt writes the parts that are there to the node, or straight into its light or fog.
 * RunMessages collects the messages between the previous and the current time in the animation
 * manager's buffer; Tell has ActOn do each one and then informs the agent and the script manager.
 * Rewind applies the first pose and the opening messages directly.
 */
#include "Agents/ABC_ScriptManager.h"
#include "Agents/AnimatedAgent_K.h"
#include "Agents/ParticlesAgent_K.h"
#include "Animation/AnimFrame_K.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/TrackSound.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Lights/HFog_K.h"
#include "Scene/Lights/Light_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Node_K.h"
#include "Scene/Particles/Particles_K.h"

#include <cmath>

using enum AnimFrameFlag;

namespace {

constexpr float FirstMoment = 1e-6f;  ///< a span up to here holds what happens at the very start

template <class T>
T* ObjectAs(const Node_K& node, GeometryType type)
{
    return node.Object && node.Object->Type == type ? static_cast<T*>(node.Object) : nullptr;
}
Light_K* LightOf(const Node_K& node)
{
    return ObjectAs<Light_K>(node, GeometryType::Light);
}
HFog_K* FogOf(const Node_K& node)
{
    return ObjectAs<HFog_K>(node, GeometryType::HeightFog);
}
Omni_K* LampOf(const Node_K& node)
{
    return ObjectAs<Omni_K>(node, GeometryType::Omni);
}

template <class T, class U>
bool Put(const std::optional<T>& value, U& target)
{
    // An absent value leaves the target as it was, and the result tells the caller whether
    // anything was written.
    if (value)
        target = *value;
    return value.has_value();
}

void SwitchOn(Node_K& node, bool on)
{
    if (HFog_K* fog = FogOf(node))
        fog->Enabled = on;
    else if (LightOf(node) || LampOf(node))
        node.Object->Flags.Put(ObjectFlag::Enabled, on);
    // Fog and lights are part of the environment, so the root must hear of the switch; a lamp
    // isn't reported.
    if (FogOf(node) || LightOf(node))
        node.GetRootHandle()->Invalidate(NodeFlag::NewEnvironment);
}

void SetInWorld(Node_K& node, bool in)
{
    in ? node.InsertInWorld(true) : node.RemoveFromWorld(true);
}

}  // namespace

// ---- Poses -------------------------------------------------------------------------------------------------

void AnimFrame_K::Apply()
{
    Flags.Clear(Advanced);
    if (!IsRunning())
        return;
    // Running is cleared before the pose is applied, not instead of it, so the final pose still
    // reaches the node.
    if (Flags.Has(Finished))
        Flags.Clear(Running);
    ApplyNow();
}

void AnimFrame_K::ApplyNow()
{
    Node_K* const node = GetNode();
    if (node && !Flags.Has(NotApplied) && !node->Flags.Has(NodeFlag::MovesItself))
        ApplyAt(Time, *node);
}

AnimFrame_K::Pose AnimFrame_K::Evaluate(float time, const Node_K& node) const
{
    const auto evaluate = [time](const auto& track, auto& value) {
        // An empty track leaves its part of the pose absent, so ApplyAt doesn't overwrite what the
        // node has there.
        if (!track.IsEmpty())
            value = track.Evaluate(time);
    };
    Pose pose;
    evaluate(Position, pose.Position);
    evaluate(Rotation, pose.Rotation);
    evaluate(Scale, pose.Scale);
    // The path comes after the tracks because it builds on their position and rotation.
    if (!Paths.IsEmpty())
        FollowPath(time, node, pose);
    return pose;
}

void AnimFrame_K::FollowPath(float time, const Node_K& node, Pose& pose) const
{
    // Only the last path record counts, however many there are.
    const PathRecord&     path   = Paths[Paths.GetCount() - 1];
    const Node_K* const   place  = path.Node.Get();
    const Spline_K* const spline = place ? ObjectAs<Spline_K>(*place, GeometryType::Spline) : nullptr;
    if (!spline || spline->IsEmpty())
        return;

    // Without a share track the node sits at the end of the spline, facing forwards.
    bool  runsForward = true;
    float share       = 1;
    if (!PathShare.IsEmpty())
        share = K_Clamp(PathShare.EvaluateWithDirection(time, &runsForward), 0, 1);

    Node_K* const father   = node.Father;
    const Vec3f   point    = spline->WorldPositionAtDistance(*place, share);
    // The spline gives a world position, but a node's position is relative to its father. The
    // position track is then an offset: a path point of (5, 0, 0) and a track value of (0, 0, 2)
    // make (5, 0, 2).
    const Vec3f   inFather = father ? father->GetInvWorldMatrix().TransformPoint(point) : point;
    pose.Position          = pose.Position.value_or(Vec3f()) + inFather;
    if (!path.Turns || !(path.LookAhead > 0) || !(Duration > 0))
        return;

    // Looks a little further along in the direction of travel. With a share of 0.4, a LookAhead of
    // 0.5 and a Duration of 10 that is 0.45 forwards or 0.35 backwards. Duration was tested above,
    // as it divides here.
    float ahead = share + (runsForward ? path.LookAhead : -path.LookAhead) / Duration;
    // A closed spline goes on past its ends: 1.05 becomes 0.05, and -0.05 becomes 0.95.
    if (spline->IsClosed() && (ahead < 0 || ahead > 1))
        ahead -= std::floor(ahead);
    Vec3f way = spline->WorldPositionAtDistance(*place, ahead) - point;
    way.Normalize();
    if (path.Lock.x != 0)
        way.x = 0;
    if (path.Lock.y != 0)
        way.y = 0;
    if (path.Lock.z != 0)
        way.z = 1;
    if (!way.SafeNormalize())
        return;  // nowhere to look to: it keeps its rotation
    const Quat turn  = Quat::FromDirection(way, K_UpAxis);
    const Quat local = father ? father->GetInvRotation() * turn : turn;
    // The rotation track turns the node relative to its direction on the path, so the order of the
    // product matters.
    pose.Rotation    = pose.Rotation ? local * *pose.Rotation : local;
}

void AnimFrame_K::ApplyAt(float time, Node_K& node)
{
    Light_K* const light = LightOf(node);
    HFog_K* const  fog   = FogOf(node);
    Omni_K* const  lamp  = LampOf(node);
    const Pose     pose  = Evaluate(time, node);

    FlagSet<NodeFlag> changed;
    if (light || fog) {
        // Lights and fog keep their own place and rotation, so the pose goes into the object and
        // not the node. Put must run for each part, which is why the results are stored before
        // they are combined.
        const bool isMoved  = Put(pose.Position, light ? light->Position : fog->Position);
        const bool isTurned = Put(pose.Rotation, light ? light->Orientation : fog->Rotation);
        const bool isScaled = fog && Put(pose.Scale, fog->Scale);
        if (isMoved || isTurned || isScaled)
            changed.Set(NodeFlag::NewBounds);
    } else {
        if (pose.Position)
            node.SetPosition(*pose.Position);
        if (pose.Rotation)
            node.SetRotation(*pose.Rotation);
        // A node has one scale for all axes, so only x of the track is used.
        if (pose.Scale)
            node.SetScale(pose.Scale->x);
        if (pose.Position || pose.Rotation || pose.Scale)
            changed.Set(NodeFlag::Moved);
    }

    if (!Color.IsEmpty() && (light || fog || lamp)) {
        (light ? light->Color : fog ? fog->Color : lamp->Color) = Color.Evaluate(time);
        if (lamp)
            lamp->UpdateColor();
        changed.Set(NodeFlag::NewBounds);
    }
    if (!Ambient.IsEmpty() && light) {
        light->SetAmbient(Ambient.Evaluate(time));
        changed.Set(NodeFlag::NewBounds);
    }
    if (!changed.IsEmpty())
        node.Invalidate(changed);
}

void AnimFrame_K::RewindWithLinked()
{
    Rewind();
    for (const LinkKey& key : Links)
        for (const LinkKey::Entry& entry : key.Entries)
            if (entry.Target)
                entry.Target->Rewind();
}

void AnimFrame_K::Rewind()
{
    Delay = PreviousTime = Time = 0;
    Flags                       = Flags & FlagSet<AnimFrameFlag>::FromWord(0xFE58);
    if (Flags.Has(AutoStart))
        Flags.Set({ Started, Running, LinksActive });
    Node_K* const node = GetNode();
    if (!node)
        return;

    // This goes past the tests in ApplyNow, so even a node that moves itself takes the first pose;
    // its flag is cleared just below.
    ApplyAt(FirstMoment, *node);
    node->AddFlags(NodeFlag::WorldAnimated, true);
    node->ClearFlags(NodeFlag::MovesItself, false);
    // Only what happens at the very start is done here, and silently: no agent or script is told,
    // hence the index -1. The range test relies on the ids from MsgSwitchOn to MsgEnterWorld being
    // consecutive.
    for (const MessageTrack::Key& key : Messages.FindSpan(0, Messages.Keys.GetCount(), 0, FirstMoment, Duration + 1))
        for (const TrackMessage& message : key.Messages)
            if (message.Id >= MsgSwitchOn && message.Id <= MsgEnterWorld)
                ActOn(message, *node, -1);
            else if (message.Id == MsgNodeLeavesWorld || message.Id == MsgNodeEntersWorld)
                if (auto* const other = static_cast<Node_K*>(message.GetResource().GetObject()))
                    SetInWorld(*other, message.Id == MsgNodeEntersWorld);
    // Material animations are restarted for all keys, not just the opening ones, since a later one
    // may have been started before the rewind.
    for (const MessageTrack::Key& key : Messages.Keys)
        for (const TrackMessage& message : key.Messages)
            if (message.Id >= MsgPlayMaterialAnim && message.Id <= MsgTouchMaterialAnim)
                if (auto* const anim = static_cast<MaterialAnim_K*>(message.GetResource().GetObject()))
                    anim->Restart();
    node->UpdateTransform();
}

// ---- Messages ------------------------------------------------------------------------------------------------

void AnimFrame_K::RunMessages()
{
    if (Messages.Keys.IsEmpty())
        return;
    AnimationManager_K& manager = *gData.AnimationMgr;
    const int           first   = manager.PushRegMessage();
    Messages.Dispatch(PreviousTime, Time, Duration, manager.GetRegWriteBuffer());
    // The end is fixed before the loop, so messages that are added to the buffer while these are
    // told aren't told here too.
    const int end = manager.GetRegWriteBuffer().GetCount();
    for (int i = first; i < end; ++i)
        Tell(i);
}

void AnimFrame_K::Tell(int index)
{
    CollectedMessage& message = gData.AnimationMgr->GetRegWriteBuffer()[index];
    Node_K* const     node    = GetNode();
    if (!node)
        return;
    message.Node = node;
    if (!ActOn(message, *node, index))
        return;
    // The agent gets the message's index in the buffer as the value, from which it can find the
    // whole message.
    if (Agent_K* agent = node->AgentHdl.Get())
        SendMessage(message.Id, *agent, static_cast<float>(index));
    gData.ScriptMgr->OnAnimMessage(message);
}

/// False for a message that nobody else is to hear of.
bool AnimFrame_K::ActOn(const TrackMessage& message, Node_K& node, int index)
{
    const AnimationManager_K::Seeking& seek      = gData.AnimationMgr->Seek;
    Agent_K* const                     agent     = node.AgentHdl.Get();
    const Particles_K* const           particles = ObjectAs<Particles_K>(node, GeometryType::Particles);
    // While seeking, particles that don't loop can be spared: their emitter messages do nothing,
    // and the result at the end keeps every message of such a node from its agent and the script
    // manager.
    const bool                         isSpared  = seek.SparesEmitters && particles && !particles->HasEmitterFlags(EmitterFlag::Loops);

    BaseObject_K* const resource = message.GetResource().GetObject();
    switch (message.Id) {
    case MsgSwitchOn:
    case MsgSwitchOff: SwitchOn(node, message.Id == MsgSwitchOn); break;
    case MsgLeaveWorld:
    case MsgEnterWorld: SetInWorld(node, message.Id == MsgEnterWorld); break;
    case MsgResetEmitter:
    case MsgRestartEmitter:
    case MsgStopEmitter:
    case MsgStartEmitter:
        if (auto* const emitter = particles && !isSpared ? dynamic_cast<ParticlesAgent_K*>(agent) : nullptr) {
            if (message.Id == MsgResetEmitter)
                emitter->Reset();
            else if (message.Id == MsgRestartEmitter)
                emitter->Restart();
            else if (message.Id == MsgStopEmitter)
                emitter->StopEmitting();
            else
                emitter->Start();
        }
        break;
    case MsgStartSound:
        // A sound that is muted or doesn't start goes no further, so nobody hears of a sound that
        // isn't there.
        if (seek.MutesSounds || !K_StartTrackSound(message, &node))
            return false;
        break;
    case MsgStopSound:
        if (seek.MutesSounds)
            return false;
        K_StopTrackSound(message, &node);
        break;
    case MsgNodeLeavesWorld:
    case MsgNodeEntersWorld:
        if (auto* const other = static_cast<Node_K*>(resource)) {
            SetInWorld(*other, message.Id == MsgNodeEntersWorld);
            // The other node's agent is told here because Tell only informs the agent of the
            // animated node.
            if (Agent_K* otherAgent = other->AgentHdl.Get())
                SendMessage(message.Id, *otherAgent, static_cast<float>(index));
        }
        break;
    case MsgPlayAnim:
        // An agent without this flag isn't animated here, but still gets the message through Tell.
        if (auto* const animated = dynamic_cast<AnimatedAgent_K*>(agent); animated && agent->AgentFlags.Has(AgentFlag::AnimatesByMessage))
            if (PlayAnim_K* player = animated->GetPlayAnim())
                player->PlayAnim(HandleTo<Animation_K>(message.GetResource()), 0, true, 0);
        break;
    case MsgPlayMaterialAnim:
    case MsgStopMaterialAnim:
        if (auto* const anim = static_cast<MaterialAnim_K*>(resource))
            message.Id == MsgPlayMaterialAnim ? static_cast<void>(anim->Play()) : anim->Stop();
        break;
    }
    return !isSpared;
}
