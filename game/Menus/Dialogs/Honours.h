#pragma once

#include <string_view>

class Canvas;

/// At the end of a game of several, and of the story, its heroes stand together before one view. For a moment that is theirs alone, with
/// the winner's name above them; then the panel comes, and he dances on beside it.
class Honours {
public:
    explicit Honours(int winner) : Winner(winner) {}  ///< a player's place; -1: nobody

    void Begin() const;  ///< the game goes on behind the panel, where nobody steers them
    void Update(float dt);
    /// For who plays on from there.
    static void End();

    /// The panel waits.
    bool AreAlone() const;
    void DrawTitle(const Canvas& canvas, std::string_view title) const;

private:
    int   Winner;
    int   Cheers = 0;
    float Time   = 0;  ///< seconds since they came together
};
