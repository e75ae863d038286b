#pragma once

#include "Kernel/Manipulator_K.h"

#include <vector>

class Agent_K;
class Game_K;

enum class Vibration : int {
    Hum,     ///< faint, until it is stopped
    Tap,     ///< 0.2 s
    Hit,     ///< 0.4 s, strong
    Rumble,  ///< three blows in 1.2 s
};

/// Shakes the players' pads, each with one pattern at a time.
class VibrationManager_C : public Manipulator_K {
public:
    static constexpr int TopPriority = 255;

    void Init() override;
    void Reset() override;
    void OnDeactivate() override;
    void Update(float dt) override;

    /// Replaces what shakes that player's pad, unless that has a higher priority. Refused during fades.
    bool StartVibration(HandleTo<Agent_K> player, Vibration pattern, int priority);
    bool StartVibrationOfPad(int pad, Vibration pattern, int priority);
    bool StopVibrationOfPlayer(HandleTo<Agent_K> player);  ///< false when there was none
    /// None starts in the next 0.9 s.
    void StopAllVibrations();
    /// They go on with the next start.
    void SuspendVibrations(const Game_K& game);

    bool Enabled = true;

private:
    struct VibrationSlot {
        int       Pad;
        Vibration Pattern;
        int       Priority;
        float     Elapsed = 0;
    };

    bool StopPad(int pad);
    void StopAllPads();

    std::vector<VibrationSlot> Running;
    bool                       IsSuspended = false;
    float                      Cooldown    = 0;  ///< seconds
};
