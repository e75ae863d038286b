/*
 * Gives an agent its animation players and turns animation names into calls on them. SetNode makes
 * the players and finds the animation set, registering starts animation 0 and hands the player to
 * the game, and leaving the game drops both handles, so the node has to be set before the agent is
 * registered. A named request goes through GetAnim and on to the sequence player; only Play can
 * fall back on the animation player. Without players, requests do nothing or answer false.
 */
#include "Agents/AnimatedAgent_K.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/SequenceAnim_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

namespace {

/// The animations of what the node shows; -1: none.
int FindAnimSet(const Node_K& node)
{
    // Stays -1 when the node shows no object or there is no animation manager, so callers that
    // check for 0 or more never look up a resource without a set.
    int set = -1;
    if (const Object_K* object = node.Object; object && gData.AnimationMgr)
        gData.AnimationMgr->FindEntry(object->GetNameId(), gData.ClassMgr->GetNameId(object->GetHandle()), set);
    return set;
}

AnimPlayParams Ask(HandleTo<Animation_K> anim, int message = 0, float value = 0)
{
    AnimPlayParams params;
    params.Anim       = anim;
    params.EndMessage = message;
    params.EndValue   = value;
    return params;
}

}  // namespace

AnimatedAgent_K::AnimatedAgent_K()
{
    // SetNode reads the player flags, so a child that wants other players has to change them
    // before it gets its node.
    AgentFlags.Set({ AgentFlag::AnimationPlayer, AgentFlag::SequencePlayer, AgentFlag::SkeletonOverlaps, AgentFlag::SoundSetOfNode });
}

void AnimatedAgent_K::Init()
{
    AnimatedMsgAgent_K::Init();
    SetImpactMsg(0);
}

bool AnimatedAgent_K::MarkUsed()
{
    // The mark goes on to the players only when the parent class answers true.
    if (!AnimatedMsgAgent_K::MarkUsed())
        return false;
    gData.ClassMgr->MarkUsedIfUnmarked(AnimPlayerHdl);
    gData.ClassMgr->MarkUsedIfUnmarked(SequenceHdl);
    return true;
}

void AnimatedAgent_K::Activate()
{
    if (AnimPlayerHdl && !AgentFlags.Has(AgentFlag::StaysInactive))
        AnimPlayerHdl->Activate();
}

void AnimatedAgent_K::Deactivate()
{
    if (AnimPlayerHdl && !AgentFlags.Has(AgentFlag::KeepsRunning))
        AnimPlayerHdl->Deactivate();
}

void AnimatedAgent_K::Reset()
{
    AnimatedMsgAgent_K::Reset();
    SetImpactMsg(0);
    StopAllSequences(true);
    if (AnimPlayerHdl)
        AnimPlayerHdl->Reset();
    // Comes last, since stopping the sequences and resetting the player would undo it.
    PlayAnim(0);
}

void AnimatedAgent_K::SetNode(HandleTo<Node_K> node)
{
    AnimatedMsgAgent_K::SetNode(node);
    // A node that isn't animated gets no player and its set isn't looked up, so on a new agent
    // GetAnim finds nothing and Play answers false.
    if (!node || !AgentFlags.Has(AgentFlag::AnimationPlayer) || !node->Flags.Has(NodeFlag::Animated))
        return;

    AnimPlayerHdl = gData.ClassMgr->New<PlayAnim_K>("PlayAnim_K");
    if (!AnimPlayerHdl)
        return;
    if (AgentFlags.Has(AgentFlag::SequencePlayer)) {
        // Read when the sequence player is made: setting MixedSequences afterwards doesn't change
        // the kind of player made here.
        const bool isMixed = AgentFlags.Has(AgentFlag::MixedSequences);
        SequenceHdl        = gData.ClassMgr->New<SequenceAnim_K>(isMixed ? "SequenceMixAnim_K" : "SequenceAnim_K");
        SequenceHdl->SetPlayer(AnimPlayerHdl);
        SequenceHdl->Owner = HandleTo<ABC_Agent>(this);
    }
    // A failed lookup gives -1 and leaves the former set in use.
    if (const int set = FindAnimSet(*node.Get()); set >= 0)
        AnimSet = set;
    AnimPlayerHdl->SetNode(node);
}

void AnimatedAgent_K::OnRegisterInGame(HandleTo<Game_K> game)
{
    AnimatedMsgAgent_K::OnRegisterInGame(game);
    // Runs before the game is checked, so the idle animation is asked for even with an empty game
    // handle.
    PlayAnim(0);
    if (!game)
        return;
    if (AnimPlayerHdl)
        game->AddAnimPlayer(AnimPlayerHdl);
    game->AddClipNode(Node);
}

