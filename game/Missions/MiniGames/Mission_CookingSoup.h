#pragma once

#include "Missions/MiniGames/PotGame.h"

/// Soup against the clock: each turn brings other ingredients, and leaves two seconds, or more with a TURN_TIME, to press the
/// button of the one that is wanted. Twelve points win; fifteen turns without them lose. With TIVELLE_MODE an animal at each
/// station grabs. Its prank: after a moment they hide what they hold.
///
/// Icons: one for each of NB_COMPONENT ingredients, the gauge's top, its six segments, the frame of what is wanted, and
/// the halo of a pressed button.
class Mission_CookingSoup : public PotGame {
public:
    static constexpr MissionType OwnType = MissionType::CookingSoup;

    Mission_CookingSoup();

    void Setup(bool restart) override;
    bool IsMiniGame() const override { return IsWon() || IsLost() || SuccessDelayArmed; }

    PageIcons GetPageIcons() const override;
    bool      HasAnimals() const { return TivelleMode; }
    /// The share of the turn's time that is left; 0 while nothing is asked.
    float GetTimeToDecide() const;

private:
    int   GetMostIngredients() const override;
    float GetShownCompletion(const InGamePlayer_G& hud) const override;
    float GetUsedTurns() const;

    void             Play(float dt) override;
    void             DrawTurn() override;
    void             BeginTurn() override;
    bool             IsLastTurnOver() const override;
    void             AwaitAnswer(float dt) override;
    void             HideFruit();
    void             Grab() override;
    HandleTo<Node_K> GetGrabber() const override;
    bool             IsThrownByAll() const override { return TivelleMode && IsLastThrow(); }

    Nodes    Animals;  ///< by station
    bool     TivelleMode = false;
    int      Turns       = 0;
    TurnTime Pace;
    float    TimeToDecide = 0;  ///< seconds, in this turn
    float    DecisionTime = 0;  ///< seconds left
};
