/*
 * Resets an agent first and its mover after it, where it has one.
 */
#include "Vocabulary/BaseAgent_G.h"

#include "Movers/ObjectMove_K.h"

void BaseAgent_G::ResetWithMover()
{
    Reset();
    if (GetMover())
        GetMover()->Reset();
}
