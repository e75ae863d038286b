/*
 * Gives an agent a throwing mover and follows its flight with one behaviour. MsgThrow starts it
 * and sets the Thrown flag, MsgThrowEnded ends it, and the first touch in between uses up the hit
 * messages.
 */
#include "Agents/Throwable_K.h"

#include "Agents/Messages.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectThrow_K.h"

Throwable_K::Throwable_K()
{
    // Init looks at ThrownMover to decide on the ObjectThrow_K; a child that clears it gets none
    // from here.
    AgentFlags.Clear(AgentFlag::ObjectMover);
    AgentFlags.Set(AgentFlag::ThrownMover);
}

void Throwable_K::Init()
{
    MovingAgent_K::Init();
    ClearHitMsgs();
    if (AgentFlags.Has(AgentFlag::ThrownMover))
        SetMover(gData.ClassMgr->New<ObjectThrow_K>("ObjectThrow_K"));
}

void Throwable_K::Reset()
{
    MovingAgent_K::Reset();
    ClearHitMsgs();
}

void Throwable_K::ClearHitMsgs()
{
    SetHitMsg(0);
    SetHitByMsg(0);
}

ThrowParams Throwable_K::GetThrowParams() const
{
    ThrowParams params;
    params.GroundBounce = 0;
    // The second speed and pitch equal the first, so both give the same level throw at 12.
    params.Speed = params.SecondSpeed = 12;
    params.Pitch = params.SecondPitch = 0;
    return params;
}

int Throwable_K::RunThrown(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents:
        entry.AddStartEvent(EventDefault);
        entry.AddStartEvent(EventCheckThrown);
        entry.AddStopEvent(EventThrown);
        return 1;
    case BehaviorCode::CanStart: return GetMessage(MsgThrow);
    case BehaviorCode::Start:
        OnThrownStart();
        AgentFlags.Set(AgentFlag::Thrown);
        return 1;
    case BehaviorCode::Finished: return GetMessage(MsgThrowEnded);
    case BehaviorCode::End:
        OnThrownEnd();
        AgentFlags.Clear(AgentFlag::Thrown);
        return 1;
    case BehaviorCode::Test:
        // The first touch after the thrower has let go.
        return !GetMessage(MsgThrow) && (GetMessage(MsgTouch) || GetMessage(MsgContact)) && !(GetMover() && GetMover()->Partner);
    // The hit messages count for one touch only: both become 0, which the getters report as no
    // message, so whatever it touches next gets none.
    case BehaviorCode::Action: ClearHitMsgs(); return 1;
    default: return NotHandled;
    }
}
