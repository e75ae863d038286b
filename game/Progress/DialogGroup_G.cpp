/*
 * Hands out a group's lines in a ring, stepping before reading: of three lines, a fresh group
 * gives 1, 2, 0.
 */
#include "Progress/DialogGroup_G.h"

#include "Base/Random_K.h"

int DialogGroup_G::Next()
{
    if (Texts.empty())
        return NoText;
    Current = (Current + 1) % static_cast<int>(Texts.size());
    return Texts[static_cast<size_t>(Current)];
}

void DialogGroup_G::Shuffle()
{
    if (!Texts.empty())
        Current = K_RandRange(0, static_cast<int>(Texts.size()) - 1);
}
