/*
 * Switches between an idle and a reaction animation by messages: MsgReact starts the reaction, and
 * a MsgCalm that the agent sends itself, delayed by the reaction's duration, brings the idle back.
 */
#include "Agents/SkinAgent_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Animation/PlayAnim_K.h"
#include "Kernel/Globals_K.h"

namespace {

// Names in the model's set of animations.
constexpr Name_K Idle     = 0;
constexpr Name_K Reaction = 5;

}  // namespace

SkinAgent_K::SkinAgent_K()
{
    AgentFlags.Clear(AgentFlag::SequencePlayer);
    AgentFlags.Set(AgentFlag::Skin);
}

int SkinAgent_K::RunSkin(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::Finished: return GetMessage(MsgCalm) && !GetMessage(MsgReact);
    case BehaviorCode::End: PlayAnim(Idle); return 1;
    case BehaviorCode::Test: return GetMessage(MsgReact);
    case BehaviorCode::Action:
        // A calm message from an earlier touch would cut the new reaction short. With a duration
        // of 2 and touches at 0 and 1.5, calm comes at 3.5, not at 2.
        gData.ScriptMgr->CancelDelayedMessagesTo(*this, MsgCalm);
        if (const HandleTo<Animation_K> reaction = GetAnim(Reaction)) {
            PlayAnim(Reaction);
            SendDelayedMessage(MsgCalm, *this, reaction->Duration);
        }
        return 1;
    default: return NotHandled;
    }
}
