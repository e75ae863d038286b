// Objects that a creature carries on its bones.

#include "Creatures/Creatures_G.h"

#include "Animation/Skel_K.h"
#include "Games/Game_K.h"

void Creatures_G::Attachment::PutInWorld(bool inWorld) const
{
    // The flag equals the wish exactly when something has to change, so repeated calls do nothing.
    if (!Node || Node->Flags.Has(NodeFlag::OutOfWorld) != inWorld)
        return;
    if (inWorld)
        Node->InsertInWorld(false);
    else
        Node->RemoveFromWorld(false);
}

// Changes every record of that name, since one object may hang on several bones.
template <class Change>
void Creatures_G::ChangeAttachments(Name_K object, Change change)
{
    for (Attachment& attachment : Attachments)
        if (attachment.Name == object)
            change(attachment);
}

// An object that was attached to this bone before is only switched on again; a new agent is added
// just for a new pair of bone and name.
void Creatures_G::AttachObject(int bone, Name_K object)
{
    for (Attachment& attachment : Attachments) {
        if (attachment.Bone == bone && attachment.Name == object) {
            attachment.Active = true;
            attachment.PutInWorld(true);
            return;
        }
    }

    const Skel_K* const skeleton = GetSkeleton();
    // Tested before the object is added, so that no agent is created for a bone that doesn't
    // exist.
    if (!Game || !skeleton || !skeleton->GetBone(bone))
        return;
    const HandleTo<Agent_K> agent =
        Game->AddObject(object, K_NameCrc("Agent_K"), nullptr, { NodeFlag::LitByGround, NodeFlag::NeverCollides }, {});
    if (!agent)
        return;
    agent->AgentFlags.Set(AgentFlag::StaysInactive);
    agent->AgentFlags.Clear(AgentFlag::KeepsRunning);
    agent->Deactivate();

    Attachment attachment;
    attachment.Agent = agent;
    attachment.Node  = agent->GetNode();
    attachment.Bone  = bone;
    attachment.Name  = object;
    attachment.PutInWorld(false);  // until it has its place
    Attachments.Add(attachment);
}

// Keeps the record and its agent, so that AttachObject can bring the object back. DetachAll is
// what removes the agents.
void Creatures_G::DetachObject(Name_K object)
{
    ChangeAttachments(object, [](Attachment& attachment) {
        attachment.Active = false;
        attachment.PutInWorld(false);
    });
}

void Creatures_G::HideAttachments()
{
    // DetachObject changes records but not the list, so the loop can go on; a name that occurs
    // twice is merely handled twice.
    for (const Attachment& attachment : Attachments)
        DetachObject(attachment.Name);
}

void Creatures_G::DetachAll()
{
    // The list is emptied before the first agent goes, so whatever the removal sets off finds no
    // attachments. Agents that have already left their game are passed over.
    for (const Attachment& attachment : std::exchange(Attachments, {}))
        if (Game && attachment.Agent && attachment.Agent->GetGame())
            Game->RemoveAgent(attachment.Agent);
}

// Unlike DetachObject this leaves the node in the world: switched off, the object just stops
// following its bone.
void Creatures_G::SetAttachmentActive(Name_K object, bool active)
{
    ChangeAttachments(object, [&](Attachment& attachment) { attachment.Active = active; });
}

void Creatures_G::SetAttachmentOffset(Name_K object, const Vec3f& offset)
{
    ChangeAttachments(object, [&](Attachment& attachment) { attachment.Offset = offset; });
}

void Creatures_G::SetAttachmentRotation(Name_K object, const Quat& rotation)
{
    ChangeAttachments(object, [&](Attachment& attachment) { attachment.Rotation = rotation; });
}

HandleTo<Agent_K> Creatures_G::GetAttachedAgent(Name_K object) const
{
    const Attachment* const found = std::ranges::find(Attachments, object, &Attachment::Name);
    // With several objects of one name, the first one attached counts.
    return found != Attachments.end() ? found->Agent : HandleTo<Agent_K>();
}

bool Creatures_G::IsShowingXBoxItem() const
{
    const HandleTo<Agent_K> item = GetAttachedAgent(K_NameCrc("IT_XBOX_X"));
    // A detached item still has its agent, so the world flag decides.
    return item && item->GetNode() && !item->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
}

void Creatures_G::UpdateAttachments()
{
    const Skel_K* const skeleton = Attachments.IsEmpty() ? nullptr : GetSkeleton();
    if (!skeleton)
        return;
    for (const Attachment& attachment : Attachments) {
        // A creature out of the world takes its objects with it. Their Active flags stay, so they
        // return together with it.
        if (Node->Flags.Has(NodeFlag::OutOfWorld))
            attachment.PutInWorld(false);
        else if (attachment.Active)
            PlaceAttachment(attachment, *Node.Get(), *skeleton);
    }
}

void Creatures_G::PlaceAttachment(const Attachment& attachment, const Node_K& carrier, const Skel_K& skeleton) const
{
    constexpr float leastScale = 0.001f;

    const BoneNode_K* const bone = skeleton.GetBone(attachment.Bone);
    Node_K* const           node = attachment.Node.Get();
    if (!bone || !node)
        return;
    // The bone's matrix counts within the carrier, so the point passes through the bone's matrix
    // first and the carrier's second. The scale applies to the offset only: 0.2 at a scale of 1.5
    // lies 0.3 from the bone.
    const Vec3f onBone = bone->GetWorldMatrix().TransformPoint(attachment.Offset * K_MaxFloat(AttachmentScale, leastScale));
    node->SetWorldPositionRotation(carrier.GetWorldMatrix().TransformPoint(onBone),
                                   carrier.WorldRot * bone->WorldRotation * attachment.Rotation);
    node->LightEnv = carrier.LightEnv;
    node->FogEnv   = carrier.FogEnv;
    // Only after it has its place, or it could show up for a moment where it was before.
    attachment.PutInWorld(true);
    node->UpdateTransform();
}
