#pragma once

#include <array>
#include <string>
#include <vector>

class Renderer_K;

/// What developers see over the game: how fast it runs, what it uses, and what the console printed.
/// Engine flags switch the parts on.
class DebugOverlay_K {
public:
    /// Once a frame, over everything else on the screen.
    void Draw(Renderer_K& renderer, float dt);

    /// Frames a second, smoothed.
    float GetFrameRate() const { return FrameRate; }

private:
    void DrawSlowWarning(Renderer_K& renderer) const;
    void DrawStatistics(Renderer_K& renderer, float dt);
    void FormatStatistics(const Renderer_K& renderer);
    void DrawConsoleText(Renderer_K& renderer) const;

    float FrameRate   = 0;
    float Refresh     = 0;      ///< seconds until the figures are read again
    float PhaseTime   = 0;      ///< seconds that the second panel has shown its present values
    bool  SecondPhase = false;  ///< the second panel shows its second set of values

    std::vector<std::string> General;  ///< lines from the bottom up
    std::vector<std::string> Caches;
};
