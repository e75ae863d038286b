#pragma once

/// At the end of a game of several, its heroes stand together before one view, and who has won cheers beside the panel.
class Honours {
public:
    explicit Honours(int winner) : Winner(winner) {}  ///< a player's place; -1: nobody

    void Begin() const;  ///< the game goes on behind the panel, where nobody steers them
    void Update();       ///< in each frame

private:
    int  Winner;
    int  Cheers      = 0;
    bool AreTogether = false;
};
