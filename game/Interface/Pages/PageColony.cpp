/*
 * Shows the inherited counter during colony missions, under the same interest timer.
 */
#include "Interface/Pages/PageColony.h"

#include "Vocabulary/MissionType.h"

bool PageColony::IsToBeDrawn() const
{
    return IsRunning(MissionType::Colony) && IsOfInterest();
}
