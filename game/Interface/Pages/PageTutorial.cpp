/*
 * Shows the inherited count only while a tutorial mission runs.
 */
#include "Interface/Pages/PageTutorial.h"

#include "Vocabulary/MissionType.h"

bool PageTutorial::IsToBeDrawn() const
{
    return IsRunning(MissionType::Tutorial);
}
