#include "Agents/StreamAgent_K.h"

#include "Kernel/DbPath_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/ClassManager_K.h"
#include "Resources/StreamFile_K.h"

namespace {

/// Runs while a bigfile loads, and reacts to one message.
template <int Message, void (StreamAgent_K::*React)()>
int WaitForMessage(ABC_Agent& agent, int code, BehaviorEntry* entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents:
        entry->AddStartEvent(EventRunningStream);
        return 1;
    case BehaviorCode::Test:
        return agent.GetMessage(Message);
    case BehaviorCode::Action:
        (static_cast<StreamAgent_K&>(agent).*React)();
        return 1;
    default:
        return NotHandled;
    }
}

} // namespace

ClassBehaviors StreamAgent_K::ClassTable;

const BehaviorHandler StreamAgent_K::FinishedBehavior{ &WaitForMessage<86, &StreamAgent_K::OnFinished> };
const BehaviorHandler StreamAgent_K::CancelStreamBehavior{ &WaitForMessage<93, &StreamAgent_K::OnCancel> };
const BehaviorHandler StreamAgent_K::ResumeBehavior{ &WaitForMessage<88, &StreamAgent_K::ResumeStream> };
const BehaviorHandler StreamAgent_K::StepReachedBehavior{ &WaitForMessage<90, &StreamAgent_K::OnStepReached> };

void StreamAgent_K::RegisterBehaviors()
{
    StreamAgent_K agent;
    agent.DeclareBehavior(FinishedBehavior);
    agent.DeclareBehavior(CancelStreamBehavior);
    agent.DeclareBehavior(ResumeBehavior);
    agent.DeclareBehavior(StepReachedBehavior);
}

bool StreamAgent_K::MarkUsed()
{
    if (!ABC_Agent::MarkUsed())
        return false;
    gData.ClassMgr->MarkUsedIfUnmarked(StreamFile);
    return true;
}

bool StreamAgent_K::Open(std::string_view path)
{
    StreamFile = HandleTo<StreamFile_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("StreamFile_K"), K_NameCrc(path)));
    if (!StreamFile)
        return false;
    StreamFile->Start(K_ResolveDbPath(path), HandleTo<ABC_Agent>(this));
    OnOpen();
    TriggerEvent(EventRunningStream);
    return true;
}

void StreamAgent_K::OnFinished()
{
    CancelBehaviorsOfEvent(EventRunningStream);
}

void StreamAgent_K::OnCancel()
{
    CancelBehaviorsOfEvent(EventRunningStream);
}

void StreamAgent_K::ResumeStream()
{
    if (StreamFile)
        StreamFile->Resume();
}

void StreamAgent_K::ResetStreamStep()
{
    if (StreamFile)
        StreamFile->Abort();
}
