#pragma once

#include "Missions/MiniGames/PotGame.h"

/// Soup against the clock: each turn brings other ingredients, and leaves two seconds to press the button of the one
/// that is wanted. Twelve points win; fifteen turns without them lose. With TIVELLE_MODE an animal at each station grabs.
///
/// Icons: one for each of NB_COMPONENT ingredients, the gauge's top, its six segments, the frame of what is wanted.
class Mission_CookingSoup : public PotGame {
public:
    static constexpr MissionType OwnType = MissionType::CookingSoup;

    Mission_CookingSoup();

    void Setup(bool restart) override;
    bool WaitBeforeSuccess() const override { return true; }
    bool IsMiniGame() const override { return IsWon() || IsLost() || SuccessDelayArmed; }

    PageIcons GetPageIcons() const override;
    bool      HasAnimals() const { return TivelleMode; }
    bool      IsOver() const { return IsCooked || IsMiniGame(); }

private:
    int  GetMostIngredients() const override;
    void Play(float dt) override;

    void ShuffleTurn(float dt);
    bool IsGaugeFull() const;
    void DrawTurn();
    bool HasGrabberTouched() const;
    void AwaitAnswer(float dt);
    void ShowCompletion() const;
    void Celebrate();
    void Close();
    void Win();

    Nodes Animals;  ///< by station
    bool  TivelleMode  = false;
    int   Turns        = 0;
    float DecisionTime = 0;  ///< seconds left
    bool  IsCooked     = false;
    bool  IsClosing    = false;
};
