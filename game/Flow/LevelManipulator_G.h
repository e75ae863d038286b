#pragma once

#include "Kernel/Manipulator_K.h"

#include <array>
#include <optional>
#include <vector>

/// Ways in which the game goes easier on a player who keeps failing.
enum class LeniencyChannel : int {
    Creatures = 0,  ///< slows the guards' sight, lengthens the grace after a hit
    Missions  = 1,
    Third     = 2,
    Fourth    = 3,
};

/// The level agent's share of each frame: tidies up after movies, ends fades that hang, asks for handle checks, and whether the window
/// may close; and runs four channels that follow the sum of their pulses.
class LevelManipulator_G : public Manipulator_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override;

    /// Adds the value to the channel for so many seconds. Nothing happens while 64 pulses run.
    void  AddChannelPulse(LeniencyChannel channel, float value, float duration);
    float GetChannel(LeniencyChannel channel) const { return Outputs[static_cast<size_t>(channel)]; }

    /// False for who asks again when the question hasn't come for long.
    bool AwaitClosingQuestion();

    bool MovieWasPlaying = false;
    bool RestartsMusic   = false;  ///< music comes back, and the pause ends, once no movie plays
    bool ExitsAfterMovie = false;

private:
    void WatchMovie(bool moviePlays);
    void WatchFade(float dt, bool moviePlays);
    void ScheduleHandleCheck(float dt);
    void WatchClosing(float dt);
    void UpdateChannels(float dt);

    struct Pulse {
        LeniencyChannel Channel;
        float           Value;
        float           Duration;
        float           Elapsed = 0;
    };
    std::vector<Pulse>   Pulses;
    std::array<float, 4> Outputs{};
    float                SinceHandleCheck = 0;
    float                FadeShownTime    = 0;
    std::optional<float> SinceClosing;  ///< seconds since the player has closed the window, until he is asked
};
