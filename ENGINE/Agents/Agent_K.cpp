/*
 * Ties an agent to its scene node and its game, and gives it sounds and messages. SetNode links
 * agent and node both ways and can look up the sound set that the sound calls then pass to the
 * sound manager; leaving the game undoes both links. Reset and leaving both empty the messages,
 * but only Reset triggers the default event again.
 */
#include "Agents/Agent_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

#include <algorithm>

// The order matters: old messages go first so that no restarted behaviour sees them, and the
// default event comes last because the behaviour reset would otherwise drop what it starts.
void Agent_K::Reset()
{
    FlushMessages(true);
    ResetBehaviorsUnlessKept(KeepEvents);
    AgentFlags.Clear(AgentFlag::Thrown);
    TriggerEvent(EventDefault);
}

void Agent_K::SetNode(HandleTo<Node_K> node)
{
    Node                = node;
    Node_K* const bound = node.Get();
    if (!bound)
        return;
    bound->AgentHdl = this;
    // Without the flag, the sound manager or an object on the node, SoundSet stays as it was, at
    // first -1.
    if (const Object_K* object = bound->Object; object && gData.SoundMgr && AgentFlags.Has(AgentFlag::SoundSetOfNode))
        gData.SoundMgr->FindEntry(object->GetNameId(), gData.ClassMgr->GetNameId(object->GetHandle()), SoundSet);
}

void Agent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    if (Node_K* node = Node.Get()) {
        // Sounds stop while Node is still set, since StopAllSounds finds their owner through it.
        StopAllSounds();
        node->AgentHdl = {};
    }
    Node = {};
    Game = {};
    FlushMessages(true);
}

// ---- Sounds ------------------------------------------------------------------------------------------

const Node_K* Agent_K::SourceOf(const Node_K* owner) const
{
    return owner ? owner : Node.Get();
}

int Agent_K::PlaySound(Name_K sound, FlagSet<StartFlag> flags, const Node_K* owner, SoundBone bone)
{
    return gData.SoundMgr->PlaySoundOfSet(SourceOf(owner), SoundSet, sound, flags, bone);
}

void Agent_K::StopSound(Name_K sound, const Node_K* owner)
{
    gData.SoundMgr->StopSoundOfSet(SourceOf(owner), SoundSet, sound);
}

void Agent_K::SetSoundPitch(Name_K sound, float ratio, const Node_K* owner, SoundBone bone)
{
    gData.SoundMgr->SetSoundPitchOfSet(SourceOf(owner), SoundSet, sound, ratio, bone);
}

void Agent_K::SetSoundVolume(Name_K sound, float volume, const Node_K* owner, SoundBone bone)
{
    gData.SoundMgr->SetSoundVolumeOfSet(SourceOf(owner), SoundSet, sound, volume, bone);
}

bool Agent_K::IsSoundPlaying(Name_K sound, const Node_K* owner, SoundBone bone) const
{
    return gData.SoundMgr->IsSoundOfSetPlaying(SourceOf(owner), SoundSet, sound, bone);
}

uint8_t Agent_K::GetSoundFlags(Name_K sound) const
{
    return gData.SoundMgr->GetSoundFlagsOfSet(SoundSet, sound);
}

void Agent_K::StopAllSounds(bool onlyLoops)
{
    if (const Node_K* node = Node.Get(); node && gData.SoundMgr)
        gData.SoundMgr->StopSoundsOfOwner(*node, onlyLoops);
}

void Agent_K::SetVisibleInViewport(int viewport, bool visible)
{
    if (Node_K* node = Node.Get())
        node->SetVisibleInViewport(viewport, visible, false);
}

void Agent_K::SetSkelPartVisible(Name_K part, int viewport, bool visible)
{
    // A set part flag hides the part, so showing it means clearing the flag.
    if (Skel_K* const skeleton = Node ? PlayAnim_K::FindSkeleton(*Node.Get()) : nullptr)
        visible ? skeleton->ClearPartFlag(part, viewport) : skeleton->SetPartFlag(part, viewport);
}

// ---- Messages and events -----------------------------------------------------------------------------

bool Agent_K::FlushMessages(bool cancelDelayed)
{
    if (cancelDelayed)
        gData.ScriptMgr->CancelDelayedMessagesTo(*this);
    return DropAllMessages();
}

void Agent_K::SendMessageToNodeTree(Node_K& node, int id, float value, uint32_t skippedTypes, bool withBrothers)
{
    for (Node_K* each = &node; each; each = withBrothers ? each->NextBrother : nullptr) {
        Agent_K* const agent     = each->AgentHdl.Get();
        // The type picks one of 32 bits: a mask of 0x5 skips types 0 and 2, and a type 34 would
        // share bit 2. A skipped node gets no message itself, but its sons are still visited.
        const bool     isSkipped = each->Object && (skippedTypes >> (static_cast<int>(each->Object->Type) % 32) & 1) != 0;
        if (agent && !isSkipped)
            SendMessage(id, *agent, value);
        // Sons are walked with their brothers, or only the first son of each node would be
        // reached. The caller's withBrothers concerns the top level alone.
        if (each->FirstSon)
            SendMessageToNodeTree(*each->FirstSon, id, value, skippedTypes, true);
    }
}

bool Agent_K::IsKeptEvent(int event) const
{
    return std::find(KeepEvents.begin(), KeepEvents.end(), event) != KeepEvents.end();
}

void Agent_K::AddKeepEvent(int event)
{
    if (!IsKeptEvent(event))
        KeepEvents.Add(event);
}
