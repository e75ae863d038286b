#pragma once

#include "Agents/Agent_K.h"
#include "Vocabulary/MenuMode.h"
#include "Vocabulary/Messages.h"

class MenuManager_G;

enum class LogicKind : int { Plain, Level, FrontEnd };

/// Drives one game from the side of the scripts, and owns its menus. It has no node.
/// This one does no more than fade in; levels and the front end have their own.
class LogicAgent_G : public AgentClassOf<LogicAgent_G, Agent_K> {
public:
    void Init() override;
    bool MarkUsed() override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    virtual void      SetGame(HandleTo<Game_K> game);
    virtual LogicKind GetKind() const { return LogicKind::Plain; }

    /// Pauses the game under a dialog, and goes on with it.
    virtual bool OpenGameMenu(int player, MenuMode mode, const MenuParams& params = {}) { return true; }
    virtual bool CloseGameMenu() { return true; }
    virtual void StopLevel() {}
    /// Hides the HUDs, or shows them again.
    virtual void FreezePlayers(bool frozen) {}

    HandleTo<MenuManager_G> MenuManager;
    int                     MenuPlayer = -1;  ///< for whom the menu was last opened
    bool                    IsStarted  = false;

    int  ActivationBehavior(int code, BehaviorEntry& entry);
    void FadeReleaseBehavior();

    /// Acts once, and again when it is requested.
    static constexpr const BehaviorHandler& FadeRelease = K_OnMessage<MsgReleaseFade, &LogicAgent_G::FadeReleaseBehavior>;
    static constexpr BehaviorList           OwnBehaviors{ &K_Behavior<&LogicAgent_G::ActivationBehavior>, &FadeRelease };

protected:
    /// The activation behaviour: whether one of the messages that it waits for has come, and what it does then.
    virtual bool HearsActivation();
    virtual void OnActivation();

    /// As the level's material "BLOOM" says.
    static void SetUpBloom();
};