void AnimatedAgent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    if (game) {
        if (AnimPlayerHdl)
            game->RemoveAnimPlayer(AnimPlayerHdl);
        game->RemoveClipNode(Node);
    }
    // The parent's part comes after the removals because Agent_K clears Node, which RemoveClipNode
    // needs. The handles go last, once the game has been told to let go of the player.
    AnimatedMsgAgent_K::OnUnRegisterFromGame(game);
    SequenceHdl   = {};
    AnimPlayerHdl = {};
}

PlayAnim_K* AnimatedAgent_K::GetPlayAnim() const
{
    return AnimPlayerHdl.Get();
}

SequenceAnim_K* AnimatedAgent_K::GetSequence() const
{
    return SequenceHdl.Get();
}

// ---- Animations --------------------------------------------------------------------------------------------

HandleTo<Animation_K> AnimatedAgent_K::GetAnim(Name_K name) const
{
    return AnimSet < 0 ? HandleTo<Animation_K>() : HandleTo<Animation_K>(gData.AnimationMgr->FindResource(AnimSet, name));
}

HandleTo<Animation_K> AnimatedAgent_K::GetAnimOfNode(const Node_K& node, Name_K name)
{
    const int set = FindAnimSet(node);
    return set < 0 ? HandleTo<Animation_K>() : HandleTo<Animation_K>(gData.AnimationMgr->FindResource(set, name));
}

bool AnimatedAgent_K::Play(HandleTo<Animation_K> anim, int layer, bool blend)
{
    if (!anim || !AnimPlayerHdl)
        return false;
    if (SequenceHdl) {
        AnimPlayParams params = Ask(anim);
        params.Blend          = blend;
        SequenceHdl->PlayNow(params, layer);
    } else {
        AnimPlayerHdl->PlayAnim(anim, 0, blend, 0);
    }
    return true;
}

bool AnimatedAgent_K::PlayAnim(Name_K name, int layer)
{
    return Play(GetAnim(name), layer, true);
}

bool AnimatedAgent_K::PlayAnimNoBlend(Name_K name, int layer)
{
    return Play(GetAnim(name), layer, false);
}

bool AnimatedAgent_K::PlayAnimHandle(HandleTo<Animation_K> anim, int layer)
{
    return Play(anim, layer, true);
}

bool AnimatedAgent_K::PlayAnimWithMessage(Name_K name, int message, int layer, float value)
{
    return PlayAnimHandleWithMessage(GetAnim(name), message, layer, value);
}

bool AnimatedAgent_K::PlayAnimHandleWithMessage(HandleTo<Animation_K> anim, int message, int layer, float value)
{
    // Unlike Play, this has no fallback for a missing sequence player: the end message travels in
    // that player's parameters, so without one the animation isn't started at all.
    if (!anim || !SequenceHdl)
        return false;
    SequenceHdl->PlayNow(Ask(anim, message, value), layer);
    return true;
}

bool AnimatedAgent_K::AppendAnimWithMessage(Name_K name, int message, int layer, float value)
{
    const HandleTo<Animation_K> anim = GetAnim(name);
    if (!anim || !SequenceHdl)
        return false;
    SequenceHdl->Append(Ask(anim, message, value), layer);
    return true;
}

bool AnimatedAgent_K::SetNextAnimWithMessage(Name_K name, int message, int layer, float value)
{
    const HandleTo<Animation_K> anim = GetAnim(name);
    if (!anim || !SequenceHdl)
        return false;
    SequenceHdl->SetNext(Ask(anim, message, value), layer);
    return true;
}

void AnimatedAgent_K::PlaySequence(const AnimPlayParams& params, int layer)
{
    // The caller fills in Anim itself, and isn't told when there is no sequence player to take the
    // request.
    if (SequenceHdl)
        SequenceHdl->PlayNow(params, layer);
}

void AnimatedAgent_K::QueueSequence(const AnimPlayParams& params, int layer)
{
    if (SequenceHdl)
        SequenceHdl->Append(params, layer);
}

void AnimatedAgent_K::SetNextSequence(const AnimPlayParams& params, int layer)
{
    if (SequenceHdl)
        SequenceHdl->SetNext(params, layer);
}

void AnimatedAgent_K::StopSequence(int layer, bool playStop)
{
    if (SequenceHdl)
        SequenceHdl->Stop(layer, playStop);
}

void AnimatedAgent_K::SetLayerPlayOnce(int layer)
{
    if (AnimPlayerHdl)
        AnimPlayerHdl->SetLayerPlayOnce(layer);
}

void AnimatedAgent_K::SetLayerBlendDuration(float duration, int layer)
{
    // The player takes the layer first, the reverse of this method's order.
    if (AnimPlayerHdl)
        AnimPlayerHdl->SetLayerBlendDuration(layer, duration);
}
