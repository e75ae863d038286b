#pragma once

class Canvas;

/// From a number to "GO", in the views of all players. As the signal of a start, it holds the game so long.
class Countdown {
public:
    Countdown() = default;

    /// Nothing while it runs.
    void Start(int from, bool holdsGame = false);
    void Stop() { Running = false; }
    bool IsRunning() const { return Running; }
    bool IsHoldingGame() const { return Running && HoldsGame && Time < Length; }

    void Update(float dt);
    void Draw(const Canvas& canvas) const;

private:
    Countdown(int from, bool holdsGame) : Running(true), HoldsGame(holdsGame), Length(static_cast<float>(from)) {}

    bool  Running = false, HoldsGame = false;
    float Length = 0;  ///< seconds
    float Time   = 0;
    int   Number = -1;  ///< that is shown; 0: "GO"
};
