#pragma once

#include "Kernel/BaseObject_K.h"

#include <vector>

/// What characters may say when one kind of thing happens: lines that are spoken in turn.
class DialogGroup_G : public BaseObject_K {
public:
    static constexpr int NoText = -1;

    /// The next line's text id; NoText for a group without lines.
    int Next();
    /// Goes on from any line.
    void Shuffle();

    Name_K Key         = 0;  ///< of the event
    float  Chance      = 0;
    float  TalkTime    = 0;  ///< seconds
    bool   IsForced    = false;
    float  RepeatDelay = 0;  ///< seconds of silence after a line
    float  TalkDelay   = 0;
    float  Countdown   = 0;  ///< what is left of that silence; the script manager counts it down

    std::vector<int> Texts;

private:
    int Current = 0;
};
