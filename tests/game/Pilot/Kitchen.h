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
    /// The keys are heard only while no pad is plugged in.
    enum class Device { Pad, Keyboard };

    explicit SkilledHands(Device device = Device::Pad, float reaction = 0.2f) : Used(device), Reaction(reaction) {}
    SkilledHands(const SkilledHands&) = delete;
    ~SkilledHands() { ReleaseKeyboard(); }

    /// For the next frame.
    void Step(Pilot& pilot);
    /// Seconds for which the games have waited for a tap. How many they ask for is luck; the rest of their time isn't.
    float GetTimeTaken() const { return TimeTaken; }

private:
    void Stir(Pilot& pilot, const PotGame& soup);
    void Peel(Pilot& pilot, const Mission_CuttingPotatoes& potatoes);
    void Serve(Pilot& pilot, const Mission_CookingPlate& plates);
    void Decorate(Pilot& pilot, const Mission_CookingCake& cake);
    void SetLevers(Pilot& pilot, const Mission_ControlPanel& panel);

    /// Asked for in every frame until the hand has got there: false until then.
    bool Tap(Pilot& pilot, Key key);
    /// For this frame: that button, or the key that does the same.
    void Hold(Pilot& pilot, Key key);
    void ReleaseKeyboard();

    const Device       Used;
    const float        Reaction;       ///< seconds
    std::optional<Key> OnKeyboard;     ///< whose key is down
    float              Reaching  = 0;  ///< seconds since a tap became due
    float              Circling  = 0;  ///< seconds for which the stick has gone round
    float              TimeTaken = 0;
};

/// The key of one of the four buttons of the kitchen's games.
Key GetGameKey(int button);

/// Walks into its ring and reads how it goes; a question before it is answered with yes.
void BeginMiniGame(Pilot& pilot, const std::string& mission);
/// Plays one that has begun until it is won. What follows, a dialog or another character, is the caller's to wait for.
void WinMiniGame(Pilot& pilot, const std::string& mission, SkilledHands& hands);
void WinMiniGame(Pilot& pilot, const std::string& mission);
/// Both, and on until the game is the player's again.
void PlayMiniGame(Pilot& pilot, const std::string& mission);
