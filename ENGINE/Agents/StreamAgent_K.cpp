/*
 * Makes a stream file for a path, starts its load with this agent as the listener, and triggers
 * the event under which the stream messages reach the handlers. Finishing or cancelling ends that
 * event.
 */
#include "Agents/StreamAgent_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/DbPath_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/StreamFile_K.h"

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
    // Without a stream file neither OnOpen nor the event happens, so no handler waits for a load
    // that never began.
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
