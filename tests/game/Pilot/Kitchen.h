#pragma once

#include "game/Pilot/Missions.h"

class Mission_ControlPanel;
class Mission_CookingCake;
class Mission_CookingPlate;
class Mission_CuttingPotatoes;
class PotGame;

/// Plays whichever mini-game runs, without a mistake and at the pace of a quick player, and puts its text boxes away.
class SkilledHands {
public:
    /// For the next frame.
    void Step(Pilot& pilot);

private:
    void Stir(Pilot& pilot, const PotGame& soup);
    void Peel(Pilot& pilot, const Mission_CuttingPotatoes& potatoes);
    void Serve(Pilot& pilot, const Mission_CookingPlate& plates);
    void Decorate(Pilot& pilot, const Mission_CookingCake& cake);
    void TryLevers(Pilot& pilot, const Mission_ControlPanel& panel);
    /// On the next beat. False until that has come.
    bool Tap(Pilot& pilot, Key key);

    int      LastBeat = -1;
    bool     IsOnBeat = false;
    unsigned Tries    = 1;
};

/// The key of one of the four buttons of the kitchen's games.
Key GetGameKey(int button);

/// Walks into its ring and reads how it goes; a question before it is answered with yes.
void BeginMiniGame(Pilot& pilot, const std::string& mission);
/// Plays one that has begun until it is won. What follows, a dialog or another character, is the caller's to wait for.
void WinMiniGame(Pilot& pilot, const std::string& mission);
/// Both, and on until the game is the player's again.
void PlayMiniGame(Pilot& pilot, const std::string& mission);
