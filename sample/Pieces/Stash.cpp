#include "Pieces/Stash.h"

#include "Pieces/Pickups.h"

Spot PutStash(Spot in, const Stash& stash)
{
    const Spot breakable = stash.IsPot ? PutPot(in, stash.Place) : PutCrate(in, stash.Place, stash.Heading);
    PutStar(breakable, stash.Star);
    return breakable;
}
