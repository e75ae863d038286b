#pragma once

#include "Agents/AgentClassOf.h"
#include "Agents/Messages.h"

#include <string_view>

class StreamFile_K;

/// Owns the loading of a bigfile in the background, and hears how it goes. It works through pauses.
/// The script manager has one; each bigfile that is opened gives it a new stream file.
class StreamAgent_K : public AgentClassOf<StreamAgent_K, ABC_Agent> {
public:
    StreamAgent_K() { AgentFlags.Set(AgentFlag::RunsWhilePaused); }

    bool MarkUsed() override;

    /// Starts loading.
    bool                   Open(std::string_view path);
    HandleTo<StreamFile_K> GetStreamFile() const { return StreamFile; }

    // What its behaviours call, each for a message.
    virtual void OnOpen() {}
    virtual void OnFinished();  ///< the load has ended
    virtual void ResumeStream();
    virtual void OnStepReached() {}  ///< a resumed load is where it had failed
    virtual void OnCancel();
    virtual void ResetStreamStep();

    static constexpr BehaviorList OwnBehaviors{
        &K_OnMessage<MsgFinished, &StreamAgent_K::OnFinished, EventRunningStream>,
        &K_OnMessage<MsgCancelStream, &StreamAgent_K::OnCancel, EventRunningStream>,
        &K_OnMessage<MsgResumeStream, &StreamAgent_K::ResumeStream, EventRunningStream>,
        &K_OnMessage<MsgResumed, &StreamAgent_K::OnStepReached, EventRunningStream>,
    };

private:
    HandleTo<StreamFile_K> StreamFile;
};
