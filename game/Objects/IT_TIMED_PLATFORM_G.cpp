/*
 * Runs a platform through a cycle of falling, being gone and coming back, as two behaviors that
 * replace each other. CycleBehavior waits for the player and is driven by two delayed messages;
 * RearmBehavior waits for the return to end and requests the cycle again.
 */
#include "Objects/IT_TIMED_PLATFORM_G.h"

#include "Scene/Node_K.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"

namespace {

// Seconds after the step.
constexpr float GivesWayAfter = 1;
constexpr float ReturnsAfter  = 5;

}  // namespace

void IT_TIMED_PLATFORM_G::Reset()
{
    AnimatedAgent_K::Reset();
    SetSolid(true);  // the message that would have brought it back is gone
}

int IT_TIMED_PLATFORM_G::CycleBehavior(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::CanStart: return GetMessage(MsgPlayerEnters);
    case BehaviorCode::Start:
        PlayAnim(Anim::Fall);
        // Both delays count from the step: the board stops being solid at 1 second and returns at
        // 5, so it is gone for 4.
        SendDelayedMessage(MsgVanish, *this, GivesWayAfter);
        SendDelayedMessage(MsgTick, *this, ReturnsAfter);
        return 1;
    case BehaviorCode::Test: return GetMessage(MsgVanish);
    case BehaviorCode::Action: SetSolid(false); return 1;
    case BehaviorCode::Finished: return GetMessage(MsgTick);
    case BehaviorCode::End:
        // If the animation can't be played, the message is sent directly; without it RearmBehavior
        // would wait for ever.
        if (!PlayAnimWithMessage(Anim::PlatformReturn, MsgPlatformBack, 0, 0))
            SendMessage(MsgPlatformBack, *this);
        SetSolid(true);
        // While RearmBehavior has taken over, a step on the board starts no new fall.
        CancelBehavior(*entry.Handler);
        RequestBehavior(K_Behavior<&IT_TIMED_PLATFORM_G::RearmBehavior>);
        return 1;
    default: return NotHandled;
    }
}

int IT_TIMED_PLATFORM_G::RearmBehavior(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::CanStart: return GetMessage(MsgPlatformBack);
    case BehaviorCode::Start:
        CancelBehavior(*entry.Handler);
        RequestBehavior(K_Behavior<&IT_TIMED_PLATFORM_G::CycleBehavior>);
        return 1;
    default: return NotHandled;
    }
}

void IT_TIMED_PLATFORM_G::SetSolid(bool solid)
{
    // This touches queries alone; how the board looks is left to the animations.
    if (Node)
        Node->Flags.Put(NodeFlag::InQueries, solid);
}
