#pragma once

#include "Flow/LogicAgent_G.h"

/// Drives the level that shows the title: starts the front end, or resumes the saved game that the command line names.
class MenuLogicAgent_G : public AgentClassOf<MenuLogicAgent_G, LogicAgent_G> {
public:
    void      Init() override;
    LogicKind GetKind() const override { return LogicKind::FrontEnd; }

    /// Goes on with a game that was just loaded, where it was saved.
    void ResumeLoadedGame();
    /// Leaves the front end for a level; with -1 for the first one.
    void ResumeSavedGame(int levelIndex);

    void FrontEndStartBehavior();

    static constexpr BehaviorList OwnBehaviors{ &K_OnMessage<MsgRunFrontEnd, &MenuLogicAgent_G::FrontEndStartBehavior> };

protected:
    bool HearsActivation() override;
    void OnActivation() override;

private:
    void SetUpScene();
    bool LoadSaveFromCommandLine();
};
