#include "Agents/AnimatedAgent_K.h"

#include "Agents/Game_K.h"

ClassBehaviors AnimatedMsgAgent_K::ClassTable{ &Agent_K::ClassTable };
ClassBehaviors AnimatedAgent_K::ClassTable{ &AnimatedMsgAgent_K::ClassTable };

AnimatedAgent_K::AnimatedAgent_K()
{
    AgentFlags.Set({ AgentFlag::AnimationPlayer, AgentFlag::SequencePlayer, AgentFlag::SkeletonOverlaps, AgentFlag::SoundSetOfNode });
}

void AnimatedAgent_K::Reset()
{
    AnimatedMsgAgent_K::Reset();
    SetImpactMsg(0);
}

void AnimatedAgent_K::OnRegisterInGame(HandleTo<Game_K> game)
{
    AnimatedMsgAgent_K::OnRegisterInGame(game);
    if (game)
        game->AddClipNode(Node);
}

void AnimatedAgent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    if (game)
        game->RemoveClipNode(Node);
    AnimatedMsgAgent_K::OnUnRegisterFromGame(game);
}
