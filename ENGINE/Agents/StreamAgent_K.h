#pragma once

#include "Agents/ABC_Agent.h"

#include <string_view>

class StreamFile_K;

/// Owns the loading of a bigfile in the background, and hears how it goes. It works through pauses.
/// The script manager has one; each bigfile that is opened gives it a new stream file.
class StreamAgent_K : public ABC_Agent {
public:
    StreamAgent_K() { AgentFlags.Set(AgentFlag::RunsWhilePaused); }

    static ClassBehaviors ClassTable;
    static void RegisterBehaviors();
    ClassBehaviors& GetClassBehaviors() const override { return ClassTable; }

    bool MarkUsed() override;

    /// Starts loading.
    bool Open(std::string_view path);
    HandleTo<StreamFile_K> GetStreamFile() const { return StreamFile; }

    // What its behaviours call, each for a message.
    virtual void OnOpen() {}
    virtual void OnFinished();     ///< 86: the load has ended
    virtual void ResumeStream();   ///< 88
    virtual void OnStepReached() {}  ///< 90: a resumed load is where it had failed
    virtual void OnCancel();       ///< 93
    virtual void ResetStreamStep();

    static const BehaviorHandler FinishedBehavior;
    static const BehaviorHandler CancelStreamBehavior;
    static const BehaviorHandler ResumeBehavior;
    static const BehaviorHandler StepReachedBehavior;

private:
    HandleTo<StreamFile_K> StreamFile;
};
