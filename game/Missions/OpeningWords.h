#pragma once

class Node_K;

/// What a mission of the story says to who begins it (OPENINGWORDS <text>): over the picture, without a box to close. Its clocks
/// begin when he has read it.
class OpeningWords {
public:
    static bool AreThere(const Node_K* volume);
    static int  GetText(const Node_K* volume);  ///< 0: none

    void Say(const Node_K* volume);
    bool AreBeingRead();

private:
    int Text = 0;  ///< 0: it has been read
};
