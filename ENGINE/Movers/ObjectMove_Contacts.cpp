// Whom a mover meets on its way: trigger volumes, and the parts of others that it brushes past.

#include "Movers/ObjectMove_K.h"

#include "Agents/AnimatedAgent_K.h"
#include "Agents/Messages.h"
#include "Agents/VolumeAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

/// Volumes hear of their own contacts, so their nodes' trees don't tell them a second time.
constexpr uint32_t SkipVolumes = 1u << static_cast<int>(GeometryType::CollisionVol);

VolumeAgent_K* AgentOf(const Node_K& node)
{
    return dynamic_cast<VolumeAgent_K*>(node.AgentHdl.Get());
}

void Reply(Agent_K& owner, std::optional<int> message, Node_K& volumeNode, bool toTree)
{
    if (!message)
        return;
    if (Agent_K* agent = volumeNode.AgentHdl.Get())
        owner.SendMessage(*message, *agent, 0);
    if (toTree)
        owner.SendMessageToNodeTree(volumeNode, *message, 0, SkipVolumes, false);
}

void TellLeft(Node_K& node, HandleTo<Agent_K> owner)
{
    VolumeAgent_K* const agent = AgentOf(node);
    if (!agent)
        return;
    const CollisionVol_K* const volume  = agent->GetVolume();
    const int                   message = volume && volume->LeaveMessage ? volume->LeaveMessage : MsgLeft;
    agent->OnLeave(owner);
    if (VolumeAgent_K* still = AgentOf(node); still && owner) {
        still->SendMessage(message, *owner.Get(), 0);
        Reply(*owner.Get(), owner->GetLeaveReplyMsg(), node, true);
    }
}

}  // namespace

void ObjectMove_K::UpdateVolumeContacts(SeadZone_K& zone, bool repeat, int item)
{
    const auto              sphere = GetCollisionShape(MoverShape::Collect, item);
    const HandleTo<Agent_K> owner  = Owner;
    if (!sphere || !owner)
        return;
    std::array<CollisionHit_K, NodeList_K::Capacity> found;
    const int count = zone.GetWorld().QuerySweptSphereInZone(zone, *sphere, -K_UpAxis, 1, found, { 0, HitKind::VolumeBox }, {});
    const std::span<CollisionHit_K> hits(found.data(), static_cast<size_t>(count));

    // Any of these may make an agent go, so each is looked up again before it speaks.
    std::array<bool, NodeList_K::Capacity> wasInside{};
    for (int i = GetBody(item).Volumes.GetCount() - 1; i >= 0; --i) {
        if (i >= GetBody(item).Volumes.GetCount())
            continue;  // a volume has put the mover elsewhere
        Node_K* const node = GetBody(item).Volumes[i].Get();
        const auto    hit  = std::find_if(hits.begin(), hits.end(), [&](const CollisionHit_K& each) { return node && each.Node == node; });
        if (hit != hits.end()) {
            wasInside[static_cast<size_t>(hit - hits.begin())] = true;
            if (VolumeAgent_K* const agent = AgentOf(*node))
                agent->OnStay(owner);
            continue;
        }
        GetBody(item).Volumes.Remove(i);
        if (node)
            TellLeft(*node, owner);
    }

    for (size_t i = 0; i < hits.size() && owner; ++i) {
        if (wasInside[i] && !repeat)
            continue;
        Node_K& node = *hits[i].Node;
        if (!wasInside[i])
            GetBody(item).Volumes.Add(&node);
        VolumeAgent_K* const agent = AgentOf(node);
        if (!agent)
            continue;
        const CollisionVol_K* const volume     = agent->GetVolume();
        const int                   ownMessage = volume ? volume->EnterMessage : 0;
        if (repeat)
            agent->OnEnter(owner);
        else
            agent->ActivateVolume(owner);
        VolumeAgent_K* const still = AgentOf(node);
        if (!still || !owner)
            continue;
        still->SendMessage(ownMessage ? ownMessage : repeat ? MsgIsInside : MsgEntered, *owner.Get(), 0);
        if (!repeat || ownMessage)
            Reply(*owner.Get(), owner->GetEnterReplyMsg(), node, !repeat);
    }
}

void ObjectMove_K::LeaveVolumes()
{
    const HandleTo<Agent_K> owner   = GetOwner();
    const NodeList_K        volumes = std::exchange(GetBody().Volumes, {});
    for (int i = 0; i < volumes.GetCount() && owner; ++i)
        if (Node_K* const node = volumes[i].Get())
            TellLeft(*node, owner);
}

void ObjectMove_K::PushDynamicAnims(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, int item)
{
    const auto    sphere = GetCollisionShape(MoverShape::Strength, item);
    ContactList_K contacts;
    if (!sphere
        || !zone.GetWorld().QuerySphereInZone(zone, *sphere, contacts, { SurfaceFlag::Swings, HitKind::LodShapes }, { 0, HitKind::Patch }))
        return;
    const float strength = 20 * K_MaxFloat(Vec3f::Distance(from, to), sphere->w);
    for (const Contact_K& contact : contacts) {
        auto* const agent = contact.Node ? dynamic_cast<AnimatedAgent_K*>(contact.Node->AgentHdl.Get()) : nullptr;
        if (!agent || !agent->AgentFlags.Has(AgentFlag::AnimationPlayer))
            return;
        if (PlayAnim_K* player = agent->GetPlayAnim())
            player->AddForceSphere(*sphere, strength);
    }
}

void ObjectMove_K::CheckVolumes(World_K& world, bool repeat)
{
    SeadZone_K zone(world);
    UpdateVolumeContacts(zone, repeat);
}
