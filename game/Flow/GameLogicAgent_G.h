#pragma once

#include "Flow/LogicAgent_G.h"

/// The logic agent of a level that is played: starts it when its game comes on screen, and pauses it for menus.
class GameLogicAgent_G : public AgentClassOf<GameLogicAgent_G, LogicAgent_G> {
public:
    void      Init() override;
    LogicKind GetKind() const override { return LogicKind::Level; }

    bool OpenGameMenu(int player, MenuMode mode, const MenuParams& params = {}) override;
    bool CloseGameMenu() override;
    void StopLevel() override;
    void FreezePlayers(bool frozen) override;

    HandleTo<Agent_K> Companion;  ///< the ghost that speaks the texts

    void QuitToMenuBehavior();
    void RestartBehavior();

    static constexpr const BehaviorHandler& Quit = K_OnMessage<MsgBackToMenu, &GameLogicAgent_G::QuitToMenuBehavior>;
    static constexpr BehaviorList           OwnBehaviors{ &Quit, &K_OnMessage<MsgReset, &GameLogicAgent_G::RestartBehavior> };

protected:
    void OnActivation() override;

private:
    void StartLevel();
    void ReportPlacedCharacters() const;
    void CaptureStartStates();
    void RemoveCompanion();

    bool IsFirstStart = true;  ///< until a start has found a player
};
